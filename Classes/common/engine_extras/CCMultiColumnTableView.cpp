/*
 * Lays out a table view's cells in rows of `m_columns`. `updateCellPositions` asks the source for
 * the cell size and derives from it the measures that the other overrides use, so it has to run
 * before them and again after the source, the view size or the anchor changes.
 */
#include "common/engine_extras/CCMultiColumnTableView.h"

#include <algorithm>
#include <cmath>

using engine::Size;
using engine::Vec2;

CCMultiColumnTableView* CCMultiColumnTableView::create(engine::TableSource* source, const Size& viewSize, int columns,
                                                       Direction direction, ContentAnchor anchor)
{
    auto* view = new CCMultiColumnTableView;
    view->autorelease();
    // The column count is a divisor throughout, so it must not fall below 1.
    view->m_columns = std::max(1, columns);
    view->m_anchor = anchor;
    view->setDirection(direction);
    if (direction == Direction::Horizontal)
        view->setFillOrder(FillOrder::TopDown);
    return view->initWithSource(source, viewSize, nullptr) ? view : nullptr;
}

void CCMultiColumnTableView::updateCellPositions()
{
    m_positions.assign(1, 0);
    if (!source())
        return;
    // The size of cell 0 is asked for even when the list is empty, so the source must be able to
    // answer then.
    const Size cell = source()->tableCellSizeForIndex(this, 0);
    m_cellLength = IsHorizontal() ? cell.width : cell.height;
    m_cellWidth = IsHorizontal() ? cell.height : cell.width;

    const auto columns = float(m_columns);
    const float room = (IsHorizontal() ? viewSize().height : viewSize().width) - m_cellWidth * columns;
    // The order follows the values of `ContentAnchor`. Three columns of 80 in a view of 320 leave
    // 80: spread, they start at 20, 120 and 220.
    const float firstColumns[] = {0, room / 2, room, room / (columns + 1)};
    m_firstColumn = firstColumns[int(m_anchor)];
    m_gap = m_anchor == ContentAnchor::Spread ? m_firstColumn : 0;

    const int count = std::max(0, source()->numberOfCellsInTableView(this));
    m_positions.resize(size_t(count) + 1);
    // Cells of one row share a position. Seven cells of length 50 in three columns give 0 three
    // times, 50 three times and 100, then 150 as the end.
    for (int i = 0; i < count; ++i)
        m_positions[size_t(i)] = m_cellLength * float(i / m_columns);
    m_positions.back() = m_cellLength * float((count + m_columns - 1) / m_columns); // where the last row ends
}

void CCMultiColumnTableView::updateTableContentSize()
{
    const float length = m_positions.back();
    setContentSize(IsHorizontal() ? Size(std::max(length, viewSize().width), viewSize().height)
                                  : Size(viewSize().width, std::max(length, viewSize().height)));
}

Vec2 CCMultiColumnTableView::offsetFromIndex(int index) const
{
    const float along = m_cellLength * float(index / m_columns);
    const float across = m_firstColumn + (m_cellWidth + m_gap) * float(index % m_columns);
    return IsHorizontal() ? Vec2(along, across) : Vec2(across, along);
}

int CCMultiColumnTableView::indexFromOffset(const Vec2& offset) const
{
    const float along = IsHorizontal() ? offset.x : offset.y;
    // Half a gap is added so that each cell answers for half the gap on either side of it.
    const float across = (IsHorizontal() ? offset.y : offset.x) - m_firstColumn + m_gap / 2;
    if (m_cellLength <= 0 || m_cellWidth + m_gap <= 0)
        return 0;
    const int column = std::clamp(int(across / (m_cellWidth + m_gap)), 0, m_columns - 1);
    // Rounding down puts an offset before the start into row -1 rather than row 0. The row isn't
    // limited, so the index may be negative or beyond the last cell.
    return int(std::floor(along / m_cellLength)) * m_columns + column;
}
