#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/RepeatedQuestion.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/Subscriptions.h"

class GameProtocol;

namespace Battle
{
enum class BattleType : int32_t;
}

namespace Lib::DailyQuest
{
// schemas/dailyQuest_generated.h
struct DailyQuest;
struct ProgressReward;
} // namespace Lib::DailyQuest

/// The daily challenge: attacks on players won with three stars in a row earn a reward, once a day.
class DailyQuestManager final : public GameLibListener
{
public:
    explicit DailyQuestManager(GameProtocol* protocol);
    void OnGotLibData(const JsonValue&) override { m_rules.Drop(); }

    /// Asks the server for the quest's state. Forgets the state while the quest is closed or the game not in step.
    void RequestDailyQuestState();
    void OnBattleEnded(Battle::BattleType type, int stars);
    /// Gives the day's reward at once, if it has been earned.
    void FarmDailyQuest();

    /// Whether the player takes part.
    bool IsAvailable() const;
    bool IsFarmed() const { return m_farmed; }
    int GetCurrentWinStreak() const { return m_winStreak; }
    /// The days of this round on which the reward was taken.
    int GetCurrentProgress() const { return m_progress; }
    int GetMaxProgress() const;

    // Null when there are none.

    const Lib::Rewards* GetDailyRewards() const;
    /// The rewards that come on top while a top event's building stands.
    const Lib::Rewards* GetAdditionalRewards() const;
    bool HasAdditionalReward() const;
    const Lib::FlatList<Lib::DailyQuest::ProgressReward>* GetProgressRewards() const;

    Connectable<>& GetUpdateConnection() { return m_updateSignal; }
    /// What the server says it gave; the player has it already.
    Connectable<const std::vector<Gift>&>& GetOnFarmRewardConnection() { return m_farmRewardSignal; }

private:
    void OnGotDailyQuestState(const JsonValue& answer);
    void OnDailyQuestFarmed(const JsonValue& answer);
    void StartNewDay();
    std::vector<Gift> GetTodaysGifts() const;

    GameProtocol* m_protocol;
    int32_t m_progress = 0;
    int32_t m_winStreak = 0;
    bool m_farmed = false;
    Lib::FlatRoot<Lib::DailyQuest::DailyQuest> m_rules;
    SafeSignal<> m_updateSignal;
    SafeSignal<const std::vector<Gift>&> m_farmRewardSignal;
    ScheduleContainer m_newDayTimer;
    RepeatedQuestion m_newDay{[this] { RequestDailyQuestState(); }};
    ScopedConnection m_gameReadyConnection;
    Subscriptions m_subscriptions;
};

inline DailyQuestManager& DailyQuest()
{
    return *Sl::Get<DailyQuestManager>();
}
