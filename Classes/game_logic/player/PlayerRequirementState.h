#pragma once

#include "game_logic/controller/NetworkGameListener.h"
#include "utils/RequirementUtils.h"

class GameInfo;

/// Answers requirements from the player's records while it lives, and from what the design data's tables are told
/// about the player.
class PlayerRequirementState final : public utils::requirements::PlayerState
{
public:
    /// The records must outlive it.
    PlayerRequirementState(const GameInfo& info, const Missions& missions);
    ~PlayerRequirementState() override;

    int GetCastleLevel() const override;
    int64_t GetAccountAge() const override;
    int64_t GetResource(int id) const override;
    std::vector<Building> GetBuildingsOfType(int typeId) const override;
    bool HasHomeMap() const override;
    std::vector<Building> GetBuildingsOnMap() const override;
    std::optional<Building> GetBuildingAtPos(int x, int y) const override;
    std::vector<ArmyUnit> GetArmy(int army) const override;
    std::map<int, int> GetUnits() const override;
    int GetUnitLevel(int unitId) const override;
    std::optional<int> GetMissionStars(int64_t id) const override;
    std::set<int> GetArtefacts() const override;
    std::map<int, int> GetRelics() const override;
    bool MeetsInjection(int id) const override;

private:
    const GameInfo& m_info;
    const Missions& m_missions;
};
