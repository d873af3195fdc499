#include "engine/input/TextInput.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EditBox.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#include <SDL.h>

using namespace engine;

namespace
{

struct Fixture : EditBoxDelegate
{
    Stage stage;
    RefPtr<EditBox> box = EditBox::create({300, 60}, nullptr);
    std::string log;

    explicit Fixture(Stage::Surface surface = Stage::Undrawn) : stage({800, 400}, surface)
    {
        box->setDelegate(this);
        stage.show(box.get());
    }
    ~Fixture() override { box->setDelegate(nullptr); }

    void editBoxEditingDidBegin(EditBox*) override { log += "begin "; }
    void editBoxTextChanged(EditBox*, const std::string& text) override { log += "'" + text + "' "; }
    void editBoxReturn(EditBox* edited) override { log += "return:" + edited->text() + " "; }
    void editBoxEditingDidEnd(EditBox*) override { log += "end "; }

    void type(const std::string& text) { textinput::receiver()->insertText(text); }
};

} // namespace

TEST(EditBox, ReportsEditingFromTheTapToTheEnd)
{
    Fixture f;
    f.box->setText("by code");
    f.box->setText("a");
    EXPECT_EQ(f.log, "");
    f.stage.tap(*f.box);
    ASSERT_TRUE(f.box->isEditing());
    f.type("\xC3\xA4");
    textinput::receiver()->deleteBackward();
    textinput::receiver()->moveCaret(-1);
    f.type("b");
    textinput::receiver()->finishText();
    EXPECT_EQ(f.log, "begin 'a\xC3\xA4' 'a' 'ba' return:ba end ");
    EXPECT_EQ(textinput::receiver(), nullptr);
}

TEST(EditBox, TakesOnlyWhatFits)
{
    const struct
    {
        EditBox::InputMode mode;
        int maxLength;
        const char* typed;
        const char* text;
    } cases[] = {
        {EditBox::InputMode::SingleLine, 0, "two\nlines", "twolines"},
        {EditBox::InputMode::SingleLine, 3, "\xD0\x9C\xD0\xB8\xD1\x80\xD0\xB0", "\xD0\x9C\xD0\xB8\xD1\x80"},
        {EditBox::InputMode::Numeric, 0, "a1 2-3", "123"},
    };
    for (const auto& c : cases)
    {
        Fixture f;
        f.box->setInputMode(c.mode);
        f.box->setMaxLength(c.maxLength);
        f.box->openKeyboard();
        f.type(c.typed);
        EXPECT_EQ(f.box->text(), c.text);
        f.box->setText(c.text + std::string("9"));
        EXPECT_EQ(f.box->text(), c.maxLength ? c.text : c.text + std::string("9"));
    }
}

TEST(EditBox, TheKeyboardReachesEveryCharacter)
{
    constexpr SDL_Keysym Home{.sym = SDLK_HOME};
    constexpr SDL_Keysym End{.sym = SDLK_END};
    constexpr SDL_Keysym Left{.sym = SDLK_LEFT};
    constexpr SDL_Keysym Right{.sym = SDLK_RIGHT};
    constexpr SDL_Keysym Backspace{.sym = SDLK_BACKSPACE};
    constexpr SDL_Keysym Delete{.sym = SDLK_DELETE};
    constexpr SDL_Keysym Paste{.sym = SDLK_v, .mod = KMOD_LCTRL};
    const struct
    {
        const char* text;
        std::vector<SDL_Keysym> keys;
        const char* result; // with a line where the caret stands
    } cases[] = {
        {"gr\xC3\xBCn", {}, "gr\xC3\xBCn|"},
        {"gr\xC3\xBCn", {Left, Backspace}, "gr|n"},
        {"gr\xC3\xBCn", {Left, Left, Delete, Delete, Delete}, "gr|"},
        {"gr\xC3\xBCn", {Home, Left, Backspace, Right}, "g|r\xC3\xBCn"},
        {"gr\xC3\xBCn", {Home, Delete, End, Right}, "r\xC3\xBCn|"},
        {"", {Left, Delete, Right}, "|"},
        {"ae\xCC\x81o", {Left, Left, Right, Backspace}, "a|o"},
        {"ae\xCC\x81o", {Home, Right, Delete}, "a|o"},
        {"ab", {Left, Paste}, "atwo lines|b"},
        {"the longest text", {Home, Paste}, "the longest text"},
    };
    for (const auto& c : cases)
    {
        Fixture f(Stage::Drawn);
        SDL_SetClipboardText("two\r\nlines\r\n");
        f.box->setMaxLength(16);
        f.box->setText(c.text);
        f.box->openKeyboard();
        for (const SDL_Keysym& key : c.keys)
        {
            SDL_Event event{.key = {.type = SDL_KEYDOWN, .keysym = key}};
            SDL_PushEvent(&event);
        }
        f.stage.step();
        f.type("|");
        EXPECT_EQ(f.box->text(), c.result);
    }
}

TEST(EditBox, EndsBeforeATouchElsewhereReachesItsButton)
{
    Fixture f;
    ControlButton* button = ControlButton::create();
    button->setPreferredSize({100, 50});
    button->setPosition(100, 50);
    button->addTarget(
        &f, "press", [&](Control*, uint32_t) { f.log += "button "; }, ControlEvent::TouchDown);
    f.stage.scene().addChild(button);
    f.box->openKeyboard();
    f.stage.tap(*f.box);
    EXPECT_TRUE(f.box->isEditing());
    f.log.clear();
    f.stage.tap(*button);
    EXPECT_EQ(f.log, "return: end button ");

    f.box->openKeyboard();
    f.log.clear();
    f.box->removeFromParent();
    EXPECT_EQ(f.log, "return: end ");
}

TEST(EditBox, Pictures)
{
    Fixture f(Stage::Drawn);
    Node* paper = ColorLayer::create({240, 226, 196, 255}, {300, 60});
    paper->setPosition(250, 170);
    f.stage.scene().addChild(paper, -1);
    EditBox::Style style;
    style.size = 28;
    style.color = {60, 36, 20, 255};
    f.box->setStyle(style);
    style.color.a = 120;
    f.box->setPlaceholderStyle(style);
    f.box->setPlaceholder("Name your village");
    f.stage.step();
    f.stage.shot("placeholder");
    f.stage.tap(*f.box);
    f.type("Stonebridge");
    f.stage.step();
    f.stage.shot("typing");
    f.type(" on the river of gold");
    f.stage.step();
    f.stage.shot("long");
    textinput::receiver()->moveCaret(-12);
    f.stage.step();
    f.stage.shot("in the middle");
    f.box->closeKeyboard();
    f.stage.step();
    f.stage.shot("closed");
}
