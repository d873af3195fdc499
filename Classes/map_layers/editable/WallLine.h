#pragma once

#include "engine/base/Geometry.h"

#include <optional>

/// Foresees where the player will put his next wall.
class WallLine
{
public:
    /// Notes where a wall was put, and gives the next cell in the line from the wall before. None after the first wall.
    std::optional<engine::Vec2> Continue(const engine::Vec2& cell)
    {
        const std::optional<engine::Vec2> previous = m_last;
        m_last = cell;
        if (!previous)
            return std::nullopt;
        const engine::Vec2 next = cell + (cell - *previous).normalized();
        return engine::Vec2(std::nearbyint(next.x), std::nearbyint(next.y));
    }

private:
    std::optional<engine::Vec2> m_last;
};
