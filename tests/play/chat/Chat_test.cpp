/*
 * Plays the chat of the clan and of everybody from the player's screen, while other players write
 * on the server. Write puts lines into the clan's chat through the server's rules, Shout sends one
 * to everybody as another game would, and Push delivers a message straight to the player. The
 * tests look at what is shown and where the list stands, and count the calls the game sent, since
 * a double tap or a flood of lines must not multiply them.
 */
#include "common/utils/label/BLLabel.h"
#include "engine/ui/TableView.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
/// The widest name, and a text that a careless list would obey or break at.
const std::string c_name(16, 'W');
// The blank at the end parts the text from the number that Write appends, so the second line is
// looked for as c_odd + \"1\".
const std::string c_odd = "<b>No</b> & <img src=\"icon_star\"/> \xF0\x9F\x98\x80 Привет Ελλάδα ";

/// A member of the player's clan writes so many lines.
void Write(Driver& game, int count, const std::string& text)
{
    game.OnServer([&](server::Turn& turn) {
        server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
        // The author is the first member who is not the player. The result is used without a
        // check, so the clan needs at least one other member. He keeps the new name for the rest
        // of the test.
        const auto other = std::ranges::find_if(clan.members, [&](const auto& m) { return m.first != turn.player.id; });
        server::Player& author = *turn.game.world.Find(other->first);
        author.caption = c_name;
        for (int i = 0; i < count; ++i)
            server::AddLine(turn, clan, 0, server::ToJson(label::Escape(text + std::to_string(i))), &author);
    });
    game.Settle();
}

/// The player and his clan may ask for soldiers.
void WithoutHelp(server::Turn& turn)
{
    // Three things stand in the way of a new request: soldiers already received, the time from
    // which the player may ask again, and a request still open in the clan.
    turn.player.helpUnits.clear();
    turn.player.helpAvailable = 0;
    turn.game.world.AllianceOf(turn.player)->help.clear();
}

/// Talks to everybody, as the game does.
void Shout(RawPlayer& player, const std::string& text)
{
    // The text goes into the JSON as it is, so it must hold no quotation marks or backslashes.
    player.Call("globalChat_sendMessage", R"({"message":")" + text + R"("})");
}
} // namespace

TEST(Chat, TalksToTheClan)
{
    Driver game("grown");
    game.Picture("closed");
    game.Tap("m_openButton");
    game.See("ChatTab", "Archers, please");
    game.Picture("clan");
    game.Tap("m_buttonSendMessage");
    game.See("InputDialog");
    game.Type("Hello <b>everybody</b> & all");
    game.See("ChatTab", "Hello <b>everybody</b> & all");
    Write(game, 2, c_odd);
    game.See("ChatTab", c_odd + "1");
    game.Picture("written");
    game.Back();
    game.SeeNo("ChatTab");
    EXPECT_FALSE(game.Sees("ConfirmDialog")); // that would ask whether to leave the game
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Chat, TalksToEverybody)
{
    Driver game({.player = "largest", .screen = Driver::c_narrow});
    RawPlayer stranger = game.AddPlayer();
    // He has to be without a clan, or there would be nobody to invite.
    stranger.Call("allianceLeave", "{}");
    RawPlayer pest = game.AddPlayer();
    game.Tap("m_openButton");
    game.Tap("m_nodeInactiveTab1");
    game.See("T_CHAT_GLOBAL_WELCOME");
    Shout(stranger, "Who takes me in?");
    Shout(pest, "Buy my sheep!");
    game.Tap("Who takes me in?");
    game.Picture("stranger");
    game.Tap("M_CLAN_INVITE");
    game.See("T_INVITE_SENT");

    game.Tap("Buy my sheep!");
    game.Picture("pest");
    game.Tap("T_GLOBAL_COMPLAIN");
    // A complaint removes what was written, yet the next line of the same player still arrives.
    // Muting is what stops his later ones.
    game.SeeNo("Buy my sheep!");
    Shout(pest, "Cheap sheep!");
    game.Tap("Cheap sheep!");
    game.Tap("T_CHAT_MUTE");
    Shout(pest, "Hear me!");
    // Sent after the muted line, so once this one is seen, the other has had its chance to appear
    // and its absence means something.
    Shout(stranger, "Thank you!");
    game.See("Thank you!");
    EXPECT_FALSE(game.Sees("Hear me!"));

    game.Tap("m_buttonSendMessage");
    game.Type("Good evening");
    game.See("ChatTab", "Good evening");
    game.Picture("everybody");
    game.Tap("m_buttonSendMessage");
    game.Type("Good evening");
    game.See("T_CHAT_SAME_MESSAGE");
    game.Type("Good night"); // the bar still has the keyboard
    game.See("T_CHAT_TOO_FAST");
    game.Back();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Chat, KeepsAReadersPlaceWhenItForgetsTheOldestLines)
{
    Driver game("largest");
    game.Tap("m_openButton");
    game.Tap("m_nodeInactiveTab1");
    game.See("T_CHAT_GLOBAL_WELCOME");
    const ChatManager& chat = *Sl::Get<ChatManager>();
    const auto say = [&](int number) {
        game.server.Push("globalChat.message.user", R"({"message":"Line )" + std::to_string(number) +
                                                        R"(","user":{"id":"7","villageCaption":"Oakhill"}})");
    };
    // Stops at 99, one short of the hundredth line, with which the game forgets the oldest ones.
    for (int number = 1; number < 100; ++number)
        say(number);
    EXPECT_LT(game.Sent("globalChat_join").size(), 10u) << "many lines at once would throw him out";
    game.Drag("Line 96", {0, -250});
    // The height is noted before the list changes. When the oldest lines go, the rows move up in
    // number, and both the place on the screen and the open menu must follow the line and not its
    // row.
    const float place = game.See("Line 94").toWorld({}).y;
    game.Tap("Line 94");
    game.See("M_VISIT");
    say(100);
    game.Settle();
    // Without this the test could pass for nothing: had no line been forgotten, there would have
    // been nothing to keep the place against.
    ASSERT_LT(chat.GetGlobalMessages().size(), 100u);
    EXPECT_NEAR(game.See("Line 94").toWorld({}).y, place, 1);
    game.See("M_VISIT"); // still of the same line
}

TEST(Chat, GivesSoldiers)
{
    Driver game("grown");
    game.Tap("m_openButton");
    game.Tap("T_ALLIANCE_TROOPSREQUEST_HELP");
    game.See("T_ALLIANCE_TROOPSREQUEST_DONATED");
    game.Picture("expanded");
    game.Tap("ClanHelpToGive");
    game.Settle();
    game.Picture("given");
    EXPECT_EQ(game.Sent("alliance_sharing_giveUnits").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Chat, ATabTakesNoSoldierThatHasScrolledBelowIt)
{
    Driver game("grown");
    Write(game, 9, "Line ");
    game.Tap("m_openButton");
    game.Tap("m_buttonUp");
    game.Tap("T_ALLIANCE_TROOPSREQUEST_HELP");
    auto& lines = dynamic_cast<engine::TableView&>(game.See("m_messages"));
    const float soldier = Stage::middleOf(game.See("ClanHelpToGive")).y;
    const engine::Vec2 tab = Stage::middleOf(game.See("m_nodeActiveTab2"));
    // Moves the list until the soldier is as high as the tab: a soldier at 300 and a tab at 500
    // make a shift of 200. The tap then goes to the tab, and no soldiers may be given.
    lines.setContentOffset(lines.contentOffset() + engine::Vec2(0, tab.y - soldier));
    game.stage.tap(tab);
    game.Settle();
    EXPECT_TRUE(game.Sent("alliance_sharing_giveUnits").empty());
}

TEST(Chat, AsksForSoldiers)
{
    Driver game("grown", WithoutHelp);
    game.Tap("m_openButton");
    game.Tap("T_ALLIANCE_TROOPSREQUEST_ASK");
    game.Tap("AddDescriptionDialog", "T_SEND");
    game.See("T_ALLIANCE_TROOPSREQUEST_ASK_INSTANTLY");
    game.See("ChatTab", "T_ALLIANCE_TROOPSREQUEST_DEFAULT_TEXT");
    game.Picture("asked");
    const auto& lines = dynamic_cast<engine::TableView&>(game.See("m_messages"));
    // The next check makes sense only for a list shorter than its view. Such a list must hang from
    // the top: with a view of 600 and a content of 200, the offset has to be 400.
    ASSERT_LT(lines.contentSize().height, lines.viewSize().height);
    EXPECT_NEAR(lines.contentOffset().y + lines.contentSize().height, lines.viewSize().height, 1) << "the first is cut";
    game.DoubleTap("ChatDialog", "T_ALLIANCE_TROOPSREQUEST_ASK_INSTANTLY");
    game.See("T_ALLIANCE_TROOPSREQUEST_ASK");
    game.Settle();
    EXPECT_EQ(game.Sent("alliance_sharing_requestCooldownSkip").size(), 1u);
    // Paying to skip the wait sets the time back to 0, the value WithoutHelp gives, so the player
    // may ask at once. The double tap must have paid for one skip.
    EXPECT_EQ(game.Record().helpAvailable, 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Chat, ScrollsFiveHundredLines)
{
    Driver game("grown", WithoutHelp);
    game.Tap("m_openButton");
    Write(game, 500, "Line ");
    game.See("ChatTab", "Line 499");
    EXPECT_LT(game.Sent("setSettings").size(), 10u) << "many lines at once would throw him out";
    game.Picture("full");

    // However long the list, there are only as many rows as can be seen.
    const auto& table = dynamic_cast<engine::TableView&>(game.See("m_messages"));
    // Together the drags lead 800 away from the newest line, with one turn back on the way, so
    // rows are taken into use from both ends.
    for (const float by : {-400.0f, -300.0f, 200.0f, -300.0f})
    {
        game.Drag("m_messages", {0, by});
        EXPECT_LT(table.shownCells().size(), 12u);
    }
    game.Picture("above");
    EXPECT_FALSE(game.Sees("Line 499"));
    // A line from somebody else must not move a reader who has scrolled away. His own message and
    // his own request, further down, must bring the list to them.
    Write(game, 1, "News ");
    EXPECT_FALSE(game.Sees("News 0")); // the reader stays where he is
    game.Tap("m_buttonSendMessage");
    game.Type("I am here");
    game.See("ChatTab", "I am here");
    game.Drag("m_messages", {0, -300});
    EXPECT_FALSE(game.Sees("I am here"));
    game.Tap("T_ALLIANCE_TROOPSREQUEST_ASK");
    game.Tap("AddDescriptionDialog", "T_SEND");
    game.See("ChatTab", "T_ALLIANCE_TROOPSREQUEST_DEFAULT_TEXT");
}

TEST(Chat, ABattleIsSharedAndWatched)
{
    Driver game({.player = "grown", .java = true});
    Battlefield field = Battlefield::Pvp(game);
    field.Storm();
    field.FightToTheEnd();
    game.Tap("T_SHARE_REPLAY");
    game.Tap("EditBox");
    // The sign \"<\" would open a tag, so the comment has to come through sharing and storing and
    // still be shown as typed.
    game.Type("Look at this <3");
    game.Tap("T_SEND");
    field.GoHome();

    game.Tap("m_openButton");
    game.See("ChatMessageShareReplay", "T_ATTACK_AGAINST");
    game.See("ChatTab", "Look at this <3");
    game.Picture("shared");
    game.DoubleTap("ChatMessageShareReplay", "T_CHAT_WATCH");
    const Battlefield replay(game);
    game.See("T_BATTLE_MODE_REPLAY");
    game.Tap("T_END_REPLAY");
    game.ComeHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
