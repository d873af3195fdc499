#pragma once

#include "common/utils/FunctionRef.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/GameObjectEditor.h"
#include "game_logic/village/GameUnit.h"
#include "game_logic/village/map/IGridOccupiedCells.h"
#include "game_logic/village/map/Isometry.h"
#include "game_logic/village/map/OccupiedCellsData.h"

#include <array>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

class IGameObjectIterator;

namespace Battle
{
class Attack;
}

namespace Lib::Buildings
{
struct Type;
}

namespace GameCore
{
class IMapState;

/// One village: its buildings and units by server id, the remains on the ground, and which cells they occupy.
/// Listeners hear of every change. Set the state before buildings come. Engine thread only.
class Map final : public IGridOccupiedCells
{
public:
    static constexpr int c_mapWidth = Isometry::c_cells;
    static constexpr int c_mapHeight = Isometry::c_cells;
    /// What `GetBuildPlace` gives when there is no room.
    static constexpr engine::Vec2 c_nowhere{-1, -1};

    class Listener; // MapListener.h

    /// Decides how buildings occupy cells.
    enum class State
    {
        Home,
        None
    };

    /// Something small on the ground.
    struct Remains
    {
        enum class Type
        {
            Cemetery, // of the fallen
            DailyGift // of the running event
        };

        float x = 0;
        float y = 0;
        Type type = Type::Cemetery;
        int amount = 0; // of the event's resource
    };

    /// Cells to which placing is narrowed.
    struct LimitRect
    {
        engine::Rect rect;
        engine::Vec2 point; // where a new building goes first; (0, 0): nowhere in particular
    };

    using Limits = std::vector<LimitRect>; // empty: the whole map
    using Buildings = std::unordered_map<int, std::shared_ptr<GameBuilding>>;
    using Units = std::unordered_map<int, std::shared_ptr<GameUnit>>;
    using BuildingList = std::vector<const GameBuilding*>;

    Map();
    /// Copies the objects and grids, but not the state, the remains and the listeners.
    Map(const Map& other);
    Map& operator=(const Map&) = delete;
    ~Map() override;

    void SetMapState(State state);
    State GetMapState() const { return m_mapState; }

    /// Adds a listener, which must be removed before it is destroyed.
    void AddListener(Listener* listener) { m_listeners.insert(listener); }
    void RemoveListener(Listener* listener) { m_listeners.erase(listener); }

    // Objects. What a look-up gives is valid while it is on the map; null when there is none.

    const Buildings& GetBuildings() const { return m_buildings; }
    const Units& GetGameUnits() const { return m_units; }
    GameBuilding* GetBuildingByServerId(int serverId) const;
    /// Any building of this type, and of this level when that is above 0.
    GameBuilding* GetBuilding(int typeId, int level = 0) const;
    GameUnit* GetUnitByServerId(int serverId) const;
    GameUnit* GetUnitByType(int typeId) const;
    /// Buildings, then units. The map must stay as it is meanwhile.
    std::shared_ptr<IGameObjectIterator> GetObjectIterator(bool buildingsOnly) const;
    void ForEachOccupiedBuilding(const std::function<void(const GameBuilding*)>& function) const override;

    /// An editor for the map's building, or unit, with the given one's id. When the map has none, it changes the given
    /// object itself and tells nobody.
    GameBuildingEditor ModifyBuilding(const GameBuilding* building);
    GameObjectEditor ModifyUnit(const GameUnit* unit);
    /// An empty editor, after a report, for an unknown id.
    GameBuildingEditor ModifyBuilding(int serverId);

    void AddObject(std::shared_ptr<GameObject> object);
    void AddObjects(std::vector<std::shared_ptr<GameObject>> objects);
    /// Removes the building that has the object's server id. Walls around it are no longer joined to it.
    void RemoveObject(const GameObject* object);
    void RemoveBuildings(const BuildingList& buildings);
    void RemoveUnitByServerId(int serverId);
    void RemoveUnitsByType(int typeId);
    void ClearUnits();
    /// Buildings and units; the remains stay.
    void Clear();

    // The server's records

    /// Brings known buildings up to date and makes the new ones. Unless the list is partial, all others go.
    void UpdateBuildings(const std::vector<BuildingInfo>& records, bool partial);
    /// Brings a known building in line with its record, and announces the end of a construction.
    void UpdateOldBuilding(GameBuilding* building, const BuildingInfo& record);
    /// The building takes the record, its cell and its id, and counts as built.
    void SetBuildingInfo(GameBuilding* building, const BuildingInfo& record);
    /// A temporary id for a building that the player places, until the server has given the real one.
    int GetNextIdForRealBuilding() const;
    void ReplaceBuildingServerId(int oldId, int newId);

    // States

    /// Asks the building's state aspect anew, and announces another state.
    void UpdateBuildingState(int serverId);
    void UpdateBuildingState(GameBuilding* building);
    /// Has the views of the regions look at their state again.
    void UpdateRegions();

    // Cells

    static constexpr int Index(const engine::Vec2& cell) { return int(cell.x) + int(cell.y) * c_mapWidth; }
    static constexpr engine::Vec2 GetPoint(int index) { return {float(index % c_mapWidth), float(index / c_mapWidth)}; }

    /// Works out the cells anew, after objects or remains were changed behind the map's back.
    void RecalculateCells();
    void AddOccupiedCells(const GameObject* object);
    GameBuilding* GetBuildingAtPos(int x, int y) const { return GetBuildingByCellId(m_occupiedCells.GetId(x, y)); }
    /// No building stands there; remains may.
    bool IsCellEmpty(int x, int y) const { return !GetBuildingAtPos(x, y); }
    // Indices of the cells under footprints, those that units keep off, and those that new buildings keep off.
    const std::set<int>& GetOccupiedCells() const { return m_occupiedCells.GetCellsSet(); }
    const std::set<int>& GetOccupiedForUnitsCells() const override { return m_occupiedForUnitsCells.GetCellsSet(); }
    const std::set<int>& GetOccupiedForBuildingsCells() const { return m_occupiedForBuildingsCells.GetCellsSet(); }

    // Placing

    /// Whether a building may stand where it is. Walls and traps may touch anything, regions too; all others keep a
    /// free cell between them.
    bool IsCorrectPositionCheck(const GameBuilding* building, const std::set<int>& ignoredIds,
                                const Limits& limits) const;
    bool IsCorrectPosition(const GameBuilding* building, const BuildingList& ignored, const Limits& limits) const;
    bool IsCorrectPosition(const GameBuilding* building, const GameBuilding* ignored, const Limits& limits) const;
    /// Another building, but not the ignored one, with exactly the same place and size; or null.
    GameBuilding* GetBuildingBelow(const GameBuilding* building, const GameBuilding* ignored) const;
    bool CanSwapBuilding(const GameBuilding* building, const GameBuilding* ignored, const Limits& limits) const;
    /// Whether a new building fits with its corner at a cell. Here remains are in the way.
    bool IsWellPlaced(const Lib::Buildings::Type* type, int x, int y, const Limits& limits) const;
    /// The first of the limits' points that fits, else the place nearest to the castle, else c_nowhere.
    engine::Vec2 GetBuildPlace(int typeId, const Limits& limits = {}) const;
    /// The point's cell; for a point on a border between cells, one without a building if there is one.
    engine::Vec2 GetEmptyCell(const engine::Vec2& point) const;

    static std::vector<engine::Vec2> GetTilesInRadius(const engine::Vec2& center, float radius);
    /// The buildings with a cell in range. With `byCenter` the undestroyed ones whose middle is in range, give or take
    /// half their width.
    std::vector<std::shared_ptr<GameBuilding>> GetBuildingsInRange(engine::Vec2 center, float radius,
                                                                   bool byCenter) const;
    /// Calls the function once for each building that touches a rectangle, corners included.
    void EachNeighbor(const engine::Vec2& position, const engine::Size& size,
                      FunctionRef<void(const GameBuilding*)> function) const;

    // Remains

    const std::vector<Remains>& GetRemains() const { return m_remains; }
    /// The first remains near a cell, or null. The further the map is zoomed out, the further away they may lie.
    const Remains* GetRemainsAtPos(int x, int y, float scale) const;
    /// Replaces all, gifts too, by remains of the fallen. Tells nobody.
    void AddRemains(const std::vector<engine::Vec2>& cells);
    /// Keeps so many of a kind at random cells without a building, as far as there are such cells.
    void AddObjectsRandom(size_t count, Remains::Type type);
    /// Tells nobody, and leaves the cells to RecalculateCells.
    void ClearRemains(Remains::Type type);

    // Announcements

    /// Brings the cells up to date after an editor has moved an object, and announces the move.
    void ObjectMoved(GameObject* object, const engine::Vec2& previous);
    void ObjectStateChanged(const GameObject* object) { FireObjectStateChanged(*object); }

    void FireObjectAdded(const GameObject& object);
    void FireObjectMoved(const GameObject& object);
    void FireObjectStateChanged(const GameObject& object);
    void FireObjectRemoving(const GameObject& object);
    void FireBuildingsRemoving(const BuildingList& buildings);
    void FireBuildingsRemoved();
    void FireUpdateGird();
    void FireAttackLaunch(const Battle::Attack& attack);
    void FireAttackArrive(const Battle::Attack& attack);
    void FireObjectDied(const GameObject& object);
    void FireObjectHealthChanged(const GameObject& object, bool healed);

private:
    void Notify(FunctionRef<void(Listener&)> call);
    std::array<OccupiedCellsData*, 3> Grids()
    {
        return {&m_occupiedCells, &m_occupiedForUnitsCells, &m_occupiedForBuildingsCells};
    }
    bool File(const std::shared_ptr<GameObject>& object);
    GameBuilding* GetBuildingByCellId(int id) const { return id < 0 ? nullptr : GetBuildingByServerId(id); }
    void RecalculateCellsAround(const engine::Rect& footprint);
    /// Joins a standing wall to its neighbours; true when its joints have changed. Tells nobody.
    bool UpdateWallState(GameBuilding* building);
    void RejoinWalls();
    void CompleteConstruction(GameBuilding* building);

    Buildings m_buildings;
    Units m_units;
    std::vector<Remains> m_remains;
    OccupiedCellsData m_occupiedCells{c_mapWidth, c_mapHeight};
    OccupiedCellsData m_occupiedForUnitsCells{c_mapWidth, c_mapHeight};
    OccupiedCellsData m_occupiedForBuildingsCells{c_mapWidth, c_mapHeight};
    std::set<Listener*> m_listeners;
    State m_mapState = State::None;
    std::unique_ptr<IMapState> m_state;
};
} // namespace GameCore
