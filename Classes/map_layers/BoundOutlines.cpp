#include "map_layers/BoundOutlines.h"

#include "game_logic/village/map/Map.h"

#include <bitset>

using engine::Vec2;
using GameCore::Map;

namespace
{
using Cells = std::bitset<Map::c_mapWidth * Map::c_mapHeight>;

/// A way from a vertex along an edge. It is part of an outline when the one cell beside it is there and the other
/// isn't.
struct Way
{
    Vec2 step;
    Vec2 inside;
    Vec2 outside;
    int preferred; // the next way where two areas meet in a point
};

constexpr Way c_ways[] = {
    {{0, 1}, {0, 0}, {-1, 0}, 1},
    {{1, 0}, {0, -1}, {0, 0}, 0},
    {{0, -1}, {-1, -1}, {0, -1}, 3},
    {{-1, 0}, {-1, 0}, {-1, -1}, 2},
};

bool Has(const Cells& cells, const Vec2& cell)
{
    return Isometry::inField(cell.x, cell.y) && cells[size_t(Map::Index(cell))];
}

bool Leads(const Cells& cells, const Vec2& vertex, int way)
{
    return Has(cells, vertex + c_ways[way].inside) && !Has(cells, vertex + c_ways[way].outside);
}

/// Follows an outline from a vertex where the first way leads, and notes each cell that it passes on that way.
Outline Trace(const Cells& cells, const Vec2& start, Cells& passed)
{
    Outline corners{Isometry::PositionForIsoAt(start)};
    Vec2 vertex = start;
    for (int way = 0;;)
    {
        if (way == 0)
            passed.set(size_t(Map::Index(vertex)));
        vertex += c_ways[way].step;

        int next = c_ways[way].preferred;
        while (!Leads(cells, vertex, next)) // as many ways leave a vertex as reach it
            next = (next + 1) % 4;
        if (vertex == start && next == 0)
            return corners;
        if (std::exchange(way, next) != next)
            corners.push_back(Isometry::PositionForIsoAt(vertex));
    }
}
} // namespace

std::vector<Outline> TraceOutlines(const std::set<int>& indices)
{
    Cells cells;
    for (const int index : indices)
        if (size_t(index) < cells.size())
            cells.set(size_t(index));

    std::vector<Outline> outlines;
    Cells passed;
    for (const int index : indices)
        if (Leads(cells, Map::GetPoint(index), 0) && !passed[size_t(index)])
            outlines.push_back(Trace(cells, Map::GetPoint(index), passed));
    return outlines;
}
