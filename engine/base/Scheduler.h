#pragma once

#include "engine/base/Ref.h"

#include <climits>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine
{

/// Called with the real time, in seconds, since its last call (since its making for the first). Pauses don't count.
using Timer = std::function<void(float elapsed)>;

/// Calls functions in later frames. A target is a bare address that names an owner: it is never retained nor called
/// through, so owners that are no nodes call `unscheduleAll` in their destructors. An object with several bases has
/// several addresses: always pass the same one.
class Scheduler
{
public:
    /// For `repeat`: without end.
    static constexpr unsigned Forever = 4294967294u;
    /// The priority of the action manager, whose update comes before all others.
    static constexpr int FirstOfAll = INT_MIN;

    static Scheduler& instance();

    /// Calls the timer after `delay` (after one `interval` when the delay is 0) and `repeat` times more, every
    /// `interval`; interval 0 is every frame. Never earlier than the next frame. While (target, key) is live, this
    /// only changes its interval.
    void schedule(Timer timer, void* target, float interval, unsigned repeat, float delay, bool paused,
                  std::string key);
    /// Unschedules, then schedules: always a fresh timer.
    void restart(Timer timer, void* target, float interval, unsigned repeat, float delay, bool paused, std::string key);
    bool isScheduled(std::string_view key, const void* target) const;
    void unschedule(std::string_view key, const void* target);
    /// Ends all timers and the per-frame update of a target, and forgets whether it was paused.
    void unscheduleAll(const void* target);

    /// Calls `target->update(dt)` in every frame, lower priorities first. A second call only sets the priority.
    template <class T>
    void scheduleUpdate(T* target, int priority, bool paused)
    {
        addUpdate(
            [target](float dt) {
                // A counted object may drop its last owner in its own update.
                if constexpr (std::is_base_of_v<Ref, T>)
                    RefPtr<T>(target)->update(dt);
                else
                    target->update(dt);
            },
            target, priority, paused);
    }
    void unscheduleUpdate(const void* target);

    /// Pausing is remembered for targets without timers, too; timers made later bring their own flag.
    void pauseTarget(void* target);
    void resumeTarget(const void* target);
    bool isTargetPaused(const void* target) const;

    /// Begins a frame, before the director hands out input: timers made from now on wait for the next frame.
    void beginFrame(float dt);
    /// Calls per-frame updates by priority, then timers in the order of their making, then the functions posted to the
    /// engine thread. For the director; begins the frame itself when nobody did.
    void tick(float dt);

private:
    Scheduler();

    void addUpdate(Timer update, void* target, int priority, bool paused);

    struct State;
    State* m_state; // lives as long as the program, as its one owner does
};

} // namespace engine
