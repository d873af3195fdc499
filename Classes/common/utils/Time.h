#pragma once

#include <cstdint>

namespace utils::time
{
/// The wall clock, since 1970.
int64_t TimeSeconds();
int64_t TimeMilliseconds();

/// The server's clock as far as it is known, else the device's.
int64_t ServerSeconds();
/// Sets what the server's clock shows now. For the one who asks the server.
void SetServerSeconds(int64_t now);
} // namespace utils::time

using utils::time::TimeMilliseconds;
using utils::time::TimeSeconds;

struct timeval;

/// Milliseconds from start to end; 0 when either is missing.
double cc_timersub(const timeval* start, const timeval* end);
