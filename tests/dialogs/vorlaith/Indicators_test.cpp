// Badges, bars, hints under a resting finger, and rows of rewards.

#include "dialogs/vorlaith/widgets/CarouselHelper.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "dialogs/vorlaith/widgets/touch/TooltipPopup.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/NineSlice.h"
#include "support/WindowStage.h"

#include <gmock/gmock.h>

using namespace engine;

namespace
{
// The box is 100 by 100 and takes the given corner as its position, so expected coordinates can be
// worked out from the corner alone. The scene owns it; the pointer is only borrowed.
Node* AddBox(Stage& stage, const Vec2& corner)
{
    Node* box = Node::create();
    box->setContentSize({100, 100});
    box->setPosition(corner);
    stage.scene().addChild(box);
    return box;
}

// Makes ShowAt public, so that the callback in the test can call it from outside the class.
struct Hint final : TooltipPopup
{
    using TooltipPopup::ShowAt;
};
} // namespace

TEST(NewItemsPopup, GrowsToTheLeftWithItsNumber)
{
    WindowStage stage;
    NewItemsPopup* badge = NewItemsPopup::Create();
    stage.show(badge);
    const Node& back = *badge->GetElement("m_spriteBg");
    const Node& number = *badge->GetElement("m_labelNumber");

    badge->SetNumber(7);
    // A copy, since back is a live reference whose box changes with the next SetNumber.
    const Rect round = back.boundingBox();
    badge->SetNumber(1234);
    EXPECT_LT(back.boundingBox().x, number.boundingBox().x);
    EXPECT_GT(back.boundingBox().maxX(), number.boundingBox().maxX());
    // The right edge has to stay where it was with one digit, so all the extra width goes to the
    // left.
    EXPECT_FLOAT_EQ(back.boundingBox().maxX(), round.maxX());
    badge->SetNumber(7);
    EXPECT_EQ(back.boundingBox().width, round.width);

    // A negative number hides the whole badge. SetText brings it back, with the attention
    // background in place of the number and its own background.
    badge->SetNumber(-2);
    EXPECT_FALSE(badge->isVisible());
    badge->SetText("!");
    EXPECT_TRUE(badge->GetElement("m_spriteBgAttention")->isVisibleOnStage() && !back.isVisible() &&
                !number.isVisible());
}

TEST(ProgressBars, AClippedFillingEndsWhereItsShareDoes)
{
    WindowStage stage;
    Node* container = AddBox(stage, {50, 0});
    auto* clip = ClippingRectNode::create({0, 0, 100, 10});
    Sprite* edge = Sprite::create();
    container->addChild(clip);
    stage.scene().addChild(edge);
    ProgressBarController bar;
    ASSERT_TRUE(bar.Init(container, clip, edge));

    // 2 of 8 is a quarter, so 25 of the 100 units stay in the clip. The edge is a child of the
    // scene and not of the container, so it needs the container's offset too: 50 + 25 = 75.
    bar.SetInfo(8, 2);
    EXPECT_EQ(clip->clippingRegion().width, 25);
    EXPECT_EQ(edge->positionX(), 75);
    bar.UpdateValue(-1);
    EXPECT_FALSE(clip->isVisible() || edge->isVisible());
    // With a maximum of 0 there is no share to work out: the filling shows whole and unclipped,
    // without its edge.
    bar.SetInfo(0, 0);
    EXPECT_TRUE(clip->isVisible() && !clip->isClippingEnabled() && !edge->isVisible());
}

TEST(ProgressBars, ACountEndsWithItsBar)
{
    WindowStage stage;
    Node* filling = AddBox(stage, {});
    Node* edge = AddBox(stage, {});
    auto bar = std::make_unique<ProgressBarScaleContent>(*filling);
    bar->SetElement(edge);
    bar->SetMaxVal(10);
    EXPECT_TRUE(bar->AnimateValue(4, 1));
    // The bar is already on its way to 4, so nothing new starts and the answer is false.
    EXPECT_FALSE(bar->AnimateValue(4, 1));
    stage.run(1.1);
    EXPECT_FLOAT_EQ(edge->positionX(), 40);

    // 11 lies above the maximum of 10, so the bar is full and the edge has nothing to mark.
    bar->SetValue(11);
    EXPECT_FALSE(edge->isVisible());
    bar->AnimateValue(0, 1);
    // The bar goes while its count towards 0 has just begun. The count must end with it and leave
    // the filling at full scale, as the node outlives the bar.
    bar.reset();
    stage.run(1.1);
    EXPECT_EQ(filling->scaleX(), 1);
}

TEST(ProgressBars, AFillingIsNeverShorterThanItsEnds)
{
    const RefPtr<NineSlice> filling = NineSlice::create();
    filling->setContentSize({120, 16});
    ProgressBarScale9 bar(*filling);
    bar.SetMaxVal(100);
    // 1 of 100 would be 1.2 of the 120 units, less than the ends take up. The filling stays wider
    // than 16 instead, and only a value of 0 hides it.
    bar.SetValue(1);
    EXPECT_TRUE(filling->isVisible());
    EXPECT_GT(filling->contentSize().width, 16);
    bar.SetValue(50);
    EXPECT_EQ(filling->contentSize(), Size(60, 16));
    bar.SetValue(0);
    EXPECT_FALSE(filling->isVisible());
}

TEST(TooltipPopup, ShowsWithinTheScreenWhileTheFingerRests)
{
    WindowStage stage;
    Node* corner = AddBox(stage, {1266, 600});
    Hint* hint = make<Hint>();
    hint->setVisible(false);
    hint->setAnchor({0.5f, 0});
    stage.scene().addChild(hint);
    // The middle of the box's upper edge, here (1316, 700).
    hint->SetBasePosition({0.5f, 1});
    hint->AddTooptipNode(corner, true, [&](const Vec2& point) {
        hint->ShowAt(point, [&] { hint->setContentSize({300, 50}); });
    });
    const auto showsAfter = [&](auto finger) {
        finger();
        stage.step();
        return hint->isVisible();
    };

    EXPECT_TRUE(showsAfter([&] { stage.down({1300, 650}); }));
    // The hint is 300 wide and anchored in its middle, so at 1316 it would reach 1466. It is
    // pushed back until its right half ends at 1366.
    EXPECT_EQ(hint->position(), Vec2(1366 - 150, 700));
    // The finger may stray 30 units from where it came down at 1300; the 31st hides the hint.
    EXPECT_TRUE(showsAfter([&] { stage.move({1330, 650}); }));
    EXPECT_FALSE(showsAfter([&] { stage.move({1331, 650}); }));
    EXPECT_FALSE(showsAfter([&] { stage.up(); }));

    // The boundary covers heights 540 to 640 and the box 600 to 700. A touch at 650 is on the box
    // but outside the boundary, one at 620 is in both, and the hint then stands at 640, the top of
    // the common part.
    hint->SetTouchBoundaries(AddBox(stage, {1266, 540}));
    EXPECT_FALSE(showsAfter([&] { stage.down({1300, 650}); }));
    EXPECT_FALSE(showsAfter([&] { stage.up(); }));
    EXPECT_TRUE(showsAfter([&] { stage.down({1300, 620}); }));
    EXPECT_EQ(hint->positionY(), 640);
    EXPECT_FALSE(showsAfter([&] { stage.up(); }));

    hint->ClearListeners();
    EXPECT_FALSE(showsAfter([&] { stage.down({1300, 620}); }));
}

TEST(CarouselHelper, EqualRewardsShareACard)
{
    WindowStage stage;
    CarouselHelperUnique helper;
    std::vector<int> cards;
    helper.SetTouchCallback([&](int card) { cards.push_back(card); });
    float x = 0;
    for (const int id : {5, 6, 6, 7})
        helper.AddItem({.id = id, .level = int(x)}, AddBox(stage, {std::exchange(x, x + 200), 0}));
    helper.AddListeners(true);
    // Ids 5, 6, 6, 7 make three rewards, but all four boxes remain. Both boxes with id 6 answer
    // with card 1, hence 0, 1, 1, 2 below.
    EXPECT_EQ(helper.GetRewards().size(), 3u);
    EXPECT_EQ(helper.GetRewards()[1].level, helper.GetNodes()[1]->positionX());

    for (const auto& node : helper.GetNodes())
        stage.tap(*node);
    // A drag that starts on the first box is no tap, and after CleanCarousel a real tap there is
    // not reported either.
    stage.drag({50, 50}, {50, 300});
    helper.CleanCarousel();
    stage.tap({50, 50});
    EXPECT_THAT(cards, testing::ElementsAre(0, 1, 1, 2));
}
