#pragma once

#include "game_logic/mail/MessageTypes.h"
#include "game_logic/player/BattleInfo.h"

class BattleResultWrapper;

/// The report of a battle: the player's attack, a defence of the village, or one of the crusade.
class BattleMessage
{
public:
    enum class RevengeState : int32_t
    {
        None,
        Available,
        Avenged,
        WasRevenge, // the attack was a revenge itself
        EnemyUnderProtection,
        EnemyOnline
    };

    /// The id is the battle's.
    BattleMessage(std::string id, const JsonValue& notice);
    ~BattleMessage();

    const std::string& GetId() const { return m_id; }
    const std::string& GetBattleId() const { return m_id; }
    const std::string& GetMessageType() const { return m_type; }
    bool IsAttackLogMessage() const { return m_type == MessageTypes::MESSAGE_TYPE_ATTACK_LOG; }
    /// The battle's start, in server time.
    int64_t GetTime() const { return m_time; }
    const BattleResultWrapper& GetResult() const { return *m_result; }
    BattleResultWrapper& GetResult() { return *m_result; }

    const std::string& GetEnemyId() const { return m_enemy.id; }
    /// Whether the enemy is a player. Otherwise it is the computer, as in the citadel, and has no village to visit.
    bool IsEnemyPlayer() const { return m_enemy.type != "npc"; }
    const std::string& GetEnemyName() const { return m_enemy.villageCaption; }
    int32_t GetEnemyLevel() const { return m_enemy.level; }
    int32_t GetEnemyPvp() const { return m_enemy.pvpScore; }
    const std::string& GetEnemyClanName() const { return m_enemy.alliance.title; }
    const std::string& GetEnemyClanIcon() const { return m_enemy.alliance.icon; }

    RevengeState GetRevengeState() const { return m_revengeState; }
    void SetRevengeState(RevengeState state) { m_revengeState = state; }

private:
    std::string m_id;
    std::string m_type;
    int64_t m_time = 0;
    BattleUserInfo m_enemy;
    std::unique_ptr<BattleResultWrapper> m_result;
    RevengeState m_revengeState = RevengeState::None;
};
