#pragma once

#include <array>
#include <cstddef>

/// The name at an enumeration's value; empty for values without one.
template <size_t Count, class Enum>
constexpr const char* NameOf(const std::array<const char*, Count>& names, Enum value)
{
    return size_t(value) < Count ? names[size_t(value)] : "";
}
