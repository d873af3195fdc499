#pragma once

#include "server/calls/Calls.h"

namespace server
{

/// Brings a player up to the present: finishes jobs, drops what has expired, turns the day.
void Settle(Turn& turn);
/// Brings another player up to the present, for a call that looks at him. Villages that nobody plays have no jobs.
void SettleOther(Turn& turn, Player& other);

int64_t DayStart(int64_t time);
int64_t DayEnd(int64_t time);

/// The design record of a trap's charge; null for an unknown one.
const Json& Charge(const GameData& data, int chargeId);
int64_t ChargeTime(const GameData& data, int chargeId);

/// Puts a finished charge into an empty trap that takes it, else into the store.
void StoreCharge(Turn& turn, int chargeId);

/// Raises the unit or spell of a research to its new level.
void FinishResearch(Turn& turn, const Research& research);

} // namespace server
