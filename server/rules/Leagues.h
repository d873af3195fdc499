#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// All players by score, the best first.
std::vector<Player*> BestPlayers(World& world);

/// Alliances with the stars that their members won in the citadel, the best first.
std::vector<std::pair<int, Alliance*>> CitadelRanking(World& world);
Json CitadelRow(const Alliance& alliance, int64_t place, int stars);

/// "timestampStart", "timestampEnd" and "seasonTitle" of the season that runs or has just ended.
Json SeasonJson(int64_t now);

/// What the player's league adds to the loot of a won attack with that much destruction, in percent.
Amounts LeagueBonus(const Turn& turn, int destruction);

/// Closes a season that is over, with the citadel's tournament, for everybody; tells the player of a change of league.
void SettleLeagues(Turn& turn);

} // namespace server
