/*
 * Builds small scenes from clipping nodes, drawn shapes, progress sprites and render targets, and
 * checks them by the pixels that come out. White on a black stage serves as light, so litInRow can
 * reduce a row of the picture to one span, compared with a span worked out by hand. One point is
 * one pixel and y counts from the bottom. Many checks follow a change with no step between, so
 * reading the stage has to show the scene as it stands at that moment.
 */
#include "Pictures.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/DrawNode.h"
#include "engine/render/ProgressNode.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

const Color4B White(255, 255, 255, 255);
const Color4B Black(0, 0, 0, 255);

Sprite* sheet(int width, int height, const Color4B& color = White)
{
    Sprite* sprite = Sprite::create(plainTexture(width, height, color));
    sprite->setAnchor({0, 0});
    return sprite;
}

/// The lit pixels of a row, as (first, last + 1); (0, 0) when there are none.
Vec2 litInRow(const Stage& stage, int y)
{
    const RefPtr<Image> picture = stage.picture();
    const int width = picture->width();
    // Image rows run from the top while y counts from the bottom: in a picture 100 high, y = 30 is
    // stored row 69. Of a pixel's four bytes the first, red, decides.
    const uint8_t* row = picture->pixels() + size_t(picture->height() - 1 - y) * size_t(width) * 4;
    int first = 0;
    while (first < width && row[first * 4] < 128)
        ++first;
    // Stops at first, so a dark row ends with both at width. A gap between lit pixels goes
    // unnoticed, since the outermost ones make the span.
    int last = width;
    while (last > first && row[(last - 1) * 4] < 128)
        --last;
    return first == width ? Vec2() : Vec2(float(first), float(last));
}

} // namespace

TEST(Clipping, RegionsIntersectAndLetGoAgain)
{
    Stage stage({100, 100});
    ClippingRectNode* outer = ClippingRectNode::create({10, 10, 50, 50});
    ClippingRectNode* inner = ClippingRectNode::create({0, 0, 20, 20});
    stage.scene().addChild(outer);
    outer->addChild(inner);
    inner->setPosition(45, 20);
    inner->addChild(sheet(100, 100));
    Sprite* after = sheet(100, 5);
    stage.scene().addChild(after);
    stage.step();
    // The outer region covers 10 to 60 both ways; the inner one, moved to (45, 20), covers 45 to
    // 65 across and 20 to 40 up. Together they leave 45 to 60, and rows 15 and 45 lie outside the
    // inner region.
    EXPECT_EQ(litInRow(stage, 30), Vec2(45, 60)); // where both overlap
    EXPECT_EQ(litInRow(stage, 15), Vec2());
    EXPECT_EQ(litInRow(stage, 45), Vec2());
    EXPECT_EQ(litInRow(stage, 2), Vec2(0, 100)); // behind the clipped nodes nothing is clipped

    inner->setClippingEnabled(false);
    EXPECT_EQ(litInRow(stage, 30), Vec2(45, 60));
    EXPECT_EQ(litInRow(stage, 45), Vec2(45, 60));
    // A region without width hides everything; it does not count as having no region.
    outer->setClippingRegion({30.5f, 10, 0, 50});
    EXPECT_EQ(litInRow(stage, 30), Vec2());
    outer->setClippingEnabled(false);
    EXPECT_EQ(litInRow(stage, 30), Vec2(45, 100));
}

TEST(Clipping, FollowsTheNodesTransform)
{
    Stage stage({100, 100});
    ClippingRectNode* node = ClippingRectNode::create({0, 0, 20, 10});
    node->setPosition(50, 50);
    node->setScale(-2, 1);
    node->addChild(sheet(100, 100));
    stage.scene().addChild(node);
    stage.step();
    // Scaled by -2, the 20 wide region runs from 50 leftwards to 10, so its left and right edges
    // change places. The height is not scaled: 50 to 60.
    EXPECT_EQ(litInRow(stage, 55), Vec2(10, 50));
    EXPECT_EQ(litInRow(stage, 61), Vec2());
}

TEST(DrawNode, ShowsShapes)
{
    Stage stage({100, 100});
    DrawNode* node = DrawNode::create();
    stage.scene().addChild(node);

    node->drawSolidRect({10, 10}, {30, 20}, Color4F::White);
    EXPECT_EQ(litInRow(stage, 15), Vec2(10, 30));
    EXPECT_EQ(litInRow(stage, 20), Vec2());

    node->clear();
    node->drawSolidCircle({50, 50}, 20, 48, Color4F::White);
    EXPECT_EQ(litInRow(stage, 50), Vec2(30, 70));
    EXPECT_EQ(litInRow(stage, 71), Vec2());

    node->clear();
    node->drawSegment({20, 50}, {80, 50}, 5, Color4F::White);
    EXPECT_EQ(litInRow(stage, 50), Vec2(15, 85)); // with its round ends
    EXPECT_EQ(litInRow(stage, 56), Vec2());

    node->clear();
    const Vec2 diamond[] = {{50, 10}, {90, 50}, {50, 90}, {10, 50}};
    // The fill is too faint to change a pixel (0.00001 x 255 is far below 1), so the border alone
    // shows. (70, 30) lies on the edge from (50, 10) to (90, 50).
    node->drawPolygon(diamond, 4, {1, 1, 1, 0.00001f}, 2, Color4F::White);
    EXPECT_COLOR(stage.pixel(50, 50), Black);
    EXPECT_COLOR(stage.pixel(70, 30), White);
    node->drawPolygon(diamond, 4, {1, 0, 0, 0.5f}, 0, {});
    EXPECT_COLOR(stage.pixel(50, 50), 128, 0, 0, 255);

    node->setOpacity(0);
    EXPECT_COLOR(stage.pixel(50, 50), Black);
}

TEST(DrawNode, RedrawnFromAParentsDrawShowsInTheSameFrame)
{
    struct Parent : Node
    {
        DrawNode* shapes = DrawNode::create();
        float x = 0;
        Parent() { addChild(shapes, -1); } // queued before its parent draws
        void draw(Renderer&, const Mat4&, uint32_t) override
        {
            // The child was queued with its earlier shapes, none at all in the first frame, and
            // its vertex list grows here afterwards. Fifty rectangles on one spot look like one.
            // If the old shapes were drawn, the second pass would show 10 to 20 instead of 40 to
            // 50.
            shapes->clear();
            for (int i = 0; i < 50; ++i)
                shapes->drawSolidRect({x, 0}, {x + 10, 10}, Color4F::White);
        }
    };
    Stage stage({100, 20});
    auto* parent = make<Parent>();
    stage.scene().addChild(parent);
    for (const float x : {10.0f, 40.0f})
    {
        parent->x = x;
        stage.step();
        EXPECT_EQ(litInRow(stage, 5), Vec2(x, x + 10));
    }
}

TEST(Progress, ShowsItsShare)
{
    Stage stage({100, 100});
    ProgressNode* node = ProgressNode::create(sheet(80, 80));
    node->setAnchor({0, 0});
    node->setPosition(10, 10);
    stage.scene().addChild(node);

    node->setType(ProgressNode::Type::Bar);
    node->setBarChangeRate({1, 0});
    struct Bar
    {
        float percentage;
        float midpoint;
        Vec2 lit;
    };
    // The sprite spans 10 to 90, so 25 % is 20 points: 10 to 30 from the left, 70 to 90 from the
    // right. With the midpoint at 0.5, 40 points spread evenly around 50. 140 and -3 are clamped
    // to 100 and 0.
    for (const Bar& bar :
         {Bar{25, 0, {10, 30}}, Bar{25, 1, {70, 90}}, Bar{50, 0.5f, {30, 70}}, Bar{140, 0, {10, 90}}, Bar{-3, 0, {}}})
    {
        node->setMidpoint({bar.midpoint, 0.5f});
        node->setPercentage(bar.percentage);
        EXPECT_EQ(litInRow(stage, 50), bar.lit) << bar.percentage << " from " << bar.midpoint;
    }
    EXPECT_EQ(node->percentage(), 0);

    node->setType(ProgressNode::Type::Radial);
    node->setMidpoint({0.5f, 0.5f});
    struct Sector
    {
        float percentage;
        bool reversed;
        bool lit[4]; // quarters clockwise from the top
    };
    for (const Sector& sector :
         {Sector{25, false, {true, false, false, false}}, Sector{75, false, {true, true, true, false}},
          Sector{25, true, {false, false, false, true}}, Sector{100, true, {true, true, true, true}}})
    {
        node->setPercentage(sector.percentage);
        node->setReversed(sector.reversed);
        // In the order of lit: top right, bottom right, bottom left, top left. Reversed, 25 %
        // therefore lights the last one.
        const Vec2 middles[] = {{70, 70}, {70, 30}, {30, 30}, {30, 70}};
        for (size_t i = 0; i < 4; ++i)
        {
            EXPECT_COLOR(stage.pixel(int(middles[i].x), int(middles[i].y)), sector.lit[i] ? White : Black);
        }
    }
    EXPECT_EQ(ProgressNode::create(nullptr), nullptr);
}

TEST(RenderTarget, KeepsWhatIsVisitedBetweenBeginAndEnd)
{
    Stage stage({100, 100});
    const RefPtr<RenderTarget> target = RenderTarget::create(40, 40);
    ASSERT_TRUE(target);
    // Below a hidden, faraway parent: only the given transform counts, and the target's own bounds.
    Node* parent = Node::create();
    parent->setPosition(-500, 0);
    parent->setVisible(false);
    stage.scene().addChild(parent);
    Sprite* sprite = sheet(10, 10, {200, 100, 0, 128});
    Sprite* other = sheet(10, 10, {200, 100, 0, 128});
    parent->addChild(sprite);
    parent->addChild(other);

    // Puts x = 300 of the visited nodes at the target's left edge: the sprite at 305 lands on 5 to
    // 15, the other, 20 further, on 25 to 35, both 20 to 30 up.
    target->setVirtualViewport({300, 0}, {0, 0, 100, 100}, {0, 0, 100, 100});
    target->beginWithClear(0, 0, 0, 0);
    sprite->visit(Director::instance().renderer(), Mat4::translation(305, 20), 0);
    // Moved after the first visit, and visited with flags of 0: the new position has to count all
    // the same.
    other->setPosition(20, 0);
    other->visit(Director::instance().renderer(), Mat4::translation(305, 20), 0);
    target->end();

    const RefPtr<Image> image = target->image();
    const auto pixel = [&](int x, int y) {
        const uint8_t* p = image->pixels() + ((39 - y) * 40 + x) * 4;
        return Color4B(p[0], p[1], p[2], p[3]);
    };
    // Colour comes back as painted and alpha stays 128; weighting alpha by itself while blending
    // would leave 64.
    EXPECT_TRUE(isNear(pixel(8, 25), {200, 100, 0, 128}, 3)) << pixel(8, 25);
    EXPECT_TRUE(isNear(pixel(28, 25), {200, 100, 0, 128}, 3)) << pixel(28, 25);
    EXPECT_COLOR(pixel(8, 10), 0, 0, 0, 0);

    // Shown, it looks as its content did; half faded, too.
    target->setAnchor({0, 0});
    stage.scene().addChild(sheet(100, 100, {100, 100, 100, 255}));
    stage.scene().addChild(target.get());
    stage.step();
    // Half of (200, 100, 0) over half of grey 100 gives (150, 100, 50). At opacity 128 a quarter
    // is left: 50 + 75 = 125, 25 + 75 = 100, 0 + 75 = 75.
    EXPECT_TRUE(isNear(stage.pixel(8, 25), {150, 100, 50, 255}, 2)) << stage.pixel(8, 25);
    EXPECT_COLOR(stage.pixel(8, 10), 100, 100, 100, 255);
    target->setOpacity(128);
    EXPECT_TRUE(isNear(stage.pixel(8, 25), {125, 100, 75, 255}, 3)) << stage.pixel(8, 25);
    EXPECT_EQ(RenderTarget::create(0, 10), nullptr);
}

TEST(RenderTarget, WorksInsideAnotherNodesDraw)
{
    struct Mirror : Node
    {
        // The three have no parent to keep them, hence the references. shown is made from the
        // target's texture, so target has to be declared before it.
        RefPtr<RenderTarget> target = RenderTarget::create(20, 20);
        RefPtr<Sprite> source = sheet(10, 20);
        RefPtr<Sprite> shown = Sprite::create(target->texture());
        void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override
        {
            target->beginWithClear(0, 0, 0, 1);
            source->visit(renderer, Mat4::Identity, 0);
            target->end();
            shown->setAnchor({0, 0});
            shown->visit(renderer, transform, flags);
        }
    };
    Stage stage({100, 100});
    ClippingRectNode* clip = ClippingRectNode::create({50, 0, 15, 100});
    auto* mirror = make<Mirror>();
    stage.scene().addChild(sheet(5, 100));
    stage.scene().addChild(clip);
    clip->addChild(mirror);
    mirror->setPosition(50, 0);
    stage.step();
    // The white strip survives, so the target's clear to black has not reached the stage.
    EXPECT_COLOR(stage.pixel(2, 10), White);
    // The clip covers 50 to 65 on the stage. Applied inside the target as well, it would cut away
    // the source, which lies at 0 to 10 there. Stage column 62 is target column 12, beside the
    // source, and keeps the black of the clear.
    EXPECT_COLOR(stage.pixel(55, 10), White);
    EXPECT_COLOR(stage.pixel(62, 10), Black);
}
