#pragma once

#include "game_logic/heroes/HeroManager.h"
#include "server/rules/Settle.h"
#include "tests/play/shop/Shopping.h"

// What the tests of the tavern know of the design data.

constexpr int c_tavern = 19;
constexpr int c_knight = 11, c_ranger = 12, c_woodcutter = 14, c_witch = 16, c_minstrel = 71, c_shieldmaiden = 92;
constexpr int c_scroll = 60, c_knightStone = 61, c_rangerStone = 62, c_battleCryStone = 63, c_arrowRainStone = 65;
constexpr int c_woodcutterStone = 80, c_minstrelStone = 81, c_witchStone = 82, c_shieldmaidenStone = 83;

inline void RaiseTavern(server::Turn& turn, int level)
{
    std::ranges::find(turn.player.buildings, c_tavern, &server::Building::typeId)->level = level;
}

/// Six heroes, each with something else to do: to be raised, taught, healed, hired, collected for, and left alone.
inline void WithAllSortsOfHeroes(server::Turn& turn)
{
    RaiseTavern(turn, 2);
    turn.player.heroes = {{c_knight, 2, 0, {{1, 0}, {2, 0}}},
                          {c_ranger, 5, 0, {{3, 0}, {4, 0}}},
                          {c_woodcutter, 3, turn.now + 500, {{5, 0}, {6, 0}}},
                          {c_shieldmaiden, 1, 0, {{11, 0}, {12, 0}}}};
    for (const auto& [id, amount] : server::Amounts{{c_rubies, 500},
                                                    {c_scroll, 7},
                                                    {c_knightStone, 36},
                                                    {c_battleCryStone, 3},
                                                    {c_rangerStone, 120},
                                                    {c_arrowRainStone, 6},
                                                    {c_woodcutterStone, 40},
                                                    {c_witchStone, 52},
                                                    {c_minstrelStone, 12},
                                                    {c_shieldmaidenStone, 51}})
        turn.player.resources[id] = amount;
}

inline void OpenTavern(Driver& game, Driver::Here here = Driver::Here::current())
{
    game.TapBuilding(c_tavern, 0, here);
    game.Tap({"T_HEROES", here});
    game.See({"TavernDialog", here});
}

inline void OpenHero(Driver& game, const char* name, Driver::Here here = Driver::Here::current())
{
    OpenTavern(game, here);
    game.Tap({"TavernDialog", here}, {name, here});
    game.See({"TavernHeroInfo", here}, {name, here});
}
