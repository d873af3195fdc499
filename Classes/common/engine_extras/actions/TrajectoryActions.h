#pragma once

#include "engine/action/Action.h"

// How missiles and loot fly. Each action leads a node over a given way, on a path of its own, and turns it where it
// flies. They change place and rotation by differences, so what else moves or turns the node adds up.

/// The part that all paths share. `shape` is the one number that each kind reads in its own way.
class TrajectoryAction : public engine::IntervalAction
{
public:
    bool init(float duration, const engine::Vec2& delta, float shape);
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

protected:
    /// The offset from the start at a progress from 0 to 1; at 1 it is the whole way.
    virtual engine::Vec2 OffsetAt(float progress) = 0;
    virtual float FirstHeading() const = 0;
    /// Called after each step. Turns the node along it.
    virtual void Steer(const engine::Vec2& step, float progress);
    void TurnTo(float heading);
    /// Clockwise degrees, as nodes are rotated.
    static float HeadingOf(const engine::Vec2& direction);

    engine::Vec2 m_delta;
    float m_shape = 0;
    float m_heading = 0;

private:
    engine::Vec2 m_offset; // of the last update
};

/// Gives a kind its `Create`, copies, and the reverse: the same way, on the other side.
template <class T, class Base = TrajectoryAction>
class TrajectoryOf : public Base
{
public:
    static T* Create(float duration, const engine::Vec2& delta, float shape)
    {
        return engine::make<T>(duration, delta, shape);
    }
    engine::Action* clone() const override
    {
        return this->withTag(Create(this->m_duration, this->m_delta, this->m_shape));
    }
    engine::Action* reverse() const override
    {
        return this->withTag(Create(this->m_duration, this->m_delta, -this->m_shape));
    }
};

/// A throw; `shape` is the gravity.
class GravityCurveAction : public TrajectoryOf<GravityCurveAction>
{
protected:
    engine::Vec2 OffsetAt(float progress) override;
    float FirstHeading() const override;
};

/// A throw that only steers at first, and then keeps spinning, slower and slower.
class JetThrustTrajectoryAction : public TrajectoryOf<JetThrustTrajectoryAction, GravityCurveAction>
{
public:
    void startWithTarget(engine::Node* target) override;

protected:
    void Steer(const engine::Vec2& step, float progress) override;

private:
    float m_turn = 0; // degrees of the last update
};

/// Straight up by `shape`, then straight to the end, at one speed.
class RiseTrajectoryAction : public TrajectoryOf<RiseTrajectoryAction>
{
protected:
    engine::Vec2 OffsetAt(float progress) override;
    float FirstHeading() const override;
};

/// Out to one side and then to the other, at random; `shape` is how wide, for each second of flight.
class RandomCurveTrajectoryAction : public TrajectoryOf<RandomCurveTrajectoryAction>
{
public:
    bool init(float duration, const engine::Vec2& delta, float shape);

protected:
    engine::Vec2 OffsetAt(float progress) override;
    float FirstHeading() const override;

private:
    engine::Vec2 m_side; // the widest point of the first half
};

/// Ten straight pieces a second with random corners; `shape` is how wide.
class ZigzagTrajectoryAction : public TrajectoryOf<ZigzagTrajectoryAction>
{
public:
    void startWithTarget(engine::Node* target) override;

protected:
    engine::Vec2 OffsetAt(float progress) override;
    float FirstHeading() const override;
    void Steer(const engine::Vec2&, float) override {}

private:
    void NextCorner();

    int m_pieces = 1;
    int m_piece = 0; // that the node is on, from 1
    engine::Vec2 m_from;
    engine::Vec2 m_to;
};

/// A bump from 0 over ±height in the middle and back to 0, for x from 0 to 1.
float CalcParab(int height, float x, bool up);
