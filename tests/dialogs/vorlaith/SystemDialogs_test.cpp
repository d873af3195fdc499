/*
 * Plays through a lost session in the whole game: the game reports it, closing the window starts
 * the way back home, and then the back key opens and dismisses the question about leaving. Each
 * stage needs the one before, so failed waits end the test.
 */
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/DisconnectedDialog.h"
#include "tests/support/WholeGame.h"

#include <gtest/gtest.h>

namespace
{
// Null while another window is current or this one is not running yet, so it can serve as a
// condition to wait for.
template <class T>
engine::RefPtr<T> Shown()
{
    T* dialog = dynamic_cast<T*>(Dialogs().GetCurrentDialog());
    return dialog && dialog->isRunning() ? dialog : nullptr;
}
} // namespace

TEST(SystemDialogs, TheGameTellsOfALostServerAndRecovers)
{
    WholeGame game;
    ASSERT_TRUE(game.ComeHome());
    gc()->OnWrongSession();
    ASSERT_TRUE(game.Play([] { return Shown<DisconnectedDialog>(); }));
    game.stage.step(2);
    game.stage.shot("lost");
    const auto dialog = Shown<DisconnectedDialog>();
    game.stage.tap(*dialog->GetElement("m_closeButton"));
    EXPECT_FALSE(dialog->isRunning());
    game.stage.step(2);
    EXPECT_FALSE(game.IsHome());
    ASSERT_TRUE(game.Play([&game] { return game.IsHome(); }));

    // With nothing to close the back key asks whether to leave.
    game.stage.run(1);
    game.stage.pressBack();
    ASSERT_TRUE(game.Play([] { return Shown<ConfirmDialog>(); }));
    game.stage.step(2);
    game.stage.shot("leave");
    game.stage.pressBack();
    game.stage.step();
    EXPECT_FALSE(Shown<ConfirmDialog>());
    EXPECT_FALSE(engine::Director::instance().isEnding());
}
