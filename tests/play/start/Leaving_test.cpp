#include "engine/scene/Director.h"
#include "tests/support/driver/Driver.h"

TEST(Leaving, TheBackKeyAsksFirst)
{
    Driver game;
    game.Back();
    game.See("ConfirmDialog", "T_EXIT_MESSAGE");
    game.Picture("question");
    const engine::Vec2 no = Stage::middleOf(game.See("ConfirmDialog", "m_closeButton"));
    const engine::Vec2 yes = Stage::middleOf(game.See("ConfirmDialog", "m_okButton"));
    game.Wait(1s); // so long taps beside a new window do nothing
    game.stage.tap((no + yes) / 2);
    game.Wait(1s);
    game.See("ConfirmDialog", "T_EXIT_MESSAGE");
    game.Back();
    game.SeeNo("ConfirmDialog");
    EXPECT_FALSE(engine::Director::instance().isEnding());

    game.Back();
    game.Tap("ConfirmDialog", "m_okButton");
    EXPECT_TRUE(engine::Director::instance().isEnding());
}
