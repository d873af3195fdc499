#pragma once

#include "server/data/GameData.h"
#include "server/state/World.h"

namespace server
{

/// Fills an empty world with villages and alliances that nobody plays: targets, rivals and names for the lists.
void AddNeighbours(World& world, const GameData& data, int64_t now);

/// Nobody writes what they say, so each player reads it in his language.
std::string InLanguageOf(const Player& reader, const std::string& words);

} // namespace server
