#pragma once

#include "engine/base/Value.h"
#include "engine/render/Blend.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <string>
#include <vector>

namespace engine
{

class ParticleBatchNode;
class Texture;

/// A value with its spread: value + spread x random in [-1, 1].
struct Varied
{
    float value = 0.0f;
    float variance = 0.0f;
};

struct VariedColor
{
    Color4F value{1, 1, 1, 1};
    Color4F variance{0, 0, 0, 0};
};

/// One living particle.
struct Particle
{
    Vec2 position; // relative to the emitter
    Vec2 startPosition;
    Color4F color;
    Color4F deltaColor; // this and the other changes: per second
    float size = 0.0f;
    float deltaSize = 0.0f;
    float rotation = 0.0f; // degrees, clockwise
    float deltaRotation = 0.0f;
    float timeToLive = 0.0f;

    // Gravity mode.
    Vec2 direction;
    float radialAcceleration = 0.0f;
    float tangentialAcceleration = 0.0f;

    // Radius mode; angles in radians.
    float angle = 0.0f;
    float radiansPerSecond = 0.0f;
    float radius = 0.0f;
    float deltaRadius = 0.0f;
};

/// An emitter and its particles, from a .plist or built in code.
///
/// Subclasses replace `update`, or one of the steps that it is made of.
class ParticleSystem : public Node, public Blendable
{
public:
    enum class Mode
    {
        Gravity = 0,
        Radius = 1,
    };
    enum class PositionType
    {
        Free = 0,     // particles stay where they were born
        Relative = 1, // they stay in the space of the emitter's parent
        Grouped = 2,  // they go along with the emitter
    };
    static constexpr float Endless = -1.0f;
    /// For `endSize` and `endRadius`: they keep their start values.
    static constexpr float Unchanged = -1.0f;

    /// Null when the file is missing or no particle file; the log says why.
    static ParticleSystem* create(const std::string& plist);
    static ParticleSystem* create(const ValueMap& settings);
    static ParticleSystem* createWithTotal(unsigned total);

    using Node::init;
    bool init(const std::string& plist) { return initWithFile(plist); }
    virtual bool initWithFile(const std::string& plist);
    /// The picture is looked for beside `plist`, then along the search paths.
    virtual bool initWithSettings(const ValueMap& settings, const std::string& plist = {});
    /// Sizes the pool and starts the per-frame update. Runs while a file is loaded, before its other settings are read.
    virtual bool initWithTotalParticles(unsigned total);

    // The emitter; plain fields, read and written by subclasses and by the game. Angles in degrees.
    float emitDuration = Endless; // seconds
    float emissionRate = 0.0f;    // particles per second
    Varied life;
    Varied startSize;
    Varied endSize;
    VariedColor startColor;
    VariedColor endColor;
    Varied angle;
    Varied startSpin;
    Varied endSpin;
    Vec2 sourcePosition;
    Vec2 sourceVariance;
    Mode mode = Mode::Gravity;
    Vec2 gravity;
    Varied speed;
    Varied radialAcceleration;
    Varied tangentialAcceleration;
    bool rotationIsDirection = false;
    Varied startRadius;
    Varied endRadius;
    Varied rotatePerSecond;
    PositionType positionType = PositionType::Free;
    int yFlip = 1; // -1: particles move upside down
    bool removeWhenFinished = false;

    unsigned totalParticles() const { return m_total; }
    virtual void setTotalParticles(unsigned total);
    unsigned liveCount() const { return m_liveCount; }
    bool isActive() const { return m_active; }
    bool isFull() const { return m_liveCount >= m_total; }

    Texture* texture() const { return m_texture.get(); }
    virtual void setTexture(Texture* texture);
    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }

    /// No new particles; the living ones go on.
    void stop();
    /// All end, and a new burst begins.
    void restart();
    /// Emits one now; false when the pool is full.
    bool addParticle();

    void update(float elapsed) override;
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    /// Fills the record at the index `liveCount`, which is not counted yet.
    virtual void initParticle(Particle& particle);
    /// From the emitter's space to the one in which free particles stay.
    virtual AffineTransform emitterToParticleTransform() const { return nodeToWorld(); }

    // The steps of an update.
    /// Emits what is due and ends the emission when its time is over.
    virtual void emit(float elapsed);
    /// One particle's motion, colour, size and turn.
    virtual void moveParticle(Particle& particle, float elapsed);
    /// The last living particle takes the dead one's place, to be looked at next. False when none is left and the
    /// system has removed itself: leave the update.
    bool bury(unsigned index);
    /// Copies a particle's record for `bury`. Subclasses with records of their own copy those too.
    virtual void copyParticle(unsigned from, unsigned to) { m_particles[to] = m_particles[from]; }
    /// What the position types need to find a particle's own origin; taken once for an update.
    struct Space
    {
        PositionType type;
        Vec2 emitter;              // the node's position
        AffineTransform toEmitter; // from where free particles stay

        /// The point of this node's space that the particle's position counts from.
        Vec2 originOf(const Particle& particle) const;
    };
    Space space() const { return {positionType, position(), emitterToParticleTransform().inverse()}; }
    /// Writes the quad of the particle at that index, around a point of this node's space.
    void writeQuad(unsigned index, const Vec2& centre);

    std::vector<Particle> m_particles; // the first `m_liveCount` live
    std::vector<Quad> m_quads;         // one for each particle
    unsigned m_liveCount = 0;
    unsigned m_total = 0;
    float m_emitCounter = 0.0f;
    float m_elapsed = 0.0f;
    bool m_active = true;

private:
    RefPtr<Texture> m_texture;
    BlendFunc m_blend;
    QuadCommand m_command;
};

/// Holds systems of one texture. They share a draw call, as neighbours of one texture and blend always do.
class ParticleBatchNode : public Node
{
public:
    static ParticleBatchNode* create(Texture* texture, unsigned capacity);
    using Node::addChild;
    /// Refuses whatever is no particle system of the same texture object.
    void addChild(Node* child, int z, int tag) override;
    Texture* texture() const { return m_texture.get(); }

private:
    RefPtr<Texture> m_texture;
};

} // namespace engine
