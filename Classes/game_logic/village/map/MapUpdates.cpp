#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/SoundHelper.h"
#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Map.h"
#include "platform/FBEvents.h"
#include "utils/EventBus.h"

#include "schemas/buildings_generated.h"

#include <unordered_set>

using engine::Vec2;

namespace GameCore
{
namespace
{
constexpr float c_sameCell = 0.9f; // a record this near does not move its building

void CelebrateCompletion(const GameBuilding& building)
{
    EventBus::Instance()->m_buildingCompleted.Call(&building);
    if (building.GetTypeId() == BuildingTypes::c_castle)
        IFBEvents::Instance()->SendEvent("thLevel", {{"level", std::to_string(building.GetLevel())}});
    SoundHelper::GetDension()->PlaySound("sound/ConstructionComplete.mp3");
}

void LogRemoval(const GameBuilding& building)
{
    LoggerDoLog(ILogger::Info, "General", "remove building type %i id %i", building.GetTypeId(),
                building.GetServerId());
}
} // namespace

void Map::AddObject(std::shared_ptr<GameObject> object)
{
    AddObjects({std::move(object)});
}

void Map::AddObjects(std::vector<std::shared_ptr<GameObject>> objects)
{
    // What isn't filed isn't announced either: nothing would keep it alive.
    std::erase_if(objects, [this](const std::shared_ptr<GameObject>& object) { return !File(object); });

    std::vector<GameBuilding*> buildings;
    for (const std::shared_ptr<GameObject>& object : objects)
        if (object->GetType() == GameObject::Type::Building)
            buildings.push_back(static_cast<GameBuilding*>(object.get()));
    if (!buildings.empty())
        RecalculateCells();
    for (GameBuilding* building : buildings)
        UpdateWallState(building);

    for (const std::shared_ptr<GameObject>& object : objects)
    {
        FireObjectAdded(*object);
        FireObjectStateChanged(*object);
    }
    if (!buildings.empty())
        RejoinWalls();
}

bool Map::File(const std::shared_ptr<GameObject>& object)
{
    if (!object)
    {
        LoggerDoLog(ILogger::Error, "Map", "nullptr GameObject not added");
        return false;
    }

    const int id = object->GetServerId();
    if (object->GetType() == GameObject::Type::Unit)
    {
        const auto unit = std::dynamic_pointer_cast<GameUnit>(object);
        return QX_ASSERT(unit, "wrong GameUnit not added %d", id) &&
               QX_ASSERT(m_units.emplace(id, unit).second, "Not inserted %d %d!", id, unit->GetTypeId());
    }

    const auto building = std::dynamic_pointer_cast<GameBuilding>(object);
    const bool filed = building && m_buildings.emplace(id, building).second;
    if (!filed)
        LoggerDoLog(ILogger::Error, "Map", "wrong GameBuilding not added");
    return filed;
}

void Map::RemoveObject(const GameObject* object)
{
    if (!QX_ASSERT(object->GetType() == GameObject::Type::Building, "Not supported yet"))
        return;
    const std::shared_ptr<GameBuilding> building = utils::FindOrDefault(m_buildings, object->GetServerId());
    if (!building)
        return;

    LogRemoval(*building);
    m_buildings.erase(building->GetServerId());
    RecalculateCells();
    RejoinWalls();
    FireObjectRemoving(*building);
}

void Map::RemoveBuildings(const BuildingList& buildings)
{
    if (buildings.empty())
        return;
    FireBuildingsRemoving(buildings);
    std::vector<Buildings::node_type> removed; // the list may name one twice
    for (const GameBuilding* building : buildings)
    {
        LogRemoval(*building);
        removed.push_back(m_buildings.extract(building->GetServerId()));
    }
    RecalculateCells();
    FireBuildingsRemoved();
    RejoinWalls();
}

void Map::ObjectMoved(GameObject* object, const Vec2& previous)
{
    if (object->GetType() != GameObject::Type::Building)
        return FireObjectMoved(*object);

    auto* building = static_cast<GameBuilding*>(object);
    LoggerDoLog(ILogger::Info, "General", "Map::ObjectMoved Building moved");
    RecalculateCellsAround({previous, building->GetIsoSize()});
    RecalculateCellsAround(building->GetFootprint());
    FireObjectMoved(*building);
    if (building->IsWall()) // a row that the player turns has shown other joints until now
    {
        UpdateWallState(building);
        FireObjectStateChanged(*building);
    }
    RejoinWalls();
}

bool Map::UpdateWallState(GameBuilding* building)
{
    auto* aspect = building->IsWall() ? building->GetComponent<IGameBuildingStateAspect>() : nullptr;
    if (!aspect || building->GetState() != Lib::ObjectState::Normal)
        return false;
    const int joints = building->GetStateId();
    aspect->UpdateStateFromMap(*this);
    return building->GetStateId() != joints;
}

/// While several buildings move, two may stand on one cell, and only one of them is found there. So a wall may come to
/// light, or get its neighbours back, wherever one leaves.
void Map::RejoinWalls()
{
    for (const auto& [id, building] : m_buildings)
        if (UpdateWallState(building.get()))
            FireObjectStateChanged(*building);
}

void Map::SetBuildingInfo(GameBuilding* building, const BuildingInfo& record)
{
    const bool onMap = GetBuildingByServerId(building->GetServerId()) == building;
    GameBuildingEditor editor(onMap ? this : nullptr, building);
    const Vec2 distance = record.GetPos() - building->GetIsoPos();
    if (std::abs(distance.x) > c_sameCell || std::abs(distance.y) > c_sameCell)
        editor.SetIsoPos(record.GetPos());
    building->SetServerId(record.GetId());
    building->SetBuildingInfo(record);
    editor.SetIsBuilt(true);
}

void Map::UpdateOldBuilding(GameBuilding* building, const BuildingInfo& record)
{
    const bool looksTheSame = building->GetBuildingInfo().CompareForView(record);
    const bool ends = !building->GetBuildingInfo().IsCompleted() && record.IsCompleted();
    const bool rises = record.GetLevel() > building->GetLevel();
    SetBuildingInfo(building, record);
    if (ends)
        CompleteConstruction(building);
    if (ends && rises) // else the server has refused the job
        CelebrateCompletion(*building);
    EventBus::Instance()->m_buildingUpdated.Call(building);
    if (!looksTheSame)
        FireObjectStateChanged(*building);
}

void Map::CompleteConstruction(GameBuilding* building)
{
    GameBuildingEditor editor = ModifyBuilding(building);
    editor.SetInConstruction(false);
    editor.UpdateStateFromAspect(Lib::ObjectState::Normal, 0);
}

void Map::UpdateBuildings(const std::vector<BuildingInfo>& records, bool partial)
{
    LoggerDoLog(ILogger::Info, "General", "Map::UpdateBuildings");
    std::unordered_set<int> listed;
    std::vector<std::shared_ptr<GameObject>> created;
    BuildingList gone;
    for (const BuildingInfo& record : records)
    {
        if (!listed.insert(record.GetId()).second)
        {
            LoggerDoLog(ILogger::Error, "Map", "Building %d is listed twice", record.GetId());
            continue;
        }
        GameBuilding* known = GetBuildingByServerId(record.GetId());
        if (known && known->GetTypeId() == record.GetTypeId())
        {
            UpdateOldBuilding(known, record);
            continue;
        }
        if (known) // the server has given its temporary id to another
            gone.push_back(known);
        GameBuildingHelpers::CreateBuildingFromInfo(*this, record, created);
    }

    for (const auto& [id, building] : m_buildings)
        if (!partial && !listed.contains(id))
            gone.push_back(building.get());
    RemoveBuildings(gone);
    UpdateRegions();
    FireUpdateGird();
    AddObjects(std::move(created));
}

void Map::UpdateRegions()
{
    for (const auto& [id, building] : m_buildings)
        if (GameBuildingHelpers::BuildingHasClass(*building, Lib::Buildings::Class::Region))
            FireObjectStateChanged(*building);
}

void Map::UpdateBuildingState(int serverId)
{
    UpdateBuildingState(GetBuildingByServerId(serverId));
}

void Map::UpdateBuildingState(GameBuilding* building)
{
    auto* aspect = building ? building->GetComponent<IGameBuildingStateAspect>() : nullptr;
    if (!aspect)
        return;
    const Lib::ObjectState state = building->GetState();
    aspect->UpdateStateFromMap(*this);
    if (building->GetState() != state)
        FireObjectStateChanged(*building);
}
} // namespace GameCore
