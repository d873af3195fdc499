/*
 * Checks image lookup, fitting pictures into nodes, and the shader effects, mostly by reading back
 * pixels of a small stage. An effect sets the program of a node, the stage draws a step, and the
 * colours are then compared, so a step must lie between a change and its pixel checks. Pixel rows
 * count from the bottom. Frames and programs come from process-wide caches, so tests compare
 * textures and programs by pointer.
 */
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/render/Program.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "support/LogCapture.h"
#include "support/Stage.h"
#include "tests/engine/render/Pictures.h"

#include <gtest/gtest.h>

using namespace engine;
using utils::image::CreateSpriteWithId;

namespace
{
const Color4B c_black(0, 0, 0, 255);
const Color4B c_orange(200, 100, 50, 255);

/// A frame of that size under a name; its left half is red, its right half blue.
SpriteFrame* AddFrame(const std::string& name, int width, int height)
{
    // Every frame gets a texture of its own, which lets IdsNeedNoExtension tell frames apart by
    // texture.
    Texture* texture = paintTexture(
        width, height, [=](int x, int) { return x < width / 2 ? Color4B(255, 0, 0, 255) : Color4B(0, 0, 255, 255); });
    SpriteFrame* frame = SpriteFrame::create(texture, {0, 0, float(width), float(height)});
    SpriteFrameCache::instance().add(name, frame);
    return frame;
}

Node* Box(float width, float height)
{
    Node* node = Node::create();
    node->setContentSize({width, height});
    return node;
}

Program* ProgramOf(const char* key)
{
    return ProgramCache::instance().get(key);
}
} // namespace

TEST(Images, IdsNeedNoExtension)
{
    const LogCapture log;
    const Stage stage({64, 64});
    SpriteFrame* png = AddFrame("icon.png", 8, 8);
    SpriteFrame* jpg = AddFrame("photo.jpg", 8, 8);
    AddFrame("folder.old/icon.png", 8, 8);
    SpriteFrame* webp = AddFrame("icon.webp", 8, 8);
    // A wrong extension falls back to one that exists, and png wins over webp when none is given,
    // but letter case counts. The order of the rows matters: Count finds parts of lines, so "icon"
    // has to be checked before "icon.PNG" logs a line that contains it.
    const std::pair<const char*, SpriteFrame*> cases[] = {
        {"icon", png},      {"icon.png", png},   {"icon.jpg", png},     {"photo", jpg},
        {"photo.png", jpg}, {"icon.webp", webp}, {"icon.PNG", nullptr}, {"folder.old/icon", nullptr},
        {"none", nullptr}};
    for (const auto& [id, frame] : cases)
    {
        const Sprite* sprite = CreateSpriteWithId(id);
        EXPECT_EQ(sprite ? sprite->texture() : nullptr, frame ? frame->texture() : nullptr) << id;
        EXPECT_EQ(log.Count(std::string("Asset not found: ") + id), frame ? 0 : 1);
    }
    EXPECT_EQ(CreateSpriteWithId(""), nullptr);
    // Still 3, so the empty id fails without a log line.
    EXPECT_EQ(log.Count("Asset not found"), 3);
}

TEST(Images, ClippingCoversANodeAndFittingStaysInside)
{
    Stage stage({300, 300});
    AddFrame("wide.png", 200, 100);
    Node* clipped = Box(100, 100);
    ASSERT_TRUE(utils::image::ClipImageIntoNode(clipped, "wide"));
    const auto* part = static_cast<const Sprite*>(clipped->children()[0].get());
    // The picture is 200 by 100, so it covers the node at scale 1 and loses 50 points on either
    // side.
    EXPECT_EQ(part->textureRect(), Rect(50, 0, 100, 100));
    EXPECT_EQ(part->boundingBox(), Rect(0, 0, 100, 100));

    Node* fitted = Box(100, 100);
    ASSERT_TRUE(utils::image::StretchImageIntoNode(fitted, "wide"));
    // Fitting halves it to 100 by 50 and centres it, leaving 25 points below and above.
    EXPECT_EQ(fitted->children()[0]->boundingBox(), Rect(0, 25, 100, 50));

    Node* empty = Box(0, 0);
    EXPECT_TRUE(utils::image::ClipImageIntoNode(empty, "wide") && utils::image::StretchImageIntoNode(empty, "wide"));
    // A node without a size leaves both pictures at scale 1 rather than shrinking them to nothing.
    EXPECT_EQ(empty->children()[0]->scale() * empty->children()[1]->scale(), 1);
    EXPECT_FALSE(utils::image::ClipImageIntoNode(nullptr, "wide"));

    stage.scene().addChild(clipped);
    stage.step();
    // Node x 2 shows picture x 52, in the red half, and 97 shows 147, in the blue one. Pixel 110
    // lies beyond the node, where the cut parts must not appear.
    EXPECT_COLOR(stage.pixel(2, 50), 255, 0, 0, 255);
    EXPECT_COLOR(stage.pixel(97, 50), 0, 0, 255, 255);
    EXPECT_COLOR(stage.pixel(110, 50), c_black);
}

TEST(Shaders, GreyAndBackDownTheTree)
{
    Stage stage({64, 64});
    Sprite* sprite = Sprite::create(plainTexture(64, 64, c_orange));
    Label* label = Label::create();
    Node* parent = Box(64, 64);
    stage.scene().addChild(parent);
    parent->addChild(label);
    label->addChild(sprite);
    Program* letters = label->program();

    renderGrey(parent, true);
    stage.step();
    // 0.299 * 200 + 0.587 * 100 + 0.114 * 50 = 124.2.
    EXPECT_COLOR(stage.pixel(10, 10), 124, 124, 124, 255);
    // The label keeps the program that draws its letters, yet the walk goes on through it to the
    // sprite below.
    EXPECT_EQ(label->program(), letters);
    EXPECT_EQ(parent->program(), ProgramOf(programs::Grayscale));

    renderNormal(parent, true);
    stage.step();
    EXPECT_COLOR(stage.pixel(10, 10), c_orange);
    EXPECT_EQ(sprite->program(), ProgramOf(programs::TextureColorNoMvp));
}

TEST(Shaders, PlayersHandTheirPickerOn)
{
    struct Player final : Node, utils::shader::Player
    {
        // Stands in for a player that creates sprites later: it keeps the picker's answer for a
        // plain sprite, which differs from the program given to the masked player itself.
        void SetProgramPicker(const utils::shader::Picker& picker) override { drawnLater = picker(Sprite::create()); }
        Drawing GetDrawing() const override { return Drawing::MaskedQuads; }
        Program* drawnLater = nullptr;
    };
    const Stage stage({64, 64});
    // adopt takes over the reference that new starts with, so the player is released with the
    // pointer.
    const auto player = RefPtr<Player>::adopt(new Player);
    renderGrey(player.get());
    EXPECT_EQ(player->program(), ProgramOf(programs::GrayscaleAlphaTextureNoMv));
    EXPECT_EQ(player->drawnLater, ProgramOf(programs::GrayscaleNoMv));
}

TEST(Shaders, SpriteEffects)
{
    const LogCapture log;
    Stage stage({100, 50});
    Sprite* sprite = Sprite::create(plainTexture(100, 50, c_orange));
    stage.show(sprite);

    // The factors are clamped to 0..1 before they tint the grey 124: 2 gives 124, -1 gives 0 and
    // 0.5 gives 62. Likewise a saturation of 1.7 acts as 1 and brings back the original colour.
    renderDesaturateToColor(sprite, {2, -1, 0.5f, 1}, 0);
    stage.step();
    EXPECT_COLOR(stage.pixel(50, 25), 124, 0, 62, 255);
    renderDesaturateToColor(sprite, {1, 1, 1, 1}, 1.7f);
    stage.step();
    EXPECT_COLOR(stage.pixel(50, 25), c_orange);

    renderCuttingEdge(sprite, 20, 10, EdgeToCut::TopLeft);
    stage.step();
    // The point is 2 from the left and 3 from the top, inside the 20 by 10 corner; x 30 is already
    // past it.
    EXPECT_COLOR(stage.pixel(2, 47), c_black);
    EXPECT_COLOR(stage.pixel(30, 47), c_orange);
    EXPECT_COLOR(stage.pixel(97, 2), c_orange);
    renderCuttingEdge(sprite, 20, 10, EdgeToCut::BottomRight);
    stage.step();
    // A new cut replaces the earlier one, so the top left corner is back.
    EXPECT_COLOR(stage.pixel(2, 47), c_orange);
    EXPECT_COLOR(stage.pixel(97, 2), c_black);
    renderCuttingEdge(sprite, 0, 10, EdgeToCut::Both); // no corner to cut

    renderFadeout(sprite, 0, 1);
    stage.step();
    EXPECT_COLOR(stage.pixel(50, 40), c_orange);
    EXPECT_COLOR(stage.pixel(50, 10), c_black);

    // Checked before the calls below, which complain on purpose: the scene is no sprite and gives
    // one assertion in each of two effects, while null is ignored quietly.
    EXPECT_EQ(log.Count("ASSERT"), 0);
    renderFadeout(&stage.scene(), 0, 1);
    renderDesaturated(&stage.scene());
    renderDesaturated(nullptr);
    EXPECT_EQ(log.Count("ASSERT"), 2);
}

TEST(Shaders, BlurredSceneKeepsItsPlaces)
{
    Stage stage({64, 64});
    Sprite* lower = Sprite::create(plainTexture(64, 32, c_orange));
    lower->setAnchor({0, 0});
    stage.scene().addChild(lower);
    stage.step();
    for (int step : {2, 0}) // 0 counts as 1
    {
        Texture* blurred = createFullSceneBlur(10, step);
        ASSERT_TRUE(blurred);
        Sprite* picture = Sprite::create(blurred);
        // The rendered texture holds its rows upside down; without the flip the orange half would
        // show at the top.
        picture->setFlippedY(true);
        stage.show(picture);
        stage.step();
        stage.shot("blur");
        EXPECT_COLOR(stage.pixel(32, 10), c_orange);
        EXPECT_COLOR(stage.pixel(32, 55), c_black);
        const Color4B edge = stage.pixel(32, 32);
        // Row 32 is the border between orange and black, so a blurred red lies strictly between 0
        // and the full 200.
        EXPECT_TRUE(edge.r > 20 && edge.r < 180) << edge;
        // Otherwise the next round would blur this picture instead of the scene.
        picture->removeFromParent();
    }
}

TEST(Shaders, ColoursAndCustomPrograms)
{
    EXPECT_EQ(Grayed({255, 255, 255}), Color3B(255, 255, 255));
    // 29.9 + 88.05 + 22.8 = 140.75, and the fraction is cut off, not rounded.
    EXPECT_EQ(Grayed({100, 150, 200}), Color3B(140, 140, 140));
    // Halfway between red and its grey of 76: (255 + 76) / 2 gives 165 and 76 / 2 gives 38.
    EXPECT_EQ(Desaturated({255, 0, 0}, 0.5f), Color3B(165, 38, 38));

    const LogCapture log;
    Stage stage({64, 64});
    stage.step();
    EXPECT_TRUE(CustomShaders::GetShader("Custom:WaterIE"));
    EXPECT_FALSE(CustomShaders::GetShader("unknown"));
    EXPECT_EQ(log.Count("Can't create custom shader!"), 1);
}
