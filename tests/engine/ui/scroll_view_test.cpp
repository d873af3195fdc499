#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/ScrollView.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <functional>

using namespace engine;

namespace
{

/// A view of 200 x 300 with its lower left corner at (100, 100), over content 1000 high.
struct Fixture : ScrollDelegate
{
    Stage stage{{800, 600}, Stage::Undrawn};
    RefPtr<ScrollView> view = ScrollView::create({200, 300});
    std::string calls; // d while dragged, m while moving by itself, s when stopped; repeated ones once
    std::function<void()> onCall;

    explicit Fixture(float contentHeight = 1000)
    {
        view->setDirection(ScrollView::Direction::Vertical);
        view->setContentSize({200, contentHeight});
        view->setPosition(100, 100);
        view->setDelegate(this);
        stage.scene().addChild(view.get());
    }

    void scrollViewDidScroll(ScrollView* scrolled) override
    {
        const char state = scrolled->isDragging() ? 'd' : scrolled->hasStopped() ? 's' : 'm';
        if (calls.empty() || calls.back() != state)
            calls += state;
        if (onCall)
            onCall();
    }

    /// A slow drag leaves no speed at the end.
    void dragSlowly(float way)
    {
        const Vec2 start(200, 250);
        stage.down(start);
        stage.step();
        for (int i = 1; i <= 10; ++i)
        {
            stage.move(start + Vec2(0, way * float(i) / 10));
            stage.step();
        }
        stage.run(0.2);
        stage.up();
        stage.run(2);
    }
};

struct Item : Node, ScrollItem
{
    int clicks = 0;
    bool isTouchInsideControl(Touch*) override { return true; }
    void onClick(Touch*) override { ++clicks; }
};

} // namespace

TEST(ScrollView, CallsBackFromTheDragToTheLastStep)
{
    constexpr float None = -1;
    const struct
    {
        const char* name;
        float from;
        float way;
        float snapTo; // started inside the first call after the release
        float end;
        const char* calls;
    } cases[] = {
        {"slow", -300, 100, None, -200, "dms"},
        {"snap", -300, 100, -250, -250, "dms"},
        {"beyond the end", -50, 100, None, 0, "dms"},
        {"too short", -300, 9, None, -300, ""},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.name);
        Fixture f;
        f.view->setContentOffset({0, c.from});
        f.calls.clear();
        bool snapped = c.snapTo == None;
        f.onCall = [&] {
            if (snapped || f.view->isDragging() || f.view->hasStopped())
                return;
            snapped = true;
            f.view->setContentOffsetInDuration({0, c.snapTo}, 0.2f);
        };
        f.dragSlowly(c.way);
        EXPECT_EQ(f.view->contentOffset().y, c.end);
        EXPECT_EQ(f.calls, c.calls);
        EXPECT_TRUE(f.view->hasStopped());
    }
}

TEST(ScrollView, GlidesAfterAFlickAndStopsUnderAFinger)
{
    Fixture f;
    f.view->setContentOffset({0, -600});
    f.stage.drag({200, 150}, {200, 250}, 5);
    const float released = f.view->contentOffset().y;
    f.stage.step(5);
    const float later = f.view->contentOffset().y;
    EXPECT_GT(later, released + 50);
    EXPECT_FALSE(f.view->hasStopped());

    f.stage.down({200, 150});
    f.stage.step(5);
    EXPECT_NEAR(f.view->contentOffset().y, later, 25);
    EXPECT_TRUE(f.view->hasStopped());
    f.calls.clear();
    f.stage.up();
    f.stage.step(3);
    EXPECT_EQ(f.calls, "ms") << "paging lists settle now";
}

TEST(ScrollView, GlidesNoFartherWhenAFrameIsLong)
{
    for (const bool liftsInTheNextFrame : {false, true})
    {
        SCOPED_TRACE(liftsInTheNextFrame);
        Fixture f;
        f.view->setContentOffset({0, -600});
        f.stage.down({200, 150});
        f.stage.step();
        f.stage.move({200, 210});
        if (liftsInTheNextFrame)
            f.stage.step(1, 0.2);
        f.stage.up();
        f.stage.step(1, liftsInTheNextFrame ? 1.0 / 60 : 0.2);
        f.stage.run(3);
        EXPECT_GT(f.view->contentOffset().y, -540);
        EXPECT_LT(f.view->contentOffset().y, -400);
    }
}

TEST(ScrollView, SetsAnyOffsetAtOnceAndCallsEvenWhenNothingChanges)
{
    Fixture f;
    EXPECT_EQ(f.view->minOffset(), Vec2(0, -700));
    for (const float y : {500.0f, 500.0f, -5000.0f})
    {
        f.calls.clear();
        f.view->setContentOffset({30, y});
        EXPECT_EQ(f.calls, "s");
        EXPECT_EQ(f.view->contentOffset(), Vec2(30, y));
    }
    f.calls.clear();
    f.view->setContentOffsetInDuration({0, 0}, 0.1f);
    EXPECT_EQ(f.calls, "") << "the first call comes in the next frame";
    f.stage.run(0.3);
    EXPECT_EQ(f.calls, "ms");
    EXPECT_EQ(f.view->contentOffset(), Vec2());
}

TEST(ScrollView, BringsShortContentBackToWhereItWas)
{
    Fixture f(100);
    EXPECT_EQ(f.view->minOffset().y, 200) << "the top";
    f.view->setContentOffset({0, 100}); // centred by the code
    f.dragSlowly(80);
    EXPECT_EQ(f.view->contentOffset().y, 100);
    f.view->setBounceable(false);
    f.stage.down({200, 250});
    f.stage.step();
    f.stage.move({200, 300});
    f.stage.step();
    EXPECT_EQ(f.view->contentOffset().y, 100);
}

TEST(ScrollView, TakesTouchesAsItsLockModeSays)
{
    using Mode = ScrollView::LockMode;
    const struct
    {
        Mode mode;
        bool scrollingEnabled;
        int clicks;
        bool scrolls;
    } cases[] = {{Mode::Scroll, true, 1, true},
                 {Mode::TakeOnly, true, 1, false},
                 {Mode::Refuse, true, 0, false},
                 {Mode::Scroll, false, 1, false}};
    for (const auto& c : cases)
    {
        Fixture f;
        const auto item = RefPtr<Item>::adopt(new Item);
        f.view->addChild(item.get());
        EXPECT_EQ(item->parent(), f.view->container());
        f.view->setLockMode(c.mode);
        f.view->setScrollingEnabled(c.scrollingEnabled);
        f.stage.tap({200, 250});
        f.stage.tap({50, 250});
        EXPECT_EQ(item->clicks, c.clicks);
        f.calls.clear();
        f.stage.drag({200, 350}, {200, 250});
        EXPECT_EQ(!f.calls.empty(), c.scrolls);
        EXPECT_EQ(item->clicks, c.scrolls ? c.clicks : 2 * c.clicks) << "a scroll is no click";
    }
}

TEST(ScrollView, WhatItCutsOffTakesNoTouches)
{
    constexpr Vec2 OnButton(150, 380);
    constexpr Vec2 OnItem(250, 380);
    constexpr Vec2 Up(0, 40);        // beyond the list's edge
    constexpr Vec2 InList(250, 200); // below the strip
    const struct
    {
        bool clips;
        Vec2 from;
        Vec2 to;
        bool isPressed;
        bool isClicked;
    } cases[] = {
        {true, OnButton, OnButton, true, false},            //
        {true, OnButton + Up, OnButton + Up, false, false}, //
        {true, OnButton, OnButton + Up, false, false},      // the finger has left it
        {true, OnItem, OnItem, false, true},                //
        {true, OnItem + Up, OnItem + Up, false, false},     //
        {true, InList, InList, false, false},               // the list finds what its strip cuts off
        {false, OnButton + Up, OnButton + Up, true, false}, //
        {false, OnItem + Up, OnItem + Up, false, true},     //
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(&c - cases);
        Fixture f;
        f.view->setClippingToBounds(c.clips);
        ScrollView& strip = *ScrollView::create({200, 100}); // scrolled half out of the list
        strip.setPosition(0, 250);
        f.view->addChild(&strip);
        const auto item = RefPtr<Item>::adopt(new Item);
        strip.addChild(item.get());
        bool isPressed = false;
        ControlButton* button = ControlButton::create();
        button->setPreferredSize({100, 100});
        button->setPosition(50, 50);
        button->addTarget(
            &f, "press", [&](Control*, uint32_t) { isPressed = true; }, ControlEvent::TouchUpInside);
        strip.addChild(button);

        f.stage.down(c.from);
        f.stage.step();
        f.stage.move(c.to);
        f.stage.step();
        f.stage.up();
        f.stage.step();
        EXPECT_EQ(isPressed, c.isPressed);
        EXPECT_EQ(item->clicks > 0, c.isClicked);
    }
}

TEST(ScrollView, DropsTheFingerWhenScrollingIsSwitchedOff)
{
    Fixture f;
    f.view->setContentOffset({0, -300});
    f.stage.down({200, 200});
    f.stage.step();
    f.stage.move({200, 230});
    f.stage.step();
    f.view->setScrollingEnabled(false);
    f.view->setScrollingEnabled(true);
    f.calls.clear();
    f.stage.move({200, 300});
    f.stage.step();
    EXPECT_EQ(f.calls, "");

    f.view->setTouchEnabled(false);
    f.view->setTouchEnabled(true);
    f.stage.up();
    f.stage.step(3);
    f.stage.drag({200, 200}, {200, 300});
    EXPECT_NE(f.calls, "") << "the next finger is welcome";
}

TEST(ScrollView, ExchangesItsContainerWithoutCleaningTheOldOne)
{
    int ticks = 0;
    Fixture f;
    Node* row = Node::create();
    row->schedule([&](float) { ++ticks; }, "tick");
    f.view->addChild(row);
    const RefPtr<Node> old = f.view->container();
    f.view->setContainer(Node::create());
    f.stage.step(3);
    EXPECT_EQ(ticks, 0);
    f.view->setContainer(old.get());
    f.stage.step(3);
    EXPECT_GT(ticks, 0);
}

TEST(ScrollView, FollowsTheWheelUnderThePointerToItsEnds)
{
    Fixture f;
    ScrollView& below = *ScrollView::create({800, 600});
    below.setContentSize({800, 5000});
    f.stage.scene().addChild(&below, -1);
    const auto turn = [&](Vec2 place, float notches) {
        TouchDispatcher::instance().wheelTurned(place, notches);
        f.stage.step();
        return f.view->contentOffset().y;
    };
    f.view->setContentOffset({0, -700}); // the top shows
    EXPECT_LT(turn({200, 250}, -1), -600) << "a notch towards the player";
    EXPECT_GT(f.view->contentOffset().y, -700);
    EXPECT_EQ(turn({200, 250}, -100), 0);
    EXPECT_EQ(turn({200, 250}, 100), -700);
    EXPECT_EQ(below.contentOffset().y, 0) << "the list in front has taken it";
    turn({700, 50}, 1);
    EXPECT_NE(below.contentOffset().y, 0);
    EXPECT_EQ(f.view->contentOffset().y, -700);

    const float resting = below.contentOffset().y;
    f.view->setContentSize({200, 100});
    f.view->setContentOffset({0, 200});
    EXPECT_EQ(turn({200, 250}, -1), 200);
    EXPECT_EQ(below.contentOffset().y, resting) << "a list that is too short to scroll keeps it, too";
    f.view->removeFromParent();
    f.view->setPosition(0, 0);
    below.addChild(f.view.get());
    turn(below.container()->toWorld({50, 150}), -1);
    EXPECT_NE(below.contentOffset().y, resting) << "unless it stands in another";

    below.setContentOffset({0, -2000});
    f.view->setPosition(0, 2000);
    f.view->setContentSize({200, 1000});
    f.view->setContentOffset({0, -50});
    EXPECT_EQ(turn({50, 150}, -1), 0);
    EXPECT_EQ(below.contentOffset().y, -2000) << "the inner list moves first";
    turn({50, 150}, -1);
    EXPECT_GT(below.contentOffset().y, -2000) << "and hands the wheel on at its end";
}
