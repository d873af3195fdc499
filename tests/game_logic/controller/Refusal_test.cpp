#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

TEST(Refusal, OfAPurchaseOrAResearchGivesBackWhatItTook)
{
    constexpr int c_fighter = 1;
    Driver game("grown");
    const auto held = [] { return gc()->GetGameInfo().GetResources(); };
    const ResourceMap before = held();
    for (const char* call : {"buyProtection", "startResearch"})
        game.server.SetAnswer(call, "false");
    std::vector<std::string> told;
    const ScopedConnection listener =
        gc()->GetNotificationSignal().Connect([&](const std::string& text) { told.push_back(text); });

    EXPECT_TRUE(Sl::Get<ShopController>()->BuyProtection(1));
    game.Settle();
    const GameBuilding* forge = ResearchManager::GetForgeByUnitId(c_fighter);
    Sl::Get<ShopController>()->StartUnitResearch(forge, c_fighter);
    game.Settle();
    EXPECT_THAT(told, testing::ElementsAre(tr("T_SERVER_REFUSED"), tr("T_SERVER_REFUSED")));
    EXPECT_EQ(held(), before);

    // The research may be tried again.
    game.server.SetAnswer("startResearch", "");
    Sl::Get<ShopController>()->StartUnitResearch(forge, c_fighter);
    game.Settle();
    EXPECT_GT(Sl::Get<ResearchManager>()->GetTimeLeft(forge->GetServerId()), 0);
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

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
