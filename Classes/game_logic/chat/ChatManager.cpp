/*
 * Keeps two separate lists of chat lines, the alliance's and that of all players, each with its
 * own change signal and its own map of measured heights keyed by line id. Lines from the server
 * come in through the subscriptions made in the constructor, while the player's own are appended
 * at sending, without waiting for an answer. The ids differ in kind: alliance lines carry the
 * server's, or negative ones made here, and global lines are numbered here in order of arrival.
 * Since the player's lines are already shown, their echoes from the server have to be filtered out
 * on both paths.
 */
#include "game_logic/chat/ChatManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/chat/ShareReplayManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/ChatLib.h"
#include "game_logic/mail/MessageManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace JsonHelper;
using namespace ChatMessageType;

namespace
{
// Names both the request and the answer that the constructor subscribes to; the two must agree for
// OnGotAllianceDialog to be called.
constexpr const char* c_getDialog = "allianceGetDialog";

template <class Kind>
ChatManager::Line Read(const JsonValue& value)
{
    auto line = std::make_shared<Kind>();
    line->FromJson(value);
    return line;
}

template <class Kind>
ChatManager::Line ReadReplay(const JsonValue& value)
{
    auto replay = std::make_shared<Kind>(value);
    return replay->CanBeWatched() ? replay : nullptr;
}

float HeightOf(const std::map<int64_t, float>& heights, int64_t id)
{
    const float* height = utils::Find(heights, id);
    return height ? *height : -1;
}

void SendEvent(const char* action, const char* counter, size_t count)
{
    gc()->GetStatManager()->Event("Chat", {{"info_action", action}, {counter, utils::string::toString(count)}});
}
} // namespace

// The exchange stores the new player id and compares the old one with it. For another player the
// ignored set shrinks to his own id, while the same player keeps his mutes when the game info
// comes again. Having his id in the set is also what drops the echo of his own global lines.
ChatManager::ChatManager(GameProtocol* protocol, network::IPushClient* pushClient, Connectable<>& gotGameInfo)
    : m_protocol(protocol),
      m_unread([this] { return UnreadCounter::EntriesOf(m_allianceLines, &ChatMessageInfo::timestamp); }),
      m_gotGameInfo(gotGameInfo.Connect([this] {
          const std::string& userId = gc()->GetGameInfo().GetId();
          if (std::exchange(m_userId, userId) != userId)
              m_ignoredUsers = {userId};
      })),
      m_answers(protocol),
      m_pushes(pushClient)
{
    m_answers.Add(c_getDialog, this, &ChatManager::OnGotAllianceDialog);
    m_pushes.Add("allianceMessage", this, &ChatManager::AddMessage);
    m_pushes.Add("globalChat.message.user", [this](const JsonValue& body) { AddGlobalMessage(body, m_ignoredUsers); });
    // System lines get an empty ignored set, so no author is filtered out, but they still need an
    // id and a village caption to be shown.
    m_pushes.Add("globalChat.message.system", [this](const JsonValue& body) { AddGlobalMessage(body, {}); });
}

// The type picks the class, since each class reads "message" in its own way. A type without a case
// becomes a plain line that shows its message as it is.
ChatManager::Line ChatManager::CreateMessage(const JsonValue& value)
{
    switch (ReadInt<int32_t>(GetValue(value, "type")))
    {
    case SYSTEM_ROLE:
        return Read<ChatMessagePromote>(value);
    case SYSTEM_MEMBER_DISMISSED:
        return Read<ChatMessageKicked>(value);
    case SYSTEM_EVENT:
        return Read<ChatMessageLocale>(value);
    case REPLAY_SHARE_PVP:
        return ReadReplay<ChatMessageShareReplayInfoPvp>(value);
    case REPLAY_SHARE_BASTION:
        return ReadReplay<ChatMessageShareReplayInfoBastion>(value);
    case REPLAY_SHARE_CRUSADE:
        return ReadReplay<ChatMessageShareReplayInfoCrusade>(value);
    default:
        return Read<ChatMessageInfo>(value);
    }
}

// The alliance's chat

void ChatManager::SyncAllianceDialog()
{
    m_protocol->AddRequestToBatch(c_getDialog, c_getDialog, false);
}

// The answer replaces the whole list, including the lines with negative ids that were added at
// sending. The unread count is renewed before the signal, so that listeners read the new number.
void ChatManager::OnGotAllianceDialog(const JsonValue& answer)
{
    m_allianceLines.clear();
    EnumerateArr(answer, "dialog", [this](uint64_t, const JsonValue& value) {
        if (Line line = CreateMessage(value))
            m_allianceLines.push_back(std::move(line));
    });
    m_unread.Recount();
    m_changed.Call();
}

void ChatManager::AddMessage(const JsonValue& body)
{
    if (IsNull(GetValue(body, "message")))
        return LoggerDoLog(ILogger::Warning, "ChatManager", "line without a message, dropped");
    const Line line = CreateMessage(body);
    if (!line || line->userId == gc()->GetGameInfo().GetId())
        return;
    // The list may have overtaken the push.
    if (line->id >= 0 && std::ranges::count(m_allianceLines, line->id, &ChatMessageInfo::id) > 0)
        return;
    m_unread.Set(m_unread.Get() + 1);
    m_allianceLines.push_back(line);
    m_changed.Call();
}

void ChatManager::AllianceSendMessage(const std::string& text)
{
    if (text.empty() || !gc()->GetGameInfo().IsInClan()) // he may have been dismissed while he wrote
        return;
    Alliance().AllianceSendMessage(text);
    // The server gets the text as typed, but the list holds markup, so the local copy is escaped;
    // otherwise typed tags would be taken for formatting.
    AddOwnLine(std::make_shared<ChatMessageInfo>(), label::Escape(text));
}

void ChatManager::AddShareReplayMessage(const std::shared_ptr<ChatMessageShareReplayInfoBase>& replay,
                                        const std::string& comment)
{
    if (!replay || !gc()->GetGameInfo().IsInClan()) // he may have been dismissed while he wrote
        return;
    const std::string markup = label::Escape(comment); // unlike a line, a comment travels escaped
    ShareReplayManager* sharing = Sl::Get<ShareReplayManager>();
    if (replay->type == REPLAY_SHARE_PVP)
        sharing->RpcSharePvpReplay(markup, replay->battleId);
    else if (replay->type == REPLAY_SHARE_BASTION)
        sharing->RpcShareBastionReplay(markup, replay->battleId);
    else if (replay->type == REPLAY_SHARE_CRUSADE)
        sharing->RpcShareCrusadeReplay(markup, replay->battleId);
    Mail().SetReplayShared(replay->battleId);
    // The caller's object itself becomes the line: its id, message, author and time are
    // overwritten, so whoever still holds the pointer sees them change.
    AddOwnLine(replay, markup);
}

void ChatManager::AddOwnLine(const Line& line, std::string markup)
{
    // Own lines get -1, -2 and so on. The counter is not set back by Clear or by a new dialog, so
    // a height stored for an older own line isn't taken for that of a later one. The unread count
    // stays as it is, since the player knows what he wrote.
    line->id = --m_lastLocalId;
    line->SignAsPlayer(std::move(markup));
    m_allianceLines.push_back(line);
    m_changed.Call();
}

void ChatManager::ReadAll()
{
    m_unread.Set(0);
    // The mark only moves forward. With the mark at 100, a last line of time 120 moves it to 120,
    // and one of time 90 leaves it at 100.
    if (!m_allianceLines.empty() && UnreadCounter::GetMark() < m_allianceLines.back()->timestamp)
        UnreadCounter::SetMark(m_allianceLines.back()->timestamp);
}

// Ends the alliance's dialog altogether, with its heights and its read mark, which was a time in
// that dialog. The chat of all players isn't touched.
void ChatManager::Clear()
{
    m_allianceLines.clear();
    m_allianceHeights.clear();
    m_changed.Call();
    m_unread.Set(0);
    UnreadCounter::SetMark(UnreadCounter::c_noMark);
}

float ChatManager::GetHeight(int64_t id) const
{
    return HeightOf(m_allianceHeights, id);
}

// The chat of all players

void ChatManager::Restart()
{
    JoinGlobalChat();
    m_lastGlobalId = 0;
    m_globalHeights.clear();
    m_globalLines.clear();
    m_reportedLines.clear();
    // Clearing the last time and text lifts both cooldowns for the new session.
    m_lastSendTime = 0;
    m_lastSentText.clear();

    if (const std::string& key = ChatTable().GetGlobalStartMessage(); !key.empty())
    {
        const auto line = std::make_shared<ChatMessageGlobalInfo>();
        line->FromStartMessage(tr(key));
        AppendGlobalMessage(line);
    }
}

void ChatManager::JoinGlobalChat()
{
    if (!m_protocol->HaveIdentInBatch("globalChat_join")) // the open chat joins with each line that comes
        m_protocol->AddRequestToBatch("globalChat_join", "globalChat_join", false);
}

void ChatManager::AddGlobalMessage(const JsonValue& body, const std::unordered_set<std::string>& ignoredUsers)
{
    // Reading and filtering are one call, and a refused line takes no id.
    if (const auto line = std::make_shared<ChatMessageGlobalInfo>(); line->GlobalFromJson(body, ignoredUsers))
        AppendGlobalMessage(line);
}

void ChatManager::AppendGlobalMessage(const Line& line)
{
    line->id = ++m_lastGlobalId;
    m_globalLines.push_back(line);
    const uint64_t threshold = ChatTable().GetGlobalMessagesThreshold();
    const uint64_t trim = ChatTable().GetGlobalMessagesTrim();
    // Trimming goes in blocks rather than line by line. With a threshold of 100 and a trim of 20,
    // the 101st line removes the 20 oldest and leaves 81. The first condition keeps the erase
    // within the list; a trim not below the threshold turns trimming off.
    if (trim < threshold && m_globalLines.size() > threshold)
        m_globalLines.erase(m_globalLines.begin(), m_globalLines.begin() + long(trim));
    m_changedGlobal.Call();
}

// The checks go from the narrower to the wider reason, so a quick repeat is called SameMessage
// rather than TooFast. Say a line went out at 1000, with cooldowns of 60 for the same text and 5
// for any: at 1003 the same text gives SameMessage and another gives TooFast; at 1006 another text
// is sent. A cooldown below 1 is off.
ChatManager::SendResult ChatManager::SendGlobalMessage(const std::string& text)
{
    const auto runs = [this](int64_t cooldown) {
        return cooldown >= 1 && gc()->GetTimeLeft(m_lastSendTime + cooldown) > 0;
    };
    if (text.empty())
        return SendResult::Empty;
    if (text == m_lastSentText && runs(ChatTable().GetSameMessageCooldown()))
        return SendResult::SameMessage;
    if (runs(ChatTable().GetMessageCooldown()))
        return SendResult::TooFast;

    m_protocol->AddRequestToBatch(Args{{"message", text}}, "globalChat_sendMessage", "globalChat_sendMessage", false);
    // Only a line that was sent starts the cooldowns; refused attempts don't prolong them.
    m_lastSendTime = gc()->GetTime(0);
    m_lastSentText = text;
    const auto line = std::make_shared<ChatMessageGlobalInfo>();
    line->FromMessage(label::Escape(text));
    AppendGlobalMessage(line);
    return SendResult::Sent;
}

// The id is taken by value because a caller may pass the userId of a line in the list, and that
// line is destroyed by the erase below while the id is still being compared.
void ChatManager::MuteUser(std::string userId)
{
    if (m_ignoredUsers.insert(userId).second)
    {
        std::erase_if(m_globalLines, [&](const Line& line) { return line->userId == userId; });
        m_changedGlobal.Call();
    }
    // One less, because the set also holds the player himself: after two mutes it has 3 entries
    // and 2 is sent. A repeated mute sends the event too.
    SendEvent("context_mute", "muted_cnt", m_ignoredUsers.size() - 1);
}

bool ChatManager::CanComplain(int64_t id) const
{
    // Where reported lines are removed, any line still there may be reported. Where they stay,
    // m_reportedLines blocks a second report, and nothing can be reported if complaints aren't
    // sent.
    return ChatTable().RemoveComplained() || (ChatTable().SendComplain() && !m_reportedLines.contains(id));
}

void ChatManager::ComplainMessage(int64_t id)
{
    // Only the first complaint about a line is acted on; repeats just send the event, with the
    // number of different lines.
    if (m_reportedLines.insert(id).second)
        Report(id);
    SendEvent("context_complain", "complain_cnt", m_reportedLines.size());
}

void ChatManager::Report(int64_t id)
{
    // The line may be gone by now, trimmed or removed by a mute; then nothing is sent.
    const auto found = std::ranges::find(m_globalLines, id, &ChatMessageInfo::id);
    if (found == m_globalLines.end())
        return;
    if (const ChatMessageInfo& line = **found; ChatTable().SendComplain())
        m_protocol->AddRequestToBatch(
            Args{{"text", line.message}, {"senderId", line.userId}, {"timestamp", line.timestamp}}, "globalChat_report",
            "globalChat_report", false);
    if (!ChatTable().RemoveComplained())
        return;
    // Must stay after the request, which reads its text, author and time from this line; erasing
    // may destroy it.
    m_globalLines.erase(found);
    m_changedGlobal.Call();
}

float ChatManager::GetGlobalHeight(int64_t id) const
{
    return HeightOf(m_globalHeights, id);
}

GAME_MANAGER_MADE_BY(ChatManager, [] {
    return std::make_shared<ChatManager>(wiring::Protocol(), Sl::Get<network::IPushClient>(),
                                         gc()->GetGotGameInfoSignal());
});
// This only asks for the dialog, so the old lines stay until the answer comes. Restart below
// empties its list at once.
GAME_SYNC(AllianceChat, [] { Sl::Get<ChatManager>()->SyncAllianceDialog(); });
GAME_SYNC(GlobalChat, [] { Sl::Get<ChatManager>()->Restart(); });
