/*
 * Answers the battle pass calls: two read the player's bank and farmed rewards, and one sells the
 * points still missing to the next station.
 */
#include "server/calls/Calls.h"

#include "schemas/battlePass_generated.h"
#include "server/calls/Changes.h"
#include "server/rules/Stock.h"
#include "server/rules/events/BattlePass.h"

namespace server
{

namespace
{

Json GetBank(Turn& turn)
{
    return Object({{"bank", AmountsJson(turn.player.passBank)}});
}

Json GetFarmedRewards(Turn& turn)
{
    Json list = Array();
    for (const auto& [lot, reward] : turn.player.passRewards)
        Append(list, Object({{"lotId", lot}, {"reward", reward}}));
    return Object({{"farmedRewards", std::move(list)}});
}

Json BuyResource(Turn& turn)
{
    const int64_t next = NextPassStation(turn); // the player must have been shown this one
    // PayPremium stands last, so a missing castle, no next station or an outdated amount refuses
    // the call before anything is paid.
    if (turn.player.passCastle == 0 || next == 0 || Int(turn.args, "nextAmount") != next ||
        !PayPremium(turn.player, turn.game.data.battlePass->resourceCost()))
        return Refused(turn);
    // Only the difference is added: with 70 points and the next station at 100, that is 30.
    AddPassPoints(turn, next - PassPoints(turn));
    return Json(true);
}

} // namespace

void AddBattlePassCalls(CallTable& table)
{
    table.calls.insert({
        {"battlePass_getBank", GetBank},
        {"battlePass_getFarmedRewards", GetFarmedRewards},
        {"battlePass_buyResource", BuyResource},
    });
}

} // namespace server
