#include "map_layers/QXTransitionScene.h"

#include "engine/scene/Director.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "map_layers/IGameScene.h"
#include "support/Service.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

namespace
{
struct GameScene final : engine::Scene, IGameScene
{
    IGameGui* GetGui() override { return nullptr; }
    IGameMap* GetMap() override { return nullptr; }
    void TransitionSceneSwitch() override { ++switches; }
    void onEnterTransitionDidFinish() override
    {
        Scene::onEnterTransitionDidFinish();
        ++arrivals;
    }

    int switches = 0;
    int arrivals = 0;
};
} // namespace

TEST(SceneChange, PassesOnInTheMiddleAndLetsNoOtherChangeStart)
{
    Stage stage({1280, 720}, Stage::Undrawn);
    const Service<ChangeSceneManager> scenes;
    const auto first = engine::RefPtr<GameScene>(engine::make<GameScene>());
    const auto second = engine::RefPtr<GameScene>(engine::make<GameScene>());

    ASSERT_TRUE(scenes->TransitToScene(first.get(), true));
    EXPECT_EQ(first->switches, 1);
    stage.step();
    EXPECT_EQ(first->arrivals, 1);

    ASSERT_TRUE(scenes->TransitToScene(second.get(), false));
    stage.run(0.4);
    EXPECT_FALSE(scenes->TransitToScene(first.get(), true));
    EXPECT_EQ(second->switches, 0);
    stage.run(0.2);
    EXPECT_EQ(second->switches, 1);
    EXPECT_EQ(first->switches, 2);
    stage.run(0.5);
    EXPECT_EQ(engine::Director::instance().runningScene(), second.get());
    EXPECT_EQ(second->arrivals, 1);
    EXPECT_TRUE(scenes->TransitToScene(first.get(), true)) << "the transition is gone";
    stage.step();
}
