#include "tests/support/WindowStage.h"

#include "dialogs/vorlaith/ConfirmDialog.h"
#include "dialogs/vorlaith/DisconnectedDialog.h"
#include "dialogs/vorlaith/FiveStarsDialog.h"
#include "dialogs/vorlaith/FontTestDialog.h"
#include "dialogs/vorlaith/SmallDialog.h"
#include "game_logic/DisconnectedReason.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
const std::string c_long = "The carts with the bread have not come back from the river yet. The scouts say that the "
                           "bridge is broken and that it takes the builders until tomorrow to mend it. Do you want "
                           "to send the soldiers with tools and a second cart?";

class SharedDialogs : public testing::TestWithParam<Size>
{
};
INSTANTIATE_TEST_SUITE_P(Screens, SharedDialogs, testing::Values(Size(1366, 768), Size(1024, 768), Size(1920, 1080)));

TEST_P(SharedDialogs, Pictures)
{
    WindowStage stage(GetParam());
    auto* small = SmallDialog::CreateForMessage("Not enough bread", "Build one more mill.");
    stage.open(small);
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
    stage.shot("fonts");
    stage.dialogs.CloseAllDialogs();
}
} // namespace
