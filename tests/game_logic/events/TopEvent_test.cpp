/*
 * Plays the top event from the player's side: a driver runs the game against a server whose player
 * record can be changed beforehand, and the tests compare what the client's managers say with that
 * record. Time is moved by hand with Skip, then Wait, Settle or Until lets the answers come in
 * before they are checked. Signal listeners are set up ahead of the call they listen to, or the
 * signal would be missed.
 */
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/mail/MessageManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/GameBuilding.h"
#include "server/rules/Village.h"
#include "server/rules/events/TopEvent.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/JavaSide.h"
#include "top_event/ElixirSaleManager.h"
#include "top_event/TopEventManager.h"

#include "schemas/topEvent_generated.h"

#include <gmock/gmock.h>

namespace
{
constexpr int c_pavilion = 80;
constexpr int c_permit = 348;
constexpr int c_guard = 4;

// Returns a change that runs on the server's turn. The building goes in first, so that
// TurnTopEvent already sees it, and the event's level is written last, so that it matches the
// building whatever TurnTopEvent leaves there.
Driver::Change WithPavilion(int level)
{
    return [level](server::Turn& turn) {
        turn.player.buildings.push_back(server::FinishedBuilding(turn.game.data, server::NextBuildingId(turn.player),
                                                                 c_pavilion, level, {1, 1}, turn.now));
        // A permit held from before would make the later check for exactly one new permit
        // meaningless.
        turn.player.resources.erase(c_permit);
        server::TurnTopEvent(turn);
        turn.player.topEvent.level = level;
    };
}

TEST(TopEvent, TheBuildingIsRaisedAndGivesGifts)
{
    Driver game("largest", WithPavilion(4));
    ASSERT_TRUE(TopEvent().GetEventBuilding());
    EXPECT_EQ(TopEvent().GetEventVillageObjectsCount(), 3);
    SignalLog upgraded(TopEvent().GetBuildingUpgradedConnection());
    // Two calls raise the chance and the third is refused, since the chance has reached 1 by then.
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_EQ(TopEvent().CheckAndEnlargeChance(), i < 2) << "until success is certain";
        EXPECT_SAME_RESOURCES(game);
    }
    EXPECT_EQ(TopEvent().GetTopEventInfo().chance, 1);
    EXPECT_TRUE(TopEvent().CheckAndUpgradeTopEventBuilding());
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(upgraded.Take<1>(), std::vector{5});
    EXPECT_EQ(TopEvent().GetEventBuilding()->GetLevel(), 5);
    EXPECT_EQ(TopEvent().GetMyTopPlace(), 1);

    SignalLog rewarded(TopEvent().GetRewardSignal());
    // The signal comes even when nothing is due, with an empty list of gifts.
    TopEvent().FarmTopEventBuilding(0);
    game.Settle();
    EXPECT_TRUE(rewarded.Take().at(0).empty()) << "not due";
    TopEvent().FarmTopEventBuilding(10);
    TopEvent().GetEventVillageObjects(); // the answer still counts what he gathers now
    TopEvent().FarmEventVillageObjects();
    TopEvent().GetPromoReward();
    game.Wait(1s);
    // The Take above emptied the log, so both signals belong to the calls made since.
    EXPECT_EQ(rewarded.TakeCount(), 2u);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(gc()->GetGameInfo().GetUnits(), game.Record().units);
    EXPECT_FALSE(TopEvent().GetTopEventInfo().firstEventAvailable);
    EXPECT_EQ(TopEvent().GetEventVillageObjectsCount(), 0);

    EXPECT_TRUE(TopEvent().GetContestReward(4, 50));
    EXPECT_FALSE(TopEvent().GetContestReward(4, 40'000));
}

TEST(TopEvent, APrizeMayBeOfAnyKind)
{
    Driver game;
    TopEventManager::Rewards prizes;
    // The gifts are told apart by amount alone and may come in any order, so the three amounts
    // have to differ.
    TopEventManager::ReadRewards(prizes, JsonHelper::FromString(R"({"reward": {
        "starmoney": 25, "consumables": [{"id": 4, "amount": 1}], "resource": [{"id": 2, "amount": 7}]}})"));
    EXPECT_THAT(prizes,
                testing::UnorderedElementsAre(testing::Field(&Gift::amount, 25), testing::Field(&Gift::amount, 1),
                                              testing::Field(&Gift::amount, 7)));
}

TEST(TopEvent, EndsWithOnePrizeAndStartsAgain)
{
    Driver game("largest", WithPavilion(3));
    const int64_t premium = Held(0);
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 2));
    game.Wait(2s);
    EXPECT_FALSE(TopEvent().IsEnabled());
    EXPECT_FALSE(TopEvent().GetEventBuilding());
    EXPECT_EQ(Held(0), premium);

    const auto guards = [] { return utils::FindOrDefault(gc()->GetGameInfo().GetUnits(), c_guard); };
    const int before = guards();
    // The notices are fetched twice: a prize given at reading would move the guards here, and one
    // counted twice would later give more than 5.
    for (int i = 0; i < 2; ++i)
    {
        Mail().GetNotices();
        game.Settle();
    }
    ASSERT_TRUE(TopEvent().CanShowRewardDialog());
    EXPECT_EQ(TopEvent().GetTournamentRewards().place, 1);
    EXPECT_EQ(guards(), before) << "reading the mail gives nothing";
    TopEvent().ConsumeTournamentRewards();
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(guards(), before + 5);

    game.Skip(1h);
    game.Wait(2s);
    EXPECT_EQ(Held(c_permit), 1);
    EXPECT_EQ(game.Record().resources[c_permit], 1);
    EXPECT_EQ(TopEvent().GetTopEventInfo().level, 1);
}

TEST(TopEvent, TheStoreSellsLevelsAndElixir)
{
    const auto prepare = [](server::Turn& turn) {
        WithPavilion(1)(turn);
        turn.player.topEvent.offersUpgrade = true;
    };
    Driver game({.player = "largest", .prepare = prepare, .java = true});
    JavaSide::Set("answer.purchase", "buy");
    IStoreController& store = Store();
    game.Until([&] { return store.IsPopulated(); });
    Heard upgraded(TopEvent().GetBuildingUpgradedConnection());
    store.BuyLot("festival_upgrade");
    game.Until([&] { return upgraded.count > 0; });
    EXPECT_EQ(TopEvent().GetEventBuilding()->GetLevel(), 11);

    ElixirSaleManager& sale = *Sl::Get<ElixirSaleManager>();
    EXPECT_FALSE(sale.GetActiveSale());
    game.Skip(3h);
    ASSERT_TRUE(sale.GetActiveSale());
    Heard bought(sale.GetTransactionSignal());
    store.BuyLot("festival_elixir");
    game.Until([&] { return bought.count > 0; });
    // Buying ends the sale; six hours and two seconds later it is active again.
    EXPECT_FALSE(sale.GetActiveSale());
    game.Skip(6h + 2s);
    EXPECT_TRUE(sale.GetActiveSale());
}

TEST(TopEvent, ATopThatNeverGrowsIsNotAskedForAgainAndAgain)
{
    Driver game("largest");
    ExpectComplaint("some places are missing");
    // The answer promises 250 places but names two, so asking for the rest would go on and on if
    // the shortfall weren't remembered.
    game.server.SetAnswer("topEventTourney", R"({"result":[{"place":2},{"place":1}],"maxPlace":250})");
    TopEvent().GetTop(false, true);
    TopEvent().GetTop(false, true);
    EXPECT_EQ(game.Sent("topEventTourney").size(), 2u);
    EXPECT_EQ(TopEvent().GetTopData().size(), 2u);
    // This one call sends two requests, which brings the total from 2 to 4, and then it stops.
    TopEvent().GetTop(true, false);
    EXPECT_EQ(game.Sent("topEventTourney").size(), 4u) << "the refusal was remembered";
}

TEST(TopEvent, TheElixirsOfferHearsOfEveryEndOfItsPurchase)
{
    Driver game({.player = "largest", .java = true});
    IStoreController& store = Store();
    game.Until([&] { return store.IsPopulated(); });
    ElixirSaleManager& sale = *Sl::Get<ElixirSaleManager>();
    SignalLog ended(sale.GetTransactionSignal());
    // Buys a lot with the given answer and returns the ends that the sale reported meanwhile. It
    // waits for the store's signal, not the sale's, because the sale stays silent about a lot that
    // isn't its own.
    const auto buy = [&](const char* lot, const char* answer) {
        JavaSide::Set("answer.purchase", answer);
        Heard answered(store.GetLotBoughtSignal());
        store.BuyLot(lot);
        game.Until([&] { return answered.count > 0; });
        return ended.Take();
    };
    game.Skip(3h);
    EXPECT_EQ(buy("festival_tokens_1", "cancel").size(), 0u);
    EXPECT_EQ(buy("festival_elixir", "cancel"), std::vector{false});
    EXPECT_TRUE(sale.GetActiveSale());
    ExpectComplaint("No such lot");
    EXPECT_EQ(buy("", "cancel"), std::vector{false});

    game.Skip(12h);
    ASSERT_FALSE(sale.GetActiveSale());
    // The purchase still succeeds and is reported after the sale has run out.
    EXPECT_EQ(buy("festival_elixir", "buy"), std::vector{true});
}

TEST(TopEvent, ABuildingThatCostsNoPermitLeavesThePremiumCurrencyAlone)
{
    // The resource table is emptied once the game is running, so that clearing the event finds no
    // permit to charge for.
    Driver game("largest", WithPavilion(1));
    *Lib::Loc::Get<Lib::ResourceLib>() = {};
    const int64_t premium = Held(0);
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 2));
    game.Wait(2s);
    EXPECT_EQ(game.Sent("topEventClear").size(), 1u);
    EXPECT_EQ(Held(0), premium);

    // With no premium currency left, a wrong charge at the next start would show as a balance
    // other than 0.
    game.Give({{0, -premium}});
    game.Skip(1h);
    game.Wait(2s);
    ASSERT_TRUE(TopEvent().IsEnabled());
    EXPECT_EQ(Held(0), 0);
}
} // namespace
