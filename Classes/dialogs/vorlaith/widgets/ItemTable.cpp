/*
 * A vertical table whose cells may hold several tappable items. A touch picks the item under it
 * and enlarges it; lifting the finger over the same item taps it, while scrolling or cancelling
 * releases it first. The rest moves the list without leaving its scroll range.
 */
#include "dialogs/vorlaith/widgets/ItemTable.h"

#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"

#include <algorithm>
#include <utility>

using namespace engine;

namespace
{
constexpr float c_pressedScale = 1.04f;

// Searches depth first and skips hidden branches. It doesn't look inside an item, so an item
// nested in another is never found.
Node* FindItem(Node& node, const Touch* touch)
{
    if (!node.isVisible())
        return nullptr;
    if (dynamic_cast<TableItem*>(&node))
        return IsTouchInBB(touch, &node) ? &node : nullptr;
    for (const auto& child : node.children())
        if (Node* item = FindItem(*child, touch))
            return item;
    return nullptr;
}
} // namespace

ItemTable* ItemTable::createIn(Node& room, TableSource* source)
{
    ItemTable* table = create();
    table->setDirection(Direction::Vertical);
    table->setFillOrder(FillOrder::TopDown);
    table->setViewSize(room.contentSize());
    table->setSource(source);
    room.addChild(table);
    return table;
}

bool ItemTable::onTouchBegan(Touch* touch, Event* event)
{
    if (!TableView::onTouchBegan(touch, event))
        return false;
    // A touch on the visible cover presses no item but can still scroll the table.
    const bool isCovered = m_cover && m_cover->isVisibleOnStage() && IsTouchInBB(touch, m_cover);
    m_pressed = m_touchedCell && !isCovered ? FindItem(*m_touchedCell, touch) : nullptr;
    if (m_pressed)
        motion::Restart(m_pressed.get(), ScaleTo::create(0.05f, c_pressedScale));
    return true;
}

void ItemTable::onTouchEnded(Touch* touch, Event* event)
{
    // OnTapped may remove the table or the item, so both are held until the end. The item is taken
    // before Release empties m_pressed.
    const RefPtr<ItemTable> keep(this);
    const RefPtr<Node> item = touch == m_touch && m_touchedCell ? m_pressed : nullptr;
    TableView::onTouchEnded(touch, event);
    Release();
    if (item && item->isVisibleOnStage() && IsTouchInBB(touch, item.get()))
        dynamic_cast<TableItem&>(*item).OnTapped();
}

void ItemTable::onTouchCancelled(Touch* touch, Event* event)
{
    TableView::onTouchCancelled(touch, event);
    Release();
}

void ItemTable::onScrollBegan()
{
    TableView::onScrollBegan();
    Release();
}

void ItemTable::dropTouch()
{
    TableView::dropTouch();
    Release();
}

void ItemTable::Release()
{
    if (const RefPtr<Node> item = std::exchange(m_pressed, nullptr))
        motion::Restart(item.get(), ScaleTo::create(0.1f, 1));
}

void ItemTable::MoveTo(float y)
{
    // The bounds are sorted because std::clamp needs the lower one first.
    const float lowest = std::min(minOffset().y, maxOffset().y);
    const float highest = std::max(minOffset().y, maxOffset().y);
    setContentOffset({0, std::clamp(y, lowest, highest)});
}

void ItemTable::ReloadInPlace()
{
    const bool isFirst = cellPositions().size() < 2;
    // The distance from the top survives a change in height: at -420 with the top at -500 it is
    // 80, and if the top moves to -700 the list goes to -620. A table that had no rows starts at
    // the top.
    const float fromTop = contentOffset().y - minOffset().y;
    stopScrolling();
    reload();
    MoveTo(minOffset().y + (isFirst ? 0 : fromTop));
}

void ItemTable::CentreRow(int index)
{
    const std::vector<float>& rows = cellPositions();
    // The positions hold one more entry than there are rows, as each row lies between two of them.
    if (index < 0 || size_t(index) + 1 >= rows.size())
        return;
    // A row from 600 to 700 has its middle at 650; in a view 400 high the list moves 450 from the
    // top. Near the ends MoveTo limits this.
    const float middle = (rows[size_t(index)] + rows[size_t(index) + 1]) / 2;
    MoveTo(minOffset().y + middle - viewSize().height / 2);
}
