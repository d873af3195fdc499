/*
 * Builds the report of one battle from its JSON notice: the time, the enemy and the result, and
 * for a defence also how things stand with a revenge. A notice of another type raises an assert
 * and leaves a message with just its id and type, whose result object exists but was never filled.
 */
#include "game_logic/mail/BattleMessage.h"

#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/Assert.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"

using namespace JsonHelper;
using namespace MessageTypes;

namespace
{
// The first match wins: an attack that was a revenge stays WasRevenge even if it has been avenged,
// and an attacker who is both protected and online counts as EnemyUnderProtection.
BattleMessage::RevengeState ReadRevengeState(const JsonValue& defence)
{
    using enum BattleMessage::RevengeState;
    if (std::string kind; ReadString(defence, "battleType", kind) && kind == "revenge")
        return WasRevenge;
    if (ReadInt<int>(GetValue(defence, "avenged")) > 0)
        return Avenged;
    const JsonValue& attacker = GetValue(GetValue(defence, "battleInfo"), "attacker");
    if (ReadBool(GetValue(attacker, "underProtection")))
        return EnemyUnderProtection;
    return ReadBool(GetValue(attacker, "online")) ? EnemyOnline : Available;
}
} // namespace

BattleMessage::BattleMessage(std::string id, const JsonValue& notice)
    : m_id(std::move(id)),
      m_type(MessageTypes::Of(notice)),
      m_result(std::make_unique<BattleResultWrapper>())
{
    const bool isDefence = m_type == MESSAGE_TYPE_DEFENCE_LOG;
    if (!QX_ASSERT(isDefence || IsAttackLogMessage() || m_type == MESSAGE_TYPE_CRUSADE_BATTLE_LOG,
                   "wrong message type"))
    {
        LoggerDoLog(ILogger::Error, "BattleMessage", "wrong message type \"%s\"", m_type.c_str());
        return;
    }
    if (isDefence)
        m_revengeState = ReadRevengeState(notice);
    DoForVal(notice, "battleInfo", [&](const JsonValue& info) {
        ReadInt(info, "battleStartTimestamp", m_time);
        m_result->FromJson(info, m_type);
        ReadJsonProperty(m_enemy, info, isDefence ? "attacker" : "defender");
    });
}

// Defined here, where BattleResultWrapper is complete; with the forward declaration in the header
// the unique_ptr couldn't delete it.
BattleMessage::~BattleMessage() = default;
