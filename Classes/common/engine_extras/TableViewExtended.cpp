/*
 * Follows one finger on a table and decides whether it scrolls the list or swipes a cell sideways.
 * m_gesture holds that decision until the touch ends: Decide makes it, Pull moves the cell by it,
 * and LetCellGo lets the cell spring back or fly out. Cells that fly out wait in m_flying until
 * they are reported, and leave it before the delegate is called, so a reload from there doesn't
 * report them again.
 */
#include "common/engine_extras/TableViewExtended.h"

#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"

#include <algorithm>
#include <cmath>

using engine::TableCell;
using engine::Touch;
using engine::Vec2;

namespace
{
constexpr float c_decisionDistance = 15;
constexpr float c_swipeDistance = 300;
constexpr float c_seconds = 0.5f;
constexpr float c_springPeriod = 0.3926991f;
constexpr int c_moveTag = 0x5317E;

void Run(TableCell& cell, engine::Action* action)
{
    action->tag = c_moveTag;
    cell.runAction(action);
}
} // namespace

TableViewExtended* TableViewExtended::create(engine::TableSource* source, const engine::Size& viewSize,
                                             engine::Node* container)
{
    auto* view = new TableViewExtended;
    view->autorelease();
    return view->initWithSource(source, viewSize, container) ? view : nullptr;
}

void TableViewExtended::OnCellSwipe(TableCell* cell)
{
    if (m_extendedDelegate)
        m_extendedDelegate->OnCellSwipe(cell);
}

bool TableViewExtended::onTouchBegan(Touch* touch, engine::Event* event)
{
    if (!TableView::onTouchBegan(touch, event))
        return false;
    m_gesture = Gesture::Undecided;
    return true;
}

TableViewExtended::Gesture TableViewExtended::Decide(const Vec2& way)
{
    // Equal parts of both directions count as scrolling: a way of (12, 12) moves the list, (13,
    // 12) asks the delegate about a swipe.
    if (!m_touchedCell || !m_extendedDelegate || std::abs(way.x) <= std::abs(way.y))
        return Gesture::Scroll;
    m_item.reset(); // no click on what moves along
    // A cell that is still springing back stops here, or the action and the finger would both move
    // it.
    m_touchedCell->stopActionsByTag(c_moveTag);
    return m_extendedDelegate->OnBeforeCellSwipe(m_touchedCell.get()) ? Gesture::Swipe : Gesture::RefusedSwipe;
}

void TableViewExtended::onTouchMoved(Touch* touch, engine::Event* event)
{
    if (touch != m_touch)
        return;
    if (m_gesture == Gesture::Undecided)
    {
        const Vec2 way = touch->location() - touch->startLocation();
        if (way.length() < c_decisionDistance)
            return;
        touch->restartHere();
        m_gesture = Decide(way);
    }
    if (m_gesture == Gesture::Scroll)
        TableView::onTouchMoved(touch, event);
    else if (m_touchedCell) // the list may have been made anew under the finger
        Pull(touch->delta().x);
}

void TableViewExtended::Pull(float delta)
{
    const float x = m_touchedCell->positionX();
    const float room = viewSize().width * 0.1f;
    float share = 1;
    // Resistance grows with the distance, but only on the way outwards. In a view 400 wide the
    // room is 40: at x = 20 the share is 0.5 squared, so a pull of 4 moves the cell by 1. Back
    // towards the middle it follows the finger fully.
    if (m_gesture == Gesture::RefusedSwipe && delta * x > 0 && room > 0)
    {
        share = std::clamp(1 - std::abs(x / room), 0.01f, 1.0f);
        share *= share;
    }
    m_touchedCell->setPositionX(x + delta * share);
}

void TableViewExtended::onTouchEnded(Touch* touch, engine::Event* event)
{
    if (touch != m_touch)
        return;
    // The delegate may let go of the view during the calls below, which still use its members.
    const engine::RefPtr<TableViewExtended> keep(this);
    if (m_gesture == Gesture::Swipe || m_gesture == Gesture::RefusedSwipe)
        LetCellGo();
    // Has to come after LetCellGo, which reads the gesture, and before LandAll, during which no
    // cell is being pulled any more.
    m_gesture = Gesture::Undecided;
    TableView::onTouchEnded(touch, event);
    if (std::exchange(m_landed, false))
        LandAll();
}

void TableViewExtended::LetCellGo()
{
    if (!m_touchedCell)
        return;
    // Holds the cell beyond forgetTouchedCell, since it is still moved afterwards.
    const engine::RefPtr<TableCell> cell = m_touchedCell;
    forgetTouchedCell(); // it was no tap
    if (m_gesture == Gesture::Swipe && std::abs(cell->positionX()) >= c_swipeDistance)
        FlyOut(*cell);
    else
        Run(*cell, engine::easeElasticOut(engine::MoveBy::create(c_seconds, {-cell->positionX(), 0}), c_springPeriod));
}

// The further the cell has been pulled, the shorter the flight. With a window 1000 wide and the
// cell at 300 it takes 0.7 of c_seconds, 0.35 s, and covers another 1300 to the same side. From a
// full width on the time is 0.
void TableViewExtended::FlyOut(TableCell& cell)
{
    const float width = engine::Director::instance().winSize().width;
    const float x = cell.positionX();
    const float seconds = std::max(0.0f, 1 - std::abs(x) / width) * c_seconds;
    const Vec2 way(x + std::copysign(width, x), 0);
    // Comes before the action starts: Land reports only cells that it finds here, and the entry
    // keeps the cell alive for the reference in the callback.
    m_flying.emplace_back(&cell);
    Run(cell, engine::Sequence::create(engine::easeIn(engine::MoveBy::create(seconds, way), 2),
                                       engine::Call::create([this, &cell] { Land(cell); })));
}

/// While the finger pulls another cell the list stays as it is.
void TableViewExtended::Land(TableCell& cell)
{
    m_landed = m_gesture == Gesture::Swipe || m_gesture == Gesture::RefusedSwipe;
    if (!m_landed && std::erase(m_flying, &cell) > 0)
        OnCellSwipe(&cell);
}

/// The delegate may reload the view each time, which lands the others.
void TableViewExtended::LandAll()
{
    while (!m_flying.empty())
    {
        // Takes the front anew in each round, as the delegate's call can change the list; the
        // local reference keeps the cell alive once its entry is gone.
        const engine::RefPtr<TableCell> cell = m_flying.front();
        m_flying.erase(m_flying.begin());
        OnCellSwipe(cell.get());
    }
}

void TableViewExtended::reload()
{
    // Comes first, so that the delegate hears of the cells before the table is rebuilt.
    LandAll();
    TableView::reload();
}

void TableViewExtended::onScrollBegan()
{
    TableView::onScrollBegan();
    LandAll();
}

void TableViewExtended::PutCellBack()
{
    const bool isSwiping = m_gesture == Gesture::Swipe || m_gesture == Gesture::RefusedSwipe;
    m_gesture = Gesture::Undecided;
    if (isSwiping && m_touchedCell)
        m_touchedCell->setPositionX(0);
}

void TableViewExtended::onTouchCancelled(Touch* touch, engine::Event* event)
{
    if (touch != m_touch)
        return;
    PutCellBack();
    TableView::onTouchCancelled(touch, event);
}

void TableViewExtended::dropTouch()
{
    PutCellBack();
    TableView::dropTouch();
}
