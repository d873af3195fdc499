/*
 * Finds ways over the home map with an A* search over cells and turns them into straight steps for
 * walkers. Find first brings a start or goal that lies off the map inside, searches between the
 * two entry points, and joins the outer parts to the result. The search works on cell indices;
 * random points inside the cells are put in only when the way is traced back. BendPath is a
 * separate, later pass that moves the steps to cell centres and adds a jittered outline.
 */
#include "game_logic/village/people/HomePathFinder.h"

#include "common/utils/Random.h"
#include "game_logic/village/map/Map.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <queue>

using engine::Vec2;
using GameCore::Map;

namespace HomePathFinder
{
namespace
{
constexpr float c_screenUnit = 48; // of a step's length, in the map layer's units
constexpr int c_unreached = std::numeric_limits<int>::max();
constexpr int c_directions[][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

struct AstarNode
{
    float f; // g and the estimate of the rest
    int g;
    int cell;

    bool operator<(const AstarNode& other) const { return f > other.f; } // the cheapest on top
};

/// Never quite 1, which would be the next cell.
float RandomFraction()
{
    return RandF() * 0.999f;
}

Vec2 CellOf(const Vec2& point)
{
    return {std::trunc(point.x), std::trunc(point.y)};
}

/// Moves a point onto the map, and gives those that it has passed outside.
Path::Points Enter(Vec2& point)
{
    const auto approach = [](float& value) {
        if (value < 0 || value >= Isometry::c_cells)
            value = std::trunc(value) + (value < 0 ? 1.0f : -1.0f) + RandomFraction();
    };
    Path::Points trail;
    // Each round brings a coordinate about a cell nearer: -2.5 with a draw of 0.4 becomes -0.6,
    // and the next round lands between 1 and 2. The bounds in approach must agree with inField, or
    // the loop would not end.
    while (!Isometry::inField(point.x, point.y))
    {
        trail.push_back(point);
        approach(point.x);
        approach(point.y);
    }
    return trail;
}

Path::Points TraceBack(const std::vector<int>& parents, int last, const Vec2& start, const Vec2& goal)
{
    // The goal stands in for the last cell, which gets no point of its own. The last cell must not
    // be the start, whose parent is never set.
    Path::Points points{goal};
    for (int cell = parents[size_t(last)]; cell != Map::Index(start); cell = parents[size_t(cell)])
        points.push_back(RandomPointIn(Map::GetPoint(cell)));
    points.push_back(start);
    std::ranges::reverse(points);
    return points;
}
} // namespace

Vec2 RandomPointIn(const Vec2& cell)
{
    return CellOf(cell) + Vec2{RandomFraction(), RandomFraction()};
}

Path Path::Find(Cost cost, const Vec2& start, const Vec2& goal, GoalTest isGoal, float maxF)
{
    Vec2 entrance = start;
    Vec2 exit = goal;
    Points points = Enter(entrance);
    const Points beyond = Enter(exit);
    const Points between = FindInternal(cost, entrance, exit, isGoal, maxF);
    points.insert(points.end(), between.begin(), between.end());
    // Enter went from the goal inwards, so its points are reversed to lead outwards.
    points.insert(points.end(), beyond.rbegin(), beyond.rend());
    return Path(points);
}

Path::Points Path::FindInternal(Cost cost, const Vec2& start, const Vec2& goal, GoalTest isGoal, float maxF)
{
    // Two equal points make one step of no length, which tells "already there" from the empty
    // result for no way.
    if (isGoal(start, goal))
        return {start, start};

    const Vec2 fraction = start - CellOf(start); // every node keeps it
    std::vector<int> spent(Map::c_mapWidth * Map::c_mapHeight, c_unreached);
    std::vector<int> parents(spent.size());
    std::priority_queue<AstarNode> open;
    spent[size_t(Map::Index(start))] = 0;
    open.push({0, 0, Map::Index(start)});

    while (!open.empty())
    {
        const AstarNode node = open.top();
        open.pop();
        // A cell is pushed again only when its stored whole cost falls, so just its latest entry
        // matches. If 2 was stored and a way of 1.41 turns up, 1 is stored and the entry with 2 is
        // skipped here.
        if (node.g != spent[size_t(node.cell)])
            continue; // a cheaper way there was found meanwhile
        const Vec2 corner = Map::GetPoint(node.cell);
        if (node.cell != Map::Index(start) && isGoal(corner + fraction, goal))
            return TraceBack(parents, node.cell, start, goal);

        // Slanted steps are taken without a look at the two cells beside them; a caller that minds
        // has to adjust the path afterwards.
        for (const auto [dx, dy] : c_directions)
        {
            const Vec2 next = corner + Vec2(float(dx), float(dy));
            const int price = Isometry::inField(next.x, next.y) ? cost(int(next.x), int(next.y)) : -1;
            if (price < 0)
                continue;
            const float length = dx && dy ? std::numbers::sqrt2_v<float> : 1;
            // A price above 1 replaces the length, slanted or not.
            const float g = float(node.g) + (price > 1 ? float(price) : length);
            const float f = g + Heuristic(next + fraction, goal, start);
            const int cell = Map::Index(next);
            if (g >= float(spent[size_t(cell)]) || f > maxF)
                continue;
            spent[size_t(cell)] = int(g);
            parents[size_t(cell)] = node.cell;
            open.push({f, int(g), cell});
        }
    }
    return {};
}

float Path::Heuristic(const Vec2& point, const Vec2& goal, const Vec2& start)
{
    const Vec2 rest = point - goal;
    const Vec2 whole = start - goal;
    const float dx = std::abs(rest.x);
    const float dy = std::abs(rest.y);
    // The factor 1.15 overrates the rest, which draws the search to the goal but may miss the
    // cheapest way. The cross product is 0 on the line from start to goal. With the goal at (0,
    // 0), the start at (10, 0) and the point at (5, 3), the octile length is 2 + 4.24 = 6.24, and
    // the result 7.18 + 0.03 = 7.21.
    const float octile = std::abs(dx - dy) + std::min(dx, dy) * 1.4142f;
    return octile * 1.15f + std::abs(rest.x * whole.y - rest.y * whole.x) * 0.001f;
}

void Path::Bend(Vec2& point)
{
    FixUnitPos(point);
    point += Vec2{RandomFraction(), RandomFraction()} * 0.5f;
}

void Path::FixUnitPos(Vec2& point)
{
    point = CellOf(point) + Vec2(0.5f, 0.5f);
}

Path::Path(const Points& points)
{
    // Each step joins two neighbouring points, so fewer than two points give an empty path.
    for (size_t i = 1; i < points.size(); ++i)
    {
        const Vec2 seen = Isometry::PositionForIsoAt(points[i]) - Isometry::PositionForIsoAt(points[i - 1]);
        m_steps.push_back({points[i - 1], points[i], {}, {}, seen.length() / c_screenUnit});
    }
}

void Path::BendPath(const Vec2& start)
{
    if (m_steps.empty())
        return;
    // A lone step that goes nowhere, such as the one for a start already at the goal, becomes a
    // stop at the exact start instead of a move to the cell's centre.
    if (const Vec2 way = m_steps[0].to - m_steps[0].from;
        m_steps.size() == 1 && std::abs(way.x) <= 0.1f && std::abs(way.y) <= 0.1f)
    {
        m_steps[0] = {start, start, start, start, 0};
        return;
    }

    Vec2 from = start;
    Vec2 bent = start;
    FixUnitPos(from);
    for (Step& step : m_steps)
    {
        FixUnitPos(step.to);
        step = {from, step.to, bent, step.to, (step.to - from).length()};
        // The last point stays unbent, so that the outline and the steps end together. Bending has
        // to come before bentTo is handed on below, or the outline would break between steps.
        if (&step != &m_steps.back())
            Bend(step.bentTo);
        from = step.to;
        bent = step.bentTo;
    }
}
} // namespace HomePathFinder
