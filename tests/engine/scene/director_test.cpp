/*
 * Drives the Director frame by frame and checks what scenes and the application get to hear.
 * Scenes write their hooks, and their destruction, into one shared log that is taken out as a line
 * of text, so the order and number of calls are compared in one go. Time is supplied by the test,
 * through the stage's steps or a clock of its own, which lets hours pass between two frames.
 */
#include "support/Stage.h"

#include "engine/action/Actions.h"
#include "engine/base/Clock.h"
#include "engine/base/FunctionQueue.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <thread>

using namespace engine;

namespace
{

std::vector<std::string> s_log;

/// Writes every hook down, under its own name.
template <class Base>
struct Logged : Base
{
    explicit Logged(std::string n = "?") : name(std::move(n)) {}
    ~Logged() override { s_log.push_back(name + " gone"); }

    void onEnter() override
    {
        // Written before Base runs, so whatever Base sets off in other scenes is logged behind it:
        // "T enter" stands before "A leaving" and "B enter".
        s_log.push_back(name + " enter");
        Base::onEnter();
    }
    void onEnterTransitionDidFinish() override
    {
        s_log.push_back(name + " entered");
        Base::onEnterTransitionDidFinish();
    }
    void onExitTransitionDidStart() override
    {
        s_log.push_back(name + " leaving");
        Base::onExitTransitionDidStart();
    }
    void onExit() override
    {
        s_log.push_back(name + " exit");
        Base::onExit();
    }
    void cleanup() override
    {
        s_log.push_back(name + " cleanup");
        Base::cleanup();
    }

    std::string name;
};

Scene* sceneNamed(const std::string& name)
{
    auto* scene = new Logged<Scene>(name);
    scene->init();
    scene->autorelease();
    return scene;
}

TransitionScene* transitionTo(Scene* incoming)
{
    auto* scene = new Logged<TransitionScene>("T");
    scene->init(1.0f, incoming);
    scene->autorelease();
    return scene;
}

std::string takeLog()
{
    std::string text;
    // The exchange empties the log while its lines are joined, so the next call returns just what
    // is new.
    for (const std::string& line : std::exchange(s_log, {}))
        text += (text.empty() ? "" : ", ") + line;
    return text;
}

/// On stage "A" stands, with an empty log.
struct Scenes : testing::Test
{
    Scenes()
    {
        Director::instance().replaceScene(sceneNamed("A"));
        stage.step();
        takeLog();
    }
    // The stage is a member and is torn down after this body; whatever scenes log then is dropped
    // by the next fixture's constructor.
    ~Scenes() override { takeLog(); }

    void replace(Scene* scene)
    {
        Director::instance().replaceScene(scene);
        stage.step();
    }

    Stage stage{{100, 100}, Stage::Undrawn};
};

} // namespace

TEST_F(Scenes, HearEachHookOnceOnAPlainChange)
{
    replace(sceneNamed("B"));
    // The old scene is destroyed before the new one enters.
    EXPECT_EQ(takeLog(), "A leaving, A exit, A cleanup, A gone, B enter, B entered");

    Director::instance().setCleansUpReplacedScene(false);
    replace(sceneNamed("C"));
    EXPECT_EQ(takeLog(), "B leaving, B exit, B gone, C enter, C entered");
}

TEST_F(Scenes, HearEachHookOnceThroughATransition)
{
    TransitionScene* transition = transitionTo(sceneNamed("B"));
    replace(transition);
    EXPECT_EQ(takeLog(), "T enter, A leaving, B enter, T entered");
    EXPECT_FALSE(Director::instance().isInputEnabled());

    // A hundred frames do not end it: this plain transition waits for finish().
    stage.step(100);
    EXPECT_EQ(takeLog(), "") << "A waiting transition tells nobody anything.";

    transition->finish();
    stage.step();
    // B entered when the transition began, so it now hears the second half alone, while A had to
    // wait until here for its exit.
    EXPECT_EQ(takeLog(), "T leaving, T exit, A exit, B entered, T cleanup, A cleanup, T gone, A gone");
    EXPECT_TRUE(Director::instance().isInputEnabled());
}

TEST_F(Scenes, HearEachHookOnceWhenATransitionIsDropped)
{
    replace(transitionTo(sceneNamed("B")));
    takeLog();

    replace(sceneNamed("C"));
    // Dropping a transition finishes it first: B is told "entered" although C is about to take
    // over, then exits once the transition is gone. C enters after the other three are destroyed.
    EXPECT_EQ(takeLog(), "T leaving, T exit, A exit, B entered, T cleanup, A cleanup, T gone, B exit, A gone, B gone, "
                         "C enter, C entered");
}

TEST_F(Scenes, ChangeFromAnywhere)
{
    const auto replaceNow = [] { Director::instance().replaceScene(sceneNamed("B")); };
    struct Drawing : Node
    {
        void draw(Renderer&, const Mat4&, uint32_t) override
        {
            // Emptied before the call, so that later drawings of this node do not ask for another
            // scene.
            if (function)
                std::exchange(function, {})();
        }
        std::function<void()> function;
    };

    struct Case
    {
        const char* name;
        std::function<void(Node&)> call;
        // Timers, actions and posted functions have to bring the new scene within the same frame;
        // a request made while drawing gets a second one. The asking node stands in the scene
        // being replaced, so the change has to outlast a callback that is still running.
        int frames;
    };
    const Case cases[] = {
        {"timer", [&](Node& n) { n.scheduleOnce([&](float) { replaceNow(); }, 0, "x"); }, 1},
        {"action", [&](Node& n) { n.runAction(Call::create(replaceNow)); }, 1},
        {"posted function", [&](Node&) { runOnEngineThread(replaceNow); }, 1},
        {"drawing", [&](Node& n) { static_cast<Drawing&>(n).function = replaceNow; }, 2},
    };
    for (const Case& c : cases)
    {
        Drawing* node = make<Drawing>();
        Director::instance().runningScene()->addChild(node);
        takeLog();
        c.call(*node);
        stage.step(c.frames);
        EXPECT_NE(takeLog().find("B entered"), std::string::npos) << c.name;
    }
}

namespace
{

struct TestApplication : Application
{
    bool onLaunched() override { return log += "launched ", launches; }
    void onEnteredBackground() override
    {
        log += "background ";
        Director::instance().stopAnimation();
    }
    // "late" would mean that this hook came before the Director was animating again after the stop
    // above.
    void onWillEnterForeground() override { log += Director::instance().isAnimating() ? "foreground " : "late "; }

    std::string log;
    bool launches = true;
};

} // namespace

TEST(Director, StandsStillInTheBackground)
{
    float time = 0;
    int frames = 0;
    Stage stage({100, 100}, Stage::Undrawn);
    TestApplication application;
    stage.scene().schedule(
        [&](float elapsed) {
            ++frames;
            time += elapsed;
        },
        "count");
    stage.step(1, 1.0);
    EXPECT_EQ(application.log, "launched ");

    std::thread([] { Director::instance().enterBackground(); }).join();
    stage.step(10, 100.0);
    EXPECT_EQ(frames, 1) << "Another thread is heard at the next frame.";
    Director::instance().enterForeground();
    stage.step(1, 100.0);
    // Time spent away is not passed on: timers run in this frame with 0, so three frames add up to
    // 1 + 0 + 1 = 2 seconds.
    EXPECT_EQ(Director::instance().lastFrameTime(), 0.0f);
    stage.step(1, 1.0);
    EXPECT_EQ(frames, 3);
    EXPECT_FLOAT_EQ(time, 2.0f);
    EXPECT_EQ(application.log, "launched background foreground ");
}

TEST(Director, ComesBackOnlyWhenItsWindowWasMinimised)
{
    Stage stage({100, 100});
    TestApplication application;
    const auto tell = [&](uint8_t what) {
        application.log.clear();
        // SDL_Event is a union whose members all begin with the type, so setting it through window
        // is enough. SDL copies the event when it is pushed.
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = what}};
        SDL_PushEvent(&event);
        stage.step();
        return application.log;
    };
    // Gets "launched " out of the way, which the first tell() would return otherwise.
    stage.step();
    EXPECT_EQ(tell(SDL_WINDOWEVENT_RESTORED), "") << "a maximised one was made smaller";
    EXPECT_EQ(tell(SDL_WINDOWEVENT_MINIMIZED), "background ");
    EXPECT_EQ(tell(SDL_WINDOWEVENT_RESTORED), "foreground ");
    EXPECT_EQ(tell(SDL_WINDOWEVENT_RESTORED), "");
}

TEST(Director, ComesBackAfterTheComputersSleep)
{
    constexpr int64_t Second = 1'000'000;
    Stage stage({100, 100}, Stage::Undrawn);
    Director& director = Director::instance();
    TestApplication application;
    int64_t now = 0;
    clock::use([&now] { return now; });
    const auto frameAfter = [&](int64_t seconds) {
        application.log.clear();
        // The clock counts microseconds and moves nowhere else, so a call is one frame after a gap
        // of the caller's choice.
        now += seconds * Second;
        director.frame();
        return application.log;
    };
    EXPECT_EQ(frameAfter(1'700'000'000), "launched ") << "there was no frame before";
    EXPECT_EQ(frameAfter(0), "");
    // A gap of nine hours counts as sleep: both hooks come in one frame, and animation runs again
    // despite the application's stop. The first frame and a clock set back do not count.
    EXPECT_EQ(frameAfter(9 * 3600), "background foreground ");
    EXPECT_TRUE(director.isAnimating());
    EXPECT_EQ(frameAfter(0), "");
    EXPECT_EQ(frameAfter(-9 * 3600), "") << "the clock was set back";

    // The hook called here is wiped from the log by frameAfter. Already in the background, the
    // Director must not take the gap for a sleep and come back.
    director.enterBackground();
    EXPECT_EQ(frameAfter(9 * 3600), "") << "its window is still minimised";
}

TEST(Director, RunsUntilItsEnd)
{
    Stage stage({100, 100}, Stage::Undrawn);
    Director& director = Director::instance();
    director.setAnimationInterval(0.001f);
    int frames = 0;
    stage.scene().schedule(
        [&](float) {
            if (++frames == 3)
                director.end();
        },
        "count");
    director.run();
    EXPECT_EQ(frames, 3);
    EXPECT_FALSE(director.runningScene());

    TestApplication refused;
    // A refused launch makes run() return by itself; nothing here would call end().
    refused.launches = false;
    director.run();
    EXPECT_EQ(refused.log, "launched ");
    // The Director is shared with the other tests, so the short interval must not stay.
    director.setAnimationInterval(1.0f / 60);
}
