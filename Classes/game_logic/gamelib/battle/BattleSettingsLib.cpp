/*
 * Turns the "rule" section of the parsed config into battle settings and answers the lookups that
 * need more than a plain getter. Loading has to come first: until then the single values hold the
 * defaults from the class and both lists are empty. The lookups by castle level and by attack
 * count work on positions in those lists, so how loading orders them decides the answers.
 */
#include "game_logic/gamelib/battle/BattleSettingsLib.h"

#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/economy/Gift.h"

#include <algorithm>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void BattleSettingsLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = GetValue(root, "rule");
    JsonHelper::EnumerateArr(rule, "battleCostByCastle", [this](uint64_t, const JsonValue& value) { ReadCost(value); });
    ReadInt(rule, "battleIdleTime", m_battleIdleTime);

    const JsonValue& settings = GetValue(rule, "battleSettings");
    ReadInt(settings, "finishBattleTimeout", m_finishBattleTimeout);
    ReadInt(settings, "sendCommandsInterval", m_sendCommandsInterval);
    ReadInt(settings, "commitTimeout", m_commitTimeout);
    ReadInt(settings, "finishNotifyDelay", m_finishNotifyDelay);

    JsonHelper::ReadBool(rule, "dontParseMail", m_dontParseMail);
    ReadInt(rule, "battleDialogCooldown", m_battleDialogCooldown);
    ReadInt(rule, "maxPvpAttemptsCount", m_maxPvpAttemptsCount);

    m_shieldReduce.clear();
    JsonHelper::EnumerateArr(GetValue(rule, "battleAttackProtection"), "subtract",
                             [this](uint64_t, const JsonValue& value) {
                                 // Values below 1 are dropped here, so each entry of the list
                                 // takes something off.
                                 if (const auto reduction = ReadInt<int32_t>(value); reduction >= 1)
                                     m_shieldReduce.push_back(reduction);
                             });
    std::sort(m_shieldReduce.begin(), m_shieldReduce.end());
}

// Files one cost under its castle level, so entries may come in any order. The level starts at -1,
// which makes an entry without one fail the check below, as do a negative cost and a cost in
// another resource.
void BattleSettingsLib::ReadCost(const JsonValue& value)
{
    constexpr int32_t c_resource = 1;
    constexpr int32_t c_highestLevel = 1000; // the list is as long as the level is high
    int32_t level = -1;
    ReadInt(value, "level", level);
    CostPair cost;
    cost.FromJson(value, "rewardCost");
    if (level < 1 || level > c_highestLevel || cost.resourceId != c_resource || cost.amount < 0)
        return;

    const size_t position = size_t(level) - 1;
    if (position >= m_battleCostByCastle.size())
        m_battleCostByCastle.resize(size_t(level) * 2);
    m_battleCostByCastle[position] = int32_t(cost.amount);
}

int32_t BattleSettingsLib::GetBattleCostsByCastle(int castleLevel) const
{
    const int count = int(m_battleCostByCastle.size());
    const bool exists = castleLevel >= 1 && castleLevel <= count;
    QX_ASSERT(exists, "Wrong level (%d) in BattleSettingsLib::m_battleCostByCastle, must be >0 && < %d", castleLevel,
              count);
    return exists ? m_battleCostByCastle[size_t(castleLevel) - 1] : 0;
}

// Counts from 0 and stays at the highest value once the list runs out. With 3, 1 and 2 in the
// config the sorted list is 1, 2, 3: then 0 gives 1, 1 gives 2, and 7 gives 3.
int32_t BattleSettingsLib::GetShieldReduce(int attacksInRow) const
{
    if (attacksInRow < 0 || m_shieldReduce.empty())
        return 0;
    return m_shieldReduce[std::min(size_t(attacksInRow), m_shieldReduce.size() - 1)];
}
} // namespace Lib
