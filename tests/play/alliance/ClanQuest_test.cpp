/*
 * Follows the clan's daily quest from the first star to the next day. WinStars() adds stars on the
 * server and lets the news reach the client, and OpenQuest() then walks from the village to the
 * quest's tab. The tests check that progress shows at once, that it stays with the clan when the
 * player moves, and that won chests can be collected from the mail.
 */
#include "dialogs/vorlaith/alliance/DailyMissionsRules.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/alliance/ClanQuestManager.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
void WinStars(Driver& game, int stars)
{
    game.OnServer([=](server::Turn& turn) { server::AddQuestStars(turn, stars); });
    game.Settle();
}

void OpenQuest(Driver& game)
{
    game.Tap("m_buttonClan");
    game.Tap("T_CLAN_QUEST_TAB");
    game.See("T_CLAN_MISSION_TITLE");
}
} // namespace

TEST(ClanQuest, StarsOpenChests)
{
    Driver game("largest");
    OpenQuest(game);
    game.Picture("new");
    game.Back();

    WinStars(game, 14); // the first chest, and 4 of 20 for the next
    OpenQuest(game);
    game.Wait(5s);
    game.See("4/20");
    game.See("T_YOU_REWARD_CHEST");
    game.Picture("won");
    // The finger goes down and stays there, as the tooltip shows only while the chest is held. The
    // stars that arrive next must close it although nobody has let go.
    const engine::Vec2 chest = screen::BoxOf(game.See("45")).center();
    game.stage.down(chest);
    game.Step(3);
    EXPECT_TRUE(game.Sees("DailyMissionRewardTooltip"));
    game.stage.shot("holds");
    WinStars(game, 3); // somebody else's, while the player looks on
    // The 4 stars left over from the first chest and these 3 make 7.
    game.See("7/20");
    game.SeeNo("DailyMissionRewardTooltip");
    game.stage.up();
    game.Back();
    WinStars(game, 200);
    OpenQuest(game);
    game.Wait(5s);
    game.Picture("full");

    game.Tap("T_BUTTON_RATING_QUEST");
    // The rating counts all stars of the day, including those already spent on chests: 14 + 3 +
    // 200 = 217.
    game.See("DailyMissionsRating", "217");
    game.Picture("rating");
    game.Back();
    game.Tap("T_BUTTON_RULES_QUEST");
    game.Tap("m_button2");
    game.See("T_RULE2_TEXT");
    game.Picture("rules");
    game.Back();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanQuest, BelongsToTheClan)
{
    Driver game("largest");
    WinStars(game, 14);
    OpenQuest(game);
    game.See("T_YOU_REWARD_CHEST");
    game.Back();
    game.OnServer([](server::Turn& turn) {
        const std::string old = turn.player.allianceId;
        server::Leave(turn, turn.player);
        // After the first Join() the player's clan id is no longer empty, so the later rounds pass
        // by and he ends up in just one clan, which is not the old one.
        for (auto& [id, clan] : turn.game.world.alliances)
            if (id != old && turn.player.allianceId.empty())
                server::Join(turn, turn.player, clan, 1);
    });
    game.Settle();
    EXPECT_EQ(ClanQuest().GetClanStars(), 0);
    game.See("ClanSplash");
    game.Back();
    game.SeeNo("ClanSplash");
    OpenQuest(game);
    game.Wait(5s);
    // Sees() looks at this moment only, so the wait before it gives a wrongly kept reward time to
    // appear.
    EXPECT_FALSE(game.Sees("T_YOU_REWARD_CHEST"));
    game.Picture("another clan's");
}

TEST(ClanQuest, AChestIsCollectedFromTheMail)
{
    Driver game("largest");
    // Ten stars are just enough for the first chest, so one letter is waiting.
    WinStars(game, 10);
    game.Tap("m_menuMessageControl");
    game.ScrollTo("MessageDialog", "RewardMessageItem");
    game.Picture("letter");
    game.Tap("RewardMessageItem", "T_OPEN_UP");
    game.See("DailyChestPopup");
    game.Wait(3s);
    game.Picture("chest");
    EXPECT_EQ(game.Sent("alliance_dailyQuest_farmWonChest").size(), 1u);
    game.Back();
    game.SeeNo("DailyChestPopup");
    game.SeeNo("RewardMessageItem");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanQuest, BeginsAnewEachDay)
{
    Driver game({.player = "largest", .screen = Driver::c_narrow});
    WinStars(game, 25);
    OpenQuest(game);
    game.Wait(5s);
    game.Picture("today");
    const auto left = std::chrono::seconds(ClanQuest().GetTimeLeft());
    // One second beyond the client's own countdown, so the day ends while the window is open.
    game.Skip(left + 1s);
    game.See("T_POPUP_DAILYQUEST_FORCE_END");
    game.Tap("T_OK_GOOD");
    game.Skip(12s);
    game.See("T_CLAN_MISSION_TITLE");
    EXPECT_EQ(ClanQuest().GetClanStars(), 0);
    // A day has 86,400 seconds. More than 80,000 left means that the countdown has started afresh
    // and is not a remainder of the old day.
    EXPECT_GT(ClanQuest().GetTimeLeft(), 80'000);
    game.Picture("tomorrow");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanQuest, IsAskedForUntilItIsThere)
{
    Driver game("largest");
    game.server.SetAnswer("alliance_dailyQuest_getStatus", "{}"); // which says nothing
    ClanQuest().Reset();
    game.Tap("m_buttonClan");
    game.Tap("T_CLAN_QUEST_TAB");
    game.Wait(15s);
    EXPECT_TRUE(game.Sees("DailyMissionsDialog", "T_LOADING"));
    game.Picture("waits");
    game.server.SetAnswer("alliance_dailyQuest_getStatus", "");
    // The window was left open and nothing was tapped, so the title can come only if the client
    // goes on asking by itself.
    game.See("T_CLAN_MISSION_TITLE");
}

TEST(ClanQuest, IsAnnounced)
{
    Driver game({.player = "largest", .screen = Driver::c_narrow});
    ASSERT_TRUE(Dialogs().PushDialog(Dialogs().Create<DailyMissionsPromo>("DailyMissionsPromo.ccbi")));
    game.See("T_NEWS_DAILY_QUEST_BTN");
    game.Picture("news");
    game.Tap("T_NEWS_DAILY_QUEST_BTN");
    game.See("T_CLAN_MISSION_TITLE");
}
