#pragma once

#include "engine/scene/Layer.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace engine
{

/// Events as bits.
namespace ControlEvent
{
inline constexpr uint32_t TouchDown = 1;
inline constexpr uint32_t DragInside = 2;
inline constexpr uint32_t DragOutside = 4;
inline constexpr uint32_t DragEnter = 8;
inline constexpr uint32_t DragExit = 16;
inline constexpr uint32_t TouchUpInside = 32;
inline constexpr uint32_t TouchUpOutside = 64;
inline constexpr uint32_t TouchCancel = 128;
inline constexpr uint32_t ValueChanged = 256;
inline constexpr uint32_t All = 511;
} // namespace ControlEvent

/// States as bits.
namespace ControlState
{
inline constexpr uint32_t Normal = 1;
inline constexpr uint32_t Highlighted = 2;
inline constexpr uint32_t Disabled = 4;
inline constexpr uint32_t Selected = 8;
} // namespace ControlState

/// Something to press. Targets are plain addresses, never held.
class Control : public Layer
{
public:
    using Action = std::function<void(Control* sender, uint32_t event)>;

    Control();
    bool init() override;

    /// Adds what runs for the events in the mask, in the order added. `key` names the action of that target: a second
    /// action of the same name is dropped, and only adds its events to the first.
    void addTarget(const void* target, const std::string& key, Action action, uint32_t events);
    void removeTarget(const void* target, const std::string& key, uint32_t events = ControlEvent::All);
    void removeAllTargets(uint32_t events = ControlEvent::All);
    bool hasTargets(uint32_t event) const;
    /// Runs the handlers of these events; code may call it too.
    virtual void sendActions(uint32_t events);

    /// Adds an action that shadows the ordinary ones: an event that has such actions runs only them.
    void addShadowTarget(const void* target, const std::string& key, Action action, uint32_t events);
    void removeShadowTarget(const void* target, const std::string& key, uint32_t events = ControlEvent::All);
    bool hasShadowTargets(uint32_t event) const;

    virtual void setEnabled(bool enabled);
    bool isEnabled() const { return m_enabled; }
    virtual void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    virtual void setHighlighted(bool highlighted);
    bool isHighlighted() const { return m_highlighted; }
    /// One bit of `ControlState`.
    uint32_t state() const;

    /// Whether the touch lies inside the content rectangle.
    virtual bool isTouchInside(Touch* touch) const;
    /// Lays out background and title for the current state.
    virtual void needsLayout() {}

protected:
    bool m_enabled = true;
    bool m_selected = false;
    bool m_highlighted = false;

private:
    struct Target
    {
        const void* target;
        std::string key;
        Action action;
        uint32_t events;
        uint64_t id;
    };
    using Targets = std::vector<Target>;
    void addTo(Targets& list, const void* target, const std::string& key, Action action, uint32_t events);
    void run(const Targets& list, uint32_t event);

    Targets m_targets;
    Targets m_shadowTargets;
    uint64_t m_lastId = 0;
};

} // namespace engine
