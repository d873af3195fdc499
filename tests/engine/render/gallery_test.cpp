/*
 * Paints a few textures by formula and sets up one scene with panels, tinted balls, shapes, nested
 * clipping, fire and progress displays. The scene runs for a while so that the fire fills up, then
 * part of it is drawn again into a render target, which joins the scene for the final shot. The
 * picture is meant for the eye; the one thing checked by number is how many particles live.
 */
#include "Pictures.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/DrawNode.h"
#include "engine/render/NineSlice.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/ProgressNode.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace engine;

namespace
{

/// How much of a pixel lies within a rounded rectangle.
float cover(float x, float y, float width, float height, float radius)
{
    // dx and dy measure how far the pixel's centre lies beyond the straight part, towards a
    // corner. With width 48 and radius 12, x = 0 gives 23.5 - 24 + 12 = 11.5; halfway down dy is
    // 0, so the cover is 12 - 11.5 + 0.5 = 1, while at the corner both are 11.5, the distance is
    // 16.3 and the cover is 0.
    const float dx = std::max(std::fabs(x + 0.5f - width / 2) - width / 2 + radius, 0.0f);
    const float dy = std::max(std::fabs(y + 0.5f - height / 2) - height / 2 + radius, 0.0f);
    return std::clamp(radius - std::sqrt(dx * dx + dy * dy) + 0.5f, 0.0f, 1.0f);
}

// Puts back the default sampling, since paintTexture turns linear filtering off and these pictures
// get scaled and rotated.
Texture* smooth(Texture* texture)
{
    texture->setSampling({});
    return texture;
}

/// A framed panel with round corners.
Texture* panel()
{
    return smooth(paintTexture(48, 48, [](int x, int y) {
        const float all = cover(float(x), float(y), 48, 48, 12);
        // The same shape moved in by 4 pixels and 8 smaller: at half height, x = 3 gives 0 and
        // takes the frame's colour, x = 4 gives 1 and takes the fill, so the frame is 4 pixels
        // wide.
        const float inside = cover(float(x - 4), float(y - 4), 40, 40, 9);
        const auto mix = [inside](int frame, int fill) {
            return uint8_t(float(frame) * (1 - inside) + float(fill) * inside);
        };
        return Color4B(mix(92, 236), mix(60, 222), mix(36, 190), uint8_t(all * 255));
    }));
}

Texture* ball()
{
    return smooth(paintTexture(64, 64, [](int x, int y) {
        // The highlight sits off centre at (22, 20). From there the shade falls from 255 to 105 at
        // a distance of 50 and stays there, as the factor is capped at 1. Grey lets setColor give
        // each ball its tint.
        const float light = std::hypot(float(x) - 22, float(y) - 20) / 50;
        const uint8_t shade = uint8_t(255 - 150 * std::min(1.0f, light));
        return Color4B(shade, shade, shade, uint8_t(cover(float(x), float(y), 64, 64, 32) * 255));
    }));
}

Texture* glow()
{
    return smooth(paintTexture(32, 32, [](int x, int y) {
        const float d = std::hypot(float(x) - 15.5f, float(y) - 15.5f) / 16;
        // Squaring makes the edge fade softly: halfway out a is 0.5, so the alpha is 0.25 * 255,
        // cut to 63. Beyond 16 pixels a is held at 0, or the square would make the corners bright
        // again.
        const float a = std::max(0.0f, 1 - d);
        return Color4B(255, 255, 255, uint8_t(a * a * 255));
    }));
}

NineSlice* makePanel(Texture* texture, const Rect& place)
{
    // Insets of 16 cut the 48 pixels into equal thirds. The corner radius of 12 fits within the
    // outer ones, so stretching the panel leaves its corners round.
    NineSlice* slice = NineSlice::createWithFrame(SpriteFrame::create(texture, {0, 0, 48, 48}), {16, 16, 16, 16});
    slice->setAnchor({0, 0});
    slice->setPosition(place.x, place.y);
    slice->setPreferredSize(place.size());
    return slice;
}

ParticleSystem* makeFire(Texture* texture)
{
    ParticleSystem* fire = ParticleSystem::createWithTotal(300);
    // At 220 a second and a mean life of 1.2 seconds about 264 particles live at once, below the
    // limit of 300 and above the 200 the test asks for. Changing one of these numbers can break
    // that check.
    fire->life = {1.2f, 0.4f};
    fire->emissionRate = 220;
    fire->angle = {90, 12};
    fire->speed = {90, 30};
    fire->sourceVariance = {18, 4};
    fire->startSize = {46, 10};
    fire->endSize = {8, 4};
    fire->startColor.value = {1, 0.45f, 0.1f, 0.5f};
    fire->endColor.value = {0.8f, 0.05f, 0, 0};
    fire->setTexture(texture);
    fire->setBlendFunc(BlendFunc::Additive);
    return fire;
}

} // namespace

/// Everything side by side, to be looked at.
TEST(Gallery, ShowsAllKindsOfPictures)
{
    Stage stage({960, 540});
    Scene& scene = stage.scene();
    // Held here because the raw pointer is handed to many nodes, the ball's down to the progress
    // displays.
    const RefPtr<Texture> panelTexture = panel();
    const RefPtr<Texture> ballTexture = ball();

    DrawNode* ground = DrawNode::create();
    ground->drawSolidRect({0, 0}, {960, 540}, {0.24f, 0.38f, 0.30f, 1});
    scene.addChild(ground);
    scene.addChild(makePanel(panelTexture.get(), {20, 290, 440, 230}));
    scene.addChild(makePanel(panelTexture.get(), {480, 290, 460, 230}));
    scene.addChild(makePanel(panelTexture.get(), {20, 20, 300, 250}));
    scene.addChild(makePanel(panelTexture.get(), {340, 20, 280, 250}));
    scene.addChild(makePanel(panelTexture.get(), {640, 20, 300, 250}));

    // Tinted, turned, scaled, faded and lit balls.
    const Color3B tints[] = {Color3B::White, {230, 90, 70},  {90, 170, 90},
                             {80, 130, 220}, {240, 190, 60}, {170, 90, 190}};
    for (int i = 0; i < 12; ++i)
    {
        Sprite* sprite = Sprite::create(ballTexture.get());
        sprite->setPosition(70 + float(i % 6) * 68, i < 6 ? 450 : 360);
        sprite->setColor(tints[i % 6]);
        sprite->setRotation(float(i) * 30);
        // The second row grows from 0.5 to 1.1, and its opacity goes from 110 + 6 * 12 = 182 to
        // 242, which still fits a byte.
        sprite->setScale(i < 6 ? 1 : 0.5f + float(i % 6) * 0.12f);
        sprite->setOpacity(uint8_t(i < 6 ? 255 : 110 + i * 12));
        if (i % 4 == 1)
            sprite->setAddedColor({70, 70, 70, 0});
        scene.addChild(sprite);
    }

    DrawNode* shapes = DrawNode::create();
    const Vec2 star[] = {{560, 320}, {640, 400}, {560, 480}, {500, 400}};
    shapes->drawPolygon(star, 4, {0.35f, 0.62f, 0.85f, 1}, 5, {0.15f, 0.25f, 0.4f, 1});
    shapes->drawSolidCircle({720, 405}, 62, 64, {0.85f, 0.35f, 0.25f, 1});
    // The angles run from -0.77 to 0.77, a fan even about the horizontal, while the width argument
    // grows from 1 to 5.9.
    for (int i = 0; i < 8; ++i)
        shapes->drawSegment({815, 400}, Vec2(815, 400) + Vec2(85, 0).rotated(float(i) * 0.22f - 0.77f),
                            1 + float(i) * 0.7f, {0.3f, 0.22f, 0.15f, 1});
    scene.addChild(shapes);

    // Two nested windows onto rows of balls.
    ClippingRectNode* window = ClippingRectNode::create({0, 0, 260, 210});
    window->setPosition(40, 40);
    ClippingRectNode* inner = ClippingRectNode::create({0, 0, 160, 130});
    inner->setPosition(50, 40);
    for (int i = 0; i < 40; ++i)
    {
        Sprite* sprite = Sprite::create(ballTexture.get());
        // Eight columns from x = -10 to 270 overlap both sides of the window, which is 260 wide,
        // so the clipping shows.
        sprite->setPosition(float(i % 8) * 40 - 10, float(i / 8) * 52);
        sprite->setColor({110, 130, 150});
        window->addChild(sprite);
        Sprite* bright = Sprite::create(ballTexture.get());
        // Taking away the inner window's position puts the bright ball exactly over its dim twin,
        // so the inner window seems to recolour the same rows.
        bright->setPosition(sprite->position() - inner->position());
        bright->setColor(tints[i % 6]);
        inner->addChild(bright);
    }
    window->addChild(inner);
    scene.addChild(window);

    ParticleSystem* fire = makeFire(glow());
    fire->setPosition(480, 70);
    scene.addChild(fire);

    for (int i = 0; i < 3; ++i)
    {
        Sprite* sprite = Sprite::create(ballTexture.get());
        sprite->setColor(tints[i + 1]);
        ProgressNode* progress = ProgressNode::create(sprite);
        progress->setPosition(700 + float(i) * 85, 210);
        progress->setPercentage(30 + float(i) * 25);
        scene.addChild(progress);
    }
    Sprite* fill = Sprite::create(smooth(plainTexture(240, 18, {90, 170, 90, 255})));
    ProgressNode* bar = ProgressNode::create(fill);
    bar->setType(ProgressNode::Type::Bar);
    // With the midpoint at the left edge and change along x alone, 65 percent of the 240 wide
    // picture leaves 156.
    bar->setMidpoint({0, 0.5f});
    bar->setBarChangeRate({1, 0});
    bar->setPercentage(65);
    bar->setPosition(790, 150);
    scene.addChild(bar);

    stage.run(1.5);

    // The fire's corner of the scene once more, small, through a render target.
    RenderTarget* target = RenderTarget::create(120, 100);
    // The source area is the fourth panel, where the fire burns. It shrinks by 120 / 280 across
    // and 100 / 250 down, so the copy is slightly distorted.
    target->setVirtualViewport({340, 20}, {0, 0, 280, 250}, {0, 0, 120, 100});
    target->beginWithClear(0, 0, 0, 1);
    // The target joins the scene after this, so the visit can't draw it into itself.
    scene.visit(Director::instance().renderer(), Mat4::Identity, 0);
    target->end();
    target->setAnchor({0.5f, 0.5f});
    target->setPosition(790, 85);
    scene.addChild(target);
    stage.step();
    stage.shot("all-kinds");
    EXPECT_GT(fire->liveCount(), 200u);
}
