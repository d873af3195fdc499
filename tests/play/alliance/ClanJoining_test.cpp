/*
 * Plays the ways a player gets into a clan: an open one, a closed one, an invitation and a
 * founding of his own. Alone() or Invited() arranges the server's world before the game starts,
 * and OnServer() changes it while windows are open, so that the client has to cope with news it
 * did not ask for. A joining ends in the ClanSplash greeting, which EndGreeting() closes before it
 * compares the client's clan with the server's record.
 */
#include "dialogs/vorlaith/alliance/ClanIncomingInviteDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "engine/scene/Director.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/village/BuildingTypes.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"
#include "utils/EventBus.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

namespace
{
// The world has to hold a clan of this title, as the entry found is dereferenced at once.
server::Alliance& Owls(server::Turn& turn)
{
    return std::ranges::find_if(turn.game.world.alliances, [](const auto& clan) { return clan.second.title == "Owls"; })
        ->second;
}

// Leaving a clan makes the player wait before he may enter another. The zero lifts that wait, so
// it has to come after Leave().
void Alone(server::Turn& turn)
{
    server::Leave(turn, turn.player);
    turn.player.allianceAvailable = 0;
}

// Closes the clan, so that it is the invitation that lets the player in. The entry is keyed by the
// player's id and holds the id of the clan's owner.
void Invited(server::Turn& turn)
{
    Alone(turn);
    server::Alliance& clan = Owls(turn);
    clan.isOpen = false;
    for (const auto& [id, member] : clan.members)
        if (member.role == server::OwnerRole(turn.game.data))
            clan.invited[turn.player.id] = id;
}

void OpenCard(Driver& game)
{
    game.Tap("m_buttonClan");
    game.Tap("m_nodeSearch");
    game.Type("owls");
    game.Tap("ClanItem", "Owls");
    game.See("ClanInfoDialog", "Owls");
}

// The double tap shows that a second touch on the closing splash does no harm. The lock is looked
// at only once the splash is gone, and the ids must then agree on both sides.
void EndGreeting(Driver& game)
{
    game.See("T_YOU_JOINED_ALLIANCE");
    game.Wait(2s);
    game.DoubleTap("ClanSplash", "T_OK");
    game.SeeNo("ClanSplash");
    EXPECT_FALSE(Alliance().IsClanLocked());
    EXPECT_EQ(game.Record().allianceId, std::to_string(gc()->GetGameInfo().GetAllianceId()));
}
} // namespace

TEST(ClanJoining, AnOpenClanTakesWhoeverIsGoodEnough)
{
    Driver game({.player = "grown", .prepare = Alone, .screen = Driver::c_narrow});
    OpenCard(game);
    game.Picture("open");
    // It fills up while the player reads.
    game.OnServer([](server::Turn& turn) { Owls(turn).minPvpScore = 5000; });
    // The card was opened before the limit rose to 5000, so it still offers the button, and it is
    // the server that refuses.
    game.Tap("T_TO_JOIN");
    game.See("T_ALLIANCE_JOIN_REFUSED");
    game.OnServer([](server::Turn& turn) { Owls(turn).minPvpScore = 0; });
    OpenCard(game);
    game.DoubleTap("ClanInfoDialog", "T_TO_JOIN");
    game.See("T_YOU_JOINED_ALLIANCE");
    game.Wait(2s);
    game.Picture("greeting");
    EndGreeting(game);
    // One request was refused at 5000 and one was accepted at 0. The double tap on the card must
    // not add a third.
    EXPECT_EQ(game.Sent("allyRequestFromUserSend").size(), 2u);
}

/// The back key, and a tap beside the picture on a very wide screen.
TEST(ClanJoining, EachWayOutOfTheGreetingLeavesThePlayerFree)
{
    Driver game({.player = "grown", .prepare = Alone, .screen = {1664, 768}});
    const std::function<void()> ways[] = {[&] { game.Back(); }, [&] { game.stage.tap(engine::Vec2(8, 300)); }};
    for (const auto& leave : ways)
    {
        OpenCard(game);
        game.Tap("ClanInfoDialog", "T_TO_JOIN");
        game.See("T_YOU_JOINED_ALLIANCE");
        game.Wait(1s);
        leave();
        game.SeeNo("ClanSplash");
        EXPECT_FALSE(Alliance().IsClanLocked());
        Alliance().AllianceLeave();
        // Leaving brings the wait for a new clan. Two hours outlast it, so the second way out can
        // join again from the same state.
        game.Skip(2h);
    }
}

TEST(ClanJoining, WhileTheGameLoadsIsGreetedInTheVillage)
{
    Driver game({.player = "grown", .prepare = Alone});
    // The window opens as soon as the village is ready, so the greeting has to share the screen
    // with it. The connection ends with the test.
    const ScopedConnection home = EventBus::Instance()->m_homeSceneReady.Connect([] { Tell("Another window"); });
    gc()->Recover(true);
    game.Until([&] { return !game.IsHome(); });
    game.Step(2); // the old pictures are dropped
    // The village is gone and not yet rebuilt, so the news of the joining arrives when there is
    // nowhere to show a greeting. It has to be kept until the home scene is back.
    game.OnServer([](server::Turn& turn) { server::Join(turn, turn.player, Owls(turn), 1); });
    game.Until([&] { return game.Sees("Another window"); });
    game.Wait(2s);
    EndGreeting(game);
    game.See("Another window");
}

TEST(ClanJoining, AClosedClanIsAsked)
{
    Driver game("grown", [](server::Turn& turn) {
        Alone(turn);
        Owls(turn).isOpen = false;
    });
    OpenCard(game);
    game.Hold("m_spriteLocked", 0.5s);
    game.Tap("T_ALLIANCE_JOIN");
    game.See("M_ALLIANCE_REQUEST_SEND");
    game.See("T_INVITE_ALREADY_SEND");
    game.SeeNo("T_ALLIANCE_JOIN");
    game.Picture("asked");
    // The leader lets the player in while he looks around.
    game.OnServer(
        [](server::Turn& turn) { server::Join(turn, turn.player, Owls(turn), server::FirstRole(turn.game.data)); });
    EndGreeting(game);
    // The clan window must have noticed the joining by now and no longer offer to found a clan.
    EXPECT_FALSE(game.Sees("T_MAKE_ALLIANCE"));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanJoining, ARefusedFoundingLeavesNobodyWaiting)
{
    Driver game("grown", Alone);
    game.server.FailNext(server::Fault::CutAnswer, 10, "allianceCreate"); // a slow line
    Alliance().AllianceCreate("Owls", "", "clan1", true, 0);              // which there is already
    game.Tap("m_buttonClan");
    // While the founding is still unanswered, the button leads to a card that asks for patience.
    // Once the name is refused, the window closes by itself, and the next tap opens the usual one,
    // where founding is offered again.
    game.See("ClanInfoDialog", "T_ONE_MOMENT_PLS");
    game.SeeNo("ClanDialog");
    game.Tap("m_buttonClan");
    game.See("ClanDialog", "T_MAKE_ALLIANCE");
}

TEST(ClanJoining, WhoMayFoundAClanIsTalkedOutOfItNoLongerThanTheLineTakes)
{
    Driver game("grown", Alone);
    game.server.FailNext(server::Fault::CutAnswer, 10, "allianceAvailableTimestamp");
    gc()->GetSelfInfo();
    game.Tap("m_buttonClan");
    game.Tap("T_MAKE_ALLIANCE");
    // See() waits, so the form may come late, but it has to come without another tap.
    game.See("ClanSettingsDialog", "T_CREATE_ALLIANCE");
}

TEST(ClanJoining, NeedsAClanHall)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         Alone(turn);
                         // Only joining depends on this building. The card says so instead of
                         // offering the button, while the founding further down still works.
                         std::erase_if(turn.player.buildings, [](const auto& building) {
                             return building.typeId == BuildingTypes::c_clanHouse;
                         });
                     },
                 .screen = Driver::c_narrow});
    OpenCard(game);
    game.See("T_CLAN_HALL_TO_JOIN");
    game.SeeNo("T_TO_JOIN");
    game.Picture("card");
    game.Back();
    game.Tap("T_MAKE_ALLIANCE"); // that takes none
    game.Tap("m_inputName");
    game.Type("The Night Watch");
    // This tap leaves the form open: the next one still finds its button there.
    game.Tap("m_nodeCloseBg");
    game.Tap("ClanSettingsDialog", "T_CREATE_ALLIANCE");
    game.See("T_YOU_CREATED_ALLIANCE");
}

TEST(ClanJoining, AnInvitationIsAcceptedFromTheMail)
{
    Driver game({.player = "grown", .prepare = Invited, .screen = Driver::c_narrow});
    game.Tap("m_menuMessageControl");
    game.Tap("MessageDialog", "T_INVITES");
    game.Tap("InviteMessageItem", "T_OPEN_UP");
    game.See("ClanIncomingInviteDialog", "Owls");
    game.Picture("invitation");
    game.DoubleTap("ClanIncomingInviteDialog", "T_TO_JOIN");
    EndGreeting(game);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ClanJoining, AnInvitationIsAnsweredOnce)
{
    Driver game("grown", Invited);
    auto* view = ClanIncomingInviteDialog::Create();
    ASSERT_TRUE(view);
    engine::Node* gui = &game.TopWindow();
    view->setPosition(300, 200);
    gui->addChild(view);
    // The callback holds this by reference, so the counter has to outlive the view's use of it.
    int joined = 0;
    view->SetOnJoinCallback([&] { ++joined; });
    ASSERT_EQ(Alliance().GetInviteMessages().size(), 1u);
    // Without data the view must stay on screen with its button disabled, and it must come to life
    // when a real invitation follows.
    view->SetData(nullptr);
    game.Step(3);
    EXPECT_FALSE(dynamic_cast<engine::Control&>(game.See("m_buttonJoin")).isEnabled());
    view->SetData(Alliance().GetInviteMessages().front().get());
    game.Settle();
    game.stage.shot("invitation");
    game.DoubleTap("ClanIncomingInviteDialog", "T_TO_JOIN");
    EXPECT_EQ(joined, 1);
    view->removeFromParent();
    EndGreeting(game);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
