/*
 * Controls what the player can touch during the tutorial, and waits for windows to open or close
 * and for controls to be used. CreateWindowEvent builds the event from JSON, and Perform either
 * acts at once and reports, or subscribes and reports from the callback. Lock states are recorded
 * by name in the registry that Gui() returns and are also applied to the live nodes, so both must
 * be kept in step. Two events work as a pair: one can hide a window as it opens, and a later one
 * that sets its last states shows it again.
 */
#include "common/ccb/CCBElement.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/ui/ControlButton.h"
#include "game_logic/Tutor/IGuiElement.h"
#include "game_logic/Tutor/TutorialArrow.h"
#include "game_logic/Tutor/TutorialManager.h"
#include "game_logic/Tutor/events/EventParts.h"

// Windows and their controls: locking them, and waiting for them.
namespace tutor::event
{
namespace
{
using engine::ControlButton;
using engine::Node;
using State = GuiElementState;

// Locks. A locked button runs a shadow handler in place of its own ones; it still goes down under the finger.

constexpr const char* c_lockKey = "tutorial";
// The loops double this value to visit one event bit at a time; the bit with value 1 lies below it
// and is never locked.
constexpr uint32_t c_firstLockedEvent = 2;

void Lock(ControlButton& button, bool gray)
{
    const auto refuse = [gray](engine::Control*, uint32_t) {
        if (gray)
            TutorialManager::ShowDisabledMessage();
    };
    for (uint32_t event = c_firstLockedEvent; event <= engine::ControlEvent::All; event *= 2)
    {
        // Events without handlers have nothing to block, and the second test keeps a repeated lock
        // from stacking shadow handlers.
        if (button.hasTargets(event) && !button.hasShadowTargets(event))
            button.addShadowTarget(nullptr, c_lockKey, refuse, event);
    }
    if (!gray)
        return;
    renderGrey(&button, true);
    // The tutorial arrow may hang below the button and would be grayed with it, so it gets its
    // normal colours back and still stands out.
    button.enumerate(std::string("//") + TutorialArrow::c_name,
                     [](Node* arrow) { return renderNormal(arrow, true), true; });
}

void Unlock(ControlButton& button)
{
    bool wasLocked = false;
    // Has to be asked before the removal below, which takes away what it looks for.
    for (uint32_t event = c_firstLockedEvent; event <= engine::ControlEvent::All; event *= 2)
        wasLocked |= button.hasShadowTargets(event);
    button.removeShadowTarget(nullptr, c_lockKey);
    // A button that was not locked keeps its look, so gray that came from elsewhere survives.
    if (wasLocked)
        renderNormal(&button, true);
}

void ApplyToMember(Node* member, State state)
{
    // A null member or one that is no button gives null here and is left alone by both branches.
    auto* button = dynamic_cast<ControlButton*>(member);
    // Invisible unlocks too: for buttons it means no lock, while hiding applies to anchored nodes.
    if (button && (state == State::Enabled || state == State::Invisible))
        Unlock(*button);
    else if (button)
        Lock(*button, state == State::Grayed);
}

void ApplyToAnchor(Node* element, State state)
{
    const auto* anchor = dynamic_cast<GuiCustomElementAnchor*>(element);
    Node* node = anchor ? anchor->GetRef() : nullptr;
    // Touchable changes nothing on an anchored node; it matters for buttons, which it locks
    // without graying them.
    if (!node || state == State::Touchable)
        return;
    if (state == State::Enabled || state == State::Invisible)
        node->setVisible(state == State::Enabled);
    else if (auto* switchable = dynamic_cast<IGuiElement*>(node))
        switchable->SetEnabled(false);
}

void SetWindowState(const std::string& name, State state)
{
    // An empty control name addresses the window as a whole. The state is recorded even when the
    // window is not open, in which case the walk over its elements is skipped.
    Gui().SetElementState(name, "", state);
    if (const CCBLayer* window = Gui().GetWindow(name))
        window->EachElement([state](CCBMemberBase* member) { return ApplyToMember(member->GetNode(), state), false; });
}

class SetStateControlsEvent final : public EventBase
{
public:
    explicit SetStateControlsEvent(const JsonValue& value)
        : EventBase(value),
          m_window(Text(value, "window")),
          m_state(ParseGuiState(Text(value, "state"))),
          m_isLast(Flag(value, "nomorestates"))
    {
        JsonHelper::EnumerateArr(value, "controls", [this](uint64_t, const JsonValue& name) {
            m_controls.push_back(JsonHelper::ReadString(name));
        });
        // A list of nothing but empty names thus counts as no list, and the state goes to the
        // whole window.
        std::erase(m_controls, "");
    }

    void Perform() override
    {
        // May be null. The states are then still recorded by name, and the code below checks
        // before it touches the window.
        CCBLayer* window = Gui().GetWindow(m_window);
        if (m_controls.empty())
            SetWindowState(m_window, m_state);
        for (const std::string& control : m_controls)
        {
            Gui().SetElementState(m_window, control, m_state);
            // A control may be an anchor that stands for another node or a button of the window,
            // so both ways are tried; the one that does not fit does nothing.
            ApplyToAnchor(Gui().GetElement(m_window, control), m_state);
            ApplyToMember(window ? window->GetElement(control) : nullptr, m_state);
        }
        // Comes after the states are applied, so the player never sees the window with its
        // controls still in their earlier state.
        if (window && m_isLast)
            window->setVisible(true);
        NotifyDone();
    }

private:
    const std::string m_window;
    const State m_state;
    const bool m_isLast;                 // shows a window that waited, hidden, for its states
    std::vector<std::string> m_controls; // none: the whole window
};

/// Waits until the player uses a control, or uses it for him. Without that control it waits for ever.
class ButtonClickedEvent final : public EventBase
{
public:
    explicit ButtonClickedEvent(const JsonValue& value)
        : EventBase(value),
          m_window(Text(value, "window")),
          m_control(Text(value, "control")),
          m_override(Flag(value, "override")),
          m_auto(Flag(value, "auto")),
          m_resident(Flag(value, "resident"))
    {
        JsonHelper::EnumerateArr(value, "events", [this](uint64_t, const JsonValue& name) {
            // Several names combine into one mask, and any event in it counts as use of the
            // control.
            m_events |= ParseControlEvent(JsonHelper::ReadString(name));
        });
        if (m_events == 0)
            m_events = engine::ControlEvent::TouchUpInside;
    }

    // The button's handler captures this event, so it must be removed before the event is gone.
    ~ButtonClickedEvent() override { Unsubscribe(); }

    void Perform() override
    {
        Node* element = Gui().GetElement(m_window, m_control);
        // Automatic use comes first and covers every kind of element; waiting needs a button or an
        // anchor.
        if (element && m_auto)
            DoAuto(element);
        else if (auto* button = dynamic_cast<ControlButton*>(element))
            Subscribe(*button);
        else if (auto* anchor = dynamic_cast<GuiCustomElementAnchor*>(element))
            Subscribe(*anchor);
    }

private:
    void DoAuto(Node* element)
    {
        auto* anchor = dynamic_cast<GuiCustomElementAnchor*>(element);
        const engine::RefPtr<Node> kept(element), used(anchor ? anchor->GetRef() : nullptr); // the press may end them
        // The most specific receiver gets the press: the button itself, then the anchored node if
        // it handles touches, then the anchor.
        if (auto* button = dynamic_cast<ControlButton*>(element))
            button->sendActions(m_events);
        else if (auto* touchable = dynamic_cast<ITouchHandler*>(used.get()))
            touchable->Click();
        else if (anchor)
            anchor->Click();
        NotifyDone();
    }

    void Subscribe(ControlButton& button)
    {
        // Performing the event again replaces the earlier handler instead of adding a second.
        Unsubscribe();
        m_button = &button;
        // Must precede addTarget, or it would remove the handler of this event as well.
        if (m_override)
            button.removeAllTargets();
        button.addTarget(
            this, "OnClickedControl", [this](engine::Control*, uint32_t) { OnClicked(); }, m_events);
    }

    void Subscribe(GuiCustomElementAnchor& anchor)
    {
        // The anchored node takes the click if it handles touches, otherwise the anchor does. The
        // event mask plays no part here.
        auto* touchable = dynamic_cast<ITouchHandler*>(anchor.GetRef());
        if (m_override)
            touchable ? touchable->ClearClickHandlers() : anchor.ClearClickHandlers();
        m_connection =
            (touchable ? touchable->GetClickedSignal() : anchor.GetClickableSignal()).Connect([this] { OnClicked(); });
    }

    void Unsubscribe()
    {
        m_connection.Disconnect();
        // The exchange empties the member first, so a second call, such as the one from the
        // destructor, finds no button and does nothing.
        if (const engine::RefPtr<ControlButton> button = std::exchange(m_button, nullptr))
            button->removeTarget(this, "OnClickedControl");
    }

    void OnClicked()
    {
        // Happens before the report, so an event that is not resident hears no further click while
        // NotifyDone runs.
        if (!m_resident)
            Unsubscribe();
        NotifyDone();
    }

    const std::string m_window;
    const std::string m_control;
    const bool m_override; // the control loses its own handlers, for good
    const bool m_auto;
    const bool m_resident; // done with every click
    uint32_t m_events = 0;
    engine::RefPtr<ControlButton> m_button;
    ScopedConnection m_connection;
};

/// Waits for one of the registry's signals about a named window.
class WindowEvent : public EventBase
{
protected:
    explicit WindowEvent(const JsonValue& value)
        : EventBase(value),
          m_name(Text(value, "name")),
          m_resident(Flag(value, "resident"))
    {
    }

    void Await(Connectable<CCBLayer&>& signal)
    {
        m_connection = signal.Connect([this](CCBLayer& window) {
            // The signal fires for every window, so others are ignored and the connection stays.
            if (window.GetWindowName() != m_name)
                return;
            if (!m_resident)
                m_connection.Disconnect();
            Arrive(window);
        });
    }

    // Runs once the window has matched; a derived event overrides it to prepare the window before
    // reporting.
    virtual void Arrive(CCBLayer&) { NotifyDone(); }

    const std::string m_name;
    const bool m_resident; // done each time

private:
    ScopedConnection m_connection;
};

class WindowOpenedEvent final : public WindowEvent
{
public:
    explicit WindowOpenedEvent(const JsonValue& value) : WindowEvent(value), m_waitStates(Flag(value, "waitstates")) {}

    void Perform() override
    {
        // A window that is open already counts as opened, since no signal would come for it.
        if (CCBLayer* window = Gui().GetWindow(m_name))
            Arrive(*window);
        else
            Await(Gui().GetWindowOpenedSignal());
    }

private:
    void Arrive(CCBLayer& window) override
    {
        if (m_waitStates)
        {
            // Clears earlier locks first, so the states set while the window is hidden start from
            // unlocked controls.
            SetWindowState(m_name, State::Enabled);
            window.setVisible(false);
        }
        NotifyDone();
    }

    const bool m_waitStates; // the window is unlocked and hidden until its last state is set
};

class WindowClosedEvent final : public WindowEvent
{
public:
    explicit WindowClosedEvent(const JsonValue& value) : WindowEvent(value), m_checkOnStart(Flag(value, "checkOnStart"))
    {
    }

    void Perform() override
    {
        // Without the flag, a window that is already closed does not count, and only the next
        // close signal finishes the event.
        const bool isDone = m_checkOnStart && !Gui().IsWindowShown(m_name);
        // A resident event keeps listening even when it is done at once. Subscribing comes before
        // the report, so nothing touches the connection after NotifyDone.
        if (!isDone || m_resident)
            Await(Gui().GetWindowClosedSignal());
        if (isDone)
            NotifyDone();
    }

private:
    const bool m_checkOnStart;
};

// Does nothing when no window of that name is open.
void CloseWindow(const std::string& name)
{
    if (CCBLayer* window = Gui().GetWindow(name))
        window->Close();
}
} // namespace

std::unique_ptr<EventBase> CreateWindowEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::SetStateControls:
        return std::make_unique<SetStateControlsEvent>(value);
    case Type::ButtonClicked:
        return std::make_unique<ButtonClickedEvent>(value);
    case Type::WindowOpened:
        return std::make_unique<WindowOpenedEvent>(value);
    case Type::WindowClosed:
        return std::make_unique<WindowClosedEvent>(value);
    case Type::ForceCloseWindow:
        // The name is read when the event is built and stored in the bound call, so the JSON is
        // not needed later.
        return Instant(value, std::bind_front(CloseWindow, Text(value, "name")));
    default:
        return nullptr;
    }
}
} // namespace tutor::event
