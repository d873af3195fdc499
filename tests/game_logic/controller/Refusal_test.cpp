#include "game_logic/army/ResearchManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "shop/PurchaseManager.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

TEST(Refusal, OfPurchasesAndAResearchIsNoticedAndTheyCanBeRepeated)
{
    constexpr int c_gold = 1, c_fighter = 1, c_lot = 4;
    Driver game("grown");
    PurchaseManager& purchases = Purchases();
    ShopController& shop = Shop();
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

TEST(Refusal, IsToldOnceWhateverItsWords)
{
    ExpectComplaint("Impossibru");
    Driver game("grown");
    std::vector<std::string> told;
    const ScopedConnection listener =
        gc()->GetNotificationSignal().Connect([&](const std::string& text) { told.push_back(text); });
    const struct
    {
        const char* call;
        const char* ident;
        const char* answer;
        const char* words = "T_SERVER_REFUSED";
    } cases[] = {
        {"moveBuilding", "moveBuilding", "false"},
        {"startBuilding", "build", R"({"result":0,"clientId":7})"},
        {"buyResourcesMulti", "buyResourcesMulti", R"({"reward":{"resource":[]},"requestId":"1"})"},
        {"artifact_relic_openPaidChest", "buyChest", R"({"result":{}})"},
        {"heroesUnlock", "heroesUnlock", R"({"result":false,"heroId":7})"},
        {"heroesAccelerate", "heroesAccelerate", R"({"result":false,"heroId":7})"},
        {"hero_portalOpen", "hero_portalOpen", R"({"portalId":1,"result":{}})"},
        {"crusade_buy", "crusade_shop", R"({"error":"REFUSED"})"},
        {"alliance_sharing_addRequest", "alliance_sharing_addRequest", "false", "T_HELP_REQUEST_REFUSED"},
    };
    for (const auto& [call, ident, answer, words] : cases)
    {
        game.server.SetAnswer(call, answer);
        gc()->GetProtocol()->AddRequestToBatch(ident, call, false);
        game.Settle();
        EXPECT_THAT(std::exchange(told, {}), testing::ElementsAre(tr(words))) << call;
    }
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
