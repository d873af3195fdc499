#include "game_logic/village/editor/TownEditManager.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/GameBuildingsFactory.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using namespace JsonHelper;
using GameCore::Map;

namespace
{
// Each is the ident of its answer too.
constexpr const char* c_getPresets = "village_getAllPresets";
constexpr const char* c_applyPreset = "village_applyPreset";
constexpr const char* c_updatePreset = "village_updatePreset";
constexpr const char* c_saveLayout = "villageLayoutSave";

TownEditManager::Positions ReadPositions(const JsonValue& preset)
{
    TownEditManager::Positions positions;
    EnumerateArr(preset, "positions", [&](uint64_t, const JsonValue& place) {
        if (int id = 0, x = 0, y = 0; ReadInt(place, "id", id) && ReadInt(place, "x", x) && ReadInt(place, "y", y))
            positions[id] = {float(x), float(y)};
    });
    return positions;
}

JVal WritePositions(const TownEditManager::Positions& positions)
{
    JVal list(rapidjson::kArrayType);
    for (const auto& [id, cell] : positions)
        JsonHelperWrite::PushBack(list, Args{{"id", id}, {"x", int(cell.x)}, {"y", int(cell.y)}, {"flip", false}});
    return list;
}

/// Moves the village's buildings to a layout's places, before the server's state says so.
void ArrangeHome(const TownEditManager::Positions& positions)
{
    Map& home = *gc()->GetHomeMap();
    for (const auto& [id, cell] : positions)
        if (const GameBuilding* building = home.GetBuildingByServerId(id))
            home.ModifyBuilding(building).SetIsoPos(cell);
}
} // namespace

TownEditManager::TownEditManager(GameProtocol* protocol)
    : m_protocol(protocol),
      m_buildingStarted(EventBus::Instance()->m_buildingStarted.Connect(
          [this](GameBuilding* started) { OnBuildingStarted(started); })),
      m_subscriptions(protocol)
{
    m_subscriptions.Add(c_getPresets, this, &TownEditManager::OnGotVillages);
    m_subscriptions.Add(c_applyPreset, this, &TownEditManager::OnActivateVillage);
    m_subscriptions.Add(c_updatePreset, [this](const JsonValue& result) {
        m_villagesRequested = false; // that answer may have been lost with the line
        RequestVillages();
        m_villageSaved.Call(!result.IsFalse());
    });
    m_subscriptions.Add(c_saveLayout, [this](const JsonValue&) {
        if (const auto callback = std::exchange(m_completedCallback, nullptr))
            callback();
    });
}

void TownEditManager::Reset()
{
    m_movedPositions.clear();
    m_completedCallback = nullptr;
    m_stash.clear();
    m_selectedStashItem = -1;
    m_activatingPresetId = -1;
    m_villagesRequested = false;
    RequestVillages();
}

// The layouts

void TownEditManager::RequestVillages()
{
    if (m_activatingPresetId < 0 && !std::exchange(m_villagesRequested, true) &&
        !m_protocol->HaveIdentInBatch(c_getPresets))
        m_protocol->AddRequestToBatch(c_getPresets, c_getPresets, false);
}

void TownEditManager::OnGotVillages(const JsonValue& result)
{
    m_villages.clear();
    EnumerateArr(result, "results", [this](uint64_t, const JsonValue& preset) {
        VillageInfo village;
        if (!ReadInt(preset, "id", village.id))
            return;
        village.isActive = ReadInt<int>(GetValue(preset, "isActive")) == 1;
        village.isValid = ReadInt<int>(GetValue(preset, "isValid")) == 1;
        if (!village.isActive)
        {
            ReadInt(preset, "updateTimestamp", village.updateTimestamp);
            village.positions = ReadPositions(preset);
        }
        m_villages.push_back(std::move(village));
    });
    m_villagesRequested = false;
    m_gotVillages.Call();
}

TownEditManager::Positions TownEditManager::GetHomePositions()
{
    Positions positions;
    for (const auto& [id, building] : gc()->GetHomeMap()->GetBuildings())
        if (IsEditable(*building))
            positions[id] = building->GetIsoPos();
    return positions;
}

void TownEditManager::ActivateVillage(int presetId)
{
    if (m_activatingPresetId >= 0)
        return;
    m_activatingPresetId = presetId;
    m_protocol->AddRequestToBatch(Args{{"presetId", presetId}}, c_applyPreset, c_applyPreset, false);
    m_protocol->AddStateRequest();
}

void TownEditManager::OnActivateVillage(const JsonValue& result)
{
    if (const int activated = std::exchange(m_activatingPresetId, -1); activated >= 0 && !result.IsFalse())
    {
        const Positions before = GetHomePositions();
        for (VillageInfo& village : m_villages)
        {
            if (village.isActive) // the list that says so may be long in coming
                village.positions = before;
            village.isActive = village.id == activated;
            if (village.isActive)
                ArrangeHome(village.positions);
        }
    }
    m_gotVillages.Call();
    RequestVillages();
}

/// Only the active layout has a place for a new building.
void TownEditManager::OnBuildingStarted(const GameBuilding* building)
{
    if (building && building->GetLevel() <= 0)
        for (VillageInfo& village : m_villages)
            village.isValid = village.isActive;
}

// Editing

bool TownEditManager::IsEditable(const GameBuilding& building)
{
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building);
    return type && type->editable() && type->buildingClass() != Lib::Buildings::Class::Region;
}

void TownEditManager::StartEditVillage(int presetId)
{
    m_editVillageInfo = {};
    Reset();
    const auto preset = std::ranges::find(m_villages, presetId, &VillageInfo::id);
    if (preset == m_villages.end())
        return;
    m_editVillageInfo = {presetId, preset->isActive, {}, std::make_shared<Map>()};
    m_editVillageInfo.map->SetMapState(Map::State::Home);

    std::vector<std::shared_ptr<GameObject>> placed;
    const Map::Buildings& home = gc()->GetHomeMap()->GetBuildings();
    for (const auto& [id, building] : std::map(home.begin(), home.end()))
    {
        BuildingInfo record = building->GetBuildingInfo();
        record.SetPos(building->GetIsoPos());
        if (IsEditable(*building))
        {
            m_editVillageInfo.buildings[id] = record;
            if (const auto place = preset->positions.find(id); !preset->isActive && place != preset->positions.end())
                record.SetPos(place->second);
            else if (!preset->isActive)
            {
                StashObject(record);
                continue;
            }
        }
        if (std::shared_ptr<GameBuilding> copy = CreateBuilding(record))
            placed.push_back(std::move(copy));
    }
    m_editVillageInfo.map->AddObjects(std::move(placed));
}

std::shared_ptr<GameBuilding> TownEditManager::CreateBuilding(const BuildingInfo& record) const
{
    auto building = GameBuildingsFactoryTownEdit::CreateBuildingPtr(record.GetTypeId(), m_editVillageInfo.map);
    if (building)
        m_editVillageInfo.map->SetBuildingInfo(building.get(), record);
    return building;
}

bool TownEditManager::IsMapEmpty() const
{
    return m_editVillageInfo.map && std::ranges::none_of(m_editVillageInfo.map->GetBuildings(),
                                                         [](const auto& entry) { return IsEditable(*entry.second); });
}

void TownEditManager::InsertBuilding(int serverId, const engine::Vec2& cell)
{
    m_movedPositions[serverId] = cell;
    m_moveObject.Call();
}

bool TownEditManager::SaveVillage()
{
    const EditVillageInfo& edit = m_editVillageInfo;
    if (!edit.map || (edit.isActive && !CanCommit()))
        return false;
    m_saveVillage.Call();

    Positions positions;
    for (const auto& [id, building] : edit.map->GetBuildings())
        if (edit.buildings.contains(id))
            positions[id] = building->GetIsoPos();
    m_protocol->AddRequestToBatch(Args{{"positions", WritePositions(positions)}, {"presetId", edit.presetId}},
                                  c_updatePreset, c_updatePreset, false);
    if (edit.isActive)
        m_protocol->AddStateRequest(); // tells where the buildings stand now
    return true;
}

void TownEditManager::Commit(std::function<void()> onAnswer)
{
    m_protocol->AddRequestToBatch(Args{{"positions", WritePositions(m_movedPositions)}}, c_saveLayout, c_saveLayout,
                                  false);
    m_protocol->AddStateRequest();
    Reset();
    m_completedCallback = std::move(onAnswer);
}

// The stash

std::vector<TownEditManager::StashInfo>::iterator TownEditManager::FindEntry(const BuildingInfo& record)
{
    return std::ranges::find_if(m_stash, [&](const StashInfo& entry) {
        return entry.typeId == record.GetTypeId() && entry.level == record.GetLevel();
    });
}

void TownEditManager::StashObject(const BuildingInfo& record)
{
    const auto entry = FindEntry(record);
    const bool isNew = entry == m_stash.end();
    if (isNew)
        m_stash.push_back({{record.GetId()}, record.GetTypeId(), record.GetLevel()});
    else
        entry->ids.push_back(record.GetId());
    m_stashed.Call(isNew ? TownEditStashState::EntryAdded : TownEditStashState::CountChanged);
}

bool TownEditManager::PopObject(const BuildingInfo& record)
{
    const auto entry = FindEntry(record);
    if (!QX_ASSERT(entry != m_stash.end(), "Index out of range, typeId: %d, level: %d", record.GetTypeId(),
                   record.GetLevel()) ||
        !QX_ASSERT(entry->ids.back() == record.GetId(), "Try pop wrong object: id:%d, type %d, level: %d",
                   record.GetId(), record.GetTypeId(), record.GetLevel()))
        return false;

    entry->ids.pop_back();
    const bool isGone = entry->ids.empty();
    if (isGone)
    {
        // The selection stays with its entry, or goes to the one before.
        if (m_selectedStashItem >= entry - m_stash.begin() && (m_selectedStashItem > 0 || m_stash.size() == 1))
            --m_selectedStashItem;
        m_stash.erase(entry);
    }
    m_popped.Call(isGone ? TownEditStashState::EntryRemoved : TownEditStashState::CountChanged);
    return true;
}

void TownEditManager::StashItemSelected(int64_t index)
{
    m_selectedStashItem = index;
    QX_ASSERT(GetSelectedStashInfo(), "Index out of range (select), idx: %u, size: %u", unsigned(index),
              unsigned(m_stash.size()));
}

const TownEditManager::StashInfo* TownEditManager::GetSelectedStashInfo() const
{
    return size_t(m_selectedStashItem) < m_stash.size() ? &m_stash[size_t(m_selectedStashItem)] : nullptr;
}

std::shared_ptr<GameBuilding> TownEditManager::GetSelectedStashBuilding() const
{
    const StashInfo* entry = GetSelectedStashInfo();
    if (!QX_ASSERT(entry, "Index out of range, idx: %u, size: %u", unsigned(m_selectedStashItem),
                   unsigned(m_stash.size())))
        return nullptr;
    const auto record = m_editVillageInfo.buildings.find(entry->ids.back());
    if (!QX_ASSERT(record != m_editVillageInfo.buildings.end(), "No editable building for serverId: %i",
                   entry->ids.back()))
        return nullptr;
    return CreateBuilding(record->second);
}

GAME_MANAGER(TownEditManager);
