/*
 * Answers requirement checks about the player from several sources: the two records handed to the
 * constructor, managers found through the locator, the player view and the home map. The object
 * registers itself as the player state on construction and takes itself out on destruction. Where
 * the home map, the army or the artefacts are not there yet, the answer is empty rather than an
 * error.
 */
#include "game_logic/player/PlayerRequirementState.h"

#include "common/utils/Find.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/RequirementsInjectionLib.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/player/MissionInfo.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"

namespace
{
PlayerRequirementState::Building Describe(const BuildingInfo& record)
{
    return {record.GetTypeId(), record.GetLevel(), record.GetVolume()};
}

// Null when there is no controller or it has no map. The pointer is borrowed, so use it at once
// and don't keep it.
const GameCore::Map* HomeMap()
{
    const auto* home = Sl::TryGet<HomeMapController>();
    return home ? home->GetHomeMap().get() : nullptr;
}
} // namespace

PlayerRequirementState::PlayerRequirementState(const GameInfo& info, const Missions& missions)
    : m_info(info),
      m_missions(missions)
{
    utils::requirements::SetPlayerState(this);
}

PlayerRequirementState::~PlayerRequirementState()
{
    // This clears the registration without looking at who holds it, so only one instance should
    // live at a time.
    utils::requirements::SetPlayerState(nullptr);
}

int PlayerRequirementState::GetCastleLevel() const
{
    return Lib::GetPlayerView().GetCastleLevel();
}

int64_t PlayerRequirementState::GetAccountAge() const
{
    const TimeManager* clock = Sl::Get<TimeManager>();
    // Registered at 1000 and asked at 4600, the account is 3600 old. Without a clock it counts as
    // just created.
    return clock ? clock->GetTime(0) - m_info.GetRegistrationTime() : 0;
}

int64_t PlayerRequirementState::GetResource(int id) const
{
    return m_info.GetResource(id);
}

std::vector<PlayerRequirementState::Building> PlayerRequirementState::GetBuildingsOfType(int typeId) const
{
    std::vector<Building> buildings;
    // Without a map the list is empty even if the manager has records. The check also guards the
    // HomeMap() call in the loop, which is used without a test for null.
    if (!HasHomeMap())
        return buildings;
    for (const BuildingInfo& record : Buildings().GetBuildingsOfType(typeId))
    {
        // Type and level come from the manager's record. Its volume stays too if the map doesn't
        // have the building.
        buildings.push_back(Describe(record));
        // Only on the map do mines fill between answers.
        if (const GameBuilding* shown = HomeMap()->GetBuildingByServerId(record.GetId()))
            buildings.back().volume = shown->GetBuildingInfo().GetVolume();
    }
    return buildings;
}

bool PlayerRequirementState::HasHomeMap() const
{
    return HomeMap();
}

std::vector<PlayerRequirementState::Building> PlayerRequirementState::GetBuildingsOnMap() const
{
    std::vector<Building> buildings;
    if (const GameCore::Map* map = HomeMap())
        for (const auto& [id, building] : map->GetBuildings())
            buildings.push_back(Describe(building->GetBuildingInfo()));
    return buildings;
}

std::optional<PlayerRequirementState::Building> PlayerRequirementState::GetBuildingAtPos(int x, int y) const
{
    const GameBuilding* building = HasHomeMap() ? HomeMap()->GetBuildingAtPos(x, y) : nullptr;
    return building ? std::optional(Describe(building->GetBuildingInfo())) : std::nullopt;
}

std::vector<PlayerRequirementState::ArmyUnit> PlayerRequirementState::GetArmy(int army) const
{
    const auto* armies = Sl::TryGet<ArmyManager>();
    if (!armies)
        return {};
    const ArmyTypeInfo& list = armies->GetArmy(army).units;
    std::vector<ArmyUnit> units;
    for (const int unitId : list.GetOrder())
    {
        // An item with 3 ready, a count of 5 and 2 missing is reported as 3 ready out of 7.
        const ArmyItemInfo& item = list.Get(unitId);
        units.push_back({unitId, item.ready, item.count + item.missing});
    }
    return units;
}

std::map<int, int> PlayerRequirementState::GetUnits() const
{
    return m_info.GetUnits();
}

int PlayerRequirementState::GetUnitLevel(int unitId) const
{
    return Lib::GetPlayerView().GetUnitLevel(unitId);
}

std::optional<int> PlayerRequirementState::GetMissionStars(int64_t id) const
{
    // Missions are keyed by their id as text, so 15 is looked up as "15". An unknown mission gives
    // no value, which is not the same as a known one with 0 stars.
    const MissionInfo* mission = utils::Find(m_missions, std::to_string(id));
    return mission ? std::optional(mission->GetStars()) : std::nullopt;
}

std::set<int> PlayerRequirementState::GetArtefacts() const
{
    const auto* artefacts = Sl::TryGet<ArtefactsManager>();
    return artefacts ? artefacts->GetArtefacts() : std::set<int>();
}

std::map<int, int> PlayerRequirementState::GetRelics() const
{
    std::map<int, int> levels;
    if (const auto* artefacts = Sl::TryGet<ArtefactsManager>())
    {
        for (const auto& [id, relic] : artefacts->GetRelics())
            levels[id] = relic.level;
    }
    return levels;
}

bool PlayerRequirementState::MeetsInjection(int id) const
{
    const auto* injections = Lib::Loc::Get<Lib::RequirementsInjectionLib>();
    // Without the library the requirement counts as not met.
    return injections && injections->MeetsRequirements(id);
}
