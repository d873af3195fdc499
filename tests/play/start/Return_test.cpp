#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

TEST(Return, ASecondOneDuringTheChecksOfTheFirstIsSyncedToo)
{
    Driver game("grown");
    for (const Driver::Seconds pause : {Driver::Seconds(9), Driver::Seconds(300)})
    {
        for (int frames = 0; frames < 12; ++frames)
        {
            game.LeaveFor(1h);
            game.Step(frames);
            game.LeaveFor(pause);
            game.Wait(2s);
            game.Until([] { return gc()->IsSynced(); }, 5s);
        }
    }
}

TEST(Return, WhatWasDoneBeforeAPauseCountsOnce)
{
    constexpr int c_goldMine = 2;
    Driver game("grown");
    game.server.FailNext(server::Fault::CutAnswer, 2, "collectResource"); // before the pause, and after it
    gc()->CollectResourceFromBuilding(gc()->GetHomeMap()->GetBuilding(c_goldMine)->GetServerId());
    game.Step(3);
    game.LeaveFor(2min);
    game.Until([] { return gc()->IsSynced(); });
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("DisconnectedDialog"));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}
