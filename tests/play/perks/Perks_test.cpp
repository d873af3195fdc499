#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/perks/PerksDialogPage.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/perks/PerksManager.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/Bonuses.h"

namespace
{
ON_BOTH_SCREENS(PerkBook);

constexpr int c_recruits = 1, c_goldFever = 15;

server::Task Seen(int64_t progress, int farmed = 0)
{
    return {progress, farmed, progress};
}

void Beginning(server::Turn& turn)
{
    turn.player.tasks = {{5, Seen(30, 1)},  {9, Seen(2, 1)},  {10, Seen(3, 1)},
                         {12, Seen(25, 1)}, {18, Seen(3, 1)}, {c_goldFever, Seen(1999)}};
}

void Greeted(server::Turn& turn)
{
    Beginning(turn);
    turn.player.settings.RemoveMember("LoginWindow_PerksWelcome_Shown");
}

void WithRecruits(server::Turn& turn)
{
    turn.player.tasks = {{c_recruits, Seen(20)}};
}
} // namespace

TEST_P(PerkBook, LeadsToATaskAndTakesItIn)
{
    Driver game({.player = "grown", .prepare = Beginning, .screen = GetParam()});
    game.Skip(1h);
    game.Tap("m_buttonPerks");
    game.See("PerksDialog", "T_PERKS_TITLE");
    game.Picture("cover");
    game.stage.down(screen::BoxOf(game.See("PerksDialogCover", "PerksBonus")).center());
    game.See("PerksTooltip", "T_PERK_TITLE_6");
    game.Wait(0.5s);
    game.stage.shot("hint");
    game.stage.up();
    game.SeeNo("PerksTooltip", "T_PERK_TITLE_6");

    game.Tap("m_perksTab3");
    game.Wait(0.35s);
    game.stage.shot("swing");
    game.See("PerksDialog", "Gold Fever");
    game.Wait(0.5s);
    game.Picture("economy");
    game.Tap("m_perksTab1");
    game.Wait(0.35s);
    game.stage.shot("back");
    game.See("PerksDialog", "First Recruits");
    game.Wait(0.5s);
    game.Picture("battle");
    game.Tap("First Recruits", "m_nodeIcon");
    game.See("PerksDialog", "T_PERK_TASK_TEMPLATE_LONG_DESC_1");
    game.Tap("m_perksTab2");
    game.Wait(0.3s);
    game.stage.shot("curl");
    game.Tap("m_perksTab3"); // waits for the page that is being turned
    game.Wait(0.5s);
    game.stage.shot("curl again"); // to a page that was seen before
    game.Wait(1s);

    game.Tap("Gold Fever", "m_buttonFollow");
    game.SeeNo("PerksDialog");
    game.Tap("T_COLLECT");
    game.Settle();
    game.See("PerksPopup", "Gold Fever");
    game.Picture("popup");
    game.Tap("PerksPopup", "Gold Fever");
    game.See("PerksDialog", "Gold Fever");
    game.Tap("Gold Fever", "m_buttonCollect");
    game.Wait(0.75s);
    game.stage.shot("flight");
    game.SeeNo("PerksDialog", "Gold Fever");
    EXPECT_EQ(game.Record().tasks[c_goldFever].farmed, 1);
    game.Tap("m_buttonBack");
    game.Wait(0.35s);
    game.stage.shot("shut");
    game.See("PerksDialog", "6/20");
    game.Back();
    game.SeeNo("PerksDialog");
}

TEST_P(PerkBook, WelcomesAndCompares)
{
    Driver game({.player = "grown", .prepare = Greeted, .screen = GetParam()});
    const RawPlayer other = game.AddPlayer();
    game.server.WithPlayer(other.id, WithRecruits);
    game.See("PerksDialogWelcome"); // greets after login
    game.Picture("welcome");
    game.Tap("m_buttonFollow");
    game.See("PerksDialog", "T_PERKS_TITLE");
    game.Back();
    game.SeeNo("PerksDialog");

    PerksDialog::ShowCompareDialog("test", "Hilltop", other.id, nullptr);
    game.See("PerksCompare", "Perks of Hilltop");
    game.Settle();
    game.See("m_compareSideOther", "0/20");
    game.Wait(1s);
    game.Picture("compare");
}

TEST_P(PerkBook, OpensAtTheMonumentOfANeighbour)
{
    constexpr int c_monument = 155;
    Driver game({.player = "grown", .screen = GetParam()});
    const RawPlayer host = game.AddPlayer("beginner");
    game.server.WithPlayer(host.id, [](server::Turn& turn) {
        Beginning(turn);
        turn.player.buildings = {{1, 1, 2, 28, 28}, {2, c_monument, 1, 24, 28}};
    });
    Scenes().VisitVillage(host.id);
    game.See("VisitGuiLayer");
    game.Wait(1.2s);
    game.See("other_village_perk_marker.png", "5/20");
    game.Picture("monument");
    game.Tap("other_village_perk_marker.png");
    game.See("PerksCompare", "m_compareSideOther");
    game.See("m_compareSideOther", "5/20");
}

TEST(PerkPages, SayWhenAllIsDone)
{
    Driver game("largest", [](server::Turn& turn) {
        for (const server::Json& task : server::Items(turn.game.data.library, "perkTask"))
            if (server::Int(task, "value") <= 0)
                turn.player.tasks[int(server::Int(task, "id"))] = Seen(server::Int(task, "progress"), 1);
    });
    PerksDialog::ShowDialog("test");
    game.See("PerksDialog", "20/20");
    game.Picture("all perks");
    for (const char* bookmark : {"m_perksTab1", "m_perksTab2", "m_perksTab3"})
    {
        game.Tap(bookmark);
        game.Wait(1s);
        game.See("PerksDialogPage", "T_PERKS_CLEAR");
    }
    game.Picture("done");
}

TEST(PerkPages, LeadToTheCastleWhenItLocksTheNextTask)
{
    Driver game("beginner");
    PerksDialog::ShowDialog("test", 1);
    game.See("PerksDialog", "First Recruits");
    game.Picture("locked");
    game.Tap("PerksDialog", "m_buttonCastle");
    game.SeeNo("PerksDialog");
    game.See("UpgradeDialog");
}

TEST(PerkTask, IsRefusedAndComesBack)
{
    Driver game("grown", WithRecruits);
    PerksDialog::ShowDialog("test");
    game.See("PerksDialog", "First Recruits");
    game.OnServer([](server::Turn& turn) { turn.player.tasks[c_recruits].progress = 5; });
    game.DoubleTap("First Recruits", "m_buttonCollect");
    game.Wait(2s);
    game.Settle();
    EXPECT_EQ(game.Sent("perkTask_farm").size(), 1u);
    game.See("First Recruits", "5/20");
}

TEST(PerkTask, IsCollectedOnceWithOrWithoutItsPicture)
{
    Driver game("grown", WithRecruits);
    PerksDialog::ShowDialog("test");
    game.See("PerksDialog", "First Recruits");
    game.See<PerksDialogPage>().Collect(c_recruits, nullptr, {});
    game.SeeNo("PerksDialog", "First Recruits");
    EXPECT_EQ(game.Record().tasks[c_recruits].farmed, 1);
    EXPECT_EQ(game.Sent("perkTask_farm").size(), 1u);
}

TEST(PerkGain, ShowsInTheUnitsInfo)
{
    constexpr int c_fighter = 1;
    Driver game("grown", WithRecruits);
    const std::string before = BonusesOf(game, c_fighter);
    Perks().FarmTask(c_recruits);
    game.Settle();
    EXPECT_NE(BonusesOf(game, c_fighter), before);
}
