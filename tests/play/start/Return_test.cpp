#include "tests/support/driver/Driver.h"

TEST(Return, ASecondOneDuringTheChecksOfTheFirstIsSyncedToo)
{
    Driver game("grown");
    for (int frames = 0; frames < 12; ++frames)
    {
        game.LeaveFor(1h);
        game.Step(frames);
        game.LeaveFor(9s);
        game.Wait(2s);
        game.Until([] { return gc()->IsSynced(); }, 5s);
    }
}
