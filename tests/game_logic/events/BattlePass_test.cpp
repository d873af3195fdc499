/*
 * Plays the battle pass through a running game and its server and compares what both hold
 * afterwards. A test starts a Driver for a named player, often changes the server's record first,
 * acts through the game's managers and then lets requests settle or time pass. Held reads the
 * game's side and game.Record() the server's. The later tests are about time: seasons that begin
 * and end, days that turn, and task progress that both sides count on their own and must not count
 * twice.
 */
#include "battle_pass/BattlePassManager.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "server/rules/events/Tasks.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/JavaSide.h"

namespace
{
constexpr int c_points = 340;

TEST(BattlePass, RewardsAreTakenOnceAndOnlyWhenEarned)
{
    Driver game("grown");
    ASSERT_EQ(BattlePass().GetTh(), 3);
    EXPECT_TRUE(BattlePass().HasNewEvent());
    BattlePass().SetNewEventShown();
    EXPECT_FALSE(BattlePass().HasNewEvent());
    EXPECT_EQ(BattlePass().GetUnfarmedRewardAmount(), 2);
    EXPECT_TRUE(BattlePass().HasRewardMarker());

    SignalLog collected(BattlePass().GetRewardConnection());
    EXPECT_TRUE(BattlePass().CollectReward(201));
    EXPECT_FALSE(BattlePass().CollectReward(201));
    EXPECT_TRUE(BattlePass().CollectReward(202));
    // The game answers this itself, from what it has already booked, before the server has replied
    // to the first request.
    EXPECT_FALSE(BattlePass().CollectReward(203)) << "one is on its way";
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(collected.Take(), (std::vector{201, 202}));
    EXPECT_EQ(BattlePass().GetUnfarmedRewardAmount(), 0);

    // Without the gold pass the server refuses this one. After the answers are in, the game must
    // not list it as taken, and the record still has just 201 and 202.
    BattlePass().CollectReward(209); // of the gold line
    game.Settle();
    EXPECT_FALSE(BattlePass().GetFarmedRewards().contains(209));
    EXPECT_EQ(game.Record().passRewards.size(), 2u);

    BattlePass().BuyResource(200);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(c_points), 200);
    EXPECT_EQ(BattlePass().GetUnfarmedRewardAmount(), 1);
    EXPECT_FALSE(BattlePass().HasRewardMarker()) << "what he bought he has seen";
}

TEST(BattlePass, ARewardIsNewAlsoAfterOthersWereTaken)
{
    Driver game("grown");
    // Showing the tab makes the two open rewards known. Both are then taken, so a remembered count
    // of seen rewards would be too high to notice the next one.
    BattlePass().OnRewardTabShowed();
    EXPECT_FALSE(BattlePass().HasRewardMarker());
    for (const int lotId : {201, 202})
        BattlePass().CollectReward(lotId);
    game.Settle();
    game.Give({{c_points, 100}});
    EXPECT_TRUE(BattlePass().HasRewardMarker());
}

TEST(BattlePass, TheGoldPassArrivesThoughTheGameSyncsMeanwhile)
{
    Driver game({.player = "grown", .java = true});
    JavaSide::Set("answer.purchase", "buy");
    game.Until([] { return Store().IsPopulated(); });
    BattlePass().BuyGoldPass();
    // A reset in the middle of the purchase stands for a sync that reloads the tasks. The
    // transaction has to survive it, or the pass would be paid for and not shown.
    Perks().Reset();
    ASSERT_TRUE(BattlePass().IsTransactionInProgress());
    game.Until([] { return !BattlePass().IsTransactionInProgress(); });
    EXPECT_SAME_RESOURCES(game);
    // Twice the two that are open without the pass, as the gold line now gives its rewards too.
    EXPECT_EQ(BattlePass().GetUnfarmedRewardAmount(), 4);
}

TEST(BattlePass, DaysTurnAndTheSeasonLeavesItsBank)
{
    Driver game("grown", [](server::Turn& turn) {
        server::SetTaskProgress(turn, 101, 1000);
        turn.player.passBank[c_resourceGold] = 700;
    });
    EXPECT_TRUE(BattlePass().HasTaskMarker());
    BattlePass().SetAllTasksShown();
    EXPECT_FALSE(BattlePass().HasTaskMarker());
    // The first call only asks the server; its result isn't used. The bank can be read once the
    // answer has settled.
    BattlePass().GetBank();
    game.Settle();
    EXPECT_EQ(BattlePass().GetBank(), (ResourceMap{{c_resourceGold, 700}}));

    const int64_t dayEnd = BattlePass().GetDayEnd();
    game.Skip(24h);
    // The day's end moves on by exactly one day, 86,400 seconds, and the task that was finished
    // starts afresh.
    EXPECT_EQ(BattlePass().GetDayEnd(), dayEnd + 24 * 3600);
    EXPECT_FALSE(Perks().GetTaskState(101)->IsFinished());

    // Five seconds past the end, so that the season is over on both sides. The game then holds no
    // event and no points, and the bank waits as a message.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(BattlePass().GetEventEnd()) + 5));
    EXPECT_EQ(BattlePass().GetEventId(), 0);
    EXPECT_EQ(Held(c_points), 0);
    ASSERT_TRUE(BattlePass().HasBankMessages());
    const int64_t gold = Held(c_resourceGold);
    BattlePass().FarmBankMessages();
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(c_resourceGold), gold + 700);

    // There is a gap between two seasons; an hour later the next one runs and is new again.
    game.Skip(1h);
    EXPECT_NE(BattlePass().GetEventId(), 0);
    EXPECT_TRUE(BattlePass().HasNewEvent());
}

// Level 2 is one below the castle level 3 at which the tests see the pass begin.
void HasLowCastle(server::Turn& turn)
{
    std::ranges::find(turn.player.buildings, c_castle, &server::Building::typeId)->level = 2;
}

void RaiseCastle(Driver& game)
{
    game.Give({{c_resourceGold, 10'000'000}, {c_resourceFood, 10'000'000}, {c_resourceStarMoney, 10'000}});
    Home().UpgradeBuilding(GameBuildingHelpers::GetCastle(), 0, false, 0);
    // The upgrade has to reach the server before it can be sped up; the star money given above
    // pays for that.
    game.Settle();
    Shop().AccelerateItem(GameBuildingHelpers::GetCastle());
    game.Settle();
}

TEST(BattlePass, BeginsWhenTheCastleIsHighEnough)
{
    Driver game("beginner", HasLowCastle);
    EXPECT_FALSE(game.Sees("BattlePassGUI"));
    RaiseCastle(game);
    game.See("BattlePassGUI");
    EXPECT_EQ(BattlePass().GetTh(), 3);
}

TEST(BattlePass, BeginsWithTheNextSeasonForACastleThatWasRaisedBeforeIt)
{
    Driver game("beginner", HasLowCastle);
    const auto skipTo = [&](int64_t time) { game.Skip(Driver::Seconds(gc()->GetTimeLeft(time))); };
    // Ten seconds after the end lies in the gap between seasons, so the castle rises while there
    // is nothing to begin.
    skipTo(IPromoEvents::Get().GetCurrentEvent(PromoTypes::BattlePass)->end + 10);
    RaiseCastle(game);
    EXPECT_EQ(BattlePass().GetEventId(), 0);
    skipTo(IPromoEvents::Get().GetNearestEvent(PromoTypes::BattlePass, true, false)->start + 10);
    EXPECT_EQ(BattlePass().GetTh(), 3);
}

TEST(BattlePass, BeginsAlsoWhenTheServerNoticesItLate)
{
    Driver game("grown");
    const auto skipTo = [&](int64_t time) { game.Skip(Driver::Seconds(gc()->GetTimeLeft(time))); };
    skipTo(BattlePass().GetEventEnd() + 10);
    // A copy, since the calendar may change its entries while the time is skipped below.
    const EventScheduleInfo next = *IPromoEvents::Get().GetNearestEvent(PromoTypes::BattlePass, true, false);
    // A canned answer without tasks or pass plays a server that hasn't noticed the new season when
    // the game asks at its start.
    game.server.SetAnswer("perkTask_update", R"({"perkTasks":[],"battlePass":{}})");
    skipTo(next.start + 5);
    EXPECT_EQ(BattlePass().GetEventId(), 0);
    game.server.SetAnswer("perkTask_update", "");
    // The game has to ask again by itself: nothing but time passes here, and 20 seconds must be
    // enough.
    game.Skip(20s);
    EXPECT_EQ(BattlePass().GetEventId(), next.eventId);
}

TEST(BattlePass, TasksThatWereSeenMarkNothing)
{
    Driver game("grown", [](server::Turn& turn) {
        server::SetTaskProgress(turn, 101, 1000);
        // This is what tells a seen task from a new one. The same progress without it raises the
        // marker, as the test of the turning day shows.
        turn.player.tasks[101].clientData = 1;
    });
    EXPECT_FALSE(BattlePass().HasTaskMarker());
}

constexpr int c_spendingTask = 104; // 3000 food a day

/// The server's day may have turned before the game hears of it: then what it reports finishes the task once more.
TEST(BattlePass, TheServersCountOfPointsHolds)
{
    Driver game("grown");
    const auto spend = [](int64_t food) { gc()->GetGameInfo().RemoveResources({{c_resourceFood, food}}); };
    spend(3000);
    const int64_t points = game.Record().resources[c_points];
    EXPECT_EQ(Held(c_points), points);

    // Without its entry the task starts from nothing on the server, as after a new day, while the
    // game still has its 3000.
    game.OnServer([](server::Turn& turn) { turn.player.tasks.erase(c_spendingTask); });
    // One more food is enough: the game's count is already past 3000, so the server finishes the
    // task again and adds 15 points.
    spend(1);
    EXPECT_EQ(game.Record().resources[c_points], points + 15);
    // The game didn't expect those 15 points, and must hold them at the latest when its own day
    // has turned.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(BattlePass().GetDayEnd()) + 5));
    EXPECT_EQ(Held(c_points), points + 15);
}

constexpr int c_trainingTask = 101; // 40 units a day

/// So many fighters of 20 seconds each are in training, and the task lacks so many.
void Train(Driver& game, int fighters, int lacking)
{
    // With 11 lacking, the progress is set to 40 - 11 = 29.
    Tell(game, [=](server::Turn& turn) { turn.player.tasks[c_trainingTask].progress = 40 - lacking; });
    for (int i = 0; i < fighters; ++i)
        Armies().Enqueue(1, c_fighter, false, false);
    Armies().Flush();
}

TEST(BattlePass, WhatWasFinishedOnAVisitIsKnownAtHome)
{
    constexpr int c_soldiers = 101;
    Driver game("grown");
    Scenes().VisitVillage(game.AddPlayer("beginner").id);
    game.See("VisitGuiLayer");
    // The task is finished on the server while the game shows another village; coming home must
    // bring both the marker and the points.
    game.OnServer([](server::Turn& turn) { server::SetTaskProgress(turn, c_soldiers, 40); });
    game.Tap("T_HOME");
    game.ComeHome();
    EXPECT_TRUE(BattlePass().HasTaskMarker());
    EXPECT_SAME_RESOURCES(game);
}

TEST(BattlePass, UnitsThatTheServerHasCountedAreNotCountedAgain)
{
    Driver game("grown", ReadyToTrain);
    const int64_t points = Held(c_points);
    // The task stands at 29, and ten fighters bring it to 39, one short. Were even one of them
    // counted twice, the task would finish and pay.
    Train(game, 10, 11);
    game.Skip(5min); // the game catches up one unit a second
    // An update arrives while the game is still catching up, so it already includes units that the
    // game has yet to see. The 15 seconds then let it finish all ten.
    game.Give({});
    game.Wait(15s);
    EXPECT_EQ(Perks().GetTaskState(c_trainingTask)->progress, 39);
    EXPECT_EQ(Held(c_points), points);

    // From 39 a single fighter finishes the task. He needs 20 seconds, and 22 are waited.
    Train(game, 1, 1);
    game.Wait(22s);
    EXPECT_EQ(Held(c_points), points + 20);
    EXPECT_SAME_RESOURCES(game);
}

TEST(BattlePass, AUnitCountsForTheDayOnWhichItWasReady)
{
    Driver game("grown", ReadyToTrain);
    // With 70 seconds left, fighters are ready after 20, 40 and 60 seconds; the fourth needs 80
    // and falls into the next day.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(BattlePass().GetDayEnd()) - 70));
    const int64_t points = Held(c_points);
    // The task stands at 36, so the three of the old day bring it to 39 and pay nothing. The other
    // seven count for the new day, which starts at zero.
    Train(game, 10, 4);
    game.Skip(1h);
    game.Give({});
    EXPECT_EQ(Perks().GetTaskState(c_trainingTask)->progress, 7);
    EXPECT_EQ(Held(c_points), points) << "yesterday's three were one too few";
}
} // namespace
