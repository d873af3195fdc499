/*
 * Checks three windows on three screen sizes: the input bar, the choice between two villages, and
 * the font samples. They are opened directly from code, not through the buttons of the home
 * screen, and then used by taps. Callbacks write down what the player decided, so a test can also
 * show that nothing was decided.
 */
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/system/FontsTestDialog.h"
#include "dialogs/vorlaith/system/VillageSyncDialog.h"
#include "dialogs/vorlaith/widgets/InputDialog.h"
#include "tests/support/driver/Driver.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace
{
class SmallWindows : public testing::TestWithParam<engine::Size>
{
};
} // namespace

INSTANTIATE_TEST_SUITE_P(Shapes, SmallWindows,
                         testing::Values(Driver::c_wide, Driver::c_narrow, engine::Size(1920, 1080)),
                         [](const auto& shape) { return std::to_string(int(shape.param.width)); });

TEST_P(SmallWindows, TheInputBarConfirmsOnlyWhatThePlayerConfirms)
{
    Driver game({.screen = GetParam()});
    std::vector<std::pair<std::string, bool>> heard;
    InputDialog* bar = InputDialog::ShowDialog();
    ASSERT_TRUE(bar);
    // While one bar is open a second is refused with null.
    EXPECT_FALSE(InputDialog::ShowDialog());
    // The starting text has 13 characters and just fits. The text typed later is cut after the
    // fourteenth, to "Two archers, p".
    bar->SetMaxLength(14);
    bar->SetText("Who has owls?");
    // The answer is false for a confirmed text and true for the unconfirmed call, which comes last
    // and after which the bar is gone.
    bar->SetCallback([&](const std::string& text, bool confirmed) {
        heard.emplace_back(text, confirmed);
        return !confirmed;
    });
    game.See("InputDialog", "Who has owls?");
    game.Picture("input");

    game.Tap("m_buttonClear");
    game.SeeNo("Who has owls?");
    game.Step(2);
    // Clearing the field is not a decision, so the callback must stay silent.
    EXPECT_THAT(heard, IsEmpty());
    game.Type("Two archers, please");
    game.Step(2);
    game.Tap("m_buttonDone");
    game.stage.tap(engine::Vec2(GetParam()) / 2);
    game.SeeNo("InputDialog");
    EXPECT_THAT(heard,
                ElementsAre(Pair("Two archers, p", true), Pair("Two archers, p", true), Pair("Two archers, p", false)));
}

TEST_P(SmallWindows, NoVillageIsGivenUpWithoutAChoice)
{
    Driver game({.screen = GetParam()});
    std::string kept;
    GuiLayer::GetActive()->ShowExtAuthMismatchDialog(
        {"1001", "<Green> Hills", "Local", 12, 4, 350, false, VillageSyncData::Found},
        {"1002", "Silver Coast", "Google", 31, 8, 2100, true, VillageSyncData::Found}, [&] { kept = "hills"; },
        [&] { kept = "coast"; });
    auto& dialog = game.See<VillageSyncDialog>();
    game.Picture("two villages");
    // Calls the handler directly, with no button and before a village is picked. Neither callback
    // may run, so kept stays empty.
    dialog.ResolveControlSelector(&dialog, "onSelect")(nullptr, 0);
    EXPECT_EQ(kept, "");

    game.Tap("m_nodeVillage2", "T_SYNC_CHOOSE_BTN");
    // The warning names the village that would be given up, with its angle brackets shown as text.
    game.See("m_labelWarning", "<Green> Hills");
    game.Wait(0.5s);
    game.Picture("chosen");
    game.Tap("T_SYNC_CONTINUE");
    EXPECT_EQ(kept, "coast");
}

TEST_P(SmallWindows, FontSamplesFollowTheirSwitches)
{
    Driver game({.screen = GetParam()});
    Dialogs().PushDialog(Dialogs().Create<FontsTestDialog>("fonts_test_dialog.ccbi"));
    // The order matters, since X1 gives 20 after 40 but 19 after 16. The figures fit a size scaled
    // from the current one and cut to a whole number: 20 * 0.83 = 16.6 becomes 16, and 16 / 0.83 =
    // 19.3 becomes 19.
    for (const auto& [button, size] :
         {std::pair{"m_buttonX2", 40}, {"m_buttonX1", 20}, {"m_buttonX083", 16}, {"m_buttonX1", 19}})
    {
        game.Tap(button);
        EXPECT_EQ(dynamic_cast<engine::Label&>(game.See("m_label7so")).ttfConfig().size, size);
    }
    game.Picture("fonts");
    game.Tap("m_buttonOutline");
    EXPECT_TRUE(game.Sees("m_label1") && !game.Sees("m_label1o"));
}
