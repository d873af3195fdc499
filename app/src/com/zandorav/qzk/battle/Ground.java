package com.zandorav.qzk.battle;

import static com.zandorav.qzk.battle.Config.SIZE;

import java.util.Arrays;
import java.util.HashMap;
import java.util.Map;
import java.util.PriorityQueue;

/**
 * The cells, and the ways over them. All who want to reach the same building from the same range share one search,
 * which spreads out from there only as far as somebody asks. A wall costs as much as a detour of some cells: units
 * take a gap that is near, and break through where there is none.
 */
final class Ground {
    private static final int STRAIGHT = 10;
    private static final int DIAGONAL = 14;
    private static final int THROUGH_WALL = 100;
    private static final int THROUGH_BUILDING = 250;
    /** How long a search may go on ignoring what has fallen since it began. */
    private static final int STALE_TIME = 500;

    private final Building[] occupants = new Building[SIZE * SIZE];
    private final Map<Integer, Ways> ways = new HashMap<>(); // by building and range; never walked through
    private int falls;

    void place(Building building) {
        if (!building.isSolid())
            return;
        for (int y = Math.max(building.y, 0); y < Math.min(building.y + building.height, SIZE); ++y)
            for (int x = Math.max(building.x, 0); x < Math.min(building.x + building.width, SIZE); ++x)
                occupants[x + y * SIZE] = building;
    }

    void onFall(Building building) {
        ++falls;
        for (int range = 1; range <= SIZE; ++range)
            ways.remove(key(building, range));
    }

    /** Null when the cell is free. */
    Building obstacleOn(int cell) {
        Building occupant = occupants[cell];
        return occupant != null && occupant.alive() ? occupant : null;
    }

    /** The neighbour of a cell on the best way into range of the goal; the cell itself when there is no way. */
    int nextCell(int x, int y, Building goal, int range, int now) {
        Ways known = ways.get(key(goal, range));
        if (known == null || known.fallsKnown != falls && now - known.begun >= STALE_TIME)
            ways.put(key(goal, range), known = new Ways(goal, range, now));
        return known.from(x + y * SIZE);
    }

    private static int key(Building goal, int range) {
        return goal.id * (SIZE + 1) + range;
    }

    private int toll(int cell) {
        Building obstacle = obstacleOn(cell);
        return obstacle == null ? 0 : obstacle.isWall() ? THROUGH_WALL : THROUGH_BUILDING;
    }

    private final class Ways {
        final int begun;
        final int fallsKnown = falls;
        private final int[] costs = new int[SIZE * SIZE];
        private final short[] next = new short[SIZE * SIZE];
        private final PriorityQueue<Integer> edge = new PriorityQueue<>(); // cost * cells + cell

        Ways(Building goal, int range, int now) {
            begun = now;
            Arrays.fill(costs, Integer.MAX_VALUE);
            for (int y = Math.max(goal.y - range, 0); y < Math.min(goal.y + goal.height + range, SIZE); ++y)
                for (int x = Math.max(goal.x - range, 0); x < Math.min(goal.x + goal.width + range, SIZE); ++x)
                    if (goal.isWithin(range, x, y))
                        reach(x + y * SIZE, 0, x + y * SIZE);
        }

        int from(int cell) {
            while (!edge.isEmpty() && edge.peek() / costs.length < costs[cell]) {
                int nearest = edge.poll();
                if (nearest / costs.length == costs[nearest % costs.length])
                    spread(nearest % costs.length);
            }
            return costs[cell] == Integer.MAX_VALUE ? cell : next[cell];
        }

        private void spread(int cell) {
            int x = cell % SIZE;
            int y = cell / SIZE;
            int cost = costs[cell] + toll(cell);
            for (int fromY = Math.max(y - 1, 0); fromY <= Math.min(y + 1, SIZE - 1); ++fromY) {
                for (int fromX = Math.max(x - 1, 0); fromX <= Math.min(x + 1, SIZE - 1); ++fromX) {
                    if (fromX == x || fromY == y)
                        reach(fromX + fromY * SIZE, cost + STRAIGHT, cell);
                    else if (toll(fromX + y * SIZE) + toll(x + fromY * SIZE) == 0) // nobody squeezes round a corner
                        reach(fromX + fromY * SIZE, cost + DIAGONAL, cell);
                }
            }
        }

        private void reach(int cell, int cost, int towards) {
            if (cost >= costs[cell])
                return;
            costs[cell] = cost;
            next[cell] = (short) towards;
            edge.add(cost * costs.length + cell);
        }
    }
}
