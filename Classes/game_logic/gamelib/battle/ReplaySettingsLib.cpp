/*
 * Reads how a replay starts from "replayViewSettings" inside "rule", and the expiry from "rule"
 * itself.
 */
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"

#include "common/utils/JsonHelper.h"

namespace Lib
{
void ReplaySettingsLib::LoadFromJson(const JsonValue& root)
{
    const JsonValue& rule = JsonHelper::GetValue(root, "rule");
    const JsonValue& view = JsonHelper::GetValue(rule, "replayViewSettings");
    JsonHelper::ReadInt(view, "delaySec", m_delaySec);
    // Any number but 0 switches it on.
    m_scrollToInitialAttacker = JsonHelper::ReadInt<int>(JsonHelper::GetValue(view, "scrollToInitialAttacker")) != 0;
    JsonHelper::ReadInt(rule, "replayExpireTime", m_replayExpireTime);
}
} // namespace Lib
