// The gifts of the top event's building, and its news.

#include "game_logic/economy/IStoreController.h"
#include "server/rules/Stock.h"
#include "tests/play/top_event/Festival.h"
#include "tests/support/driver/JavaSide.h"
#include "top_event/ElixirSaleDialog.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventGifts.h"

using testing::SizeIs;

namespace
{
constexpr const char* c_window = "TopEventGifts";

// Within this namespace the suite's name hides the window class of the same name, so the class has
// to be written with a leading :: below.
ON_BOTH_SCREENS(TopEventGifts);
ON_BOTH_SCREENS(TopEventNews);

TEST_P(TopEventGifts, AreOpenedAtAPriceAndOnceADayFree)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         PitchTent(turn, 10);
                         // Resource 0 is what the rubies label shows: 400 now, and 375 after one
                         // gift at 25.
                         turn.player.resources[0] = 400;
                     },
                 .screen = GetParam()});
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.See(c_window, "T_FREE_TIME");
    // With the tent at level 10, the tiles still to be reached bear their level, such as 12, while
    // those of level 10 no longer do.
    game.See(c_window, "Level 12");
    EXPECT_FALSE(game.Sees(c_window, "Level 10"));
    game.See(c_window, "m_spriteAbility"); // of the guard: the player's are veterans
    game.Picture("gifts");
    game.Tap(c_window, "Level 20");
    game.See("TopEventGiftsCarousel", "reached level 20");
    game.Picture("one-of-them");
    game.Back();
    // Lets the carousel finish closing before the window beneath it is tapped.
    game.Settle();

    game.Tap(c_window, "T_EVENT_OPEN_GIFT");
    AwaitGifts(game);
    game.Back();
    EXPECT_EQ(game.Text("m_labelRubies"), "375");
    // One tap must send one request, and the price is taken once.
    EXPECT_THAT(game.Sent("topEventFarm"), SizeIs(1));

    const int64_t next = TopEvent().GetTopEventInfo().availableTimestamp;
    // One second past the time that the server named for the next free gift.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(next) + 1));
    game.Wait(1s);
    game.Picture("free");
    game.Tap(c_window, "T_EVENT_FREE_GIFTS");
    AwaitGifts(game);
    game.Back();
    // The countdown starts again after the free gift, and the rubies stay at 375.
    game.See(c_window, "T_FREE_TIME");
    EXPECT_EQ(game.Text("m_labelRubies"), "375");
}

TEST(TopEventTent, IsLackingForTheGiftsAndTheyLeadToIt)
{
    // No tent is pitched here, so the window offers to build one instead of opening gifts.
    Driver game("largest");
    ::TopEventGifts::Show(false);
    game.See(c_window, "T_EVENT_NEWS_BUILD");
    game.Wait(1s);
    game.Picture("no tent");
    game.Tap(c_window, "T_EVENT_NEWS_BUILD");
    game.See("Shop2Dialog", "Festival tent");
}

/// What greets players who haven't seen it, and who were away since yesterday.
void ComesNextDay(server::Turn& turn)
{
    // Without this mark the news count as unseen.
    turn.player.settings.RemoveMember("LoginWindow_EventPromoWindow_Shown");
    // Puts the previous session exactly one day, 86,400 seconds, before the server's present time.
    server::Set(turn.player.settings, "PrevSessionStartTime", server::Json(turn.now - 86400));
}

TEST_P(TopEventNews, LeadToTheTentThatIsToBePitched)
{
    Driver game({.player = "largest", .prepare = ComesNextDay, .screen = GetParam()});
    // Nothing opens the news here: they come by themselves after the start.
    game.See("TopEventPromoDialog", "T_EVENT_NEWS_BUILD");
    game.Wait(0.5s);
    game.Picture("news");
    game.Tap("T_EVENT_NEWS_BUILD");
    game.SeeNo("TopEventPromoDialog");
    game.See("Shop2Dialog", "Festival tent");
    game.Picture("shop");

    game.Tap("ShopDialogTab", "Festival tent");
    // Confirms the place of the new tent on the map; only then is it built and its menu within
    // reach.
    game.Tap("yes.png");
    game.Settle();
    OpenFromMenu(game, c_pavilion, "T_GIFTS");
    game.See("TopEventGifts", "T_FREE_TIME");
    // A tent that is bought, not pitched by the test's setup, starts at level 1.
    EXPECT_EQ(game.Record().topEvent.level, 1);
}

TEST_P(TopEventNews, BringTheNewcomersReward)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         ComesNextDay(turn);
                         PitchTent(turn, 1);
                     },
                 .screen = GetParam()});
    // Noted before the tap, so the test doesn't depend on how much elixir the sample player owns.
    const int64_t before = server::Held(game.Record(), c_elixir);
    // A double tap must still claim the reward once: one request, and 50 elixirs instead of 100.
    game.DoubleTap("TopEventPromoDialog", "T_EVENT_NEWS_BTN", 0);
    game.See("TopEventGifts");
    game.SeeNo("TopEventPromoDialog");
    EXPECT_THAT(game.Sent("topEventEarnFirstReward"), SizeIs(1));
    EXPECT_EQ(server::Held(game.Record(), c_elixir), before + 50);
}

TEST_P(TopEventNews, OfferElixirUntilItIsBought)
{
    constexpr int64_t c_evening = 1'781'085'600 + 7 * 3600;
    Driver game({.player = "largest",
                 .prepare = [](server::Turn& turn) { PitchTent(turn, 1); },
                 .java = true,
                 .screen = GetParam(),
                 .time = c_evening});
    const int64_t before = server::Held(game.Record(), c_elixir);
    // The offer needs the store's goods, which arrive some time after the start.
    game.Until([] { return Store().IsPopulated(); });
    ElixirSaleDialog::Show(true);
    game.See("ElixirSaleDialog", "250");
    game.Wait(0.5s);
    game.Picture("elixir");
    // The purchase is first cancelled on the store's side. The button has to come back to life, or
    // the player couldn't try again.
    JavaSide::Set("answer.purchase", "cancel");
    game.Tap("ElixirSaleDialog", "m_button_OnBuy");
    game.Until([&] { return dynamic_cast<engine::ControlButton&>(game.See("m_button_OnBuy")).isEnabled(); });
    JavaSide::Set("answer.purchase", "buy");
    game.Tap("ElixirSaleDialog", "m_button_OnBuy");
    game.SeeNo("ElixirSaleDialog");
    // Only a completed purchase closes the offer, brings thanks and adds the 250.
    game.See("ThanksDialog", "+250");
    EXPECT_EQ(server::Held(game.Record(), c_elixir), before + 250);
    // Even a direct call is turned down after the purchase, and says so by returning false.
    EXPECT_FALSE(ElixirSaleDialog::Show(true)) << "for a while";
}
} // namespace
