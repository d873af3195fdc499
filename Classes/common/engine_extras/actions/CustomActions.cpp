/*
 * Offers actions that turn a progress from 0 to 1 into a size, number, opacity, clipping region or
 * callback, and helpers that combine or spread actions. Most store their ends when created and
 * compute each value afresh from the progress, so no error builds up over the frames. The fade and
 * the clipping action read their start from the target when they begin, so the same action can
 * start from different states.
 */
#include "common/engine_extras/actions/CustomActions.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/Sprite.h"
#include "engine/text/Label.h"

using engine::Action;
using engine::Node;
using engine::Sprite;

// Takes the end before the start and height before width, while Size takes width first.
Unwrap* Unwrap::create(float duration, float endHeight, float startHeight, float endWidth, float startWidth)
{
    return engine::make<Unwrap>(duration, engine::Size(endWidth, endHeight), engine::Size(startWidth, startHeight));
}

bool Unwrap::init(float duration, const engine::Size& end, const engine::Size& start)
{
    m_start = start;
    m_end = end;
    return initWithDuration(duration);
}

Action* Unwrap::clone() const
{
    return withTag(engine::make<Unwrap>(m_duration, m_end, m_start));
}

Action* Unwrap::reverse() const
{
    // Swapping the ends is enough, since both are fixed at creation and nothing is read from the
    // target.
    return withTag(engine::make<Unwrap>(m_duration, m_start, m_end));
}

void Unwrap::update(float progress)
{
    // A width from 100 to 300 is 150 at progress 0.25.
    if (m_target)
        m_target->setContentSize(m_start + (m_end - m_start) * progress);
}

bool NumberUpBase::init(float duration, int start, int end)
{
    // Only warns: the action still runs for its whole duration, but `update` sets no value.
    if (start == end)
        LoggerDoLog(ILogger::Warning, "Dialog", "NumberUp action created with no range!");
    m_startValue = start;
    m_endValue = end;
    return initWithDuration(duration);
}

void NumberUpBase::update(float progress)
{
    // The difference is taken in double because it can exceed an int, as from -2000000000 to
    // 2000000000. The fraction is cut off: 0 to 10 at 0.37 gives 3.
    if (m_target && m_startValue != m_endValue)
        SetValue(int(m_startValue + int64_t(progress * (double(m_endValue) - m_startValue))));
}

NumberUp* NumberUp::create(float duration, int start, int end)
{
    return engine::make<NumberUp>(duration, start, end);
}

Action* NumberUp::clone() const
{
    return withTag(create(m_duration, m_startValue, m_endValue));
}

Action* NumberUp::reverse() const
{
    return withTag(create(m_duration, m_endValue, m_startValue));
}

void NumberUp::startWithTarget(Node* target)
{
    NumberUpBase::startWithTarget(target);
    // Cast once here, so that SetValue needn't do it for each new number.
    m_label = dynamic_cast<engine::Label*>(target);
    QX_ASSERT(m_label != nullptr, "You can only number up Labels!");
}

void NumberUp::SetValue(int value)
{
    UpdateLabel(m_label, utils::string::toStringGrouped(value));
}

RecursiveFadeTo* RecursiveFadeTo::create(float duration, uint8_t opacity)
{
    return engine::make<RecursiveFadeTo>(duration, opacity);
}

bool RecursiveFadeTo::init(float duration, uint8_t opacity)
{
    m_end = opacity;
    return initWithDuration(duration);
}

Action* RecursiveFadeTo::clone() const
{
    return withTag(create(m_duration, m_end));
}

void RecursiveFadeTo::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    // Reads the target's opacity alone. Children with another opacity don't influence the values
    // that `update` hands on.
    m_start = target->opacity();
}

void RecursiveFadeTo::update(float progress)
{
    // The difference is negative when fading out: 200 to 50 at 0.5 gives 125.
    RecursiveSetOpacity(m_target, uint8_t(float(m_start) + float(m_end - m_start) * progress));
}

ProgressAnimation* ProgressAnimation::create(Callback callback, int64_t start, int64_t end, float duration)
{
    auto* action = engine::make<ProgressAnimation>(duration);
    action->m_callback = std::move(callback);
    action->m_start = start;
    action->m_end = end;
    return action;
}

void ProgressAnimation::update(float progress)
{
    if (!m_callback)
        return;
    // Subtracting as doubles avoids an overflow between distant ends, but a double holds whole
    // numbers exactly only up to 2^53. From 0 to 1000, progress 0.25 gives 250.
    const double way = (double(m_end) - double(m_start)) * progress;
    m_callback(progress == 1 ? m_end : m_start + int64_t(way)); // the end must be exact
}

FuncAnimation* FuncAnimation::create(Callback callback, float duration)
{
    auto* action = engine::make<FuncAnimation>(duration);
    action->m_callback = std::move(callback);
    return action;
}

Action* FuncAnimation::clone() const
{
    return withTag(create(m_callback, m_duration));
}

void FuncAnimation::update(float progress)
{
    if (m_callback)
        m_callback(progress);
}

// Runs past the end and comes back. `s` goes from -1 to 0, so the curve starts at 0 and ends at 1
// for any parameter. With 1.7 it is already at 1.0875 halfway, so the inner action must cope with
// progress above 1; with 0 it never overshoots.
engine::EaseAction* EaseBackOutWithParam::create(Action* inner, float parameter)
{
    return engine::EaseAction::create(inner, [parameter](float t) {
        const float s = t - 1;
        return s * s * ((parameter + 1) * s + parameter) + 1;
    });
}

ClippingRegionAction* ClippingRegionAction::Create(float duration, const engine::Rect& end)
{
    auto* action = engine::make<ClippingRegionAction>(duration);
    action->m_end = end;
    return action;
}

// Takes the region the node has now as the start. On a target of another type `m_node` is null,
// and `update` then does nothing.
void ClippingRegionAction::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_node = dynamic_cast<engine::ClippingRectNode*>(target);
    if (QX_ASSERT(m_node != nullptr, "ClippingRegionAction only for actions"))
        m_start = m_node->clippingRegion();
}

void ClippingRegionAction::update(float progress)
{
    if (!m_target || !m_node)
        return;
    // Origin and size are blended separately, so the region can move and grow at once: a width
    // from 100 to 200 is 150 halfway.
    const engine::Vec2 size = engine::Vec2(m_start.size()).lerp(engine::Vec2(m_end.size()), progress);
    m_node->setClippingRegion({m_start.origin().lerp(m_end.origin(), progress), engine::Size(size)});
}

AnimateExt* AnimateExt::create(engine::Animation* animation, int startFrame)
{
    auto* action = engine::make<AnimateExt>(animation);
    if (action)
        action->m_nextFrame = startFrame;
    return action;
}

// Half the time goes each way: a duration of 1 fades for 0.5 and returns for 0.5. It ends at full
// opacity, whatever the node had before.
Action* CreateFadeAction(float duration, uint8_t opacity)
{
    return engine::Sequence::create(engine::FadeTo::create(duration / 2, opacity),
                                    engine::FadeTo::create(duration / 2, 255));
}

Action* CreateInfiniteFadeAction(float duration, uint8_t opacity)
{
    // The first round starts from the node's present opacity, each later one from 255.
    return engine::RepeatForever::create(CreateFadeAction(duration, opacity));
}

// Ends at scale 1, so a node that had another scale doesn't get it back.
Action* CreateZoomAction(float duration, float scale)
{
    return engine::Sequence::create(engine::ScaleTo::create(duration / 2, scale),
                                    engine::ScaleTo::create(duration / 2, 1));
}

namespace
{
// Finds direct children only, not sprites deeper down. The list holds its own references, so a
// loop over it stays valid even if the children change meanwhile.
std::vector<engine::RefPtr<Sprite>> SpritesBelow(const Sprite& sprite)
{
    std::vector<engine::RefPtr<Sprite>> result;
    for (const engine::RefPtr<Node>& child : sprite.children())
        if (auto* below = dynamic_cast<Sprite*>(child.get()))
            result.push_back(below);
    return result;
}
} // namespace

// Each child gets a clone, because an action keeps a single target; the sprite itself gets the
// original. Children are passed over when the action can't be cloned.
void ApplyActionToFamily(Action* action, Sprite* sprite)
{
    for (const engine::RefPtr<Sprite>& below : SpritesBelow(*sprite))
        if (Action* copy = action->clone())
            below->runAction(copy);
    sprite->runAction(action);
}

void StopActionsInFamily(Sprite* sprite)
{
    for (const engine::RefPtr<Sprite>& below : SpritesBelow(*sprite))
        below->stopAllActions();
    sprite->stopAllActions();
}

// Shows the first frame from the start, also during the delay, and removes itself after the last.
// Null when there are no frames or the first has no picture; the animation itself must not be
// null.
Sprite* SpriteWithAnimation(engine::Animation* animation, float delay)
{
    engine::SpriteFrame* first = animation->frames.empty() ? nullptr : animation->frames[0].frame.get();
    Sprite* sprite = first ? Sprite::createWithFrame(first) : nullptr;
    if (!sprite)
        return nullptr;
    sprite->runAction(engine::Sequence::create(delay > 0 ? engine::Delay::create(delay) : nullptr,
                                               engine::Animate::create(animation), engine::RemoveSelf::create()));
    return sprite;
}
