#pragma once

#include <string_view>

#include "server/data/GameData.h"
#include "server/state/Player.h"

namespace server
{

/// What a boost of the library acts on, as "buildTime" or "battle".
std::string ScopeOf(const GameData& data, const Json& boost);

/// The factor of the player's running boosts on costs or times of the village, as "buildTime" or "researchCost".
float HomeFactor(const GameData& data, const Player& player, std::string_view scope, int64_t now);

Amounts BoostedCost(const GameData& data, const Player& player, const Amounts& cost, std::string_view scope,
                    int64_t now);
int64_t BoostedTime(const GameData& data, const Player& player, int64_t seconds, std::string_view scope, int64_t now);

/// The boost of the library that shortens training; null when the library has none.
const Json& ArmyBoost(const GameData& data);

} // namespace server
