#pragma once

#include <functional>
#include <string>

// Timers of owners that need not be nodes. A target names the owner: it must call Unschedule, or
// engine::Scheduler::unscheduleAll, before it goes.

/// Calls the function once, after the delay in seconds. A new call with the key replaces one that still waits.
void ScheduleOnce(const std::function<void(float)>& function, void* target, float delay, const std::string& key);
/// Calls the function once, after the delay in seconds. Does nothing while a call with the key waits.
void ScheduleOnceUnlessWaiting(const std::function<void()>& function, void* target, float delay,
                               const std::string& key);
/// Calls the function every interval until it returns true. While one of that key runs nothing changes.
void ScheduleUntil(const std::function<bool(float)>& function, void* target, float interval, float delay,
                   const std::string& key, bool paused = false);
void Unschedule(const std::string& key, void* target);
