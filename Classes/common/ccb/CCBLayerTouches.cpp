/*
 * Sets up how a window takes touches. Every way ends in Listen, which keeps one listener per
 * window and registers it at a node's place. AddTargetedDelegate only passes touches on, while
 * AddCloseDelegate also tells inside from outside and turns a tap outside into the back key. The
 * two remaining methods supply that test, from a node's area or from the bands beside the window,
 * and fall back to plain passing on narrow screens.
 */
#include "common/ccb/CCBElement.h"
#include "common/utils/Assert.h"
#include "engine/base/Clock.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"

using engine::Event;
using engine::OneByOneListener;
using engine::Size;
using engine::Touch;

namespace
{
constexpr float c_narrowScreen = 1.4f;      // width to height
constexpr float c_windowShape = 1.3666667f; // what windows are drawn for: 41 / 30
constexpr float c_smallestSideBand = 0.1f;  // points
constexpr int64_t c_opening = 350'000;      // microseconds in which a tap was meant for what lay there before

// 1024 by 768 (1.33) is narrow, 1920 by 1080 (1.78) isn't.
bool IsScreenNarrow()
{
    const Size screen = engine::Director::instance().visibleSize();
    return screen.width < c_narrowScreen * screen.height;
}
} // namespace

void CCBLayer::Listen(OneByOneListener* listener, engine::Node* place)
{
    auto& dispatcher = engine::TouchDispatcher::instance();
    // The old listener goes first, or both would answer the same touch.
    dispatcher.remove(m_touchListener.get());
    m_touchListener = listener;
    listener->swallow = true;
    listener->wheel = [this](const engine::Vec2&, float) { return OnWheel(); };
    dispatcher.addWithNode(listener, place);
}

void CCBLayer::AddTargetedDelegate(engine::Layer* target)
{
    auto* listener = OneByOneListener::create();
    // The handlers hold a bare pointer, so the target must live as long as the listener is
    // registered.
    listener->began = [target](Touch* touch, Event* event) { return target->onTouchBegan(touch, event); };
    listener->moved = [target](Touch* touch, Event* event) { target->onTouchMoved(touch, event); };
    listener->ended = [target](Touch* touch, Event* event) { target->onTouchEnded(touch, event); };
    listener->cancelled = [target](Touch* touch, Event* event) { target->onTouchCancelled(touch, event); };
    Listen(listener, target);
}

void CCBLayer::AddCloseDelegate(const std::function<bool(Touch*)>& isInside)
{
    // Counted from this call, not from the window's entry on stage.
    const int64_t opened = engine::clock::microseconds();
    auto* listener = OneByOneListener::create();
    listener->began = [this, isInside](Touch* touch, Event* event) {
        m_isTouchInside = isInside(touch);
        if (m_isTouchInside)
            onTouchBegan(touch, event);
        // Touches outside are claimed too; otherwise their end wouldn't arrive here, and they
        // would reach what lies below.
        return true;
    };
    listener->moved = [this](Touch* touch, Event* event) {
        if (m_isTouchInside)
            onTouchMoved(touch, event);
    };
    listener->ended = [this, isInside, opened](Touch* touch, Event* event) {
        // Put back to true before anything else runs, since the back key may close the window.
        const bool beganInside = std::exchange(m_isTouchInside, true);
        if (beganInside)
            onTouchEnded(touch, event);
        else if (!isInside(touch) && engine::clock::microseconds() - opened > c_opening)
            onKeyBackPressed();
    };
    listener->cancelled = [this](Touch* touch, Event* event) {
        if (std::exchange(m_isTouchInside, true))
            onTouchCancelled(touch, event);
    };
    Listen(listener, this);
}

void CCBLayer::AddDelegateWithClose(engine::Node* area, bool notOnNarrowScreens, float margin)
{
    // The window then gets its touches as usual, but a tap beside the area closes nothing.
    if (notOnNarrowScreens && IsScreenNarrow())
        return AddTargetedDelegate(this);
    if (!QX_ASSERT(!m_closeArea, "AddDelegateWithClose called twice"))
        return;
    m_closeArea = area;
    AddCloseDelegate([this, margin](Touch* touch) {
        // An area that is off the stage has no inside, so a tap anywhere counts as outside.
        if (!m_closeArea || !m_closeArea->isRunning())
            return false;
        // Measured in the area's own coordinates, so its scale applies to the margin too. With a
        // width of 400 and a margin of 20, x from -20 to 420 is inside, both ends excluded.
        const engine::Vec2 point = m_closeArea->toNode(touch->location());
        const Size& size = m_closeArea->contentSize();
        return point.x > -margin && point.y > -margin && point.x < size.width + margin &&
               point.y < size.height + margin;
    });
}

bool CCBLayer::AddDelegateWithCloseWide()
{
    const Size screen = engine::Director::instance().visibleSize();
    // Half of what the screen has beyond the window's shape: on 1600 by 1000 about 117 on each
    // side, so x between 117 and 1483 is inside.
    const float sideBand = (screen.width - c_windowShape * screen.height) * 0.5f;
    if (IsScreenNarrow() || sideBand < c_smallestSideBand)
    {
        AddTargetedDelegate(this);
        return false;
    }
    // The bounds are copied, so a later change of the screen's size doesn't move them.
    AddCloseDelegate([sideBand, right = screen.width - sideBand](Touch* touch) {
        return touch->location().x > sideBand && touch->location().x < right;
    });
    return true;
}
