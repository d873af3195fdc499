#pragma once

#include <chrono>
#include <thread>

/// Cranks a transport until something has happened; false when it didn't within the limit, which only ends a wait for
/// what never comes: the busiest machine must get there.
template <class Step, class Done>
bool PumpUntil(Step step, Done done, std::chrono::seconds limit = std::chrono::seconds(100))
{
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!done())
    {
        if (std::chrono::steady_clock::now() > end)
            return false;
        step();
        // The other side needs real time; without this pause the game's own clock would run far ahead of it.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
