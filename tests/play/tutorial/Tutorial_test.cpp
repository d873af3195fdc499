#include "game_logic/Tutor/TutorialProgress.h"
#include "tests/play/tutorial/Pupil.h"
#include "tests/support/driver/Books.h"

#include <gmock/gmock.h>

namespace
{
void ExpectGraduate(Driver& game)
{
    constexpr int c_tower = 10;
    game.Skip(5s);
    const server::Player player = game.Record();
    EXPECT_EQ(player.tutorProgress, tutor::c_lastStep);
    EXPECT_EQ(std::ranges::count(player.buildings, c_tower, &server::Building::typeId), 1);
    EXPECT_TRUE(player.missions.contains("1"));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());

    // Nothing stays locked.
    game.TapBuilding(c_tower);
    game.See("T_UPGRADE");
    game.Tap("m_button_OnArmy");
    game.Tap("ArmyControlDialog", "m_button_OnClose");
    game.Tap("m_buttonSettings");
    game.See("Settings2Dialog");
}
} // namespace

TEST(MainRoad, FromTheConsentToTheEndOfTheTutorial)
{
    Driver game({.player = "", .java = true});
    Pupil(game).Follow([&] { return game.Picture("lesson"), false; });
    ExpectGraduate(game);
}
