#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "shop/PurchaseManager.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

TEST(Refusal, OfPurchasesAndAResearchIsNoticedAndTheyCanBeRepeated)
{
    constexpr int c_gold = 1, c_fighter = 1, c_lot = 4;
    Driver game("grown");
    PurchaseManager& purchases = *Sl::Get<PurchaseManager>();
    ShopController& shop = *Sl::Get<ShopController>();
    const GameBuilding* forge = ResearchManager::GetForgeByUnitId(c_fighter);
    game.OnServer([](server::Turn& turn) { turn.player.resources.clear(); });

    purchases.RpcPurchase(c_lot, false);
    EXPECT_TRUE(shop.BuyProtection(1));
    shop.StartUnitResearch(forge, c_fighter);
    game.See("T_SERVER_REFUSED");
    game.Settle();
    EXPECT_EQ(purchases.GetPurchasesCount(c_lot), 0);
    EXPECT_EQ(gc()->GetGameInfo().GetResource(c_gold), 0);

    game.Give({{c_gold, 50'000}});
    shop.StartUnitResearch(forge, c_fighter);
    game.Settle();
    EXPECT_GT(Sl::Get<ResearchManager>()->GetTimeLeft(forge->GetServerId()), 0);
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
