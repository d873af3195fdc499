/*
 * Checks how ChangeSceneManager moves from scene to scene and what it holds back meanwhile.
 * CountingScene counts the calls that a change makes on the scenes, and the stage is run in short
 * stretches to look at the change before, in and after its middle. The other tests cover requests
 * and actions that may run just once.
 */
#include "map_layers/QXTransitionScene.h"

#include "engine/scene/Director.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/perks/GuiAction.h"
#include "map_layers/IGameScene.h"
#include "tests/support/driver/Driver.h"

#include <gtest/gtest.h>

namespace
{
struct CountingScene final : engine::Scene, IGameScene
{
    IGameGui* GetGui() override { return nullptr; }
    IGameMap* GetMap() override { return nullptr; }
    void TransitionSceneSwitch() override { ++switches; }
    void onEnterTransitionDidFinish() override
    {
        // The base class has to hear of the arrival too, since this override takes its place.
        Scene::onEnterTransitionDidFinish();
        ++arrivals;
    }

    int switches = 0;
    int arrivals = 0;
};
} // namespace

TEST(SceneChange, PassesOnInTheMiddleAndLetsNoOtherChangeStart)
{
    Driver game;
    Stage& stage = game.stage;
    auto* scenes = Sl::Get<ChangeSceneManager>();
    const auto first = engine::RefPtr<CountingScene>(engine::make<CountingScene>());
    const auto second = engine::RefPtr<CountingScene>(engine::make<CountingScene>());

    // With true the change is immediate: the scene is told before a single frame has run.
    ASSERT_TRUE(scenes->TransitToScene(first.get(), true));
    EXPECT_EQ(first->switches, 1);
    stage.step();
    EXPECT_EQ(first->arrivals, 1);

    ASSERT_TRUE(scenes->TransitToScene(second.get(), false));
    stage.run(0.4);
    // Even an immediate change is refused while another is under way.
    EXPECT_FALSE(scenes->TransitToScene(first.get(), true));
    EXPECT_EQ(second->switches, 0);
    stage.run(0.2);
    EXPECT_EQ(second->switches, 1);
    // The scene that leaves is told of the switch as well, hence its second count.
    EXPECT_EQ(first->switches, 2);
    stage.run(0.5);
    EXPECT_EQ(engine::Director::instance().runningScene(), second.get());
    EXPECT_EQ(second->arrivals, 1);
    EXPECT_TRUE(scenes->TransitToScene(first.get(), true)) << "the transition is gone";
    stage.step();
}

TEST(SceneChange, AsksForOneSceneAtATime)
{
    Driver game;
    auto& scenes = Scenes();
    int requests = 0;
    scenes.RunActionIfNotWaitingForData([&] { ++requests; });
    scenes.RunActionIfNotWaitingForData([&] { ++requests; });
    EXPECT_EQ(requests, 1);
    game.See("T_WAIT");
    // The second request was dropped, not queued: after the reset the count rises only by the new
    // one.
    scenes.ResetWaitForNextScene();
    scenes.RunActionIfNotWaitingForData([&] { ++requests; });
    EXPECT_EQ(requests, 2);
}

TEST(SceneChange, WhatWaitsForTheReturnRunsOnce)
{
    struct Counted : GuiAction
    {
        void DoAction() override { ++runs; }
        int runs = 0;
    };
    Driver game;
    auto& scenes = Scenes();
    const auto action = std::make_shared<Counted>();
    ASSERT_TRUE(scenes.TransitToHomeWithAction(action));
    game.Wait(1.3s);
    scenes.OnReturnHome();
    scenes.OnReturnHome();
    EXPECT_EQ(action->runs, 1);

    scenes.SetReturnCallback([&] { action->DoAction(); });
    EXPECT_TRUE(scenes.TryReturn());
    // The first return used the callback up.
    EXPECT_FALSE(scenes.TryReturn());
    EXPECT_EQ(action->runs, 2);
}
