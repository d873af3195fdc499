#include "support/Stage.h"

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include <sstream>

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

    stage.step(100);
    EXPECT_EQ(takeLog(), "") << "A waiting transition tells nobody anything.";

    transition->finish();
    stage.step();
    EXPECT_EQ(takeLog(), "T leaving, T exit, A exit, B entered, T cleanup, A cleanup, T gone, A gone");
    EXPECT_TRUE(Director::instance().isInputEnabled());
}

TEST_F(Scenes, HearEachHookOnceWhenATransitionIsDropped)
{
    replace(transitionTo(sceneNamed("B")));
    takeLog();

    replace(sceneNamed("C"));
    EXPECT_EQ(takeLog(), "T leaving, T exit, A exit, B entered, T cleanup, A cleanup, T gone, B exit, A gone, B gone, "
                         "C enter, C entered");
}
