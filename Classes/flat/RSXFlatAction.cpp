#include "flat/RSXFlatAction.h"

#include "common/RSX/RSXModel.h"

#include <schemas/rsx_flat_generated.h>

namespace RSX
{
FlatAction* FlatAction::create(const AnimationLink& link)
{
    return engine::makeWith<FlatAction>([&](FlatAction& action) { return action.Init(link); });
}

bool FlatAction::Init(const AnimationLink& link)
{
    CachedFlatAnimation animation;
    return animation.ChangeModel(link.model) && animation.ChangeClip(link.clip) && Init(animation);
}

bool FlatAction::Init(const CachedFlatAnimation& animation)
{
    constexpr float c_frameRate = 30;
    m_animation = animation;
    return initWithDuration(m_animation.GetAnimationDuration(c_frameRate));
}

engine::Action* FlatAction::clone() const
{
    return withTag(engine::makeWith<FlatAction>([this](FlatAction& copy) { return copy.Init(m_animation); }));
}

void FlatAction::update(float progress)
{
    const Flat::Animation* animation = m_animation.GetFlatAnimation();
    const auto* frames = animation ? animation->timeline() : nullptr;
    const size_t index = frames ? FrameAt(progress, frames->size()) : 0;
    if (!target() || !frames || index >= frames->size())
        return;
    const auto* particles = frames->Get(uint32_t(index))->particles();
    if (!particles || particles->size() == 0)
        return;

    const Flat::Particle& particle = *particles->Get(0);
    const Flat::Color4B* color = particle.color();
    const Flat::Color4B* added = particle.addColor();
    target()->setColors(color ? color->a() : 255,
                        color ? engine::Color3B(color->r(), color->g(), color->b()) : engine::Color3B::White,
                        added ? engine::Color4B(added->r(), added->g(), added->b(), added->a()) : engine::Color4B());
    const Flat::AffineTransform* m = particle.affineTransform();
    Place(m ? engine::AffineTransform(m->a(), m->b(), m->c(), m->d(), m->tx(), m->ty()) : engine::AffineTransform());
}
} // namespace RSX
