/*
 * Lines up the children of a node and fits nodes around their children. The row functions first
 * take the children in order of their present positions through ChildrenInOrder; DoLayout then
 * computes the places itself, while LinearLayoutChildrenInParentArea leaves that to a
 * StackLayoutFree and centres the result. UpdateContentSizeByChildren stands apart and works from
 * the innermost nodes outward.
 */
#include "common/ccb/LayoutAxis.h"
#include "common/ccb/StackLayout.h"
#include "engine/scene/Node.h"

#include <algorithm>
#include <vector>

using engine::Node;
using engine::Rect;
using engine::Size;
using engine::Vec2;

namespace Layout
{
namespace
{
// Size and place are read once, before anything moves.
struct Child
{
    Node* node;
    Size size;
    float place; // along the row, before
};

std::vector<Child> ChildrenInOrder(const Node* parent, const Axis& axis, bool visibleOnly = true)
{
    std::vector<Child> result;
    for (const auto& child : parent->children())
        if (!visibleOnly || child->isVisible())
            result.push_back({child.get(), child->boundingBox().size(), axis.Along(child->position())});
    // Being stable, the sort keeps children at equal positions in their order under the parent.
    std::stable_sort(result.begin(), result.end(), [](const Child& a, const Child& b) { return a.place < b.place; });
    return result;
}

/// Widens a span to hold another one.
void Include(float& start, float& length, float otherStart, float otherEnd)
{
    // The end must be computed before start changes. Example: start 0, length 10, widened by -5 to
    // 8, gives end 10, start -5, length 15.
    const float end = std::max(start + length, otherEnd);
    start = std::min(start, otherStart);
    length = end - start;
}
} // namespace

void DoLayout(Node* node, Direction direction, HorizontalAlignment horizontal, VerticalAlignment vertical,
              ResizeBehavior resize, float spacing)
{
    if (!node)
        return;
    const Axis axis{direction};
    const std::vector<Child> children = ChildrenInOrder(node, axis);
    if (children.empty())
        return;

    float sum = 0;
    float thickness = 0;
    for (const Child& child : children)
    {
        sum += axis.Along(child.size);
        thickness = std::max(thickness, axis.Across(child.size));
    }

    // Sizes 30, 20 and 40 with spacing 10 give 90 + 20 = 110. The early return for no children
    // keeps the unsigned count from wrapping below 0.
    float length = sum + spacing * float(children.size() - 1);
    float margin = 0;
    if (resize == ResizeBehavior::ResizeParent)
    {
        // Negative spacing can outweigh the sizes; the plain sum then keeps the node's size from
        // going negative.
        node->setContentSize(Size(axis.Point(length < 0 ? sum : length, thickness)));
    }
    else if (resize != ResizeBehavior::KeepParent)
    {
        // Each child gets an equal share of the room, half of it on either side. Example: length
        // 150, sum 90, three children: spacing 20, and a margin of 10 at both ends.
        length = axis.Along(node->boundingBox().size());
        spacing = (length - sum) / float(children.size());
        margin = spacing / 2;
    }

    // The enums count 0, 1, 2, which halved gives the parts 0, 0.5 and 1.
    const Vec2 part(float(horizontal) * 0.5f, float(vertical) * 0.5f);
    float along = (axis.Along(node->contentSize()) - length) * axis.Along(part) + margin;
    const float across = axis.Across(node->contentSize()) * axis.Across(part);
    for (const Child& child : children)
    {
        const Vec2 anchor = child.node->anchor();
        // A position refers to the anchor, so the stretch of the child before its anchor is added.
        // Example across: node 100, child 40, centred, anchor 0: 50 + 40 * (0 - 0.5) = 30, so it
        // covers 30 to 70.
        child.node->setPosition(
            axis.Point(along + axis.Along(child.size) * axis.Along(anchor),
                       across + axis.Across(child.size) * (axis.Across(anchor) - axis.Across(part))));
        along += axis.Along(child.size) + spacing;
    }
}

void LayoutChildren(HorizontalAlignment alignment, Node* node, float spacing)
{
    DoLayout(node, Direction::Horizontal, alignment, VerticalAlignment::Center, ResizeBehavior::ResizeParent, spacing);
}

void LinearLayoutChildrenInParentArea(Node* node, float spacing, bool visibleOnly)
{
    if (!node)
        return;
    StackLayoutFree row;
    row.SetRegularOffset(spacing, 0);
    for (const Child& child : ChildrenInOrder(node, {Direction::Horizontal}, visibleOnly))
        row.AddItem(child.node);
    row.DoLayout();

    // The row starts at 0, so half of the leftover room centres it.
    const Vec2 shift = Vec2(node->boundingBox().size() - row.GetSize()) * 0.5f;
    for (const auto& child : node->children())
        child->setPosition(child->position() + shift);
}

void LayoutChildrenEvenly(Node* node)
{
    if (!node || node->children().empty())
        return;
    float room = node->boundingBox().width;
    for (const auto& child : node->children())
        room -= child->boundingBox().width;
    // The row has a gap before its first child and after its last, hence one gap more than
    // children: width 150 with three children of 90 in total gives 60 / 4 = 15.
    LinearLayoutChildrenInParentArea(node, room / float(node->childCount() + 1), false);
}

void UpdateContentSizeByChildren(Node* node)
{
    if (!node || node->children().empty())
        return;

    // Starting from the node's present area means that it can only grow.
    Rect area({}, node->contentSize());
    for (const auto& child : node->children())
    {
        // The child must grow first, since its bounding box is read next.
        UpdateContentSizeByChildren(child.get());
        const Rect box = child->boundingBox();
        Include(area.x, area.width, box.minX(), box.maxX());
        Include(area.y, area.height, box.minY(), box.maxY());
    }

    if (area.origin() != Vec2())
    {
        // The new lower left corner has to become 0. With area.x = -5 and scale 2 the node moves
        // by -10 and its children by +5, which cancel out.
        node->setPosition(node->positionX() + area.x * node->scaleX(), node->positionY() + area.y * node->scaleY());
        for (const auto& child : node->children())
            child->setPosition(child->position() - area.origin());
    }
    // Read before the size changes: the anchor is then rewritten to stay the same distance from
    // the corner. A side of 0 keeps its old anchor, as there is nothing to divide by.
    const Vec2 pivot = node->anchorInPoints();
    Vec2 anchor = node->anchor();
    if (area.width > 0)
        anchor.x = pivot.x / area.width;
    if (area.height > 0)
        anchor.y = pivot.y / area.height;
    node->setContentSize(area.size());
    node->setAnchor(anchor);
}
} // namespace Layout
