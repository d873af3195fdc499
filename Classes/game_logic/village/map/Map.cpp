#include "game_logic/village/map/Map.h"

#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_logic/village/map/MapListener.h"
#include "game_logic/village/map/MapState.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

namespace GameCore
{
namespace
{
constexpr int c_maxMaps = 3;
constexpr int c_firstClientId = 1000; // of buildings that the server doesn't know
constexpr engine::Rect c_field{0, 0, Map::c_mapWidth, Map::c_mapHeight};

int s_mapCount = 0;

void CountMaps(int change)
{
    s_mapCount += change;
    LoggerDoLog(ILogger::Critical, "Map", "MapCount = %d", s_mapCount);
    if (change > 0 && s_mapCount > c_maxMaps)
        QX_ASSERT(false, "Too many maps! Must be <=3 (1 in GameController, 2 in scenes (old and new in transition))");
}

template <class Object>
Object* FindById(const std::unordered_map<int, std::shared_ptr<Object>>& table, int id)
{
    const auto* found = utils::Find(table, id);
    return found ? found->get() : nullptr;
}

template <class Object, class Test>
Object* FindAny(const std::unordered_map<int, std::shared_ptr<Object>>& table, Test test)
{
    const auto found = std::ranges::find_if(table, [&](const auto& entry) { return test(*entry.second); });
    return found != table.end() ? found->second.get() : nullptr;
}

class MapGameObjectIterator final : public IGameObjectIterator
{
public:
    MapGameObjectIterator(const Map& map, bool buildingsOnly) : m_map(map), m_buildingsOnly(buildingsOnly) { Reset(); }

    void Reset() override
    {
        m_building = m_map.GetBuildings().begin();
        m_unit = m_buildingsOnly ? m_map.GetGameUnits().end() : m_map.GetGameUnits().begin();
    }

    GameObject* GetElement() const override
    {
        if (m_building != m_map.GetBuildings().end())
            return m_building->second.get();
        return m_unit != m_map.GetGameUnits().end() ? m_unit->second.get() : nullptr;
    }

    bool Next() override
    {
        if (m_building != m_map.GetBuildings().end())
            ++m_building;
        else if (m_unit != m_map.GetGameUnits().end())
            ++m_unit;
        return GetElement();
    }

private:
    const Map& m_map;
    bool m_buildingsOnly;
    Map::Buildings::const_iterator m_building;
    Map::Units::const_iterator m_unit;
};
} // namespace

Map::Map()
{
    LoggerDoLog(ILogger::Warning, "Map", "Map::Map()");
    CountMaps(+1);
}

Map::Map(const Map& other)
    : m_occupiedCells(other.m_occupiedCells),
      m_occupiedForUnitsCells(other.m_occupiedForUnitsCells),
      m_occupiedForBuildingsCells(other.m_occupiedForBuildingsCells)
{
    for (const auto& [id, unit] : other.m_units)
        m_units.emplace(id, std::make_shared<GameUnit>(*unit));
    for (const auto& [id, building] : other.m_buildings)
        m_buildings.emplace(id, std::make_shared<GameBuilding>(*building));
    CountMaps(+1);
}

Map::~Map()
{
    LoggerDoLog(ILogger::Warning, "Map", "Map::~Map()");
    CountMaps(-1);
}

void Map::SetMapState(State state)
{
    m_mapState = state;
    m_state = QX_ASSERT(state == State::Home, "Can't be!") ? std::make_unique<HomeState>() : nullptr;
}

GameBuilding* Map::GetBuildingByServerId(int serverId) const
{
    return FindById(m_buildings, serverId);
}

GameBuilding* Map::GetBuilding(int typeId, int level) const
{
    return FindAny(m_buildings, [&](const GameBuilding& building) {
        return building.GetTypeId() == typeId && (level <= 0 || building.GetLevel() == level);
    });
}

GameUnit* Map::GetUnitByServerId(int serverId) const
{
    return FindById(m_units, serverId);
}

GameUnit* Map::GetUnitByType(int typeId) const
{
    return FindAny(m_units, [&](const GameUnit& unit) { return unit.GetTypeId() == typeId; });
}

std::shared_ptr<IGameObjectIterator> Map::GetObjectIterator(bool buildingsOnly) const
{
    return std::make_shared<MapGameObjectIterator>(*this, buildingsOnly);
}

void Map::ForEachOccupiedBuilding(const std::function<void(const GameBuilding*)>& function) const
{
    for (const auto& [id, building] : m_buildings)
        function(building.get());
}

GameBuildingEditor Map::ModifyBuilding(const GameBuilding* building)
{
    GameBuilding* filed = building ? GetBuildingByServerId(building->GetServerId()) : nullptr;
    if (!filed)
        return {nullptr, const_cast<GameBuilding*>(building)};
    QX_ASSERT(filed == building, "!!!");
    return {this, filed};
}

GameBuildingEditor Map::ModifyBuilding(int serverId)
{
    GameBuilding* building = GetBuildingByServerId(serverId);
    if (!QX_ASSERT(building, "Map::ModifyBuilding. Building not found. ServerId (%d)", serverId))
        return {nullptr, nullptr};
    return {this, building};
}

GameObjectEditor Map::ModifyUnit(const GameUnit* unit)
{
    if (GameUnit* filed = unit ? GetUnitByServerId(unit->GetServerId()) : nullptr)
        return {this, filed};
    return {nullptr, const_cast<GameUnit*>(unit)};
}

void Map::RemoveUnitByServerId(int serverId)
{
    const std::shared_ptr<GameUnit> unit = utils::FindOrDefault(m_units, serverId);
    if (!unit)
        return;
    FireObjectRemoving(*unit);
    m_units.erase(serverId);
}

void Map::RemoveUnitsByType(int typeId)
{
    for (const auto& [id, unit] : Units(m_units)) // a listener may take others off the map
        if (unit->GetTypeId() == typeId)
            RemoveUnitByServerId(id);
}

void Map::ClearUnits()
{
    for (const auto& [id, unit] : Units(m_units))
        if (m_units.contains(id))
            FireObjectRemoving(*unit);
    m_units.clear();
}

void Map::Clear()
{
    LoggerDoLog(ILogger::Info, "General", "Map::Clear");
    BuildingList all;
    ForEachOccupiedBuilding([&](const GameBuilding* building) { all.push_back(building); });
    FireBuildingsRemoving(all);
    m_buildings.clear();
    for (OccupiedCellsData* grid : Grids())
        grid->Clear();
    ClearUnits();
}

int Map::GetNextIdForRealBuilding() const
{
    int largest = 0;
    for (const auto& [id, building] : m_buildings)
    {
        QX_ASSERT(id == building->GetServerId(), "!!!");
        if (id < c_firstClientId)
            largest = std::max(largest, id);
    }
    return largest + 1;
}

void Map::ReplaceBuildingServerId(int oldId, int newId)
{
    const std::shared_ptr<GameBuilding> building = utils::FindOrDefault(m_buildings, oldId);
    if (!QX_ASSERT(building, "No old building id %d!", oldId) || oldId == newId)
        return;
    if (!QX_ASSERT(!m_buildings.contains(newId), "Not inserted building!"))
        return RemoveObject(building.get());

    m_buildings.erase(oldId);
    m_buildings.emplace(newId, building);
    BuildingInfo record = building->GetBuildingInfo();
    record.SetId(newId);
    building->SetServerId(newId);
    building->SetBuildingInfo(record);
    for (OccupiedCellsData* grid : Grids())
        grid->ReplaceId(oldId, newId);
}

void Map::RecalculateCells()
{
    RecalculateCellsAround(c_field);
}

/// Works out only the cells that a building with this footprint can have marked: a move costs little in a large
/// village.
void Map::RecalculateCellsAround(const engine::Rect& footprint)
{
    const auto grown = [](const engine::Rect& rect, float cells) {
        return engine::Rect(rect.x - cells, rect.y - cells, rect.width + 2 * cells, rect.height + 2 * cells);
    };
    const engine::Rect area = grown(footprint, IMapState::c_margin + 1).intersection(c_field);
    if (area.width <= 0 || area.height <= 0)
        return;
    for (OccupiedCellsData* grid : Grids())
        grid->MarkCells(int(area.x), int(area.y), int(area.width), int(area.height), OccupiedCellsData::c_free, 0);

    for (Remains& remains : m_remains)
    {
        remains.x = remains.x < c_mapWidth ? remains.x : c_mapWidth - 1;
        remains.y = remains.y < c_mapHeight ? remains.y : c_mapHeight - 1;
        if (!grown(area, 1).contains({remains.x, remains.y}))
            continue;
        for (OccupiedCellsData* grid : Grids())
            grid->MarkCell(int(remains.x), int(remains.y), OccupiedCellsData::c_remains);
    }

    const engine::Rect reach = grown(area, IMapState::c_margin + 2);
    for (const auto& [id, building] : m_buildings)
        if (reach.intersects(building->GetFootprint()))
            AddOccupiedCells(building.get());
}

void Map::AddOccupiedCells(const GameObject* object)
{
    if (!m_state || object->GetType() != GameObject::Type::Building)
        return;
    const auto& building = static_cast<const GameBuilding&>(*object);
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building);
    if (type && (type->editable() || Isometry::inField(building.GetIsoPos().x, building.GetIsoPos().y)))
        m_state->AddOccupiedCells(building, m_occupiedCells, m_occupiedForUnitsCells, m_occupiedForBuildingsCells);
}

/// Listeners may leave meanwhile.
void Map::Notify(FunctionRef<void(Listener&)> call)
{
    for (auto next = m_listeners.begin(); next != m_listeners.end();)
    {
        Listener* listener = *next;
        call(*listener);
        next = m_listeners.upper_bound(listener);
    }
}

void Map::FireObjectAdded(const GameObject& object)
{
    Notify([&](Listener& listener) { listener.ObjectAdded(object); });
}

void Map::FireObjectMoved(const GameObject& object)
{
    Notify([&](Listener& listener) { listener.ObjectMoved(object); });
}

void Map::FireObjectStateChanged(const GameObject& object)
{
    Notify([&](Listener& listener) { listener.ObjectStateChanged(object); });
}

void Map::FireObjectRemoving(const GameObject& object)
{
    Notify([&](Listener& listener) { listener.ObjectRemoving(object); });
}

void Map::FireBuildingsRemoving(const BuildingList& buildings)
{
    Notify([&](Listener& listener) { listener.BuildingsRemoving(buildings); });
}

void Map::FireBuildingsRemoved()
{
    Notify([](Listener& listener) { listener.BuildingsRemoved(); });
}

void Map::FireUpdateGird()
{
    Notify([](Listener& listener) { listener.UpdateGrid(); });
}

void Map::FireAttackLaunch(const Battle::Attack& attack)
{
    Notify([&](Listener& listener) { listener.MissileAttackLaunch(attack); });
}

void Map::FireAttackArrive(const Battle::Attack& attack)
{
    Notify([&](Listener& listener) { listener.MissileAttackArrive(attack); });
}

void Map::FireObjectDied(const GameObject& object)
{
    Notify([&](Listener& listener) { listener.ObjectDied(object); });
}

void Map::FireObjectHealthChanged(const GameObject& object, bool healed)
{
    Notify([&](Listener& listener) { listener.ObjectHealthChanged(object, healed); });
}
} // namespace GameCore
