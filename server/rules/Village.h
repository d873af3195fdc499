#pragma once

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// The castle, two mines, their stores, barracks and some walls.
std::vector<Building> FirstVillage(const GameData& data, int64_t now);

/// A building that stands finished at this level.
Building FinishedBuilding(const GameData& data, int id, int typeId, int level, Cell cell, int64_t now);

/// What stands around a new village: wild land, the shrine, the citadel's gate.
std::vector<Building> Surroundings(const GameData& data, int firstId, int64_t now);

/// Whether it stands on the map, and on no other building of the village.
bool HasRoom(const GameData& data, const std::vector<Building>& village, const Building& building);
/// The nearest cell without a building; the same one when there is none.
Cell FreeCellNear(const GameData& data, const std::vector<Building>& village, Cell wanted);
/// Whether the castle allows one more of a type, or this level of it.
bool AllowsAnother(const GameData& data, const Player& player, int typeId);
bool AllowsLevel(const GameData& data, const Player& player, int typeId, int level);
/// What the buildings whose boosts reach a store add to its capacity for a resource, by template; 0.25 is a quarter.
std::map<int, double> AreaBoosts(const GameData& data, const Player& player, const Building& store, int resource);

Building* FindBuilding(Player& player, int id);
int CountOf(const Player& player, int typeId, int leastLevel = 1);
int CastleLevel(const Player& player);

/// The id that the game expects for the next building.
int NextBuildingId(const Player& player);

/// The number of builders that all finished levels give together.
int Builders(const GameData& data, const Player& player);
int BusyBuilders(const GameData& data, const Player& player);

/// Room for the charges in store and in the armory's queue.
int ChargeSlots(const GameData& data, const Player& player);

/// What a mine holds now.
int64_t VolumeNow(const GameData& data, const Building& building, int64_t now);

/// Gives a razed building its hitpoints back. It has none until the player's game has been told of the attack.
void Rebuild(const GameData& data, Building& building);

/// The record that goes to the game.
Json BuildingJson(const GameData& data, const Building& building, int64_t now);

/// Starts the step to the next level, or takes it at once when it needs no time.
void StartJob(const GameData& data, Player& player, Building& building, int64_t seconds, int64_t now);
void FinishJob(const GameData& data, Player& player, Building& building, int64_t now);

/// An empty trap gets the best charge in store.
void TakeCharge(const GameData& data, Player& player, Building& trap);

/// Finishes what is due and removes what has lived its time.
void SettleVillage(const GameData& data, Player& player, int64_t now);

} // namespace server
