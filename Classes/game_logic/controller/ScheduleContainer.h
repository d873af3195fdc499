#pragma once

#include <cstdint>
#include <functional>

/// Holds one call that is due at a moment of server time. Keep it as a member: the call is cancelled with it.
/// Engine thread only.
class ScheduleContainer
{
public:
    ScheduleContainer() = default;
    ScheduleContainer(const ScheduleContainer&) = delete;
    ScheduleContainer& operator=(const ScheduleContainer&) = delete;
    virtual ~ScheduleContainer() { Unschedule(); }

    /// Calls the function in the first frame at which the server time has reached the given second. Replaces the call
    /// that was waiting; an empty function only cancels.
    void Schedule(const std::function<void()>& function, int64_t time);
    void Unschedule();
    /// False while the function itself runs.
    bool IsScheduled() const { return bool(m_function); }

private:
    friend class SchedulerQX;
    void Call();

    std::function<void()> m_function;
};
