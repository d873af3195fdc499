#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// The bank keeps a share of what battles bring, up to a cap, until the event ends.
void PutIntoPassBank(Turn& turn, const Amounts& loot);

/// A new event begins: the bank's content comes by mail, points and rewards start from nothing.
void TurnBattlePass(Turn& turn);

} // namespace server
