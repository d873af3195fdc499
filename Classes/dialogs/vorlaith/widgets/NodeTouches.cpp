/*
 * Ties touch listeners to nodes and keeps a list of them, so that all can be taken out of the
 * dispatcher together, at the latest when the object dies. Add returns the listener for the caller
 * to set up.
 */
#include "dialogs/vorlaith/widgets/NodeTouches.h"

#include "common/utils/scene/NodeUtils.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Node.h"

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
    m_entries.push_back({listener, &node});
    return *listener;
}

void NodeTouches::Clear()
{
    // Comes before the list is emptied, since the entries are what the listeners are found by.
    for (const Entry& entry : m_entries)
        engine::TouchDispatcher::instance().remove(entry.listener.get());
    m_entries.clear();
}

bool NodeTouches::IsInside(const engine::Node* node, const engine::Touch* touch)
{
    return IsTouched(node, touch) && node->isVisible();
}
