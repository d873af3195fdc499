/*
 * Checks that the client's training queues, which run ahead of the server's answers, end up with
 * the same numbers as the server's record. A test prepares the player's state on the server, taps
 * through ArmyManager, lets time pass, and compares counts, order and resources with
 * ExpectSameBooks. Wait plays time through, whereas Skip jumps over it, so both the running and
 * the catching-up paths are covered. The expected times and sums follow from the sample rules: a
 * fighter takes 20 s and 25 food, an archer 25 s and 50, a guard 120 s and 250.
 */
#include "common/utils/JsonHelper.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "tests/game_logic/army/Sample.h"

#include <rapidjson/document.h>

namespace
{
using Status = ArmyManager::Status;
using Texts = std::vector<std::string>;
constexpr int c_quickTraining = 1; // halves the time for an hour, for 30 rubies

// Taps one item at a time, as a player would. A failed assertion leaves this helper but not the
// test that called it.
void Train(int army, int typeId, int count = 1, bool isSpell = false)
{
    while (count-- > 0)
        ASSERT_EQ(Armies().Enqueue(army, typeId, isSpell, true), Status::Ok);
}

/// Seconds from a moment until so many are ready, played frame by frame.
int SecondsUntilReady(Driver& game, int start, int army, int unitId, int count)
{
    game.Until([=] { return Armies().GetUnitInfo(army, unitId).ready >= count; }, 300s);
    return gc()->GetTime(0) - start;
}

// Sends the gathered taps before it reads the record; otherwise the server would lack what the
// client has already booked.
void ExpectSameBooks(Driver& game)
{
    Armies().Flush();
    const server::Player player = game.Record();
    for (const int army : {1, 2})
    {
        for (const bool isSpell : {false, true})
        {
            const ArmyTypeInfo& ours = Armies().GetArmy(army).GetTypeInfo(isSpell);
            // Army ids 1 and 2 become the indexes 0 and 1.
            const server::Army& record = player.armies[army > 1];
            std::vector<int> order;
            for (const server::ArmyItem& item : (isSpell ? record.spells : record.units).items)
            {
                order.push_back(item.id);
                const ArmyItemInfo& held = ours.Get(item.id);
                EXPECT_EQ(std::tuple(held.ready, held.Queued(), held.missing),
                          std::tuple(item.ready, item.queued, item.Missing()))
                    << "army " << army << ", type " << item.id;
            }
            // The loop above walks the server's items, so a type that the client alone holds shows
            // up here, as a longer order.
            EXPECT_EQ(ours.GetOrder(), order);
        }
    }
    EXPECT_EQ(Armies().GetAutoReplenish(), player.autoReplenish);
    EXPECT_SAME_RESOURCES(game);
}
} // namespace

TEST(TrainingBoost, ShortensOnlyThePartOfAnItemThatItCovers)
{
    constexpr int64_t now = 1'781'085'600'000;
    // At a factor of 0.25, a boost with 10 s left does 40 s of work, and the other 60 s run at
    // normal speed: 10 + 60 = 70. From 25 s on it covers the whole item. The last case needs its
    // 64-bit literal, as 30 days in milliseconds don't fit into 32 bits.
    const struct
    {
        int64_t boostLeft;
        int64_t duration;
    } cases[] = {{-1, 100'000},    {0, 100'000},     {10'000, 70'000},
                 {25'000, 25'000}, {30'000, 25'000}, {30 * 86'400'000LL, 25'000}};
    for (const auto& [boostLeft, duration] : cases)
    {
        const TrainingBoost boost{now + boostLeft, 0.25f};
        EXPECT_EQ(boost.GetDuration(100'000, now), duration) << boostLeft;
        // GetWork is the inverse: over the computed duration it has to give back the full 100 s of
        // work.
        EXPECT_EQ(boost.GetWork(now, now + duration), 100'000) << boostLeft;
    }
}

TEST(Training, GathersTapsAndTrainsInTheOrderOfThePreset)
{
    Driver game("grown", ReadyToTrain);
    std::vector<int> trained;
    const ScopedConnection watch = gc()->GetUnitCountChangedSignal().Connect([&](const UnitBreeder& units) {
        if (units.kind == UnitBreeder::FromBuilding)
            trained.push_back(units.unitId);
    });
    Heard resets(Armies().GetResetConnection());
    Heard items(Armies().GetItemChangedConnection());
    const int start = gc()->GetTime(0);
    Train(1, c_archer);
    Train(1, c_fighter, 2);
    Train(1, c_archer);
    // The first tap on a type resets the list, a repeated one changes an item: two types and two
    // repeats.
    EXPECT_EQ(std::pair(resets.count, items.count), std::pair(2, 2));
    EXPECT_EQ(Held(c_food), 10'000 - 150);
    EXPECT_EQ(Armies().GetCurrentCapacity(1, false), 4);
    // Two archers at 25 s and two fighters at 20 s make 90.
    EXPECT_EQ(Armies().GetActiveQueueTime(), 90);
    EXPECT_FALSE(Armies().HaveArmy());

    EXPECT_EQ(game.Sent("enqueueArmyItem").size(), 2u) << "the first of each type leaves at once";
    game.Wait(3.5s);
    EXPECT_EQ(game.Sent("enqueueArmyItem").back(),
              R"({"armyId":1,"units":[{"typeId":1,"amount":1},{"typeId":2,"amount":1}]})");

    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_archer, 2), 50, 1);
    game.Wait(10s);
    // The archers took 50 s, so the first fighter is 10 s into its 20.
    EXPECT_NEAR(Armies().GetActiveItemProgress(1, false), 0.5, 0.02);
    ExpectSameBooks(game);
    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_fighter, 2), 90, 1);
    // The taps came as archer, fighter, fighter, archer, but all of one type are trained before
    // the next begins.
    EXPECT_EQ(trained, (std::vector{c_archer, c_archer, c_fighter, c_fighter}));
    EXPECT_EQ(Armies().GetArmyState(1), ArmyState::Idle);
    EXPECT_TRUE(Armies().HaveArmy());
    ExpectSameBooks(game);
}

TEST(Training, TheSecondArmyWaitsForBothListsOfTheFirst)
{
    Driver game("grown", ReadyToTrain);
    const int start = gc()->GetTime(0);
    Train(1, c_fighter);
    Train(1, c_lightning, 1, true);
    Train(2, c_archer, 2);
    EXPECT_EQ(Armies().GetArmyState(2), ArmyState::Waiting);
    EXPECT_EQ(Armies().ArmyQueueFullTime(2, false), 50);
    EXPECT_EQ(Armies().Accelerate(2, false), Status::NotRunning);

    // The fighter was done after 20 s, but the spell needs 300. The unit list is empty and the
    // first army still holds the turn.
    game.Skip(290s);
    game.Wait(1s);
    EXPECT_EQ(Armies().GetActiveArmyId(), 1);
    EXPECT_EQ(Armies().GetActiveQueueTime(false), 0);
    ExpectSameBooks(game);
    // 300 s for the spell, then 25 for the archer.
    EXPECT_NEAR(SecondsUntilReady(game, start, 2, c_archer, 1), 325, 1);
    ExpectSameBooks(game);
}

TEST(Training, ABoostEndsInTheMiddleOfTheQueue)
{
    Driver game("grown", ReadyToTrain);
    Tell(game, [](server::Turn& turn) { turn.player.boosts = {{1, 0, c_quickTraining, turn.now + 90}}; });
    Train(1, c_guard, 3);
    Armies().Flush();
    // Three guards at 120 s each; the running boost doesn't lower this figure.
    EXPECT_EQ(Armies().GetActiveQueueTime(), 360) << "work, not time";
    EXPECT_EQ(Armies().BuyBoost(-1), Status::NothingToDo);

    // 60 s for the first; the boost's last 30 s do half of the second.
    const int start = int(Armies().GetBoostEndTS()) - 90;
    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_guard, 1), 60, 1);
    // By 90 s the second guard has 60 s of its work done, and the other 60 run unboosted: 150. The
    // third adds a full 120, which gives 270.
    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_guard, 2), 150, 1);
    EXPECT_NEAR(game.Record().armies[0].units.activeEnd / 1000 - start, 270, 1);
    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_guard, 3), 270, 1);
}

TEST(Training, ABoughtBoostHurriesTheItemInTrainingAndASpeedUpEndsAll)
{
    Driver game("grown", ReadyToTrain);
    const int start = gc()->GetTime(0);
    const int64_t rubies = Held(c_premium);
    Train(1, c_guard, 4);
    Train(2, c_fighter);
    game.Wait(40s);
    ASSERT_EQ(Armies().BuyBoost(-1), Status::Ok);
    // After 40 s the guard has 80 s of work left, which the boost halves to 40.
    EXPECT_NEAR(game.Record().armies[0].units.activeEnd / 1000 - start, 80, 1);
    EXPECT_EQ(Held(c_premium), rubies - 10);
    EXPECT_NEAR(SecondsUntilReady(game, start, 1, c_guard, 1), 80, 1);

    game.Wait(15s);
    const int price = Armies().GetAccelerateStarmoney(1);
    // The second guard has had 15 s at double speed, so 480 - 120 - 30 = 330 s remain. The price
    // goes by work, not by the shorter boosted time.
    EXPECT_EQ(price, ShopController::TimeToStarmoney(330));
    ASSERT_EQ(Armies().Accelerate(1, true), Status::Ok);
    EXPECT_EQ(Armies().GetReadyCapacity(1, false), 20);
    // The speed-up empties the first army's queue, and the waiting army takes its turn without a
    // further call.
    EXPECT_EQ(Armies().GetActiveArmyId(), 2);
    ExpectSameBooks(game);
    EXPECT_EQ(Held(c_premium), rubies - 10 - price);
}

TEST(Training, CatchesUpAfterMinutesAndAfterANight)
{
    Driver game("grown", ReadyToTrain);
    Train(1, c_guard, 2);
    Train(2, c_guard, 4);
    Armies().Flush();
    game.Skip(400s); // the first army ended at 240, the second's first guard at 360
    game.Wait(2s);
    EXPECT_EQ(Armies().GetUnitInfo(2, c_guard).ready, 1);
    ExpectSameBooks(game);

    // The last guard is due at 240 + 4 * 120 = 720 s, so all four are ready on return.
    game.LeaveFor(8h);
    game.ComeHome();
    EXPECT_EQ(Armies().GetUnitInfo(2, c_guard).ready, 4);
    ExpectSameBooks(game);
}

TEST(Training, ABoostThatEndedDuringABreakHasCountedUpToItsEnd)
{
    Driver game("grown", ReadyToTrain);
    Tell(game, [](server::Turn& turn) { turn.player.boosts = {{1, 0, c_quickTraining, turn.now + 100}}; });
    // More than the 20 that can finish, so the queue doesn't run dry. The Wait below stays under
    // 20 s, or a 21st would be ready.
    Train(1, c_fighter, 30);
    Armies().Flush();
    game.Skip(300s); // ten with the boost and ten without
    game.Wait(8s);
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).ready, 20);
    ExpectSameBooks(game);
}

TEST(Training, TheTypeTappedFirstBeginsOnTheServerToo)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        // Both types already stand in the preset with the fighter in front, and nothing is queued.
        turn.player.armies[0].units.items = {{.id = c_fighter, .wanted = 1, .ready = 1},
                                             {.id = c_archer, .wanted = 1, .ready = 1}};
    });
    Train(1, c_archer);
    Train(1, c_fighter);
    // The archer is ready after 25 s if it goes first. Behind the fighter it would need 45 and
    // fail the check.
    game.Wait(30s);
    EXPECT_EQ(Armies().GetUnitInfo(1, c_archer).ready, 2);
    ExpectSameBooks(game);
}

TEST(Training, AnEndLongPastCountsOnlyWhenTheServerSaysSo)
{
    Driver game("grown", ReadyToTrain);
    Train(1, c_fighter);
    game.Settle();
    int reported = 0;
    const ScopedConnection watch = gc()->GetUnitCountChangedSignal().Connect(
        [&](const UnitBreeder& units) { reported += units.kind == UnitBreeder::FromBuilding; });
    // The end lies far back, so the client doesn't report the fighter as trained. It still counts
    // as ready, and the comparison with the record confirms that.
    game.Skip(20min);
    EXPECT_EQ(reported, 0);
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).ready, 1);
    ExpectSameBooks(game);
}

TEST(ArmyCommands, RefusalsCostNothing)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.resources[c_food] = 30;
        turn.player.resources[c_premium] = 0;
        turn.player.armies[0].units.items = {{.id = c_fighter, .wanted = 26, .ready = 26}};
        turn.player.armies[1].units.items = {{.id = c_fighter, .wanted = 2, .ready = 1}};
    });
    Heard changes(Armies().GetChangedConnection());
    EXPECT_EQ(Armies().Enqueue(1, c_owl, false, false), Status::NotAvailable);
    EXPECT_EQ(Armies().Enqueue(1, c_knight, false, false), Status::NotAvailable);
    EXPECT_EQ(Armies().Enqueue(1, -7, true, false), Status::NotAvailable);
    // The guard is too dear as well, so this also shows that room is checked before means.
    EXPECT_EQ(Armies().Enqueue(1, c_guard, false, false), Status::NoCapacity);
    EXPECT_EQ(Armies().Enqueue(1, c_archer, false, false), Status::NoResources);
    // A fighter could be paid for here; the one missing from this army's preset is what bars it.
    EXPECT_EQ(Armies().Enqueue(2, c_fighter, false, false), Status::HasMissing);
    EXPECT_EQ(Armies().Remove(1, c_archer, false), Status::NothingToDo);
    EXPECT_EQ(Armies().RemoveReplenish(1, c_fighter, false), Status::NothingToDo);
    EXPECT_EQ(Armies().Replenish(1, true, false), Status::NothingToDo);
    EXPECT_EQ(Armies().BuyBoost(-1), Status::NoResources);
    // One more than are ready, none, and negative counts down to the one that can't be negated.
    for (const int count : {27, 0, -5, INT32_MIN})
        EXPECT_EQ(Armies().Donate(1, c_fighter, count), Status::NothingToDo);
    Armies().Spend(1, {{c_fighter, -5}, {999, 3}}, {});
    EXPECT_EQ(changes.count, 0);
    EXPECT_EQ(Held(c_food), 30);

    // The last 30 food pay for this fighter. With something in training, the speed-up is refused
    // for want of rubies.
    Train(1, c_fighter);
    EXPECT_EQ(Armies().Accelerate(1, false), Status::NoResources);
    ExpectSameBooks(game);
}

TEST(ArmyCommands, TheLimitOfTypesBarsOnlyANewTypeInThatArmy)
{
    Driver game("grown", ReadyToTrain);
    Lib::Loc::Get<Lib::ArmyLib>()->LoadFromJson(
        JsonHelper::FromString(R"({"rule":{"multipleArmies":{"presetLimits":{"units":2,"spells":1}}}})"));
    Train(1, c_fighter);
    Train(1, c_archer);
    // The third type is one too many. A known type, a spell and the other army all pass, and
    // removing the archer frees its place.
    EXPECT_EQ(Armies().Enqueue(1, c_guard, false, false), Status::TypeLimit);
    EXPECT_EQ(Armies().Enqueue(1, c_fighter, false, false), Status::Ok);
    EXPECT_EQ(Armies().Enqueue(1, c_lightning, true, false), Status::Ok);
    EXPECT_EQ(Armies().Enqueue(2, c_guard, false, false), Status::Ok);
    EXPECT_EQ(Armies().Remove(1, c_archer, false), Status::Ok);
    EXPECT_EQ(Armies().Enqueue(1, c_guard, false, false), Status::Ok);
    ExpectSameBooks(game);
}

TEST(ArmyCommands, TheServerTrainsOnlyWhatBuildingsRoomAndMeansAllow)
{
    Driver game("grown", ReadyToTrain);
    Train(1, c_fighter);
    game.Settle();
    // The server now has 60 food, enough for 2 of the 5 fighters tapped next. With the one before,
    // 3 remain once its state arrives.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_food] = 60; });
    Train(1, c_fighter, 5);
    Armies().RequestCake();
    game.Give({});
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).count, 3);
    ExpectSameBooks(game);

    RawPlayer cheat = game.AddPlayer("beginner");
    const auto before = game.Record(cheat.id);
    // Sent without the client's checks. None of the entries may be booked, and the negative amount
    // may not pay anything out.
    cheat.Call("enqueueArmyItem",
               R"({"armyId":2,"units":[{"typeId":3,"amount":1},{"typeId":11,"amount":1},{"typeId":1,"amount":-4}]})");
    EXPECT_TRUE(game.Record(cheat.id).armies[1].units.items.empty());
    EXPECT_EQ(game.Record(cheat.id).resources, before.resources);
}

TEST(ArmyCommands, AnAnswerThatOvertakesTapsUndoesNone)
{
    Driver game("grown", ReadyToTrain);
    int64_t most = 0;
    // Keeps the highest food seen at any state update. An answer that forgot taps would raise it
    // for a moment, even if the final figure were right.
    const ScopedConnection watch = gc()->GetGotGameInfoSignal().Connect([&] { most = std::max(most, Held(c_food)); });
    Train(1, c_fighter, 5); // the first goes out at once, the others are gathered
    game.Give({{c_gold, 1}});
    EXPECT_EQ(std::pair(Held(c_food), most), std::pair(10'000L - 125, 10'000L - 125));

    // While a state is on its way: one tap waits in the batch, one is gathered.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_food] += 1000; });
    gc()->GetSelfInfo();
    game.Step();
    Train(1, c_archer, 2);
    game.Settle();
    // 125 for the fighters and 100 for the two archers. The peak needs no reset, since 10,775 lies
    // above the earlier 9,875.
    EXPECT_EQ(std::pair(Held(c_food), most), std::pair(11'000L - 225, 11'000L - 225));

    Armies().RequestCake();
    Train(1, c_fighter, 2);
    game.Settle();
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter).count, 7);
    ExpectSameBooks(game);
}

TEST(ArmyCommands, RemovingRefundsQueuedItemsWholeAndReadyOnesInPart)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.armies[0].units.items = {{.id = c_archer, .wanted = 1, .ready = 1}};
    });
    Train(1, c_archer);
    Train(2, c_guard);
    ASSERT_EQ(Armies().Remove(1, c_archer, false), Status::Ok);
    // The queued archer's 50 came back whole, so what is gone is the guard's 250.
    EXPECT_EQ(Held(c_food), 10'000 - 250);
    EXPECT_EQ(Armies().GetActiveArmyId(), 2) << "the waiting army takes over";
    ASSERT_EQ(Armies().Remove(1, c_archer, false), Status::Ok);
    // A ready archer returns 40 of its 50.
    EXPECT_EQ(Held(c_food), 10'000 - 250 + 40);
    EXPECT_TRUE(Armies().GetOrder(1, false).empty());
    ExpectSameBooks(game);
}

TEST(Replenishing, TheAutomaticChoiceTakesInTheOtherArmyWhenThatCanBePaid)
{
    // The first army needs 1650 and the second another 100. With 1749 the choice can't be paid in
    // full, so the first army alone is refilled and 99 remain.
    const struct
    {
        bool chosen;
        int64_t food;
        bool automatic;
        int64_t left;
    } cases[] = {{true, 1750, true, 0}, {true, 1749, false, 99}, {false, 1750, false, 100}};
    for (const auto& test : cases)
    {
        Driver game("grown", [&](server::Turn& turn) {
            AfterBattles(turn);
            turn.player.resources[c_food] = test.food;
        });
        EXPECT_EQ(Armies().GetReplenishResources(1), (ResourceMap{{c_food, 1650}}));
        // Six fighters take 120 s. The spell takes 300 beside them, so the longer list decides.
        EXPECT_EQ(std::pair(Armies().GetReplenishTime(1, false), Armies().GetReplenishTime(1)), std::pair(120, 300));
        ASSERT_EQ(Armies().Replenish(1, test.chosen, true), Status::Ok);
        EXPECT_EQ(Held(c_food), test.left);
        EXPECT_EQ(Armies().GetArmyState(2), test.automatic ? ArmyState::Waiting : ArmyState::Idle);
        // The player's choice is remembered even when the food did not allow it.
        EXPECT_EQ(Armies().GetLastAutoReplenish(), test.chosen);
        EXPECT_EQ(
            game.Sent("replenishArmy"),
            Texts{
                R"({"armyId":1,"units":[{"typeId":1,"amount":6}],"spells":[{"typeId":1,"amount":1}],"autoReplenish":)" +
                std::string(test.automatic ? "true}" : "false}")});
        ExpectSameBooks(game);
    }
}

TEST(Replenishing, OnceAutomaticLossesAreRefilledWithoutACall)
{
    Driver game("grown", AfterBattles);
    // Refills both armies at once, for 1750.
    ASSERT_EQ(Armies().SetAutoReplenish(true), Status::Ok);
    ExpectSameBooks(game);
    EXPECT_TRUE(Armies().GetAutoReplenish());

    ASSERT_EQ(Armies().Spend(1, {{c_fighter, 5}}, {}), Status::Ok);
    // Five are spent but four were there, so four are queued anew for 100 food. All ten are now in
    // the queue, none ready and none missing.
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter), (ArmyItemInfo{10, 0, 0})) << "four were ready";
    EXPECT_EQ(Held(c_food), 10'000 - 1750 - 100);
    EXPECT_EQ(game.Sent("replenishArmy").size(), 1u);
}

TEST(Replenishing, ThePresetCanBeTrimmedInstead)
{
    Driver game("grown", AfterBattles);
    EXPECT_TRUE(Armies().ArmyIncomplete(1));
    ASSERT_EQ(Armies().RemoveReplenish(2, c_archer, false), Status::Ok);
    // The archer stays in the order because ready ones remain; only the missing ones are dropped.
    EXPECT_EQ(Armies().GetOrder(2, false), std::vector{c_archer});
    ASSERT_EQ(Armies().ClearReplenish(1), Status::Ok);
    EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter), (ArmyItemInfo{4, 4, 0}));
    // No spell was ready, so trimming removes its type altogether.
    EXPECT_TRUE(Armies().GetOrder(1, true).empty());
    ExpectSameBooks(game);
}

TEST(ArmyState, AnAnswerThatMakesNoSenseIsRepaired)
{
    Driver game("grown", ReadyToTrain);
    const std::string end = std::to_string(gc()->GetTime(10));
    const auto army = [](int id, const std::string& queueEnd) {
        return R"({"armyId":)" + std::to_string(id) +
               R"(,"preset":{"units":[{"id":1,"amount":10},{"id":2,"amount":1},{"id":4,"amount":-3},{"id":null}]},
                  "ready":{"units":[{"id":1,"amount":4},{"id":2,"amount":2},{"id":3,"amount":9}]},
                  "queue":{"units":[{"id":3,"amount":1},{"id":1,"amount":3}],"tsUnitEnd":)" +
               queueEnd + "}}";
    };
    ExpectComplaint("Bad amount");
    ExpectComplaint("not enough items of type 2");
    // Both armies get the same queue end: first a real one, so two queues claim to run, then none
    // at all. Either way the first army trains and the second waits.
    for (const auto& [queueEnd, complaint] : {std::pair{end, "2 army queues"}, {"null", "Army queue not started"}})
    {
        ExpectComplaint(complaint);
        game.server.SetAnswer("getCake", R"({"army1":)" + army(1, queueEnd) + R"(,"army2":)" + army(2, queueEnd) + "}");
        Armies().RequestCake();
        game.Settle();
        EXPECT_EQ(Armies().GetOrder(1, false), (std::vector{c_fighter, c_archer}));
        // Ten in the preset, 4 ready and 3 queued: 7 are accounted for and 3 are missing.
        EXPECT_EQ(Armies().GetUnitInfo(1, c_fighter), (ArmyItemInfo{7, 4, 3}));
        // Two are ready where the preset names one, so the count is raised to 2. Type 3 is not in
        // the preset and is left out despite its 9 ready.
        EXPECT_EQ(Armies().GetUnitInfo(1, c_archer), (ArmyItemInfo{2, 2, 0}));
        EXPECT_EQ(Armies().GetArmyState(1), ArmyState::Training);
        EXPECT_EQ(Armies().GetArmyState(2), ArmyState::Waiting);
    }
}
