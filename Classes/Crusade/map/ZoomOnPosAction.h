#pragma once

#include "engine/action/Ease.h"

/// Moves and scales a node at the same time: the flights of the sea map's camera.
class ZoomOnPosAction final : public engine::IntervalAction
{
public:
    static ZoomOnPosAction* Create(float duration, const engine::Vec2& position, float scale);
    bool Init(float duration, const engine::Vec2& position, float scale);

    std::string description() const override { return "ZoomOnPosAction"; }
    engine::Action* clone() const override;
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

private:
    engine::Vec2 m_startPosition;
    engine::Vec2 m_endPosition;
    float m_startScale = 1;
    float m_endScale = 1;
};

/// Starts slowly and ends fast, the less so the nearer the speed is to 1, where time runs evenly.
struct EaseCircleInWithSpeed
{
    /// Null without an inner action.
    static engine::EaseAction* create(engine::Action* inner, float speed);
};
