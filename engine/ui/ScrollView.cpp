#include "engine/ui/ScrollView.h"

#include "engine/action/Actions.h"
#include "engine/base/Clock.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"

#include <algorithm>
#include <cmath>

namespace engine
{

namespace
{

constexpr float TouchSlop = 10.0f; // points before a touch becomes a scroll
constexpr float StepsPerSecond = 60.0f;
constexpr float SlowestGlide = 1.0f; // points per step
constexpr float GlideRate = 0.95f;   // of its speed that a glide keeps each 1/60 s
constexpr float RateOutside = 0.5f;  // of a glide beyond the content's end
constexpr float BounceSeconds = 0.15f;
constexpr int64_t FlickMicroseconds = 100'000; // older moves say nothing about the speed at the end
constexpr float NotchWay = 70.0f;              // points for a notch of the mouse's wheel
constexpr int OffsetAction = 0x5C011;          // tag
const char* const MotionTimer = "ScrollView::motion";

float towards(float value, float low, float high)
{
    return std::clamp(value, std::min(low, high), std::max(low, high));
}

/// The node as an item under the finger, or null.
ScrollItem* touchedItem(Node* node, Touch* touch)
{
    auto* item = dynamic_cast<ScrollItem*>(node);
    const bool isTouched = item && item->isTouchInsideControl(touch) && !ScrollView::cutsOff(*node, touch->location());
    return isTouched ? item : nullptr;
}

} // namespace

ScrollView* ScrollView::create(const Size& viewSize, Node* container)
{
    return makeWith<ScrollView>([&](ScrollView& view) { return view.initWithViewSize(viewSize, container); });
}

ScrollView::ScrollView()
{
    ScrollView::setContainer(Node::create());
    setTouchMode(TouchMode::OneByOne);
    setSwallowsTouches(false);
    setTouchEnabled(true);

    auto* mouse = OneByOneListener::create();
    mouse->wheel = [this](const Vec2& location, float notches) { return onWheel(location, notches); };
    TouchDispatcher::instance().addWithNode(mouse, this);
}

ScrollView::~ScrollView() = default;

bool ScrollView::init()
{
    return initWithViewSize({});
}

bool ScrollView::initWithViewSize(const Size& viewSize, Node* container)
{
    if (!Layer::init())
        return false;
    if (container)
        setContainer(container);
    setViewSize(viewSize);
    return true;
}

void ScrollView::setViewSize(const Size& size)
{
    sizeWillChange();
    m_viewSize = size;
}

const Size& ScrollView::contentSize() const
{
    return m_container ? m_container->contentSize() : Node::contentSize();
}

void ScrollView::setContentSize(const Size& size)
{
    if (m_container)
        m_container->setContentSize(size);
}

void ScrollView::setContainer(Node* container)
{
    if (!container || m_container == container)
        return;
    const RefPtr<Node> old = m_container;
    m_container = container;
    if (old)
        Layer::removeChild(old.get(), false);
    container->setIgnoreAnchorForPosition(false);
    container->setAnchor({0.0f, 0.0f});
    Layer::addChild(container, container->z(), container->tag());
}

void ScrollView::addChild(Node* child, int z, int tag)
{
    if (m_container)
        m_container->addChild(child, z, tag);
}

void ScrollView::removeChild(Node* child, bool cleanup)
{
    if (child && child->parent() == this)
        Layer::removeChild(child, cleanup);
    else if (m_container)
        m_container->removeChild(child, cleanup);
}

void ScrollView::removeAllChildren(bool cleanup)
{
    if (m_container)
        m_container->removeAllChildren(cleanup);
}

void ScrollView::setScrollingEnabled(bool enabled)
{
    m_scrollingEnabled = enabled;
    if (!enabled)
        dropTouch();
}

void ScrollView::setTouchEnabled(bool enabled)
{
    Layer::setTouchEnabled(enabled);
    if (!enabled)
        dropTouch();
}

void ScrollView::dropTouch()
{
    m_touch.reset();
    m_item.reset();
    m_dragging = false;
}

Vec2 ScrollView::contentOffset() const
{
    return m_container ? m_container->position() : Vec2();
}

void ScrollView::setContentOffset(const Vec2& offset)
{
    stopScrolling();
    if (m_container)
        m_container->setPosition(offset);
    notifyScrolled();
}

void ScrollView::setContentOffsetInDuration(const Vec2& offset, float seconds)
{
    stopScrolling();
    if (!m_container)
        return;
    Action* move = MoveTo::create(seconds, offset);
    move->tag = OffsetAction;
    m_container->runAction(move);
    m_animating = true;
    startMotion();
}

Vec2 ScrollView::minOffset() const
{
    if (!m_container)
        return {};
    const Size& content = m_container->contentSize();
    return {m_viewSize.width - content.width * m_container->scaleX(),
            m_viewSize.height - content.height * m_container->scaleY()};
}

bool ScrollView::hasStopped() const
{
    return !m_gliding && !(m_animating && m_container->actionByTag(OffsetAction));
}

void ScrollView::stopScrolling()
{
    m_gliding = false;
    m_animating = false;
    if (m_container)
        m_container->stopActionsByTag(OffsetAction);
    unschedule(MotionTimer);
}

bool ScrollView::cutsOff(const Node& node, const Vec2& location)
{
    for (const Node* around = node.parent(); around; around = around->parent())
    {
        const auto* list = dynamic_cast<const ScrollView*>(around);
        if (list && list->m_clips && !Rect(Vec2::Zero, list->m_viewSize).contains(list->toNode(location)))
            return true;
    }
    return false;
}

bool ScrollView::isInView(const Vec2& location) const
{
    return Rect(Vec2::Zero, m_viewSize).contains(toNode(location)) && !cutsOff(*this, location);
}

void ScrollView::notifyScrolled()
{
    if (m_delegate)
        m_delegate->scrollViewDidScroll(this);
}

Vec2 ScrollView::alongDirection(const Vec2& vector) const
{
    return {m_direction == Direction::Vertical ? 0.0f : vector.x,
            m_direction == Direction::Horizontal ? 0.0f : vector.y};
}

/// Where the content belongs when nobody holds it. Short content goes back to where the finger found it: some lists
/// are centred.
Vec2 ScrollView::restingOffset() const
{
    const Vec2 offset = contentOffset();
    const Vec2 low = minOffset();
    Vec2 result = offset;
    if (m_direction != Direction::Vertical)
        result.x = low.x < 0.0f ? std::clamp(offset.x, low.x, 0.0f) : m_offsetAtTouch.x;
    if (m_direction != Direction::Horizontal)
        result.y = low.y < 0.0f ? std::clamp(offset.y, low.y, 0.0f) : m_offsetAtTouch.y;
    return result;
}

bool ScrollView::isOutside(const Vec2& offset) const
{
    return (offset - restingOffset()).lengthSquared() > 0.01f;
}

/// Beyond its end the content follows the finger half as far, or not at all without bounce.
void ScrollView::dragBy(const Vec2& delta)
{
    const Vec2 from = contentOffset();
    const float outside = m_bounceable ? 0.5f : 0.0f;
    const auto moved = [outside](float value, float change, float low, float found) {
        const float start = low < 0.0f ? low : found;
        const float end = low < 0.0f ? 0.0f : found;
        const float free = value + change;
        const float inside = towards(free, std::min(start, value), std::max(end, value));
        return inside + (free - inside) * outside;
    };
    const Vec2 low = minOffset();
    const Vec2 way = alongDirection(delta);
    m_container->setPosition(way.x == 0.0f ? from.x : moved(from.x, way.x, low.x, m_offsetAtTouch.x),
                             way.y == 0.0f ? from.y : moved(from.y, way.y, low.y, m_offsetAtTouch.y));
}

Vec2 ScrollView::flickSpeed() const
{
    if (m_moves.empty() || clock::microseconds() - m_moves.back().time > FlickMicroseconds)
        return {};
    // Each move tells the way since the one before it, so the first one only marks the start.
    size_t first = m_moves.size() - 1;
    Vec2 way;
    while (first > 0 && m_moves.back().time - m_moves[first - 1].time <= FlickMicroseconds)
        way += m_moves[first--].delta;
    const float steps = float(m_moves.back().time - m_moves[first].time) * 1e-6f * StepsPerSecond;
    return alongDirection(steps > 0.0f ? way / steps : m_moves.back().delta / m_moves.back().steps);
}

void ScrollView::startMotion()
{
    schedule([this](float elapsed) { stepMotion(elapsed); }, MotionTimer);
}

void ScrollView::stepMotion(float elapsed)
{
    const RefPtr<ScrollView> keep(this);
    if (m_gliding)
        return stepGlide(elapsed);

    // The container's own action has moved it; when the action has gone this is the last call.
    m_animating = !hasStopped();
    if (!m_animating)
        unschedule(MotionTimer);
    notifyScrolled();
}

void ScrollView::stepGlide(float elapsed)
{
    const float steps = elapsed * StepsPerSecond;
    const float rate = isOutside(contentOffset()) ? GlideRate * RateOutside : GlideRate;
    const float kept = std::pow(rate, steps);
    const float way = rate < 1.0f ? (1.0f - kept) / (1.0f - rate) : steps;
    const Vec2 target = contentOffset() + m_glideSpeed * way;
    m_container->setPosition(target);
    m_glideSpeed *= kept;

    const bool hitsEnd = !m_bounceable && isOutside(target);
    if (hitsEnd)
        m_container->setPosition(restingOffset());
    notifyScrolled();
    // The call may have stopped the glide or sent the content elsewhere.
    if (m_gliding && (hitsEnd || m_glideSpeed.length() < SlowestGlide))
        settle();
}

/// The glide is over; an offset outside the range runs back first.
void ScrollView::settle()
{
    const Vec2 rest = restingOffset();
    if (m_bounceable && isOutside(contentOffset()))
        return setContentOffsetInDuration(rest, BounceSeconds);
    stopScrolling();
    notifyScrolled();
}

void ScrollView::letGo(const Vec2& speed)
{
    m_dragging = false;
    m_gliding = true;
    m_glideSpeed = speed;
    startMotion();
}

Node* ScrollView::itemAt(Touch* touch) const
{
    const auto search = [touch](const auto& self, const Node* node) -> Node* {
        const std::vector<RefPtr<Node>>& children = node->children();
        for (auto child = children.rbegin(); child != children.rend(); ++child)
        {
            if (!(*child)->isVisible())
                continue;
            if (touchedItem(child->get(), touch))
                return child->get();
            if (Node* below = self(self, child->get()))
                return below;
        }
        return nullptr;
    };
    return m_container ? search(search, m_container.get()) : nullptr;
}

/// A list that can't scroll, or not further, keeps the wheel from what lies below, but leaves it to a list around it.
bool ScrollView::onWheel(const Vec2& location, float notches)
{
    if (!isVisibleOnStage() || !isInView(location))
        return false;
    const bool horizontal = m_direction == Direction::Horizontal;
    const auto lowest = [&] { return horizontal ? minOffset().x : minOffset().y; };
    if (lowest() >= 0.0f || !m_scrollingEnabled || m_lockMode != LockMode::Scroll)
        return !isInsideAnother();
    if (m_touch)
        return true; // the finger moves it

    const RefPtr<ScrollView> keep(this);
    onScrollBegan();
    if (lowest() >= 0.0f) // the call has filled the list anew
        return true;
    Vec2 offset = contentOffset();
    float& place = horizontal ? offset.x : offset.y;
    place = std::clamp(place + notches * (horizontal ? NotchWay : -NotchWay), lowest(), 0.0f);
    if (offset == contentOffset())
        return !isInsideAnother();
    setContentOffset(offset);
    return true;
}

bool ScrollView::isInsideAnother() const
{
    for (const Node* node = parent(); node; node = node->parent())
        if (dynamic_cast<const ScrollView*>(node))
            return true;
    return false;
}

bool ScrollView::onTouchBegan(Touch* touch, Event*)
{
    if (m_touch || !isInView(touch->location()) || !isRunning() || !isVisibleOnStage())
        return false;
    const LockMode mode = lockMode(touch);
    if (mode == LockMode::Refuse)
        return false;

    m_touch = touch;
    m_touchMoved = false;
    m_mayScroll = mode == LockMode::Scroll && m_scrollingEnabled;
    m_caught = m_mayScroll && !hasStopped();
    if (m_caught)
        stopScrolling();
    else
        m_offsetAtTouch = contentOffset();
    m_moves.clear();
    m_item = itemAt(touch);
    return true;
}

void ScrollView::onTouchMoved(Touch* touch, Event*)
{
    if (m_touch != touch || !m_mayScroll)
        return;
    const RefPtr<ScrollView> keep(this);
    if (!m_touchMoved)
    {
        if (alongDirection(touch->location() - touch->startLocation()).length() < TouchSlop)
            return;
        m_touchMoved = true;
        m_dragging = true;
        m_item.reset();
        onScrollBegan();
        if (m_touch != touch)
            return;
    }
    const Vec2 delta = toNode(touch->location()) - toNode(touch->previousLocation());
    if (delta == Vec2::Zero)
        return;
    if (m_moves.size() > 16)
        m_moves.erase(m_moves.begin());
    const float steps = std::max(Director::instance().lastFrameTime() * StepsPerSecond, 1.0f);
    m_moves.push_back({delta, steps, clock::microseconds()});
    dragBy(delta);
    notifyScrolled();
}

void ScrollView::onTouchEnded(Touch* touch, Event*)
{
    if (m_touch != touch)
        return;
    const RefPtr<ScrollView> keep(this);
    const RefPtr<Node> itemNode = m_item;
    m_item.reset();
    m_touch.reset();
    if (m_touchMoved || m_caught)
        letGo(m_touchMoved ? flickSpeed() : Vec2());

    if (ScrollItem* item = itemNode && itemNode->isRunning() ? touchedItem(itemNode.get(), touch) : nullptr)
        item->onClick(touch);
}

void ScrollView::onTouchCancelled(Touch* touch, Event*)
{
    if (m_touch != touch)
        return;
    m_item.reset();
    m_touch.reset();
    if (m_touchMoved || m_caught)
        letGo({});
}

/// Clipping begins before the container is drawn, wherever its z puts it.
void ScrollView::visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (!isVisible())
        return;
    if (!m_clips)
        return Layer::visit(renderer, parentTransform, parentFlags);
    m_scissor.begin(renderer, globalZ(), Rect(Vec2::Zero, m_viewSize),
                    parentTransform * Mat4::fromAffine(nodeToParent()));
    Layer::visit(renderer, parentTransform, parentFlags);
    m_scissor.end(renderer, globalZ());
}

} // namespace engine
