#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "game_logic/mail/MessageManager.h"
#include "tests/play/citadel/Citadel.h"

namespace
{
ON_BOTH_SCREENS(Tournament);

Driver::Change Stars(int own)
{
    return [own](server::Turn& turn) {
        turn.game.world.AllianceOf(turn.player)->members.at(turn.player.id).citadelStars = own;
    };
}

TEST_P(Tournament, ShowsThePrizesAndTheStandings)
{
    Driver game({.player = "largest", .prepare = Stars(12), .screen = GetParam()});
    game.TapBuilding(c_gate);
    game.Tap("CitadelDialog", "T_TOURNEY");
    game.See("CitadelTournament", "12");
    game.Picture("panel");
    game.Tap("CitadelTournament", "m_nodeSilver");
    game.Picture("tooltip");

    game.Tap("CitadelTournament", "m_buttonRating");
    game.Picture("members");
    game.Tap("CitadelRatingDialog", "T_TOURNEY");
    game.See("CitadelRatingItem");
    game.Picture("clans");
    game.Wait(11s); // the list is fetched anew
    game.See("CitadelRatingItem");
    game.Back();
    game.Tap("CitadelTournament", "m_buttonMove");
    game.See("EvilCitadelDialog");
}

TEST_P(Tournament, EndsWithALetter)
{
    for (const int stars : {40, 2})
    {
        Driver game({.player = "grown", .prepare = Stars(stars), .screen = GetParam()});
        auto& tournament = *Sl::Get<CitadelTournamentManager>();
        game.Skip(Driver::Seconds(Citadel().GetTimeLeft() + 3600));
        Mail().GetNotices();
        game.Until([&] { return tournament.CanShowReward(); });
        game.Tap("m_menuMessageControl");
        game.Tap("MessageDialog", "T_POST");
        game.ScrollTo("TableViewExtended", "T_CITADEL_REWARD_MESSAGE");
        game.Tap("T_CITADEL_REWARD_MESSAGE", "T_COLLECT");
        game.SeeNo("MessageDialog");
        EXPECT_FALSE(tournament.CanShowReward());
        game.Wait(4s);
        game.Picture(stars > 2 ? "reward" : "few-stars");
        if (stars > 2)
        {
            game.Tap("T_RATINGS");
            game.See("CitadelRatingItem");
            game.Picture("result");
            game.Back();
        }
        game.Tap("m_buttonReward");
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

/// What the tournament's tab, or the whole window, shows to those who can't take part.
TEST_P(Tournament, StandsBackForThoseWhoLackSomething)
{
    const struct
    {
        const char* name;
        const char* player;
        Driver::Change prepare;
        const char* text;
    } cases[] = {
        {"low-castle", "beginner", {}, "T_CITADEL_OF_EVIL"},
        {"no-clan", "grown",
         [](server::Turn& turn) {
             turn.game.world.AllianceOf(turn.player)->members.erase(turn.player.id);
             turn.player.allianceId.clear();
         },
         "T_NEED_ALLIANCE_FOR_TOURNAMENT"},
        {"few-members", "grown",
         [](server::Turn& turn) {
             std::erase_if(turn.game.world.AllianceOf(turn.player)->members,
                           [&](const auto& member) { return member.first != turn.player.id; });
         },
         "T_INVITE"},
        {"few-stars", "grown",
         [](server::Turn& turn) {
             for (auto& [id, member] : turn.game.world.AllianceOf(turn.player)->members)
                 member.citadelStars = 1;
         },
         "m_labelClanTokens"},
    };
    for (const auto& one : cases)
    {
        Driver game({.player = one.player, .prepare = one.prepare, .screen = GetParam()});
        CitadelDialog::ShowDialog(CitadelDialog::c_tournamentTab);
        game.See(one.text);
        game.Wait(4s);
        game.Picture(one.name);
        game.Back();
        game.Until([&] { return !game.Sees("CitadelDialog") && !game.Sees("CitadelGatesNoLvl"); });
    }
}
} // namespace
