#include "server/calls/Calls.h"

#include <algorithm>

#include "schemas/shopLots_generated.h"
#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/events/BattlePass.h"

namespace server
{

namespace
{

Json BuyResourcesMulti(Turn& turn)
{
    const Amounts wanted = ReadAmounts(turn.args);
    const bool isForSale = std::all_of(wanted.begin(), wanted.end(), [](const auto& part) {
        const auto [id, amount] = part;
        return (id == Resource::c_gold || id == Resource::c_food || id == Resource::c_sand) && amount > 0;
    });
    const bool sold = isForSale && PayPremium(turn.player, Price(turn.game.data, wanted));
    if (sold)
        Give(turn.player, wanted);
    Json reward = AmountsJson(sold ? wanted : Amounts());
    if (!Has(reward, "resource"))
        Add(reward, "resource", Array());
    Json answer = Object({{"reward", std::move(reward)}, {"requestId", Get(turn.args, "requestId")}});
    return sold ? std::move(answer) : Refused(turn, std::move(answer));
}

Json GetProtections(Turn& turn)
{
    Json list = Array();
    for (const auto& [id, available] : turn.player.shieldsAvailable)
        Append(list, Object({{"protectionId", id}, {"availableTimestamp", available}}));
    return Object({{"protections", std::move(list)}});
}

Json BuyProtection(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "protectionId"));
    const Json& shield = turn.game.data.Entry("protection", id);
    if (!shield.IsObject() || turn.player.shieldsAvailable[id] > turn.now ||
        !PayPremium(turn.player, Int(shield, "cost")))
        return Refused(turn);
    const int64_t time = Int(shield, "time");
    turn.player.protectedUntil = std::max(turn.player.protectedUntil, turn.now) + time;
    turn.player.shieldsAvailable[id] = turn.now + Int(shield, "cooldown", 5 * time);
    return GetProtections(turn);
}

Json ShopPurchases(Turn& turn)
{
    return Object({{"nextReset", DayEnd(turn.now)}, {"purchases", turn.player.shopPurchases}});
}

Json ShopBuy(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "lot"));
    const auto* lot = OrEmpty(turn.game.data.shopLots->offers()).LookupByKey(id);
    Player& player = turn.player;
    const std::optional<bool> earned = HasEarnedPassLot(turn, id);
    const bool isPass = earned.has_value();
    if (player.passRewards.contains(id))
        return Json(false); // who didn't hear the answer takes it again
    const int limit = OrEmpty(lot).purchaseLimit();
    const bool isForSale = OrEmpty(lot).pearlShop() && (limit <= 0 || player.shopPurchases[id] < limit);
    const bool allowed = lot && (isPass ? *earned : isForSale);
    if (!allowed || !Pay(player, ReadAmounts(lot->cost())))
        return Refused(turn);

    Reward reward = ReadReward(turn, lot->rewards());
    ConvertStones(turn, reward);
    Grant(turn, reward);
    if (isPass)
        player.passRewards[id] = ToReward(reward);
    else
        ++player.shopPurchases[id];
    return ToReward(reward);
}

} // namespace

void AddShopCalls(CallTable& table)
{
    table.calls.insert({
        {"buyResourcesMulti", BuyResourcesMulti},
        {"getProtections", GetProtections},
        {"buyProtection", BuyProtection},
        {"shop_purchases", ShopPurchases},
        {"shop_buy", ShopBuy},
    });
}

} // namespace server
