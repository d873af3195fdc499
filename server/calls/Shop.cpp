#include "server/calls/Calls.h"

#include <algorithm>

#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/rules/Prices.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"

namespace server
{

namespace
{

Json BuyResourcesMulti(Turn& turn)
{
    const Amounts wanted = ReadAmounts(turn.args);
    const bool isForSale = std::all_of(wanted.begin(), wanted.end(), [](const auto& part) {
        return part.first != Resource::c_premium && part.second >= 0;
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
        return Refused(turn, GetProtections(turn));
    const int64_t time = Int(shield, "time");
    turn.player.protectedUntil = std::max(turn.player.protectedUntil, turn.now) + time;
    turn.player.shieldsAvailable[id] = turn.now + Int(shield, "cooldown", 5 * time);
    return GetProtections(turn);
}

Json CloverGetAll(Turn&)
{
    return Array();
}

Json BundleGetActive(Turn& turn)
{
    std::erase_if(turn.player.bundles, [&](const Bundle& bundle) {
        const Json& rules = turn.game.data.Entry("bundle", bundle.bundleId);
        return bundle.earnTime + Int(rules, "duration") - Int(rules, "stopTimer") <= turn.now;
    });
    return turn.player.bundles.empty() ? Json() : Object({{"bundles", turn.player.bundles}});
}

Json GetBigBundle(Turn&)
{
    return {};
}

Json BundleRewardGet(Turn& turn)
{
    return Object({{"reward", turn.player.cart}});
}

Json BundleRewardFarm(Turn& turn)
{
    const Reward given = ReadReward(turn.game, turn.player.cart);
    Grant(turn, given);
    turn.player.cart = Object();
    return Object({{"given", ToReward(given)}, {"reward", Object()}});
}

Json ShopPurchases(Turn& turn)
{
    return Object({{"nextReset", DayEnd(turn.now)}, {"purchases", turn.player.shopPurchases}});
}

struct PassStation
{
    int32_t points;
    int32_t goldLot;
    int32_t freeLot;
};

/// Points that the battle pass asks for this lot; -1 when it is none of its lots.
int PassPoints(const GameData& data, int lot)
{
    int points = -1;
    FlatTable(data.battlePass).ForEachTable(7, [&](const FlatTable& event) {
        event.ForEachTable(3, [&](const FlatTable& track) {
            track.ForEach<PassStation>(1, [&](const PassStation& station) {
                if (station.goldLot == lot || station.freeLot == lot)
                    points = station.points;
            });
        });
    });
    return points;
}

Json ShopBuy(Turn& turn)
{
    const int id = static_cast<int>(Int(turn.args, "lot"));
    const FlatTable lot = FlatTable(turn.game.data.shopLots).Find(id);
    Player& player = turn.player;
    const int points = PassPoints(turn.game.data, id);
    const bool isPass = points >= 0;
    const int limit = lot.Value<int32_t>(2);
    const bool allowed = lot && (isPass ? player.battlePassPoints >= points && !player.passRewards.contains(id)
                                        : limit <= 0 || player.shopPurchases[id] < limit);
    if (!allowed || !Pay(player, ReadFlatAmounts(lot.Table(4))))
        return Refused(turn, Object());

    const Reward reward = ReadReward(turn.game, lot.Table(5));
    Grant(turn, reward);
    if (isPass)
        player.passRewards[id] = ToReward(reward);
    else
        ++player.shopPurchases[id];
    return ToReward(reward);
}

const Json& StoreLot(const GameData& data, const std::string& productId)
{
    static const Json none;
    for (const Json& lot : Items(data.library, "billing"))
        if (Text(lot, "storeLot") == productId)
            return lot;
    return none;
}

Json GetUserBillings(Turn& turn)
{
    Json list = Array();
    for (const Json& name : Items(turn.args, "storeLots"))
    {
        const int64_t amount = Int(StoreLot(turn.game.data, AsText(name)), "amount");
        Append(list,
               Object({{"storeLot", name}, {"baseAmount", amount}, {"amountWithPerk", amount}, {"amount", amount}}));
    }
    return list;
}

Json PaymentsCount(Turn& turn)
{
    return Object({{"result", turn.player.payments}});
}

/// The receipt of the store's stand-in names the product.
std::string ProductOf(const Json& args)
{
    for (const char* holder : {"receipt", "skuDetails"})
    {
        const Json& value = Get(args, holder);
        const Json parsed = value.IsString() ? Parse(AsText(value)) : Copy(value);
        for (const char* name : {"productId", "sku", "storeLot"})
            if (Has(parsed, name))
                return Text(parsed, name);
    }
    return {};
}

Json StartTransaction(Turn& turn)
{
    const std::string id = Text(turn.args, "transactionId");
    if (!id.empty())
        turn.player.transactions.emplace(id, Transaction{ProductOf(turn.args), false});
    return Object({{"transactionId", id}});
}

/// Gives a purchase once; a repeated question gets the same names with nothing in it.
Json DeliverPurchasedProducts(Turn& turn)
{
    const std::string id = Text(turn.args, "transactionId");
    const auto found = turn.player.transactions.find(id);
    if (found == turn.player.transactions.end())
        return Object({{"storeLot", ""}, {"transactionId", id}, {"reward", Object()}});

    Transaction& transaction = found->second;
    Reward reward;
    if (!transaction.delivered)
    {
        const Json& lot = StoreLot(turn.game.data, transaction.storeLot);
        reward = ReadReward(turn.game, Get(lot, "additionalReward"));
        if (const int64_t amount = Int(lot, "amount"))
            reward.resources[Resource::c_premium] += amount;
        Grant(turn, reward);
        transaction.delivered = true;
        ++turn.player.payments;
        turn.player.lastPayment = turn.now;
    }
    return Object({{"storeLot", transaction.storeLot}, {"transactionId", id}, {"reward", ToReward(reward)}});
}

Json GetOpenTransactions(Turn& turn)
{
    Json open = Array();
    for (const auto& [id, transaction] : turn.player.transactions)
        if (!transaction.delivered)
            Append(open, ToJson(id));
    return Object({{"transactions", std::move(open)}});
}

} // namespace

void AddShopCalls(CallTable& table)
{
    table.calls.insert({
        {"buyResourcesMulti", BuyResourcesMulti},
        {"getProtections", GetProtections},
        {"buyProtection", BuyProtection},
        {"cloverGetAll", CloverGetAll},
        {"bundle_getActive", BundleGetActive},
        {"getBigBundle", GetBigBundle},
        {"bundle_rewardGet", BundleRewardGet},
        {"bundle_rewardFarm", BundleRewardFarm},
        {"shop_purchases", ShopPurchases},
        {"shop_buy", ShopBuy},
        {"getUserBillings", GetUserBillings},
        {"paymentsCount", PaymentsCount},
        {"startTransaction", StartTransaction},
        {"deliverPurchasedProducts", DeliverPurchasedProducts},
        {"getOpenTransactions", GetOpenTransactions},
    });
}

} // namespace server
