#include "battle_pass/BattlePassLib.h"
#include "common/utils/Find.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/perks/EventParams.h"
#include "game_logic/perks/PerksManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>

using Lib::EventType;
using From = EventParamsUpdateResource::From;

namespace
{
constexpr const char* c_report = "perkTask_setProgress";

// The rules of progress: what it becomes from what it was.

auto Add(int64_t amount)
{
    return [amount](int64_t progress, const Lib::EventFilter&) { return std::max<int64_t>(progress + amount, 0); };
}

auto AtLeast(int64_t value)
{
    return [value](int64_t progress, const Lib::EventFilter&) { return std::max(progress, value); };
}

/// The building type that the last group with one names, or 0.
int BuildingOf(const Lib::EventFilter& filter)
{
    int64_t typeId = 0;
    for (const Lib::EventFilterGroup& group : filter.groups)
        typeId = group.GetInt(Lib::EventFilterType::BuildingId, typeId);
    return int(typeId);
}
} // namespace

/// A locked task counts only what the server doesn't; a task that is done goes on counting.
void PerksManager::UpdateSubscription(const Lib::PerkTaskState& state, const Lib::PerkTask& task)
{
    const Lib::PerkTaskTemplate& taskTemplate = *PerksTable().GetPerkTaskTemplate(task.templateId);
    const EventType event = taskTemplate.filter.type;
    if (state.status == Status::Farmed)
        m_counting[event].erase(state.id);
    else if (state.status != Status::Done && (state.status != Status::Locked || taskTemplate.clientFarm))
    {
        m_counting[event].insert(state.id);
        if (taskTemplate.clientFarm)
            Defer("PerksManager::StartEvents", 0, &PerksManager::StartEvents);
    }
}

/// Counts what the player had reached before a task began to count.
void PerksManager::StartEvents()
{
    OnUpdateBuilding(-1);
    OnUserLevel(int(gc()->GetGameInfo().GetLevel()));
}

/// Files a task anew. Its progress stays while a report of it hasn't left yet, and it stays collected until the server
/// has heard of that: what the server says is older.
void PerksManager::TaskStateLoaded(Lib::PerkTaskState& state)
{
    m_toldAt = gc()->GetTime(0);
    if (const int64_t* reported = utils::Find(m_reports, state.id); reported && m_protocol->HaveIdentInBatch(c_report))
        state.progress = *reported;
    if (state.status == Status::Farmed && !m_orders.AreKnown())
        state.farmed = true;
    UpdateTaskState(state);
}

void PerksManager::OnEvent(EventType type, Lib::EventParams* params, Rule rule)
{
    std::vector<int> changed;
    for (const int id : utils::FindOrDefault(m_counting, type))
    {
        const Lib::PerkTask* task = PerksTable().GetPerkTask(id);
        const Lib::EventFilter* filter = task ? &PerksTable().GetPerkTaskTemplate(task->templateId)->filter : nullptr;
        if (!filter || !filter->Filter(params))
            continue;
        int64_t& progress = m_taskStates.at(id).progress;
        if (const int64_t next = rule(progress, *filter); std::exchange(progress, next) != next)
            changed.push_back(id);
    }
    for (const int id : changed)
        OnProgress(m_taskStates.at(id), *PerksTable().GetPerkTask(id));
}

void PerksManager::OnProgress(Lib::PerkTaskState& state, const Lib::PerkTask& task)
{
    const bool wasFinished = state.IsFinished();
    UpdateTaskState(state);
    if (!wasFinished && state.IsFinished() && task.value >= 1)
    {
        if (const int points = BattlePassTable().GetEventResource(); points >= 1)
            Resources().AddResource(points, task.value);
        m_protocol->AddStateRequest(); // the server's count holds
    }
    if (!PerksTable().GetPerkTaskTemplate(task.templateId)->clientFarm)
        return;
    if (!m_protocol->HaveIdentInBatch(c_report))
        m_reports.clear();
    m_reports[state.id] = state.progress;
    m_protocol->AddRequestToBatch(Args{{"perkTaskId", state.id}, {"progress", state.progress}}, c_report, c_report,
                                  false);
}

void PerksManager::OnUpdateBuilding(int typeId)
{
    EventParamsSurround walls(typeId);
    OnEvent(EventType::SurroundByWalls, &walls, [&](int64_t progress, const Lib::EventFilter&) {
        return std::max<int64_t>(progress, walls.GetSurroundsCount());
    });

    EventParamsCollectBuilding buildings(typeId);
    OnEvent(EventType::CollectBuilding, &buildings, [&](int64_t progress, const Lib::EventFilter&) {
        return std::max<int64_t>(progress, buildings.GetAmount());
    });

    EventParamsUpgradeBuilding levels(typeId);
    OnEvent(EventType::UpgradeBuilding, &levels, [&](int64_t progress, const Lib::EventFilter& filter) {
        return std::max<int64_t>(progress, levels.GetMaxLevel(BuildingOf(filter)));
    });
}

void PerksManager::OnFarmResource(int resourceId, int64_t amount)
{
    EventParamsUpdateResource params(resourceId, From::Farm);
    if (amount >= 1)
        OnEvent(EventType::CollectResources, &params, Add(amount));
}

void PerksManager::OnSpendResource(int resourceId, int64_t amount)
{
    EventParamsUpdateResource params(resourceId, From::Other);
    OnEvent(resourceId == c_resourceStarMoney ? EventType::SpendMoney : EventType::SpendResources, &params,
            Add(-amount));
}

void PerksManager::OnAddUnits(int unitId, int count, int64_t readyAt)
{
    if (readyAt <= m_toldAt * 1000)
        return;
    EventParamsCollectUnit params(unitId);
    OnEvent(EventType::CollectUnit, &params, Add(count));
}

void PerksManager::OnUnitUpgrade(int unitId, int level)
{
    EventParamsUpgradeUnit params(unitId);
    OnEvent(Units().IsHero(unitId) ? EventType::UpgradeHero : EventType::UpgradeUnit, &params, AtLeast(level));
}

void PerksManager::OnUserLevel(int level)
{
    OnEvent(EventType::UserLevel, nullptr, AtLeast(level));
}

void PerksManager::OnClanHelp(bool received, int slots)
{
    if (slots >= 1)
        OnEvent(received ? EventType::ShareReceived : EventType::ShareSent, nullptr, Add(slots));
}

void PerksManager::OnGatesOpen(int count)
{
    OnEvent(EventType::GatesOpen, nullptr, Add(count));
}

void PerksManager::OnReplenish()
{
    OnEvent(EventType::Replenish, nullptr, Add(1));
}
