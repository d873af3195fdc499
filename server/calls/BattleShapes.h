#pragma once

#include "server/calls/Calls.h"

namespace server
{

// What the calls around battles share.

constexpr int c_battleSeconds = 180;
constexpr int c_scoreWon = 20;
constexpr int c_scoreLost = 12;

/// One side of a battle.
Json SideJson(Turn& turn, const Player& player);
Json ComputerSide(const Turn& turn, const std::string& id);

/// A start that was refused: nothing else of the answer is read.
Json StartError(const char* code);

/// The gold that a battle costs at the player's castle level; missions and the citadel cost none.
Amounts BattlePrice(const Turn& turn);

/// Null for a battle that is unknown or too old.
Battle* FindBattle(World& world, const std::string& id);
/// As long as there are not too many later ones of the same player.
void KeepBattle(World& world, Battle battle);

/// Files the battle and answers with it. The target's name in the answer depends on the kind.
Json StartBattle(Turn& turn, Battle battle, const char* targetName);

/// Another village attacks this one for a while; the game hears of it at once.
void StartAttack(Turn& turn, const Player& attacker, int64_t seconds);

/// Books the losses of an attack whose time is over.
void SettleAttack(Turn& turn);

/// A village of the computer's, built in the middle of the map after an entry of the library's "camp".
std::vector<Building> Camp(const GameData& data, const Json& plan);

} // namespace server
