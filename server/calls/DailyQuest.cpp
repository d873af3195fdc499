/*
 * Lets a player look at the dailyPvp quest and collect its reward; both calls work on the same
 * record in turn.player, and a successful collection marks it as farmed, which makes the next one
 * a refusal for as long as the mark stands.
 */
#include "server/calls/Calls.h"

#include "schemas/dailyQuest_generated.h"
#include "server/calls/Changes.h"
#include "server/rules/Rewards.h"
#include "server/rules/Settle.h"

namespace server
{

namespace
{

Json DailyPvpState(Turn& turn)
{
    Json state = ToJson(turn.player.dailyPvp);
    Add(state, "dailyQuestNextTs", ToJson(DayEnd(turn.now)));
    return state;
}

/// Once a day, after enough wins in a row: a chest, and more on certain days of the round.
Json DailyPvpFarm(Turn& turn)
{
    DailyPvp& quest = turn.player.dailyPvp;
    const auto& rules = turn.game.data.dailyQuest;
    if (quest.farmed || quest.winStreak < rules->winStreakGoal())
        return Refused(turn, Object({{"reward", Object()}}));
    // Raised before the steps are compared, so a player who stood at 2 gets what the step for 3
    // brings, on top of the chest.
    ++quest.progress;
    quest.farmed = true;
    Reward reward = OpenChest(turn, rules->chestId());
    for (const auto* step : OrEmpty(rules->progressRewards()))
        if (step->progress() == quest.progress)
            reward.Add(ReadReward(turn, step->rewards()));
    if (turn.player.topEvent.level > 0)
        reward.Add(ReadReward(turn, rules->additionalRewards()));
    Grant(turn, reward);
    return Object({{"reward", ToReward(reward)}});
}

} // namespace

void AddDailyQuestCalls(CallTable& table)
{
    table.calls.insert({
        {"dailyPvp_state", DailyPvpState},
        {"dailyPvp_farm", DailyPvpFarm},
    });
}

} // namespace server
