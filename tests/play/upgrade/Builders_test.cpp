/*
 * Checks the list behind the hammer button, both as the rows that ListBuildingUpgrades yields and
 * as the window that shows them. The villages are prepared on the server before the game starts.
 * Rows group like buildings, lead to them on the map or to the shop, and put work in progress
 * apart.
 */
#include "dialogs/vorlaith/upgrade/BuildingUpgradeData.h"
#include "tests/play/upgrade/ObjectWindows.h"

using namespace home_screen;
using State = BuildingUpgradeData::State;

namespace
{
ON_BOTH_SCREENS(BuildersList);

TEST_P(BuildersList, LeadsToWhatCanBeDone)
{
    Driver game({.prepare = LayOut, .screen = GetParam()});
    Shop().UpgradeItem(c_theMine);
    game.Settle();
    const std::vector<BuildingUpgradeData> rows = ListBuildingUpgrades();
    EXPECT_EQ(rows.front().buildings, (std::vector{9, 8, 7, 6, 5})) << "the walls, from the front";
    EXPECT_EQ(rows.back().state, State::InConstruction);
    EXPECT_TRUE(rows.back().showDivider);
    // Together with the check above, this puts the single divider on the row under construction.
    EXPECT_EQ(std::ranges::count(rows, true, &BuildingUpgradeData::showDivider), 1);

    game.Tap("m_buttonHammer");
    game.Picture("top");
    EXPECT_FALSE(game.Sees("m_spriteArrowUp"));
    game.ScrollTo("BuildingUpgradeSelector", "Wall x5");
    game.Picture("bottom");
    // Five taps go through the walls in the row's order, and the sixth begins again at 9.
    for (const int wall : {9, 8, 7, 6, 5, 9})
    {
        game.Tap("Wall x5");
        EXPECT_EQ(SelectedId(), wall);
    }
    game.stage.tap(game.See("m_buttonHammer"));
    game.SeeNo("BuildingUpgradeSelector");

    game.Tap("m_buttonHammer");
    game.Tap("NEW");
    game.See("Shop2Dialog");
    game.Picture("shop");
    game.Back();
    game.Back();
    game.SeeNo("Shop2Dialog");
}

TEST(BuildersListThatHasGrown, ShowsTheNewWorkAtItsTop)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        // A copy, since the first mine must keep its id and place. The index is the id less one.
        server::Building mine = turn.player.buildings[c_theMine - 1];
        mine.id = 99;
        mine.y += 10;
        turn.player.buildings.push_back(mine); // so that they share a row
    });
    // Opened and closed once beforehand, so that the second opening meets more rows than the first
    // one had.
    game.Tap("m_buttonHammer");
    game.See("BuildingUpgradeSelector");
    game.stage.tap(game.See("m_buttonHammer"));
    game.SeeNo("BuildingUpgradeSelector");
    const size_t rows = ListBuildingUpgrades().size();
    Shop().UpgradeItem(c_theMine);
    game.Settle();
    // The upgraded mine leaves the shared row for one of its own. Without that extra row the check
    // of the top would prove nothing.
    ASSERT_GT(ListBuildingUpgrades().size(), rows);
    game.Tap("m_buttonHammer");
    game.Picture("top");
    EXPECT_FALSE(game.Sees("m_spriteArrowUp"));
}

TEST(BuildersListOfAFinishedVillage, SaysThatNothingIsLeft)
{
    Driver game("largest");
    game.Tap("m_buttonHammer");
    game.See("T_NO_BUILDINGS_TO_SHOW");
    game.Picture("empty");
    game.stage.tap(engine::Vec2(300, 300));
    game.SeeNo("BuildingUpgradeSelector");
}

TEST(BuildersListOfAFinishedVillage, ShowsTheLastWorkWhateverItIsOn)
{
    const std::vector<int> lastOnes{c_castle, c_clanHall, c_spellTower, c_jeweler, c_arsenal};
    Driver game("largest", [&](server::Turn& turn) {
        for (const int typeId : lastOnes)
        {
            server::Building& building = FirstOf(turn.player, typeId);
            // One level is taken off first, so that the work has a level to lead to in a finished
            // village.
            --building.level;
            server::StartJob(turn.game.data, turn.player, building, 600, turn.now);
        }
    });
    game.Tap("m_buttonHammer");
    game.Picture("work");
    std::vector<int> listed;
    for (const BuildingUpgradeData& row : ListBuildingUpgrades())
        listed.push_back(row.typeId);
    // The order is free, but a missing, doubled or additional row fails.
    EXPECT_THAT(listed, testing::UnorderedElementsAreArray(lastOnes));
}
} // namespace
