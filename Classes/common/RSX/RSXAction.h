#pragma once

#include "engine/action/Action.h"
#include "engine/base/Geometry.h"

#include <memory>

namespace RSX
{
struct AnimationLink;
struct CachedAnimation;

/// Moves, turns, scales and tints any node as a clip does with its first picture, on top of how the node stands and of
/// what other actions do. Thirty ticks a second.
class ClipAction : public engine::IntervalAction
{
public:
    /// Null: a clip has no way back.
    engine::Action* reverse() const override;
    void startWithTarget(engine::Node* target) override;

protected:
    /// Replaces what the last frame did to the target.
    void Place(const engine::AffineTransform& matrix);
    /// The number of the frame that a clip of `frameCount` frames shows at a progress from 0 to 1.
    static size_t FrameAt(float progress, size_t frameCount);

private:
    // As applied by the last frame; angles in degrees.
    engine::Vec2 m_lastPosition;
    engine::Vec2 m_lastSkew;
    engine::Vec2 m_lastScale;
};

class Action final : public ClipAction
{
public:
    /// Null when there is no such clip.
    static Action* create(const AnimationLink& link);
    bool Init(const AnimationLink& link);
    bool Init(std::shared_ptr<CachedAnimation> animation);

    engine::Action* clone() const override;
    void update(float progress) override;

private:
    std::shared_ptr<CachedAnimation> m_animation;
};
} // namespace RSX
