#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/alliance/InviteAllyMessage.h"
#include "game_logic/controller/RepeatedQuestion.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/GameLibListener.h"
#include "network/PushSubscriptions.h"
#include "network/Subscriptions.h"

#include <deque>
#include <limits>
#include <map>
#include <memory>
#include <set>

struct UserInfo;

/// All business with alliances: the player's own, its roles, and the ways into one. The record of the own alliance lies
/// in the player's game info. Changes are made there at once and are not taken back when the server refuses them.
class AllianceManager final : public GameLibListener
{
public:
    /// The steps into an alliance: from asking for one to the end of its greeting.
    enum class RequestState : int32_t
    {
        None,
        Creating,
        Joining,
        Created,
        Joined
    };

    enum class RoleAction
    {
        BegPlayerToEnter, // invite a player
        Dismiss,
        ChangeRole,
        InviteMember, // let in who asks
        Modify,       // either of the next two
        ModifyIconTitle,
        ModifyParams,
        Substitute // hand the alliance over
    };

    struct AllianceRole
    {
        std::string GetTitle() const;
        /// The caption of the button that gives this role to a member who has another.
        std::string GetChangeTitle(int fromRoleId) const;

        int id = 0;
        std::string type;
        std::set<std::string> allow;
    };

    using Alliances = std::shared_ptr<std::vector<ClanInfo>>;

    AllianceManager(GameProtocol* protocol, network::IPushClient* pushClient, Connectable<>& gotGameInfo);
    ~AllianceManager() override;

    void OnGotLibData(const JsonValue& root) override;

    // Rules

    int GetAllianceIconNumber() const { return m_allianceIconNumber; }
    int GetAllianceMaxTitleLength() const { return m_allianceMaxTitleLength; }
    int GetAllianceMaxDescriptionLength() const { return m_allianceMaxDescriptionLength; }
    int GetAllianceMessageLength() const { return m_allianceMessageLength; }
    int GetAllianceMembersLimit() const { return m_allianceMembersLimit; }
    const ResourceMap& GetAllianceCreateCost() const { return m_allianceCreateCost; }
    bool GetAllianceGroup() const { return m_allianceFacebookGroup == 1; }

    // The own alliance

    /// Null drops the record.
    void SetMyAllianceInfo(std::shared_ptr<ClanInfo> clan);
    /// Reads the own alliance's record from "alliance" in the JSON. Nothing changes when it can't be read.
    void ReadMyAllianceInfo(const JsonValue& value);
    void SignalClanIsChanged();
    /// Fires the signals for what differs from the old record, once the new one stands in its place.
    void OnRecordReplaced(const ClanInfo* old);
    void SyncAllianceTournamentEnd();
    int64_t GetAllianceTournamentEnd() const { return m_allianceTournamentEnd; }

    // Membership

    void AllianceCreate(const std::string& title, const std::string& description, const std::string& icon, bool isOpen,
                        int minPvpScore);
    /// Sends what the player's role may change.
    void AllianceModify(const std::string& title, const std::string& description, const std::string& icon, bool isOpen,
                        int minPvpScore);
    void AllianceLeave();
    void AllianceDrop();
    void AllianceDismissMember(std::string userId);
    /// Calls a member back who has long been away, or takes a dismissed one back; again only after a day.
    void ReturnMember(const std::string& userId);
    bool IsMemberReturnable(const ClanMemberInfo& member) const;
    bool IsMemberLongOffline(const ClanMemberInfo& member) const;
    /// Sends a line of the alliance's chat to the server. ChatManager shows it.
    void AllianceSendMessage(const std::string& text);

    /// Asks from when on the player may found or join an alliance; until the answer a whole cooldown counts.
    void GetCooldownTimestamp();
    /// Seconds; 0 or less when it is over.
    int64_t GetCooldownLeft() const;
    /// Seconds in which who has left an alliance can't join the next.
    int GetPauseAfterLeaving() const { return m_allianceCooldown; }
    /// Asks from when on the player may dismiss members.
    void GetKickCD();

    // The greeting of a new member

    RequestState GetRequestState() const { return m_requestState; }
    bool IsClanLocked() const { return m_requestState != RequestState::None; }
    bool CanShowSplash() const;
    /// Notes that the greeting has opened.
    void OnSplashShown();
    /// Ends the request for an alliance. Call it when the greeting has closed.
    void SetRequestShown();

    // Roles. The one with the greatest id owns the alliance.

    const std::map<int, AllianceRole>& GetRoles() const { return m_roles; }
    /// A role without rights for an unknown id.
    const AllianceRole& GetRole(int roleId) const;
    const AllianceRole& GetMemberRole(const std::string& userId) const;
    /// The user id of an alliance's owner, of the own alliance when none is given. Empty without an owner.
    const std::string& GetOwner(std::shared_ptr<const ClanInfo> clan = nullptr) const;
    bool IsOwner() const;
    /// Alliance and actor are given together; without them the player acts in the own alliance.
    bool DoesMemberHasAccess(RoleAction action, const std::string& targetId = {}, int newRoleId = 0,
                             std::shared_ptr<const ClanInfo> clan = nullptr, const std::string& actorId = {}) const;
    void AllianceChangeMemberRole(const std::string& userId, int roleId);
    void SubstituteOwnerTo(const std::string& userId);

    // Finding alliances. Signals bring the answers; the tops go to the TopManager.

    void SearchAlliance(const std::string& title);
    void RequestSuggestedAlliances();
    void ValidateAllianceName(const std::string& title);
    void GetAllianceInfo(int64_t allianceId);
    void GetAllianceTop();
    void GetPrevAllianceTop();

    // Players who ask to join the own alliance

    void SyncAllianceRequests();
    const std::map<std::string, ClanMemberInfo>& GetAllianceRequestMap() const { return m_allianceRequests; }
    /// Lets in a player who has asked to join. Does nothing when the alliance is full.
    void AcceptAllianceRequest(std::string userId);
    void DeclineAllianceRequest(std::string userId);

    // Inviting players

    void SendInvite(const std::vector<std::string>& userIds);
    bool IsInvited(const std::string& userId) const { return m_invitedUsers.contains(userId); }

    // Joining

    void RequestInviteMessages() const;
    const InviteAllyMessage::List& GetInviteMessages() const { return m_inviteMessages; }
    bool IsInvitesAvailable() const;
    int GetInvitesCount() const;
    /// Asks to join the alliance that has invited the player. False when nothing was sent.
    bool AcceptInvite(std::shared_ptr<const ClanInfo> clan);
    void DeclineInvite(int64_t allianceId);
    void RemoveInviteMessageById(std::string allianceId);
    /// Asks to join; an open alliance lets the player in at once. Whether it was sent.
    bool SendInviteRequest(std::shared_ptr<const ClanInfo> clan);
    bool IsRequestToAlliSent(int64_t allianceId) const { return m_sentRequests.contains(allianceId); }
    /// Stops waiting for the answers to attempts to join. After a new login they won't come.
    void ForgetPendingJoin();

    /// Whether the member may join; without one, the player. A refusal is shown, or told by the join-error signal.
    bool CheckAllianceSutable(const ClanInfo* clan, const ClanMemberInfo* member = nullptr);
    bool CheckAllianceSutable(const ClanInfo* clan, const UserInfo* user);

    // Signals

    Connectable<std::shared_ptr<ClanInfo>>& GetAllianceInfoSignal() { return m_allianceInfo; }
    Connectable<Alliances>& GetSearchAllianceSignal() { return m_searchAlliance; }
    Connectable<Alliances>& GetSuggestedAlliancesSignal() { return m_suggestedAlliances; }
    /// The title, and whether it can be had.
    Connectable<const std::string&, bool>& GetValidateNameSignal() { return m_validateName; }
    Connectable<>& GetRequestsSignal() { return m_requestsChanged; }
    /// Whether the server agreed to an attempt to join.
    Connectable<bool>& GetAcceptInviteSignal() { return m_acceptInvite; }
    Connectable<>& GetClanInvitesChangedSignal() { return m_invitesChanged; }
    /// A text for the player.
    Connectable<const std::string&>& GetJoinErrorSignal() { return m_joinError; }
    Connectable<>& GetClanChangedConnection() { return m_clanChanged; }
    /// The member's id and new role.
    Connectable<const std::string&, int>& GetMemberRoleChangedSignal() { return m_memberRoleChanged; }

private:
    void ListenToState();
    void ListenToMembership();
    void ListenToSearch();

    void OnGotAllianceInfo(const JsonValue& answer);
    void OnNewMember(const JsonValue& body);
    void OnDismissMember(const JsonValue& body);
    void OnStarsAdd(const JsonValue& body);
    void ForgetPlayer();
    void OnGameInfo();
    void OnOtherClan();
    void AskForNews();
    void OnPushesReturn();
    void PollSelfInfo();
    void GiveUpRequest();
    /// The server has agreed: the player's state will show the alliance.
    void AwaitAlliance();
    void Greet(RequestState state);
    void ShowGreeting();

    void OnAllianceCreate(const JsonValue& answer);
    void QuitAlliance(const char* call);
    /// Why the player can't found or join an alliance yet; empty when the cooldown is over.
    std::string GetCooldownText() const;
    /// True, and the player is told, while an alliance is being founded or joined.
    bool RefuseWhileLocked() const;

    void ReadRoles(const JsonValue& alliance);
    void SetMemberRole(std::string userId, int roleId);

    void OnGotAllianceRequests(const JsonValue& answer);
    void OnGotUsersInfo(const JsonValue& answer);
    void OnGotInviteAnswer(const JsonValue& answer);
    void AskToJoin(const char* call, int64_t allianceId);
    bool CheckJoin(const ClanInfo* clan, int64_t pvpScore);

    GameProtocol* m_protocol;

    int m_allianceIconNumber = 1;
    int m_allianceMinTitleLength = 0; // bytes
    int m_allianceMaxTitleLength = 0;
    int m_allianceMaxDescriptionLength = 0;
    int m_allianceMessageLength = 0;
    int m_allianceMembersLimit = 20;
    int m_allianceOverdueSeconds = 86400;
    int m_allianceFacebookGroup = 0;
    int m_allianceCooldown = 86400; // seconds
    ResourceMap m_allianceCreateCost;
    std::map<int, AllianceRole> m_roles;

    // Server times
    int64_t m_allianceTournamentEnd = 0; // 0: unknown
    RepeatedQuestion m_nextTournament{[this] { SyncAllianceTournamentEnd(); }};
    int64_t m_joinCooldownEnd = std::numeric_limits<int64_t>::max(); // until the login has asked
    int64_t m_dismissAvailableTime = 0;
    std::map<std::string, int64_t> m_returnedMembers; // until when each can't be called again

    RequestState m_requestState = RequestState::None;
    int m_selfInfoRetries = 0;
    bool m_splashShown = false; // since the record last changed
    bool m_joinPending = false; // an accepted invitation waits for its answer
    bool m_pushesLost = false;  // some may have been missed

    std::string m_userId;     // whose all this is
    int64_t m_allianceId = 0; // the own one, to which the requests and invited users below belong
    std::map<std::string, ClanMemberInfo> m_allianceRequests;
    InviteAllyMessage::List m_inviteMessages;
    std::set<int64_t> m_sentRequests;
    std::deque<int64_t> m_askedAlliances; // in the order of the calls under way
    std::set<std::string> m_invitedUsers;

    Signal<std::shared_ptr<ClanInfo>> m_allianceInfo;
    Signal<Alliances> m_searchAlliance;
    Signal<Alliances> m_suggestedAlliances;
    Signal<const std::string&, bool> m_validateName;
    Signal<> m_requestsChanged;
    Signal<bool> m_acceptInvite;
    Signal<> m_invitesChanged;
    Signal<const std::string&> m_joinError;
    // Windows open and close on these.
    SafeSignal<> m_clanChanged;
    SafeSignal<const std::string&, int> m_memberRoleChanged;

    Subscriptions m_answers;
    PushSubscriptions m_pushes;
    ScopedConnection m_gotGameInfo;
    ScopedConnection m_pushesEnded;
    ScopedConnection m_pushesBegun;
    ScopedConnection m_answersLost;
    ScopedConnection m_homeReady; // the greeting waits for it
};

inline AllianceManager& Alliance()
{
    return *Sl::Get<AllianceManager>();
}
