/*
 * Interpolates a node's scale and place together over a set time, and offers an easing that mixes
 * a circular start with an even run.
 */
#include "Crusade/map/ZoomOnPosAction.h"

ZoomOnPosAction* ZoomOnPosAction::Create(float duration, const engine::Vec2& position, float scale)
{
    auto* action = engine::make<ZoomOnPosAction>();
    action->Init(duration, position, scale);
    return action;
}

bool ZoomOnPosAction::Init(float duration, const engine::Vec2& position, float scale)
{
    m_endPosition = position;
    m_endScale = scale;
    return initWithDuration(duration);
}

engine::Action* ZoomOnPosAction::clone() const
{
    return withTag(Create(duration(), m_endPosition, m_endScale));
}

void ZoomOnPosAction::startWithTarget(engine::Node* target)
{
    IntervalAction::startWithTarget(target);
    if (!target)
        return;
    // Read at the start and not at creation, so the flight begins wherever the node is by then.
    m_startPosition = target->position();
    m_startScale = target->scale();
    update(0);
}

void ZoomOnPosAction::update(float progress)
{
    if (!target())
        return;
    // In this order: how far a map may be moved depends on its scale.
    target()->setScale(m_startScale + (m_endScale - m_startScale) * progress);
    target()->setPosition(m_startPosition.lerp(m_endPosition, progress));
}

engine::EaseAction* EaseCircleInWithSpeed::create(engine::Action* inner, float speed)
{
    // A weighted mean of both curves: halfway, circleIn gives about 0.13, and a speed of 0.5 lifts
    // that to about 0.32. The ends stay at 0 and 1.
    return engine::EaseAction::create(
        inner, [speed](float time) { return engine::ease::circleIn(time) * (1 - speed) + speed * time; });
}
