/*
 * Keeps one number per cell, and builds the sorted set of cells in use only when it is asked for
 * after marking or clearing has raised the stale flag.
 */
#include "game_logic/village/map/OccupiedCellsData.h"

#include "common/utils/Assert.h"

#include <algorithm>

OccupiedCellsData::OccupiedCellsData(size_t width, size_t height)
    : m_data(width * height, c_free),
      m_width(int(width)),
      m_height(int(height))
{
}

bool OccupiedCellsData::Intersects(int x, int y, int width, int height) const
{
    for (int row = y; row < y + height; ++row)
        for (int column = x; column < x + width; ++column)
            if (IsOccupied(column, row))
                return true;
    return false;
}

const std::set<int>& OccupiedCellsData::GetCellsSet() const
{
    if (!m_cellsStale)
        return m_cells;
    m_cellsStale = false;
    m_cells.clear();
    // The indices rise through the loop, so the hint at the end of the set makes each insertion
    // constant in time.
    for (size_t index = 0; index < m_data.size(); ++index)
        if (m_data[index] != c_free)
            m_cells.insert(m_cells.end(), int(index));
    return m_cells;
}

void OccupiedCellsData::MarkCell(int x, int y, int value)
{
    if (QX_ASSERT(Contains(x, y), "Out of bounds, index: %lld", x + static_cast<long long>(y) * m_width))
        MarkCells(x, y, 1, 1, value, 0);
}

void OccupiedCellsData::MarkCells(int x, int y, int width, int height, int value, int ring)
{
    // Clamping lets the ring hang over the edge: at x = 0 with width 2 and ring 1, columns 0 to 2
    // are written. Whatever the cells held before is overwritten.
    const int right = std::min(m_width, x + width + ring);
    const int bottom = std::min(m_height, y + height + ring);
    for (int row = std::max(0, y - ring); row < bottom; ++row)
        for (int column = std::max(0, x - ring); column < right; ++column)
            m_data[size_t(column + row * m_width)] = value;
    m_cellsStale = true;
}

// The set holds indices, not ids, so it stays valid without a rebuild as long as neither id is
// c_free.
void OccupiedCellsData::ReplaceId(int oldId, int newId)
{
    std::ranges::replace(m_data, oldId, newId);
}

void OccupiedCellsData::Clear()
{
    std::ranges::fill(m_data, c_free);
    m_cellsStale = true;
}
