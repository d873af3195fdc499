#pragma once

#include <functional>
#include <list>
#include <string>

/// Writes facts about the device into the crash log at fixed intervals, so that a report shows the time before a crash.
class SystemWatchDog
{
public:
    /// Starts the process-wide watchdog: memory and network state, each with its period in seconds. Once.
    static void Init(float memoryPeriod, float networkPeriod);
    /// The platform's way to write the network's state; nothing is written without one.
    static void UseNetworkDump(void (*dump)());

    SystemWatchDog();
    ~SystemWatchDog();
    SystemWatchDog(const SystemWatchDog&) = delete;
    SystemWatchDog& operator=(const SystemWatchDog&) = delete;

    /// Calls back at the next tick, and then whenever the period has run out.
    void AddWatchDog(std::function<void()> callback, float period);
    void Tick(float elapsed);

private:
    struct Counter
    {
        std::function<void()> callback;
        float remaining;
        float period;
    };

    std::list<Counter> m_counters;
};

/// Writes the memory of this process and of the system into the crash log.
void TakeMemStat();
/// The bytes of memory that a process uses in fair shares, by its "smaps" file; -1 when that can't be read.
int64_t SumProportionalMemory(const std::string& smapsFile);
