/*
 * Steers the course of a scenario with its start, its end and timed pauses. CreateFlowEvent
 * chooses the class, and Perform reports through NotifyDone, at once or from a timer.
 */
#include "common/utils/Assert.h"
#include "common/utils/Schedule.h"
#include "game_logic/Tutor/events/EventParts.h"

namespace tutor::event
{
namespace
{
class StartEvent final : public EventBase
{
public:
    explicit StartEvent(const JsonValue& value) : EventBase(value, c_startId)
    {
        // The start is the one event that CreateEvent lets through without parents, so its
        // description is checked here.
        QX_ASSERT(GetId() == c_startId, "Invalid StartEvent in Json!");
        QX_ASSERT(GetParents().empty(), "Invalid StartEvent in Json!");
    }

    void Perform() override { NotifyDone(); }
};

/// Ends the scenario; its children never start.
class FinishEvent final : public EventBase
{
public:
    using EventBase::EventBase;

    void Perform() override
    {
        NotifyDone();
        NotifyFinished();
    }
};

/// Holds for "time" seconds. Started again meanwhile, it goes on counting.
class WaitEvent final : public EventBase
{
public:
    explicit WaitEvent(const JsonValue& value) : EventBase(value), m_time(Number(value, "time", 0.0f)) {}

    void Perform() override
    {
        if (m_time <= 0)
            return NotifyDone();
        // The exchange returns the old value, so only the first call sets the timer. With 5
        // seconds, a second Perform after 2 still ends at 5 and not at 7.
        if (!std::exchange(m_running, true))
            ScheduleOnce([this](float) { End(); }, TimerTarget(), m_time, "WaitEvent::Perform");
    }

private:
    void End()
    {
        // Cleared before the report, so that a restart caused by NotifyDone sets a new timer.
        m_running = false;
        NotifyDone();
    }

    const float m_time;
    bool m_running = false;
};
} // namespace

std::unique_ptr<EventBase> CreateFlowEvent(Type type, const JsonValue& value)
{
    switch (type)
    {
    case Type::Start:
        return std::make_unique<StartEvent>(value);
    case Type::Finish:
        return std::make_unique<FinishEvent>(value);
    case Type::Wait:
        return std::make_unique<WaitEvent>(value);
    default:
        return nullptr;
    }
}
} // namespace tutor::event
