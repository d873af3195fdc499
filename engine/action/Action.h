#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Node.h"

#include <string>

namespace engine
{

/// Something that happens to a node over time. The manager also drives plain actions that only know start, stop, `step`
/// and `isDone`.
class Action : public Ref
{
public:
    int tag = Node::InvalidTag;

    virtual std::string description() const { return "Action"; }
    /// Copies action and tag. Classes that can't be copied assert "NOT IMPLEMENTED!" and give null; so does `reverse`.
    virtual Action* clone() const;
    virtual Action* reverse() const;

    virtual bool isDone() const { return true; }
    virtual void startWithTarget(Node* target);
    /// Called at the end of the action, also when somebody else ends it.
    virtual void stop();
    /// Moves time on; the first step by the manager hands over 0.
    virtual void step(float elapsed);
    /// Progress, normally 0 to 1; eases may leave that range.
    virtual void update(float progress);

    /// Null before the start and after the stop.
    Node* target() const { return m_target; }
    Node* originalTarget() const { return m_originalTarget; }

protected:
    template <class T>
    T* withTag(T* copy) const
    {
        if (copy)
            copy->tag = tag;
        return copy;
    }

    Node* m_target = nullptr;
    Node* m_originalTarget = nullptr;
};

/// An action with a length. The last `update` is exactly 1 and comes once.
class IntervalAction : public Action
{
public:
    virtual bool initWithDuration(float seconds);
    bool init(float seconds = 0.0f) { return initWithDuration(seconds); }
    /// Read when the action is put into a sequence; a length below 0 counts as 0.
    virtual float duration() const { return m_duration; }
    float elapsed() const { return m_elapsed; }

    bool isDone() const override { return m_done; }
    void startWithTarget(Node* target) override;
    void step(float elapsed) override;

protected:
    float m_duration = 0.0f;
    float m_elapsed = 0.0f;
    bool m_done = false;
};

/// An action without length, as `Call` or `Show`. It gets its one `update(1)` at its turn.
class InstantAction : public IntervalAction
{
};

} // namespace engine
