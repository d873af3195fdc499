#include "game_logic/village/HomeMapController.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

TEST(Refusal, IsToldOnceAndPutsRightWhatTheGameHasForeseen)
{
    Driver game("grown");
    const std::string name = gc()->GetGameInfo().GetVillageCaption();
    std::vector<std::string> told;
    const ScopedConnection listener =
        gc()->GetNotificationSignal().Connect([&](const std::string& text) { told.push_back(text); });

    gc()->ChangePlayerName("<b>", false);
    EXPECT_EQ(gc()->GetGameInfo().GetVillageCaption(), "<b>");
    game.Settle();
    EXPECT_EQ(gc()->GetGameInfo().GetVillageCaption(), name);
    EXPECT_THAT(told, testing::ElementsAre(tr("T_SERVER_REFUSED")));
    EXPECT_THAT(Imbalances(game), testing::ElementsAre(testing::HasSubstr("refused 1 calls")));
}
