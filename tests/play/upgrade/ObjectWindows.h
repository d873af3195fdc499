#pragma once

#include "consumables/ConsumablesManager.h"
#include "game_logic/village/HomeMapController.h"
#include "tests/play/menus/Menus.h"

/// Types of items and of boosts in the sample game.
enum : int
{
    c_skipUnitResearch = 7,
    c_buildersScroll = 10,
    c_soldiersScroll = 11,
    c_minesItem = 5,
    c_quickTraining = 1,
    c_cheapBuilding = 2,
    c_cheapResearch = 3,
    c_strongArmy = 8
};

/// Selects a building and presses a button of its menu.
inline void OpenFromMenu(Driver& game, int typeId, const char* button)
{
    home_screen::Layer().SelectBuilding(nullptr);
    game.TapBuilding(typeId);
    game.Tap(button);
}

/// The server takes the first building of a type away, and the game learns of it.
inline void Demolish(Driver& game, int typeId)
{
    game.OnServer([=](server::Turn& turn) {
        std::erase_if(turn.player.buildings,
                      [id = FirstOf(turn.player, typeId).id](const auto& each) { return each.id == id; });
    });
    Home().RpcRequestBuildings();
    game.Settle();
}
