#pragma once

#include "server/calls/Calls.h"

namespace server
{

// Free battles of the citadel come back one by one, up to a maximum.

int MostCitadelBattles(const GameData& data);

/// The battle with this place in the citadel's list, which begins anew after the last; null when it is empty.
const Json& CitadelBattle(const GameData& data, int place);

/// Counts the battles that came back since the last time.
void RenewCitadel(Turn& turn);

/// Gives back a battle that never began, or the rubies paid for it. Its bastion waits for the next one.
void ReturnCitadelBattle(Turn& turn, int64_t price);

/// Price in premium currency of not waiting for the next free battle.
int64_t CitadelPrice(Turn& turn);

} // namespace server
