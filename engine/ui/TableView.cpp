/*
 * Keeps the rows that meet the visible window as children of a scrolled container and reuses the
 * cells of rows that have left it. reload() turns the source's sizes and count into m_positions
 * and ends in notifyScrolled(), which leads to showVisibleCells(): that recycles rows outside the
 * window and has showCell() fetch the missing ones. Source and delegate may call back into the
 * table meanwhile, so m_reloads, m_isShowing and local RefPtrs guard the state across such calls.
 */
#include "engine/ui/TableView.h"

#include "engine/input/Touch.h"

#include <algorithm>

namespace engine
{

TableCell* TableCell::create()
{
    return make<TableCell>();
}

TableView* TableView::create(TableSource* source, const Size& viewSize, Node* container)
{
    return makeWith<TableView>([&](TableView& table) { return table.initWithSource(source, viewSize, container); });
}

TableView::TableView()
{
    setDirection(Direction::Vertical);
}

bool TableView::initWithSource(TableSource* source, const Size& viewSize, Node* container)
{
    if (!initWithViewSize(viewSize, container))
        return false;
    m_source = source;
    reload();
    return true;
}

void TableView::setTableDelegate(TableDelegate* delegate)
{
    m_tableDelegate = delegate;
    setDelegate(delegate);
}

void TableView::setFillOrder(FillOrder order)
{
    if (order == m_fillOrder)
        return;
    m_fillOrder = order;
    if (!m_cells.empty())
        reload();
}

void TableView::setViewSize(const Size& size)
{
    ScrollView::setViewSize(size);
    if (m_hadCells)
        showVisibleCells();
}

// Layout

float TableView::along(const Vec2& vector) const
{
    return direction() == Direction::Horizontal ? vector.x : vector.y;
}

bool TableView::isFilledDownwards() const
{
    return direction() != Direction::Horizontal && m_fillOrder == FillOrder::TopDown;
}

/// Sizes are asked for before the number: sources may compute the number from a size.
void TableView::updateCellPositions()
{
    // The entry 0 is there even without a source, so back() works and cellCount() is 0. Heights
    // 40, 60 and 50 give 0, 40, 100, 150. Negative sizes count as 0, which keeps the ascending
    // order that the binary search in indexFromOffset() needs.
    m_positions.assign(1, 0.0f);
    if (!m_source)
        return;
    m_source->tableCellSizeForIndex(this, 0);
    const int count = std::max(0, m_source->numberOfCellsInTableView(this));
    m_positions.reserve(size_t(count) + 1);
    for (int i = 0; i < count; ++i)
        m_positions.push_back(m_positions.back() +
                              std::max(0.0f, along(Vec2(m_source->tableCellSizeForIndex(this, i)))));
}

void TableView::updateTableContentSize()
{
    const float length = m_positions.back();
    setContentSize(direction() == Direction::Horizontal ? Size(length, viewSize().height)
                                                        : Size(viewSize().width, length));
}

Vec2 TableView::offsetFromIndex(int index) const
{
    const float position = m_positions[size_t(std::clamp(index, 0, cellCount()))];
    return direction() == Direction::Horizontal ? Vec2(position, 0) : Vec2(0, position);
}

int TableView::indexFromOffset(const Vec2& offset) const
{
    // A border belongs to the row that starts there. With positions 0, 40, 100, 150 the offset 40
    // gives row 1, -5 gives -1, and 150 or more gives 3, one past the last row.
    const auto next = std::upper_bound(m_positions.begin(), m_positions.end(), along(offset));
    return int(next - m_positions.begin()) - 1;
}

/// From a point of the container to one measured from the start of the content.
Vec2 TableView::startOffset(const Vec2& contentPoint) const
{
    return isFilledDownwards() ? Vec2(contentPoint.x, contentSize().height - contentPoint.y) : contentPoint;
}

// Cells

void TableView::reload()
{
    const RefPtr<TableView> keep(this);
    ++m_reloads;
    forgetTouchedCell();
    while (!m_cells.empty())
        recycle(m_cells.begin()->first);

    updateCellPositions();
    updateTableContentSize();

    const bool isHorizontal = direction() == Direction::Horizontal;
    const bool fits = along(minOffset()) >= 0.0f;
    // Otherwise the scroll position outlasts the reload. The first reload gets in here because
    // m_hadCells is still false.
    if (m_laidOutDirection != direction() || !m_hadCells || fits)
    {
        stopScrolling();
        container()->setPosition(isHorizontal ? Vec2() : Vec2(0, minOffset().y));
    }
    m_laidOutDirection = direction();
    m_hadCells = cellCount() > 0;
    notifyScrolled();
}

TableCell* TableView::dequeueCell()
{
    if (m_queue.empty())
        return nullptr;
    const RefPtr<TableCell> cell = m_queue.front();
    m_queue.erase(m_queue.begin());
    cell->retain();
    cell->autorelease(); // lives until the source hands it back
    return cell.get();
}

TableCell* TableView::cellAtIndex(int index) const
{
    const auto found = m_cells.find(index);
    return found == m_cells.end() ? nullptr : found->second.get();
}

void TableView::recycle(int index)
{
    const auto found = m_cells.find(index);
    if (found == m_cells.end())
        return;
    // The cell leaves m_cells before the delegate hears of it, so a reload from that call cannot
    // recycle it twice. The delegate still finds its index and parent in place.
    const RefPtr<TableCell> cell = found->second;
    m_cells.erase(found);
    if (m_touchedCell == cell)
        m_touchedCell.reset();
    if (m_tableDelegate)
        m_tableDelegate->tableCellWillRecycle(this, cell.get());
    cell->removeFromParent(true);
    cell->reset();
    m_queue.push_back(cell);
}

/// False when the source has started the table anew meanwhile.
bool TableView::showCell(int index)
{
    const unsigned reloads = m_reloads;
    const RefPtr<TableCell> cell = m_source->tableCellAtIndex(this, index);
    if (reloads != m_reloads || !m_source)
        return false;
    if (!cell)
        return true;

    // The anchor is the lower left corner, while top-down rows are measured from the top: in
    // content 150 high, a row at 40 with height 60 goes to y = 150 - 40 - 60 = 50.
    Vec2 place = offsetFromIndex(index);
    if (isFilledDownwards())
        place.y = contentSize().height - place.y - m_source->tableCellSizeForIndex(this, index).height;
    cell->setIndex(index);
    cell->setIgnoreAnchorForPosition(false);
    cell->setAnchor({0.0f, 0.0f});
    cell->setPosition(place);
    m_cells[index] = cell;
    if (cell->parent() != container())
        container()->addChild(cell.get());
    return true;
}

void TableView::showVisibleCells()
{
    if (m_isShowing || !m_source)
        return;
    // The window onto the content, from the start of the content.
    const Vec2 corner = -contentOffset();
    const Vec2 opposite = corner + Vec2(viewSize());
    const Vec2 upperLeft(corner.x, opposite.y);
    const Vec2 lowerRight(opposite.x, corner.y);
    // Top-down, the upper edge of the window comes first. Content 150 high in a view of 100 at
    // offset -50 has corner 50 and opposite 150, hence begin 0 and end 100. With positions 0, 40,
    // 100, 150 rows 0 and 1 are shown; row 2 starts exactly at the end, so the loop below takes it
    // off.
    const Vec2 begin = startOffset(isFilledDownwards() ? upperLeft : corner);
    const Vec2 end = startOffset(isFilledDownwards() ? lowerRight : opposite);

    int first = std::max(0, indexFromOffset(begin));
    int last = std::min(cellCount() - 1, indexFromOffset(end));
    while (last >= first && m_positions[size_t(last)] >= along(end))
        --last;
    if (along(end) <= 0.0f || along(begin) >= m_positions.back())
        last = first - 1;

    // Collected first, since recycle() erases from the map that is walked here.
    std::vector<int> gone;
    for (const auto& [index, cell] : m_cells)
        if (index < first || index > last)
            gone.push_back(index);
    for (const int index : gone)
        recycle(index);

    // While this is set, a reload from within the source computes new positions, but its own
    // showVisibleCells() returns at once. showCell() then gives false, the loop stops, and the
    // call at the end starts over with the new positions.
    m_isShowing = true;
    bool isCurrent = true;
    for (int index = first; index <= last && isCurrent; ++index)
        isCurrent = cellAtIndex(index) || showCell(index);
    m_isShowing = false;
    if (!isCurrent)
        showVisibleCells();
}

void TableView::notifyScrolled()
{
    showVisibleCells();
    ScrollView::notifyScrolled();
}

// Touches

TableCell* TableView::cellUnder(Touch* touch) const
{
    const Vec2 offset = startOffset(container()->toNode(touch->location()));
    return along(offset) < 0.0f ? nullptr : cellAtIndex(indexFromOffset(offset));
}

void TableView::forgetTouchedCell()
{
    // Cleared before the delegate is called, so a handler that gets back here finds nothing and
    // the highlight is taken off once.
    const RefPtr<TableCell> cell = m_touchedCell;
    m_touchedCell.reset();
    if (cell && m_tableDelegate)
        m_tableDelegate->tableCellUnhighlighted(this, cell.get());
}

bool TableView::onTouchBegan(Touch* touch, Event* event)
{
    if (!ScrollView::onTouchBegan(touch, event))
        return false;
    const RefPtr<TableCell> cell = cellUnder(touch);
    m_touchedCell = cell;
    if (cell && m_tableDelegate)
        m_tableDelegate->tableCellHighlighted(this, cell.get());
    return true;
}

void TableView::onScrollBegan()
{
    forgetTouchedCell();
}

void TableView::dropTouch()
{
    ScrollView::dropTouch();
    forgetTouchedCell();
}

void TableView::onTouchEnded(Touch* touch, Event* event)
{
    if (m_touch != touch)
        return;
    const RefPtr<TableView> keep(this);
    const RefPtr<TableCell> cell = m_touchedCell; // its handler may reload the table
    forgetTouchedCell();
    // A tap has to end on the cell where it began; after a scroll m_touchedCell was already empty.
    // This is tested before the base class ends the touch, and reported after.
    const bool isTap = cell && cell == cellUnder(touch);
    ScrollView::onTouchEnded(touch, event);
    if (isTap && m_tableDelegate)
        m_tableDelegate->tableCellTouched(this, cell.get(), touch);
}

void TableView::onTouchCancelled(Touch* touch, Event* event)
{
    if (m_touch != touch)
        return;
    const RefPtr<TableView> keep(this);
    forgetTouchedCell();
    ScrollView::onTouchCancelled(touch, event);
}

} // namespace engine
