// The bridge against a recorded Java side, whose battle thread is a real one: run it under the thread sanitizer too.

#include "android/battle/BattleThread.h"
#include "engine/base/FunctionQueue.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/player/BattleInfo.h"
#include "haxe/BattleResult.h"
#include "haxe/HxWrapper.h"
#include "haxe/IBattleWrapper.h"
#include "platform/PlatformUtils.h"
#include "support/BattleWatcher.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Pump.h"
#include "support/RecordedJava.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <deque>
#include <future>

BATTLE_ENTRY(j2nOnStart)(JNIEnv*, jclass, jobject);
BATTLE_ENTRY(j2nOnStartBattleWithConfig)(JNIEnv*, jclass, jobject, jint);
BATTLE_ENTRY(j2nOnTickHaxe)(JNIEnv*, jclass, jint);
BATTLE_ENTRY(j2nOnProgress)(JNIEnv*, jclass, jint);
BATTLE_ENTRY(j2nOnBattleFinished)(JNIEnv*, jclass);
BATTLE_ENTRY(j2nOnGotResult)(JNIEnv*, jclass, jobject);
BATTLE_ENTRY(j2nOnGotCommandLog)(JNIEnv*, jclass, jstring);

#define ENTRY(name, ...) Java_com_zandorav_qzk_HaxeJavaHelper_##name(java.env(), nullptr __VA_OPT__(, ) __VA_ARGS__)

using Battle::Amounts;
using Values = std::vector<JavaValue>;

namespace
{
const std::string c_helper = "com/zandorav/qzk/HaxeJavaHelper";
const std::string c_pairs = "()[L" + c_helper + "$IntPair;";
const std::string c_trios = "()[L" + c_helper + "$IntTrio;";
const std::string c_emoji = "\xF0\x9F\x8F\xB0";

JavaValue Object(const char* className, std::map<std::string, JavaValue> answers = {})
{
    return std::make_shared<JavaObject>(JavaObject{className, std::move(answers), {}, {}});
}

JavaValue Pair(int id, int amount)
{
    return Object("Pair", {{"getId", id}, {"getAmount", amount}});
}

JavaValue Trio(int id, int level, int amount)
{
    return Object("Trio", {{"getId", id}, {"getLevel", level}, {"getAmount", amount}});
}

/// Runs tasks in their order on a thread of its own.
class Worker
{
public:
    ~Worker()
    {
        Add({});
        m_thread.join();
    }

    void Add(std::function<void()> task)
    {
        const std::lock_guard lock(m_mutex);
        m_tasks.push_back(std::move(task));
        m_added.notify_one();
    }

    /// Until all that was added is done.
    void Wait()
    {
        const auto done = std::make_shared<std::promise<void>>();
        Add([done] { done->set_value(); });
        done->get_future().wait();
    }

private:
    std::function<void()> Next()
    {
        std::unique_lock lock(m_mutex);
        m_added.wait(lock, [this] { return !m_tasks.empty(); });
        const auto task = std::move(m_tasks.front());
        m_tasks.pop_front();
        return task;
    }

    std::mutex m_mutex;
    std::condition_variable m_added;
    std::deque<std::function<void()>> m_tasks;
    std::thread m_thread{[this] {
        while (const auto task = Next())
            task();
    }};
};

/// A simulation in which each tick razes one percent. The configuration's text is the battle's type.
class Bridge : public testing::Test
{
protected:
    Bridge()
    {
        Lib::Loc::Register(std::make_shared<Lib::BattleSettingsLib>());
        [[maybe_unused]] static const bool once = (PlatformUtils::Platform::Instance()->SetMainThreadId(), true);
        DefineCalls();
        DefineGetters();
    }

    ~Bridge() override
    {
        Drain();
        service.reset();
        EXPECT_EQ(java.globalReferences(), 0);
        EXPECT_FALSE(java.isExceptionPending());
    }

    void Answer(const char* method, const char* signature, std::function<void(const Values&)> answer = {})
    {
        java.define(c_helper, method, signature, [=, this](const Values& arguments) {
            if (answer)
                worker.Add([=] { answer(arguments); });
            return JavaValue();
        });
    }

    void DefineCalls()
    {
        Answer("n2jStart", "()V", [this](auto&) { ENTRY(j2nOnStart, java.reference(startData)); });
        Answer("n2jStartBattleWithConfig", "(ILjava/lang/String;)V", [this](const Values& arguments) {
            percent = 0;
            ENTRY(j2nOnStartBattleWithConfig, java.reference(Object("Data", {{"getType", arguments[1]}})), 9000);
        });
        Answer("n2jTickHaxe", "(I)V", [this](auto&) {
            if (percent == 100)
                return;
            ENTRY(j2nOnProgress, ++percent);
            if (percent == 100)
                ENTRY(j2nOnBattleFinished);
            ENTRY(j2nOnTickHaxe, 9000 - 50 * percent);
        });
        Answer("n2jGetResult", "(I)V", [this](auto&) { ENTRY(j2nOnGotResult, java.reference(result)); });
        Answer("n2jGetCommandLog", "(I)V", [this](auto&) { ENTRY(j2nOnGotCommandLog, java.text(c_emoji)); });
        for (const char* method : {"n2jFinishBattle", "n2jGetNextCommandLogPart", "n2jRemoveBattle"})
            Answer(method, "(I)V");
        for (const char* method : {"n2jAutoPlay", "n2jGetReplayResult"})
            Answer(method, "(ILjava/lang/String;)V");
        Answer("n2jStartBattle", "(IZ)V");
        Answer("n2jCommand", "(IIIIII)V");
    }

    void Define(const char* className, const std::string& signature, std::map<std::string, JavaValue> getters)
    {
        for (const auto& [getter, answer] : getters)
            java.define(className, getter, signature, answer);
    }

    void DefineGetters()
    {
        const JavaValue null;
        Define("Start", "()Ljava/lang/String;", {{"getBattleVersion", "v2"}});
        Define("Start", "()I",
               {{"getAFBoostBuilding", INT32_MIN}, {"getAFBoostHealth", JavaException()}, {"getMajorVersion", 9}});
        Define("Pair", "()I", {{"getId", 0}, {"getAmount", 0}});
        Define("Trio", "()I", {{"getId", 0}, {"getLevel", 0}, {"getAmount", 0}});
        Define("Region", "()I", {{"getCol", 3}, {"getRow", 5}, {"getWidth", 4}, {"getHeight", 2}});

        Define("Data", "()D",
               {{"getAttackerVisualBoostPower", 0.25},
                {"getAttackerVisualBoostResource", 0},
                {"getDefenderVisualBoostPower", 0},
                {"getDefenderVisualBoostResource", 0.5}});
        Define("Data", "()[L" + c_helper + "$BattleDataJ$RegionConfigJ;",
               {{"getRegions", Values{null, Object("Region")}}});
        Define("Data", c_pairs,
               {{"getInitialResources", Values{Pair(1, 100), Pair(1, 50), Pair(0, 3)}},
                {"getBaseResources", null},
                {"getStarsResources", Values{Pair(1, 10), Pair(2, -5)}}});
        Define("Data", "()I", {{"getAvailableStarmoney", 7}});
        Define("Data", "()[I", {{"getBlockingCells", Values{5, 5, 67}}});
        Define("Data", "()Ljava/lang/String;", {{"getType", null}});

        Define("Result", "()I",
               {{"getStars", 3},
                {"getProgress", 100},
                {"getMyScore", 20},
                {"getResultStarmoney", 25},
                {"getTopEventRewardResourceId", 0}});
        Define("Result", "()Z", {{"getClanFlagDeployed", false}, {"isVictory", true}});
        Define("Result", c_pairs,
               {{"getAttackerResources", Values{Pair(0, 10), Pair(1, 9)}},
                {"getSpells", null},
                {"getHeroes", Values{Pair(11, 1), Pair(12, 0)}},
                {"getArmySpells", null},
                {"getAttackerSpentResources", null}});
        Define("Result", c_trios, {{"getUnits", null}, {"getArmyUnits", Values{Trio(7, 2, 3), Trio(7, 2, 1)}}});
        Define("Result", "()[L" + c_helper + "$AttackResultJ$ObjectPackJ;", {{"getPacks", null}});
    }

    /// Delivers all that the battle thread has to say.
    void Drain()
    {
        worker.Wait();
        engine::runPostedFunctions();
    }

    std::shared_ptr<IBattleWrapper> Create(const std::string& config)
    {
        if (!service)
            service = std::make_unique<hx::HxWrapper>();
        const auto battle = service->CreateBattleWithConfig({.config = std::make_shared<std::string>(config)}, false);
        battle->Attach();
        return battle;
    }

    /// Both threads work at once.
    static void Fight(IBattleWrapper& battle)
    {
        const auto frame = [&] {
            battle.Update(0.2f);
            engine::runPostedFunctions();
        };
        ASSERT_TRUE(PumpUntil(frame, [&] { return battle.IsCompleted(); }));
    }

    LogCapture log;
    RecordedJava java;
    JavaValue startData;
    JavaValue result = Object("Result");
    int percent = 0; // the battle thread's
    std::unique_ptr<hx::HxWrapper> service;
    Worker worker;
};
} // namespace

TEST_F(Bridge, CarriesABattleBetweenTwoThreads)
{
    const auto battle = Create("crusade");
    BattleWatcher seen(battle->GetEvents());
    Fight(*battle);

    BattleWatcher::Lines expected{"BattleInfoReady", "BattleStarted"};
    for (int i = 1; i <= 100; ++i)
        expected.push_back("Progress " + std::to_string(i));
    expected.insert(expected.end(), {"BattleFinished", "BattleCompleted"});
    EXPECT_EQ(seen.lines, expected);
    EXPECT_EQ(battle->GetTimeLeft(), 4);
    EXPECT_EQ(*battle->GetCommandLog(), c_emoji);

    const Battle::BattleData& data = battle->GetData();
    EXPECT_EQ(data.type, Battle::BattleType::Crusade);
    EXPECT_EQ(data.regions, (std::vector<Battle::Region>{{3, 5, 7, 7}}));
    EXPECT_EQ(data.initialResources, (Amounts{{0, 7}, {1, 160}}));
    EXPECT_EQ(data.baseResources, (Amounts{{0, 7}, {1, 10}}));
    EXPECT_EQ(data.blockingCells, (std::set{5, 67}));
    EXPECT_EQ(data.defenderVisualBoost.resource, 0.5f);

    const BattleAttackResult& won = battle->GetResult();
    EXPECT_EQ(won.stars, 3);
    EXPECT_EQ(won.attackerResources, (Amounts{{0, 25}, {1, 9}}));
    EXPECT_EQ(won.usedHeroes, std::set{11});
    EXPECT_EQ(won.usedArmyUnits, (BattleDefenseResult::Units{{7, {2, 4}}}));
    EXPECT_FALSE(won.topEventReward);

    // The second one looks nothing up, and keeps no reference but to the three objects that this test hands in.
    Drain();
    const int lookups = java.lookups(), references = java.localReferences();
    Fight(*Create("pvp"));
    EXPECT_EQ(java.lookups(), lookups);
    EXPECT_LE(java.localReferences(), references + 3);
}

TEST_F(Bridge, ABattleHearsNothingOfTheOneItReplaces)
{
    const auto first = Create("pvp");
    const auto second = Create("mission");
    java.forgetCalls();
    first->SelectArmy(2);
    first->Finish();
    Drain();
    EXPECT_EQ(second->GetData().type, Battle::BattleType::Mission);
    EXPECT_EQ(std::ranges::count_if(java.calls(), [](const auto& call) { return call.starts_with("HaxeJava"); }), 0);
}

TEST_F(Bridge, DeliversWhatWasReadBeforeAGetterFailed)
{
    ExpectComplaint("race condition, haxe data not ready");
    ExpectComplaint("m_methods.getAFBoostHealth");
    ExpectComplaint("m_methods.getRegionWidth");
    ExpectComplaint("m_methods.getMyScore");
    AllowComplaints("ended in an exception");
    startData = Object("Start");
    java.hide("Region", "getWidth", "()I");
    java.hide("Result", "getMyScore", "()I");
    const auto battle = Create("pvp");
    EXPECT_EQ(service->GetData().battleVersion, HxData().battleVersion);
    Fight(*battle);

    EXPECT_EQ(service->GetData().battleVersion, "v2");
    EXPECT_EQ(service->GetData().afBoostHealth, HxData().afBoostHealth);
    EXPECT_EQ(service->GetData().majorVersion, 6);
    EXPECT_EQ(battle->GetData().attackerVisualBoost.power, 0.25f);
    EXPECT_EQ(battle->GetData().type, Battle::BattleType::Unknown);
    EXPECT_EQ(battle->GetResult().progress, 100);
    EXPECT_EQ(battle->GetResult().attackerResources, (Amounts{{0, 25}}));
}

TEST_F(Bridge, NoResultIsAnError)
{
    result = {};
    const auto battle = Create("pvp");
    Fight(*battle);
    EXPECT_TRUE(battle->GetResult().cancelled);
}

TEST_F(Bridge, AMissingMethodCancelsEveryBattle)
{
    java.hide(c_helper, "n2jCommand", "(IIIIII)V");
    AllowComplaints("Could not init battle methods");
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_TRUE(Create("pvp")->GetResult().cancelled);
        EXPECT_EQ(TakeComplaints("bad method ::glthread::m_methods.n2jCommand").size(), i == 0 ? 1u : 0u);
    }
    EXPECT_EQ(java.calls(), std::vector<std::string>{"HaxeJavaHelper.n2jStart()"});
}
