/*
 * Turns progress into changes of a node: moves, scales, turns, fades, frames and values, and
 * containers that play other actions. The simple ones record the state of the node in
 * `startWithTarget` and compute each `update` from it, so that steps don't add up rounding errors.
 * `Sequence`, `Spawn` and `Repeat` convert their own progress into that of their parts and call
 * `update` on them directly, while `RepeatForever` passes on time through `step`. A part may stop
 * or restart its container from within a call; the containers notice this by a changed `m_run` and
 * leave their loop.
 */
#include "engine/action/Actions.h"

#include "engine/base/Log.h"
#include "engine/render/Sprite.h"

#include <cmath>

namespace engine
{

namespace
{

// Weighted this way it gives exactly `to` at progress 1, which `from + (to - from) * progress`
// does not guarantee for floats.
float mix(float from, float to, float progress)
{
    return from * (1.0f - progress) + to * progress;
}

/// Cuts off the fraction, and clamps the value when an ease leaves 0 to 1.
uint8_t mixByte(uint8_t from, uint8_t to, float progress)
{
    return uint8_t(std::clamp(float(from) + float(to - from) * progress, 0.0f, 255.0f));
}

// A negative length would make the ends in a sequence run backwards.
float lengthOf(const IntervalAction& action)
{
    return std::max(action.duration(), 0.0f);
}

/// Whether a part that ends at `end` is over. Past the very end only the last `update`, with 1, ends it: until then an
/// ease may lead beyond and back.
bool isOver(float progress, float end)
{
    return end < 1.0f ? progress >= end : std::fabs(progress - 1.0f) <= 1e-6f;
}

// Skips null entries silently, and others without a length after the assert, so the result may be
// shorter than the input.
std::vector<RefPtr<IntervalAction>> intervalsOf(const std::vector<Action*>& actions)
{
    std::vector<RefPtr<IntervalAction>> result;
    for (Action* action : actions)
    {
        auto* interval = dynamic_cast<IntervalAction*>(action);
        if (interval)
            result.push_back(interval);
        else if (action)
            ENGINE_ASSERT(false, "Only actions with a length can be joined");
    }
    return result;
}

using Turned = Action* (Action::*)() const;

/// Clones or reverses them all; false when one can't be.
bool turnAll(const std::vector<RefPtr<IntervalAction>>& actions, Turned turned, std::vector<Action*>& result)
{
    for (const RefPtr<IntervalAction>& action : actions)
    {
        Action* copy = (action.get()->*turned)();
        // One part that can't be turned makes the whole container fail: its `clone` or `reverse`
        // then gives null as well.
        if (!copy)
            return false;
        result.push_back(copy);
    }
    return true;
}

} // namespace

// Moves and jumps

MoveTo* MoveTo::create(float duration, const Vec2& end)
{
    return make<MoveTo>(duration, end);
}

bool MoveTo::init(float duration, const Vec2& end)
{
    m_end = end;
    return initWithDuration(duration);
}

Action* MoveTo::clone() const
{
    return withTag(create(m_duration, m_end));
}

void MoveTo::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_start = m_last = target->position();
    m_others = {};
}

// Sets the position on the path plus whatever others have moved the node by since the start. If
// this action last left x at 10 and now finds 13, 3 is added to `m_others` and stays in all later
// positions. So several moves can run on one node at the same time.
void MoveTo::place(const Vec2& position)
{
    if (!m_target)
        return;
    m_others += m_target->position() - m_last;
    m_target->setPosition(position + m_others);
    // Read back: a node that clamps its position has not been moved by others.
    m_last = m_target ? m_target->position() : m_last;
}

void MoveTo::update(float progress)
{
    place(m_start.lerp(m_end, progress));
}

MoveBy* MoveBy::create(float duration, const Vec2& delta)
{
    return make<MoveBy>(duration, delta);
}

bool MoveBy::init(float duration, const Vec2& delta)
{
    m_delta = delta;
    return initWithDuration(duration);
}

Action* MoveBy::clone() const
{
    return withTag(create(m_duration, m_delta));
}

Action* MoveBy::reverse() const
{
    return withTag(create(m_duration, -m_delta));
}

void MoveBy::startWithTarget(Node* target)
{
    MoveTo::startWithTarget(target);
    // Must follow the base call, which reads `m_start` from the node. A second run therefore
    // starts from where the node is then.
    m_end = m_start + m_delta;
}

JumpTo* JumpTo::create(float duration, const Vec2& end, float height, int jumps)
{
    return make<JumpTo>(duration, end, height, jumps);
}

bool JumpTo::init(float duration, const Vec2& end, float height, int jumps)
{
    m_height = height;
    m_jumps = jumps;
    return MoveTo::init(duration, end);
}

Action* JumpTo::clone() const
{
    return withTag(create(m_duration, m_end, m_height, m_jumps));
}

void JumpTo::update(float progress)
{
    // `arc` runs from 0 to 1 within each jump, and `4 * arc * (1 - arc)` is a parabola with its
    // top of 1 in the middle. With height 100 and 2 jumps, progress 0.125 gives arc 0.25 and a
    // height of 75; progress 0.25 gives the full 100. At progress 1 the arc is 0 again, so the
    // node lands exactly on its path.
    const float arc = std::fmod(progress * float(m_jumps), 1.0f);
    place(m_start.lerp(m_end, progress) + Vec2(0.0f, m_height * 4.0f * arc * (1.0f - arc)));
}

JumpBy* JumpBy::create(float duration, const Vec2& delta, float height, int jumps)
{
    return make<JumpBy>(duration, delta, height, jumps);
}

bool JumpBy::init(float duration, const Vec2& delta, float height, int jumps)
{
    m_delta = delta;
    // The end stays empty here, as it is known only when the action starts on a node.
    return JumpTo::init(duration, {}, height, jumps);
}

Action* JumpBy::clone() const
{
    return withTag(create(m_duration, m_delta, m_height, m_jumps));
}

Action* JumpBy::reverse() const
{
    // Only the way is turned round; the height keeps its sign, so the node still jumps to the same
    // side.
    return withTag(create(m_duration, -m_delta, m_height, m_jumps));
}

void JumpBy::startWithTarget(Node* target)
{
    JumpTo::startWithTarget(target);
    m_end = m_start + m_delta;
}

// Scale and rotation

ScaleTo* ScaleTo::create(float duration, float x, float y)
{
    return make<ScaleTo>(duration, x, y);
}

bool ScaleTo::init(float duration, float x, float y)
{
    m_end = {x, y};
    return initWithDuration(duration);
}

Action* ScaleTo::clone() const
{
    return withTag(create(m_duration, m_end.x, m_end.y));
}

void ScaleTo::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_start = {target->scaleX(), target->scaleY()};
}

// Unlike the moves, this sets the scale outright: what others change in the meantime is
// overwritten by the next update.
void ScaleTo::update(float progress)
{
    if (!m_target)
        return;
    const Vec2 scale = m_start.lerp(m_end, progress);
    // The plain setter where it will do: some nodes limit their scale in it.
    if (scale.x == scale.y)
        m_target->setScale(scale.x);
    else
        m_target->setScale(scale.x, scale.y);
}

ScaleBy* ScaleBy::create(float duration, float x, float y)
{
    return make<ScaleBy>(duration, x, y);
}

bool ScaleBy::init(float duration, float x, float y)
{
    m_factor = {x, y};
    return initWithDuration(duration);
}

Action* ScaleBy::clone() const
{
    return withTag(create(m_duration, m_factor.x, m_factor.y));
}

Action* ScaleBy::reverse() const
{
    // The inverse factor undoes the scaling: 2 becomes 0.5.
    return withTag(create(m_duration, 1.0f / m_factor.x, 1.0f / m_factor.y));
}

void ScaleBy::startWithTarget(Node* target)
{
    ScaleTo::startWithTarget(target);
    m_end = {m_start.x * m_factor.x, m_start.y * m_factor.y};
}

RotateTo* RotateTo::create(float duration, float degrees)
{
    return make<RotateTo>(duration, degrees);
}

bool RotateTo::init(float duration, float degrees)
{
    m_end = degrees;
    return initWithDuration(duration);
}

Action* RotateTo::clone() const
{
    return withTag(create(m_duration, m_end));
}

// From 350 to 10 degrees the remainder of -340 is 20, so the start becomes -10 and the node turns
// 20 degrees forward instead of 340 back.
void RotateTo::startWithTarget(Node* target)
{
    // An equal angle at most half a turn away from the end.
    begin(target, m_end - std::remainder(m_end - target->rotation(), 360.0f));
}

void RotateTo::begin(Node* target, float start)
{
    IntervalAction::startWithTarget(target);
    m_start = start;
    // The real angle of the node, not `start`: the two may differ by full turns, and `update`
    // would take that difference for a rotation made by others.
    m_last = target->rotation();
    m_others = 0.0f;
}

// Works like `MoveTo::place`: rotations made by others since the last update are collected and
// kept on top of the own angle.
void RotateTo::update(float progress)
{
    if (!m_target)
        return;
    m_others += m_target->rotation() - m_last;
    m_target->setRotation(mix(m_start, m_end, progress) + m_others);
    m_last = m_target ? m_target->rotation() : m_last;
}

RotateBy* RotateBy::create(float duration, float degrees)
{
    return make<RotateBy>(duration, degrees);
}

bool RotateBy::init(float duration, float degrees)
{
    m_delta = degrees;
    return initWithDuration(duration);
}

Action* RotateBy::clone() const
{
    return withTag(create(m_duration, m_delta));
}

Action* RotateBy::reverse() const
{
    return withTag(create(m_duration, -m_delta));
}

void RotateBy::startWithTarget(Node* target)
{
    // Starts from the angle as it is, without the shortest way of `RotateTo`: a delta of 720 makes
    // two full turns.
    m_end = target->rotation() + m_delta;
    begin(target, target->rotation());
}

// Fades and tints

FadeTo* FadeTo::create(float duration, uint8_t opacity)
{
    return make<FadeTo>(duration, opacity);
}

bool FadeTo::init(float duration, uint8_t opacity)
{
    m_end = opacity;
    return initWithDuration(duration);
}

Action* FadeTo::clone() const
{
    return withTag(create(m_duration, m_end));
}

void FadeTo::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_start = target->opacity();
}

void FadeTo::update(float progress)
{
    // Computed from the recorded start, so an opacity set by others lasts only until the next
    // update. From 255 to 0, progress 0.5 gives 127.
    if (m_target)
        m_target->setOpacity(mixByte(m_start, m_end, progress));
}

FadeIn* FadeIn::create(float duration)
{
    return make<FadeIn>(duration);
}

Action* FadeIn::clone() const
{
    return withTag(create(m_duration));
}

Action* FadeIn::reverse() const
{
    return withTag(FadeOut::create(m_duration));
}

FadeOut* FadeOut::create(float duration)
{
    return make<FadeOut>(duration);
}

Action* FadeOut::clone() const
{
    return withTag(create(m_duration));
}

Action* FadeOut::reverse() const
{
    return withTag(FadeIn::create(m_duration));
}

TintTo* TintTo::create(float duration, const Color3B& color)
{
    return make<TintTo>(duration, color);
}

bool TintTo::init(float duration, const Color3B& color)
{
    m_end = color;
    return initWithDuration(duration);
}

Action* TintTo::clone() const
{
    return withTag(create(m_duration, m_end));
}

void TintTo::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_start = target->color();
}

void TintTo::update(float progress)
{
    // The channels are mixed one by one, each cut off and clamped for itself.
    if (m_target)
        m_target->setColor({mixByte(m_start.r, m_end.r, progress), mixByte(m_start.g, m_end.g, progress),
                            mixByte(m_start.b, m_end.b, progress)});
}

// Delays, calls and switches

Delay* Delay::create(float duration)
{
    return make<Delay>(duration);
}

Action* Delay::clone() const
{
    return withTag(create(m_duration));
}

Call* Call::create(std::function<void()> function)
{
    // An empty function must not be wrapped: the lambda would count as filled, pass the check in
    // `update` and throw when it calls the empty one.
    if (!function)
        return createWithNode({});
    return createWithNode([function = std::move(function)](Node*) { function(); });
}

Call* Call::createWithNode(std::function<void(Node*)> function)
{
    Call* action = make<Call>();
    action->m_function = std::move(function);
    return action;
}

Action* Call::clone() const
{
    // The clone gets its own copy of the function, including what that has captured by value.
    return withTag(createWithNode(m_function));
}

void Call::update(float)
{
    if (m_function)
        m_function(m_target);
}

Show* Show::create()
{
    return make<Show>();
}

Action* Show::clone() const
{
    return withTag(create());
}

Action* Show::reverse() const
{
    return withTag(Hide::create());
}

void Show::update(float)
{
    if (m_target)
        m_target->setVisible(true);
}

Hide* Hide::create()
{
    return make<Hide>();
}

Action* Hide::clone() const
{
    return withTag(create());
}

Action* Hide::reverse() const
{
    return withTag(Show::create());
}

void Hide::update(float)
{
    if (m_target)
        m_target->setVisible(false);
}

RemoveSelf* RemoveSelf::create(bool cleanup)
{
    RemoveSelf* action = make<RemoveSelf>();
    action->m_cleanup = cleanup;
    return action;
}

Action* RemoveSelf::clone() const
{
    return withTag(create(m_cleanup));
}

// Nothing is read from the members after the removal, so it may stop this action on the way.
void RemoveSelf::update(float)
{
    if (m_target)
        m_target->removeFromParent(m_cleanup);
}

// Containers

Sequence* Sequence::create(const std::vector<Action*>& actions)
{
    return make<Sequence>(actions);
}

// Stores for each part the fraction of the total at which it ends. Lengths 1, 0 and 3 give running
// sums 1, 1 and 4, and so the ends 0.25, 0.25 and 1. A part without length ends where it begins.
// With a total of 0 all ends are 0, and the first update plays everything.
bool Sequence::init(const std::vector<Action*>& actions)
{
    m_actions = intervalsOf(actions);
    float total = 0.0f;
    for (const RefPtr<IntervalAction>& action : m_actions)
        m_ends.push_back(total += lengthOf(*action));
    for (float& end : m_ends)
        end = total > 0.0f ? end / total : 0.0f;
    return initWithDuration(total);
}

Action* Sequence::clone() const
{
    std::vector<Action*> clones;
    return turnAll(m_actions, &Action::clone, clones) ? withTag(create(clones)) : nullptr;
}

Action* Sequence::reverse() const
{
    std::vector<Action*> turned;
    if (!turnAll(m_actions, &Action::reverse, turned))
        return nullptr;
    // Both are needed to play backwards: each part is reversed, and the last one comes first.
    std::reverse(turned.begin(), turned.end());
    return withTag(create(turned));
}

// Starts no part yet. Each is started at its turn in `update`, so it reads the node as the parts
// before it left it.
void Sequence::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_current = 0;
    m_currentStarted = false;
    ++m_run;
}

void Sequence::stop()
{
    // Tells an `update` that is still on the stack that its run is over.
    ++m_run;
    // Only the current part can be running: earlier ones were stopped when they ended, later ones
    // have not started. The flag is cleared first so that a nested stop does not reach the part
    // twice.
    if (std::exchange(m_currentStarted, false))
        m_actions[m_current]->stop();
    IntervalAction::stop();
}

// Plays all parts that are due, in order, then the current one with its own progress. One long
// step can finish several parts; each still gets its start, its `update(1)` and its stop.
void Sequence::update(float progress)
{
    const unsigned run = m_run;
    while (m_current < m_actions.size())
    {
        IntervalAction& action = *m_actions[m_current];
        const float begin = m_current > 0 ? m_ends[m_current - 1] : 0.0f;
        const float end = m_ends[m_current];
        if (!std::exchange(m_currentStarted, true))
            action.startWithTarget(m_target);

        // A part without length is not made to wait: it runs in the same update in which the part
        // before it ends.
        if (end > begin && !isOver(progress, end))
        {
            // With ends 0.25 and 1, progress 0.5 puts the second part at 0.25 / 0.75, a third.
            // Only the first part may go below 0, since an ease that swings back must not take a
            // later part to before its start. The last part may exceed 1.
            const float own = (progress - begin) / (end - begin);
            action.update(m_current > 0 ? std::max(own, 0.0f) : own);
            return;
        }

        action.update(1.0f);
        // The call has stopped or restarted this sequence. Going on would stop a part of the new
        // run or advance its index.
        if (m_run != run)
            return;
        action.stop();
        m_currentStarted = false;
        ++m_current;
    }
}

Spawn* Spawn::create(const std::vector<Action*>& actions)
{
    return make<Spawn>(actions);
}

// As long as its longest part; without parts the length is 0.
bool Spawn::init(const std::vector<Action*>& actions)
{
    m_actions = intervalsOf(actions);
    float longest = 0.0f;
    for (const RefPtr<IntervalAction>& action : m_actions)
        longest = std::max(longest, lengthOf(*action));
    return initWithDuration(longest);
}

Action* Spawn::clone() const
{
    std::vector<Action*> clones;
    return turnAll(m_actions, &Action::clone, clones) ? withTag(create(clones)) : nullptr;
}

Action* Spawn::reverse() const
{
    std::vector<Action*> turned;
    return turnAll(m_actions, &Action::reverse, turned) ? withTag(create(turned)) : nullptr;
}

void Spawn::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    ++m_run;
    // Set before the parts are started, one flag for each, as `update` and `stop` rely on matching
    // indices.
    m_finished.assign(m_actions.size(), false);
    for (const RefPtr<IntervalAction>& action : m_actions)
        action->startWithTarget(target);
}

void Spawn::stop()
{
    ++m_run;
    // Parts that ended earlier had their stop in `update` and must not get a second one.
    for (size_t i = 0; i < m_finished.size(); ++i)
        if (!m_finished[i])
            m_actions[i]->stop();
    m_finished.clear();
    IntervalAction::stop();
}

void Spawn::update(float progress)
{
    const unsigned run = m_run;
    // The run is checked before each access: a stop from within a part empties `m_finished`, and
    // the index would then lie outside it.
    for (size_t i = 0; i < m_actions.size() && m_run == run; ++i)
    {
        if (m_finished[i])
            continue;
        IntervalAction& action = *m_actions[i];
        const float length = lengthOf(action);
        if (length > 0.0f && !isOver(progress, length / m_duration))
        {
            // Scales the common progress to the length of the part. With lengths 1 and 4, progress
            // 0.125 is half a unit of time, so the shorter part is at 0.5; at 0.25 it is over. The
            // longest part gets the progress unchanged.
            action.update(progress * m_duration / length);
            continue;
        }
        // Marked before the call, so that a nested update does not play the end of this part
        // again.
        m_finished[i] = true;
        action.update(1.0f);
        if (m_run == run)
            action.stop();
    }
}

Repeat* Repeat::create(Action* inner, unsigned times)
{
    return make<Repeat>(inner, times);
}

bool Repeat::init(Action* inner, unsigned times)
{
    m_inner = dynamic_cast<IntervalAction*>(inner);
    m_times = times;
    // The assert also guards the second half: without an inner action the length is not asked for
    // and `init` fails.
    return ENGINE_ASSERT(m_inner, "Repeat needs an action with a length") &&
           initWithDuration(lengthOf(*m_inner) * float(times));
}

Action* Repeat::clone() const
{
    Action* inner = m_inner->clone();
    return inner ? withTag(create(inner, m_times)) : nullptr;
}

Action* Repeat::reverse() const
{
    Action* inner = m_inner->reverse();
    return inner ? withTag(create(inner, m_times)) : nullptr;
}

void Repeat::startWithTarget(Node* target)
{
    // The inner action is started at once, unlike the parts of a sequence, even when `times` is 0.
    IntervalAction::startWithTarget(target);
    ++m_run;
    m_round = 0;
    m_inner->startWithTarget(target);
}

void Repeat::stop()
{
    ++m_run;
    m_inner->stop();
    IntervalAction::stop();
}

// Progress 0.5 of 3 rounds is 1.5 rounds: the first round gets its `update(1)`, the inner action
// is started again, and the second round stands at 0.5. An inner action without length plays all
// its rounds in a single update.
void Repeat::update(float progress)
{
    const unsigned run = m_run;
    while (m_round < m_times)
    {
        const bool isLast = m_round + 1 == m_times;
        const float rounds = progress * float(m_times);
        // The last round ends only at progress 1, so an ease that goes beyond 1 reaches the inner
        // action and can come back.
        if (!(isLast ? isOver(progress, 1.0f) : rounds >= float(m_round + 1)))
        {
            m_inner->update(rounds - float(m_round));
            return;
        }

        m_inner->update(1.0f);
        if (m_run != run)
            return;
        // Started anew without a stop in between, so a relative action continues from where the
        // round before ended. After the last round there is no restart; `stop` ends the inner
        // action.
        if (++m_round < m_times)
            m_inner->startWithTarget(m_target);
    }
}

RepeatForever* RepeatForever::create(Action* inner)
{
    return make<RepeatForever>(inner);
}

bool RepeatForever::init(Action* inner)
{
    m_inner = dynamic_cast<IntervalAction*>(inner);
    // The length is that of one round; `step` doesn't use it to come to an end.
    return ENGINE_ASSERT(m_inner, "RepeatForever needs an action with a length") &&
           initWithDuration(m_inner->duration());
}

Action* RepeatForever::clone() const
{
    Action* inner = m_inner->clone();
    return inner ? withTag(create(inner)) : nullptr;
}

Action* RepeatForever::reverse() const
{
    Action* inner = m_inner->reverse();
    return inner ? withTag(create(inner)) : nullptr;
}

void RepeatForever::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    ++m_run;
    m_inner->startWithTarget(target);
}

void RepeatForever::stop()
{
    ++m_run;
    m_inner->stop();
    IntervalAction::stop();
}

// Hands the time to the inner action and carries what is left over into the next round, so rounds
// don't drift. If a round of length 1 stands at 2.3 when it is done, 1.3 remains: one more full
// round is played and the next one gets 0.3. `m_done` is not touched here, so the action doesn't
// finish by itself.
void RepeatForever::step(float elapsed)
{
    constexpr float Shortest = 1e-5f; // rounds below that take a step each
    constexpr float MostRounds = 100; // after a longer leap only the last, unfinished one is played
    const unsigned run = m_run;
    m_inner->step(elapsed);
    while (m_run == run && m_inner->isDone())
    {
        const float length = m_inner->duration();
        // Must be read before the restart, which sets the elapsed time to 0. It can be slightly
        // negative, as an interval counts as done a little before its full length.
        float surplus = m_inner->elapsed() - length;
        m_inner->startWithTarget(m_target);
        // For a length near 0 the surplus would hardly shrink, and the loop could go on without
        // end.
        if (length <= Shortest || surplus <= 0.0f)
            return;
        if (surplus > MostRounds * length)
            surplus = std::fmod(surplus, length);
        m_inner->step(surplus);
    }
}

// Frames and values

Animate* Animate::create(Animation* animation)
{
    return make<Animate>(animation);
}

// Stores for each frame the fraction of a pass at which it appears. Delays of 1, 2 and 1 units
// give 0, 0.25 and 0.75. If the delays add up to 0, all frames are due at once and the last one is
// shown.
bool Animate::init(Animation* animation)
{
    if (!ENGINE_ASSERT(animation != nullptr, "Animate: argument Animation must be non-NULL"))
        return false;
    m_animation = animation;

    float total = 0.0f;
    for (const Animation::Frame& frame : animation->frames)
        total += frame.delayUnits;
    float before = 0.0f;
    for (const Animation::Frame& frame : animation->frames)
    {
        m_splitTimes.push_back(total > 0.0f ? before / total : 0.0f);
        before += frame.delayUnits;
    }
    return initWithDuration(animation->duration() * float(animation->loops));
}

Action* Animate::clone() const
{
    // The clone uses the same animation object; only the progress is its own.
    return withTag(create(m_animation.get()));
}

Action* Animate::reverse() const
{
    Animation* turned = Animation::create({m_animation->frames.rbegin(), m_animation->frames.rend()},
                                          m_animation->delayPerUnit, m_animation->loops);
    // Copied by hand, since `Animation::create` is not given this setting.
    turned->restoreOriginalFrame = m_animation->restoreOriginalFrame;
    return withTag(create(turned));
}

void Animate::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_nextFrame = 0;
    m_executedLoops = 0;
    // On a node that is no sprite the action runs through its time without showing anything.
    const auto* sprite = dynamic_cast<Sprite*>(target);
    m_originalFrame = sprite && m_animation->restoreOriginalFrame ? sprite->frame() : nullptr;
}

void Animate::stop()
{
    auto* sprite = dynamic_cast<Sprite*>(m_target);
    if (sprite && m_originalFrame)
        sprite->setFrame(m_originalFrame.get());
    m_originalFrame.reset();
    // Comes last because it clears `m_target`, which is needed to put the original frame back.
    IntervalAction::stop();
}

void Animate::update(float progress)
{
    auto* sprite = dynamic_cast<Sprite*>(m_target);
    if (!sprite)
        return;

    // Progress 1 is the end of the last pass. Calculated like the rest it would be the start of a
    // further one and show the first frame again.
    float inPass = 1.0f;
    if (progress < 1.0f)
    {
        // With 2 loops, progress 0.6 is 1.2 passes: pass 1, at about 0.2 of it. Negative progress
        // from an ease is cut off first, as it can't be converted to an unsigned number.
        const float passes = std::max(progress, 0.0f) * float(m_animation->loops);
        const auto pass = unsigned(passes);
        // Only a later pass begins again with the first frame. When an ease swings back, the
        // frames stay as they are.
        if (pass > m_executedLoops)
        {
            m_executedLoops = pass;
            m_nextFrame = 0;
        }
        inPass = passes - float(pass);
    }

    // Only the last frame that is due: nobody sees those before it.
    const int next = m_nextFrame;
    while (m_nextFrame < int(m_splitTimes.size()) && m_splitTimes[size_t(m_nextFrame)] <= inPass)
        ++m_nextFrame;
    // No new frame is due, so the sprite is left alone and a frame set by others stays until the
    // next change.
    if (m_nextFrame == next)
        return;
    // `m_nextFrame` already points behind the frame that is due, hence the 1. An entry without a
    // sprite frame leaves the previous picture in place.
    if (SpriteFrame* frame = m_animation->frames[size_t(m_nextFrame) - 1].frame.get())
        sprite->setFrame(frame);
}

Tween* Tween::create(float duration, const std::string& key, float from, float to)
{
    return make<Tween>(duration, key, from, to);
}

bool Tween::init(float duration, const std::string& key, float from, float to)
{
    m_key = key;
    m_from = from;
    m_to = to;
    return initWithDuration(duration);
}

Action* Tween::clone() const
{
    return withTag(create(m_duration, m_key, m_from, m_to));
}

Action* Tween::reverse() const
{
    return withTag(create(m_duration, m_key, m_to, m_from));
}

// Reads nothing from the node: each value comes from the two given ends, and the node gets it
// together with the key. Progress outside 0 to 1 is not clamped, so an ease can hand over values
// beyond the ends.
void Tween::update(float progress)
{
    if (m_target)
        m_target->updateTweenAction(mix(m_from, m_to, progress), m_key);
}

} // namespace engine
