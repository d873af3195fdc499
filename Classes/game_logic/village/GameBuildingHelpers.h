#pragma once

#include "game_logic/village/BuildingInfo.h"

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <vector>

class GameBuilding;
class GameObject;

namespace GameCore
{
class Map;
}

namespace Lib::Buildings
{
// schemas/buildings_generated.h
struct Type;
enum class Class : uint8_t;
} // namespace Lib::Buildings

/// What the design data says about a building or its type. An unknown type has no class.
namespace GameBuildingHelpers
{
using Class = Lib::Buildings::Class;
using Classes = std::initializer_list<Class>;

/// Null when unknown.
const Lib::Buildings::Type* GetBuildingType(int typeId);
const Lib::Buildings::Type* GetBuildingType(const GameBuilding& building);

bool BuildingTypeHasClass(const Lib::Buildings::Type* type, Class buildingClass);
bool BuildingTypeHasClass(int typeId, Class buildingClass);
bool BuildingHasClass(const GameBuilding& building, Class buildingClass);
bool BuildingTypeHasOneOfClasses(const Lib::Buildings::Type* type, Classes classes);
bool BuildingTypeHasOneOfClasses(int typeId, Classes classes);
bool BuildingHasOneOfClasses(const GameBuilding& building, Classes classes);
bool IsDefense(Class buildingClass);
/// In the order of the list.
std::vector<BuildingInfo> GetBuildingsOfClass(const std::vector<BuildingInfo>& buildings, Class buildingClass);

constexpr bool BuildingTypeIsWall(int typeId)
{
    return typeId == BuildingTypes::c_wall;
}
bool BuildingIsWall(const GameBuilding& building);
/// It stands before the map's first row or column.
bool BuildingIsOffset(const GameBuilding& building);

/// Whether building this level takes time, and so a builder; regions and scenery never do. The time, in seconds, is
/// written when the type has levels to build.
bool BuildingLevelUsesBuilder(int typeId, int level, int64_t& time);
bool BuildingLevelUsesBuilder(int typeId, int level);
bool BuildingUsesBuilder(const GameBuilding& building, int64_t& time);

/// The first whose footprint holds the point, edges included; or null.
const BuildingInfo* GetRegionContainingPoint(const engine::Vec2& cell, const std::vector<BuildingInfo>& regions);
/// The regions under a building's corners, each once; null stands for corners in none.
std::vector<const BuildingInfo*> GetBattleDecorRegions(const BuildingInfo& building,
                                                       const std::vector<BuildingInfo>& regions);

/// Makes a building from its record and appends it to those that the caller will add to the map. Null for an unknown
/// type.
std::shared_ptr<GameBuilding> CreateBuildingFromInfo(GameCore::Map& map, const BuildingInfo& info,
                                                     std::vector<std::shared_ptr<GameObject>>& created);

/// The castle on the home map; null when there is none.
GameBuilding* GetCastle();
} // namespace GameBuildingHelpers
