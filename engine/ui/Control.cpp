/*
 * Keeps the handlers of a pressable node and its enabled, selected and highlighted flags. The
 * ordinary and the shadow list have the same form and share the helpers that add, remove and look
 * up entries. Sending splits a mask into single events, picks a list for each and runs the
 * matching entries. Changing a flag calls the layout hook, which a subclass overrides to show the
 * new state.
 */
#include "engine/ui/Control.h"

#include "engine/input/Touch.h"
#include "engine/ui/ScrollView.h"

#include <algorithm>

namespace engine
{

Control::Control()
{
    setTouchMode(TouchMode::OneByOne);
    setSwallowsTouches(true);
    setTouchEnabled(true);
}

bool Control::init()
{
    return Layer::init();
}

void Control::addTo(Targets& list, const void* target, const std::string& key, Action action, uint32_t events)
{
    for (Target& known : list)
    {
        if (known.target == target && known.key == key)
        {
            known.events |= events;
            return;
        }
    }
    // The id tells this entry from a later one with the same target and key, so one that is
    // removed and added again during a run counts as new.
    list.push_back({target, key, std::move(action), events, ++m_lastId});
}

static void removeFrom(auto& list, const void* target, const std::string& key, uint32_t events)
{
    for (auto& known : list)
        if (known.target == target && known.key == key)
            known.events &= ~events;
    std::erase_if(list, [](const auto& known) { return known.events == 0; });
}

static bool hasEvent(const auto& list, uint32_t event)
{
    return std::any_of(list.begin(), list.end(), [event](const auto& known) { return known.events & event; });
}

void Control::addTarget(const void* target, const std::string& key, Action action, uint32_t events)
{
    addTo(m_targets, target, key, std::move(action), events);
}

void Control::removeTarget(const void* target, const std::string& key, uint32_t events)
{
    removeFrom(m_targets, target, key, events);
}

void Control::removeAllTargets(uint32_t events)
{
    for (Target& known : m_targets)
        known.events &= ~events;
    std::erase_if(m_targets, [](const Target& known) { return known.events == 0; });
}

bool Control::hasTargets(uint32_t event) const
{
    return hasEvent(m_targets, event);
}

void Control::addShadowTarget(const void* target, const std::string& key, Action action, uint32_t events)
{
    addTo(m_shadowTargets, target, key, std::move(action), events);
}

void Control::removeShadowTarget(const void* target, const std::string& key, uint32_t events)
{
    removeFrom(m_shadowTargets, target, key, events);
}

bool Control::hasShadowTargets(uint32_t event) const
{
    return hasEvent(m_shadowTargets, event);
}

void Control::sendActions(uint32_t events)
{
    const RefPtr<Control> keep(this); // handlers close dialogs
    for (uint32_t event = 1; event <= ControlEvent::ValueChanged; event <<= 1)
        if (events & event)
            run(hasShadowTargets(event) ? m_shadowTargets : m_targets, event);
}

/// Walks a copy: a handler added meanwhile waits for the next event, a removed one is skipped.
void Control::run(const Targets& list, uint32_t event)
{
    const Targets copy = list;
    for (const Target& target : copy)
    {
        const bool isLive = std::any_of(list.begin(), list.end(), [&](const Target& known) {
            return known.id == target.id && known.events & event;
        });
        // Both masks count: the live one drops events taken away during the run, the copied one
        // holds back events added during it.
        if (isLive && target.events & event && target.action)
            target.action(this, event);
    }
}

void Control::setEnabled(bool enabled)
{
    m_enabled = enabled;
    needsLayout();
}

void Control::setSelected(bool selected)
{
    m_selected = selected;
    needsLayout();
}

void Control::setHighlighted(bool highlighted)
{
    m_highlighted = highlighted;
    needsLayout();
}

uint32_t Control::state() const
{
    // The order ranks the flags: a selected control that is pressed gives Highlighted, and
    // Selected again after release.
    if (!m_enabled)
        return ControlState::Disabled;
    if (m_highlighted)
        return ControlState::Highlighted;
    return m_selected ? ControlState::Selected : ControlState::Normal;
}

bool Control::isTouchInside(Touch* touch) const
{
    // The rectangle is in the node's own space, while the scroll view check gets the location as
    // the touch reports it.
    return touch && Rect(Vec2::Zero, contentSize()).contains(toNode(touch->location())) &&
           !ScrollView::cutsOff(*this, touch->location());
}

} // namespace engine
