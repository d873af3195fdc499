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

/// In the player's offers. The list is that of the design data: "bundle", "bigBundle" or "clover".
std::string OfferKey(const std::string& list, const Json& rules);
std::vector<RunningOffer> RunningOffers(Turn& turn, const std::string& list);

Json CloverJson(const RunningOffer& clover);
/// After a harvest: the player finds the clovers that grow at this hour, and is told so by a push.
void FindClovers(Turn& turn);

} // namespace server
