/*
 * Ties a touch listener to a node and calls a function when a touch begins and ends inside it.
 * Both forms of Init build the same listener and differ in how it is ordered among others. The
 * node is held by a plain pointer, so it has to outlive the listening.
 */
#include "common/engine_extras/TouchableSprite/DeprecatedTouchHandler.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Node.h"

using engine::TouchDispatcher;

DeprecatedTouchHandler::DeprecatedTouchHandler() = default;

DeprecatedTouchHandler::~DeprecatedTouchHandler()
{
    // The listener's functions hold this object's address, so the listener has to be out of the
    // dispatcher before the object goes.
    UnregisterTouchListener();
}

void DeprecatedTouchHandler::Init(Callback callback, engine::Node* node)
{
    m_callback = std::move(callback);
    m_node = node;
    InitTouchListener();
    TouchDispatcher::instance().addWithNode(m_listener.get(), node);
}

void DeprecatedTouchHandler::Init(Callback callback, engine::Node* node, int priority)
{
    m_callback = std::move(callback);
    m_node = node;
    InitTouchListener();
    TouchDispatcher::instance().addWithPriority(m_listener.get(), priority);
}

void DeprecatedTouchHandler::InitTouchListener()
{
    // A second Init is reported but still takes effect: the old listener goes first.
    if (!QX_ASSERT(m_listener == nullptr, "Double touch init for DeprecatedTouchHandler!"))
        UnregisterTouchListener();
    m_listener = engine::OneByOneListener::create();
    m_listener->swallow = true;
    m_listener->began = [this](engine::Touch* touch, engine::Event*) { return IsTouchInsideControl(touch); };
    // The place is tested again, so a finger that slides off the node before it lifts doesn't
    // click.
    m_listener->ended = [this](engine::Touch* touch, engine::Event*) {
        if (IsTouchInsideControl(touch))
            OnClick();
    };
}

void DeprecatedTouchHandler::UnregisterTouchListener()
{
    TouchDispatcher::instance().remove(m_listener.get());
    m_listener.reset();
}

bool DeprecatedTouchHandler::IsTouchInsideControl(const engine::Touch* touch) const
{
    return m_node && m_node->isVisible() && IsTouchInBB(touch, m_node);
}

void DeprecatedTouchHandler::OnClick()
{
    if (!m_callback || !m_node)
        return;
    // The callback may remove the node from its scene; this keeps it alive until the call is over.
    const engine::RefPtr<engine::Node> keep(m_node);
    m_callback();
}
