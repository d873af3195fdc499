#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <map>
#include <optional>
#include <set>

class GameBuilding;
class GameProtocol;

struct TrapChargeEntry
{
    int32_t id = 0;
    int32_t amount = 0;
};

/// The charges of traps: those in the traps, those in store, and those that the armory is crafting. The queue runs by
/// the clock here and on the server, which hears of its changes in bundles. Moments are in server time.
class TrapManager
{
public:
    using Amounts = std::map<int32_t, int32_t>;      // by charge id
    using ChargedTraps = std::map<int32_t, int32_t>; // charge ids by the traps' server ids; 0: empty

    explicit TrapManager(GameProtocol* protocol);
    ~TrapManager();

    // The store

    void RequestTrapCharges();
    const Amounts& GetCharges() const { return m_charges; }
    int GetChargeAmount(int chargeId) const;
    int GetUsedSlots() const;
    int GetMaxSlots() const;
    void RequestDeleteCharges(const Amounts& charges);

    // The traps

    const ChargedTraps& GetChargedTraps() const { return m_chargedTraps; }
    int GetTrapCharge(int serverId) const;
    int GetChargedTrapsAmount() const;
    /// Takes the charges of all traps in the village.
    void SetTrapsCharges(const ChargedTraps& traps);
    /// Takes the charges of the traps that a change of the village names.
    void UpdateTrapsCharges(const ChargedTraps& traps);
    /// An empty trap gets the best charge in store; a new one the simplest for free, when there is none.
    void OnTrapCompleted(const GameBuilding* trap);
    /// Puts a charge into an empty trap; false when there is none.
    bool AutoChargeTraps(int chargeId);
    void UpdateOverlay() { m_updateOverlay.Call(); }

    // The armory's queue

    void RequestArmoryQueue();
    /// Each charge id once; the first is being crafted.
    const std::vector<int32_t>& GetQueue() const { return m_queue; }
    bool IsQueueEmpty() const { return m_queue.empty(); }
    int GetInQueueAmount(int chargeId) const;
    int GetSlotsInQueue() const;
    /// When the charge being crafted is done; 0 while idle.
    int64_t GetIterationEndTimestamp() const { return m_iterationEndTimestamp; }
    /// When all queued charges are done; 0 while idle.
    int64_t GetFullTimestamp() const;

    /// Pays for a charge and queues it, if there is room.
    void AddCharge(int chargeId);
    /// Takes a charge out of the queue and gives its cost back. True when that worked and more of its kind stay queued.
    bool CancelCharge(int chargeId);
    /// Tells the server the changes that it hasn't heard of.
    void SendDiff();
    /// Premium currency for finishing all at once.
    int GetQueueBuyOutCost();
    void BuyoutQueue();
    /// Delivers what is done. Its own timer calls it once a second.
    void Update(float elapsed);

    // Signals

    /// The charges in store have changed.
    Connectable<>& GetAmountChangedConnection() { return m_amountChanged; }
    /// The server id of a trap whose charge has changed; -1 for all.
    Connectable<int>& GetTrapChargeChangedConnection() { return m_trapChargeChanged; }
    Connectable<>& GetUpdateOverlaySignal() { return m_updateOverlay; }
    /// A kind of charge has joined or left the queue.
    Connectable<>& GetQueueChangedConnection() { return m_queueChanged; }
    /// Fired when one more charge of a queued kind is added, with its id.
    Connectable<int>& GetQueueChargeAddedConnection() { return m_queueChargeAdded; }

private:
    void OnGotTrapCharges(const JsonValue& answer);
    void OnStoreChanged();
    void ChargeTrap(int serverId, int chargeId);

    void OnGotArmoryQueue(const JsonValue& answer);
    void StartTimer();
    void NoteChange(int chargeId, int amount);
    bool CancelCrafting();
    bool StartNext(int64_t start);
    void Dequeue(int chargeId);
    void ClearQueue();
    bool Deliver(int chargeId);

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};

    Amounts m_charges;
    mutable std::optional<int> m_usedSlots; // counted when asked for
    bool m_trapChargesRequested = false;
    ChargedTraps m_chargedTraps;
    std::set<int32_t> m_fullTrapTypes; // found to have no empty trap

    std::vector<int32_t> m_queue;
    Amounts m_queueAmounts; // of exactly the queued ids, all above 0
    int64_t m_iterationEndTimestamp = 0;
    std::vector<TrapChargeEntry> m_diff; // not told yet, in the order of each id's first change
    int m_diffCountdown = 0;             // seconds; at 1 the timer sends

    Signal<> m_amountChanged;
    Signal<int> m_trapChargeChanged;
    Signal<> m_updateOverlay;
    Signal<> m_queueChanged;
    Signal<int> m_queueChargeAdded;
    Subscriptions m_subscriptions;
};

inline TrapManager& Traps()
{
    return *Sl::Get<TrapManager>();
}
