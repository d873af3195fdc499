#pragma once

#include <cstddef>
#include <limits>

namespace engine
{

/// The whole part of a number that came from outside. One that no int can hold becomes the nearest, not-a-number 0.
constexpr int toInt(double value)
{
    constexpr int low = std::numeric_limits<int>::min();
    constexpr int high = std::numeric_limits<int>::max();
    return value >= high ? high : value <= low ? low : value == value ? int(value) : 0;
}

/// Whether a blank or mark in a text only divides a number, as in "10 000" or "1.5". No line ends there.
template <class Text>
bool isInsideNumber(const Text& text, size_t at)
{
    const auto isDigit = [&](size_t i) { return i < text.size() && text[i] >= '0' && text[i] <= '9'; };
    if (at == 0 || !isDigit(at - 1) || !isDigit(at + 1))
        return false;
    return text[at] == ' ' ? isDigit(at + 2) && isDigit(at + 3) && !isDigit(at + 4)
                           : text[at] == '.' || text[at] == ',';
}

} // namespace engine
