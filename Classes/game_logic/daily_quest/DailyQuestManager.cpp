/*
 * Counts a streak of three-star wins and, once it reaches the goal, gives the day's reward without
 * waiting for the server. OnGotDailyQuestState then sets the streak, the progress and the farmed
 * flag to what the server tells. Two members turn the day: m_newDayTimer calls StartNewDay when
 * the running day ends, and m_newDay repeats the question while the server still tells of the old
 * one.
 */
#include "game_logic/daily_quest/DailyQuestManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "network/GameProtocol.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"
#include "utils/Localization.h"
#include "utils/RequirementUtils.h"

#include "schemas/dailyQuest_generated.h"

namespace
{
constexpr int c_allStars = 3;
constexpr int c_longestStreak = 3;            // counted here; the server may tell of more
constexpr auto c_pvp = Battle::BattleType(1); // its values stand in a room above
} // namespace

DailyQuestManager::DailyQuestManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_rules("flat/dailyQuest.fl", "dailyQuest", nullptr, false),
      m_subscriptions(protocol)
{
    m_subscriptions.Add("dailyPvp_state", this, &DailyQuestManager::OnGotDailyQuestState);
    m_subscriptions.Add("dailyPvp_farm", this, &DailyQuestManager::OnDailyQuestFarmed);
    m_gameReadyConnection = EventBus::Instance()->m_gameReady.Connect([this] { RequestDailyQuestState(); });
}

bool DailyQuestManager::IsAvailable() const
{
    const auto* rules = m_rules.Get();
    return rules && utils::requirements::MeetsRequirements(rules->requirements());
}

void DailyQuestManager::RequestDailyQuestState()
{
    if (gc()->IsSynced() && IsAvailable())
    {
        m_protocol->AddRequestToBatch("dailyPvp_state", "dailyPvp_state", false);
        return;
    }
    m_progress = m_winStreak = 0;
    m_farmed = false;
}

void DailyQuestManager::OnGotDailyQuestState(const JsonValue& answer)
{
    // The timer belongs to the previous answer; it is set again below only if this one names a day
    // that still runs.
    m_newDayTimer.Unschedule();
    JsonHelper::ReadInt(answer, "winStreak", m_winStreak);
    JsonHelper::ReadInt(answer, "progress", m_progress);
    m_farmed = JsonHelper::ReadBool(JsonHelper::GetValue(answer, "farmed"));
    const auto nextDay = JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(answer, "dailyQuestNextTs"));
    // With nextDay at 5000, an answer read at 4990 sets the timer for 5000, while one read at 5000
    // or later is of the old day and is asked for again. With 0 neither of the two runs.
    const bool isOldDay = nextDay > 0 && gc()->GetTimeLeft(nextDay) <= 0;
    if (isOldDay)
        m_newDay.AskFrom(nextDay);
    else
        m_newDay.Stop();
    if (nextDay > 0 && !isOldDay)
        m_newDayTimer.Schedule([this] { StartNewDay(); }, nextDay);
    m_updateSignal.Call();
}

void DailyQuestManager::StartNewDay()
{
    m_winStreak = 0;
    m_farmed = false;
    // Only a full round starts over: with a maximum of 7, a progress of 7 becomes 0 and 5 stays 5.
    // Without rules the maximum is 0, so the progress is cleared as well.
    if (m_progress >= GetMaxProgress())
        m_progress = 0;
    // The present moment counts as overdue, so the first question waits for the shortest pause and
    // the next ones follow until an answer names a later day.
    m_newDay.AskFrom(gc()->GetTime(0));
    m_updateSignal.Call();
}

void DailyQuestManager::OnBattleEnded(Battle::BattleType type, int stars)
{
    // Once the streak is 3 or the reward is taken, a lost battle can't break it any more.
    if (m_farmed || type != c_pvp || m_winStreak >= c_longestStreak || !IsAvailable())
        return;
    // From a streak of 2, three stars lead to 3 and two stars to 0.
    const int streak = stars >= c_allStars ? m_winStreak + 1 : 0;
    if (std::exchange(m_winStreak, streak) != streak)
        m_updateSignal.Call();
}

void DailyQuestManager::FarmDailyQuest()
{
    // IsAvailable has to come before the dereference: it is false while there are no rules.
    if (m_farmed || !IsAvailable() || m_winStreak < m_rules.Get()->winStreakGoal())
        return;
    // Set before the request is answered, so that a second call gives nothing.
    m_farmed = true;
    // Must precede GetTodaysGifts, which looks for the rewards of the progress just reached: going
    // from 3 to 4 adds those of 4.
    ++m_progress;
    m_protocol->AddRequestToBatch("dailyPvp_farm", "dailyPvp_farm", false);
    CollectGifts(GetTodaysGifts(), {.addResources = true});
    m_updateSignal.Call();
}

std::vector<Gift> DailyQuestManager::GetTodaysGifts() const
{
    std::vector<Gift> gifts;
    const auto add = [&gifts](const Lib::Rewards* rewards) {
        std::ranges::copy(utils::gift::GiftsFromFlat(rewards), std::back_inserter(gifts));
    };
    add(GetDailyRewards());
    if (HasAdditionalReward())
        add(GetAdditionalRewards());
    if (const auto* days = GetProgressRewards())
    {
        // Relies on a list sorted by progress, since the loop ends at the first later day. Several
        // entries for the same progress are all added.
        for (const Lib::DailyQuest::ProgressReward* day : *days)
        {
            if (day->progress() > m_progress)
                break;
            if (day->progress() == m_progress)
                add(day->rewards());
        }
    }
    return gifts;
}

void DailyQuestManager::OnDailyQuestFarmed(const JsonValue& answer)
{
    std::vector<Gift> gifts;
    ReadRewardData(answer, "reward", gifts, true);
    if (gifts.empty()) // what was given in advance goes back
    {
        // The player's state and the quest's state are both asked for again, because
        // FarmDailyQuest has changed both: the gifts were added, the flag set and the progress
        // raised.
        m_protocol->AddStateRequest();
        RequestDailyQuestState();
        m_protocol->ReportRefusal();
    }
    // Fired after a refusal too, then with an empty list.
    m_farmRewardSignal.Call(gifts);
}

int DailyQuestManager::GetMaxProgress() const
{
    const auto* rules = m_rules.Get();
    return rules ? rules->maxProgress() : 0;
}

const Lib::Rewards* DailyQuestManager::GetDailyRewards() const
{
    const auto* rules = m_rules.Get();
    return rules ? Artefacts().GetChestAssortment(rules->chestId()) : nullptr;
}

const Lib::Rewards* DailyQuestManager::GetAdditionalRewards() const
{
    const auto* rules = m_rules.Get();
    return rules ? rules->additionalRewards() : nullptr;
}

bool DailyQuestManager::HasAdditionalReward() const
{
    return TopEvent().IsEnabled() && TopEvent().GetEventBuilding();
}

const Lib::FlatList<Lib::DailyQuest::ProgressReward>* DailyQuestManager::GetProgressRewards() const
{
    const auto* rules = m_rules.Get();
    return rules ? rules->progressRewards() : nullptr;
}

GAME_MANAGER(DailyQuestManager);
GAME_SYNC(DailyQuest, [] { DailyQuest().RequestDailyQuestState(); });
