// The ways a battle ends, and the window that tells of it.

#include "Fight.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "game_logic/army/ArmyManager.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "utils/SystemEvents.h"

using namespace fight;

namespace
{
const std::string c_fighter1 = "unit 1 1 5 1 45 300 0 3\nattack 1 40 500 0\n";
}

TEST(BattleResult, TimeRunsOutWhileOtherWindowsAreInTheWay)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, c_loneCastle + "time 6000\n" + c_fighter1);
    field.Tap({26, 31});
    game.See("m_timeLabel", "4 s");
    const ScopedConnection intruder = field.Battle().GetEvents().OnBattleCompleted().Connect([] {
        ConfirmDialog* question = ConfirmDialog::Create();
        question->SetMessage("In the way");
        EXPECT_TRUE(Dialogs().PushDialog(question));
    });
    field.FightToTheEnd();
    game.See("FinishBattleDialog", "T_OK");
    game.Picture("timeout");
    EXPECT_FALSE(game.Sees("ConfirmDialog") || game.Sees("m_timeLabel") || game.Sees("m_stopControl"));
    game.Tap("FinishBattleDialog", "m_buttonClose");
    game.ComeHome();
}

TEST(BattleResult, TheEventsRewardIsMultipliedAndASlowServerShows)
{
    Driver game({.java = true});
    Battlefield field = Battlefield::Staged(game, "battle 1\ntype mission\ntime 60000\nbuilding 1 1 29 29 4 4 0 50 1\n"
                                                  "store 1 1500 500\nstar 1 0 7\ntop 199 10 250\n" +
                                                      c_fighter1);
    field.Tap({27, 30}, 2);
    game.server.FailNext(server::Fault::Silence, 1000, "battle_finish");
    game.Until([&] { return game.Sees("m_labelResource", "10"); }, 30s);
    game.Wait(1s);
    game.stage.shot("bonus");
    game.See("FinishBattleDialog", "T_OK_GOOD");
    EXPECT_EQ(dynamic_cast<engine::Label&>(*game.See<FinishBattleDialog>().GetElement("m_labelResource")).string(),
              "25");
    game.Until([&] { return game.Sees("m_nodeNetwork"); }, 10s);
    game.Wait(1s);
    game.stage.shot("slow");
    EXPECT_EQ(game.Text("m_awardSprites"), "25 7 1 500");
}

TEST(BattleResult, TheReplayIsSharedOnceWithAComment)
{
    Driver game({.player = "grown", .java = true, .screen = Driver::c_narrow});
    game.Tap("m_menuBattleControl");
    game.Tap("m_buttonSearch");
    Battlefield field(game);
    field.Storm();
    field.FightToTheEnd();
    const std::string battleId = field.Battle().GetInfo().battleId;

    game.Tap("T_SHARE_REPLAY");
    game.See("T_SHARE_REPLAY_TITLE");
    game.Picture("comment");
    game.Tap("AddDescriptionDialog", "T_CANCEL");
    game.Tap("T_SHARE_REPLAY");
    game.See("T_SHARE_REPLAY_TITLE");
    game.Back();
    EXPECT_THAT(game.Sent("allianceSharePvpBattle"), IsEmpty());

    game.Tap("T_SHARE_REPLAY");
    game.Tap("EditBox");
    game.Type("Look at this <3");
    game.Tap("T_SEND");
    game.See("FinishBattleDialog", "T_REPLAY_SHARED");
    game.Picture("shared");
    game.stage.tap(game.See("T_REPLAY_SHARED"));
    game.Wait(1s);
    EXPECT_FALSE(game.Sees("AddDescriptionDialog"));
    EXPECT_EQ(game.Sent("allianceSharePvpBattle").size(), 1u);
    game.OnServer([&](server::Turn& turn) {
        const server::ChatLine& line = turn.game.world.AllianceOf(turn.player)->dialog.back();
        EXPECT_EQ(line.userId, turn.player.id);
        EXPECT_EQ(server::Text(line.message, "battleId"), battleId);
        EXPECT_EQ(server::Text(line.message, "comment"), "Look at this &lt;3");
        EXPECT_EQ(server::Int(line.message, "progress"), field.Battle().GetResult().progress);
    });
    field.GoHome();

    using testing::HasSubstr;
    const std::vector<std::string> events = game.Sent("clientStat");
    for (const auto& [action, times] : {std::pair("open", 3), {"close", 1}, {"click", 1}})
    {
        const auto event = testing::AllOf(HasSubstr("replayShare"), HasSubstr("pvpAttack"), HasSubstr(action));
        EXPECT_THAT(events, testing::Contains(event).Times(times)) << action;
    }
}

TEST(BattleResult, ClosingTheGameEndsTheBattleAndOnlyAFightShortensTheShield)
{
    constexpr int64_t c_day = 86'400;
    const auto shielded = [](server::Turn& turn) { turn.player.protectedUntil = turn.now + c_day; };
    Driver game({.player = "grown", .prepare = shielded, .java = true});
    Battlefield field = Battlefield::Pvp(game);
    const int64_t shield = game.Record().protectedUntil;
    EXPECT_GT(gc()->GetTimeLeft(shield), c_day - 600);
    field.Storm();
    game.Wait(3s);

    const auto mayEnd = [] {
        bool waits = false;
        Sl::Get<SystemEvents>()->SignalAppEnds().Call(waits);
        return !waits;
    };
    EXPECT_FALSE(mayEnd());
    game.Until(mayEnd, 3s);
    EXPECT_EQ(game.Sent("battle_finish").size(), 1u);
    EXPECT_EQ(game.Record().attackIndex, 1);
    EXPECT_LT(game.Record().protectedUntil, shield);
}

TEST(BattleResult, TheLootPaysForTheNextArmy)
{
    const auto prepare = [](server::Turn& turn) {
        turn.player.autoReplenish = true;
        turn.player.resources[2] = 0;
        turn.player.armies = {};
        turn.player.armies[0].units.items = {{c_fighter, 20, 20}};
    };
    Driver game({.player = "grown", .prepare = prepare, .java = true});
    Battlefield field = Battlefield::Pvp(game);
    field.Storm();
    field.FightToTheEnd();
    EXPECT_FALSE(Armies().HaveReplenish(1)) << "the game knows it before the server answers";
    field.GoHome();
    EXPECT_EQ(game.Record().armies[0].units.items[0].Missing(), 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
