/*
 * Drives a sideways table: scrolling ends the hint, updates the arrows and, once the finger has
 * let go, glides to a whole cell. Holding a cell starts a short timer that shows the subclass's
 * hint.
 */
#include "dialogs/vorlaith/widgets/HintStrip.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Strips.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr const char* c_hintTimer = "strip_hint";
constexpr float c_hintDelay = 0.1f;
constexpr float c_snapTime = 0.2f;
constexpr float c_hiddenForArrow = 0.6f; // of a cell
} // namespace

void HintStrip::OnLoaded()
{
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    HideHint();
}

Size HintStrip::cellSizeForTable(TableView*)
{
    // One item is made just to be measured. If that fails, the size stays zero and the next call
    // tries again.
    if (m_cellSize == Size::Zero)
        if (const Node* item = Dialogs().CreateDialog(m_itemLayout, "StripItem"))
            m_cellSize = item->contentSize();
    return m_cellSize;
}

void HintStrip::Reload()
{
    ReloadStrip(*m_tableView);
}

void HintStrip::scrollViewDidScroll(ScrollView*)
{
    EndHint();
    const bool moves = !m_tableView->hasStopped();
    if (moves && !m_isSnapping && !m_tableView->isDragging() && m_tableView->isScrollingEnabled())
        return Snap();
    CheckArrowsVisibility();
    m_isSnapping = m_isSnapping && moves;
}

void HintStrip::Snap()
{
    // Set before the glide starts, or the glide's own scroll events would begin another one.
    m_isSnapping = true;
    // Offsets run negative to the right: with cells 100 wide, -260 gives 2.6, rounds to 3 and
    // leads to -300. If the row ends at -250, it stops there.
    const float nearest = std::max(std::round(-m_tableView->contentOffset().x / m_cellSize.width), 0.f);
    m_tableView->stopScrolling();
    // The end of the row is a resting place too: else its last cell would never be seen whole.
    m_tableView->setContentOffsetInDuration({std::max(-m_cellSize.width * nearest, m_tableView->minOffset().x), 0},
                                            c_snapTime);
}

void HintStrip::CheckArrowsVisibility()
{
    const float enough = c_hiddenForArrow * m_cellSize.width;
    ShowArrows(HiddenAtLeft(*m_tableView) > enough, HiddenAtRight(*m_tableView) > enough);
}

void HintStrip::ShowArrows(bool left, bool right)
{
    m_spriteScrollLeft->setVisible(left);
    m_spriteScrollRight->setVisible(right);
}

void HintStrip::tableCellHighlighted(TableView*, TableCell* cell)
{
    // Keeps the index, not the cell, which may be gone when the timer fires.
    const auto show = [this, index = cell->index()](float) {
        if (const TableCell* held = m_tableView->cellAtIndex(index))
            ShowHint(*held, toNode(held->toWorld({m_cellSize.width / 2, 0})).x);
    };
    unschedule(c_hintTimer);
    scheduleOnce(show, c_hintDelay, c_hintTimer);
}

// Runs on every scroll event, so HideHint must cope with no hint being shown.
void HintStrip::EndHint()
{
    unschedule(c_hintTimer);
    HideHint();
}
