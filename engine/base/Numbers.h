#pragma once

#include <limits>

namespace engine
{

/// The whole part of a number that came from outside: the nearest int when there is none for it, 0 for not-a-number.
constexpr int toInt(double value)
{
    constexpr int low = std::numeric_limits<int>::min();
    constexpr int high = std::numeric_limits<int>::max();
    return value >= high ? high : value <= low ? low : value == value ? int(value) : 0;
}

} // namespace engine
