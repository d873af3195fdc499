/*
 * Opens the shared windows on stages of several sizes and takes pictures of them, then checks the
 * notices, the connection sign and the splash screen by their state. The picture tests run once
 * for each size in the Screens list, and they close a window before they open the next. The other
 * tests read children, frames and flags after letting stage time pass, because fading and blinking
 * go by that time.
 */
#include "tests/support/Complaints.h"
#include "tests/support/WindowStage.h"

#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "dialogs/vorlaith/system/FiveStarsDialog.h"
#include "dialogs/vorlaith/system/FontTestDialog.h"
#include "dialogs/vorlaith/system/FontsTestDialog.h"
#include "dialogs/vorlaith/system/GuiConnectionDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "dialogs/vorlaith/system/SplashGuiLayer.h"
#include "dialogs/vorlaith/widgets/InputDialog.h"
#include "dialogs/vorlaith/widgets/UserNotifications.h"
#include "flat/RSXFlatPlayer.h"
#include "flat/RSXFlatWriter.h"
#include "game_logic/controller/DisconnectedReason.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;

namespace
{
// Takes the place of a short message in a window that is already open, so the layout has to adapt
// on the spot.
const std::string c_long = "The carts with the bread have not come back from the river yet. The scouts say that the "
                           "bridge is broken and that it takes the builders until tomorrow to mend it. Do you want "
                           "to send the soldiers with tools and a second cart?";

class SharedDialogs : public testing::TestWithParam<Size>
{
};
INSTANTIATE_TEST_SUITE_P(Screens, SharedDialogs, testing::Values(Size(1366, 768), Size(1024, 768), Size(800, 450)));

// Makes no checks of its own: the shots are its result.
TEST_P(SharedDialogs, Pictures)
{
    WindowStage stage(GetParam());
    auto* small = SmallDialog::CreateForMessage("Not enough bread", "Build one more mill.");
    stage.open(small);
    // Here the background is switched after the window has opened, and for the confirm window
    // below before it, so both orders are run.
    small->ShowBackground(false);
    stage.step();
    stage.shot("small");
    small->SetMessage(c_long);
    small->SetRuby(250);
    stage.step();
    stage.shot("small_long");
    small->Close();

    auto* confirm = ConfirmDialog::Create();
    confirm->SetMessage("Do you really want to leave the alliance?");
    confirm->ShowBackground(true);
    stage.open(confirm);
    stage.shot("confirm");
    confirm->SetTitle("Leave?");
    confirm->SetMessage(c_long);
    stage.step();
    stage.shot("confirm_long");
    confirm->Close();

    auto* lost = DisconnectedDialog::CreateForReason(GameControllerType::DisconnectedReason::ConnectionFailed);
    stage.open(lost);
    stage.shot("disconnected");
    lost->Close();

    auto* stars = stage.dialogs.Create<FiveStarsDialog>("five_stars_dialog.ccbi");
    stage.open(stars);
    stage.shot("stars");
    stars->SetStars(3);
    stage.run(1);
    stage.shot("stars_3");
    stars->Close();

    FontTestDialog::Show();
    stage.step(2);
    // Show() hands nothing back, so the window is fetched from the manager once two steps have
    // passed.
    const RefPtr<CCBLayer> fonts = stage.dialogs.GetCurrentDialog();
    stage.tap(*fonts->GetElement("m_buttonFace"));
    stage.tap(*fonts->GetElement("m_buttonEffect"));
    const Vec2 middle = Stage::middleOf(*fonts->GetElement("m_nodeList"));
    stage.drag(middle, middle + Vec2(0, 300), 3);
    // Gives the list time to come to rest after the drag, before the picture is taken.
    stage.run(2);
    stage.shot("fonts");
}

// Nothing here needs the files that name these, so the linker leaves them out.
CCB_CLASS(InputDialog);
CCB_CLASS(FontsTestDialog);

/// Windows that other features fill in: their layouts have all that the classes want.
TEST_P(SharedDialogs, WaitForTheirTexts)
{
    AllowComplaints("Dead button: InputDialog");
    WindowStage stage(GetParam());
    // The assertion leaves only this lambda, so a window that can't be made doesn't keep the next
    // one from being tried. The lambda has to return nothing for that.
    const auto show = [&stage](CCBLayer* window, const std::string& name) {
        ASSERT_TRUE(window) << name;
        window->EachElement([](CCBMemberBase* member) {
            auto* label = dynamic_cast<Label*>(member->GetNode());
            if (label && label->string().empty())
                label->setString(member->GetName().substr(std::string("m_label").size()));
            // Placeholder
            return false;
        });
        const auto opened = stage.open(window);
        stage.shot(name);
        opened->Close();
    };
    show(stage.dialogs.Create<InputDialog>("input_dialog.ccbi"), "input");
    show(stage.dialogs.Create<FontsTestDialog>("fonts_test_dialog.ccbi"), "all_fonts");
    EXPECT_EQ(stage.log.Count("is not init!"), 0);
}

// Six messages are one more than the five lines that fit, so the oldest has to give way.
TEST(Notices, StackUpAndFade)
{
    WindowStage stage;
    for (int i = 1; i <= 6; ++i)
        stage.gui->AddNotification("Message " + std::to_string(i));
    // Gives each visible line as its text and opacity, such as "Message 6 255", with the newest
    // first. The cast is unchecked: it relies on every visible child of the notifications being a
    // Label.
    const auto lines = [&stage] {
        std::vector<std::string> shown;
        for (const auto& child : stage.gui->children())
            if (dynamic_cast<UserNotifications*>(child.get()))
                for (const auto& line : child->children())
                    if (line->isVisible())
                        shown.push_back(static_cast<Label&>(*line).string() + " " + std::to_string(line->opacity()));
        return shown;
    };
    stage.step();
    stage.shot("notices");
    EXPECT_THAT(lines(), testing::ElementsAre("Message 6 255", "Message 5 255", "Message 4 255", "Message 3 255",
                                              "Message 2 255"));
    // The five messages are 1.5 seconds old and still there. The new notice takes one of the five
    // places, so the count stays the same.
    stage.run(1.5);
    for (int taps = 0; taps < 2; ++taps)
        stage.gui->ShowResourceSpendingLockedInfo();
    stage.shot("notices_fading");
    EXPECT_EQ(lines().size(), 5u);
    // After 2.1 seconds in all the messages are gone. Two taps have left only one line, so the
    // same notice does not stack up.
    stage.run(0.6);
    EXPECT_EQ(lines().size(), 1u);
}

TEST(Connection, TheSignBlinksWhileTheLineIsBad)
{
    WindowStage stage;
    // The flat files have to be there before the sign is made, as its icon is a flat animation.
    RSX::FlatWriter::InitFlatFilesMap();
    ASSERT_TRUE(RSX::FlatWriter::CreateFlatFiles());
    auto* sign = stage.dialogs.Create<GuiConnectionDialog>("gui_connection.ccbi");
    ASSERT_TRUE(sign);
    sign->setPosition(100, 600);
    stage.gui->addChild(sign);
    EXPECT_FALSE(sign->isVisible());
    sign->SetShown(true);
    stage.run(0.5);
    stage.shot("connection");
    // The player is the first child of the placeholder, and the cast relies on that. The sign owns
    // it, so the pointer is good as long as the sign is.
    const auto* icon = static_cast<RSX::FlatPlayer*>(sign->GetElement("m_animationPlaceholder")->children()[0].get());
    const int frame = icon->GetCurrentFrameIndex();
    EXPECT_GT(frame, 0);
    sign->SetShown(true); // goes on
    // A second SetShown(true) must not start the animation over. No time passes between the two
    // readings, so the frame has to be the same.
    EXPECT_EQ(icon->GetCurrentFrameIndex(), frame);
    sign->SetShown(false);
    EXPECT_TRUE(icon->IsStopped());
}

TEST(Splash, TheBackKeyLeavesTheGame)
{
    WindowStage stage({1024, 768}, Stage::Undrawn);
    // Held by a reference, as the scene gets only a plain pointer to add.
    const RefPtr<SplashGuiLayer> splash = SplashGuiLayer::create();
    stage.scene().addChild(splash.get());
    stage.open(SmallDialog::CreateForMessage("Error", "No map"));
    EXPECT_TRUE(stage.dialogs.GetCurrentDialog());
    stage.gui->removeFromParent(); // only one screen hears keys
    // An error window is open, and still the key has to reach the splash layer and end the game.
    stage.pressBack();
    stage.step();
    EXPECT_TRUE(Director::instance().isEnding());
}
} // namespace
