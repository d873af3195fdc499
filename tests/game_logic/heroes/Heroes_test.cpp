#include "game_logic/army/UnitBreeder.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "promo_actions/PromoActionsManager.h"
#include "server/Calendar.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/JavaSide.h"
#include "utils/JsonArgs.h"

namespace
{
constexpr int c_scroll = 60;
constexpr int c_knightStone = 61; // 10 to hire, 20 for level 2, 35 for level 3
constexpr int c_woodcutterStone = 80;
constexpr int c_battleCryStone = 63;
constexpr int c_battleCry = 1; // 5 stones at first; its second level needs a hero of level 4

/// No heroes yet, and nothing for them but these.
Driver::Change With(server::Amounts stock)
{
    return [stock](server::Turn& turn) {
        turn.player.heroes.clear();
        std::erase_if(turn.player.resources, [](const auto& held) {
            return (held.first >= c_scroll && held.first <= 66) || (held.first >= 80 && held.first <= 91);
        });
        for (const auto& [id, amount] : stock)
            turn.player.resources[id] = amount;
    };
}

const GameBuilding& Tavern()
{
    const int id = Buildings().GetBuildingServerId(c_tavern);
    return *Home().GetHomeMap()->GetBuildingByServerId(id);
}
} // namespace

TEST(Heroes, AreHiredRaisedAndTaughtAsTheHintsPromise)
{
    Driver game("grown", With({{c_knightStone, 20}, {c_battleCryStone, 50}}));
    const HeroInfoHelper shown;
    Heard steppedOut(gc()->GetHeroUnlockedSignal());
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 0);
    EXPECT_EQ(Heroes().GetHireableHeroIdForBuilding(Tavern()), c_knight);
    EXPECT_EQ(Heroes().GetUpgradableHeroIdForBuilding(Tavern()), -1);

    ASSERT_TRUE(Heroes().CheckAndBuyHero(c_knight));
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 1);
    game.Settle();
    EXPECT_EQ(steppedOut.count, 1);
    EXPECT_EQ(Heroes().GetUpgradableItemsCount(false), 2) << "a level and the first skill";

    ASSERT_TRUE(Heroes().CheckAndLevelUpHero(c_knight));
    ASSERT_TRUE(Heroes().CheckAndUpgradeSkill(c_knight, c_battleCry));
    EXPECT_EQ(shown.GetHeroInfo(c_knight).firstSkill.level, 1);
    const server::Hero record = game.Record().heroes.at(0);
    EXPECT_EQ(std::pair(record.level, record.abilities), std::pair(2, Heroes().GetHeroInfo(c_knight).abilities));
    EXPECT_EQ(std::pair(Held(c_knightStone), Held(c_battleCryStone)), std::pair(20L, 50L)) << "stones aren't spent";
    EXPECT_EQ(Heroes().GetUpgradableHeroIdForBuilding(Tavern()), -1) << "the skill waits for his level";

    ExpectComplaint("Not enough resources");
    Heard notifications(gc()->GetNotificationSignal());
    EXPECT_FALSE(Heroes().CheckAndLevelUpHero(c_knight));
    EXPECT_EQ(notifications.count, 1);
    EXPECT_EQ(game.Sent("hero_levelUp").size(), 1u);
}

TEST(Heroes, WhatTheServerRefusesIsTakenBack)
{
    Driver game("grown", With({{c_knightStone, 100}}));
    const auto robbed = [](server::Turn& turn) { turn.player.resources[c_knightStone] = 0; };
    const HeroInfoHelper shown;
    Heard notified(Heroes().GetNotifySignal());
    ExpectComplaint("Impossibru");
    game.OnServer(robbed);
    ASSERT_TRUE(Heroes().CheckAndBuyHero(c_knight));
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 1);
    game.Settle();
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 0);
    EXPECT_GT(notified.count, 0);

    game.Give({{c_knightStone, 100}});
    ASSERT_TRUE(Heroes().CheckAndBuyHero(c_knight));
    game.Settle();
    game.OnServer(robbed);
    game.server.SetAnswer("hero_levelUp", "{}");
    ASSERT_TRUE(Heroes().CheckAndLevelUpHero(c_knight));
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 2);
    game.Settle();
    EXPECT_EQ(shown.GetHeroInfo(c_knight).level, 1);
    EXPECT_SAME_RESOURCES(game);
}

TEST(Heroes, NonsenseIsNeitherBookedNorSent)
{
    Driver game("grown", With({}));
    AllowComplaints();
    for (const int id : {999, c_fighter, 0, -1})
        EXPECT_FALSE(Heroes().CheckAndBuyHero(id)) << id;
    EXPECT_FALSE(Heroes().CheckAndUpgradeSkill(c_knight, c_battleCry));
    EXPECT_FALSE(Heroes().CheckAndAccelerateHero(c_knight));
    EXPECT_FALSE(Heroes().CheckAndOpenHeroPortal(77));
    EXPECT_EQ(Heroes().GetHeroInfo(c_knight).level, 0);
    EXPECT_FALSE(Heroes().IsReady(c_knight));
    EXPECT_TRUE(Heroes().GetHeroes().empty());
    EXPECT_TRUE(game.Sent("heroesUnlock").empty());

    game.server.SetAnswer("heroesGetList", R"({"heroes":[{"level":3},{"id":12,"level":0},
        {"id":11,"level":2,"abilities":{"3":2,"x":5,"0":1}},{"id":11,"level":9}]})");
    Heroes().GetHeroesList();
    game.Settle();
    EXPECT_EQ(Heroes().GetBoughtHeroCount(), 1);
    EXPECT_EQ(Heroes().GetLevel(c_knight), 2);
    EXPECT_EQ(Heroes().GetHeroInfo(c_knight).abilities, (std::map<int, int>{{3, 2}}));
}

TEST(Heroes, RecoverWithTimeOrForRubies)
{
    Driver game({.player = "grown", .prepare = [](server::Turn& turn) {
                     turn.player.armies = {};
                     turn.player.heroes = {{c_knight, 1, turn.now + 900}, {c_ranger, 1, turn.now + 30}};
                 }});
    EXPECT_EQ(Heroes().GetInjuredHeroId(false), c_ranger);
    EXPECT_EQ(Heroes().GetMinRecoverTime(true), 0);
    EXPECT_FALSE(gc()->CanStartBattle());

    Heard notified(Heroes().GetNotifySignal());
    game.Until([&] { return notified.count > 0; }, 35s);
    EXPECT_TRUE(Heroes().IsReady(c_ranger));
    EXPECT_EQ(Heroes().GetConvalescent(), c_knight);
    EXPECT_TRUE(gc()->CanStartBattle());

    const int64_t left = Held(c_premium) - ShopController::TimeToStarmoney(Heroes().GetMinRecoverTime(false));
    ASSERT_TRUE(Heroes().CheckAndAccelerateHero(c_knight));
    EXPECT_EQ(Held(c_premium), left);
    EXPECT_EQ(game.Record().heroes.at(0).availableTimestamp, 0);
    EXPECT_FALSE(Heroes().IsAnyHurt());
    EXPECT_SAME_RESOURCES(game);
}

TEST(Tavern, PricesRiseWithEachPurchaseAndOffersChangeDaily)
{
    constexpr int scrollOffer = 1; // 10 rubies twice, then 20
    Driver game("grown", With({{c_premium, 100}}));
    const auto& slots = Heroes().GetShopSlots();
    const size_t index = size_t(std::ranges::find(slots, scrollOffer, &HeroShopSlot::libId) - slots.begin());
    EXPECT_FALSE(Heroes().CheckAndBuyHeroSlot(slots.size(), scrollOffer));
    EXPECT_FALSE(Heroes().CheckAndBuyHeroSlot(index, 2));
    for (const int64_t left : {90, 80, 60})
    {
        ASSERT_TRUE(Heroes().CheckAndBuyHeroSlot(index, scrollOffer));
        EXPECT_EQ(Held(c_premium), left);
    }
    EXPECT_TRUE(slots[index].isPurchasePending);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(c_scroll), 3);
    EXPECT_FALSE(slots[index].isPurchasePending);

    game.Frame(double(gc()->GetTimeLeft(Heroes().GetShopEndTime()) + 2));
    EXPECT_FALSE(Heroes().CheckAndBuyHeroSlot(index, scrollOffer)) << "it was yesterday's";
    game.Wait(1.5s);
    game.Settle();
    EXPECT_TRUE(std::ranges::all_of(slots, [](const HeroShopSlot& slot) { return slot.boughtAmount == 0; }));

    ExpectComplaint("no cost for hero shop item");
    game.server.SetAnswer(
        "hero_tavern_getSlots",
        R"({"result":{"refreshTimestamp":9999999999,"slots":{"b":{"id":7},"a":{"id":3,"libId":1,"boughtAmount":-1}}}})");
    Heroes().GetHeroesShop(false);
    game.Settle();
    ASSERT_EQ(slots.at(0).id, 3);
    EXPECT_FALSE(Heroes().CheckAndBuyHeroSlot(0, scrollOffer));
    EXPECT_EQ(Held(c_scroll), 3);
}

TEST(Tavern, APortalTakesScrollsAndGivesStones)
{
    Driver game("grown", With({{c_scroll, 2}}));
    EXPECT_FALSE(Heroes().CheckAndOpenHeroPortal(2)); // five scrolls
    ASSERT_TRUE(Heroes().CheckAndOpenHeroPortal(1));
    EXPECT_EQ(Held(c_scroll), 1);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(c_knightStone) + Held(c_woodcutterStone), 10) << "a hero of the first tier";

    // The one that the store sells isn't to be had for nothing.
    gc()->GetProtocol()->AddRequestToBatch(Args{{"portalId", 3}}, "hero_portalOpen", "hero_portalOpen", false);
    EXPECT_EQ(game.Record().resources[c_scroll], 1);

    EXPECT_EQ(Heroes().GetResourcePreviousAmount(c_scroll), 0);
    EXPECT_EQ(Heroes().GetResourcePreviousAmount(c_scroll), 1);
}

TEST(Tavern, TheStoreSellsScrollsOneSaleAtATime)
{
    constexpr int scrollPack = 4;
    Driver game({.player = "grown", .prepare = With({{c_scroll, 1}}), .java = true});
    for (const auto& [answer, scrolls] : {std::pair{"cancel", 1}, {"buy", 11}})
    {
        JavaSide::Set("answer.purchase", answer);
        Heard ended(Heroes().GetTransactionCompleteConnection());
        ASSERT_TRUE(Heroes().CheckAndOpenHeroPortal(scrollPack));
        EXPECT_FALSE(Heroes().CheckAndOpenHeroPortal(scrollPack));
        game.Until([] { return !Heroes().IsTransactionInProgress(); });
        EXPECT_SAME_RESOURCES(game);
        EXPECT_EQ(std::pair(ended.count, int(Held(c_scroll))), std::pair(1, scrolls)) << answer;
    }
}

TEST(Tavern, TheShardEventNeedsATavernTheGemEventDoesNot)
{
    Driver game("beginner");
    const auto skipTo = [&](int64_t time) { game.Skip(Driver::Seconds(gc()->GetTimeLeft(time))); };
    const EventScheduleInfo shards = *IPromoEvents::Get().GetNearestEvent("heroShard", true, false);
    const EventScheduleInfo gems = *IPromoEvents::Get().GetNearestEvent("patrickGem", true, false);
    skipTo(shards.end - 1);
    EXPECT_EQ(Heroes().GetHeroShardPromoInfo(), nullptr);
    EXPECT_EQ(Heroes().GetPvpEventInfo(), IPromoEvents::Get().GetCurrentEvent("patrickGem"));
    EXPECT_EQ(Heroes().GetPseudoStarmoneyId(), 349);

    // On coming home the offers are asked for until ten minutes after the event.
    const size_t asked = game.Sent("hero_tavern_getSlots").size();
    for (const int ago : {590, 610})
    {
        skipTo(shards.end + ago);
        Heroes().GetHeroesShop(true);
        EXPECT_EQ(game.Sent("hero_tavern_getSlots").size(), asked + 1) << ago;
    }
    skipTo(gems.end + 1);
    EXPECT_EQ(Heroes().GetPseudoStarmoneyId(), -1);
}
