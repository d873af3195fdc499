/*
 * Reads the citadel's missions, free battle limits and skip price from JSON, and works out what
 * skipping a wait costs.
 */
#include "game_logic/gamelib/CitadelLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"

#include <cmath>

using JsonHelper::EnumerateArr;
using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void CitadelMission::FromJson(const JsonValue& value)
{
    ReadInt(value, "battleTime", battleTime);
    ReadInt(value, "id", id);
    ReadInt(value, "townHallLevel", townHallLevel);
    JsonHelper::ReadString(value, "map", map);
    // Rewards and units are appended, so a mission should be read into a fresh object, as
    // LoadFromJson does.
    EnumerateArr(GetValue(value, "reward"), "resource", [this](uint64_t, const JsonValue& resource) {
        CitadelReward& reward = rewards.emplace_back();
        ReadInt(resource, "amount", reward.amount);
        ReadInt(resource, "id", reward.id);
    });
    EnumerateArr(value, "units", [this](uint64_t, const JsonValue& unit) {
        Army& soldiers = army.emplace_back();
        ReadInt(unit, "amount", soldiers.amount);
        ReadInt(unit, "id", soldiers.id);
        ReadInt(unit, "level", soldiers.level);
    });
}

void CitadelLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    const JsonValue& price = GetValue(rule, "citadelBattleInstantCost");
    // The cost only has a meaning per interval, so it is read only once the interval's duration
    // was.
    if (ReadInt(price, "intervalDuration", m_intervalDuration))
        ReadInt(GetValue(price, "intervalCost"), "starmoney", m_intervalCost);
    const JsonValue& battles = GetValue(rule, "freeCitadelBattle");
    ReadInt(battles, "cooldown", m_cooldown);
    ReadInt(battles, "maxFreeBattles", m_maxFreeBattles);

    EnumerateArr(root, "fairPool", [this](uint64_t, const JsonValue& value) {
        CitadelMission mission;
        mission.FromJson(value);
        // Missions are kept by id; a later one with the same id replaces the earlier.
        m_missions.insert_or_assign(mission.id, std::move(mission));
    });
}

int32_t CitadelLib::GetCitadelBattleCost(int seconds) const
{
    // The duration is a divisor below, so a zero must not get past this check. A missing price is
    // reported and costs 0.
    const bool hasPrice = m_intervalDuration != 0 && m_intervalCost != 0;
    if (!QX_ASSERT(hasPrice, "Citadel skip timer cost = 0. Check citadelBattleInstantCost rule"))
        return 0;
    // Rounds up twice, to whole minutes and then to whole intervals. With 10 minutes for 5, 601
    // seconds are 11 minutes, so 2 intervals, and cost 10.
    const float minutes = std::ceil(float(seconds) / 60);
    return int32_t(std::ceil(minutes / m_intervalDuration) * float(m_intervalCost));
}
} // namespace Lib
