#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// What each star of a raid that begins now brings beside the loot: the running events promise it.
Amounts RaidPrize(Turn& turn);

/// Loot as the player gets it: lucky gems are rubies for him.
Amounts ChangeGems(const GameData& data, Amounts loot);

} // namespace server
