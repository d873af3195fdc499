/*
 * Gives nodes their entrances: each is put into its starting state at once and brought back by
 * actions after a delay. The values to come back to are mostly taken from the node as it stands,
 * so its layout has to be finished before the call.
 */
#include "dialogs/vorlaith/citadel/CitadelMotions.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/scene/NodeUtils.h"

using namespace engine;
using motion::After;
using motion::Target;

namespace
{
constexpr float c_rolledHeight = 90;
constexpr float c_giftScale = 0.3f;
} // namespace

void citadel::PopIn(Target node, float factor, float delay, float duration)
{
    motion::FadeIn(node, delay, duration);
    node->runAction(After(delay, easeBackInOut(motion::ScaleBack(node, factor, duration))));
}

void citadel::RiseFrom(Target node, float y, float delay, float duration)
{
    Action* back = motion::MoveBack(node, {node->positionX(), y}, duration);
    node->runAction(After(delay, easeElasticOut(back, c_elasticPeriod)));
}

void citadel::Unroll(Target panel, float height, float delay, float duration)
{
    const float width = panel->contentSize().width;
    // Only the height changes; the panel waits hidden at its rolled height and is shown when the
    // delay ends.
    panel->setContentSize({width, c_rolledHeight});
    panel->setVisible(false);
    panel->runAction(Sequence::create(Delay::create(delay), Show::create(),
                                      easeInOut(Unwrap::create(duration, height, c_rolledHeight, width, width), 2)));
}

void citadel::ShowAfter(Target node, float delay, float duration)
{
    node->setVisible(false);
    // Without this the node would flash up fully opaque at Show, before the fade begins.
    node->setOpacity(0);
    node->runAction(Sequence::create(Delay::create(delay), Show::create(), FadeIn::create(duration)));
}

void citadel::FlyIn(Target node, const Vec2& from, const Vec2& to, float delay, float duration)
{
    // Reads the scale before it is reduced to 0.3 below; otherwise the gift would never grow.
    Action* grow = ScaleTo::create(duration, node->scaleX(), node->scaleY());
    Action* move = MoveTo::create(duration, to); // before the node leaves that place
    node->setPosition(from);
    node->setScale(c_giftScale);
    RecursiveSetOpacity(node, 0);
    node->runAction(
        After(delay, Spawn::create(easeInOut(move, 3), easeIn(grow, 3), RecursiveFadeTo::create(duration, 255))));
}
