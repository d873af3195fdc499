/*
 * Fills the rules of the global chat from the "globalChat" rule and bounds the values that could
 * upset its users.
 */
#include "game_logic/gamelib/ChatLib.h"

#include "common/utils/JsonHelper.h"

#include <algorithm>

using JsonHelper::ReadInt;

namespace Lib
{
void ChatLib::LoadFromJson(const JsonValue& root)
{
    JsonHelper::DoForVal(JsonHelper::GetValue(root, "rule"), "globalChat", [this](const JsonValue& chat) {
        ReadLimits(chat);
        ReadInt(chat, "maxMessageLength", m_maxMessageLength);
        ReadInt(chat, "clientSameMessageCooldown", m_sameMessageCooldown);
        ReadInt(chat, "thLevelLimit", m_thLevelLimit);
        // Levels count from 1, so 0 or less is raised to it.
        m_thLevelLimit = std::max(m_thLevelLimit, 1);
        ReadInt(chat, "clientMessageCooldown", m_messageCooldown);
        JsonHelper::ReadString(chat, "startMessage", m_startMessage);
        JsonHelper::ReadBool(chat, "sendComplain", m_sendComplain);
        JsonHelper::ReadBool(chat, "hideComplained", m_hideComplained);
    });
}

/// Reads when the oldest messages go, and how many: always fewer than there are at the threshold.
void ChatLib::ReadLimits(const JsonValue& chat)
{
    int threshold = 0;
    ReadInt(chat, "clientMessagesThreshold", threshold);
    // Negative numbers become 0 first; converted directly they would turn into huge unsigned ones.
    m_globalMessagesThreshold = uint64_t(std::max(threshold, 0));
    // Without a threshold nothing is trimmed, and the clamp below would get an upper bound under
    // its lower one.
    if (threshold < 1)
        return;
    int trim = 0;
    ReadInt(chat, "clientMessagesTrim", trim);
    // With threshold 100, a trim of 150 becomes 99.
    m_globalMessagesTrim = uint64_t(std::clamp(trim, 0, threshold - 1));
}
} // namespace Lib
