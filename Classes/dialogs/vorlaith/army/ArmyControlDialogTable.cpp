/*
 * Sorts the touches on the item table into scrolls, taps and holds. A finger that lands on the
 * table is remembered and a timer started; moving far enough first leaves it to the table as a
 * scroll, while the timer or an early release offers it to the item beneath. An item that accepts
 * is followed until it lets go or the finger lifts. Each of these paths ends in DropTouch, which
 * stops the timer and gives scrolling back.
 */
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/army/ArmyTrainItem.h"
#include "dialogs/vorlaith/widgets/Strips.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"

using engine::Event;
using engine::Touch;

namespace
{
constexpr const char* c_holdTimer = "touch_tag";
constexpr float c_holdDelay = 0.3f;
constexpr float c_scrollDistance = 50; // layout units
constexpr int c_frontZ = 999;
} // namespace

void ArmyControlDialog::SetUpTable()
{
    m_dataSource.Update();
    m_tableView->setDirection(engine::ScrollView::Direction::Horizontal);
    m_tableView->setSource(&m_dataSource);
    m_tableView->setTableDelegate(this);
    ReloadTable();
}

void ArmyControlDialog::ReloadTable()
{
    // The pressed item is let go before the cells are reloaded, so no touch goes on with a cell
    // from the old content.
    DropTouch();
    ReloadStrip(*m_tableView);
}

void ArmyControlDialog::ListenToTouches()
{
    if (m_isWide)
        AddCloseDelegate([this](Touch* touch) { return !IsBesideTable(touch); });
    else
        AddTargetedDelegate(this);

    // It hears every touch first, and keeps none from the others.
    Node* front = Node::create();
    addChild(front, c_frontZ);
    engine::OneByOneListener& listener = m_touches.Add(*front, false);
    listener.began = [this](Touch* touch, Event*) { return OnTableTouchStarted(touch); };
    listener.moved = [this](Touch* touch, Event*) { OnTableTouchMoved(touch); };
    listener.ended = [this](Touch* touch, Event*) { OnTableTouchEnded(touch); };
    listener.cancelled = [this](Touch* touch, Event*) {
        if (touch == m_touch.get())
            DropTouch();
    };
}

bool ArmyControlDialog::IsBesideTable(const Touch* touch) const
{
    // Only x is compared, in the node's own coordinates; a touch above or below the table is not
    // beside it, and both edges still belong to it.
    const float x = m_nodeTouchBlocker->toNode(touch->location()).x;
    return x < 0 || x > m_nodeTouchBlocker->contentSize().width;
}

bool ArmyControlDialog::OnTableTouchStarted(Touch* touch)
{
    // Comes before the checks, so that a touch closes the popup even where the table itself
    // refuses it.
    m_nodeReplenishPopup->setVisible(false);
    if (m_view != ArmyView || m_touch || !IsTouched(m_nodeTouchBlocker.GetNode(), touch))
        return false;
    m_touch = touch;
    scheduleOnce([this](float) { CheckTouch(); }, c_holdDelay, c_holdTimer);
    return true;
}

void ArmyControlDialog::CheckTouch()
{
    const engine::RefPtr<ArmyTrainItem> item(m_dataSource.GetItemFromTouch(*m_tableView, m_touch.get()));
    // No item under the finger, or one that declines, ends the touch here; its later moves and its
    // end are then ignored.
    if (!item || !item->OnTouchBegan(m_touch.get()))
        return DropTouch();
    m_pressedItem = item;
    m_tableView->setScrollingEnabled(false);
}

void ArmyControlDialog::OnTableTouchMoved(const Touch* touch)
{
    if (touch != m_touch.get())
        return;
    // Measured from where the touch began, not from the last move. At a resolution scale of 2 the
    // limit is 50 * 2 = 100.
    const bool scrolls =
        (touch->location() - touch->startLocation()).length() >= c_scrollDistance * utils::GetResolutionScale();
    if (m_pressedItem ? !m_pressedItem->OnTouchMoved(touch) : scrolls)
        DropTouch();
}

void ArmyControlDialog::OnTableTouchEnded(const Touch* touch)
{
    if (touch != m_touch.get())
        return;
    // A release before the 0.3 seconds are over is a tap: the item gets its beginning here and its
    // end right after, in DropTouch.
    if (!m_pressedItem)
        CheckTouch();
    DropTouch();
}

void ArmyControlDialog::DropTouch()
{
    m_touch = nullptr;
    unschedule(c_holdTimer);
    // The member is emptied before the item is told, so a call back into DropTouch from there
    // cannot end the same touch twice. The local reference keeps the item alive meanwhile.
    if (const engine::RefPtr<ArmyTrainItem> item = std::exchange(m_pressedItem, nullptr))
    {
        item->OnTouchEnded();
        // Scrolling returns only if the table has somewhere to scroll to.
        m_tableView->setScrollingEnabled(m_tableView->minOffset().x < 0);
    }
}

/// A shade grows at an end while the table moves half a cell away from it; then an arrow shows.
void ArmyControlDialog::scrollViewDidScroll(engine::ScrollView*)
{
    const float width = m_dataSource.cellSizeForTable(m_tableView.GetNode()).width;
    army_gui::ShowScrollHint(*m_spriteScrollShadeLeft, *m_spriteArrowLeft, HiddenAtLeft(*m_tableView), width);
    army_gui::ShowScrollHint(*m_spriteScrollShadeRight, *m_spriteArrowRight, HiddenAtRight(*m_tableView), width);
}
