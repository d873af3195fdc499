/*
 * Checks sprites that are put together from parts of one picture, and a button that cuts its
 * background by insets. Frame takes a part of known size from an atlas, so that the number of
 * pieces and their texture coordinates can be worked out. Pieces are read after a stage step,
 * since a new size or opacity shows in them only then. The pictures taken at the end of several
 * tests cover the look.
 */
#include "common/engine_extras/DialogAtlasLoader.h"
#include "common/engine_extras/RepeatScale3Sprite.h"
#include "common/engine_extras/ResizableButton.h"
#include "common/engine_extras/Scale9SpriteSmallSizeFix.h"
#include "common/engine_extras/TileSprite.h"
#include "engine/render/SpriteFrame.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
struct CustomSprites : testing::Test
{
    // The members are built before this body runs, so the stage already stands when the frames are
    // loaded.
    CustomSprites() { loadFrames("InterfaceBig0_pkm"); }

    template <class T>
    T* show(T* node)
    {
        node->setAnchor({0, 0});
        node->setPosition(50, next);
        // The height counts as it is now; a size set after show no longer moves the next node.
        next += node->contentSize().height + 20;
        stage.scene().addChild(node);
        stage.step();
        return node;
    }
    /// A part of a picture with that size.
    SpriteFrame* Frame(const char* name, float width, float height)
    {
        SpriteFrame* whole = Sprite::createWithFrameName(name)->frame();
        return SpriteFrame::create(whole->texture(), {whole->rect().origin(), {width, height}});
    }

    LogCapture log;
    Stage stage;
    float next = 20;
};
} // namespace

TEST_F(CustomSprites, TilesAreCutAtTheEdges)
{
    ExpectComplaint("nowhere.png");
    auto* tiles = TileSprite::CreateWithSpriteFrame(Frame("rays.png", 100, 50));
    tiles->SetPreferredSize({250, 120});
    show(tiles);
    // 250 / 100 and 120 / 50 both round up to 3, and 3 x 3 = 9. Rows go upwards, so the last piece
    // is the top right one.
    ASSERT_EQ(tiles->GetPieces().size(), 9u);
    const Quad& whole = tiles->GetPieces()[0];
    const Quad& cut = tiles->GetPieces()[8]; // 50 x 20
    EXPECT_EQ(cut.topRight.position, Vec3(250, 120, 0));
    EXPECT_EQ(cut.bottomLeft.position, Vec3(200, 100, 0));
    // A cut piece keeps the top left of the picture and loses its right and lower part: 50 / 100
    // leaves half the width, 20 / 50 leaves 0.4 of the height.
    EXPECT_EQ(cut.topLeft.uv, whole.topLeft.uv);
    EXPECT_NEAR(cut.bottomRight.uv.x, (whole.topLeft.uv.x + whole.topRight.uv.x) / 2, 1e-5f);
    EXPECT_NEAR(cut.bottomRight.uv.y, whole.topLeft.uv.y + (whole.bottomLeft.uv.y - whole.topLeft.uv.y) * 0.4f, 1e-5f);

    const struct
    {
        Size size;
        size_t tiles;
    } cases[] = {{{200, 50}, 2}, {{0, 0}, 0}, {{40'000, 50'000}, 0}, {{100 * 300, 50 * 300}, 90'000}};
    // An exact fit brings no empty extra tile. 400 x 1000 tiles are refused with one message and
    // leave no pieces, while 300 x 300 are still made.
    for (const auto& c : cases)
    {
        tiles->SetPreferredSize(c.size);
        stage.step();
        EXPECT_EQ(tiles->GetPieces().size(), c.tiles);
    }
    EXPECT_EQ(log.Count("too much to be tiled"), 1);

    // A frame without area draws nothing, and a name may be a file's.
    show(TileSprite::CreateWithSpriteFrame(Frame("rays.png", 0, 0)))->SetPreferredSize({100, 100});
    stage.step();
    EXPECT_TRUE(TileSprite::CreateWithName("nonatlas/particle_coin.png"));
    EXPECT_EQ(TileSprite::CreateWithName("nowhere.png"), nullptr);
}

TEST_F(CustomSprites, TilesFadeWithTheSprite)
{
    auto* tiles = TileSprite::CreateWithName("card.png");
    tiles->SetPreferredSize({400, 100});
    show(tiles)->setOpacity(100);
    stage.step();
    EXPECT_EQ(tiles->GetPieces()[3].topLeft.color.a, 100);
    stage.shot("tiles");
}

TEST_F(CustomSprites, MiddleRepeatsAsOftenAsItFits)
{
    // Both ends are 20 long. For 150 there is room for (150 - 40) / 20 = 5 whole middles, which
    // gives 140 and 7 pieces; for 30 the two ends alone remain, 40 long. Mirrored, the first end
    // serves for both: 20 + 3 x 10 + 20 = 70.
    const struct
    {
        int middle;
        bool mirrored;
        int wanted, length;
        size_t pieces;
    } cases[] = {{20, false, 60, 60, 3}, {20, false, 150, 140, 7}, {20, false, 30, 40, 2}, {10, true, 70, 70, 5}};
    for (const bool vertical : {false, true})
        for (const auto& c : cases)
        {
            auto* bar = RepeatScale3Sprite::CreateWithSpriteFrame(Frame("ribbon.png", 60, 60), 20, c.middle, c.mirrored,
                                                                  vertical);
            ASSERT_TRUE(bar);
            EXPECT_EQ(vertical ? bar->contentSize().height : bar->contentSize().width, 60);
            bar->SetPreferredSize(c.wanted);
            stage.scene().addChild(bar);
            bar->setPosition(200, 200);
            stage.step();
            EXPECT_EQ(bar->contentSize(), vertical ? Size(60, float(c.length)) : Size(float(c.length), 60));
            EXPECT_EQ(bar->GetPieces().size(), c.pieces);
            // It ends with the picture's end, or with its begin.
            const Quad& last = bar->GetPieces().back();
            // A mirrored bar ends with the picture's first edge: its left side at the right end of
            // a row, its bottom at the top of a column.
            const Quad& whole = bar->quad();
            EXPECT_EQ(last.topRight.uv, !c.mirrored ? whole.topRight.uv
                                        : vertical  ? whole.bottomRight.uv
                                                    : whole.topLeft.uv);
            EXPECT_EQ(last.topRight.position.x, bar->contentSize().width);
            bar->removeFromParent();
        }
    SpriteFrame* frame = Frame("ribbon.png", 60, 60);
    // Refused are a middle without length, which could never fill a bar, a negative end, and parts
    // that exceed the picture, 50 + 20 > 60, even when mirrored.
    EXPECT_EQ(RepeatScale3Sprite::CreateWithSpriteFrame(frame, 20, 0, false, false), nullptr);
    EXPECT_EQ(RepeatScale3Sprite::CreateWithSpriteFrame(frame, -1, 20, false, false), nullptr);
    EXPECT_EQ(RepeatScale3Sprite::CreateWithSpriteFrame(frame, 50, 20, true, false), nullptr);

    auto* ribbon = RepeatScale3Sprite::CreateWithName("ribbon_red.png", 24, 24, false, false);
    ribbon->SetPreferredSize(600);
    show(ribbon);
    stage.shot("ribbon");
}

TEST_F(CustomSprites, BordersShrinkWithoutRoom)
{
    ExpectComplaint("nowhere.png");
    auto* bar = Scale9SpriteSmallSizeFix::createWithSpriteFrameName("card.png", {10, 10, 40, 40});
    bar->setPreferredSize({12, 60});
    show(bar);
    const auto part = [bar](int index) { return bar->protectedChildren()[size_t(index)]; };
    // The borders need 10 + 10 but have 12, so both shrink to 12 / 20 = 0.6 and nothing is left
    // for the centre. The height of 60 is enough, so the vertical scale stays 1.
    EXPECT_FLOAT_EQ(part(NineSlice::Left)->scaleX(), 0.6f);
    EXPECT_FLOAT_EQ(part(NineSlice::TopRight)->scaleX(), 0.6f);
    EXPECT_EQ(part(NineSlice::Centre)->scaleX(), 0);
    EXPECT_EQ(part(NineSlice::Centre)->scaleY(), 1);

    // Without the right side its border needs no room: the left one is back at full size and the
    // centre gets 12 - 10 = 2.
    bar->SetupPartsVisability(true, false, true, true);
    stage.step();
    EXPECT_FALSE(part(NineSlice::TopRight)->isVisible());
    EXPECT_EQ(part(NineSlice::Left)->scaleX(), 1);
    EXPECT_FLOAT_EQ(part(NineSlice::Centre)->scaleX() * 40, 2);

    EXPECT_EQ(Scale9SpriteSmallSizeFix::createWithSpriteFrameName("nowhere.png"), nullptr);
    for (const float width : {400.0f, 40.0f, 14.0f, 0.0f})
    {
        auto* health = show(Scale9SpriteSmallSizeFix::createWithSpriteFrameName("bar_green.png", {8, 6, 20, 6}));
        health->setPreferredSize({width, 18});
    }
    stage.step();
    stage.shot("bars");
}

TEST_F(CustomSprites, ButtonsAreCutByTheirInsets)
{
    DialogAtlasLoader::LoadLists("Tutorial,RouletteDialog.sfli");
    EXPECT_EQ(log.Count("SFLILoader"), 0);

    Reader reader;
    NodeLoader* loader = LoaderLibrary::defaultLibrary()->get("ResizableButton");
    ASSERT_TRUE(loader);
    auto* button = dynamic_cast<ResizableButton*>(loader->createNode(nullptr, reader));
    ASSERT_TRUE(button);
    auto* unsized = NineSlice::createWithFrameName("card.png");
    const Rect thirds = unsized->capInsets();
    // Before the button has a preferred size, a background keeps its own insets. Once the size is
    // set, it takes those of the button, here still 1.
    button->setBackgroundSpriteForState(unsized, ControlState::Highlighted);
    EXPECT_EQ(unsized->capInsets(), thirds);

    button->setPreferredSize({300, 80});
    auto* background = NineSlice::createWithFrameName("green_button_standart.png");
    button->setBackgroundSpriteForState(background, ControlState::Normal);
    EXPECT_EQ(background->insetLeft(), 1);
    // The insets arrive after the background was set and must still reach it. An unknown name has
    // no effect on them.
    for (const auto& [name, value] : {std::pair("insetLeft", 20.0f),
                                      {"insetTop", 21.0f},
                                      {"insetRight", 22.0f},
                                      {"insetBottom", 23.0f},
                                      {"somethingElse", 1.0f}})
        loader->onNumber(button, nullptr, name, value, reader);
    EXPECT_EQ(background->capInsets(), Rect(20, 21, 72 - 42, 60 - 44));
    EXPECT_EQ(background->preferredSize(), Size(300, 80));
    show(button);
    stage.shot("button");
}
