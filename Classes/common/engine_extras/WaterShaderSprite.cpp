#include "common/engine_extras/WaterShaderSprite.h"

#include "common/utils/Logger.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/render/Program.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Director.h"

#include <cmath>

using engine::AffineTransform;
using engine::Mat4;
using engine::RenderTarget;
using engine::Size;
using engine::Sprite;
using engine::Vec2;

struct WaterShaderSprite::Params
{
    float waveScale;
    float displaceRatio; // for a map at its own size
    float displaceFactor;
    float glossiness;
    float specularPower;
    float waveSpeed; // map units per second
    engine::Vec3 camera;

    static const Params c_map;
    static const Params c_battle;
};

constexpr WaterShaderSprite::Params WaterShaderSprite::Params::c_map = {4.5f,  0.01f, 3.0f, 60.0f,
                                                                        0.48f, 8.7f,  {0.8f, 0.8f, -0.1f}};
constexpr WaterShaderSprite::Params WaterShaderSprite::Params::c_battle = {11.2f, 0.046f, 4.2f, 46.0f,
                                                                           0.27f, 17.0f,  {0.5f, 0.5f, -0.2f}};

namespace
{
constexpr const char* c_wavePicture = "wt_wave.png";
constexpr float c_longestStep = 0.04f; // seconds

/// Moves a coordinate on and keeps it within one period below 0, so that the waves always reach the far edges.
float Wrapped(float offset, float period)
{
    return offset >= 0 ? offset - period : offset < -period ? offset + period : offset;
}

/// Where the line through two points passes a height or a width.
float HeightAt(float x, const Vec2& a, const Vec2& b)
{
    return a.y + (x - a.x) * (b.y - a.y) / (b.x - a.x);
}

bool RunsAbove(float height, float x, const Vec2& a, const Vec2& b)
{
    return a.x != b.x && HeightAt(x, a, b) > height;
}

bool RunsBelow(float height, float x, const Vec2& a, const Vec2& b)
{
    return a.x != b.x && HeightAt(x, a, b) < height;
}
} // namespace

WaterShaderSprite* WaterShaderSprite::Create(engine::Node* sea, const engine::Rect& area)
{
    return engine::makeWith<WaterShaderSprite>([&](WaterShaderSprite& water) { return water.Init(sea, area); });
}

WaterShaderSprite::~WaterShaderSprite() = default;

bool WaterShaderSprite::Init(engine::Node* sea, const engine::Rect& area)
{
    engine::Program* program = CustomShaders::GetShader("Custom:WaterIE");
    if (!program)
        LoggerDoLog(ILogger::Error, "WaterShaderSprite", "shader failed");
    engine::Texture* wave = engine::TextureCache::instance().load(c_wavePicture);
    const Size screen = engine::Director::instance().visibleSize();
    const auto makeTarget = [&] { return RenderTarget::create(int(screen.width), int(screen.height)); };
    m_seaTarget = makeTarget();
    if (!sea || !program || !wave || !m_seaTarget)
        return false;
    wave->setSampling({.linear = true, .repeat = true});
    for (int i = 0; i < 2; ++i)
    {
        m_waveTargets[i] = makeTarget();
        m_waves[i] = Sprite::create(wave);
        if (!m_waveTargets[i] || !m_waves[i] || !m_waves[i]->texture())
            return false;
    }
    m_waves[0]->setRotation(90);
    m_waves[0]->setAnchor({1, 1});
    m_waves[1]->setAnchor({0, 0});

    if (!initWithTexture(m_seaTarget->texture(), {Vec2(), m_seaTarget->texture()->size()}))
        return false;
    setFlippedY(true);
    setAnchor({0, 0});
    engine::ProgramState* state = engine::ProgramState::create(program);
    state->set("textureNormalX", engine::RefPtr<engine::Texture>(m_waveTargets[0]->texture()));
    state->set("textureNormalXY", engine::RefPtr<engine::Texture>(m_waveTargets[1]->texture()));
    setProgramState(state);

    m_sea = sea;
    m_area = area;
    SetParams(Params::c_map);
    m_sea->setVisible(false);
    return true;
}

void WaterShaderSprite::SetBattleParams()
{
    SetParams(Params::c_battle);
}

void WaterShaderSprite::SetParams(const Params& params)
{
    m_waveScale = params.waveScale;
    m_waveSpeed = params.waveSpeed;
    m_displaceRatio = params.displaceRatio;
    engine::ProgramState& state = *programState();
    state.set("uDisplaceFactor", params.displaceFactor);
    state.set("uGlossiness", params.glossiness);
    state.set("uSpecularPower", params.specularPower);
    state.set("uCamera", params.camera);

    // Both cover the sea and one period more. The first lies on its side.
    const Size picture = m_waves[0]->texture()->size();
    const float wide = m_area.width / m_waveScale;
    const float high = m_area.height / (m_waveScale / 2);
    m_waves[0]->setScale(m_waveScale / 2, -m_waveScale);
    m_waves[0]->setTextureRect({0, 0, high, wide + picture.width});
    m_waves[1]->setScale(m_waveScale, m_waveScale / 2);
    m_waves[1]->setTextureRect({0, 0, wide + picture.width, high + picture.height});
    MoveWaves(0);
}

void WaterShaderSprite::SetCulling(const Vec2& top, const Vec2& bottom, const Vec2& left, const Vec2& right)
{
    m_land = {top, bottom, left, right, AffineTransform::scaling(0, 0), false};
}

bool WaterShaderSprite::IsCulled()
{
    if (!m_land || !m_sea->parent())
        return false;
    Land& land = *m_land;
    const AffineTransform now = m_sea->parent()->nodeToWorld();
    const AffineTransform& then = land.seenFrom;
    if (now.a == then.a && now.d == then.d && std::abs(now.tx - then.tx) <= 1 && std::abs(now.ty - then.ty) <= 1)
        return land.isCulled;

    land.seenFrom = now;
    const Size screen = engine::Director::instance().visibleSize();
    const Vec2 top = now.apply(land.top);
    const Vec2 bottom = now.apply(land.bottom);
    const Vec2 left = now.apply(land.left);
    const Vec2 right = now.apply(land.right);
    const bool seesWater = top.y < screen.height || right.x < screen.width || bottom.y > 0 || left.x > 0 ||
                           RunsBelow(screen.height, screen.width, right, top) ||
                           RunsAbove(0, screen.width, right, bottom) || RunsAbove(0, 0, left, bottom) ||
                           RunsBelow(screen.height, 0, left, top);
    land.isCulled = !seesWater;
    return land.isCulled;
}

void WaterShaderSprite::draw(engine::Renderer& renderer, const Mat4&, uint32_t)
{
    if (!m_sea->parent() || IsCulled())
        return;
    MoveWaves(std::min(engine::Director::instance().lastFrameTime(), c_longestStep));
    programState()->set("uDisplaceRatio", m_sea->parent()->nodeToWorld().a * m_displaceRatio);
    // Only when the frame is really drawn.
    renderer.addOnce(globalZ(), [this, &renderer] { DrawTargets(renderer); });
    m_command.init(globalZ(), texture(), programState(), blendFunc(), &quad(), 1, Mat4::Identity);
    renderer.add(&m_command);
}

void WaterShaderSprite::MoveWaves(float elapsed)
{
    const Size picture = m_waves[0]->texture()->size();
    const float step = m_waveSpeed * elapsed;
    m_offset = {Wrapped(m_offset.x + step, m_waveScale * picture.width),
                Wrapped(m_offset.y + step, m_waveScale * picture.height / 2)};
    m_waves[0]->setPosition(m_area.x + m_offset.x, m_area.y);
    m_waves[1]->setPosition(m_area.origin() + m_offset);
}

void WaterShaderSprite::DrawTargets(engine::Renderer& renderer)
{
    const Mat4 toWorld = Mat4::fromAffine(m_sea->parent()->nodeToWorld());
    const auto drawInto = [&](RenderTarget& target, engine::Node& node) {
        target.beginWithClear(0, 0, 0, 0);
        node.visit(renderer, toWorld, engine::TransformDirty);
        target.end();
    };
    m_sea->setVisible(true);
    drawInto(*m_seaTarget, *m_sea);
    m_sea->setVisible(false);
    for (int i = 0; i < 2; ++i)
        drawInto(*m_waveTargets[i], *m_waves[i]);
}
