#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// Whoever has been away for long and has no shield finds on his return that a neighbour has raided him. To be called
/// at each request, once the player is up to date.
void LetNeighbourRaid(Turn& turn);

/// The strength of a player's village, by which it defends itself and raids others.
double PowerOf(const GameData& data, const Player& player, int64_t now);

} // namespace server
