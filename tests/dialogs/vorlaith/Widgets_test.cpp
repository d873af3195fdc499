/*
 * Puts tabs, button popups, tooltips and small parts on a stage and checks what they show and when
 * they call back. Two sampler windows stand in for real ones: one makes pages for its tabs and
 * notes each request, the other ties two options and a mark into a radio group. Tests of looks go
 * through several screen sizes, and those of behaviour use one. Many checks read the state right
 * after a tap, and references keep windows and popups alive so that they can be asked about after
 * they have closed.
 */
#include "tests/support/Complaints.h"
#include "tests/support/WindowStage.h"

#include "common/ccb/CCBDialog.h"
#include "common/ccb/Layout.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/editor/VillageSelectItem.h"
#include "dialogs/vorlaith/framework/TabsDialog.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/ActionIcon.h"
#include "dialogs/vorlaith/widgets/PlayerLevelStar.h"
#include "dialogs/vorlaith/widgets/touch/ButtonNode.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "dialogs/vorlaith/widgets/touch/RadioGroup.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;
using testing::ElementsAre;

namespace
{
// Two wide screens and one of 4:3, so that places given as a share of the screen get tried on both
// shapes.
const Size c_screens[] = {{1366, 768}, {1024, 768}, {1920, 1080}};

/// A window with three pages, the last of which is missing.
class TabsSamplerDialog : public TabsDialog
{
public:
    TabControl* Tabs() const { return GetTabControl(); }
    const TabItem& Tab(int tag) const { return *Tabs()->GetTabItemByTag(tag); }

    // The tags in the order in which GetTab was asked for them. A page that is merely shown again
    // adds nothing.
    std::vector<int> made;
    // The tab to start with. It is read through GetActiveTab, so a test can change it between two
    // openings.
    int active = 1;

private:
    void CreateTabs(std::vector<TabItemInfo>& tabs) override
    {
        AddTab(tabs, "Members", 1);
        AddTab(tabs, "Requests", 2);
        AddTab(tabs, "Closed", 3);
    }
    Node* GetTab(int tab) override
    {
        made.push_back(tab);
        if (tab == 3)
            return nullptr;
        Label* page = Label::createWithTTF("Page " + std::to_string(tab), "fonts/officinaserifblackitc.ttf", 40);
        page->setTextColor({60, 40, 20, 255});
        page->setPosition(300, 200);
        // The tag is what ShownPage reads to tell the pages apart.
        page->setTag(tab);
        return page;
    }
    int GetActiveTab() const override { return active; }
};
CCB_CLASS(TabsSamplerDialog);

class PartsSamplerDialog : public CCBDialog
{
public:
    CCB_MEMBER(VillageSelectItem, m_item1);
    CCB_MEMBER(VillageSelectItem, m_item2);
    CCB_MEMBER(VillageSelectItem, m_item3);
    CCB_MEMBER(NineSlice, m_spriteOpen);
    CCB_MEMBER(NineSlice, m_spriteClosed);
    CCB_MEMBER(Sprite, m_spriteMark);
    CCB_MEMBER(PlayerLevelStar, m_star);
    RadioGroup choice;

private:
    // The order sets the values: m_spriteOpen is 0 and m_spriteClosed is 1. The null stands for a
    // part that a layout lacks, and the group has to put up with it.
    void OnLoaded() override
    {
        choice.SetRadioButton(m_spriteMark.GetNode());
        choice.AddChild(m_spriteOpen.GetNode());
        choice.AddChild(m_spriteClosed.GetNode());
        choice.AddChild(nullptr);
    }
    // The group is a plain member and not a node, so it has to be told when its window is added.
    void OnAdded() override { choice.OnAdded(); }
};
CCB_CLASS(PartsSamplerDialog);

/// The page that stands in a tabbed window; 0 for none.
int ShownPage(const TabsDialog& dialog)
{
    const auto& pages = dialog.GetElement("m_nodeContent")->children();
    return pages.empty() ? 0 : pages[0]->tag();
}

// The content box in world coordinates, which lets nodes with different parents be compared.
Rect WorldBox(const Node& node)
{
    return node.nodeToWorld().apply(Rect({}, node.contentSize()));
}
} // namespace

// Tabs

TEST(Tabs, ShowTheirPages)
{
    for (const Size& screen : c_screens)
    {
        WindowStage stage(screen);
        const auto dialog = stage.open(stage.dialogs.Create<TabsSamplerDialog>("tabs_sampler_dialog.ccbi"));
        EXPECT_EQ(ShownPage(*dialog), 1);
        stage.shot("first");
        stage.tap(dialog->Tab(2));
        EXPECT_EQ(ShownPage(*dialog), 2);
        stage.shot("second");
        // The missing page leaves the content empty and doesn't leave page 2 standing there.
        stage.tap(dialog->Tab(3));
        EXPECT_EQ(ShownPage(*dialog), 0);
        stage.tap(dialog->Tab(1));
        stage.tap(dialog->Tab(3));
        // Tab 1 was opened twice but its page was made once, while the null for tab 3 is not
        // remembered.
        EXPECT_THAT(dialog->made, ElementsAre(1, 2, 3, 3)); // the missing one is asked for again
        EXPECT_EQ(stage.log.Count("ASSERT"), 0);
    }
}

TEST(Tabs, ChangeOnlyByATapOnAnotherOne)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    const auto dialog = stage.open(stage.dialogs.Create<TabsSamplerDialog>("tabs_sampler_dialog.ccbi"));
    // A drag from tab 2 to tab 3 chooses neither, and a tap on the tab that is already open
    // doesn't ask for its page again.
    stage.drag(Stage::middleOf(dialog->Tab(2)), Stage::middleOf(dialog->Tab(3)));
    stage.tap(dialog->Tab(1));
    EXPECT_THAT(dialog->made, ElementsAre(1));

    // A window that comes back keeps its tabs and shows the one it wants.
    const TabControl* tabs = dialog->Tabs();
    // The window outlives its closing through the reference in dialog, so the same object can be
    // opened again.
    dialog->Close();
    dialog->active = 2;
    stage.open(dialog.get());
    // The same pointer as before shows that the second opening has not built the tabs anew.
    EXPECT_EQ(dialog->Tabs(), tabs);
    EXPECT_EQ(ShownPage(*dialog), 2);
}

TEST(Tabs, CallBackWhenTheyChange)
{
    ExpectComplaint("no_tab.ccbi");
    WindowStage stage({1366, 768}, Stage::Undrawn);
    std::string calls;
    // Each tab adds "+" and its tag when it is switched on, and "-" and its tag when it is
    // switched off. The name is captured by value, as it is gone once this lambda returns.
    const auto tab = [&calls](int tag) {
        const std::string name = std::to_string(tag);
        return TabItemInfo{name, tag, [&calls, name] { calls += "+" + name; }, [&calls, name] { calls += "-" + name; }};
    };
    auto* tabs = TabControl::create();
    stage.show(tabs);
    tabs->SetItems({tab(0), tab(1), tab(2)});
    EXPECT_EQ(calls, "");
    // No tab has the tag 7, so nothing is called.
    tabs->EnableItem(7);
    tabs->EnableItem(2);
    // No tab had been chosen before, so both others are told to switch off, and that comes ahead
    // of the new one switching on. From then on only the tab that was on hears of it, as in "-2+1"
    // below.
    EXPECT_EQ(calls, "-0-1+2");
    calls.clear();
    stage.tap(*tabs->GetTabItemByTag(1));
    EXPECT_EQ(calls, "-2+1");

    auto* none = TabControl::create();
    none->SetItems({});
    // With a layout that can't be loaded the control stays empty and complains once.
    none->SetTabFileName("no_tab.ccbi", false);
    none->SetItems({tab(0)});
    EXPECT_EQ(none->childCount(), 0u);
    EXPECT_EQ(stage.log.Count("No tab item in no_tab.ccbi"), 1);
}

// Button popup

TEST(Popup, KeepsWithinItsLimits)
{
    for (const Size& screen : c_screens)
    {
        WindowStage stage(screen);
        // From almost the bottom to almost the top of the screen, so that the popup has to shift
        // its bubble at either end.
        for (float height : {0.02f, 0.12f, 0.5f, 0.88f, 0.98f})
        {
            ButtonPopup* popup = ButtonPopup::Create({{ButtonPopup::Green, "Visit", {}},
                                                      {ButtonPopup::Brown, "Invite to clan", {}},
                                                      {ButtonPopup::GlamRed, "Mute", {}}});
            popup->setPosition(screen.width * 0.4f, screen.height * height);
            // The middle height also tries the other side.
            if (height == 0.5f)
                popup->SetLeftSided();
            stage.gui->addChild(popup);
            stage.step();
            stage.shot("popup");
            const Node* holder = popup->GetElement("m_nodeButtons");
            ASSERT_EQ(holder->childCount(), 3u);
            const Rect bubble = WorldBox(*popup->GetElement("m_spriteBg"));
            for (const auto& button : holder->children())
            {
                const Rect box = WorldBox(*button);
                EXPECT_TRUE(box.minY() > 0 && box.maxY() < screen.height);
                // Joining a box that lies inside the bubble changes nothing, so equality means
                // that the button is wholly within it.
                EXPECT_EQ(bubble.unite(box), bubble);
            }
        }
        // A new popup takes the place of the one before, so only the last is left to remove.
        ButtonPopup::Remove();
    }
}

TEST(Popup, GoesByTouchesBesideItsButtons)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    int presses = 0;
    const auto show = [&] {
        ButtonPopup* popup = ButtonPopup::Create({{ButtonPopup::Brown, "Plain", [&] { ++presses; }},
                                                  {ButtonPopup::GlamGreen, "Last",
                                                   [&] {
                                                       // Counts before Remove(), since the popup holds this
                                                       // callback and may go with it.
                                                       ++presses;
                                                       ButtonPopup::Remove();
                                                   }},
                                                  {ButtonPopup::GlamGreen, "Nothing", {}}});
        popup->setPosition(500, 400);
        stage.gui->addChild(popup);
        stage.step();
        // The reference lets the test ask for the parent after the popup has been taken away.
        return RefPtr<ButtonPopup>(popup);
    };
    const auto button = [](const RefPtr<ButtonPopup>& popup, int index) -> const Node& {
        return *popup->GetElement("m_nodeButtons")->children()[size_t(index)];
    };

    RefPtr<ButtonPopup> popup = show();
    stage.tap(button(popup, 0));
    // A button without an action is still a part of the popup: the tap counts nothing and closes
    // nothing.
    stage.tap(button(popup, 2));
    EXPECT_EQ(presses, 1);
    EXPECT_TRUE(popup->parent());
    stage.tap(button(popup, 1));
    EXPECT_EQ(presses, 2);
    EXPECT_FALSE(popup->parent());

    popup = show();
    // Showing a second popup removes the first, so there is one at a time.
    const RefPtr<ButtonPopup> next = show();
    EXPECT_FALSE(popup->parent());
    stage.tap({20, 20});
    EXPECT_FALSE(next->parent());
}

TEST(Popup, MayBeMadeAndForgotten)
{
    WindowStage stage({1366, 768}, Stage::Undrawn);
    ButtonPopup::Create({}); // never shown
    stage.step(2);
    // Nothing is on show here, and Remove() has to bear that.
    ButtonPopup::Remove();
    // 9 is no style of button, and the popup has to say so in the log.
    EXPECT_NE(logOf([] {
                  ButtonPopup::Create({{ButtonPopup::Button(9), "", {}}});
              }).find("can't be!"),
              std::string::npos);
    stage.step(2);
    // Without buttons there is nothing to offer, so the popup hides itself.
    ButtonPopup* empty = ButtonPopup::Create({});
    EXPECT_FALSE(empty->isVisible());
}

// Tooltips

TEST(Tooltips, FitTheirTexts)
{
    // Mixes a colour, a picture within the line and a line break, which all count towards the size
    // of the tooltip.
    const std::string text = "Holds <s color='ffd040'>2 000</s> <img src='icon_resource_2_small' inline='true'/> of "
                             "bread.<br/>Build a mill to make more of it.";
    for (const Size& screen : c_screens)
    {
        WindowStage stage(screen);
        const auto show = [&](Node* node, float x, float y) {
            stage.gui->addChild(node);
            node->setPosition(screen.width * x, screen.height * y);
        };
        Tooltip* tooltip = Tooltip::Create();
        tooltip->SetText(text);
        show(tooltip, 0.25f, 0.9f);
        const Node* background = tooltip->GetElement("m_background");
        // The height is copied, while background goes on pointing at the live node. A shorter text
        // has to shrink it, not only a longer one stretch it.
        const float height = background->boundingBox().height;
        tooltip->SetText("Short");
        EXPECT_LT(background->boundingBox().height, height);
        tooltip->SetText(text);

        LabelTooltip* label = LabelTooltip::create();
        // A text of almost no size shows the smallest tooltip there is, 80 by 80.
        label->SetString("<s size='0.1'>.</s>");
        EXPECT_EQ(label->contentSize(), Size(80, 80));
        label->SetString(text);
        show(label, 0.7f, 0.6f);

        LabelTooltipWithTitle* titled = LabelTooltipWithTitle::create();
        titled->SetTitle("The bakery of the old town");
        titled->SetString(text);
        titled->UpdateLayout();
        const Size size = titled->contentSize();
        // A second layout of the same content must change nothing; sizes that were added on top of
        // the last result would grow here.
        titled->UpdateLayout();
        EXPECT_EQ(titled->contentSize(), size);
        show(titled, 0.25f, 0.2f);
        LabelTooltipWithTitle* untitled = LabelTooltipWithTitle::create();
        // An empty title has to work as well as a long one.
        untitled->SetTitle("");
        untitled->SetString("Bread");
        untitled->UpdateLayout();
        show(untitled, 0.7f, 0.2f);
        stage.step();
        stage.shot("tooltips");
        EXPECT_EQ(stage.log.Count("ASSERT"), 0);
    }
}

TEST(Tooltips, StayUsableWithoutTheirModel)
{
    ExpectComplaint("no_such_clip");
    WindowStage stage({1366, 768}, Stage::Undrawn);
    // Makes LoadClip public, so that the test can ask for a clip that doesn't exist.
    struct Lost : LabelTooltip
    {
        using LabelTooltip::LoadClip;
    };
    Lost* tooltip = make<Lost>();
    tooltip->LoadClip("no_such_clip");
    EXPECT_EQ(stage.log.Count("No tooltip no_such_clip"), 1);
    // Without its clip the tooltip has nowhere to put the text. It takes the call and stays empty.
    tooltip->SetString("text");
    EXPECT_EQ(tooltip->childCount(), 0u);
}

// Small parts

TEST(Parts, StandInAWindow)
{
    for (const Size& screen : c_screens)
    {
        WindowStage stage(screen);
        const auto dialog = stage.open(stage.dialogs.Create<PartsSamplerDialog>("parts_sampler_dialog.ccbi"));
        int number = 0;
        // Takes the addresses of the members, as the bound members themselves are used like
        // pointers to their nodes.
        for (const auto* item : {&dialog->m_item1, &dialog->m_item2, &dialog->m_item3})
            (*item)->SetNumber(++number);
        dialog->m_item1->SetActive(true);
        dialog->m_item2->SetSelected(true);
        // There is no star for level 0. The next level set has to work on the hidden star too.
        dialog->m_star->SetLevel(0);
        EXPECT_FALSE(dialog->m_star->isVisible());
        dialog->m_star->SetLevel(47);

        // The group starts on option 0 and has moved the mark there without a tap.
        EXPECT_EQ(dialog->m_spriteMark->position(), dialog->m_spriteOpen->position());
        stage.tap(*dialog->m_spriteClosed.GetNode());
        EXPECT_EQ(dialog->choice.GetValue(), 1u);
        EXPECT_EQ(dialog->m_spriteMark->position(), dialog->m_spriteClosed->position());
        stage.shot("parts");
        // A group that is switched off ignores taps and keeps its value of 1.
        dialog->choice.SetEnabled(false);
        stage.tap(*dialog->m_spriteOpen.GetNode());
        EXPECT_EQ(dialog->choice.GetValue(), 1u);
        // Setting the value in code still works while taps are off. 5 is beyond the options, so
        // the group falls back to 0.
        dialog->choice.SetValue(5);
        EXPECT_EQ(dialog->choice.GetValue(), 0u);
    }
}

TEST(Parts, RadioGroupsLetGoOfTheirOptions)
{
    Stage stage({1366, 768}, Stage::Undrawn);
    Node* option = Node::create();
    option->setContentSize({100, 100});
    stage.show(option);
    {
        RadioGroup group;
        group.AddChild(option);
        group.OnAdded();
        // A second call, as when a window is opened again, must leave no listener behind that
        // outlives the group.
        group.OnAdded();
    }
    // The option is still on the stage, but its group went at the end of the block above.
    stage.tap(*option); // nobody listens any more
}

TEST(Parts, IconsKeepTheirCaptions)
{
    WindowStage stage;
    auto* icon = stage.dialogs.Create<ActionIcon>("action_icon.ccbi");
    ASSERT_TRUE(icon);
    stage.show(icon);
    int asked = 0;
    int taps = 0;
    // Asks at once and then every second. The first two answers are "1 min" and "2 min", and the
    // third is empty.
    icon->StartUpdate(1, [&asked] { return ++asked < 3 ? std::to_string(asked) + " min" : ""; });
    EXPECT_EQ(asked, 1);
    icon->SetTouchCallback([&taps] { ++taps; });
    stage.tap(*icon);
    stage.shot("icon");
    // Two more seconds bring the second and third question, and the empty answer hides the
    // caption.
    stage.run(2.1);
    EXPECT_EQ(asked, 3);
    EXPECT_FALSE(icon->GetElement("m_label")->isVisible());
    icon->StopUpdate();
    icon->SetTouchCallback({});
    // With the updates stopped and the callback emptied, neither the tap nor two more seconds may
    // change the counts.
    stage.tap(*icon);
    stage.run(2);
    EXPECT_EQ(asked, 3);
    EXPECT_EQ(taps, 1);
}

TEST(Parts, ButtonsMadeInCodeAreDeafForAMoment)
{
    ExpectComplaint("no such frame");
    WindowStage stage({1366, 768}, Stage::Undrawn);
    int presses = 0;
    // A picture that doesn't exist gives no button at all, so callers have to check for null.
    EXPECT_FALSE(ButtonNode::create("no such frame", {}));
    ButtonNode* button = ButtonNode::create("green_button_standart.png", [&] { ++presses; });
    stage.show(button);
    stage.tap(*button);
    // Comes right after the first tap and is swallowed, so one press is counted.
    stage.tap(*button);
    EXPECT_EQ(presses, 1);
    // Lifts the pause between presses: the next tap counts although no time has been let pass.
    button->SetRepeatable(true);
    stage.tap(*button);
    EXPECT_EQ(presses, 2);
}
