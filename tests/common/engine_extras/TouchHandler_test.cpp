/*
 * Taps on nodes that were made touchable and counts the clicks they report. The fixture puts a
 * node of a known size in the middle of a stage, and a handler on the node's click signal raises a
 * shared counter. The cases cover where a touch begins and ends, which of several stacked nodes
 * gets it, and what happens when a handler removes its node. The last ones try other kinds of
 * nodes and those that take a callback when created.
 */
#include "common/RSX/RSXObject.h"
#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/TouchableSprite/TouchHandler.h"
#include "common/engine_extras/TouchableSprite/TouchableSprite.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
struct Touchables : testing::Test
{
    template <class T>
    T* show(T* node)
    {
        // The size is 100 x 100 around the middle, so points 20 away are inside and points 300
        // away are outside.
        node->setContentSize({100, 100});
        node->setAnchor({0.5f, 0.5f});
        stage.show(node);
        return node;
    }
    template <class T>
    ScopedConnection Count(T* node)
    {
        // Clicks are counted as long as the returned connection is kept, so the caller has to
        // store it in a variable.
        return node->GetClickedSignal().Connect([this] { ++clicks; });
    }

    LogCapture log;
    Stage stage{{1280, 720}, Stage::Undrawn};
    const Vec2 middle{640, 360};
    int clicks = 0;
};
} // namespace

TEST_F(Touchables, TapBeginsAndEndsInside)
{
    auto* node = show(TouchHandler<Node>::Create());
    const auto connection = Count(node);
    // Only the two ends of a touch matter: it may wander off and come back, but starting or ending
    // outside gives no click.
    const struct
    {
        Vec2 from, over, to;
        int clicks;
    } cases[] = {
        {middle, middle, middle, 1},
        {middle, middle + Vec2(300, 0), middle + Vec2(20, 0), 1},
        {middle, middle, middle + Vec2(300, 0), 0},
        {middle + Vec2(300, 0), middle, middle, 0},
    };
    for (const auto& c : cases)
    {
        clicks = 0;
        stage.down(c.from);
        stage.step();
        stage.move(c.over);
        stage.step();
        stage.move(c.to);
        stage.step();
        stage.up();
        stage.step();
        EXPECT_EQ(clicks, c.clicks);
    }
}

TEST_F(Touchables, TopmostTakesTheTouchUnlessHiddenOrOff)
{
    int below = 0;
    auto* under = show(TouchHandler<Sprite>::Create());
    const ScopedConnection belowConnection = under->GetClickedSignal().Connect([&] { ++below; });
    auto* holder = show(Node::create());
    auto* over = TouchHandler<Node>::Create();
    over->setContentSize({100, 100});
    holder->addChild(over);
    const auto connection = Count(over);

    stage.tap(middle);
    EXPECT_EQ(std::pair(clicks, below), std::pair(1, 0));
    // The holder is hidden, not the node itself, so a hidden parent must be enough to let the
    // touch through to the node below.
    holder->setVisible(false);
    stage.tap(middle);
    EXPECT_EQ(std::pair(clicks, below), std::pair(1, 1));
    holder->setVisible(true);
    auto* other = engine::OneByOneListener::create();
    // The comma reports the failure and then yields false, so this listener never claims a touch.
    other->began = [](engine::Touch*, engine::Event*) {
        return ADD_FAILURE() << "another listener of the node heard", false;
    };
    engine::TouchDispatcher::instance().addWithNode(other, over);
    // Switching touches off must also silence a listener that someone else added for the same
    // node.
    over->SetTouchesEnabled(false);
    stage.tap(middle);
    engine::TouchDispatcher::instance().remove(other);
    EXPECT_EQ(std::pair(clicks, below), std::pair(1, 2));
    over->SetTouchesEnabled(true);
    // Now the upper node still gets its click but lets the touch go on, so both counters rise.
    over->SetSwallowsTouches(false);
    stage.tap(middle);
    EXPECT_EQ(std::pair(clicks, below), std::pair(2, 3));
    over->ClearClickHandlers();
    stage.tap(middle);
    EXPECT_EQ(std::pair(clicks, below), std::pair(2, 4));
}

TEST_F(Touchables, TapMayRemoveTheNode)
{
    auto* node = show(TouchHandler<Node>::Create());
    const auto count = Count(node);
    // This handler takes the node out while its click is still being told. The counter must have
    // risen once, and the second tap must find nothing.
    node->GetClickedSignal().Connect([node] { node->removeFromParent(); });
    stage.tap(middle);
    stage.tap(middle);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Touchables, EveryKindOfNode)
{
    ExpectComplaint("no such model");
    loadFrames("buildings_rsx1_pkm");
    EXPECT_EQ(TouchHandler<Sprite>::Create("castle_1.png")->contentSize(), Size(272, 300));
    EXPECT_GT(TouchHandler<Label>::Create("Collect", 20.0f)->contentSize().width, 20);
    // A missing model brings a complaint, but the object is made all the same.
    EXPECT_TRUE(TouchHandler<RSX::Object>::Create("no such model"));
    const auto stateNode = Count(show(TouchHandler<RSX::StateNode>::Create()));
    stage.tap(middle);
    // The player covers the state node, and both would count. Two clicks in all mean that the
    // second tap reached only the upper one.
    const auto player = Count(show(TouchHandler<RSX::FlatPlayer>::Create()));
    stage.tap(middle);
    EXPECT_EQ(clicks, 2);
}

TEST_F(Touchables, CallbackNodes)
{
    ExpectComplaint("nowhere.png");
    loadFrames("buildings_rsx1_pkm");
    const auto count = [this] { ++clicks; };
    EXPECT_EQ(TouchableSprite::createWithSpriteFrameName("nowhere.png", count), nullptr);
    EXPECT_EQ(log.Count("Invalid frame name: nowhere.png"), 1);

    const RefPtr<TouchableNode> first = TouchableNode::createEmpty(count, -1);
    stage.show(first.get());
    stage.tap(middle + Vec2(10, 10));
    EXPECT_EQ(clicks, 0); // it has no size
    // The callback was there from the start; a size is what the node lacked to be hit.
    first->setContentSize({50, 50});
    stage.tap(middle + Vec2(10, 10));
    EXPECT_EQ(clicks, 1);

    auto* sprite = show(TouchableSprite::createWithSpriteFrameName("castle_1.png", count));
    stage.tap(middle + Vec2(-20, -20));
    EXPECT_EQ(clicks, 2);
    sprite->setVisible(false);
    // The point lies outside the first node, so with the sprite hidden the count stays at 2.
    stage.tap(middle + Vec2(-20, -20));
    EXPECT_EQ(clicks, 2);
}
