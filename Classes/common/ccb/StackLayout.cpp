/*
 * Places collected nodes one after another in a row or column, in the order they were added.
 * StackLayoutFree adds up sizes and offsets and so finds its own length; StackLayoutAdaptive has a
 * given area and shares out the room left in it. Nothing moves until DoLayout, so items, direction
 * and offsets must be set before it.
 */
#include "common/ccb/StackLayout.h"

#include "common/ccb/LayoutAxis.h"
#include "engine/scene/Node.h"

#include <algorithm>

using engine::Node;
using engine::Size;
using engine::Vec2;

namespace Layout
{
void StackLayout::AddItem(Node* node)
{
    if (!node)
        return;
    // DoLayout places items by their anchors, which must therefore count.
    node->setIgnoreAnchorForPosition(false);
    m_items.push_back(node);
}

void StackLayout::AddItems(const std::vector<Node*>& nodes)
{
    for (Node* node : nodes)
        AddItem(node);
}

void StackLayout::SetDirection(Direction direction, bool reversed)
{
    m_direction = direction;
    m_reversed = reversed;
}

float StackLayout::LengthOf(const Node* node) const
{
    return Axis{m_direction}.Along(node->boundingBox().size());
}

Vec2 StackLayoutFree::Offset(size_t place) const
{
    // Place i is the gap before item i, and the item count stands for the gap after the last. A
    // special offset replaces the regular one.
    const auto special = m_specialOffsets.find(int(place));
    return special != m_specialOffsets.end() ? special->second : m_regularOffset;
}

void StackLayoutFree::DoLayout()
{
    const Axis axis{m_direction};
    const size_t count = m_items.size();
    // Begins with the closing gap. Items 30 and 20 with offset 10 give 10 + 40 + 30 = 80.
    float length = axis.Along(Offset(count));
    float thickness = 0;
    for (size_t i = 0; i < count; ++i)
    {
        length += LengthOf(m_items[i]) + axis.Along(Offset(i));
        const float margins = 2 * axis.Across(Offset(i));
        thickness = std::max(thickness, axis.Across(m_items[i]->boundingBox().size()) + margins);
    }
    if (m_fixedDimension != 0 && count > 0)
        thickness = float(m_fixedDimension);
    m_size = Size(axis.Point(length, thickness));

    // Rows start at 0, columns at the upper end.
    const bool fromZero = axis.IsHorizontal() != m_reversed;
    const float part = axis.Across(m_align.Point());
    float way = 0;
    for (size_t i = 0; i < count; ++i)
    {
        // Reversed items run from the other end while the gaps keep their places: of three items,
        // the first then follows gap 3.
        way += axis.Along(Offset(m_reversed ? count - i : i));
        // The anchor sits on the edge that the item meets first, so no size enters the position.
        // In a column of length 80 with a first gap of 10, the top edge lies at 70.
        m_items[i]->setAnchor(axis.Point(fromZero ? 0.0f : 1.0f, part));
        m_items[i]->setPosition(axis.Point(fromZero ? way : length - way, thickness * part));
        way += LengthOf(m_items[i]);
    }
}

void StackLayoutAdaptive::DoLayout()
{
    const Axis axis{m_direction};
    const float length = axis.Along(m_area);
    float room = length;
    for (const Node* node : m_items)
        room -= LengthOf(node);

    // Three items have two gaps between them, or four with the outer ones: 60 of room gives 30 or
    // 15. A single item without outer gaps has none, and the check below avoids dividing by 0.
    const int gaps = int(m_items.size()) + (m_ignoreOutOffset ? -1 : 1);
    const float gap = gaps > 0 ? room / float(gaps) : 0;
    const bool fromZero = axis.IsHorizontal() != m_reversed;
    float way = m_ignoreOutOffset ? 0 : gap;
    for (Node* node : m_items)
    {
        const float size = LengthOf(node);
        // Items are anchored at their lower or left edge, so counting from the far end must take
        // off their own size as well.
        const float place = fromZero ? way : length - way - size;
        node->setAnchor({0, axis.IsHorizontal() ? 0.5f : 0.0f});
        node->setPosition(axis.IsHorizontal() ? Vec2(place, m_area.height * 0.5f) : Vec2(node->positionX(), place));
        way += size + gap;
    }
}
} // namespace Layout
