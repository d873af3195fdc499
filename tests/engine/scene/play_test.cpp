#include "engine/render/Pictures.h"
#include "support/Stage.h"

#include "engine/action/Actions.h"
#include "engine/files/Files.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/NineSlice.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/TableView.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

constexpr const char* Font = "fonts/officinaserifblackitc.ttf";
constexpr Size Window(1280, 720);

/// Over black: the old scene goes, the new one comes.
struct Fade : TransitionScene
{
    static Fade* to(Scene* scene) { return make<Fade>(0.5f, scene); }
    void onEnter() override
    {
        TransitionScene::onEnter();
        incoming()->setVisible(false);
        ColorLayer* curtain = ColorLayer::create({0, 0, 0, 0});
        addChild(curtain);
        curtain->runAction(Sequence::create(FadeIn::create(duration() / 2), Call::create([this] { change(); }),
                                            FadeOut::create(duration() / 2), Call::create([this] { finish(); })));
    }
    void change()
    {
        outgoing()->setVisible(false);
        incoming()->setVisible(true);
    }
};

NineSlice* panel(const Size& size, const Color3B& color)
{
    // A rounded square with a lighter upper edge.
    const RefPtr<Texture> picture = paintTexture(32, 32, [](int x, int y) {
        const Vec2 nearest(std::clamp(x + 0.5f, 10.0f, 22.0f), std::clamp(y + 0.5f, 10.0f, 22.0f));
        const float edge = 10.0f - nearest.distance({x + 0.5f, y + 0.5f});
        const auto light = uint8_t(y < 4 ? 255 : 225);
        return Color4B(light, light, light, uint8_t(std::clamp(edge, 0.0f, 1.0f) * 255));
    });
    NineSlice* result = NineSlice::createWithFrame(SpriteFrame::create(picture.get(), {0, 0, 32, 32}), {12, 12, 8, 8});
    result->setContentSize(size);
    result->setColor(color);
    return result;
}

Label* text(const std::string& words, float size, const Vec2& place, const Size& box = {})
{
    Label* label = Label::createWithTTF(words, Font, size, box, HAlign::Center, VAlign::Center);
    label->enableOutline({40, 25, 10, 255}, 2);
    label->setAdditionalKerning(-4);
    label->setPosition(place);
    return label;
}

struct Rows : TableSource
{
    Size cellSizeForTable(TableView*) override { return {500, 70}; }
    int numberOfCellsInTableView(TableView*) override { return 1000; }
    TableCell* tableCellAtIndex(TableView* table, int index) override
    {
        TableCell* cell = table->dequeueCell();
        if (!cell)
        {
            cell = TableCell::create();
            Node* row = panel({490, 62}, {190, 150, 100});
            row->setPosition(250, 35);
            cell->addChild(row);
            cell->addChild(text("", 26, {250, 35}), 1, "text");
        }
        static_cast<Label*>(cell->childByName("text"))->setString("Player " + std::to_string(index + 1));
        return cell;
    }
};

Scene* village(Rows& rows, const std::function<void()>& onBattle)
{
    Scene* scene = Scene::create();
    scene->addChild(ColorLayer::create({96, 140, 80, 255}));
    Node* board = panel({560, 520}, {120, 85, 55});
    board->setPosition(340, 330);
    scene->addChild(board);
    scene->addChild(text("Best players", 44, {340, 630}));

    TableView* table = TableView::create(&rows, {500, 480});
    table->setFillOrder(TableView::FillOrder::TopDown);
    table->reload();
    table->setPosition(90, 90);
    scene->addChild(table, 0, "table");

    scene->addChild(text("A long line of words finds room in its box, for it is broken where a word ends.", 28,
                         {940, 480}, {420, 200}));
    ControlButton* button = ControlButton::create(text("To battle", 36, {}), panel({300, 100}, {220, 110, 40}));
    button->setPreferredSize({300, 100});
    button->setPosition(940, 200);
    button->addTarget(
        scene, "battle", [onBattle](Control*, uint32_t) { onBattle(); }, ControlEvent::TouchUpInside);
    scene->addChild(button, 0, "button");
    return scene;
}

Scene* battle()
{
    Scene* scene = Scene::create();
    scene->addChild(ColorLayer::create({60, 50, 70, 255}));
    for (int i = 0; i < 3; ++i)
    {
        ParticleSystem* fire = ParticleSystem::create("particles/particle_fire.plist");
        fire->setPosition(300.0f + 340.0f * float(i), 200);
        scene->addChild(fire);
    }
    ClippingRectNode* window = ClippingRectNode::create({440, 400, 400, 200});
    for (int i = 0; i < 12; ++i)
    {
        Sprite* tile = Sprite::create(plainTexture(60, 60, {240, 200, 80, 255}));
        tile->setPosition(420.0f + 80.0f * float(i % 6), 420.0f + 120.0f * float(i / 6));
        tile->runAction(RepeatForever::create(RotateBy::create(2, 360)));
        window->addChild(tile);
    }
    scene->addChild(window);
    return scene;
}

} // namespace

TEST(Play, LeadsFromAListThroughAFadeIntoBattle)
{
    files::addSearchPath("nonatlas", false);
    Stage stage(Window);
    Rows rows;
    Director& director = Director::instance();
    director.replaceScene(village(rows, [] { Director::instance().replaceScene(Fade::to(battle())); }));
    stage.step();
    stage.shot("village");

    auto* table = static_cast<TableView*>(director.runningScene()->childByName("table"));
    const float top = table->contentOffset().y;
    stage.drag({340, 150}, {340, 500});
    stage.run(1);
    stage.shot("scrolled");
    EXPECT_GT(table->contentOffset().y, top + 300);

    stage.down(Stage::middleOf(*director.runningScene()->childByName("button")));
    stage.run(0.1);
    stage.shot("pressed");
    stage.up();
    stage.run(0.15);
    stage.shot("fading");
    EXPECT_TRUE(dynamic_cast<Fade*>(director.runningScene()));
    const Color4B dimmed = stage.pixel(1270, 10);
    EXPECT_TRUE(dimmed.g > 10 && dimmed.g < 130) << "The village under half a curtain.";

    stage.run(1);
    EXPECT_FALSE(dynamic_cast<TransitionScene*>(director.runningScene()));
    stage.shot("battle");
    EXPECT_EQ(stage.pixel(1270, 10), Color4B(60, 50, 70, 255));
}
