/*
 * Gives birth to particles at random places between two radii that change with time. Each update
 * first works out the progress and both radii and then runs the base's update, since initParticle
 * reads them for the particles born there.
 */
#include "common/engine_extras/particles/RadialParticleSystemQuad.h"

#include "common/utils/Random.h"

#include <algorithm>
#include <cmath>
#include <numbers>

RadialParticleSystemQuad* RadialParticleSystemQuad::create(const std::string& plist)
{
    return engine::make<RadialParticleSystemQuad>(plist);
}

void RadialParticleSystemQuad::GetCurrentRadius(float& inner, float& outer) const
{
    inner = m_inner.now;
    outer = m_outer.now;
}

bool RadialParticleSystemQuad::initWithTotalParticles(unsigned total)
{
    if (!ParticleSystem::initWithTotalParticles(total))
        return false;
    // A timer with the system's own interval takes the place of the update in each frame.
    unscheduleUpdate();
    schedule([this](float elapsed) { update(elapsed); }, "RadialParticleSystemQuad::update", m_updateInterval);
    return true;
}

void RadialParticleSystemQuad::update(float elapsed)
{
    const float time = m_radialTime > 0 ? m_radialTime : emitDuration;
    // Without a positive time the progress stays 0, and the ring keeps its start radii.
    m_progress = time > 0 ? std::clamp(m_elapsed / time, 0.0f, 1.0f) : 0;
    for (Radius* radius : {&m_inner, &m_outer})
        radius->now = radius->start + (radius->end - radius->start) * m_progress;
    ParticleSystem::update(std::min(elapsed, m_updateInterval));
}

void RadialParticleSystemQuad::initParticle(engine::Particle& particle)
{
    ParticleSystem::initParticle(particle);
    const float angle = RandF(2 * std::numbers::pi_v<float>);
    const float radius = m_inner.now + (m_outer.now - m_inner.now) * RandF();
    particle.position =
        sourcePosition + engine::Vec2(m_modifiers.x * std::cos(angle), m_modifiers.y * std::sin(angle)) * radius;

    float factor = 1;
    // The bound is a divisor, so 0 must skip this. With bound 0.5 and multiplier 0.04, the first
    // factor is 0.2 / 0.5 = 0.4.
    if (m_lifetimeBound != 0 && m_progress <= m_lifetimeBound)
        factor = std::sqrt(m_minLifetime + m_progress * (1 - m_minLifetime)) / m_lifetimeBound;
    particle.timeToLive = std::max(0.0f, factor * (life.value + life.variance * RandF(2)));
}
