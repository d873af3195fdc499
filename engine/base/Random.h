#pragma once

#include <cstdint>

namespace engine::random
{

/// The engine's own generator, so that the game's seeded sequences stay untouched by effects.
void seed(uint32_t value);

/// Evenly spread over [0, 1).
float unit();

/// Evenly spread over [-1, 1).
float spread();

} // namespace engine::random
