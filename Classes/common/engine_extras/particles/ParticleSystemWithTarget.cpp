/*
 * Spreads newly born free particles back along the way that the emitter has made since its last
 * emission, measured in the target's space. m_previous holds the emitter's last place there; emit
 * reads and renews it, while a new target, setPosition and onEnter only renew it, so that no trail
 * spans a jump.
 */
#include "common/engine_extras/particles/ParticleSystemWithTarget.h"

using engine::AffineTransform;
using engine::Node;
using engine::Vec2;

ParticleSystemWithTarget* ParticleSystemWithTarget::create(const std::string& plist, Node* target)
{
    auto* system = engine::make<ParticleSystemWithTarget>(plist);
    if (system)
        system->SetTarget(target);
    return system;
}

void ParticleSystemWithTarget::SetTarget(Node* target)
{
    m_target = target;
    m_previous = GetParticleRelativePos();
}

AffineTransform ParticleSystemWithTarget::GetEmmiterToParticleTransform() const
{
    AffineTransform transform = nodeToParent();
    for (const Node* ancestor = parent(); ancestor; ancestor = ancestor->parent())
    {
        // When the emitter stands somewhere below the target, the transforms gathered so far
        // already end in its space, and no inverse is needed.
        if (m_target == ancestor)
            return transform;
        transform = ancestor->nodeToParent() * transform;
    }
    return m_target ? m_target->worldToNode() * transform : transform;
}

Vec2 ParticleSystemWithTarget::GetParticleRelativePos() const
{
    return GetEmmiterToParticleTransform().apply(Vec2());
}

void ParticleSystemWithTarget::setPosition(float x, float y)
{
    ParticleSystem::setPosition(x, y);
    m_previous = GetParticleRelativePos();
}

void ParticleSystemWithTarget::onEnter()
{
    ParticleSystem::onEnter();
    m_previous = GetParticleRelativePos();
}

void ParticleSystemWithTarget::cleanup()
{
    ParticleSystem::cleanup();
    m_target.reset();
}

void ParticleSystemWithTarget::emit(float elapsed)
{
    const unsigned before = m_liveCount;
    ParticleSystem::emit(elapsed);
    if (positionType != PositionType::Free)
        return;

    // All were born where the emitter is now; most of them should have been on the way there.
    const Vec2 now = GetParticleRelativePos();
    // The newborn are taken to be the last ones in m_particles. With 4 born, they move back by 0,
    // 1/4, 1/2 and 3/4 of the way.
    const unsigned born = m_liveCount - before;
    const Vec2 way = m_previous == Vec2() ? Vec2() : now - m_previous;
    for (unsigned i = 0; i < born; ++i)
        m_particles[before + i].startPosition -= way * (float(i) / float(born));
    m_previous = now;
}
