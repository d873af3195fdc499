#pragma once

#include "server/rules/Rewards.h"

namespace server
{

/// Null while the player has none.
Building* TopEventBuilding(Turn& turn);

/// What another player has reached in the running tournament, or else in the last one. 0 when he isn't in it.
int TournamentLevel(const Turn& turn, const Player& rival);

/// The players of the tournament, the one with the highest building first.
std::vector<const Player*> TopEventRanking(const Turn& turn);

/// Draws one of the gifts that the building's level allows. Who has a ribbon draws the rarest more often.
Reward DrawTopEventGift(Turn& turn);

/// What a lot of the store does beyond its rewards: it raises the building, or ends the offers. False when the building
/// that it was to raise has gone.
bool DeliverToTopEvent(Turn& turn, const Json& lot);

/// Brings the player's part in the top event up to the present. It starts with the event's building, which he may place
/// while the event runs. At the end the building goes with its hero, and the tournament's prize comes by mail.
void TurnTopEvent(Turn& turn);

} // namespace server
