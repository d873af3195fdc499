#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"
#include "utils/TextValues.h"
#include "utils/TimeFormat.h"

using namespace JsonHelper;

namespace
{
constexpr const char* c_create = "allianceCreate";
constexpr const char* c_modify = "allianceModify";
constexpr const char* c_leave = "allianceLeave";
constexpr const char* c_drop = "allianceDrop";
constexpr const char* c_dismiss = "allianceDismissMember";
constexpr const char* c_dismissTime = "alliance_getDismissAvailableTime";
constexpr int c_returnCooldown = 86400; // seconds
constexpr int c_longestAnswer = 40;     // seconds

/// A handler that tells the player how it went. After a refusal his state shows what is true.
auto Announce(const char* key)
{
    return [key](const JsonValue& answer) {
        bool done = false;
        const bool refused = ReadBool(answer, "result", done) && !done;
        gc()->AddNotification(tr(refused ? "T_ALLIANCE_REFUSED" : key));
        if (refused)
            gc()->GetSelfInfo();
    };
}
} // namespace

void AllianceManager::ListenToMembership()
{
    m_answers.Add(c_create, this, &AllianceManager::OnAllianceCreate);
    m_answers.Add(c_modify, [](const JsonValue& answer) {
        if (ReadBool(GetValue(answer, "result")))
            return;
        gc()->AddNotification(tr("T_ALLIANCE_CREATE_FAIL"));
        gc()->GetSelfInfo();
    });
    m_answers.Add(c_leave, Announce("M_ALLIANCE_LEAVED"));
    m_answers.Add(c_drop, Announce("T_ALLIANCE_WAS_DESTROYED"));
    m_answers.Add(c_dismiss, Announce("M_ALLIANCE_MEMBER_DISMISSED"));
    m_answers.Add("cooldown", [this](const JsonValue& answer) { ReadInt(answer, "result", m_joinCooldownEnd); });
    m_answers.Add(c_dismissTime, [this](const JsonValue& answer) {
        if (ReadInt(answer, "availableTime", m_dismissAvailableTime))
            LoggerDoLog(ILogger::Debug, "AllianceManager", "got kick cooldown %ld sec", long(m_dismissAvailableTime));
    });
}

void AllianceManager::AllianceCreate(const std::string& title, const std::string& description, const std::string& icon,
                                     bool isOpen, int minPvpScore)
{
    if (const std::string wait = GetCooldownText(); !wait.empty())
        return gc()->AddNotification(wait);
    if (RefuseWhileLocked())
        return;
    m_requestState = RequestState::Creating;
    const Args args{{"title", title},
                    {"description", description},
                    {"icon", icon},
                    {"isOpen", isOpen},
                    {"minPvpScore", minPvpScore}};
    m_protocol->AddRequestToBatch(args, c_create, c_create, false);
    m_protocol->AddStateRequest();
    Resources().RemoveResources(m_allianceCreateCost);
}

void AllianceManager::OnAllianceCreate(const JsonValue& answer)
{
    if (!ReadBool(GetValue(answer, "result")))
    {
        GiveUpRequest();
        gc()->GetSelfInfo(); // the price comes back
        return gc()->AddNotification(tr("T_ERROR_ALLIANCE_INCORRECT_TITLE"));
    }
    AwaitAlliance();
}

void AllianceManager::AllianceModify(const std::string& title, const std::string& description, const std::string& icon,
                                     bool isOpen, int minPvpScore)
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (!clan)
        return;
    auto held = std::tie(clan->title, clan->description, clan->icon, clan->isOpen, clan->minPvpScore);
    const auto wanted = std::tie(title, description, icon, isOpen, minPvpScore);
    if (held == wanted)
        return;
    held = wanted;

    Args args;
    if (DoesMemberHasAccess(RoleAction::ModifyIconTitle))
    {
        JsonHelperWrite::AddString(args, "title", title);
        JsonHelperWrite::AddString(args, "icon", icon);
    }
    if (DoesMemberHasAccess(RoleAction::ModifyParams))
    {
        JsonHelperWrite::AddString(args, "description", description);
        JsonHelperWrite::AddBool(args, "isOpen", isOpen);
        JsonHelperWrite::AddInt(args, "minPvpScore", minPvpScore);
    }
    m_protocol->AddRequestToBatch(args, c_modify, c_modify, false);
    gc()->UpdateGui();
    m_clanChanged.Call();
}

void AllianceManager::AllianceLeave()
{
    QuitAlliance(c_leave);
}

void AllianceManager::AllianceDrop()
{
    QuitAlliance(c_drop);
}

void AllianceManager::QuitAlliance(const char* call)
{
    m_protocol->AddRequestToBatch(call, call, false); // before the questions below, which are meant without a clan
    SetMyAllianceInfo(nullptr);
    gc()->UpdateGui();
    gc()->GetSelfInfo(); // an older record may still be on its way
}

void AllianceManager::AllianceDismissMember(std::string userId)
{
    if (const auto clan = gc()->GetGameInfo().GetClanInfo())
    {
        clan->membersCount -=
            int(std::erase_if(clan->members, [&](const ClanMemberInfo& member) { return member.id == userId; }));
        m_clanChanged.Call();
    }
    m_protocol->AddRequestToBatch(Args{{"userId", userId}}, c_dismiss, c_dismiss, false);
    GetKickCD();
    m_dismissAvailableTime = gc()->GetTime(c_longestAnswer);
}

void AllianceManager::OnDismissMember(const JsonValue& body)
{
    std::string userId;
    if (!ReadString(body, "userId", userId))
        return;
    if (userId == gc()->GetGameInfo().GetId())
        return SetMyAllianceInfo(nullptr);
    ReadMyAllianceInfo(body);
    ClanHelp().RpcGetHelpRequests();
}

void AllianceManager::ReturnMember(const std::string& userId)
{
    m_protocol->AddRequestToBatch(Args{{"userId", userId}}, "allyReturnUser", "allyReturnUser", false);
    m_returnedMembers.emplace(userId, gc()->GetTime(c_returnCooldown));
}

bool AllianceManager::IsMemberReturnable(const ClanMemberInfo& member) const
{
    const int64_t* blockedUntil = utils::Find(m_returnedMembers, member.id);
    return !blockedUntil || gc()->GetTimeLeft(*blockedUntil) < 0;
}

bool AllianceManager::IsMemberLongOffline(const ClanMemberInfo& member) const
{
    return member.lastLoginTime >= 1 && -gc()->GetTimeLeft(member.lastLoginTime) > m_allianceOverdueSeconds;
}

void AllianceManager::AllianceSendMessage(const std::string& text)
{
    m_protocol->AddRequestToBatch(Args{{"message", text}}, "allianceSendMessage", "allianceSendMessage", false);
}

// Waiting times

void AllianceManager::GetCooldownTimestamp()
{
    m_protocol->AddRequestToBatch("cooldown", "allianceAvailableTimestamp", false);
    m_joinCooldownEnd = gc()->GetTime(m_allianceCooldown);
}

int64_t AllianceManager::GetCooldownLeft() const
{
    return gc()->GetTimeLeft(m_joinCooldownEnd);
}

std::string AllianceManager::GetCooldownText() const
{
    const int64_t left = GetCooldownLeft();
    if (left < 1)
        return {};
    return tr("T_ALLIANCE_NOT_AVAILABLE_TIMER", utils::timeFormat::formatTimeHMS(left));
}

bool AllianceManager::RefuseWhileLocked() const
{
    if (IsClanLocked())
        gc()->AddNotification(tr("T_ONE_MOMENT_PLS"));
    return IsClanLocked();
}

void AllianceManager::GetKickCD()
{
    if (gc()->GetGameInfo().GetAllianceId() > 0)
        m_protocol->AddRequestToBatch(c_dismissTime, c_dismissTime, false);
}
