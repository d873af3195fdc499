#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"
#include "server/rules/Alliances.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::IsEmpty;

TEST(Chat, TalksToTheClan)
{
    Driver game("grown");
    game.Picture("closed");
    game.Tap("m_openButton");
    game.See("ChatTab", "Archers, please");
    game.Picture("clan");
    game.Tap("m_buttonSendMessage");
    game.See("InputDialog");
    game.Picture("writing");
    game.Type("Hello <b>everybody</b> & all");
    game.See("ChatTab", "Hello <b>everybody</b> & all");
    game.Picture("written");
    game.Tap("m_nodeInactiveTab1");
    game.See("T_CHAT_GLOBAL_WELCOME");
    game.Picture("everybody");
    game.Tap("m_hideButton");
    game.SeeNo("ChatTab");
    EXPECT_THAT(Imbalances(game), IsEmpty());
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
