#pragma once

/// A whole number from min up to, but not including, max; min after a report when there is none. Draws from the C
/// library's generator.
int RandRange(int min, int max);
