#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "engine/base/Scheduler.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/ResourceCollectinInfo.h"
#include "network/GameProtocol.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using GameBuildingHelpers::BuildingTypeHasClass;
using Lib::Buildings::Class;

namespace
{
constexpr const char* c_category = "HomeMapController";
constexpr const char* c_jobTimer = "MapController::BuildingUpgradeUpdate";
constexpr float c_firstJobCheck = 0.01f; // seconds; then once a second

void ShowStorageFull(int resourceId)
{
    constexpr std::pair<int, const char*> hints[] = {{c_resourceGold, "T_HINT_TREASURY_FULL_SHORT"},
                                                     {c_resourceFood, "T_HINT_BARN_FULL_SHORT"},
                                                     {c_resourceSand, "T_HINT_SAND_FULL_SHORT"}};
    for (const auto& [id, key] : hints)
        if (id == resourceId)
            return gc()->AddNotification(tr(key));
    QX_ASSERT(false, "There is unexpected missing resource = %d", resourceId);
}

void ReportMissingDeadline(const BuildingInfo& record)
{
    const std::string text = "ERROR: Schedule building update with timestamp = 0. building(" +
                             std::to_string(record.GetId()) + ") type(" + std::to_string(record.GetTypeId()) +
                             ") completed(";
    LoggerDoLog(ILogger::Error, c_category, "%s%d).", text.c_str(), record.IsCompleted());
    gc()->AddNotification(text + (record.IsCompleted() ? "true)." : "false)."));
}
} // namespace

void HomeMapController::ScheduleBuildingsUpdate()
{
    UnscheduleBuilding();
    for (const auto& [serverId, building] : m_map->GetBuildings())
    {
        if (building->GetTypeId() == TopEvent().GetEventBuildingId() && TopEvent().IsEventBuildingExpired())
            continue;
        const BuildingInfo& record = building->GetBuildingInfo();
        const Lib::Buildings::Level* level =
            BuildingTable().GetNearestBuildingLevel(building->GetTypeId(), record.GetLevel());
        if (level && level->production() && int(m_production[serverId]) != record.GetVolume())
            m_production[serverId] = float(record.GetVolume());

        if (!record.IsCompleted())
            ScheduleBuilding(record, record.GetCompleteTime());
        else if (level && level->lifetime() != 0)
            ScheduleBuilding(record, record.GetConstructedTimestamp() + level->lifetime());
    }
}

void HomeMapController::ScheduleBuilding(const BuildingInfo& record, int64_t deadline)
{
    if (deadline < 1)
        return ReportMissingDeadline(record);
    if (!m_nextJob)
        engine::Scheduler::instance().schedule([this](float) { BuildingUpdate(); }, this, 1, engine::Scheduler::Forever,
                                               c_firstJobCheck, false, c_jobTimer);
    if (!m_nextJob || deadline < m_nextJob->time)
        m_nextJob = Job{deadline, record.GetId(), record.GetLevel()};
}

void HomeMapController::UnscheduleBuilding()
{
    m_nextJob.reset();
    Unschedule(c_jobTimer, this);
}

void HomeMapController::BuildingUpdate()
{
    const Job job = *m_nextJob;
    if (gc()->GetTimeLeft(job.time) > 0)
        return;
    UnscheduleBuilding();

    const GameBuilding* building = m_map->GetBuildingByServerId(job.buildingId);
    if (!building || BuildingTypeHasClass(building->GetTypeId(), Class::Region))
        UpdateBuildings(false);
    else if (building->IsInConstruction())
        CompleteJob(*building, job.level + 1);
    else
        RpcRequestBuildings();
}

void HomeMapController::CompleteJob(const GameBuilding& building, int level)
{
    BuildingInfo record = building.GetBuildingInfo();
    record.SetLevel(level);
    record.SetCompleted(true);
    record.SetPos(building.GetIsoPos());
    UpdateBuildingWithDiff(record);

    if (BuildingTypeHasClass(record.GetTypeId(), Class::Trap))
        Traps().OnTrapCompleted(&building);
    else if (BuildingTypeHasClass(record.GetTypeId(), Class::Barracks))
        Armies().OnBarracksCompleted();
    gc()->UpdateGui();
}

const GameBuilding* HomeMapController::TakeUnseenCompletion()
{
    const GameBuilding* building = nullptr;
    while (!building && !m_unseenCompletions.empty())
    {
        building = m_map->GetBuildingByServerId(m_unseenCompletions.front());
        m_unseenCompletions.pop_front();
    }
    return building;
}

void HomeMapController::Accelerated(int serverId)
{
    m_acceleratedBuildings[serverId] = m_protocol->GetNextCall();
}

bool HomeMapController::IsAccelerationUnanswered() const
{
    return std::ranges::any_of(m_acceleratedBuildings,
                               [this](const auto& entry) { return !m_protocol->IsAnswered(entry.second); });
}

/// Settles the jobs that were sped up, after the server's whole list. One that still runs although its call has left
/// was refused, or the call was lost.
void HomeMapController::SettleAccelerations()
{
    for (const auto& [serverId, call] : std::map(m_acceleratedBuildings))
    {
        CheckAccelerated(m_map->GetBuildingByServerId(serverId));
        if (m_protocol->IsAnswered(call) && m_acceleratedBuildings.erase(serverId))
            EventBus::Instance()->m_accelerationChanged.Call();
    }
}

void HomeMapController::CheckAccelerated(GameBuilding* building)
{
    if (building && building->GetBuildingInfo().IsCompleted() && m_acceleratedBuildings.erase(building->GetServerId()))
        m_onAccelerateSignal.Call(building);
}

void HomeMapController::UpdateProduction(float dt)
{
    for (auto& [serverId, amount] : m_production)
    {
        GameBuilding* building = m_map->GetBuildingByServerId(serverId);
        if (!building || building->GetLevel() < 1)
            continue;
        BuildingInfo& record = building->GetBuildingInfo();
        const auto* level = BuildingTable().GetBuildingLevel(record.GetTypeId(), record.GetLevel());
        if (!level)
        {
            if (record.GetTypeId() != TopEvent().GetEventBuildingId())
                LoggerDoLog(ILogger::Error, c_category, "Building level typeId %d level %d not found",
                            record.GetTypeId(), record.GetLevel());
            continue;
        }

        const Lib::Buildings::ResourceProduction* production = level->production();
        if (!production || production->fillTime() == 0)
            continue;
        const auto capacity = float(production->capacity());
        amount =
            std::min(amount + capacity * dt * record.GetSpeedMultiplier() / float(production->fillTime()), capacity);
        record.SetVolume(int(amount));
    }
}

bool HomeMapController::CollectResourceFromBuilding(int serverId)
{
    GameBuilding* building = m_map->GetBuildingByServerId(serverId);
    if (!QX_ASSERT(building, "Building id(%d), to collect resources from, not found", serverId))
        return false;
    const auto* production = BuildingManager::GetResourceProduction(building->GetTypeId(), building->GetLevel());
    if (!production)
        return false;

    const int resourceId = production->resource();
    ResourceManager& stock = Resources();
    const int64_t room = Buildings().GetMaxResource(resourceId) - stock.GetResource(resourceId);
    float& amount = m_production[serverId];
    const auto held = int64_t(amount);
    const int64_t taken = std::max<int64_t>(std::min(held, room), 0);
    amount -= float(taken);
    building->GetBuildingInfo().SetVolume(int(amount));

    if (held > room && HomeGuiInterface::GetInterface())
        ShowStorageFull(resourceId);
    if (taken > 0)
    {
        KeepUntilAnswered(serverId);
        stock.AddResource(resourceId, taken);
        m_protocol->AddRequestToBatch(Args{{"buildingId", serverId}}, "collect", "collectResource", false);
        m_protocol->AddStateRequest();
        gc()->GetResourceCollectedSignal().Call({resourceId, taken, serverId});
    }
    return held < room;
}

void HomeMapController::MassCollectResourcesFromBuilding(int serverId)
{
    m_lastFarmedBuildingId = serverId;
    if (!CollectResourceFromBuilding(serverId))
        return;
    const int typeId = m_map->GetBuildingByServerId(serverId)->GetTypeId();
    for (const BuildingInfo& other : Buildings().GetBuildingsOfType(typeId))
        if (other.IsCompleted() && other.GetId() != serverId && !CollectResourceFromBuilding(other.GetId()))
            return;
}
