#include "engine/scene/Director.h"
#include "tests/support/driver/Driver.h"

TEST(Leaving, TheBackKeyAsksFirst)
{
    Driver game;
    game.Back();
    game.See("ConfirmDialog", "T_EXIT_MESSAGE");
    game.Picture("question");
    game.Back();
    game.SeeNo("ConfirmDialog");
    EXPECT_FALSE(engine::Director::instance().isEnding());

    game.Back();
    game.Tap("ConfirmDialog", "m_okButton");
    EXPECT_TRUE(engine::Director::instance().isEnding());
}
