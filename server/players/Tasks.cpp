#include "server/players/Prepared.h"

#include "server/rules/Prices.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"

#include <algorithm>

namespace server
{

namespace
{

/// How far what the player has now has brought him with a task.
int64_t Reached(const Turn& turn, const Json& condition)
{
    const std::string event = Text(condition, "event");
    if (event == "userLevel")
        return LevelOf(turn.game.data, turn.player.experience);
    int64_t reached = 0;
    const auto raise = [&](const char* what, bool isMeant, int64_t level) {
        if (event == what && isMeant)
            reached = std::max(reached, level);
    };
    for (const Json& group : Items(condition, "filter"))
    {
        const int unit = static_cast<int>(Int(group, "unitId"));
        raise("upgradeUnit", true, UnitLevelOf(turn.game.data, turn.player, unit));
        for (const Hero& hero : turn.player.heroes)
            raise("upgradeHero", hero.id == Int(group, "heroId"), hero.level);
        for (const Building& building : turn.player.buildings)
        {
            const bool isMeant = building.typeId == Int(group, "buildingId");
            raise("upgradeBuilding", isMeant, building.level);
            reached += event == "collectBuilding" && isMeant;
        }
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
        const int64_t reached = Reached(turn, Get(pattern, "condition"));
        if (reached == 0 || Int(task, "value") > 0)
            continue;
        Task& state = turn.player.tasks[static_cast<int>(Int(task, "id"))];
        state.progress = std::max(state.progress, reached);
        state.clientData = std::max(state.clientData, reached);
    }
}

} // namespace server
