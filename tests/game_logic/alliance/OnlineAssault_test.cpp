/*
 * Follows an attack on the player from its start to its end, as told by pushes, by answers to the
 * defence query and by the manager's own countdown. The server's side is set first, then a push or
 * query makes the client notice it, and the logs count the start and end signals. Taking a count
 * also clears it, so the order of the checks matters.
 */
#include "game_logic/alliance/OnlineAssaultManager.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Driver.h"
#include "utils/EventBus.h"

TEST(OnlineAssault, IsFollowedFromStartToEnd)
{
    Driver game("grown");
    OnlineAssaultManager& assault = *Sl::Get<OnlineAssaultManager>();
    SignalLog started(assault.GetSignalOnlineAssaultStart());
    SignalLog ended(assault.GetSignalOnlineAssaultEnd());

    const int64_t gold = gc()->GetGameInfo().GetResource(1);
    // The push below is empty, so the 30 seconds in the signal stem from this attack, which has to
    // exist first.
    game.server.Attack(game.PlayerId(), 30);
    game.server.Push("battle.start", "{}");
    game.Settle();
    const auto attacks = started.Take();
    ASSERT_EQ(attacks.size(), 1u);
    EXPECT_EQ(attacks[0].time, 30);
    EventBus::Instance()->m_homeSceneReady.Call(); // the player has come back from the layout editor
    EXPECT_EQ(started.TakeCount(), 1u);
    EXPECT_NE(attacks[0].villageCaption, "");
    game.Skip(31s);
    EXPECT_FALSE(assault.IsOnlineAssaultInProgress());
    EXPECT_GE(ended.TakeCount(), 1u);
    EXPECT_LT(gc()->GetGameInfo().GetResource(1), gold) << "the end brings the losses";

    // Without its start, and with a countdown that lands on zero.
    game.server.Push("battle.inProgress", R"({"elapsedTime":500})");
    // The value sent as elapsedTime is read as time left: 500 leaves more than 490.
    game.Until([&] { return assault.IsOnlineAssaultInProgress(); });
    EXPECT_EQ(started.TakeCount(), 1u);
    EXPECT_GT(assault.GetOnlineAssaultTimeLeft(), 490);
    ScopedConnection exactly = assault.GetSignalOnlineAssaultInProgress().Connect([&] {
        // Takes the 2 seconds left to exactly 0 inside the signal's own handler. The end is told
        // once here, and not again afterwards.
        assault.Update(2);
        EXPECT_EQ(ended.TakeCount(), 1u);
    });
    game.server.Push("battle.inProgress", R"({"elapsedTime":2})");
    game.Settle();
    EXPECT_EQ(ended.TakeCount(), 0u);
}

TEST(OnlineAssault, FoundAtTheLoginWaitsForTheHomeScene)
{
    Driver game({.player = "grown", .start = false});
    OnlineAssaultManager& assault = *Sl::Get<OnlineAssaultManager>();
    SignalLog started(assault.GetSignalOnlineAssaultStart());
    game.server.Attack(game.PlayerId(), 150);
    game.ComeHome();
    EXPECT_EQ(started.TakeCount(), 1u);

    assault.GetBattleActive();
    game.Settle();
    // Set before the push, so that a query made because of it finds no attack.
    game.server.SetAnswer("battle_getActiveDefence", "null");
    game.server.Push("battle.end", "{}");
    game.Settle();
    EventBus::Instance()->m_homeSceneReady.Call();
    EXPECT_EQ(started.TakeCount(), 0u) << "it is over";

    // Pushes that come while the player is away are lost.
    game.server.SetAnswer("battle_getActiveDefence", R"({"elapsedTime":100})");
    assault.GetBattleActive();
    game.Settle();
    EXPECT_EQ(started.TakeCount(), 1u);
    game.server.SetAnswer("battle_getActiveDefence", "null");
    assault.GetBattleActive();
    game.Settle();
    EXPECT_FALSE(assault.IsOnlineAssaultInProgress());
}
