/*
 * Gathers coloured cells and points in two lists, which whoever draws them reads through the
 * getters. Both grow until `NewFrame` empties them, so it has to run in each frame before the
 * first mark is added.
 */
#pragma once

#include "common/utils/Singleton.h"
#include "engine/base/Geometry.h"

#include <vector>

/// Collects what the code wants to be seen on the map in this frame.
class DebugVis
{
public:
    struct DbgIsoCell
    {
        engine::Vec2 cell;
        engine::Color4F color;
    };
    struct DbgPoint
    {
        engine::Vec2 point;
        engine::Color4F color;
    };

    static DebugVis& Instance() { return *Singleton<DebugVis>::instance(); }

    void HighliteIsoCell(const engine::Vec2& cell, const engine::Color4F& color) { m_cells.push_back({cell, color}); }
    void Point(const engine::Vec2& point, const engine::Color4F& color) { m_points.push_back({point, color}); }
    void NewFrame()
    {
        m_cells.clear();
        m_points.clear();
    }

    // The reference shows later marks too, but adding one while iterating over it may invalidate
    // the iterators.
    const std::vector<DbgIsoCell>& GetDgbCells() const { return m_cells; }
    const std::vector<DbgPoint>& GetDgbPoints() const { return m_points; }

private:
    std::vector<DbgIsoCell> m_cells;
    std::vector<DbgPoint> m_points;
};
