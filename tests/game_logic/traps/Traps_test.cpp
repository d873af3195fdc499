#include "game_logic/economy/ShopController.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/HomeMapController.h"
#include "server/rules/Village.h"
#include "tests/support/Holdings.h"

namespace
{
constexpr int c_bombTrap = 21, c_netTrap = 22;
constexpr int c_bomb1 = 201, c_bomb2 = 202, c_bomb3 = 203, c_bomb4 = 204; // 60, 180 and 600 seconds; two slots
constexpr int c_net1 = 211;

server::Building& FirstBombTrap(server::Turn& turn)
{
    return *std::ranges::find(turn.player.buildings, c_bombTrap, &server::Building::typeId);
}

/// Five slots, all free, and one bomb trap without a charge.
void OneEmptyTrap(server::Turn& turn)
{
    turn.player.charges.clear();
    for (server::Building& building : turn.player.buildings)
    {
        if (building.typeId == c_bombTrap || building.typeId == c_netTrap)
            building.boosts = {building.typeId == c_bombTrap ? c_bomb1 : c_net1};
    }
    FirstBombTrap(turn).boosts.clear();
}

void ExpectServersCharges(Driver& game)
{
    const server::Player kept = game.Record();
    EXPECT_EQ(WithoutZeros(Traps().GetCharges()), kept.charges);
    for (const server::Building& building : kept.buildings)
    {
        if (building.typeId == c_bombTrap || building.typeId == c_netTrap)
            EXPECT_EQ(Traps().GetTrapCharge(building.id), building.boosts.empty() ? 0 : building.boosts[0]);
    }
    ASSERT_EQ(Traps().GetQueue().size(), kept.armory.queue.size());
    for (size_t i = 0; const server::Amount& queued : kept.armory.queue)
    {
        EXPECT_EQ(Traps().GetQueue()[i++], queued.id);
        EXPECT_EQ(Traps().GetInQueueAmount(queued.id), queued.amount);
    }
    if (!Traps().IsQueueEmpty())
        EXPECT_NEAR(double(Traps().GetIterationEndTimestamp()), double(kept.armory.iterationEndTime), 1);
    EXPECT_SAME_RESOURCES(game);
}

TEST(Traps, TheQueueRunsAlikeOnBothSides)
{
    Driver game("grown", OneEmptyTrap);
    ASSERT_EQ(Traps().GetMaxSlots(), 5);
    Heard queue(Traps().GetQueueChangedConnection());
    Heard added(Traps().GetQueueChargeAddedConnection());
    const int charged = Traps().GetChargedTrapsAmount();

    for (const int id : {c_bomb1, c_bomb1, c_bomb1, c_bomb2, c_net1})
        Traps().AddCharge(id);
    EXPECT_FALSE(Traps().CancelCharge(c_net1));
    ExpectComplaint("Capacity is full (5 / 4). Cant create charge id(204) with capacity 2");
    Traps().AddCharge(c_bomb4);
    EXPECT_EQ(queue.count, 4);
    EXPECT_EQ(added.count, 2);
    EXPECT_EQ(Traps().GetFullTimestamp(), gc()->GetTime(3 * 60 + 180));
    EXPECT_EQ(game.Sent("boost_craftTrapCharge").size(), 1u) << "the first at once";

    game.Wait(61.5s);
    EXPECT_EQ(game.Sent("boost_craftTrapCharge"),
              (std::vector<std::string>{R"({"boostId":201,"amount":1})", R"({"boostId":201,"amount":2})",
                                        R"({"boostId":202,"amount":1})"}));
    EXPECT_TRUE(game.Sent("boost_cancelTrapCharge").empty());
    EXPECT_EQ(Traps().GetChargedTrapsAmount(), charged + 1);
    ExpectServersCharges(game);

    Heard stored(Traps().GetAmountChangedConnection());
    game.Skip(130s); // two in one step
    ExpectServersCharges(game);
    EXPECT_EQ(stored.count, 1);
    game.Skip(1h);
    ExpectServersCharges(game);
    EXPECT_EQ(Traps().GetUsedSlots(), 3);
    EXPECT_EQ(Traps().GetFullTimestamp(), 0);

    ExpectComplaint("wrong charge to delete");
    Traps().RequestDeleteCharges({{c_bomb1, 3}, {c_bomb2, 1}});
    EXPECT_EQ(Traps().GetCharges(), (TrapManager::Amounts{{c_bomb1, 2}}));
    Traps().RequestDeleteCharges(Traps().GetCharges());
    ExpectServersCharges(game);
    EXPECT_EQ(Traps().GetUsedSlots(), 0);
}

TEST(Traps, CancelledAndBoughtOut)
{
    Driver game("grown", OneEmptyTrap);
    Traps().RequestArmoryQueue(); // the answer won't know of what follows
    for (const int id : {c_bomb1, c_bomb3, c_bomb3, c_bomb3, c_bomb2})
        Traps().AddCharge(id);
    game.Wait(5s);
    EXPECT_TRUE(Traps().CancelCharge(c_bomb3));
    EXPECT_FALSE(Traps().CancelCharge(c_bomb1));
    EXPECT_EQ(Traps().GetIterationEndTimestamp(), gc()->GetTime(600));
    ExpectServersCharges(game);

    const int64_t premium = Held(0);
    Traps().BuyoutQueue();
    EXPECT_EQ(Held(0), premium - ShopController::TimeToStarmoney(1380));
    EXPECT_EQ(Traps().GetCharges(), (TrapManager::Amounts{{c_bomb2, 1}, {c_bomb3, 1}}));
    ExpectServersCharges(game);

    Traps().AddCharge(c_net1);
    game.Until([] { return gc()->GetTimeLeft(Traps().GetIterationEndTimestamp()) == 1; }, 70s);
    Traps().CancelCharge(c_net1);
    EXPECT_EQ(Traps().GetInQueueAmount(c_net1), 1) << "too late";
}

TEST(Traps, WhatTheServerRefusesIsGoneAfterASync)
{
    Driver game("grown", OneEmptyTrap);
    game.OnServer([](server::Turn& turn) { turn.player.charges[c_net1] = 5; });
    Traps().AddCharge(c_bomb1);
    game.Settle();
    gc()->RequestServerDataSync(true, false);
    ExpectServersCharges(game);
    EXPECT_TRUE(Traps().IsQueueEmpty());
}

TEST(Traps, AFinishedTrapTakesTheBestChargeInStore)
{
    for (const bool stored : {true, false})
    {
        int trap = 0;
        Driver game("grown", [&](server::Turn& turn) {
            OneEmptyTrap(turn);
            if (stored)
                turn.player.charges = {{c_bomb1, 1}, {c_bomb3, 1}};
            server::Building& building = FirstBombTrap(turn);
            trap = building.id;
            building.level = 0;
            server::StartJob(turn.game.data, turn.player, building, 600, turn.now);
        });
        EXPECT_FALSE(Traps().AutoChargeTraps(c_bomb2)) << "not while it is being built";
        game.Skip(11min);
        game.Wait(2s);
        EXPECT_EQ(Traps().GetTrapCharge(trap), stored ? c_bomb3 : c_bomb1);
        ExpectServersCharges(game);
    }
}

TEST(Traps, OneThatIsRaisedAtOnceTakesItsChargeFromTheStore)
{
    int trap = 0;
    Driver game("grown", [&](server::Turn& turn) {
        OneEmptyTrap(turn);
        turn.player.charges = {{c_bomb1, 1}, {c_bomb3, 1}};
        trap = FirstBombTrap(turn).id;
    });
    Home().UpgradeBuilding(gc()->GetHomeMap()->GetBuildingByServerId(trap), 0, true, 0);
    game.Settle();
    EXPECT_EQ(Traps().GetTrapCharge(trap), c_bomb3);
    EXPECT_EQ(WithoutZeros(Traps().GetCharges()), game.Record().charges);
    EXPECT_EQ(Traps().GetChargeAmount(c_bomb3), 0);
}

TEST(Traps, OddAnswers)
{
    Driver game("grown", OneEmptyTrap);
    game.server.SetAnswer("boost_getTrapCharges", R"({"charges":{"0":1,"-3":1,"x":1,"202":0,"204":2,"999":5}})");
    game.server.SetAnswer(
        "boost_getArmoryQueue",
        R"({"armoryQueue":[{"iterationEndTime":)" + std::to_string(gc()->GetTime(30)) +
            R"(,"queue":[{"id":203},{"id":201,"amount":1},{"id":201,"amount":9},{"amount":4},{"id":999,"amount":1}]}]})");
    ExpectComplaint("Broken queue");
    Traps().RequestTrapCharges();
    Traps().RequestArmoryQueue();
    game.Settle();
    EXPECT_EQ(Traps().GetCharges().size(), 3u);
    EXPECT_EQ(Traps().GetUsedSlots(), 4);
    EXPECT_EQ(Traps().GetQueue(), (std::vector{c_bomb1, 999}));
    EXPECT_EQ(Traps().GetSlotsInQueue(), 1);

    game.server.SetAnswer("boost_getTrapCharges", "");
    game.server.SetAnswer("boost_getArmoryQueue", "");
    ExpectComplaint("Unknown trap charge id(999)");
    game.Skip(1min);
    EXPECT_TRUE(Traps().IsQueueEmpty());
    EXPECT_TRUE(Traps().GetCharges().empty()) << "asked for again";
}
} // namespace
