#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/army/Army.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/economy/WantedContentTypes.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <array>
#include <map>
#include <memory>
#include <set>

class GameInfo;
class GameProtocol;
class WantedContentConsumer;

/// The player's two armies, of which one trains at a time. Commands change them at once and reach the server a little
/// later; both sides run the same clock, and each answer of the server replaces what the client has counted.
/// Any army number above 1 means army 2, any other army 1.
class ArmyManager
{
public:
    using TypeIds = ArmyTypeInfo::TypeIds;
    using Amounts = std::map<int, int>; // by type

    /// How a command ended. Nothing has changed unless it is Ok.
    enum class Status : int32_t
    {
        Ok,
        NotRunning,
        NoResources, // the shop may be offering them
        TypeLimit,
        NoCapacity,
        NotAvailable, // no building trains it, or there is no boost
        NothingToDo,
        HasMissing // the army has to be replenished first
    };

    explicit ArmyManager(GameProtocol* protocol);
    ~ArmyManager();

    // State from the server

    /// Sends the commands that still wait, and asks for the armies anew.
    void Reset();
    /// Sends the commands and asks for the armies. Does nothing before the first Reset.
    void RequestCake();
    /// Reads the training boost anew. Call it when the player's boosts have changed.
    void CheckBoost();
    /// Takes off a record of the server what the player has paid for commands that it can't have heard of yet.
    void KeepUnsentPayments(GameInfo& told);
    /// Announces that replenishing takes less time: units train faster with more barracks.
    void OnBarracksCompleted();

    // What the armies hold

    const Army& GetArmy(int army) const { return m_armies[army > 1]; }
    const Army& GetAnotherArmy(int army) const { return m_armies[army <= 1]; }
    const TypeIds& GetUnits(int army) const { return GetArmy(army).units.GetPresent(); }
    const TypeIds& GetSpells(int army) const { return GetArmy(army).spells.GetPresent(); }
    const TypeIds& GetOrder(int army, bool isSpell) const { return List(army, isSpell).GetOrder(); }
    const ArmyItemInfo& GetUnitInfo(int army, int typeId) const { return GetArmy(army).units.Get(typeId); }
    const ArmyItemInfo& GetSpellInfo(int army, int typeId) const { return GetArmy(army).spells.Get(typeId); }
    /// Whether anything is ready for battle.
    bool HaveArmy() const;
    /// Whether it misses something or leaves much room unused. Never for an army that is still locked.
    bool ArmyIncomplete(int army) const;
    /// 0: none.
    int GetLastBattleArmy() const { return m_lastBattleArmy; }
    void SetLastBattleArmy(int army) { m_lastBattleArmy = army; }

    // Room, in slots: of one item, of the village, and what an army takes.

    static int GetCapacity(int typeId, bool isSpell) { return ArmyTypeInfo::GetCapacity(typeId, isSpell); }
    static int GetFullCapacity(bool isSpell);
    int GetCurrentCapacity(int army, bool isSpell) const { return List(army, isSpell).GetCurrentCapacity(); }
    int GetReadyCapacity(int army, bool isSpell) const { return List(army, isSpell).GetReadyCapacity(); }

    // Training. Times are seconds of work: the boost doesn't shorten them, it makes them pass faster.

    ArmyState GetArmyState(int army) const { return GetArmy(army).GetState(); }
    /// The one that trains, or 0.
    int GetActiveArmyId() const;
    int GetActiveItemId(int army, bool isSpell) const { return List(army, isSpell).active.typeId; }
    /// From 0 to 1.
    float GetActiveItemProgress(int army, bool isSpell) const;
    int ArmyQueueFullTime(int army, bool isSpell) const;
    /// How long the army in training still needs for its units or its spells, whichever take longer.
    int GetActiveQueueTime() const;
    /// How long the army in training still needs for its units, or for its spells.
    int GetActiveQueueTime(bool isSpell) const;
    /// How long work takes that begins now: a boost shortens it.
    int GetWait(int work) const;
    int GetAccelerateStarmoney(int army) const;

    /// Server time.
    int64_t GetBoostEndTS() const { return m_boost.end / 1000; }
    int64_t GetBoostEndTSInMs() const { return m_boost.end; }
    int64_t GetBoostTimeLeft() const;
    float GetBoostModifier() const { return m_boost.modifier; }

    // Commands. Via the shop, the player is offered what he lacks.

    /// The cost of one item, at the player's level of it.
    static ResourceMap GetCost(int typeId, bool isSpell);
    Status Enqueue(int army, int typeId, bool isSpell, bool viaShop);
    /// Removes one item, a queued one first. For a ready one only a part of the cost comes back.
    Status Remove(int army, int typeId, bool isSpell);
    /// Takes one missing item out of the preset, or all.
    Status RemoveReplenish(int army, int typeId, bool isSpell);
    Status ClearReplenish(int army);
    /// Sends the gathered commands now instead of within three seconds.
    void Flush();
    /// Sends gathered removals now: the player is about to spend their refund.
    void FlushRefunds();
    /// Finishes the army's training for premium currency.
    Status Accelerate(int army, bool viaShop);
    /// Buys the training boost with a consumable, or with premium currency when the id is below 1.
    Status BuyBoost(int consumableId);

    // Losses and replenishing

    Status Donate(int army, int unitId, int count);
    /// Takes what a battle has used out of the army, but no more than was ready.
    Status Spend(int army, const Amounts& units, const Amounts& spells);

    bool HaveReplenish(int army) const { return GetArmy(army).HaveReplenish(); }
    const TypeIds& GetReplenishUnits(int army) const { return GetArmy(army).units.GetReplenish(); }
    const TypeIds& GetReplenishSpells(int army) const { return GetArmy(army).spells.GetReplenish(); }
    ResourceMap GetReplenishResources(int army) const;
    int GetReplenishTime(int army) const;
    int GetReplenishTime(int army, bool isSpell) const { return List(army, isSpell).GetReplenishTime(); }
    /// Pays for all that the army misses and queues it; when automatic, also after every loss from now on.
    Status Replenish(int army, bool automatic, bool viaShop);
    bool GetAutoReplenish() const { return m_autoReplenish; }
    Status SetAutoReplenish(bool on);
    /// Whether the player chose automatic replenishing the last time.
    bool GetLastAutoReplenish() const;

    // Signals, each fired once after a command or a step of the clock

    /// The counts of a type have changed: army, whether a spell, type.
    Connectable<int, bool, int>& GetItemChangedConnection() { return m_itemChanged; }
    /// The army's lists of types have changed; its items aren't announced then.
    Connectable<int>& GetResetConnection() { return m_armyReset; }
    /// Fired after any change of the armies, and after the signals that say what has changed.
    Connectable<>& GetChangedConnection() { return m_changed; }

private:
    /// Milliseconds. A start that differs from the server's by more is worth asking for the server's count.
    static constexpr int64_t c_late = 3'000;

    enum class CacheType
    {
        EnqueueItems,
        RemoveItems,
        RemoveFromPreset
    };

    /// Taps of one kind on one army, which go out as one call.
    struct CommandCache
    {
        CacheType type = CacheType::EnqueueItems;
        int armyId = 0; // 0: empty
        Amounts units;
        Amounts spells;
        int64_t firstCommandTime = 0;
        ResourceMap paid;
    };

    /// What was paid for the calls of one batch.
    struct BatchPayments
    {
        uint64_t batchNumber = 0;
        ResourceMap paid;
    };

    /// What listeners haven't heard of yet.
    struct ArmyChanges
    {
        std::set<int> units;
        std::set<int> spells;
        bool reset = false;
    };

    /// Announces the changes so far, and at its end those made while it lived.
    class Announcer
    {
    public:
        explicit Announcer(ArmyManager& manager) : m_manager(manager) { m_manager.Collect(); }
        ~Announcer() { m_manager.Collect(); }

    private:
        ArmyManager& m_manager;
    };

    Army& Edit(int army) { return m_armies[army > 1]; }
    Army& Other(const Army& army) { return m_armies[army.id <= 1]; }
    const ArmyTypeInfo& List(int army, bool isSpell) const { return GetArmy(army).GetTypeInfo(isSpell); }

    // ArmyManager.cpp
    void Send(const char* command, const JVal& args);
    void OnCommandAnswered(const JsonValue& answer);
    void OnGotCake(const JsonValue& answer);
    void ParseArmy(const JsonValue& value);
    void SetItem(Army& army, ArmyTypeInfo& list, int typeId, const ArmyItemInfo& item);
    void SignalItemChanged(const Army& army, const ArmyTypeInfo& list, int typeId);
    void SignalReset(const Army& army) { m_changes[army.id > 1].reset = true; }
    void Collect();
    static void ReportAllUnitsChanged();

    // ArmyManagerTraining.cpp
    int64_t GetCurrentTime() const;
    void Update();
    void CheckArmyTime(Army& army);
    void CheckTime(Army& army, ArmyTypeInfo& list);
    bool CheckNextQueueItem(Army& army, ArmyTypeInfo& list);
    bool StartItem(Army& army, ArmyTypeInfo& list, int typeId);
    void StartIfIdle(Army& army, ArmyTypeInfo& list);
    void StartArmy(Army& army);
    void TryStartAnotherArmy(const Army& army);
    void OnArmyFinished(const Army& army);
    void CheckQueue(const char* complaint = "Bad queue state");
    void RecalculateCurrentRunningItems();

    // ArmyManagerCommands.cpp
    void Cache(CacheType type, const Army& army, int typeId, bool isSpell);
    ResourceMap& PaidInBatch();
    Status CanEnqueue(const Army& army, int typeId, bool isSpell) const;
    bool Pay(const ResourceMap& cost, WantedActionType action, int wantedId, std::function<void()> resume);
    Status ReplenishInternal(Army& army, bool automatic, bool silent, std::function<void()> resume);
    Status TryAutoReplenish(bool silent);
    void QueueMissing(Army& army);
    void Lose(Army& army, ArmyTypeInfo& list, int typeId, int count);
    void SetLastAutoReplenish(bool on);

    GameProtocol* m_protocol;
    Orders m_orders{m_protocol};
    Orders m_boostOrders{m_protocol};
    std::array<Army, 2> m_armies{Army{1}, Army{2}};
    std::array<ArmyChanges, 2> m_changes;
    CommandCache m_cache;
    BatchPayments m_batchPayments;
    TrainingBoost m_boost;
    int64_t m_timeOffset = 0; // milliseconds from the device's clock to the server's
    bool m_awaitingFirstState = true;
    bool m_changedSinceRequest = false;
    bool m_catchingUp = false; // on items that ended a while ago, since the armies were last asked for
    bool m_autoReplenish = false;
    mutable std::optional<bool> m_lastAutoReplenish;
    int m_lastBattleArmy = 0;
    std::unique_ptr<WantedContentConsumer> m_consumer; // resumes a command after a purchase

    SafeSignal<int, bool, int> m_itemChanged;
    SafeSignal<int> m_armyReset;
    SafeSignal<> m_changed;
    Subscriptions m_subscriptions;
};

inline ArmyManager& Armies()
{
    return *Sl::Get<ArmyManager>();
}
