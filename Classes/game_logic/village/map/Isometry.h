#pragma once

#include "engine/base/Geometry.h"

#include <string>

/// The geometry of the village map. Cell (0, 0) is the topmost on screen; x runs to the lower right, y to the lower
/// left. Points are in the map layer's units, y upwards.
class Isometry
{
public:
    static constexpr int c_cells = 62; // along each side
    static constexpr float c_tileWidth = 64;
    static constexpr float c_tileHeight = 32;
    static constexpr float tileDiagonal = 71.554176f;

    /// The top vertex of a cell's diamond.
    static constexpr engine::Vec2 PositionForIsoAt(const engine::Vec2& cell)
    {
        return {(cell.x - cell.y + c_cells) * (c_tileWidth / 2), (2 * c_cells - cell.x - cell.y) * (c_tileHeight / 2)};
    }

    /// The cell whose diamond holds a point. Less than a cell above the map's upper edges counts as on them.
    static engine::Vec2 IsoPositionFor(const engine::Vec2& point);

    /// The size of the whole map, in the map layer's units.
    static constexpr engine::Vec2 GetBound() { return {c_cells * c_tileWidth, c_cells * c_tileHeight}; }
    static constexpr bool inField(float x, float y) { return x >= 0 && y >= 0 && x < c_cells && y < c_cells; }

    /// Moves a footprint to whole cells inside the map's border.
    static void ClampIsoPos(engine::Vec2& cell, int width, int height);

    /// Where a direction in cells points on screen: "LB", "RT", "RB" or "LT" (left or right, top or bottom).
    static std::string GetDirectionString(const engine::Vec2& direction);
};
