#pragma once

#include "server/calls/Calls.h"

namespace server
{

// Records that many answers share, as the game reads them.

Json AllianceJson(Turn& turn, const Alliance& alliance);
Json MemberJson(Turn& turn, const Player& player);
Json ArtefactsJson(const Player& player);
Json MissionsJson(Turn& turn);
Json NoticeJson(const Notice& notice);
Json NoticesJson(Turn& turn);
Json TasksJson(Turn& turn);

/// A mission opens when every mission before it has a star.
bool IsOpen(const Player& player, const Json& mission);

/// A row of a list of the best players.
Json TopRow(Turn& turn, const Player& player, int place);

/// {title, icon} of the player's alliance; null without one.
Json AllianceTag(Turn& turn, const Player& player);

/// 0 below the first league.
int LeagueOf(const GameData& data, int64_t pvpScore);
/// -1 when there is none.
int LegendaryLeague(const GameData& data);

/// At most so many letters of a text.
std::string Shortened(std::string text, int64_t letters);

/// The text with markup characters escaped, for where the game reads markup.
std::string Escaped(std::string_view text);

} // namespace server
