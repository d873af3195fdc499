#pragma once

#include "engine/render/ParticleSystem.h"
#include "engine/render/Texture.h"

/// Particles that are born on a ring, which grows or shrinks over a time.
class RadialParticleSystemQuad : public engine::ParticleSystem
{
public:
    /// Null when the file can't be loaded.
    static RadialParticleSystemQuad* create(const std::string& plist);

    void SetInnerRadius(float start, float end) { m_inner = {start, end, start}; }
    void SetOuterRadius(float start, float end) { m_outer = {start, end, start}; }
    void GetCurrentRadius(float& inner, float& outer) const;
    /// How wide and how high the ring is, as parts of its radius.
    void SetRadiusModifiers(float x, float y) { m_modifiers = {x, y}; }
    /// Sets how long the ring takes to its end radius. 0: as long as the system emits.
    void SetRadialTime(float seconds) { m_radialTime = seconds; }
    /// Sets up to which part of the radial time lives differ from what the file says. 0: never.
    void SetBoundForLifetimeVariance(float bound) { m_lifetimeBound = bound; }
    /// Sets the length of the first lives: the file's, times the multiplier's square root, divided by the bound.
    void SetMinLifetimeMultiplier(float multiplier) { m_minLifetime = multiplier; }
    /// The longest step, in seconds.
    void SetUpdateInterval(float interval) { m_updateInterval = interval; }

    bool initWithTotalParticles(unsigned total) override;
    void update(float elapsed) override;

protected:
    void initParticle(engine::Particle& particle) override;

private:
    struct Radius
    {
        float start = 0;
        float end = 0;
        float now = 0;
    };

    Radius m_inner;
    Radius m_outer;
    engine::Vec2 m_modifiers{1, 1};
    float m_progress = 0;
    float m_radialTime = 0;
    float m_lifetimeBound = 0;
    float m_minLifetime = 0;
    float m_updateInterval = 0.05f;
};
