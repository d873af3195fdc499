#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "haxe/BattleResult.h"
#include "haxe/BattleWrapper.h"
#include "haxe/hxinternal/BattleCallbacks.h"
#include "support/BattleWatcher.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <gtest/gtest.h>

using enum IBattleWrapper::BattleStatus;
using Lines = BattleWatcher::Lines;
using Handler = BattleCallbackHandler;

namespace
{
/// Writes down what it is asked, a word for each call.
struct Simulation final : hx::ISimulation
{
    bool StartHaxe(std::shared_ptr<IHaxeWrapperImpl>) override { return true; }
    void StopHaxe() override {}
    bool GetResultFromString(uint64_t, const std::string&) override { return false; }
    void AttachBattleListener(std::shared_ptr<IBattleWrapperImpl>) override { calls += "attach "; }
    void StartBattleWithConfig(uint64_t, const std::string& config) override { calls += config + " "; }
    void StartBattle(uint64_t, bool) override { calls += "start "; }
    void AutoPlay(uint64_t, const std::string& log) override { calls += "play:" + log + " "; }
    void SendCommand(uint64_t, const hx::Command& c) override
    {
        for (const int value : {int(c.type), c.typeId, c.x, c.y, c.army})
            calls += std::to_string(value);
        calls += " ";
    }
    void TickHaxe(uint64_t) override { ++ticks; }
    void GetResult(uint64_t) override { calls += "result "; }
    void GetCommandLog(uint64_t) override { calls += "log "; }
    void GetNextCommandLogPart(uint64_t) override { calls += "part "; }
    void RemoveBattle(uint64_t) override { calls += "remove "; }

    std::string Take() { return std::exchange(calls, {}); }

    std::string calls;
    int ticks = 0;
};

template <auto Event, class... Values>
std::shared_ptr<BattleCallbacksData> BatchOf(Values... values)
{
    const auto batch = std::make_shared<BattleCallbacksData>();
    batch->Add<Event>(values...);
    batch->SetMilliseconds(59'999);
    return batch;
}

class BattleWrapper : public testing::Test
{
protected:
    BattleWrapper()
    {
        Lib::Loc::Register(std::make_shared<Lib::BattleSettingsLib>());
        Lib::Loc::Register(std::make_shared<Lib::ReplaySettingsLib>());
        Make(false);
    }

    void Make(bool replay)
    {
        simulation = {};
        battle = hx::BattleWrapper::Create(
            simulation, 1,
            {.config = std::make_shared<std::string>("config"), .commands = std::make_shared<std::string>("c")},
            replay);
        seen = std::make_unique<BattleWatcher>(battle->GetEvents());
    }

    void SendData()
    {
        battle->GotBattleData(std::make_shared<Battle::BattleData>(), BatchOf<&Handler::OnCbArmySelected>(1));
    }

    void MakeRunning()
    {
        SendData();
        battle->Attach();
        battle->Update(31);
        battle->Update(0);
        ASSERT_EQ(battle->GetBattleStatus(), RUNNING);
        simulation.Take();
        seen->Take();
    }

    LogCapture log;
    Simulation simulation;
    std::shared_ptr<hx::BattleWrapper> battle;
    std::unique_ptr<BattleWatcher> seen;
};
} // namespace

TEST_F(BattleWrapper, GoesFromItsConfigurationToItsResult)
{
    EXPECT_EQ(simulation.Take(), "attach config ");
    SendData();
    EXPECT_EQ(seen->Take(), Lines{}); // nobody watches yet
    battle->Attach();
    battle->Attach();
    EXPECT_EQ(seen->Take(), (Lines{"ArmySelected 1", "BattleInfoReady"}));

    battle->Update(0.5f);
    battle->SelectArmy(2);
    EXPECT_EQ(battle->GetTimeLeft(), 29);
    EXPECT_FALSE(battle->IsStarted());
    battle->Spawn(7, 1, 2, 2);
    battle->DeployMagic(8, 3, 4, 2);
    battle->BuySpell(8);
    battle->DeployClanHelp(5, 6);
    EXPECT_EQ(simulation.Take(), "60002 start 37122 18342 28000 50560 ");

    battle->Update(1);
    battle->Update(0.12f);
    EXPECT_EQ(simulation.ticks, 2);
    battle->Update(0.04f);
    EXPECT_EQ(simulation.ticks, 3);
    EXPECT_EQ(battle->GetTimeLeft(), 59);

    battle->GotCommandsPart("a");
    battle->GotCommandsPart("b");
    EXPECT_EQ(*battle->GetNextCommandLogPart(), "ab");
    EXPECT_EQ(battle->GetNextCommandLogPart(), nullptr);

    battle->Finish();
    battle->Update(1);
    battle->GotCallbacks(BatchOf<&Handler::OnCbBattleFinished>());
    battle->GotCommands("whole");
    EXPECT_EQ(battle->GetBattleStatus(), FINISHED);
    battle->GotBattleResult(std::make_shared<BattleAttackResult>());
    EXPECT_EQ(simulation.Take(), "part part 40000 result log remove ");
    EXPECT_EQ(seen->Take(), (Lines{"BattleStarted", "BattleFinished", "BattleCompleted"}));
    EXPECT_FALSE(battle->GetResult().cancelled);
    EXPECT_EQ(*battle->GetCommandLog(), "whole");
}

TEST_F(BattleWrapper, AReplayEndsWithoutAskingForAnything)
{
    Make(true);
    SendData();
    battle->Attach();
    battle->Update(0.1f);
    battle->GotCallbacks(BatchOf<&Handler::OnCbBattleFinished>());
    EXPECT_EQ(simulation.Take(), "attach config play:c remove ");
    EXPECT_EQ(seen->Take(),
              (Lines{"ArmySelected 1", "BattleInfoReady", "BattleStarted", "BattleCompleted", "BattleFinished"}));
}

TEST_F(BattleWrapper, IsCancelledBeforeItsStartAndByAnError)
{
    for (const bool byError : {false, true})
    {
        Make(false);
        if (byError)
            MakeRunning();
        byError ? battle->GotBattleError() : battle->Finish();
        EXPECT_EQ(seen->Take(), (Lines{"BattleCompleted", "BattleFinished"}));
        EXPECT_TRUE(simulation.Take().ends_with("remove "));
        EXPECT_TRUE(battle->GetResult().cancelled);
        EXPECT_EQ(*battle->GetCommandLog(), "");
    }
}

TEST_F(BattleWrapper, AskingTooEarlyLosesNoAnswer)
{
    ExpectComplaint("Battle data not ready!");
    ExpectComplaint("battle result not ready");
    battle->GetData();
    battle->Attach();
    EXPECT_FALSE(battle->IsReady());
    MakeRunning();

    EXPECT_TRUE(battle->GetResult().cancelled);
    battle->GotCommands("whole");
    EXPECT_FALSE(battle->IsCompleted());
    battle->GotBattleResult(std::make_shared<BattleAttackResult>());
    EXPECT_FALSE(battle->GetResult().cancelled);
}

TEST_F(BattleWrapper, IgnoresWhatIsLeftOverFromTheBattleBefore)
{
    battle->GotCallbacks(BatchOf<&Handler::OnCbBattleFinished>());
    battle->GotBattleResult(std::make_shared<BattleAttackResult>());
    battle->GotCommands("old");
    battle->GotCommandsPart("old");
    MakeRunning();
    EXPECT_EQ(battle->GetNextCommandLogPart(), nullptr);
    battle->GotCallbacks(BatchOf<&Handler::OnCbBattleFinished>());
    EXPECT_EQ(battle->GetBattleStatus(), FINISHED);
}

TEST_F(BattleWrapper, CatchesUpNoFurtherThanTheBattleLasts)
{
    for (const auto& [away, ticks] : {std::pair(20.f, 0), {40.f, 200}, {3600.f, 1200}, {3e9f, 1200}})
    {
        Make(false);
        SendData();
        battle->Attach();
        battle->BatchUpdate(away);
        EXPECT_NEAR(simulation.ticks, ticks, ticks ? 2 : 0) << away;
        EXPECT_GE(simulation.ticks, ticks == 1200 ? ticks : 0) << "the time must be over";
    }
}

TEST_F(BattleWrapper, MayBeLetGoByItsListeners)
{
    MakeRunning();
    const std::weak_ptr<IBattleWrapper> weak = battle;
    battle->GetEvents().OnBattleCompleted().Connect([&] { battle.reset(); });
    battle->GotBattleError();
    EXPECT_EQ(seen->Take(), (Lines{"BattleCompleted", "BattleFinished"}));
    EXPECT_TRUE(weak.expired());
}
