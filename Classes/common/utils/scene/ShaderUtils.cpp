/*
 * Changes how nodes are drawn by giving them shader programs from the shared cache, and mixes grey
 * tones for plain colours on the processor. Looks without parameters go through applyShader, which
 * walks the tree and asks a picker which program a node gets. Looks with parameters work on a
 * single sprite and pass their values in a ProgramState. The blur changes no node of the scene: it
 * draws the scene into an off-screen target and then filters that picture in two passes.
 */
#include "common/utils/scene/ShaderUtils.h"

#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Program.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <vector>

using engine::Node;
using engine::Program;
using engine::ProgramState;
using engine::Sprite;
using engine::Vec2;
using utils::shader::Player;

namespace programs = engine::programs;

namespace
{
constexpr int c_maxBlurRadius = 64; // the size of the program's table of weights

// Null, after a log entry, for an unknown key. Callers then leave the node with the program it
// had.
Program* FindProgram(const char* key)
{
    Program* program = engine::ProgramCache::instance().get(key);
    if (!program)
        LoggerComplain("General", std::string("No shader program ") + key);
    return program;
}

// A sprite without a texture counts as unmasked.
bool HasMask(const Sprite& sprite)
{
    return sprite.texture() && sprite.texture()->alphaTexture();
}

/// The programs of one look, by how a node is drawn.
struct Look
{
    const char* nodes;
    const char* quads;
    const char* maskedQuads;

    // Sprites are tested first, so a node that is both a Sprite and a Player is judged by its
    // texture and not by GetDrawing.
    Program* operator()(Node* node) const
    {
        if (const auto* sprite = dynamic_cast<Sprite*>(node))
            return FindProgram(HasMask(*sprite) ? maskedQuads : quads);
        const auto* player = dynamic_cast<Player*>(node);
        // A node that is no Player is treated like one that draws through nodes.
        switch (player ? player->GetDrawing() : Player::Drawing::Nodes)
        {
        case Player::Drawing::Quads:
            return FindProgram(quads);
        case Player::Drawing::MaskedQuads:
            return FindProgram(maskedQuads);
        default:
            return FindProgram(nodes);
        }
    }
};

constexpr Look c_grey = {programs::Grayscale, programs::GrayscaleNoMv, programs::GrayscaleAlphaTextureNoMv};
constexpr Look c_normal = {programs::TextureColor, programs::TextureColorNoMvp, programs::AlphaTextureNoMv};

/// A Gauss curve over radius samples to either side; all samples together weigh 1.
std::vector<float> BlurWeights(int radius)
{
    // Holds at least one element: for a radius of 0 or 1 the loop is skipped and the centre keeps
    // the full weight of 1.
    std::vector<float> weights(size_t(std::max(radius, 1)), 1.0f);
    for (int i = 1; i < radius; ++i)
    {
        // Runs up to 1 at the outermost sample. The loop starts at radius 2, so the divisor is at
        // least 1.
        const float x = 1.0f / float(radius - 1) * float(i);
        weights[size_t(i)] = 1.0f / (float(radius) * 0.8355428f) * std::exp(x * x * -4.4999995f);
        // A side sample counts twice, once to either side, so the centre gives up double its
        // weight. Radius 2: the side weighs exp(-4.5) / (2 * 0.8355) = 0.0066, which leaves 0.9867
        // for the centre.
        weights[0] += weights[size_t(i)] * -2.0f;
    }
    return weights;
}

// Prepares one direction of the blur. Without the program the sprite stays as it is, and the pass
// merely redraws the picture.
void ApplyBlurPass(Sprite* sprite, const Vec2& pixelSize, const Vec2& direction, int radius,
                   const std::vector<float>& weights)
{
    Program* program = FindProgram(programs::Blur);
    if (!program)
        return;
    ProgramState* state = ProgramState::create(program);
    state->set("radius", radius);
    state->set("pixelSize", pixelSize);
    state->set("direction", direction);
    state->set("weights", weights);
    sprite->setProgramState(state);
}

/// Draws a node into a new target of the screen's size.
engine::Texture* DrawScreen(Node* node)
{
    engine::Director& director = engine::Director::instance();
    const engine::Size size = director.visibleSize();
    engine::RenderTarget* target = engine::RenderTarget::create(int(size.width), int(size.height));
    if (!target)
        return nullptr;
    // Cleared to full transparency, so a null node, as when no scene is running, gives an empty
    // picture and not a failure.
    target->beginWithClear(0, 0, 0, 0);
    if (node)
        node->visit(director.renderer(), engine::Mat4::Identity, 0);
    target->end();
    return target->texture();
}
} // namespace

namespace utils::shader
{
void applyShader(Node* node, bool recursive, const Picker& picker)
{
    if (!node || !picker)
        return;

    // Only the label itself is passed over: with recursive set, its children are still visited.
    if (!dynamic_cast<engine::Label*>(node))
    {
        // The player gets the picker itself, since it must also treat what it will draw later. The
        // program for the player's own node is set separately below.
        if (auto* player = dynamic_cast<Player*>(node))
            player->SetProgramPicker(picker);
        if (Program* program = picker(node))
            node->setProgram(program);
    }
    if (!recursive)
        return;

    // A nine-slice holds its parts as protected children, apart from the list walked below, so
    // they need a loop of their own.
    if (const auto* slices = dynamic_cast<engine::NineSlice*>(node))
    {
        for (const auto& part : slices->protectedChildren())
            applyShader(part.get(), true, picker);
    }
    for (const auto& child : node->children())
        applyShader(child.get(), true, picker);
}
} // namespace utils::shader

void renderGrey(Node* node, bool recursive)
{
    // The Look is callable and is copied into the Picker, so a player may keep the picker after
    // this call.
    utils::shader::applyShader(node, recursive, c_grey);
}

void renderNormal(Node* node, bool recursive)
{
    // Nothing remembers earlier programs: nodes get the standard ones, whatever they were drawn
    // with before.
    utils::shader::applyShader(node, recursive, c_normal);
}

void renderDesaturateToColor(Node* item, const engine::Color4F& color, float saturation)
{
    auto* sprite = dynamic_cast<Sprite*>(item);
    if (!sprite)
    {
        // A null item is let through silently; only a real node of another kind is reported.
        QX_ASSERT(item == nullptr, "No DesaturateToColor shader specified for non-Sprite.");
        return;
    }

    Program* program = FindProgram(HasMask(*sprite) ? programs::DesaturateAlphaTextureNoMv : programs::DesaturateNoMv);
    if (!program)
        return;
    const auto part = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
    // A fresh state for this sprite alone, so others drawn with the same program keep their own
    // colour and saturation.
    ProgramState* state = ProgramState::create(program);
    state->set("u_color", engine::Vec4(part(color.r), part(color.g), part(color.b), part(color.a)));
    state->set("u_saturation", part(saturation));
    sprite->setProgramState(state);
}

void renderDesaturated(Node* node)
{
    // White leaves the grey untinted, and a fifth of the sprite's own colour remains.
    renderDesaturateToColor(node, {1, 1, 1, 1}, 0.2f);
}

void renderFadeout(Node* node, float yMin, float yMax)
{
    if (!node)
        return;
    auto* sprite = dynamic_cast<Sprite*>(node);
    if (!sprite)
    {
        QX_ASSERT(false, "No Fadeout shader for non-Sprite: it would need the full transform.");
        return;
    }

    const bool masked = HasMask(*sprite);
    Program* program = FindProgram(masked ? programs::FadeoutAlphaTextureNoMv : programs::FadeoutNoMv);
    if (!program)
        return;
    const auto setBand = [&](ProgramState* state) {
        state->set("y_min", yMin);
        state->set("y_max", yMax);
    };
    // Unmasked sprites are drawn with this shared state, so a call for one of them moves the band
    // of the others too.
    setBand(program->sharedState());
    if (!masked)
    {
        sprite->setProgram(program);
        return;
    }
    // A masked sprite has its own state, and its band stays put when another sprite gets a
    // different one.
    ProgramState* state = ProgramState::create(program);
    setBand(state);
    sprite->setProgramState(state);
}

void renderCuttingEdge(Sprite* sprite, float horizontal, float vertical, EdgeToCut edge)
{
    // Offsets are measured in heights of the picture, which spans 0 to 1. One this far outside
    // moves the cutting line off the picture and leaves that corner whole.
    constexpr float c_outOfReach = 10;
    const engine::Rect rect = sprite ? sprite->textureRect() : engine::Rect();
    // horizontal and the height of the rectangle are divisors below, so a zero ends here with the
    // sprite unchanged.
    if (!sprite || !sprite->texture() || horizontal == 0 || rect.width <= 0 || rect.height <= 0)
        return;
    Program* program = FindProgram(programs::CuttingEdgeNoMv);
    if (!program)
        return;
    QX_ASSERT(edge >= EdgeToCut::TopLeft && edge <= EdgeToCut::Both, "Unspecified edge type");

    // The steepness of the cut once both sides of the picture are scaled to 1. Legs of 20 and 10
    // on a picture of 200 by 50 give 10 / 20 * 200 / 50 = 2, and top becomes 10 / 50 = 0.2.
    const float slope = vertical / horizontal * rect.width / rect.height;
    const float top = vertical / rect.height;
    const engine::Size texture = sprite->texture()->size();
    ProgramState* state = ProgramState::create(program);
    state->set("u_tg", slope);
    // Place and size go in as fractions of the whole texture, because the sprite may show only a
    // part of it.
    state->set("u_coords", Vec2(rect.x / texture.width, rect.y / texture.height));
    state->set("u_offset_top", edge == EdgeToCut::BottomRight ? -c_outOfReach : top);
    state->set("u_total_height", rect.height / texture.height);
    state->set("u_total_width", rect.width / texture.width);
    // The same cut mirrored into the opposite corner. With the numbers above, 2 + 1 - 0.2 = 2.8: a
    // line falling from there with slope 2 meets the right edge at 0.8 and the bottom edge at 0.9.
    state->set("u_offset_bot", edge == EdgeToCut::TopLeft ? c_outOfReach : slope + 1 - top);
    sprite->setProgramState(state);
}

engine::Texture* createFullSceneBlur(int size, int step)
{
    const std::clock_t start = std::clock();
    // Step is a divisor, so zero and negative values become 1.
    step = std::max(step, 1);
    // Size 40 with step 4 gives 10 samples; size 1000 would give 250 and is held at 64. A negative
    // size ends at 0.
    const int radius = std::clamp(size / step, 0, c_maxBlurRadius);
    const std::vector<float> weights = BlurWeights(radius);
    const engine::Size screen = engine::Director::instance().visibleSize();
    // The distance between samples as a fraction of the screen: step 4 on a width of 1000 gives
    // 0.004.
    const Vec2 pixelSize(float(step) / screen.width, float(step) / screen.height);

    engine::Texture* texture = DrawScreen(engine::Director::instance().runningScene());
    // A Gauss blur splits into a horizontal and a vertical pass, so the work per pixel grows with
    // the radius and not with its square. The second pass reads what the first one drew.
    for (const Vec2& direction : {Vec2(1, 0), Vec2(0, 1)})
    {
        // A target or sprite that can't be made ends the whole blur with null, not with a picture
        // blurred in one direction.
        Sprite* sprite = texture ? Sprite::create(texture) : nullptr;
        if (!sprite)
            return nullptr;
        sprite->setPosition(Vec2(screen) * 0.5f);
        sprite->setFlippedY(true); // targets hold their picture upside down
        ApplyBlurPass(sprite, pixelSize, direction, radius, weights);
        texture = DrawScreen(sprite);
    }
    LoggerDoLog(ILogger::Debug, "General", "Blur time in ms: %.5f", double(std::clock() - start) / 1000000 * 1000);
    return texture;
}

engine::Color3B Grayed(const engine::Color3B& color)
{
    // The three factors add up to 1, so the sum fits a byte. The fraction is dropped: pure red
    // gives 76.2 and becomes 76.
    const auto grey = uint8_t(int(float(color.r) * 0.299f + float(color.g) * 0.587f + float(color.b) * 0.114f));
    return {grey, grey, grey};
}

engine::Color3B Desaturated(const engine::Color3B& color, float amount)
{
    // Already scaled by amount, so mix only has to add it. Pure red at 0.5 gives 38.1 here; its
    // red part becomes 127.5 + 38.1, cut to 165, and the other two 38.
    const float grey = (float(color.r) * 0.299f + float(color.g) * 0.587f + float(color.b) * 0.114f) * amount;
    // Holds for amounts from 0 to 1, where the mix can't leave the range of a byte.
    const auto mix = [&](uint8_t part) { return uint8_t(int((1 - amount) * float(part) + grey)); };
    return {mix(color.r), mix(color.g), mix(color.b)};
}

// Derives two sets of coordinates for the normal map from one texture coordinate, the first with
// its axes swapped, so that the two layers of waves cross. Moving the offsets in zw shifts a layer
// without touching the vertices. The camera is given in texture coordinates.
const char* const CustomShaders::Vert_WaterIE = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
attribute vec4 a_color;
uniform mat4 u_mvp;
uniform vec3 uCamera;
uniform vec4 uWaveX; // scale and offset on the screen; this one lies on its side
uniform vec4 uWaveXY;
varying vec2 vTexCoord;
varying vec2 vWaveX;
varying vec2 vWaveXY;
varying vec3 vCamera;
void main()
{
    gl_Position = u_mvp * a_position;
    vTexCoord = a_texCoord;
    vWaveX = a_texCoord.yx * uWaveX.xy + uWaveX.zw;
    vWaveXY = a_texCoord * uWaveXY.xy + uWaveXY.zw;
    vCamera = vec3(uCamera.xy - a_texCoord, uCamera.z);
})";

// Adds both wave samples and subtracts 1, so two flat samples of (0.5, 0.5, 1) give the upright
// normal (0, 0, 1). The highlight grows as the reflected view turns towards z. The red channel of
// the picture controls the distortion: with a factor of 2, red 1 stops it and red 0 gives twice
// uDisplaceRatio. The result is opaque.
const char* const CustomShaders::Frag_WaterIE = R"(
varying vec2 vTexCoord;
varying vec2 vWaveX;
varying vec2 vWaveXY;
varying vec3 vCamera;
uniform sampler2D u_texture;
uniform sampler2D textureNormal;
uniform float uGlossiness;
uniform float uSpecularPower;
uniform float uDisplaceRatio;
uniform float uDisplaceFactor;
void main()
{
    vec3 waves = texture2D(textureNormal, vWaveX).rgb + texture2D(textureNormal, vWaveXY).grb - 1.0;
    vec3 normal = clamp(normalize(waves), -1.0, 1.0);
    vec3 camera = normalize(vCamera);
    vec3 reflected = 2.0 * dot(camera, normal) * normal - camera;
    float specular = pow(clamp(reflected.z, 0.0, 1.0), uGlossiness) * uSpecularPower;
    float displacement = uDisplaceRatio * clamp(2.0 - texture2D(u_texture, vTexCoord).r * uDisplaceFactor, 0.0, 2.0);
    vec4 water = texture2D(u_texture, vTexCoord - normal.xy * displacement);
    gl_FragColor = vec4(water.rgb + specular, 1.0);
})";

// Does nothing once the program is cached. If building it fails, nothing is added and the next
// call tries again.
void CustomShaders::Preload()
{
    engine::ProgramCache& cache = engine::ProgramCache::instance();
    if (cache.get("Custom:WaterIE"))
        return;
    if (Program* program = Program::create(Vert_WaterIE, Frag_WaterIE))
        cache.add("Custom:WaterIE", program);
}

Program* CustomShaders::GetShader(const std::string& name)
{
    const engine::ProgramCache& cache = engine::ProgramCache::instance();
    // Builds on first demand, so calling Preload beforehand is optional. The name is looked up
    // again afterwards, as Preload adds only its own program.
    if (!cache.get(name))
        Preload();
    Program* program = cache.get(name);
    QX_ASSERT(program, "Can't create custom shader!");
    return program;
}
