#include "game_logic/village/HomeMapController.h"

#include "Crusade/CrusadeConstants.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/people/MilitaryController.h"
#include "network/GameProtocol.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using GameCore::Map;
using Lib::ObjectState;
using Lib::Buildings::Class;

namespace
{
constexpr const char* c_category = "HomeMapController";
constexpr const char* c_remainsList = "cemeteryGet";
constexpr int c_castleId = 1; // its server id
constexpr int c_anyType = -1;
constexpr int c_landmarkType = 1002;
constexpr engine::Vec2 c_landmarkCell{15, -3};
constexpr float c_repairTime = 10; // seconds, times the design data's factor

/// What an answer lists under one name.
struct BuildingList
{
    std::vector<BuildingInfo> records;
    std::vector<int> destroyed;
    TrapManager::ChargedTraps charges;
};

/// Leaves out the records that can't be told apart by their ids.
BuildingList ReadBuildings(const JsonValue& answer, const char* name)
{
    BuildingList list;
    ReadJsonProperty(list.records, answer, name, &list.destroyed, &list.charges);
    int previousId = 0;
    std::erase_if(list.records, [&](const BuildingInfo& record) {
        if (record.GetId() <= previousId)
        {
            LoggerDoLog(ILogger::Error, c_category, "A building with the id %d is left out", record.GetId());
            return true;
        }
        if (!Isometry::inField(record.GetPos().x, record.GetPos().y))
            LoggerDoLog(ILogger::Warning, c_category, "Building %d stands off the map", record.GetId());
        previousId = record.GetId();
        return false;
    });
    return list;
}

BuildingInfo ClientBuilding(int serverId, int typeId, const engine::Vec2& cell)
{
    constexpr int hitpoints = 1000;
    return {serverId, typeId, 1, cell, true, 0, hitpoints};
}

void AppendFirstOfClass(std::vector<BuildingInfo>& records, Class buildingClass, int serverId, const engine::Vec2& cell)
{
    const auto typeIds = BuildingTable().BuildingTypeIdsFromClass(buildingClass);
    if (!typeIds.empty())
        records.push_back(ClientBuilding(serverId, typeIds.front(), cell));
}

void LogUpdate(const char* kind)
{
    LoggerDoLog(ILogger::Debug, "Logic::Update", "%s, time = %lld", kind, static_cast<long long>(gc()->GetTime(0)));
}
} // namespace

void MapController::UpdateMapBuildings(const std::shared_ptr<Map>& map, std::vector<BuildingInfo>& buildings,
                                       Map::State state)
{
    std::stable_sort(buildings.begin(), buildings.end());
    map->SetMapState(state);
    map->UpdateBuildings(buildings, false);
}

HomeMapController::HomeMapController(GameProtocol* protocol)
    : m_protocol(protocol),
      m_map(std::make_shared<Map>()),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_remainsList, this, &HomeMapController::GotRemains);
    m_completed = EventBus::Instance()->m_buildingCompleted.Connect([this](const GameBuilding* building) {
        // Shown it is also at sea, and on the way there and back. A window would take away what is being placed.
        if (m_homeSceneState != HomeSceneState::Shown || !gc()->GetHomeMapLayer() ||
            Scenes().IsTransitionInProgress() || GetTempObject())
            m_unseenCompletions.push_back(building->GetServerId());
    });
}

HomeMapController::~HomeMapController()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

std::shared_ptr<Map> HomeMapController::ConstructHomeMap()
{
    return m_map = std::make_shared<Map>();
}

void HomeMapController::ClearMap()
{
    ClearUnits();
    UnscheduleBuilding();
    m_production.clear();
    m_destroyedBuildings.clear();
    m_acceleratedBuildings.clear();
    m_started.clear();
    m_changed.clear();
    m_unseenCompletions.clear();
    m_map->Clear();
}

void HomeMapController::SetHomeSceneState(HomeSceneState state)
{
    constexpr const char* names[] = {"Invalid", "Transition", "Shown"};
    LoggerDoLog(ILogger::Debug, c_category, "SetHomeSceneState, current is %s, next is %s",
                names[int(m_homeSceneState)], names[int(state)]);
    m_homeSceneState = state;
}

void HomeMapController::RpcRequestBuildings()
{
    RpcGetRemains();
    gc()->RequestBuildings();
    m_protocol->AddStateRequest();
}

void HomeMapController::UpdateBuildings(bool skipRemains)
{
    UnscheduleBuilding();
    if (!gc()->IsConnected())
        return;
    if (!skipRemains)
        RpcGetRemains();
    gc()->RequestBuildings();
    m_protocol->AddStateRequest();
}

void HomeMapController::GotBuildingsInfo(const JsonValue& answer)
{
    LoggerDoLog(ILogger::Info, c_category, "HomeMapController::GotBuildingsInfo");
    if (JsonHelper::HasArray(answer, "buildingChanged"))
        UpdateMapWithDiff(answer);
    else if (JsonHelper::HasArray(answer, "building"))
        UpdateMapFromBlank(answer);
    UpdateRemovedBuildings(answer);
    if (TopEvent().IsEnabled())
        TopEvent().GetEventVillageObjects();
    m_gotBuildingsSignal.Call();
}

void HomeMapController::UpdateMapWithDiff(const JsonValue& answer)
{
    LogUpdate("UpdateMapWithDiff");
    BuildingList list = ReadBuildings(answer, "buildingChanged");
    Traps().UpdateTrapsCharges(list.charges);
    std::erase_if(list.records, [this](const BuildingInfo& record) {
        const uint64_t* change = utils::Find(m_changed, record.GetId());
        return change && !m_protocol->IsAnswered(*change); // the next state will hold it
    });
    UpdateMapWithDiff(list.records, &list.destroyed);
}

void HomeMapController::UpdateBuildingWithDiff(const BuildingInfo& record)
{
    UpdateMapWithDiff(std::vector{record});
}

void HomeMapController::UpdateMapWithDiff(const std::vector<BuildingInfo>& records, const std::vector<int>* destroyed)
{
    if (records.empty())
        return;
    BuildingManager& buildings = Buildings();
    buildings.ApplyBuildingsEffects(records, false);

    std::vector<std::shared_ptr<GameObject>> created;
    for (const BuildingInfo& record : records)
    {
        GameBuilding* building = m_map->GetBuildingByServerId(record.GetId());
        if (!building)
        {
            GameBuildingHelpers::CreateBuildingFromInfo(*m_map, record, created);
            continue;
        }
        m_map->UpdateOldBuilding(building, record);
        CheckAccelerated(building);
        m_buildingPosChangedSignal.Call(record);
    }

    if (std::ranges::find(records, c_castleId, &BuildingInfo::GetId) != records.end())
    {
        Perks().OnCastleUpdate();
        UpdateRegions();
        if (!m_citizenController)
            ResetUnits();
    }
    Perks().OnUpdateBuilding(c_anyType);
    m_map->AddObjects(std::move(created));
    buildings.ApplyBuildingsBoosts();
    if (destroyed)
        UpdateDestroyedBuildings(*destroyed);
    BuildingManager::NotifyBuildingsChanged();
    ScheduleBuildingsUpdate();
}

void HomeMapController::KeepUntilAnswered(int serverId)
{
    m_changed[serverId] = m_protocol->GetNextCall();
}

/// In a list of all buildings, what the player has done meanwhile stays as it is on the map.
void HomeMapController::KeepUnanswered(std::vector<BuildingInfo>& records)
{
    for (std::map<int, uint64_t>* changes : {&m_started, &m_changed})
        std::erase_if(*changes, [this](const auto& entry) { return m_protocol->IsAnswered(entry.second); });

    const auto onMap = [this](int id) {
        const GameBuilding* building = m_map->GetBuildingByServerId(id);
        std::optional<BuildingInfo> record;
        if (building)
            record.emplace(building->GetBuildingInfo()).SetPos(building->GetIsoPos());
        return record;
    };
    for (BuildingInfo& record : records)
        if (m_changed.contains(record.GetId()))
            record = onMap(record.GetId()).value_or(record);
    for (const auto& [id, change] : m_started)
        if (const auto started = onMap(id); started && std::ranges::count(records, id, &BuildingInfo::GetId) == 0)
            records.push_back(*started);
}

void HomeMapController::UpdateMapFromBlank(const JsonValue& answer)
{
    LogUpdate("UpdateMapFromBlank");
    BuildingList list = ReadBuildings(answer, "building");
    Traps().SetTrapsCharges(list.charges);
    KeepUnanswered(list.records);
    AppendFirstOfClass(list.records, Class::RewardCart, c_rewardCartId, SaleBundleTable().GetRewardCartPosition());
    AppendFirstOfClass(list.records, Class::CrusadePort, c_crusadePortId, Crusade::c_port);

    BuildingManager& buildings = Buildings();
    buildings.ApplyBuildingsEffects(list.records, true);
    list.records.push_back(ClientBuilding(c_landmarkId, c_landmarkType, c_landmarkCell));
    UpdateMapBuildings(list.records, Map::State::Home);
    buildings.ApplyBuildingsBoosts();
    if (!buildings.GetBuildingsOfType(TopEvent().GetEventBuildingId()).empty())
        LoggerDoLog(ILogger::Warning, c_category, "incoming TopEvent building");
    UpdateDestroyedBuildings(list.destroyed);
    Perks().OnCastleUpdate();
    Perks().OnUpdateBuilding(c_anyType);
    ScheduleBuildingsUpdate();
    SettleAccelerations();
}

void HomeMapController::UpdateMapBuildings(std::vector<BuildingInfo>& buildings, Map::State state)
{
    MapController::UpdateMapBuildings(m_map, buildings, state);
    m_updateDecorsSignal.Call(m_map);
}

void HomeMapController::UpdateRemovedBuildings(const JsonValue& answer)
{
    Map::BuildingList gone;
    for (const BuildingInfo& record : ReadBuildings(answer, "buildingRemoved").records)
    {
        const GameBuilding* building = m_map->GetBuildingByServerId(record.GetId());
        if (!building)
            continue;
        gone.push_back(building);
        // A region whose record stayed would keep the one cleaner busy.
        Buildings().RemoveBuilding(building->GetTypeId(), record.GetId());
    }
    m_map->RemoveBuildings(gone);
    if (!gone.empty())
        BuildingManager::NotifyBuildingsChanged();
}

void HomeMapController::ReplaceBuildingId(int serverId, int temporaryId)
{
    m_started.erase(temporaryId);
    if (serverId <= 0)
    {
        m_protocol->ReportRefusal();
        return RpcRequestBuildings(); // only the whole list takes back what the start has foreseen
    }
    if (serverId != temporaryId)
    {
        Buildings().ReplaceInfoId(temporaryId, serverId);
        m_map->ReplaceBuildingServerId(temporaryId, serverId);
    }
    m_buildingUpdateSignal.Call();
}

void HomeMapController::UpdateBuildingTypeState(int typeId)
{
    if (const GameBuilding* building = m_map->GetBuilding(typeId))
        m_map->ObjectStateChanged(building);
}

void HomeMapController::UpdateDestroyedBuildings(const std::vector<int>& serverIds)
{
    const size_t known = m_destroyedBuildings.size();
    for (const int serverId : serverIds)
        if (m_destroyedBuildings.insert(serverId).second && m_map->GetBuildingByServerId(serverId))
            m_map->ModifyBuilding(serverId).UpdateStateFromAspect(ObjectState::Destroyed, 0);

    if (m_destroyedBuildings.size() > known)
        ScheduleOnce([this](float) { RepairDestroyedBuildings(); }, this,
                     gc()->GetGameLib()->GetRuinesRecoveryFactor() * c_repairTime,
                     "MapController::RepairDestroyedBuildings");
}

void HomeMapController::RepairDestroyedBuildings()
{
    for (const int serverId : std::exchange(m_destroyedBuildings, {}))
    {
        const GameBuilding* building = m_map->GetBuildingByServerId(serverId);
        if (!building)
            continue;
        const bool completed = building->GetBuildingInfo().IsCompleted();
        m_map->ModifyBuilding(building).UpdateStateFromAspect(completed ? ObjectState::Normal : ObjectState::Appearing,
                                                              0);
    }
}

void HomeMapController::RpcGetRemains()
{
    if (!m_protocol->HaveIdentInBatch(c_remainsList))
        m_protocol->AddRequestToBatch(c_remainsList, c_remainsList, true);
    m_protocol->AddStateRequest();
}

void HomeMapController::RpcRemainsFarm()
{
    m_gatherings.Send("cemeteryFarm");
    m_protocol->AddStateRequest();
}

void HomeMapController::GotRemains(const JsonValue& answer)
{
    if (!m_gatherings.AreKnown())
        return;
    std::vector<engine::Vec2> cells;
    JsonHelper::EnumerateArr(answer, "result", [&cells](uint64_t, const JsonValue& cell) {
        const auto read = [&](const char* name) {
            return float(JsonHelper::ReadInt<int>(JsonHelper::GetValue(cell, name)));
        };
        cells.emplace_back(read("x"), read("y"));
    });
    m_map->AddRemains(cells);
    if (!TopEvent().IsEnabled()) // else the view waits for its gifts, which come after the buildings
        GotEventGifts(0, true);
}

void HomeMapController::GotEventGifts(int count, bool clear)
{
    if (!clear && !TopEvent().IsEnabled())
        return;
    m_map->AddObjectsRandom(clear ? 0 : size_t(std::max(count, 0)), Map::Remains::Type::DailyGift);
}

GAME_MANAGER(HomeMapController);
GAME_SYNC(Buildings, [] { Home().RpcRequestBuildings(); });
