/*
 * Measures how long the screen has gone untouched. Touches and ResetTime move a deadline, a tick
 * each second compares it with the server's time, and `m_fired` holds back a second call until the
 * next reset.
 */
#include "common/engine_extras/WatchDog.h"

#include "common/utils/Time.h"
#include "engine/input/Listener.h"
#include "engine/input/TouchDispatcher.h"

#include <climits>

WatchDog::WatchDog() = default;

WatchDog::~WatchDog()
{
    // The listener's function holds a bare `this`, so it must not outlive the node.
    Deactivate();
}

WatchDog* WatchDog::create(int seconds, Callback callback)
{
    auto* dog = engine::make<WatchDog>();
    dog->m_timeout = seconds;
    dog->m_callback = std::move(callback);
    dog->setVisible(false);
    dog->schedule([dog](float) { dog->Tick(); }, "TIck", 1);
    // Needs `m_timeout`: 30 seconds set at server time 1000 give the deadline 1030.
    dog->ResetTime();
    dog->Activate();
    return dog;
}

void WatchDog::Activate()
{
    if (m_listener)
        return;
    m_listener = engine::OneByOneListener::create();
    m_listener->began = [this](engine::Touch*, engine::Event*) {
        ResetTime();
        return false; // the touch is for others
    };
    engine::TouchDispatcher::instance().addWithPriority(m_listener.get(), INT_MIN);
}

void WatchDog::Deactivate()
{
    engine::TouchDispatcher::instance().remove(m_listener.get());
    m_listener.reset();
}

void WatchDog::ResetTime()
{
    m_fired = false;
    m_deadline = utils::time::ServerSeconds() + m_timeout;
}

void WatchDog::Tick()
{
    if (utils::time::ServerSeconds() >= m_deadline)
        Timeout();
}

void WatchDog::Timeout()
{
    if (m_fired)
        return;
    // Set before the call, so that a ResetTime inside the callback stays in force.
    m_fired = true;
    const engine::RefPtr<WatchDog> keep(this);
    // The copy keeps the function alive if it calls ResetDelegate while it runs.
    if (const Callback callback = m_callback)
        callback();
}
