#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// How long a notice stays in the mail, in seconds.
constexpr int64_t c_noticeLife = 14 * 24 * 3600;

/// Puts a notice into a player's mail and pushes it. Gives its id; nothing for villages that nobody plays.
std::string Post(Turn& turn, Player& player, const std::string& type, Json body);

/// Posts the items of the news that the player hasn't had yet.
void PostNews(Turn& turn);

} // namespace server
