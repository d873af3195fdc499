#pragma once

#include "common/utils/Signals.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/text/Label.h"

#include <concepts>

class ITouchHandler
{
public:
    virtual ~ITouchHandler() = default;
    /// Does what a tap does.
    virtual void Click() = 0;
    virtual void ClearClickHandlers() = 0;
    virtual Connectable<>& GetClickedSignal() = 0;
};

/// Makes any class of nodes tappable: `TouchHandler<engine::Sprite>::Create("yes.png")`. A touch that begins and ends
/// in the node's content rectangle is a tap, wherever the finger was in between.
template <class NodeClass>
class TouchHandler : public NodeClass, public ITouchHandler
{
public:
    /// Takes what one of the constructors takes.
    template <class... Args>
    static TouchHandler* Create(const Args&... args)
    {
        auto* node = new TouchHandler(args...);
        node->autorelease();
        return node;
    }

    TouchHandler() { UpdateTouchListener(); }
    /// A sprite with the picture of a cached frame.
    explicit TouchHandler(const std::string& frameName) requires requires(NodeClass& n)
    {
        n.setFrame(frameName);
    } : TouchHandler() { this->setFrame(frameName); }
    /// An object that plays a model.
    explicit TouchHandler(const std::string& modelName) requires requires(NodeClass& n)
    {
        n.ChangeModel(modelName);
    } : TouchHandler() { this->ChangeModel(modelName); }
    /// A label in the default font.
    TouchHandler(const std::string& text, float fontSize) requires std::derived_from<NodeClass, engine::Label>
        : TouchHandler()
    {
        this->setTtfConfig({engine::Label::defaultFont(), int(fontSize)});
        this->setString(text);
    }

    Connectable<>& GetClickedSignal() override { return m_clickedSignal; }
    void Click() override { m_clickedSignal.Call(); }
    void ClearClickHandlers() override { m_clickedSignal.DisconnectAll(); }

    /// On from the start. While off the node lets touches pass, and its other listeners sleep too.
    void SetTouchesEnabled(bool enabled)
    {
        m_touchesEnabled = enabled;
        UpdateTouchListener();
    }
    /// On from the start: what lies below doesn't hear of touches that the node takes.
    void SetSwallowsTouches(bool swallows)
    {
        m_swallowsTouches = swallows;
        UpdateTouchListener();
    }

    void onEnter() override
    {
        NodeClass::onEnter(); // wakes all listeners
        UpdateTouchListener();
    }

protected:
    // Points are in the node's own space.
    /// False declines the touch.
    virtual bool OnHandleTouchBegan(const engine::Vec2&) { return true; }
    virtual void OnHandleTouchMoved(bool /*inside*/, const engine::Vec2&) {}
    /// Called after a tap was signalled.
    virtual void OnHandleTouchEnded(const engine::Vec2&) {}

private:
    void UpdateTouchListener()
    {
        if (!m_listener)
        {
            m_listener = engine::OneByOneListener::create();
            m_listener->began = [this](engine::Touch* touch, engine::Event*) { return OnTouchBegan(*touch); };
            m_listener->moved = [this](engine::Touch* touch, engine::Event*) { OnTouchMoved(*touch); };
            m_listener->ended = [this](engine::Touch* touch, engine::Event*) { OnTouchEnded(*touch); };
            engine::TouchDispatcher::instance().addWithNode(m_listener.get(), this);
        }
        m_listener->swallow = m_swallowsTouches;
        if (!m_touchesEnabled)
            engine::TouchDispatcher::instance().pauseFor(this);
        else if (this->isRunning())
            engine::TouchDispatcher::instance().resumeFor(this);
    }

    bool IsInside(const engine::Vec2& point) const { return engine::Rect({}, this->contentSize()).contains(point); }

    bool OnTouchBegan(const engine::Touch& touch)
    {
        if (!m_touchesEnabled || !this->isRunning() || !this->isVisibleOnStage())
            return false;
        const engine::Vec2 point = this->toNode(touch.location());
        return IsInside(point) && OnHandleTouchBegan(point);
    }

    void OnTouchMoved(const engine::Touch& touch)
    {
        const engine::Vec2 point = this->toNode(touch.location());
        if (m_touchesEnabled)
            OnHandleTouchMoved(IsInside(point), point);
    }

    void OnTouchEnded(const engine::Touch& touch)
    {
        const engine::Vec2 point = this->toNode(touch.location());
        if (!m_touchesEnabled || !IsInside(point))
            return;
        const engine::RefPtr<TouchHandler> keep(this); // a tap often removes what was tapped
        m_clickedSignal.Call();
        OnHandleTouchEnded(point);
    }

    engine::RefPtr<engine::OneByOneListener> m_listener;
    Signal<> m_clickedSignal;
    bool m_touchesEnabled = true;
    bool m_swallowsTouches = true;
};
