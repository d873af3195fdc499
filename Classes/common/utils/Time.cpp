/*
 * Derives seconds and milliseconds from the engine's microsecond clock, and keeps the server's
 * time as one atomic offset from it, so that ServerSeconds moves on between calls of
 * SetServerSeconds.
 */
#include "common/utils/Time.h"

#include "engine/base/Clock.h"

#include <atomic>
#include <sys/time.h>

int64_t utils::time::TimeSeconds()
{
    return engine::clock::microseconds() / 1000000;
}

int64_t utils::time::TimeMilliseconds()
{
    return engine::clock::microseconds() / 1000;
}

namespace
{
std::atomic<int64_t> s_ahead = 0; // the device's clock, of the server's
}

int64_t utils::time::ServerSeconds()
{
    return TimeSeconds() - s_ahead;
}

void utils::time::SetServerSeconds(int64_t now)
{
    // Device at 1000, server at 990: stores 10, and ServerSeconds gives 995 once the device shows
    // 1005.
    s_ahead = TimeSeconds() - now;
}

double cc_timersub(const timeval* start, const timeval* end)
{
    if (!start || !end)
        return 0;
    const auto milliseconds = [](const timeval& time) {
        return double(time.tv_sec) * 1000 + double(time.tv_usec) / 1000;
    };
    return milliseconds(*end) - milliseconds(*start);
}
