#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

#include "common/utils/scene/NodeUtils.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"

NodeTouches::NodeTouches() = default;

NodeTouches::~NodeTouches()
{
    Clear();
}

engine::OneByOneListener& NodeTouches::Add(engine::Node& node, bool swallow)
{
    auto* listener = engine::OneByOneListener::create();
    listener->swallow = swallow;
    engine::TouchDispatcher::instance().addWithNode(listener, &node);
    m_listeners.push_back(listener);
    return *listener;
}

void NodeTouches::Clear()
{
    for (const auto& listener : m_listeners)
        engine::TouchDispatcher::instance().remove(listener.get());
    m_listeners.clear();
}

bool NodeTouches::IsInside(const engine::Node* node, const engine::Touch* touch)
{
    return IsTouched(node, touch) && node->isVisible();
}
