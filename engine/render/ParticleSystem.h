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

/// One living particle. All angles in radians, whatever the field is called.
struct Particle
{
    Vec2 position;
    Vec2 startPosition;
    Color4F color;
    Color4F deltaColor;
    float size = 0.0f;
    float deltaSize = 0.0f;
    float rotation = 0.0f;
    float deltaRotation = 0.0f;
    float timeToLive = 0.0f;
    unsigned atlasIndex = 0;

    // Gravity mode.
    Vec2 direction;
    float radialAcceleration = 0.0f;
    float tangentialAcceleration = 0.0f;

    // Radius mode.
    float angle = 0.0f;
    float radiansPerSecond = 0.0f;
    float radius = 0.0f;
    float deltaRadius = 0.0f;
};

/// An emitter and its particles, from a .plist or built in code.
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
        Free = 0,
        Relative = 1,
        Grouped = 2,
    };
    static constexpr float Endless = -1.0f;

    /// Null when the file is missing or no particle file.
    static ParticleSystem* create(const std::string& plist);
    static ParticleSystem* create(const ValueMap& settings);
    static ParticleSystem* createWithTotal(unsigned total);

    ParticleSystem();
    ~ParticleSystem() override;
    virtual bool initWithFile(const std::string& plist);
    virtual bool initWithSettings(const ValueMap& settings, const std::string& folder = {});
    /// Sizes the pool; called during loading. The base starts the per-frame update here.
    virtual bool initWithTotalParticles(unsigned total);

    // The emitter; plain fields, read and written by subclasses and by the game. Angles in degrees.
    float emitDuration = Endless;
    float emissionRate = 0.0f;
    Varied life;
    Varied startSize;
    Varied endSize; // value -1 keeps the size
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
    bool removeWhenFinished = false;

    unsigned totalParticles() const { return m_total; }
    virtual void setTotalParticles(unsigned total);
    unsigned liveCount() const { return m_liveCount; }
    bool isActive() const { return m_active; }
    bool isFull() const { return m_liveCount == m_total; }

    Texture* texture() const { return m_texture.get(); }
    virtual void setTexture(Texture* texture);
    void setBlendFunc(const BlendFunc& blend) override { m_blend = blend; }
    const BlendFunc& blendFunc() const override { return m_blend; }

    /// No new particles; the living ones go on.
    void stop();
    /// All end, and a new burst begins.
    void restart();
    bool addParticle();

    void update(float elapsed) override;
    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;
    void onExit() override;

protected:
    /// Fills the record at the index `liveCount`, which is not counted yet.
    virtual void initParticle(Particle& particle);
    virtual AffineTransform emitterToParticleTransform() const { return nodeToWorld(); }
    /// One particle's quad at a point of this node's space.
    void writeQuad(const Particle& particle, const Vec2& position, Quad& quad) const;
    void uploadQuads();
    void disableBatchSlot(unsigned slot);
    virtual void updateParticle(Particle& particle, float elapsed);

    std::vector<Particle> m_particles; // the first `m_liveCount` live
    std::vector<Quad> m_quads;
    unsigned m_liveCount = 0;
    unsigned m_total = 0;
    float m_emitCounter = 0.0f;
    float m_elapsed = 0.0f;
    bool m_active = true;

private:
    friend class ParticleBatchNode;
    RefPtr<Texture> m_texture;
    BlendFunc m_blend;
    QuadCommand m_command;
    ParticleBatchNode* m_batch = nullptr;
};

/// Holds systems of one texture, which then share a draw call.
class ParticleBatchNode : public Node
{
public:
    static ParticleBatchNode* create(Texture* texture, unsigned capacity);
    using Node::addChild;
    void addChild(Node* child, int z, int tag) override;
    Texture* texture() const { return m_texture.get(); }

private:
    RefPtr<Texture> m_texture;
};

} // namespace engine
