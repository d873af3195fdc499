/*
 * Checks that villages without a human player behave like clan mates: they send soldiers, accept
 * invitations and let people into their clan. Setting matesAct turns this on, and Skip() lets the
 * time pass in which they act. The player asks or invites through the windows, and the result has
 * to show up in the chat and the clan's lists.
 */
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

// Villages that nobody plays live by themselves where a world is kept.

namespace
{
/// Of no clan, as the neighbour Redcliff.
void Alone(server::Turn& turn)
{
    turn.game.matesAct = true;
    // Leaving needs a turn of the player who leaves, so one is made for each player in the loop
    // and used only for Redcliff.
    for (auto& [id, player] : turn.game.world.players)
        if (server::Turn leaving{turn.game, player, turn.args, turn.now}; player.caption == "Redcliff")
            server::Leave(leaving, player);
    server::Leave(turn, turn.player);
    turn.player.allianceAvailable = 0;
    turn.player.resources[1] = 5000;
}
} // namespace

TEST(Neighbours, SendSoldiersToWhoeverAsks)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.game.matesAct = true;
        // Without old soldiers and with no wait left, the player can ask at once and the count
        // starts at 0 of 10.
        turn.player.helpUnits.clear();
        turn.player.helpAvailable = 0;
    });
    game.Tap("m_openButton");
    game.Tap("T_ALLIANCE_TROOPSREQUEST_ASK");
    game.Tap("AddDescriptionDialog", "T_SEND");
    game.See("ChatTab", "0 / 10");
    game.Back();
    game.SeeNo("ChatTab");
    game.Frame(1900);
    game.Tap("m_openButton"); // which asks for the list that holds them already
    game.See("ChatTab", "5 / 10");
    game.Picture("half");
    EXPECT_EQ(ClanHelp().GetClanArmySlots(), 5u);
    game.Skip(30min);
    // Half an hour brings the other five soldiers, and the chat has to show it while it stays
    // open.
    game.SeeNo("ChatTab", "5 / 10");
    game.See("ChatDialog", "T_ALLIANCE_TROOPSREQUEST_ASK_UNAVAILABLE");
    game.Picture("full");
    EXPECT_EQ(ClanHelp().GetClanArmySlots(), 10u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Neighbours, JoinAFoundedClan)
{
    Driver game("grown", Alone);
    game.Tap("m_buttonClan");
    game.Tap("T_MAKE_ALLIANCE");
    game.Tap("m_inputName");
    game.Type("The Night Watch");
    game.Tap("m_nodeCloseBg");
    // Opens the clan to anybody, so that others can come in without being asked.
    game.Tap("ClanSettingsDialog", "T_OPENED");
    game.Tap("ClanSettingsDialog", "T_CREATE_ALLIANCE");
    game.See("T_YOU_CREATED_ALLIANCE");
    game.Wait(2s);
    game.Tap("T_OK");
    game.SeeNo("ClanSplash");

    game.Tap("m_buttonTop");
    game.Tap("Redcliff", "m_labelPlace");
    game.Tap("ButtonPopup", "M_VISIT");
    game.Tap("VisitGuiLayer", "T_INVITE");
    game.See("T_INVITE_SENT");
    game.Picture("invited");
    // The way home from the visit leads back to the ratings, which were open before.
    game.Tap("T_HOME");
    game.See("RatingsDialog", "The Night Watch");
    game.Back();
    game.SeeNo("RatingsDialog");
    game.Skip(30min);
    game.Tap("m_openButton");
    game.See("ChatTab", "Redcliff");
    game.Picture("joined");
    game.Back();
    game.Tap("m_buttonClan");
    // The player and Redcliff make two. The third row is a neighbour whom nobody invited.
    game.See("ClanMemberItem", "3.");
    game.Picture("clan");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Neighbours, LetWhoeverAsksIntoAClosedClan)
{
    Driver game("grown", Alone);
    game.Tap("m_buttonClan");
    game.Tap("m_nodeSearch");
    game.Type("foxes");
    game.Tap("ClanItem", "Foxes");
    game.DoubleTap("ClanInfoDialog", "T_ALLIANCE_JOIN");
    game.See("T_YOU_JOINED_ALLIANCE");
    game.Wait(2s);
    game.Tap("T_OK");
    game.SeeNo("ClanSplash");
    game.See("ClanInfoDialog", "Foxes");
    // The request has been granted, so the card that is still open must drop the note about it.
    game.SeeNo("ClanInfoDialog", "T_INVITE_ALREADY_SEND");
    game.Picture("joined");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
