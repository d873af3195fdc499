#include "server/calls/Calls.h"

#include <algorithm>

#include "server/calls/Changes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/events/Roulette.h"

namespace server
{

namespace
{

Json RouletteState(Turn& turn)
{
    const Roulette& roulette = turn.player.roulette;
    return Object({{"nextFreeSpinTimestamp", roulette.nextFreeSpin},
                   {"usedFreeSpinCount", roulette.usedFreeSpins},
                   {"jackpotProximity", JackpotProximity(turn.game.world)},
                   {"jackpot", turn.game.world.jackpot},
                   {"winner", turn.game.world.jackpotWinner}});
}

void RenewFreeSpins(Turn& turn)
{
    Roulette& roulette = turn.player.roulette;
    if (roulette.nextFreeSpin > turn.now)
        return;
    const Json& event = RouletteRules(turn.game.data);
    roulette.nextFreeSpin = turn.now + std::max<int64_t>(Int(event, "freeSpinCooldown"), 3600);
    roulette.usedFreeSpins = 0;
}

Json RouletteInfo(Turn& turn)
{
    RenewFreeSpins(turn);
    return Object({{"info", RouletteState(turn)}});
}

/// With a ticket, which is good for one, with rubies, or with free spins.
bool PayForSpins(Turn& turn, int64_t count)
{
    const Json& event = RouletteRules(turn.game.data);
    if (const int item = static_cast<int>(Int(turn.args, "useConsumable")))
        return count == 1 && PayByItem(turn, item, Pays::RouletteSpin);
    if (Bool(turn.args, "isPayed"))
        return Has(event, "paidSpinCost") &&
               Pay(turn.player, Times(ReadAmounts(Get(event, "paidSpinCost")), static_cast<double>(count)));
    int& used = turn.player.roulette.usedFreeSpins;
    if (used + count > Int(event, "freeSpinCount", 1))
        return false;
    used += static_cast<int>(count);
    return true;
}

Json RouletteSpin(Turn& turn)
{
    RenewFreeSpins(turn);
    const int64_t count = std::clamp<int64_t>(Int(turn.args, "count"), 1, 100);
    if (!IsRouletteOpen(turn) || !PayForSpins(turn, count))
        return Refused(turn, Object({{"reward", Object()}, {"jackpot", Object()}, {"info", RouletteState(turn)}}));

    const Reward reward = DrawSpins(turn, count);
    Reward jackpot;
    for (int64_t i = 0; i < count; ++i)
        if (const int64_t pot = PlayForJackpot(turn))
            jackpot.resources[Resource::c_premium] += pot;
    Grant(turn, reward);
    Grant(turn, jackpot);
    turn.game.push("", "event.roulette.jackpotSpam", Object({{"jackpot", turn.game.world.jackpot}}));
    return Object({{"reward", ToReward(reward)}, {"jackpot", ToReward(jackpot)}, {"info", RouletteState(turn)}});
}

} // namespace

void AddRouletteCalls(CallTable& table)
{
    table.calls.insert({
        {"event_roulette_info", RouletteInfo},
        {"event_roulette_spin", RouletteSpin},
    });
}

} // namespace server
