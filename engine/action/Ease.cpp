/*
 * Computes easing curves and wraps an action so that its progress runs through one of them. The
 * ease takes over the length of its inner action, starts and stops it along with itself, and in
 * `update` hands it the bent progress. The `ease...` helpers choose a curve and bind its rate or
 * period. Back and elastic curves leave the range 0 to 1 on the way, so inner actions and curves
 * must cope with such values.
 */
#include "engine/action/Ease.h"

#include "engine/base/Log.h"

#include <cmath>
#include <numbers>

namespace engine
{

namespace ease
{

namespace
{
constexpr float Pi = std::numbers::pi_v<float>;
// Makes `backIn` dip to about -0.1, near t = 0.42, and `backOut` rise to about 1.1.
constexpr float Overshoot = 1.70158f;
} // namespace

float in(float t, float rate)
{
    // An outer ease may hand in a negative t, and a negative base with a broken exponent would
    // give NaN. With rate 2, 0.5 becomes 0.25.
    return std::pow(std::max(t, 0.0f), rate);
}

float out(float t, float rate)
{
    // The inverse of `in`: with rate 2, 0.25 becomes 0.5. The rate must not be 0.
    return std::pow(std::max(t, 0.0f), 1.0f / rate);
}

float inOut(float t, float rate)
{
    const float u = 2.0f * t;
    // The second half is the first one mirrored. With rate 2 and t = 0.75, u is 1.5, `in` gives
    // 0.25 and the result is 0.875.
    return u < 1.0f ? in(u, rate) / 2.0f : 1.0f - in(2.0f - u, rate) / 2.0f;
}

float sineOut(float t)
{
    return std::sin(t * Pi / 2.0f);
}

float circleIn(float t)
{
    // The limit keeps the root from a negative number when t lies beyond 1. For t = 0.6 the result
    // is 1 - 0.8 = 0.2.
    return 1.0f - std::sqrt(std::max(1.0f - t * t, 0.0f));
}

float circleOut(float t)
{
    return std::sqrt(std::max(1.0f - (t - 1.0f) * (t - 1.0f), 0.0f));
}

float exponentialInOut(float t)
{
    // The formula only comes near the ends: at 0 it would give 2^-10 / 2, about 0.0005.
    if (t == 0.0f || t == 1.0f)
        return t;
    return t < 0.5f ? std::exp2(20.0f * t - 10.0f) / 2.0f : 1.0f - std::exp2(10.0f - 20.0f * t) / 2.0f;
}

float backIn(float t)
{
    return t * t * ((Overshoot + 1.0f) * t - Overshoot);
}

float backOut(float t)
{
    const float u = t - 1.0f;
    return u * u * ((Overshoot + 1.0f) * u + Overshoot) + 1.0f;
}

float backInOut(float t)
{
    // Each half of the curve is scaled down by 2, which would halve the swing too; the larger
    // constant brings it back to about 0.1.
    constexpr float K = Overshoot * 1.525f;
    const float u = 2.0f * t;
    if (u < 1.0f)
        return u * u * ((K + 1.0f) * u - K) / 2.0f;
    const float v = u - 2.0f;
    return v * v * ((K + 1.0f) * v + K) / 2.0f + 1.0f;
}

float elasticIn(float t, float period)
{
    if (t == 0.0f || t == 1.0f)
        return t;
    const float u = t - 1.0f;
    // The shift by a quarter period makes the sine -1 at u = 0, so the swing grows into exactly 1.
    // The period must not be 0.
    return -std::exp2(10.0f * u) * std::sin((u - period / 4.0f) * 2.0f * Pi / period);
}

float elasticOut(float t, float period)
{
    if (t == 0.0f || t == 1.0f)
        return t;
    return std::exp2(-10.0f * t) * std::sin((t - period / 4.0f) * 2.0f * Pi / period) + 1.0f;
}

float bounceOut(float t)
{
    struct Arc
    {
        float end, middle, low;
    };
    // Four pieces of one parabola, each with its lowest point at `middle`, `low`. For t = 0.5 the
    // second applies: 7.5625 * 0.04545² + 0.75 = 0.7656. The infinite end stops the search for t
    // of 1 and more.
    constexpr Arc Arcs[] = {{1.0f / 2.75f, 0.0f, 0.0f},
                            {2.0f / 2.75f, 1.5f / 2.75f, 0.75f},
                            {2.5f / 2.75f, 2.25f / 2.75f, 0.9375f},
                            {INFINITY, 2.625f / 2.75f, 0.984375f}};
    const Arc* arc = Arcs;
    while (t >= arc->end)
        ++arc;
    return 7.5625f * (t - arc->middle) * (t - arc->middle) + arc->low;
}

} // namespace ease

EaseAction* EaseAction::create(Action* inner, Curve curve)
{
    EaseAction* action = make<EaseAction>(inner);
    if (action)
        action->m_curve = std::move(curve);
    return action;
}

bool EaseAction::init(Action* inner)
{
    // The cast gives null for a null pointer as well as for an action without a length, so one
    // check covers both.
    m_inner = dynamic_cast<IntervalAction*>(inner);
    return ENGINE_ASSERT(m_inner, "An ease needs an action with a length") && initWithDuration(m_inner->duration());
}

Action* EaseAction::clone() const
{
    // Without a curve this is taken for a subclass that bends progress in its own `update`.
    // `create` would make a plain EaseAction of it, so the base class answers.
    Action* inner = m_curve ? m_inner->clone() : IntervalAction::clone();
    return inner ? withTag(create(inner, m_curve)) : nullptr;
}

Action* EaseAction::reverse() const
{
    // The curve itself isn't mirrored: a reversed ease-in still begins slowly.
    Action* inner = m_curve ? m_inner->reverse() : IntervalAction::reverse();
    return inner ? withTag(create(inner, m_curve)) : nullptr;
}

void EaseAction::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_inner->startWithTarget(target);
}

void EaseAction::stop()
{
    m_inner->stop();
    IntervalAction::stop();
}

void EaseAction::update(float progress)
{
    // Every curve ends at 1, and the inner action waits for exactly that.
    m_inner->update(progress == 1.0f || !m_curve ? progress : m_curve(progress));
}

EaseAction* easeIn(Action* inner, float rate)
{
    // The rate is captured by value, because the curve is called long after this function has
    // returned.
    return EaseAction::create(inner, [rate](float t) { return ease::in(t, rate); });
}

EaseAction* easeOut(Action* inner, float rate)
{
    return EaseAction::create(inner, [rate](float t) { return ease::out(t, rate); });
}

EaseAction* easeInOut(Action* inner, float rate)
{
    return EaseAction::create(inner, [rate](float t) { return ease::inOut(t, rate); });
}

EaseAction* easeSineOut(Action* inner)
{
    return EaseAction::create(inner, ease::sineOut);
}

EaseAction* easeCircleIn(Action* inner)
{
    return EaseAction::create(inner, ease::circleIn);
}

EaseAction* easeCircleOut(Action* inner)
{
    return EaseAction::create(inner, ease::circleOut);
}

EaseAction* easeExponentialInOut(Action* inner)
{
    return EaseAction::create(inner, ease::exponentialInOut);
}

EaseAction* easeBackIn(Action* inner)
{
    return EaseAction::create(inner, ease::backIn);
}

EaseAction* easeBackOut(Action* inner)
{
    return EaseAction::create(inner, ease::backOut);
}

EaseAction* easeBackInOut(Action* inner)
{
    return EaseAction::create(inner, ease::backInOut);
}

EaseAction* easeElasticIn(Action* inner, float period)
{
    return EaseAction::create(inner, [period](float t) { return ease::elasticIn(t, period); });
}

EaseAction* easeElasticOut(Action* inner, float period)
{
    return EaseAction::create(inner, [period](float t) { return ease::elasticOut(t, period); });
}

EaseAction* easeBounceOut(Action* inner)
{
    return EaseAction::create(inner, ease::bounceOut);
}

} // namespace engine
