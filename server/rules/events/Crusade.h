#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// The resource that the crusade's tournament counts; -1 without one.
int TournamentResource(const GameData& data);
/// How much of the tournament's resource a player has won in the running crusade.
int SkullsOf(const Turn& turn, const Player& player);

/// The running tournament, the best alliance first: rows of the top, each with its members under "crew".
Json CrusadeStandings(Turn& turn);

/// The first call after a crusade closes its tournament for everybody: prizes go into the mail, the standings are kept.
void SettleCrusade(Turn& turn);

} // namespace server
