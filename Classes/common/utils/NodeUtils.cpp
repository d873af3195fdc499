/*
 * Tests points against scene nodes, gathers bounds, spreads opacity and draws two simple shapes.
 * The tree functions recurse, treating a node before its children.
 */
#include "common/utils/NodeUtils.h"

#include "engine/input/Touch.h"
#include "engine/render/DrawNode.h"
#include "engine/scene/Node.h"

using engine::Node;
using engine::Rect;
using engine::Vec2;

namespace utils::touch
{
bool IsPointInBB(const Vec2& point, const Node* node)
{
    // toNode brings the world point into the node's own space, where the content rectangle starts
    // at the origin.
    return Rect({}, node->contentSize()).contains(node->toNode(point));
}

bool IsTouchInBB(const engine::Touch* touch, const Node* node)
{
    return IsPointInBB(touch->location(), node);
}
} // namespace utils::touch

Rect GetBoundsByChildren(const Node* node)
{
    if (!node)
        return {};
    Rect bounds = node->boundingBox();
    for (const auto& child : node->children())
    {
        // A child's box comes back in this node's space; nodeToParent moves it into the space of
        // bounds before the two are joined.
        if (child)
            bounds = bounds.unite(node->nodeToParent().apply(GetBoundsByChildren(child.get())));
    }
    return bounds;
}

void RecursiveSetOpacity(Node* node, uint8_t opacity)
{
    if (!node)
        return;
    node->setOpacity(opacity);
    for (const auto& child : node->children())
        RecursiveSetOpacity(child.get(), opacity);
}

void RecursiveUpdateDisplayedOpacity(Node* node, uint8_t opacity)
{
    for (const auto& child : node->children())
    {
        // Only a node that doesn't cascade needs its children updated here. The recursion then
        // carries each child's own displayed opacity, not the value passed in.
        if (!node->cascadesOpacity())
            child->updateDisplayedOpacity(opacity);
        RecursiveUpdateDisplayedOpacity(child.get(), child->displayedOpacity());
    }
}

void SetOpacityCascade(Node* node, uint8_t opacity)
{
    node->setOpacity(opacity);
    // Comes after setOpacity, because it starts from the root's resulting displayed opacity.
    RecursiveUpdateDisplayedOpacity(node, node->displayedOpacity());
}

void DrawCross(engine::DrawNode* canvas, const Vec2& centre, unsigned halfSize, const engine::Color4F& color)
{
    const Vec2 across(float(halfSize), 0);
    const Vec2 up(0, float(halfSize));
    canvas->drawSegment(centre - across, centre + across, 1, color);
    canvas->drawSegment(centre - up, centre + up, 1, color);
}

void DrawRect(engine::DrawNode* canvas, const Rect& rect, const engine::Color4F& color)
{
    // The corners go round the rectangle in order; swapping two would make the sides cross.
    const Vec2 corners[] = {
        {rect.minX(), rect.minY()}, {rect.maxX(), rect.minY()}, {rect.maxX(), rect.maxY()}, {rect.minX(), rect.maxY()}};
    canvas->drawPolygon(corners, 4, {}, 1, color);
}
