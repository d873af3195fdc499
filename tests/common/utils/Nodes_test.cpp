/*
 * Checks the helpers for nodes and the plain functions beside them: moving nodes clear of a screen
 * cut-out, bounds and opacity, changing parents, arithmetic, random ranges, colours and timed
 * callbacks. The cut-out lives in a global offset that the CutOut fixture fills and empties again,
 * so tests outside the fixture see a screen without insets. Movement and callbacks advance only
 * when a test runs the stage or steps the Director, so the times in the tests are exact amounts of
 * simulated time.
 */
#include "common/utils/MathUtils.h"
#include "common/utils/Random.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "common/utils/scene/GuiOrientationAdapter.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <cmath>
#include <gtest/gtest.h>
#include <sys/time.h>

using namespace engine;

namespace
{
Node* Box(float x, float y, float width, float height)
{
    Node* node = Node::create();
    node->setPosition(x, y);
    node->setContentSize({width, height});
    return node;
}

/// A screen with a cut-out of 100 points in the middle of its left edge.
class CutOut : public testing::Test
{
protected:
    // The stage member is built before this body runs, so the offset is written with the screen
    // already in place.
    CutOut()
    {
        ScreenOffset& offset = utils::screen::GetOffset();
        offset.zone0Depth = 100;
        offset.zone0Top = 500;
        offset.zone0Bottom = 200;
        offset.minSideInset = 10;
        offset.state = 1;
    }
    // Without the reset, DoesNothingWhileNoInsetsApply would find this cut-out still set.
    ~CutOut() override { utils::screen::GetOffset() = {}; }

    Stage stage{{1280, 720}, Stage::Undrawn};
};
} // namespace

TEST_F(CutOut, ZoneExcludesItsEdges)
{
    using Adapter = GuiOrientationAdapter;
    const auto left = Orientation::Left;
    const auto right = Orientation::Right;
    EXPECT_TRUE(Adapter::CheckPos({99, 300}, left, left));
    // A depth of 100 covers x up to but not including 100, and the top edge at 500 is outside as
    // well.
    EXPECT_FALSE(Adapter::CheckPos({100, 300}, left, left) || Adapter::CheckPos({50, 500}, left, left));
    EXPECT_FALSE(Adapter::CheckPos({50, 300}, left, right)); // zone 1 lies there now
    // On the right the zone is measured from the far edge: 1200 lies within 100 points of 1280.
    EXPECT_TRUE(Adapter::CheckPos({1200, 300}, right, right));
}

TEST_F(CutOut, NodesMoveOutOfTheWay)
{
    const auto adapter = GuiOrientationAdapter::Create();
    Node* high = Box(0, 600, 50, 50);
    Node* middle = Box(0, 300, 50, 50);
    Node* low = Box(0, 10, 50, 50);
    for (Node* node : {high, middle, low})
        stage.scene().addChild(node);

    // The three boxes lie above, inside and below the zone, which spans y from 200 to 500. In a
    // group the two clear ones move as well, by 50, half of what the middle one needs.
    adapter->CheckAndAddElements({high, middle, low}, Orientation::Left, 1);
    adapter->Update();
    stage.run(0.15);
    EXPECT_GT(middle->positionX(), 50); // eased out
    stage.run(0.2);
    EXPECT_EQ(high->positionX(), 50);
    EXPECT_EQ(middle->positionX(), 100);
    EXPECT_EQ(low->positionX(), 50);
    adapter->OnOrientationChange(OrientationEventOrder::After, Orientation::Right);
    stage.run(0.4);
    EXPECT_EQ(middle->positionX(), 0);
    adapter->Clear();

    adapter->CheckAndAddElement(middle, Orientation::Left, 2, 30);
    adapter->CheckAndAddElement(low, Orientation::Left, 2, 30);
    // One shift for each orientation: 10 for left, -10 for right. Update does not apply it, so
    // high is still at 0 until the Before event arrives.
    adapter->AddElementShift(high, {10, 0}, {-10, 0}, OrientationEventOrder::Before, false);
    adapter->Update();
    stage.run(0.4);
    // Here 170 is 2 * 100 - 30, while low, which is clear of the zone, stays where it was.
    EXPECT_EQ(Vec2(middle->positionX(), low->positionX()), Vec2(170, 0));
    EXPECT_EQ(high->positionX(), 0);
    adapter->OnOrientationChange(OrientationEventOrder::Before, Orientation::Right);
    // No stage run lies between the event and this check, so the shift has to land at once. Clear
    // then takes it back.
    EXPECT_EQ(high->positionX(), -10);
    adapter->Clear();
    EXPECT_EQ(high->positionX(), 0);

    GuiOrientationAdapter::AlignWithMaxCorner(low, middle, Orientation::Left, 0.5f);
    EXPECT_EQ(low->positionX(), 50);
    // Moves on from the 50 reached above: 50 - 10 = 40, the 10 being minSideInset, as high is
    // clear of the zone.
    GuiOrientationAdapter::AlignWithMaxCorner(low, high, Orientation::Right, 1);
    EXPECT_EQ(low->positionX(), 40);
}

TEST(OrientationAdapter, DoesNothingWhileNoInsetsApply)
{
    const Stage stage({1280, 720}, Stage::Undrawn);
    const auto adapter = GuiOrientationAdapter::Create();
    Node* node = Box(0, 300, 50, 50);
    adapter->CheckAndAddElement(node, Orientation::Left, 1, 0);
    adapter->CheckAndAddElements({node}, Orientation::Left, 1);
    GuiOrientationAdapter::AlignWithMaxCorner(node, node, Orientation::Left, 1);
    adapter->Update();
    EXPECT_EQ(node->runningActionCount(), 0u);
    EXPECT_EQ(node->positionX(), 0);
}

TEST(NodeUtils, HitsAndBounds)
{
    Node* parent = Box(0, 0, 10, 10);
    Node* child = Box(-5, 0, 10, 20);
    parent->addChild(child);
    // The parent's own box counts too: x runs from the child's -5 to the parent's 10, which makes
    // 15, and y up to the child's 20.
    EXPECT_EQ(GetBoundsByChildren(parent), Rect(-5, 0, 15, 20));
    EXPECT_EQ(GetBoundsByChildren(nullptr), Rect());

    parent->setPosition(100, 100);
    parent->setScale(2);
    // Scaled by 2, the box spans 100 to 120, and its far corner still belongs to it. NaN must
    // count as outside.
    EXPECT_TRUE(IsPointInBB({120, 120}, parent));
    EXPECT_FALSE(IsPointInBB({120.5f, 120}, parent) || IsPointInBB({NAN, 110}, parent));
}

TEST(NodeUtils, OpacityReachesTheWholeTree)
{
    Node* parent = Node::create();
    Node* child = Node::create();
    Node* grandChild = Node::create();
    parent->addChild(child);
    child->addChild(grandChild);
    child->setOpacity(128);
    SetOpacityCascade(parent, 100);
    // 100 * 128 / 255 is 50.2, cut to 50. The cascade changes what is displayed and leaves a
    // node's own opacity alone, whereas RecursiveSetOpacity overwrites it.
    EXPECT_EQ(child->displayedOpacity(), 50);
    EXPECT_EQ(grandChild->displayedOpacity(), 50);
    EXPECT_EQ(grandChild->opacity(), 255);
    RecursiveSetOpacity(parent, 7);
    RecursiveSetOpacity(nullptr, 7);
    EXPECT_EQ(grandChild->opacity(), 7);
}

TEST(MathUtils, LinesAnglesAndKeys)
{
    using Points = std::vector<Vec2>;
    EXPECT_EQ(GetLine({0, 0}, {4, 2}), (Points{{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}}));
    // The ends are cut toward zero, 2.9 to 2 and -1.5 to -1, and both belong to the line. Ends
    // that fall on the same point give that point once.
    EXPECT_EQ(GetLine({2.9f, 0}, {-1.5f, 0}), (Points{{2, 0}, {1, 0}, {0, 0}, {-1, 0}}));
    EXPECT_EQ(GetLine({1, 1}, {1.5f, 1}), (Points{{1, 1}}));

    const struct
    {
        float y;
        float x;
        // Angles run from -90 up to 225 here instead of being symmetric around zero, and the zero
        // vector gives -90. The tolerance of 0.3 degrees allows for an approximation.
        float degrees;
    } angles[] = {{1, 1, 45}, {1, -1, 135}, {-1, -1, 225}, {-1, 1, -45}, {0, 0, -90}, {5, 0, 90}, {1, 10, 5.71f}};
    for (const auto& test : angles)
        EXPECT_NEAR(FastArctg(test.y, test.x), test.degrees, 0.3) << test.y << " " << test.x;

    EXPECT_EQ(FloatToPercents(0.999f), 100);
    // Fits adding a half and cutting toward zero: -50 + 0.5 = -49.5 becomes -49, just as 99.9 +
    // 0.5 becomes 100.
    EXPECT_EQ(FloatToPercents(-0.5f), -49);

    const LogCapture log;
    // Each pair is a value and its width in bits, packed from the lowest bit up: 5 + (1 << 3) =
    // 13.
    EXPECT_EQ(SimpleCache({{5, 3}, {1, 2}}), 13u);
    EXPECT_EQ(SimpleCache({{0xFFFFFFFF, 32}, {1, 30}}), 0x1FFFFFFFFu);
    EXPECT_EQ(log.Count("ASSERT"), 0);
    // One mistake for each report: a width of 0, a 4 that needs three bits but gets two, and a sum
    // of 63 bits, where the 62 above were still accepted.
    SimpleCache({{1, 0}, {4, 2}, {0, 61}});
    for (const char* report : {"Single shift cant be 0!", "Value too large for shift", "Summary shift too large!"})
        EXPECT_GE(log.Count(report), 1) << report;
}

TEST(Random, StaysInRange)
{
    const LogCapture log;
    // An empty range returns its minimum and logs a complaint.
    EXPECT_EQ(RandRange(5, 5), 5);
    EXPECT_EQ(log.Count("max(5) must be grater than min(5)"), 1);
    for (int i = 0; i < 1000; ++i)
    {
        // The upper end is excluded, so 3 is the sole possible result.
        EXPECT_EQ(RandRange(3, 4), 3);
        EXPECT_TRUE(RandF() >= 0 && RandF() <= 1 && std::fabs(RandF(4)) <= 2 && ByteRand() < 254);
    }
    const timeval start{1, 500000};
    const timeval end{2, 250000};
    // The microseconds have to borrow from the seconds: 2.25 s - 1.5 s = 750 ms.
    EXPECT_EQ(cc_timersub(&start, &end), 750);
    EXPECT_EQ(cc_timersub(nullptr, &end), 0);
}

TEST(Reparent, KeepsNodesInTheirPlace)
{
    LogCapture log;
    Node* root = Box(0, 0, 500, 500);
    Node* group = Box(100, 50, 200, 200);
    group->setScale(2);
    // A quarter turn keeps the axes aligned, so the button's uneven scale of 2 by 4 can be undone
    // by scale and rotation alone; a slanted angle would need a shear.
    group->setRotation(90);
    root->addChild(group);
    for (const bool ignoresAnchor : {false, true})
    {
        Node* button = Box(40, 30, 100, 50);
        button->setAnchor({0.5f, 0.5f});
        button->setIgnoreAnchorForPosition(ignoresAnchor);
        button->setScale(2, 4);
        root->addChild(button);
        for (Node* parent : {root, group}) // a sibling of the button, then a stranger
        {
            Node* caption = Box(60, 35, 20, 10);
            parent->addChild(caption);
            // The corner away from the origin is compared, because it would also move if scale or
            // rotation were lost. It must be read before the parent changes.
            const Vec2 corner = caption->toWorld({20, 10});
            Reparent(caption, button);
            EXPECT_EQ(caption->parent(), button);
            EXPECT_EQ(caption->z(), 1);
            EXPECT_LT((caption->toWorld({20, 10}) - corner).length(), 0.001f);
        }
    }
    Node* inner = Box(5, 5, 5, 5);
    group->addChild(inner);
    Reparent(inner, root); // stands above it
    Reparent(inner, nullptr);
    EXPECT_EQ(inner->parent(), group);
}

TEST(TextStyle, ReadsColours)
{
    for (const char* text : {"FF8000", "#ff8000", "0xFF8000"})
        EXPECT_EQ(GetColorValue(text), Color3B(255, 128, 0));
    for (const char* text : {"0x", "#", "", "none"})
        EXPECT_EQ(GetColorValue(text), Color3B::Black);
    // Red is the highest byte: 1 * 65536 + 2 * 256 + 3.
    EXPECT_EQ(toInt({1, 2, 3}), 66051);
}

TEST(Schedule, RunsUntilItIsTold)
{
    const Stage stage({100, 100}, Stage::Undrawn);
    int calls = 0, target = 0;
    // Returning true ends the schedule, so the third step no longer calls it. Had the second
    // callback been accepted under the same key, it would have added 10.
    ScheduleUntil([&](float) { return ++calls == 2; }, &target, 0, 0, "k");
    ScheduleUntil([&](float) { return calls += 10, true; }, &target, 0, 0, "k"); // one of that key runs
    ScheduleOnce([&](float) { calls += 100; }, &target, 0.5f, "once");
    Director::instance().step(0.1);
    Director::instance().step(0.1);
    Director::instance().step(0.1);
    EXPECT_EQ(calls, 2);
    // The first three steps reach 0.3 s, short of the 0.5 s delay. The fourth passes it, and the
    // fifth shows that the callback does not repeat.
    Director::instance().step(0.3);
    Director::instance().step(0.3);
    EXPECT_EQ(calls, 102);
}
