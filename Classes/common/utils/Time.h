#pragma once

#include <cstdint>

namespace utils::time
{
/// The wall clock, since 1970.
int64_t TimeSeconds();
int64_t TimeMilliseconds();
} // namespace utils::time

using utils::time::TimeMilliseconds;
using utils::time::TimeSeconds;
