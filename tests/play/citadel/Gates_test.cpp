#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "dialogs/vorlaith/citadel/CitadelGatesOpen.h"
#include "dialogs/vorlaith/citadel/CitadelMessage.h"
#include "game_logic/citadel/CitadelManager.h"
#include "tests/play/citadel/Citadel.h"

namespace
{
using citadel_test::Runes;

class OnEachScreen : public testing::TestWithParam<engine::Size>
{
};
INSTANTIATE_TEST_SUITE_P(Citadel, OnEachScreen, testing::Values(Driver::c_wide, Driver::c_narrow),
                         [](const auto& screen) { return screen.param.width > 1100 ? "Wide" : "Narrow"; });

TEST_P(OnEachScreen, TheGatesOpenOnceAndAsOftenAsTheRunesLast)
{
    Driver game({.player = "grown", .prepare = Runes(310), .screen = GetParam()});
    game.TapBuilding(citadel_test::c_gate);
    game.Picture("gates");

    game.Tap("m_nodeGiftsList", "m_nodeForIcon");
    game.Picture("carousel");
    game.Back();

    game.DoubleTap("CitadelGates", "m_buttonOpen");
    game.See<CitadelGatesOpen>();
    game.Wait(0.6s);
    game.stage.shot("flight");
    game.Picture("one-gift");
    game.Tap("T_NEW_YEAR_DIALOG_BUY_BUTTON");
    game.Until([&] { return game.Sent("citadel_openGate").size() == 2; });
    game.Tap("CitadelGatesOpen", "T_OK");
    game.SeeNo("CitadelGatesOpen");

    game.Tap("CitadelGates", "m_buttonOpen10");
    game.Until([&] { return game.Sees("CitadelGatesOpen", "T_OK"); });
    game.Picture("many-gifts");
    EXPECT_EQ(game.Sent("citadel_openGate").back(), R"({"count":10})");
    game.Back();
    game.SeeNo("CitadelGatesOpen");
    game.Picture("poor");
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Picture("no-runes");
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
    game.Tap("T_TO_CITADEL");
    game.Picture("battle");
}
} // namespace
