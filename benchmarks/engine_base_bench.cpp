/*
 * Times a tick of the engine's scheduler under a heavy load of timers. TimersTick fills the shared
 * scheduler, ticks it through five runs of 120 frames and empties it again; the best run gives the
 * microseconds per tick.
 */
#include "Bench.h"

#include "engine/base/Scheduler.h"

#include <string>

namespace
{

/// A tick over 100,000 keyed timers of plain objects: intervals of 0 to 2 seconds, each object with ten timers.
double TimersTick()
{
    constexpr int Objects = 10000;
    constexpr int TimersOfEach = 10;
    constexpr int Ticks = 120;
    constexpr float FrameTime = 1 / 60.0f;

    engine::Scheduler& scheduler = engine::Scheduler::instance();
    static int objects[Objects];
    int calls = 0;
    for (int& object : objects)
        for (int i = 0; i < TimersOfEach; ++i)
        {
            // Object 0 gets 0 seconds, object 5000 gets 1 and object 9999 just under 2, the length
            // of a run.
            const float interval = float(&object - objects) * 2 / Objects;
            scheduler.schedule([&calls](float) { ++calls; }, &object, interval, engine::Scheduler::Forever, 0, false,
                               "timer" + std::to_string(i));
        }

    const double seconds = BestCpuSeconds(5, [&] {
        for (int i = 0; i < Ticks; ++i)
            scheduler.tick(FrameTime);
    });
    Keep(calls);
    // The timers refer to the local calls and the scheduler outlives this function, so they must
    // go before it returns.
    for (int& object : objects)
        scheduler.unscheduleAll(&object);
    return seconds / Ticks * 1e6;
}

} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"timers", "us_a_tick", TimersTick}});
}
