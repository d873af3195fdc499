#pragma once

#include <memory>

class GameBuilding;

namespace GameCore
{
class Map;
}

// Each kind of scene makes its buildings in its own way. All give an empty pointer for an unknown type.

/// A building with the footprint of its type.
struct GameBuildingsFactoryBase
{
    static std::shared_ptr<GameBuilding> CreateBuildingPtr(int typeId);
};

/// Barracks, staff buildings, the event's building and walls take their state from the player's village.
struct GameBuildingsFactoryHome
{
    static std::shared_ptr<GameBuilding> CreateBuildingPtr(int typeId);
};

/// Walls join their neighbours in the layout being edited.
struct GameBuildingsFactoryTownEdit
{
    static std::shared_ptr<GameBuilding> CreateBuildingPtr(int typeId, const std::shared_ptr<GameCore::Map>& map);
};

/// The battle sets all states itself.
using GameBuildingsFactoryBattle = GameBuildingsFactoryBase;
