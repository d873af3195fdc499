#pragma once

#include "engine/action/Action.h"
#include "engine/render/Animation.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine
{

// The stock actions. Each has a `create`; durations are in seconds, angles in degrees, clockwise.

/// Moves add up: each keeps what others did to the position meanwhile. Alone, the end is exact.
class MoveBy : public IntervalAction
{
public:
    static MoveBy* create(float duration, const Vec2& delta);
    bool init(float duration, const Vec2& delta);
    std::string description() const override { return "MoveBy"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    /// Sets start + moved, plus everything others moved since the start.
    void place(const Vec2& moved);

    Vec2 m_delta;
    Vec2 m_start;
    Vec2 m_last;
};

class MoveTo : public MoveBy
{
public:
    static MoveTo* create(float duration, const Vec2& end);
    bool init(float duration, const Vec2& end);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Vec2 m_end;
};

class JumpBy : public MoveBy
{
public:
    static JumpBy* create(float duration, const Vec2& delta, float height, int jumps);
    bool init(float duration, const Vec2& delta, float height, int jumps);
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;

protected:
    float m_height = 0.0f;
    int m_jumps = 1;
};

class JumpTo : public JumpBy
{
public:
    static JumpTo* create(float duration, const Vec2& end, float height, int jumps);
    bool init(float duration, const Vec2& end, float height, int jumps);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

protected:
    Vec2 m_end;
};

class ScaleTo : public IntervalAction
{
public:
    static ScaleTo* create(float duration, float scale) { return create(duration, scale, scale); }
    static ScaleTo* create(float duration, float x, float y);
    bool init(float duration, float x, float y);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Vec2 m_end;
    Vec2 m_start;
    Vec2 m_delta;
};

class ScaleBy : public ScaleTo
{
public:
    static ScaleBy* create(float duration, float factor) { return create(duration, factor, factor); }
    static ScaleBy* create(float duration, float x, float y);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
};

/// Adds like the moves.
class RotateBy : public IntervalAction
{
public:
    static RotateBy* create(float duration, float degrees);
    bool init(float duration, float degrees);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    float m_delta = 0.0f;
    float m_last = 0.0f;
};

/// Takes the shorter way round.
class RotateTo : public RotateBy
{
public:
    static RotateTo* create(float duration, float degrees);
    bool init(float duration, float degrees);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

protected:
    float m_end = 0.0f;
};

/// From the opacity found at the start.
class FadeTo : public IntervalAction
{
public:
    static FadeTo* create(float duration, uint8_t opacity);
    bool init(float duration, uint8_t opacity);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    uint8_t m_end = 0;
    uint8_t m_start = 0;
};

class FadeIn : public FadeTo
{
public:
    static FadeIn* create(float duration);
    Action* clone() const override;
    Action* reverse() const override;
};

class FadeOut : public FadeTo
{
public:
    static FadeOut* create(float duration);
    Action* clone() const override;
    Action* reverse() const override;
};

class TintTo : public IntervalAction
{
public:
    static TintTo* create(float duration, const Color3B& color);
    bool init(float duration, const Color3B& color);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Color3B m_end;
    Color3B m_start;
};

class Delay : public IntervalAction
{
public:
    static Delay* create(float duration);
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;
};

class Call : public InstantAction
{
public:
    static Call* create(std::function<void()> function);
    /// The function is handed the action's target.
    static Call* createWithNode(std::function<void(Node*)> function);
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;

private:
    std::function<void(Node*)> m_function;
};

class Show : public InstantAction
{
public:
    static Show* create();
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;
};

class Hide : public InstantAction
{
public:
    static Hide* create();
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;
};

class RemoveSelf : public InstantAction
{
public:
    static RemoveSelf* create(bool cleanup = true);
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;

private:
    bool m_cleanup = true;
};

/// One after another, by progress: an ease may wrap the whole. Null members are skipped.
class Sequence : public IntervalAction
{
public:
    static Sequence* create(std::vector<Action*> actions);
    template <class... More>
    static Sequence* create(Action* first, More*... more)
    {
        return create(std::vector<Action*>{first, more...});
    }
    bool init(const std::vector<Action*>& actions);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    std::vector<RefPtr<IntervalAction>> m_actions;
    std::vector<float> m_ends; // progress at which each member ends
    int m_current = -1;
};

/// Side by side; ends with its longest member.
class Spawn : public IntervalAction
{
public:
    static Spawn* create(std::vector<Action*> actions);
    template <class... More>
    static Spawn* create(Action* first, More*... more)
    {
        return create(std::vector<Action*>{first, more...});
    }
    bool init(const std::vector<Action*>& actions);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    struct Member
    {
        RefPtr<IntervalAction> action;
        bool finished = false;
    };
    std::vector<Member> m_members;
};

class Repeat : public IntervalAction
{
public:
    static Repeat* create(Action* inner, unsigned times);
    bool init(Action* inner, unsigned times);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    RefPtr<IntervalAction> m_inner;
    unsigned m_times = 1;
    unsigned m_round = 0;
};

/// Carries the surplus of a round into the next one.
class RepeatForever : public IntervalAction
{
public:
    static RepeatForever* create(Action* inner);
    bool init(Action* inner);
    Action* clone() const override;
    Action* reverse() const override;
    bool isDone() const override { return false; }
    void startWithTarget(Node* target) override;
    void step(float elapsed) override;
    void stop() override;

private:
    RefPtr<IntervalAction> m_inner;
};

/// Shows an animation's frames on a sprite.
class Animate : public IntervalAction
{
public:
    static Animate* create(Animation* animation);
    bool init(Animation* animation);
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

protected:
    RefPtr<Animation> m_animation;
    RefPtr<SpriteFrame> m_originalFrame;
    std::vector<float> m_splitTimes; // progress within a pass at which each frame begins
    int m_nextFrame = 0;
    unsigned m_executedLoops = 0;
};

/// Hands a changing value to the target's `updateTweenAction`.
class Tween : public IntervalAction
{
public:
    static Tween* create(float duration, const std::string& key, float from, float to);
    bool init(float duration, const std::string& key, float from, float to);
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;

private:
    std::string m_key;
    float m_from = 0.0f;
    float m_to = 0.0f;
};

} // namespace engine
