#include "Economy.h"

#include "server/rules/Prices.h"

#include <climits>

TEST(Resources, ListenersHearOfWhatChanges)
{
    Driver game;
    ResourceManager& stock = Resources();
    std::vector<int> heard;
    const ScopedConnection listener =
        stock.GetResourceChangedConnection().Connect([&](int id) { heard.push_back(id); });

    stock.SetStarMoney(3);
    stock.AddStarMoney(-5);
    stock.AddResources({{c_food, 1}, {c_gold, 0}});
    stock.SilentSetResource(c_gold, 5'000'000'000);
    stock.RemoveResources({{c_gold, 1}});
    stock.RemoveResources(nullptr);
    EXPECT_THAT(heard, ElementsAre(c_premium, c_premium, c_gold, c_food, ResourceManager::c_anyResource));
    EXPECT_EQ(stock.GetStarMoney(), -2);
    EXPECT_TRUE(stock.CheckResources({{c_gold, 4'999'999'999}, {777, 0}}) && stock.CheckResources(CostPair{}));
    EXPECT_FALSE(stock.CheckResources(CostPair{c_gold, 5'000'000'000}) || stock.GetResources().contains(777));

    heard.clear();
    gc()->GetSelfInfo();
    EXPECT_EQ(game.Record().resources[c_gold], Held(c_gold)) << "the server has the last word";
    EXPECT_THAT(heard, testing::Contains(ResourceManager::c_anyResource));
}

TEST(Resources, PricesAreTheServersToTheLastPiece)
{
    Driver game;
    for (const auto& [amount, price] : std::map<int64_t, int>{{1, 1},
                                                              {100, 1},
                                                              {101, 2},
                                                              {550, 3},
                                                              {1000, 5},
                                                              {10'000'000, 3000},
                                                              {20'000'000, 6000},
                                                              {INT64_MAX, INT_MAX}})
        EXPECT_EQ(ShopController::ResourcesToStarmoney(c_gold, amount), price) << amount;
    EXPECT_EQ(ShopController::ResourcesToStarmoney({{c_gold, 101}, {c_food, 101}}), 4);
    EXPECT_EQ(ShopController::ResourcesToStarmoney({{c_gold, INT64_MAX}, {c_food, INT64_MAX}}), INT_MAX);
    for (const auto& [seconds, price] :
         std::map<int64_t, int>{{INT64_MIN, 0}, {-1, 0}, {0, 0}, {1, 1}, {3600, 16}, {INT64_MAX, INT_MAX}})
        EXPECT_EQ(ShopController::TimeToStarmoney(seconds), price) << seconds;

    game.OnServer([](server::Turn& turn) {
        for (int64_t n = 1; n < 30'000'000; n += 1 + n / 500)
        {
            ASSERT_EQ(ShopController::TimeToStarmoney(n), server::TimePrice(turn.game.data, n)) << n;
            ASSERT_EQ(ShopController::ResourcesToStarmoney(c_gold, n), server::ResourcePrice(turn.game.data, n)) << n;
        }
    });
}

TEST(WantedContent, SaysWhatWasWantedFirst)
{
    using Map = std::map<std::string, std::string>;
    const auto packer = WantedContentPacker::Create(WantedActionType::UpgradeBuilding, 105, 3);
    packer->PackPair(WantedParamType::Level, 4);
    EXPECT_EQ(packer->GenerateStringMap(),
              (Map{{"action", "upgradeBuilding"}, {"id", "105"}, {"type", "building"}, {"level", "3"}}));
    packer->PackGroup({{WantedParamType::Type, std::string("12th wall")}});
    EXPECT_EQ(packer->GenerateStringMap()["type"], "12th wall");
    ExpectComplaint("get int for string param");
    ExpectComplaint("undefined int param for WantedParamType amount");
    EXPECT_EQ(packer->GetParamInt(WantedParamType::Type) + packer->GetParamInt(WantedParamType::Amount), 12);
    EXPECT_FALSE(
        WantedContentPacker::Create(WantedActionType::BuyResourcePack10, 1)->GenerateStringMap().contains("type"));
}

TEST(WantedContent, ACallbackEndsWithItsOwner)
{
    int calls = 0;
    auto consumer = std::make_unique<WantedContentConsumer>();
    consumer->SetCallback([&] {
        consumer.reset();
        ++calls;
    });
    const WantedContentConsumer::Callback holder = consumer->GetCallback();
    holder->Call();
    holder->Call();
    EXPECT_EQ(calls, 1);
}
