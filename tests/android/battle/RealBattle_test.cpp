// Battles with the real server and the real Java side.

#include "battle_logic/Aspects.h"
#include "battle_logic/BattleResultWrapper.h"
#include "common/utils/JsonHelper.h"
#include "engine/base/FunctionQueue.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/DemoReplayLib.h"
#include "game_logic/mail/BattleMessage.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_logic/village/map/MapListener.h"
#include "haxe/BattleSoundProducer.h"
#include "haxe/HxWrapper.h"
#include "haxe/IBattleWrapper.h"
#include "haxe/Simulation.h"
#include "haxe/hxinternal/BattleCallbacks.h"
#include "map_layers/MapEventsAdapter.h"
#include "schemas/objects_generated.h"
#include "support/BattleWatcher.h"
#include "support/LogCapture.h"
#include "support/Pump.h"
#include "support/driver/Driver.h"
#include "support/driver/JavaSide.h"

#include <typeindex>

#include <csignal>

namespace
{
/// Stands where the battle's map layer stands: it knows who is on the map, and sounds.
struct Field final : GameCore::Map::Listener
{
    void ObjectAdded(const GameObject& object) override { EXPECT_TRUE(standing.insert(&object).second); }
    void OnObjectReplaced(const GameObject& object, const GameObject&, bool) override { ObjectAdded(object); }
    void ObjectMoved(const GameObject& object) override
    {
        EXPECT_TRUE(standing.contains(&object));
        ++moves;
    }
    void ObjectDied(const GameObject& object) override
    {
        EXPECT_EQ(standing.erase(&object), 1u);
        sounds.Death(&object);
    }
    void StartAttack(const GameObject& attacker) override { sounds.AttackBegin(attacker); }
    void MissileAttackLaunch(const Battle::Attack& attack) override
    {
        bullets.insert(attack.GetBulletId());
        sounds.AttackFire(attack.GetAttacker()->GetObject());
    }
    void MissileAttackArrive(const Battle::Attack& attack) override
    {
        sounds.AttackHit(attack.GetAttacker()->GetObject());
    }
    void SpellLaunched(const Battle::SpellData& spell) override { sounds.SpellBegin(spell); }
    void ObjectSkillApplied(int skill, int) override { sounds.SkillApplied(skill); }
    void OnLoot(const Battle::LootData& data) override { loot[data.resourceType] += int(data.amount); }

    void ObjectStateChanged(const GameObject&) override {}
    void ObjectHealthChanged(const GameObject&, bool) override {}
    void ObjectRemoving(const GameObject&) override {}
    void BuildingsRemoving(const GameCore::Map::BuildingList&) override {}
    void BuildingsRemoved() override {}

    std::set<const GameObject*> standing;
    std::set<int> bullets;
    Battle::Amounts loot;
    int moves = 0;
    BattleSoundProducer sounds;
};

/// A battle with those who watch it.
struct Watched
{
    explicit Watched(BattleInfo info)
    {
        const bool isReplay = info.commands && !info.commands->empty();
        battle = Sl::Get<hx::HxWrapper>()->CreateBattleWithConfig(std::move(info), isReplay);
        seen.emplace(battle->GetEvents());
        adapter.Adopt(battle->GetEvents(), &field);
        battle->Attach();
        EXPECT_TRUE(PumpUntil(engine::runPostedFunctions, [&] { return battle->IsReady(); }));
    }

    void Frame()
    {
        battle->Update(0.25f);
        field.sounds.Update(0.25f);
        engine::runPostedFunctions();
    }

    void PlayToTheEnd()
    {
        ASSERT_TRUE(PumpUntil([&] { Frame(); }, [&] { return battle->IsCompleted(); }));
    }

    std::shared_ptr<IBattleWrapper> battle;
    std::optional<BattleWatcher> seen;
    Field field;
    MapEventsAdapter adapter;
};

/// Takes a battle's place at the bridge, and notes the kinds of events that come across.
struct Tally final : IBattleWrapperImpl
{
    uint64_t GetBattleId() const override { return 99; }
    void GotBattleData(const std::shared_ptr<Battle::BattleData>&,
                       const std::shared_ptr<BattleCallbacksData>& batch) override
    {
        GotCallbacks(batch);
    }
    void GotCallbacks(const std::shared_ptr<BattleCallbacksData>& batch) override
    {
        for (const auto& record : batch->records)
        {
            const BattleCallbackData& event = *record;
            kinds.insert(typeid(event));
        }
    }
    void GotCommands(const std::string&) override { isOver = true; }
    void GotBattleError() override { isOver = true; }
    void GotCommandsPart(const std::string&) override {}
    void GotBattleResult(const std::shared_ptr<BattleAttackResult>&) override {}

    std::set<std::type_index> kinds;
    bool isOver = false;
};

BattleInfo InfoOf(const server::Json& answer)
{
    BattleInfo info;
    info.FromJson(JsonHelper::FromString(server::ToText(answer)));
    return info;
}

BattleInfo InfoOf(std::string config, std::string log = {})
{
    return {.config = std::make_shared<std::string>(config), .commands = std::make_shared<std::string>(log)};
}

/// Sends in everything of the first army and from outside the armies, from all four sides.
void Storm(Watched& fight)
{
    constexpr server::Cell sides[] = {{31, 8}, {54, 31}, {31, 54}, {8, 31}};
    int turn = 0;
    for (const std::string& line : BattleWatcher::Lines(fight.seen->lines))
    {
        int type = 0, level = 0, count = 0, army = 0;
        if (std::sscanf(line.c_str(), "UnitTypeAdded %d %d %d %d", &type, &level, &count, &army) == 4 && army < 2)
            for (; count > 0; --count, ++turn)
                fight.battle->Spawn(type, sides[turn % 4].x, sides[turn % 4].y, army);
        if (std::sscanf(line.c_str(), "SpellTypeAdded %d %d %d %d", &type, &count, &level, &army) == 4 && army < 2)
            fight.battle->DeployMagic(type, 31, 31, army);
    }
    fight.battle->DeployClanHelp(31, 8);
}

std::string FinishOf(IBattleWrapper& battle)
{
    return server::ToText(
        server::Object({{"battleId", battle.GetInfo().battleId}, {"commands", *battle.GetCommandLog()}}));
}
} // namespace

TEST(RealBattle, IsFoughtBookedAndReplayedUnderJniChecks)
{
    JavaSide::MoveTestToOwnProcess();
    setenv("JAVA_TOOL_OPTIONS", "-Xcheck:jni -XX:+AllowUserSignalHandlers", 1); // the game has some of its own
    std::signal(SIGSEGV, SIG_DFL); // Java needs this one, and would leave it to the sanitizer
    Driver game({.java = true});
    RawPlayer attacker = game.AddPlayer("largest");
    game.server.WithPlayer(attacker.id, [](server::Turn& turn) { turn.player.helpUnits = {{1, 2, 3, 1}}; });
    EXPECT_EQ(Sl::Get<hx::HxWrapper>()->GetData().battleVersion, "rules-6.4");

    const BattleInfo info = InfoOf(attacker.Call("battle_startPvp"));
    const server::Player before = game.Record(attacker.id);
    const server::Player defender = game.Record(info.defender.id);
    testing::internal::CaptureStdout(); // where the machine writes its warnings
    Watched fight(info);
    EXPECT_GT(fight.field.standing.size(), 5u);
    Storm(fight);
    const auto& spell = before.armies[0].spells.items.at(0);
    fight.battle->BuySpell(spell.id);
    for (int cast = 0; cast < spell.ready; ++cast) // the last one is beyond his own, and costs rubies
        fight.battle->DeployMagic(spell.id, 31, 31, 1);
    fight.PlayToTheEnd();
    const std::string output = testing::internal::GetCapturedStdout();
    EXPECT_EQ(output.find("WARNING"), std::string::npos) << output;

    const BattleAttackResult& result = fight.battle->GetResult();
    EXPECT_EQ(result.stars, 3);
    EXPECT_EQ(fight.seen->Count("Star"), 3);
    EXPECT_EQ(result.attackerResources, fight.field.loot);
    EXPECT_EQ(result.attackerResources, fight.battle->GetData().initialResources);
    EXPECT_EQ(result.usedHeroes.size(), before.heroes.size());
    EXPECT_TRUE(result.clanFlagDeployed);
    EXPECT_GT(fight.field.bullets.size(), 1u);

    // The server books the same, once.
    EXPECT_TRUE(server::AsBool(attacker.Call("battle_finish", FinishOf(*fight.battle))));
    EXPECT_FALSE(server::AsBool(attacker.Call("battle_finish", FinishOf(*fight.battle))));
    const server::Player after = game.Record(attacker.id);
    EXPECT_EQ(after.pvpScore - before.pvpScore, result.myScore);
    EXPECT_EQ(before.resources.at(0) - after.resources.at(0), result.attackerSpentResources.at(0));
    EXPECT_EQ(defender.resources.at(1) - game.Record(defender.id).resources.at(1), result.attackerResources.at(1));
    for (const server::ArmyItem& unit : after.armies[0].units.items)
        EXPECT_EQ(unit.ready, 0);
    EXPECT_EQ(after.armies[1].units.items.at(0).ready, before.armies[1].units.items.at(0).ready);

    // Its replay shows the same.
    const LogCapture log;
    const BattleInfo stored = InfoOf(attacker.Call("battle_replay", FinishOf(*fight.battle)));
    Watched replay(stored);
    replay.PlayToTheEnd();
    EXPECT_EQ(replay.field.loot, fight.field.loot);
    for (const char* event : {"Star", "FireStart", "ObjectHpChanged", "ObjectAdded"})
        EXPECT_EQ(replay.seen->Count(event), fight.seen->Count(event)) << event;
    EXPECT_EQ(log.Count("ends otherwise"), 0);

    // And so does a report that asks for it; one without a log has no result.
    for (const bool hasLog : {true, false})
    {
        const auto report =
            std::make_shared<BattleMessage>("1", JsonHelper::FromString(R"({"type":"battle_log_attack"})"));
        BattleResultWrapper& holder = report->GetResult();
        holder.SetConfig(*stored.config + (hasLog ? *stored.commands : ""));
        Sl::Get<hx::HxWrapper>()->RequestBattleResult(report);
        ASSERT_TRUE(PumpUntil(engine::runPostedFunctions, [&] { return holder.GetStatus() == holder.Answered; }));
        EXPECT_EQ(holder.GetResult() ? holder.GetResult()->usedArmyUnits.size() : 0,
                  hasLog ? result.usedArmyUnits.size() : 0);
    }
}

TEST(RealBattle, EveryMissionCanBeWon)
{
    Driver game({.java = true});
    RawPlayer beginner = game.AddPlayer("beginner");
    game.server.WithPlayer(beginner.id, [](server::Turn& turn) { turn.player.armies[0].units.items = {{1, 20, 20}}; });
    for (const char* mission : {R"({"id":"1"})", R"({"id":"2"})"})
    {
        Watched fight(InfoOf(beginner.Call("battle_startMission", mission)));
        Storm(fight);
        fight.PlayToTheEnd();
        EXPECT_EQ(fight.battle->GetResult().stars, 3) << "with the first camp full of fighters: " << mission;
    }

    RawPlayer attacker = game.AddPlayer("largest");
    const server::Army army = game.Record(attacker.id).armies[0];
    for (int mission = 1; mission <= 10; ++mission)
    {
        game.server.WithPlayer(attacker.id, [&](server::Turn& turn) {
            turn.player.armies[0] = army;
            turn.player.missions.erase(std::to_string(mission));
            for (server::Hero& hero : turn.player.heroes)
                hero.availableTimestamp = 0;
        });
        Watched fight(InfoOf(attacker.Call("battle_startMission", R"({"id":")" + std::to_string(mission) + "\"}")));
        Storm(fight);
        fight.battle->BatchUpdate(3600); // an hour in the background
        fight.PlayToTheEnd();
        EXPECT_GE(fight.battle->GetResult().stars, 2) << mission;
        EXPECT_TRUE(server::AsBool(attacker.Call("battle_finish", FinishOf(*fight.battle)))) << mission;
    }
}

TEST(RealBattle, TheDemosPlayAndOneShowsEveryEvent)
{
    Driver game({.java = true});
    const auto play = [](int building) {
        const auto demo = Lib::Loc::Get<Lib::DemoReplayLib>()->GetDemoForBuilding(building);
        auto replay = std::make_unique<Watched>(InfoOf(demo->config, demo->commands));
        replay->PlayToTheEnd();
        return replay;
    };
    for (const int defence : {10, 11, 21, 22})
    {
        const auto replay = play(defence);
        EXPECT_EQ(replay->seen->Count("Star"), 0) << defence;
        EXPECT_EQ(replay->battle->GetTimeLeft() > 0, defence != 21)
            << "all fall in time, but one at the bomb: " << defence;
    }

    const auto tavern = Lib::Loc::Get<Lib::DemoReplayLib>()->GetDemoForBuilding(19);
    const auto tally = std::make_shared<Tally>();
    hx::ISimulation& simulation = *hx::ISimulation::s_installed;
    simulation.AttachBattleListener(tally);
    simulation.StartBattleWithConfig(tally->GetBattleId(), tavern->config);
    simulation.AutoPlay(tally->GetBattleId(), tavern->commands);
    for (int tick = 0; tick < 1200; ++tick)
        simulation.TickHaxe(tally->GetBattleId());
    simulation.GetCommandLog(tally->GetBattleId());
    ASSERT_TRUE(PumpUntil(engine::runPostedFunctions, [&] { return tally->isOver; }));
    EXPECT_EQ(tally->kinds.size(), 46u);

    // What the playback makes of them.
    const auto all = play(19);
    for (const char* line : {"ObjectAdded 1",
                             "BuildingFillChanged 1 0.8",
                             "ObjectVisibilityChanged 5 0",
                             "UnitTypeAdded 11 1 1 0",
                             "SpellPrice 1 50",
                             "SpellTypeAdded 1 1 0 1",
                             "ClanUnitsAdded",
                             "ArmySelected 1",
                             "PvpScore 20 -20",
                             "ObjectAdded 6",
                             "ObjectSkillCounter 6 7 -1 0",
                             "ObjectSkillCounter 7 1000 25 0",
                             "SkillApplied 1 1",
                             "NewUnitTarget 6 4",
                             "StartAttack 6",
                             "Stun 6 1",
                             "ObjectEffectsStarted 3",
                             "ObjectEffectsEnded 3",
                             "ObjectEffectsChanged 3 9fd4ff 1 0.6 1",
                             "ObjectEffectsChanged 6 ffc89f 1.15 1.3 1.3",
                             "ObjectReplaced 101 100 1",
                             "ObjectStateChanged 101",
                             "Stick 101 2",
                             "Unstick 101",
                             "FireStart 7 0.35",
                             "FireStart 7 1",
                             "FireFinish 7 0.6 from 24,44 at 26,31",
                             "FireFinish 7 0.6 from 24,44 to 27,32",
                             "SpellLaunched 3 35,32",
                             "SpellEnded",
                             "SpellBought 1",
                             "ClanFlagDeployed 37 41",
                             "ObjectHpChanged 1 0",
                             "Loot 1 1 500",
                             "LootStarsResource 1 1 300",
                             "Progress 100",
                             "Star 3",
                             "BattleCompleted"})
        EXPECT_GT(all->seen->Count(line), 0) << line;
    EXPECT_GT(all->field.moves, 0);
}

TEST(RealBattle, AnErrorCancelsItsBattleAndNoOther)
{
    Driver game({.java = true});
    const std::string village =
        "battle 1\ntime 9000\nbuilding 1 1 30 30 4 4 0 100 1\nunit 1 1 1 1 45 500 0 3\nattack 1 99 1000 0\n";

    ExpectComplaint("Hx error: java.lang.IllegalArgumentException: bad line: %s \xF0\x9F\x8F\xB0");
    EXPECT_TRUE(Watched(InfoOf(village + "%s \xF0\x9F\x8F\xB0\n")).battle->GetResult().cancelled);

    // In the middle of a tick: more loot than can be counted.
    ExpectComplaint("Hx error: java.lang.ArithmeticException");
    Watched broken(InfoOf(village + "star 1 1 2000000000\nstar 2 1 2000000000\n"));
    broken.battle->Spawn(1, 29, 30, 1);
    broken.PlayToTheEnd();
    EXPECT_TRUE(broken.battle->GetResult().cancelled);

    Watched next(InfoOf(village));
    EXPECT_EQ(next.seen->Count("Star") + next.seen->Count("LootStarsResource"), 0);
    next.battle->Spawn(1, 29, 30, 1);
    next.PlayToTheEnd();
    EXPECT_EQ(next.battle->GetResult().stars, 3);
}
