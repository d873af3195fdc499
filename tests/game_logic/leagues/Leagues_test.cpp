#include "common/utils/JsonHelper.h"
#include "engine/base/Geometry.h"
#include "game_logic/leagues/CitadelTournamentManager.h"
#include "game_logic/leagues/LeaguesManager.h"
#include "game_logic/mail/MessageManager.h"
#include "server/rules/Mail.h"
#include "tests/support/SignalLog.h"
#include "tests/support/driver/Driver.h"

namespace
{
Driver::Change Score(int64_t score)
{
    return [score](server::Turn& turn) { turn.player.pvpScore = score; };
}

void EndSeason(Driver& game)
{
    game.Skip(std::chrono::seconds(gc()->GetTimeLeft(Leagues().GetSeasonEndTimestamp()) + 1));
}

/// The server closes a season with the first call of the next.
void StartSeason(Driver& game)
{
    game.Skip(1h);
    Mail().GetNotices();
    game.Settle();
}
} // namespace

TEST(Leagues, APlayerClimbsAndEndsASeasonAsALegend)
{
    Driver game("grown", Score(450));
    Leagues().ResetLeagueChangeInfo();
    const int64_t medals = gc()->GetGameInfo().GetResource(Leagues().GetMedalResourceId());
    const LeagueInfo& info = Leagues().GetLeagueInfo();
    EXPECT_EQ(Leagues().GetLeagueLongName(info.leagueTypeId), "Silver League");
    EXPECT_EQ(info.top.at(size_t(info.myPlace - 1)).userId, game.PlayerId());
    EXPECT_EQ(Leagues().GetWinnersInfo().size(), 3u);
    EXPECT_TRUE(Leagues().IsSeasonActive());

    game.OnServer(Score(3000));
    Leagues().RequestLeaguesInfo();
    game.Settle();
    EXPECT_TRUE(Leagues().IsInLegendaryLeague());
    EXPECT_EQ(Leagues().GetLeagueChangeInfo().fromTypeId, 3);
    EXPECT_EQ(game.Sent("league_legendaryTop").size(), 1u);
    EXPECT_EQ(game.Sent("league_previousWinners").size(), 1u);
    Leagues().ResetLeagueChangeInfo();

    EndSeason(game);
    EXPECT_FALSE(Leagues().IsSeasonActive() || Leagues().GetSeasonResult().isSet);
    StartSeason(game);
    EXPECT_TRUE(Leagues().IsSeasonActive());
    EXPECT_EQ(Leagues().GetSeasonResult().place, 1);
    EXPECT_EQ(Leagues().GetSeasonResult().reward, (CostPair{Leagues().GetMedalResourceId(), 100}));
    Leagues().ResetLeagueSeasonResult();
    Mail().GetNotices();
    game.Settle();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(Leagues().GetMedalResourceId()), medals + 100);
    EXPECT_FALSE(Leagues().GetSeasonResult().isSet || Leagues().IsLeagueChanged());

    game.OnServer(Score(0));
    EXPECT_EQ(game.AddPlayer().Call("league_previousWinners")[0]["pvpScore"].GetInt(), 3000) << "not today's";
}

TEST(Leagues, ANewSeasonComesAlsoToWhomNobodyTells)
{
    Driver game("grown", Score(450));
    const int64_t end = Leagues().GetSeasonEndTimestamp();
    EndSeason(game);
    game.Skip(1h);
    EXPECT_TRUE(Leagues().IsSeasonActive());
    EXPECT_GT(Leagues().GetSeasonEndTimestamp(), end);
    EXPECT_EQ(Leagues().GetWinnersInfo().size(), 3u);
}

TEST(Leagues, APlayerWithoutOneGetsAResultAllTheSame)
{
    Driver game("beginner", Score(0));
    EXPECT_TRUE(Leagues().GetLeagueInfo().top.empty());
    const int64_t end = Leagues().GetSeasonEndTimestamp();
    game.server.Push("league.seasonStart", R"({"timestampEnd":5})");
    game.Settle();
    EXPECT_EQ(Leagues().GetSeasonEndTimestamp(), end) << "no new season while one runs";
    EndSeason(game);
    EXPECT_TRUE(Leagues().GetSeasonResult().isSet);
    EXPECT_EQ(Leagues().GetSeasonResult().season, Leagues().GetLeagueInfo().seasonTitle);
}

TEST(Leagues, OnlyTheNewestChangeIsKept)
{
    Driver game({.start = false});
    game.OnServer([](server::Turn& turn) {
        for (const int league : {1, 3, 2})
        {
            server::Post(turn, turn.player, "pvpLeagueSeasonChange", server::Object({{"currentTypeId", league}}));
            turn.player.notices.back().ts = league;
        }
    });
    game.ComeHome();
    EXPECT_EQ(Leagues().GetLeagueChangeInfo().currentTypeId, 3);
    EXPECT_EQ(std::ranges::count(game.Record().notices, "pvpLeagueSeasonChange", &server::Notice::type), 1);
}

TEST(Leagues, ListsAndLooks)
{
    Driver game;
    game.server.SetAnswer("league_myTop",
                          R"({"leagueTypeId":6,"top":[{"pvpScore":1000},{},{"pvpScore":999},{"pvpScore":5}]})");
    Leagues().RequestLeaguesInfo();
    game.Settle();
    std::vector<bool> marks;
    for (const LeagueMember& member : Leagues().GetLeagueInfo().top)
        marks.push_back(member.isSeparator);
    EXPECT_EQ(marks, (std::vector{false, false, true, false, false}));

    for (const auto& [id, league] : Leagues().GetLeaguesParameters())
    {
        EXPECT_TRUE(Leagues().GetLeagueBigIcon(id) && Leagues().GetLeagueSmallIcon(id) &&
                    Leagues().GetLeagueDivisionMark(id));
        EXPECT_NE(Leagues().GetLeagueName(id), "");
        EXPECT_EQ(Leagues().GetLeagueDivision(id).empty(), league.division == 0);
    }
    EXPECT_TRUE(Leagues().GetLeagueBigIcon(0) && Leagues().GetLeagueSmallIcon(99) && !Leagues().GetLeagueBigIcon(99));

    Leagues().OnGotLibData(JsonHelper::FromString(R"({"rule":{"userPvpLeague":{"league":[
        {"typeId":20,"name":0},{"typeId":21,"name":9},{"typeId":22,"name":-1}]}}})"));
    for (const int id : {20, 21, 22, 99})
        EXPECT_EQ(Leagues().GetDivisionColor(id), (engine::Color3B{0, 0, 0}));
    EXPECT_EQ(Leagues().GetDivisionColor(1), (engine::Color3B{236, 201, 131}));
}

TEST(CitadelTournament, StandingsResultsAndTheirRewards)
{
    const auto earn = [](int stars) {
        return [stars](server::Turn& turn) {
            turn.game.world.AllianceOf(turn.player)->members[turn.player.id].citadelStars = stars;
        };
    };
    Driver game("grown", earn(17));
    CitadelTournamentManager& tournament = *Sl::Get<CitadelTournamentManager>();
    SignalLog summaries(tournament.GetTournamentDataSignal());
    SignalLog rankings(tournament.GetTournamentRatingSignal());
    tournament.RequestTournamentData(0);
    tournament.RequestTournamentData(1);
    game.Settle();
    EXPECT_EQ(summaries.TakeCount(), 1u);
    EXPECT_EQ(rankings.TakeCount(), 2u);
    EXPECT_EQ(tournament.GetTournamentData().myStars, 17);
    EXPECT_EQ(tournament.GetTournamentData().top.size(), 3u);

    ASSERT_TRUE(tournament.RequestScoresData());
    game.Settle();
    EXPECT_EQ(tournament.GetScores().starsByUser.at(game.PlayerId()), 17);

    // Two results whose tops are asked for together, and a third that the server doesn't know.
    EndSeason(game);
    StartSeason(game);
    const auto first = tournament.GetTournamentLastNotice();
    ASSERT_TRUE(first && first->allianceWin);
    game.OnServer(earn(14));
    EndSeason(game);
    StartSeason(game);
    const auto second = tournament.GetTournamentLastNotice();
    const auto unknown = std::make_shared<CitadelTournamentNoticeData>();
    for (const auto& notice : {first, unknown, second, second})
        tournament.RequestTournamentNoticeTop(notice);
    EXPECT_EQ(game.Sent("citadel_tournamentResult").size(), 3u);
    EXPECT_GE(first->top.at(0).value, 17);
    EXPECT_EQ(second->top.at(0).value, 14);
    EXPECT_FALSE(unknown->topLoaded);

    const Gift prize = second->reward.at(0);
    const int64_t before = gc()->GetGameInfo().GetResource(prize.id);
    tournament.ConsumeTournamentRewards(second);
    game.Settle();
    EXPECT_EQ(gc()->GetGameInfo().GetResource(prize.id), before + prize.amount);
    ASSERT_TRUE(tournament.CanShowReward()); // the older one is next
    EXPECT_EQ(tournament.GetTournamentLastNotice()->id, first->id);
    tournament.ConsumeTournamentRewards(first);
    EXPECT_FALSE(tournament.CanShowReward());
}
