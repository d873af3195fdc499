/*
 * Collects the cells of a rectangle on the home map that lie in the field and pass a filter, and
 * draws random ones from them. The public factories only work out the rectangle; Create fills a
 * list for drawing by position and a bitset for quick membership tests. The area itself stays
 * fixed after that, so what occupies a cell is asked of the home map whenever a free place is
 * wanted.
 */
#include "game_logic/village/people/CitizenArea.h"

#include "common/utils/Random.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/map/Map.h"
#include "game_logic/village/people/HomePathFinder.h"

#include "schemas/buildings_generated.h"

using GameCore::Map;

namespace czc
{
CitizenArea::Ptr CitizenArea::CreateDefault()
{
    const int border = gc()->GetGameLib()->GetMapBorderSize();
    return Create(border, border, Map::c_mapWidth - 2 * border, Map::c_mapHeight - 2 * border, {});
}

CitizenArea::Ptr CitizenArea::CreateWithBuilding(const Lib::Buildings::Type* type, const engine::Vec2& at,
                                                 const Filter& filter)
{
    return Create(int(at.x), int(at.y), type ? type->width() : 0, type ? type->height() : 0, filter);
}

CitizenArea::Ptr CitizenArea::Create(int x, int y, int width, int height, const Filter& filter)
{
    auto area = std::make_shared<CitizenArea>();
    for (int column = 0; column < width; ++column)
        for (int row = 0; row < height; ++row)
        {
            // The filter gets offsets within the rectangle, not map coordinates. The field test
            // comes first, so neither the filter nor the bitset meets a cell off the map.
            const engine::Vec2 cell(float(x + column), float(y + row));
            if (!Isometry::inField(cell.x, cell.y) || (filter && !filter(column, row)))
                continue;
            area->m_cells.push_back(Map::Index(cell));
            area->m_holds.set(size_t(Map::Index(cell)));
        }
    return area;
}

int CitizenArea::GetAnyCell() const
{
    return IsEmpty() ? -1 : m_cells[size_t(RandRange(0, int(m_cells.size())))];
}

int CitizenArea::GetFreeCell() const
{
    // The limit ends the search in a full area, so -1 can also mean bad luck. An empty area ends
    // at the first draw, as its -1 is no occupied index.
    constexpr int draws = 10'000;
    const std::set<int>& occupied = gc()->GetHomeMap()->GetOccupiedCells();
    for (int i = 0; i < draws; ++i)
        if (const int cell = GetAnyCell(); !occupied.contains(cell))
            return cell;
    return -1;
}

engine::Vec2 CitizenArea::GetPlaceToStand() const
{
    std::vector<int> cells;
    std::ranges::remove_copy_if(m_cells, std::back_inserter(cells), IsTaken);
    // With somebody on every cell the whole area serves again, and people may then share a cell.
    if (cells.empty())
        cells = m_cells;
    return HomePathFinder::RandomPointIn(Map::GetPoint(cells[size_t(RandRange(0, int(cells.size())))]));
}

bool CitizenArea::IsTaken(int cell)
{
    return std::ranges::any_of(gc()->GetHomeMap()->GetGameUnits(),
                               [cell](const auto& entry) { return Map::Index(entry.second->GetIsoPos()) == cell; });
}
} // namespace czc
