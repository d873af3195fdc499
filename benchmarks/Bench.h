#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <functional>
#include <string>
#include <vector>

/// One named measurement. Its function returns the value; Main prints "name value unit", and the limit behind it.
struct Bench
{
    std::string name;
    const char* unit;
    std::function<double()> measure;
    double limit = 0; // what a calm machine stays below; 0 for none
};

/// CPU seconds that this process has used so far, over all its threads; or this thread alone.
inline double CpuSeconds(clockid_t clock = CLOCK_PROCESS_CPUTIME_ID)
{
    timespec now{};
    clock_gettime(clock, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

/// The best of several runs of a function, in CPU seconds; the best run is the least disturbed one.
template <class Function>
double BestCpuSeconds(int runs, Function&& function)
{
    double best = 1e30;
    for (int i = 0; i < runs; ++i)
    {
        const double start = CpuSeconds();
        function();
        const double used = CpuSeconds() - start;
        best = used < best ? used : best;
    }
    return best;
}

/// The CPU time of a function as a ratio to that of its peer. They take turns, so that both meet the same machine and
/// the same heap.
template <class Function, class Peer>
double BestRatio(int runs, Function&& function, Peer&& peer)
{
    double best = 1e30;
    double bestOfPeer = 1e30;
    for (int i = 0; i < runs; ++i)
    {
        bestOfPeer = std::min(bestOfPeer, BestCpuSeconds(1, peer));
        best = std::min(best, BestCpuSeconds(1, function));
    }
    return best / bestOfPeer;
}

/// This thread's CPU seconds for a frame, in the best of many short rounds.
inline double CostOfFrame(const std::function<void()>& frame, int rounds = 40, int frames = 8)
{
    double best = 1e30;
    for (int round = 0; round < rounds; ++round)
    {
        const double start = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        for (int i = 0; i < frames; ++i)
            frame();
        best = std::min(best, CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - start);
    }
    return best / frames;
}

/// Keeps the optimiser from dropping a result.
template <class T>
void Keep(const T& value)
{
    asm volatile("" : : "r,m"(value) : "memory");
}

/// Runs all benches, or the one named on the command line; with "--list" only names them.
inline int BenchMain(int argc, char** argv, const std::vector<Bench>& benches)
{
    const std::string wanted = argc > 1 ? argv[1] : "";
    for (const Bench& bench : benches)
    {
        if (wanted == "--list")
            std::printf("%s\n", bench.name.c_str());
        else if (wanted.empty() || wanted == bench.name)
        {
            std::printf("%s %.4g %s", bench.name.c_str(), bench.measure(), bench.unit);
            if (bench.limit > 0)
                std::printf(" at most %g", bench.limit);
            std::printf("\n");
        }
        std::fflush(stdout);
    }
    return 0;
}
