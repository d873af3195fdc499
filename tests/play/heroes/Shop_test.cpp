// What the tavern sells: stones, scrolls, and portals full of cards.

#include "dialogs/vorlaith/heroes/TavernDialog.h"
#include "game_logic/economy/PlatformBilling.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "tests/play/heroes/Tavern.h"

namespace
{
ON_BOTH_SCREENS(TavernShop);

/// Scrolls, a knight's stones and those of his battle cry.
void WithOffers(server::Turn& turn)
{
    WithAllSortsOfHeroes(turn);
    turn.player.tavernDay = server::DayStart(turn.now);
    turn.player.tavern = {{1, 1, 0, false}, {2, 2, 0, false}, {3, 8, 3, false}};
}

void OpenShop(Driver& game, Driver::Here here = Driver::Here::current())
{
    OpenTavern(game, here);
    game.Tap({"TavernDialog", here}, {"T_SHOP", here});
    game.See({"T_MY_RESOURCES", here});
}

/// Taps until the last card has gone.
void TakeCards(Driver& game)
{
    for (int tap = 0; tap < 60 && !game.Sees("T_HERO_PORTAL_BUY_MORE") && !game.Sees("T_HERO_PORTAL_CLOSE_TITLE");
         ++tap)
    {
        game.stage.tap({600, 60});
        game.Wait(0.3s);
    }
    game.Wait(1s);
}

TEST_P(TavernShop, SellsUntilNothingIsLeft)
{
    Driver game({.player = "grown", .prepare = WithOffers, .screen = GetParam()});
    OpenShop(game);
    game.Picture("shop");
    game.Tap("m_shopItem3", "m_button_OnBuy");
    game.See("TavernShopSlotInfo", "Battle cry");
    game.Picture("stones");
    game.DoubleTap("TavernShopSlotInfo", "m_button_OnBuy");
    game.SeeNo("TavernShopSlotInfo"); // it was the last one
    EXPECT_EQ(game.Sent("hero_tavern_buyFromSlot").size(), 1u);
    game.See("m_shopItem3", "T_HERO_SHOP_SOLD");

    game.Tap("m_shopItem1", "m_button_OnBuy");
    for (int i = 0; i < 2; ++i)
    {
        game.Tap("TavernShopScrollInfo", "m_button_OnBuy");
        game.Wait(3s);
        game.See("TavernShopScrollInfo", i == 0 ? "Bought! You have 8 now." : "Bought! You have 9 now.");
    }
    game.Picture("scrolls");
    EXPECT_TRUE(game.Sees("TavernShopScrollInfo", "20")) << "the third one is dearer";
    game.Tap("TavernShopScrollInfo", "m_button_OnClose");
    game.Wait(1s);
    game.Picture("sold");
    EXPECT_EQ(game.Record().resources[c_scroll], 9);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(TavernOffers, EachKindSellsOut)
{
    Driver game("grown", [](server::Turn& turn) {
        WithOffers(turn);
        turn.player.tavern = {{1, 1, 7, false}, {2, 2, 4, false}, {3, 8, 3, false}}; // one of each is left
    });
    OpenShop(game);
    for (const auto& [offer, window] : {std::pair{"m_shopItem1", "TavernShopScrollInfo"},
                                        {"m_shopItem2", "TavernShopSlotInfo"},
                                        {"m_shopItem3", "TavernShopSlotInfo"}})
    {
        game.Tap(offer, "m_button_OnBuy");
        game.Tap(window, "m_button_OnBuy");
        game.SeeNo(window);
        game.See(offer, "T_HERO_SHOP_SOLD");
    }
    game.Wait(1s);
    game.Picture("sold out");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(TavernShop, APortalDealsItsCardsAndOpensAgain)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.resources[c_witchStone] = 60; // the silver portal has none for her
                         turn.player.resources[c_scroll] = 2;
                     },
                 .screen = GetParam()});
    OpenShop(game);
    game.Tap("m_tavernShopItem1", "m_button_OnOpen");
    game.See("TavernShopPortalInfo", "Silver portal");
    game.Picture("portal");
    game.DoubleTap("TavernShopPortalInfo", "m_button_OnBuy");
    game.See("TavernOpenPortalDialog");
    game.Wait(2.5s);
    game.Picture("dealt");
    game.stage.tap({600, 60});
    game.Wait(1s);
    game.Picture("turned");
    while (!game.Sees("HeroPortalRewardCard", "m_labelScrollAmount")) // there are too few skill stones for one
    {
        game.stage.tap({600, 60});
        game.Wait(0.6s);
    }
    game.Wait(0.6s);
    game.Picture("converted");
    TakeCards(game);
    game.Picture("again");
    EXPECT_EQ(game.Sent("hero_portalOpen").size(), 1u);

    game.Tap("m_button_OnOpenNext");
    game.Until([&] { return game.Sent("hero_portalOpen").size() == 2 && !game.Sees("T_HERO_PORTAL_BUY_MORE"); });
    TakeCards(game);
    EXPECT_EQ(game.Record().resources[c_scroll], 2) << "nobody gets more scrolls than he spends";
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(TavernOffers, EnoughStonesAreNotYetTheNextLevel)
{
    Driver game("grown", [](server::Turn& turn) {
        WithOffers(turn);
        RaiseTavern(turn, 1);
        turn.player.heroes[0].level = 8;
        turn.player.resources[c_knightStone] = 270;
    });
    OpenShop(game);
    game.Tap("m_shopItem2", "m_button_OnBuy");
    game.See("TavernShopSlotInfo", "Upgrade your Tavern to level 2 first.");
    game.Picture("tavern");
}

TEST(TavernOffers, TellsThatScrollsAreMissing)
{
    Driver game("grown", [](server::Turn& turn) {
        WithOffers(turn);
        turn.player.resources[c_scroll] = 0;
    });
    OpenShop(game);
    game.Tap("m_tavernShopItem2", "m_button_OnOpen");
    game.Tap("TavernShopPortalInfo", "m_button_OnBuy");
    game.See("TavernShopAlertDialog", "T_HERO_SHOP_ALERT_TITLE");
    game.Picture("alert");
    game.Tap("TavernShopAlertDialog", "T_OK");
    game.See("TavernShopPortalInfo", "T_OPENT_HERO_PORTAL_FOR");
}

TEST(TavernOffers, NoButtonStaysDeadWhenTheServerRefuses)
{
    Driver game("grown", WithOffers);
    OpenShop(game);
    game.Tap("m_shopItem2", "m_button_OnBuy");
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_rubies] = 0; });
    game.Tap("TavernShopSlotInfo", "m_button_OnBuy");
    game.Wait(3s);
    game.See("TavernShopSlotInfo", "T_GET_FOR");
    game.Tap("TavernShopSlotInfo", "m_button_OnClose");

    game.Tap("m_tavernShopItem1", "m_button_OnOpen");
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_scroll] = 0; });
    game.Tap("TavernShopPortalInfo", "m_button_OnBuy");
    game.See("TavernShopPortalInfo", "T_OPENT_HERO_PORTAL_FOR");
    EXPECT_EQ(game.Record().resources[c_scroll], 0);
}

TEST(TavernOffers, ASilentServerKeepsNobodyLocked)
{
    for (const auto& [call, offer, open, window] :
         {std::tuple{"hero_tavern_buyFromSlot", "m_shopItem2", "m_button_OnBuy", "TavernShopSlotInfo"},
          {"hero_portalOpen", "m_tavernShopItem1", "m_button_OnOpen", "TavernShopPortalInfo"}})
    {
        Driver game("grown", WithOffers);
        OpenShop(game);
        game.Tap(offer, open);
        game.server.FailNext(server::Fault::Silence, 1, call);
        game.DoubleTap(window, "m_button_OnBuy");
        game.Wait(2s);
        game.Picture("waiting");
        game.Back();
        game.Wait(1s);
        EXPECT_FALSE(game.Sees(window));
        EXPECT_EQ(std::ranges::count(game.server.Calls(), call, &server::ReceivedCall::name), 1);
        game.server.Heal();
    }
}

TEST(TavernOffers, FollowsOffersThatChangeMeanwhile)
{
    Driver game("grown", WithOffers);
    OpenShop(game);
    game.Tap("m_shopItem2", "m_button_OnBuy");
    game.See("TavernShopSlotInfo");
    game.OnServer([](server::Turn& turn) { turn.player.tavern[1] = {2, 6, 0, false}; });
    Heroes().GetHeroesShop(false);
    game.SeeNo("TavernShopSlotInfo");
    game.Wait(2s);
    game.Picture("changed");
    game.Tap("m_shopItem2", "m_button_OnBuy");
    game.See("TavernShopSlotInfo", "Witch");
}

TEST(TavernOffers, IsFullForWhoHoldsEveryStone)
{
    Driver game("largest");
    OpenShop(game);
    game.See("T_HERO_SHOP_FULL");
    game.Picture("full");
}

TEST_P(TavernShop, TheStoreSellsPortalsAndScrolls)
{
    Driver game({.player = "largest",
                 .prepare =
                     [](server::Turn& turn) {
                         std::erase_if(turn.player.heroes, [](const server::Hero& hero) { return hero.id == c_witch; });
                         turn.player.resources[c_witchStone] = 60;
                     },
                 .java = true,
                 .screen = GetParam()});
    OpenShop(game);
    game.Picture("store");
    game.Tap("m_tavernShopItem3", "m_button_OnOpen");
    game.See("TavernShopPortalInfo", "Black portal");
    game.Picture("black");
    for (const char* answer : {"cancel", "buy"})
    {
        JavaSide::Set("answer.purchase", answer);
        game.Tap("TavernShopPortalInfo", "m_button_OnBuy");
        game.Until([&] { return !Heroes().IsTransactionInProgress(); });
    }
    game.See("TavernOpenPortalDialog");
    TakeCards(game);
    game.Picture("end");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(TavernOffers, WhatIsSoldForMoneyAppearsWithItsPrice)
{
    if (JavaSide::IsAlwaysThere())
        GTEST_SKIP() << "with the Java side the store answers at once";
    Driver game("grown", WithOffers);
    OpenShop(game);
    EXPECT_FALSE(game.Sees("m_tavernShopItem3", "m_button_OnOpen"));

    auto& store = static_cast<PlatformBillingBase&>(*IPlatformBilling::Instance());
    for (const auto& [id, lot] : BillingTable().GetLotMap())
        store.AddProduct({.id = lot->storeLot, .price = "7.77 EUR"});
    store.OnGotProducts();
    game.See("m_tavernShopItem3", "7.77 EUR");
    game.Picture("priced");
    game.Tap("m_tavernShopItem3", "m_button_OnOpen");
    game.See("TavernShopScrollInfo", "10");
}

TEST(TavernOffers, AFailedPurchaseOfScrollsLeavesTheButton)
{
    Driver game({.player = "grown", .prepare = WithOffers, .java = true});
    OpenShop(game);
    game.Tap("m_tavernShopItem3", "m_button_OnOpen");
    game.See("TavernShopScrollInfo", "10");
    game.Picture("pack");
    for (const auto& [answer, scrolls] : {std::pair{"cancel", 7}, {"buy", 17}})
    {
        JavaSide::Set("answer.purchase", answer);
        game.Tap("TavernShopScrollInfo", "m_button_OnBuy");
        game.Until([&] { return !Heroes().IsTransactionInProgress(); });
        game.Wait(2s);
        game.See("TavernShopScrollInfo", "T_GET_FOR");
        EXPECT_EQ(game.Record().resources[c_scroll], scrolls) << answer;
    }
    game.See("TavernShopScrollInfo", "Bought! You have 17 now.");
    game.Picture("bought");
}
} // namespace
