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
    RefPtr<Action> action;
    bool first = true; // its first step hands over 0
    bool removed = false;
};

/// The actions of one node, in the order they were started.
struct Owner
{
    Node* node = nullptr; // null when it has no actions any more
    bool paused = false;
    std::vector<std::shared_ptr<Running>> actions;
};

} // namespace

struct ActionManager::State
{
    std::unordered_map<const Node*, std::shared_ptr<Owner>> byNode;
    std::vector<std::shared_ptr<Owner>> inOrder;
    bool hasEmpty = false;

    Owner* find(const Node* node) const;
    void forgetIfEmpty(Owner& owner);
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

void ActionManager::State::forgetIfEmpty(Owner& owner)
{
    if (!owner.node || !owner.actions.empty())
        return;
    byNode.erase(owner.node);
    owner.node = nullptr;
    hasEmpty = true;
}

void ActionManager::add(Action* action, Node* target, bool paused)
{
    if (!ENGINE_ASSERT(action && target, "An action needs a target"))
        return;
    const RefPtr<Action> keep(action);
    remove(action);

    State& s = *m_state;
    std::shared_ptr<Owner>& owner = s.byNode[target];
    if (!owner)
    {
        owner = std::make_shared<Owner>(Owner{target, paused, {}});
        s.inOrder.push_back(owner);
    }
    owner->actions.push_back(std::make_shared<Running>(Running{keep}));
    action->startWithTarget(target);
}

template <class Predicate>
void ActionManager::State::removeIf(const Node* node, Predicate&& predicate)
{
    Owner* owner = find(node);
    if (!owner)
        return;

    std::vector<std::shared_ptr<Running>> removed;
    std::erase_if(owner->actions,
                  [&](const std::shared_ptr<Running>& running)
                  {
                      if (!predicate(*running->action))
                          return false;
                      removed.push_back(running);
                      return true;
                  });
    forgetIfEmpty(*owner);
    for (const std::shared_ptr<Running>& running : removed)
    {
        running->removed = true;
        running->action->stop();
    }
}

void ActionManager::remove(Action* action)
{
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

Action* ActionManager::byTag(int tag, const Node* target) const
{
    if (const Owner* owner = m_state->find(target))
        for (const std::shared_ptr<Running>& running : owner->actions)
            if (running->action->tag == tag)
                return running->action.get();
    return nullptr;
}

size_t ActionManager::count(const Node* target) const
{
    const Owner* owner = m_state->find(target);
    return owner ? owner->actions.size() : 0;
}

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
    const std::vector<std::shared_ptr<Running>> now = owner.actions;
    for (const std::shared_ptr<Running>& running : now)
    {
        if (running->removed)
            continue;
        if (owner.paused)
            return;

        running->action->step(std::exchange(running->first, false) ? 0.0f : elapsed);
        if (running->removed || !running->action->isDone())
            continue;
        running->removed = true;
        std::erase(owner.actions, running);
        running->action->stop();
        forgetIfEmpty(owner);
    }
}

} // namespace engine
