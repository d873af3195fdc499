// The top event around its tournament, and in the village.

#include "game_logic/village/HomeMapController.h"
#include "server/rules/Stock.h"
#include "tests/play/top_event/Festival.h"
#include "top_event/TopEventManager.h"

namespace
{
ON_BOTH_SCREENS(TopEventStub);

TEST_P(TopEventStub, StandsInForTheTournamentBeforeThePlayerCanJoin)
{
    Driver game({.player = "largest", .prepare = [](server::Turn& turn) { PitchTent(turn, 1); }, .screen = GetParam()});
    OpenFromMenu(game, c_pavilion, "T_TOURNAMENT");
    game.See("TopEventStub", "T_EVENT_TOURNEY_RULE");
    game.Wait(0.5s);
    game.Picture("rules");
    EXPECT_EQ(game.Text("m_labelPlaces1"), "1");
    EXPECT_EQ(game.Text("m_labelPlaces2"), "2 - 3");
    EXPECT_EQ(game.Text("m_labelX2"), "x3");
    game.Tap("TopEventStub", "m_node2");
    game.See("TopEventGiftsCarousel", "T_LOOTBOX_CAROUSEL");
    game.Back();
    game.Settle();
    game.Back();
    game.SeeNo("TopEventStub");
}

TEST(VillageGifts, AreGatheredWithOneTap)
{
    Driver game("largest", [](server::Turn& turn) { PitchTent(turn, 1); });
    const auto lying = [] { return Sl::Get<HomeMapController>()->GetHomeMap()->GetRemains(); };
    ASSERT_EQ(lying().size(), 3u);
    const int64_t tokens = server::Held(game.Record(), c_tokens);
    game.TapCell({int(lying().front().x), int(lying().front().y)});
    game.Until([&] { return server::Held(game.Record(), c_tokens) == tokens + 3; });
    EXPECT_TRUE(lying().empty());
    game.LeaveFor(10min);
    game.Until([&] { return game.IsHome(); });
    game.Settle();
    EXPECT_TRUE(lying().empty()) << "until the next day";
}
} // namespace
