/*
 * Plays a pinch and a drag on the home scene and checks that the map's scale and position follow
 * the fingers.
 */
#include "map_layers/HomeScene.h"

#include "common/engine_extras/CCLayerPanZoom.h"
#include "engine/scene/Director.h"
#include "tests/support/driver/Driver.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Home, LandFollowsTheFingers)
{
    Driver game;
    game.stage.run(1);
    CCLayerPanZoom* map = nullptr;
    for (const RefPtr<Node>& child : Director::instance().runningScene()->children())
        map = map ? map : dynamic_cast<CCLayerPanZoom*>(child.get());
    ASSERT_TRUE(map);
    game.Picture("home");

    game.stage.down({650, 400}, 0);
    game.stage.down({750, 400}, 1);
    game.stage.step();
    game.stage.move({600, 400}, 0);
    game.stage.move({800, 400}, 1);
    game.stage.step();
    // The fingers went from 100 apart to 200 apart, which doubles the scale from its minimum.
    EXPECT_FLOAT_EQ(map->scale(), map->minScale() * 2);
    game.Picture("nearer");

    const Vec2 before = map->position();
    game.stage.up(1);
    game.stage.step();
    game.stage.move({500, 350}, 0);
    game.stage.step();
    // With one finger left the map moves by that finger's way, from 600, 400 to 500, 350.
    EXPECT_EQ(map->position(), before + Vec2(-100, -50));
    game.Picture("dragged");
}
