#pragma once

#include "engine/action/Action.h"
#include "engine/base/Geometry.h"

#include <memory>

namespace RSX
{
struct AnimationLink;
struct CachedAnimation;

/// Moves, turns, scales and tints any node as a clip does with its first picture, on top of how the node stands and of
/// what other actions do. Thirty frames a second.
class Action final : public engine::IntervalAction
{
public:
    /// Null when there is no such clip.
    static Action* create(const AnimationLink& link);
    bool Init(const AnimationLink& link);
    bool Init(std::shared_ptr<CachedAnimation> animation);

    engine::Action* clone() const override;
    /// Null: a clip has no way back.
    engine::Action* reverse() const override;
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

private:
    std::shared_ptr<CachedAnimation> m_animation;
    // As applied by the last frame; angles in degrees.
    engine::Vec2 m_lastPosition;
    engine::Vec2 m_lastSkew;
    engine::Vec2 m_lastScale;
};
} // namespace RSX
