/*
 * Turns touches into control events and shows the background and title that fit the current state.
 * One finger at a time holds the button; its moves and its end set the highlight and send the
 * events, and the highlight in turn starts the zoom. Any change of state, size or parts leads to a
 * full layout, which picks the visible nodes, sets the content size and centres them. The zoom is
 * an additional transform driven by a timer, so layout does not deal with it.
 */
#include "engine/ui/ControlButton.h"

#include "engine/input/Touch.h"
#include "engine/render/NineSlice.h"

#include <algorithm>

namespace engine
{

namespace
{

constexpr float ZoomSeconds = 0.05f;
constexpr float ZoomedScale = 1.1f;
const char* const ZoomTimer = "ControlButton::zoom";

/// The entry of a state, else that of the normal one.
template <class T>
T* forState(const std::map<uint32_t, RefPtr<T>>& entries, uint32_t state)
{
    auto found = entries.find(state);
    if (found == entries.end())
        found = entries.find(ControlState::Normal);
    return found == entries.end() ? nullptr : found->second.get();
}

template <class T>
T* exactly(const std::map<uint32_t, RefPtr<T>>& entries, uint32_t state)
{
    const auto found = entries.find(state);
    return found == entries.end() ? nullptr : found->second.get();
}

} // namespace

ControlButton* ControlButton::create()
{
    return make<ControlButton>();
}

ControlButton* ControlButton::create(NineSlice* background)
{
    return create(nullptr, background);
}

ControlButton* ControlButton::create(Node* title, NineSlice* background)
{
    ControlButton* button = create();
    if (!button)
        return nullptr;
    button->setBackgroundSpriteForState(background, ControlState::Normal);
    button->setTitleForState(title, ControlState::Normal);
    return button;
}

ControlButton::ControlButton()
{
    Node::setAnchor({0.5f, 0.5f});
    Node::setIgnoreAnchorForPosition(false);
    Node::setContentSize({});
}

bool ControlButton::init()
{
    return Control::init();
}

NineSlice* ControlButton::backgroundForState(uint32_t state) const
{
    return exactly(m_backgrounds, state);
}

NineSlice* ControlButton::currentBackground() const
{
    return forState(m_backgrounds, state());
}

Node* ControlButton::currentTitle() const
{
    return forState(m_titles, state());
}

template <class T>
void ControlButton::replaceForState(std::map<uint32_t, RefPtr<T>>& entries, T* node, uint32_t state, int z)
{
    // Setting the node that is already there removes and erases it first, so this reference keeps
    // it alive until it is added again.
    const RefPtr<T> keep(node);
    if (T* old = exactly(entries, state))
    {
        removeChild(old, true);
        entries.erase(state);
    }
    if (node)
    {
        entries[state] = keep;
        // Hidden until the layout below decides whether the current state shows it.
        node->setVisible(false);
        node->setAnchor({0.5f, 0.5f});
        addChild(node, z);
    }
    needsLayout();
}

void ControlButton::setBackgroundSpriteForState(NineSlice* background, uint32_t state)
{
    // The negative order puts backgrounds below titles of order 0 or more; a title keeps the order
    // it came with.
    replaceForState(m_backgrounds, background, state, -1);
}

void ControlButton::setTitleForState(Node* title, uint32_t state)
{
    replaceForState(m_titles, title, state, title ? title->z() : 0);
}

void ControlButton::setPreferredSize(const Size& size)
{
    m_preferredSize = size;
    needsLayout();
}

void ControlButton::needsLayout()
{
    NineSlice* background = currentBackground();
    Node* title = currentTitle();
    // Compared by node and not by state, so the normal entry stays visible when it stands in for a
    // missing one.
    for (const auto& [state, other] : m_backgrounds)
        other->setVisible(other == background);
    for (const auto& [state, other] : m_titles)
        other->setVisible(other == title);

    Size size = m_preferredSize;
    if (size != Size::Zero && background)
        background->setPreferredSize(size);
    // Without a preferred size the larger side of each part counts: a background of 80 x 30 and a
    // title of 100 x 20 give 100 x 30. If both are empty, the content size stays as it was.
    if (size == Size::Zero)
    {
        const Size back = background ? background->contentSize() : Size();
        const Size text = title ? title->boundingBox().size() : Size();
        size = {std::max(back.width, text.width), std::max(back.height, text.height)};
    }
    if (size != Size::Zero)
        setContentSize(size);

    const Vec2 middle = Vec2(contentSize()) * 0.5f;
    if (background)
        background->setPosition(middle);
    if (title)
        title->setPosition(middle);
}

void ControlButton::setHighlighted(bool highlighted)
{
    // Must be read before the base class overwrites the flag.
    const bool changes = highlighted != m_highlighted;
    Control::setHighlighted(highlighted);
    // Release zooms back even when the zoom was switched off during the press, so the button
    // cannot stay enlarged.
    if (changes && (m_zoomOnTouchDown || !highlighted))
        zoomTo(highlighted ? ZoomedScale : 1.0f);
}

void ControlButton::zoomTo(float zoom)
{
    unschedule(ZoomTimer);
    // The old timer is already stopped here, so a press let go before its first tick ends with
    // nothing to do.
    if (zoom == m_zoom)
        return;
    // Signed, and never 0 after the check above. From 1.0 to 1.1 it is 2 per second, so a tick of
    // 0.02 s shows 1.04; a turn back from halfway takes the full 0.05 s too.
    const float speed = (zoom - m_zoom) / ZoomSeconds;
    schedule(
        [this, zoom, speed](float elapsed) {
            const float next = m_zoom + speed * elapsed;
            // The sign tells which side the goal is on; a long tick that overshoots lands exactly
            // on the goal.
            const bool arrives = speed > 0 ? next >= zoom : next <= zoom;
            showZoom(arrives ? zoom : next);
            if (arrives)
                unschedule(ZoomTimer);
        },
        ZoomTimer);
}

void ControlButton::showZoom(float zoom)
{
    m_zoom = zoom;
    if (zoom == 1.0f)
        return setAdditionalTransform(std::nullopt);
    // This shift keeps the anchor point in place: with the anchor at 50 and a zoom of 1.1 it is
    // -5, and 50 * 1.1 - 5 is 50 again.
    const Vec2 fixed = anchorInPoints() * (1.0f - zoom);
    setAdditionalTransform(AffineTransform(zoom, 0, 0, zoom, fixed.x, fixed.y));
}

bool ControlButton::onTouchBegan(Touch* touch, Event*)
{
    if (!isEnabled() || !isRunning() || !isVisibleOnStage() || !isTouchInside(touch))
        return false;
    if (m_touch)
        return true;

    const RefPtr<ControlButton> keep(this);
    // Set before handlers run, because one that turns touch off gets the press cancelled only
    // while a finger is recorded.
    m_touch = touch;
    setHighlighted(true);
    sendActions(ControlEvent::TouchDown);
    return true;
}

void ControlButton::onTouchMoved(Touch* touch, Event*)
{
    if (touch != m_touch)
        return;
    const RefPtr<ControlButton> keep(this);
    const bool inside = isTouchInside(touch);
    // The highlight doubles as the memory of where the finger was. Leaving sends DragExit and then
    // DragOutside; further moves outside send DragOutside alone.
    const bool crosses = inside != isHighlighted();
    if (crosses)
    {
        setHighlighted(inside);
        sendActions(inside ? ControlEvent::DragEnter : ControlEvent::DragExit);
    }
    sendActions(inside ? ControlEvent::DragInside : ControlEvent::DragOutside);
}

void ControlButton::letGo(uint32_t event)
{
    const RefPtr<ControlButton> keep(this);
    // Cleared before the handlers run, so one that turns touch off does not cause a second,
    // cancelling release.
    m_touch = nullptr;
    setHighlighted(false);
    // A button disabled during the press still loses finger and highlight, but sends nothing.
    if (isEnabled())
        sendActions(event);
}

void ControlButton::onTouchEnded(Touch* touch, Event*)
{
    if (touch == m_touch)
        letGo(isTouchInside(touch) ? ControlEvent::TouchUpInside : ControlEvent::TouchUpOutside);
}

void ControlButton::onTouchCancelled(Touch* touch, Event*)
{
    if (touch == m_touch)
        letGo(ControlEvent::TouchCancel);
}

void ControlButton::setTouchEnabled(bool enabled)
{
    Control::setTouchEnabled(enabled);
    // Ends a press that is still held, so neither the finger nor the highlight stays behind.
    if (!enabled && m_touch)
        letGo(ControlEvent::TouchCancel);
}

/// The timer sleeps off stage, and the button may come back.
void ControlButton::onExit()
{
    Control::onExit();
    unschedule(ZoomTimer);
    // Jumps without a timer and also resets the stored zoom, from which the next press starts.
    showZoom(1.0f);
}

} // namespace engine
