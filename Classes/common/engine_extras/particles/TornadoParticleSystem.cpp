/*
 * Runs its own update in place of the base's: it emits, ages and moves the particles, and draws
 * each at its squashed place plus its height. The heights and speeds lie in m_params, which must
 * keep the same order as m_particles.
 */
#include "common/engine_extras/particles/TornadoParticleSystem.h"

#include "common/utils/Random.h"

#include <algorithm>

using namespace engine;

TornadoParticleSystem* TornadoParticleSystem::create(const std::string& plist, const Vec2& squash, const Varied& height,
                                                     const Varied& sinking)
{
    auto* system = make<TornadoParticleSystem>(plist);
    if (!system)
        return nullptr;
    system->m_squash = squash;
    system->m_height = height;
    system->m_sinking = sinking;
    return system;
}

void TornadoParticleSystem::initParticle(Particle& particle)
{
    ParticleSystem::initParticle(particle);
    const auto draw = [](const Varied& range) { return range.value + range.variance * RandF(2); };
    // The new particle isn't counted yet, so its index is m_liveCount. The resize also drops what
    // dead particles left behind.
    m_params.resize(m_liveCount + 1);
    m_params.back() = {draw(m_sinking), draw(m_height)};

    // It ends with the emitter, as faint as it would have been at the end of its whole life.
    const float remaining = std::max(emitDuration - m_elapsed, 0.0f);
    if (emitDuration == Endless || particle.timeToLive <= remaining)
        return;
    // With 3 seconds to live and 2 remaining, one second's change of alpha is applied at once.
    particle.color.a += (particle.timeToLive - remaining) * particle.deltaColor.a;
    particle.timeToLive = remaining;
}

void TornadoParticleSystem::copyParticle(unsigned from, unsigned to)
{
    ParticleSystem::copyParticle(from, to);
    m_params[to] = m_params[from];
}

void TornadoParticleSystem::update(float elapsed)
{
    emit(elapsed);
    const Space space = this->space();
    for (unsigned i = 0; i < m_liveCount;)
    {
        Particle& particle = m_particles[i];
        if ((particle.timeToLive -= elapsed) <= 0)
        {
            if (!bury(i))
                return;
            // The index stays, as another particle may have taken this place.
            continue;
        }
        moveParticle(particle, elapsed);
        const float height = m_params[i].height -= m_params[i].speed * elapsed;
        // Only the drawn place is squashed; particle.position stays on the round path for the next
        // move.
        const Vec2 place(particle.position.x * m_squash.x, particle.position.y * m_squash.y + height);
        writeQuad(i++, space.originOf(particle) + place);
    }
}
