#pragma once

#include "tests/support/Holdings.h"

// What the tests of armies, heroes and perks know of the design data.

constexpr int c_premium = 0;
constexpr int c_gold = 1;
constexpr int c_food = 2;

constexpr int c_fighter = 1; // 20 s with one barracks, 25 food
constexpr int c_archer = 2;  // 25 s, 50 food
constexpr int c_owl = 3;
constexpr int c_guard = 4; // 120 s, 250 food, 5 slots
constexpr int c_knight = 11;
constexpr int c_ranger = 12;
constexpr int c_lightning = 1; // 300 s, 1500 food

constexpr int c_castle = 1;
constexpr int c_barracks = 6;
constexpr int c_camp = 7;
constexpr int c_laboratory = 9;
constexpr int c_tower = 10;
constexpr int c_wall = 11;
constexpr int c_tavern = 19;
constexpr int c_spellTower = 20;

/// Leaves the player one building of a type, and returns it.
inline server::Building& KeepOne(server::Player& player, int typeId, int level)
{
    const auto first = std::ranges::find(player.buildings, typeId, &server::Building::typeId);
    if (first == player.buildings.end())
        throw std::logic_error("the player has no building of type " + std::to_string(typeId));
    first->level = level;
    std::erase_if(player.buildings, [&, id = first->id](const auto& b) { return b.typeId == typeId && b.id != id; });
    return *std::ranges::find(player.buildings, typeId, &server::Building::typeId);
}

/// Empty armies of 30 slots, one barracks that trains all but owls, a spell tower, and plenty of food.
inline void ReadyToTrain(server::Turn& turn)
{
    KeepOne(turn.player, c_barracks, 3);
    KeepOne(turn.player, c_camp, 2);
    KeepOne(turn.player, c_spellTower, 1);
    turn.player.armies = {};
    turn.player.autoReplenish = false;
    turn.player.resources[c_food] = 10'000;
}

/// Army 1 lacks 6 of 10 fighters and its lightning, army 2 both its archers: 1650 and 100 food.
inline void AfterBattles(server::Turn& turn)
{
    ReadyToTrain(turn);
    turn.player.armies[0].units.items = {{.id = c_fighter, .wanted = 10, .ready = 4}};
    turn.player.armies[0].spells.items = {{.id = c_lightning, .wanted = 1}};
    turn.player.armies[1].units.items = {{.id = c_archer, .wanted = 2}};
}

/// Changes the player on the server and lets the game hear of it.
inline void Tell(Driver& game, const Driver::Change& change)
{
    game.OnServer(change);
    game.Give({});
}
