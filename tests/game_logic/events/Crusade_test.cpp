#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "engine/scene/Node.h"
#include "game_logic/player/PromoEvents.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"

namespace
{
using enum CrusadeManager::SlotType;
constexpr int c_rations = 330;

CrusadeManager& Voyage()
{
    return *Sl::Get<CrusadeManager>();
}

TEST(Crusade, WhatIsBookedStandsOrIsTakenBack)
{
    Driver game("grown");
    ASSERT_TRUE(Voyage().IsCrusadeInfoStarted());
    game.OnServer([](server::Turn& turn) {
        turn.player.crusade.missions["1"].stars = 3;
        turn.player.crusade.todayStars = 5;
    });
    Voyage().RequestCrusadeInfo();
    game.Settle();

    EXPECT_TRUE(Voyage().UnlockSlot(Unit));
    Voyage().FarmEnergy(1);
    Voyage().FarmReward(1);
    Voyage().FarmDailyQuest();
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(game.Record().refusals, 0);
    EXPECT_EQ(Voyage().GetCurrentEnergyCap(), 45);

    Voyage().FarmEnergy(2); // not reached
    EXPECT_SAME_RESOURCES(game);
    EXPECT_FALSE(Voyage().IsEnergyCollected(2));
    EXPECT_EQ(Voyage().GetUnlockedUnitSlots(), 3);

    EXPECT_TRUE(Voyage().HaveFreeLotInShop());
    game.OnServer([](server::Turn& turn) { turn.player.resources[0] = 0; });
    EXPECT_TRUE(Voyage().ShopBuy(1, 301));
    EXPECT_TRUE(Voyage().ShopBuy(1, 302));
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Voyage().GetShopBoughtAmount(1), 1) << "the second was refused";

    game.Skip(24h);
    EXPECT_EQ(Voyage().GetQuestStars(), 0);
    EXPECT_TRUE(Voyage().HaveFreeLotInShop());
}

TEST(Crusade, ABattleNeedsAnArmyAndARefusedCommitCountsForNothing)
{
    Driver game("grown");
    EXPECT_FALSE(Voyage().StartBattle(1, {}));
    Voyage().PrepareCommit("none", 1, 2, {{c_rations, 4}}, {{328, 10}}, true);
    EXPECT_FALSE(Voyage().IsCommitting());
    for (int i = 0; i < 2; ++i)
        Voyage().BattleCommit("none");
    EXPECT_EQ(Voyage().GetStars(1), 2);
    EXPECT_EQ(game.Sent("crusade_battleCommit").size(), 1u);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Voyage().GetAllStars(), 0);

    game.Give({{c_rations, 3 - Held(c_rations)}});
    EXPECT_FALSE(Voyage().StartBattle(1, {0, 0, 1, 1})) << "twice two rations";
    EXPECT_TRUE(game.Sent("battle_startCrusade").empty());
}

TEST(Crusade, OnlyTheTopAskedForLastIsShown)
{
    Driver game("grown");
    SignalLog tops(Voyage().GetTopReceivedConnection());
    EXPECT_TRUE(Voyage().RequestTop(false));
    EXPECT_FALSE(Voyage().RequestTop(false));
    EXPECT_TRUE(Voyage().RequestTop(true));
    game.Settle();
    EXPECT_EQ(tops.TakeCount(), 1u);
    ASSERT_GE(Voyage().GetMyPlace().place, 1);

    SignalLog alliances(Voyage().GetAllianceTopReceivedConnection());
    Voyage().RequestAllianceTop(999'999, false);
    Voyage().RequestAllianceTop(Voyage().GetMyPlace().allianceId, false);
    game.Settle();
    const auto shown = alliances.Take();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0].place, Voyage().GetMyPlace().place);
}

TEST(Crusade, ArmiesAreRememberedForOneEventAndTheTutorialForAll)
{
    const TemporaryFolder device;
    const Driver::Options options{.player = "grown", .device = device.path()};
    const CrusadeManager::Slots army{0, 0, 1, 2};
    {
        Driver game(options);
        EXPECT_TRUE(Voyage().IsNewPack(2, Unit, 1));
        Voyage().StoreCrusadePacks(1, army);
        Crusade::SetTutorStepCompleted(Crusade::MapIntro, true);
        game.Settle();
    }
    Driver game(options);
    EXPECT_EQ(Voyage().GetCrusadePacks(1), army);
    EXPECT_FALSE(Voyage().IsNewPack(2, Unit, 1));

    game.Skip(30 * 24h);
    EXPECT_EQ(Voyage().GetCrusadePacks(1), CrusadeManager::Slots());
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::MapIntro));

    engine::Node* button = engine::Node::create();
    Crusade::SetBlinking(button);
    Crusade::SetBlinking(button);
    EXPECT_EQ(button->runningActionCount(), 1u);
    Crusade::SetUnblinking(button);
    EXPECT_EQ(button->runningActionCount(), 0u);
}
} // namespace
