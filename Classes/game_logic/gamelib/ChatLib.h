#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <string>

namespace Lib
{
/// The rules of the chat of all players.
class ChatLib
{
public:
    void LoadFromJson(const JsonValue& root);

    /// The number of messages above which the oldest go, as many as `GetGlobalMessagesTrim` says. 0: they all stay.
    uint64_t GetGlobalMessagesThreshold() const { return m_globalMessagesThreshold; }
    uint64_t GetGlobalMessagesTrim() const { return m_globalMessagesTrim; }
    /// Seconds, like the next.
    int64_t GetSameMessageCooldown() const { return m_sameMessageCooldown; }
    int64_t GetMessageCooldown() const { return m_messageCooldown; }
    /// The castle level that opens the chat.
    int32_t GetGlobalChatTHLimit() const { return m_thLevelLimit; }
    int32_t GetGlobalMessageLenght() const { return m_maxMessageLength; }
    /// What the chat begins with.
    const std::string& GetGlobalStartMessage() const { return m_startMessage; }
    bool SendComplain() const { return m_sendComplain; }
    bool RemoveComplained() const { return m_hideComplained; }

private:
    void ReadLimits(const JsonValue& chat);

    uint64_t m_globalMessagesThreshold = 100;
    uint64_t m_globalMessagesTrim = 50;
    int64_t m_sameMessageCooldown = 0;
    int32_t m_thLevelLimit = 1;
    int64_t m_messageCooldown = 0;
    int32_t m_maxMessageLength = 100;
    std::string m_startMessage;
    bool m_sendComplain = false;
    bool m_hideComplained = false;
};
} // namespace Lib

inline const Lib::ChatLib& ChatTable()
{
    return *Lib::Loc::Get<Lib::ChatLib>();
}
