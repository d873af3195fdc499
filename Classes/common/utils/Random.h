#pragma once

// All draw from the C library's generator, which is seeded with the time at the launch.

/// A whole number from min up to, but not including, max; min after a report when there is none.
int RandRange(int min, int max);

/// From 0 to 1.
float RandF();
/// From -range / 2 to range / 2.
float RandF(float range);
/// From 0 to 253.
int ByteRand();
