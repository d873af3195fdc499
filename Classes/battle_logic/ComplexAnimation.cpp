/*
 * Builds tower shots from particle systems and removes them once they have played. Each init sets
 * up its particles and runs a sequence that ends with the action from Finish. That action only
 * raises a flag; a check scheduled on entering the scene sees it and detaches the node.
 */
#include "battle_logic/ComplexAnimation.h"

#include "common/engine_extras/particles/RadialParticleSystemQuad.h"
#include "engine/action/Actions.h"
#include "game_logic/village/map/Isometry.h"

using namespace engine;

namespace Battle
{
void ComplexAnimation::onEnter()
{
    Node::onEnter();
    const auto leaveWhenFinished = [this](float) {
        if (m_finished)
            removeFromParent();
    };
    // Checking once a second is enough, as it only decides how long a finished node lingers.
    schedule(leaveWhenFinished, "Remove", 1);
}

Action* ComplexAnimation::Finish()
{
    return Call::create([this] { m_finished = true; });
}

bool DeathTowerBulletAnimation::init(int range)
{
    auto* ring = RadialParticleSystemQuad::create("particle_death_tower.plist");
    if (!ring)
        return false;
    // The lower bound keeps the radius above zero for a range of 0.
    const float radius = std::max(Isometry::tileDiagonal * float(range), 1.0f);
    ring->setScale(0.6f);
    ring->life = {0.1f, 0.02f};
    ring->emitDuration = 0.2f;
    ring->positionType = ParticleSystem::PositionType::Grouped;
    ring->SetRadialTime(0.1f);
    ring->SetUpdateInterval(0.025f);
    ring->SetRadiusModifiers(1, 0.5f);
    ring->SetBoundForLifetimeVariance(0);
    ring->SetMinLifetimeMultiplier(0.05f);
    ring->SetOuterRadius(0, radius);
    ring->SetInnerRadius(0, radius);
    addChild(ring);
    runAction(Sequence::create(Delay::create(1), Finish()));
    return true;
}

bool CrystalTowerBulletAnimation::init(bool impact)
{
    constexpr float c_flight = 0.15f; // seconds
    auto* star = ParticleSystem::create("particle_star.plist");
    if (!star)
        return false;
    star->positionType = ParticleSystem::PositionType::Relative;
    if (!impact)
        star->angle.value = 270;

    Node* carrier = Node::create();
    carrier->addChild(star);
    carrier->setPositionY(impact ? 500 : 50);
    addChild(carrier);
    // On impact the star stays until its emission is over: with an emission of 0.5 seconds, 0.35
    // remain after the flight. An emission shorter than the flight, or a negative duration, gives
    // no wait.
    const float rest = impact ? std::max(star->emitDuration - c_flight, 0.0f) : 0;
    // An impact falls from 500 to 30, a launch rises from 50 to 500.
    carrier->runAction(
        Sequence::create(MoveBy::create(c_flight, {0, impact ? -470.0f : 450.0f}), Delay::create(rest), Finish()));
    return true;
}
} // namespace Battle
