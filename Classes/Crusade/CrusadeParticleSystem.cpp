#include "Crusade/CrusadeParticleSystem.h"

#include "common/utils/Assert.h"
#include "engine/render/Texture.h"

#include <cmath>
#include <numbers>

using namespace engine;

/// A file of the sequence. It is never on stage: it only lends its rules.
struct CrusadeParticleSystem::Stage final : ParticleSystem
{
    using ParticleSystem::moveParticle;

    /// A new life that begins with the particle's present place and look.
    void Revive(Particle& particle)
    {
        const Vec2 place = particle.position;
        const Vec2 start = particle.startPosition;
        const Vec2 heading = Vec2(place.x, place.y * float(yFlip)) * (mode == Mode::Radius ? -1.f : 1.f);
        startColor = {particle.color};
        startSize = {particle.size};
        startSpin = {particle.rotation};
        startRadius = {place.length()};
        angle = {heading.angle() * 180 / std::numbers::pi_v<float>};
        initParticle(particle);
        particle.position = place;
        particle.startPosition = start;
    }

    std::optional<Vec2> centre;
};

CrusadeParticleSystem::CrusadeParticleSystem() = default;
CrusadeParticleSystem::~CrusadeParticleSystem() = default;

CrusadeParticleSystem* CrusadeParticleSystem::Create(const std::string& base, const std::vector<std::string>& sequence)
{
    auto* system = new CrusadeParticleSystem;
    system->autorelease();
    return system->InitWithPlistSeqence(base, sequence) ? system : nullptr;
}

bool CrusadeParticleSystem::InitWithPlistSeqence(const std::string& base, const std::vector<std::string>& sequence)
{
    if (!QX_ASSERT(!sequence.empty(), "The sequence is too short: use a plain ParticleSystem") || !initWithFile(base))
        return false;
    for (const std::string& file : sequence)
    {
        Stage& stage = *m_stages.emplace_back(RefPtr<Stage>::adopt(new Stage));
        if (!stage.initWithFile(file))
            return false;
        stage.yFlip = yFlip;
        stage.endRadius.value = std::trunc(stage.endRadius.value);
        stage.rotatePerSecond.value = std::trunc(stage.rotatePerSecond.value);
    }
    return true;
}

void CrusadeParticleSystem::SetEmitterPositionForParams(size_t stage, const Vec2& position)
{
    if (stage < m_stages.size())
        m_stages[stage]->centre = position;
}

void CrusadeParticleSystem::initParticle(Particle& particle)
{
    ParticleSystem::initParticle(particle);
    m_stageOf.resize(m_total);
    m_stageOf[m_liveCount] = c_baseStage;
}

void CrusadeParticleSystem::copyParticle(unsigned from, unsigned to)
{
    ParticleSystem::copyParticle(from, to);
    m_stageOf[to] = m_stageOf[from];
}

Vec2 CrusadeParticleSystem::OriginOf(unsigned index, Space space) const
{
    if (m_stageOf[index] != c_baseStage)
        space.type = m_stages[size_t(m_stageOf[index])]->positionType;
    return space.originOf(m_particles[index]);
}

void CrusadeParticleSystem::update(float elapsed)
{
    emit(elapsed);
    const Space space = this->space();
    for (unsigned i = 0; i < m_liveCount;)
    {
        Particle& particle = m_particles[i];
        particle.timeToLive -= elapsed;
        if (particle.timeToLive <= 0 && size_t(m_stageOf[i] + 1) == m_stages.size())
        {
            if (!bury(i))
                return;
            continue;
        }
        if (particle.timeToLive <= 0)
            EnterNextStage(i, space);
        else if (m_stageOf[i] == c_baseStage)
            moveParticle(particle, elapsed);
        else
            m_stages[size_t(m_stageOf[i])]->moveParticle(particle, elapsed);
        writeQuad(i, OriginOf(i, space) + particle.position);
        ++i;
    }
}

/// The particle stays where it is seen, whatever its position counts from afterwards.
void CrusadeParticleSystem::EnterNextStage(unsigned index, const Space& space)
{
    Particle& particle = m_particles[index];
    const Vec2 seen = OriginOf(index, space) + particle.position;
    const Stage* last = m_stageOf[index] == c_baseStage ? nullptr : m_stages[size_t(m_stageOf[index])].get();
    Stage& next = *m_stages[size_t(++m_stageOf[index])];

    const bool isFree = next.positionType == PositionType::Free;
    if (next.centre)
        particle.startPosition = *next.centre;
    else if ((last && last->centre) || next.positionType != (last ? last->positionType : positionType))
        particle.startPosition = isFree ? emitterToParticleTransform().apply(Vec2()) : position();
    particle.position = seen - OriginOf(index, space);
    next.Revive(particle);
}
