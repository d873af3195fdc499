#pragma once

#include "engine/action/Action.h"

namespace engine
{

/// The curves on their own; progress in, progress out.
namespace ease
{
float in(float t, float rate);
float out(float t, float rate);
float inOut(float t, float rate);
float sineIn(float t);
float sineOut(float t);
float sineInOut(float t);
float circleIn(float t);
float circleOut(float t);
float exponentialIn(float t);
float exponentialOut(float t);
float exponentialInOut(float t);
float backIn(float t);
float backOut(float t);
float backInOut(float t);
float elasticIn(float t, float period = 0.3f);
float elasticOut(float t, float period = 0.3f);
float bounceIn(float t);
float bounceOut(float t);
} // namespace ease

/// Bends the progress of an inner action, which may be a whole sequence or another ease.
class EaseAction : public IntervalAction
{
public:
    /// False without an inner action.
    virtual bool init(Action* inner);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;
    IntervalAction* inner() const { return m_inner.get(); }

protected:
    virtual float curve(float progress) const { return progress; }

    RefPtr<IntervalAction> m_inner;
};

/// An ease by any of the curves above: `EaseBy::create(action, ease::backOut)`.
class EaseBy final : public EaseAction
{
public:
    static EaseBy* create(Action* inner, std::function<float(float)> curve);
    Action* clone() const override;
    Action* reverse() const override;

protected:
    float curve(float progress) const override { return m_curve(progress); }

private:
    std::function<float(float)> m_curve;
};

// By name, as most callers ask for them.
EaseAction* easeIn(Action* inner, float rate);
EaseAction* easeOut(Action* inner, float rate);
EaseAction* easeInOut(Action* inner, float rate);
EaseAction* easeSineOut(Action* inner);
EaseAction* easeExponentialInOut(Action* inner);
EaseAction* easeBackIn(Action* inner);
EaseAction* easeBackOut(Action* inner);
EaseAction* easeElasticOut(Action* inner, float period = 0.3f);
EaseAction* easeBounceOut(Action* inner);

} // namespace engine
