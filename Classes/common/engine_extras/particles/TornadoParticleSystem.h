#pragma once

#include "engine/render/ParticleSystem.h"
#include "engine/render/Texture.h"

/// A whirl: the particles circle on a flattened ellipse, and each sinks or climbs from a height of its own.
class TornadoParticleSystem : public engine::ParticleSystem
{
public:
    /// Null when the file can't be loaded.
    static TornadoParticleSystem* create(const std::string& plist, const engine::Vec2& squash,
                                         const engine::Varied& height, const engine::Varied& sinking);

    /// Factors for the particles' places on the circle.
    void SetSquash(float x, float y) { m_squash = {x, y}; }
    // For particles that are born from now on. A speed below 0 makes them climb.
    void SetHeight(float base, float variance) { m_height = {base, variance}; }
    void SetSpeed(float base, float variance) { m_sinking = {base, variance}; }

    void update(float elapsed) override;

protected:
    void initParticle(engine::Particle& particle) override;
    void copyParticle(unsigned from, unsigned to) override;

private:
    struct ExtendedParticleParams
    {
        float speed = 0;
        float height = 0;
    };

    engine::Vec2 m_squash{1, 1};
    engine::Varied m_height;
    engine::Varied m_sinking;
    std::vector<ExtendedParticleParams> m_params; // of the particle at the same index; grows with the living
};
