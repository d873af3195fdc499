/*
 * These are the concrete actions that change a node over time or at one instant, and the
 * containers that combine them. An action is built by `create`, bound to a node by
 * `startWithTarget` and then driven by `update` with a progress that ends at 1. The relative kinds
 * (By) derive from the absolute ones (To) and inherit their `update`; they replace only the start,
 * where the end value can first be known. Sequence, Spawn and Repeat are driven by progress too
 * and pass it on to their members, so containers and eases can be nested. RepeatForever is the
 * exception: it has no end and works on elapsed time.
 */
#pragma once

#include "engine/action/Action.h"
#include "engine/render/Animation.h"

#include <functional>
#include <vector>

namespace engine
{

// The stock actions. Each has a `create`; durations are in seconds, angles in degrees, clockwise. What ends at a given
// value has no reverse.

/// Moves that run at the same time add up; one that runs alone ends exactly at its end point.
class MoveTo : public IntervalAction
{
public:
    static MoveTo* create(float duration, const Vec2& end);
    bool init(float duration, const Vec2& end);
    std::string description() const override { return "MoveTo"; }
    Action* clone() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    /// Sets this position, plus everything others moved since the start.
    void place(const Vec2& position);

    // Protected, because MoveBy and JumpBy reuse the inherited movement and have to supply both
    // ends of it from their own start.
    Vec2 m_start;
    Vec2 m_end;

private:
    // Private, so a subclass with an `update` of its own, such as JumpTo, sets the position
    // through `place` and can't upset this record. Thanks to it a move by 10 and another by 5 in
    // the same direction and at the same time bring the node 15 along.
    Vec2 m_last;
    Vec2 m_others;
};

// The end can't be worked out before the start, since it depends on where the node stands then: a
// delta of (10, 0) on a node at (5, 0) ends at (15, 0).
class MoveBy : public MoveTo
{
public:
    static MoveBy* create(float duration, const Vec2& delta);
    bool init(float duration, const Vec2& delta);
    std::string description() const override { return "MoveBy"; }
    Action* clone() const override;
    // A delta can be turned round without knowing any position, so this has a reverse where MoveTo
    // has none.
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

private:
    // Kept apart from the inherited `m_end`, which holds for one start only. A second start, as in
    // a Repeat, needs the delta again to go on from the new place.
    Vec2 m_delta;
};

/// A move in arcs of a given height.
class JumpTo : public MoveTo
{
public:
    static JumpTo* create(float duration, const Vec2& end, float height, int jumps);
    bool init(float duration, const Vec2& end, float height, int jumps);
    std::string description() const override { return "JumpTo"; }
    Action* clone() const override;
    void update(float progress) override;

protected:
    float m_height = 0.0f;
    // The arcs share the duration evenly: with 2 jumps the node is back on the straight line at
    // progress 0.5.
    int m_jumps = 1;
};

// Derives from JumpTo and not from MoveBy, so it gets the arcs by inheritance and needs a delta
// and a start of its own.
class JumpBy : public JumpTo
{
public:
    static JumpBy* create(float duration, const Vec2& delta, float height, int jumps);
    bool init(float duration, const Vec2& delta, float height, int jumps);
    std::string description() const override { return "JumpBy"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

private:
    Vec2 m_delta;
};

// Holds only a start and an end, without the record of other changes that moves and turns keep, so
// don't count on two scales of one node adding up.
class ScaleTo : public IntervalAction
{
public:
    static ScaleTo* create(float duration, float scale) { return create(duration, scale, scale); }
    static ScaleTo* create(float duration, float x, float y);
    bool init(float duration, float x, float y);
    std::string description() const override { return "ScaleTo"; }
    Action* clone() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Vec2 m_start;
    Vec2 m_end;
};

class ScaleBy : public ScaleTo
{
public:
    static ScaleBy* create(float duration, float factor) { return create(duration, factor, factor); }
    static ScaleBy* create(float duration, float x, float y);
    bool init(float duration, float x, float y);
    std::string description() const override { return "ScaleBy"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

private:
    Vec2 m_factor;
};

/// Takes the shorter way round. Turns add up like moves.
class RotateTo : public IntervalAction
{
public:
    // A node at 350 degrees that is sent to 10 turns 20 degrees clockwise, not 340 back.
    static RotateTo* create(float duration, float degrees);
    bool init(float duration, float degrees);
    std::string description() const override { return "RotateTo"; }
    Action* clone() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    // Lets RotateBy start a turn from a value it has chosen; it can't reach the private `m_last`
    // and `m_others` itself.
    void begin(Node* target, float start);

    float m_start = 0.0f;
    float m_end = 0.0f;

private:
    float m_last = 0.0f;
    float m_others = 0.0f;
};

class RotateBy : public RotateTo
{
public:
    static RotateBy* create(float duration, float degrees);
    bool init(float duration, float degrees);
    std::string description() const override { return "RotateBy"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;

private:
    float m_delta = 0.0f;
};

/// A fade from the opacity that the node has when it starts.
class FadeTo : public IntervalAction
{
public:
    static FadeTo* create(float duration, uint8_t opacity);
    bool init(float duration, uint8_t opacity);
    std::string description() const override { return "FadeTo"; }
    Action* clone() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    uint8_t m_start = 0;
    uint8_t m_end = 0;
};

// Only the end is fixed, at 255. The start is the opacity the node has, so a node that is already
// opaque shows no fade; set it to 0 first. Unlike FadeTo this has a reverse.
class FadeIn : public FadeTo
{
public:
    static FadeIn* create(float duration);
    bool init(float duration) { return FadeTo::init(duration, 255); }
    std::string description() const override { return "FadeIn"; }
    Action* clone() const override;
    Action* reverse() const override;
};

// The counterpart of FadeIn: it ends at opacity 0, from whatever opacity the node has at the
// start.
class FadeOut : public FadeTo
{
public:
    static FadeOut* create(float duration);
    bool init(float duration) { return FadeTo::init(duration, 0); }
    std::string description() const override { return "FadeOut"; }
    Action* clone() const override;
    Action* reverse() const override;
};

// Has no reverse, because the colour to go back to is known only once a target is there.
class TintTo : public IntervalAction
{
public:
    static TintTo* create(float duration, const Color3B& color);
    bool init(float duration, const Color3B& color);
    std::string description() const override { return "TintTo"; }
    Action* clone() const override;
    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    Color3B m_start;
    Color3B m_end;
};

// Brings no `update` of its own; what counts is the time it takes up between the members of a
// Sequence. A wait is the same in both directions, so its reverse is a copy.
class Delay : public IntervalAction
{
public:
    static Delay* create(float duration);
    std::string description() const override { return "Delay"; }
    Action* clone() const override;
    Action* reverse() const override { return clone(); }
};

class Call : public InstantAction
{
public:
    static Call* create(std::function<void()> function);
    /// The function is handed the action's target.
    static Call* createWithNode(std::function<void(Node*)> function);
    std::string description() const override { return "Call"; }
    Action* clone() const override;
    // A function has no opposite that could be derived from it, so a reversed sequence calls the
    // same one again.
    Action* reverse() const override { return clone(); }
    void update(float progress) override;

private:
    // One form serves both ways of creating a Call; a function without a parameter has to be
    // wrapped to fit.
    std::function<void(Node*)> m_function;
};

class Show : public InstantAction
{
public:
    static Show* create();
    std::string description() const override { return "Show"; }
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;
};

class Hide : public InstantAction
{
public:
    static Hide* create();
    std::string description() const override { return "Hide"; }
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;
};

class RemoveSelf : public InstantAction
{
public:
    static RemoveSelf* create(bool cleanup = true);
    std::string description() const override { return "RemoveSelf"; }
    Action* clone() const override;
    // An action can't bring back a removed node, so the reverse removes as well.
    Action* reverse() const override { return clone(); }
    void update(float progress) override;

private:
    bool m_cleanup = true;
};

/// Actions one after another, driven by progress, so that an ease may wrap the whole. Each gets its last `update`, in
/// order, also when one long frame passes over several. Null members are skipped.
class Sequence : public IntervalAction
{
public:
    static Sequence* create(const std::vector<Action*>& actions);
    // Takes the members as separate arguments and passes them on as a vector. A literal `nullptr`
    // after the first one also compiles and is skipped like other null members.
    template <class... More>
    static Sequence* create(Action* first, More... more)
    {
        return create(std::vector<Action*>{first, more...});
    }
    bool init(const std::vector<Action*>& actions);
    std::string description() const override { return "Sequence"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    // The references keep the members alive as long as the sequence, though callers hand over
    // plain pointers.
    std::vector<RefPtr<IntervalAction>> m_actions;
    // Lengths of 1 and 3 seconds give the ends 0.25 and 1. Progress 0.5 then lies in the second
    // member, at (0.5 - 0.25) / 0.75, a third of its way.
    std::vector<float> m_ends; // progress at which each member ends
    size_t m_current = 0;
    // Being current and being started are two things. A member has to start in its turn and not
    // earlier, because a MoveBy, say, takes its start from where the member before it left the
    // node.
    bool m_currentStarted = false;
    unsigned m_run = 0; // counts starts and stops: a call may end or restart the sequence it stands in
};

/// Actions side by side; ends with the longest of them.
class Spawn : public IntervalAction
{
public:
    static Spawn* create(const std::vector<Action*>& actions);
    template <class... More>
    static Spawn* create(Action* first, More... more)
    {
        return create(std::vector<Action*>{first, more...});
    }
    bool init(const std::vector<Action*>& actions);
    std::string description() const override { return "Spawn"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    std::vector<RefPtr<IntervalAction>> m_actions;
    // One flag for each member, so that a shorter one isn't updated again after its end. With
    // lengths of 1 and 4 seconds the first is over at progress 0.25, while the second goes on to
    // 1.
    std::vector<bool> m_finished;
    // Serves as in Sequence: a member's `update` may stop or restart the whole, and a changed
    // count shows that.
    unsigned m_run = 0;
};

class Repeat : public IntervalAction
{
public:
    static Repeat* create(Action* inner, unsigned times);
    bool init(Action* inner, unsigned times);
    std::string description() const override { return "Repeat"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    RefPtr<IntervalAction> m_inner;
    unsigned m_times = 1;
    // Each round takes an equal share of the progress. With 4 times, progress 0.6 gives 2.4: two
    // rounds are over and the third is at 0.4.
    unsigned m_round = 0;
    unsigned m_run = 0;
};

/// Time that is left over in one round counts for the next.
class RepeatForever : public IntervalAction
{
public:
    static RepeatForever* create(Action* inner);
    bool init(Action* inner);
    std::string description() const override { return "RepeatForever"; }
    Action* clone() const override;
    Action* reverse() const override;
    // It runs until it is stopped, so nothing that waits for its end will ever get its turn.
    bool isDone() const override { return false; }
    void startWithTarget(Node* target) override;
    void stop() override;
    // Without an end there is no progress from 0 to 1, so this works on time and not in `update`.
    // An ease drives its inner action by `update` alone; put the ease inside this action, not
    // around it. With a round of 1 second, a step that reaches 1.02 starts the next round at 0.02,
    // so rounds don't drift.
    void step(float elapsed) override;

private:
    RefPtr<IntervalAction> m_inner;
    unsigned m_run = 0;
};

/// Shows an animation's frames on a sprite.
class Animate : public IntervalAction
{
public:
    static Animate* create(Animation* animation);
    bool init(Animation* animation);
    std::string description() const override { return "Animate"; }
    Action* clone() const override;
    Action* reverse() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

protected:
    RefPtr<Animation> m_animation;
    // A reference of its own, so the frame stays alive while the sprite shows others.
    RefPtr<SpriteFrame> m_originalFrame;
    // Frames that last 1, 1 and 2 units begin at 0, 0.25 and 0.5.
    std::vector<float> m_splitTimes; // progress within a pass at which each frame begins
    int m_nextFrame = 0;
    // The split times hold for a single pass, so the progress of the whole has to be split into
    // passes first; this count tells one pass from the next.
    unsigned m_executedLoops = 0;
};

/// Hands a changing value to the target's `updateTweenAction`.
class Tween : public IntervalAction
{
public:
    // Both values are given here, so it needs nothing from the node at the start, and it can be
    // reversed by exchanging them.
    static Tween* create(float duration, const std::string& key, float from, float to);
    bool init(float duration, const std::string& key, float from, float to);
    std::string description() const override { return "Tween"; }
    Action* clone() const override;
    Action* reverse() const override;
    void update(float progress) override;

private:
    std::string m_key;
    float m_from = 0.0f;
    float m_to = 0.0f;
};

} // namespace engine
