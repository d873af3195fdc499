// Shields, packs of resources and the lots of the pearl shop.

#include "Shopping.h"

#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/village/BuildingManager.h"
#include "server/rules/Stock.h"
#include "shop/PurchaseManager.h"

namespace
{
int64_t Capacity(int resourceId)
{
    return Buildings().GetMaxResource(resourceId);
}

void OpenPearls(Driver& game)
{
    game.Tap("m_buttonShop");
    game.Tap("m_buttonPearlPage");
    game.Wait(2s); // the new lots gleam
}

void TapLot(Driver& game, const char* title)
{
    game.ScrollTo("m_scrollView", title);
    game.Tap("Shop2PagePearl", title);
}
} // namespace

ON_BOTH_SCREENS(Wares);

TEST_P(Wares, AShieldIsBoughtOnceAndThenLocked)
{
    Driver game({.player = "grown", .prepare = Holding({{c_rubies, 400}}), .screen = GetParam()});
    OpenCategory(game, "m_buttonShields");
    game.Picture("shields");
    game.Tap("Light shield");
    game.Picture("question");
    game.Back();
    EXPECT_THAT(game.Sent("buyProtection"), IsEmpty());

    game.Tap("Light shield");
    game.DoubleTap("SpendDialog", "m_button");
    game.SeeNo("ShopItemProtection");
    game.Picture("protected");
    EXPECT_EQ(game.Record().resources[c_rubies], 300);
    EXPECT_GT(gc()->GetTimeLeft(game.Record().protectedUntil), 23 * 3600);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("m_buttonAddProtectionTime");
    game.See("Light shield", "T_LOCKED");
    game.Picture("locked");
    game.Tap("Light shield");
    game.See("T_SHIELD_LOCKED_SHOP");
    EXPECT_FALSE(game.Sees("SpendDialog"));
    game.Skip(120h);
    game.See("Light shield", "100");
}

TEST(Questions, ADoubleTapAsksOnceAndEveryWayOutLeavesTheCardAlive)
{
    Driver game("grown", Holding({{c_rubies, 5000}, {c_gold, 100}}));
    const std::function<void()> waysOut[] = {[&] { game.Back(); }, [&] { game.Tap("SpendDialog", "m_buttonClose"); },
                                             [&] {
                                                 game.stage.tap({20, 400});
                                             }};
    for (const auto& [category, card] :
         {std::pair("m_buttonShields", "Light shield"), {"m_buttonResources", "Pile of gold"}})
    {
        OpenCategory(game, category);
        for (const auto& leave : waysOut)
        {
            game.DoubleTap("ShopDialogTab", card);
            game.See("SpendDialog");
            game.Wait(0.5s);
            leave();
            game.Wait(0.5s);
            ASSERT_FALSE(game.Sees("SpendDialog")) << card;
        }
        for (const int frames : {2, 3, 4}) // the second tap meets the card, or closes the question
        {
            game.DoubleTap("ShopDialogTab", card, frames);
            game.Wait(0.5s);
            if (game.Sees("SpendDialog"))
                game.Back();
            game.Wait(0.5s);
            ASSERT_FALSE(game.Sees("SpendDialog")) << card << ", " << frames;
        }
        game.Tap("ShopDialogTab", card);
        game.Tap("SpendDialog", "m_button");
        game.SeeNo("Shop2Dialog");
        game.Wait(2s);
    }
    EXPECT_THAT(game.Sent("buyProtection"), SizeIs(1));
    EXPECT_THAT(game.Sent("buyResourcesMulti"), SizeIs(1));
}

TEST(Packs, WhatWasAskedForIsChargedThoughTheStoresChangeMeanwhile)
{
    Driver game("grown", Holding({{c_rubies, 5000}, {c_gold, 20000}}));
    OpenCategory(game, "m_buttonResources");
    TapCard(game, "Fill your gold stores");
    const int price = std::stoi(game.Text("SpendDialog", "m_nodeForCost"));
    game.Give({{c_gold, -20000}});
    game.Tap("SpendDialog", "m_button");
    EXPECT_EQ(game.Record().resources[c_rubies], 5000 - price);
    EXPECT_EQ(game.Record().resources[c_gold], Capacity(c_gold) - 20000);
}

TEST_P(Wares, APackFillsTheStores)
{
    Driver game({.player = "grown", .prepare = Holding({{c_rubies, 5000}, {c_gold, 100}}), .screen = GetParam()});
    OpenCategory(game, "m_buttonResources");
    game.Picture("packs");
    TapCard(game, "Fill your gold stores");
    const int price = std::stoi(game.Text("SpendDialog", "m_nodeForCost"));
    game.Picture("question");
    game.DoubleTap("SpendDialog", "m_button");
    game.SeeNo("Shop2Dialog");
    game.SeeNo("ShopItemResources");
    EXPECT_EQ(game.Record().resources[c_gold], Capacity(c_gold));
    EXPECT_EQ(game.Record().resources[c_rubies], 5000 - price);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.OnServer(Holding({{c_food, Capacity(c_food)}, {26, Capacity(26)}}));
    game.Give({});
    OpenCategory(game, "m_buttonResources");
    game.See("T_RESOURCE_STORE_FULL");
    game.Picture("full");
}

TEST(Packs, NoneIsSoldForStoresThatHaveFilledMeanwhile)
{
    Driver game("grown", Holding({{c_rubies, 5000}, {c_gold, 100}}));
    OpenCategory(game, "m_buttonResources");
    game.Give({{c_gold, Capacity(c_gold) - 100}});
    TapCard(game, "Fill your gold stores");
    game.See("T_RESOURCE_STORE_FULL");
    EXPECT_FALSE(game.Sees("SpendDialog"));
}

TEST(Packs, ARefusedOneStaysInTheShopAndCanBeBoughtAgain)
{
    Driver game("grown", Holding({{c_rubies, 5000}, {c_gold, 100}}));
    OpenCategory(game, "m_buttonResources");
    game.OnServer(Holding({{c_rubies, 0}}));
    game.Tap("Pile of gold");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    game.Wait(2s);
    EXPECT_EQ(Resources().GetStarMoney(), 0);

    game.Give({{c_rubies, 5000}});
    game.Tap("ShopDialogTab", "Pile of gold");
    game.Tap("SpendDialog", "m_button");
    EXPECT_EQ(game.Record().resources[c_gold], 100 + Capacity(c_gold) / 10);
}

TEST_P(Wares, AChestTellsWhatItMayHold)
{
    Driver game({.player = "grown", .screen = GetParam()});
    OpenPearls(game);
    game.Tap("Hero's chest", "m_button_OnInfo");
    game.See("TopEventGiftsCarousel", "T_RANDOM_STONES");
    game.See("T_LOOTBOX_CAROUSEL");
    game.Picture("contents");
    game.Tap("TopEventGiftsCarousel", "LootboxButton");
    game.See("T_LOOTBOX_TEXT");
    game.Back();
    game.Back();
    game.SeeNo("TopEventGiftsCarousel");
    game.See("Shop2PagePearl");
}

TEST_P(Wares, PearlsBuyLotsUntilTheySellOut)
{
    Driver game({.player = "grown", .prepare = Holding({{c_pearls, 100}, {c_gold, 0}}), .screen = GetParam()});
    OpenPearls(game);
    game.Picture("lots");
    for (int i = 0; i < 3; ++i)
    {
        TapLot(game, "Chest of gold");
        if (i == 0)
            game.Picture("question");
        game.DoubleTap("SpendDialog", "m_button");
        game.See("PearlShopRewardDialog");
        game.Back();
        game.See("m_nodeForRewards", "x10 000");
        game.Wait(1s);
        game.Tap("T_COLLECT");
    }
    game.See("Chest of gold", "T_PURCHASED");
    TapLot(game, "Chest of gold");
    game.Picture("sold-out");
    EXPECT_EQ(game.Record().resources[c_pearls], 40);
    EXPECT_EQ(game.Record().resources[c_gold], 30000);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("Hero's chest");
    game.See("T_SHOP_WIZARD_NO_PEARLS");
    game.Picture("too-dear");
    game.Back();
    game.Tap("m_closeButton");

    game.Skip(24h);
    OpenPearls(game);
    game.See("Chest of gold", "3/3");
}

TEST(Pearls, GoodsThatTheStoresCannotHoldAreNotSold)
{
    Driver game("grown", [](server::Turn& turn) {
        const int64_t room = server::Capacity(turn.game.data, turn.player, c_food);
        turn.player.resources[c_food] = room - room / 5;
        turn.player.resources[c_pearls] = 40;
    });
    OpenPearls(game);
    TapLot(game, "Chest of food"); // for the fifth that is free
    game.Tap("SpendDialog", "m_button");
    game.See("PearlShopRewardDialog");
    game.Back();
    game.Wait(1s);
    game.Tap("T_COLLECT");
    EXPECT_EQ(game.Record().resources[c_food], Capacity(c_food));

    TapLot(game, "Chest of food");
    game.See("T_PEARLS_SHOP_RES_STORAGE_FULL");
    EXPECT_FALSE(game.Sees("SpendDialog"));
    EXPECT_EQ(game.Record().resources[c_pearls], 20);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Pearls, StonesThatNoHeroNeedsBecomeScrolls)
{
    enum : int
    {
        c_scroll = 60,
        c_knightStone = 61
    };
    Driver game("largest", [](server::Turn& turn) { --turn.player.resources[c_knightStone]; });
    const server::Amounts before = game.Record().resources;
    OpenPearls(game);
    TapLot(game, "Hero's chest");
    game.Tap("SpendDialog", "m_button");
    game.See("PearlShopRewardDialog");
    game.Back();
    game.Wait(1s);
    game.Picture("scroll");
    game.Tap("T_COLLECT");
    EXPECT_EQ(game.Record().resources[c_knightStone], before.at(c_knightStone) + 1);
    EXPECT_EQ(game.Record().resources[c_scroll], before.at(c_scroll) + 6);
    game.See("Hero's chest", "T_PEARL_CHEST_REQUIREMENTS_4");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Pearls, AChestOfChanceWaitsForTheServerAndOutlastsARefusal)
{
    Driver game("grown", Holding({{c_pearls, 60}}));
    OpenPearls(game);
    game.OnServer(Holding({{c_pearls, 0}}));
    game.Tap("Hero's chest");
    game.Tap("SpendDialog", "m_button");
    game.Settle();
    game.Step(2);
    EXPECT_FALSE(game.Sees("PearlShopRewardDialog"));

    game.Give({{c_pearls, 70}});
    game.See("m_nodeForResources", "70");
    game.Tap("Hero's chest");
    game.Tap("SpendDialog", "m_button");
    game.See("m_nodeForResources", "10");
    EXPECT_EQ(game.Record().shopPurchases[4], 1);
}

TEST(Pearls, ALotIsListedWhileItsTermsAreMetAndLocksWhenTheyNoLongerAre)
{
    Driver game("largest", Holding({{c_pearls, 500}, {c_gold, 0}}));
    OpenPearls(game);
    game.See("Scholar's chest", "150");
    game.OnServer([](server::Turn& turn) { CastleOf(turn).level = 3; });
    gc()->RequestBuildings();
    Purchases().RequestShopPurchasesInfo();
    game.See("Scholar's chest", "T_PEARL_CHEST_REQUIREMENTS_5");
    game.Picture("locked");
    game.Tap("Scholar's chest");
    game.Step(2);
    EXPECT_FALSE(game.Sees("SpendDialog"));

    game.Tap("m_closeButton");
    OpenPearls(game);
    EXPECT_FALSE(game.Sees("Scholar's chest"));
}

TEST(Screens, ALargeOneShowsTheSameShop)
{
    Driver game({.player = "largest", .screen = {1920, 1080}});
    OpenPearls(game);
    game.Picture("pearls");
    game.Tap("m_buttonMainPage");
    game.Picture("categories");
    game.Tap("m_buttonDecors");
    game.Picture("decorations");
    game.Tap("GiftBuildingShopItem", "m_buttonInfo");
    game.Wait(1s);
    game.Picture("turned");
}

TEST(HiredGuards, StayWhenTheyAreBoughtJustAfterTheReturn)
{
    Driver game({.player = "grown", .prepare = Holding({{c_pearls, 100}})});
    OpenPearls(game);
    TapLot(game, "Hired guards");
    game.LeaveFor(10h); // the game then asks what the player has
    game.Tap("SpendDialog", "m_button");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
