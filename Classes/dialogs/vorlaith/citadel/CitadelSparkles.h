#pragma once

#include "engine/scene/Node.h"

namespace engine
{
class ParticleSystem;
}

/// The cold breath of the citadel's gate: a cloud with two flat glints. Nothing shows before the first burst.
class CitadelSparkles final : public engine::Node
{
public:
    bool init() override;
    void Emit();

private:
    // Children. Null when their picture is missing.
    engine::ParticleSystem* m_cloud = nullptr;
    engine::ParticleSystem* m_glint1 = nullptr;
    engine::ParticleSystem* m_glint2 = nullptr;
};
