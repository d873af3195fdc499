#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <vector>

namespace Lib
{
/// What battles cost, how long they wait, and what attacks in a row cost a shield. Times are in seconds.
class BattleSettingsLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// In resource 1, by castle level; the first is that of level 1.
    const std::vector<int32_t>& BattleCostsByCastle() const { return m_battleCostByCastle; }
    /// 0 after a report for a level beyond the list.
    int32_t GetBattleCostsByCastle(int castleLevel) const;
    int32_t GetBattleIdleTime() const { return m_battleIdleTime; }
    uint64_t GetFinishBattleTimeoutSec() const { return m_finishBattleTimeout; }
    uint64_t GetSendCommandsIntervalSec() const { return m_sendCommandsInterval; }
    bool IsMailParsable() const { return !m_dontParseMail; }
    float GetDialogCooldown() const { return m_battleDialogCooldown; }
    int32_t GetMaxPvpAttemptsCount() const { return m_maxPvpAttemptsCount; }
    int32_t GetShieldReduce(int attacksInRow) const;
    float GetBattleCommitTimeout() const { return m_commitTimeout; }
    float GetBattleFinishNotifyDelay() const { return m_finishNotifyDelay; }

private:
    void ReadCost(const JsonValue& value);

    std::vector<int32_t> m_battleCostByCastle;
    int32_t m_battleIdleTime = 30;
    uint64_t m_finishBattleTimeout = 20;
    uint64_t m_sendCommandsInterval = 10;
    bool m_dontParseMail = false;
    float m_battleDialogCooldown = 2.5f;
    int32_t m_maxPvpAttemptsCount = 5;
    std::vector<int32_t> m_shieldReduce; // by attacks in a row, ascending
    float m_commitTimeout = 3.5f;
    float m_finishNotifyDelay = 0.1f;
};
} // namespace Lib

inline const Lib::BattleSettingsLib& BattleSettingsTable()
{
    return *Lib::Loc::Get<Lib::BattleSettingsLib>();
}
