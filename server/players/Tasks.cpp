#include "server/players/Prepared.h"

#include "server/rules/Prices.h"
#include "server/rules/Village.h"

#include <algorithm>

namespace server
{

namespace
{

/// How far the village alone has brought the player with a task that the game counts.
int64_t Reached(const Turn& turn, const Json& condition)
{
    const std::string event = Text(condition, "event");
    if (event == "userLevel")
        return LevelOf(turn.game.data, turn.player.experience);
    int64_t reached = 0;
    for (const Json& group : Items(condition, "filter"))
        for (const Building& building : turn.player.buildings)
        {
            if (building.typeId != Int(group, "buildingId"))
                continue;
            if (event == "collectBuilding")
                ++reached;
            else if (event == "upgradeBuilding")
                reached = std::max<int64_t>(reached, building.level);
        }
    return reached;
}

const Preparation c_tasks("tasks", [](Turn& turn, Growth) { AcknowledgeTasks(turn); });

} // namespace

void AcknowledgeTasks(Turn& turn)
{
    for (const Json& task : Items(turn.game.data.library, "perkTask"))
    {
        const Json& pattern = turn.game.data.Entry("perkTaskTemplate", Int(task, "templateId"));
        const int64_t reached = Int(pattern, "clientFarm") == 1 ? Reached(turn, Get(pattern, "condition")) : 0;
        if (reached == 0 || Int(task, "value") > 0)
            continue;
        Task& state = turn.player.tasks[static_cast<int>(Int(task, "id"))];
        state.progress = std::max(state.progress, reached);
        state.clientData = std::max(state.clientData, reached);
    }
}

} // namespace server
