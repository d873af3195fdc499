/*
 * Turns things that happen into progress on the tasks of the game data. Count and CountHighest
 * differ only in the function they hand to Update, which finds the matching tasks and sends each
 * new value through SetTaskProgress, the one place here that stores progress and pays battle pass
 * points.
 */
#include "server/rules/events/Tasks.h"

#include "server/rules/events/BattlePass.h"

#include <algorithm>

namespace server
{

namespace
{

/// Every condition on an id must name this one. An empty list of groups matches everything.
bool Matches(const Json& filter, int64_t id)
{
    // A key that the group lacks sets no condition. A group with only unitId 3 matches id 3 alone,
    // an empty group matches every id, and one matching group is enough.
    const auto groupMatches = [&](const Json& group) {
        for (const char* key : {"resourceId", "unitId", "heroId", "buildingId", "spellId"})
            if (Has(group, key) && Int(group, key) != id)
                return false;
        return true;
    };
    const Items groups(filter);
    return groups.begin() == groups.end() || std::any_of(groups.begin(), groups.end(), groupMatches);
}

template <class Next>
void Update(Turn& turn, std::string_view event, int64_t id, Next next)
{
    for (const Json& task : Items(turn.game.data.library, "perkTask"))
    {
        const Json& pattern = turn.game.data.Entry("perkTaskTemplate", Int(task, "templateId"));
        const Json& condition = Get(pattern, "condition");
        if (Text(condition, "event") != event || !HasTask(turn, task) || Int(pattern, "clientFarm") == 1 ||
            !Matches(Get(condition, "filter"), id))
            continue;
        const int taskId = static_cast<int>(Int(task, "id"));
        SetTaskProgress(turn, taskId, next(turn.player.tasks[taskId].progress));
    }
}

} // namespace

void Count(Turn& turn, std::string_view event, int64_t id, int64_t amount)
{
    // An amount of 0 or less changes nothing.
    if (amount > 0)
        Update(turn, event, id, [&](int64_t progress) { return progress + amount; });
}

void CountHighest(Turn& turn, std::string_view event, int64_t id, int64_t value)
{
    Update(turn, event, id, [&](int64_t progress) { return std::max(progress, value); });
}

void CountTrained(Turn& turn, const Training& training)
{
    for (const auto& [unit, amount] : training.Trained())
        Count(turn, "collectUnit", unit, amount);
}

void SetTaskProgress(Turn& turn, int taskId, int64_t progress)
{
    const Json& task = turn.game.data.Entry("perkTask", taskId);
    if (!task.IsObject() || !HasTask(turn, task))
        return;
    const int64_t target = Int(task, "progress");
    const int64_t points = Int(task, "value");
    Task& state = turn.player.tasks[taskId];
    if (points > 0)
        progress = std::max(progress, state.progress); // or they would come again
    // Only the step across the target pays: with a target of 10, going from 8 to 12 does, from 12
    // to 15 doesn't. The old progress must still be in state here, so the new one is stored last.
    if (state.progress < target && progress >= target)
        AddPassPoints(turn, points);
    state.progress = progress;
}

} // namespace server
