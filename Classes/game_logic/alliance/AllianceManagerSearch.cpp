#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/BuildingManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include <algorithm>

using namespace JsonHelper;
using utils::string::toString;

namespace
{
constexpr const char* c_search = "searchAlliance";
constexpr const char* c_suggest = "allianceSearchSuitable";
constexpr const char* c_validate = "validateAllianceTitle";
constexpr const char* c_top = "allianceTop";
constexpr const char* c_previousTop = "prevAllianceTop";
constexpr const char* c_requests = "allyRequestFromUserGetAll";
constexpr const char* c_usersInfo = "getUsersInfo";
constexpr const char* c_invitations = "allyRequestFromAllyGetAll";
constexpr const char* c_acceptInvitation = "allyRequestFromAllyAccept";
constexpr const char* c_askToJoin = "allyRequestFromUserSend";

template <class Record>
std::vector<Record> ReadResult(const JsonValue& answer)
{
    std::vector<Record> records;
    records.reserve(GetArraySize(GetArray(answer, "result")));
    EnumerateArr(answer, "result",
                 [&](uint64_t, const JsonValue& element) { ReadJsonProperty(records.emplace_back(), element); });
    return records;
}

AllianceManager::Alliances ReadAlliances(const JsonValue& answer)
{
    return std::make_shared<std::vector<ClanInfo>>(ReadResult<ClanInfo>(answer));
}

void StoreTop(const char* name, std::vector<TopEntry> entries)
{
    std::ranges::sort(entries, {}, &TopEntry::place);
    gc()->GetTopManager().SetTopData(name, entries);
}

void Send(GameProtocol* protocol, const char* call, const Args& args)
{
    protocol->AddRequestToBatch(args, call, call, false);
}

void AskForTop(GameProtocol* protocol, const char* ident, const char* call, int rows)
{
    if (!protocol->HaveIdentInBatch(ident))
        protocol->AddRequestToBatch(Args{{"offset", 0}, {"limit", rows}}, ident, call, true);
}
} // namespace

void AllianceManager::ListenToSearch()
{
    m_answers.Add(c_search, [this](const JsonValue& answer) { m_searchAlliance.Call(ReadAlliances(answer)); });
    m_answers.Add(c_suggest, [this](const JsonValue& answer) { m_suggestedAlliances.Call(ReadAlliances(answer)); });
    m_answers.Add(c_validate, [this](const JsonValue& answer) {
        std::string title;
        ReadString(answer, "title", title);
        m_validateName.Call(title, ReadBool(GetValue(answer, "result")));
    });
    m_answers.Add(c_top, [](const JsonValue& answer) {
        std::vector<TopEntry> entries = ReadResult<TopEntry>(answer);
        std::erase_if(entries, [](const TopEntry& entry) { return entry.membersCount < 1; });
        StoreTop(c_top, std::move(entries));
    });
    m_answers.Add(c_previousTop,
                  [](const JsonValue& answer) { StoreTop(c_previousTop, ReadResult<TopEntry>(answer)); });
    m_answers.Add(c_requests, this, &AllianceManager::OnGotAllianceRequests);
    m_answers.Add(c_usersInfo, this, &AllianceManager::OnGotUsersInfo);
    m_answers.Add(c_invitations, [this](const JsonValue& answer) {
        m_inviteMessages.clear();
        InviteAllyMessage::ReadInviteMessages(m_inviteMessages, answer);
        m_invitesChanged.Call();
    });
    m_answers.Add(c_acceptInvitation, this, &AllianceManager::OnGotInviteAnswer);
    m_answers.Add(c_askToJoin, this, &AllianceManager::OnGotInviteAnswer);

    m_pushes.Add("alliance.invite", [this](const JsonValue&) { RequestInviteMessages(); });
    m_pushes.Add("alliance.request", [this](const JsonValue&) { SyncAllianceRequests(); });
}

// Finding alliances

void AllianceManager::SearchAlliance(const std::string& title)
{
    Send(m_protocol, c_search, {{"title", title}});
}

void AllianceManager::RequestSuggestedAlliances()
{
    m_protocol->AddRequestToBatch(c_suggest, c_suggest, false);
}

void AllianceManager::ValidateAllianceName(const std::string& title)
{
    if (std::ssize(title) < m_allianceMinTitleLength || std::ssize(title) > m_allianceMaxTitleLength)
        return m_validateName.Call(title, false);
    Send(m_protocol, c_validate, {{"title", title}});
}

void AllianceManager::GetAllianceInfo(int64_t allianceId)
{
    Send(m_protocol, "getAllianceInfo", {{"id", allianceId}});
    GetKickCD();
}

void AllianceManager::GetAllianceTop()
{
    AskForTop(m_protocol, c_top, "getAllianceTop", 100);
}

void AllianceManager::GetPrevAllianceTop()
{
    AskForTop(m_protocol, c_previousTop, "getLastWeekAllianceTop", 5);
}

// Players who ask to join

void AllianceManager::SyncAllianceRequests()
{
    if (!m_protocol->HaveIdentInBatch(c_requests)) // many pushes may come at once
        m_protocol->AddRequestToBatch(c_requests, c_requests, false);
}

void AllianceManager::OnGotAllianceRequests(const JsonValue& answer)
{
    m_allianceRequests.clear();
    for (const ClanMemberInfo& user : ReadResult<ClanMemberInfo>(answer))
        m_allianceRequests[user.id] = user;
    if (m_allianceRequests.empty())
        return m_requestsChanged.Call();
    JVal users;
    for (const auto& [userId, user] : m_allianceRequests)
        JsonHelperWrite::PushBackString(users, userId);
    Send(m_protocol, c_usersInfo, {{"users", std::move(users)}});
}

void AllianceManager::OnGotUsersInfo(const JsonValue& answer)
{
    for (const ClanMemberInfo& user : ReadResult<ClanMemberInfo>(answer))
    {
        if (m_allianceRequests.contains(user.id))
            m_allianceRequests[user.id] = user;
    }
    m_requestsChanged.Call();
}

void AllianceManager::AcceptAllianceRequest(std::string userId)
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (!clan || clan->membersCount >= m_allianceMembersLimit)
        return;
    Send(m_protocol, "allianceAcceptRequest", {{"userId", userId}});
    GetAllianceInfo(clan->id);
    m_allianceRequests.erase(userId);
    m_requestsChanged.Call();
    m_invitedUsers.insert(std::move(userId));
}

void AllianceManager::DeclineAllianceRequest(std::string userId)
{
    Send(m_protocol, "allianceDeclineRequest", {{"userId", userId}});
    m_allianceRequests.erase(userId);
    m_requestsChanged.Call();
}

// Invitations

void AllianceManager::SendInvite(const std::vector<std::string>& userIds)
{
    if (!userIds.empty())
        m_protocol->AddRequestToBatch(Args{{"users", userIds}}, "allyRequestFromAllySend", "allyRequestFromAllySend",
                                      false);
    m_invitedUsers.insert(userIds.begin(), userIds.end());
    gc()->AddNotification(tr("T_INVITE_SENT"));
}

void AllianceManager::RequestInviteMessages() const
{
    if (!m_protocol->HaveIdentInBatch(c_invitations))
        m_protocol->AddRequestToBatch(c_invitations, c_invitations, false);
}

bool AllianceManager::IsInvitesAvailable() const
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    return Buildings().IsClanAvailable() && (!clan || clan->title.empty());
}

int AllianceManager::GetInvitesCount() const
{
    return IsInvitesAvailable() ? int(m_inviteMessages.size()) : 0;
}

void AllianceManager::DeclineInvite(int64_t allianceId)
{
    Send(m_protocol, "allyRequestFromAllyDecline", {{"allianceId", allianceId}});
    RemoveInviteMessageById(toString(allianceId));
}

void AllianceManager::RemoveInviteMessageById(std::string allianceId)
{
    std::erase_if(m_inviteMessages, [&](const auto& message) { return message->allianceId == allianceId; });
    m_invitesChanged.Call();
}

// Joining

bool AllianceManager::AcceptInvite(std::shared_ptr<const ClanInfo> clan)
{
    if (clan && m_joinPending)
        gc()->AddNotification(tr("T_ONE_MOMENT_PLS"));
    if (m_joinPending || !CheckAllianceSutable(clan.get()))
        return false;
    m_joinPending = true;
    m_requestState = RequestState::Joining;
    AskToJoin(c_acceptInvitation, clan->id);
    return true;
}

bool AllianceManager::SendInviteRequest(std::shared_ptr<const ClanInfo> clan)
{
    if (m_joinPending || !CheckAllianceSutable(clan.get()))
        return false;
    if (clan->isOpen)
        m_requestState = RequestState::Joining;
    else
        gc()->AddNotification(tr("M_ALLIANCE_REQUEST_SEND"));
    AskToJoin(c_askToJoin, clan->id);
    m_sentRequests.insert(clan->id);
    return true;
}

void AllianceManager::AskToJoin(const char* call, int64_t allianceId)
{
    RemoveInviteMessageById(toString(allianceId));
    m_askedAlliances.push_back(allianceId);
    Send(m_protocol, call, {{"allianceId", allianceId}});
}

void AllianceManager::OnGotInviteAnswer(const JsonValue& answer)
{
    m_joinPending = false;
    int64_t asked = 0;
    if (!m_askedAlliances.empty())
    {
        asked = m_askedAlliances.front();
        m_askedAlliances.pop_front();
    }
    const bool agreed = ReadBool(GetValue(answer, "result"));
    if (!agreed)
    {
        m_sentRequests.erase(asked);
        gc()->AddNotification(tr("T_ALLIANCE_JOIN_REFUSED"));
        if (m_askedAlliances.empty()) // the one that the player comes into is always the last
            GiveUpRequest();
    }
    m_acceptInvite.Call(agreed);
    if (agreed && m_requestState == RequestState::Joining)
        AwaitAlliance();
}

/// Leaves the request's state alone: the player's next state ends it, with the greeting or after one wait.
void AllianceManager::ForgetPendingJoin()
{
    m_askedAlliances.clear();
    if (std::exchange(m_joinPending, false))
        m_selfInfoRetries = 0;
}

bool AllianceManager::CheckAllianceSutable(const ClanInfo* clan, const ClanMemberInfo* member)
{
    return CheckJoin(clan, member ? member->pvpScore : gc()->GetGameInfo().GetPvpScore());
}

bool AllianceManager::CheckAllianceSutable(const ClanInfo* clan, const UserInfo* user)
{
    if (!clan || !user)
        return CheckAllianceSutable(clan);
    if (user->allianceTitle.empty())
        return CheckJoin(clan, user->pvpScore);
    m_joinError.Call(tr("T_ALREADY_IN_ALLIANCE"));
    return false;
}

bool AllianceManager::CheckJoin(const ClanInfo* clan, int64_t pvpScore)
{
    if (!clan)
        return false;
    if (const std::string wait = GetCooldownText(); !wait.empty())
        m_joinError.Call(wait);
    else if (clan->membersCount >= m_allianceMembersLimit)
        m_joinError.Call(tr("T_ALLIANCE_IS_FULL"));
    else if (pvpScore < clan->minPvpScore)
        m_joinError.Call(tr("T_NOT_MUCH_CONDITION"));
    else
        return !RefuseWhileLocked();
    return false;
}
