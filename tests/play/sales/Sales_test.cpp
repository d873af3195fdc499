// Bundles and the sale of rubies, through the app's real store; and the chests of a clover.

#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/rewards/JackpotSummItem.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/sales/ChestsDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleDialog.h"
#include "dialogs/vorlaith/sales/SaleBundleRewardCartDialog.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "schemas/buildings_generated.h"
#include "schemas/rewards_generated.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/driver/JavaSide.h"
#include "utils/JsonArgs.h"

namespace
{
ON_BOTH_SCREENS(Sales);

// The wreath exists twice: as a resource, the voucher that the bundle gives, and as a building
// once it has been placed. Placing one uses up the other.
constexpr int c_wreath = 63, c_voucher = 370;

// Touches a point and not a named node, for places where nothing is meant to react or where a
// chest is still moving.
void TapAt(Driver& game, const engine::Vec2& place)
{
    game.stage.down(place);
    game.stage.up();
    game.Step(2);
}

void TapGoldenChest(Driver& game)
{
    TapAt(game, screen::BoxOf(game.See("m_nodeGoldenChest")).center());
}

// Reaches an offer as a player does, through the list of promotions. The title must be one that
// the list shows for this player; the bundle's window is open on return.
void OpenOffer(Driver& game, const char* title)
{
    game.Tap("m_promoActionsButton");
    game.ScrollTo("m_tableView", title);
    game.Tap(title, "m_buttonMore");
    game.See("SaleBundleDialog");
}

TEST_P(Sales, ABundleIsBoughtOnceAndCollected)
{
    // Gold and food start at zero, so that any gold found later must have come out of the cart.
    Driver game(
        {.player = "grown", .prepare = Holding({{c_gold, 0}, {c_food, 0}}), .java = true, .screen = GetParam()});
    const int64_t rubies = game.Record().resources[c_rubies];
    OpenOffer(game, "T_BUNDLE_TITLE_1");
    game.See("SaleBundleItemFirst", "300 rubies");
    game.See("SaleBundleItemBig", "Gold");
    game.Picture("offer");

    // The store is told its answer before the button is tapped. Cancelling may or may not bring up
    // a message, so it is closed only if it is there; the rubies must be untouched either way.
    JavaSide::Set("answer.purchase", "cancel");
    game.Tap("m_buttonBuy");
    game.Wait(1s);
    if (game.Sees("SmallDialog"))
        game.Back();
    EXPECT_EQ(game.Record().resources[c_rubies], rubies);

    JavaSide::Set("answer.purchase", "buy");
    // A double tap must still be one purchase: below, one payment and exactly 300 more rubies are
    // expected.
    game.DoubleTap("SaleBundleDialog", "m_buttonBuy");
    game.SeeNo("SaleBundleDialog");
    game.Wait(3s);
    game.Tap("marker_resources.png"); // the camera has gone to the cart
    game.Tap("T_INFORMATION");
    game.See("SaleBundleRewardCartDialog", "T_REWARD_CART_DESCRIPTION");
    game.Picture("cart");
    game.Back();
    // The gold of the bundle waits in the cart until it is collected here.
    game.Tap("T_COLLECT");
    EXPECT_GT(game.Record().resources[c_gold], 0);
    EXPECT_EQ(game.Record().payments, 1);
    EXPECT_EQ(game.Record().resources[c_rubies], rubies + 300);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Sales, TheDecorOfABundleFliesToTheShopAndIsPlacedFromThere)
{
    Driver game({.player = "largest", .java = true, .screen = GetParam()});
    OpenOffer(game, "T_BUNDLE_HARVEST_PROMO");
    // Holds a reference of its own, so the picture can be followed after its window has closed and
    // looked at even when it has left the scene.
    const engine::RefPtr<engine::Node> picture(game.See<SaleBundleItemBig>().GetRewardNode());
    game.Picture("offer");
    const engine::Vec2 start = screen::BoxOf(*picture.get()).center();
    JavaSide::Set("answer.purchase", "buy");
    game.Tap("m_buttonBuy");
    game.SeeNo("SaleBundleDialog");
    // The flight has to start where the picture stood in the window; a jump of 20 or more would be
    // seen.
    EXPECT_LT(screen::BoxOf(*picture.get()).center().distance(start), 20);
    game.Wait(0.5s);
    game.stage.shot("flying");
    game.Wait(0.3s);
    // 0.8 seconds after the window has gone the picture's middle must lie on the shop button.
    EXPECT_TRUE(screen::BoxOf(game.See("m_buttonShop")).contains(screen::BoxOf(*picture.get()).center()));
    game.Wait(3s);
    // After landing the picture is taken off the scene. Only the reference above still keeps the
    // node alive.
    EXPECT_FALSE(picture->parent());

    OpenCategory(game, "m_buttonDecors");
    game.ScrollTo("m_itemsScroll", "T_BUILDING_63");
    game.Picture("card");
    TapCard(game, "T_BUILDING_63");
    game.Tap("yes.png");
    game.Picture("placed");
    // The wreath stands once in the village and the voucher is spent, so it can't be placed a
    // second time.
    EXPECT_EQ(std::ranges::count(game.Record().buildings, c_wreath, &server::Building::typeId), 1);
    EXPECT_EQ(game.Record().resources[c_voucher], 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Bundles, OneThatLeadsOnDoesSoInPlaceOfTheFlight)
{
    Driver game({.player = "largest", .java = true});
    JsonDocument rules;
    // Gives the bundle a follow entry that points to the shop and building 63. The rules must be
    // loaded before the window opens and the purchase is made.
    rules.Parse(
        R"({"bigBundle": [{"type": "harvest", "viewOptions": {"follow": {"type": "shop", "buildingId": 63}}}]})");
    Lib::Loc::Get<Lib::SaleBundleLib>()->LoadFromJson(rules);
    SaleBundleDialog::ShowBigBundleDialog("harvest", "test");
    JavaSide::Set("answer.purchase", "buy");
    game.Tap("m_buttonBuy");
    // The shop opens by itself at the wreath, where without the entry the picture would fly to the
    // shop button.
    game.See("ShopDialogTab", "T_BUILDING_63");
    EXPECT_FALSE(game.Sees("SaleBundleDialog"));
}

TEST(Bundles, OneWhoseDecorThePlayerHasIsNotSold)
{
    Driver game({.player = "largest", .java = true});
    // The voucher alone counts as having the decor, even though nothing has been placed. The offer
    // still opens but its buy button is disabled.
    game.Give({{c_voucher, 1}}); // since the offer was listed
    SaleBundleDialog::ShowBigBundleDialog("harvest", "test");
    EXPECT_FALSE(dynamic_cast<engine::ControlButton&>(game.See("m_buttonBuy")).isEnabled());
    game.Picture("hidden");
    game.Tap("m_buttonClose");
    game.SeeNo("SaleBundleDialog");
}

TEST(Bundles, APurchaseOfAnEarlierRunLocksItsOfferForAWhile)
{
    Driver game({.player = "largest", .java = true});
    // Writes the lock as an earlier run would have left it, under the bundle's own key, 600
    // seconds ahead of the server's clock. Skipping ten minutes is just enough to end it.
    Args lock{{"bundle1", Args{{"bundleUnlockTimestamp", game.server.Now() + 600}}}};
    UserSettings().SetSetting(UserSettingKeys::BundleViews, lock);
    SaleBundleDialog::ShowBundleDialog(1, "test");
    game.See("T_WAIT_FOR_PURCHASE");
    // While it is locked the window can be closed but not bought from.
    game.See("m_buttonClose");
    EXPECT_FALSE(game.Sees("m_buttonBuy"));
    game.Picture("locked");
    game.Skip(10min);
    game.See("m_buttonBuy");
    EXPECT_FALSE(game.Sees("T_WAIT_FOR_PURCHASE"));
}

TEST(Bundles, AnEmptyCartShowsEmptyBars)
{
    Driver game("grown");
    SaleBundleRewardCartDialog::ShowDialog();
    // In the pattern a plus after a space means one or more spaces, so the gap between the two
    // bars may be of any width.
    EXPECT_THAT(game.Text("SaleBundleRewardCartDialog"), testing::ContainsRegex("Gold: +0 +Food: +0"));
    game.Picture("empty");
}

TEST(Bundles, WithoutACartItsWindowKeepsOnlyTheTitle)
{
    Driver game("grown");
    BuildingManager& village = Buildings();
    // Kept as a copy, since its ids are needed to remove the building from the village. at(0)
    // throws if the village has no cart to begin with.
    const BuildingInfo cart = village.GetBuildingsOfClass(Lib::Buildings::Class::RewardCart).at(0);
    village.RemoveBuilding(cart.GetTypeId(), cart.GetId());
    // Announced before the window opens, because opening it without a cart is what raises the
    // complaint.
    ExpectComplaint("no reward cart");
    const engine::RefPtr<CCBLayer> window(SaleBundleRewardCartDialog::ShowDialog());
    game.See("SaleBundleRewardCartDialog");
    // Taken off without cleanup and pushed again, so the window is entered twice; the reference
    // held above keeps it alive in between.
    window->removeFromParent(false); // it is filled at each entry
    Dialogs().PushDialog(window.get());
    game.See("SaleBundleRewardCartDialog");
    EXPECT_FALSE(game.Sees("InfoDialogObject"));
    game.Back();
    game.SeeNo("SaleBundleRewardCartDialog");
}

TEST(Bundles, ASilentStoreGivesTheCloseButtonBack)
{
    Driver game({.player = "largest", .java = true});
    JavaSide::Set("answer.purchase", "buy");
    // The server's empty answer leaves the purchase hanging, although the store itself is ready to
    // sell.
    game.server.SetAnswer("startTransaction", "{}");
    SaleBundleDialog::ShowBigBundleDialog("harvest", "test");
    game.See("T_BUNDLE_HARVEST");
    game.Picture("big");
    game.Tap("m_buttonBuy");
    game.See("T_WAIT_FOR_PURCHASE");
    game.Wait(2s);
    // While the purchase is pending the window can't be closed with its button. The button has to
    // come back after a long silence, or the player would be stuck here.
    EXPECT_FALSE(game.Sees("SaleBundleDialog", "m_buttonClose"));
    game.Skip(24h * 4); // its time runs out too
    game.See("SaleBundleDialog", "m_buttonClose");
    game.Picture("waiting");

    // Asking for the unfinished transactions completes the hanging purchase, which closes the
    // window; the books must then agree again.
    Store().RequestUnfinishedTransactions();
    game.SeeNo("SaleBundleDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Bundles, AWindowEndsWithItsOwnOffer)
{
    Driver game({.player = "largest", .java = true});
    SaleBundleDialog::ShowBundleDialog(2, "test");
    game.See("SaleBundleDialog");
    // While one bundle's window is open, a second is refused.
    EXPECT_FALSE(SaleBundleDialog::ShowBundleDialog(1, "test"));
    // After 25 hours the first bundle has ended, but this window belongs to the second and must
    // stay. Another 24 hours end that one too, and the window closes by itself.
    game.Skip(25h); // the other one's end
    game.Wait(2s);
    game.See("SaleBundleItemFirst", "5 guards");
    game.Picture("guards");
    game.Skip(24h);
    game.SeeNo("SaleBundleDialog");

    // The ended bundle is no longer known to the manager, so asking for it brings a complaint and
    // no window.
    ExpectComplaint("not found in SaleBundleManager");
    EXPECT_FALSE(SaleBundleDialog::ShowBundleDialog(2, "test"));
}

TEST(Bundles, ALongOneScrollsAndShowsItsDecor)
{
    Driver game({.player = "grown", .java = true, .screen = {1920, 1080}});
    game.server.SetAnswer("getBigBundle", R"([{"type": "long", "endTime": 1790000000,
        "billing": {"id": 104, "storeLot": "harvest_1"},
        "reward": {"resource": [{"id": 370, "amount": 1}, {"id": 1, "amount": 2500000}, {"id": 26, "amount": 900}],
                   "unit": [{"id": 2, "amount": 30}, {"id": 3, "amount": 4}], "spell": [{"id": 1, "amount": 3}],
                   "artefact": [{"id": 4, "amount": 1}]}}])");
    // The new answer reaches the game only with a new request, and the window can be opened only
    // after it has settled.
    SaleBundles().RequestBundles();
    game.Settle();
    SaleBundleDialog::ShowBigBundleDialog("long", "test");
    game.See("SaleBundleItemFirst", "4 owl riders"); // of equal kinds the higher id
    game.ScrollTo("m_scrollView", "T_BUILDING_63");
    game.Picture("end");

    const Gift decor(Lib::RewardType::Resource, {}, c_voucher, 1);
    // Puts the decor into an item that already shows a unit, to see that one item can take either
    // kind.
    dynamic_cast<SaleBundleItemFirst&>(game.See("SaleBundleItemFirst")).SetReward(decor);
    game.Picture("decor");
    // The title tells what the decor does and not how many there are. The pattern must match the
    // whole text, and the percentage itself is left open.
    EXPECT_THAT(bundles::RewardTitleFromGift(decor, true), testing::MatchesRegex(R"(\+[0-9]+% room in stores)"));
}

TEST_P(Sales, TheGoldenChestSellsTwiceTheRubies)
{
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    const int64_t rubies = game.Record().resources[c_rubies];
    TapGoldenChest(game);
    game.See("SaleDialog");
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("m_nodePrices")) << "they wait for the entrance";
    game.See("m_labelRubies", "1 100");
    game.Wait(1s);
    // 1100 is twice the 550 that is shown as the old amount.
    EXPECT_EQ(game.Text("m_labelOldRubies"), "550");
    game.Picture("sale");

    JavaSide::Set("answer.purchase", "buy");
    game.DoubleTap("SaleDialog", "m_buttonBuy");
    // Waits until the first payment has arrived, then two seconds more, so that a second one from
    // the double tap would show up as more than 1100.
    game.Until([&] { return game.Record().resources[c_rubies] > rubies; });
    game.Wait(2s);
    EXPECT_EQ(game.Record().resources[c_rubies], rubies + 1100);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Sale, SellsNothingOnceItHasEnded)
{
    Driver game({.player = "grown", .java = true});
    TapGoldenChest(game);
    // The same button is watched through the end of the sale: first enabled, then disabled once
    // the clock stands at zero, with the window still open.
    auto& buy = dynamic_cast<engine::ControlButton&>(game.See("SaleDialog", "m_buttonBuy"));
    game.Wait(4s);
    EXPECT_TRUE(buy.isEnabled());
    game.Skip(24h * 3);
    game.See("SaleDialog", "00:00:00");
    EXPECT_FALSE(buy.isEnabled());
    game.Picture("ended");

    game.Back();
    // Opened directly and with no offer running, the window comes up but can't sell.
    SaleDialog::ShowDialog(); // without a clover
    EXPECT_FALSE(dynamic_cast<engine::ControlButton&>(game.See("SaleDialog", "m_buttonBuy")).isEnabled());
}

TEST(Sale, WaitsForTheStoresPrices)
{
    if (JavaSide::IsAlwaysThere())
        GTEST_SKIP() << "with the Java side the store answers at once";
    // Started without the Java side, so no prices arrive; the loading text must stand in place of
    // the sale.
    Driver game("grown");
    TapGoldenChest(game);
    game.See("T_SHOP_LOADING");
    EXPECT_FALSE(game.Sees("SaleDialog"));
}

TEST_P(Sales, ANewCloverComesInThreeChests)
{
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    game.OnServer([](server::Turn& turn) { turn.player.offers["clover 1"] = {turn.now}; });
    const std::string end = std::to_string(game.server.Now() + 3600);
    game.server.Push("clover.found",
                     R"({"typeId":1,"used":false,"multiplier":1.5,"startTime":1,"endTime":)" + end + "}");
    game.See("ChestsDialog");
    const engine::Vec2 middle = screen::BoxOf(game.See("m_chest2")).center();
    game.Wait(1s);
    // Neither this tap nor the one beside the chests may do anything before the chests have
    // settled: no reward is shown and the window stays.
    TapAt(game, middle); // the others are still on their way
    game.Wait(2s);
    TapAt(game, {20, 400}); // nor does this close it yet
    EXPECT_FALSE(game.Sees("m_labelReward"));
    game.Picture("closed");

    // Of two taps in a row the first opens the chest, and the second must not take the window away
    // before the prize is seen.
    TapAt(game, middle);
    TapAt(game, middle);
    // The pushed multiplier of 1.5 is told as what it adds: 50%.
    game.See("m_chest2", "Ruby bonus 50%");
    game.See("Elixir +12");
    game.See("T_BOX_OPEN");
    game.Picture("open");
    game.Tap("m_buttonUse");
    game.See("StarmoneyShop2");
    EXPECT_FALSE(game.Sees("ChestsDialog"));
}

TEST(Chests, OfTheNewbieLeadToTheSale)
{
    Driver game({.player = "grown", .java = true});
    // There are two ways out once the chest is open: a tap on the description and the button. Both
    // must close the window; the sale is looked for after the last pass, which uses the button.
    for (const bool use : {false, true})
    {
        ChestsDialog::ShowDialog(CloverKind::NewbieBilling, ChestsDialog::Mode::Standing);
        TapAt(game, screen::BoxOf(game.See("m_chest1")).center());
        game.See("m_chest1", "Ruby bonus 100%");
        game.See("T_CLOVER_OK");
        if (use)
            game.Tap("m_buttonUse");
        else
            TapAt(game, screen::BoxOf(game.See("T_BOX_DESC")).center());
        game.SeeNo("ChestsDialog");
    }
    game.See("SaleDialog");
}

/// What stands in the window, from the left.
std::string Read(JackpotSummItem& counter)
{
    // A wheel is a column of digits that slides behind a window. The digit shown is the one whose
    // middle is level with the window's.
    const float middle = screen::BoxOf(*counter.GetElement("m_nodeClippingRect")).center().y;
    std::string digits;
    // Label 6 is the leftmost wheel, so counting down reads the number from its highest digit.
    for (int place = 6; place > 0; --place)
    {
        auto& wheel = dynamic_cast<label::BLLabel&>(*counter.GetElement("m_labelJackpotSum" + std::to_string(place)));
        const auto lines = wheel.GetLines();
        const auto shown = std::ranges::find_if(
            lines, [&](const auto& line) { return std::abs(screen::BoxOf(*line.get()).center().y - middle) < 1; });
        EXPECT_EQ(lines.size(), 12u) << "one for each digit, and one more at both ends";
        // The lines run 9, 0 to 9, 0, and the string follows the same order: the line with index 6
        // reads as 5. If none is in the middle, the search ends at 12, which gives the question
        // mark.
        digits += "901234567890?"[shown - lines.begin()];
    }
    return digits;
}

TEST(Jackpot, RollsUpTogetherAndDownInTurn)
{
    Driver game;
    auto& counter =
        *Dialogs().CreateFromModel<JackpotSummItem>("Dialogs/Roulette/RouletteDialog.rsa", "JackpotSummItem");
    Dialogs().GetActiveGui()->addChild(&counter, DialogManager::Normal);
    counter.setPosition(600, 400);
    EXPECT_EQ(Read(counter), "000000");

    // Returns how long the roll will take. Setting the value that is already set starts nothing
    // and returns 0.
    const float time = counter.SetValue(550, 100);
    EXPECT_EQ(counter.SetValue(550, 100), 0);
    game.Wait(Driver::Seconds(time * 0.7));
    // On the way up the wheels turn together, so the whole number stands before the time is over.
    EXPECT_EQ(Read(counter), "000550");
    EXPECT_FLOAT_EQ(counter.SetValue(0, 100), time);
    game.Wait(Driver::Seconds(time * 0.3));
    // On the way down they take turns: with 0.3 of the time gone the hundreds still show their 5,
    // so only the last two digits may have moved.
    EXPECT_EQ(Read(counter).substr(0, 4), "0005");
    game.Wait(Driver::Seconds(time));
    EXPECT_EQ(Read(counter), "000000");

    counter.runAction(JackpotSummNumberUp::create(1, 0, 7'908'172));
    game.Wait(1.2s);
    // The number has seven digits and the counter six wheels, so the leading 7 is dropped.
    EXPECT_EQ(Read(counter), "908172");
    game.Picture("sum");
    // A negative value counts as zero, and with a negative time it is shown at once, without a
    // roll.
    EXPECT_EQ(counter.SetValue(-5, -1), 0);
    EXPECT_EQ(Read(counter), "000000");
}
} // namespace
