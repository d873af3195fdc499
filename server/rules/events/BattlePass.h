#pragma once

#include <optional>

#include "server/calls/Calls.h"

namespace server
{

/// The bank keeps a share of what battles bring, up to a cap, until the event ends.
void PutIntoPassBank(Turn& turn, const Amounts& loot);

int64_t PassPoints(const Turn& turn);
void AddPassPoints(Turn& turn, int64_t points);

/// The points of the first reward that the player hasn't reached; 0 after the last.
int64_t NextPassStation(const Turn& turn);

/// Whether the player has reached a reward of the track; nothing for other lots.
std::optional<bool> HasEarnedPassLot(const Turn& turn, int lot);

/// When a boost of the track ends, which is with the season; nothing for other boosts.
std::optional<int64_t> PassBoostEnd(const Turn& turn, int boost);

/// The week of the season, from 1.
int64_t PassWeek(const Turn& turn);

/// Whether the player has a perk task. One of the battle pass must be of his castle level, and its week have begun.
bool HasTask(const Turn& turn, const Json& task);

/// Brings the player's battle pass up to the present. When an event ends the bank's content comes by mail, and points
/// and rewards start from nothing; so do the daily tasks each day.
void TurnBattlePass(Turn& turn);

} // namespace server
