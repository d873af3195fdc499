/*
 * Opens the information window for buildings, units, spells, charges and the cart, and compares
 * its figures, hints and texts with villages prepared for the purpose. Where the map's menu has
 * the button, OpenFromMenu takes that way; otherwise the window's static Show methods are called
 * directly. Some tests alter the loaded design data to reach cases that the sample game lacks.
 * Others let time pass, demolish the building, visit another village or watch the demo, to see
 * when the window closes and when it comes back.
 */
#include "dialogs/vorlaith/info/InfoDialogObject.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"
#include "script/ScriptHandlers.h"
#include "server/rules/Stock.h"
#include "server/rules/events/TopEvent.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "utils/Localization.h"

using namespace home_screen;
using testing::Contains;
using testing::HasSubstr;

namespace
{
ON_BOTH_SCREENS(Info);

constexpr int c_banner = 61;
constexpr int c_knight = 11;

/// Rests a finger on a boost until its hint is there.
void ExpectHint(Driver& game, const char* value, const char* hint, Driver::Here here = Driver::Here::current())
{
    // The finger goes down and stays down while the hint is looked for and pictured; it is lifted
    // only at the end, so callers find the stage free again.
    game.Wait(0.5s);
    game.stage.down(Stage::middleOf(game.See("InfoBonusPanel", {value, here})));
    game.See("LabelTooltip", {hint, here});
    game.Picture("hint");
    game.stage.up();
}

/// A record of the running game's design data, to be given values that the sample game doesn't have.
template <class Record>
Record& Writable(const Record* record)
{
    // No copy is made: what is written here is what the game reads from then on. The caller must
    // therefore change the record before opening the window that shows it.
    return const_cast<Record&>(*record);
}

void CloseInfo(Driver& game)
{
    game.Back();
    game.SeeNo("InfoGameObjectDialog");
}

TEST(StatBar, ShortensMillionsOnlyWhenBothNumbersAreRound)
{
    using enum InfoProgressbar::Type;
    // The last two numbers are the value and the next one. 2,000,500 is not round, so both stay in
    // full and the gain is 500. 999,000 is below a million and is not shortened. A next value that
    // is equal, absent or smaller gives no gain, never a negative one.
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
        // Without its boosts the trap has to say T_NO_CHARGE.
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
        // Drops the previous selection, so that each kind starts from the same state.
        Layer().SelectBuilding(nullptr);
        if (GetParam() == Driver::c_wide)
            OpenFromMenu(game, type, "T_INFORMATION");
        else // full menus have no room for the button
            InfoGameObjectDialog::ShowBuildingInfo(&OnMap(type), true);
        game.See("InfoGameObjectDialog", word);
        game.Picture(std::to_string(type));
        // A second window is refused while the first is open, whatever it is to show.
        EXPECT_FALSE(InfoGameObjectDialog::ShowUnitInfo(1, 1, true, true, false)) << "one is open";
        CloseInfo(game);
    }
    // Two messages for the one trap window that was opened and closed.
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
    CloseInfo(game);
    game.Back();

    InfoGameObjectDialog::ShowUnitInfo(4, 4, false, true, false);
    // The ability takes the place of the unit's own figures, and a second tap brings them back;
    // the time to hire shows which of the two is there.
    game.Tap("AbilityItem");
    game.See("T_NATURAL_ABILITY");
    game.See("+20%");
    EXPECT_FALSE(game.Sees("T_ATTACK_PARAM_HIRE_TIME"));
    game.Picture("ability");
    game.Tap("AbilityItem");
    game.See("T_ATTACK_PARAM_HIRE_TIME");
    game.stage.down(Stage::middleOf(game.See("InfoBonusPanel", "+130")));
    game.See("InfoBonusPanel", "LabelTooltip");
    game.Picture("unit");
    game.stage.up();
    CloseInfo(game);

    InfoGameObjectDialog::ShowSpellInfo(2, 0, false, true, true);
    // Asked for with 0, the spell is still shown as level 1.
    game.See("InfoGameObjectDialog", "(Level 1)");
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
    // 8% of 20 is 1.6.
    ExpectHint(game, "+1.6", "Archer tower: +8% damage from a diamond"); // of 20
    game.Back();

    OpenFromMenu(game, c_trap, "T_INFORMATION");
    game.See("InfoGameObjectDialog", "m_spriteOrangeNext");
    game.Picture("charged");
    // A charge has its own picture in the window and is not listed among the bonuses.
    EXPECT_FALSE(game.Sees("InfoBonusPanel"));
    CloseInfo(game);

    InfoGameObjectDialog::ShowUnitInfo(2, 1, false, true, false);
    game.Tap("AbilityItem");
    game.See("T_DIAMOND_UNLOCK_ABILITY");
    game.Picture("locked-ability");
}

TEST(InfoOfOddData, AMineWithoutAPeriodBringsNothingAnHour)
{
    Driver game("grown");
    // An hourly income is an amount divided by a time, and a time of 0 has no quotient. All levels
    // are changed, so that the next level shown by the upgrade window is covered too.
    for (const Lib::Buildings::Level* level : *BuildingTable().GetBuildingLevels(c_mine))
        Writable(level->production()).mutate_fillTime(0);
    for (const char* button : {"T_INFORMATION", "T_UPGRADE"})
    {
        OpenFromMenu(game, c_mine, button);
        game.See("T_INCOME_PROGRESS_1", "0");
        game.Back();
    }
}

TEST(InfoOfOddData, ALockedAbilityOfItsOwnDoesNotTellWhatTheDiamondLacks)
{
    // No sample unit has both kinds of ability: the archer, who has the diamond, swaps records with the guard.
    constexpr int c_archer = 2, c_guard = 4;
    Driver game("grown", [](server::Turn& turn) { turn.player.diamonds.clear(); });
    const Lib::UnitLib& units = UnitTable();
    const Lib::Units::Info *archer = units.GetUnitInfo(c_archer), *guard = units.GetUnitInfo(c_guard);
    // Level 0 locks the guard's own ability, so that one locked ability of each kind stands side
    // by side.
    Writable(units.GetUnitLevel(c_guard, 4)->abilities()->Get(0)).mutate_level(0);
    // Both pointers were fetched before the loop, so the second round still has the archer's
    // record although the first has overwritten his slot.
    for (const auto& [record, id] : {std::pair(guard, c_archer), {archer, c_guard}})
    {
        // The id and the slot have to change together. Slots count from 0 and ids from 1: the
        // guard's record takes id 2 and slot 1, the archer's id 4 and slot 3.
        Writable(record->type()).mutate_id(uint16_t(id));
        Writable(units.GetAllUnits()).MutateOffset(unsigned(id - 1), reinterpret_cast<const uint8_t*>(record));
    }

    InfoGameObjectDialog::ShowUnitInfo(c_archer, 4, false, true, false);
    // The unit's own ability comes first and the diamond's second, as the two texts below show.
    const auto& abilities = game.See("m_nodeForAbility").children();
    ASSERT_EQ(abilities.size(), 2u);
    game.Wait(0.5s);
    game.stage.tap(*abilities[1]);
    game.See("T_DIAMOND_UNLOCK_ABILITY");
    game.stage.tap(*abilities[0]);
    game.See("T_ABILITY_TITLE_50");
    // The text of the ability tapped before must be gone, not merely joined by the new one.
    EXPECT_FALSE(game.Sees("T_DIAMOND_UNLOCK_ABILITY"));
}

TEST_P(Info, OfAChargeNamesItsTrapAndWarnsOfRareParts)
{
    Driver game({.player = "grown", .screen = GetParam()});
    InfoGameObjectDialog::ShowTrapChargeInfo(203);
    game.See("70%");
    game.See("ChargeInfoNode", "A charge for your Bomb.");
    EXPECT_FALSE(game.Sees("T_TRAPS_CHARGE_CRAFTING_HINT"));
    CloseInfo(game);

    // Resource 61 is a hero's stone, and the castle is at level 3.
    rapidjson::Document design;
    design.Parse(R"({"boostTrapCharge": [{"boostId": 215, "buildingId": 22, "createTime": 90, "attack": 1.5, "range": 2,
        "cost": {"TownHallLevel": {"default": {}, "3": {"resource": [{"id": 1, "amount": 5}, {"id": 61, "amount": 1}]}}}}]})");
    // Emptied before loading, so that charge 215 does not mix with what the library held.
    Lib::TrapLib& traps = *Lib::Loc::Get<Lib::TrapLib>();
    (traps = {}).LoadFromJson(design);
    InfoGameObjectDialog::ShowTrapChargeInfo(215);
    game.See("ChargeInfoNode", "A charge for your Net.");
    game.See("T_TRAPS_CHARGE_CRAFTING_HINT");
    game.Picture("rare");
    CloseInfo(game);
    // Two windows, each opened and closed, with two messages for each.
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("TrapChargeInfoDialog")).Times(4));
}

TEST(InfoOfBoosts, ItemsBoostsAndOrnamentsShowWhatTheyAdd)
{
    Driver game("grown", [](server::Turn& turn) {
        // The item and both boosts share this end, an hour away, which the two hours skipped at
        // the bottom leave behind.
        const int64_t end = turn.now + 3600;
        turn.player.tasks.clear(); // perks add too
        turn.player.artefacts.clear();
        turn.player.effects = {{.typeId = c_minesItem, .endTimestamp = end}};
        turn.player.boosts = {{.id = 1, .typeId = c_quickTraining, .endTimestamp = end},
                              {.id = 2, .typeId = c_strongArmy, .endTimestamp = end, .availableAmount = 1}};
        LayOut(turn);
        Add(turn, c_barracks);
        server::Building& banner = Add(turn, c_banner);
        banner.x = 36, banner.y = 34; // beside the store
    });
    const std::tuple<int, const char*, const char*> cases[] = {{c_mine, "+100%", "Yield of mines and farms: +100%"},
                                                               {c_barracks, "+100%", "Training speed: +100%"},
                                                               {c_store, "+25%", "Room in the stores: +25%"}};
    for (const auto& [type, value, hint] : cases)
    {
        OpenFromMenu(game, type, "T_INFORMATION");
        ExpectHint(game, value, hint);
        CloseInfo(game);
    }

    OpenFromMenu(game, c_banner, "T_INFORMATION");
    game.See("+25% room in stores");
    game.Picture("ornament");
    CloseInfo(game);

    InfoGameObjectDialog::ShowUnitInfo(1, 1, false, true, false);
    // 20% of 8 is 1.6.
    ExpectHint(game, "+1.6", "Damage of soldiers: +20%"); // of 8
    CloseInfo(game);

    game.Skip(2h);
    // The mine had +100% above; with the item run out, its panel must be gone and not show a zero.
    OpenFromMenu(game, c_mine, "T_INFORMATION");
    game.Settle();
    EXPECT_FALSE(game.Sees("InfoBonusPanel"));
}

TEST(InfoOfAHero, HasHisTimeToRecoverAndFiguresForEachSkill)
{
    Driver game("grown");
    const auto* window = InfoGameObjectDialog::ShowUnitInfo(c_knight, 2, false, true, false);
    game.See("InfoGameObjectDialog", "Time to recover: 10 min");
    EXPECT_FALSE(game.Sees("T_ATTACK_PARAM_HIRE_TIME"));
    game.Wait(0.5s);
    game.stage.down(Stage::middleOf(game.See("m_stateNodeFaction")));
    game.See("LabelTooltip", "T_HERO");
    game.Picture("hero");
    game.stage.up();
    game.SeeNo("LabelTooltip");

    // The skill texts are filled in by the script manager. The window's own context gets alvl 2
    // first, and ParseString then replaces the text in place.
    IScriptManager& scripts = *Sl::Get<IScriptManager>();
    scripts.GetContext(window->GetElementId())->SetInt("alvl", 2);
    for (const auto& [skill, figures] :
         {std::pair{"1", "30%|7 s|18 s"}, {"2", "15%|2 s"}, {"3", "170|3|14 s"}, {"4", "20%|+100%"}})
    {
        std::string text = tr(std::string("T_ABILITY_STATS_VALUE_") + skill);
        scripts.ParseString(text);
        EXPECT_EQ(text, figures);
    }
}

TEST(InfoOfABuilding, ThePavilionHasItsLevelAndGoesWithItsEvent)
{
    Driver game("largest", [](server::Turn& turn) {
        Add(turn, c_pavilion).level = 7; // beyond its design data, as the event raises it
        // Comes after the pavilion is added, so that the event's turn already finds it in the
        // village.
        server::TurnTopEvent(turn);
    });
    OpenFromMenu(game, c_pavilion, "T_INFORMATION");
    game.See("InfoGameObjectDialog", "(Level 7)");
    game.See("m_labelExpiration");
    game.Picture("pavilion");
    // Sixty days. The short wait after it gives the window time to notice and close.
    game.Skip(24h * 60);
    game.Wait(1.5s);
    EXPECT_FALSE(game.Sees("InfoGameObjectDialog"));
}

TEST(InfoOfABuilding, TheCartHasABarForAllThatItCouldHold)
{
    // Only food lies in the cart, yet gold must have its bar too, with +0.
    Driver game("grown", [](server::Turn& turn) { turn.player.cart = server::AmountsJson({{2, 250'000}}); });
    game.TapCell({30, -5});
    game.Tap("T_INFORMATION");
    EXPECT_THAT(game.Text("SaleBundleRewardCartDialog", "m_nodeProgressHolder"),
                testing::ContainsRegex("Gold: +0 +Food: +250 000"));
    game.Picture("cart");
}

TEST(InfoOfABuilding, OnAVisitKnowsNothingOfTheOwnVillage)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.diamonds = {{4, 2}};
                     },
                 .java = true});
    // Because the ids are the same, a lookup by id alone would find the player's own building. His
    // diamond for the tower would then show up as a bonus in the host's window.
    const RawPlayer host = game.AddPlayer("grown"); // his buildings have the same ids
    Scenes().VisitVillage(host.id);
    game.See("VisitGuiLayer");
    game.Wait(1.2s);
    game.TapBuilding(c_tower);
    game.Tap("T_INFORMATION");
    game.See("InfoGameObjectDialog", "T_BUILDING_10");
    game.Picture("visit");
    EXPECT_FALSE(game.Sees("InfoBonusPanel"));
    CloseInfo(game);

    game.TapBuilding(c_trap);
    game.Tap("T_INFORMATION");
    game.See("InfoGameObjectDialog", "T_BUILDING_21");
    game.Picture("trap");
    // Whether a stranger's trap is charged is not told, so the window must not claim that it has
    // no charge.
    EXPECT_FALSE(game.Sees("InfoGameObjectDialog", "T_NO_CHARGE"));
    CloseInfo(game);

    game.TapBuilding(c_tower);
    game.Tap("T_INFORMATION");
    game.Tap("T_INFO_WATCH_DEMO");
    game.See("BattleGuiLayer");
    game.Wait(2s);
    game.Back();
    game.Until([&] { return game.IsHome(); });
    // Time for a window to come back wrongly. The demo was begun on a visit and ends at home,
    // where the host's tower is not to be shown, unlike in ComesBackAfterItsDemo.
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("InfoGameObjectDialog"));
}

TEST(InfoOfABuilding, ClosesWhenItsTimeIsUpOrItIsGone)
{
    Driver game("grown",
                [](server::Turn& turn) { Add(turn, c_lantern).completeConstructionTime = turn.now - 600'000; });
    OpenFromMenu(game, c_lantern, "T_INFORMATION");
    const std::string left = game.Text("m_labelExpiration");
    game.Picture("expiring");
    game.Wait(2s);
    // The time left must run on while the window is open, not stay as it was at the opening.
    EXPECT_NE(game.Text("m_labelExpiration"), left);
    game.Skip(25h);
    game.SeeNo("InfoGameObjectDialog");

    OpenFromMenu(game, c_mine, "T_INFORMATION");
    game.See("InfoGameObjectDialog");
    // Demolished under the open window, which must then close by itself.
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
    // No tap opens it this time: the window has to return on its own once the demo is left.
    game.See("InfoGameObjectDialog", "T_BUILDING_10");
}
} // namespace
