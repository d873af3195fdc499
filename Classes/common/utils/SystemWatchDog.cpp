/*
 * Runs callbacks at intervals on the engine's scheduler, and through them logs memory figures and,
 * once a dump function is set, the network's state. Init builds the one static watchdog and gives
 * it two counters. The scheduler then calls Tick, which counts each one down and runs those that
 * have run out.
 */
#include "common/utils/SystemWatchDog.h"

#include "common/utils/Logger.h"
#include "engine/base/Scheduler.h"

#include <cinttypes>
#include <cstdio>
#include <memory>
#include <unistd.h>

namespace
{
constexpr float c_tick = 0.1f;
constexpr int c_memInfoLines = 11;

void (*s_dumpNetwork)() = nullptr;

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

File OpenForReading(const char* path)
{
    // unique_ptr skips its deleter for null, so a failed open never reaches fclose.
    return {std::fopen(path, "r"), std::fclose};
}
} // namespace

void SystemWatchDog::Init(float memoryPeriod, float networkPeriod)
{
    static SystemWatchDog watchDog;
    watchDog.AddWatchDog(TakeMemStat, memoryPeriod);
    watchDog.AddWatchDog(
        [] {
            // Looked up at each run, so the dump can be set before or after Init.
            if (s_dumpNetwork)
                s_dumpNetwork();
        },
        networkPeriod);
}

void SystemWatchDog::UseNetworkDump(void (*dump)())
{
    s_dumpNetwork = dump;
}

SystemWatchDog::SystemWatchDog()
{
    engine::Scheduler::instance().schedule([this](float elapsed) { Tick(elapsed); }, this, c_tick,
                                           engine::Scheduler::Forever, 0, false, "SystemWatchDog");
}

SystemWatchDog::~SystemWatchDog()
{
    // The scheduled lambda holds this, so it must not outlive the object.
    engine::Scheduler::instance().unscheduleAll(this);
}

void SystemWatchDog::AddWatchDog(std::function<void()> callback, float period)
{
    // With 0 remaining, the first tick already makes the counter due.
    m_counters.push_back({std::move(callback), 0, period});
}

void SystemWatchDog::Tick(float elapsed)
{
    for (Counter& counter : m_counters)
    {
        counter.remaining -= elapsed;
        if (counter.remaining > 0)
            continue;
        // Starts a full period and drops the overshoot: with a period of 1 and ticks of 0.3 the
        // callback runs every 1.2 seconds.
        counter.remaining = counter.period;
        counter.callback();
    }
}

int64_t SumProportionalMemory(const std::string& smapsFile)
{
    const File file = OpenForReading(smapsFile.c_str());
    if (!file)
        return -1;

    int64_t kilobytes = 0;
    char line[256];
    while (std::fgets(line, sizeof(line), file.get()))
    {
        int64_t part = 0;
        // Matches only at the start of a line, so "SwapPss:" is left out; "Pss: 12 kB" adds 12.
        if (std::sscanf(line, "Pss: %" SCNd64 "kB", &part) == 1)
            kilobytes += part;
    }
    return kilobytes * 1024;
}

void TakeMemStat()
{
    LoggerDoLogToCL("PSS = %" PRId64, SumProportionalMemory("/proc/" + std::to_string(getpid()) + "/smaps"));

    const File info = OpenForReading("/proc/meminfo");
    char line[256];
    for (int i = 0; info && i < c_memInfoLines && std::fgets(line, sizeof(line), info.get()); ++i)
        LoggerDoLogToCL("%s", line);
}
