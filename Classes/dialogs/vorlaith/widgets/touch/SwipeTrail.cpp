#include "dialogs/vorlaith/widgets/touch/SwipeTrail.h"

#include "engine/base/Clock.h"
#include "engine/scene/Director.h"
#include "engine/scene/View.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float c_shortestStride = 15;    // points
constexpr int64_t c_longestRest = 50'000; // microseconds
constexpr float c_flickSpeed = 3.5f;      // inches a second
} // namespace

void SwipeTrail::Begin(float x)
{
    m_samples[0] = {x, engine::clock::microseconds()};
    m_count = 1;
}

void SwipeTrail::Move(float x)
{
    const Sample last = m_samples[0];
    if (m_count == 0 || std::abs(x - last.x) <= c_shortestStride)
        return;
    const int64_t now = engine::clock::microseconds();
    std::shift_right(m_samples.begin(), m_samples.end(), 1);
    m_samples[0] = {x, now, float(now - last.time) * 1e-6f, x - last.x};
    m_count = std::min(m_count + 1, m_samples.size());
}

int SwipeTrail::Heading() const
{
    return m_count < 2 ? 0 : m_samples[0].stride > 0 ? 1 : -1;
}

bool SwipeTrail::IsFlick() const
{
    if (Heading() == 0 || engine::clock::microseconds() - m_samples[0].time >= c_longestRest)
        return false;
    const engine::View& view = engine::Director::instance().view();
    return PointsPerSecond() * (view.scaleX() + view.scaleY()) / 2 / view.dotsPerInch() > c_flickSpeed;
}

/// The finger's mean speed since it last turned. Strides that took no time don't count.
float SwipeTrail::PointsPerSecond() const
{
    float sum = 0;
    int strides = 0;
    for (size_t i = 0; i < m_count && m_samples[i].stride * float(Heading()) > 0; ++i)
    {
        if (m_samples[i].seconds <= 0)
            continue;
        sum += std::abs(m_samples[i].stride) / m_samples[i].seconds;
        ++strides;
    }
    return strides > 0 ? sum / float(strides) : 0;
}
