#pragma once

#include <memory>

/// Turns a finger that stays on a button into steps, ever more of them.
class TouchTicker
{
public:
    /// The rate grows evenly to its full value, in steps per millisecond, within `ramp`; before `delay` nothing comes.
    /// Both are in milliseconds.
    static std::shared_ptr<TouchTicker> CreateLinear(float rate, unsigned ramp, int delay);
    /// Gives 1, 2, 4… steps at every interval: 2 to a power that grows by `factor` each second. Times are in seconds.
    static std::shared_ptr<TouchTicker> CreatePow(float factor, float interval, float delay);

    virtual ~TouchTicker() = default;
    /// How many steps are due; asked in each frame.
    virtual int Tick(float elapsed) = 0;
};
