/*
 * Builds the actions for small movements. Some functions run them on the node themselves; After,
 * ScaleBack and MoveBack only return an action, which does nothing until the caller runs it. Apart
 * from Restart, none stops what already runs on the node.
 */
#include "dialogs/vorlaith/widgets/Motions.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/NodeUtils.h"

using engine::Action;

namespace motion
{
Action* After(float delay, Action* action)
{
    return engine::Sequence::create(engine::Delay::create(delay), action);
}

Action* After(float delay, std::function<void()> function)
{
    return After(delay, engine::Call::create(std::move(function)));
}

void Restart(Target node, Action* action)
{
    node->stopAllActions();
    node->runAction(action);
}

void FadeIn(Target node, float delay, float duration, uint8_t opacity)
{
    node->setOpacity(0);
    node->runAction(After(delay, engine::FadeTo::create(duration, opacity)));
}

void FadeInAll(Target node, float delay, float duration)
{
    // The goal below is 255 whatever the opacity was before, so a node that was half clear ends
    // opaque.
    RecursiveSetOpacity(node, 0);
    node->runAction(After(delay, RecursiveFadeTo::create(duration, 255)));
}

void Spin(Target node, float period)
{
    node->runAction(engine::RepeatForever::create(engine::RotateBy::create(std::abs(period), period < 0 ? -360 : 360)));
}

void Bump(Target node, float factor, float up, float down)
{
    // The scale to return to is read at this call, not when the shrinking begins, so call it while
    // the node has its resting scale.
    node->runAction(engine::Sequence::create(engine::ScaleBy::create(up, factor),
                                             engine::ScaleTo::create(down, node->scaleX(), node->scaleY())));
}

Action* ScaleBack(Target node, float factor, float duration)
{
    // Has to be made before the node changes, as it takes the present scale for its goal. From 0.5
    // with a factor of 2, the node jumps to 1 and the action leads back to 0.5.
    Action* back = engine::ScaleTo::create(duration, node->scaleX(), node->scaleY());
    node->setScale(node->scaleX() * factor, node->scaleY() * factor);
    return back;
}

Action* MoveBack(Target node, const engine::Vec2& from, float duration)
{
    Action* back = engine::MoveTo::create(duration, node->position());
    node->setPosition(from);
    return back;
}
} // namespace motion
