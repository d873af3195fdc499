#pragma once

#include "engine/base/Geometry.h"

// Squares of the map that are shown as free or chosen (green), or as taken (red).

inline constexpr engine::Color4F c_highlightGreen{0.8f, 0.725f, 0.27f, 0.8f};
inline constexpr engine::Color4F c_highlightGreenBorder{1, 0.875f, 0.17f, 1};
inline constexpr engine::Color4F c_highlightRed{0.812f, 0, 0, 0.6f};
inline constexpr engine::Color4F c_highlightRedBorder{0.812f, 0, 0, 1};
