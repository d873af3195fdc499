#pragma once

#include "engine/render/ParticleSystem.h"
#include "engine/render/Texture.h"

/// The trail of something that flies: free particles stay where they were born in the space of another node, such as
/// the map, evenly spread along the way.
class ParticleSystemWithTarget : public engine::ParticleSystem
{
public:
    /// Null when the file can't be loaded. Without a target particles stay in the world.
    static ParticleSystemWithTarget* create(const std::string& plist, engine::Node* target);

    void SetTarget(engine::Node* target);
    engine::Node* GetTarget() const { return m_target.get(); }

    /// From the emitter's space to the target's.
    engine::AffineTransform GetEmmiterToParticleTransform() const;
    /// The emitter's origin in the target's space.
    engine::Vec2 GetParticleRelativePos() const;

    using ParticleSystem::setPosition;
    /// Moves the emitter in a jump, which leaves no trail.
    void setPosition(float x, float y) override;
    void onEnter() override;
    /// Lets go of the target, which may be what the emitter stands in.
    void cleanup() override;

protected:
    void emit(float elapsed) override;
    engine::AffineTransform emitterToParticleTransform() const override { return GetEmmiterToParticleTransform(); }

private:
    engine::RefPtr<engine::Node> m_target;
    engine::Vec2 m_previous; // origin at the last update; zero: no trail from there
};
