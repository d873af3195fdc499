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

struct timeval;

/// Milliseconds from start to end; 0 when either is missing.
double cc_timersub(const timeval* start, const timeval* end);
