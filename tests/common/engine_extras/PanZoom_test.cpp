/*
 * Moves a large map with simulated fingers and checks that the ground stays under them. A point of
 * the map is taken before the touch, and Slip measures how far it is from the finger afterwards.
 * The stage has to step after each touch event for the map to follow. The fixture starts the map
 * away from its edges, so it can move either way.
 */
#include "common/engine_extras/CCLayerPanZoom.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace engine;

namespace
{
/// A map of four background pictures.
struct Map : testing::Test
{
    Map()
    {
        for (const char* list : {"bg0_pkm", "bg1_pkm", "bg2_pkm"})
            loadFrames(list);
        Size size;
        for (int i = 0; i < 4; ++i)
        {
            Sprite* part = Sprite::createWithFrameName("bg_" + std::to_string(i + 1) + ".png");
            size = part->contentSize();
            part->setAnchor({0, 0});
            // Pictures 1 and 2 make the upper row, 3 and 4 the lower one, as y grows upwards.
            part->setPosition(size.width * float(i % 2), size.height * float(1 - i / 2));
            map->addChild(part);
        }
        map->setBoundsRect({{}, size * 2});
        map->setPosition(-1400, -800);
        stage.scene().addChild(map.get());
        stage.step();
    }

    /// How far the finger's last place is from the ground it was put on.
    float Slip(const Vec2& ground, const Vec2& finger) const { return map->toWorld(ground).distance(finger); }

    LogCapture log;
    Stage stage{{1366, 768}};
    RefPtr<CCLayerPanZoom> map = CCLayerPanZoom::layer();
};
} // namespace

TEST_F(Map, FollowsOneFingerToItsEdge)
{
    stage.shot("before");
    const Vec2 ground = map->toNode({300, 300});
    stage.down({300, 300});
    stage.step();
    for (int i = 1; i <= 10; ++i)
    {
        stage.move({300 + 60.0f * float(i), 300 + 20.0f * float(i)});
        stage.step();
    }
    EXPECT_LT(Slip(ground, {900, 500}), 0.1f);
    stage.shot("dragged");

    stage.drag({100, 100}, {1300, 700}, 2);
    stage.drag({100, 100}, {1300, 700}, 2);
    // The drags go further than the map reaches, and its lower left corner stops at that of the
    // stage.
    EXPECT_EQ(map->position(), Vec2());
    stage.shot("at_the_corner");
}

TEST_F(Map, PinchKeepsTheGroundBetweenTheFingers)
{
    const Vec2 centre(500, 400);
    const Vec2 ground = map->toNode(centre);
    const auto spread = [&](float half) {
        stage.move(centre - Vec2(half, 0), 0);
        stage.move(centre + Vec2(half, 0), 1);
        stage.step();
    };
    stage.down(centre - Vec2(100, 0), 0);
    stage.down(centre + Vec2(100, 0), 1);
    stage.step();
    // The distance between the fingers grows from 200 to 260, which scales by 1.3. The later
    // spreads of 400 and 20 run into the limits.
    spread(130);
    EXPECT_NEAR(map->scale(), 1.3f, 0.001f);
    EXPECT_LT(Slip(ground, centre), 0.1f);
    EXPECT_TRUE(std::isinf(map->gettouchDistance()));
    stage.shot("larger");

    spread(400);
    EXPECT_EQ(map->scale(), map->maxScale());
    spread(20);
    EXPECT_EQ(map->scale(), map->minScale());
    stage.shot("smallest");

    // Two fingers on one point tell no direction.
    stage.move(centre, 0);
    stage.move(centre, 1);
    stage.step();
    // Starts from a distance of 0, by which no ratio can be formed, so scale and position must
    // come through unharmed.
    spread(100);
    EXPECT_EQ(map->scale(), map->minScale());
    EXPECT_TRUE(std::isfinite(map->position().x));

    stage.up(0);
    stage.up(1);
    stage.step();
    EXPECT_EQ(map->gettouchDistance(), 0);
}

TEST_F(Map, GlidesAfterASwipe)
{
    // Returns how far the map glides on after the release. The 1.2 s outlast the glide of 50 / 60
    // s. 40 points a step are 2400 a second and get capped at 1000; 2 a step are too slow to
    // glide.
    const auto swipe = [this](float step, int rest) {
        stage.down({1000, 300});
        stage.step();
        for (int i = 1; i <= 5; ++i)
        {
            stage.move({1000 - step * float(i), 300});
            stage.step();
        }
        stage.step(rest);
        stage.up();
        stage.step();
        const float released = map->positionX();
        stage.run(1.2);
        return released - map->positionX();
    };
    // 1000 points a second at most, slowing down over 10 x 5 / 60 s: half of speed x time^2.
    EXPECT_NEAR(swipe(40, 0), 1000 * 0.5f * 25 / 36, 20);
    stage.shot("after_the_glide");
    EXPECT_EQ(swipe(40, 3), 0); // held still before the release
    EXPECT_EQ(swipe(2, 0), 0);  // hardly moved

    map->setPosition(-1400, -800);
    stage.down({1000, 300});
    stage.step();
    stage.move({900, 300});
    stage.step();
    stage.move({800, 300});
    stage.step();
    stage.up();
    // Five steps are well within the glide, so the next finger meets a moving map.
    stage.step(5);
    stage.down({500, 300}); // catches it
    stage.step();
    const Vec2 caught = map->position();
    stage.run(0.5);
    EXPECT_EQ(map->position(), caught);
}

TEST_F(Map, ForgetsFingersWhenItLeavesTheStage)
{
    stage.down({500, 300});
    stage.step();
    // The release that follows does not reach the map. If it still held this finger, the next one
    // would count as the second of a pinch and not drag by 100.
    map->removeFromParent(false);
    stage.up();
    stage.step();
    stage.scene().addChild(map.get());
    const Vec2 before = map->position();
    stage.down({500, 300});
    stage.step();
    stage.move({600, 300});
    stage.step();
    EXPECT_EQ(map->positionX() - before.x, 100);
}
