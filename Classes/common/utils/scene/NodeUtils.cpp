#include "common/utils/scene/NodeUtils.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "engine/input/Touch.h"
#include "engine/render/DrawNode.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Node.h"
#include "engine/text/Label.h"
#include "engine/ui/ScrollView.h"

using engine::Node;
using engine::Rect;
using engine::Vec2;

namespace utils::touch
{
bool IsPointInBB(const Vec2& point, const Node* node)
{
    return Rect({}, node->contentSize()).contains(node->toNode(point));
}

bool IsTouchInBB(const engine::Touch* touch, const Node* node)
{
    return IsPointInBB(touch->location(), node) && !engine::ScrollView::cutsOff(*node, touch->location());
}
} // namespace utils::touch

bool IsVisibleRecursive(const Node* node)
{
    return node->isVisibleOnStage();
}

namespace
{
void MoveTo(Node* child, Node* target)
{
    const engine::RefPtr<Node> keep(child);
    child->removeFromParent();
    target->addChild(child, 1);
}

/// Keeps the child's own place and scale readable, which a matrix would hide.
void MoveToSibling(Node* child, Node* target)
{
    const Vec2 scale(target->scaleX(), target->scaleY());
    const Vec2 anchor = target->anchorInPoints();
    Vec2 origin = target->position();
    if (target->ignoresAnchorForPosition())
        origin = origin + anchor;
    const Vec2 way = child->position() - origin;
    MoveTo(child, target);
    child->setPosition(way.x / scale.x + anchor.x, way.y / scale.y + anchor.y);
    child->setScale(child->scaleX() / scale.x, child->scaleY() / scale.y);
}

template <class T>
T* CopyPlaceAndColors(const Node* source, T* copy)
{
    copy->setAnchor(source->anchor());
    copy->setScale(source->scaleX(), source->scaleY());
    copy->setPosition(source->position());
    copy->setZ(source->z());
    copy->setColors(source->opacity(), source->color(), source->addedColor());
    return copy;
}
} // namespace

void Reparent(Node* child, Node* target)
{
    if (!child || !target || child->parent() == target)
        return;
    if (!QX_ASSERT(target->scaleX() != 0 && target->scaleY() != 0, "Target have zero scale"))
        return;
    if (child->parent() && child->parent() == target->parent())
        return MoveToSibling(child, target);

    LoggerDoLog(ILogger::Debug, "Reparent", "child with different parent");
    for (const Node* above = child->parent(); above; above = above->parent())
        if (above == target)
            return;
    const engine::AffineTransform place = target->worldToNode() * child->nodeToWorld();
    MoveTo(child, target);
    child->setNodeToParent(place);
}

engine::Sprite* CopySprite(const engine::Sprite* sprite)
{
    engine::SpriteFrame* frame = sprite ? sprite->frame() : nullptr;
    return frame ? CopyPlaceAndColors(sprite, engine::Sprite::createWithFrame(frame)) : nullptr;
}

engine::NineSlice* CopyScale9Sprite(const engine::NineSlice* sprite)
{
    if (!sprite || !sprite->frame())
        return nullptr;
    auto* copy = engine::NineSlice::createWithFrame(sprite->frame(), sprite->capInsets());
    copy->setPreferredSize(sprite->contentSize());
    return CopyPlaceAndColors(sprite, copy);
}

engine::Label* CopyLabel(const engine::Label* label)
{
    auto* copy = label ? engine::Label::createWithTTF(label->ttfConfig(), label->string()) : nullptr;
    if (!copy)
        return nullptr;
    CopyPlaceAndColors(label, copy);
    copy->setMaxLineWidth(label->maxLineWidth());
    copy->setTextColor(label->textColor());
    if (const auto& outline = label->outline())
        copy->enableOutline(outline->color, outline->width);
    if (const auto& shadow = label->shadow())
        copy->enableShadow(shadow->color, shadow->offset);
    copy->setLineHeight(label->lineHeight());
    copy->setAdditionalKerning(label->additionalKerning());
    return copy;
}

Rect GetBoundsByChildren(const Node* node)
{
    if (!node)
        return {};
    Rect bounds = node->boundingBox();
    for (const auto& child : node->children())
    {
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
        if (!node->cascadesOpacity())
            child->updateDisplayedOpacity(opacity);
        RecursiveUpdateDisplayedOpacity(child.get(), child->displayedOpacity());
    }
}

void SetOpacityCascade(Node* node, uint8_t opacity)
{
    node->setOpacity(opacity);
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
    const Vec2 corners[] = {
        {rect.minX(), rect.minY()}, {rect.maxX(), rect.minY()}, {rect.maxX(), rect.maxY()}, {rect.minX(), rect.maxY()}};
    canvas->drawPolygon(corners, 4, {}, 1, color);
}
