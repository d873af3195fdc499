#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/MessageManager.h"
#include "server/rules/Mail.h"
#include "tests/play/shop/Shopping.h"

namespace
{
PLAY_ON_BOTH_SCREENS(Ratings);

/// Many villages of all scores, and the player among them.
Driver::Change Among(int64_t score)
{
    return [score](server::Turn& turn) {
        turn.player.pvpScore = score;
        turn.player.league = -1;
        for (int i = 0; i < 200; ++i)
        {
            server::Player& other = turn.game.world.players[std::to_string(5000 + i)];
            other.id = std::to_string(5000 + i);
            other.caption = "Village " + std::to_string(i + 1);
            other.pvpScore = 20 + i * 20;
            other.attackIndex = i % 17;
            other.resources[27] = i % 3 ? 0 : i;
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
    game.Back();
    game.Back();
    game.SeeNo("RatingsDialog");
}
} // namespace
