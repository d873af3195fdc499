/*
 * Plays the clan's requests for fighters through the client's managers against the test server.
 * Driver holds the game and that server, and RawPlayer is another member who calls the server
 * directly, so gifts and requests reach the client from outside. A test acts, lets the traffic
 * through with Settle, Step or Wait, and then compares the client's view with the server's record.
 * SignalLog gathers what a signal emits and Take empties it, so a check sees what came since the
 * one before.
 */
#include "common/network/PushClient.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/HomeSceneLifeHandler.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/mail/MessageManager.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Driver.h"

namespace
{
// GivesFighter writes this id as a literal in its JSON, so the two have to change together.
constexpr int c_fighter = 1;

// Gives an empty pointer when the client's list holds no request of that user.
ClanHelpManager::Request RequestOf(const std::string& userId)
{
    const auto found = std::ranges::find(ClanHelp().GetRequests(), userId, &ClanHelpRequest::userId);
    return found != ClanHelp().GetRequests().end() ? *found : nullptr;
}

// Skips the client's own checks, so a false here is the server's refusal.
bool GivesFighter(RawPlayer& giver, const std::string& to)
{
    return server::Bool(giver.Call("alliance_sharing_giveUnits",
                                   R"({"units":[{"id":1,"amount":1,"armyId":1}],"userId":")" + to + "\"}"),
                        "result");
}
} // namespace

TEST(ClanHelp, ThePlayerAsksAndReceives)
{
    Driver game("grown");
    RawPlayer other = game.AddPlayer();
    ClanHelp().RpcSendRequest("<img src='x'/> Помогите 🙏", false);
    // The first request still stands, so this one has to stop in the client: one call is counted
    // as sent.
    ClanHelp().RpcSendRequest("Again", false);
    EXPECT_EQ(game.Sent("alliance_sharing_addRequest").size(), 1u);
    const auto request = RequestOf(game.PlayerId());
    ASSERT_TRUE(request);
    // Markup characters are held escaped, while the slash, the Cyrillic letters and the emoji stay
    // as typed.
    EXPECT_EQ(request->message, "&lt;img src=&apos;x&apos;/&gt; Помогите 🙏");
    EXPECT_EQ(request->CalcState(), ClanHelpRequest::OwnRequest);
    EXPECT_EQ(request->limitSlots, ClanHelp().GetCapacity());

    // One home scene takes another's place: the one that goes doesn't silence the news.
    HomeSceneLifeHandler{};
    SignalLog told(gc()->GetNotificationSignal());
    // Settle lets the first gift arrive by itself, yet a single notice names the sum, 1 + 1 = 2.
    EXPECT_TRUE(GivesFighter(other, game.PlayerId()));
    game.Settle();
    EXPECT_TRUE(GivesFighter(other, game.PlayerId()));
    game.Wait(2s);
    EXPECT_EQ(told.Take(), Texts{"Fighters from your clan: 2"});
    EXPECT_EQ(ClanHelp().GetClanArmySlots(), request->receivedSlots);

    ClanHelp().EnableNotifications(false);
    EXPECT_TRUE(GivesFighter(other, game.PlayerId()));
    game.Wait(2s);
    EXPECT_EQ(told.Take(), Texts{});
    // The gift that came while notices were off is told once the units are read again: as 1, not
    // as the total of 3.
    ClanHelp().EnableNotifications(true);
    ClanHelp().RpcGetClanUnits();
    game.Wait(2s);
    EXPECT_EQ(told.Take(), Texts{"Fighters from your clan: 1"});
    EXPECT_EQ(ClanHelp().GetUnits().at(0)->amount, 3u);

    const int64_t rubies = gc()->GetGameInfo().GetResource(0), price = ClanHelp().GetRequestCost();
    EXPECT_GT(price, 0);
    ClanHelp().SkipRequestCooldown();
    ClanHelp().RpcSendRequest("More", true);
    game.Settle();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies - price);
    EXPECT_EQ(RequestOf(game.PlayerId())->message, "More");

    game.Skip(8h + 2s);
    game.Wait(1.5s);
    EXPECT_TRUE(ClanHelp().GetRequests().empty());
}

TEST(ClanHelp, ThePlayerGives)
{
    Driver game("grown");
    ClanHelp().MarkAllAsRead();
    game.Skip(5s);
    RawPlayer other = game.AddPlayer();
    other.Call("alliance_sharing_addRequest", R"({"message":"Help","skipCooldown":true})");
    EXPECT_GT(game.Record(other.id).helpAvailable, 0) << "there was nothing to skip";
    const auto request = RequestOf(other.id);
    ASSERT_TRUE(request);
    EXPECT_EQ(ClanHelp().GetUnreadMsgCount(), 1);

    // A push that comes after the list which holds it.
    const size_t count = ClanHelp().GetRequests().size();
    // Names the same user and creation time as the request already held, so it must not add a
    // second entry.
    game.server.Push("alliance.share.request.add", R"({"userId":")" + other.id + R"(","createTimestamp":)" +
                                                       std::to_string(request->createTimestamp) + "}");
    game.Settle();
    EXPECT_EQ(ClanHelp().GetRequests().size(), count);

    // Opening the second request has to fold the first one.
    ClanHelp().ToggleRequest(ClanHelp().GetRequests().front()->userId, true);
    ClanHelp().ToggleRequest(other.id, true);
    EXPECT_EQ(request->CalcState(), ClanHelpRequest::OpenExpanded);
    EXPECT_EQ(ClanHelp().GetRequests().front()->CalcState(), ClanHelpRequest::OpenCollapsed);

    SignalLog given(ClanHelp().GetUnitsDotatedConnection());
    SignalLog returned(ClanHelp().GetRevertToGiveSignal());
    EXPECT_FALSE(ClanHelp().GiveUnit(other.id, c_fighter, 10'000, 1));
    const int owned = Armies().GetUnitInfo(1, c_fighter).ready;
    // The army's state is asked for before the gift, so its answer still counts the fighter as
    // present. It must not bring the count back up to owned.
    Armies().RequestCake();
    game.Step();
    ASSERT_TRUE(ClanHelp().GiveUnit(other.id, c_fighter, 1, 1));
    game.Step();
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).ready, owned - 1) << "that answer was older";
    EXPECT_EQ(game.Record(other.id).helpUnits.at(0).amount, 1);
    EXPECT_EQ(given.Take().at(0).at(c_fighter), 1);
    EXPECT_EQ(request->receivedSlots, 0u) << "the own give is the card's to book";

    // Refused, and the record never held it.
    game.OnServer([](server::Turn& turn) { turn.game.world.AllianceOf(turn.player)->help.clear(); });
    const int ready = Armies().GetUnitInfo(1, c_fighter).ready;
    // True here means that the gift was sent; the refusal follows with the answer. The fighter
    // then returns to the army, and the revert signal fires instead of the given one.
    ASSERT_TRUE(ClanHelp().GiveUnit(other.id, c_fighter, 1, 1));
    game.Settle();
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).ready, ready);
    EXPECT_EQ(returned.Take().at(0).at(c_fighter), 1);
    EXPECT_EQ(given.TakeCount(), 0u);
    EXPECT_EQ(request->receivedSlots + request->donated, 0u);
    EXPECT_EQ(request->CalcState(), ClanHelpRequest::OpenExpanded);

    ExpectComplaint("ClanHall lvl 99 capacity is not defined");
    EXPECT_EQ(ClanHelp().GetCapacityForLevel(99), 0u);
}

TEST(ClanHelp, AMemberGivesNoMoreThanAllowed)
{
    Driver game("grown");
    RawPlayer other = game.AddPlayer();
    ClanHelp().RpcSendRequest("Help", false);
    game.Settle();
    game.OnServer([](server::Turn& turn) {
        auto& request = turn.game.world.AllianceOf(turn.player)->help.back();
        // The exchange checks that the old limit for one member lay below the request's slots, and
        // lowers it to 2. The third gift then fails on that limit while the request has room, as
        // the other member's gift proves.
        EXPECT_GT(request.limitSlots, std::exchange(request.donateLimit, 2));
    });
    EXPECT_TRUE(GivesFighter(other, game.PlayerId()));
    EXPECT_TRUE(GivesFighter(other, game.PlayerId()));
    EXPECT_FALSE(GivesFighter(other, game.PlayerId()));
    RawPlayer third = game.AddPlayer();
    EXPECT_TRUE(GivesFighter(third, game.PlayerId())) << "the limit is each member's own";
}

TEST(ClanHelp, KnowsNoCapacityWithoutItsRules)
{
    Driver game("grown");
    const ClanHelpManager unread(wiring::Protocol(), Sl::Get<network::IPushClient>());
    ExpectComplaint("capacity is not defined");
    EXPECT_EQ(unread.GetCapacityForLevel(1), 0u);
    EXPECT_EQ(unread.GetMaxCapacity(), 0u);
}

// The sanitizers judge this one.
TEST(AllianceManagers, LeaveNoHandlerOrTimerBehind)
{
    Driver game("grown");
    auto* pushes = Sl::Get<network::IPushClient>();
    // The temporary owner dies at the end of the statement, so each manager is gone before its
    // answer arrives. The pushes and the wait below then reach whatever it left connected.
    std::make_unique<AllianceManager>(wiring::Protocol(), pushes, gc()->GetGotGameInfoSignal())->GetAllianceTop();
    std::make_unique<OnlineAssaultManager>(wiring::Protocol(), pushes)->GetBattleActive();
    std::make_unique<MessageManager>(wiring::Protocol(), pushes)->GetNotices();
    std::make_unique<ClanHelpManager>(wiring::Protocol(), pushes)->UpdateRequests();
    for (const char* type :
         {"battle.start", "battle.end", "alliance.share.request.remove", "alliance.member.changed", "user.notice.new"})
        game.server.Push(type, "{}");
    game.Settle();
    game.Wait(2s);
}
