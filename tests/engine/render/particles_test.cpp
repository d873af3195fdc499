/*
 * Drives particle systems with hand-picked settings and step lengths, so that positions, colours
 * and counts can be worked out in advance. makeSystem lays a test's changes over defaults of ten
 * particles that live one second each, and OpenSystem exposes the results. The file tests write
 * property lists from one template instead and load them through ParticleSystem::create.
 */
#include "Pictures.h"
#include "engine/files/Files.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

/// Its particles and quads can be looked at.
struct OpenSystem : ParticleSystem
{
    // The index isn't checked here, so it must be that of a particle already emitted.
    const Particle& particle(unsigned i) const { return m_particles[i]; }
    Vec2 place(unsigned i) const
    {
        const Quad& quad = m_quads[i];
        // The mean of two opposite corners is the middle of the quad, however it is turned or
        // sized.
        return Vec2(quad.topLeft.position.x + quad.bottomRight.position.x,
                    quad.topLeft.position.y + quad.bottomRight.position.y) /
               2;
    }
};

OpenSystem* makeSystem(const ValueMap& changes = {})
{
    // Ten particles over one second make the emission rate 10. A final size of -1 keeps the
    // starting size, as the first test checks, and alpha fades from 1 to 0 over the life.
    ValueMap settings{{"maxParticles", 10},     {"particleLifespan", 1.0},  {"duration", -1},
                      {"startParticleSize", 4}, {"finishParticleSize", -1}, {"startColorRed", 1},
                      {"startColorAlpha", 1},   {"finishColorRed", 1},      {"finishColorAlpha", 0}};
    for (const auto& [key, value] : changes)
        settings[key] = value;
    // The accessors need the derived type, so the object is made and initialised by hand.
    // autorelease gives up the reference that new brought, so a caller that wants to keep the
    // system must show it or add it to a parent.
    auto* system = new OpenSystem();
    EXPECT_TRUE(system->initWithSettings(settings));
    system->autorelease();
    return system;
}

constexpr char Plist[] = R"(<?xml version="1.0"?>
<plist version="1.0"><dict>
<key>maxParticles</key><integer>%MAX%</integer>
<key>emitterType</key><integer>%TYPE%</integer>
<key>particleLifespan</key><real>2</real>
<key>textureFileName</key><string>spark.png</string>
</dict></plist>)";

std::string plist(const std::string& total, const std::string& type)
{
    std::string text = Plist;
    // The lengths 5 and 6 are those of the markers and must change along with them. A marker that
    // isn't in the template makes replace throw.
    text.replace(text.find("%MAX%"), 5, total);
    text.replace(text.find("%TYPE%"), 6, type);
    return text;
}

} // namespace

TEST(Particles, LiveByTheirSettings)
{
    Stage stage({100, 100}, Stage::Undrawn);
    OpenSystem* system = makeSystem({{"speed", 30}, {"angle", 90}, {"rotationEnd", 90}});
    stage.show(system);
    EXPECT_EQ(system->emissionRate, 10);

    // A quarter of a second at 10 a second owes 2.5 particles, so two live. The first has moved 30
    // * 0.25 = 7.5 upwards, turned 90 * 0.25 = 22.5 and faded to 0.75.
    system->update(0.25f);
    ASSERT_EQ(system->liveCount(), 2u);
    const Particle& particle = system->particle(0);
    EXPECT_NEAR(particle.position.y, 7.5f, 1e-4f);
    EXPECT_NEAR(particle.color.a, 0.75f, 1e-4f);
    EXPECT_NEAR(particle.rotation, 22.5f, 1e-3f);
    EXPECT_EQ(particle.size, 4);

    // Ten at most, each for a second.
    for (int i = 0; i < 40; ++i)
        system->update(0.1f);
    EXPECT_NEAR(float(system->liveCount()), 10, 1);
    system->stop();
    // Eleven steps make 1.1 seconds, longer than the one second that the youngest particle still
    // has.
    for (int i = 0; i < 11; ++i)
        system->update(0.1f);
    EXPECT_EQ(system->liveCount(), 0u);
    system->restart();
    // This owes 1.5 particles. A half or more carried over from before the restart would make it
    // two.
    system->update(0.15f);
    EXPECT_EQ(system->liveCount(), 1u);
}

TEST(Particles, RadiusModeTurnsAroundTheEmitter)
{
    Stage stage({100, 100}, Stage::Undrawn);
    OpenSystem* system =
        makeSystem({{"emitterType", 1}, {"maxRadius", 20}, {"minRadius", 10}, {"rotatePerSecond", 180}, {"angle", 90}});
    stage.show(system);
    // The particle is added by hand and emission stopped before time passes, so particle 0 is the
    // sole one and its age is exactly the step below.
    system->addParticle();
    system->stop();
    // Half of the one second life takes the radius from 20 to 15, and 180 degrees a second make
    // 90.
    system->update(0.5f);
    // A quarter turn on, half way in.
    EXPECT_NEAR(system->particle(0).position.x, 15, 1e-3f);
    EXPECT_NEAR(system->particle(0).position.y, 0, 1e-3f);
}

TEST(Particles, StayWhereTheirPositionTypeSays)
{
    struct Case
    {
        ParticleSystem::PositionType type;
        Vec2 place; // in the emitter's space, after it moved by (10, 0) within its parent, and the parent by (0, 7)
    };
    for (const Case& test :
         {Case{ParticleSystem::PositionType::Free, {-10, -7}}, Case{ParticleSystem::PositionType::Relative, {-10, 0}},
          Case{ParticleSystem::PositionType::Grouped, {0, 0}}})
    {
        Stage stage({100, 100}, Stage::Undrawn);
        Node* parent = Node::create();
        OpenSystem* system = makeSystem({{"positionType", int(test.type)}});
        stage.show(parent);
        parent->addChild(system);
        system->setPosition(5, 5);
        // The particle must be born before the moves, as the test is about what it does when its
        // emitter leaves. It has no speed, so a change of place comes from the moves alone.
        system->addParticle();
        system->stop();
        system->setPosition(15, 5);
        parent->setPosition(parent->position() + Vec2(0, 7));
        // The quads are worked out in update, so place would still give the old spot without this
        // step.
        system->update(0.1f);
        EXPECT_NEAR(system->place(0).x, test.place.x, 1e-3f) << int(test.type);
        EXPECT_NEAR(system->place(0).y, test.place.y, 1e-3f) << int(test.type);
    }
}

TEST(Particles, RemoveThemselvesWithTheLastOne)
{
    Stage stage({100, 100}, Stage::Undrawn);
    OpenSystem* system = makeSystem({{"duration", 0.2}});
    system->removeWhenFinished = true;
    stage.show(system);
    // Emission ends at 0.2 seconds and the last particle dies by about 1.2, so the system must
    // still be there at 0.5 and be gone at 1.5.
    stage.run(0.5);
    EXPECT_EQ(stage.scene().childCount(), 1u);
    stage.run(1);
    EXPECT_EQ(stage.scene().childCount(), 0u);
}

TEST(Particles, SurviveOddNumbers)
{
    Stage stage({100, 100});
    OpenSystem* empty = makeSystem({{"maxParticles", 0}});
    OpenSystem* lifeless = makeSystem({{"particleLifespan", 0}});
    // Even a step of one millisecond now owes a million particles, which the limit of ten has to
    // hold back.
    lifeless->emissionRate = 1e9f;
    OpenSystem* flat = makeSystem();
    flat->setTexture(plainTexture(4, 4));
    // A scale of 0 has no inverse, so turning positions back into the node's own space can't rely
    // on one.
    flat->setScale(0);
    for (Node* node : {empty, lifeless, flat})
        stage.show(node);
    // Half a second at 10 a second owes five, so the new limit of three decides the count.
    // Lowering it to one later cuts into particles that are alive.
    flat->setTotalParticles(3);
    stage.run(0.5);
    EXPECT_EQ(empty->liveCount(), 0u);
    EXPECT_EQ(flat->liveCount(), 3u);
    flat->setTotalParticles(1);
    stage.step();
    EXPECT_EQ(flat->liveCount(), 1u);
}

TEST(Particles, FilesShareTheirPictureAndFaultsAreNamed)
{
    ExpectComplaint("nowhere.plist");
    Stage stage({64, 64});
    const TemporaryFolder folder;
    paint(8, 8, [](int, int) { return Color4B::White; })->save(folder.path() + "spark.png");
    const std::string good = folder.write("good.plist", plist("20", "0"));
    // Both are held by RefPtr, as the shared texture is compared and used after the second load.
    const RefPtr<ParticleSystem> first = ParticleSystem::create(good);
    const RefPtr<ParticleSystem> second = ParticleSystem::create(good);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->totalParticles(), 20u);
    // 20 particles over the template's life of 2 seconds.
    EXPECT_EQ(first->emissionRate, 10);
    ASSERT_TRUE(first->texture());
    EXPECT_EQ(first->texture(), second->texture());

    ParticleBatchNode* batch = ParticleBatchNode::create(first->texture(), 100);
    batch->addChild(first.get());
    EXPECT_EQ(batch->childCount(), 1u);

    struct Case
    {
        const char* name;
        std::string text;
    };
    // The faults are a negative total, one beyond a signed 32-bit integer, an unknown emitter
    // type, a text that breaks off after "maxPa" in its first key, and no text at all. The picture
    // exists for each of them, so the fault lies in the list.
    const Case cases[] = {{"total.plist", plist("-4", "0")},
                          {"huge.plist", plist("4000000000", "0")},
                          {"type.plist", plist("4", "7")},
                          {"cut.plist", plist("4", "0").substr(0, 60)},
                          {"empty.plist", ""}};
    for (const Case& test : cases)
    {
        const std::string path = folder.write(test.name, test.text);
        ParticleSystem* system = nullptr;
        const std::string log = logOf([&] { system = ParticleSystem::create(path); });
        EXPECT_EQ(system, nullptr) << test.name;
        EXPECT_NE(log.find(test.name), std::string::npos) << log;
    }
    EXPECT_EQ(ParticleSystem::create("nowhere.plist"), nullptr);
}
