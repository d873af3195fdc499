#pragma once

#include "engine/action/Action.h"

#include <vector>

// Containers that are filled one action at a time, before they run. They also take actions without a length.

/// Runs its actions side by side, until all are done.
class ActionSpawn : public engine::Action
{
public:
    static ActionSpawn* create();
    /// Null is ignored.
    void AddAction(engine::Action* action);

    bool isDone() const override;
    void startWithTarget(engine::Node* target) override;
    void stop() override;
    void step(float elapsed) override;

private:
    std::vector<engine::RefPtr<engine::Action>> m_actions;
};

/// Runs its actions one after another; each starts in the step after its predecessor's end.
class ActionSequence : public engine::Action
{
public:
    static ActionSequence* create();
    /// Null is ignored.
    void AddAction(engine::Action* action);
    /// Stops the running action and starts the last one; does nothing when that is the one that runs.
    void ForceNext();

    bool isDone() const override { return m_done; }
    /// Goes on where it was: one that has run to its end is done at once.
    void startWithTarget(engine::Node* target) override;
    void stop() override;
    void step(float elapsed) override;

private:
    std::vector<engine::RefPtr<engine::Action>> m_actions;
    size_t m_current = 0;
    bool m_done = false;
    bool m_startPending = true;
};
