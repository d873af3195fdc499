#include "support/Stage.h"

#include "engine/input/Listener.h"
#include "engine/input/Touch.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <climits>

using namespace engine;

namespace
{

struct Touches : testing::Test
{
    /// Writes "<name>b" and so on for began, moved, ended, cancelled.
    OneByOneListener* one(const std::string& name, bool claims, bool swallows = false)
    {
        OneByOneListener* listener = OneByOneListener::create();
        listener->swallow = swallows;
        listener->began = [this, name, claims](Touch*, Event*) { return log += name + "b ", claims; };
        listener->moved = [this, name](Touch*, Event*) { log += name + "m "; };
        listener->ended = [this, name](Touch*, Event*) { log += name + "e "; };
        listener->cancelled = [this, name](Touch*, Event*) { log += name + "c "; };
        return listener;
    }

    AllAtOnceListener* all(const std::string& name)
    {
        AllAtOnceListener* listener = AllAtOnceListener::create();
        const auto write = [this, name](const char* what) {
            return [this, name, what](const std::vector<Touch*>& touches, Event*) {
                log += name + what + std::to_string(touches.size()) + " ";
            };
        };
        listener->began = write("b");
        listener->moved = write("m");
        listener->ended = write("e");
        listener->cancelled = write("c");
        return listener;
    }

    Node* add(Node* parent, int z = 0)
    {
        Node* node = Node::create();
        parent->addChild(node, z);
        return node;
    }

    std::string takeLog() { return std::exchange(log, {}); }

    Stage stage{{200, 100}, Stage::Undrawn};
    Node* scene = &stage.scene();
    TouchDispatcher& dispatcher = TouchDispatcher::instance();
    std::string log;
};

} // namespace

TEST_F(Touches, AskInOrderOfDrawingBetweenFixedPriorities)
{
    Node* low = add(scene);
    Node* high = add(scene, 1);
    Node* below = add(high, -1);
    Node* above = add(high);
    high->setVisible(false); // hidden nodes count like others

    const RefPtr<Listener> fixed[] = {one("F", false), one("G", false), one("H", false)};
    dispatcher.addWithPriority(fixed[0].get(), 1);
    dispatcher.addWithPriority(fixed[1].get(), -1);
    dispatcher.addWithPriority(fixed[2].get(), INT_MIN);
    dispatcher.addWithNode(one("low", false), low);
    dispatcher.addWithNode(one("below", false), below);
    dispatcher.addWithNode(one("high", false), high);
    dispatcher.addWithNode(one("high2", false), high);
    dispatcher.addWithNode(one("above", false), above);

    stage.tap({5, 5});
    EXPECT_EQ(takeLog(), "Hb Gb aboveb highb high2b belowb lowb Fb ");

    low->setZ(2);
    stage.tap({5, 5});
    EXPECT_EQ(takeLog(), "Hb Gb lowb aboveb highb high2b belowb Fb ");
    for (const RefPtr<Listener>& listener : fixed)
        dispatcher.remove(listener.get());
}

TEST_F(Touches, ReachOnlyThoseTheyAreMeantFor)
{
    struct Case
    {
        const char* name;
        bool claims, swallows;
        std::string log;
    };
    const Case cases[] = {
        {"claimed", true, false, "tb bb mb1 tm mm1 te me1 "},
        {"claimed and swallowed", true, true, "tb tm te "},
        {"swallowing counts only for a claimed touch", false, true, "tb bb mb1 mm1 me1 "},
    };
    for (const Case& c : cases)
    {
        const RefPtr<Node> bottom = add(scene);
        const RefPtr<Node> top = add(scene);
        dispatcher.addWithNode(all("m"), top.get());
        dispatcher.addWithNode(one("b", false), bottom.get());
        dispatcher.addWithNode(one("t", c.claims, c.swallows), top.get());
        stage.drag({5, 5}, {9, 9}, 1);
        EXPECT_EQ(takeLog(), c.log) << c.name;
        top->removeFromParent();
        bottom->removeFromParent();
    }
}

TEST_F(Touches, EndInACancelWhenTheirListenerIsLost)
{
    struct Case
    {
        const char* name;
        std::function<void(Node*, Listener*)> lose;
        std::string log;
    };
    const RefPtr<Node> elsewhere = add(scene);
    const Case cases[] = {
        {"paused", [](Node* n, Listener*) { n->pause(); }, "c "},
        {"off stage", [](Node* n, Listener*) { n->removeFromParent(); }, "c "},
        {"input off", [](Node*, Listener*) { Director::instance().setInputEnabled(false); }, "c "},
        {"removed", [this](Node*, Listener* l) { dispatcher.remove(l); }, ""},
        {"moved to another parent",
         [&](Node* n, Listener*) {
             n->removeFromParent(false);
             elsewhere->addChild(n);
         },
         "m e "},
    };
    for (const Case& c : cases)
    {
        const RefPtr<Node> node = add(scene);
        const RefPtr<Listener> listener = one("", true);
        dispatcher.addWithNode(listener.get(), node.get());
        stage.down({5, 5});
        stage.step();
        takeLog();

        c.lose(node.get(), listener.get());
        stage.move({6, 6});
        stage.step();
        // Whoever was cancelled hears no more of that finger, even when he could.
        Director::instance().setInputEnabled(true);
        node->resume();
        stage.up();
        stage.step();
        EXPECT_EQ(takeLog(), c.log) << c.name;
        node->removeFromParent();
    }
}

TEST_F(Touches, StayUnheardWhenTheyBeganWithInputOff)
{
    dispatcher.addWithNode(all("m"), scene);
    Director::instance().setInputEnabled(false);
    stage.down({5, 5});
    stage.step();
    Director::instance().setInputEnabled(true);
    stage.move({6, 6});
    stage.step();
    stage.up();
    stage.step();
    EXPECT_EQ(takeLog(), "");
    stage.tap({5, 5});
    EXPECT_EQ(takeLog(), "mb1 me1 ");
}

TEST_F(Touches, EndWhenTheGameLeavesTheScreen)
{
    dispatcher.addWithNode(one("t", true), scene);
    stage.down({5, 5});
    stage.step();
    Director::instance().enterBackground();
    EXPECT_EQ(takeLog(), "tb tc ");
    stage.up();
    stage.step();
    EXPECT_EQ(takeLog(), "");
}

TEST_F(Touches, LeaveTheSecondTapOfADoubleTapToWhatTheFirstOneMet)
{
    dispatcher.addWithNode(one("b", true, true), add(scene));
    const RefPtr<Node> window = add(scene);
    OneByOneListener* top = one("t", true, true);
    bool closes = false;
    top->ended = [&](Touch*, Event*) {
        if (!closes)
            return;
        window->removeFromParent();
        dispatcher.breakDoubleTap();
    };
    dispatcher.addWithNode(top, window.get());
    stage.tap({50, 50});
    stage.tap({50, 50});
    EXPECT_EQ(takeLog(), "tb tb ") << "a button that stays takes them all";

    closes = true;
    stage.tap({50, 50});
    takeLog();
    stage.run(0.1);
    stage.step(1, 0.5); // nobody sees what it uncovers before it is over
    stage.tap({55, 50});
    EXPECT_EQ(takeLog(), "") << "it isn't for what the first one has uncovered";
    stage.tap({150, 50});
    EXPECT_EQ(takeLog(), "bb be ") << "a quick tap elsewhere is";

    dispatcher.breakDoubleTap();
    stage.run(0.6);
    stage.tap({150, 50});
    EXPECT_EQ(takeLog(), "bb be ") << "and so is a later one";
}

TEST_F(Touches, SurviveHandlersThatClearTheStage)
{
    const RefPtr<Node> top = add(scene);
    Node* bottom = add(scene, -1);
    const RefPtr<Listener> removedInTheRound = one("r", false);
    dispatcher.addWithNode(removedInTheRound.get(), bottom);
    dispatcher.addWithNode(one("b", true), bottom);

    OneByOneListener* listener = OneByOneListener::create();
    listener->began = [&](Touch*, Event*) {
        top->removeFromParent();
        dispatcher.remove(removedInTheRound.get());
        dispatcher.addWithNode(one("new", true), bottom);
        return false;
    };
    dispatcher.addWithNode(listener, top.get());
    stage.tap({5, 5});
    EXPECT_EQ(takeLog(), "bb be ") << "The round goes on below, without those who left or came meanwhile.";

    // Not held by anyone but the stage.
    Node* mortal = add(scene);
    OneByOneListener* last = OneByOneListener::create();
    last->began = [mortal](Touch*, Event* event) {
        event->stopPropagation();
        mortal->removeFromParent();
        return mortal->parent() == nullptr;
    };
    dispatcher.addWithNode(last, mortal);
    stage.tap({5, 5});
    EXPECT_EQ(takeLog(), "");
}

TEST_F(Touches, PinchWithEachFingersStepCountedOnce)
{
    // What a map does: it keeps the touches that began, and reads them all whenever one moves.
    std::vector<Touch*> fingers;
    float grown = 1;
    int calls = 0;
    AllAtOnceListener* map = AllAtOnceListener::create();
    map->began = [&](const std::vector<Touch*>& touches, Event*) {
        fingers.insert(fingers.end(), touches.begin(), touches.end());
    };
    map->moved = [&](const std::vector<Touch*>&, Event*) {
        ++calls;
        grown *= fingers[0]->location().distance(fingers[1]->location()) /
                 fingers[0]->previousLocation().distance(fingers[1]->previousLocation());
    };
    dispatcher.addWithNode(map, scene);

    stage.down({40, 50}, 0);
    stage.down({60, 50}, 1);
    stage.step();
    ASSERT_EQ(fingers.size(), 2u);
    stage.move({35, 50}, 0); // only the last place of a frame counts
    stage.move({30, 50}, 0);
    stage.move({70, 50}, 1);
    stage.step();
    EXPECT_FLOAT_EQ(grown, 2.0f);
    stage.move({110, 50}, 1); // the other rests
    stage.step();
    EXPECT_FLOAT_EQ(grown, 4.0f);
    EXPECT_EQ(calls, 2);

    stage.step();
    EXPECT_EQ(fingers[1]->delta(), Vec2()) << "Between events code reads the touch too.";
    stage.up(0);
    stage.up(1);
    stage.step();
}

TEST_F(Touches, KeepTheirOrderWithinOneFrame)
{
    dispatcher.addWithNode(one("", true), scene);
    stage.down({1, 1});
    stage.move({2, 2});
    stage.up();
    stage.down({3, 3});
    stage.move({4, 4}, 1); // a finger nobody saw come down
    stage.up();
    stage.step();
    EXPECT_EQ(takeLog(), "b m e b e ");
}

TEST_F(Touches, ReachLayersInTheModeTheyAsk)
{
    struct Listening : Layer
    {
        bool onTouchBegan(Touch*, Event*) override { return log += "b ", true; }
        void onTouchEnded(Touch*, Event*) override { log += "e "; }
        void onTouchesBegan(const std::vector<Touch*>&, Event*) override { log += "B "; }
        void onTouchesEnded(const std::vector<Touch*>&, Event*) override { log += "E "; }
        void onKeyReleased(int code, Event*) override { log += std::to_string(code) + " "; }
        std::string log;
    };
    const RefPtr<Listening> layer = make<Listening>();
    layer->setTouchEnabled(true);
    layer->setKeypadEnabled(true);
    dispatcher.resumeFor(layer.get());
    stage.tap({5, 5});
    EXPECT_EQ(layer->log, "") << "Asleep off stage.";

    scene->addChild(layer.get());
    stage.tap({5, 5});
    layer->setTouchMode(Layer::TouchMode::OneByOne);
    stage.tap({5, 5});
    layer->setTouchEnabled(false);
    stage.tap({5, 5});
    stage.pressBack();
    EXPECT_EQ(layer->log, "B E b e 6 ");
}

namespace
{

SDL_Event mouse(uint32_t type, int x, int y)
{
    SDL_Event event{.type = type};
    if (type == SDL_MOUSEMOTION)
        event.motion = {.type = type, .state = SDL_BUTTON_LMASK, .x = x, .y = y};
    else
        event.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = x, .y = y};
    return event;
}

SDL_Event finger(uint32_t type, float x, float y)
{
    return {.tfinger = {.type = type, .fingerId = 7, .x = x, .y = y}};
}

} // namespace

TEST(WindowEvents, TellOfEachFingerOnceAndOnlyInsideThePicture)
{
    const SDL_Event press = mouse(SDL_MOUSEBUTTONDOWN, 50, 20);
    const SDL_Event release = mouse(SDL_MOUSEBUTTONUP, 50, 20);
    const SDL_Event touch = finger(SDL_FINGERDOWN, 0.25f, 0.2f);
    const SDL_Event lift = finger(SDL_FINGERUP, 0.25f, 0.2f);
    const SDL_Event leave{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
    const struct
    {
        const char* name;
        std::vector<std::vector<SDL_Event>> frames;
        std::string log;
    } cases[] = {
        {"a mouse", {{press}, {release}}, "down 50,80 up 50,80 "},
        {"a touch that comes again as a press", {{touch, press}, {lift, release}}, "down 50,80 up 50,80 "},
        {"the other way round", {{press, touch}, {release, lift}}, "down 50,80 up 50,80 "},
        {"one after the other", {{touch}, {press}, {release}, {lift}}, "down 50,80 up 50,80 "},
        {"all in one slow frame", {{touch, lift, press, release}}, "down 50,80 up 50,80 "},
        {"a mouse again", {{press}, {release}}, "down 50,80 up 50,80 "},
        {"a finger whose end another window heard of",
         {{touch}, {leave}, {press}, {release}},
         "down 50,80 lost 50,80 down 50,80 up 50,80 "},
        {"beside the picture", {{mouse(SDL_MOUSEBUTTONDOWN, -9, 20)}, {mouse(SDL_MOUSEMOTION, 50, 20)}, {release}}, ""},
        {"out of the picture",
         {{press}, {mouse(SDL_MOUSEMOTION, 230, 20)}, {mouse(SDL_MOUSEBUTTONUP, 230, -30)}},
         "down 50,80 move 200,80 up 200,100 "},
        {"beside it on a touch screen", {{finger(SDL_FINGERDOWN, 0.5f, 1.1f)}, {lift}}, ""},
    };

    Stage stage({200, 100});
    std::string log;
    const auto write = [&log](const char* what) {
        return [&log, what](const std::vector<Touch*>& touches, Event*) {
            for (const Touch* touch : touches)
                log += std::string(what) + " " + std::to_string(int(touch->location().x)) + "," +
                       std::to_string(int(touch->location().y)) + " ";
        };
    };
    AllAtOnceListener* listener = AllAtOnceListener::create();
    listener->began = write("down");
    listener->moved = write("move");
    listener->ended = write("up");
    listener->cancelled = write("lost");
    TouchDispatcher::instance().addWithNode(listener, &stage.scene());

    for (const auto& c : cases)
    {
        log.clear();
        for (const std::vector<SDL_Event>& frame : c.frames)
        {
            for (SDL_Event event : frame)
                SDL_PushEvent(&event);
            stage.step();
        }
        EXPECT_EQ(log, c.log) << c.name;
    }
}
