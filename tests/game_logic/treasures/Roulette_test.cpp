#include "game_logic/treasures/RouletteManager.h"
#include "promo_actions/PromoActionsManager.h"
#include "server/Calendar.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/Driver.h"

namespace
{
using enum rpc::RouletteManager::SpinType;

TEST(Roulette, SpinsForFreeAndForPremium)
{
    Driver game("grown");
    auto& roulette = Roulette();
    Heard spun(roulette.GetOnSpinResult());
    ASSERT_TRUE(roulette.IsRouletteInfoInited());
    EXPECT_EQ(roulette.GetFreeSpinsLeft(), 1);

    for (int i = 0; i < 2; ++i)
    {
        roulette.CheckAndSpin(1, FreeSpin);
        EXPECT_SAME_RESOURCES(game);
    }
    EXPECT_EQ(spun.count, 1);
    EXPECT_EQ(spun.Value().rewards.size(), 1u);
    roulette.SpinNTimes(1, FreeSpin);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_TRUE(spun.Value().rewards.empty()) << "refused";

    const int64_t premium = Held(0);
    const int jackpot = roulette.GetCurrentJackpot();
    roulette.CheckAndSpin(-1, PaidSpin);
    roulette.CheckAndSpin(roulette.GetMultiSpinCount(), PaidSpin);
    EXPECT_EQ(Held(0), premium - 300);
    EXPECT_EQ(game.Sent("event_roulette_spin").back(), R"({"count":10,"isPayed":true})");
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(gc()->GetGameInfo().GetUnits(), game.Record().units);
    EXPECT_NE(roulette.GetCurrentJackpot(), jackpot);

    roulette.CheckAndSpin(1000, PaidSpin);
    EXPECT_EQ(game.Sent("event_roulette_spin").size(), 3u) << "too dear";
    game.Skip(24h);
    EXPECT_TRUE(roulette.IsFreeSpinAvailable());
}

TEST(Roulette, HearsOfTheNextEventWithoutANewStart)
{
    Driver game("grown");
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(Roulette().GetPromoInfo()->end) + 5));
    const size_t asked = game.Sent("event_roulette_info").size();
    game.Skip(50min);
    EXPECT_EQ(game.Sent("event_roulette_info").size(), asked);
    game.Skip(21min);
    EXPECT_EQ(game.Sent("event_roulette_info").size(), asked + 1);
}

TEST(Roulette, WaitsForItsEventAndHearsOfTheJackpot)
{
    Driver game({.player = "grown", .time = server::CurrentEventInterval(Driver::Options().time).end + 1});
    auto& roulette = Roulette();
    roulette.CheckAndSpin(1, PaidSpin);
    game.Skip(50min);
    EXPECT_FALSE(roulette.IsRouletteInfoInited());
    EXPECT_TRUE(game.Sent("event_roulette_spin").empty());
    game.Skip(21min);
    EXPECT_TRUE(roulette.IsFreeSpinAvailable());

    Heard sum(roulette.GetOnJackpotSumChanged());
    Heard winner(roulette.GetOnJackpotWinnerChanged());
    for (const char* body : {R"({"jackpot":7777})", R"({"jackpot":7777})", "{}"})
        game.server.Push("event.roulette.jackpotSpam", body);
    game.server.Push("event.roulette.winnerChange", R"({"winner":{"id":5,"villageCaption":"Lucky","jackpot":90}})");
    game.Settle();
    EXPECT_EQ(sum.count, 1);
    EXPECT_EQ(roulette.GetCurrentJackpot(), 7777);
    EXPECT_EQ(winner.Value(), (rpc::RouletteManager::JackpotWinnerInfo{"5", "Lucky", 123, 90}));
}
} // namespace
