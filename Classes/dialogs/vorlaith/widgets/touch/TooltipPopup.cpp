#include "dialogs/vorlaith/widgets/touch/TooltipPopup.h"

#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/scene/Director.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr float c_slack = 30; // layout units that the finger may slide

Rect Between(const Vec2& bottomLeft, const Vec2& topRight)
{
    return {bottomLeft.x, bottomLeft.y, topRight.x - bottomLeft.x, topRight.y - bottomLeft.y};
}
} // namespace

void TooltipPopup::OnLoaded()
{
    m_initialHeight = contentSize().height;
    setVisible(false);
}

void TooltipPopup::AddTooptipNode(Node* node, bool swallow, ShowCallback show)
{
    if (!node)
        return;
    OneByOneListener& listener = m_touches.Add(*node, swallow);
    listener.began = [this, node, show = std::move(show)](Touch* touch, Event*) {
        if (!NodeTouches::IsInside(node, touch) ||
            (m_touchBoundaries && !m_touchBoundaries->contains(touch->location())))
            return false;
        const Size& size = node->contentSize();
        show(node->toWorld({size.width * m_basePosition.x, size.height * m_basePosition.y}));
        return true;
    };
    listener.moved = [this](Touch* touch, Event*) {
        if ((touch->location() - touch->startLocation()).length() > c_slack * Reader::resolutionScale)
            setVisible(false);
    };
    listener.ended = listener.cancelled = [this](Touch*, Event*) { setVisible(false); };
}

void TooltipPopup::ClearListeners()
{
    m_touches.Clear();
    setVisible(false);
}

void TooltipPopup::SetBoundaries(const Vec2& bottomLeft, const Vec2& topRight)
{
    m_boundaries = Between(bottomLeft, topRight);
}

void TooltipPopup::SetTouchBoundaries(const Node* node)
{
    if (!node || !node->parent())
        return;
    const Size size = node->ownSize();
    m_touchBoundaries = Between(node->toWorld({}), node->toWorld({size.width, size.height}));
}

void TooltipPopup::ShowAt(Vec2 point, const std::function<void()>& fill)
{
    if (!parent())
        return;
    setVisible(true);
    if (fill)
        fill();
    if (m_touchBoundaries)
        KeepInside(point, {}, *m_touchBoundaries);

    const Size window = Director::instance().winSize();
    const Vec2 extent = toWorld({contentSize().width, contentSize().height}) - toWorld({});
    KeepInside(point, {extent.x, extent.y}, m_boundaries.value_or(Rect{0, 0, window.width, window.height}));
    setPosition(parent()->toNode(point));
}

/// What is too large ends up at the left or lower edge.
void TooltipPopup::KeepInside(Vec2& position, const Size& size, const Rect& area) const
{
    const Vec2 before{anchor().x * size.width, anchor().y * size.height};
    position.x = std::max(std::min(position.x, area.maxX() - size.width + before.x), area.x + before.x);
    position.y = std::max(std::min(position.y, area.maxY() - size.height + before.y), area.y + before.y);
}
