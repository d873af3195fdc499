/*
 * Checks alliances from both sides: the game's managers, chat and daily quest on one, the test
 * server's records on the other. Driver runs the game with its server, a RawPlayer sends calls as
 * somebody else, and OnServer changes the world directly. Answers and pushes can arrive later, so
 * a test lets the game settle before it looks at what depends on them; signal logs gather what was
 * told since the last Take.
 */
#include "common/network/PushClient.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/player/UserInfo.h"
#include "server/rules/Alliances.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Loner.h"

namespace
{
using State = AllianceManager::RequestState;
using enum AllianceManager::RoleAction;

std::shared_ptr<ClanInfo> Clan()
{
    // Fetched anew on each call, so a test sees the present record; null once the player has no
    // clan.
    return gc()->GetGameInfo().GetClanInfo();
}

void Alone(server::Turn& turn)
{
    server::Leave(turn, turn.player);
    // Zero, so no waiting time bars the next joining; leaving through the game costs an hour, as
    // IsFoundJoinedAndLeft shows.
    turn.player.allianceAvailable = 0;
}

RawPlayer AddFounder(Driver& game)
{
    RawPlayer other = AddLoner(game);
    game.server.Give(other.id, {{1, 1000}});
    return other;
}

std::string With(const char* name, const std::string& id)
{
    // Nothing is escaped, so the value must hold no quotes or backslashes.
    return std::string("{\"") + name + "\":\"" + id + "\"}";
}

/// What the greeting's window does.
void PassGreeting(Driver& game)
{
    // A failure here leaves just this helper; the test that called it goes on.
    ASSERT_TRUE(Alliance().CanShowSplash());
    Alliance().OnSplashShown();
    Alliance().SetRequestShown();
    game.Settle();
}

std::shared_ptr<ClanInfo> Find(Driver& game, const std::string& title)
{
    SignalLog found(Alliance().GetSearchAllianceSignal());
    Alliance().SearchAlliance(title);
    game.Settle();
    // A copy of the first hit, so tests can change it and it does not follow later changes in the
    // game; at(0) throws if nothing was found.
    return std::make_shared<ClanInfo>(found.Take().at(0)->at(0));
}

std::string LastLine()
{
    const auto& lines = Sl::Get<ChatManager>()->AllianceGetDialog();
    return lines.empty() ? "" : lines.back()->FormatMessage();
}
} // namespace

TEST(Alliance, IsFoundedAndLed)
{
    Driver game("grown", Alone);
    SignalLog told(gc()->GetNotificationSignal());
    SignalLog names(Alliance().GetValidateNameSignal());
    for (const std::string& title : Texts{"Ow", std::string(10'000, 'x'), "Owls", "<b>Bold</b>", "Волки 🐺"})
        Alliance().ValidateAllianceName(title);
    // All five titles get an answer, in the order asked, but two are answered without a call to
    // the server.
    EXPECT_EQ(game.Sent("validateAllianceTitle").size(), 3u);
    EXPECT_EQ(names.Take<1>(), (std::vector{false, false, false, false, true}));

    const int64_t gold = gc()->GetGameInfo().GetResource(1);
    Alliance().AllianceCreate("Owls", "", "clan1", true, 0);
    // Asked while the first is still open, so it is turned away at once with T_ONE_MOMENT_PLS; the
    // refusal of the first title comes after that. The lock must then be off, or the third try
    // could not work.
    Alliance().AllianceCreate("Twins", "", "clan1", true, 0);
    game.Settle();
    EXPECT_EQ(told.Take(), (Texts{tr("T_ONE_MOMENT_PLS"), tr("T_ERROR_ALLIANCE_INCORRECT_TITLE")}));
    EXPECT_FALSE(Alliance().IsClanLocked());

    Alliance().AllianceCreate("Волки 🐺", "Howl", "clan2", false, 0);
    game.Settle();
    EXPECT_EQ(Alliance().GetRequestState(), State::Created);
    PassGreeting(game);
    EXPECT_EQ(Clan()->title, "Волки 🐺");
    EXPECT_TRUE(Alliance().IsOwner());
    // The gold was read before the refused attempts, so one price off shows that they cost
    // nothing.
    EXPECT_EQ(gc()->GetGameInfo().GetResource(1), gold - Alliance().GetAllianceCreateCost().at(1));

    // Two ask; one is let in.
    RawPlayer first = AddLoner(game), second = AddLoner(game);
    const std::string ours = With("allianceId", std::to_string(Clan()->id));
    first.Call("allyRequestFromUserSend", ours);
    second.Call("allyRequestFromUserSend", ours);
    game.Settle();
    EXPECT_EQ(Alliance().GetAllianceRequestMap().size(), 2u);
    Alliance().AcceptAllianceRequest(first.id);
    Alliance().DeclineAllianceRequest(second.id);
    EXPECT_EQ(game.Record(second.id).allianceId, "");
    EXPECT_EQ(Clan()->membersCount, 2);
    EXPECT_EQ(LastLine(), tr("T_TEXT_CHAT_JOINED"));

    // The other comes by invitation.
    Alliance().SendInvite({second.id});
    game.Settle();
    second.Call("allyRequestFromAllyAccept", ours);
    game.Settle();
    EXPECT_EQ(Clan()->members.size(), 3u);
    EXPECT_FALSE(Alliance().IsClanLocked()) << "somebody else's arrival is no greeting";

    // A dismissal makes the next one wait; the server's refusal is told, and brings the member back.
    told.Take();
    EXPECT_TRUE(Alliance().DoesMemberHasAccess(Dismiss, first.id));
    Alliance().AllianceDismissMember(second.id);
    // The game does not hold this one back although the wait has begun, so it is the server that
    // refuses it.
    Alliance().AllianceDismissMember(first.id);
    Alliance().GetKickCD();
    game.Settle();
    EXPECT_EQ(told.Take(), (Texts{tr("M_ALLIANCE_MEMBER_DISMISSED"), tr("T_ALLIANCE_REFUSED")}));
    EXPECT_TRUE(Clan()->FindMember(first.id) && !Clan()->FindMember(second.id));
    // The same question was answered with true before the dismissals, and the member is in the
    // clan as before; it is the wait that bars it now.
    EXPECT_FALSE(Alliance().DoesMemberHasAccess(Dismiss, first.id));
    Alliance().ReturnMember(second.id);
    game.Settle();
    EXPECT_FALSE(Alliance().IsMemberReturnable(*Clan()->FindMember(second.id)));

    Alliance().AllianceModify("Wolves", "Howl", "clan3", true, 50);
    game.Settle();
    // Part of the title in any case of letters is enough: wolv finds Wolves.
    EXPECT_EQ(Find(game, "wolv")->minPvpScore, 50);
    Alliance().AllianceModify("Foxes", "Howl", "clan3", true, 50);
    game.Settle();
    EXPECT_EQ(told.Take(), Texts{tr("T_ALLIANCE_CREATE_FAIL")});
    EXPECT_EQ(Clan()->title, "Wolves");

    Alliance().AllianceChangeMemberRole(first.id, 2);
    Alliance().AllianceChangeMemberRole(first.id, 3);
    // Leadership can go to role 3 but not to role 1, so the member is raised before it.
    Alliance().SubstituteOwnerTo(first.id);
    game.Settle();
    EXPECT_EQ(Alliance().GetOwner(), first.id);

    // A deputy may change the description, not the title.
    Alliance().AllianceModify("Mine", "Quiet", "clan3", true, 50);
    // Title and icon are left out of the call though both were given, as the player is no longer
    // the leader.
    EXPECT_EQ(game.Sent("allianceModify").back(), R"({"description":"Quiet","isOpen":true,"minPvpScore":50})");
    Alliance().AllianceDrop();
    EXPECT_NE(game.Record().allianceId, "");
    EXPECT_EQ(told.Take(), Texts{tr("T_ALLIANCE_REFUSED")}) << "only the leader dissolves it";
}

TEST(Alliance, IsFoundJoinedAndLeft)
{
    Driver game("grown", Alone);
    RawPlayer founder = AddFounder(game);
    founder.Call("allianceCreate", R"({"title":"Herons","icon":"clan4","isOpen":true})");
    // Written before the player joins; it has to be in his chat once he is a member.
    founder.Call("allianceSendMessage", R"({"message":"Anybody?"})");
    const auto herons = Find(game, "Her");

    founder.Call("allyRequestFromAllySend", R"({"users":[")" + game.PlayerId() + "\"]}");
    game.Settle();
    ASSERT_EQ(Alliance().GetInvitesCount(), 1);
    // The player has no clan yet, so the rights are checked for the sender within the clan of the
    // invitation.
    EXPECT_TRUE(Alliance().DoesMemberHasAccess(InviteMember, "", 0, Alliance().GetInviteMessages()[0]->alliance,
                                               Alliance().GetInviteMessages()[0]->senderUserId));
    Alliance().DeclineInvite(herons->id);

    SignalLog answers(Alliance().GetAcceptInviteSignal());
    // The invitation was declined, so this call goes out but is answered with false; the second
    // try is turned away while the first is open. The clan is open to everyone, so the plain
    // request below then lets him in, which makes the answers false, true.
    EXPECT_TRUE(Alliance().AcceptInvite(herons));
    EXPECT_FALSE(Alliance().AcceptInvite(herons));
    game.Settle();
    EXPECT_TRUE(Alliance().SendInviteRequest(herons));
    game.Settle();
    EXPECT_EQ(answers.Take(), (std::vector{false, true}));
    EXPECT_EQ(Alliance().GetRequestState(), State::Joined);
    PassGreeting(game);
    EXPECT_FALSE(Alliance().IsRequestToAlliSent(herons->id));
    EXPECT_EQ(Sl::Get<ChatManager>()->AllianceGetDialog().at(0)->message, "Anybody?");

    founder.Call("alliance_setMemberRole", R"({"roleId":"2","userId":")" + game.PlayerId() + "\"}");
    // Closed as well, so that the next player's request waits in the list and is not a joining at
    // once.
    founder.Call("allianceModify", R"({"title":"Storks","isOpen":false})");
    game.Settle();
    EXPECT_EQ(Alliance().GetMemberRole(game.PlayerId()).GetTitle(), "Elder");
    EXPECT_EQ(Clan()->title, "Storks");

    AddLoner(game).Call("allyRequestFromUserSend", With("allianceId", std::to_string(herons->id)));
    game.Settle();
    EXPECT_EQ(Alliance().GetAllianceRequestMap().size(), 1u);
    founder.Call("allianceDismissMember", With("userId", game.PlayerId()));
    game.Settle();
    EXPECT_FALSE(gc()->GetGameInfo().IsInClan());
    EXPECT_TRUE(Alliance().GetAllianceRequestMap().empty());
    founder.Call("allyReturnUser", With("userId", game.PlayerId()));
    game.Settle();
    PassGreeting(game);

    SignalLog told(gc()->GetNotificationSignal());
    SignalLog errors(Alliance().GetJoinErrorSignal());
    Alliance().AllianceLeave();
    // Refused for the hour after leaving; the check at the end passes once that hour is skipped.
    EXPECT_FALSE(Alliance().SendInviteRequest(herons));
    EXPECT_EQ(errors.Take(), Texts{"You can join a clan again in 01:00:00."});
    EXPECT_EQ(game.Record().allianceId, "");
    EXPECT_EQ(told.Take(), Texts{tr("M_ALLIANCE_LEAVED")});
    EXPECT_EQ(LastLine(), "");
    game.Skip(1h);
    EXPECT_TRUE(Alliance().CheckAllianceSutable(herons.get()));
}

TEST(Alliance, ManyPushesAskTheServerOnce)
{
    Driver game("grown");
    for (const auto& [push, call] : {std::pair("alliance.invite", "allyRequestFromAllyGetAll"),
                                     std::pair("alliance.request", "allyRequestFromUserGetAll")})
    {
        const size_t before = game.Sent(call).size();
        for (int i = 0; i < 100; ++i)
            game.server.Push(push, "{}");
        // 100 pushes may cost fewer than 10 calls. The bound is loose, as what matters is that the
        // calls do not grow with each push.
        EXPECT_LT(game.Sent(call).size(), before + 10) << push;
    }
}

TEST(Alliance, ChecksWhoMayJoin)
{
    Driver game("grown", Alone);
    SignalLog errors(Alliance().GetJoinErrorSignal());
    // Each case after the first adds one obstacle, and only the foremost is told: a clan already
    // joined comes before a full one, and that before a low score. The limits themselves: 100
    // points meet a minimum of 100, 19 members leave room, 20 do not.
    const struct
    {
        int members, score;
        const char* title;
        const char* error;
    } cases[] = {{19, 100, "", nullptr},
                 {19, 99, "", "T_NOT_MUCH_CONDITION"},
                 {20, 99, "", "T_ALLIANCE_IS_FULL"},
                 {20, 99, "Owls", "T_ALREADY_IN_ALLIANCE"}};
    for (const auto& test : cases)
    {
        ClanInfo clan;
        clan.membersCount = test.members;
        clan.minPvpScore = 100;
        UserInfo user;
        user.pvpScore = test.score;
        user.allianceTitle = test.title;
        EXPECT_EQ(Alliance().CheckAllianceSutable(&clan, &user), !test.error);
        EXPECT_EQ(errors.Take(), test.error ? Texts{tr(test.error)} : Texts{});
    }
}

// The game asks first, so only a cheat or a race reaches the server's own limit.
TEST(Alliance, TakesNobodyBeyondItsLimit)
{
    Driver game("grown", Alone);
    RawPlayer founder = AddFounder(game), wishing = AddLoner(game), invited = AddLoner(game), last = AddLoner(game);
    // Closed at first, so that the request just below stays open; the clan is opened afterwards to
    // let others join directly.
    founder.Call("allianceCreate", R"({"title":"Herons","icon":"clan4","isOpen":false})");
    const std::string herons = With("allianceId", game.Record(founder.id).allianceId);
    wishing.Call("allyRequestFromUserSend", herons);
    founder.Call("allyRequestFromAllySend", R"({"users":[")" + invited.id + "\"]}");
    founder.Call("allianceModify", R"({"isOpen":true})");
    game.OnServer([&](server::Turn& turn) {
        auto& members = turn.game.world.AllianceOf(*turn.game.world.Find(founder.id))->members;
        // Each round adds one member, so the size makes a new key: with the founder alone it runs
        // from absent1 to absent18, which gives 19. The next to join is the 20th.
        while (members.size() < 19)
            members["absent" + std::to_string(members.size())] = {};
    });
    last.Call("allyRequestFromUserSend", herons);
    EXPECT_NE(game.Record(last.id).allianceId, "");

    // The three ways in, tried on a full clan: joining directly, an accepted request and an
    // accepted invitation.
    AddLoner(game).Call("allyRequestFromUserSend", herons);
    founder.Call("allianceAcceptRequest", With("userId", wishing.id));
    invited.Call("allyRequestFromAllyAccept", herons);
    EXPECT_EQ(game.Record(wishing.id).allianceId, "");
    EXPECT_EQ(game.Record(invited.id).allianceId, "");
    game.OnServer([&](server::Turn& turn) {
        EXPECT_EQ(turn.game.world.AllianceOf(*turn.game.world.Find(founder.id))->members.size(), 20u);
    });
}

TEST(Alliance, RecordAndChatComeAndGoTogether)
{
    Driver game("grown");
    const ChatManager& chat = *Sl::Get<ChatManager>();
    ASSERT_FALSE(chat.AllianceGetDialog().empty());
    Alliance().AllianceDrop(); // only the leader may
    EXPECT_TRUE(chat.AllianceGetDialog().empty());
    game.Settle();
    EXPECT_TRUE(gc()->GetGameInfo().IsInClan());
    EXPECT_FALSE(chat.AllianceGetDialog().empty());

    // Nobody tells him that he was dismissed.
    game.server.FailNext(server::Fault::DyingPush);
    // Waits until the push connection is down, or the dismissal could still be announced.
    game.Until([] { return !Sl::Get<network::IPushClient>()->IsConnected(); });
    game.OnServer(Alone);
    // Nothing but this gift happens after the dismissal, so the news has to come with it.
    game.Give({{1, 1}});
    EXPECT_FALSE(Clan());
    EXPECT_TRUE(chat.AllianceGetDialog().empty());
}

TEST(Alliance, EachRefusalMeansItsOwnRequest)
{
    Driver game("grown", Alone);
    const auto owls = Find(game, "Owls");
    const auto other = std::make_shared<ClanInfo>(*owls);
    other->id = 999;
    // Both are marked closed, here and on the server below, so that each gets a request and not a
    // joining.
    owls->isOpen = other->isOpen = false;
    game.OnServer([](server::Turn& turn) {
        for (auto& [id, clan] : turn.game.world.alliances)
            clan.isOpen = false;
    });
    ASSERT_TRUE(Alliance().SendInviteRequest(other)); // which is gone
    // Both requests are open at once; the refusal of one must not clear the mark of the other.
    ASSERT_TRUE(Alliance().SendInviteRequest(owls));
    game.Settle();
    EXPECT_FALSE(Alliance().IsRequestToAlliSent(other->id));
    EXPECT_TRUE(Alliance().IsRequestToAlliSent(owls->id));

    game.OnServer([&](server::Turn& turn) {
        // After the first joining allianceId is no longer empty, so the player enters just one
        // clan, and not the one he asked.
        for (auto& [id, clan] : turn.game.world.alliances)
            if (id != std::to_string(owls->id) && turn.player.allianceId.empty())
                server::Join(turn, turn.player, clan, 1);
    });
    game.Settle();
    ASSERT_TRUE(Clan());
    EXPECT_FALSE(Alliance().IsRequestToAlliSent(owls->id)) << "the server has dropped it";
}

TEST(Alliance, ALostAnswerDoesNotBarJoiningForGood)
{
    Driver game("grown", Alone);
    const auto owls = Find(game, "Owls");
    game.server.FailNext(server::Fault::MissingResult, 1, "allyRequestFromAllyAccept");
    AllowComplaints();
    ASSERT_TRUE(Alliance().AcceptInvite(owls));
    game.Step(5);
    // Proves that the unanswered call bars others; otherwise the last check would say nothing.
    ASSERT_FALSE(Alliance().SendInviteRequest(owls));

    gc()->Recover(true);
    game.Step(3);
    game.ComeHome();
    game.Skip(16s);
    EXPECT_TRUE(Alliance().SendInviteRequest(owls));
}

TEST(Alliance, GivesUpWaitingForAMembershipThatNeverShows)
{
    Driver game("grown", Alone);
    // The answer claims success while no clan is made, so the record that the game waits for never
    // shows one.
    game.server.SetAnswer("allianceCreate", R"({"result":true})"); // though the title is taken
    const size_t before = game.Sent("getSelfInfo").size();
    Alliance().AllianceCreate("Owls", "", "clan1", true, 0);
    // The limit of 70 rounds, 70 x 16 s = 1120 s, ends the test even if the lock never goes; the
    // game itself gives up after asking 30 times.
    for (int i = 0; i < 70 && Alliance().IsClanLocked(); ++i)
        game.Skip(16s);
    EXPECT_FALSE(Alliance().IsClanLocked());
    EXPECT_EQ(game.Sent("getSelfInfo").size() - before, 30u);
}

TEST(Alliance, RightsGoByBothRoles)
{
    Driver game("grown");
    const auto clan = std::make_shared<ClanInfo>();
    // Roles rise from 1 to 4. A login at 5 counts as long offline, but a member without a login
    // time does not.
    ReadJsonProperty(*clan, JsonHelper::FromString(R"({"id":9,"members":[{"id":"m","allianceRole":1,"lastLoginTime":5},
        {"id":"e","allianceRole":2},{"id":"e2","allianceRole":2},{"id":"d","allianceRole":3},
        {"id":"l","allianceRole":4}]})"));
    EXPECT_TRUE(clan->GetClanMember("m").isLongOffline);
    EXPECT_FALSE(clan->GetClanMember("e").isLongOffline);
    // Rank decides: role 2 dismisses a 1 but not another 2, and the leader cannot dismiss himself.
    // Role 3 may raise a member to 2 but not to its own 3, and the unknown role 77 is refused even
    // to the leader. Someone outside the clan has no right to invite.
    const struct
    {
        const char* actor;
        AllianceManager::RoleAction action;
        const char* target;
        int role;
        bool may;
    } cases[] = {{"e", Dismiss, "m", 0, true},
                 {"e", Dismiss, "e2", 0, false},
                 {"l", Dismiss, "l", 0, false},
                 {"d", ChangeRole, "m", 2, true},
                 {"d", ChangeRole, "e", 3, false},
                 {"l", ChangeRole, "m", 77, false},
                 {"d", Modify, "", 0, true},
                 {"d", ModifyIconTitle, "", 0, false},
                 {"l", Substitute, "d", 0, true},
                 {"l", Substitute, "m", 0, false},
                 {"m", BegPlayerToEnter, "", 0, false},
                 {"stranger", InviteMember, "", 0, false}};
    for (const auto& test : cases)
        EXPECT_EQ(Alliance().DoesMemberHasAccess(test.action, test.target, test.role, clan, test.actor), test.may)
            << test.actor << " " << int(test.action) << " " << test.target;
}

TEST(Alliance, TopsAreOrderedAndEmptyAlliancesLeftOut)
{
    Driver game("grown");
    const TopManager& tops = gc()->GetTopManager();
    EXPECT_EQ(tops.GetTop("allianceTop").size(), 3u);
    EXPECT_FALSE(tops.GetTop("userLeagueScore").empty());
    EXPECT_TRUE(tops.GetTop("unknown").empty());

    // Out of order, and the row of place 2 has no members. The current top drops it and sorts the
    // rest into places 1 and 3, so index 1 holds 3; last week's top keeps all three rows.
    const char* rows = R"({"result":[{"place":3,"membersCount":1},{"place":1,"membersCount":2},{"place":2}]})";
    game.server.SetAnswer("getAllianceTop", rows);
    game.server.SetAnswer("getLastWeekAllianceTop", rows);
    Alliance().GetAllianceTop();
    Alliance().GetAllianceTop();
    Alliance().GetPrevAllianceTop();
    EXPECT_EQ(game.Sent("getAllianceTop").size(), 2u);
    ASSERT_EQ(tops.GetTop("allianceTop").size(), 2u);
    EXPECT_EQ(tops.GetTop("allianceTop")[1].place, 3);
    EXPECT_EQ(tops.GetTop("prevAllianceTop").size(), 3u);
}

TEST(AllianceQuest, CountsStarsAndBeginsAnewEachDay)
{
    Driver game("grown");
    ClanQuestManager& quest = ClanQuest();
    SignalLog begun(quest.GetNewStatusSignal());
    game.OnServer([](server::Turn& turn) {
        server::AddQuestStars(turn, 2);
        server::AddQuestStars(turn, 3);
    });
    game.Settle();
    EXPECT_EQ(quest.GetSelfStars(), 5);
    EXPECT_EQ(quest.SortClanInfoByQuestStars()->members[0].id, game.PlayerId());
    EXPECT_EQ(Clan()->GetClanMember(game.PlayerId()).pvpStarsWeekly, 5);
    EXPECT_EQ(begun.TakeCount(), 0u);

    game.server.Push("alliance.dailyQuest.stars.add", R"({"additionalChest":{"chestId":9,"stars":40},"timestampEnd":)" +
                                                          std::to_string(quest.GetTimestampEnd()) + "}");
    game.Settle();
    std::vector<int> steps;
    for (const Lib::ClanChestStars& chest : quest.GetChestStars())
        steps.push_back(chest.stars);
    EXPECT_EQ(steps, (std::vector{10, 20, 10, 25, 45}));

    // Goes 6 s past the end of the quest: one new quest is announced, and the clan's stars start
    // from 0.
    game.Skip(std::chrono::seconds(quest.GetTimeLeft() + 6));
    EXPECT_EQ(begun.TakeCount(), 1u);
    EXPECT_TRUE(quest.IsLoaded() && !quest.IsEpicRush());
    EXPECT_EQ(quest.GetClanStars(), 0);
}

TEST(Alliance, OutlivesPushesThatMakeNoSense)
{
    Driver game("grown");
    // A copy by value, since the record itself may change with the pushes.
    const ClanInfo before = *Clan();
    const size_t lines = Sl::Get<ChatManager>()->AllianceGetDialog().size();
    for (const char* type :
         {"nobody.knows", "user.state", "alliance.newMember", "alliance.dismissMember", "alliance.changed",
          "alliance.invite", "alliance.request", "alliance.member.changed", "alliance.stars.add",
          "alliance.share.request.add", "alliance.share.request.changed", "alliance.share.request.remove",
          "alliance.dailyQuest.stars.add", "allianceMessage", "globalChat.message.user", "globalChat.message.system",
          "user.notice.new", "league.seasonStart"})
    {
        // The second body has wrong types for known fields, and timestamps at both ends of the
        // signed 64-bit range, where further arithmetic can overflow.
        for (const char* body : {"{}", R"({"userId":"nobody","alliance":7,"user":[],"type":{},"givenUnits":[3],
                                 "timestampEnd":9223372036854775807,"timestamp":-9223372036854775808})"})
            game.server.Push(type, body);
        game.Settle();
        ASSERT_TRUE(Clan() && *Clan() == before) << type;
    }
    EXPECT_EQ(Sl::Get<ChatManager>()->AllianceGetDialog().size(), lines);
}
