/*
 * Makes three particle systems once, keeps them as stopped children, and restarts them at each
 * burst. The cloud and the first glint start together, the second glint a little later by chance.
 * A system that couldn't be made is null, and both init and Restart pass over it.
 */
#include "dialogs/vorlaith/citadel/CitadelSparkles.h"

#include "common/utils/Random.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/TextureCache.h"

using engine::BlendFunc;
using engine::ParticleSystem;

namespace
{
// High enough that the total is what limits a burst: 200 particles need 0.0002 s.
constexpr float c_atOnce = 1'000'000; // particles per second

/// All its particles come at once, and go along with the node.
ParticleSystem* Create(const char* picture, int total, float duration)
{
    engine::Texture* texture = engine::TextureCache::instance().load(picture);
    ParticleSystem* system = texture ? ParticleSystem::createWithTotal(total) : nullptr;
    if (!system)
        return nullptr;
    system->setTexture(texture);
    system->positionType = ParticleSystem::PositionType::Grouped;
    system->emissionRate = c_atOnce;
    system->emitDuration = duration;
    return system;
}

ParticleSystem* CreateCloud()
{
    ParticleSystem* cloud = Create("particle_cloud.png", 200, 0.5f);
    if (!cloud)
        return nullptr;
    cloud->mode = ParticleSystem::Mode::Gravity;
    cloud->sourceVariance = {50, 50};
    cloud->life = {2, 0.5f};
    cloud->angle = {360, 360};
    cloud->startSize = {50, 50};
    cloud->endSize = {25, 25};
    cloud->speed = {40, 30};
    cloud->radialAcceleration = {-342, 353};
    cloud->tangentialAcceleration = {0, 10};
    cloud->startColor = {{0, 0.5f, 1, 0.3f}, {0, 0, 0, 0.17f}};
    cloud->endColor = {{0.5f, 0.5f, 1, 0.32f}, {0.1f, 0.1f, 0.1f, 0.12f}};
    // Keeps what lies behind at full strength and adds the cloud to it, so the cloud brightens and
    // doesn't cover.
    cloud->setBlendFunc({BlendFunc::Alpha.src, BlendFunc::Additive.dst});
    return cloud;
}

ParticleSystem* CreateGlint(const engine::Vec2& position)
{
    ParticleSystem* glint = Create("particle_star.png", 10, 0.3f);
    if (!glint)
        return nullptr;
    glint->mode = ParticleSystem::Mode::Radius;
    glint->life = {0.33f, 0.11f};
    glint->startSize = {53, 0};
    glint->endSize = {233, 0};
    glint->startColor = {{0.44f, 0.67f, 1, 0.33f}, {0, 0, 0, 0.24f}};
    glint->endColor = {{0, 0, 0, 0}, {0, 0, 0, 0}};
    glint->setBlendFunc({1, 1});
    // Flattens the star into a streak: at its final size of 233 it is about 93 wide and 12 high.
    glint->setScale(0.4f, 0.05f);
    glint->setPosition(position);
    return glint;
}

void Restart(ParticleSystem* system)
{
    if (system)
        system->restart();
}
} // namespace

bool CitadelSparkles::init()
{
    if (!Node::init())
        return false;
    m_glint1 = CreateGlint({-35, -20});
    m_glint2 = CreateGlint({30, 30});
    m_cloud = CreateCloud();
    for (ParticleSystem* system : {m_glint1, m_glint2, m_cloud})
        if (system)
        {
            addChild(system);
            // Stopped at once, so that nothing shows until Emit restarts it.
            system->stop();
        }
    return true;
}

void CitadelSparkles::Emit()
{
    Restart(m_cloud);
    Restart(m_glint1);
    // The wait is at least 0.2 s; a RandF of 0.6 makes it 0.5 s, so the glints don't flash in
    // step.
    runAction(motion::After(0.2f + 0.5f * RandF(), [this] { Restart(m_glint2); }));
}
