#pragma once

#include <cstdint>
#include <functional>

/// The one door for wall time, from any thread.
namespace engine::clock
{

/// Since 1970.
int64_t microseconds();

/// Replaces the system's clock; an empty function brings it back.
void use(std::function<int64_t()> source);

/// Stops the clock at a moment; from then on only `advance` moves it.
void stopAt(int64_t microseconds);

/// Moves a stopped clock on; a running one goes by itself. The director calls it with the time of each step.
void advance(double seconds);

} // namespace engine::clock
