// Whatever goes wrong, the player gets home, and his loot is booked once or not at all.

#include "Fight.h"
#include "game_logic/loading/LoadingManager.h"
#include "tests/support/driver/JavaSide.h"

using namespace fight;
using server::Fault;

namespace
{
void WithFighters(server::Turn& turn)
{
    turn.player.armies[0].units.items = {{c_fighter, 20, 20}};
    turn.player.resources[1] = 0;
}

constexpr int64_t c_goldOfMission = 1400; // the second's loot and reward
} // namespace

TEST(BattleTroubles, ARefusedStartIsToldAndTheVillageStays)
{
    Driver game({.java = true});
    const struct
    {
        const char* call;
        const char* error;
        std::function<bool()> start;
        const char* told;
        size_t requests;
    } cases[] = {
        {"battle_startPvp", "BATTLE_DEFENDER_LOCKED", [] { return Scenes().StartBattle(true); },
         "T_ERROR_BATTLE_DEFENDER_LOCKED", 6},
        {"battle_startRevenge", "BATTLE_DEFENDER_LOCKED", [] { return Scenes().StartRevengeOld("1"); },
         "T_ERROR_BATTLE_DEFENDER_LOCKED", 1},
        {"battle_startMission", "BATTLE_NOT_FOUND", [] { return Scenes().StartMission("9", false); },
         "T_ERROR_BATTLE_NOT_FOUND", 1},
        {"battle_replay", "BATTLE_USER_ONLINE", [] { return Scenes().StartReplay("1"); }, "T_ERROR_BATTLE_USER_ONLINE",
         1},
        {"battle_replay", "BATTLE_NOT_FOUND", [] { return Scenes().StartReplay("1"); }, "T_ISNT_BATTLE_REPLAY", 2},
    };
    for (const auto& [call, error, start, told, requests] : cases)
    {
        SCOPED_TRACE(call);
        game.server.SetAnswer(call, server::ToText(server::Object({{"errorCode", error}})));
        ASSERT_TRUE(start());
        EXPECT_FALSE(start()) << "the first is still out";
        game.See(told);
        game.SeeNo("WaitForBattleDialog");
        EXPECT_EQ(game.Sent(call).size(), requests);
        EXPECT_TRUE(game.IsHome());
    }
    game.Picture("no-replay");
    EXPECT_FALSE(Scenes().TryStartDemo(999, nullptr));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(BattleTroubles, WithoutASimulationNothingStarts)
{
    Driver game;
    if (JavaSide::IsAlwaysThere())
        GTEST_SKIP();
    AllowComplaints();
    for (const auto& start : std::vector<std::function<void()>>{[] { Scenes().StartMission("2", false); },
                                                                [] { Scenes().TryStartDemo(10, nullptr); }})
    {
        start();
        game.Wait(3s);
        EXPECT_TRUE(game.IsHome());
        EXPECT_FALSE(game.Sees("WaitForBattleDialog"));
    }
}

TEST(BattleTroubles, ARecoveryForgetsTheBattleThatWasAskedFor)
{
    Driver game({.prepare = WithFighters, .java = true});
    ASSERT_TRUE(Scenes().StartMission("1", false));
    gc()->Recover(true);
    game.Step(2);
    game.ComeHome();
    game.Wait(3s);
    EXPECT_EQ(game.Sent("battle_startMission").size(), 1u);
    EXPECT_TRUE(game.IsHome());
}

TEST(BattleTroubles, ABattleThatFailsLeadsHome)
{
    Driver game({.java = true});
    ExpectComplaint("Hx error: java.lang.IllegalArgumentException");
    Battlefield::Stage(game, c_loneCastle + "nonsense\n");
    ASSERT_TRUE(Scenes().StartMission("1", false));
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();
    game.See("SmallDialog", "T_ERROR_BATTLE_FAILED");
    game.Picture("told");
    game.Back();

    // In the middle of a tick: more loot than can be counted.
    ExpectComplaint("Hx error: java.lang.ArithmeticException");
    Battlefield field = Battlefield::Staged(game, "battle 1\ntype mission\ntime 9000\nbuilding 1 1 29 29 4 4 0 100 1\n"
                                                  "unit 1 1 1 1 45 500 0 3\nattack 1 99 1000 0\n"
                                                  "star 1 1 2000000000\nstar 2 1 2000000000\n");
    field.Storm();
    const engine::RefPtr<engine::Node> pane = &game.See("BattleGuiDeployItemsPane"); // it holds the manager
    game.ComeHome();
    EXPECT_EQ(pane->referenceCount(), 1);
    game.See("SmallDialog", "T_ERROR_BATTLE_FAILED");
    game.Back();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(1), game.Record().resources.at(1));

    Battlefield::Staged(game, c_loneCastle); // the next one is none the worse
}

TEST(BattleTroubles, AReplayThatCannotBePlayedSaysSo)
{
    Driver game({.java = true});
    ExpectComplaint("Hx error: java.lang.IllegalArgumentException");
    game.server.SetAnswer("battle_replay",
                          server::ToText(server::Object({{"battleId", "1"},
                                                         {"type", "pvp"},
                                                         {"attacker", server::Object()},
                                                         {"defender", server::Object()},
                                                         {"config", c_loneCastle + "nonsense\n"},
                                                         {"commands", "1"},
                                                         {"defenderId", "1"}})));
    ASSERT_TRUE(Scenes().StartReplay("1"));
    game.See("SmallDialog", "T_ISNT_BATTLE_REPLAY");
    game.SeeNo("WaitForBattleDialog");
    game.Back();
    game.ComeHome();
}

TEST(BattleTroubles, AnHourInTheBackgroundFightsItOut)
{
    Driver game({.prepare = WithFighters, .java = true});
    Battlefield field = Battlefield::Mission(game, "2");
    field.Storm();
    gc()->GetLoadingManager()->SetNextTempUpdateTs(gc()->GetTime(-1)); // an event's files are due
    game.LeaveFor(1h);
    game.Until([&] { return field.Battle().IsCompleted(); }, 2s);
    field.GoHome();
    EXPECT_FALSE(gc()->GetLoadingManager()->TempUpdateReady()) << "they come on the way home";
    EXPECT_EQ(game.Record().resources.at(1), c_goldOfMission);
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

namespace
{
/// The gold that the server has for the player once he is home again.
int64_t GoldAfter(Fault fault)
{
    Driver game({.prepare = WithFighters, .java = true});
    Battlefield field = Battlefield::Mission(game, "2");
    field.Storm();
    game.Settle();
    game.server.FailNext(fault, 1000, fault == Fault::ConnectionRefused ? "" : "battle_finish");
    field.FightToTheEnd();
    game.Until([&] { return game.Sees("DisconnectedDialog"); }, 30s);
    game.Picture("cut");

    game.server.Heal();
    game.Tap("DisconnectedDialog", "m_closeButton");
    game.ComeHome();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(1), game.Record().resources[1]);
    return game.Record().resources[1];
}
} // namespace

TEST(BattleTroubles, AResultThatIsNeverAnsweredCountsOnce)
{
    EXPECT_EQ(GoldAfter(Fault::Silence), c_goldOfMission);
}

TEST(BattleTroubles, AResultWhoseAnswerIsCutCountsOnce)
{
    EXPECT_EQ(GoldAfter(Fault::CutAnswer), c_goldOfMission);
}

TEST(BattleTroubles, AResultWithoutALineCountsOnceOrNotAtAll)
{
    EXPECT_THAT(GoldAfter(Fault::ConnectionRefused), testing::AnyOf(0, c_goldOfMission));
}
