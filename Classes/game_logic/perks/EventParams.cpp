/*
 * Checks the groups of a task's filter against one event in the village, the army or the stock of
 * resources. Some kinds just compare ids from the event with those in the group. Others count
 * buildings while checking and keep the number for the caller, who should read it after a group
 * was accepted. The counts come from the building records and the home map, so the checks can fail
 * while there is no map. Missing keys get a default from GetInt, and the choice of that default
 * decides whether an unnamed type or unit matches.
 */
#include "game_logic/perks/EventParams.h"

#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using Key = Lib::EventFilterType;
using Lib::EventFilterGroup;
using Lib::Buildings::Class;

namespace
{
// Null while there is no home map, so callers test it first.
const GameCore::Map* HomeMap()
{
    return Home().GetHomeMap().get();
}

/// Whether a type is one that players place, and none of the group's flags excludes it.
bool CheckBuildingByFlags(int typeId, const EventFilterGroup& group)
{
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(typeId);
    return type && type->editable() && !(group.GetInt(Key::NoLifeTime) && type->ignoredByTasks()) &&
           !(group.GetInt(Key::NoWall) && typeId == BuildingTypes::c_wall) &&
           !(group.GetInt(Key::NoDecor) && type->buildingClass() == Class::Decor) &&
           !(group.GetInt(Key::NoTopEvent) && type->buildingClass() == Class::TopEvent);
}

// A group without a building type falls back to the event's own and so doesn't differ. An event
// type of 0 or less never differs either.
bool NamesAnotherType(const EventFilterGroup& group, int typeId)
{
    return typeId > 0 && group.GetInt(Key::BuildingId, typeId) != typeId;
}

// Walks the cells just outside the building. At (10, 10) with size 3 by 3, left and bottom are 9
// and right and top are 13, a ring of 16 cells. The corners must be walls too.
bool IsSurrounded(const GameCore::Map& map, const GameBuilding& building)
{
    const auto isWall = [&](int x, int y) {
        const GameBuilding* neighbour = map.GetBuildingAtPos(x, y);
        return neighbour && neighbour->IsWall();
    };
    const int left = int(building.GetIsoPos().x) - 1;
    const int bottom = int(building.GetIsoPos().y) - 1;
    const int right = left + int(building.GetIsoSize().width) + 1;
    const int top = bottom + int(building.GetIsoSize().height) + 1;
    for (int x = left; x <= right; ++x)
    {
        if (!isWall(x, bottom) || !isWall(x, top))
            return false;
    }
    // The rows at bottom and top have already covered the corners, so the sides start one cell in
    // and end one cell before.
    for (int y = bottom + 1; y < top; ++y)
    {
        if (!isWall(left, y) || !isWall(right, y))
            return false;
    }
    return true;
}
} // namespace

bool EventParamsSurround::Check(const EventFilterGroup& group)
{
    const GameCore::Map* map = HomeMap();
    const int typeId = int(group.GetInt(Key::BuildingId));
    // A group must name a type here. A wall can close the ring of any building, so an event about
    // a wall is checked for whatever type the group names; other events must be about that type.
    if (!map || typeId < 1 || (m_buildingType != BuildingTypes::c_wall && NamesAnotherType(group, m_buildingType)))
        return false;

    // Walking the rings is costly, so each type is counted once per event. The stored count would
    // be stale if the object were used again after the village changed.
    const auto [count, isNew] = m_counts.try_emplace(typeId, 0);
    if (isNew)
    {
        for (const BuildingInfo& record : Buildings().GetBuildingsOfType(typeId))
        {
            const GameBuilding* building = map->GetBuildingByServerId(record.GetId());
            // Records without a building on the map add nothing.
            count->second += building && IsSurrounded(*map, *building);
        }
    }
    // The group is accepted even with a count of 0; the caller has to look at the number.
    m_count = count->second;
    return true;
}

bool EventParamsCollectBuilding::Check(const EventFilterGroup& group)
{
    if (NamesAnotherType(group, m_buildingType))
        return false;
    // Without a level the limit is 1, so buildings of level 0 are left out.
    const int leastLevel = std::max(int(group.GetInt(Key::Level)), 1);
    // A named type is counted from the records, needs no map, ignores the group's flags and is
    // accepted even when the amount is 0.
    if (const int typeId = int(group.GetInt(Key::BuildingId)); typeId >= 1)
    {
        m_amount = Buildings().GetBuildingsCountOfType(typeId, leastLevel, true);
        return true;
    }

    if (!HomeMap())
        return false;
    // Without a type all buildings on the map are tried. Those ignored by tasks are left out here
    // even if the group doesn't set NoLifeTime, and an amount of 0 rejects the group.
    m_amount = int(std::ranges::count_if(HomeMap()->GetBuildings(), [&](const auto& entry) {
        const GameBuilding& building = *entry.second;
        return building.GetLevel() >= leastLevel && CheckBuildingByFlags(building.GetTypeId(), group) &&
               !GameBuildingHelpers::GetBuildingType(building)->ignoredByTasks();
    }));
    return m_amount > 0;
}

bool EventParamsStartBuilding::Check(const EventFilterGroup& group)
{
    // Which flag applies depends on the event: NoNew turns down new buildings and NoUpgrade turns
    // down upgrades.
    return !NamesAnotherType(group, m_buildingType) && !group.GetInt(m_isNew ? Key::NoNew : Key::NoUpgrade) &&
           CheckBuildingByFlags(m_buildingType, group);
}

bool EventParamsUpgradeBuilding::Check(const EventFilterGroup& group)
{
    // A group that names no type gives -1, which equals no real type, so it passes only for an
    // event of -1.
    return m_buildingType == -1 || group.GetInt(Key::BuildingId, -1) == m_buildingType;
}

// Looks a type up once per event and answers from the map afterwards.
int EventParamsUpgradeBuilding::GetMaxLevel(int buildingType)
{
    const auto [level, isNew] = m_maxLevels.try_emplace(buildingType, 0);
    if (isNew)
        level->second = Buildings().GetBuildingMaxLevel(buildingType);
    return level->second;
}

bool EventParamsUpdateResource::Check(const EventFilterGroup& group)
{
    const std::string_view battle = group.GetString(Key::BattleType);
    // "farm" is tested first and wins over a battle type. A group with neither stands for Other,
    // so resource 2 won in a "pvp" battle is accepted by a group that says "pvp" but not by one
    // with just the resource.
    const From wanted = group.GetString(Key::CollectType) == "farm" ? From::Farm
                        : battle == "pvp"                           ? From::Pvp
                        : battle == "pve"                           ? From::Pve
                                                                    : From::Other;
    // The test for at least 1 keeps an event without a resource from matching a group that names
    // none, as both would be 0.
    return m_resourceId >= 1 && group.GetInt(Key::ResourceId) == m_resourceId && m_from == wanted;
}

bool EventParamsCollectUnit::Check(const EventFilterGroup& group)
{
    const int64_t unitId = group.GetInt(Key::UnitId, -1);
    return unitId < 0 || unitId == m_unitId;
}

bool EventParamsUpgradeUnit::Check(const EventFilterGroup& group)
{
    // The hero is asked for only when the group has no unit key; with both, the unit decides. A
    // result of 0 means that neither was named.
    const int64_t unitId = group.GetInt(Key::UnitId, group.GetInt(Key::HeroId));
    return unitId != 0 && unitId == m_unitId;
}
