// Whatever goes wrong, the player gets home, and his loot is booked once or not at all.

#include "Fight.h"
#include "game_logic/loading/LoadingManager.h"
#include "network/GameProtocol.h"
#include "tests/support/Holdings.h"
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
    game.server.SetAnswer("battle_replay", server::ToText(server::Object({{"battleId", "1"},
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

TEST(BattleTroubles, ASlowAnswerIsHeardAtHomeAndNothingToldAgain)
{
    Driver game({.prepare = WithFighters, .java = true});
    Battlefield field = Battlefield::Mission(game, "2");
    field.Storm();
    game.Settle();
    game.server.FailNext(Fault::Gateway, 25, "battle_finish"); // some eight seconds
    field.FightToTheEnd();
    game.Tap("FinishBattleDialog", "m_button");
    game.Until([&] { return game.IsHome(); });
    EXPECT_EQ(gc()->GetMission("2")->GetStars(), 0) << "there is no answer yet";
    game.ComeHome();
    game.See("m_labelCoins", "1 400");
    game.Until([] { return gc()->GetMission("2")->GetStars() == 3; });
    gc()->RequestServerDataSync(true, false);
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

namespace
{
enum class Way
{
    Tap,    // on the message about the line
    Leave,  // the app for a while, with the message on the screen
    Restart // the game, which was gone before the message came
};

struct Break
{
    const char* name;
    Fault fault;
    Way way; // out of it
};

constexpr Break c_breaks[] = {
    {"RefusedAndTapped", Fault::ConnectionRefused, Way::Tap},
    {"RefusedAndLeft", Fault::ConnectionRefused, Way::Leave},
    {"RefusedAndRestarted", Fault::ConnectionRefused, Way::Restart},
    {"CutAndTapped", Fault::CutAnswer, Way::Tap},
    {"CutAndLeft", Fault::CutAnswer, Way::Leave},
    {"CutAndRestarted", Fault::CutAnswer, Way::Restart},
    {"SilentAndTapped", Fault::Silence, Way::Tap},
};

/// What may go wrong at a battle's end.
class BrokenEnd : public testing::TestWithParam<Break>
{
protected:
    void StartGame(const Driver::Change& prepare)
    {
        const Driver::Options options{.prepare = prepare, .start = false, .java = true, .device = m_device.path()};
        game = std::make_unique<Driver>(options);
        refused = std::make_unique<Heard<const std::string&>>(gc()->GetProtocol()->GetRefusedSignal());
        game->ComeHome();
    }

private:
    const TemporaryFolder m_device;

protected:
    std::unique_ptr<Driver> game;
    std::unique_ptr<Heard<const std::string&>> refused;
};

INSTANTIATE_TEST_SUITE_P(Battle, BrokenEnd, testing::ValuesIn(c_breaks),
                         [](const auto& info) { return info.param.name; });
} // namespace

TEST_P(BrokenEnd, LosesNothingAndCountsOnce)
{
    const auto [name, fault, way] = GetParam();
    StartGame(WithFighters);
    Battlefield field = Battlefield::Mission(*game, "2");
    field.Storm();
    game->Settle();
    game->server.FailNext(fault, 1000, fault == Fault::ConnectionRefused ? "" : "battle_finish");
    field.FightToTheEnd();
    if (way == Way::Restart)
    {
        game->Wait(1s);
        game.reset();
        StartGame({});
    }
    else
    {
        game->Until([&] { return game->Sees("DisconnectedDialog"); }, 30s);
        game->Picture("cut");
        game->server.Heal();
    }
    if (way == Way::Tap)
        game->Tap("DisconnectedDialog", "m_closeButton");
    if (way == Way::Leave)
    {
        game->LeaveFor(10min);
        game->SeeNo("DisconnectedDialog");
        field.GoHome();
    }
    game->ComeHome();

    game->See("m_labelCoins", "1 400");
    EXPECT_EQ(game->Record().resources.at(1), c_goldOfMission);
    EXPECT_EQ(game->Record().missions.at("2").stars, 3);
    EXPECT_EQ(gc()->GetMission("2")->GetStars(), 3);
    EXPECT_EQ(refused->count, 0);
    EXPECT_THAT(Imbalances(*game), IsEmpty());
}

TEST(BattleTroubles, AResultThatTheServerCannotBearKeepsNobodyOut)
{
    Driver game({.prepare = WithFighters, .java = true});
    Battlefield field = Battlefield::Mission(game, "2");
    field.Storm();
    game.Settle();
    game.server.FailNext(Fault::ServerError, 1000, "battle_finish");
    field.FightToTheEnd();
    game.Tap("T_OK");
    game.Tap("T_OK"); // it was told again
    game.ComeHome();
    EXPECT_EQ(game.Sent("battle_finish").size(), 2u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
