#include "common/utils/Find.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"

#include "schemas/buildings_generated.h"

#include <algorithm>
#include <limits>

using engine::Rect;
using engine::Vec2;
using GameBuildingHelpers::BuildingHasOneOfClasses;
using Lib::Buildings::Class;

namespace GameCore
{
namespace
{
bool IsWithin(const GameBuilding& building, const Map::Limits& limits)
{
    return limits.empty() || std::ranges::any_of(limits, [&](const Map::LimitRect& limit) {
               return limit.rect.unite(building.GetFootprint()) == limit.rect;
           });
}

bool HoldsCell(const Rect& rect, int x, int y)
{
    return rect.minX() <= float(x) && float(x) < rect.maxX() && rect.minY() <= float(y) && float(y) < rect.maxY();
}

bool CanBeSwapped(const GameBuilding* building)
{
    return building && !BuildingHasOneOfClasses(*building, {Class::Trap, Class::Wall});
}

/// True when the building wasn't in the list yet.
bool Meet(Map::BuildingList& met, const GameBuilding* building)
{
    if (!building || std::ranges::find(met, building) != met.end())
        return false;
    met.push_back(building);
    return true;
}
} // namespace

bool Map::IsCorrectPositionCheck(const GameBuilding* building, const std::set<int>& ignoredIds,
                                 const Limits& limits) const
{
    if (!building)
        return false;
    const Rect footprint = building->GetFootprint();
    const float margin = building->IsWall() || BuildingHasOneOfClasses(*building, {Class::Trap}) ? 0 : 1;
    for (int x = int(footprint.x - margin); float(x) < footprint.maxX() + margin; ++x)
    {
        for (int y = int(footprint.y - margin); float(y) < footprint.maxY() + margin; ++y)
        {
            const GameBuilding* other = GetBuildingAtPos(x, y);
            if (!other || ignoredIds.contains(other->GetServerId()))
                continue;
            const bool mayTouch = other->IsWall() || BuildingHasOneOfClasses(*other, {Class::Region, Class::Trap});
            if (margin == 0 || !mayTouch || HoldsCell(footprint, x, y))
                return false;
        }
    }
    return IsWithin(*building, limits);
}

bool Map::IsCorrectPosition(const GameBuilding* building, const BuildingList& ignored, const Limits& limits) const
{
    std::set<int> ids;
    for (const GameBuilding* other : ignored)
        if (other)
            ids.insert(other->GetServerId());
    return IsCorrectPositionCheck(building, ids, limits);
}

bool Map::IsCorrectPosition(const GameBuilding* building, const GameBuilding* ignored, const Limits& limits) const
{
    return IsCorrectPosition(building, BuildingList{ignored}, limits);
}

GameBuilding* Map::GetBuildingBelow(const GameBuilding* building, const GameBuilding* ignored) const
{
    if (!building)
        return nullptr;
    const auto cells = [](const GameBuilding& of) {
        const Rect area = of.GetFootprint();
        return std::array{int(area.x), int(area.y), int(area.width), int(area.height)};
    };
    GameBuilding* below = GetBuildingAtPos(int(building->GetIsoPos().x), int(building->GetIsoPos().y));
    if (!below || (ignored && below->GetServerId() == ignored->GetServerId()))
        return nullptr;
    return cells(*below) == cells(*building) ? below : nullptr;
}

bool Map::CanSwapBuilding(const GameBuilding* building, const GameBuilding* ignored, const Limits& limits) const
{
    return ignored && CanBeSwapped(building) && IsWithin(*building, limits) &&
           CanBeSwapped(GetBuildingBelow(building, ignored));
}

bool Map::IsWellPlaced(const Lib::Buildings::Type* type, int x, int y, const Limits& limits) const
{
    if (!type)
        return false;
    const bool tight = type->id() == BuildingTypes::c_wall || type->buildingClass() == Class::Trap;
    if ((tight ? m_occupiedCells : m_occupiedForBuildingsCells).Intersects(x, y, type->width(), type->height()))
        return false;
    if (limits.empty())
        return true;

    for (int row = y; row < y + type->height(); ++row)
        for (int column = x; column < x + type->width(); ++column)
            if (std::ranges::none_of(limits,
                                     [&](const LimitRect& limit) { return HoldsCell(limit.rect, column, row); }))
                return false;
    return true;
}

Vec2 Map::GetBuildPlace(int typeId, const Limits& limits) const
{
    const GameBuilding* castle = GetBuilding(BuildingTypes::c_castle);
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(typeId);
    if (!castle || !type)
        return c_nowhere;

    for (const LimitRect& limit : limits)
        if (limit.point != Vec2::Zero && IsWellPlaced(type, int(limit.point.x), int(limit.point.y), limits))
            return limit.point;

    const int border = gc()->GetGameLib()->GetMapBorderSize();
    const Vec2 ideal = castle->GetFootprint().center() - Vec2(float(type->width() / 2), float(type->height() / 2));
    Vec2 best = c_nowhere;
    float bestDistance = std::numeric_limits<float>::max();
    for (int y = border; y < c_mapHeight - border - type->height(); ++y)
    {
        for (int x = border; x < c_mapWidth - border - type->width(); ++x)
        {
            const Vec2 cell{float(x), float(y)};
            const float distance = (cell - ideal).lengthSquared();
            if (distance < bestDistance && IsWellPlaced(type, x, y, limits))
            {
                best = cell;
                bestDistance = distance;
            }
        }
    }
    return best;
}

Vec2 Map::GetEmptyCell(const Vec2& point) const
{
    constexpr float nudge = 0.01f;
    for (const Vec2& offset : {Vec2(), {nudge, nudge}, {-nudge, -nudge}, {nudge, -nudge}, {-nudge, nudge}})
    {
        const int x = int(point.x + offset.x);
        const int y = int(point.y + offset.y);
        if (IsCellEmpty(x, y))
            return {float(x), float(y)};
    }
    return {std::trunc(point.x), std::trunc(point.y)};
}

std::vector<Vec2> Map::GetTilesInRadius(const Vec2& center, float radius)
{
    const auto nearest = [](float value) { return int(std::floor(value + 0.5f)); };
    const int right = std::min(c_mapWidth, int(center.x + radius));
    const int bottom = std::min(c_mapHeight, nearest(center.y + radius));
    std::vector<Vec2> cells;
    for (int x = std::max(0, int(center.x - radius)); x <= right; ++x)
    {
        for (int y = std::max(0, nearest(center.y - radius)); y <= bottom; ++y)
        {
            const Vec2 cell{float(x), float(y)};
            if ((center - Vec2(0.5f, 0.5f) - cell).lengthSquared() <= radius * radius)
                cells.push_back(cell);
        }
    }
    return cells;
}

std::vector<std::shared_ptr<GameBuilding>> Map::GetBuildingsInRange(Vec2 center, float radius, bool byCenter) const
{
    center = {std::trunc(center.x), std::trunc(center.y)};
    std::vector<std::shared_ptr<GameBuilding>> found;
    if (byCenter)
    {
        for (const auto& [id, building] : m_buildings)
        {
            const Rect area = building->GetFootprint();
            if (building->GetHealth() > 0 && center.distance(area.center()) - area.width / 2 < radius)
                found.push_back(building);
        }
        return found;
    }

    const Rect area = Rect(center.x - radius, center.y - radius, 2 * radius, 2 * radius)
                          .intersection({0, 0, c_mapWidth - 1, c_mapHeight - 1});
    BuildingList met;
    for (int x = int(area.x); float(x) <= area.maxX(); ++x)
    {
        for (int y = int(area.y); float(y) <= area.maxY(); ++y)
        {
            const bool inRange = (center - Vec2(float(x), float(y))).lengthSquared() <= radius * radius;
            if (inRange && Meet(met, GetBuildingAtPos(x, y)))
                found.push_back(m_buildings.at(met.back()->GetServerId()));
        }
    }
    return found;
}

void Map::EachNeighbor(const Vec2& position, const engine::Size& size,
                       FunctionRef<void(const GameBuilding*)> function) const
{
    const Rect area(position, size);
    BuildingList met;
    for (int x = int(area.x) - 1; x <= int(area.maxX()); ++x)
        for (int y = int(area.y) - 1; y <= int(area.maxY()); ++y)
            if (!HoldsCell(area, x, y) && Meet(met, GetBuildingAtPos(x, y)))
                function(met.back());
}
} // namespace GameCore
