#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// All players by score, the best first.
std::vector<Player*> BestPlayers(World& world);

/// A row of a league's list.
Json LeagueRow(Turn& turn, const Player& player, int place);
/// The best players of one league, or of all.
Json BestOfAll(Turn& turn, size_t count, int league = 0);

/// The three best of the last season; those of today until one has ended.
Json LastWinners(Turn& turn);

/// The alliances by the trophies of their members, the best first: rows of the top.
Json AllianceRanking(Turn& turn);

/// Alliances with the stars that their members won in the citadel, the best first.
std::vector<std::pair<int, Alliance*>> CitadelRanking(World& world);
Json CitadelRow(const Alliance& alliance, int64_t place, int stars);

/// "timestampStart", "timestampEnd" and "seasonTitle" of the season that runs or has just ended.
Json SeasonJson(int64_t now);

/// What the player's league adds to the loot of a won attack with that much destruction, in percent.
Amounts LeagueBonus(const Turn& turn, int destruction);

/// Closes for everybody what is over: the week with the alliances' tournament, a season with the citadel's. Tells the
/// player of a change of league.
void SettleLeagues(Turn& turn);

} // namespace server
