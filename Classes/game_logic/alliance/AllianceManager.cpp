#include "game_logic/alliance/AllianceManager.h"

#include "common/network/PushClient.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/alliance/ClanSplash.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/mail/MessageManager.h"
#include "network/GameProtocol.h"
#include "utils/EventBus.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr const char* c_category = "AllianceManager";
constexpr const char* c_tournamentEnd = "getAllianceTourneyEndDate";

// A new membership may take a while to show in the player's state.
constexpr const char* c_pollTimer = "AllianceManager::OnGameInfo";
constexpr float c_pollInterval = 15; // seconds
constexpr int c_polls = 30;

constexpr const char* c_greetTimer = "AllianceManager::ShowGreeting";
constexpr float c_greetAgain = 1; // seconds

// The server needs so long after a tournament to begin the next one.
constexpr int c_tournamentDelay = 5; // seconds
} // namespace

AllianceManager::AllianceManager(GameProtocol* protocol, network::IPushClient* pushClient, Connectable<>& gotGameInfo)
    : m_protocol(protocol),
      m_answers(protocol),
      m_pushes(pushClient),
      m_gotGameInfo(gotGameInfo.Connect([this] { OnGameInfo(); })),
      m_pushesEnded(pushClient->GetSignalOnDisconnect().Connect(
          [this](network::IPushClient::DisconnectReason) { m_pushesLost = true; })),
      m_pushesBegun(pushClient->GetSignalOnConnect().Connect([this] { OnPushesReturn(); })),
      m_answersLost(protocol->GetAnswersLostSignal().Connect([this] {
          for (const int64_t asked : m_askedAlliances)
              m_sentRequests.erase(asked); // it may never have heard of the player
          ForgetPendingJoin();
      }))
{
    ListenToState();
    ListenToMembership();
    ListenToSearch();
}

AllianceManager::~AllianceManager()
{
    Unschedule(c_pollTimer, this);
    Unschedule(c_greetTimer, this);
}

void AllianceManager::ListenToState()
{
    m_answers.Add("getAllianceInfo", this, &AllianceManager::OnGotAllianceInfo);
    m_answers.Add(c_tournamentEnd, [this](const JsonValue& end) {
        m_allianceTournamentEnd = ReadInt<int64_t>(end);
        if (m_allianceTournamentEnd > 0)
            m_nextTournament.AskFrom(m_allianceTournamentEnd + c_tournamentDelay);
        else
            m_nextTournament.Stop();
    });

    m_pushes.Add("user.state", [](const JsonValue&) { gc()->GetSelfInfo(); });
    m_pushes.Add("alliance.newMember", this, &AllianceManager::OnNewMember);
    m_pushes.Add("alliance.dismissMember", this, &AllianceManager::OnDismissMember);
    m_pushes.Add("alliance.changed", this, &AllianceManager::ReadMyAllianceInfo);
    m_pushes.Add("alliance.stars.add", this, &AllianceManager::OnStarsAdd);
    m_pushes.Add("alliance.member.changed", [this](const JsonValue& body) {
        std::string userId;
        ReadString(body, "userId", userId);
        SetMemberRole(userId, ReadInt<int>(GetValue(body, "allianceRole")));
        if (userId == gc()->GetGameInfo().GetId())
            SyncAllianceRequests(); // only who may let them in gets them
    });
}

void AllianceManager::OnGotLibData(const JsonValue& root)
{
    const JsonValue* rule = TryGetValue(root, "rule");
    if (!rule)
        return;
    ReadInt(*rule, "allianceIconNumber", m_allianceIconNumber);
    ReadInt(*rule, "allianceMinTitleLength", m_allianceMinTitleLength);
    ReadInt(*rule, "allianceMaxTitleLength", m_allianceMaxTitleLength);
    ReadInt(*rule, "allianceMaxDescriptionLength", m_allianceMaxDescriptionLength);
    ReadInt(*rule, "allianceMessageLength", m_allianceMessageLength);
    ReadInt(*rule, "allianceMembersLimit", m_allianceMembersLimit);
    ReadInt(*rule, "allianceOverdueSeconds", m_allianceOverdueSeconds);
    ReadInt(*rule, "allianceFacebookGroup", m_allianceFacebookGroup);
    ReadInt(*rule, "allianceCooldown", m_allianceCooldown);
    m_allianceCreateCost.clear();
    utils::gift::ReadResourceMap(*rule, "allianceCreateCost", m_allianceCreateCost);
    ReadRoles(GetValue(*rule, "alliance"));
}

void AllianceManager::SyncAllianceTournamentEnd()
{
    m_protocol->AddRequestToBatch(c_tournamentEnd, c_tournamentEnd, false);
}

// The record of the own alliance

void AllianceManager::SetMyAllianceInfo(std::shared_ptr<ClanInfo> clan)
{
    GameInfo& player = gc()->GetGameInfo();
    const std::shared_ptr<ClanInfo> old = player.GetClanInfo();
    player.SetClanInfo(std::move(clan));
    if (!IsSameClan(old.get(), player.GetClanInfo().get()))
        m_splashShown = false;
    OnRecordReplaced(old.get());
}

void AllianceManager::OnRecordReplaced(const ClanInfo* old)
{
    const std::shared_ptr<ClanInfo> clan = gc()->GetGameInfo().GetClanInfo();
    if (!IsSameClan(old, clan.get()))
        return SignalClanIsChanged();
    if (!clan || clan.get() == old)
        return;
    const std::vector<ClanMemberInfo> members = clan->members; // listeners order the record anew
    for (const ClanMemberInfo& member : members)
        if (old->GetClanMember(member.id).allianceRole != member.allianceRole)
            m_memberRoleChanged.Call(member.id, member.allianceRole);
}

void AllianceManager::SignalClanIsChanged()
{
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    const int64_t id = clan ? clan->id : 0;
    if (std::exchange(m_allianceId, id) != id)
        OnOtherClan();
    m_clanChanged.Call();
}

/// Nothing of the last clan's remains. At a login the sync asks for everything by itself.
void AllianceManager::OnOtherClan()
{
    m_allianceRequests.clear();
    m_invitedUsers.clear();
    m_sentRequests.clear(); // the server drops them when he comes into one
    if (m_allianceId == 0 && CanShowSplash())
        m_requestState = RequestState::None;
    if (m_userId != gc()->GetGameInfo().GetId())
        return;
    Sl::Get<ChatManager>()->Clear();
    ClanHelp().Clear();
    ClanQuest().Reset();
    AskForNews();
}

/// Asks for all that only pushes tell from now on.
void AllianceManager::AskForNews()
{
    if (m_allianceId == 0)
        return RequestInviteMessages();
    Sl::Get<ChatManager>()->SyncAllianceDialog();
    ClanHelp().RpcGetHelpRequests();
    SyncAllianceRequests();
}

void AllianceManager::OnPushesReturn()
{
    if (!std::exchange(m_pushesLost, false))
        return;
    gc()->GetSelfInfo();
    AskForNews();
}

void AllianceManager::ReadMyAllianceInfo(const JsonValue& value)
{
    LoggerDoLog(ILogger::Debug, c_category, "got alliance info");
    auto clan = std::make_shared<ClanInfo>();
    ReadJsonProperty(*clan, value, "alliance");
    if (clan->id == 0)
        return LoggerDoLog(ILogger::Warning, c_category, "news of the alliance without its record, dropped");
    SetMyAllianceInfo(std::move(clan));
}

void AllianceManager::OnGotAllianceInfo(const JsonValue& answer)
{
    const auto clan = std::make_shared<ClanInfo>();
    ReadJsonProperty(*clan, answer, "alliance");
    const GameInfo& player = gc()->GetGameInfo();
    if (player.IsInClan() ? clan->id == player.GetAllianceId() : clan->FindMember(player.GetId()) != nullptr)
    {
        SetMyAllianceInfo(clan);
        gc()->UpdateGui();
    }
    m_allianceInfo.Call(clan);
}

void AllianceManager::OnNewMember(const JsonValue& body)
{
    std::string userId;
    if (ReadString(body, "userId", userId) && userId == gc()->GetGameInfo().GetId() && !m_splashShown)
        Greet(RequestState::Joined);
    ReadMyAllianceInfo(body);
}

void AllianceManager::OnStarsAdd(const JsonValue& body)
{
    LoggerDoLog(ILogger::Debug, c_category, "alliance stars add");
    const auto clan = gc()->GetGameInfo().GetClanInfo();
    if (!clan)
        return LoggerDoLog(ILogger::Debug, c_category, "alliance info is missing, return");
    if (!HasValue(body, "allianceId"))
        return LoggerDoLog(ILogger::Debug, c_category, "alliance id not found, return");
    if (int64_t id = 0; ReadInt(body, "allianceId", id) && id != clan->id)
        return LoggerDoLog(ILogger::Debug, c_category, "wrong alliance id, return");

    std::string userId;
    ReadString(body, "userId", userId);
    ClanMemberInfo* member = clan->FindMember(userId);
    if (!member)
        return;
    ReadInt(body, "stars", member->pvpStarsWeekly);
    ReadInt(body, "allianceStars", clan->weeklyStars);
    LoggerDoLog(ILogger::Debug, c_category, "user \"%s\" weekly stars %d, alliance stars %d", userId.c_str(),
                member->pvpStarsWeekly, clan->weeklyStars);
}

// From the server's yes to the greeting

void AllianceManager::AwaitAlliance()
{
    m_selfInfoRetries = c_polls;
    gc()->GetSelfInfo();
}

/// Nothing of the last player's remains.
void AllianceManager::ForgetPlayer()
{
    m_sentRequests.clear();
    m_invitedUsers.clear();
    m_returnedMembers.clear();
    m_allianceRequests.clear();
    m_inviteMessages.clear();
    m_dismissAvailableTime = 0;
    m_requestState = RequestState::None;
    m_joinPending = false;
    m_splashShown = false;
}

void AllianceManager::OnGameInfo()
{
    const std::string& userId = gc()->GetGameInfo().GetId();
    if (std::exchange(m_userId, userId) != userId)
        ForgetPlayer();
    if (m_requestState != RequestState::Creating && m_requestState != RequestState::Joining)
        return;
    if (gc()->GetGameInfo().IsInClan())
        return Greet(m_requestState == RequestState::Creating ? RequestState::Created : RequestState::Joined);
    ScheduleOnceUnlessWaiting([this] { PollSelfInfo(); }, this, c_pollInterval, c_pollTimer);
}

void AllianceManager::PollSelfInfo()
{
    if (m_selfInfoRetries-- > 1)
        gc()->GetSelfInfo();
    else
        GiveUpRequest();
}

void AllianceManager::GiveUpRequest()
{
    m_requestState = RequestState::None;
    m_clanChanged.Call(); // windows wait for the alliance
}

void AllianceManager::Greet(RequestState state)
{
    m_requestState = state;
    ShowGreeting();
}

/// In the village, and once no other window is on its way.
void AllianceManager::ShowGreeting()
{
    m_homeReady.Disconnect();
    if (!CanShowSplash() || Dialogs().IsCurrent<ClanSplash>())
        return;
    if (!HomeGuiInterface::GetInterface())
        m_homeReady = EventBus::Instance()->m_homeSceneReady.Connect([this] { ShowGreeting(); });
    else if (!ClanSplash::ShowDialog(true))
        ScheduleOnceUnlessWaiting([this] { ShowGreeting(); }, this, c_greetAgain, c_greetTimer);
}

bool AllianceManager::CanShowSplash() const
{
    return m_requestState == RequestState::Created || m_requestState == RequestState::Joined;
}

void AllianceManager::OnSplashShown()
{
    m_splashShown = true;
    Mail().GetNotices();
}

void AllianceManager::SetRequestShown()
{
    m_requestState = RequestState::None;
}

GAME_MANAGER_MADE_BY(AllianceManager, [] {
    return std::make_shared<AllianceManager>(wiring::Protocol(), Sl::Get<network::IPushClient>(),
                                             gc()->GetGotGameInfoSignal());
});
GAME_SYNC(AllianceCooldown, [] { Alliance().GetCooldownTimestamp(); });
GAME_SYNC(AllianceTournament, [] { Alliance().SyncAllianceTournamentEnd(); });
GAME_SYNC(AllianceRequests, [] { Alliance().SyncAllianceRequests(); });
GAME_SYNC(AlliancesTops, [] {
    Alliance().GetAllianceTop();
    Alliance().GetPrevAllianceTop();
});
GAME_SYNC(AllianceInvitations, [] {
    Alliance().ForgetPendingJoin();
    Alliance().RequestInviteMessages();
});
