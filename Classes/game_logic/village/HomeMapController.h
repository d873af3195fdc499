#pragma once

#include "common/utils/Json.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/village/map/Map.h"
#include "network/Orders.h"
#include "network/Subscriptions.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

class GameProtocol;

namespace czc
{
class CitizenController;
class HQMilitaryGroup;
class MilitaryController;
} // namespace czc

namespace MapController
{
/// Makes any map hold exactly the buildings of a list, which is sorted on the way.
void UpdateMapBuildings(const std::shared_ptr<GameCore::Map>& map, std::vector<BuildingInfo>& buildings,
                        GameCore::Map::State state);
} // namespace MapController

/// Owns the player's own village and keeps it in step with the server. Between answers it foresees the village: jobs
/// end on time and mines fill. It also sends what the player does with buildings.
class HomeMapController
{
public:
    enum class HomeSceneState
    {
        Invalid,
        Transition,
        Shown
    };

    // The server ids of what stands beside every village without the server knowing.
    static constexpr int c_landmarkId = 1001;
    static constexpr int c_rewardCartId = 1002;
    static constexpr int c_crusadePortId = 1003;

    // The unit types of the citizens who bring something.
    static constexpr int c_offerCitizen = 506;
    static constexpr int c_rubyCitizen = 508;

    using TempObject = std::optional<std::pair<int, engine::Vec2>>;

    explicit HomeMapController(GameProtocol* protocol);
    ~HomeMapController();

    // The map

    /// Never null.
    const std::shared_ptr<GameCore::Map>& GetHomeMap() const { return m_map; }
    /// Replaces the home map by a new, empty one. A scene keeps the map that it shows.
    std::shared_ptr<GameCore::Map> ConstructHomeMap();
    /// Empties it in place, and forgets its jobs.
    void ClearMap();
    HomeSceneState GetHomeSceneState() const { return m_homeSceneState; }
    void SetHomeSceneState(HomeSceneState state);

    // The server's records

    /// Asks for the buildings, the remains and the state.
    void RpcRequestBuildings();
    /// Asks the server for the village anew, if connected. No job ends until the answer has come.
    void UpdateBuildings(bool skipRemains);
    /// Applies the buildings of an answer: those that changed or else all, then those that are gone.
    void GotBuildingsInfo(const JsonValue& answer);
    void UpdateBuildingWithDiff(const BuildingInfo& record);
    void UpdateMapWithDiff(const std::vector<BuildingInfo>& records, const std::vector<int>* destroyed = nullptr);
    /// Fills the map, and nothing else, from a full list.
    void UpdateMapBuildings(std::vector<BuildingInfo>& buildings, GameCore::Map::State state);
    /// Gives a started building the server's id in place of its temporary one. A server id of 0 is a refusal.
    void ReplaceBuildingId(int serverId, int temporaryId);
    /// Has the views of the regions, or that of one building of a type, look at their state again.
    void UpdateRegions() { m_map->UpdateRegions(); }
    void UpdateBuildingTypeState(int typeId);

    // What the player does. Costs leave the stock at once.

    /// A wall is on the map at once; anything else comes with the server's answer.
    void StartBuilding(int typeId, int temporaryId, int x, int y, bool instant);
    /// Starts an upgrade, paid with the chosen one of the level's costs. A consumable, when its id is above 0, replaces
    /// any cost.
    void UpgradeBuilding(const GameBuilding* building, int costAlternative, bool instant, int consumableId);
    // These three tell the server what has happened on the map already.
    void MoveBuilding(int serverId, int x, int y);
    void SwapBuildings(int firstId, int secondId);
    void MoveBuildings(const GameCore::Map::BuildingList& buildings);
    /// Keeps a building as it is until an answer can know of the call just queued about it. Call it in the same frame.
    void KeepUntilAnswered(int serverId);
    /// Clears a region, if the castle is high enough.
    void DestroyBuilding(const GameBuilding* region, bool instant);
    void AccelerateBuildingDestroy(const GameBuilding* region);
    /// Has the home map layer build the thing that the player is placing, or drop it.
    void BuildTempObject(bool instant);
    void CleanTempObjects();
    /// The type and cell of the building that the player is placing; nothing when he places none.
    static TempObject GetTempObject();
    /// Wraps an action on the building that the player is placing, to run after a purchase. Puts the building back
    /// first. Does nothing when the player has dropped it, or must choose another cell.
    std::function<void()> ForTempObject(std::function<void()> action);

    // Production

    /// Once a second.
    void UpdateProduction(float dt);
    /// Takes what the storages have room for. True when they have room for more.
    bool CollectResourceFromBuilding(int serverId);
    /// Collects from a building, then from the others of its type while the storages have room.
    void MassCollectResourcesFromBuilding(int serverId);
    int GetLastFarmedBuildingId() const { return m_lastFarmedBuildingId; }

    // Jobs that were sped up, until their building is complete or the server has refused

    /// Notes that a building's job was sped up. Call it in the frame in which the call to the server is queued.
    void Accelerated(int serverId);
    bool IsBuildingAccelerated(int serverId) const { return m_acceleratedBuildings.contains(serverId); }
    /// Whether a call that speeds up a job hasn't been answered yet.
    bool IsAccelerationUnanswered() const;

    /// A building that was completed while the village wasn't on the screen; each is told once. Null for no more.
    const GameBuilding* TakeUnseenCompletion();
    size_t CountUnseenCompletions() const { return m_unseenCompletions.size(); }

    // Ruins, which mend by themselves after a while

    bool IsDestroyed(int serverId) const { return m_destroyedBuildings.contains(serverId); }
    /// Mends all ruins at once, before the player leaves the village.
    void ClearDestroyedBuildings() { RepairDestroyedBuildings(); }

    // Remains

    void RpcGetRemains();
    void RpcRemainsFarm();
    /// Scatters so many of the event's gifts while it runs, or takes them all away.
    void GotEventGifts(int count, bool clear);

    // People

    /// Makes the citizens and soldiers anew, once the rules and the tutorial allow them.
    void ResetUnits();
    void ClearUnits();
    /// Adds a citizen of this unit type on a free cell.
    void CreateCitizen(int typeId);
    /// The citizen who brings the special offer comes or goes with it.
    void UpdateSpecialOfferUnit();
    // The home map layer calls these: every frame, for what leaves the map, and for a building that has changed.
    void UpdateCitizens(float dt);
    void UnitRemoving(const GameObject& object);
    void StaffChanged(const GameBuilding& building);
    /// The soldiers of a staff building; null while there are no people.
    const czc::HQMilitaryGroup* GetStaffController(int buildingId);

    // The home scene, while there is one

    /// Opens the portal at a cell, and gives the seconds until somebody can step out. 0 without a home scene.
    static float OpenPortal(const engine::Vec2& cell);
    /// When active, the camera also moves to show all traps.
    void SetTrapsOverlayActive(bool active);
    bool IsTrapsOverlayActive() const { return m_trapsOverlayActive; }

    // Signals

    /// Fired to build what the player is placing: instantly when true.
    Connectable<bool>& GetBuildTempSignal() { return m_buildTempSignal; }
    Connectable<>& GetCleanTempObjectsSignal() { return m_cleanTempObjectsSignal; }
    /// A building whose job was sped up is complete.
    Connectable<GameObject*>& GetOnAccelerateSignal() { return m_onAccelerateSignal; }
    /// The map was filled from a full list.
    Connectable<std::shared_ptr<GameCore::Map>>& GetUpdateDecorsSignal() { return m_updateDecorsSignal; }
    /// A started building has got its server id.
    Connectable<>& GetBuildingUpdateSignal() { return m_buildingUpdateSignal; }
    /// A building on the map has got this new record.
    Connectable<const BuildingInfo&>& GetBuildingPosChangedConnection() { return m_buildingPosChangedSignal; }
    /// An answer with buildings has been applied.
    Connectable<>& GetGotBuildingsSignal() { return m_gotBuildingsSignal; }

private:
    /// The end of a construction, a clearing or a lifetime.
    struct Job
    {
        int64_t time;
        int buildingId;
        int level; // the building's, when it was scheduled
    };

    void UpdateMapWithDiff(const JsonValue& answer);
    void UpdateMapFromBlank(const JsonValue& answer);
    void KeepUnanswered(std::vector<BuildingInfo>& records);
    void UpdateRemovedBuildings(const JsonValue& answer);
    void UpdateDestroyedBuildings(const std::vector<int>& serverIds);
    void RepairDestroyedBuildings();
    void GotRemains(const JsonValue& answer);

    void ScheduleBuildingsUpdate();
    void ScheduleBuilding(const BuildingInfo& record, int64_t deadline);
    void UnscheduleBuilding();
    void BuildingUpdate();
    void CompleteJob(const GameBuilding& building, int level);
    void CheckAccelerated(GameBuilding* building);
    void SettleAccelerations();

    void AddWall(int temporaryId, int x, int y);
    static bool RestoreTempObject(const TempObject& wanted);
    void CreateCitizens();

    GameProtocol* m_protocol;
    Orders m_gatherings{m_protocol}; // of remains
    std::shared_ptr<GameCore::Map> m_map;
    HomeSceneState m_homeSceneState = HomeSceneState::Invalid;
    std::set<int> m_destroyedBuildings;
    // What the player has done with buildings, and the numbers of the calls that tell it.
    std::map<int, uint64_t> m_acceleratedBuildings;
    std::map<int, uint64_t> m_started; // by their temporary ids
    std::map<int, uint64_t> m_changed; // moved, upgraded or emptied
    std::map<int, float> m_production; // what each mine holds, with its fractions
    int m_lastFarmedBuildingId = 0;
    TempObject m_wantedObject; // what the player has last said yes to, until it is built or dropped
    std::deque<int> m_unseenCompletions;
    ScopedConnection m_completed;
    std::optional<Job> m_nextJob; // the earliest; while there is one the timer runs
    // Both or neither.
    std::unique_ptr<czc::CitizenController> m_citizenController;
    std::unique_ptr<czc::MilitaryController> m_militaryController;
    int m_citizenServerId = 0; // the next
    std::array<ScopedConnection, 3> m_offerConnections;
    bool m_trapsOverlayActive = false;

    Signal<bool> m_buildTempSignal;
    Signal<> m_cleanTempObjectsSignal;
    Signal<GameObject*> m_onAccelerateSignal;
    Signal<std::shared_ptr<GameCore::Map>> m_updateDecorsSignal;
    Signal<> m_buildingUpdateSignal;
    Signal<const BuildingInfo&> m_buildingPosChangedSignal;
    Signal<> m_gotBuildingsSignal;
    Subscriptions m_subscriptions;
};

inline HomeMapController& Home()
{
    return *Sl::Get<HomeMapController>();
}
