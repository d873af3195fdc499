#pragma once

#include <cstdint>

#include "server/data/GameData.h"

namespace server
{

/// What it costs in premium currency to skip this time. The game counts in the same steps of precision.
int TimePrice(const GameData& data, int64_t seconds);

/// What an amount of any resource costs in premium currency.
int64_t ResourcePrice(const GameData& data, int64_t amount);

/// The sum over all resources, each rounded up by itself.
int64_t Price(const GameData& data, const Amounts& amounts);

/// How many of the level thresholds the experience reaches.
int LevelOf(const GameData& data, int64_t experience);

} // namespace server
