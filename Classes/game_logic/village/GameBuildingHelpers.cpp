/*
 * Answers questions about buildings by looking up their type in the building table, and links
 * server records to objects on a map. The overloads narrow down step by step, from a building to
 * its type id to the table's entry, so the null check on the entry serves them all. Region queries
 * work on plain records and take footprints from the type's width and height. The last functions
 * make a building from its record and find the castle on the home map.
 */
#include "game_logic/village/GameBuildingHelpers.h"

#include "common/utils/Logger.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/HomeMapController.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

namespace GameBuildingHelpers
{
const Lib::Buildings::Type* GetBuildingType(int typeId)
{
    return BuildingTable().GetBuildingType(typeId);
}

const Lib::Buildings::Type* GetBuildingType(const GameBuilding& building)
{
    return GetBuildingType(building.GetTypeId());
}

bool BuildingTypeHasClass(const Lib::Buildings::Type* type, Class buildingClass)
{
    return type && type->buildingClass() == buildingClass;
}

bool BuildingTypeHasClass(int typeId, Class buildingClass)
{
    return BuildingTypeHasClass(GetBuildingType(typeId), buildingClass);
}

bool BuildingHasClass(const GameBuilding& building, Class buildingClass)
{
    return BuildingTypeHasClass(building.GetTypeId(), buildingClass);
}

bool BuildingTypeHasOneOfClasses(const Lib::Buildings::Type* type, Classes classes)
{
    // An unknown type gives false here, so callers can pass on a failed lookup unchecked.
    return type && std::ranges::find(classes, type->buildingClass()) != classes.end();
}

bool BuildingTypeHasOneOfClasses(int typeId, Classes classes)
{
    return BuildingTypeHasOneOfClasses(GetBuildingType(typeId), classes);
}

bool BuildingHasOneOfClasses(const GameBuilding& building, Classes classes)
{
    return BuildingTypeHasOneOfClasses(building.GetTypeId(), classes);
}

bool IsDefense(Class buildingClass)
{
    // Traps count as defense as well as turrets.
    return buildingClass == Class::Turret || buildingClass == Class::Trap;
}

std::vector<BuildingInfo> GetBuildingsOfClass(const std::vector<BuildingInfo>& buildings, Class buildingClass)
{
    std::vector<BuildingInfo> found;
    // The records are copied, so the result stays valid when the source list changes.
    std::ranges::copy_if(buildings, std::back_inserter(found), [&](const BuildingInfo& building) {
        return BuildingTypeHasClass(building.GetTypeId(), buildingClass);
    });
    return found;
}

bool BuildingIsWall(const GameBuilding& building)
{
    return building.IsWall();
}

bool BuildingIsOffset(const GameBuilding& building)
{
    return building.GetIsoPos().x < 0 || building.GetIsoPos().y < 0;
}

bool BuildingLevelUsesBuilder(int typeId, int level, int64_t& time)
{
    // Both early returns leave the time untouched, so the caller should give it a value
    // beforehand. A level with a build time of 0 does write it, and still returns false.
    if (BuildingTypeHasOneOfClasses(typeId, {Class::Region, Class::Nature, Class::Background}))
        return false;
    const auto* record = BuildingTable().GetNearestBuildingLevel(typeId, level);
    if (!record)
        return false;
    time = record->buildTime();
    return time != 0;
}

bool BuildingLevelUsesBuilder(int typeId, int level)
{
    int64_t time = 0;
    return BuildingLevelUsesBuilder(typeId, level, time);
}

bool BuildingUsesBuilder(const GameBuilding& building, int64_t& time)
{
    // Asks about the level the building has now, not the next one.
    return BuildingLevelUsesBuilder(building.GetTypeId(), building.GetLevel(), time);
}

const BuildingInfo* GetRegionContainingPoint(const engine::Vec2& cell, const std::vector<BuildingInfo>& regions)
{
    const auto found = std::ranges::find_if(regions, [&](const BuildingInfo& region) {
        const Lib::Buildings::Type* type = GetBuildingType(region.GetTypeId());
        return type && engine::Rect(region.GetPos(), {float(type->width()), float(type->height())}).contains(cell);
    });
    // Points into the caller's list, so it holds only as long as that list is neither changed nor
    // destroyed. Where footprints share an edge, the earlier region in the list wins.
    return found != regions.end() ? &*found : nullptr;
}

std::vector<const BuildingInfo*> GetBattleDecorRegions(const BuildingInfo& building,
                                                       const std::vector<BuildingInfo>& regions)
{
    const Lib::Buildings::Type* type = GetBuildingType(building.GetTypeId());
    if (!type)
        return {};

    // Half a cell short, to stay within the building's last cell. A building 3 wide at x = 7 is
    // tested at 9.5; its edge at 10 would also touch a region that begins there.
    const float right = type->width() - 0.5f;
    const float bottom = type->height() - 0.5f;
    std::vector<const BuildingInfo*> found;
    for (const engine::Vec2& corner : {engine::Vec2(), {right, 0}, {0, bottom}, {right, bottom}})
    {
        const BuildingInfo* region = GetRegionContainingPoint(building.GetPos() + corner, regions);
        // Null goes through the same check, so corners outside the regions add a single null
        // entry. A known type thus gives one to four entries, and an empty result means an unknown
        // type.
        if (std::ranges::find(found, region) == found.end())
            found.push_back(region);
    }
    return found;
}

std::shared_ptr<GameBuilding> CreateBuildingFromInfo(GameCore::Map& map, const BuildingInfo& info,
                                                     std::vector<std::shared_ptr<GameObject>>& created)
{
    std::shared_ptr<GameBuilding> building = GameBuildingsFactoryHome::CreateBuildingPtr(info.GetTypeId());
    if (!building)
    {
        LoggerDoLog(ILogger::Error, "Map", "Building %d is of the unknown type %d", info.GetId(), info.GetTypeId());
        return nullptr;
    }
    // The record is filled in before the caller adds the building to the map. For an unknown type,
    // neither the map nor the list is touched.
    map.SetBuildingInfo(building.get(), info);
    created.push_back(building);
    return building;
}

GameBuilding* GetCastle()
{
    const auto& castles = Buildings().GetBuildingsOfType(BuildingTypes::c_castle);
    // The assertion's result also steers the code, so that front() is not called on an empty list.
    if (!QX_ASSERT(!castles.empty(), "No castle"))
        return nullptr;
    // The manager supplies only the record; the object comes from the home map by the same id, so
    // that map must exist by now.
    return Home().GetHomeMap()->GetBuildingByServerId(castles.front().GetId());
}
} // namespace GameBuildingHelpers
