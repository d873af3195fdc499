#pragma once

#include "engine/render/Image.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "map_layers/home/HomeMapLayer.h"
#include "tests/game_logic/village/Village.h"

/// The home scene, played on a village that is laid out by hand.
namespace home_screen
{
// Server ids in that village.
enum : int
{
    c_theCastle = 1, // at (29, 29)
    c_theMine,       // at (24, 30), of the same size as
    c_theStore,      // at (35, 30)
    c_theTower,      // at (30, 24)
    c_firstWall,     // five, from (28, 36) to (32, 36)
    c_middleWall = c_firstWall + 2
};

inline void LayOut(server::Turn& turn)
{
    std::vector<server::Building>& buildings = turn.player.buildings;
    buildings.clear();
    const auto add = [&](int typeId, int level, int x, int y) {
        buildings.push_back({.id = int(buildings.size()) + 1,
                             .typeId = typeId,
                             .level = level,
                             .x = x,
                             .y = y,
                             .stateTimestamp = turn.now});
    };
    add(c_castle, 3, 29, 29);
    add(c_mine, 1, 24, 30);
    add(c_store, 2, 35, 30);
    add(c_tower, 1, 30, 24);
    for (int x = 28; x <= 32; ++x)
        add(c_wall, 1, x, 36);
    add(c_hut, 1, 10, 30);
    add(c_thicket, 1, 51, 3);
    turn.player.resources[1] = turn.player.resources[2] = 2000;
}

inline HomeMapLayer& Layer()
{
    return *gc()->GetHomeMapLayer();
}

inline const CustomizableMapLayer::MapState& State()
{
    return Layer().GetMapState();
}

/// 0 for none.
inline int SelectedId()
{
    return State().linked ? State().linked->GetServerId() : 0;
}

/// The building's cell; game, screen and server must agree on it.
inline Vec2 CellOf(Driver& game, int id)
{
    const server::Player record = game.Record();
    game.Wait(0.6s);
    const GameBuilding* building = gc()->GetHomeMap()->GetBuildingByServerId(id);
    const auto kept = std::ranges::find(record.buildings, id, &server::Building::id);
    if (!building || kept == record.buildings.end())
        game.Fail("No building " + std::to_string(id));
    EXPECT_EQ(building->GetIsoPos(), Vec2(float(kept->x), float(kept->y))) << "on the server, " << id;
    EXPECT_LT(
        Layer().GetObjectView(id)->position().distance(Isometry::PositionForIsoAt(building->GetFootprint().center())),
        0.1f)
        << "on the screen, " << id;
    return building->GetIsoPos();
}

/// Drags from cell to cell, and keeps the finger down.
inline void Carry(Driver& game, server::Cell from, server::Cell to)
{
    game.stage.down(game.PlaceOf(from));
    game.Step();
    game.stage.move(game.PlaceOf(to));
    game.Step();
}

inline void LetGo(Driver& game)
{
    game.stage.up();
    game.Step(2);
}

/// Changes the village behind the game's back, and has it ask for all of it.
inline void ChangeOnServer(Driver& game, const std::function<void(std::vector<server::Building>&)>& change)
{
    game.OnServer([&](server::Turn& turn) { change(turn.player.buildings); });
    gc()->RequestBuildings();
    game.Settle();
}
} // namespace home_screen
