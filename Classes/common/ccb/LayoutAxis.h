#pragma once

#include "common/ccb/Layout.h"

namespace Layout
{
/// Speaks of sizes and points as along and across a row or column, so that one algorithm serves both.
struct Axis
{
    Direction direction;

    bool IsHorizontal() const { return direction == Direction::Horizontal; }
    float Along(const engine::Vec2& v) const { return IsHorizontal() ? v.x : v.y; }
    float Across(const engine::Vec2& v) const { return IsHorizontal() ? v.y : v.x; }
    float Along(const engine::Size& size) const { return Along(engine::Vec2(size)); }
    float Across(const engine::Size& size) const { return Across(engine::Vec2(size)); }
    engine::Vec2 Point(float along, float across) const
    {
        return IsHorizontal() ? engine::Vec2(along, across) : engine::Vec2(across, along);
    }
};
} // namespace Layout
