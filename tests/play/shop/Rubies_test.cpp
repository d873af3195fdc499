// Rubies are bought for money, through the app's real store.

#include "Shopping.h"

#include "ads/AdController.h"
#include "dialogs/vorlaith/shop/Clovers.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "engine/files/Store.h"
#include "map_layers/home/HomeMapLayer.h"
#include "tests/support/Browser.h"
#include "tests/support/FaultyClass.h"
#include "utils/EventBus.h"

namespace
{
// Buys rubies through the store, whose answers the tests choose, and follows what becomes of the
// purchase that led there. Delivered rubies are in the record while the thanks are still shown;
// when the player closes them, the interrupted purchase goes on, unless he has left it or things
// have changed since. Several tests therefore check the balance against 550, the content of one
// lot bought from nothing. Others cut the connection between payment and delivery, or change what
// the shop shows through clovers and free offers. Collecting from a mine, as here, is how a clover
// turns up.
void Harvest(Driver& game)
{
    game.TapBuilding(c_mine);
    game.Tap("T_COLLECT");
    game.Settle();
}

void OpenWithOfferwall(Driver& game)
{
    game.Skip(11s);
    // The offerwall gets ready in its own time. The shop is opened after that, so that its entry
    // is there from the start.
    game.Until([] { return Ad::Controller()->IsOfferwallAvailable(); });
    game.Tap("m_buttonAddMoneyPlus");
    game.See("+6 000");
    game.Wait(1.5s);
}
} // namespace

ON_BOTH_SCREENS(RubyShop);

TEST_P(RubyShop, HelpsOutWhenAPackIsTooDear)
{
    const auto poor = [](server::Turn& turn) {
        WithoutCloversAndReviews(turn);
        // One ruby and not none, so the sums below also show that the lot is added to what was
        // there: 1 + 550 = 551.
        Holding({{c_rubies, 1}, {c_gold, 0}})(turn);
    };
    Driver game({.player = "grown", .prepare = poor, .java = true, .screen = GetParam()});
    OpenCategory(game, "m_buttonResources");
    game.Tap("Pile of gold");
    // Remembered here, since by the time it is charged the window has long been replaced by the
    // store.
    const int price = std::stoi(game.Text("SpendDialog", "m_nodeForCost"));
    game.Tap("SpendDialog", "m_button");
    game.See("+6 000");
    game.Wait(1.5s);
    game.Picture("lots");

    // The three answers differ in what the player is told: nothing after his own cancelling, an
    // error after a failure, thanks after success. The first two leave the balance at 1.
    BuyLot(game, "4.99", "cancel");
    game.Wait(1s);
    EXPECT_FALSE(game.Sees("SmallDialog")) << "he knows that he has cancelled";
    BuyLot(game, "4.99", "fail");
    game.See("SmallDialog", "T_PREMIUM_CURRENCY_PURCHASE_ERROR");
    game.Picture("failed");
    game.Back();
    EXPECT_EQ(game.Record().resources[c_rubies], 1);

    BuyLot(game, "4.99", "buy");
    game.See("ThanksDialog", "550");
    game.Picture("thanks");
    EXPECT_EQ(game.Record().resources[c_rubies], 551);
    // Closing the thanks pays for the gold chosen at the beginning, and both shops close behind
    // it.
    game.Tap("T_EXCELLENT");
    EXPECT_FALSE(game.Sees("StarmoneyShop2"));
    game.SeeNo("Shop2Dialog");
    EXPECT_EQ(game.Record().resources[c_rubies], 551 - price);
    EXPECT_GT(game.Record().resources[c_gold], 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

namespace
{
constexpr int c_tower = 10;

// Sets both sums to nothing, so whatever the record holds later was bought or given during the
// test.
void Penniless(server::Turn& turn)
{
    WithoutCloversAndReviews(turn);
    Holding({{c_rubies, 0}, {c_gold, 0}})(turn);
}

/// Neither the gold for it nor the rubies for the gold are there.
void WantABetterTower(Driver& game)
{
    game.TapBuilding(c_tower);
    game.Tap("T_UPGRADE");
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.See("BuyResourceDialog");
    game.Picture("no-gold");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.See("StarmoneyShop2");
}

// Looks at towers alone, so other buildings under construction don't count. Any number above none
// becomes true.
bool IsAnyoneBuilding(Driver& game)
{
    return std::ranges::count_if(game.Record().buildings, [](const server::Building& building) {
        return building.typeId == c_tower && !building.completed;
    });
}
} // namespace

TEST_P(RubyShop, TheUpgradeGoesOnAfterRubiesAndGoldAreBought)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true, .screen = GetParam()});
    WantABetterTower(game);
    game.Picture("no-rubies");
    BuyLot(game, "4.99", "buy");
    game.See("ThanksDialog");
    game.Picture("thanks");
    // The rubies have come, but the upgrade waits until the player has seen the thanks.
    EXPECT_FALSE(IsAnyoneBuilding(game));

    // Both ways to close the thanks have to resume the upgrade, so each screen tries one.
    if (GetParam() == Driver::c_wide)
        game.DoubleTap("ThanksDialog", "m_buttonOk");
    else
        game.Back();
    game.See("OverlayProgress");
    game.Picture("building");
    EXPECT_TRUE(IsAnyoneBuilding(game));
    // The double tap must not buy the gold a second time.
    EXPECT_THAT(game.Sent("buyResourcesMulti"), SizeIs(1));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(RubyShopTroubles, WhatThePlayerHasWalkedAwayFromIsNotBought)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true});
    WantABetterTower(game);
    game.Back();
    game.SeeNo("StarmoneyShop2");
    // Drops the upgrade together with its windows. The store opened next has nothing to resume,
    // and the whole lot stays with the player.
    Dialogs().CloseAllDialogs();
    StarmoneyShop2::ShowDialog(true);
    BuyLot(game, "4.99", "buy");
    game.Tap("T_EXCELLENT");
    EXPECT_EQ(game.Record().resources[c_rubies], 550);

    // Nor when it is the game that closes the thanks.
    game.Give({{c_rubies, -550}});
    EventBus::Instance()->m_selectBuilding.Call(nullptr);
    WantABetterTower(game);
    BuyLot(game, "4.99", "buy");
    game.See("ThanksDialog");
    // The thanks vanish without the player's answer, which doesn't count as consent to go on.
    Dialogs().CloseAllDialogs();
    game.Wait(1s);
    EXPECT_EQ(game.Record().resources[c_rubies], 550);
    EXPECT_FALSE(IsAnyoneBuilding(game));
}

TEST(RubyShopTroubles, NoGoldIsBoughtDuringOrAfterAnAttack)
{
    for (const bool isOver : {false, true})
    {
        Driver game({.player = "grown", .prepare = Penniless, .java = true});
        game.Give({{c_gold, 100}});
        WantABetterTower(game);
        game.server.Attack(game.PlayerId(), 30);
        // The attack lasts 30 seconds: one second in it is still running, after 31 it is over.
        game.Skip(isOver ? 31s : 1s);
        BuyLot(game, "4.99", "buy");
        game.Tap("T_EXCELLENT");
        // All 550 are left, so neither the gold nor the tower was paid for.
        EXPECT_EQ(game.Record().resources[c_rubies], 550) << "it would not pay for the tower, " << isOver;
    }
}

TEST(RubyShopTroubles, NoPackIsBoughtForStoresThatHaveFilledMeanwhile)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true});
    OpenCategory(game, "m_buttonResources");
    game.Tap("Pile of gold");
    game.Tap("SpendDialog", "m_button");
    // Comes between choosing the pack and paying for the rubies. The stores are full by then and
    // the pack would be wasted.
    game.Give({{c_gold, 10'000'000}});
    BuyLot(game, "4.99", "buy");
    game.Tap("T_EXCELLENT");
    EXPECT_EQ(game.Record().resources[c_rubies], 550);
}

TEST(RubyShopTroubles, WhatIsPaidIsOnItsWayUntilItIsDelivered)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true});
    game.Tap("m_buttonAddMoneyPlus");
    game.See("StarmoneyShop2");
    // The store takes the payment, but the server can't be reached to deliver the rubies.
    game.server.FailNext(server::Fault::ConnectionRefused);
    BuyLot(game, "4.99", "buy");
    game.See("T_ON_ITS_WAY");
    game.Wait(2s);
    game.Picture("on-its-way");
    game.stage.tap(game.See("T_ON_ITS_WAY"));
    // The same lot is asked for again while the first payment is undelivered; the player gets a
    // message and not a second bill.
    Store().BuyLot("ruby_2"); // as an offer may
    game.See("SmallDialog", "T_PAYMENT_ON_ITS_WAY");
    game.Picture("told");
    game.Back();
    game.Until([&] { return game.Sees("DisconnectedDialog"); }, 60s);
    game.server.Heal();
    game.Tap("DisconnectedDialog", "m_closeButton");
    // Closing the message makes the game load anew. Leaving home is awaited first, or ComeHome
    // could be satisfied with the old screen.
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();
    // The thanks come after the restart, so the payment was remembered across it.
    game.Tap("T_EXCELLENT");
    EXPECT_EQ(game.Record().resources[c_rubies], 550);
    EXPECT_FALSE(Store().IsOnItsWay("ruby_2"));
}

/// Where a line that works again loads nothing anew.
TEST(RubyShopTroubles, WhatIsPaidOnADeadLineReachesTheLayoutEditor)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true});
    game.Tap("m_buttonEditTown");
    game.Tap("VillageSelectDialog", "m_buttonEdit");
    game.See("GuiEditLayer");
    game.server.FailNext(server::Fault::ConnectionRefused);
    // BuyLot of the test needs the store's window, which isn't open in the editor, so the answer
    // is set by hand.
    JavaSide::Set("answer.purchase", "buy");
    Store().BuyLot("ruby_2"); // as if the store had taken its time
    // The payment has to be made before the line is mended, or the test would show an ordinary
    // delivery.
    game.Until([&] { return Store().IsOnItsWay("ruby_2"); });
    game.Until([&] { return game.Sees("DisconnectedDialog"); }, 60s);
    game.server.Heal();
    game.Tap("DisconnectedDialog", "T_OK");
    game.Until([&] { return !Store().IsOnItsWay("ruby_2"); });
    // The editor is still open: the delivery came without throwing away the player's work.
    game.See("GuiEditLayer");
    EXPECT_EQ(game.Record().resources[c_rubies], 550);
}

TEST(RubyShopTroubles, APurchaseThatComesAfterAReconnectionBuysNothingElse)
{
    Driver game({.player = "grown", .prepare = Penniless, .java = true});
    WantABetterTower(game);
    // An answer without content, so the purchase doesn't get its result on this connection.
    game.server.SetAnswer("startTransaction", "{}");
    BuyLot(game, "4.99", "buy");
    // Reconnecting before the request is out would test something else.
    game.Until([&] { return !game.Sent("startTransaction").empty(); });
    gc()->Recover(true);
    game.SeeNo("StarmoneyShop2");
    game.Until([&] { return game.IsHome() && game.Record().resources[c_rubies] > 0; });
    game.Wait(1s);
    // The thanks may have appeared or not; if they have, closing them must not resume the upgrade
    // either.
    if (game.Sees("ThanksDialog"))
        game.Tap("T_EXCELLENT");
    EXPECT_EQ(game.Record().resources[c_rubies], 550);
    EXPECT_FALSE(IsAnyoneBuilding(game));
}

TEST_P(RubyShop, ACloverRaisesTheLotsUntilItWithers)
{
    Driver game({.player = "grown", .prepare = WithoutCloversAndReviews, .java = true, .screen = GetParam()});
    game.Skip(1h);
    Harvest(game);
    EXPECT_FALSE(game.Record().offers.contains("clover 3")) << "it grows in the evening";

    game.Skip(9h);
    Harvest(game);
    game.Wait(2s);
    game.Picture("found");
    // The clover is found as the newest child of the effects layer and tapped at the middle of its
    // box.
    game.stage.tap(screen::BoxOf(*gc()->GetHomeMapLayer()->GetLayer(MapZOrder::Effects)->children().back()).center());
    game.See("BonusDialog", "+30%");
    game.Picture("clover");
    game.Tap("T_BONUS_CLOVER_CLAIM_FARM");
    game.See("CloverShopItem", "x1.3");
    game.See("+10 800");
    game.Wait(1.5s);
    game.Picture("raised");

    // The open shop has to notice the end by itself: the clover's row goes and the lot falls from
    // 10 800 back to 6 000.
    game.Skip(12h);
    game.SeeNo("CloverShopItem");
    game.See("+6 000");
    // Without a clover there is nothing to show, which the call reports as false.
    EXPECT_FALSE(BonusDialog::ShowDialog());
}

TEST_P(RubyShop, LeadsToFreeRubiesWhichTakeAWhile)
{
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    JavaSide::Set("ads.offerwallSeconds", "10");
    Browser::Install();
    OpenWithOfferwall(game);
    game.Picture("button");
    EXPECT_FALSE(game.Sees("T_FREE_GEMS_TEXT"));
    // Kept to watch the same button while the offers are open. The cast to a reference throws if
    // the node is no control.
    const auto& button = dynamic_cast<engine::Control&>(game.See("m_buttonTapjoy"));
    game.Tap("M_FREE_GEMS_2");
    // Disabled until the player returns and answers the waiting window, so the offers can't be
    // opened twice.
    EXPECT_FALSE(button.isEnabled());
    game.Picture("away");
    game.See("WaitRubiesDialog");
    game.Picture("wait");
    game.Tap("T_FYBER_SUPPORT");
    EXPECT_THAT(Browser::pages, testing::ElementsAre(testing::EndsWith("/offers/status")));
    game.Tap("T_I_WILL_WAIT");
    EXPECT_TRUE(button.isEnabled());
    game.Tap("m_buttonClose");

    // Stored before the shop is opened again; in this group the free rubies have a row of their
    // own among the lots.
    engine::store::set("starmoneyGroup", "2");
    OpenWithOfferwall(game);
    game.Picture("row");
    EXPECT_TRUE(game.Sees("T_FREE_GEMS_TEXT"));
    game.ScrollTo("m_scroll", "1.99"); // the last lot still has its row
    game.Drag("m_scroll", {0, -400});
    game.Tap("T_FREE_GEMS_TEXT", "m_buttonTapjoy");
    game.See("WaitRubiesDialog");
    // The button and the row report different origins. Other statistics may be sent as well, hence
    // a superset.
    EXPECT_THAT(game.Sent("clientStat"),
                testing::IsSupersetOf({HasSubstr(R"("from":"billingWindow")"), HasSubstr(R"("from":"billingLot")")}));
}

TEST(Rubies, ASaleThatBeginsWhileHePlaysIsMarked)
{
    Driver game({.player = "grown", .prepare = WithoutCloversAndReviews, .java = true});
    // Changed on the server while the client is already running, so the shop has to learn of the
    // sale without loading anew.
    game.OnServer([](server::Turn& turn) { turn.player.offers.erase("clover 2"); }); // as when his castle rises
    game.Tap("m_buttonAddMoneyPlus");
    game.See("CloverShopItem", "x2");
    game.Wait(2s);
    game.Picture("sale");
    EXPECT_FALSE(game.Sees("T_BEST_VALUE"));
}

TEST(Rubies, TheOlderOfTwoShopsKeepsItsLots)
{
    Driver game({.player = "grown", .prepare = WithoutCloversAndReviews, .java = true});
    game.Tap("m_buttonAddMoneyPlus");
    game.See("StarmoneyShop2");
    EXPECT_THAT(StarmoneyShop2::GetLotNames(), testing::Each(HasSubstr("ruby"))) << "others belong to client 0";
    EXPECT_FALSE(StarmoneyShop2::ShowDialog(false));
    // A second shop is forced on top, since ShowDialog has just refused to open one.
    Dialogs().PushDialog(Dialogs().Create<StarmoneyShop2>("starmoney_shop2.ccbi"));
    game.Step(2);
    game.Back();
    game.Step(2);
    // The newer shop is gone by now; closing it must not have taken the lots from the older one.
    BuyLot(game, "1.99", "buy");
    game.See("ThanksDialog", "200");
    game.Tap("T_RATE");
    EXPECT_THAT(game.Sent("userReviewText"), SizeIs(1));
}

TEST(Rubies, RowsThatCannotBeShownLeaveTheListEmpty)
{
    Driver game({.player = "grown", .java = true});
    // Two ways to spoil a row: one without height, and an empty change.
    const FaultyClass::Spoil flatten = [](engine::Node& row) { row.setContentSize({100, 0}); };
    for (const FaultyClass::Spoil& fault : {flatten, FaultyClass::Spoil()})
    {
        // Lives for one pass, so the fault is lifted before the next one is set up.
        const FaultyClass rows("StarmoneyShop2Item", fault);
        game.Tap("m_buttonAddMoneyPlus");
        game.Drag("m_scroll", {0, 100});
        // One complaint for the whole list, not one for each lot, and the window itself stays
        // usable.
        EXPECT_THAT(TakeComplaints("can't create dialog item"), SizeIs(1));
        EXPECT_FALSE(game.Sees("StarmoneyShop2Item"));
        game.Tap("m_buttonClose");
    }
    ExpectComplaint("Can't load dialog");
}

TEST(Rubies, ADoubleTapOnALotPaysOnce)
{
    Driver game({.player = "grown", .prepare = WithoutCloversAndReviews, .java = true});
    const int64_t rubies = game.Record().resources[c_rubies];
    JavaSide::Set("answer.purchase", "buy");
    game.Tap("m_buttonAddMoneyPlus");
    game.DoubleTap("StarmoneyShop2", "9.99");
    // Long enough for a second delivery to arrive, if the other tap had paid too.
    game.Wait(5s);
    // The content of a single lot.
    EXPECT_EQ(game.Record().resources[c_rubies], rubies + 1200);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Rubies, WithoutAStoreThePlayerIsToldToWait)
{
    // Where the Java side can't be switched off, the missing store can't be played.
    if (JavaSide::IsAlwaysThere())
        GTEST_SKIP();
    Driver game("grown");
    game.Tap("m_buttonAddMoneyPlus");
    game.See("SmallDialog", "T_SHOP_LOADING");
    game.Picture("no-store");
}
