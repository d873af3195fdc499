/*
 * Plays through rewarded videos, the offerwall and the native offers with a whole game, a test
 * server and a scripted Java side. JavaSide settings decide how a video ends, and the server's
 * answers decide whether it is rewarded. The tests then compare what the player sees and holds
 * with the server's record. Game time is skipped to get past delays and cooldowns, so the order of
 * skipping, waiting for a video and playing it matters throughout.
 */
#include "ads/AdController.h"
#include "ads/NativeOffers.h"
#include "common/network/Http.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/SpecialOfferDialog.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/treasures/ChestManager.h"
#include "network/GameProtocol.h"
#include "server/rules/Village.h"
#include "tests/play/overlays/Overlays.h"
#include "tests/support/Browser.h"
#include "tests/support/Holdings.h"
#include "tests/support/LogCapture.h"
#include "tests/support/driver/JavaSide.h"

using namespace home_screen;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
constexpr const char* c_earn = "gatelessDeferred_earnAction";
constexpr int c_hour = 3600;

// Skips the delay before a video is offered and then waits until one is loaded. Tests call it
// again before the next video, since a played one is used up.
void AwaitVideo(Driver& game)
{
    game.Skip(11s);
    game.Until([] { return Ad::Controller()->GetState() == Ad::State::Ready; });
}

void OpenChestMenu(Driver& game)
{
    LookAt(game, c_rubyChest);
    game.stage.tap(screen::BoxOf(*OverlayOf(c_rubyChest)).center());
    game.See("T_OPEN_UP");
}

// Puts the first mine under construction on the server, with two hours, or 7200 seconds, left:
// long enough that a half-hour reward shortens the job without ending it.
void BusyMine(server::Turn& turn)
{
    server::Building& mine = FirstOf(turn.player, c_mine);
    mine.completed = false;
    mine.processingType = "build";
    mine.startTime = turn.now;
    mine.completeTime = turn.now + 2 * c_hour;
}

// OnMap gives a reference, while the ad controller takes a pointer.
const GameBuilding* Find(int typeId)
{
    return &OnMap(typeId);
}

TEST(Videos, OneOpensTheRubyChest)
{
    Driver game({.player = "grown", .java = true});
    EXPECT_FALSE(Sl::Get<ChestManager>()->IsRubyChestVisible(false)) << "before the first delay";
    AwaitVideo(game);
    const int64_t before = Held(0);
    OpenChestMenu(game);
    game.Picture("menu");
    game.Tap("T_OPEN_UP");
    game.Until([] { return Ad::Controller()->GetState() == Ad::State::Playing; });
    // Reads the server's record and not the client's holdings, to show that nothing is granted
    // while the video is still playing.
    EXPECT_EQ(game.Record().resources[0], before) << "not before the video's end";

    game.Until([&] { return Held(0) > before; });
    game.Wait(0.5s);
    game.Picture("opened");
    game.Wait(6s);
    // Checked after a further wait, so that a reward paid twice would show up as more than 2.
    EXPECT_EQ(Held(0), before + 2);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_FALSE(Sl::Get<ChestManager>()->IsRubyChestVisible(false));
    EXPECT_THAT(game.Sent("clientStat"),
                Contains(AllOf(HasSubstr(".user.ads_placement_click"), HasSubstr("ruby_chest"))));

    game.Skip(4h);
    game.Until([] { return Sl::Get<ChestManager>()->IsRubyChestVisible(false); });
}

TEST(Videos, TheRubyChestStaysUntilOneWasWatched)
{
    Driver game({.player = "grown", .java = true});
    // Plays one video to the given outcome. The chest has to be there on each call, which is the
    // point of the test: attempts that brought nothing must not hide it.
    const auto open = [&](const char* outcome) {
        JavaSide::Set("answer.video", outcome);
        AwaitVideo(game);
        if (!Sl::Get<ChestManager>()->IsRubyChestVisible(false))
            game.Fail(std::string("No chest for the video that will ") + outcome);
        OpenChestMenu(game);
        game.Tap("T_OPEN_UP");
        game.Wait(3s);
    };
    const int64_t before = Held(0);
    open("fail");
    open("close");
    // The video is watched to its end, but the server grants nothing. The player gets a message,
    // and the chest remains for another try.
    game.server.SetAnswer("chestFarmDeferred", "null");
    open("reward");
    game.Tap("SmallDialog", "T_OK");
    game.server.SetAnswer("chestFarmDeferred", "");
    // Three attempts, failed, closed and refused, have brought no rubies.
    EXPECT_EQ(Held(0), before);

    open("reward");
    EXPECT_EQ(Held(0), before + 2);
    AwaitVideo(game);
    EXPECT_FALSE(Sl::Get<ChestManager>()->IsRubyChestVisible(false));
}

TEST(Videos, AWatchedOneIsPaidThoughTheLineBreaksBeforeItsClaim)
{
    Driver game({.player = "grown", .java = true});
    AwaitVideo(game);
    const int64_t before = game.Record().resources[0];
    OpenChestMenu(game);
    game.Tap("T_OPEN_UP");
    game.Until([] { return Ad::Controller()->GetState() == Ad::State::Playing; });
    // The line breaks in mid-play, so the video ends while the client has no connection through
    // which to claim the reward.
    gc()->GetProtocol()->BreakProtocol();
    game.Until([] { return Ad::Controller()->GetState() != Ad::State::Playing; });
    game.Tap("DisconnectedDialog", "m_closeButton");
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();
    // The claim has to outlive the disconnection and reach the server once the player is home
    // again; the record must show it paid exactly once.
    EXPECT_EQ(game.Record().resources[0], before + 2);
}

TEST(Videos, OnlyAWatchedOneSpeedsUpABuilding)
{
    Driver game({.player = "grown", .prepare = BusyMine, .java = true});
    const auto end = [&] {
        // A copy of the record is taken because FirstOf refers into the player it is given; the
        // time is returned by value and outlives it.
        server::Player player = game.Record();
        return FirstOf(player, c_mine).completeTime;
    };
    const auto play = [&](const char* outcome) {
        JavaSide::Set("answer.video", outcome);
        AwaitVideo(game);
        // Drops the selection left by the previous round, so that the tap selects the mine afresh
        // and brings up its buttons.
        Layer().SelectBuilding(nullptr);
        game.TapBuilding(c_mine);
        game.Tap("T_FYBER_ACCELERATE");
        game.Wait(3s);
    };
    const int64_t before = end();

    play("fail");
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("ad.aborted")));
    play("close");
    // Both attempts asked the server for permission before playing, but neither sent the claim
    // that follows a watched video, so the completion time stays as it was.
    EXPECT_EQ(game.Sent("accelerateBuildingDeferred").size(), 2u);
    EXPECT_THAT(game.Sent(c_earn), IsEmpty());
    EXPECT_EQ(end(), before);

    Ad::Controller()->PrepareAd();
    EXPECT_EQ(Ad::Controller()->GetState(), Ad::State::Ready);
    EXPECT_FALSE(Ad::Controller()->CanBeAccelerated(Find(c_mine))) << "during the cooldown";
    // Passes the cooldown. Without this the next attempt would be refused although a video is
    // ready.
    game.Skip(180s);
    play("reward");
    // The reward is half an hour: of the 7200 seconds at the start, the job loses 1800.
    EXPECT_EQ(end(), before - c_hour / 2);
    Layer().SelectBuilding(nullptr);
    game.See("AdNotificationDialog", "30 min");
    game.Wait(1s);
    game.Picture("notice");
    // The notice is not tapped away here and has to vanish by itself.
    game.Wait(15s);
    EXPECT_FALSE(game.Sees("AdNotificationDialog"));
}

TEST(Videos, FiveADaySpeedUpJobs)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         BusyMine(turn);
                         // The job must outlast the whole test: 72 hours less half an hour for the
                         // video and 24 for the absence still leave more than 47.
                         FirstOf(turn.player, c_mine).completeTime = turn.now + 72 * c_hour;
                         // With four used up, the single video below is the fifth and last of the
                         // day.
                         turn.player.accelerations = 4;
                     },
                 .java = true});
    AwaitVideo(game);
    Ad::Controller()->PlayAd(Ad::Placement::Boost, Find(c_mine));
    game.See("AdNotificationDialog", "30 min");
    game.Tap("AdNotificationDialog", "m_buttonClose");
    // Longer than the 180 seconds of cooldown, so the refusal that follows comes from the daily
    // limit.
    game.Skip(200s);
    game.Wait(15s);
    EXPECT_FALSE(Ad::Controller()->CanBeAccelerated(Find(c_mine)));
    EXPECT_TRUE(Sl::Get<ChestManager>()->IsRubyChestVisible(false)) << "that has its own pause";

    // A day away renews the allowance, and the same mine can be sped up again.
    game.LeaveFor(24h);
    game.Until([&] { return game.IsHome(); });
    AwaitVideo(game);
    EXPECT_TRUE(Ad::Controller()->CanBeAccelerated(Find(c_mine)));
}

TEST(Videos, SpeedUpResearchHeroesAndTraining)
{
    const auto prepare = [](server::Turn& turn) {
        server::Player& player = turn.player;
        // A quarter of an hour is less than one reward, so a single video finishes the research,
        // while the hero's two hours are merely shortened. That is why the notices differ.
        player.researches = {{FirstOf(player, BuildingTypes::c_forge).id, 1, 0, 2, turn.now, turn.now + c_hour / 4}};
        player.heroes.front().availableTimestamp = turn.now + 2 * c_hour;
    };
    Driver game({.player = "grown", .prepare = prepare, .java = true});
    // A failed ASSERT leaves just this lambda, not the test, so the later calls would still run.
    const auto watch = [&](int typeId, const char* notice) {
        AwaitVideo(game);
        ASSERT_TRUE(Ad::Controller()->CanBeAccelerated(Find(typeId))) << typeId;
        Ad::Controller()->PlayAd(Ad::Placement::Boost, Find(typeId));
        game.Wait(1s);
        Ad::Controller()->PrepareAd(); // a new key in mid-play must not lose the reward
        game.See("AdNotificationDialog", notice);
        game.Wait(1s);
        game.Picture(std::to_string(typeId));
        game.Tap("AdNotificationDialog", "m_buttonClose");
        game.SeeNo("AdNotificationDialog");
        // Gets the cooldown over with for the next call.
        game.Skip(180s);
    };
    watch(BuildingTypes::c_forge, "The research is done!");
    EXPECT_THAT(game.Record().researches, IsEmpty());
    watch(BuildingTypes::c_tavern, "30 min");

    EXPECT_FALSE(Ad::Controller()->CanBeAccelerated(Find(BuildingTypes::c_barracks))) << "nobody trains";
    game.OnServer([](server::Turn& turn) { turn.player.resources[2] = 50'000; });
    game.Give({{2, 1}});
    ArmyManager& armies = Armies();
    const int unit = *armies.GetUnits(1).begin();
    // Trains until at least 120 seconds are queued. The limit of 30 units ends the loop even if
    // the queue stops growing.
    for (int i = 0; i < 30 && armies.GetActiveQueueTime() < 120; ++i)
        armies.Enqueue(1, unit, false, false);
    game.Skip(3s);
    watch(BuildingTypes::c_barracks, "T_FYBER_ARMY_FINISHED");
    EXPECT_EQ(armies.GetActiveQueueTime(), 0);
}

TEST(Videos, NonePlaysWithoutTheServersConsent)
{
    Driver game({.player = "grown", .prepare = BusyMine, .java = true});
    JavaSide::Set("ads.videos", "false");
    game.Skip(11s);
    // Without videos on the Java side the state settles at NoAd; once they are back, the
    // controller recovers by itself.
    EXPECT_EQ(Ad::Controller()->GetState(), Ad::State::NoAd);
    JavaSide::Set("ads.videos", "true");
    AwaitVideo(game);

    game.server.SetAnswer("accelerateBuildingDeferred", "null");
    Heard events(Ad::Controller()->GetStateSignal());
    Ad::Controller()->PlayAd(Ad::Placement::Boost, Find(c_mine));
    game.See("SmallDialog", "T_AD_CANNOT_BE_REWARDED");
    game.Picture("refused");
    // The refusal is told by two events, and the last one returns the controller to Ready, so the
    // loaded video is not lost.
    EXPECT_EQ(events.count, 2);
    EXPECT_EQ(events.last, std::tuple(Ad::Event::PlaybackAborted, Ad::State::Ready));

    // An id other than the current player's switches the controller off.
    Ad::Controller()->SetUserId("somebody else");
    EXPECT_FALSE(Ad::Controller()->IsEnabled());
}

TEST(Offerwall, ALongStayIsAnsweredWithAPromise)
{
    Driver game({.player = "grown", .java = true});
    AwaitVideo(game);
    ASSERT_TRUE(Ad::Controller()->IsOfferwallEnabled());
    EXPECT_TRUE(OfferNetwork().IsSpecialOfferVisible());
    Heard closed(Ad::Controller()->GetOfferwallClosedSignal());
    // The shorter stay comes first, because the dialog that the longer one opens would otherwise
    // still be seen. Eight seconds bring no promise, ten do; the wait of 11 seconds outlasts both.
    for (const int stay : {8, 10})
    {
        JavaSide::Set("ads.offerwallSeconds", std::to_string(stay));
        Ad::Controller()->ShowOffers(Ad::Placement::PromoIcon);
        game.Wait(11s);
        EXPECT_EQ(game.Sees("WaitRubiesDialog"), stay == 10);
    }
    // The closing is signalled after both stays, with or without a dialog.
    EXPECT_EQ(closed.count, 2);
}

void TapOffersCitizen(Driver& game)
{
    const GameObject* citizen = gc()->GetHomeMap()->GetUnitByType(506);
    // On failure this returns from the helper alone, and the calling test goes on.
    ASSERT_TRUE(citizen);
    Layer().LookAtIso(citizen->GetIsoPos());
    // Lets the view arrive at the citizen before the position of its overlay on the screen is
    // measured.
    game.Step(2);
    game.stage.tap(
        screen::BoxOf(*Layer().GetCompositeObjectView(citizen)->GetComponent<ObjectOverlayAspect>()->GetOverlay())
            .center());
}

TEST(NativeOffers, AreLeafedThroughAndOpenWhereThePlayerLeftOff)
{
    Driver game({.player = "grown", .java = true, .screen = Driver::c_narrow});
    // Has to be in place before an offer is tapped, for the opened page to be recorded.
    Browser::Install();
    AwaitVideo(game);
    TapOffersCitizen(game);
    game.See("SpecialOfferDialog", "Earn 120 rubies");
    EXPECT_FALSE(game.Sees("m_buttonLeft"));
    game.Tap("m_buttonRight");
    game.SeeNo("Try Puzzle Harbour");
    // The icon is loaded after the window has appeared; its node gets a child when it is there,
    // and the loader then has to be hidden.
    game.Until([&] { return game.See("SpecialOfferItem", "m_nodeForIcon").childCount() == 1; });
    EXPECT_FALSE(game.Sees("m_spriteLoader"));
    game.Picture("second");
    game.Tap("Earn 15 rubies");
    EXPECT_THAT(Browser::pages, testing::ElementsAre(testing::EndsWith("/offers/1")));
    game.Tap("m_buttonLeft");
    game.SeeNo("m_buttonLeft");
    game.Back();

    TapOffersCitizen(game);
    game.See("SpecialOfferDialog", "Tell us what you like");
    game.Tap("m_buttonRight");
    game.SeeNo("m_buttonRight");

    // A second page that arrives while the window stands open at the last offer. The shown offer
    // stays, and the button to the right returns and leads to the new one.
    const std::string body = R"({"response":{"total":4,"page":2,"offers":[{"offerId":4,"title":"Late","rewards":1}]}})";
    OfferNetwork().OnResponse(true, {.m_data = {body.begin(), body.end()}, .m_headers = {}, .m_code = 200},
                              HttpRequest("https://offers"));
    game.See("Watch a trailer");
    game.Tap("m_buttonRight");
    game.See("Late");
}

TEST(NativeOffers, WithoutAnyNoWindowAppears)
{
    Driver game({.player = "grown", .start = false});
    game.Start();
    // Has to be sent before the player comes home, as the test relies on this empty page taking
    // the place of the first.
    OfferNetwork().RequestOffers(2); // which is empty, and in place of the first
    game.ComeHome();
    game.Until([] { return !OfferNetwork().IsOffersLoading(); });
    // Announced before the window is requested, since that is when the complaint is made.
    ExpectComplaint("no special offers");
    SpecialOfferDialog::Show();
    game.Step(2);
    EXPECT_FALSE(Dialogs().GetCurrentDialog());
}

TEST(Offerwall, TheCitizenShowsTheOffersAndLeadsToIt)
{
    Driver game({.player = "grown", .java = true});
    AwaitVideo(game);
    TapOffersCitizen(game);
    game.See("SpecialOfferDialog", "Try Puzzle Harbour");
    game.Picture("offers");
    Heard closed(Ad::Controller()->GetOfferwallClosedSignal());
    // Two rounds show that the window of offers is still usable after the offerwall closes. The
    // count runs on, so the second round waits for 2.
    for (const int times : {1, 2})
    {
        game.Tap("T_OPEN_OFFERWALL");
        game.Until([&] { return closed.count == times; });
    }
}

TEST(NativeOffers, ComeByPagesAndSurviveBadAnswers)
{
    const LogCapture log;
    Driver game("grown");
    NativeOffers& offers = OfferNetwork();
    ASSERT_EQ(offers.GetOffersCount(), 3u);
    EXPECT_THAT(offers.GetOffer(0).description, HasSubstr("get 120 rubies"));
    EXPECT_EQ(log.Count("requesting offers page 1"), 1);
    // Neither the key nor the signature of the request may appear in the log, although the request
    // itself is logged.
    EXPECT_EQ(log.Count(ads::GetAppKey()) + log.Count("Signature="), 0);

    // Builds a page with three entries, of which one can be used: a number and an empty object
    // come first, and the last has an id but a reward far beyond the range of integers.
    const auto page = [](const std::string& number, int id) {
        return R"({"response":{"total":250,"page":)" + number + R"(,"offers":[7,{},{"offerId":)" + std::to_string(id) +
               R"(,"rewards":1e99}]}})";
    };
    // The counts carry over from case to case, so the order is fixed. Broken answers and those
    // with an error code leave the 3 offers and give no signal. Id 2 is known already, which is
    // signalled but adds nothing. Ids 10, 11 and 12 bring the count to 4, 5 and 6.
    const struct
    {
        std::string body;
        size_t count;
        int received;
        bool goesOn = false;
    } cases[] = {{"", 3, 0},
                 {"[]", 3, 0},
                 {R"({"errorCode":5,"response":{"offers":[{"offerId":9}]}})", 3, 0},
                 {page("1", 2), 3, 1}, // nothing new
                 {page("9000000000000000000", 10), 4, 1},
                 {page("-7", 11), 5, 1},
                 {page("1", 12), 6, 1, true}};
    for (const auto& one : cases)
    {
        Heard received(offers.GetOfferReceivedConnection());
        HttpResponse response{.m_data = {one.body.begin(), one.body.end()}, .m_headers = {}, .m_code = 200};
        offers.OnResponse(true, response, HttpRequest("https://offers"));
        // A further page is requested just in the last case, where the page number is sensible,
        // the offer is new and the total of 250 is not reached. Page numbers out of range must not
        // start a request, nor may a page without news, or loading might never end.
        EXPECT_EQ(offers.IsOffersLoading(), one.goesOn) << one.body;
        // Lets the follow-up request finish, so that its answer cannot disturb the next case.
        game.Until([&] { return !offers.IsOffersLoading(); });
        EXPECT_EQ(offers.GetOffersCount(), one.count) << one.body;
        EXPECT_EQ(received.count, one.received) << one.body;
    }
}
} // namespace
