#pragma once

#include "tests/support/driver/Books.h"
#include "tests/support/driver/Driver.h"

/// What the citadel's roads share.
namespace citadel_test
{
constexpr int c_gate = 147;
constexpr int c_runes = 50;

inline Driver::Change Runes(int64_t amount)
{
    return [amount](server::Turn& turn) { turn.player.resources[c_runes] = amount; };
}
} // namespace citadel_test
