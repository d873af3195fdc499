/*
 * Drives particle emitters by hand with chosen frame times and compares the particles they keep
 * with worked positions. A thin subclass opens the engine's inner particle arrays, so most cases
 * need no drawing and call update themselves. Emitters made by the tests are held in reference
 * pointers, while those read from files are handed to a scene that plays them. The order of calls
 * matters: radii, targets and heights have to be set before the particles they should affect are
 * born.
 */
#include "common/engine_extras/particles/ParticleSystemWithTarget.h"
#include "common/engine_extras/particles/RadialParticleSystemQuad.h"
#include "common/engine_extras/particles/TornadoParticleSystem.h"
#include "engine/action/Actions.h"
#include "engine/files/Files.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
/// Opens what the engine keeps for subclasses.
template <class System>
struct Open : System
{
    using System::m_liveCount;
    using System::m_particles;
    using System::m_quads;
    using System::update;

    // With 100 births a second and a life of 10 s without variance, births are easy to count: a
    // frame of 0.05 s is worth about five, and none dies while a short test runs.
    explicit Open(unsigned total)
    {
        this->initWithTotalParticles(total);
        this->emissionRate = 100;
        this->life = {10, 0};
    }
};
} // namespace

TEST(Particles, AreBornOnAGrowingRing)
{
    const auto system = RefPtr<Open<RadialParticleSystemQuad>>::adopt(new Open<RadialParticleSystemQuad>(1000));
    system->SetOuterRadius(0, 100);
    system->SetInnerRadius(0, 80);
    system->SetRadiusModifiers(1, 0.5f);
    system->SetRadialTime(2);
    system->SetBoundForLifetimeVariance(0.5f);
    system->SetMinLifetimeMultiplier(0.25f);
    system->update(0.3f);
    EXPECT_EQ(system->m_liveCount, 4u); // a long frame counts as 0.05 s
    EXPECT_EQ(system->m_particles[0].position, Vec2());
    EXPECT_NEAR(system->m_particles[0].timeToLive, 10 - 0.05f, 0.01f);

    // Forty frames of 0.05 s make 2 s, the radial time set above, so both radii must have reached
    // their end values of 80 and 100.
    for (int i = 0; i < 40; ++i)
        system->update(0.05f);
    float inner = 0;
    float outer = 0;
    system->GetCurrentRadius(inner, outer);
    EXPECT_NEAR(inner, 80, 0.1f);
    EXPECT_NEAR(outer, 100, 0.1f);
    const Vec2 last = system->m_particles[system->m_liveCount - 1].position;
    // Doubling y undoes the vertical modifier of 0.5 and turns the ellipse back into a circle: a
    // particle at (0, 50) counts as radius 100. The bounds leave one point of slack on either side
    // of the ring.
    const float radius = Vec2(last.x, last.y * 2).length();
    EXPECT_TRUE(radius > 79 && radius < 101) << radius;
}

TEST(Particles, TrailIsEvenOnTheTarget)
{
    Stage stage;
    auto* map = Node::create();
    auto* missile = Node::create();
    const auto trail = RefPtr<Open<ParticleSystemWithTarget>>::adopt(new Open<ParticleSystemWithTarget>(100));
    map->setPosition(50, 50);
    missile->setPosition(100, 100);
    stage.scene().addChild(map);
    map->addChild(missile);
    missile->addChild(trail.get());
    trail->SetTarget(map);
    // At 100 births a second this frame is worth a tenth of a particle, so the emitter runs once
    // at its old place before the missile moves.
    trail->update(0.001f);

    missile->setPosition(200, 100);
    trail->update(0.05f);
    ASSERT_EQ(trail->m_liveCount, 5u);
    // The missile went 100 points during five births, so they lie 20 apart from the new place
    // backwards: 200, 180, 160, 140, 120. Positions are in the target's space, hence without the
    // map's own 50.
    for (unsigned i = 0; i < 5; ++i)
        EXPECT_NEAR(trail->m_particles[i].startPosition.x, 200 - 20.0f * float(i), 0.01f);

    trail->setPosition(300, 0); // a jump of its own
    trail->update(0.02f);
    ASSERT_GT(trail->m_liveCount, 5u);
    // The emitter's own move isn't spread like the missile's: all new particles start at 200 + 300
    // = 500, with none strung out between.
    for (unsigned i = 5; i < trail->m_liveCount; ++i)
        EXPECT_EQ(trail->m_particles[i].startPosition, Vec2(500, 100));

    // The map goes, although the emitter in it held it.
    const int references = map->referenceCount();
    map->removeFromParent();
    EXPECT_EQ(trail->GetTarget(), nullptr);
    // One reference was the parent's and one the emitter's, so the count falls by two.
    EXPECT_EQ(map->referenceCount(), references - 2);
}

TEST(Particles, FromFiles)
{
    ExpectComplaint("none.plist");
    EXPECT_EQ(RadialParticleSystemQuad::create("particles/none.plist"), nullptr);
    EXPECT_EQ(ParticleSystemWithTarget::create("particles/none.plist", nullptr), nullptr);

    files::addSearchPath("nonatlas", false);
    Stage stage;
    auto* ring = RadialParticleSystemQuad::create("particles/particle_fire.plist");
    ring->SetInnerRadius(20, 150);
    ring->SetOuterRadius(30, 170);
    ring->SetRadiusModifiers(1, 0.5f);
    ring->SetRadialTime(1);
    ring->setPosition(300, 300);
    stage.scene().addChild(ring);

    auto* missile = Node::create();
    missile->setPosition(600, 200);
    // The jump lasts 1 s and the stage runs for 0.9 s, so the picture catches the missile before
    // it lands.
    missile->runAction(JumpBy::create(1, {500, 0}, 300, 1));
    stage.scene().addChild(missile);
    missile->addChild(ParticleSystemWithTarget::create("particles/particle_smoke.plist", &stage.scene()));
    stage.run(0.9);
    stage.shot("ring_and_trail");
    EXPECT_GT(ring->liveCount(), 10u);
}

TEST(Particles, OfAWhirlClimbAndEndWithIt)
{
    const auto whirl = RefPtr<Open<TornadoParticleSystem>>::adopt(new Open<TornadoParticleSystem>(4));
    whirl->emissionRate = 0;
    whirl->emitDuration = 2;
    whirl->mode = ParticleSystem::Mode::Radius;
    whirl->startRadius = whirl->endRadius = {100, 0};
    whirl->angle = {90, 0};
    whirl->endColor.value.a = 0;
    whirl->SetSquash(1, 0.25f);
    whirl->SetHeight(30, 0);
    whirl->SetSpeed(-10, 0);
    whirl->addParticle();
    // Life is set to 10 s, but the emitter stops after 2 s and no particle may outlive it.
    EXPECT_FLOAT_EQ(whirl->m_particles[0].timeToLive, 2);
    EXPECT_NEAR(whirl->m_particles[0].color.a, 0.2f, 0.001f);

    // The second takes the first one's place, with its own height.
    whirl->SetHeight(500, 0);
    whirl->addParticle();
    // The frame of 1 s outlasts the first particle's half second. The second moves into slot 0,
    // and its height has to move along with it.
    whirl->m_particles[0].timeToLive = 0.5f;
    whirl->update(1);
    ASSERT_EQ(whirl->m_liveCount, 1u);
    // The radius of 100 squashed by 0.25 gives the 25 below the middle, 500 is the height set
    // before this birth, and 10 is the climb of one second at speed -10.
    EXPECT_NEAR(whirl->m_quads[0].topLeft.position.y, -25 + 500 + 10, 0.01f);

    // Shrinking and then growing the pool checks that the data kept for each particle follows its
    // size. The loop fills it until addParticle refuses.
    whirl->setTotalParticles(1);
    whirl->setTotalParticles(8);
    while (whirl->addParticle())
        whirl->update(0);
    whirl->update(2);
    EXPECT_EQ(whirl->m_liveCount, 0u);
}
