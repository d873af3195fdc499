#include "engine/input/Touch.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;
namespace Events = ControlEvent;

namespace
{

/// A button of 200 x 100 in the middle of the view that logs what it sends.
struct Fixture
{
    Stage stage{{800, 600}, Stage::Undrawn};
    RefPtr<ControlButton> button = ControlButton::create();
    std::vector<uint32_t> events;

    Fixture()
    {
        button->setPreferredSize({200, 100});
        button->addTarget(
            this, "log", [this](Control*, uint32_t event) { events.push_back(event); }, Events::All);
        stage.show(button.get());
    }
};

constexpr Vec2 Inside(400, 300);
constexpr Vec2 Edge(300, 250);
constexpr Vec2 Outside(100, 300);

} // namespace

TEST(Control, SendsWhatTheFingerDoes)
{
    using namespace ControlEvent;
    const struct
    {
        std::vector<Vec2> way;
        std::vector<uint32_t> events;
    } cases[] = {
        {{Inside}, {TouchDown, TouchUpInside}},
        {{Edge}, {TouchDown, TouchUpInside}},
        {{Outside}, {}},
        {{Outside, Inside}, {}},
        {{Inside, Edge}, {TouchDown, DragInside, TouchUpInside}},
        {{Inside, Outside}, {TouchDown, DragExit, DragOutside, TouchUpOutside}},
        {{Inside, Outside, Inside}, {TouchDown, DragExit, DragOutside, DragEnter, DragInside, TouchUpInside}},
    };
    for (const auto& c : cases)
    {
        Fixture f;
        f.stage.down(c.way.front());
        f.stage.step();
        for (size_t i = 1; i < c.way.size(); ++i)
        {
            f.stage.move(c.way[i]);
            f.stage.step();
        }
        f.stage.up();
        f.stage.step();
        EXPECT_EQ(f.events, c.events) << "case " << &c - cases;
    }

    Fixture f;
    f.stage.down(Inside);
    f.stage.step();
    Director::instance().setInputEnabled(false);
    f.stage.step();
    Director::instance().setInputEnabled(true);
    EXPECT_EQ(f.events, (std::vector<uint32_t>{TouchDown, TouchCancel}));
    EXPECT_FALSE(f.button->isHighlighted());
}

TEST(Control, LeavesTouchesToOthersUnlessItCanBePressed)
{
    Fixture f;
    ControlButton* below = ControlButton::create();
    below->setPreferredSize({200, 100});
    int pressedBelow = 0;
    below->addTarget(
        &f, "count", [&](Control*, uint32_t) { ++pressedBelow; }, Events::TouchUpInside);
    below->setPosition(Inside);
    f.stage.scene().addChild(below, -1);

    f.stage.tap(Inside);
    EXPECT_EQ(pressedBelow, 0);
    f.button->setEnabled(false);
    f.stage.tap(Inside);
    EXPECT_EQ(pressedBelow, 1);
    f.button->setEnabled(true);
    f.button->setVisible(false);
    f.stage.tap(Inside);
    EXPECT_EQ(pressedBelow, 2);
}

TEST(Control, RunsHandlersOverACopy)
{
    Fixture f;
    Control& button = *f.button;
    std::string log;
    const auto add = [&](const char* key, std::function<void()> more = {}) {
        button.addTarget(
            &f, key,
            [&log, key, more](Control*, uint32_t) {
                log += key;
                if (more)
                    more();
            },
            Events::TouchUpInside);
    };
    add("a", [&] {
        button.removeTarget(&f, "b");
        add("d");
    });
    add("b");
    add("c");
    add("c");
    button.sendActions(Events::TouchUpInside);
    EXPECT_EQ(log, "ac");
    button.sendActions(Events::TouchUpInside);
    EXPECT_EQ(log, "acacd");

    log.clear();
    button.addShadowTarget(
        &f, "shadow", [&](Control*, uint32_t) { log += "s"; }, Events::TouchUpInside);
    button.sendActions(Events::TouchUpInside | Events::TouchDown);
    EXPECT_EQ(log, "s");
    button.removeShadowTarget(&f, "shadow");
    button.sendActions(Events::TouchUpInside);
    EXPECT_EQ(log, "sacd");
}

TEST(Control, OutlivesItsOwnHandler)
{
    Fixture f;
    ControlButton* button = f.button.get();
    f.button.reset();
    bool after = false;
    button->addTarget(
        &f, "leave", [&](Control* sender, uint32_t) { sender->removeFromParent(); }, Events::TouchUpInside);
    button->addTarget(
        &f, "after", [&](Control*, uint32_t) { after = true; }, Events::TouchUpInside);
    f.stage.tap(Inside);
    EXPECT_TRUE(after);
}

TEST(Control, GrowsWhilePressedWithoutTouchingItsScale)
{
    Fixture f;
    f.button->setScale(2);
    const Rect rest = f.button->boundingBox();
    f.stage.down(Inside);
    f.stage.run(0.1);
    EXPECT_NEAR(f.button->boundingBox().width, rest.width * 1.1f, 0.01f);
    EXPECT_EQ(f.button->boundingBox().center(), rest.center());
    EXPECT_EQ(f.button->scale(), 2);
    f.stage.up();
    f.stage.run(0.1);
    EXPECT_EQ(f.button->boundingBox(), rest);
}

TEST(Control, Pictures)
{
    Stage stage({900, 420});
    stage.scene().addChild(ColorLayer::create({200, 180, 140, 255}));
    const auto plate = [](const Color4B& color) {
        std::vector<uint8_t> pixels;
        for (int y = 0; y < 24; ++y)
            for (int x = 0; x < 24; ++x)
            {
                const bool edge = x < 2 || y < 2 || x > 21 || y > 21;
                const int light = edge ? -60 : y < 12 ? 15 : 0;
                for (const int part : {color.r + light, color.g + light, color.b + light})
                    pixels.push_back(uint8_t(std::clamp(part, 0, 255)));
                pixels.push_back(255);
            }
        Texture* texture = Texture::fromPixels(24, 24, pixels.data());
        return NineSlice::createWithFrame(SpriteFrame::create(texture, Rect(0, 0, 24, 24)), Rect(8, 8, 8, 8));
    };
    const auto put = [&](const char* text, float x) {
        Label* label = Label::createWithTTF(text, Label::defaultFont(), 26);
        ControlButton* button = ControlButton::create(label, plate({90, 150, 60, 255}));
        button->setBackgroundSpriteForState(plate({70, 110, 45, 255}), ControlState::Highlighted);
        button->setBackgroundSpriteForState(plate({130, 130, 130, 255}), ControlState::Disabled);
        button->setBackgroundSpriteForState(plate({200, 140, 40, 255}), ControlState::Selected);
        button->setPreferredSize({180, 70});
        button->setPosition(x, 210);
        stage.scene().addChild(button);
        return button;
    };
    put("Normal", 120);
    put("Pressed", 340);
    put("Disabled", 560)->setEnabled(false);
    put("Selected", 780)->setSelected(true);
    stage.down({340, 210});
    stage.run(0.1);
    stage.shot("buttons");
}
