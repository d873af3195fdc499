#include "server/calls/Calls.h"

#include "server/calls/Changes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"
#include "server/rules/events/Events.h"
#include "server/rules/events/Tasks.h"

namespace server
{

namespace
{

constexpr int64_t c_day = 24 * 3600;
constexpr int64_t c_week = 7 * c_day;

Json PerkTaskList(Turn& turn)
{
    const int64_t start = CurrentEventInterval(turn.now).start;
    const int64_t age = turn.now - start;
    return Object(
        {{"perkTasks", StateMember(turn, "perkTask")},
         {"battlePass",
          Object({{"eventId", turn.player.passCastle > 0 ? Int(EventOfType(turn.game.data, "battlePass"), "id") : 0},
                  {"battlePassTh", turn.player.passCastle},
                  {"lastDailyTs", start + age / c_day * c_day},
                  {"lastWeekTs", start + age / c_week * c_week},
                  {"lastWeek", PassWeek(turn)}})}});
}

const Json& AskedTask(Turn& turn)
{
    return turn.game.data.Entry("perkTask", Int(turn.args, "perkTaskId"));
}

Json PerkTaskFarm(Turn& turn)
{
    const Json& task = AskedTask(turn);
    if (!task.IsObject())
        return Refused(turn);
    Task& state = turn.player.tasks[static_cast<int>(Int(task, "id"))];
    if (state.progress < Int(task, "progress"))
        return Refused(turn);
    state.farmed = 1;
    return Json(true);
}

Json PerkTaskSetProgress(Turn& turn)
{
    const Json& task = AskedTask(turn);
    const Json& pattern = turn.game.data.Entry("perkTaskTemplate", Int(task, "templateId"));
    if (Int(pattern, "clientFarm") != 1)
        return Refused(turn);
    SetTaskProgress(turn, static_cast<int>(Int(task, "id")), std::max<int64_t>(Int(turn.args, "progress"), 0));
    return Json(true);
}

Json PerkTaskSetClientData(Turn& turn)
{
    if (const Json& task = AskedTask(turn); task.IsObject())
        turn.player.tasks[static_cast<int>(Int(task, "id"))].clientData = Int(turn.args, "clientData");
    return Json(true);
}

} // namespace

/// Every task of the player: one that is missing does not exist for the game.
Json TasksJson(Turn& turn)
{
    Json list = Array();
    for (const Json& task : Items(turn.game.data.library, "perkTask"))
    {
        if (!HasTask(turn, task))
            continue;
        const auto state = turn.player.tasks.find(static_cast<int>(Int(task, "id")));
        Json record = ToJson(state == turn.player.tasks.end() ? Task() : state->second);
        Add(record, "id", Copy(Get(task, "id")));
        Append(list, std::move(record));
    }
    return list;
}

void AddTaskCalls(CallTable& table)
{
    table.calls.insert({
        {"perkTask_list", PerkTaskList},
        {"perkTask_update", PerkTaskList},
        {"perkTask_farm", PerkTaskFarm},
        {"perkTask_setProgress", PerkTaskSetProgress},
        {"perkTask_setClientData", PerkTaskSetClientData},
    });
}

} // namespace server
