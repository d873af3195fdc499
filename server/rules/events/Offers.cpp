/*
 * Hands out timed offers and lists those still open to a player. An entry in `Player::offers`
 * marks an offer as earned and stays after its use or end, which keeps it from being earned twice.
 * Castle offers are added while listing, clovers after a harvest.
 */
#include "server/rules/events/Offers.h"

#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{
int64_t EndOf(const Json& rules, const Offer& state)
{
    // Earned at 1000 with a duration of 3600 and a stop timer of 600, it ends at 4000.
    return state.earnTime + Int(rules, "duration") - Int(rules, "stopTimer");
}
} // namespace

std::string OfferKey(const std::string& list, const Json& rules)
{
    return list + " " + (Has(rules, "id") ? std::to_string(Int(rules, "id")) : Text(rules, "type"));
}

std::vector<RunningOffer> RunningOffers(Turn& turn, const std::string& list, int64_t grace)
{
    std::vector<RunningOffer> running;
    for (const Json& rules : Items(turn.game.data.library, list))
    {
        const std::string key = OfferKey(list, rules);
        // `emplace` leaves an existing entry alone, so a later call neither restarts the time nor
        // revives a used offer.
        if (Has(rules, "castleLevel") && CastleLevel(turn.player) >= Int(rules, "castleLevel"))
            turn.player.offers.emplace(key, Offer{turn.now});
        const auto found = turn.player.offers.find(key);
        if (found == turn.player.offers.end() || found->second.used)
            continue;
        const int64_t endTime = EndOf(rules, found->second);
        // `state` refers to the player's own entry, so a change through the result is a change to
        // the player.
        if (endTime + grace > turn.now)
            running.push_back({rules, found->second, endTime});
    }
    return running;
}

Json CloverJson(const RunningOffer& clover)
{
    return Object({{"typeId", Int(clover.rules, "id")},
                   {"used", false},
                   {"startTime", clover.state.earnTime},
                   {"endTime", clover.endTime},
                   {"multiplier", Number(clover.rules, "multiplier")},
                   {"asset", Get(clover.rules, "asset")}});
}

void FindClovers(Turn& turn)
{
    for (const Json& rules : Items(turn.game.data.library, "clover"))
    {
        if (!Has(rules, "dailyHours") || !IsRunning(RunOf(rules, turn.now), turn.now))
            continue;
        // Only a new entry is pushed; a clover already found stays silent.
        const auto [found, isNew] = turn.player.offers.emplace(OfferKey("clover", rules), Offer{turn.now});
        if (isNew)
            turn.game.push(turn.player.id, "clover.found",
                           CloverJson({rules, found->second, EndOf(rules, found->second)}));
    }
}

} // namespace server
