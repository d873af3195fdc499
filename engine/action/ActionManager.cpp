/*
 * Keeps the running actions grouped by node and steps them once per pass, in the order in which
 * the nodes got their first action. `add` and the remove functions change the group of a node,
 * `update` walks over the groups, and `State::step` moves the actions of one of them. Since a
 * stepped action may call back into the manager, removal first only marks an entry; `sweep` drops
 * it when the group is not being stepped. An emptied group leaves the map at once but stays in the
 * order list until the end of a pass.
 */
#include "engine/action/ActionManager.h"

#include "engine/action/Action.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

namespace engine
{

namespace
{

struct Running
{
    // Holds the action for as long as the entry exists.
    RefPtr<Action> action;
    bool first = true; // its first step hands over 0
    bool removed = false;
};

/// The actions of one node, in the order they were started. While they are stepped none leaves the list.
struct Owner
{
    Node* node = nullptr; // null when it has no actions any more
    bool paused = false;
    bool stepping = false;
    std::vector<Running> actions;
};

} // namespace

struct ActionManager::State
{
    // Both containers share the owners: the map finds one by node, the list fixes the order of the
    // pass. A node that loses its last action and gets a new one has a new owner at the end of the
    // list.
    std::unordered_map<const Node*, std::shared_ptr<Owner>> byNode;
    std::vector<std::shared_ptr<Owner>> inOrder;
    bool hasEmpty = false;

    Owner* find(const Node* node) const;
    void sweep(Owner& owner);
    template <class Predicate>
    void removeIf(const Node* node, Predicate&& predicate);
    void step(Owner& owner, float elapsed);
};

ActionManager::ActionManager() : m_state(new State)
{
    Scheduler::instance().scheduleUpdate(this, Scheduler::FirstOfAll, false);
}

ActionManager& ActionManager::instance()
{
    static ActionManager& manager = *new ActionManager;
    return manager;
}

Owner* ActionManager::State::find(const Node* node) const
{
    const auto found = byNode.find(node);
    return found == byNode.end() ? nullptr : found->second.get();
}

/// Drops what was removed, and the owner with his last action.
void ActionManager::State::sweep(Owner& owner)
{
    // During a step the loop works with indices into the list, so erasing has to wait; `step`
    // sweeps again when it is through.
    if (owner.stepping || !owner.node)
        return;
    std::erase_if(owner.actions, [](const Running& running) { return running.removed; });
    if (!owner.actions.empty())
        return;
    byNode.erase(owner.node);
    owner.node = nullptr;
    hasEmpty = true;
}

void ActionManager::add(Action* action, Node* target, bool paused)
{
    if (!ENGINE_ASSERT(action && target, "An action needs a target"))
        return;
    // Removing the action from its former node may release the last other reference to it.
    const RefPtr<Action> keep(action);
    remove(action);

    State& s = *m_state;
    // `paused` counts only for a new owner. A node that already has actions keeps its present
    // state.
    std::shared_ptr<Owner>& owner = s.byNode[target];
    if (!owner)
    {
        owner = std::make_shared<Owner>();
        owner->node = target;
        owner->paused = paused;
        s.inOrder.push_back(owner);
    }
    // Listed before the start, so that calls made from `startWithTarget` already find the action.
    owner->actions.push_back({keep});
    action->startWithTarget(target);
}

template <class Predicate>
void ActionManager::State::removeIf(const Node* node, Predicate&& predicate)
{
    const auto found = byNode.find(node);
    if (found == byNode.end())
        return;

    // `sweep` may erase the map entry; this copy keeps the owner alive until the end.
    const std::shared_ptr<Owner> owner = found->second;
    std::vector<RefPtr<Action>> stopped;
    for (Running& running : owner->actions)
    {
        if (running.removed || !predicate(*running.action))
            continue;
        running.removed = true;
        stopped.push_back(running.action);
    }
    sweep(*owner);
    // Stopped only after the lists are in order again, because `stop` may add or remove actions
    // itself. `stopped` keeps the actions alive although their entries may be gone.
    for (const RefPtr<Action>& action : stopped)
        action->stop();
}

void ActionManager::remove(Action* action)
{
    // The original target is used because `target` is null after a stop. If that node has no
    // actions, `removeIf` does nothing.
    if (action && action->originalTarget())
        m_state->removeIf(action->originalTarget(), [&](const Action& running) { return &running == action; });
}

void ActionManager::removeByTag(int tag, Node* target)
{
    m_state->removeIf(target, [&](const Action& running) { return running.tag == tag; });
}

void ActionManager::removeAll(Node* target)
{
    m_state->removeIf(target, [](const Action&) { return true; });
}

// Gives the first match in starting order and passes over entries that are only marked as removed.
Action* ActionManager::byTag(int tag, const Node* target) const
{
    if (const Owner* owner = m_state->find(target))
        for (const Running& running : owner->actions)
            if (!running.removed && running.action->tag == tag)
                return running.action.get();
    return nullptr;
}

size_t ActionManager::count(const Node* target) const
{
    const Owner* owner = m_state->find(target);
    return owner ? size_t(std::count_if(owner->actions.begin(), owner->actions.end(),
                                        [](const Running& running) { return !running.removed; }))
                 : 0;
}

// Has no effect on a node without actions, and nothing is remembered for later ones. Called during
// a step, it also holds back the remaining actions of the node in this pass.
void ActionManager::pause(Node* target)
{
    if (Owner* owner = m_state->find(target))
        owner->paused = true;
}

void ActionManager::resume(Node* target)
{
    if (Owner* owner = m_state->find(target))
        owner->paused = false;
}

void ActionManager::update(float elapsed)
{
    State& s = *m_state;
    // Only those that are here now: what a call starts begins to move in the next pass.
    const size_t count = s.inOrder.size();
    // The copy of the pointer is needed: a call may append to `inOrder` and move its elements.
    for (size_t i = 0; i < count; ++i)
        if (const std::shared_ptr<Owner> owner = s.inOrder[i]; owner->node && !owner->paused)
            s.step(*owner, elapsed);

    if (!s.hasEmpty)
        return;
    std::erase_if(s.inOrder, [](const std::shared_ptr<Owner>& owner) { return !owner->node; });
    s.hasEmpty = false;
}

void ActionManager::State::step(Owner& owner, float elapsed)
{
    const RefPtr<Node> keepNode(owner.node);
    owner.stepping = true;
    const size_t count = owner.actions.size();
    // The count is taken beforehand, and access goes by index, because `add` may enlarge the
    // vector in the middle of the loop.
    for (size_t i = 0; i < count && !owner.paused; ++i)
    {
        if (owner.actions[i].removed)
            continue;
        const RefPtr<Action> action = owner.actions[i].action;
        action->step(std::exchange(owner.actions[i].first, false) ? 0.0f : elapsed);
        // An action removed during its own step was already stopped by `removeIf`. If it was added
        // anew in there, it has a second entry, which this one must not stop.
        if (owner.actions[i].removed || !action->isDone())
            continue;
        // Marked first, so that a removal from within `stop` does not stop it a second time.
        owner.actions[i].removed = true;
        action->stop();
    }
    owner.stepping = false;
    sweep(owner);
}

} // namespace engine
