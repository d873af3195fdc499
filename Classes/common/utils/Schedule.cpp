/*
 * Puts one-shot and repeating callbacks on the engine's scheduler, where key and target together
 * identify a timer. Both one-shot functions end in restart, while a repeating timer removes itself
 * once its function returns true.
 */
#include "common/utils/Schedule.h"

#include "engine/base/Scheduler.h"

using engine::Scheduler;

void ScheduleOnce(const std::function<void(float)>& function, void* target, float delay, const std::string& key)
{
    Scheduler::instance().restart(function, target, 0, 0, delay, false, key);
}

void ScheduleOnceUnlessWaiting(const std::function<void()>& function, void* target, float delay, const std::string& key)
{
    if (!Scheduler::instance().isScheduled(key, target))
        ScheduleOnce([function](float) { function(); }, target, delay, key);
}

void ScheduleUntil(const std::function<bool(float)>& function, void* target, float interval, float delay,
                   const std::string& key, bool paused)
{
    if (Scheduler::instance().isScheduled(key, target))
        return;
    // The tick owns copies of the function and key, since the caller's references may be gone by
    // the time it runs.
    const auto tick = [function, target, key](float elapsed) {
        if (function(elapsed))
            Scheduler::instance().unschedule(key, target);
    };
    Scheduler::instance().schedule(tick, target, interval, Scheduler::Forever, delay, paused, key);
}

void Unschedule(const std::string& key, void* target)
{
    Scheduler::instance().unschedule(key, target);
}
