// The tournament of the top event.

#include "engine/ui/TableView.h"
#include "game_logic/player/PromoEvents.h"
#include "tests/play/top_event/Festival.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventTournament.h"

using testing::StartsWith;

namespace
{
/// The player has a tent, and so many rivals have higher ones, and as many lower ones.
struct Tournament
{
    int rivals = 0;
    int level = 4;

    // The call operator lets a Tournament be passed wherever the driver expects a function that
    // prepares the world.
    void operator()(server::Turn& turn) const
    {
        // Has to come before the rivals, who copy the player's event state.
        PitchTent(turn, level);
        for (int i = 0; i < 2 * rivals; ++i)
        {
            const std::string id = std::to_string(900'000 + i);
            // The index operator creates the rival if the id is new, and the reference then fills
            // the entry in place.
            server::Player& rival = turn.game.world.players[id];
            rival.id = id;
            rival.caption = "Rival " + std::to_string(i + 1);
            rival.topEvent = turn.player.topEvent;
            // With 20 rivals and level 4, the first half gets levels 24 down to 5 and the second
            // half gets 3. No rival shares the player's level, so his place is always the number
            // of rivals plus one.
            rival.topEvent.level = i < rivals ? level + rivals - i : level - 1;
        }
    }
};

void Open(Driver& game)
{
    OpenFromMenu(game, c_pavilion, "T_TOURNAMENT");
    game.See<TopEventTournamentDialog>();
    // Leaves time for the ranking to arrive and for the table to move to the player's row.
    game.Wait(2s);
}

ON_BOTH_SCREENS(EventTournament);

TEST_P(EventTournament, OpensOnThePlayersPlace)
{
    Driver game({.player = "largest", .prepare = Tournament{.rivals = 20}, .screen = GetParam()});
    Open(game);
    const std::string own = game.Record().caption;
    game.Picture("own place");
    // Twenty rivals have higher tents, so he is 21st.
    EXPECT_EQ(game.Text(own, "m_labelPlace"), "21");
    EXPECT_EQ(game.Text(own, "m_labelLevel"), "4");
    EXPECT_TRUE(game.Sees(own, "m_spriteSelect"));
    EXPECT_FALSE(game.Sees("Rival 20", "m_spriteSelect"));
    EXPECT_EQ(game.Text(own, "m_labelX"), "") << "only the first ten win ornaments";
    // The table opens around the player's own row, so the top of the ranking is out of sight.
    EXPECT_FALSE(game.Sees("Rival 1"));

    // How far the top is depends on the screen, so the list is dragged until the first rival
    // appears.
    while (!game.Sees("Rival 1"))
        game.Drag("m_tableView", {0, -300});
    game.Picture("first places");
    EXPECT_EQ(game.Text("Rival 1", "m_labelX"), "x5");
    EXPECT_EQ(game.Text("Rival 3", "m_labelX"), "x3");

    game.Tap("Rival 2", "m_stateNodeReward");
    game.See("TopEventGiftsCarousel", "T_LOOTBOX_CAROUSEL");
    game.Picture("prizes");
    game.Tap("TopEventGiftsCarousel", "m_buttonClose");
    game.Tap("m_button_OnClose");
    game.SeeNo("TopEventTournamentDialog");
}

TEST(EventTournamentRanking, StaysWholeWhileANewOneComesInPages)
{
    const std::string last = "Rival with the longest name of all";
    Driver game("largest", [&](server::Turn& turn) {
        Tournament{.rivals = 60}(turn);
        // The last of 120 rivals has the index 119. He must be renamed after the call that creates
        // him, as it sets every caption.
        turn.game.world.players["900119"].caption = last;
    });
    Open(game);
    game.Tap("m_button_OnClose");
    game.SeeNo("TopEventTournamentDialog");
    // After more than a minute the ranking is asked for again when the window opens.
    game.Skip(61s);
    game.server.FailNext(server::Fault::CutAnswer, 1, "topEventTourney"); // so that it comes to an open window
    OpenFromMenu(game, c_pavilion, "T_TOURNAMENT");
    auto& table = dynamic_cast<engine::TableView&>(game.See("m_tableView"));
    // With the player, 121 take part, so at 100 entries the new ranking is only partly in. The
    // table must go on showing the whole list, down to its last row.
    game.Until([] { return TopEvent().GetTopData().size() == 100; });
    // An offset of zero shows the lower end of the list, where the last rival stands.
    table.setContentOffset({0, 0});
    game.Step();
    EXPECT_TRUE(game.Sees(last));
}

TEST(EventTournamentEnd, ComesWhileTheWindowIsOpen)
{
    Driver game("largest", Tournament{.rivals = 2});
    Open(game);
    EXPECT_EQ(game.Text("m_labelTitle"), "Win the tournament!");
    EXPECT_THAT(game.Text("m_labelTime"), StartsWith("It ends in "));
    const int64_t left = gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end);
    // Leaves 100 seconds, or about 00:01:38 after the wait. Only the minutes are compared, so a
    // second more or less does no harm.
    game.Skip(std::chrono::seconds(left - 100));
    game.Wait(2s);
    EXPECT_THAT(game.Text("m_labelTime"), StartsWith("It ends in 00:01:"));
    // Now the end is about 100 seconds past, and the open window has to change its title and drop
    // the countdown by itself.
    game.Skip(200s);
    game.Wait(2s);
    game.See("m_labelTitle", "The tournament is over");
    EXPECT_FALSE(game.Sees("TopEventTournamentDialog", "m_labelTime"));
    game.Tap("m_button_OnClose");
    game.SeeNo("TopEventTournamentDialog");
}
} // namespace
