// Buildings are bought in the shop and placed in the village.

#include "Shopping.h"

#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/shop/CompleteBuilderDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/shop/ShopItem.h"
#include "game_logic/economy/BuildMarkersManager.h"
#include "game_logic/player/GiftBuildingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "map_layers/home/HomeMapLayer.h"
#include "server/rules/Rewards.h"
#include "server/rules/Village.h"
#include "tests/support/Browser.h"

namespace
{
// Drives building purchases from shop card to finished building, checking both the screen and the
// server's record of the player. The helpers reshape that record before the game starts: free a
// hut's place, occupy the builders or fill the map. A tapped card leaves the shop as a building
// that waits on the map, and the tap on yes.png then begins it or opens a window for whatever is
// lacking. Tests therefore read prices and balances before confirming, and compare them with the
// record afterwards.
constexpr int c_hut = 8;

int Count(Driver& game, int typeId)
{
    return int(std::ranges::count(game.Record().buildings, typeId, &server::Building::typeId));
}

// Stops right after the confirmation. What follows depends on the prepared player: the mine
// begins, or a window offers resources or a builder, and the caller has to look for it.
void PlaceMine(Driver& game)
{
    OpenCategory(game, "m_buttonEconomics");
    TapCard(game, "Gold mine");
    game.Tap("yes.png");
}

// A hut is recorded as type 8 or as one of 13 to 16, so counting c_hut alone would miss some of
// the builders.
bool IsHut(const server::Building& building)
{
    return building.typeId == c_hut || (building.typeId >= 13 && building.typeId <= 16);
}

/// In the afternoon, when builders are on sale, and with room for one more.
Driver::Options OnBuildersDay(engine::Size screen)
{
    const auto pullDownAHut = [](server::Turn& turn) {
        auto& buildings = turn.player.buildings;
        // Removes the last hut in the list. The reverse search yields an iterator whose base() is
        // one past the match, hence std::prev: with huts at 0 and 2 of four buildings, base() is
        // at 3 and 2 is erased. The player must own a hut, or there is nothing before base() to
        // step back to.
        buildings.erase(std::prev(std::find_if(buildings.rbegin(), buildings.rend(), IsHut).base()));
    };
    // Six hours are added to the default start, in seconds. The tests that need the sale to be
    // over skip another six hours.
    return {.player = "grown", .prepare = pullDownAHut, .screen = screen, .time = Driver::Options().time + 6 * 3600};
}

/// Every builder has a job; the first ends in ten minutes, the others later.
void KeepBuildersBusy(server::Turn& turn)
{
    // Carries the end of the latest job handed out, so that the jobs end one after another and not
    // together.
    int64_t end = turn.now;
    // One job for each hut, counted before the loop so that no builder stays idle.
    int builders = int(std::ranges::count_if(turn.player.buildings, IsHut));
    for (server::Building& building : turn.player.buildings)
    {
        // The order of the conditions matters: builders goes down just for types 3 to 7, because
        // the test stops earlier for the rest. A wall in the list thus doesn't use up a builder.
        if (building.typeId < 3 || building.typeId > 7 || builders-- <= 0)
            continue;
        building.completed = false;
        building.processingType = "build";
        building.startTime = turn.now;
        // The sum is raised first and then stored: the first job ends at now + 600, the second at
        // now + 1200.
        building.completeTime = end += 600;
    }
    // A known sum, enough to pay for a builder, from which the tests subtract the price shown.
    turn.player.resources[c_rubies] = 500;
}

/// The same, and the first job is the castle's.
void KeepBuildersBusyWithTheCastle(server::Turn& turn)
{
    KeepBuildersBusy(turn);
    // The first unfinished building in the list. KeepBuildersBusy hands out its ends in list
    // order, so among its jobs this is the earliest.
    server::Building& first = *std::ranges::find(turn.player.buildings, false, &server::Building::completed);
    server::Building& castle = CastleOf(turn);
    castle.completed = false;
    // The castle takes over the job with its times. They have to be copied before the building
    // they come from is overwritten below.
    castle.processingType = first.processingType;
    castle.startTime = first.startTime;
    castle.completeTime = first.completeTime;
    // Finished again with its own id, type, level and place, so the number of jobs still equals
    // the number of builders.
    first = server::FinishedBuilding(turn.game.data, first.id, first.typeId, first.level, {first.x, first.y}, turn.now);
}

/// A wall on every second cell that is free, across and down.
void LeaveNoRoom(server::Turn& turn)
{
    auto& village = turn.player.buildings;
    // Coordinates 0, 2, ... 60 are enough: a square of two by two cells within them holds one cell
    // whose x and y are both even, so a wall there, or whatever kept the wall out, blocks it.
    for (int y = 0; y < 62; y += 2)
    {
        for (int x = 0; x < 62; x += 2)
        {
            // The id is asked for again at each cell, since the list may have grown by a wall in
            // the meantime.
            const auto wall = server::FinishedBuilding(turn.game.data, server::NextBuildingId(turn.player),
                                                       server::BuildingKind::c_wall, 1, {x, y}, turn.now);
            // The list checked is the one being filled, so walls already set count as obstacles
            // too.
            if (server::HasRoom(turn.game.data, village, wall))
                village.push_back(wall);
        }
    }
}
} // namespace

// TEST_P cases take their screen from GetParam(). googletest doesn't let TEST and TEST_P share a
// suite name, so the plain tests below need suites of their own.
ON_BOTH_SCREENS(BuildingShop);

TEST_P(BuildingShop, SellsAMineWhichIsPlacedAndSpedUp)
{
    Driver game({.player = "grown", .screen = GetParam()});
    // Serves twice: as the expected count before the purchase, and as the index of the new mine,
    // because counting from zero the old ones are 0 to mines - 1.
    const int mines = Count(game, c_mine);
    const int64_t food = game.Record().resources[c_food];
    game.Tap("m_buttonShop");
    game.Tap("m_buttonMainPage");
    game.Picture("categories");
    game.Tap("m_buttonEconomics");
    game.Picture("economy");

    game.Tap("Gold mine", "m_buttonInfo");
    game.Wait(1s);
    game.See("T_BUILDING_DESCRIPTION_2");
    game.Picture("turned");
    game.Tap("ShopDialogTab", "Gold mine"); // only turns it back
    game.Wait(1s);
    game.SeeNo("T_BUILDING_DESCRIPTION_2");

    // With its front showing, the card flies off to the map. The second tap must not order another
    // mine, which the count after yes.png confirms.
    game.DoubleTap("ShopDialogTab", "Gold mine");
    // Short enough to catch the card on its way, before the building has settled.
    game.Wait(0.4s);
    game.stage.shot("flying");
    game.See("yes.png");
    game.SeeNo("ShopItem");
    game.Picture("landed");
    // Landing is a matter of the client alone; the server hears of the mine when yes.png is
    // tapped.
    EXPECT_THAT(game.Sent("startBuilding"), IsEmpty());

    game.Tap("yes.png");
    game.Picture("begun");
    EXPECT_EQ(Count(game, c_mine), mines + 1);
    EXPECT_LT(game.Record().resources[c_food], food);
    // A new building is appended to the record, so back() is the mine just begun.
    EXPECT_FALSE(game.Record().buildings.back().completed);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // Read after the mine has been paid for, so that the difference further down holds nothing but
    // the speed-up.
    const int64_t rubies = game.Record().resources[c_rubies];
    game.TapBuilding(c_mine, mines);
    game.Tap("T_BOOST");
    // Has to be read now, as the window is gone once the button is tapped.
    const int price = std::stoi(game.Text("SpendDialog", "m_nodeForCost"));
    game.Picture("speed-up");
    game.Tap("SpendDialog", "m_button");
    game.SeeNo("SpendDialog");
    const server::Building mine = game.Record().buildings.back();
    EXPECT_TRUE(mine.completed);
    EXPECT_EQ(std::pair(mine.typeId, mine.level), std::pair(c_mine, 1));
    EXPECT_GT(price, 0);
    EXPECT_EQ(game.Record().resources[c_rubies], rubies - price);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    game.Picture("finished");

    OpenCategory(game, "m_buttonEconomics");
    TapCard(game, "Gold mine");
    game.Wait(1s);
    // The grown player had room under the limit for just one more mine, so the same card now
    // states the limit.
    game.See("Gold mine", "T_REACHED_LIMIT_BUILDINGS");
    game.Picture("all-built");
}

TEST_P(BuildingShop, ShowsABeginnerWhatIsLockedAndTooDear)
{
    // Ten of each is too little for the goods, so the pictures show prices that can't be paid.
    Driver game({.prepare = Holding({{c_gold, 10}, {c_food, 10}}), .screen = GetParam()});
    game.Tap("m_buttonShop");
    game.See("m_labelCaption");
    EXPECT_FALSE(game.Sees("T_SHOP_WIZARD"));
    game.Picture("categories");
    EXPECT_EQ(game.Text("m_labelCountEcon"), "1") << "the second builder";
    for (const char* category : {"m_buttonEconomics", "m_buttonDefences", "m_buttonDecors", "m_buttonArmy"})
    {
        // Asked before the category is opened. Visiting a category clears its news, so after
        // economics, defences and decors nothing new is left, and the army has to come last for
        // this to hold.
        EXPECT_EQ(Sl::Get<BuildMarkersManager>()->ShopHasNew(), category != std::string("m_buttonArmy"))
            << category << ": the army's is empty";
        game.Tap(category);
        // Skips the eight characters of "m_button", so that "m_buttonArmy" gives a picture named
        // "Army".
        game.Picture(category + std::string("m_button").size());
        game.Tap("m_backButton");
    }
    game.Tap("m_buttonArmy");
    // The first step back leads from the category to the main page, the second closes the shop.
    game.Back();
    game.See("m_buttonArmy");
    game.Back();
    game.SeeNo("Shop2Dialog");

    Shop2Dialog::ShowShopFind("test", 100); // the mortar, far down its list
    game.See("Mortar", "Needs Castle level");
    EXPECT_FALSE(Shop2Dialog::ShowShopAny("test")) << "no second shop";
    game.Picture("found");
}

TEST(Room, ThePlayerIsToldHowToMakeSome)
{
    // The first wild land can be cleared with the castle's second level.
    for (const auto& [player, advice] :
         {std::pair("grown", "T_SUGGEST_NOT_ENOUGH_FREE_SPACE"), {"beginner", "T_SUGGEST_CLEAN_UP_HOME_MAP"}})
    {
        Driver game(player, [](server::Turn& turn) {
            // Mines go first, so that their limit can't be what stops the purchase, and so that
            // the ground they leave is walled up as well.
            std::erase_if(turn.player.buildings, [](const server::Building& one) { return one.typeId == c_mine; });
            LeaveNoRoom(turn);
        });
        OpenCategory(game, "m_buttonEconomics");
        TapCard(game, "Gold mine");
        game.See("SmallDialog", advice);
        game.Picture(player);
        game.Tap("m_okButton");
        // The shop has closed all the same, and no building is left waiting for an answer.
        game.SeeNo("ShopItem");
        EXPECT_FALSE(game.Sees("yes.png"));
    }
}

TEST(Room, ABuilderOnSaleLandsEvenWithoutAny)
{
    Driver game("beginner", LeaveNoRoom);
    OpenCategory(game, "m_buttonEconomics");
    TapCard(game, "Builder's hut");
    // Unlike the mine in the test above, the hut is put on the crowded map, where it can at least
    // be dismissed.
    game.See("no.png");
    game.Picture("landed");
}

TEST(Discounts, OneThatEndsInTheOpenShopSellsNothingAtTheOldPrice)
{
    constexpr int c_fifthOff = 2; // for a day
    Driver game("grown", [](server::Turn& turn) { server::AddBoost(turn, c_fifthOff, 0); });
    OpenCategory(game, "m_buttonEconomics");
    // A fifth off the plain price: 150 - 30 = 120.
    game.See("Gold mine", "120");
    // An hour more than the boost lasts, while the card still shows the old price.
    game.Skip(25h);
    // This tap brings the notice and the new price but no building. The player has to tap again,
    // now knowing what he will pay.
    TapCard(game, "Gold mine");
    game.See("T_NOTIFY_BOOST_ENDED");
    game.See("Gold mine", "150");
    game.Picture("ended");
    EXPECT_FALSE(game.Sees("yes.png"));

    const int64_t food = game.Record().resources[c_food];
    TapCard(game, "Gold mine");
    game.Tap("yes.png");
    EXPECT_EQ(game.Record().resources[c_food], food - 150);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(BuildingShop, MissingResourcesAreBoughtAndTheBuildingBegins)
{
    Driver game({.player = "grown", .prepare = Holding({{c_food, 10}, {c_rubies, 500}}), .screen = GetParam()});
    const int mines = Count(game, c_mine);
    PlaceMine(game);
    const int price = std::stoi(game.Text("BuyResourceDialog", "m_labelCost"));
    game.Picture("offer");
    // Declining the offer closes just the window; the mine still waits on the map and can be
    // confirmed again.
    game.Back();
    EXPECT_THAT(game.Sent("buyResourcesMulti"), IsEmpty());

    game.Tap("yes.png");
    // The second tap must not buy the resources twice; the rubies fall by a single price.
    game.DoubleTap("BuyResourceDialog", "m_buttonBuy");
    game.SeeNo("yes.png");
    game.Picture("begun");
    EXPECT_EQ(Count(game, c_mine), mines + 1);
    EXPECT_EQ(game.Record().resources[c_rubies], 500 - price);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(BuildingShop, ABusyBuilderIsPaidToFinish)
{
    Driver game({.player = "grown", .prepare = KeepBuildersBusy, .screen = GetParam()});
    const int mines = Count(game, c_mine);
    PlaceMine(game);
    const int first = std::stoi(game.Text("CompleteBuilderDialog", "m_labelCost"));
    game.Picture("busy");
    // Three of the first job's ten minutes remain, so the price in the open window has to have
    // fallen. The extra second lets the label catch up.
    game.Skip(7min);
    game.Wait(1s);
    const int price = std::stoi(game.Text("CompleteBuilderDialog", "m_labelCost"));
    EXPECT_LT(price, first);

    game.DoubleTap("CompleteBuilderDialog", "m_buttonComplete");
    game.SeeNo("yes.png");
    EXPECT_EQ(Count(game, c_mine), mines + 1);
    // The charge is the price shown last, not the one the window opened with.
    EXPECT_EQ(game.Record().resources[c_rubies], 500 - price);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(LackOfRubies, TheBuildingBeginsWhereItWasPlacedOnceTheyAreBought)
{
    // What to take away, the window that then asks for rubies, and its button.
    const std::tuple<Driver::Change, const char*, const char*> lacks[] = {
        {Holding({{c_food, 10}}), "BuyResourceDialog", "m_buttonBuy"},
        {KeepBuildersBusy, "CompleteBuilderDialog", "m_buttonComplete"}};
    for (const auto& [lack, window, button] : lacks)
    {
        const auto prepare = [&](server::Turn& turn) {
            // The order counts: KeepBuildersBusy hands out 500 rubies, which are taken away again
            // below.
            lack(turn);
            WithoutCloversAndReviews(turn);
            turn.player.resources[c_rubies] = 0;
        };
        Driver game({.player = "grown", .prepare = prepare, .java = true});
        const int mines = Count(game, c_mine);
        std::vector<engine::Vec2> cells;
        // Forty cells on the diagonal, from 10 to 49, are offered as candidates.
        for (float i = 10; i < 50; ++i)
            cells.emplace_back(i, i);
        const engine::Vec2 chosen = gc()->GetHomeMapLayer()->AddBuildingGizmo(c_mine, cells)->GetIsoPos();
        // If the chosen cell were the one the game proposes by itself, the test couldn't tell
        // whether the player's choice was kept.
        ASSERT_NE(chosen, gc()->GetHomeMap()->GetBuildPlace(c_mine));
        gc()->GetHomeMapLayer()->LookAtIso(chosen);
        game.Tap("yes.png");
        const int price = std::stoi(game.Text(window, "m_labelCost"));
        game.Tap(window, button);
        game.See("StarmoneyShop2");
        game.LeaveFor(20s); // in the store's own window
        BuyLot(game, "4.99", "buy");
        game.Tap("T_EXCELLENT");
        game.Settle();
        game.Picture("begun");

        ASSERT_EQ(Count(game, c_mine), mines + 1) << window;
        const server::Building mine = game.Record().buildings.back();
        EXPECT_EQ(engine::Vec2(mine.x, mine.y), chosen);
        // From 0 rubies the lot makes 550. The charge may be below the price read earlier, since a
        // builder gets cheaper as his job nears its end.
        EXPECT_THAT(550 - game.Record().resources[c_rubies], testing::AllOf(testing::Gt(0), testing::Le(price)));
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(LackOfRubies, ABuilderIsHiredAtThePriceOfHisCardOrNotAtAll)
{
    for (const bool saleEnds : {false, true})
    {
        Driver::Options options = OnBuildersDay(Driver::c_wide);
        options.java = true;
        // The earlier change is copied into the lambda before options.prepare is replaced, so
        // calling it pulls down the hut and doesn't lead back here.
        options.prepare = [withRoom = options.prepare](server::Turn& turn) {
            withRoom(turn);
            WithoutCloversAndReviews(turn);
            turn.player.resources[c_rubies] = 0;
        };
        Driver game(options);
        OpenCategory(game, "m_buttonEconomics");
        game.Tap("ShopItemAction", "200");
        game.Tap("yes.png");
        game.See("StarmoneyShop2");
        // The sale runs out while the store is open, between the player's yes and the rubies that
        // would pay for it.
        if (saleEnds)
            game.Skip(6h);
        BuyLot(game, "19.99", "buy");
        game.See("ThanksDialog");
        // Closing the thanks is what resumes the purchase, so the balance is taken while they are
        // still shown.
        const int64_t bought = game.Record().resources[c_rubies];
        game.Tap("T_EXCELLENT");
        // The builder costs the 200 of his card, or nothing is charged and the notice appears
        // instead. He is not hired at the higher price.
        EXPECT_EQ(bought - game.Record().resources[c_rubies], saleEnds ? 0 : 200);
        EXPECT_EQ(game.Sees("T_NOTIFY_BOOST_ENDED"), saleEnds);
        EXPECT_FALSE(game.Sees("yes.png"));
    }
}

TEST(Builders, AJobWhoseBuildingIsNotOnTheMapIsNotPaidFor)
{
    Driver game("grown", KeepBuildersBusy);
    const int job = Buildings().GetBuildingInfoToAccelerate()->GetId();
    // Goes from the map alone; the server's record still has the job, so the window can still
    // offer to finish it.
    gc()->GetHomeMap()->RemoveBuildings({gc()->GetHomeMap()->GetBuildingByServerId(job)});
    CompleteBuilderDialog::Show(nullptr, nullptr, -1);
    game.Tap("m_buttonComplete");
    game.SeeNo("CompleteBuilderDialog");
    EXPECT_EQ(game.Record().resources[c_rubies], 500);
}

TEST(Builders, OneWhoComesFreeMeanwhileBeginsForNothing)
{
    Driver game("grown", KeepBuildersBusy);
    const int mines = Count(game, c_mine);
    PlaceMine(game);
    game.See("CompleteBuilderDialog");
    // Exactly the length of the first job. The window closes by itself and the waiting mine begins
    // without another tap.
    game.Skip(10min);
    game.SeeNo("CompleteBuilderDialog");
    game.SeeNo("yes.png");
    EXPECT_EQ(Count(game, c_mine), mines + 1);
    EXPECT_EQ(game.Record().resources[c_rubies], 500);
}

TEST_P(BuildingShop, ABuilderOnSaleBecomesAPlainOneWhenTheSaleEnds)
{
    Driver game(OnBuildersDay(GetParam()));
    OpenCategory(game, "m_buttonEconomics");
    EXPECT_EQ(game.Text("ShopItemAction", "m_labelPrice"), "200");
    game.Picture("sale");
    // Through the last second, which still counts.
    game.Skip(std::chrono::seconds(Sl::Get<SaleDayManager>()->GetBuilderSaleTime() - 1));
    game.SeeNo("ShopItemAction");
    game.Picture("over");
    const int64_t rubies = game.Record().resources[c_rubies];
    TapCard(game, "Builder's hut");
    game.Tap("yes.png");
    // No notice is due, because the card tapped was already the plain one with the plain price.
    EXPECT_FALSE(game.Sees("T_NOTIFY_BOOST_ENDED"));
    EXPECT_LT(game.Record().resources[c_rubies], rubies - 200);
}

TEST(Builders, WhatTheGrownCastleBringsSweepsNothingAway)
{
    enum Way
    {
        Pays,
        PaysAndLooksAtAnotherApp,
        Waits,
        PaysAndDropsTheMine
    };
    // In each way the castle's completion brings up its own window while the mine is being
    // settled, and that must neither lose the mine nor begin one that was dropped.
    for (const Way way : {Pays, PaysAndLooksAtAnotherApp, Waits, PaysAndDropsTheMine})
    {
        Driver game("grown", KeepBuildersBusyWithTheCastle);
        const int mines = Count(game, c_mine);
        PlaceMine(game);
        game.See("CompleteBuilderDialog");
        if (way == Waits)
            game.Skip(10min);
        else
            game.stage.tap(game.See("CompleteBuilderDialog", "m_buttonComplete"));
        if (way == PaysAndLooksAtAnotherApp)
            game.LeaveFor(20s);
        // The waiting mine is taken off the map after the payment was tapped, so there is nothing
        // left to begin.
        if (way == PaysAndDropsTheMine)
            Home().CleanTempObjects();

        game.See("T_COMPLETE_SPLASH_BUILDING_1");
        game.SeeNo("yes.png");
        EXPECT_EQ(Count(game, c_mine), mines + (way == PaysAndDropsTheMine ? 0 : 1)) << way;
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(Builders, ASaleThatEndsBeforeTheAnswerCostsNothing)
{
    Driver game(OnBuildersDay(Driver::c_wide));
    OpenCategory(game, "m_buttonEconomics");
    game.Tap("ShopItemAction", "200");
    game.See("yes.png");
    const int64_t rubies = game.Record().resources[c_rubies];
    game.Skip(6h);
    // The hut was put down at the sale's price, which no longer holds, so confirming brings the
    // notice and leaves the balance alone.
    game.Tap("yes.png");
    game.See("T_NOTIFY_BOOST_ENDED");
    EXPECT_EQ(game.Record().resources[c_rubies], rubies);
}

TEST(Builders, ANewcomerGetsTheSecondAtHalfPriceAndTheThirdAtFull)
{
    Driver game("beginner", [](server::Turn& turn) {
        turn.player.resources[c_rubies] = 1000;
        CastleOf(turn).level = 2;
    });
    // The passes build on each other: 1000 - 125 leaves 875, and 875 - 500 leaves 375. The second
    // is found on a plain card.
    for (const auto& [card, price, left] : {std::tuple("ShopItemAction", "125", 875), {"ShopItem", "500", 375}})
    {
        OpenCategory(game, "m_buttonEconomics");
        game.Tap(card, price);
        game.Tap("yes.png");
        EXPECT_EQ(game.Record().resources[c_rubies], left);
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(Builders, APlainCardShowsThePriceThatIsCharged)
{
    Driver::Options options = OnBuildersDay(Driver::c_wide);
    options.prepare = [](server::Turn& turn) { // with one builder the day's sale isn't announced, but it counts
        // Leaves the huts of type 8 and removes those of types 13 to 16.
        std::erase_if(turn.player.buildings, [](const auto& one) { return IsHut(one) && one.typeId != c_hut; });
    };
    Driver game(options);
    const int64_t rubies = game.Record().resources[c_rubies];
    OpenCategory(game, "m_buttonEconomics");
    EXPECT_FALSE(game.Sees("ShopItemAction"));
    const int price = std::stoi(game.Text("Builder's hut", "m_nodePriceHolder"));
    TapCard(game, "Builder's hut");
    game.Tap("yes.png");
    EXPECT_EQ(game.Record().resources[c_rubies], rubies - price);
}

TEST(Builders, ASaleThatEndsInFlightStillLetsTheCardLand)
{
    Driver game(OnBuildersDay(Driver::c_wide));
    OpenCategory(game, "m_buttonEconomics");
    TapCard(game, "Builder's hut");
    // The shop must be gone before time is skipped, so that the sale ends after the tap and not on
    // an open card.
    game.SeeNo("Shop2Dialog");
    game.Skip(6h);
    game.Tap("yes.png"); // at the card's price or not at all
    game.See("T_NOTIFY_BOOST_ENDED");
}

TEST_P(BuildingShop, APresentIsSoldWhileItsEventRuns)
{
    Driver game({.player = "grown", .screen = GetParam()});
    Browser::Install();
    OpenCategory(game, "m_buttonDecors");
    // The reference is used again at the end, so the shop has to stay open throughout.
    auto& card = game.See<GiftBuildingShopItem>();
    EXPECT_TRUE(card.IsAvailable());
    game.Picture("present");
    game.Tap("GiftBuildingShopItem", "m_buttonInfo");
    game.Wait(1s);
    game.Picture("turned");
    game.Tap("LootboxButton", "m_button_OnButton");
    game.Picture("chances");
    game.Tap("T_CANCEL");
    game.Tap("LootboxButton", "m_button_OnButton");
    game.Tap("T_LOOTBOX_FOLLOW");
    // A single page for two openings of the window: cancelling led nowhere.
    EXPECT_THAT(Browser::pages, testing::ElementsAre("https://support.localhost/chances/giftBuilding"));

    // Two seconds past the due date; the card is told while it is on the screen.
    game.Skip(std::chrono::seconds(gc()->GetTimeLeft(Sl::Get<GiftBuildingsManager>()->GetDueDate()) + 2));
    game.Wait(1.5s);
    EXPECT_FALSE(card.IsAvailable());
}
