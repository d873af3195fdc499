/*
 * Opens the clan window in its several states: without a clan, with the own one, with one that was
 * dissolved, with parts missing and with very long lists. Alone() and Crowded() prepare the world
 * before the game loads it. Most steps go from tab to tab as a player would, and pictures are
 * taken where the layout matters. The founding test also looks into the server's world, to see
 * that what was typed has arrived there and that the clan disappears with its last member.
 */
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
// The resources are set so that the founding does not depend on what the saved player happens to
// own.
void Alone(server::Turn& turn)
{
    server::Leave(turn, turn.player);
    turn.player.allianceAvailable = 0;
    turn.player.resources[1] = 5000;
}

// Makes the player if the world has none of this id: number 7 becomes 90007. Numbers divisible by
// three are called Stonebridge and the others get sixteen wide letters, so both kinds of name
// stand in one list. The number is added to the score, so no two scores are equal.
server::Player& Somebody(server::World& world, int number)
{
    const std::string id = "9000" + std::to_string(number);
    server::Player& player = world.players[id];
    player.id = id;
    player.caption = number % 3 ? std::string(16, 'W') : "Stonebridge";
    player.pvpScore = 100'000 + number;
    return player;
}

/// Many clans of one member, and the player's own is full. All names and numbers are long.
void Crowded(server::Turn& turn)
{
    server::World& world = turn.game.world;
    const server::AllianceMember busy{
        .role = 1, .helpWeekly = 99'999, .receivedWeekly = 99'999, .starsWeekly = 9999, .citadelStars = 0};
    server::Alliance& own = *world.AllianceOf(turn.player);
    own.description = std::string(300, 'w');
    for (int i = 0; i < 40; ++i)
    {
        server::Player& player = Somebody(world, i);
        // Numbers 0 to 14 fill up the own clan, 15 to 29 get a clan each, with the ids 70015 to
        // 70029, and 30 to 39 only ask to be let into the own one.
        server::Alliance& clan = i < 15 ? own : world.alliances[std::to_string(70'000 + i)];
        if (i >= 30)
        {
            own.requests.push_back(player.id);
            continue;
        }
        // This replaces the whole clan, so it has to come before its id is read and its member is
        // put in.
        if (i >= 15)
            clan = {.id = std::to_string(70'000 + i), .title = std::string(14, 'W') + std::to_string(i)};
        player.allianceId = clan.id;
        clan.members[player.id] = busy;
    }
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
    game.Give({}); // a new state of the player is no reason to close
    game.Tap("T_MAKE_ALLIANCE");
    game.Tap("T_SEARCH_ALLIANCE");
    game.See("T_ALLIANCE_RECOMMENDED");
    game.Tap("T_MAKE_ALLIANCE");

    TypeInto(game, "m_inputName", "Owls");
    // Owls exists already. The form says so while the name is being typed, before anything is
    // sent.
    game.See("T_ALLIANCE_NAME_NOT_ALLOWED");
    game.Picture("taken");
    TypeInto(game, "m_inputName", "The Night Watch");
    game.SeeNo("T_ALLIANCE_NAME_NOT_ALLOWED");
    // Tags and an ampersand are ordinary text here and have to survive the way through the form,
    // the server and the clan's card.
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
    EXPECT_FALSE(Alliance().IsClanLocked());
    game.OnServer([](server::Turn& turn) {
        const server::Alliance* clan = turn.game.world.AllianceOf(turn.player);
        // A failed assertion leaves only this lambda, which is enough to keep the lines below from
        // using a null pointer.
        ASSERT_TRUE(clan);
        EXPECT_EQ(clan->title, "The Night Watch");
        EXPECT_EQ(clan->minPvpScore, 300);
        // The test did not touch this setting, so a new clan is closed unless the founder decides
        // otherwise.
        EXPECT_FALSE(clan->isOpen);
    });
    // The double tap on the button must found one clan, not send the request twice.
    EXPECT_EQ(game.Sent("allianceCreate").size(), 1u);

    game.Tap("m_buttonClan");
    game.See("ClanInfoDialog", "The Night Watch");
    game.Picture("own");
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("T_ALLIANCE_LEAVE");
    // The only member is warned, because the clan goes with him; the last check finds its title
    // nowhere in the world.
    game.See("T_LEAVE_LAST_MEMBER");
    game.Picture("leaving");
    game.Tap("ConfirmDialog", "m_okButton");
    game.SeeNo("ConfirmDialog");
    game.Settle();
    game.OnServer([](server::Turn& turn) {
        for (const auto& [id, clan] : turn.game.world.alliances)
            EXPECT_NE(clan.title, "The Night Watch");
    });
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

TEST(ClanWindow, TellsADissolvedClanFromTheOwnOne)
{
    Driver game("largest");
    game.Tap("m_buttonClan");
    game.See("ClanMemberItem", "1.");
    game.Tap("T_SEARCH_ALLIANCE");
    game.See("ClanItem", "Owls");
    game.OnServer([](server::Turn& turn) {
        std::erase_if(turn.game.world.alliances, [](const auto& clan) { return clan.second.title == "Owls"; });
    });
    // The list was fetched while the clan still existed, so its row can be tapped. The card then
    // has to say what became of it.
    game.Tap("ClanItem", "Owls");
    game.See("ClanInfoDialog", "T_ALLIANCE_WAS_DESTROYED");
    game.Picture("dissolved");
    game.Back();
    game.Tap("T_SELF_ALLIANCE");
    game.See("ClanMemberItem", "1.");
    // The message belongs to the other clan's card and must not linger on the own one.
    EXPECT_FALSE(game.Sees("T_ALLIANCE_WAS_DESTROYED"));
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
        // Keeps this one class from being made until the round ends, when the object goes and the
        // next part takes its turn. The window must open and close as usual, only without the
        // part.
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
    // No row can be made, yet the window with the clan's name still has to appear.
    game.See("DailyMissionsRating", "Badgers");
}

TEST(ClanWindow, ListsManyFromTheFirstOn)
{
    Driver game({.player = "largest", .prepare = Crowded, .screen = Driver::c_narrow});
    game.Tap("m_buttonClan");
    game.See("ClanMemberItem", "1.");
    game.Picture("members");
    game.Tap("T_SEARCH_ALLIANCE");
    game.See("ClanItem", "T_ALLIANCE_RECOMMENDED");
    game.Picture("clans");
    // Small letters have to find the titles made of fourteen capital ones, and the heading changes
    // from recommended clans to search results.
    TypeInto(game, "m_nodeSearch", "www");
    game.See("ClanItem", "T_SEARCH_RESULT");
    game.Tap("T_ALLIANCE_INVITATION_REQUESTS");
    game.See("ClanRequestItem", "1.");
    game.Picture("requests");
}
