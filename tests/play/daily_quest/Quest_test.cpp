// The quest of the day, and its button at home.

#include "game_logic/daily_quest/DailyQuestManager.h"
#include "haxe/BattleData.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
constexpr const char* c_button = "DailyQuestGUI";
constexpr const char* c_window = "DailyQuestDialog";

Driver::Change Quest(int streak, int progress)
{
    // Captures by copy, because the change runs after this function has returned.
    return [=](server::Turn& turn) { turn.player.dailyPvp = {.winStreak = streak, .progress = progress}; };
}

void Win(int stars)
{
    // Tells the client's manager of a won battle without fighting it; the server's record has to
    // be changed apart.
    DailyQuest().OnBattleEnded(Battle::BattleType::Pvp, stars);
}

bool CanCollect(Driver& game)
{
    // The reference cast throws if the node is not a ControlButton, so a changed layout fails the
    // test instead of reading as disabled.
    return dynamic_cast<engine::ControlButton&>(game.See(c_window, "m_button_OnCollect")).isEnabled();
}

ON_BOTH_SCREENS(DailyQuestRoad);

TEST_P(DailyQuestRoad, VictoriesEarnTheRewardOfTheDay)
{
    Driver game({.player = "grown", .prepare = Quest(0, 2), .screen = GetParam()});
    game.Picture("no victory");
    game.Tap(c_button);
    game.See(c_window, "T_TOP_EVENT_DAILY_TEXT");
    game.Picture("window");
    EXPECT_FALSE(CanCollect(game));
    game.stage.down(screen::BoxOf(game.See("DailyQuestMilestone", "m_nodeForIcon")).center());
    game.See("T_RESOURCE_404");
    game.Picture("what it is");
    game.stage.up();
    game.SeeNo("T_RESOURCE_404");
    game.Back();

    Win(3);
    Win(3);
    game.Picture("two victories");
    Win(3);
    // Brings the server level with the three reported victories, so that it knows of the streak
    // when the reward is collected.
    game.OnServer(Quest(3, 2));
    game.Picture("three victories");
    game.Tap(c_button);
    game.Picture("reward");
    ASSERT_TRUE(CanCollect(game));
    game.Tap("m_button_OnCollect");
    // The two shots, 0.8 and 2.2 seconds after the tap, catch moments of the collecting before the
    // window has gone.
    game.Wait(0.8s);
    game.stage.shot("progress");
    game.Wait(1.4s);
    game.stage.shot("random item");
    game.SeeNo(c_window);
    game.SeeNo("T_DAILY_QUEST_HOME");
    game.Picture("collected");
    // One collected reward moves progress from 2 to 3.
    EXPECT_EQ(game.Record().dailyPvp.progress, 3);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Skip(15h);
    game.See("T_DAILY_QUEST_HOME");
}

TEST(DailyQuestTroubles, TheDayChangesWhileTheWindowIsOpen)
{
    Driver game("grown", Quest(3, 6));
    game.Tap(c_button);
    ASSERT_TRUE(CanCollect(game));
    // The new day must withdraw the reward from the open window, though it could be collected a
    // moment ago.
    game.Skip(15h);
    game.Wait(1s);
    game.Picture("next day");
    EXPECT_FALSE(CanCollect(game));
    game.Back();
    game.SeeNo(c_window);
}
} // namespace
