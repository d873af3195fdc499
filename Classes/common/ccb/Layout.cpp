/*
 * Places a node by laying its anchor on a chosen point of an area. The variants for rectangles,
 * parents, alignment and centring only work out the area and the two points; PositionInArea does
 * the placing for them. Colour layers are made here too, and centred by the same path.
 */
#include "common/ccb/Layout.h"

#include "engine/base/Log.h"
#include "engine/scene/Layer.h"

using engine::Node;
using engine::Rect;
using engine::Size;
using engine::Vec2;

namespace Layout
{
namespace
{
constexpr Vec2 c_middle(0.5f, 0.5f);
} // namespace

void PositionInArea(Node* node, const Size& area, const Vec2& place, const Vec2& anchor)
{
    if (!node)
        return;
    // At 0.5 a size of 0 is accepted and centres the node on the origin. Example: area 200 by 100
    // with place and anchor (1, 0.5) gives position (200, 50), so the node's right edge touches
    // the area's.
    ENGINE_ASSERT(place.x == 0.5f || area.width > 0, "Must have valid width for horizontal alignment!");
    ENGINE_ASSERT(place.y == 0.5f || area.height > 0, "Must have valid height for vertical alignment!");
    node->setIgnoreAnchorForPosition(false);
    node->setAnchor(anchor);
    node->setPosition(area.width * place.x, area.height * place.y);
}

void PositionInRect(Node* node, const Rect& rect, const Vec2& place, const Vec2& anchor)
{
    PositionInArea(node, rect.size(), place, anchor);
    // PositionInArea overwrites the position as if the rectangle began at 0, so its origin can
    // only be added afterwards.
    if (node)
        node->setPosition(node->position() + rect.origin());
}

void CenterInArea(Node* node, const Size& area)
{
    PositionInArea(node, area, c_middle, c_middle);
}

void CenterInRect(Node* node, const Rect& rect)
{
    PositionInRect(node, rect, c_middle, c_middle);
}

void AlignInArea(Node* node, const Size& area, const Align& align)
{
    PositionInArea(node, area, align.Point(), align.Point());
}

void PositionInParent(Node* node, const Vec2& place, const Vec2& anchor)
{
    if (!node || !ENGINE_ASSERT(node->parent(), "Must have parent for this operation!"))
        return;
    PositionInArea(node, node->parent()->boundingBox().size(), place, anchor);
}

void AlignInParent(Node* node, const Align& align)
{
    PositionInParent(node, align.Point(), align.Point());
}

void CenterInParent(Node* node)
{
    AlignInParent(node, {});
}

void AddAndPositionInParent(Node* parent, Node* child, const Vec2& place, const Vec2& anchor)
{
    if (!parent || !child)
        return;
    // The child must be added first, because PositionInParent takes the area from the child's
    // parent.
    parent->addChild(child);
    PositionInParent(child, place, anchor);
}

void AddAndAlignInParent(Node* parent, Node* child, const Align& align)
{
    AddAndPositionInParent(parent, child, align.Point(), align.Point());
}

void AddAndCenterInParent(Node* parent, Node* child)
{
    AddAndAlignInParent(parent, child, {});
}

engine::ColorLayer* CreateLayerColor(const Size& size, const engine::Color3B& color)
{
    auto* layer = engine::ColorLayer::create(engine::Color4B(color), size);
    layer->setIgnoreAnchorForPosition(false);
    return layer;
}

void AddColorLayer(Node* node, const engine::Color3B& color, int z)
{
    // A null node gets an empty size, so the one check below turns away both it and nodes without
    // area.
    const Size size = node ? node->boundingBox().size() : Size();
    if (size.width <= 0 || size.height <= 0)
        return;
    engine::ColorLayer* layer = CreateLayerColor(size, color);
    node->addChild(layer, z);
    CenterInParent(layer);
}
} // namespace Layout
