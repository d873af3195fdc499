/*
 * Checks helper nodes against their surroundings: a row that is laid out again when its parts
 * change, a clipping area inside another, and two timers driven by touch and rest. Where time
 * matters the stage is stepped by hand, so no test waits for a real clock.
 */
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/engine_extras/ScissorNode.h"
#include "common/engine_extras/TouchTicker.h"
#include "common/engine_extras/WatchDog.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(LinearLayout, KeepsTheDesignedRow)
{
    const RefPtr<LinearLayoutNode> row = LinearLayoutNode::create();
    row->setContentSize({200, 30});
    const auto add = [&](float x, float width) {
        Node* node = Node::create();
        node->setContentSize({width, 20});
        node->setPosition(x, 5);
        row->addChild(node);
        return node;
    };
    Node* text = add(25, 40); // in the place of a text that changes
    Node* icon = add(0, 20);
    // Records the designed row, 0 to 65 with its middle at 32.5, so it has to come after the nodes
    // are placed and before they change. Order goes by x, not by child: the text was added first.
    // Now 20 + 5 + 60 = 85 starts at 32.5 - 42.5 = -10.
    row->Initialize();
    text->setContentSize({60, 20});
    row->UpdateLayout();
    EXPECT_EQ(icon->positionX(), -10); // 85 wide around 32.5
    EXPECT_EQ(text->positionX(), 15);
    row->UpdateLayout(HAlign::Right);
    EXPECT_EQ(text->positionX() + 60, 200);
    row->UpdateLayout(HAlign::Left);
    EXPECT_EQ(icon->positionX(), 0);
    icon->setVisible(false);
    // The hidden icon gives up its gap too, and the middle is still the designed one: 32.5 - 30 =
    // 2.5.
    row->UpdateLayout();
    EXPECT_EQ(text->positionX(), 2.5f);
    EXPECT_EQ(text->positionY(), 5);
}

TEST(LinearLayout, PlacesTextsNotTheirBoxes)
{
    const RefPtr<LinearLayoutNode> row = LinearLayoutNode::create();
    auto* label = Label::createWithTTF("1 000", Label::defaultFont(), 20, {200, 0}, HAlign::Right);
    label->setAnchor({0, 0});
    row->addChild(label);
    const float width = label->textSize().width;
    // The text stands at the right of a 200 wide box, so the box has to begin at width - 200 for
    // the text to begin at 0.
    row->SetLabelLayout(label, width);
    row->Initialize();
    row->UpdateLayout(HAlign::Left);
    EXPECT_NEAR(label->positionX() + 200 - width, 0, 0.01f);
}

TEST(Scissor, ClipsToItselfWithinTheOuterOne)
{
    Stage stage({200, 200});
    auto* outer = ScissorNode::create();
    outer->setContentSize({100, 100});
    auto* mirrored = Node::create();
    mirrored->setPosition(150, 0);
    mirrored->setScale(-1, 1);
    auto* inner = ScissorNode::create();
    inner->setContentSize({100, 50}); // 50 to 150 on the screen
    stage.scene().addChild(outer);
    outer->addChild(mirrored);
    mirrored->addChild(inner);
    inner->addChild(ColorLayer::create({255, 0, 0, 255}, {400, 400}));
    // Drawn after both scissors and outside them, so it appears only if the clipping has ended.
    auto* after = ColorLayer::create({0, 0, 255, 255}, {10, 10});
    after->setPosition(180, 180);
    stage.scene().addChild(after);
    stage.step();
    EXPECT_EQ(inner->GetViewRect(), Rect(50, 0, 100, 50));
    const Color4B red(255, 0, 0, 255);
    // Only the overlap of both areas, x 50 to 100 and y 0 to 50, may be red. The point at 125 lies
    // in the inner one alone.
    EXPECT_EQ(stage.pixel(75, 25), red);
    EXPECT_NE(stage.pixel(25, 25), red);
    EXPECT_NE(stage.pixel(125, 25), red);
    EXPECT_NE(stage.pixel(75, 75), red);
    EXPECT_EQ(stage.pixel(185, 185), Color4B(0, 0, 255, 255));
}

TEST(TouchTickers, GrowWithTheFingersPatience)
{
    Stage stage({100, 100}, Stage::Undrawn);
    const auto linear = TouchTicker::CreateLinear(0.03f, 2500, 500);
    const auto stepsIn = [&](double seconds) {
        int steps = 0;
        for (int i = 0; i < int(seconds * 50 + 0.5); ++i)
        {
            stage.step(1, 0.02);
            steps += linear->Tick(0.02f);
            // The linear ticker goes by the stage's time, not by its argument; the power ticker
            // below counts the argument.
            EXPECT_EQ(linear->Tick(0.02f), 0); // no time has passed
        }
        return steps;
    };
    EXPECT_EQ(stepsIn(0.5), 0);
    EXPECT_NEAR(stepsIn(2.5), 37, 8); // half the full rate on average
    EXPECT_NEAR(stepsIn(1), 30, 1);

    const auto power = TouchTicker::CreatePow(1, 0.5f, 0);
    std::vector<int> steps;
    for (int i = 0; i < 12; ++i)
        steps.push_back(power->Tick(0.25f));
    // A tick falls due every 0.5 s, so on every second call, and its steps double with each full
    // second: 1, 2, 2, 4, 4, 8.
    EXPECT_EQ(steps, std::vector<int>({0, 1, 0, 2, 0, 2, 0, 4, 0, 4, 0, 8}));
}

TEST(IdleWatchDog, BarksOnceForEachRest)
{
    Stage stage({100, 100}, Stage::Undrawn);
    int barks = 0;
    stage.scene().addChild(WatchDog::create(5, [&] { ++barks; }));
    auto* below = Layer::create();
    below->setTouchEnabled(true);
    stage.scene().addChild(below);
    stage.run(4);
    stage.tap({50, 50});
    stage.run(4);
    EXPECT_EQ(barks, 0);
    stage.run(10);
    EXPECT_EQ(barks, 1);
    stage.tap({50, 50});
    stage.run(7);
    EXPECT_EQ(barks, 2);
}
