/*
 * Paints small textures from functions of (x, y), shows them as sprites and nine-slices, and
 * compares pixels read back from the stage with colours worked out by hand. Texture rows count
 * from the top and stage rows from the bottom, so the helpers and the large comparison turn them
 * over. Shader programs are tried on one plain colour. How well the renderer joins sprites is told
 * by its statistics, which are read straight after a step, before any pixel is asked for.
 */
#include "engine/render/Sprite.h"

#include "Pictures.h"
#include "engine/render/Image.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Program.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace engine;

namespace
{

const Color4B Red(255, 0, 0, 255);
const Color4B Green(0, 255, 0, 255);
const Color4B Blue(0, 0, 255, 255);
const Color4B White(255, 255, 255, 255);
const Color4B Black(0, 0, 0, 255);

Sprite* placed(Sprite* sprite, float x, float y)
{
    sprite->setAnchor({0, 0});
    sprite->setPosition(x, y);
    return sprite;
}

/// Four quarters: red and green above, blue and white below.
Color4B quarters(int x, int y, int width, int height)
{
    if (y < height / 2)
        return x < width / 2 ? Red : Green;
    return x < width / 2 ? Blue : White;
}

/// Colours at the picture's corners, as shown: top left, top right, bottom left, bottom right.
std::vector<Color4B> cornersOf(const Stage& stage, int x, int y, int width, int height)
{
    // Reads the second pixel from each edge, which keeps the check off pixels where filtering
    // could mix in the surroundings.
    return {stage.pixel(x + 1, y + height - 2), stage.pixel(x + width - 2, y + height - 2), stage.pixel(x + 1, y + 1),
            stage.pixel(x + width - 2, y + 1)};
}

} // namespace

TEST(Sprite, ColorsReachThePixelThroughThreeLevels)
{
    struct Case
    {
        bool cascade;
        Color4B pixel;
    };
    // Texture (200, 100, 50); parents (128, 255, 255) with 50 % opacity and an added (10, 0, 40).
    for (const Case& expected : {Case{true, {55, 50, 45, 255}}, Case{false, {200, 100, 70, 255}}})
    {
        Stage stage({64, 64});
        Node* top = Node::create();
        Node* middle = Node::create();
        Sprite* sprite = placed(Sprite::create(plainTexture(20, 20, {200, 100, 50, 255})), 10, 10);
        for (Node* node : {top, middle})
        {
            node->setCascadeColor(expected.cascade);
            node->setCascadeOpacity(expected.cascade);
        }
        // Red: 200 x 128 / 255 + 10 = 110, halved by the opacity to 55. Blue: 50 + 20 + 20 = 90,
        // halved to 45. Added colour thus comes after the tint and before the opacity. middle has
        // nothing of its own to give and just hands on top's. Without the cascade the sprite's own
        // 20 is all that is added: 50 + 20 = 70.
        top->setColors(128, {128, 255, 255}, {10, 0, 20, 0});
        sprite->setAddedColor({0, 0, 20, 0});
        stage.scene().addChild(top);
        top->addChild(middle);
        middle->addChild(sprite);
        stage.step();
        EXPECT_COLOR(stage.pixel(20, 20), expected.pixel);
        EXPECT_COLOR(stage.pixel(5, 5), Black);
    }
}

TEST(Sprite, AddedColorStaysOffTransparentPixels)
{
    Stage stage({32, 32});
    // The right half is transparent: the added 90 has to be weighted by the texel's alpha, or it
    // would light up pixels where there is no picture.
    Texture* half = paintTexture(16, 16, [](int x, int) { return x < 8 ? Color4B(0, 0, 0, 255) : Color4B(); });
    Sprite* sprite = placed(Sprite::create(half), 0, 0);
    sprite->setAddedColor({90, 90, 90, 0});
    stage.scene().addChild(sprite);
    stage.step();
    EXPECT_COLOR(stage.pixel(4, 8), 90, 90, 90, 255);
    EXPECT_COLOR(stage.pixel(12, 8), Black);
}

TEST(Sprite, ShowsFramesHoweverTheyAreStored)
{
    // An untrimmed picture of 20 x 12 whose inner 16 x 8 lies in the sheet, upright or turned by a quarter.
    const Rect upright(4, 6, 16, 8);
    // In the turned copy, texel (39, 6) is the picture's top left and (32, 21) its bottom right:
    // going down the sheet is going right in the picture, and going left is going down.
    const RefPtr<Texture> sheet = paintTexture(64, 32, [](int x, int y) {
        if (x >= 4 && x < 20 && y >= 6 && y < 14)
            return quarters(x - 4, y - 6, 16, 8);
        // Turned clockwise: the picture's top is on the right.
        if (x >= 32 && x < 40 && y >= 6 && y < 22)
            return quarters(y - 6, 39 - x, 16, 8);
        return Black;
    });
    struct Case
    {
        const char* name;
        bool rotated;
        bool flipX;
        bool flipY;
        std::vector<Color4B> corners;
        // The border is 4 in all each way, so 2 on either side when centred; the offset (1, 1)
        // makes it 3 on the left and below. A flip mirrors the offset too, which leaves 2 - 1 = 1
        // on that side.
        Vec2 at; // of the trimmed part
    };
    // The trimmed part's middle is one point right of and above the picture's.
    const Case cases[] = {
        {"upright", false, false, false, {Red, Green, Blue, White}, {3, 3}},
        {"turned", true, false, false, {Red, Green, Blue, White}, {3, 3}},
        {"flipped x", false, true, false, {Green, Red, White, Blue}, {1, 3}},
        {"turned, flipped y", true, false, true, {Blue, White, Red, Green}, {3, 1}},
    };
    Stage stage({64, 64});
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.name);
        // The rectangle keeps the picture's own 16 x 8 even when turned, although it covers 8 x 16
        // texels of the sheet.
        const Rect rect = test.rotated ? Rect(32, 6, 16, 8) : upright;
        Sprite* sprite = placed(
            Sprite::createWithFrame(SpriteFrame::create(sheet.get(), rect, test.rotated, {1, 1}, {20, 12})), 10, 10);
        sprite->setFlippedX(test.flipX);
        sprite->setFlippedY(test.flipY);
        // The size is that of the untrimmed picture; the trimmed part is placed within it.
        EXPECT_EQ(sprite->contentSize(), Size(20, 12));
        stage.scene().addChild(sprite);
        stage.step();
        EXPECT_EQ(cornersOf(stage, 10 + int(test.at.x), 10 + int(test.at.y), 16, 8), test.corners);
        EXPECT_COLOR(stage.pixel(10 + int(test.at.x) - 1, 14), Black);
        sprite->removeFromParent();
    }
}

TEST(Sprite, TextureRectangleCutsAndTiles)
{
    Stage stage({64, 64});
    Texture* texture = paintTexture(8, 8, [](int x, int y) { return quarters(x, y, 8, 8); });
    // With nearest sampling the quarters keep sharp borders, so pixels close to a seam can be
    // compared exactly.
    texture->setSampling({.linear = false, .repeat = true});
    Sprite* sprite = placed(Sprite::create(texture), 0, 0);
    stage.scene().addChild(sprite);

    // Over an 8 x 8 texture this is two and a half tiles by two. Stage (13, 7) is row 8 from the
    // top, so texel (5, 0), green; stage (18, 1) is row 14, so texel (2, 6), blue.
    sprite->setTextureRect({0, 0, 20, 16});
    EXPECT_EQ(sprite->contentSize(), Size(20, 16));
    stage.step();
    EXPECT_COLOR(stage.pixel(1, 15), Red);
    EXPECT_COLOR(stage.pixel(9, 15), Red);
    EXPECT_COLOR(stage.pixel(13, 7), Green);
    EXPECT_COLOR(stage.pixel(18, 1), Blue);
    EXPECT_COLOR(stage.pixel(21, 1), Black);

    // A cut without width is legal: the size follows it and nothing is drawn.
    sprite->setTextureRect({4, 0, 0, 8});
    stage.step();
    EXPECT_EQ(sprite->contentSize(), Size(0, 8));
    EXPECT_COLOR(stage.pixel(0, 1), Black);
}

TEST(Sprite, Blends)
{
    Stage stage({32, 32});
    stage.scene().addChild(placed(Sprite::create(plainTexture(32, 32, {100, 100, 100, 255})), 0, 0));
    Sprite* light = placed(Sprite::create(plainTexture(16, 16, {60, 0, 200, 128})), 0, 0);
    stage.scene().addChild(light);
    stage.step();
    // Alpha 128 is about a half: 30 + 50 = 80, 0 + 50 = 50, 100 + 50 = 150.
    EXPECT_COLOR(stage.pixel(4, 4), 80, 50, 150, 255);
    light->setBlendFunc(BlendFunc::Additive);
    // Additive keeps the whole background, while the source is still weighted by its alpha: 100 +
    // 30, 100 + 0, 100 + 100.
    EXPECT_COLOR(stage.pixel(4, 4), 130, 100, 200, 255);
}

TEST(Sprite, EmptyOnesAreLegal)
{
    ExpectComplaint("nowhere");
    Stage stage({32, 32});
    Sprite* sprite = Sprite::create();
    stage.show(sprite);
    stage.step();
    EXPECT_EQ(sprite->contentSize(), Size());
    EXPECT_EQ(sprite->frame(), nullptr);
    EXPECT_EQ(Sprite::createWithFrameName("nowhere"), nullptr);
    EXPECT_EQ(Sprite::createWithFrame(nullptr), nullptr);
    EXPECT_EQ(Sprite::create(static_cast<Texture*>(nullptr)), nullptr);
    sprite->setTexture(plainTexture(4, 4));
    EXPECT_EQ(sprite->contentSize(), Size(4, 4));
}

TEST(Sprite, MaskedTexturesTakeTheirAlphaFromTheSecondPicture)
{
    Stage stage({32, 32});
    Texture* colors = plainTexture(16, 16, {200, 100, 0, 255});
    // Both mask colours have alpha 255 and differ in red alone, so the mask's red has to decide
    // what is seen.
    colors->setAlphaTexture(paintTexture(16, 16, [](int x, int) { return x < 8 ? Red : Black; }));
    Sprite* sprite = placed(Sprite::create(colors), 0, 0);
    stage.scene().addChild(sprite);
    stage.step();
    EXPECT_COLOR(stage.pixel(4, 4), 200, 100, 0, 255);
    EXPECT_COLOR(stage.pixel(12, 4), Black);
    EXPECT_FALSE(sprite->programState()->isShared());

    sprite->setProgram(ProgramCache::instance().get(programs::GrayscaleAlphaTextureNoMv));
    EXPECT_COLOR(stage.pixel(4, 4), 119, 119, 119, 255); // 0.299 x 200 + 0.587 x 100
    EXPECT_COLOR(stage.pixel(12, 4), Black);
}

TEST(Programs, ComputeWhatTheirKeysPromise)
{
    Stage stage({64, 64});
    Sprite* sprite = placed(Sprite::create(plainTexture(64, 64, {200, 100, 0, 255})), 0, 0);
    stage.scene().addChild(sprite);
    struct Case
    {
        const char* key;
        // The literal's type decides what a Value holds: 2 goes in as an integer, 1.0f as a float.
        std::vector<std::pair<const char*, ProgramState::Value>> values;
        Vec2 at;
        Color4B pixel;
    };
    // Desaturated fully, the grey of 118.5 is tinted by (1, 0.5, 0) to (119, 59, 0); at saturation
    // 1 the colours stay as they are. The blur's weights make 0.5 + 2 x 0.25 = 1, so a plain
    // picture comes out unchanged. sina and cosa belong to an angle of one degree.
    const Case cases[] = {
        {programs::TextureColor, {}, {9, 9}, {200, 100, 0, 255}},
        {programs::Grayscale, {}, {9, 9}, {119, 119, 119, 255}},
        {programs::GrayscaleNoMv, {}, {9, 9}, {119, 119, 119, 255}},
        {programs::DesaturateNoMv,
         {{"u_color", Vec4(1, 0.5f, 0, 1)}, {"u_saturation", 0.0f}},
         {9, 9},
         {119, 59, 0, 255}},
        {programs::DesaturateNoMv, {{"u_color", Vec4(1, 1, 1, 1)}, {"u_saturation", 1.0f}}, {9, 9}, {200, 100, 0, 255}},
        {programs::FadeoutNoMv, {{"y_min", 0.0f}, {"y_max", 1.0f}}, {9, 40}, {200, 100, 0, 255}},
        {programs::FadeoutNoMv, {{"y_min", 0.0f}, {"y_max", 1.0f}}, {9, 9}, Black},
        {programs::CuttingEdgeNoMv,
         {{"u_tg", 1.0f},
          {"u_offset_top", 0.5f},
          {"u_offset_bot", 10.0f},
          {"u_total_width", 1.0f},
          {"u_total_height", 1.0f},
          {"u_coords", Vec2()}},
         {5, 60},
         Black},
        {programs::Blur,
         {{"radius", 2},
          {"pixelSize", Vec2(0.01f, 0.01f)},
          {"direction", Vec2(1, 0)},
          {"weights", std::vector<float>{0.5f, 0.25f}}},
         {30, 30},
         {200, 100, 0, 255}},
        {programs::RadialBlur, {{"cnt", 3}, {"sina", 0.0174524f}, {"cosa", 0.99985f}}, {20, 20}, {200, 100, 0, 255}},
        {programs::PageHard,
         {{"scale", 1.0f}, {"origin", Vec2()}, {"pageSize", Vec2(1, 1)}},
         {9, 9},
         {200, 100, 0, 255}},
        {programs::PageSoft, {{"bend", 0.5f}, {"hardBend", 0.0f}}, {50, 32}, Black},
        {programs::EllipseOuter, {{"u_resolution", Vec2(64, 64)}}, {32, 32}, {200, 100, 0, 255}},
        {programs::EllipseInner, {{"u_resolution", Vec2(640, 640)}}, {32, 32}, {200, 100, 0, 255}},
    };
    for (const Case& test : cases)
    {
        SCOPED_TRACE(test.key);
        Program* program = ProgramCache::instance().get(test.key);
        ASSERT_TRUE(program && program->name());
        // A fresh state for each case, so that a uniform set for one cannot linger in the next,
        // even where both use the same program.
        ProgramState* state = ProgramState::create(program);
        for (const auto& [name, value] : test.values)
            state->set(name, value);
        sprite->setProgramState(state);
        EXPECT_COLOR(stage.pixel(int(test.at.x), int(test.at.y)), test.pixel);
    }
}

TEST(Programs, BrokenTextsGiveNullAndTheCompilersWords)
{
    Stage stage({8, 8});
    Program* program = nullptr;
    // The first text lacks its closing brace while the second is whole, so one broken half is
    // enough to get null.
    const std::string log = logOf([&] { program = Program::create("void main() {", "void main() {}"); });
    EXPECT_EQ(program, nullptr);
    EXPECT_NE(log.find("compile"), std::string::npos) << log;
}

TEST(Renderer, DrawsCaptionsTogetherAndNeverChangesWhatLiesOnTop)
{
    Stage stage({64, 64});
    const Color4B colors[] = {White, Red, Blue};
    // Held here, so that removing all sprites between the rounds cannot free the textures.
    const RefPtr<Texture> textures[] = {plainTexture(8, 8), plainTexture(8, 8, Red), plainTexture(8, 8, Blue)};
    for (int i = 0; i < 8; ++i) // plates side by side, each with a caption on it
        for (const int kind : {0, 1})
            stage.scene().addChild(placed(Sprite::create(textures[kind].get()), float(8 * i), float(4 * kind)));
    stage.step();
    // Sixteen sprites alternate between two textures. Caption i overlaps plate i alone, both from
    // 8i to 8i + 8, so later plates may be drawn ahead of earlier captions: all plates in one call
    // and all captions in a second.
    EXPECT_EQ(Director::instance().renderer().statistics().drawCalls, 2u);

    std::mt19937 dice(1);
    for (int round = 0; round < 20; ++round)
    {
        stage.scene().removeAllChildren();
        std::vector<Color4B> painted(64 * 64, Black);
        for (int i = 0; i < 150; ++i)
        {
            // In round 0 nothing is forced; in round 19 kind 1 is forced about 95 times in 100.
            // The fixed seed repeats the same pictures in every run.
            const int kind = int(dice() % 100) < round * 5 ? 1 : int(dice() % 3); // ever longer runs of one kind
            const int x = int(dice() % 57), y = int(dice() % 57);
            Sprite* sprite = Sprite::create(textures[kind].get());
            sprite->setPosition(float(x + 4), float(y + 4));
            // Quarter turns about the centre leave the square on the same 8 x 8 pixels, so the
            // reference can ignore them.
            sprite->setRotation(float(dice() % 4 * 90));
            stage.scene().addChild(sprite);
            // The reference paints in the order of adding, with later sprites covering earlier
            // ones. The renderer may reorder as it likes as long as this result stays the same.
            for (int row = y; row < y + 8; ++row)
                std::fill_n(&painted[size_t(row * 64 + x)], 8, colors[kind]);
        }
        const RefPtr<Image> picture = stage.picture();
        for (int row = 0; row < 64; ++row) // the picture's are from the top
            for (int x = 0; x < 64; ++x)
                ASSERT_EQ(std::memcmp(picture->pixels() + 4 * ((63 - row) * 64 + x), &painted[size_t(row * 64 + x)], 3),
                          0)
                    << "round " << round << " at " << x << ", " << row;
    }
}

TEST(Renderer, JoinsNeighboursAndOrdersByGlobalZ)
{
    Stage stage({64, 64});
    Texture* white = plainTexture(8, 8);
    Texture* red = plainTexture(8, 8, Red);
    for (int i = 0; i < 50; ++i)
        stage.scene().addChild(placed(Sprite::create(white), float(i), 0));
    Sprite* other = placed(Sprite::create(red), 0, 0);
    // Local z -1 puts the red sprite ahead of the whites added before it, so those follow in one
    // run: two calls, and 51 x 4 = 204 vertices.
    stage.scene().addChild(other, -1);
    stage.step();
    const FrameStatistics& statistics = Director::instance().renderer().statistics();
    EXPECT_EQ(statistics.drawCalls, 2u);
    EXPECT_EQ(statistics.vertices, 204u);
    EXPECT_COLOR(stage.pixel(2, 2), White);
    // Global z outranks the order within the tree: despite its local -1 the sprite now comes last.
    other->setGlobalZ(1);
    EXPECT_COLOR(stage.pixel(2, 2), Red);
}

TEST(Renderer, GoesOnBehindCustomCommandsAndBeyondOneBuffer)
{
    Stage stage({64, 64});
    struct Custom : Node
    {
        // The renderer is given the command's address and calls the function later, when draw has
        // returned, so the command has to live in the node.
        CustomCommand command;
        int runs = 0;
        void draw(Renderer& renderer, const Mat4&, uint32_t) override
        {
            command.init(0);
            command.function = [this] { ++runs; };
            renderer.add(&command);
        }
    };
    auto* custom = make<Custom>();
    Texture* white = plainTexture(2, 2);
    Node* crowd = Node::create();
    // These make 80000 vertices, more than the 65536 that a 16-bit index can tell apart. The green
    // sprite comes after them, so it shows only if drawing goes on beyond that point.
    for (int i = 0; i < 20000; ++i)
        crowd->addChild(placed(Sprite::create(white), float(i % 20), 0));
    crowd->addChild(placed(Sprite::create(plainTexture(8, 8, Green)), 50, 50));
    stage.scene().addChild(placed(Sprite::create(plainTexture(8, 8, Red)), 30, 30));
    stage.scene().addChild(custom);
    stage.scene().addChild(crowd);
    stage.step();
    EXPECT_EQ(custom->runs, 1);
    EXPECT_COLOR(stage.pixel(32, 32), Red);
    EXPECT_COLOR(stage.pixel(52, 52), Green);
}

TEST(NineSlice, KeepsItsCapsAndStretchesTheRest)
{
    // Caps of 4 points in red, green, blue, white; the middle black, on a picture of 16 x 12.
    const auto colorAt = [](int x, int y) {
        // Coloured caps are where a side band meets the top or bottom band; the four edges and the
        // centre between them are grey 90.
        const bool left = x < 4, right = x >= 12, top = y < 4, bottom = y >= 8;
        if (!(left || right) || !(top || bottom))
            return Color4B(90, 90, 90, 255);
        return top ? (left ? Red : Green) : (left ? Blue : White);
    };
    Stage stage({100, 100});
    // {4, 4, 8, 4} is the part that stretches. It leaves caps of 4 all round: 16 - 4 - 8 across
    // and 12 - 4 - 4 down.
    NineSlice* slice =
        NineSlice::createWithFrame(SpriteFrame::create(paintTexture(16, 12, colorAt), {0, 0, 16, 12}), {4, 4, 8, 4});
    EXPECT_EQ(slice->contentSize(), Size(16, 12));
    slice->setAnchor({0, 0});
    slice->setPosition(10, 10);
    slice->setPreferredSize({60, 50});
    EXPECT_EQ(slice->preferredSize(), Size(60, 50));
    stage.scene().addChild(slice);
    stage.step();
    EXPECT_EQ(cornersOf(stage, 10, 10, 60, 50), (std::vector<Color4B>{Red, Green, Blue, White}));
    for (const Vec2 inside : {Vec2(15, 11), Vec2(40, 35), Vec2(68, 30), Vec2(40, 58)})
        EXPECT_COLOR(stage.pixel(int(inside.x), int(inside.y)), 90, 90, 90, 255);
    EXPECT_COLOR(stage.pixel(71, 30), Black);

    // Narrower than both caps: they overlap, the outer edges hold.
    slice->setContentSize({6, 50});
    // The slice now covers 10 to 16, too little for 4 + 4, but red still starts at 10 and green
    // still ends at 16.
    stage.step();
    EXPECT_COLOR(stage.pixel(10, 59), Red);
    EXPECT_COLOR(stage.pixel(15, 59), Green);
    EXPECT_COLOR(stage.pixel(17, 59), Black);

    slice->setContentSize({60, 50});
    slice->setOpacity(0);
    stage.step();
    EXPECT_COLOR(stage.pixel(40, 35), Black);
    slice->setOpacity(255);
    // With the opacity restored, the hidden centre is what leaves the middle black. The program
    // has to reach the parts as well: blue 255 x 0.114 = 29.
    slice->protectedChildren()[NineSlice::Centre]->setVisible(false);
    slice->setProgram(ProgramCache::instance().get(programs::GrayscaleNoMv));
    stage.step();
    EXPECT_COLOR(stage.pixel(40, 35), Black);
    EXPECT_COLOR(stage.pixel(11, 11), 29, 29, 29, 255); // the blue cap in grey
}

TEST(NineSlice, CutsTrimmedAndTurnedFramesAlike)
{
    // The picture is 24 x 16 with an empty border of 2 points to the left and 4 to the right, trimmed off.
    const auto colorAt = [](int x, int y) { return quarters(x, y, 18, 16); };
    const RefPtr<Texture> upright = paintTexture(18, 16, colorAt);
    const RefPtr<Texture> turned = paintTexture(16, 18, [&](int x, int y) { return colorAt(y, 15 - x); });
    Stage stage({80, 80});
    for (const bool rotated : {false, true})
    {
        SCOPED_TRACE(rotated);
        // The cut is measured in the untrimmed picture: caps of 8 and 24 - 14 = 10, of which 2 and
        // 4 are empty border. Caps do not stretch, so at a width of 64 the colours run from 2 to
        // 60. They change at 2 + 9 = 11, inside the stretched part from 8 to 14.
        NineSlice* slice = NineSlice::createWithFrame(
            SpriteFrame::create((rotated ? turned : upright).get(), {0, 0, 18, 16}, rotated, {-1, 0}, {24, 16}),
            {8, 4, 6, 8});
        slice->setAnchor({0, 0});
        slice->setPreferredSize({64, 40});
        stage.scene().addChild(slice);
        stage.step();
        EXPECT_COLOR(stage.pixel(1, 20), Black);
        EXPECT_COLOR(stage.pixel(2, 39), Red);
        EXPECT_COLOR(stage.pixel(2, 0), Blue);
        EXPECT_COLOR(stage.pixel(59, 39), Green);
        EXPECT_COLOR(stage.pixel(59, 0), White);
        EXPECT_COLOR(stage.pixel(60, 20), Black);
        slice->removeFromParent();
    }
}
