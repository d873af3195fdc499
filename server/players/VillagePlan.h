#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// A village as a player would lay it out: the castle in the middle, stores and towers behind the wall, mines and
/// barracks around it, builders at the edge.
std::vector<Building> PlanVillage(const GameData& data, Growth growth, int64_t now);

bool IsTurret(const BuildingType& type);
/// How many towers, traps or pieces of wall stand, and at which level, when that part of the allowed ones is built.
Allowance Defences(const BuildingType& type, const Allowance& allowed, double part);

/// One of the many villages that a castle of that level allows. `defended` is how much of its towers, traps and walls,
/// and their levels, has been built: 1 is all. The number turns, mirrors and stretches the plan: no two look alike.
std::vector<Building> PlanRival(const GameData& data, int castleLevel, double defended, int number, int64_t now);

} // namespace server
