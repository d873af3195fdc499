#include "dialogs/vorlaith/widgets/touch/HoldRepeat.h"

#include "common/engine_extras/TouchTicker.h"
#include "common/utils/Schedule.h"

#include <utility>

namespace
{
constexpr const char* c_timer = "HoldRepeat";
constexpr float c_topRate = 0.03f; // steps a millisecond
constexpr unsigned c_rampMs = 2500;
} // namespace

void HoldRepeat::Start(float interval, std::function<void()> step)
{
    Stop();
    m_ticker = TouchTicker::CreateLinear(c_topRate, c_rampMs, int(interval * 1000 + 0.5f));
    const auto burst = [running = std::weak_ptr(m_ticker), step = std::move(step)](float elapsed) {
        for (int steps = running.lock()->Tick(elapsed); steps > 0 && !running.expired(); --steps)
            step();
        return false;
    };
    ScheduleUntil(burst, this, interval, 0, c_timer);
}

void HoldRepeat::Stop()
{
    if (std::exchange(m_ticker, nullptr))
        Unschedule(c_timer, this);
}
