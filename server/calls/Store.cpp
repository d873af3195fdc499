#include "server/calls/Calls.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "server/Secrets.h"
#include "server/calls/Changes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Stock.h"
#include "server/rules/Strengths.h"
#include "server/rules/Village.h"
#include "server/rules/events/Offers.h"
#include "server/rules/events/TopEvent.h"

namespace server
{

namespace
{

// Offers

Json BundleGetActive(Turn& turn)
{
    Json bundles = Array(RunningOffers(turn, "bundle"), [](const RunningOffer& offer) {
        return Object({{"bundleId", Int(offer.rules, "id")}, {"earnTime", offer.state.earnTime}});
    });
    return bundles.Empty() ? Json() : Object({{"bundles", std::move(bundles)}});
}

Json GetBigBundle(Turn& turn)
{
    Json bundles = Array(RunningOffers(turn, "bigBundle"), [&](const RunningOffer& offer) {
        const Json& lot = turn.game.data.Entry("billing", Int(offer.rules, "billingId"));
        return Object({{"type", Text(offer.rules, "type")},
                       {"billing", lot},
                       {"endTime", offer.endTime},
                       {"reward", Get(lot, "additionalReward")}});
    });
    return bundles.Empty() ? Json() : std::move(bundles);
}

Json CloverGetAll(Turn& turn)
{
    return Array(RunningOffers(turn, "clover"), CloverJson);
}

/// Ends the bundles that this lot sells, also those whose time ran out while the player paid. False when there is none.
bool CloseBundles(Turn& turn, const Json& lot)
{
    bool isBundle = false;
    for (const char* list : {"bundle", "bigBundle"})
        for (const Json& rules : Items(turn.game.data.library, list))
            if (Int(rules, "billingId") == Int(lot, "id"))
                isBundle = turn.player.offers[OfferKey(list, rules)].used = true;
    return isBundle;
}

// The reward cart: what bundles bring waits there until the stores have room.

/// Moves what belongs into the cart out of the resources.
void LoadCart(Turn& turn, Amounts& resources)
{
    Amounts cart = ReadAmounts(turn.player.cart);
    for (const auto& [resource, most] : ReadAmounts(turn.game.data.Rule("bundlesSummaryMaxRewards")))
        if (const auto part = resources.extract(resource))
            cart[resource] += part.mapped(); // beyond its most too: it is paid for
    turn.player.cart = AmountsJson(cart);
}

Json BundleRewardGet(Turn& turn)
{
    return Object({{"reward", turn.player.cart}});
}

Json BundleRewardFarm(Turn& turn)
{
    Player& player = turn.player;
    Amounts given;
    Amounts left;
    for (const auto& [resource, amount] : ReadAmounts(player.cart))
    {
        const int64_t room = Capacity(turn.game.data, player, resource) - Held(player, resource);
        const int64_t taken = std::max<int64_t>(std::min(amount, room), 0);
        if (taken > 0)
            given[resource] = taken;
        if (taken < amount)
            left[resource] = amount - taken;
    }
    Give(player, given);
    player.cart = AmountsJson(left);
    return Object({{"given", AmountsJson(given)}, {"reward", player.cart}});
}

// Payments

const Json& StoreLot(const GameData& data, const std::string& productId)
{
    static const Json none;
    for (const Json& lot : Items(data.library, "billing"))
        if (Text(lot, "storeLot") == productId)
            return lot;
    return none;
}

int64_t AmountWithPerk(Turn& turn, const Json& lot)
{
    return std::llround(Number(lot, "amount") * (1 + PremiumPerk(turn.game.data, turn.player)));
}

/// The premium currency that a lot brings, and the clover that raises it, if one does.
std::pair<int64_t, Offer*> LotAmount(Turn& turn, const Json& lot, int64_t grace = 0)
{
    const int64_t plain = AmountWithPerk(turn, lot);
    std::pair<int64_t, Offer*> best{plain, nullptr};
    for (const RunningOffer& clover : RunningOffers(turn, "clover", grace))
    {
        const Items lots(Get(Get(clover.rules, "data"), "billing"), "ids");
        const int64_t raised = std::llround(static_cast<double>(plain) * Number(clover.rules, "multiplier"));
        if (raised > best.first && std::count(lots.begin(), lots.end(), Get(lot, "id")) > 0)
            best = {raised, &clover.state};
    }
    return best;
}

Json GetUserBillings(Turn& turn)
{
    Json billings = Array();
    std::set<const Json*> told;
    for (const Json& name : Items(turn.args, "storeLots"))
        if (const Json& lot = StoreLot(turn.game.data, AsText(name)); lot.IsObject() && told.insert(&lot).second)
            Append(billings, Object({{"storeLot", name},
                                     {"baseAmount", Int(lot, "amount")},
                                     {"amountWithPerk", AmountWithPerk(turn, lot)},
                                     {"amount", LotAmount(turn, lot).first}}));
    return billings;
}

Json PaymentsCount(Turn& turn)
{
    return Object({{"result", turn.player.payments}});
}

/// Saves a payment that the store's stand-in has signed. Only an answer with its id lets the game finalize it.
Json StartTransaction(Turn& turn)
{
    constexpr size_t c_longestId = 200; // it is kept for good; the store's have 36 letters
    const std::string id = Text(turn.args, "transactionId");
    const Json receipt = Parse(Text(turn.args, "receipt"));
    const std::string product = Text(receipt, "productId");
    if (id.size() > c_longestId || !StoreLot(turn.game.data, product).IsObject() ||
        !SameSecret(Text(receipt, "signature"), Proof(turn.game.proofKey, "purchase " + id + " " + product)))
        return Refused(turn, Object({{"error", "bad receipt"}}));

    // It stays with whoever showed it first.
    const auto& players = turn.game.world.players;
    if (std::none_of(players.begin(), players.end(), [&](auto& one) { return one.second.transactions.contains(id); }))
        turn.player.transactions.emplace(id, Transaction{product, false});
    turn.game.keep(); // the store forgets a payment that is answered for
    return Object({{"transactionId", id}});
}

/// What the shop sells for the price of another lot.
int64_t RubiesInPlaceOf(const GameData& data, const Json& lot)
{
    int64_t amount = 0;
    for (const Json& pack : Items(data.library, "billing"))
        if (Int(pack, "cost") <= Int(lot, "cost"))
            amount = std::max(amount, Int(pack, "amount"));
    return amount;
}

Reward Deliver(Turn& turn, const Json& lot)
{
    constexpr int64_t c_wayOfAPayment = 3600; // who has paid while a clover grew gets what it promised
    Reward reward = ReadReward(turn, Get(lot, "additionalReward"));
    const auto [amount, clover] = LotAmount(turn, lot, c_wayOfAPayment);
    if (amount > 0)
        reward.resources[Resource::c_premium] += amount;
    if (clover)
        clover->used = true;
    ConvertStones(turn, reward);
    if (!DeliverToTopEvent(turn, lot))
        reward.resources[Resource::c_premium] += RubiesInPlaceOf(turn.game.data, lot);

    Reward atOnce = reward;
    if (CloseBundles(turn, lot))
        LoadCart(turn, atOnce.resources);
    Grant(turn, atOnce);
    ++turn.player.payments;
    turn.player.lastPayment = turn.now;
    return reward;
}

/// Gives a purchase once; a repeated question gets the same names with nothing in it.
Json DeliverPurchasedProducts(Turn& turn)
{
    const std::string id = Text(turn.args, "transactionId");
    const auto found = turn.player.transactions.find(id);
    if (found == turn.player.transactions.end())
        return Object({{"storeLot", ""}, {"transactionId", id}, {"reward", Object()}});

    Transaction& transaction = found->second;
    const bool isFirst = !std::exchange(transaction.delivered, true);
    const Reward reward = isFirst ? Deliver(turn, StoreLot(turn.game.data, transaction.storeLot)) : Reward();
    turn.game.keep();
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

void AddStoreCalls(CallTable& table)
{
    table.calls.insert({
        {"bundle_getActive", BundleGetActive},
        {"getBigBundle", GetBigBundle},
        {"cloverGetAll", CloverGetAll},
        {"bundle_rewardGet", BundleRewardGet},
        {"bundle_rewardFarm", BundleRewardFarm},
        {"getUserBillings", GetUserBillings},
        {"paymentsCount", PaymentsCount},
        {"startTransaction", StartTransaction},
        {"deliverPurchasedProducts", DeliverPurchasedProducts},
        {"getOpenTransactions", GetOpenTransactions},
    });
}

} // namespace server
