#include "Economy.h"

#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/ProtectionManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "server/rules/Stock.h"
#include "shop/LotsLib.h"
#include "shop/PurchaseManager.h"

namespace
{
/// The signals of the bundles in their order. Each listener looks into the lists, as windows do.
struct BundleNews
{
    void Note(const std::string& what)
    {
        const size_t left = SaleBundles().GetBundles().size() + SaleBundles().GetBigBundles().size();
        text += what + " " + std::to_string(left) + ";";
    }
    std::string Take() { return std::exchange(text, {}); }

    std::string text;
    ScopedConnection updated = SaleBundles().GetUpdateBundleConnection().Connect([this] { Note("update"); });
    ScopedConnection ended =
        SaleBundles().GetBundleEndedConnection().Connect([this](int id) { Note("#" + std::to_string(id)); });
    ScopedConnection bigEnded = SaleBundles().GetBigBundleEndedConnection().Connect([this](auto& type) { Note(type); });
};

/// The server's time in place of each "NOW".
std::string At(Driver& game, std::string json)
{
    for (size_t at; (at = json.find("NOW")) != json.npos;)
        json.replace(at, 3, std::to_string(game.server.Now()));
    return json;
}

void Recover(Driver& game)
{
    gc()->Recover(true);
    game.Step(2);
    game.ComeHome();
}
} // namespace

TEST(Bundles, FollowTheServerAndEndOnTime)
{
    Driver game("largest");
    ASSERT_THAT(SaleBundles().GetBundles(), SizeIs(2));
    EXPECT_EQ(gc()->GetTimeLeft(SaleBundles().GetBundle(2)->endTime) / 60, 47 * 60 - 1);
    BundleNews news;
    SaleBundles().RequestBundles();
    game.Settle();
    EXPECT_EQ(news.Take(), "") << "the same lists again";

    game.Skip(48h);
    EXPECT_EQ(news.Take(), "#1 1;#2 1;update 1;");
    game.server.Push("bundle.give", At(game, R"({"bundleId":2,"earnTime":NOW})"));
    game.Settle();
    EXPECT_EQ(news.Take(), "update 2;");
    for (const char* broken : {R"({"bundleId":1})", R"({"earnTime":NOW})", R"({"bundleId":77,"earnTime":NOW})",
                               R"({"bundleId":1,"earnTime":5})", "[]"})
        game.server.Push("bundle.give", At(game, broken));
    game.Settle();
    EXPECT_EQ(news.Take(), "");

    ExpectComplaint("no end timestamp");
    game.server.SetAnswer("getBigBundle", R"({"type":"harvest"})");
    SaleBundles().RequestBundles();
    game.Settle();
    EXPECT_EQ(news.Take(), "#2 1;update 1;harvest 0;update 0;");
    EXPECT_FALSE(SaleBundles().BuyBundle(2) || SaleBundles().BuyBigBundle("harvest"));
}

TEST(Bundles, KeepTheirLooksUntilNoneIsLeft)
{
    Driver game("largest", [](server::Turn& turn) {
        server::Set(turn.player.settings, "bigBundleVewOptions", server::Parse(R"({"bundleKey":"K","decorIndex":3})"));
    });
    const auto stored = [&](const char* name) { return server::ToText(server::Get(game.Record().settings, name)); };
    EXPECT_EQ(stored("bigBundleVewOptions"), R"({"K":{"decorIndex":3}})");

    const auto looks = [] {
        return std::vector{SaleBundles().GetBundleDecorElementIndex(1), SaleBundles().GetBigBundleTitleId("harvest"),
                           SaleBundles().GetBigBundleDecorElementIndex("harvest")};
    };
    const std::vector<int> first = looks();
    game.Settle();
    Recover(game);
    EXPECT_EQ(looks(), first);
    ExpectComplaint("wtf bigBundle (winter)");
    EXPECT_EQ(SaleBundles().GetBigBundleBeneficium("winter"), 315);

    game.Skip(24h * 4);
    EXPECT_EQ(stored("bundleVewOptions") + stored("bigBundleVewOptions"), "nullnull");
}

TEST(Bundles, TheCartGivesWhatTheStoresHaveRoomFor)
{
    int64_t goldRoom = 0;
    Driver game("grown", [&](server::Turn& turn) {
        goldRoom = server::Capacity(turn.game.data, turn.player, c_gold);
        turn.player.resources[c_gold] = goldRoom - 300;
        turn.player.resources[c_food] = server::Capacity(turn.game.data, turn.player, c_food);
        turn.player.cart = server::AmountsJson({{c_gold, 1000}, {c_food, 70}});
    });
    std::vector<std::string> hints;
    const ScopedConnection hinted = gc()->GetNotificationSignal().Connect([&](auto& text) { hints.push_back(text); });
    const auto cart = SaleBundles().GetRewardCartResources();

    ASSERT_TRUE(SaleBundles().FarmRewardCartResources());
    EXPECT_FALSE(SaleBundles().FarmRewardCartResources()) << "the answer is out";
    game.Settle();
    EXPECT_EQ(Held(c_gold), goldRoom);
    EXPECT_EQ(cart->at(0).amount, 700);
    EXPECT_THAT(hints, ElementsAre("No room for more food!"));
    EXPECT_FALSE(SaleBundles().FarmRewardCartResources());

    Hold(game, {{c_gold, 0}});
    game.server.FailNext(server::Fault::EmptyBody, 1, "bundle_rewardFarm");
    ASSERT_TRUE(SaleBundles().FarmRewardCartResources());
    game.Settle();
    Recover(game);
    EXPECT_EQ(Held(c_gold), 700);
    Hold(game, {{c_food, 0}});
    EXPECT_TRUE(SaleBundles().FarmRewardCartResources()) << "a lost answer doesn't lock it for ever";
    game.Settle();
    EXPECT_TRUE(SaleBundles().IsRewardCartEmpty());
}

TEST(Clovers, TheBestActiveOneCounts)
{
    Driver game;
    CloverManager& clovers = Clovers();
    std::vector<CloverKind> found;
    const ScopedConnection heard =
        clovers.GetNewCloverSignal().Connect([&](CloverKind kind) { found.push_back(kind); });
    const auto push = [&](const std::string& members) {
        game.server.Push("clover.found", At(game, "{" + members + "}"));
        game.Settle();
        const CloverData* best = clovers.GetActiveCloverForShop();
        return best ? best->typeId : 0;
    };
    const std::string running = R"("used":false,"startTime":NOW,"endTime":9999999999,)";
    EXPECT_EQ(push(R"("typeId":2,"startTime":NOW,"endTime":9999999999)"), 0) << "without \"used\" it is used";
    EXPECT_EQ(push(R"("typeId":2,"used":false,"startTime":1,"endTime":NOW)"), 0);
    EXPECT_EQ(push(R"("typeId":2,"used":false,"startTime":9999999998,"endTime":9999999999)"), 0);
    EXPECT_EQ(push(running + R"("typeId":9,"multiplier":9)"), 0) << "a type without lots";
    EXPECT_EQ(push(running + R"("typeId":2,"multiplier":3,"asset":"plain")"), 2);
    EXPECT_EQ(push(running + R"("typeId":1,"multiplier":2.5)"), 2);
    EXPECT_EQ(push(running + R"("typeId":1,"multiplier":3,"asset":{"asset":"x","colorText":"fff","hideBest":true})"),
              1);

    EXPECT_THAT(found, SizeIs(6));
    EXPECT_EQ(found.back(), CloverKind::Billing);
    const CloverData& dressed = *clovers.GetActiveClover(CloverKind::Billing);
    EXPECT_TRUE(dressed.asset == "x" && dressed.colorText == "fff" && dressed.hideBest);
    EXPECT_EQ(clovers.GetCloverByTypeId(2)->asset, "plain");
    EXPECT_FALSE(clovers.GetActiveClover(CloverKind::EventBilling) || clovers.GetActiveClover(CloverKind(7)));
    EXPECT_TRUE(clovers.IsCloverForLot(2, "ruby_2"));
    EXPECT_FALSE(clovers.IsCloverForLot(2, "ruby_1") || clovers.IsCloverForLot(2, "nothing"));

    game.server.SetAnswer("cloverGetAll", "false");
    clovers.GetClovers();
    game.Settle();
    EXPECT_FALSE(clovers.GetActiveClover());
}

TEST(Shields, CostOnceAndCountDown)
{
    Driver game("grown");
    Offers& offers = Offers::Watch();
    ProtectionManager& shields = *Sl::Get<ProtectionManager>();
    Hold(game, {{c_premium, 230}});
    ExpectComplaint("Protection id 77 not found");
    EXPECT_FALSE(Shop().BuyProtection(77) || Shop().BuyProtection(3));
    EXPECT_EQ(offers.Shown(), "premium 20;");

    for (int twice = 0; twice < 2; ++twice)
        EXPECT_TRUE(Shop().BuyProtection(1));
    game.Settle();
    EXPECT_EQ(Held(c_premium), 130) << "the second is refused during the cooldown";
    EXPECT_NEAR(double(shields.CheckCooldown(1)), 5 * 86400, 1);
    EXPECT_EQ(shields.CheckCooldown(2), 0);

    shields.SetTimeLeft(0); // the home screen has handed the end in already
    int notified = 0;
    int ticks = 0;
    const ScopedConnection first = shields.GetNotificationSignal().Connect([&] { ++notified; });
    const ScopedConnection second = shields.GetUpdateSignal().Connect([&] { ++ticks; });
    for (int twice = 0; twice < 2; ++twice)
        shields.SetTimeLeft(gc()->GetGameInfo().GetProtectionExpireTime());
    game.Wait(3.5s);
    EXPECT_NEAR(double(shields.GetTimeLeft()), 86400 - 4, 1);
    game.Skip(25h);
    game.Wait(3s);
    EXPECT_EQ((std::vector<int64_t>{notified, ticks, shields.GetTimeLeft()}), (std::vector<int64_t>{2, 5, 0}));
}

TEST(PearlShop, SellsNothingOfTheHarbours)
{
    Driver game;
    RawPlayer thrifty = game.AddPlayer();
    EXPECT_EQ(server::ToText(thrifty.Call("shop_buy", R"({"lot":301})")), "false") << "free, but counted over there";
}

TEST(PearlShop, TakesThePriceOnlyForWhatItSends)
{
    constexpr int c_goldLot = 1, c_guardsLot = 3, c_stonesLot = 4, c_lateLot = 5;
    Driver game("grown", [](server::Turn& turn) { turn.player.resources[c_pearls] = 150; });
    PurchaseManager& shop = Purchases();
    EXPECT_THAT(LotsTable().GetAvailablePearlShopLots(), ElementsAre(4, 6, 1, 2, 3));
    ExpectComplaint("ShopLot 77 not found");
    EXPECT_EQ(shop.TryPurchaseInstant(77).status, PurchaseStatus::Refused);
    EXPECT_EQ(shop.TryPurchaseInstant(c_lateLot).status, PurchaseStatus::Refused) << "the castle is too low";

    const int64_t gold = Held(c_gold);
    EXPECT_EQ(shop.TryPurchaseInstant(c_goldLot).status, PurchaseStatus::Done);
    EXPECT_EQ(Held(c_gold), gold + 10000);

    std::vector<Gift> surprise;
    const ScopedConnection heard = shop.GetPurchaseSignal().Connect([&](auto& reward) { surprise = reward.gifts; });
    EXPECT_EQ(shop.TryPurchaseInstant(c_stonesLot).status, PurchaseStatus::Waiting);
    ExpectComplaint("purchase in progress");
    EXPECT_EQ(shop.TryPurchaseInstant(c_stonesLot).status, PurchaseStatus::Refused);
    EXPECT_EQ(Held(c_pearls), 70);
    game.Settle();
    ASSERT_THAT(surprise, SizeIs(1));

    EXPECT_EQ(shop.TryPurchaseInstant(c_guardsLot).status, PurchaseStatus::Done);
    EXPECT_EQ(shop.TryPurchaseInstant(c_guardsLot).status, PurchaseStatus::Done);
    EXPECT_EQ(shop.TryPurchaseInstant(c_stonesLot).status, PurchaseStatus::Refused) << "50 pearls are left";
    server::Player record = game.Record();
    for (const int id : {c_pearls, c_gold, surprise[0].id})
        EXPECT_EQ(Held(id), record.resources[id]) << id;
    EXPECT_EQ(gc()->GetGameInfo().GetUnits().at(c_guard), record.units[c_guard]);
    EXPECT_EQ(shop.GetPurchasesCount(c_guardsLot), 2);

    EXPECT_FALSE(shop.IsPearlShopVisited());
    shop.OnPearlTabVisited();
    EXPECT_TRUE(shop.IsPearlShopVisited());
    EXPECT_THAT(server::ToText(game.Record().settings), HasSubstr(R"("lots":[4,6,1,2,3])"));
    game.Skip(24h);
    shop.RequestShopPurchasesInfo();
    game.Settle();
    EXPECT_EQ(shop.GetPurchasesCount(c_guardsLot), 0);
    EXPECT_FALSE(shop.IsPearlShopVisited());
}
