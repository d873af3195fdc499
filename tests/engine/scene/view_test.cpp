#include "support/Stage.h"

#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(View, DrawsWhatStandsOnStage)
{
    Stage stage({200, 100});
    ColorLayer* layer = ColorLayer::create({200, 100, 50, 255}, {40, 20});
    layer->setPosition(10, 70);
    stage.scene().addChild(layer);
    stage.step();
    stage.shot("rectangle");

    EXPECT_EQ(stage.pixel(12, 72), Color4B(200, 100, 50, 255));
    EXPECT_EQ(stage.pixel(48, 88), Color4B(200, 100, 50, 255));
    EXPECT_EQ(stage.pixel(52, 80), Color4B(0, 0, 0, 255));
    EXPECT_EQ(stage.pixel(12, 68), Color4B(0, 0, 0, 255));

    for (const char* name : {"GL_VENDOR", "GL_RENDERER", "GL_VERSION", "GL_EXTENSIONS"})
        EXPECT_FALSE(Director::instance().view().graphicsText(name).empty()) << name;
    EXPECT_GT(Director::instance().view().dotsPerInch(), 0.0f);
}
