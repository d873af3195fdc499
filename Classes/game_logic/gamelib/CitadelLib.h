#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Lib
{
/// A village that the citadel sends the player against.
struct CitadelMission
{
    struct CitadelReward
    {
        int32_t id = -1; // of a resource
        int32_t amount = -1;
    };

    struct Army
    {
        int32_t id = -1; // of a unit type
        int32_t amount = -1;
        int32_t level = -1;
    };

    int32_t id = -1;
    int32_t townHallLevel = -1;
    int32_t battleTime = -1; // seconds
    std::string map;
    std::vector<CitadelReward> rewards;
    std::vector<Army> army;

    void FromJson(const JsonValue& value);
};

/// The citadel's missions, and how often they are free.
class CitadelLib
{
public:
    void LoadFromJson(const JsonValue& root);

    const std::map<int32_t, CitadelMission>& GetCitadelMissions() const { return m_missions; }
    /// Premium currency for not waiting so many seconds.
    int32_t GetCitadelBattleCost(int seconds) const;
    /// Seconds until one more battle is free.
    int32_t GetBattleInterval() const { return m_cooldown; }
    int32_t GetMaxBattlesCount() const { return m_maxFreeBattles; }

private:
    float m_intervalDuration = 0; // minutes that the cost below saves
    int32_t m_intervalCost = 0;
    int32_t m_cooldown = 10800;
    int32_t m_maxFreeBattles = 3;
    std::map<int32_t, CitadelMission> m_missions;
};
} // namespace Lib

inline const Lib::CitadelLib& CitadelTable()
{
    return *Lib::Loc::Get<Lib::CitadelLib>();
}
