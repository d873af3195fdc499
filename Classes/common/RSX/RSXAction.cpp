/*
 * Plays a cached clip on a node by following the first picture or marker of each frame. The
 * placement isn't set outright: Place takes off what the last frame added and puts on what the new
 * one asks for, so the m_last values must match what was really applied. startWithTarget clears
 * them before it shows the first frame. Clones share the cached animation and don't take over
 * these values.
 */
#include "common/RSX/RSXAction.h"

#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXModelCache.h"
#include "common/RSX/TintHelper.h"
#include "common/utils/Assert.h"

#include <cmath>

namespace
{
constexpr float c_frameDelay = 1.0f / 30.0f;
constexpr float c_toDegrees = -57.29578f; // nodes turn clockwise

/// Replaces the last frame's factor by the new one. A frame of scale 0 can't be undone.
float Rescale(float current, float last, float now)
{
    // With the node at 3, a last factor of 1.5 and a new one of 2, the result is 4: the 2 that
    // came from elsewhere is kept.
    return last != 0 ? now * (current / last) : current;
}
} // namespace

namespace RSX
{
engine::Action* ClipAction::reverse() const
{
    QX_ASSERT(false, "RSXAction::reverse(): Not implemented!");
    return nullptr;
}

void ClipAction::startWithTarget(engine::Node* target)
{
    IntervalAction::startWithTarget(target);
    m_lastPosition = m_lastSkew = {};
    m_lastScale = {1, 1};
    update(0);
}

size_t ClipAction::FrameAt(float progress, size_t frameCount)
{
    // Rounds to the nearest: of 10 frames, 0.5 gives 5 and 1 gives 9. A negative result turns into
    // frameCount, which update takes as no frame.
    const float frame = float(frameCount - 1) * progress + 0.5f;
    return frame >= 0 ? size_t(frame) : frameCount;
}

void ClipAction::Place(const engine::AffineTransform& m)
{
    engine::Node& node = *target();
    const engine::Vec2 position(m.tx, m.ty);
    node.setPosition(node.position() + position - m_lastPosition);
    m_lastPosition = position;

    const engine::Vec2 skew(std::atan2(-m.c, m.d) * c_toDegrees, std::atan2(m.b, m.a) * c_toDegrees);
    node.setSkew(node.skewX() + skew.x - m_lastSkew.x, node.skewY() + skew.y - m_lastSkew.y);
    m_lastSkew = skew;

    // Lengths are never negative, so mirroring comes through the angles: a = -1 with b = 0 gives a
    // skewY of -180 and a scale of 1.
    const engine::Vec2 scale(std::hypot(m.a, m.b), std::hypot(m.c, m.d));
    node.setScale(Rescale(node.scaleX(), m_lastScale.x, scale.x), Rescale(node.scaleY(), m_lastScale.y, scale.y));
    m_lastScale = scale;
}

Action* Action::create(const AnimationLink& link)
{
    return engine::makeWith<Action>([&](Action& action) { return action.Init(link); });
}

bool Action::Init(const AnimationLink& link)
{
    const std::shared_ptr<AnimationCache> model = ModelCache::Instance().GetModel(link.model, false, true);
    return model && model->IsReady() && Init(model->GetAnimation(link.clip));
}

bool Action::Init(std::shared_ptr<CachedAnimation> animation)
{
    m_animation = std::move(animation);
    return m_animation && initWithDuration(c_frameDelay * float(m_animation->frames.size()));
}

engine::Action* Action::clone() const
{
    auto* copy = new Action();
    copy->autorelease();
    copy->Init(m_animation);
    return withTag(copy);
}

void Action::update(float progress)
{
    const std::vector<std::vector<Particle>>& frames = m_animation->frames;
    const size_t frame = FrameAt(progress, frames.size());
    // An empty frame leaves the node as the last one placed it.
    if (!target() || frame >= frames.size() || frames[frame].empty())
        return;
    const Transform& transform = frames[frame].front().transform;
    TintHelper::ApplyTint(transform.colorTransform.get(), target());
    Place(transform.matrix);
}
} // namespace RSX
