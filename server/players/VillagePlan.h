#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// A village as a player would lay it out: the castle in the middle, stores and towers behind the wall, mines and
/// barracks around it, builders at the edge.
std::vector<Building> PlanVillage(const GameData& data, Growth growth, int64_t now);

} // namespace server
