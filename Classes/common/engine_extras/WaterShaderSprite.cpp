/*
 * Draws the hidden sea node into a texture as large as the screen, then draws that texture over
 * the screen through the water shader. Each frame `draw` first asks whether land covers
 * everything, then moves the waves, places them on the map and queues the two passes. All of this
 * reads the transform of the sea's parent, so waves, land and sea follow the map's scrolling and
 * zoom together.
 */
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
using engine::Vec2;

// One look of the water. SetParams sends four of the values to the shader once; wave scale, speed
// and displacement ratio stay in the sprite because they are needed anew for each frame.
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

constexpr WaterShaderSprite::Params WaterShaderSprite::Params::c_map = {
    4.5f, 0.01f, 3.0f, 60.0f, 0.48f, 8.7f, {0.8f, 0.8f, -0.1f}};
constexpr WaterShaderSprite::Params WaterShaderSprite::Params::c_battle = {
    11.2f, 0.046f, 4.2f, 46.0f, 0.27f, 17.0f, {0.5f, 0.5f, -0.2f}};

namespace
{
constexpr const char* c_wavePicture = "wt_wave.png";
// Limits the jump after a slow frame: at speed 8.7 the waves move at most 0.348 map units.
constexpr float c_longestStep = 0.04f; // seconds

/// From a share of the screen to a share of the wave's picture, which repeats; small numbers keep it exact.
engine::Vec4 Tiling(const Vec2& scale, const Vec2& offset)
{
    // Whole repeats change nothing in the picture, so only the fraction is kept. `floor` also
    // brings negative offsets into range: -0.25 becomes 0.75.
    return {scale.x, scale.y, offset.x - std::floor(offset.x), offset.y - std::floor(offset.y)};
}

/// Where the line through two points passes a height or a width.
float HeightAt(float x, const Vec2& a, const Vec2& b)
{
    // Divides by the difference in x, so callers must rule out a vertical line first.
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

// Gathers all that can fail first and hides the sea last, so a failure leaves the node visible.
bool WaterShaderSprite::Init(engine::Node* sea, const engine::Rect& area)
{
    engine::Program* program = CustomShaders::GetShader("Custom:WaterIE");
    if (!program)
        LoggerDoLog(ILogger::Error, "WaterShaderSprite", "shader failed");
    engine::Texture* wave = engine::TextureCache::instance().load(c_wavePicture);
    const Size screen = engine::Director::instance().visibleSize();
    m_seaTarget = RenderTarget::create(int(screen.width), int(screen.height));
    if (!sea || !program || !wave || !m_seaTarget)
        return false;
    // Repeat is required: the coordinates from PlaceWaves run past 1 when the picture fits more
    // than once across the screen.
    wave->setSampling({.linear = true, .repeat = true});
    m_wave = wave->size();

    if (!initWithTexture(m_seaTarget->texture(), {Vec2(), m_seaTarget->texture()->size()}))
        return false;
    setFlippedY(true);
    setAnchor({0, 0});
    engine::ProgramState* state = engine::ProgramState::create(program);
    state->set("textureNormal", engine::RefPtr<engine::Texture>(wave));
    setProgramState(state);

    m_sea = sea;
    m_area = area;
    // Writes into the program state, so it must come after setProgramState.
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
}

void WaterShaderSprite::SetCulling(const Vec2& top, const Vec2& bottom, const Vec2& left, const Vec2& right)
{
    // The zero scale matches no parent with a real scale, which forces the next IsCulled to
    // compute.
    m_land = {top, bottom, left, right, AffineTransform::scaling(0, 0), false};
}

// Answers from the last result while the parent has kept its scale and moved by no more than one
// unit on each axis.
bool WaterShaderSprite::IsCulled()
{
    if (!m_land || !m_sea->parent())
        return false;
    Land& land = *m_land;
    const AffineTransform now = m_sea->parent()->nodeToWorld();
    const AffineTransform& then = land.seenFrom;
    // Compares with the place of the last computation, not of the last frame, so slow scrolling
    // adds up: two moves of 0.6 make 1.2 and force a new answer.
    if (now.a == then.a && now.d == then.d && std::abs(now.tx - then.tx) <= 1 && std::abs(now.ty - then.ty) <= 1)
        return land.isCulled;

    land.seenFrom = now;
    const Size screen = engine::Director::instance().visibleSize();
    const Vec2 top = now.apply(land.top);
    const Vec2 bottom = now.apply(land.bottom);
    const Vec2 left = now.apply(land.left);
    const Vec2 right = now.apply(land.right);
    // The land is a four-cornered shape standing on its bottom corner. Water shows if one of its
    // corners lies inside the matching screen edge, or if one of its sides cuts off a corner of
    // the screen. On a screen 100 by 100, a side from left (-50, 50) to top (50, 150) passes x = 0
    // at height 100 and just covers the upper left corner; with the top at 140 it passes at 95,
    // and water shows.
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
    // Scales the bending with the map's zoom: a ratio of 0.01 at zoom 0.5 becomes 0.005.
    programState()->set("uDisplaceRatio", m_sea->parent()->nodeToWorld().a * m_displaceRatio);
    PlaceWaves();
    // Only when the frame is really drawn.
    renderer.addOnce(globalZ(), [this, &renderer] { DrawSea(renderer); });
    // Queued after the sea's pass with the same z, because this quad samples the texture which
    // that pass fills. The identity matrix ties it to the screen, whatever the node's own
    // position.
    m_command.init(globalZ(), texture(), programState(), blendFunc(), &quad(), 1, Mat4::Identity);
    renderer.add(&m_command);
}

// Wraps after one repeat of the second layer, so the offset stays small without a visible jump.
// With scale 4.5 and a picture 100 wide the repeat is 450 units: 449.9 + 0.348 wraps to 0.248.
// Vertically it is half of that for the same picture size, to match PlaceWaves.
void WaterShaderSprite::MoveWaves(float elapsed)
{
    const float step = m_waveSpeed * elapsed;
    m_offset = {std::fmod(m_offset.x + step, m_waveScale * m_wave.width),
                std::fmod(m_offset.y + step, m_waveScale * m_wave.height / 2)};
}

/// They lie on the map, half as high as wide.
void WaterShaderSprite::PlaceWaves()
{
    const Size screen = engine::Director::instance().visibleSize();
    const AffineTransform toMap = m_sea->parent()->nodeToWorld().inverse();
    // The screen's size in map units: at zoom 0.5 a screen 1000 wide shows 2000. Only the scale is
    // used, so the map must not be rotated.
    const Vec2 view(screen.width * toMap.a, screen.height * toMap.d);
    // The map point at the screen's origin, counted from the sea's corner. This shift pins the
    // waves to the map while it scrolls.
    const Vec2 corner = Vec2(toMap.tx, toMap.ty) - m_area.origin();
    const float wide = m_waveScale;
    const float high = m_waveScale / 2;
    // The first layer lies a quarter turn round: the picture's width is measured along the map's y
    // and its height along x.
    programState()->set("uWaveX",
                        Tiling({-view.y / (high * m_wave.width), view.x / (wide * m_wave.height)},
                               {-corner.y / (high * m_wave.width), (corner.x - m_offset.x) / (wide * m_wave.height)}));
    // Subtracting the offset from x makes the waves run towards greater x. A view 900 units wide,
    // at scale 4.5 and with a picture 100 wide, holds two repeats.
    programState()->set("uWaveXY", Tiling({view.x / (wide * m_wave.width), -view.y / (high * m_wave.height)},
                                          {(corner.x - m_offset.x) / (wide * m_wave.width),
                                           (m_offset.y - corner.y) / (high * m_wave.height)}));
}

// Shows the sea just for this pass, so the normal drawing of the scene keeps skipping it. The
// visit starts at the node itself, so the parent's transform has to be handed in.
void WaterShaderSprite::DrawSea(engine::Renderer& renderer)
{
    m_sea->setVisible(true);
    m_seaTarget->beginWithClear(0, 0, 0, 0);
    m_sea->visit(renderer, Mat4::fromAffine(m_sea->parent()->nodeToWorld()), engine::TransformDirty);
    m_seaTarget->end();
    m_sea->setVisible(false);
}
