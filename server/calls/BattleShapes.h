#pragma once

#include <algorithm>
#include <optional>

#include "server/calls/Calls.h"
#include "server/rules/BattleReport.h"

namespace server
{

// What the calls around battles share.

constexpr int c_battleSeconds = 180;
constexpr int c_scoreWon = 20;
constexpr int c_scoreLost = 12;

/// One side of a battle.
Json SideJson(Turn& turn, const Player& player);
Json ComputerSide(const Turn& turn, const std::string& id);

/// The answer that refuses to start a battle. The game reads nothing but the code in it.
Json StartError(const char* code);

/// The gold that a battle costs at the player's castle level; missions and the citadel cost none.
Amounts BattlePrice(const Turn& turn);

/// Null for a battle that is unknown or too old.
Battle* FindBattle(World& world, const std::string& id);
/// Stores a battle, until there are too many later ones of the same player.
void KeepBattle(World& world, Battle battle);
/// Drops the oldest of a player's battles, or of his reports of them, once there are too many.
template <class Item, class IsMeant>
void KeepLatest(std::vector<Item>& list, IsMeant isMeant)
{
    constexpr ptrdiff_t c_most = 200;
    if (std::ranges::count_if(list, isMeant) > c_most)
        list.erase(std::ranges::find_if(list, isMeant));
}

/// The player's own report of a raid on his village: only that lets him take revenge. Null once it is gone.
Notice* FindDefenceReport(Player& player, const std::string& battleId);

/// The citadel's battle that the player has begun, but not fought: his game may have died, or never heard of it.
const Battle* FindUnfoughtCitadelBattle(const Turn& turn);

/// Ends what the player has left in the middle: he fights one battle at a time, or what two of them offer could be won
/// twice. One of the citadel that he hasn't fought is given back.
void DropLeftBattles(Turn& turn);

/// Stores a new battle and makes the answer that starts it, with the battle's target under `targetName`.
Json StartBattle(Turn& turn, Battle battle, const char* targetName);

/// A player's village is being raided: by whom, and until when at the latest.
struct Raid
{
    const Player* attacker = nullptr;
    int64_t end = 0;
};
std::optional<Raid> RaidOn(World& world, const Player& defender, int64_t now);

/// The attacker, and the seconds left.
Json RaidJson(Turn& turn, const Raid& raid);
/// Tells the game of the raided village's owner, if it is open, that the raid begins or ends.
void AnnounceRaid(Turn& turn, const Battle& battle);
void AnnounceRaidEnd(Turn& turn, const Battle& battle);

/// Lets another village attack the player's for a while, and tells his game at once.
void StartAttack(Turn& turn, const Player& attacker, int64_t seconds);

/// Books the losses of an attack whose time is over.
void SettleAttack(Turn& turn);

/// Books a raid on the player that was calculated, not fought. The report says how much falls, but
/// neither which buildings nor who came.
void SettleUnplayedRaid(Turn& turn, const std::string& attackerId, int64_t time, BattleReport report);

/// What an attacker can win from this player: a fifth of his gold, food and sand.
Amounts LootOf(const Player& defender);

/// A village of the computer's, built in the middle of the map after an entry of the library's "camp".
std::vector<Building> Camp(const GameData& data, const Json& plan);

} // namespace server
