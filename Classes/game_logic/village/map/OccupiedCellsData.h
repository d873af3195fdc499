#pragma once

#include <cstddef>
#include <cstdint>
#include <set>
#include <vector>

/// A grid that tells what occupies each cell: a building's server id, remains, or nothing. Cells outside are free.
class OccupiedCellsData
{
public:
    static constexpr int c_free = -1;
    static constexpr int c_remains = -2;

    OccupiedCellsData(size_t width, size_t height);

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }

    int GetId(int x, int y) const { return Contains(x, y) ? m_data[size_t(x + y * m_width)] : c_free; }
    bool IsOccupied(int x, int y) const { return GetId(x, y) != c_free; }
    /// Whether any cell of a rectangle is occupied.
    bool Intersects(int x, int y, int width, int height) const;
    /// The indices, x + y * width, of the occupied cells. Ask again after a change.
    const std::set<int>& GetCellsSet() const;

    /// A cell outside is reported.
    void MarkCell(int x, int y, int value);
    /// A rectangle and so many cells around it, as far as they lie inside.
    void MarkCells(int x, int y, int width, int height, int value, int ring);
    void ReplaceId(int oldId, int newId);
    void Clear();

private:
    bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < m_width && y < m_height; }

    std::vector<int32_t> m_data; // row by row
    int m_width;
    int m_height;
    // Few ask for the set, and keeping it up would cost a hundred times the marking.
    mutable std::set<int> m_cells;
    mutable bool m_cellsStale = false;
};
