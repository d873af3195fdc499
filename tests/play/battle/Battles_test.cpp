// Each kind of battle from the village and back, against the server and the real Java side.

#include "Fight.h"
#include "dialogs/vorlaith/system/Question.h"
#include "engine/audio/Audio.h"
#include "game_logic/army/RevengeManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/NetworkGame.h"
#include "game_logic/mail/MessageManager.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "tests/play/shop/Shopping.h"

using namespace fight;

namespace
{
/// Stars and loot as they come, which a replay tells no other way.
struct Takings
{
    explicit Takings(IBattleWrapper& battle)
    {
        Battle::IEvents& events = battle.GetEvents();
        connections.AddConnection(events.OnStar().Connect([this](int count) { stars = count; }));
        connections.AddConnection(events.OnLoot().Connect(
            [this](const Battle::LootData& data) { loot[data.resourceType] += int(data.amount); }));
    }

    int stars = 0;
    Battle::Amounts loot;
    ConnectionContainer connections;
};

/// Once its buttons are there.
void LookAtResult(Driver& game)
{
    game.See("FinishBattleDialog", "m_button");
    game.Picture("result");
}

void ExpectBalanced(Driver& game)
{
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_EQ(gc()->GetGameInfo().GetPvpScore(), game.Record().pvpScore);
}

ON_BOTH_SCREENS(EachBattle);
} // namespace

TEST_P(EachBattle, AMissionIsWon)
{
    const auto prepare = [](server::Turn& turn) { turn.player.armies[0].units.items = {{c_fighter, 20, 20}}; };
    Driver game({.prepare = prepare, .java = true, .screen = GetParam()});
    const server::Player before = game.Record();
    game.Tap("m_menuBattleControl");
    game.Tap("m_ccbMission2", "m_buttonAttack");
    Battlefield field(game);
    game.Picture("camp");

    field.Choose(DeployMode::ArmyUnit, c_fighter);
    field.Tap(field.Centre());
    game.See("T_CANT_DEPLOY_THERE");
    game.stage.shot("closed-ground");
    EXPECT_FALSE(field.Battle().IsStarted());

    field.Storm();
    game.Wait(6s);
    game.stage.shot("fight");
    field.FightToTheEnd();
    game.stage.shot("ruins");
    EXPECT_THAT(Playing(field.Map(), "Attack_"), IsEmpty()) << "at ruins";
    EXPECT_EQ(field.Battle().GetResult().stars, 3);
    LookAtResult(game);
    EXPECT_EQ(game.Text("m_nodeResult"), "Victory! 100%");
    EXPECT_THAT(engine::audio::recentlyPlayed(),
                testing::IsSupersetOf({"sound/BattleStarReached.mp3", "sound/BattleWin.mp3"}));
    EXPECT_FALSE(game.Sees("T_SHARE_REPLAY") || game.Sees("m_pvpNode"));
    field.GoHome();

    ExpectBalanced(game);
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
    EXPECT_GT(game.Record().resources.at(1), before.resources.at(1));
    EXPECT_EQ(gc()->GetMission("2")->GetStars(), 3);
}

TEST_P(EachBattle, AVillageIsRaidedAndWatchedAgain)
{
    const auto prepare = [](server::Turn& turn) {
        turn.player.helpUnits = {{1, 2, 3, 1}};
        turn.player.resources[1] = turn.player.resources[2] = 5000; // room for loot
        turn.player.armies[1].units.items = {{c_fighter, 15, 15}, {c_archer, 10, 10}};
        turn.player.armies[1].spells.items = {{c_lightning, 1, 1}, {c_fire, 1, 1}};
    };
    Driver game({.player = "largest", .prepare = prepare, .java = true, .screen = GetParam()});
    const server::Player before = game.Record();
    game.Tap("m_menuBattleControl");
    game.Tap("m_buttonSearch");
    Battlefield field(game);
    const Takings taken(field.Battle());
    game.Picture("village");

    game.Tap("m_button_OnSwitchArmy");
    game.Until([&] { return field.Layer().GetBattleManager().GetSelectedArmy() == 2; }, 2s);
    game.Wait(1s);
    field.Choose(DeployMode::ArmySpell, c_fire);
    field.Rest(field.Centre(), 1s);
    game.stage.shot("aim");
    field.Lift();
    game.Wait(1s);
    game.stage.shot("fire");
    field.Choose(DeployMode::ArmySpell, c_lightning);
    game.Tap("m_button_OnBuySpell");
    field.Tap(field.Centre());
    field.Choose(DeployMode::ArmySpell);
    field.Tap(field.Centre());
    field.Storm();
    game.Wait(3s);
    game.stage.shot("fight");
    field.FightToTheEnd();

    const BattleAttackResult& result = field.Battle().GetResult();
    EXPECT_GT(result.stars, 0);
    EXPECT_TRUE(result.clanFlagDeployed);
    EXPECT_EQ(result.usedHeroes.size(), before.heroes.size());
    EXPECT_EQ(result.attackerSpentResources.at(0), 50);
    LookAtResult(game);
    game.See("m_awardSprites", std::to_string(result.myScore));
    game.See("T_SHARE_REPLAY");
    game.See("LeagueLootBonus", "+20 000");
    field.GoHome();

    ExpectBalanced(game);
    const server::Player after = game.Record();
    EXPECT_EQ(after.pvpScore, before.pvpScore + result.myScore);
    EXPECT_EQ(after.resources.at(0), before.resources.at(0) - 50);
    EXPECT_EQ(after.resources.at(2), before.resources.at(2) + result.attackerResources.at(2) + 20000);
    EXPECT_EQ(after.armies[0].units.items.at(0).ready, before.armies[0].units.items.at(0).ready);
    EXPECT_LT(after.armies[1].units.items.at(0).ready, 15);
    EXPECT_THAT(game.Sent("battle_addCommands"), testing::Not(IsEmpty()));

    ASSERT_TRUE(Scenes().StartReplay(field.Battle().GetInfo().battleId));
    Battlefield replay(game);
    const Takings shown(replay.Battle());
    game.Wait(12s);
    game.stage.shot("replay");
    replay.FightToTheEnd();
    EXPECT_EQ(shown.stars, result.stars);
    EXPECT_EQ(shown.loot, taken.loot);
    game.ComeHome();
    ExpectBalanced(game);
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
}

TEST(Battles, ASpellHurtsWhatItsAimLightsUp)
{
    const auto prepare = [](server::Turn& turn) { turn.player.armies[0].spells.items = {{c_fire, 1, 1}}; };
    Driver game({.player = "largest", .prepare = prepare, .java = true});
    Battlefield field = Battlefield::Pvp(game);
    field.Choose(DeployMode::ArmySpell, c_fire);
    field.Rest(field.Centre(), 1s);
    std::set<int> lit;
    ForEachBuilding(field.Battle().GetObjectIterator(), [&](const GameBuilding& building) {
        if (field.Map().GetObjectView(&building)->addedColor().r > 0)
            lit.insert(building.GetServerId());
    });

    std::set<int> hurt;
    const ScopedConnection blows = field.Battle().GetEvents().OnObjectHpChanged().Connect(
        [&](const GameObject& object, bool) { hurt.insert(object.GetServerId()); });
    field.Lift();
    game.Wait(3s);
    EXPECT_THAT(hurt, testing::SizeIs(testing::Gt(5)));
    EXPECT_EQ(hurt, lit);
}

TEST(Battles, ARaidBringsWhatTheEveningsEventsPromise)
{
    constexpr int64_t c_evening = 1'781'085'600 + 8 * 3600 + 1800; // heroes are hunted, and gems are about
    Driver game({.player = "largest", .java = true, .time = c_evening});
    const server::Player before = game.Record();
    Battlefield field = Battlefield::Pvp(game);
    field.Storm();
    field.FightToTheEnd();
    const BattleAttackResult& result = field.Battle().GetResult();
    ASSERT_GT(result.stars, 0);
    LookAtResult(game);
    field.GoHome();
    ExpectBalanced(game);
    EXPECT_EQ(game.Record().resources.at(0), before.resources.at(0) + 2 * result.stars);
}

TEST_P(EachBattle, AnAttackIsAvenged)
{
    Driver game({.player = "grown", .start = false, .java = true, .screen = GetParam()});
    RawPlayer enemy = game.AddPlayer("beginner");
    const auto shield = [&](int64_t seconds) {
        game.server.WithPlayer(enemy.id, [&](server::Turn& turn) { turn.player.protectedUntil = turn.now + seconds; });
    };
    game.OnServer([&](server::Turn& turn) {
        server::Notice& notice = turn.player.notices.emplace_back();
        notice.id = "report";
        notice.type = "battle_log_defense";
        notice.ts = turn.now;
        notice.expireTimestamp = turn.now + 3600;
        notice.details = server::Parse(R"({"battleId":"77","battleType":"pvp","battleInfo":{"attacker":{"id":")" +
                                       enemy.id + "\"}}}");
    });
    game.ComeHome();
    const std::string report = Mail().GetDefenceMessages().at(0)->GetId();
    const auto state = [&] { return Mail().GetDefenceMessage(report)->GetRevengeState(); };

    const int64_t gold = game.Record().resources.at(c_resourceGold);
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_resourceGold] = 0; });
    shield(0);
    ASSERT_TRUE(Sl::Get<RevengeManager>()->StartRevenge(report));
    game.See("T_ERROR_NOT_ENOUGH_RESOURCES");
    game.SeeNo("WaitForBattleDialog");
    game.OnServer([&](server::Turn& turn) {
        EXPECT_EQ(server::Int(turn.player.notices.back().details, "avenged"), 0);
        turn.player.resources[c_resourceGold] = gold;
    });

    shield(600);
    ASSERT_TRUE(Sl::Get<RevengeManager>()->StartRevenge(report));
    game.See("T_ERROR_BATTLE_USER_PROTECTED");
    game.SeeNo("WaitForBattleDialog");
    EXPECT_EQ(state(), BattleMessage::RevengeState::EnemyUnderProtection);

    shield(0);
    ASSERT_TRUE(Sl::Get<RevengeManager>()->StartRevenge(report));
    const Battlefield look(game);
    game.Tap("m_stopControl");
    game.ComeHome();
    EXPECT_EQ(state(), BattleMessage::RevengeState::Available);

    ASSERT_TRUE(Sl::Get<RevengeManager>()->StartRevenge(report));
    Battlefield field(game);
    EXPECT_EQ(field.Battle().GetInfo().defender.id, enemy.id);
    field.Storm();
    game.stage.shot("fight");
    field.FightToTheEnd();
    EXPECT_GT(field.Battle().GetResult().stars, 0);
    LookAtResult(game);
    EXPECT_FALSE(game.Sees("LeagueLootBonus"));
    field.GoHome();
    EXPECT_EQ(state(), BattleMessage::RevengeState::Avenged);
    ASSERT_TRUE(Sl::Get<RevengeManager>()->StartRevenge(report)); // from a list that is older
    game.See("T_ERROR_BATTLE_REVENGE_NOT_AVAILABLE2");
    ExpectBalanced(game);
}

TEST_P(EachBattle, ABastionIsStormedByLentUnitsAndTheHero)
{
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    auto* citadel = Sl::Get<CitadelManager>();
    server::Player before = game.Record();
    const int battles = citadel->GetBattlesCount();
    ASSERT_TRUE(citadel->StartNextBattle(false));
    Battlefield field(game);
    game.Picture("bastion");
    EXPECT_EQ(game.Text("m_labelHisRune"), "5");
    field.Storm();
    game.Wait(4s);
    game.stage.shot("fight");
    field.FightToTheEnd();
    EXPECT_EQ(field.Battle().GetResult().stars, 3);
    EXPECT_EQ(citadel->GetBattlesCount(), battles - 1);
    LookAtResult(game);
    game.Tap("T_SPEND_RUNES");
    game.Until([&] { return game.IsHome(); });

    ExpectBalanced(game);
    server::Player after = game.Record();
    EXPECT_EQ(after.resources[c_resourceRuneCitadel], before.resources[c_resourceRuneCitadel] + 5);
    EXPECT_EQ(after.armies[0].units.items.at(0).ready, before.armies[0].units.items.at(0).ready);
    EXPECT_GT(after.heroes.at(0).availableTimestamp, gc()->GetTime(0));
}

TEST(Battles, EveryBastionYieldsToItsLentUnits)
{
    Driver game({.prepare = Holding({{c_rubies, 10'000}}), .java = true});
    for (int bastion = 1; bastion <= 5; ++bastion)
    {
        ASSERT_TRUE(Scenes().StartBastion(bastion, true));
        Battlefield field(game);
        field.Storm();
        field.FightToTheEnd();
        EXPECT_GT(field.Battle().GetResult().stars, 0) << bastion;
        field.GoHome();
    }
}

TEST_P(EachBattle, IsGivenUpAfterAQuestionAndCostsScore)
{
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    const server::Player before = game.Record();
    Battlefield field = Battlefield::Pvp(game);
    field.Tap(field.OpenCell({5, 31}), 2);
    game.SeeNo("T_NEXT_TARGET");
    game.Tap("T_BUTTON_SURRENDER");
    game.See("T_TITLE_SURRENDER");
    game.Picture("question");
    game.Tap("T_CANCEL_EDIT");
    game.Wait(1s);
    game.stage.down(game.stage.middleOf(game.See("T_BUTTON_SURRENDER")));
    Tell("Something else"); // in the same frame
    game.stage.up();
    game.Tap("SmallDialog", "m_okButton");
    EXPECT_TRUE(field.Battle().IsActive());

    game.Tap("T_BUTTON_SURRENDER");
    game.Tap("T_YES");
    game.See("FinishBattleDialog", "T_OK");
    game.Picture("defeat");
    game.See("T_FIGHT_RESULT_FAIL");
    game.See("m_unitsParent", "2x");
    game.See("m_awardSprites", std::to_string(game.Record().pvpScore - before.pvpScore));
    EXPECT_LT(game.Record().pvpScore, before.pvpScore);
    EXPECT_FALSE(game.Sees("LeagueLootBonus"));
    game.Back();
    game.ComeHome();
    ExpectBalanced(game);
}

TEST_P(EachBattle, IsLostWhenTheTimeRunsOut)
{
    // The village has nobody who shoots, and one fighter is too slow for it.
    Driver game({.player = "grown", .java = true, .screen = GetParam()});
    const RawPlayer opponent = game.AddPlayer("grown");
    game.server.WithPlayer(opponent.id, [](server::Turn& turn) {
        turn.player.allianceId.clear();
        std::erase_if(turn.player.buildings, [&](const server::Building& building) {
            return turn.game.data.Building(building.typeId)->range > 0;
        });
    });
    const server::Player before = game.Record();
    Battlefield field = Battlefield::Pvp(game);
    field.Tap(field.OpenCell({5, 31}));
    field.FightToTheEnd();
    EXPECT_EQ(field.Battle().GetTimeLeft(), 0);
    EXPECT_EQ(game.Text("m_labelInBattleAmount"), "1");
    LookAtResult(game);
    game.See("T_FIGHT_RESULT_FAIL");
    field.GoHome();
    ExpectBalanced(game);
    EXPECT_LT(game.Record().pvpScore, before.pvpScore);
}

TEST(Battles, TheTutorialsAreReportedOnlyWhenWon)
{
    Driver game({.java = true});
    ASSERT_TRUE(Scenes().StartMission("2", true));
    Battlefield lost(game);
    lost.Tap(lost.OpenCell(lost.Centre()));
    lost.FightToTheEnd();
    lost.GoHome();

    // The village is defended: the scene stays hidden until it can be shown, and leads home by itself.
    ASSERT_TRUE(Scenes().StartDefense({{c_fighter, 1, 2}}, 20));
    Battlefield defence(game);
    defence.Layer().SetSendMode(BattleManager::DataSendPolicy::SendNothing);
    const server::Cell cell = defence.OpenCell(defence.Centre());
    EXPECT_TRUE(defence.Layer().DoDeployUnit({float(cell.x), float(cell.y)}, c_fighter, -1));
    game.Wait(1s);
    game.stage.shot("defence");
    defence.FightToTheEnd();
    EXPECT_EQ(defence.Battle().GetResult().usedUnits.at(c_fighter).amountSpawned, 1);
    game.ComeHome();
    EXPECT_THAT(game.Sent("battle_addCommands"), IsEmpty());
    EXPECT_THAT(game.Sent("battle_finish"), IsEmpty());

    Battlefield::Stage(game, "battle 1\ntype mission\ntime 60000\nbuilding 1 1 29 29 4 4 0 5 1\n"
                             "unit 1 1 1 1 45 500 0 3\nattack 1 99 1000 0\n");
    ASSERT_TRUE(Scenes().StartMission("1", true));
    Battlefield won(game);
    won.Storm();
    won.FightToTheEnd();
    won.GoHome();
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
}
