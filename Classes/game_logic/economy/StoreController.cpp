/*
 * Matches lots with store products and moves payments along by reacting to signals and server
 * answers. The constructor wires these up; OnGotLibData asks the store for products, and
 * PopulateLots joins them with the design data. BuyLot only opens the store's purchase: the result
 * comes to OnPlatformIap, and success is announced no earlier than OnCompletedTransaction. Two
 * records follow a paid product meanwhile: m_unanswered for those who wait, m_onTheirWay to block
 * a second order. Payments cut short come back through FireHeldPurchasesOnce from the store and
 * OnGotOpenTransactions from the server, and join the same road.
 */
#include "game_logic/economy/StoreController.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "dialogs/vorlaith/shop/ThanksDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/GuiSignals.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "platform/FBEvents.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include "schemas/rewards_generated.h"

namespace
{
constexpr const char* c_category = "Billing:StoreController";
constexpr const char* c_deliverCall = "deliverPurchasedProducts";
// Two idents share the one server call above. The ident under which an answer arrives tells
// OnPurchaseDelivered whether it belongs to a payment just saved or to the list of open ones.
constexpr const char* c_deliverPurchase = "deliverPurchase";
constexpr const char* c_deliverUnfinished = "deliverUnfinished";

/// How far a payment has come, for whoever follows one through the log.
void Mark(const char* step)
{
    LoggerDoLog(ILogger::Info, "Billing:StoreController:Marker", "%s", step);
}

void ReportError(const std::string& kind, const std::string& details = {})
{
    gc()->GetStatManager()->Event("billingError", {{kind, details}});
}

int64_t Now()
{
    return Sl::Get<TimeManager>()->GetTime(0);
}

LotViewData MakeView(const Lib::StoreLot& lot, const IapProduct& product)
{
    // Price, cost and currency come from the store, while amount, bonus and the flags come from
    // the design data. Without a title from the store, an amount of 500 gives "500 Diamonds".
    return {.title = product.title.empty() ? std::to_string(lot.amount) + " Diamonds" : product.title,
            .price = product.price,
            .bonus = lot.bonus,
            .storeLot = product.id,
            .amount = lot.amount,
            .cost = product.cost,
            .bestPrice = lot.bestPrice,
            .bestBuy = lot.bestBuy,
            .client = lot.client,
            .currencyCode = product.currencyCode};
}

int64_t GetStarmoney(const GiftReward& reward)
{
    // Only the first matching gift counts. A reward without one gives 0, which
    // OnCompletedTransaction takes as a purchase of goods.
    const auto gift = std::ranges::find_if(reward.gifts, [](const Gift& one) {
        return one.type == Lib::RewardType::Resource && one.id == c_resourceStarMoney;
    });
    return gift != reward.gifts.end() ? gift->amount : 0;
}
} // namespace

StoreController::StoreController(GameProtocol* protocol, IPlatformBilling* billing)
    : m_protocol(protocol),
      m_billing(billing),
      m_subscriptions(protocol)
{
    // The ident is captured by value, so each handler keeps its own and not the loop's last one.
    for (const char* ident : {c_deliverPurchase, c_deliverUnfinished})
        m_subscriptions.Add(ident, [this, ident](const JsonValue& result) { OnPurchaseDelivered(ident, result); });
    m_subscriptions.Add("startTransaction", this, &StoreController::OnTransactionSavedOnServer);
    m_subscriptions.Add("payments",
                        [this](const JsonValue& result) { JsonHelper::ReadInt(result, "result", m_paymentsCount); });
    m_subscriptions.Add("getOpenTransactions", this, &StoreController::OnGotOpenTransactions);
    m_subscriptions.Add("getUserBillings", this, &StoreController::OnGotLotAmount);

    m_connections.AddConnection(
        billing->GetGotProductsSignal().Connect([this](const auto&) { FireHeldPurchasesOnce(); }));
    // After each login: a payment may have been made while the line was broken.
    m_connections.AddConnection(EventBus::Instance()->m_gameReady.Connect([this] {
        // Products and readiness may come in either order, so both handlers try to fire the held
        // purchases. The fired flag has to be reset before the attempt, or a second login would
        // fire nothing.
        m_gameReady = true;
        m_heldPurchasesFired = false;
        m_onTheirWay.clear(); // the store and the server name those that still are
        FireHeldPurchasesOnce();
    }));
    // Away from home a line that works again loads nothing anew, so the game isn't made ready again.
    m_connections.AddConnection(Sl::Get<GuiSignals>()->m_troubleOver.Connect([this] {
        // Calls the store directly: the fired flag is already set after a normal login, and
        // FireHeldPurchasesOnce would do nothing.
        if (m_protocol->GetStatus().code == GameProtocol::StatusCode::Ok)
            m_billing->FireAllPurchases();
    }));
    m_connections.AddConnection(protocol->GetProtocolChangedStatusSignal().Connect([this] {
        // Those who wait are released, but the products stay in m_onTheirWay. The payment may have
        // reached the server, so BuyLot keeps turning down a second order until the next login
        // clears the set.
        if (m_protocol->GetStatus().code == GameProtocol::StatusCode::Failed)
            ReleaseUnanswered();
    }));
    m_connections.AddConnection(
        billing->GetTransactionSignal().Connect([this](const PurchaseResult& purchase) { OnPlatformIap(purchase); }));
}

StoreController::~StoreController()
{
    m_billing->Reset();
}

// Lots

void StoreController::OnGotLibData(const JsonValue&)
{
    LoggerDoLog(ILogger::Info, c_category, "Init");
    std::vector<std::string> names;
    std::string listed;
    std::string unnamed;
    // Lots without a store name are left out of the request and reported together, for example as
    // "3,7", so one bad entry doesn't stop the others from being sold.
    for (const auto& [id, lot] : BillingTable().GetLotMap())
    {
        if (lot->storeLot.empty())
        {
            unnamed += (unnamed.empty() ? "" : ",") + std::to_string(id);
            continue;
        }
        names.push_back(lot->storeLot);
        listed += "'" + lot->storeLot + "' ";
    }
    if (!unnamed.empty())
        ReportError("wrongBillingEntries", unnamed);
    LoggerDoLog(ILogger::Info, c_category, "Got %zu lot id's for %s: %s", names.size(), "android", listed.c_str());

    // With nothing to ask for, no request goes out and PopulateLots isn't called, so m_populated
    // keeps its value.
    if (!QX_ASSERT(!names.empty(), "No ids to request from platform billing!"))
        return ReportError("noValidBillingEntries");
    m_billing->GetProductsWithDoneDelegate(names, [this](const auto& products) { PopulateLots(products); });
}

void StoreController::PopulateLots(const IPlatformBilling::Products& products)
{
    LoggerDoLog(ILogger::Info, c_category, "StoreController::Init::ProductsDelegate, %zu", products.size());
    LoggerDoLog(ILogger::Info, c_category, "PopulateLots");
    // Built anew from each answer, so a lot that the store no longer names disappears instead of
    // keeping an old price.
    m_lots.clear();
    for (const auto& [id, product] : products)
    {
        // A product needs a lot in the design data to be listed; one that the store alone knows is
        // skipped.
        if (const auto lot = BillingTable().GetLot(id); lot && !id.empty())
            m_lots.emplace(id, MakeView(*lot, product));
    }
    // Means that the store has answered, not that there is something to sell: an answer without
    // usable products sets it too.
    m_populated = true;
    LoggerDoLog(ILogger::Info, c_category, "m_lots.size() = %zu", m_lots.size());
}

void StoreController::ReportPopulateStatus() const
{
    if (!m_populated)
        ReportError("billingNotReady");
}

const LotViewData* StoreController::GetStoreLot(const std::string& storeLot) const
{
    return utils::Find(m_lots, storeLot);
}

const LotViewData* StoreController::GetStoreLot(int lotId) const
{
    // Null has two causes here: the design data doesn't know the id, or the store hasn't named the
    // product.
    const auto lot = BillingTable().GetLot(lotId);
    return lot ? GetStoreLot(lot->storeLot) : nullptr;
}

void StoreController::RequestLotAmount(const std::vector<std::string>& storeLots) const
{
    if (storeLots.empty())
        return;
    JVal names;
    for (const std::string& name : storeLots)
        JsonHelperWrite::PushBackString(names, name);
    m_protocol->AddRequestToBatch(Args{{"storeLots", std::move(names)}}, "getUserBillings", "getUserBillings", false);
}

void StoreController::OnGotLotAmount(const JsonValue& result)
{
    if (!JsonHelper::IsArray(result))
        return;
    LotAmounts amounts;
    JsonHelper::EnumerateArr(result, [&](uint64_t, const JsonValue& value) {
        LotAmountData lot;
        // An entry counts only with all four fields; one that lacks any is left out and the rest
        // still reach the listeners.
        if (JsonHelper::ReadString(value, "storeLot", lot.storeLot) &&
            JsonHelper::ReadInt(value, "baseAmount", lot.baseAmount) &&
            JsonHelper::ReadInt(value, "amountWithPerk", lot.amountWithPerk) &&
            JsonHelper::ReadInt(value, "amount", lot.amount))
            amounts.emplace(lot.storeLot, lot);
    });
    m_gotLotAmount.Call(amounts);
}

void StoreController::RequestPaymentsCount()
{
    m_protocol->AddRequestToBatch("payments", "paymentsCount", false);
}

// The road of a payment

void StoreController::BuyLot(const std::string& storeLot)
{
    QX_ASSERT(m_lots.contains(storeLot), "No such lot");
    if (IsOnItsWay(storeLot))
    {
        // The listeners hear of a failure first, so whoever waits for this order can go on, and
        // the player is told the reason afterwards.
        m_lotBought.Call(storeLot, false, {});
        Tell(tr("T_PAYMENT_ON_ITS_WAY"));
        return;
    }
    // The prediction and m_justOrdered are set before the store is called, so they are in place
    // however soon its result arrives.
    m_predictions.Expect(storeLot, Now());
    m_justOrdered = storeLot;
    m_billing->PurchaseProduct(storeLot);
}

void StoreController::OnPlatformIap(const PurchaseResult& purchase)
{
    const IapProduct& product = purchase.product;
    LoggerDoLog(ILogger::Info, c_category, "OnIap id=%s", product.id.c_str());
    // Held payments arrive here as well as fresh orders, and a result may lack a product id; then
    // there is no lot to compare with the prediction.
    if (!product.id.empty())
        m_predictions.CheckLot(product.id, purchase.transactionId, purchase.ok);
    if (!purchase.ok)
    {
        // The flag is up only while the signal is being called, so a listener has to read
        // IsFailureNews inside its handler. A cancelled purchase is no news to the player who
        // cancelled it.
        m_isFailureNews = !purchase.cancelled;
        m_lotBought.Call(product.id, false, {});
        m_isFailureNews = false;
        return;
    }

    LoggerDoLog(ILogger::Info, c_category, "SaveTransactionOnServer, id=%s", purchase.transactionId.c_str());
    const Args args{{"transactionId", purchase.transactionId},
                    {"receipt", purchase.receipt},
                    {"currencyCode", product.currencyCode},
                    {"skuDetails", product.skuDetails}};
    // Noted before the request goes out, so that an answer or a broken line finds the product
    // here. The same product may stand in this list twice, but only once in m_onTheirWay.
    m_unanswered.push_back(product.id);
    SetOnItsWay(product.id, true);
    m_protocol->ExecuteSingleRpcCall("startTransaction", "startTransaction", args, true);
}

void StoreController::OnTransactionSavedOnServer(const JsonValue& result)
{
    Mark("Transaction saved");
    LoggerDoLog(ILogger::Info, c_category, "OnTransactionSavedOnServer");
    std::string id;
    // A refusal is handled without a product name, which is why OnRefused has to deal with all
    // unanswered products at once.
    if (JsonHelper::HasValue(result, "error"))
        return OnRefused();
    if (!JsonHelper::ReadString(result, "transactionId", id))
        return; // the store keeps it
    LoggerDoLog(ILogger::Debug, c_category, "transactionId=%s", id.c_str());
    if (!id.empty())
        m_predictions.CheckTransaction(id);

    // Finalizing has to wait for the server's answer. Done earlier, a break in the line could
    // leave a payment that the store has forgotten and the server never saved.
    m_billing->FinalizeTransaction(id);
    Mark("Transaction finalized");
    LoggerDoLog(ILogger::Info, c_category, "Transaction finalized, id=%s", id.c_str());
    // If the line breaks from here on, the payment is already saved and comes back with the open
    // transactions.
    m_protocol->ExecuteSingleRpcCall(c_deliverPurchase, c_deliverCall, Args{{"transactionId", id}}, true);
    Mark("Deliver products");
}

/// The store shows such a payment again after each login, when nobody waits for it.
void StoreController::OnRefused()
{
    // True only if the single unanswered product is the one the player has just ordered. With "a"
    // ordered, {"a"} is news, while {"a", "b"} or a held payment {"b"} is not.
    m_isFailureNews = m_unanswered == std::vector{m_justOrdered}; // of several, any may be the refused one
    // Forgotten at once, so the same payment, shown again after a later login, isn't announced as
    // news a second time.
    m_justOrdered.clear();
    // The products leave m_onTheirWay before the waiting listeners are called: one of them may
    // order again at once, and BuyLot would turn it down. The list is still needed here;
    // ReleaseUnanswered empties it.
    for (const std::string& product : m_unanswered)
        SetOnItsWay(product, false);
    ReleaseUnanswered();
    m_isFailureNews = false;
}

/// Whoever waits for one of these may go on. What the store or the server holds is delivered after the next login.
void StoreController::ReleaseUnanswered()
{
    // The list is emptied before the first call, because a listener may start a purchase that adds
    // to it. The loop runs over the old contents, which such an addition can't disturb.
    for (const std::string& product : std::exchange(m_unanswered, {}))
        m_lotBought.Call(product, false, {});
}

void StoreController::SetOnItsWay(const std::string& storeLot, bool isOnItsWay)
{
    if (isOnItsWay)
        m_onTheirWay.insert(storeLot);
    else
        m_onTheirWay.erase(storeLot);
    // Sent even if the set stayed the same, for example when an open transaction is delivered for
    // a product that wasn't in it. Listeners should read the state, not count the signals.
    m_onItsWayChanged.Call();
}

void StoreController::OnPurchaseDelivered(const std::string& ident, const JsonValue& result)
{
    Mark("Delivered");
    LoggerDoLog(ILogger::Info, c_category, "OnPurchaseDelivered(ident=%s)", ident.c_str());
    std::string storeLot;
    std::string id;
    if (!JsonHelper::ReadString(result, "storeLot", storeLot) || !JsonHelper::ReadString(result, "transactionId", id))
    {
        LoggerDoLog(ILogger::Error, c_category, "Error in OnPurchaseDelivered");
        LoggerDoLog(ILogger::Error, c_category, "%s", JsonHelper::AsString(result).c_str());
        return OnUnfinishedDelivered({});
    }

    GiftReward reward;
    ReadRewardData(result, "reward", reward, false);
    if (storeLot.empty()) // another player has paid for it on this device
    {
        // With the ordered product forgotten first, OnRefused can't match it to the waiting one,
        // and the failure isn't flagged as news.
        m_justOrdered.clear();
        OnRefused();
    }
    else
        OnCompletedTransaction(storeLot, reward);
    // An open transaction is struck off its list, and the payments count is asked for once that
    // list is empty. A fresh payment has no list to work through, so its count is asked for at
    // once.
    if (ident == c_deliverUnfinished)
        OnUnfinishedDelivered(id);
    else
        RequestPaymentsCount();
}

void StoreController::OnCompletedTransaction(const std::string& storeLot, const GiftReward& reward)
{
    Mark("Completed transaction");
    // Both records are cleared before the bought signal, so a listener that orders the same lot
    // again isn't told that it is still on its way.
    std::erase(m_unanswered, storeLot);
    SetOnItsWay(storeLot, false);
    LoggerDoLog(ILogger::Info, c_category, "StoreController::OnCompletedTransaction");
    const auto lot = BillingTable().GetLot(storeLot);
    if (!lot)
        return LoggerDoLog(ILogger::Warning, c_category, "Product %s not found", storeLot.c_str());
    LoggerDoLog(ILogger::Info, c_category, "Lot: %s price: %f", storeLot.c_str(), double(lot->cost));

    // A repeated delivery is announced as bought too, with an empty reward, so listeners should go
    // by the gifts and not by the flag alone.
    m_lotBought.Call(storeLot, true, reward);
    if (!reward.gifts.empty()) // a repeated delivery brings nothing, and is no second payment
        IFBEvents::Instance()->PurchaseCompleted(storeLot);

    const int64_t starmoney = GetStarmoney(reward);
    // Lots of goods and rewards without starmoney end here, and m_purchaseCompleted isn't sent for
    // them. Otherwise the amount comes from the reward: if the lot says 500 and the reward brings
    // 550, the event and the dialog both get 550.
    if (lot->amount <= 0 || starmoney <= 0)
        return ThanksDialog::ShowGoods(storeLot, reward);
    const std::string orderKey = utils::timeFormat::formatDate(Now()) + CredentialsManager::Instance()->GetUserId();
    EventBus::Instance()->m_purchaseCompleted.Call(storeLot.c_str(), lot->cost, orderKey.c_str(), starmoney);
    ThanksDialog::ShowDialog(storeLot, starmoney);
}

// Payments that were cut short

void StoreController::FireHeldPurchasesOnce()
{
    const auto word = [](bool value) { return value ? "YES" : "no"; };
    const bool hasProducts = !m_billing->GetProducts().empty();
    LoggerDoLog(ILogger::Info, c_category, "OnConnected, gameReady: %s, isBillingLoaded: %s, fire initial: %s",
                word(m_gameReady), word(hasProducts), word(!m_heldPurchasesFired));
    // The exchange has to stand last, so the one chance isn't used up while a condition is
    // missing. If products come first, the flag stays false; the ready signal then fires the
    // purchases, and later product signals do nothing.
    if (m_gameReady && hasProducts && !std::exchange(m_heldPurchasesFired, true))
        m_billing->FireAllPurchases();
}

void StoreController::RequestUnfinishedTransactions()
{
    m_protocol->AddRequestToBatch("getOpenTransactions", "getOpenTransactions", false);
}

void StoreController::OnGotOpenTransactions(const JsonValue& result)
{
    LoggerDoLog(ILogger::Info, c_category, "OnGotOpenTransactions");
    // The answer replaces the list, so ids from an earlier sync don't pile up beside the same ones
    // named again.
    m_unfinishedTransactionIds.clear();
    JsonHelper::EnumerateArr(result, "transactions", [this](uint64_t, const JsonValue& id) {
        m_unfinishedTransactionIds.push_back(JsonHelper::ValueAsString(id));
        DeliverLastUnfinished();
    });
}

void StoreController::DeliverLastUnfinished()
{
    LoggerDoLog(ILogger::Info, c_category, "ProcessFinishUnfinishedTransactions, size=%zu",
                m_unfinishedTransactionIds.size());
    if (m_unfinishedTransactionIds.empty())
        return;
    // The id stays in the list while its delivery is under way; OnUnfinishedDelivered removes it
    // once the answer is there.
    const std::string& id = m_unfinishedTransactionIds.back();
    LoggerDoLog(ILogger::Info, c_category, "deliverPurchasedProducts for transaction id=%s", id.c_str());
    m_protocol->AddRequestToBatch(Args{{"transactionId", id}}, c_deliverUnfinished, c_deliverCall, false);
}

/// The list shrinks from its end only; an answer without an id counts as that of the last one.
void StoreController::OnUnfinishedDelivered(const std::string& transactionId)
{
    if (m_unfinishedTransactionIds.empty())
        return LoggerDoLog(ILogger::Critical, c_category,
                           "m_unfinishedTransactionIds is empty in lambda 'processSavedTransactions'!");
    if (!transactionId.empty() && transactionId != m_unfinishedTransactionIds.back())
        return LoggerDoLog(ILogger::Critical, c_category, "Transaction id '%s' is not in m_unfinishedTransactionIds!",
                           transactionId.c_str());
    // Taken off even if the answer was unreadable, so one bad payment doesn't hold up those before
    // it. If the server still has it open, the next sync lists it again.
    m_unfinishedTransactionIds.pop_back();
    if (m_unfinishedTransactionIds.empty())
        RequestPaymentsCount();
    // Asks for the id that is last now; with an empty list this returns at once and the chain
    // ends.
    DeliverLastUnfinished();
}

std::string StoreUtils::DescribePrice(const Lib::StoreLot& lot)
{
    const LotViewData* view = Store().GetStoreLot(lot.storeLot);
    // The store's own text is preferred, as it carries the player's currency. Until the store has
    // named the product, the cost from the design data stands in.
    return view ? view->price : "USD" + utils::string::toString(lot.cost);
}

std::string StoreUtils::FormatPrice(float price, const std::string& currencyCode)
{
    return IPlatformBilling::Instance()->FormatPrice(price, currencyCode);
}

GAME_MANAGER_MADE_BY(IStoreController, [] { return wiring::Make<StoreController>(); });
// Both syncs reach the controller through Store() when they run, so nothing here holds on to an
// instance.
GAME_SYNC(Payments, [] { Store().RequestPaymentsCount(); });
GAME_SYNC(OpenTransactions, [] { Store().RequestUnfinishedTransactions(); });
