/*
 * Two ways to turn a held finger into steps. The linear one reads the clock and ignores the frame
 * time it is given; the power one adds up frame times, so it depends on being asked in each frame.
 */
#include "common/engine_extras/TouchTicker.h"

#include "common/utils/Time.h"

#include <algorithm>
#include <cmath>

namespace
{
class LinearTicker final : public TouchTicker
{
public:
    LinearTicker(float rate, unsigned ramp, int delay)
        : m_rate(rate),
          m_ramp(ramp),
          m_start(TimeMilliseconds() + delay),
          m_last(m_start)
    {
    }

    int Tick(float) override
    {
        const int64_t now = TimeMilliseconds();
        // m_last starts at the end of the delay, so this also holds back the steps until then.
        if (now <= m_last)
            return 0;
        const int64_t elapsed = now - m_start;
        // A ramp of 0 never reaches the division, as elapsed isn't negative here.
        const float rate = elapsed < m_ramp ? m_rate * float(elapsed) / float(m_ramp) : m_rate;
        const int steps = int(rate * float(now - m_last));
        // At 0.01 steps per millisecond, 250 ms give 2 steps and move m_last by 200; the other 50
        // stay.
        if (steps > 0)
            m_last += int64_t(float(steps) / rate); // the part of a step that is left counts for the next one
        return steps;
    }

private:
    float m_rate;
    int64_t m_ramp;
    int64_t m_start;
    int64_t m_last; // up to here steps were handed out
};

class PowerTicker final : public TouchTicker
{
public:
    PowerTicker(float factor, float interval, float delay)
        : m_factor(factor),
          m_interval(interval),
          m_total(-delay),
          m_countdown(interval)
    {
    }

    int Tick(float elapsed) override
    {
        if (!(elapsed >= 0))
            return 0;
        m_total += elapsed;
        m_countdown -= elapsed;
        if (m_countdown > 0)
            return 0;
        m_countdown += m_interval;
        constexpr float mostDoublings = 30;
        // At factor 2, 1.5 seconds give 2 to the power of 3, 8 steps. The limit of 30 keeps the
        // result within an int.
        return int(std::exp2(std::trunc(std::min(m_total * m_factor, mostDoublings))));
    }

private:
    float m_factor;
    float m_interval;
    float m_total; // seconds since the delay was over
    float m_countdown;
};
} // namespace

std::shared_ptr<TouchTicker> TouchTicker::CreateLinear(float rate, unsigned ramp, int delay)
{
    return std::make_shared<LinearTicker>(rate, ramp, delay);
}

std::shared_ptr<TouchTicker> TouchTicker::CreatePow(float factor, float interval, float delay)
{
    return std::make_shared<PowerTicker>(factor, interval, delay);
}
