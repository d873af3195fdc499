#pragma once

#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/PaymentPredictions.h"
#include "game_logic/economy/PlatformBilling.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Subscriptions.h"

#include <set>

class GameProtocol;

/// Joins the lots of the design data with the products of the platform's store, and sees each payment through:
///
///     paid in the store -> saved on the server -> finalized in the store -> delivered by the server
///
/// Store or server remembers a payment at every moment. Until it is finalized the store reports it again at the next
/// start; once it is saved the server lists it as open at each sync. The server gives its reward only once.
class StoreController final : public IStoreController, private GameLibListener
{
public:
    explicit StoreController(GameProtocol* protocol, IPlatformBilling* billing = IPlatformBilling::Instance());
    ~StoreController() override;

    bool IsPopulated() const override { return m_populated; }
    void ReportPopulateStatus() const override;
    const LotViews& GetLotViewMap() const override { return m_lots; }
    const LotViewData* GetStoreLot(const std::string& storeLot) const override;
    const LotViewData* GetStoreLot(int lotId) const override;

    void BuyLot(const std::string& storeLot) override;
    bool IsOnItsWay(const std::string& storeLot) const override { return m_onTheirWay.contains(storeLot); }
    Connectable<>& GetOnItsWaySignal() override { return m_onItsWayChanged; }
    Connectable<const std::string&, bool, const GiftReward&>& GetLotBoughtSignal() override { return m_lotBought; }
    bool IsFailureNews() const override { return m_isFailureNews; }
    void RequestUnfinishedTransactions() override;

    void RequestLotAmount(const std::vector<std::string>& storeLots) const override;
    Connectable<const LotAmounts&>& GotLotAmountSignal() override { return m_gotLotAmount; }

    void RequestPaymentsCount() override;
    uint64_t GetPaymentsCount() const override { return m_paymentsCount; }

private:
    void OnGotLibData(const JsonValue& root) override;
    void PopulateLots(const IPlatformBilling::Products& products);
    void OnGotLotAmount(const JsonValue& result);

    // The road of a payment, in its order.
    void OnPlatformIap(const PurchaseResult& purchase);
    void OnTransactionSavedOnServer(const JsonValue& result);
    void OnPurchaseDelivered(const std::string& ident, const JsonValue& result);
    void OnRefused();
    void ReleaseUnanswered();
    void SetOnItsWay(const std::string& storeLot, bool isOnItsWay);
    void OnCompletedTransaction(const std::string& storeLot, const GiftReward& reward);

    // Payments that were cut short.
    void FireHeldPurchasesOnce();
    void OnGotOpenTransactions(const JsonValue& result);
    void DeliverLastUnfinished();
    void OnUnfinishedDelivered(const std::string& transactionId);

    GameProtocol* m_protocol;
    IPlatformBilling* m_billing;
    LotViews m_lots;
    bool m_populated = false;
    uint64_t m_paymentsCount = 0;
    PaymentPredictions m_predictions;
    std::vector<std::string> m_unanswered;               // products that are paid for, until the server has answered
    std::set<std::string> m_onTheirWay;                  // the same until they are delivered or refused
    std::vector<std::string> m_unfinishedTransactionIds; // open on the server
    std::string m_justOrdered;                           // by the player, until its payment was refused
    bool m_isFailureNews = false;
    bool m_gameReady = false;
    bool m_heldPurchasesFired = false;

    SafeSignal<const std::string&, bool, const GiftReward&> m_lotBought; // a listener may start the next purchase
    Signal<> m_onItsWayChanged;
    Signal<const LotAmounts&> m_gotLotAmount;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};
