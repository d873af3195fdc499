#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "dialogs/vorlaith/alliance/DailyMissionsRating.h"
#include "game_logic/alliance/AllianceManager.h"
#include "server/rules/Alliances.h"
#include "tests/support/FaultyClass.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
void Alone(server::Turn& turn)
{
    server::Leave(turn, turn.player);
    turn.player.allianceAvailable = 0;
    turn.player.resources[1] = 5000;
}

void TypeInto(Driver& game, const char* field, const std::string& text)
{
    game.Tap(field);
    game.Type(text);
}
} // namespace

TEST(ClanWindow, FoundsAClan)
{
    Driver game({.player = "grown", .prepare = Alone});
    game.Tap("m_buttonClan");
    game.See("T_ALLIANCE_RECOMMENDED");
    game.Picture("search");
    game.Tap("T_MAKE_ALLIANCE");

    TypeInto(game, "m_inputName", "Owls");
    game.See("T_ALLIANCE_NAME_NOT_ALLOWED");
    game.Picture("taken");
    TypeInto(game, "m_inputName", "The Night Watch");
    game.SeeNo("T_ALLIANCE_NAME_NOT_ALLOWED");
    TypeInto(game, "m_inputDescription", "We <b>never</b> sleep & always share");
    TypeInto(game, "m_inputBD", "300");
    game.Tap("m_nodeCloseBg");
    game.Picture("form");
    game.DoubleTap("ClanSettingsDialog", "T_CREATE_ALLIANCE");

    game.See("T_YOU_CREATED_ALLIANCE");
    game.Wait(2s);
    game.Picture("greeting");
    game.Back();
    game.SeeNo("ClanSplash");
    EXPECT_FALSE(Sl::Get<AllianceManager>()->IsClanLocked());
    game.OnServer([](server::Turn& turn) {
        const server::Alliance* clan = turn.game.world.AllianceOf(turn.player);
        ASSERT_TRUE(clan);
        EXPECT_EQ(clan->title, "The Night Watch");
        EXPECT_EQ(clan->minPvpScore, 300);
        EXPECT_FALSE(clan->isOpen);
    });
    EXPECT_EQ(game.Sent("allianceCreate").size(), 1u);

    game.Tap("m_buttonClan");
    game.See("ClanInfoDialog", "The Night Watch");
    game.Picture("own");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanWindow, ShowsTheOwnClan)
{
    Driver game("largest");
    game.Tap("m_buttonClan");
    game.See("ClanMemberItem", "1.");
    game.Picture("own");
    game.Tap("Rookery");
    game.Picture("member");
    game.Tap("T_PERK_BONUS");
    game.Wait(2s);
    game.Picture("perks");
    game.Back();
    game.Wait(1s);
    game.Picture("back");
    game.See("ClanDialog");
}

TEST(ClanWindow, BearsPartsThatCannotBeMade)
{
    Driver game("largest");
    AllowComplaints();
    const std::pair<const char*, ClanDialog::Tabs> parts[] = {{"ClanItem", ClanDialog::Search},
                                                              {"ClanMemberItem", ClanDialog::Own},
                                                              {"ClanIcon", ClanDialog::Own},
                                                              {"DailyProgress", ClanDialog::Quests},
                                                              {"RelicsInfoPuzzle", ClanDialog::Quests},
                                                              {"DailyMissionRewardTooltip", ClanDialog::Quests},
                                                              {"NewItemsPopup", ClanDialog::Requests},
                                                              {"ClanRequestItem", ClanDialog::Requests}};
    for (const auto& [part, tab] : parts)
    {
        const FaultyClass missing(part);
        ASSERT_TRUE(ClanDialog::ShowDialog(tab)) << part;
        game.See("ClanDialog");
        game.Wait(1s);
        EXPECT_FALSE(game.Sees("ClanDialog", part)) << part;
        game.Back();
        game.SeeNo("ClanDialog");
    }
    const FaultyClass missing("DailyMissionsRatingItem");
    ASSERT_TRUE(DailyMissionsRating::ShowDialog());
    game.See("DailyMissionsRating", "Badgers");
}
