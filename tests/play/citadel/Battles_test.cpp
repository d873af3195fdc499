#include "game_logic/citadel/CitadelManager.h"
#include "haxe/BattleResult.h"
#include "tests/play/citadel/Citadel.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/JavaSide.h"
#include "utils/SystemEvents.h"

namespace
{
ON_BOTH_SCREENS(CitadelBattles);

TEST_P(CitadelBattles, OneIsFreeThenThePlayerWaitsOrPays)
{
    const auto oneLeft = [](server::Turn& turn) {
        turn.player.citadel.freeBattles = 1;
        turn.player.citadel.cooldownStart = turn.now;
    };
    Driver game({.player = "grown", .prepare = oneLeft, .java = true, .screen = GetParam()});
    const server::Player before = game.Record();
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonToBattle");
    game.Picture("free");
    game.DoubleTap("EvilCitadelDialog", "m_buttonToBattle");
    Battlefield field(game);
    field.Storm();
    field.FightToTheEnd();
    EXPECT_EQ(field.Battle().GetResult().stars, 3);
    game.Tap("T_SPEND_RUNES");
    game.See("CitadelGates", "T_CITADEL_NEXT_FREE");
    game.Picture("waiting");

    game.Tap("CitadelGates", "m_buttonToBattle");
    game.Picture("early");
    game.DoubleTap("EvilCitadelDialog", "m_buttonPay");
    Battlefield second(game);
    second.FightToTheEnd();
    second.GoHome();
    EXPECT_EQ(game.Sent("battle_startBastion").size(), 2u);
    EXPECT_EQ(game.Record().resources[0], before.resources.at(0) - 36) << "three hours";
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("m_menuMessageControl");
    game.Tap("MessageDialog", "T_ATTACK_MAIL");
    game.Tap("MessageDialog", "T_SHARE_REPLAY");
    game.Tap("AddDescriptionDialog", "T_SEND");
    game.Back();
    game.Tap("m_openButton");
    game.See("ChatMessageShareReplay", "T_BASTION_1");
}

TEST(CitadelBattleTroubles, OneThatNeverBeganCostsNothing)
{
    const auto left = [](int battles) {
        return [=](server::Turn& turn) {
            turn.player.citadel.freeBattles = battles;
            turn.player.citadel.cooldownStart = turn.now;
        };
    };
    Driver game({.player = "grown", .prepare = left(1), .java = true});
    const int bastion = Citadel().GetNextBattleId();
    const int64_t rubies = Held(c_rubies);
    for (const int battles : {1, 0})
    {
        game.OnServer(left(battles));
        Citadel().RequestNextBattleInfo();
        game.Settle();
        ASSERT_TRUE(Citadel().StartNextBattle(battles == 0));
        Battlefield field(game);
        game.Tap("T_END_BATTLE");
        game.ComeHome();
        EXPECT_EQ(Citadel().GetBattlesCount(), battles);
        EXPECT_EQ(Citadel().GetNextBattleId(), bastion);
        EXPECT_EQ(Held(c_rubies), rubies);
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }

    game.OnServer(left(1));
    Citadel().RequestNextBattleInfo();
    game.Settle();
    ASSERT_TRUE(Citadel().StartNextBattle(false));
    const Battlefield field(game);
    EXPECT_EQ(game.Record().citadel.freeBattles, 0);
    bool waits = false;
    Sl::Get<SystemEvents>()->SignalAppEnds().Call(waits); // the player closes the game
    EXPECT_TRUE(waits);
    EXPECT_EQ(game.Record().citadel.freeBattles, 1);
}

TEST(CitadelBattleTroubles, TheEventEndsInTheMiddleOfOne)
{
    Driver game({.player = "grown", .java = true});
    game.Skip(Driver::Seconds(Citadel().GetTimeLeft() - 60));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonToBattle");
    game.Tap("EvilCitadelDialog", "m_buttonToBattle");
    Battlefield field(game);
    field.Storm();
    field.FightToTheEnd();
    game.Wait(60s);
    game.Tap("T_SPEND_RUNES");
    game.See("CitadelGatesClosed");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CitadelBattleTroubles, ARefusedOneCostsNothing)
{
    const auto wait = [](int seconds) {
        return [=](server::Turn& turn) {
            turn.player.citadel.freeBattles = seconds ? 0 : 1;
            turn.player.citadel.cooldownStart = turn.now - 3 * 3600 + seconds;
        };
    };
    Driver game("grown", wait(0));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonToBattle");
    game.OnServer(wait(1800)); // the game still takes it for free
    game.Tap("EvilCitadelDialog", "m_buttonToBattle");
    game.SeeNo("WaitForBattleDialog");
    EXPECT_THAT(game.Sent("battle_startBastion"), SizeIs(1));
    EXPECT_EQ(gc()->GetGameInfo().GetResource(c_rubies), 2000);
    game.See("EvilCitadelDialog", "m_buttonPay");
    game.Picture("refused");
}

TEST(CitadelBattleTroubles, ABattleIsFreeAgainWhileThePlayerHesitates)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.citadel.freeBattles = 0;
        turn.player.citadel.cooldownStart = turn.now - 3 * 3600 + 60;
    });
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonToBattle");
    game.See("EvilCitadelDialog", "m_buttonPay");
    game.Give({{c_rubies, -2000}});
    game.Tap("EvilCitadelDialog", "m_buttonPay");
    EXPECT_THAT(game.Sent("battle_startBastion"), IsEmpty()) << "the shop opens";
    game.Back();
    if (JavaSide::IsAlwaysThere()) // the store's shop has taken the window's place
        game.Tap("CitadelGates", "m_buttonToBattle");
    game.Skip(60s);
    game.See("EvilCitadelDialog", "m_buttonToBattle");
    game.Picture("free-again");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
} // namespace
