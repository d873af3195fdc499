#pragma once

#include "common/utils/Signals.h"
#include "game_logic/chat/ChatMessageInfo.h"
#include "game_logic/chat/UnreadCounter.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <map>

struct ChatMessageShareReplayInfoBase;

/// The chat of the alliance and that of all players. The player's own lines are shown at once.
class ChatManager
{
public:
    using Line = std::shared_ptr<ChatMessageInfo>;
    using Lines = std::vector<Line>; // the oldest first

    enum class SendResult
    {
        Sent,
        TooFast,
        SameMessage,
        Empty
    };

    ChatManager(GameProtocol* protocol, network::IPushClient* pushClient, Connectable<>& gotGameInfo);

    /// Null for a line that isn't to be shown: a replay that can't be watched.
    static Line CreateMessage(const JsonValue& value);

    // The panel

    void ShowChat() { m_showChat.Call(true); }
    void HideChat() { m_showChat.Call(false); }
    Connectable<bool>& GetShowChatConnection() { return m_showChat; }

    // The alliance's chat

    void SyncAllianceDialog();
    const Lines& AllianceGetDialog() const { return m_allianceLines; }
    void AllianceSendMessage(const std::string& text);
    /// Shares the replay with the alliance, and shows it in the chat as the player's line.
    void AddShareReplayMessage(const std::shared_ptr<ChatMessageShareReplayInfoBase>& replay,
                               const std::string& comment);
    int GetUnreadMessages() const { return m_unread.Get(); }
    void ReadAll();
    void Clear();
    /// What a view has measured for a line; -1 before.
    float GetHeight(int64_t id) const;
    void SetHeight(int64_t id, float height) { m_allianceHeights[id] = height; }
    Connectable<>& GetChangedSignal() { return m_changed; }

    // The chat of all players

    /// Joins the chat of all players and begins a new list. Who was muted stays so.
    void Restart();
    void JoinGlobalChat();
    const Lines& GetGlobalMessages() const { return m_globalLines; }
    SendResult SendGlobalMessage(const std::string& text);
    /// Whether the player can mute this user: not himself, nor somebody who is muted already.
    bool IsMutable(const std::string& userId) const { return !m_ignoredUsers.contains(userId); }
    void MuteUser(std::string userId);
    bool CanComplain(int64_t id) const;
    void ComplainMessage(int64_t id);
    float GetGlobalHeight(int64_t id) const;
    void SetGlobalHeight(int64_t id, float height) { m_globalHeights[id] = height; }
    Connectable<>& GetChangedGlobalSignal() { return m_changedGlobal; }

private:
    void OnGotAllianceDialog(const JsonValue& answer);
    void AddMessage(const JsonValue& body);
    void AddOwnLine(const Line& line, std::string markup);

    void AddGlobalMessage(const JsonValue& body, const std::unordered_set<std::string>& ignoredUsers);
    void AppendGlobalMessage(const Line& line);
    void Report(int64_t id);

    GameProtocol* m_protocol;

    Lines m_allianceLines;
    std::map<int64_t, float> m_allianceHeights;
    int64_t m_lastLocalId = 0; // counts down, away from the server's ids
    UnreadCounter m_unread;

    Lines m_globalLines;
    std::map<int64_t, float> m_globalHeights;
    int64_t m_lastGlobalId = 0;
    std::string m_userId;                           // the player who has muted the users below
    std::unordered_set<std::string> m_ignoredUsers; // the muted, and the player
    std::unordered_set<int64_t> m_reportedLines;
    std::string m_lastSentText;
    int64_t m_lastSendTime = 0;

    Signal<> m_changed;
    Signal<> m_changedGlobal;
    Signal<bool> m_showChat;
    ScopedConnection m_gotGameInfo;
    Subscriptions m_answers;
    PushSubscriptions m_pushes;
};
