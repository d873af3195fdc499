/*
 * Opens dialogs on a test stage and checks how they lay themselves out, take taps and report back.
 * Small window classes defined here count calls or declare members that the layout lacks. A test
 * builds its WindowStage, opens a window on it, sends taps, drags or the back key, and then
 * compares counters, call strings or node positions. Time moves through the stage's step and run,
 * so animations, cooldowns and the delay after opening are crossed in known lengths. Where
 * complaints are announced, this happens before the stage is built.
 */
#include "tests/support/Complaints.h"
#include "tests/support/WindowStage.h"

#include "common/ccb/CCBDialog.h"
#include "common/ccb/CCBFakeInterLayer.h"
#include "common/ccb/IEditBoxHolder.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/FiveStarsDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "game_logic/controller/DisconnectedReason.h"
#include "utils/EventBus.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;

namespace
{
constexpr double c_opening = 0.4; // seconds in which a tap beside a new window doesn't close it

// The two widths lie on either side of the limit at which AddDelegateWithCloseWide lets a tap
// close a window: it answers true at 1366 and false at 1024.
const Size c_wide(1366, 768);
const Size c_narrow(1024, 768);

/// A window whose ways to take touches are open to the test.
struct Window : CCBLayer
{
    static Window* create() { return make<Window>(); }
    using CCBLayer::AddDelegateWithClose;
    using CCBLayer::AddDelegateWithCloseWide;
    using CCBLayer::AlignRight;
    using CCBLayer::FillBackgound;

    // Counts and does nothing else, so the window stays open and one test can send it many taps in
    // a row.
    void onKeyBackPressed() override { ++backs; }
    void onTouchEnded(Touch*, Event*) override { ++touches; }

    int backs = 0;
    int touches = 0;
};

/// What the layout of a question makes of a class that expects something else.
struct OddWindow : CCBDialog
{
    CCB_MEMBER(Label, m_titleLabel);
    CCB_MEMBER(Sprite, m_messageLabel); // a label there
    CCB_MEMBER(ControlButton, m_missingButton);
    CCB_MEMBER(FiveStarsItem, m_missingStar);
    // Declares the method whose body stands below the struct. The tap on m_okButton in the test
    // ends up there.
    CCB_BUTTON(OnOk);

    // Uses the members that the layout can't fill. This works only because something has been put
    // in their place before OnLoaded runs.
    void OnLoaded() override
    {
        m_missingButton->setEnabled(false);
        m_missingStar->SetColor(FiveStarsItem::Color::Red);
        m_messageLabel->setVisible(false);
        ShowButton(m_missingButton, true);
    }
    bool isOk = false;
};
void OddWindow::OnOk()
{
    isOk = true;
}

/// Puts a class of the test in the place of another one while it lives.
template <class T>
class StandInClass
{
public:
    // The present loader is fetched in the initialiser list, before the CCBClass in the body
    // registers T under the same name. The other way round, the destructor would put T's own
    // loader back.
    explicit StandInClass(const std::string& name) : m_name(name), m_loader(LoaderLibrary::defaultLibrary()->get(name))
    {
        const CCBClass<T> stranger(name);
    }
    ~StandInClass() { LoaderLibrary::defaultLibrary()->add(m_name, m_loader.get()); }

private:
    std::string m_name;
    RefPtr<NodeLoader> m_loader;
};

// The name must exist in the layout, since the result is a reference. A test may pass open()
// directly: the temporary RefPtr holds the window until the whole tap statement is over.
template <class T>
const Node& ButtonOf(const RefPtr<T>& window, const char* name)
{
    return *window->GetElement(name);
}

TEST(Windows, TapsBesideAWindowCloseIt)
{
    WindowStage stage(c_wide, Stage::Undrawn);
    int below = 0;
    // Covers the whole screen beneath the window. That below ends at 0 shows that no tap got
    // through to it, whether it closed anything or not.
    auto* button = ControlButton::create();
    button->setPreferredSize({1366, 768});
    button->addTarget(
        button, "", [&below](Control*, uint32_t) { ++below; }, ControlEvent::TouchUpInside);
    stage.show(button);
    auto* window = Window::create();
    stage.gui->addChild(window);
    stage.gui->setZ(1);
    auto* area = Node::create();
    area->setContentSize({400, 300});
    area->setPosition(500, 200);
    window->addChild(area);

    // The area spans x 500 to 900 and y 200 to 500; the margin of 10 widens that to 490 to 910 and
    // 190 to 510. So x = 491 and 909 count as inside, while 490 and 910, on the edge itself,
    // already close.
    window->AddDelegateWithClose(area, true, 10);
    // The second call is refused with a complaint, and the first area keeps its margin for the
    // taps that follow.
    window->AddDelegateWithClose(area);
    EXPECT_EQ(stage.log.Count("AddDelegateWithClose called twice"), 1);
    stage.tap({491, 205});
    stage.tap({909, 509});
    EXPECT_EQ(window->touches, 2);
    // A touch closes only if it both begins and ends beside the area. These two drags have one end
    // inside each.
    stage.drag({100, 100}, {600, 300}); // ends inside
    stage.drag({600, 300}, {100, 100}); // began inside
    EXPECT_EQ(window->backs, 0);
    stage.tap({490, 205});
    stage.tap({910, 300});
    EXPECT_EQ(window->backs, 2);

    // From here x = 158 closes and x = 159 doesn't. The first tap at 158 comes before c_opening
    // has passed and is ignored, so backs is still 2 after the tap at 159.
    EXPECT_TRUE(window->AddDelegateWithCloseWide());
    stage.tap({158, 10}); // the second half of a double click
    stage.run(c_opening);
    stage.tap({159, 10});
    EXPECT_EQ(window->backs, 2);
    stage.tap({158, 10});
    EXPECT_EQ(window->backs, 3);
    EXPECT_EQ(below, 0);
}

TEST(Windows, NarrowScreensNeedTheButton)
{
    WindowStage stage(c_narrow, Stage::Undrawn);
    auto* window = Window::create();
    stage.gui->addChild(window);
    EXPECT_FALSE(window->AddDelegateWithCloseWide());
    stage.tap({1, 1});
    // With true as its second argument, the plain variant doesn't close on the narrow screen
    // either. Both taps end in touches instead.
    window->AddDelegateWithClose(Node::create(), true);
    stage.tap({1, 1});
    EXPECT_EQ(window->backs, 0);
    EXPECT_EQ(window->touches, 2);
}

TEST(Windows, GrowOutOfTheirSourceAndBack)
{
    ExpectComplaint("no gui found");
    WindowStage stage(c_wide, Stage::Undrawn);
    auto* source = Node::create();
    source->setContentSize({100, 50});
    source->setPosition(1000, 600);
    stage.gui->addChild(source);
    // Held here because closing takes the window off the stage and the test goes on using it.
    const RefPtr<Window> window = Window::create();
    stage.gui->addChild(window.get());
    window->setContentSize({400, 0}); // no height to divide by

    window->SetPushSource(source);
    source->removeFromParent(); // a recycled row, say
    stage.gui->addChild(source);
    window->AnimateOpening();
    // The window starts at the source's upper right corner, (1000 + 100, 600 + 50), shrunk to the
    // source's width: 100 / 400 = 0.25. A height of 0 allows no such division, so scaleY stays 1.
    EXPECT_EQ(window->anchor(), Vec2(1, 1));
    EXPECT_EQ(window->position(), Vec2(1100, 650));
    EXPECT_FLOAT_EQ(window->scaleX(), 0.25f);
    EXPECT_FLOAT_EQ(window->scaleY(), 1);
    stage.run(0.6);
    EXPECT_EQ(window->position(), Vec2(1366, 768));
    EXPECT_FLOAT_EQ(window->scaleX(), 1);

    window->AnimateClosing();
    EXPECT_EQ(window->GetPushSource(), nullptr);
    // Closing lasts longer than 0.3 seconds and is over by 0.4. The push source is already let go
    // when it begins.
    stage.run(0.3);
    EXPECT_TRUE(window->isRunning());
    stage.run(0.1);
    EXPECT_FALSE(window->isRunning());

    // With no GUI to animate on, closing takes the window off at once, without a frame in between.
    stage.scene().addChild(window.get()); // on no GUI
    window->AnimateOpening();
    window->AnimateClosing();
    EXPECT_FALSE(window->isRunning());
}

TEST(Windows, PlaceThings)
{
    WindowStage stage({1000, 500}, Stage::Undrawn);
    auto* window = Window::create();
    stage.gui->addChild(window);
    auto* node = Node::create();
    node->setContentSize({100, 100});
    window->addChild(node);
    // The background reaches a tenth of the screen beyond each side: 1000 x 500 becomes 1200 x 600
    // from (-100, -50), which a node of 100 x 100 fills at scales 12 and 6. The null call changes
    // nothing.
    window->FillBackgound(node);
    window->FillBackgound(nullptr);
    EXPECT_EQ(node->position(), Vec2(-100, -50));
    EXPECT_FLOAT_EQ(node->scaleX(), 12);
    EXPECT_FLOAT_EQ(node->scaleY(), 6);

    window->setContentSize({800, 500});
    node->setPosition(10, 20);
    // Shifts the node by what the window lacks to the screen's width: 10 + (1000 - 800) = 210. The
    // height stays.
    window->AlignRight(node);
    EXPECT_EQ(node->position(), Vec2(210, 20));

    auto* layer = Layer::create();
    window->addChild(layer, 3, 7);
    // The wrapper takes the layer's place in the window, tag 7 included, and becomes its parent. A
    // layer without a parent has no place to give up, hence the null below.
    auto* wrapper = CCBFakeInterLayer::create(layer);
    EXPECT_EQ(layer->parent(), wrapper);
    EXPECT_EQ(window->childByTag(7), wrapper);
    EXPECT_EQ(wrapper->GetDialogPriority(), window->GetDialogPriority() - 130);
    EXPECT_EQ(CCBFakeInterLayer::create(Layer::create()), nullptr);

    // At twice its 100 x 100 the node shows whether the edit box follows the scaled size, 200 x
    // 200, or the bare content size.
    node->setScale(2);
    EditBox* line = IEditBoxHolder::CreateEditBox(node, "fonts/officinaserifblackitc.ttf", 20, {0, 0, 0, 255}, 12);
    ASSERT_TRUE(line);
    EXPECT_EQ(line->contentSize(), Size(200, 200));
    EXPECT_EQ(line->maxLength(), 12);
    EXPECT_EQ(IEditBoxHolder::CreateEditBox(nullptr, nullptr, 5), nullptr);
}

TEST(Windows, SurviveLayoutsThatDontFit)
{
    AllowComplaints();
    WindowStage stage(c_wide, Stage::Undrawn);
    // Must stand before Create, so that the class named in the layout is already replaced when the
    // window is made.
    const StandInClass<OddWindow> odd("ConfirmDialog");
    const auto window = stage.open(stage.dialogs.Create<OddWindow>("confirm_dialog.ccbi"));
    ASSERT_TRUE(window);
    EXPECT_EQ(stage.log.Count("Wrong type for \"m_messageLabel\""), 1);
    EXPECT_EQ(stage.log.Count("Node m_missingButton is not init!"), 1);
    EXPECT_EQ(stage.log.Count("Not all CCB member are init!"), 2); // the star that stands in lacks its pictures, too
    EXPECT_TRUE(window->m_missingButton.GetNode());                // something stands in for it
    EXPECT_EQ(window->m_titleLabel.GetNode(), window->GetElement("m_titleLabel"));

    EXPECT_TRUE(window->GetElement("m_nodeOk")); // not declared, yet there
    stage.tap(*window->GetElement("m_okButton"));
    EXPECT_TRUE(window->isOk);
    stage.tap(*window->GetElement("m_closeButton")); // OnClose is known to every window
    EXPECT_FALSE(window->isRunning());
}

/// The sampler window, which is kept in a model.
struct ModelWindow : CCBDialog
{
    // CreateFromModel passes its last argument on to this constructor: next starts at 10, and one
    // tap makes it 11.
    explicit ModelWindow(int first = 0) : next(first) {}

    CCB_MEMBER(Label, m_labelTitle);
    CCB_BUTTON(OnNext);
    int next;
};
void ModelWindow::OnNext()
{
    ++next;
}

TEST(Windows, AreMadeFromModelsToo)
{
    ExpectComplaint("OnInfo");
    ExpectComplaint("No clip");
    WindowStage stage(c_wide);
    const RefPtr<ModelWindow> window =
        stage.dialogs.CreateFromModel<ModelWindow>("Dialogs/SamplerDialog.rsa", "SamplerDialog", "", 10);
    ASSERT_TRUE(window);
    window->m_labelTitle->setString("From a model");
    stage.open(window.get());
    stage.shot("model");
    EXPECT_EQ(stage.dialogs.GetCurrentDialog(), window.get());
    stage.tap(*window->GetElement("m_button_OnNext"));
    EXPECT_EQ(window->next, 11);
    stage.tap(*window->GetElement("m_button_OnClose"));
    EXPECT_FALSE(window->isRunning());
    EXPECT_EQ(stage.dialogs.CreateFromModel<ModelWindow>("Dialogs/SamplerDialog.rsa", "Nothing"), nullptr);
}

TEST(SmallDialogs, ButtonsCallBack)
{
    WindowStage stage(c_wide, Stage::Undrawn);
    std::string calls;
    // Each call opens a fresh dialog whose callbacks write to the same string, which then shows
    // who was called and in what order.
    const auto open = [&] {
        auto* dialog = SmallDialog::CreateForMessage("Title", "Message");
        dialog->SetCallback([&calls] { calls += "ok "; });
        dialog->SetCancelCallback([&calls] { calls += "cancel "; });
        dialog->SetClosedCallback([&calls] { calls += "closed "; });
        return stage.open(dialog);
    };
    stage.tap(ButtonOf(open(), "m_okButton"));
    // std::exchange hands over the string and resets it, so the next check sees only newer calls.
    EXPECT_EQ(std::exchange(calls, ""), "ok closed ");
    stage.tap(ButtonOf(open(), "m_closeButton"));
    EXPECT_EQ(std::exchange(calls, ""), "cancel closed ");
    open();
    stage.run(c_opening);
    stage.tap({10, 10});
    EXPECT_EQ(std::exchange(calls, ""), "cancel closed ");

    const auto unavailable = open();
    // The button still reports taps but no longer closes, hence two times ok and no closed. With
    // the close button hidden, the back key and a tap beside the window add nothing either, so the
    // test closes the dialog itself.
    unavailable->FakeButtonDisable();
    unavailable->HideCloseButton();
    stage.tap(ButtonOf(unavailable, "m_okButton"));
    stage.tap(ButtonOf(unavailable, "m_okButton"));
    stage.pressBack();
    stage.tap({10, 10});
    EXPECT_EQ(std::exchange(calls, ""), "ok ok ");
    unavailable->Close();
}

TEST(SmallDialogs, QuestionsGetAnswers)
{
    WindowStage stage(c_wide, Stage::Undrawn);
    std::string calls;
    const auto open = [&] {
        auto* dialog = ConfirmDialog::Create();
        dialog->SetMessage("Really?");
        dialog->SetCallback([&calls] { calls += "yes "; });
        dialog->SetCancelCallback([&calls] { calls += "no "; });
        return stage.open(dialog);
    };
    stage.tap(ButtonOf(open(), "m_okButton"));
    stage.tap(ButtonOf(open(), "m_closeButton"));
    open();
    stage.pressBack();
    stage.step();
    EXPECT_EQ(std::exchange(calls, ""), "yes no no ");

    // With a single button there is no refusal left, and a tap beside the window counts as yes.
    open()->SetSingleButton();
    stage.run(c_opening);
    stage.tap({10, 10});
    EXPECT_EQ(std::exchange(calls, ""), "yes ");

    const auto cooling = open();
    // The button is hidden while the 2 seconds run: at 1.9 it can't be seen, at 2.1 it takes the
    // tap. That is the one yes expected at the end, as the back key adds nothing once the controls
    // are hidden.
    cooling->SetCooldown(2);
    stage.run(1.9);
    EXPECT_FALSE(ButtonOf(cooling, "m_okButton").isVisible());
    stage.run(0.2);
    stage.tap(ButtonOf(cooling, "m_okButton"));
    open()->HideControlls();
    stage.pressBack();
    stage.step();
    EXPECT_EQ(calls, "yes ");
}

TEST(SmallDialogs, TheLostServerIsLookedForOnce)
{
    WindowStage stage(c_wide, Stage::Undrawn);
    int calls = 0;
    // Keeps the dialog alive past its close button, so that the back key can reach it once more.
    // The callback has run by then and must not run twice.
    const RefPtr<DisconnectedDialog> dialog =
        DisconnectedDialog::CreateForReason(GameControllerType::DisconnectedReason::ServerMaintenance);
    dialog->SetCallback([&calls] { ++calls; });
    stage.open(dialog.get());
    stage.tap({10, 10});
    EXPECT_EQ(calls, 0);
    stage.tap(ButtonOf(dialog, "m_closeButton"));
    dialog->onKeyBackPressed();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(dialog->isRunning());
}

TEST(SmallDialogs, StarsFollowTheFinger)
{
    WindowStage stage(c_wide, Stage::Undrawn);
    std::vector<int> ratings;
    // Declared after ratings and therefore disconnected before that vector goes, which the lambda
    // writes to by reference.
    const ScopedConnection heard =
        EventBus::Instance()->m_userFeedback.Connect([&](const char*, int rating) { ratings.push_back(rating); });
    EXPECT_EQ(FiveStarsDialog::ShowDialog(), nullptr); // not at home
    const auto dialog = stage.open(stage.dialogs.Create<FiveStarsDialog>("five_stars_dialog.ccbi"));
    const Node& ok = ButtonOf(dialog, "m_buttonOk");
    stage.tap(ok); // no star yet
    EXPECT_TRUE(dialog->isRunning());

    const Node* stars = dialog->GetElement("m_nodeStars");
    const Size size = stars->contentSize();
    stage.drag(stars->toWorld({1, size.height / 2}), stars->toWorld({size.width - 1, size.height / 2}));
    // Half the width of five stars is 2.5 stars, which falls in the third. The drag before it only
    // moves the choice; the single 3 is sent by the ok button.
    stage.tap(stars->toWorld({size.width * 0.5f, size.height / 2}));
    stage.tap(ok);
    EXPECT_THAT(ratings, testing::ElementsAre(3));
    EXPECT_FALSE(dialog->isRunning());
}
} // namespace

TEST(Windows, FollowTheEdgesOfTheScreen)
{
    for (const Size& screen : {Size(1024, 768), Size(2400, 1080)})
    {
        WindowStage stage(screen);
        Node* window = stage.dialogs.CreateDialog("pieces_sampler.ccbi", "Pieces");
        stage.gui->addChild(window);
        stage.step();
        stage.shot("pieces");

        // Margins grow with the screen's height. At 1024 x 768 the unit is 1 and the bar runs from
        // 10 to 1014. At 2400 x 1080 it is 1.40625, so the bar starts near 14.1 and is about
        // 2371.9 wide.
        const float unit = screen.height / 768;
        const Rect bar = window->childByName("m_spriteGround")->boundingBox();
        EXPECT_NEAR(bar.x, 10 * unit, 1);
        EXPECT_NEAR(bar.width, screen.width - 20 * unit, 1);
        const Rect button = window->childByName("m_buttonGear")->boundingBox();
        EXPECT_NEAR(button.x + button.width, screen.width - 22 * unit, 1);
    }
}
