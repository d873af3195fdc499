/*
 * Plays what members do to each other and to their clan: promotion, dismissal, requests, handing
 * over, leaving and editing. The player works through the windows, while RawPlayer objects call
 * the server directly as other people, and OnServer() alters the world behind the client's back.
 * Several tests change the clan while a menu or list is open, because those must follow the change
 * or close. The outcome is read from the server's records as well as from the screen.
 */
#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Loner.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
/// The player leads a closed clan.
Driver::Options Leader()
{
    return {.player = "largest", .prepare = [](server::Turn& turn) {
                server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
                clan.isOpen = false;
                clan.minPvpScore = 0;
            }};
}

// Asks the server's world, not the client. The result is -1 when no member of the player's clan
// bears this caption, which is how a test recognises somebody who is out.
int RoleOf(Driver& game, const std::string& caption)
{
    int role = -1;
    game.OnServer([&](server::Turn& turn) {
        for (const auto& [id, member] : turn.game.world.AllianceOf(turn.player)->members)
            if (turn.game.world.Find(id)->caption == caption)
                role = member.role;
    });
    return role;
}

// Sends the request as the other player's own client would. As Leader() has closed the clan, it
// stays in the list of requests until somebody answers it.
std::string AskToJoin(Driver& game, RawPlayer& player)
{
    const std::string clan = game.Record().allianceId;
    player.Call("allyRequestFromUserSend", R"({"allianceId":")" + clan + R"("})");
    return clan;
}
} // namespace

TEST(ClanMembers, RiseFallAndGo)
{
    Driver game(Leader());
    game.Tap("m_buttonClan");
    game.Tap("Rookery");
    game.Tap("ButtonPopup", "Promote to elder");
    game.See("ConfirmDialog");
    game.Picture("question");
    game.Tap("ConfirmDialog", "m_okButton");
    game.See("Rookery", "T_ALLIANCE_ROLE_2");
    EXPECT_EQ(RoleOf(game, "Rookery"), 2);

    // The quest's rating has another order.
    game.OnServer([](server::Turn& turn) {
        server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
        server::AddQuestStars(turn, 1);
        // Ashford gets 9 stars and the others none, so the single star that the next call adds
        // cannot take the lead away. That puts Ashford first here, unlike in the list of members.
        for (const auto& [id, member] : clan.members)
            clan.questStars[id] = turn.game.world.Find(id)->caption == "Ashford" ? 9 : 0;
        server::AddQuestStars(turn, 1);
    });
    game.Tap("T_CLAN_QUEST_TAB");
    game.Tap("T_BUTTON_RATING_QUEST");
    game.See("DailyMissionsRating", "Ashford");
    game.Picture("rating");
    game.Back();
    game.Tap("T_SELF_ALLIANCE");
    // Having seen the other order, the list must still connect each row with its own member, so
    // the question has to name whoever was tapped. Back answers no, and nobody is lost on the way.
    for (const char* name : {"Rookery", "Ashford", "Redcliff"})
    {
        game.Tap("ClanInfoDialog", name);
        game.Tap("ButtonPopup", "M_CLAN_KICK_MEMBER");
        EXPECT_THAT(game.Text("ConfirmDialog", "m_messageLabel"), HasSubstr(name));
        game.Back();
    }

    // The menu goes when the list changes below it.
    game.Tap("Ashford");
    game.OnServer([](server::Turn& turn) {
        // The loop runs over a copy, because Leave() takes the member out of the very map that
        // would otherwise be walked.
        for (const auto& [id, member] : std::map(turn.game.world.AllianceOf(turn.player)->members))
            if (server::Player& other = *turn.game.world.Find(id); other.caption == "Rookery")
                server::Leave(turn, other);
    });
    game.SeeNo("Rookery");
    game.SeeNo("ButtonPopup");
    game.Tap("Ashford");
    game.Tap("ButtonPopup", "M_CLAN_KICK_MEMBER");
    game.Tap("ConfirmDialog", "m_okButton");
    game.SeeNo("Ashford");
    game.Picture("dismissed");
    // Ashford was really dismissed. Redcliff, about whom the question was only asked and not
    // confirmed, keeps role 1.
    EXPECT_EQ(RoleOf(game, "Ashford"), -1);
    EXPECT_EQ(RoleOf(game, "Redcliff"), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanMembers, AskToComeIn)
{
    Driver game(Leader());
    game.Tap("m_buttonClan");
    RawPlayer first = game.AddPlayer();
    RawPlayer second = game.AddPlayer();
    // Both new players start in a clan and have to leave it before they can ask for this one. The
    // pointers make the calls go to the two objects themselves and not to copies.
    for (RawPlayer* player : {&first, &second})
        player->Call("allianceLeave", "{}");
    // Outlasts the wait that follows leaving a clan; only then do the requests count.
    game.Skip(2h);
    AskToJoin(game, first);
    AskToJoin(game, second);
    game.Settle();
    game.Tap("T_ALLIANCE_INVITATION_REQUESTS");
    game.Picture("two");
    game.Tap("2.");
    game.Picture("answers");
    // Another officer answers the first one meanwhile.
    game.OnServer([&](server::Turn& turn) {
        server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
        // The first request vanishes while the menu of the second is open. The push carries an
        // empty object, so the client learns that something changed but not what.
        std::erase(clan.requests, first.id);
        server::PushToMembers(turn, clan, "alliance.request", server::Object());
    });
    // With the first request gone, the second moves up from 2 to 1. Waiting for that matters: a
    // tap on the old first row would reach the wrong player, and the checks below would find the
    // two swapped.
    game.SeeNo("2.");
    game.Tap("1.");
    game.DoubleTap("ButtonPopup", "M_ACCEPT");
    game.See("T_CLAN_ENTER_REQUESTS_VERBOSE");
    game.Picture("none");
    EXPECT_EQ(game.Record(second.id).allianceId, game.Record().allianceId);
    EXPECT_EQ(game.Record(first.id).allianceId, "");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanMembers, LeaderHandsOverAndLeaves)
{
    Driver game(Leader());
    game.OnServer([](server::Turn& turn) {
        server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
        // The role is written straight into the world, so the clients know nothing of it until the
        // record is pushed below.
        for (auto& [id, member] : clan.members)
            if (turn.game.world.Find(id)->caption == "Rookery")
                member.role = 3;
        server::PushRecord(turn, clan, "alliance.changed", turn.player.id);
    });
    game.Tap("m_buttonClan");
    game.Tap("Rookery");
    game.Picture("deputy");
    game.Tap("ButtonPopup", "T_CLAN_SUBSTITUTE");
    game.Tap("ConfirmDialog", "m_okButton");
    // The leadership has passed on, so the player can now leave as an ordinary member and the clan
    // lives on.
    game.See("Rookery", "T_ALLIANCE_ROLE_4");

    game.Tap("T_ALLIANCE_LEAVE");
    game.Picture("leaving");
    game.DoubleTap("ConfirmDialog", "m_okButton");
    game.SeeNo("ClanDialog");
    EXPECT_EQ(game.Record().allianceId, "");
    game.Tap("m_buttonClan");
    game.Tap("T_MAKE_ALLIANCE");
    game.See("m_labelCooldown");
    game.Picture("waits");
    game.Skip(2h);
    // The wait ends while the window is open, and the form has to take the place of the countdown
    // without a tap.
    game.See("T_ALLIANCE_CHANGE_TITLE");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanMembers, LoseTheirClan)
{
    Driver game("grown", [](server::Turn& turn) {
        server::Leave(turn, turn.player);
        turn.player.allianceAvailable = 0;
    });
    RawPlayer leader = AddLoner(game);
    game.server.Give(leader.id, {{1, 1000}});
    leader.Call("allianceCreate", R"({"title":"Herons","icon":"clan4","isOpen":true})");
    // The player joins a clan whose leader is played by the test, so that it can be dissolved
    // under him later.
    game.OnServer([&](server::Turn& turn) {
        server::Join(turn, turn.player, *turn.game.world.AllianceOf(*turn.game.world.Find(leader.id)), 1);
    });
    game.See("ClanSplash");
    game.Back();
    game.Tap("m_openButton");
    game.See("ChatTab", "T_TEXT_CHAT_JOINED");
    game.Back();
    leader.Call("allianceSendMessage", R"({"message":"Farewell"})");
    game.See("ChatDialog", "m_newItemsPopup");
    game.Tap("m_buttonClan");
    game.Tap("T_SEARCH_ALLIANCE");
    game.Tap("m_nodeSearch");
    game.Type("heron");
    game.Tap("Herons");
    game.Tap("ClanInfoDialog", "Greenhollow");
    game.See("ButtonPopup", "M_VISIT");
    // The clan goes while its card, a member's menu and the hint of a new chat message are all on
    // the screen. None of them may stay, as they belong to a clan that is no more.
    leader.Call("allianceDrop");
    game.SeeNo("ClanDialog");
    game.SeeNo("ClanInfoDialog");
    game.SeeNo("ButtonPopup");
    game.SeeNo("ChatDialog", "m_newItemsPopup");
    game.Tap("m_openButton");
    game.See("ChatStub");
    game.Picture("alone");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanMembers, EditTheClan)
{
    Driver game({.player = "largest", .screen = Driver::c_narrow});
    game.Tap("m_buttonClan");
    game.Tap("T_ALLIANCE_EDITOR");
    game.Picture("editor");
    game.Tap("m_inputDescription");
    // Three hundred wide letters put the layout to the test when the clan is shown again on the
    // narrow screen.
    game.Type(std::string(300, 'W'));
    game.Tap("T_SAVE");
    game.SeeNo("ClanSettingsDialog");
    game.Tap("m_buttonClan");
    game.Picture("own");
    game.Tap("T_SEARCH_ALLIANCE");
    game.Tap("m_nodeSearch");
    game.Type("Owl");
    game.Tap("Owls");
    game.Picture("card");
    // The button can be tapped although the player has a clan, and the answer is an explanation
    // instead of a request.
    game.Tap("m_buttonJoin");
    game.See("T_ALREADY_HAS_ALLIANCE");
    game.Back();
    game.Tap("m_nodeClear");
    game.Tap("m_nodeSearch");
    game.Type("no such clan");
    game.See("T_NO_BROTHERHOOD_FOUND");
    game.Picture("nothing");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanMembers, KeepAnEmblemOfThreeDigits)
{
    AllowComplaints(); // such emblems have no pictures yet
    Driver game("largest", [](server::Turn& turn) { turn.game.world.AllianceOf(turn.player)->icon = "clan107"; });
    // With 120 emblems allowed, number 107 is in range. Only the description is edited afterwards,
    // so saving must send the old emblem back unchanged.
    Alliance().OnGotLibData(JsonHelper::FromString(R"({"rule":{"allianceIconNumber":120}})"));
    game.Tap("m_buttonClan");
    game.Tap("T_ALLIANCE_EDITOR");
    game.Tap("m_inputDescription");
    game.Type("A new one");
    game.Tap("T_SAVE");
    // The matcher also demands that exactly one such request was sent.
    EXPECT_THAT(game.Sent("allianceModify"), ElementsAre(HasSubstr(R"("icon":"clan107")")));
}

TEST(ClanMembers, WhoStaysAwayIsCalledBack)
{
    // Puts the last login of the others 20 * 86400 = 1,728,000 seconds back, which is twenty days.
    // The player is told apart by address and keeps his own time.
    Driver game("largest", [](server::Turn& turn) {
        for (const auto& [id, member] : turn.game.world.AllianceOf(turn.player)->members)
            if (server::Player& other = *turn.game.world.Find(id); &other != &turn.player)
                other.lastLogin = turn.now - 20 * 86400;
    });
    game.Tap("m_buttonClan");
    game.DoubleTap("Rookery", "T_ALLIANCE_RETURN_MEMBER");
    game.See("Rookery", "T_MESSAGE_SENT");
    game.Picture("away");
    // Two taps, one call: the first has to disarm the button before the second arrives.
    EXPECT_EQ(game.Sent("allyReturnUser").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
