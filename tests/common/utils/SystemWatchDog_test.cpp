/*
 * Checks the periodic counters, the memory and network reports they lead to, and the sum of
 * proportional memory read from a file.
 */
#include "common/utils/SystemWatchDog.h"

#include "engine/base/Scheduler.h"
#include "support/LogCapture.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

TEST(SystemWatchDog, CountersFireAtTheFirstTickAndOncePerPeriod)
{
    // With steps of 0.3 the period is reached after four ticks, at 1.2. The 0.2 left over isn't
    // carried on, or the third x would come a tick earlier.
    const struct
    {
        float elapsed;
        float period;
        std::string ticks; // x: fired
    } cases[] = {{0.25f, 1, "x...x...x"}, {0.3f, 1, "x...x...x"}, {0.1f, 0, "xxx"}};
    for (const auto& test : cases)
    {
        SystemWatchDog watchDog;
        std::string ticks;
        watchDog.AddWatchDog([&] { ticks.back() = 'x'; }, test.period);
        while (ticks.size() < test.ticks.size())
        {
            ticks += '.';
            watchDog.Tick(test.elapsed);
        }
        EXPECT_EQ(ticks, test.ticks);
    }
}

TEST(SystemWatchDog, TellsMemoryAndNetworkWhileTheEngineRuns)
{
    const LogCapture log;
    SystemWatchDog::UseNetworkDump([] { LoggerDoLogToCL("network"); });
    SystemWatchDog::Init(5, 7);
    // 75 ticks make 7.5 s: each report comes at the first tick and once more, after 5 or 7 s.
    for (int i = 0; i < 75; ++i)
        engine::Scheduler::instance().tick(0.1f);
    SystemWatchDog::UseNetworkDump(nullptr);
    EXPECT_EQ(log.Count("PSS = "), 2);
    EXPECT_EQ(log.Count("PSS = 0") + log.Count("PSS = -1"), 0);
    EXPECT_EQ(log.Count("MemTotal:"), 2);
    EXPECT_EQ(log.Count("network"), 2);
}

TEST(SystemWatchDog, SumsMoreThanTwoGigabytes)
{
    const TemporaryFolder folder;
    const std::string file =
        folder.write("smaps", "Pss:  2097152 kB\nPss_Dirty: 7 kB\nPss: none\nSwapPss: 5 kB\nPss:\t2097153 kB\n");
    // 2097152 + 2097153 = 4194305 kB; the other three lines must not count.
    EXPECT_EQ(SumProportionalMemory(file), (4194305LL << 10));
    EXPECT_EQ(SumProportionalMemory(folder.path() + "none"), -1);
}
