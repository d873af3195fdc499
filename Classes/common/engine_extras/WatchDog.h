#pragma once

#include "engine/scene/Node.h"

#include <cstdint>
#include <functional>

namespace engine
{
class OneByOneListener;
} // namespace engine

/// Calls a function when nobody has touched the screen for some time; again only after a touch and as much time more.
/// An invisible child of what it watches for.
class WatchDog : public engine::Node
{
public:
    using Callback = std::function<void()>;

    static WatchDog* create(int seconds, Callback callback);
    WatchDog();
    ~WatchDog() override;

    /// Starts to listen to touches; a new watchdog listens already.
    void Activate();
    void Deactivate();
    /// Counts anew, as with each touch.
    void ResetTime();
    void ResetDelegate(Callback callback) { m_callback = std::move(callback); }
    /// Calls now, unless it has called since the last touch.
    void Timeout();

private:
    void Tick();

    int m_timeout = 0;
    int64_t m_deadline = 0; // server time
    bool m_fired = false;
    Callback m_callback;
    engine::RefPtr<engine::OneByOneListener> m_listener;
};
