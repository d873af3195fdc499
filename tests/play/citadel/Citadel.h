#pragma once

#include "tests/play/shop/Shopping.h"

// What the citadel's roads share.

constexpr int c_gate = 147;
constexpr int c_citadelRunes = 50;

inline Driver::Change Runes(int64_t amount)
{
    return Holding({{c_citadelRunes, amount}});
}
