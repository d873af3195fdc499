#pragma once

#include "engine/action/Actions.h"
#include "engine/action/Ease.h"

#include <cstdint>
#include <functional>

namespace engine
{
class ClippingRectNode;
class Label;
class Sprite;
} // namespace engine

// The game's own actions. Durations are in seconds. What has no reverse or no copy says so by an assertion.

using ColorTo = engine::TintTo;

/// Changes the content size of a node: panels unroll with it.
class Unwrap : public engine::IntervalAction
{
public:
    static Unwrap* create(float duration, float endHeight, float startHeight, float endWidth, float startWidth);
    bool init(float duration, const engine::Size& end, const engine::Size& start);
    engine::Action* clone() const override;
    engine::Action* reverse() const override;
    void update(float progress) override;

private:
    engine::Size m_start;
    engine::Size m_end;
};

/// Counts from one number to another; subclasses show it.
class NumberUpBase : public engine::IntervalAction
{
public:
    bool init(float duration, int start, int end);
    void update(float progress) override;
    virtual void SetValue(int value) = 0;

protected:
    int m_startValue = 0;
    int m_endValue = 0;
};

/// Counts on a label from one number to another, in groups of three digits.
class NumberUp : public NumberUpBase
{
public:
    static NumberUp* create(float duration, int start, int end);
    engine::Action* clone() const override;
    engine::Action* reverse() const override;
    void startWithTarget(engine::Node* target) override;
    void SetValue(int value) override;

private:
    engine::Label* m_label = nullptr; // the target
};

/// Fades a node and everything below it.
class RecursiveFadeTo : public engine::IntervalAction
{
public:
    static RecursiveFadeTo* create(float duration, uint8_t opacity);
    bool init(float duration, uint8_t opacity);
    engine::Action* clone() const override;
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

private:
    uint8_t m_start = 0;
    uint8_t m_end = 0;
};

/// Tells a function a whole number on its way from one value to another.
class ProgressAnimation : public engine::IntervalAction
{
public:
    using Callback = std::function<void(int64_t)>;

    static ProgressAnimation* create(Callback callback, int64_t start, int64_t end, float duration);
    void update(float progress) override;

private:
    Callback m_callback;
    int64_t m_start = 0;
    int64_t m_end = 0;
};

/// Tells a function the progress itself, from 0 to 1.
class FuncAnimation : public engine::IntervalAction
{
public:
    using Callback = std::function<void(float)>;

    static FuncAnimation* create(Callback callback, float duration);
    engine::Action* clone() const override;
    void update(float progress) override;

private:
    Callback m_callback;
};

/// An ease that runs past its end and comes back; the further, the larger the parameter. With 0 it doesn't.
struct EaseBackOutWithParam
{
    /// Null without an inner action.
    static engine::EaseAction* create(engine::Action* inner, float parameter);
};

/// Moves the region that a clipping node shows.
class ClippingRegionAction : public engine::IntervalAction
{
public:
    static ClippingRegionAction* Create(float duration, const engine::Rect& end);
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

private:
    engine::ClippingRectNode* m_node = nullptr; // the target
    engine::Rect m_start;
    engine::Rect m_end;
};

/// A frame animation that is given a frame to begin with, and yet always begins with the first one.
class AnimateExt : public engine::Animate
{
public:
    static AnimateExt* create(engine::Animation* animation, int startFrame);
};

/// Fades a node to an opacity and back to full, once or for ever.
engine::Action* CreateFadeAction(float duration, uint8_t opacity);
engine::Action* CreateInfiniteFadeAction(float duration, uint8_t opacity);
/// Scales a node to a factor and back to 1.
engine::Action* CreateZoomAction(float duration, float scale);

/// Runs an action on a sprite and copies of it on the sprites directly below.
void ApplyActionToFamily(engine::Action* action, engine::Sprite* sprite);
void StopActionsInFamily(engine::Sprite* sprite);

/// A sprite that waits, plays an animation once and goes; null when the animation has no picture. The caller adds it.
engine::Sprite* SpriteWithAnimation(engine::Animation* animation, float delay);
