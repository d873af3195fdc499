#pragma once

#include "engine/action/Action.h"

#include <functional>

namespace engine
{

/// The curves on their own; progress in, progress out.
namespace ease
{
float in(float t, float rate);
float out(float t, float rate);
float inOut(float t, float rate);
float sineOut(float t);
float circleIn(float t);
float circleOut(float t);
float exponentialInOut(float t);
float backIn(float t);
float backOut(float t);
float backInOut(float t);
float elasticIn(float t, float period);
float elasticOut(float t, float period);
float bounceOut(float t);
} // namespace ease

/// Bends the progress of an inner action, which may be a whole sequence or another ease. Curves of one's own come by
/// `create`, or by a subclass that overrides `update` and hands on `m_inner->update(...)`.
class EaseAction : public IntervalAction
{
public:
    using Curve = std::function<float(float)>;

    static EaseAction* create(Action* inner, Curve curve);
    /// False without an inner action.
    bool init(Action* inner);
    std::string description() const override { return "Ease"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;
    IntervalAction* inner() const { return m_inner.get(); }

protected:
    RefPtr<IntervalAction> m_inner;

private:
    Curve m_curve;
};

constexpr float ElasticPeriod = 0.3f;

EaseAction* easeIn(Action* inner, float rate);
EaseAction* easeOut(Action* inner, float rate);
EaseAction* easeInOut(Action* inner, float rate);
EaseAction* easeSineOut(Action* inner);
EaseAction* easeCircleIn(Action* inner);
EaseAction* easeCircleOut(Action* inner);
EaseAction* easeExponentialInOut(Action* inner);
EaseAction* easeBackIn(Action* inner);
EaseAction* easeBackOut(Action* inner);
EaseAction* easeBackInOut(Action* inner);
EaseAction* easeElasticIn(Action* inner, float period = ElasticPeriod);
EaseAction* easeElasticOut(Action* inner, float period = ElasticPeriod);
EaseAction* easeBounceOut(Action* inner);

} // namespace engine
