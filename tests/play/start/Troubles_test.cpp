#include "engine/scene/Director.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "tests/support/driver/Driver.h"
#include "tests/support/driver/JavaSide.h"

#include <gmock/gmock.h>

using server::Fault;

namespace
{
constexpr int c_always = 1000;
}

TEST(Troubles, AreToldAndTheirWindowLeadsHomeAgain)
{
    Driver game;
    for (const auto& [fault, name] : {std::pair(Fault::Maintenance, "maintenance"), {Fault::SessionTaken, "session"}})
    {
        game.server.FailNext(fault, c_always);
        game.LeaveFor(5s); // back in front, the game asks whether the server is still there
        game.See("DisconnectedDialog");
        game.Picture(name);

        game.server.Heal();
        game.Tap("DisconnectedDialog", "m_closeButton");
        game.See("SplashScene");
        game.ComeHome();
    }
    EXPECT_EQ(game.Sent("registration").size(), 0u);

    game.server.FailNext(Fault::OldVersion, c_always);
    game.LeaveFor(5s);
    game.See("SmallDialog");
    game.Picture("old-version");
}

TEST(Troubles, WithoutAServerTheStartCanBeTriedAgain)
{
    Driver game({.start = false});
    game.server.FailNext(Fault::ConnectionRefused);
    game.Start();
    game.See("T_CONNECTION_BAD");
    game.Picture("no-answer");
    game.Until([&] { return game.Sees("DisconnectedDialog"); }, 120s);
    game.Picture("no-server");

    game.server.Heal();
    game.Tap("DisconnectedDialog", "m_closeButton");
    game.ComeHome();
}

TEST(Troubles, ABannedPlayerIsToldWhy)
{
    Driver game({.start = false});
    AllowComplaints("banned for a test"); // the reason may be a key, and this one is none
    game.server.FailNext(Fault::Banned, c_always, "login");
    game.Start();
    game.See("BannedDialog");
    game.Picture("banned");
}

TEST(Troubles, WhenTheClocksNoLongerAgreeTheAppStartsAnew)
{
    Driver game({.java = true});
    game.server.MoveClock(3600);
    game.LeaveFor(5s);
    game.Until([] { return engine::Director::instance().isEnding(); });
    EXPECT_TRUE(JavaSide::WantsRestart());
}

TEST(Troubles, WhoWentToTheSupportIsReportedByTheNextStart)
{
    Driver game({.start = false});
    LoginErrorManager::RememberAnswer(true);
    game.ComeHome();
    EXPECT_THAT(game.Sent("clientStat"), testing::Contains(testing::HasSubstr("supportWindow.show")));
}
