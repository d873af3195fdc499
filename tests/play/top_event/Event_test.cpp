// The top event around its tournament, and in the village.

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/HomeMapController.h"
#include "server/Calendar.h"
#include "server/rules/Stock.h"
#include "tests/play/top_event/Festival.h"
#include "top_event/ElixirSaleDialog.h"
#include "top_event/TopEventEndDialog.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventPromoDialog.h"

namespace
{
ON_BOTH_SCREENS(TopEventStub);

TEST_P(TopEventStub, StandsInForTheTournamentBeforeThePlayerCanJoin)
{
    // A tent of level 1 gets only the rules; the tests of the tournament itself pitch one of level
    // 4.
    Driver game({.player = "largest", .prepare = [](server::Turn& turn) { PitchTent(turn, 1); }, .screen = GetParam()});
    OpenFromMenu(game, c_pavilion, "T_TOURNAMENT");
    game.See("TopEventStub", "T_EVENT_TOURNEY_RULE");
    game.Wait(0.5s);
    game.Picture("rules");
    EXPECT_EQ(game.Text("m_labelPlaces1"), "1");
    // Places that win the same share one row, so the second row stands for two of them.
    EXPECT_EQ(game.Text("m_labelPlaces2"), "2 - 3");
    EXPECT_EQ(game.Text("m_labelX2"), "x3");
    game.Tap("TopEventStub", "m_node2");
    game.See("TopEventGiftsCarousel", "T_LOOTBOX_CAROUSEL");
    // The first key closes the carousel and the second one the rules. Without settling between
    // them, the second could come while the carousel is still closing.
    game.Back();
    game.Settle();
    game.Back();
    game.SeeNo("TopEventStub");
}

ON_BOTH_SCREENS(TopEventEnd);

/// Until the event is over, and home again.
void SitOut(Driver& game)
{
    const int64_t end = TopEvent().GetEventBuildingExpireTimestamp();
    // A minute past the end is spent away from the game, so the player learns of the end on coming
    // home.
    game.LeaveFor(Driver::Seconds(gc()->GetTimeLeft(end) + 60));
    game.Until([&] { return game.IsHome(); });
    game.Settle();
}

TEST_P(TopEventEnd, BringsALetterWithThePrizes)
{
    Driver game(
        {.player = "largest", .prepare = [](server::Turn& turn) { PitchTent(turn, 12); }, .screen = GetParam()});
    SitOut(game);
    // The letter is asked for directly, and the return value tells whether there was one to show.
    ASSERT_TRUE(TopEventEndDialog::ShowTournament());
    game.See("TopEventEndDialog", "T_GLORY_HERO");
    // A back key during the unfolding must be ignored, or a player in a hurry would miss the
    // prizes.
    game.Back();
    game.Wait(1s);
    EXPECT_TRUE(game.Sees("TopEventEndDialog")) << "it is still unfolding";
    game.Wait(3s);
    game.Picture("prizes");
    EXPECT_EQ(game.Text("m_labelPlace"), "You have taken place 1 in the festival's tournament.");
    game.Tap("TopEventEndDialog", "m_buttonRating");
    // The player's row is found by his caption, and its level is the 12 that his tent was given
    // above.
    EXPECT_EQ(game.Text(game.Record().caption, "m_labelLevel"), "12");
    game.Picture("rating");
    game.Back();
    // Taking the prizes closes the letter and leads to the shop, where the pennant can be found.
    game.Tap("TopEventEndDialog", "m_buttonTake");
    game.See("Shop2Dialog", "Festival pennant");
    EXPECT_FALSE(game.Sees("TopEventEndDialog"));
    game.Back();
    game.Settle();
    // Once the prizes are taken there is no letter left, so the same call now returns false.
    EXPECT_FALSE(TopEventEndDialog::ShowTournament()) << "they are his";
}

TEST(TopEventEndLater, TheRankingIsTheNextEvents)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 12); });
    SitOut(game);
    // An hour later the next event is running, as the line below makes sure. The ranking now
    // belongs to it, so the letter still offers the prizes but no longer the rating.
    game.Skip(1h);
    ASSERT_TRUE(TopEvent().GetPromoInfo(true));
    ASSERT_TRUE(TopEventEndDialog::ShowTournament());
    game.See("TopEventEndDialog", "m_buttonTake");
    EXPECT_FALSE(game.Sees("TopEventEndDialog", "m_buttonRating"));
    game.Picture("letter");
}

/// Lets the event end under an open window.
void EndEvent(Driver& game)
{
    // An event must be running, since its info is dereferenced without a check. The five seconds
    // carry the clock past the end, and the wait gives the open window time to notice.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 5));
    game.Wait(2s);
}

TEST(TopEventEndsUnder, TheGifts)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 5); });
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.See("TopEventGifts");
    EndEvent(game);
    EXPECT_FALSE(game.Sees("TopEventGifts"));
}

TEST(TopEventEndsUnder, TheUpgrade)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 5); });
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    game.See("UpgradeDialog");
    EndEvent(game);
    EXPECT_FALSE(game.Sees("UpgradeDialog"));
}

TEST(TopEventEndsUnder, TheUpgradeThatSleepsUntilTheNextOne)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 5); });
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    // One jump of 3,700 seconds past the end lands in the next event. The window never sees a
    // moment without an event, so it can't rely on whether one is running, and must still close.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 3700));
    game.Wait(2s);
    ASSERT_TRUE(TopEvent().IsEnabled());
    EXPECT_FALSE(game.Sees("UpgradeDialog"));
}

TEST(TopEventEndsUnder, TheRules)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 1); });
    OpenFromMenu(game, c_pavilion, "T_TOURNAMENT");
    game.See("TopEventStub");
    EndEvent(game);
    // Unlike the gifts and the upgrade, the rules stay open and say that the contest is over,
    // until the player leaves them.
    game.See("TopEventStub", "T_CONTEST_ENDED");
    game.Back();
    game.SeeNo("TopEventStub");
}

TEST(TopEventEndsUnder, TheNews)
{
    Driver game("largest");
    Dialogs().PushDialog(TopEventPromoDialog::Create());
    game.See("TopEventPromoDialog");
    EndEvent(game);
    // The news stay open past the end too, but their button must now only close them: a tent for a
    // finished event is not to be offered.
    game.Tap("T_EVENT_NEWS_BUILD");
    game.SeeNo("TopEventPromoDialog");
    EXPECT_FALSE(game.Sees("Shop2Dialog"));
}

TEST(TopEventEndsUnder, TheElixirsOffer)
{
    Driver game({.player = "largest", .prepare = [](server::Turn& turn) { PitchTent(turn, 5); }, .java = true});
    // The offer has to wait until the store is populated.
    game.Until([] { return Store().IsPopulated(); });
    const int64_t end = TopEvent().GetPromoInfo(true)->end;
    // Stops 600 seconds before the end, while there is still something to offer.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(end) - 600));
    ASSERT_TRUE(ElixirSaleDialog::Show(true));
    game.See("ElixirSaleDialog");
    EndEvent(game);
    EXPECT_FALSE(game.Sees("ElixirSaleDialog"));
}

TEST(TopEventNewsInAHurry, CanStillBeLeftAfterABackKeyThatCameTooEarly)
{
    Driver game("largest");
    Dialogs().PushDialog(TopEventPromoDialog::Create())->onKeyBackPressed(); // it comes on show in the next frame
    game.Settle();
    // The early key must not leave the dialog deaf to later ones.
    game.Back();
    game.Back();
    game.SeeNo("TopEventPromoDialog");
}

TEST(AnotherTopEvent, HasItsOwnLookAndGifts)
{
    // Counted from the driver's usual starting time, 30 days on, where another event with its own
    // directory is running.
    const int64_t nextSeason = Driver::Options().time + 30 * 86400;
    Driver game({.player = "largest", .prepare = [](server::Turn& turn) { PitchTent(turn, 5); }, .time = nextSeason});
    EXPECT_EQ(TopEvent().GetPromoDirectory(), "winter/");
    Dialogs().PushDialog(TopEventPromoDialog::Create());
    game.Picture("news");
    // With a tent pitched the news lead to the gifts; without one their button offers to build it.
    game.Tap("T_EVENT_NEWS_BTN");
    game.See("TopEventGifts");
    game.SeeNo("TopEventPromoDialog");
    game.Back();
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.Wait(0.5s);
    game.Picture("gifts");
    // The tent is at level 5, so this gift is still ahead of the player and its tile bears the
    // level that it needs.
    game.Tap("TopEventGifts", "Level 10");
    game.See("TopEventGiftsCarousel", "Crystal eye");
    game.Back();
    game.Settle();
    game.Back();
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    game.Picture("upgrade");
}

TEST(Letters, WaitForTheirGifts)
{
    Driver game("largest", [](server::Turn& turn) { Add(turn, c_present); });
    // Ten seconds past the end of the current event, taken from the server's calendar.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(server::CurrentEventInterval(gc()->GetTime(0)).end) + 10));
    // The letter may open before its gifts are there; it then has no button to take them.
    ASSERT_TRUE(TopEventEndDialog::ShowGifts("HARVEST"));
    game.Wait(3s);
    EXPECT_FALSE(game.Sees("TopEventEndDialog", "m_buttonTake")) << "there is nothing yet";
    // Collecting the present brings the gifts, and the open letter must show its button without
    // being opened again.
    Sl::Get<GiftBuildingsManager>()->FarmBuilding(OnMap(c_present).GetServerId());
    game.See("TopEventEndDialog", "m_buttonTake");
    game.Wait(1s);
    game.Picture("gifts");
    game.Back();
    game.SeeNo("TopEventEndDialog");
}

TEST(VillageGifts, AreGatheredWithOneTap)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 1); });
    // Asks the map afresh on each call, so the same name serves before and after the gathering.
    const auto lying = [] { return Home().GetHomeMap()->GetRemains(); };
    ASSERT_EQ(lying().size(), 3u);
    game.Uncover({int(lying().front().x), int(lying().front().y)});
    game.Picture("lying");
    const int64_t tokens = server::Held(game.Record(), c_tokens);
    game.TapCell({int(lying().front().x), int(lying().front().y)});
    // A tap on one of the three gathers them all, which makes nine tokens together.
    game.Until([&] { return server::Held(game.Record(), c_tokens) == tokens + 9; });
    EXPECT_TRUE(lying().empty());
    // Coming home again must not lay out new gifts on the same day.
    game.LeaveFor(10min);
    game.Until([&] { return game.IsHome(); });
    game.Settle();
    EXPECT_TRUE(lying().empty()) << "until the next day";
}
} // namespace
