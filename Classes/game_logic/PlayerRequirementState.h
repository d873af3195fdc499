#pragma once

#include "common/utils/StringUtils.h"
#include "utils/RequirementUtils.h"

#include <map>
#include <string>

class GameInfo;
class MissionInfo;

/// Answers requirements from the player's records while it lives. The managers of buildings, armies and treasures add
/// their answers here.
class PlayerRequirementState final : public utils::requirements::PlayerState
{
public:
    using Missions = std::map<std::string, MissionInfo, utils::string::StringWithNumbersComparator>;

    /// The records must outlive it.
    PlayerRequirementState(const GameInfo& info, const Missions& missions);
    ~PlayerRequirementState() override;

    int64_t GetAccountAge() const override;
    int64_t GetResource(int id) const override;
    std::optional<int> GetMissionStars(int64_t id) const override;
    bool MeetsInjection(int id) const override;

private:
    const GameInfo& m_info;
    const Missions& m_missions;
};
