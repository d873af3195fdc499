#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

class GameProtocol;

enum class PurchaseStatus : int32_t
{
    Done,    // sent, and its rewards are there already
    Waiting, // sent; the purchase signal brings the reward
    Refused
};

/// Buys the lots that cost resources: those of the pearl shop, each so many times until the server's next reset, and
/// the rewards of the battle pass.
class PurchaseManager
{
public:
    struct Result
    {
        PurchaseStatus status = PurchaseStatus::Refused;
        GiftReward reward; // when it is done
    };

    explicit PurchaseManager(GameProtocol* protocol);

    /// Asks for the counts and the next reset.
    void RequestShopPurchasesInfo();
    Connectable<>& GetShopPurchaseInfoConnection() { return m_purchaseInfoSignal; }
    /// Server time; -1 before the first answer.
    int64_t GetShopResetTimestamp() const { return m_shopResetTimestamp; }
    /// Since the last reset.
    int GetPurchasesCount(int lotId) const;

    bool HaveResourcesForPurchase(int lotId) const;
    /// Takes the price. Rewards that hold no surprise are given at once; for the others it waits for the server.
    Result TryPurchaseInstant(int lotId);
    /// Counts and sends a purchase, without taking its price. Refused when it should wait while another one does.
    PurchaseStatus RpcPurchase(int lotId, bool wait);
    /// Still true while the purchase signal is called.
    bool IsPurchaseInProgress() const { return m_purchaseInProgress; }
    Connectable<const GiftReward&>& GetPurchaseSignal() { return m_purchaseSignal; }
    /// Stops waiting for an answer that was lost with the line.
    void Reset() { m_purchaseInProgress = false; }

    /// Whether the player has seen the pearl shop's present lots since its last reset.
    bool IsPearlShopVisited();
    void OnPearlTabVisited();

private:
    bool CanWait() const;
    void OnGotShopPurchasesInfo(const JsonValue& result);
    void OnPurchaseDone(const JsonValue& result);
    void CheckCount(const JsonValue& result);

    GameProtocol* m_protocol;
    bool m_purchaseInProgress = false;
    int64_t m_shopResetTimestamp = -1;
    std::map<int, int> m_purchasesCount;
    int64_t m_visitedResetTimestamp = -1; // negative until it is read from the player's settings
    std::vector<int> m_visitedLots;

    ScheduleContainer m_resetTimer;

    Signal<const GiftReward&> m_purchaseSignal;
    Signal<> m_purchaseInfoSignal;
    Subscriptions m_subscriptions;
    ScopedConnection m_answersLost;
};

inline PurchaseManager& Purchases()
{
    return *Sl::Get<PurchaseManager>();
}
