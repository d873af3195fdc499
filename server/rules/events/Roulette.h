#pragma once

#include "server/rules/Rewards.h"

namespace server
{

/// The terms of the roulette's event; null when the game data has none.
const Json& RouletteRules(const GameData& data);

/// Whether its event runs, and the player's castle is high enough.
bool IsRouletteOpen(const Turn& turn);

/// What so many spins win, the jackpot aside. Each prize stands for a sector of the wheel that the player sees, and no
/// artefact is one that he has.
Reward DrawSpins(Turn& turn, int64_t count);

/// Whether one spin hits the jackpot by luck.
bool DrawJackpot(Game& game);

/// Raises the jackpot for one spin, and pays it out when that spin wins it. Returns the sum won, or 0.
int64_t PlayForJackpot(Turn& turn);

/// From 0 to 2: how near the jackpot is to the sum at which it must fall.
int JackpotProximity(const World& world);

inline constexpr int64_t c_highestJackpot = 5000;

} // namespace server
