/*
 * Leads a node along a path by adding the change of the path's offset since the last update to its
 * position, and the change of heading to its rotation. Each update asks the kind's OffsetAt for
 * the new offset and then hands the step to Steer. The start clears the offset and heading and
 * asks for FirstHeading, so a kind must prepare whatever these need before it calls the base's
 * start.
 */
#include "common/engine_extras/actions/TrajectoryActions.h"

#include "common/utils/MathUtils.h"
#include "common/utils/Random.h"

#include <algorithm>
#include <cmath>

using engine::Node;
using engine::Vec2;

float CalcParab(int height, float x, bool up)
{
    // Maps x from 0..1 to -1..1. With height 8 and x 0.25, s is -0.5 and the result 0.75 * 8 = 6.
    const float s = 2 * x - 1;
    return (1 - s * s) * float(up ? height : -height);
}

bool TrajectoryAction::init(float duration, const Vec2& delta, float shape)
{
    m_delta = delta;
    m_shape = shape;
    return initWithDuration(duration);
}

void TrajectoryAction::startWithTarget(Node* target)
{
    IntervalAction::startWithTarget(target);
    m_offset = {};
    // From 0, the first TurnTo adds the whole first heading to the node's own rotation.
    m_heading = 0;
    TurnTo(FirstHeading());
}

void TrajectoryAction::update(float progress)
{
    if (!m_target)
        return;
    const Vec2 offset = OffsetAt(progress);
    const Vec2 step = offset - m_offset;
    m_offset = offset;
    m_target->setPosition(m_target->position() + step);
    Steer(step, progress);
}

void TrajectoryAction::Steer(const Vec2& step, float)
{
    // A zero step has no direction, so the heading stays.
    if (step != Vec2())
        TurnTo(HeadingOf(step));
}

void TrajectoryAction::TurnTo(float heading)
{
    m_target->setRotation(m_target->rotation() + heading - m_heading);
    m_heading = heading;
}

float TrajectoryAction::HeadingOf(const Vec2& direction)
{
    return -FastArctg(direction.y, direction.x);
}

// Throws

Vec2 GravityCurveAction::OffsetAt(float progress)
{
    const float time = m_duration * progress;
    // The added term is 0 at both ends. With duration 2 and shape 100 it is 50 * 1 * 1 = 50 at
    // half way.
    return {m_delta.x * progress, m_delta.y * progress + m_shape / 2 * time * (m_duration - time)};
}

float GravityCurveAction::FirstHeading() const
{
    return HeadingOf({m_delta.x, m_delta.y + m_shape * m_duration / 2});
}

void JetThrustTrajectoryAction::startWithTarget(Node* target)
{
    m_turn = 0;
    TrajectoryOf::startWithTarget(target);
}

void JetThrustTrajectoryAction::Steer(const Vec2& step, float progress)
{
    constexpr float steeredPart = 0.4f;
    constexpr float mostTurn = 2;
    constexpr float kept = 0.95f;
    // A last steered turn of 5 degrees is followed by 1.9, then 1.805, and so on with each update.
    if (progress < steeredPart && step != Vec2())
        m_turn = HeadingOf(step) - m_heading;
    else
        m_turn = std::min(m_turn, mostTurn) * kept;
    TurnTo(m_heading + m_turn);
}

// The rise

Vec2 RiseTrajectoryAction::OffsetAt(float progress)
{
    const Vec2 top(0, m_shape);
    const float up = std::abs(m_shape);
    // Progress is measured in length, which keeps the speed even. With shape 30 and a way of (40,
    // 0) the whole is 80; at 0.5 the node is 10 of 50 along the second leg, at (8, 24).
    const float whole = up + top.distance(m_delta);
    const float done = whole * progress;
    if (done < up)
        return top * (done / up);
    return whole > up ? top.lerp(m_delta, (done - up) / (whole - up)) : top;
}

float RiseTrajectoryAction::FirstHeading() const
{
    return 1.57f; // degrees, like all headings
}

// The random curve

bool RandomCurveTrajectoryAction::init(float duration, const Vec2& delta, float shape)
{
    const float width = duration * shape;
    const bool side = RandRange(0, 10) < 5;
    // A narrower curve has no room for a whole number, and m_side stays zero: a straight flight.
    if (const int most = int(width * 0.5f); most >= 1)
    {
        const int x = RandRange(int(width * 0.15f), most);
        const int y = RandRange(int(width * 0.25f), int(width));
        m_side = Vec2(float(x), float(y)) * (side ? 1.0f : -1.0f);
    }
    return TrajectoryOf::init(duration, delta, shape);
}

Vec2 RandomCurveTrajectoryAction::OffsetAt(float progress)
{
    const bool isFirstHalf = progress <= 0.5f;
    // Adds m_side in full at a quarter of the way and takes it off in full at three quarters.
    return m_delta * progress + m_side * CalcParab(1, isFirstHalf ? 2 * progress : 2 * progress - 1, isFirstHalf);
}

float RandomCurveTrajectoryAction::FirstHeading() const
{
    constexpr float early = 0.01f;
    return HeadingOf(m_delta * early + m_side * CalcParab(1, 2 * early, true));
}

// The zigzag

void ZigzagTrajectoryAction::startWithTarget(Node* target)
{
    constexpr float piecesPerSecond = 10;
    m_pieces = std::max(1, int(m_duration * piecesPerSecond + 0.51f));
    m_piece = 0;
    m_to = {};
    // Must come before the base's start, whose FirstHeading reads m_from and m_to.
    NextCorner();
    TrajectoryOf::startWithTarget(target);
}

void ZigzagTrajectoryAction::NextCorner()
{
    ++m_piece;
    m_from = m_to;
    m_to = m_delta * (float(m_piece) / float(m_pieces));
    // The last corner gets no random part, so the flight ends exactly at m_delta.
    if (m_piece < m_pieces)
        m_to.y += RandF(m_shape);
}

Vec2 ZigzagTrajectoryAction::OffsetAt(float progress)
{
    const float done = progress * float(m_pieces);
    // A long frame can pass several corners.
    while (done > float(m_piece) && m_piece < m_pieces)
    {
        NextCorner();
        TurnTo(HeadingOf(m_to - m_from));
    }
    return m_from.lerp(m_to, done - float(m_piece - 1));
}

float ZigzagTrajectoryAction::FirstHeading() const
{
    return HeadingOf(m_to - m_from);
}
