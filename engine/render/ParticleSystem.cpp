/*
 * Simulates particles and draws each as a textured square. The first `m_liveCount` entries of
 * `m_particles` are alive, and `m_quads` holds their vertices under the same indices. `update`
 * lets `emit` append new particles, then ages, moves and writes the live ones; a dead one is
 * overwritten by the last, so the order isn't kept. `draw` hands over the quads as they stand. The
 * settings are fields that `initWithSettings` fills from a dictionary, and `initParticle` picks a
 * particle's own values from them at birth.
 */
#include "engine/render/ParticleSystem.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/files/Files.h"
#include "engine/render/TextureCache.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine
{

namespace
{

constexpr float RadiansPerDegree = std::numbers::pi_v<float> / 180;

float pick(const Varied& varied)
{
    return varied.value + varied.variance * random::spread();
}

Color4F pick(const VariedColor& varied)
{
    const auto channel = [](float value, float variance) {
        return std::clamp(value + variance * random::spread(), 0.0f, 1.0f);
    };
    const float r = channel(varied.value.r, varied.variance.r);
    const float g = channel(varied.value.g, varied.variance.g);
    const float b = channel(varied.value.b, varied.variance.b);
    return {r, g, b, channel(varied.value.a, varied.variance.a)};
}

/// A particle of no life changes nothing.
float perSecond(float change, float life)
{
    return life > 0 ? change / life : 0.0f;
}

/// Reads the settings of a file by their keys.
class Settings
{
public:
    explicit Settings(const ValueMap& map) : m_map(map) {}

    float number(const std::string& key) const { return valueAt(m_map, key).asFloat(); }
    float number(const std::string& key, float fallback) const
    {
        const Value& value = valueAt(m_map, key);
        return value.isNull() ? fallback : value.asFloat();
    }
    Varied varied(const std::string& key) const { return {number(key), number(key + "Variance")}; }
    // For settings whose variance key isn't the value's key plus `Variance`, such as
    // `radialAccelVariance`.
    Varied varied(const std::string& key, const std::string& varianceKey) const
    {
        return {number(key), number(varianceKey)};
    }
    Vec2 point(const std::string& key) const { return {number(key + "x"), number(key + "y")}; }
    VariedColor color(const std::string& key) const { return {channels(key), channels(key + "Variance")}; }

private:
    Color4F channels(const std::string& key) const
    {
        return {number(key + "Red"), number(key + "Green"), number(key + "Blue"), number(key + "Alpha")};
    }

    // A reference, so the map must outlive this object.
    const ValueMap& m_map;
};

Texture* loadTexture(const ValueMap& settings, const std::string& plist)
{
    const std::string name = valueAt(settings, "textureFileName").asString();
    if (name.empty())
        return nullptr;
    // A texture beside the settings file is preferred to the same name looked up by itself.
    const std::string sibling = plist.empty() ? name : files::siblingPath(name, plist);
    return TextureCache::instance().load(files::exists(sibling) ? sibling : name);
}

} // namespace

ParticleSystem* ParticleSystem::create(const std::string& plist)
{
    return make<ParticleSystem>(plist);
}

ParticleSystem* ParticleSystem::create(const ValueMap& settings)
{
    return makeWith<ParticleSystem>([&](ParticleSystem& system) { return system.initWithSettings(settings); });
}

ParticleSystem* ParticleSystem::createWithTotal(unsigned total)
{
    return makeWith<ParticleSystem>([&](ParticleSystem& system) { return system.initWithTotalParticles(total); });
}

bool ParticleSystem::initWithFile(const std::string& plist)
{
    const ValueMap settings = files::readDictionary(plist);
    if (!settings.empty())
        return initWithSettings(settings, plist);
    logError("Particle file \"%s\" is missing or damaged", plist.c_str());
    return false;
}

bool ParticleSystem::initWithSettings(const ValueMap& map, const std::string& plist)
{
    const Settings settings(map);
    constexpr float MostParticles = 100000;
    // A missing count becomes -1 and is turned away below. The negated range check also rejects
    // NaN before the conversion to unsigned.
    const float total = settings.number("maxParticles", -1);
    const int type = valueAt(map, "emitterType").asInt();
    if (!(total >= 0 && total <= MostParticles) || type < 0 || type > 1)
    {
        logError("\"%s\" has no sense as a particle file: maxParticles %g, emitterType %d", plist.c_str(),
                 double(total), type);
        return false;
    }
    if (!initWithTotalParticles(unsigned(total)))
        return false;

    emitDuration = settings.number("duration", Endless);
    life = settings.varied("particleLifespan");
    // This rate keeps the system about full: 100 particles that live 2 seconds come at 50 a
    // second. A lifespan of 0 gives a rate of 0, with which `emit` makes none.
    emissionRate = perSecond(total, life.value);
    startSize = settings.varied("startParticleSize");
    endSize = settings.varied("finishParticleSize");
    startColor = settings.color("startColor");
    endColor = settings.color("finishColor");
    angle = settings.varied("angle");
    startSpin = settings.varied("rotationStart");
    endSpin = settings.varied("rotationEnd");
    sourcePosition = settings.point("sourcePosition");
    sourceVariance = settings.point("sourcePositionVariance");

    // The check above has limited `type` to 0 or 1 for this cast, whereas `positionType` is
    // clamped into its range.
    mode = Mode(type);
    gravity = settings.point("gravity");
    speed = settings.varied("speed");
    radialAcceleration = settings.varied("radialAcceleration", "radialAccelVariance");
    tangentialAcceleration = settings.varied("tangentialAcceleration", "tangentialAccelVariance");
    rotationIsDirection = valueAt(map, "rotationIsDir").asBool();
    startRadius = settings.varied("maxRadius");
    endRadius = settings.varied("minRadius");
    rotatePerSecond = settings.varied("rotatePerSecond");
    positionType = PositionType(std::clamp(valueAt(map, "positionType").asInt(), 0, 2));
    yFlip = settings.number("yCoordFlipped", 1) < 0 ? -1 : 1;

    m_blend = {uint32_t(settings.number("blendFuncSource", float(BlendFunc::Alpha.src))),
               uint32_t(settings.number("blendFuncDestination", float(BlendFunc::Alpha.dst)))};
    setTexture(loadTexture(map, plist));
    return true;
}

bool ParticleSystem::initWithTotalParticles(unsigned total)
{
    if (!init())
        return false;
    ParticleSystem::setTotalParticles(total);
    scheduleUpdate(1);
    return true;
}

void ParticleSystem::setTotalParticles(unsigned total)
{
    // Shrinking drops the particles at the end. Resizing can move the quads, so a command that is
    // queued already gets the new address.
    m_total = total;
    m_liveCount = std::min(m_liveCount, total);
    m_particles.resize(total);
    m_quads.resize(total);
    m_command.setQuads(m_quads.data(), m_liveCount);
}

void ParticleSystem::setTexture(Texture* texture)
{
    m_texture = texture;
}

// Live particles go on to their end, but `emit` makes no new ones until `restart`.
void ParticleSystem::stop()
{
    m_active = false;
    if (emitDuration != Endless)
        m_elapsed = emitDuration;
    m_emitCounter = 0;
}

void ParticleSystem::restart()
{
    m_active = true;
    m_elapsed = 0;
    m_emitCounter = 0;
    // This is enough to drop the particles: entries beyond the count aren't drawn and are reset at
    // birth.
    m_liveCount = 0;
}

bool ParticleSystem::addParticle()
{
    if (isFull())
        return false;
    m_quads[m_liveCount] = {}; // unseen until the next update places it
    initParticle(m_particles[m_liveCount]);
    ++m_liveCount;
    return true;
}

void ParticleSystem::initParticle(Particle& particle)
{
    // Slots are reused, so values that aren't set below, such as those of the other mode, must not
    // survive from the previous particle.
    particle = {};
    particle.timeToLive = std::max(0.0f, pick(life));
    particle.position = {pick({sourcePosition.x, sourceVariance.x}), pick({sourcePosition.y, sourceVariance.y})};

    const float lifetime = particle.timeToLive;
    particle.color = pick(startColor);
    // The end colour is picked once, and the difference is spread over the lifetime: red from 1 to
    // 0.2 in 2 seconds changes by -0.4 a second.
    const Color4F end = pick(endColor);
    particle.deltaColor = {perSecond(end.r - particle.color.r, lifetime), perSecond(end.g - particle.color.g, lifetime),
                           perSecond(end.b - particle.color.b, lifetime),
                           perSecond(end.a - particle.color.a, lifetime)};
    particle.size = std::max(0.0f, pick(startSize));
    // With `Unchanged` the change stays 0 from the reset above, so the size holds for life.
    if (endSize.value != Unchanged)
        particle.deltaSize = perSecond(std::max(0.0f, pick(endSize)) - particle.size, lifetime);
    particle.rotation = pick(startSpin);
    particle.deltaRotation = perSecond(pick(endSpin) - particle.rotation, lifetime);

    // Remembers where the emitter was at birth, so that `Space::originOf` can take out its later
    // movement. `Grouped` stores nothing, and its particles move along with the emitter.
    if (positionType == PositionType::Free)
        particle.startPosition = emitterToParticleTransform().apply(Vec2());
    else if (positionType == PositionType::Relative)
        particle.startPosition = position();

    const float direction = pick(angle) * RadiansPerDegree;
    if (mode == Mode::Gravity)
    {
        particle.direction = Vec2(std::cos(direction), std::sin(direction)) * pick(speed);
        particle.radialAcceleration = pick(radialAcceleration);
        particle.tangentialAcceleration = pick(tangentialAcceleration);
        // Turns the picture into the direction of flight at birth. The minus matches `writeQuad`,
        // which negates the rotation again.
        if (rotationIsDirection)
            particle.rotation = -particle.direction.angle() / RadiansPerDegree;
        return;
    }
    particle.angle = direction;
    particle.radius = pick(startRadius);
    if (endRadius.value != Unchanged)
        particle.deltaRadius = perSecond(pick(endRadius) - particle.radius, lifetime);
    particle.radiansPerSecond = pick(rotatePerSecond) * RadiansPerDegree;
}

void ParticleSystem::update(float elapsed)
{
    // New particles come first, so that the loop below moves them and fills their blank quads in
    // the same update.
    emit(elapsed);
    const Space space = this->space();
    for (unsigned i = 0; i < m_liveCount;)
    {
        Particle& particle = m_particles[i];
        particle.timeToLive -= elapsed;
        if (particle.timeToLive <= 0)
        {
            // After `false` the system has left its parent and may be destroyed, so no member can
            // be touched any more.
            if (!bury(i))
                return;
            // The last particle may have taken this index and still needs its own step, so `i`
            // stays.
            continue;
        }
        moveParticle(particle, elapsed);
        writeQuad(i, space.originOf(particle) + particle.position);
        ++i;
    }
}

void ParticleSystem::emit(float elapsed)
{
    if (!m_active || !(emissionRate > 0))
        return;
    const float interval = 1 / emissionRate;
    // A full system saves up no time, or the missed particles would burst out as soon as places
    // became free.
    if (!isFull())
        m_emitCounter += elapsed;
    // At 50 a second the interval is 0.02, so 0.05 seconds give two particles and leave 0.01 for
    // the next update.
    while (!isFull() && m_emitCounter > interval)
    {
        addParticle();
        m_emitCounter -= interval;
    }
    m_elapsed += elapsed;
    if (emitDuration != Endless && emitDuration < m_elapsed)
        stop();
}

void ParticleSystem::moveParticle(Particle& particle, float elapsed)
{
    const float flip = float(yFlip);
    if (mode == Mode::Gravity)
    {
        // Radial acceleration works along the line from the particle's origin, tangential a
        // quarter turn from it. The velocity changes first, and the move below uses the new one.
        const Vec2 outwards = particle.position.normalized();
        const Vec2 sideways(-outwards.y, outwards.x);
        particle.direction +=
            (gravity + outwards * particle.radialAcceleration + sideways * particle.tangentialAcceleration) * elapsed;
        particle.position += particle.direction * (elapsed * flip);
    }
    else
    {
        particle.angle += particle.radiansPerSecond * elapsed;
        particle.radius += particle.deltaRadius * elapsed;
        // Computed anew from angle and radius instead of added up. Angle 0 with radius 10 lies at
        // (-10, 0), opposite to the angle.
        particle.position = {-std::cos(particle.angle) * particle.radius,
                             -std::sin(particle.angle) * particle.radius * flip};
    }
    particle.color.r += particle.deltaColor.r * elapsed;
    particle.color.g += particle.deltaColor.g * elapsed;
    particle.color.b += particle.deltaColor.b * elapsed;
    particle.color.a += particle.deltaColor.a * elapsed;
    particle.size = std::max(0.0f, particle.size + particle.deltaSize * elapsed);
    particle.rotation += particle.deltaRotation * elapsed;
}

bool ParticleSystem::bury(unsigned index)
{
    // Moving the last live particle into the gap keeps the live entries together without shifting
    // the rest. If the dead one is itself the last, lowering the count is enough.
    const unsigned last = m_liveCount - 1;
    if (index != last)
        copyParticle(last, index);
    m_liveCount = last;
    if (last > 0 || !removeWhenFinished)
        return true;

    // Leaving the parent may drop the last other reference, so this one keeps the object alive
    // until the function returns.
    const RefPtr<ParticleSystem> kept = this;
    unscheduleUpdate();
    removeFromParent();
    return false;
}

Vec2 ParticleSystem::Space::originOf(const Particle& particle) const
{
    // Quads are written in the emitter's space, so its movement since birth is taken out. In
    // `Relative`, a particle born with the emitter at x 10 has its origin at -15 once the emitter
    // is at 25.
    switch (type)
    {
    case PositionType::Free:
        return toEmitter.apply(particle.startPosition);
    case PositionType::Relative:
        return particle.startPosition - emitter;
    case PositionType::Grouped:
        break;
    }
    return {};
}

void ParticleSystem::writeQuad(unsigned index, const Vec2& centre)
{
    const Particle& particle = m_particles[index];
    const float half = particle.size / 2;
    // `right` and `up` are half edges of the turned square. Size 10 with a rotation of 90 gives
    // (0, -5) and (5, 0), a clockwise turn.
    Vec2 right(half, 0);
    if (particle.rotation != 0)
        right = right.rotated(-particle.rotation * RadiansPerDegree);
    const Vec2 up(-right.y, right.x);

    const Color3B& tint = displayedColor();
    const Color4B color(Color4F(particle.color.r * float(tint.r) / 255, particle.color.g * float(tint.g) / 255,
                                particle.color.b * float(tint.b) / 255,
                                particle.color.a * float(displayedOpacity()) / 255));
    const auto corner = [&](const Vec2& place, float u, float v) {
        return Vertex{{place.x, place.y, 0}, color, displayedAddedColor(), {u, v}};
    };
    m_quads[index] = {corner(centre - right + up, 0, 0), corner(centre - right - up, 0, 1),
                      corner(centre + right + up, 1, 0), corner(centre + right - up, 1, 1)};
}

void ParticleSystem::draw(Renderer& renderer, const Mat4& transform, uint32_t flags)
{
    // A system without a texture still runs its particles but queues nothing.
    if (m_liveCount == 0 || !m_texture)
        return;
    m_command.init(globalZ(), m_texture.get(), programState(), m_blend, m_quads.data(), m_liveCount, transform, flags);
    renderer.add(&m_command);
}

ParticleBatchNode* ParticleBatchNode::create(Texture* texture, unsigned)
{
    auto* node = make<ParticleBatchNode>();
    if (node)
        node->m_texture = texture;
    return node;
}

void ParticleBatchNode::addChild(Node* child, int z, int tag)
{
    // A null child or another kind of node gives null here and isn't added, and neither is a
    // system with another texture.
    const auto* system = dynamic_cast<ParticleSystem*>(child);
    if (ENGINE_ASSERT(system && system->texture() == m_texture.get(), "only particle systems of the batch's texture"))
        Node::addChild(child, z, tag);
}

} // namespace engine
