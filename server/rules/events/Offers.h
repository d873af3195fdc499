#pragma once

#include "server/calls/Calls.h"

namespace server
{

// Bundles, big bundles and clovers. Each is earned once, most at a castle level, and runs until it is used or over.

struct RunningOffer
{
    const Json& rules;
    Offer& state;
    int64_t endTime;
};

/// The key of an offer in `Player::offers`. The list is that of the design data: "bundle", "bigBundle" or "clover".
std::string OfferKey(const std::string& list, const Json& rules);
/// The player's offers that run, or ended no longer ago than the grace, in seconds.
std::vector<RunningOffer> RunningOffers(Turn& turn, const std::string& list, int64_t grace = 0);

Json CloverJson(const RunningOffer& clover);
/// Gives the player the clovers that grow at this hour, and tells him by a push. Called after a harvest.
void FindClovers(Turn& turn);

} // namespace server
