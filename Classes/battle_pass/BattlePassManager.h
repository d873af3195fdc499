#pragma once

#include "battle_pass/BattlePassLib.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/RepeatedQuestion.h"
#include "game_logic/economy/Gift.h"
#include "network/Subscriptions.h"

#include <optional>

namespace Lib
{
enum class BoostScope : int32_t;
}

/// The player's battle pass: its dates, what he has seen of it, its bank, and the rewards of its track. Its points are
/// a resource, its tasks are perk tasks. Moments are in server time.
class BattlePassManager
{
public:
    using FarmedRewards = std::map<int32_t, std::vector<Gift>>;

    explicit BattlePassManager(GameProtocol* protocol);

    // The event. All is 0 while none runs.

    int GetEventId() const { return m_event.id; }
    /// The castle level for which it was set up.
    int GetTh() const { return m_event.th; }
    int GetCurrentWeek() const { return m_event.week; }
    int64_t GetEventEnd() const { return m_event.end; }
    int64_t GetDayEnd() const;
    /// When a coming week begins; 0 for the others.
    int64_t GetWeekTs(int week) const;
    /// Whether the event is in its last 30 seconds or, with `isShort`, its last 4. Nothing is sold then.
    bool IsEventEventActionsLockedByTimer(bool isShort) const;

    // What the player has seen

    bool HasNewEvent() const;
    bool HasTaskMarker() const { return m_inited && m_taskMarker == TaskMarker::New; }
    bool HasRewardMarker() const;
    /// The end is near, and rewards wait.
    bool HasRewardNotifyMarker() const;
    int GetShowedScore() const { return m_seen.score; }
    void SetShowedScore(int score);
    void SaveShownRewardAmount(int amount);
    void SetNewEventShown();
    void SetAllTasksShown();
    void OnRewardTabShowed();

    // The track

    int GetUnfarmedRewardAmount() const;
    /// By shop lot. The first call asks the server: see GetFarmedRewardConnection.
    const FarmedRewards& GetFarmedRewards();
    /// False when it is refused, or another one is on its way.
    bool CollectReward(int lotId);
    /// The track's boosts for a scope, in its order.
    std::vector<int> GetBoostRewards(Lib::BoostScope scope) const;
    /// The multipliers of a scope after one, two and more of them.
    std::vector<float> GetBoostRewardLevels(Lib::BoostScope scope) const;

    // Purchases

    int64_t GetPoints() const;
    bool OwnsGoldPass() const;
    void BuyGoldPass();
    bool IsTransactionInProgress() const { return !m_transactionLot.empty(); }
    /// Buys the points that are missing up to this amount, for a flat price.
    void BuyResource(int nextAmount);
    bool UseFastBuyScoreDialog() const { return m_buyResourceCount > 1; }

    // The bank

    void RequestBankRpc();
    /// The first call asks the server: see BankUpdateConnection.
    const ResourceMap& GetBank();
    /// Null when there is no bank.
    const Lib::BattlePass::BankLevel* GetBankCap() const;
    /// Whether the mail holds what the bank of past seasons pays out.
    bool HasBankMessages() const;
    void FarmBankMessages();

    // Signals

    Connectable<>& GetMarkerConnection() { return m_markerSignal; }
    Connectable<>& GetDateUpdateConnection() { return m_datesSignal; }
    Connectable<>& BankUpdateConnection() { return m_bankSignal; }
    /// Fired with the lot that was collected and what it brought. The reward is empty when the server refused.
    Connectable<int, const GiftReward&>& GetRewardConnection() { return m_rewardSignal; }
    Connectable<>& GetFarmedRewardConnection() { return m_farmedRewardsSignal; }

private:
    enum class TaskMarker
    {
        Uncounted,
        New,
        None
    };

    struct Event
    {
        int32_t id = 0;
        int32_t th = 0;
        int64_t dayStart = 0;
        int64_t weekStart = 0;
        int32_t week = 0;
        int64_t start = 0; // of the next one while none runs
        int64_t end = 0;
    };

    /// Kept in the player's settings.
    struct Seen
    {
        int32_t rewards = 0;
        int64_t eventStart = 0;
        int32_t score = 0;
        bool reminder = false;
    };

    struct Unfarmed
    {
        int64_t points; // at which they were counted
        int amount;
    };

    void OnPerksInit(int eventId, int th, int64_t dayStart, int64_t weekStart, int week);
    bool IsSeasonDue(int castleLevel) const;
    void OnCastleUpgraded(int level);
    void ScheduleUpdate();
    void UpdateTasks();
    void OnTaskDone();
    std::vector<int> GetNewTasks() const;
    void OnUserSettings();
    void StartSeenAnew(int64_t eventStart);
    bool IsReminderDue() const;
    void OnGotReward(const GiftReward& reward);
    void OnLotBought(const std::string& storeLot, bool success, const GiftReward& reward);
    void OnGotBank(const JsonValue& answer);
    void OnRefused(const std::string& ident);
    void OnAnswersLost();
    void OnGotFarmedRewards(const JsonValue& answer);
    void ForgetRewards();
    void ResetValueOnNewEventEnded();
    void ResetCache();

    GameProtocol* m_protocol;
    std::string m_userId; // whose all this is
    bool m_inited = false;
    Event m_event;
    bool m_settingsRead = false;
    Seen m_seen;
    TaskMarker m_taskMarker = TaskMarker::Uncounted;
    int m_doneTaskBaseline = 0; // finished tasks when the player last saw them

    ResourceMap m_bank;
    bool m_bankRequested = false;
    FarmedRewards m_farmedRewards;
    bool m_farmedRewardsRequested = false;
    mutable std::optional<Unfarmed> m_unfarmed;
    int m_requestedLot = 0;       // whose reward is on its way
    int m_buyResourceCount = 0;   // since the track was last shown
    std::string m_transactionLot; // the gold pass, while it is being bought

    SafeSignal<> m_markerSignal;
    SafeSignal<> m_datesSignal;
    SafeSignal<> m_bankSignal;
    SafeSignal<int, const GiftReward&> m_rewardSignal;
    SafeSignal<> m_farmedRewardsSignal;

    RepeatedQuestion m_nextTasks{[this] { UpdateTasks(); }};
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline BattlePassManager& BattlePass()
{
    return *Sl::Get<BattlePassManager>();
}
