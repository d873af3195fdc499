#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "tests/play/upgrade/ObjectWindows.h"

using namespace home_screen;
using testing::Contains;
using testing::HasSubstr;

namespace
{
ON_BOTH_SCREENS(Info);

TEST(StatBar, ShortensMillionsOnlyWhenBothNumbersAreRound)
{
    using enum InfoProgressbar::Type;
    const std::tuple<InfoProgressbar::Stat, const char*, const char*> cases[] = {
        {{Capacity, 0, 2'000'000, 2'500'000}, "2M", "+0.5M"},
        {{Capacity, 0, 2'000'000, 2'000'500}, "2 000 000", "+500"},
        {{Production, 0, 999'000, 999'000}, "999 000", ""},
        {{Production, 0, 1'000'000}, "1M", ""},
        {{Health, 0, 2'000'000, 1}, "2 000 000", ""},
        {{AttackBonus, 0, 25, 30}, "25%", "+5%"}};
    for (const auto& [stat, value, gain] : cases)
        EXPECT_EQ(InfoProgressbar::Format(stat), std::pair(std::string(value), std::string(gain)));
}

TEST_P(Info, OfEveryKindOfBuilding)
{
    const auto prepare = [](server::Turn& turn) {
        FirstOf(turn.player, c_trap).boosts.clear();
        Add(turn, c_present);
        Add(turn, c_monument);
    };
    Driver game({.player = "grown", .prepare = prepare, .screen = GetParam()});
    const std::pair<int, const char*> kinds[] = {
        {c_castle, "T_CAPACITY_PROGRESS_1"}, {c_mine, "T_INCOME_PROGRESS_1"},
        {c_tower, "T_INFO_WATCH_DEMO"},      {c_trap, "T_NO_CHARGE"},
        {c_present, "LootboxButton"},        {c_monument, "T_HEALTH_PROGRESS"}};
    for (const auto& [type, word] : kinds)
    {
        Layer().SelectBuilding(nullptr);
        if (GetParam() == Driver::c_wide)
            OpenFromMenu(game, type, "T_INFORMATION");
        else // full menus have no room for the button
            InfoGameObjectDialog::ShowBuildingInfo(&OnMap(type), true);
        game.See("InfoGameObjectDialog", word);
        game.Picture(std::to_string(type));
        EXPECT_FALSE(InfoGameObjectDialog::ShowUnitInfo(1, 1, true, true, false)) << "one is open";
        game.Back();
        game.SeeNo("InfoGameObjectDialog");
    }
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("TrapInfoDialog")).Times(2));
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("show_info")).Times(0));
}

TEST_P(Info, OfAUnitWithItsAbilitiesAndOfASpell)
{
    Driver game({.player = "largest", .screen = GetParam()});
    game.Tap("m_button_OnArmy");
    game.Tap("ArmyTrainItem", "m_button_OnInfo");
    game.See("InfoGameObjectDialog", "T_ATTACK_PARAM_ATTACK_TYPE");
    game.Picture("from-the-army");
    game.Back();
    game.SeeNo("InfoGameObjectDialog");
    game.Back();

    InfoGameObjectDialog::ShowUnitInfo(4, 4, false, true, false);
    game.Tap("AbilityItem");
    game.See("T_NATURAL_ABILITY");
    game.See("+20%");
    EXPECT_FALSE(game.Sees("T_ATTACK_PARAM_HIRE_TIME"));
    game.Picture("ability");
    game.Tap("AbilityItem");
    game.See("T_ATTACK_PARAM_HIRE_TIME");
    game.stage.down(Stage::middleOf(game.See("InfoBonusPanelItem")));
    game.See("InfoBonusPanel", "LabelTooltip");
    game.Picture("unit");
    game.stage.up();
    game.Back();
    game.SeeNo("InfoGameObjectDialog");

    InfoGameObjectDialog::ShowSpellInfo(2, 0, false, true, true);
    game.See("InfoGameObjectDialog", "(1 lvl)");
    EXPECT_FALSE(game.Sees("T_ATTACK_PARAM_CRAFT_TIME"));
    game.Picture("spell");
}

TEST(InfoOfBoosts, DiamondsAndChargesShowWhatTheyAdd)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.diamonds = {{4, 2}, {6, 1}};
        FirstOf(turn.player, c_trap).boosts = {203};
    });
    OpenFromMenu(game, c_tower, "T_INFORMATION");
    game.stage.down(Stage::middleOf(game.See("InfoBonusPanel", "+1.6"))); // 8 % of 20
    game.See("Archer tower: +8% damage from a diamond");
    game.Picture("diamonds");
    game.stage.up();
    game.Back();

    OpenFromMenu(game, c_trap, "T_INFORMATION");
    game.See("InfoGameObjectDialog", "m_spriteOrangeNext");
    game.Picture("charged");
    EXPECT_FALSE(game.Sees("InfoBonusPanel"));
    game.Back();
    game.SeeNo("InfoGameObjectDialog");

    InfoGameObjectDialog::ShowTrapChargeInfo(203);
    game.See("T_ATTACK_CHARGE_BONUS");
    game.Picture("charge");
    game.Back();
    game.SeeNo("InfoGameObjectDialog");

    InfoGameObjectDialog::ShowUnitInfo(2, 1, false, true, false);
    game.Tap("AbilityItem");
    game.See("T_DIAMOND_UNLOCK_ABILITY");
    game.Picture("locked-ability");
}

TEST(InfoOfABuilding, ClosesWhenItsTimeIsUpOrItIsGone)
{
    Driver game("grown",
                [](server::Turn& turn) { Add(turn, c_lantern).completeConstructionTime = turn.now - 600'000; });
    OpenFromMenu(game, c_lantern, "T_INFORMATION");
    const std::string left = game.Text("m_labelExpiration");
    game.Picture("expiring");
    game.Wait(2s);
    EXPECT_NE(game.Text("m_labelExpiration"), left);
    game.Skip(25h);
    game.SeeNo("InfoGameObjectDialog");

    OpenFromMenu(game, c_mine, "T_INFORMATION");
    game.See("InfoGameObjectDialog");
    Demolish(game, c_mine);
    game.SeeNo("InfoGameObjectDialog");
}

TEST(InfoOfABuilding, ComesBackAfterItsDemo)
{
    Driver game({.player = "grown", .java = true});
    OpenFromMenu(game, c_tower, "T_INFORMATION");
    game.Tap("T_INFO_WATCH_DEMO");
    game.See("BattleGuiLayer");
    game.Wait(4s);
    game.Picture("demo");
    game.Back();
    game.Until([&] { return game.IsHome(); });
    game.See("InfoGameObjectDialog", "T_BUILDING_10");
}
} // namespace
