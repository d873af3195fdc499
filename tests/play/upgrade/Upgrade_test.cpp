/*
 * Plays through UpgradeDialog, opened from a building's menu or straight by ShowUpgradeDialog, on
 * a record arranged before the game starts. The tests follow an upgrade from the offer through
 * payment to the finished level, and then its troubles: missing resources, a busy builder, a
 * refusal, a locked level, a discount or an item that runs out. The building on the map and the
 * server's record are checked separately, because the game may run ahead of the server and has to
 * return to its state after a refusal.
 */
#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/FaultyClass.h"

using namespace home_screen;
using testing::IsEmpty;

namespace
{
ON_BOTH_SCREENS(Upgrade);

// Counts the buildings on the server whose work isn't finished, by comparing the completed member
// of each with false. It tells whether a tap really began an upgrade, whatever the windows show.
int Started(Driver& game)
{
    const server::Player record = game.Record();
    return int(std::ranges::count(record.buildings, false, &server::Building::completed));
}

TEST_P(Upgrade, TheCastleShowsWhatItUnlocks)
{
    // LayOut runs first so that it can't undo the level. The castle is buildings[0], which the end
    // of the test expects at level 2.
    const auto prepare = [](server::Turn& turn) {
        LayOut(turn);
        turn.player.buildings[0].level = 1;
    };
    Driver game({.prepare = prepare, .screen = GetParam()});
    OpenFromMenu(game, c_castle, "T_UPGRADE");
    game.See("UpgradeDialog", "Upgrade to level 2");
    game.Picture("castle");

    // The finger goes down and stays, since the hint lasts only as long as the press. It has to
    // vanish both when the finger is lifted and when the touch is cancelled.
    game.stage.down(Stage::middleOf(game.See("UpgradeUnlockBlock", "x25")));
    game.Wait(0.3s);
    EXPECT_TRUE(game.Sees("UpgradeUnlockTooltip"));
    game.Picture("hint");
    game.stage.up();
    game.SeeNo("UpgradeUnlockTooltip");
    game.stage.down(Stage::middleOf(game.See("UpgradeUnlockBlock", "x25")));
    game.See("UpgradeUnlockTooltip");
    game.stage.cancel();
    game.SeeNo("UpgradeUnlockTooltip");

    EXPECT_FALSE(game.Sees("m_spriteScrollLeft"));
    // This drag begins with a press on the block, too, yet it must scroll and leave no hint
    // behind.
    game.Drag("UpgradeUnlockBlock", {-300, 0});
    game.See("m_spriteScrollLeft");
    EXPECT_FALSE(game.Sees("UpgradeUnlockTooltip"));

    const int64_t gold = Held(1);
    // Read before the upgrade, for level 1, so that the double tap can be shown to have cost
    // exactly one price.
    const int64_t price = Shop().GetUpgradeBuildingCost(c_castle, 1, -1).at(1);
    game.DoubleTap("UpgradeDialog", "m_buttonUpgrade", 0);
    game.SeeNo("UpgradeDialog");
    EXPECT_EQ(Held(1), gold - price);
    game.Skip(24h);
    EXPECT_EQ(game.Record().buildings[0].level, 2);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Upgrade, EveryKindOfBuildingTellsItsGains)
{
    Driver game({.player = "grown", .screen = GetParam()});
    const std::pair<int, const char*> kinds[] = {
        {c_castle, "T_CAPACITY_PROGRESS_2"},       {c_mine, "T_INCOME_PROGRESS_1"},
        {c_store, "T_CAPACITY_PROGRESS_1"},        {c_barracks, "T_HEALTH_PROGRESS"},
        {c_camp, "T_ARMY_SIZE_PROGRESS"},          {c_clanHall, "T_ARMY_SIZE_PROGRESS"},
        {c_spellTower, "T_SPELLS_SIZE_PROGRESS"},  {c_laboratory, "T_UPGRADE_UNLOCKS"},
        {c_tower, "T_ATTACK_POWER_PROGRESS"},      {c_trap, "T_RANGE_PROGRESS"},
        {c_arsenal, "T_ARSENAL_CAPACITY_PROGRESS"}};
    for (const auto& [type, figure] : kinds)
    {
        OpenFromMenu(game, type, "T_UPGRADE");
        game.See("UpgradeDialog", figure);
        game.Picture(std::to_string(type));
        game.Tap("UpgradeDialog", "m_closeButton");
    }
    // Eleven windows were opened, but the statistic may be sent just once.
    EXPECT_THAT(game.Sent("clientStat"), testing::Contains(testing::HasSubstr("can_upgrade")).Times(1));
}

TEST(UpgradeOfBarracks, TellsHowFastTwoOfThemTrain)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        Add(turn, c_barracks);
        Add(turn, c_barracks).level = 2;
    });
    OpenFromMenu(game, c_barracks, "T_UPGRADE");
    game.See("UpgradeUnlockBlock", "T_BARRACKS_UPGRADE_TIME");
    game.See("UpgradeUnlockBlock", "13 s");
    game.Picture("faster");
}

TEST_P(Upgrade, ManyWallsAtOnce)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    game.Give({{1, -1700}}); // one wall's worth of gold, five of food
    OpenFromMenu(game, c_wall, "T_UPGRADE");
    game.See("UpgradeSelectableBlock");
    // Gold pays for a single wall, so there is nothing to raise in bulk until the choice falls on
    // food.
    EXPECT_FALSE(game.Sees("m_buttonMassUpgrade"));
    game.Picture("gold");
    game.Tap("Choice1");
    game.See("5 pieces at once");
    game.Picture("food");
    game.DoubleTap("UpgradeSelectableBlock", "m_buttonMassUpgrade", 0);

    game.SeeNo("UpgradeDialog");
    // These 300 are what the 1'700 taken above left of 2'000. They are untouched, for food has
    // paid for the five walls.
    EXPECT_EQ(Held(1), 300);
    EXPECT_EQ(Held(2), 0);
    for (const server::Building& building : game.Record().buildings)
        EXPECT_TRUE(building.typeId != c_wall || building.level == 2) << building.id;
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(UpgradeTroubles, MissingGoldIsBoughtAndTheNextUpgradeFindsNoBuilder)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.resources[0] = 1000;
        turn.player.resources[1] = 10;
    });
    OpenFromMenu(game, c_tower, "T_UPGRADE");
    game.Picture("too-dear");
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    // The purchase carries the upgrade on by itself, without another tap on the button.
    game.Until([] { return OnMap(c_tower).IsInConstruction(); });
    EXPECT_LT(Held(0), 1000);

    // The tower now occupies the builder, so this tap must leave the count of started upgrades at
    // one.
    OpenFromMenu(game, c_mine, "T_UPGRADE");
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.See("T_ALL_BUILDERS_BUSY");
    game.Picture("builders-busy");
    EXPECT_EQ(Started(game), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Upgrade, APriceOfTwoResourcesIsPaidWhole)
{
    const auto prepare = [](server::Turn& turn) {
        FirstOf(turn.player, c_castle).level = 4;
        FirstOf(turn.player, c_arsenal).level = 1;
        turn.player.resources[0] = 5000;
        // The arsenal's next level costs 25'000 of resource 1 and 15'000 of resource 2. The first
        // is covered with 1'000 to spare and the second is 1'000 short, so exactly one of the two
        // amounts is red.
        turn.player.resources[1] = 26'000;
        turn.player.resources[2] = 14'000;
    };
    Driver game({.player = "grown", .prepare = prepare, .screen = GetParam()});
    game.Tap("m_buttonHammer");
    game.ScrollTo("BuildingUpgradeSelector", "T_BUILDING_140");
    game.Picture("list");
    game.stage.tap(game.See("m_buttonHammer"));

    OpenFromMenu(game, c_arsenal, "T_UPGRADE");
    // A label counts as red when its green part is low; in white it would be 255.
    const auto isRed = [&](int amount) { return game.See("m_buttonUpgrade", FormatGrouped(amount)).color().g < 150; };
    EXPECT_FALSE(isRed(25'000));
    EXPECT_TRUE(isRed(15'000));
    game.Picture("food-is-short");
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.Until([] { return OnMap(c_arsenal).IsInConstruction(); });
    EXPECT_EQ(Held(1), 1000);
    EXPECT_EQ(Held(2), 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(UpgradeTroubles, WhatTheServerRefusesIsTakenBackAndCanBeTriedAgain)
{
    // Each road names a kind, a button and how many buildings of that kind stand at level 2 in the
    // end. The last one raises five walls together.
    const std::tuple<int, const char*, int> roads[] = {
        {c_tower, "m_buttonUpgrade", 1}, {c_wall, "m_buttonUpgrade", 1}, {c_wall, "m_buttonMassUpgrade", 5}};
    for (const auto& [type, button, count] : roads)
    {
        SCOPED_TRACE(std::to_string(type) + " " + button);
        Driver game("beginner", LayOut);
        OpenFromMenu(game, type, "T_UPGRADE");
        // Only the server loses the gold. The game still thinks it can pay, so the refusal comes
        // after the tap and whatever was begun has to be taken back.
        game.OnServer([](server::Turn& turn) { turn.player.resources[1] = 0; });
        game.Tap("UpgradeDialog", button);
        // Exactly one entry is expected here, and none after the second try.
        EXPECT_THAT(Imbalances(game), testing::ElementsAre(testing::HasSubstr("refused")));
        EXPECT_FALSE(OnMap(type).IsInConstruction());
        EXPECT_EQ(OnMap(type).GetLevel(), 1);

        game.Give({{1, 2000}});
        OpenFromMenu(game, type, "T_UPGRADE");
        game.DoubleTap("UpgradeDialog", button, 0);
        game.Skip(24h);
        const auto isRaised = [id = type](const server::Building& each) {
            return each.typeId == id && each.level == 2;
        };
        EXPECT_EQ(std::ranges::count_if(game.Record().buildings, isRaised), count);
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(UpgradeTroubles, ALockedLevelNamesWhatComesFirst)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.buildings[0].level = 1;
    });
    OpenFromMenu(game, c_store, "T_UPGRADE");
    game.See("UpgradeDialog", "Upgrade your Castle to level");
    game.Picture("locked");
    game.DoubleTap("UpgradeDialog", "m_buttonUpgrade", 0);
    EXPECT_EQ(Started(game), 0);
    EXPECT_FALSE(UpgradeDialog::ShowUpgradeDialog(&OnMap(c_mine), DialogAction::None)) << "one is open";

    // The window belongs to the store: the loss of another building leaves it open, and the loss
    // of its own closes it.
    Demolish(game, c_mine);
    EXPECT_TRUE(game.Sees("UpgradeDialog"));
    Demolish(game, c_store);
    game.SeeNo("UpgradeDialog");
}

TEST(UpgradeTroubles, ADiscountThatEndsBringsTheNewPrice)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.boosts.push_back({.id = 1, .typeId = c_cheapBuilding, .endTimestamp = turn.now + 600});
    });
    OpenFromMenu(game, c_mine, "T_UPGRADE");
    const std::string cheap = game.Text("UpgradeDialog", "m_buttonUpgrade");
    // 660 seconds pass against the 600 of the boost. The first tap then only replaces the price,
    // and the second one starts the upgrade.
    game.Skip(11min);
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.Step(2);
    EXPECT_NE(game.Text("UpgradeDialog", "m_buttonUpgrade"), cheap);
    EXPECT_EQ(Started(game), 0);
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    EXPECT_EQ(Started(game), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(UpgradeTroubles, TheBackKeyObeysTheTutorialsLock)
{
    Driver game("new");
    UpgradeDialog* dialog = UpgradeDialog::ShowUpgradeDialog(&OnMap(c_castle), DialogAction::None);
    game.See("UpgradeDialog");
    // The order matters: with the close button disabled the key does nothing, so the same window
    // is still there for the second round, which closes it. ASSERT ends the test if it has closed
    // too early, before the pointer is used again.
    for (const auto state : {GuiElementState::Disabled, GuiElementState::Enabled})
    {
        Sl::Get<GuiAccessibilityManager>()->SetElementState("UpgradeDialog", "m_closeButton", state);
        dialog->onKeyBackPressed();
        game.Step(2);
        ASSERT_EQ(game.Sees("UpgradeDialog"), state == GuiElementState::Disabled);
    }
}

TEST(UpgradeByItem, TakesTheNextOneWhenOneSpoilsAndClosesWithoutAny)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        // They spoil after 600, 9000 and 9900 seconds. The first is lost by the skip of 11
        // minutes, the second pays for the mine, and the third is left for the tower.
        turn.player.consumables = {{1, c_buildersScroll, turn.now + 600},
                                   {2, c_buildersScroll, turn.now + 9000},
                                   {3, c_buildersScroll, turn.now + 9900}};
    });
    ASSERT_TRUE(UpgradeDialog::ShowUpgradeDialog(&OnMap(c_mine), DialogAction::CloseAll, 1));
    game.Picture("item");
    {
        // The complaint is announced before the tap that causes it. While noQuestion lives
        // SpendDialog can't be loaded; the braces end that, and the next taps must find the button
        // working and the question in place.
        ExpectComplaint("Can't load dialog spend_dialog");
        const FaultyClass noQuestion("SpendDialog");
        game.Tap("UpgradeDialog", "m_buttonUpgrade"); // it must not stay dead
    }
    game.DoubleTap("UpgradeDialog", "m_buttonUpgrade", 0);
    game.See("SpendDialog", "T_CONSUMABLE_10");
    game.Picture("question");
    game.Back();
    game.SeeNo("SpendDialog");
    game.Skip(11min);
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.Tap("SpendDialog", "m_button");
    game.SeeNo("UpgradeDialog");
    EXPECT_EQ(game.Record().buildings[1].level, 2);
    EXPECT_EQ(Held(2), 2000);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    ASSERT_TRUE(UpgradeDialog::ShowUpgradeDialog(&OnMap(c_tower), DialogAction::CloseAll, 3));
    game.Tap("UpgradeDialog", "m_buttonUpgrade");
    game.See("SpendDialog");
    // Three hours are 10'800 seconds, more than the 9900 of the last scroll. With no other to take
    // its place both windows close, and a new one for item 3 is refused.
    game.Skip(3h);
    game.SeeNo("SpendDialog");
    game.SeeNo("UpgradeDialog");

    ExpectComplaint("should be > 0");
    ExpectComplaint("broken consumable");
    EXPECT_FALSE(UpgradeDialog::ShowUpgradeDialog(&OnMap(c_tower), DialogAction::CloseAll, 3));
    game.Step(2);
    EXPECT_FALSE(game.Sees("UpgradeDialog"));
}
} // namespace
