/*
 * Draws the cells of the map as a chequered pattern that shows which are occupied and fades out at
 * the edge of the open area. Weigh gives each cell a weight, ColorOf turns weight, occupancy and
 * opacity into a colour, and Refresh makes one quad for each visible cell. Weights and quads are
 * kept between frames, and both drawing and GetCellColor go through Refresh first.
 */
#include "map_layers/GridNode.h"

#include "engine/render/Program.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"

#include "schemas/buildings_generated.h"

using namespace engine;
using GameCore::Map;

namespace
{
constexpr int c_side = Isometry::c_cells;
constexpr Rect c_field{0, 0, c_side, c_side};

/// Calls the function with the weight of each cell of a rectangle that lies on the map.
template <class Function>
void ForCells(std::vector<float>& weights, const Rect& cells, Function function)
{
    // Cutting to the field keeps each index inside the weights, so callers may pass rectangles
    // that reach beyond the map.
    const Rect area = cells.intersection(c_field);
    for (int y = int(area.y); float(y) < area.maxY() && area.width > 0; ++y)
        for (int x = int(area.x); float(x) < area.maxX() && area.height > 0; ++x)
            function(weights[size_t(x + y * c_side)]);
}

/// A little larger than the cell, so that no seams show.
Quad MakeQuad(const Vec2& cell, const Color4B& color)
{
    constexpr Vec2 c_reach{Isometry::c_tileWidth / 2 + 1.5f, Isometry::c_tileHeight / 2 + 1.5f};
    const Vec2 middle = Isometry::PositionForIsoAt(cell + Vec2(0.5f, 0.5f));
    const auto corner = [&](float x, float y) { return Vertex{{middle.x + x, middle.y + y, 0}, color, {}, {}}; };
    // The corners of the diamond go top, left, right, bottom.
    return {corner(0, c_reach.y), corner(-c_reach.x, 0), corner(c_reach.x, 0), corner(0, -c_reach.y)};
}
} // namespace

void GridNode::SetMap(const IGridOccupiedCells* cells, bool skipRegions)
{
    if (!cells)
        return;
    // Kept by pointer and read again later, so the cells must stay alive as long as this node uses
    // them.
    m_cells = cells;
    m_skipRegions = skipRegions;
    CellsChanged();
}

void GridNode::Weigh()
{
    const float border = float(gc()->GetGameLib()->GetMapBorderSize());
    m_weights.assign(c_side * c_side, 0);
    // With a border of 3 the open cells run from 3 to c_side - 4 in both directions.
    ForCells(m_weights, {border, border, c_side - 2 * border, c_side - 2 * border}, [](float& weight) { weight = 1; });
    if (!m_skipRegions)
        m_cells->ForEachOccupiedBuilding([this](const GameBuilding* building) {
            if (GameBuildingHelpers::BuildingHasClass(*building, Lib::Buildings::Class::Region))
                ForCells(m_weights, building->GetFootprint(), [](float& weight) { weight = 0; });
        });

    const auto isNearOpenCell = [this](const Vec2& cell, float reach) {
        bool found = false;
        // A square around the cell, diagonals included: a reach of 1 looks at 3 by 3 cells, a
        // reach of 2 at 5 by 5.
        ForCells(m_weights, {cell.x - reach, cell.y - reach, 2 * reach + 1, 2 * reach + 1},
                 [&](float weight) { found |= weight >= 1; });
        return found;
    };
    constexpr Rect c_inner{1, 1, c_side - 3, c_side - 3};
    for (int index = 0; index < c_side * c_side; ++index)
    {
        const Vec2 cell = Map::GetPoint(index);
        // Closed cells next to an open one get 0.99, those two cells away 0.5, and the rest stay
        // at 0. The outermost cells of the field are left out.
        if (m_weights[size_t(index)] <= 0 && c_inner.contains(cell) && isNearOpenCell(cell, 2))
            m_weights[size_t(index)] = isNearOpenCell(cell, 1) ? 0.99f : 0.5f;
    }
}

Color4F GridNode::ColorOf(int index, bool occupied) const
{
    // Chosen by occupancy, then by whether column plus row is even or odd. Free odd cells have no
    // alpha and stay invisible.
    constexpr Color4F c_colors[2][2] = {{{0, 0.15f, 0, 0.2f}, {0, 0.15f, 0, 0}},
                                        {{0.7f, 0.322f, 0, 0.45f}, {1, 0.365f, 0, 0.4f}}};
    Color4F color = c_colors[occupied][(index % c_side + index / c_side) % 2];
    // A free even cell at opacity 51 with weight 0.5 gets 0.2 * 0.2 * 0.5 = 0.02.
    color.a *= float(displayedOpacity()) / 255 * m_weights[size_t(index)];
    return color;
}

Color4F GridNode::GetCellColor(int x, int y)
{
    if (!m_cells || !Isometry::inField(float(x), float(y)))
        return Color4F::Transparent;
    // Fills the weights, which ColorOf indexes without a check.
    Refresh();
    return ColorOf(x + y * c_side, m_cells->GetOccupiedForUnitsCells().contains(x + y * c_side));
}

void GridNode::Refresh()
{
    // New weights always lead to new quads; otherwise only a changed opacity does. Changed cells
    // therefore show once the weights have been emptied.
    if (m_weights.empty())
        Weigh();
    else if (m_quadsOpacity == displayedOpacity())
        return;
    m_quadsOpacity = displayedOpacity();

    m_quads.clear();
    const std::set<int>& occupied = m_cells->GetOccupiedForUnitsCells();
    // The set is sorted, so one iterator keeps pace with the index and no lookup is needed. With 5
    // and 9 occupied it waits at 5, then at 9.
    auto next = occupied.lower_bound(0);
    for (int index = 0; index < c_side * c_side; ++index)
    {
        const bool isOccupied = next != occupied.end() && *next == index;
        std::advance(next, isOccupied);
        if (const Color4F color = ColorOf(index, isOccupied); color.a > 0)
            m_quads.push_back(MakeQuad(Map::GetPoint(index), Color4B(color)));
    }
}

void GridNode::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    // An invisible grid returns before anything is built.
    if (!m_cells || displayedOpacity() == 0)
        return;
    Refresh();
    m_command.init(globalZ(), nullptr, ProgramCache::instance().spriteState(), BlendFunc::Alpha, m_quads.data(),
                   m_quads.size(), transform, flags);
    // The renderer gets the command's address, which stays valid after this call because the
    // command is a member.
    renderer.add(&m_command);
}
