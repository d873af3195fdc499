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

TEST(View, DrawsInAnySize)
{
    for (const Size size : {Size(50, 80), Size(400, 300), Size(120, 40)})
    {
        Stage stage(size);
        stage.scene().addChild(ColorLayer::create({0, 255, 0, 255}));
        stage.step();
        EXPECT_EQ(stage.pixel(1, 1), Color4B(0, 255, 0, 255));
        EXPECT_EQ(stage.pixel(int(size.width) - 2, int(size.height) - 2), Color4B(0, 255, 0, 255)) << size.width;
    }
}

TEST(View, DrawsNodesThatAreRemovedMeanwhile)
{
    struct Remover : Node
    {
        void draw(Renderer&, const Mat4&, uint32_t) override { parent()->removeChildByName("drawn"); }
    };
    Stage stage({60, 40});
    stage.scene().addChild(ColorLayer::create({0, 0, 255, 255}), 0, "drawn");
    stage.scene().addChild(make<Remover>());
    stage.step();
    EXPECT_FALSE(stage.scene().childByName("drawn"));
}

TEST(View, ShowsColoursHandedDown)
{
    Stage stage({40, 40});
    Node* top = Node::create();
    Node* middle = Node::create();
    stage.scene().addChild(top);
    top->addChild(middle);
    middle->addChild(ColorLayer::create({200, 100, 0, 255}));
    for (Node* node : {top, middle})
    {
        node->setCascadeColor(true);
        node->setCascadeOpacity(true);
    }
    top->setColors(255, {128, 255, 255}, {0, 0, 30, 0});
    middle->setAddedColor({100, 0, 20, 0});
    stage.step();
    const Color4B lit(150, 100, 50, 255);
    EXPECT_EQ(stage.pixel(20, 20), lit) << "texture x colour + added colour";

    Director::instance().resetGraphics();
    stage.step();
    EXPECT_EQ(stage.pixel(20, 20), lit) << "A reset costs nothing that is shown.";
    top->setOpacity(102);
    stage.step();
    EXPECT_EQ(stage.pixel(20, 20), Color4B(60, 40, 20, 255));
}
