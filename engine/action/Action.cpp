#include "engine/action/Action.h"

#include "engine/base/Log.h"

namespace engine
{

namespace
{
/// Sums of frame times are never exact: an action must not need one frame more for it.
constexpr float Tolerance = 1e-5f;
} // namespace

Action* Action::clone() const
{
    ENGINE_ASSERT(false, "NOT IMPLEMENTED!");
    return nullptr;
}

Action* Action::reverse() const
{
    ENGINE_ASSERT(false, "NOT IMPLEMENTED!");
    return nullptr;
}

void Action::startWithTarget(Node* target)
{
    m_target = target;
    m_originalTarget = target;
}

void Action::stop()
{
    m_target = nullptr;
}

void Action::step(float) {}

void Action::update(float) {}

bool IntervalAction::initWithDuration(float seconds)
{
    m_duration = seconds;
    return true;
}

void IntervalAction::startWithTarget(Node* target)
{
    Action::startWithTarget(target);
    m_elapsed = 0.0f;
    m_done = false;
}

void IntervalAction::step(float elapsed)
{
    if (m_done)
        return;
    m_elapsed += elapsed;
    const float length = duration();
    // Done before the call: what runs in there may start this action anew.
    m_done = m_elapsed >= length - Tolerance;
    update(m_done ? 1.0f : std::max(m_elapsed / length, 0.0f));
}

} // namespace engine
