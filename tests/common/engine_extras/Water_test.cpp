/*
 * Lays water over a picture of two colours and reads pixels back to see which part of the picture
 * shows through. The picture hangs in a node that the tests move and scale, while the water stays
 * fixed on the screen, so each check compares the two. Further cases cover a missing wave texture
 * and the land that may hide the water.
 */
#include "common/engine_extras/WaterShaderSprite.h"
#include "engine/files/Files.h"
#include "engine/render/TextureCache.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Stage.h"
#include "tests/engine/render/Pictures.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
const Color4B c_green(0, 120, 40, 255);
const Color4B c_blue(0, 40, 120, 255);

/// A picture of the sea in a node that can be moved: green on the left, blue on the right.
struct Sea
{
    explicit Sea(Stage& stage)
    {
        stage.scene().addChild(map);
        map->addChild(picture);
        picture->setAnchor({0, 0});
    }

    WaterShaderSprite* Cover() const
    {
        // The water is put beside the map and not into it, so moving the map shifts the picture
        // under it. Without its texture there is no water, and null is returned.
        WaterShaderSprite* water = WaterShaderSprite::Create(picture, {0, 0, 200, 100});
        if (water)
            map->parent()->addChild(water);
        return water;
    }

    Node* map = Node::create();
    Sprite* picture = Sprite::create(paintTexture(200, 100, [](int x, int) { return x < 100 ? c_green : c_blue; }));
};
} // namespace

TEST(Water, LeavesTheSeaAsItIsWithoutItsWaves)
{
    Stage stage({200, 100});
    // A texture left in the cache by another test would be found in spite of the wrong path.
    TextureCache::instance().remove("wt_wave.png");
    const Sea sea(stage);
    const std::string package = files::packagePath();
    files::setPackagePath("nowhere/");
    ExpectComplaint("wt_wave.png");
    EXPECT_FALSE(sea.Cover());
    // The path is shared by the whole program, so it is put back before anything else needs a
    // file.
    files::setPackagePath(package);
    stage.step();
    EXPECT_EQ(stage.pixel(20, 10), c_green);
}

TEST(Water, ShowsTheSeaWhereItLiesAndRestsBehindTheLand)
{
    Stage stage({200, 100});
    TextureCache::instance().add("wt_wave.png", *paint(8, 8, [](int, int) { return Color4B(128, 128, 255, 255); }));
    const Sea sea(stage);
    WaterShaderSprite* water = sea.Cover();
    ASSERT_TRUE(water);
    stage.step();
    // Compares the two channels, since the water may change the exact colours.
    const auto isGreen = [&](int x) { return stage.pixel(x, 10).g > stage.pixel(x, 10).b; };
    EXPECT_TRUE(isGreen(20));
    EXPECT_FALSE(isGreen(180));
    // Screen point 180 now shows point 80 of the picture, which is green.
    sea.map->setPositionX(100);
    stage.step();
    EXPECT_TRUE(isGreen(180));

    // A rhombus of land, from near and from far.
    water->SetCulling({100, 400}, {100, -300}, {-600, 50}, {800, 50});
    // The rhombus has its middle at (100, 50), that of the screen, and covers all of the 200 x 100
    // points.
    sea.map->setPositionX(0);
    EXPECT_TRUE(water->IsCulled());
    // Its right corner moves from 800 to 100, so the right half of the screen is open.
    sea.map->setPositionX(-700);
    EXPECT_FALSE(water->IsCulled());
    sea.map->setPositionX(0);
    EXPECT_TRUE(water->IsCulled());
    // At a fifth of its size the rhombus is 280 x 140 points, and the corners of the screen stick
    // out.
    sea.map->setScale(0.2f);
    EXPECT_FALSE(water->IsCulled());
}
