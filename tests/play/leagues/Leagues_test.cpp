/*
 * Walks through the ratings window: the player's own league, the ladder, medals, legends and
 * clans, and the news of seasons and clan weeks. Among fills the server's world with villages of
 * known scores, so the lists have something to rank. Seasons and weeks end by skipping the clock
 * just past the time that the game itself reports. News reaches the player as notices posted on
 * the server, and some tests then look at the record to see that it was used up or paid out.
 */
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/MessageManager.h"
#include "server/rules/Mail.h"
#include "tests/play/shop/Shopping.h"

namespace
{
// Must stand before the tests below, which belong to this suite and take their screen from its
// parameter.
ON_BOTH_SCREENS(Ratings);

/// Many villages of all scores, and the player among them.
Driver::Change Among(int64_t score)
{
    // Captures the score by value, because the lambda runs after Among has returned.
    return [score](server::Turn& turn) {
        turn.player.pvpScore = score;
        turn.player.league = -1;
        for (int i = 0; i < 200; ++i)
        {
            // The index creates the village if it is not there yet. The ids run from 5000 to 5199.
            server::Player& other = turn.game.world.players[std::to_string(5000 + i)];
            other.id = std::to_string(5000 + i);
            other.caption = "Village " + std::to_string(i + 1);
            // Scores rise by 20, from 20 for Village 1 to 4000 for Village 200. Village 45 has 20
            // + 44 * 20 = 900, level with a player who starts at 900.
            other.pvpScore = 20 + i * 20;
            other.attacksWon = i % 17;
            other.defencesWon = i % 5;
            // Every third village holds some, as many as its index: 9 for i = 9, none for i = 10
            // or 11.
            other.resources[27] = i % 3 ? 0 : i;
            // Gives each a village that can be visited.
            other.buildings = turn.player.buildings;
            other.protectedUntil = turn.now + 9'000'000;
        }
    };
}

TEST_P(Ratings, TheOwnLeagueAndAllAboutIt)
{
    Driver game({.player = "grown", .prepare = Among(900), .screen = GetParam()});
    game.Tap("m_buttonTop");
    game.See("RatingsPageMyLeague", "Greenhollow");
    game.Picture("my_league");
    game.Tap("RatingsPageMyLeague", "m_buttonInfo");
    game.See("RatingsPageLeaguesLadder");
    game.Picture("ladder");
    game.Back();
    game.Tap("RatingsPageMyLeague", "T_MEDALS_RATING");
    game.See("RatingsPageMedalsRating");
    game.Picture("medals");
    game.Tap("RatingsDialog", "m_buttonBack");

    game.Tap("RatingsDialog", "T_DRAGON_TOURNEY");
    game.See("RatingsPageLegendaryLeague");
    game.Picture("legends");
    game.Tap("RatingsPageLegendaryLeague", "m_buttonInfo");
    game.Picture("rules_of_legends");
    game.Back();
    game.Tap("RatingsDialog", "T_SCORE_ALLIANCE_PVP");
    game.See("RatingsPageBrotherhood");
    game.Picture("clans");
    game.Tap("RatingsPageBrotherhood", "m_buttonInfo");
    game.Picture("tournament_rules");
    // The first Back leaves the rules and the second closes the window.
    game.Back();
    game.Back();
    game.SeeNo("RatingsDialog");
}

TEST_P(Ratings, NewsComeWhileTheWindowIsOpen)
{
    Driver game({.player = "grown", .prepare = Among(900), .screen = GetParam()});
    game.Tap("m_buttonTop");
    // The type alone does not settle the page. League 10 has pages of its own, both for a season's
    // end and for a rise from 9; otherwise a higher number means up and a lower one down, even to
    // 0.
    const struct
    {
        const char* type;
        const char* body;
        const char* page;
    } cases[] = {
        {"pvpLeagueSeasonEnd", R"({"leagueTypeId":6,"place":3,"season":"T_SEASON_2"})", "RatingsPageEndSeason"},
        {"pvpLeagueSeasonEnd",
         R"({"leagueTypeId":10,"place":1,"season":"T_SEASON_3","reward":{"resource":[{"id":27,"amount":100}]}})",
         "RatingsPageEndSeasonLegendary"},
        {"pvpLeagueSeasonChange", R"({"fromTypeId":4,"currentTypeId":5})", "RatingsPageChangeLeagueUp"},
        {"pvpLeagueSeasonChange", R"({"fromTypeId":5,"currentTypeId":3})", "RatingsPageChangeLeagueDown"},
        {"pvpLeagueSeasonChange", R"({"fromTypeId":9,"currentTypeId":10})", "RatingsPageChangeLeagueLegendary"},
        {"pvpLeagueSeasonChange", R"({"fromTypeId":1,"currentTypeId":0})", "RatingsPageChangeLeagueDown"},
    };
    for (const auto& news : cases)
    {
        game.OnServer(
            [&](server::Turn& turn) { server::Post(turn, turn.player, news.type, server::Parse(news.body)); });
        game.Settle();
        game.See(news.page);
        // The type is a character pointer, so one side must be a string for the text to be
        // compared.
        if (news.type == std::string("pvpLeagueSeasonChange"))
        {
            // These pages are animated: one picture is taken early on, and the other 3.5 seconds
            // later, when the page has come to rest.
            game.Wait(1.2s);
            game.Picture(std::string(news.page) + "_begins");
            game.Wait(3.5s);
        }
        game.Picture(news.page);
        game.Tap(news.page, "T_OK");
        game.See("RatingsPageMyLeague");
        game.Settle();
    }
    // Read from the server's record, so the notices must be gone there and not just from the
    // screen.
    EXPECT_EQ(std::ranges::count_if(game.Record().notices,
                                    [](const auto& notice) { return notice.type.starts_with("pvpLeague"); }),
              0)
        << "what was seen is gone";
}

TEST_P(Ratings, BetweenSeasonsAndWithoutALeague)
{
    Driver game({.player = "grown", .prepare = Among(40), .screen = GetParam()});
    Leagues().ResetLeagueChangeInfo();
    game.Tap("m_buttonTop");
    game.See("RatingsPageNoLeague");
    game.Picture("no_league");
    // One second beyond the end of the season, so that it is over for certain.
    game.Skip(std::chrono::seconds(gc()->GetTimeLeft(Leagues().GetSeasonEndTimestamp()) + 1));
    game.Wait(1s);
    game.Picture("season_over");
    game.Tap("RatingsDialog", "T_SCORE_ALLIANCE_PVP");
    game.Tap("RatingsDialog", "T_SCORE_GUILDS");
    game.Picture("get_ready");
    game.Tap("RatingsPageGetReady", "m_buttonInfo");
    // Time goes on while the ladder is open, and the ladder must stay.
    game.Skip(30s);
    game.See("RatingsPageLeaguesLadder");
    game.Back();
    game.Back();
    game.SeeNo("m_nodeRatingsMarker"); // he has seen how the season ended
}

TEST(RatingsList, TheWayBackFromAVisitLeadsToTheSamePlace)
{
    Driver game("grown", Among(900));
    game.Tap("m_buttonTop");
    // The list is scrolled from Village 45, level with the player, so that Village 42 with its
    // score of 840 can be tapped.
    game.Drag("Village 45", {0, 160});
    game.Tap("Village 42", "m_labelPlace");
    game.Picture("bubble");
    game.Tap("ButtonPopup", "T_PERK_BONUS");
    game.See("PerksDialog");
    game.Picture("compared");
    game.Back();
    game.Tap("Village 42", "m_labelPlace");
    game.Tap("ButtonPopup", "M_VISIT");
    game.See("VisitGuiLayer", "Village 42");
    game.Tap("T_HOME");
    game.Until([&] { return game.IsHome(); });
    // The window opens again by itself after the visit, with the same part of the list in view.
    game.See("RatingsPageMyLeague", "Village 42");
    game.Picture("back");
}

TEST_P(Ratings, TheClansWeekEndsWithAPrize)
{
    const auto busy = [](server::Turn& turn) {
        // Older notices go, so that the prize is the letter to be found at the end.
        turn.player.notices.clear();
        server::Alliance& clan = *turn.game.world.AllianceOf(turn.player);
        clan.title = "The Wardens of the Western Woods";
        // The week starts with stars already won, and so ends with a prize for the player.
        clan.members[turn.player.id].starsWeekly = 5;
    };
    Driver game({.player = "grown", .prepare = busy, .screen = GetParam()});
    // Starts and ends on the clans' page, so it can be called at different points of the test.
    const auto showRules = [&](const char* text) {
        game.Tap("RatingsPageBrotherhood", "m_buttonInfo");
        game.See("RatingsPageTournamentRules", text);
        game.Picture(text);
        game.Back();
    };
    game.Tap("m_buttonTop");
    game.Tap("RatingsDialog", "T_SCORE_ALLIANCE_PVP");
    showRules("T_NO_WINNERS");
    game.Skip(std::chrono::seconds(gc()->GetTimeLeft(Alliance().GetAllianceTournamentEnd()) + 1));
    game.See("RatingsPageBrotherhood", "T_CONTEST_ENDED");
    game.Skip(5s);
    game.Back();
    game.Tap("m_buttonTop");
    game.Tap("RatingsDialog", "T_SCORE_ALLIANCE_PVP");
    // The new week counts from zero, although five stars were won in the last one.
    game.See("RatingsPageBrotherhood", "0/5");
    game.Picture("second_week");
    showRules("T_LAST_WEEK_WINNERS");
    game.Back();
    game.SeeNo("RatingsDialog");

    const int64_t rubies = gc()->GetGameInfo().GetResource(0);
    game.Tap("m_menuMessageControl");
    game.See("T_HERE_IS_YOUR_REWARD");
    game.Picture("letter");
    // Tapped twice to show that the prize is paid once: 300 more, not 600, both in the game and in
    // the server's record.
    game.DoubleTap("T_HERE_IS_YOUR_REWARD", "T_COLLECT");
    game.SeeNo("T_HERE_IS_YOUR_REWARD");
    EXPECT_EQ(gc()->GetGameInfo().GetResource(0), rubies + 300);
    EXPECT_EQ(game.Record().resources.at(0), rubies + 300);
}
} // namespace
