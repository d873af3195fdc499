#pragma once

#include "engine/render/ParticleSystem.h"

/// Particles with several lives. The first goes by the base file; each further one leads on from where the last has
/// ended to the end values of the next file: a burst may so turn into a stream towards a counter.
class CrusadeParticleSystem final : public engine::ParticleSystem
{
public:
    /// Null without a sequence, and when a file can't be read.
    static CrusadeParticleSystem* Create(const std::string& base, const std::vector<std::string>& sequence);
    CrusadeParticleSystem();
    ~CrusadeParticleSystem() override;

    /// Sets the centre, in the parent's space, for the particles of a stage: a file of the sequence, counted from 0.
    void SetEmitterPositionForParams(size_t stage, const engine::Vec2& position);

    void update(float elapsed) override;

private:
    struct Stage;
    static constexpr int c_baseStage = -1;

    bool InitWithPlistSeqence(const std::string& base, const std::vector<std::string>& sequence);
    void initParticle(engine::Particle& particle) override;
    void copyParticle(unsigned from, unsigned to) override;
    engine::Vec2 OriginOf(unsigned index, Space space) const;
    void EnterNextStage(unsigned index, const Space& space);

    std::vector<engine::RefPtr<Stage>> m_stages;
    std::vector<int> m_stageOf; // by particle
};
