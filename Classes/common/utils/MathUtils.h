#pragma once

#include "engine/base/Geometry.h"

#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

/// The grid points of a line, both ends included.
std::vector<engine::Vec2> GetLine(const engine::Vec2& from, const engine::Vec2& to);

/// The direction of (x, y) in degrees, quickly: -90 to 90 on the right side, 90 to 270 on the left.
float FastArctg(float y, float x);

/// Whole percents: 0.999 counts as 100.
int FloatToPercents(float part);

/// Packs pairs of a value and its width in bits into one key, the first into the lowest bits.
uint64_t SimpleCache(std::initializer_list<std::pair<uint32_t, uint16_t>> values);
