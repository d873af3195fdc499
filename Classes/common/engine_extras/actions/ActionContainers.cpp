/*
 * Plays a list of actions together or in turn and keeps a reference to each. The spawn passes
 * every call on to its list, while the sequence keeps an index and a flag that says whether the
 * action there still has to be started.
 */
#include "common/engine_extras/actions/ActionContainers.h"

#include <algorithm>

using engine::Action;
using engine::RefPtr;

ActionSpawn* ActionSpawn::create()
{
    auto* action = new ActionSpawn;
    action->autorelease();
    return action;
}

void ActionSpawn::AddAction(Action* action)
{
    if (action)
        m_actions.push_back(action);
}

bool ActionSpawn::isDone() const
{
    // True for an empty list, so a spawn without actions is done at once.
    return std::all_of(m_actions.begin(), m_actions.end(), [](const auto& action) { return action->isDone(); });
}

void ActionSpawn::startWithTarget(engine::Node* target)
{
    Action::startWithTarget(target);
    for (const RefPtr<Action>& action : m_actions)
        action->startWithTarget(target);
}

void ActionSpawn::stop()
{
    for (const RefPtr<Action>& action : m_actions)
        action->stop();
    Action::stop();
}

void ActionSpawn::step(float elapsed)
{
    for (const RefPtr<Action>& action : m_actions)
        if (!action->isDone())
            action->step(elapsed);
}

ActionSequence* ActionSequence::create()
{
    auto* action = new ActionSequence;
    action->autorelease();
    return action;
}

void ActionSequence::AddAction(Action* action)
{
    if (action)
        m_actions.push_back(action);
}

void ActionSequence::startWithTarget(engine::Node* target)
{
    Action::startWithTarget(target);
    m_done = false;
    m_startPending = true;
}

void ActionSequence::step(float elapsed)
{
    if (m_done)
        return;
    // Reached one step after the last action ended; an empty sequence ends in its first step.
    if (m_current >= m_actions.size())
    {
        m_done = true;
        return;
    }
    const RefPtr<Action> action = m_actions[m_current];
    if (m_startPending)
    {
        m_startPending = false;
        action->startWithTarget(m_target);
    }
    action->step(elapsed);
    // The action may have stopped this sequence during its step; then the index stays.
    if (!m_done && action->isDone())
    {
        m_startPending = true;
        ++m_current;
    }
}

void ActionSequence::stop()
{
    m_done = true;
    if (m_current < m_actions.size())
        m_actions[m_current]->stop();
    Action::stop();
}

void ActionSequence::ForceNext()
{
    // Adding to the index, rather than subtracting from the size, keeps an empty list from
    // wrapping below zero.
    if (m_current + 1 >= m_actions.size())
        return;
    m_actions[m_current]->stop();
    m_startPending = true;
    m_current = m_actions.size() - 1;
    // Starts the last action now instead of in the next frame. With three actions and the first
    // running, the second is skipped.
    step(0);
}
