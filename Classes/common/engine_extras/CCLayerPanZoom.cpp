/*
 * Turns fingers and the mouse's wheel into the layer's position and scale. Fingers act at once:
 * the touch handlers keep a list of those that are down and hand each move to `Pan` or `Pinch`.
 * The wheel and a swipe only leave something to be worked off, which `update` does frame by frame.
 * The moves end in `setPosition`, which limits them by the scale of that moment, so a new scale
 * has to be set before the position.
 */
#include "common/engine_extras/CCLayerPanZoom.h"

#include "engine/base/Clock.h"
#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"

#include <algorithm>
#include <limits>

using engine::Touch;
using engine::Vec2;

namespace
{
constexpr size_t c_mostSamples = 11;
constexpr float c_sampleDistance = 15;
constexpr int64_t c_latestRelease = 35'000; // microseconds after the last sample
constexpr float c_mostSpeed = 1000;         // points per second
constexpr float c_longestGlide = 1;         // seconds
constexpr float c_longestFrame = 0.5f;
constexpr float c_zoomOfNotch = 1.15f;
constexpr float c_wheelLag = 0.06f; // seconds in which the zoom catches up by two thirds

/// Puts one coordinate where the bounds, from `start` and `length` long, cover the window.
float Cover(float value, float scale, float start, float length, float window)
{
    // With a window of 1000, a start of 0 and a length of 2000, scale 1 allows values from -1000
    // to 0, while at scale 0.5 the bounds just fill the window and only -250 is left. When they
    // are too short to cover it, `lower` exceeds `upper` and wins, so their far edge meets the
    // window's.
    const float margin = (1 - scale) * window / 2; // the layer scales about its middle
    const float upper = -(start * scale + margin);
    const float lower = window - (start + length) * scale - margin;
    return std::max(std::min(value, upper), lower);
}
} // namespace

CCLayerPanZoom* CCLayerPanZoom::layer()
{
    return engine::make<CCLayerPanZoom>();
}

CCLayerPanZoom::CCLayerPanZoom()
{
    setTouchEnabled(true);
    auto* mouse = engine::AllAtOnceListener::create();
    mouse->wheel = std::bind_front(&CCLayerPanZoom::OnWheel, this);
    engine::TouchDispatcher::instance().addWithNode(mouse, this);
}

void CCLayerPanZoom::setMinScale(float scale)
{
    m_minScale = scale;
    setScale(std::max(this->scale(), scale));
}

void CCLayerPanZoom::setMaxScale(float scale)
{
    m_maxScale = scale;
    setScale(std::min(this->scale(), scale));
}

void CCLayerPanZoom::setScale(float x, float y)
{
    const auto limited = [this](float scale) { return std::min(std::max(scale, m_minScale), m_maxScale); };
    Layer::setScale(limited(x), limited(y));
}

void CCLayerPanZoom::setPosition(float x, float y)
{
    const engine::Size window = engine::Director::instance().winSize();
    Layer::setPosition(Cover(x, scaleX(), m_bounds.x, m_bounds.width, window.width),
                       Cover(y, scaleY(), m_bounds.y, m_bounds.height, window.height));
}

void CCLayerPanZoom::onEnter()
{
    Layer::onEnter();
    scheduleUpdate();
}

void CCLayerPanZoom::onExit()
{
    Layer::onExit();
    unscheduleAll();
    // Nobody will tell when the fingers lift.
    m_touches.clear();
    m_touchDistance = 0;
}

void CCLayerPanZoom::onTouchesBegan(const std::vector<Touch*>& touches, engine::Event*)
{
    StopKineticScroll();
    m_samples.clear();
    m_touches.insert(m_touches.end(), touches.begin(), touches.end());
    if (m_touches.size() == 1)
        AddSample(m_touches[0]->location());
}

void CCLayerPanZoom::onTouchesMoved(const std::vector<Touch*>&, engine::Event*)
{
    if (m_touches.size() == 1)
        Pan(*m_touches[0]);
    else if (m_touches.size() > 1)
        Pinch(*m_touches[0], *m_touches[1]);
}

void CCLayerPanZoom::onTouchesEnded(const std::vector<Touch*>& touches, engine::Event*)
{
    if (m_touches.size() == 1 && !m_samples.empty() && isKineticScrollEnabled())
    {
        // A finger that rested before it lifted has an old last sample and starts no glide. This
        // has to be judged before `Forget` takes the finger off the list.
        const int64_t age = engine::clock::microseconds() - m_samples.back().time;
        if (age >= 0 && age < c_latestRelease)
            RunKineticScroll();
    }
    Forget(touches);
}

void CCLayerPanZoom::onTouchesCancelled(const std::vector<Touch*>& touches, engine::Event*)
{
    Forget(touches);
}

void CCLayerPanZoom::Forget(const std::vector<Touch*>& touches)
{
    for (Touch* touch : touches)
        std::erase(m_touches, touch);
    // The distance outlasts a pinch until the last finger is gone. After that it reads 0, so a
    // subclass that needs it must ask before it passes the event on.
    if (m_touches.empty())
        m_touchDistance = 0;
}

void CCLayerPanZoom::Pan(const Touch& touch)
{
    setPosition(position() + touch.delta());
    // Adds up the path, not the displacement: 10 points right and 10 back make 20.
    m_touchDistance += touch.delta().length();
    if (m_samples.empty() || touch.location().distance(m_samples.back().location) > c_sampleDistance)
        AddSample(touch.location());
}

void CCLayerPanZoom::Pinch(const Touch& first, const Touch& second)
{
    const Vec2 centre = first.location().lerp(second.location(), 0.5f);
    const Vec2 previousCentre = first.previousLocation().lerp(second.previousLocation(), 0.5f);
    const float distance = first.location().distance(second.location());
    const float previousDistance = first.previousLocation().distance(second.previousLocation());

    if (previousDistance > 0)
        ZoomAt(previousCentre, distance / previousDistance);
    if (centre != previousCentre)
        setPosition(position() + centre - previousCentre);
    m_touchDistance = std::numeric_limits<float>::infinity();
}

/// What lies at that point of the world stays there.
void CCLayerPanZoom::ZoomAt(const Vec2& point, float factor)
{
    // The point has to be converted while the old scale still holds. Something 200 points right of
    // the anchor would move 100 to the right when the scale goes from 1 to 1.5, so the layer moves
    // 100 to the left. The scale is read back because `setScale` may have limited it; at a limit
    // nothing moves.
    const float before = scale();
    const Vec2 held = toNode(point) - anchorInPoints();
    setScale(before * factor);
    if (scale() != before)
        setPosition(position() - held * (scale() - before));
}

void CCLayerPanZoom::OnWheel(const Vec2& location, float notches)
{
    if (!IsWheelEnabled())
        return;
    StopKineticScroll();
    m_wheelPoint = location;
    m_wheelNotches += notches;
}

void CCLayerPanZoom::UpdateWheelZoom(float elapsed)
{
    if (m_wheelNotches == 0)
        return;
    // Takes a share that depends on the frame's length: one notch after 0.06 s gives 0.63 now and
    // leaves 0.37. Below 0.01 the whole rest is taken, or it would never reach 0. As the factors
    // multiply, two notches come to 1.15 squared however many frames they are spread over.
    const float notches = m_wheelNotches * (std::abs(m_wheelNotches) < 0.01f ? 1 : 1 - std::exp(-elapsed / c_wheelLag));
    m_wheelNotches -= notches;
    ZoomAt(m_wheelPoint, std::pow(c_zoomOfNotch, notches));
}

void CCLayerPanZoom::AddSample(const Vec2& location)
{
    TouchSample sample{location, engine::clock::microseconds(), 0, 0};
    if (!m_samples.empty())
    {
        sample.distance = location.distance(m_samples.back().location);
        sample.duration = float(sample.time - m_samples.back().time) * 1e-6f;
    }
    if (m_samples.size() == c_mostSamples)
        m_samples.erase(m_samples.begin());
    m_samples.push_back(sample);
}

void CCLayerPanZoom::StopKineticScroll()
{
    m_kineticVelocity = {};
    m_kineticTime = 0;
}

void CCLayerPanZoom::RunKineticScroll()
{
    StopKineticScroll();
    float speeds = 0;
    float count = 0;
    float duration = 0;
    for (const TouchSample& sample : m_samples)
    {
        if (sample.duration <= 0)
            continue;
        speeds += sample.distance / sample.duration;
        duration += sample.duration;
        ++count;
    }
    // A first sample has no duration and doesn't count. Past this check there are therefore at
    // least two samples, which the index below relies on.
    if (count == 0)
        return;
    const Vec2 way = m_samples.back().location - m_samples[m_samples.size() - 2].location;
    m_kineticVelocity = way.normalized() * std::min(speeds / count, c_mostSpeed);
    // A swipe sampled over 0.05 s glides for half a second, one over 0.1 s or more for the full
    // second.
    m_kineticTime = std::min(duration * 10, c_longestGlide);
}

void CCLayerPanZoom::UpdateKineticScroll(float elapsed)
{
    // Scaling by the seconds left makes the glide slow down evenly until it rests: 1000 points per
    // second with 1 s left cover about 500 points in all.
    const Vec2 way = m_kineticVelocity * (m_kineticTime * elapsed);
    m_kineticTime -= elapsed;
    setPosition(position() + way);
}

void CCLayerPanZoom::update(float elapsed)
{
    UpdateWheelZoom(elapsed);
    // After a frame longer than half a second the glide waits for the next one instead of jumping.
    // It also waits while a finger is still down.
    if (elapsed <= c_longestFrame && m_touches.empty() && m_kineticTime > 0)
        UpdateKineticScroll(elapsed);
}
