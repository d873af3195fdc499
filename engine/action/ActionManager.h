#pragma once

#include "engine/base/Ref.h"

#include <cstddef>

namespace engine
{

class Action;
class Node;

/// Drives the actions of all nodes; the nodes' own functions are the way in.
class ActionManager
{
public:
    static ActionManager& instance();

    void add(Action* action, Node* target, bool paused);
    void remove(Action* action);
    void removeByTag(int tag, Node* target);
    void removeAll(Node* target);
    Action* byTag(int tag, const Node* target) const;
    size_t count(const Node* target) const;

    void pause(Node* target);
    void resume(Node* target);

    /// One pass over all running actions; the scheduler calls it first in every tick. Holds action and target while it
    /// calls them.
    void update(float elapsed);

private:
    ActionManager();
    struct State;
    State* m_state; // never destroyed
};

} // namespace engine
