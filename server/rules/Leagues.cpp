#include "server/rules/Leagues.h"

#include <algorithm>

#include "server/Calendar.h"
#include "server/calls/Shapes.h"
#include "server/rules/Alliances.h"
#include "server/rules/Mail.h"
#include "server/rules/Neighbours.h"
#include "server/rules/Stock.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

constexpr size_t c_winners = 3; // of a season

/// Of a list of prizes by place, whose last is for all further places.
const Json& PrizeFor(const Items& prizes, int place)
{
    static const Json none;
    const auto count = prizes.end() - prizes.begin();
    return count ? prizes.begin()[std::min<std::ptrdiff_t>(place, count) - 1] : none;
}

/// The best alliances' members get rubies, if they have helped. All begin the next week with nothing.
void CloseWeek(Turn& turn)
{
    World& world = turn.game.world;
    const Items prizes(turn.game.data.Rule("allianceTopWeeklyRewards"));
    const int64_t least = AsInt(turn.game.data.Rule("allianceTopUserMinPvpStars"));
    world.lastWeek = AllianceRanking(turn);
    const Json* prize = prizes.begin();
    for (const Json& row : Items(world.lastWeek))
    {
        Alliance& alliance = world.alliances.at(Text(row, "allianceId"));
        const int64_t rubies = prize != prizes.end() ? AsInt(*prize++) : 0;
        for (auto& [userId, member] : alliance.members)
        {
            Player* player = world.Find(userId);
            if (rubies > 0 && player && !player->unplayed && member.starsWeekly >= least)
                Post(turn, *player, "noticeRewardExtended",
                     Object({{"needFarm", true},
                             {"userInfo", Object({{"villageCaption", InLanguageOf(*player, "The clans' week")}})},
                             {"reward", AmountsJson({{Resource::c_premium, rubies}})}}));
            member.helpWeekly = member.receivedWeekly = member.starsWeekly = 0;
        }
        PushRecord(turn, alliance, "alliance.changed", {});
    }
}

void CloseSeason(Turn& turn, int64_t start)
{
    turn.game.world.lastWinners = BestOfAll(turn, c_winners);
    const Json& rules = turn.game.data.Rule("userPvpLeague");
    std::map<int, int> places; // given so far, by league
    for (Player* player : BestPlayers(turn.game.world))
    {
        const int league = LeagueOf(turn.game.data, player->pvpScore);
        if (league == 0)
            continue;
        const int place = ++places[league];
        Json body =
            Object({{"leagueTypeId", league}, {"place", place}, {"season", Get(SeasonJson(start), "seasonTitle")}});
        if (league == LegendaryLeague(turn.game.data))
        {
            const Amounts medals{{static_cast<int>(Int(rules, "legendaryResourceId")),
                                  AsInt(PrizeFor(Items(rules, "legendaryRewards"), place))}};
            Give(*player, medals);
            Add(body, "reward", AmountsJson(medals));
        }
        Post(turn, *player, "pvpLeagueSeasonEnd", std::move(body));
    }
}

/// What a place in the citadel's tournament gives; null for nothing.
const Json& TournamentPrize(const Json& rules, int place)
{
    static const Json none;
    for (const Json& prize : Items(rules, "tournamentRewards"))
        if (Int(prize, "fromPlace") <= place && place <= Int(prize, "toPlace"))
            return Get(prize, "rewards");
    return none;
}

/// Everybody who has won a star gets a letter, and a reward if he and his alliance have won enough of them.
void CloseTournament(Turn& turn, int64_t start)
{
    World& world = turn.game.world;
    const Json& event = EventOfType(turn.game.data, "bastion");
    const Json& rules = Get(Get(event, "data"), "tourney");
    const int64_t least = Int(rules, "userMinStars", 1);
    Json top = Array();
    for (const auto& [stars, alliance] : CitadelRanking(world))
    {
        const int place = static_cast<int>(top.Size()) + 1;
        Append(top, CitadelRow(*alliance, place, stars));
        const Json& prize = TournamentPrize(rules, place);
        const bool hasWon = prize.IsObject() && stars >= Int(rules, "allianceMinStars");
        for (auto& [userId, member] : alliance->members)
        {
            const int own = std::exchange(member.citadelStars, 0);
            Player* player = world.Find(userId);
            if (!player || own == 0)
                continue;
            Json data = Object({{"tourneyId", start},
                                {"promoId", Int(event, "id")},
                                {"allianceId", alliance->id},
                                {"place", place},
                                {"userStars", own},
                                {"allianceWin", hasWon},
                                {"minRewardStars", least}});
            Post(turn, *player, "fairTournamentResult",
                 Object({{"data", std::move(data)}, {"reward", hasWon && own >= least ? Copy(prize) : Object()}}));
        }
    }
    world.citadelTops[std::to_string(start)] = std::move(top);
}

} // namespace

std::vector<Player*> BestPlayers(World& world)
{
    std::vector<Player*> players;
    for (auto& [id, player] : world.players)
        players.push_back(&player);
    std::ranges::stable_sort(players, std::greater(), &Player::pvpScore);
    return players;
}

Json LeagueRow(Turn& turn, const Player& player, int place)
{
    Json row = TopRow(turn, player, place);
    Add(row, "diff", Json(0));
    Add(row, "attackWins", ToJson(player.attacksWon));
    Add(row, "defenseWins", ToJson(player.defencesWon));
    return row;
}

Json BestOfAll(Turn& turn, size_t count, int league)
{
    Json top = Array();
    for (const Player* player : BestPlayers(turn.game.world))
        if (top.Size() < count && (league == 0 || LeagueOf(turn.game.data, player->pvpScore) == league))
            Append(top, LeagueRow(turn, *player, static_cast<int>(top.Size()) + 1));
    return top;
}

Json LastWinners(Turn& turn)
{
    const Json& winners = turn.game.world.lastWinners;
    return winners.Empty() ? BestOfAll(turn, c_winners) : Copy(winners);
}

Json AllianceRanking(Turn& turn)
{
    std::vector<Json> records;
    for (const auto& [id, alliance] : turn.game.world.alliances)
        records.push_back(AllianceJson(turn, alliance));
    std::ranges::stable_sort(records, std::greater(), [](const Json& record) { return Int(record, "pvpScore"); });
    Json rows = Array();
    for (const Json& record : records)
        Append(rows, Object({{"allianceId", Get(record, "id")},
                             {"title", Get(record, "title")},
                             {"place", rows.Size() + 1},
                             {"value", Get(record, "pvpScore")},
                             {"membersCount", Get(record, "membersCount")},
                             {"icon", Get(record, "icon")}}));
    return rows;
}

std::vector<std::pair<int, Alliance*>> CitadelRanking(World& world)
{
    std::vector<std::pair<int, Alliance*>> ranking;
    for (auto& [id, alliance] : world.alliances)
    {
        int stars = 0;
        for (const auto& [userId, member] : alliance.members)
            stars += member.citadelStars;
        ranking.emplace_back(stars, &alliance);
    }
    std::stable_sort(ranking.begin(), ranking.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
    return ranking;
}

Json CitadelRow(const Alliance& alliance, int64_t place, int stars)
{
    return Object({{"allianceId", alliance.id},
                   {"title", alliance.title},
                   {"place", place},
                   {"icon", alliance.icon},
                   {"value", stars}});
}

Json SeasonJson(int64_t now)
{
    constexpr int64_t c_firstSeason = 1767225600; // 1 January 2026
    constexpr int64_t c_names = 6;
    const Interval season = CurrentEventInterval(now);
    const int64_t number = std::max<int64_t>(season.start - c_firstSeason, 0) / (season.end - season.start) + 1;
    return Object({{"timestampStart", season.start},
                   {"timestampEnd", season.end},
                   {"seasonTitle", "T_SEASON_" + std::to_string((number - 1) % c_names + 1)}});
}

Amounts LeagueBonus(const Turn& turn, int destruction)
{
    const Json& rules = turn.game.data.Rule("userPvpLeague");
    const int64_t whole = std::max<int64_t>(Int(rules, "rewardDestructionThreshold"), 1);
    Amounts bonus;
    for (const Json& league : Items(rules, "league"))
        if (Int(league, "typeId") == LeagueOf(turn.game.data, turn.player.pvpScore))
            bonus = ReadAmounts(Get(league, "bonus"));
    for (auto& [resource, amount] : bonus)
        amount = amount * std::min<int64_t>(destruction, whole) / whole;
    return bonus;
}

void SettleLeagues(Turn& turn)
{
    World& world = turn.game.world;
    const int64_t week = WeekStart(turn.now);
    if (const int64_t last = std::exchange(world.week, week); last != 0 && last < week)
        CloseWeek(turn);

    const int64_t season = CurrentEventInterval(turn.now).start;
    if (const int64_t last = std::exchange(world.season, season); last != 0 && last < season)
    {
        CloseSeason(turn, last);
        CloseTournament(turn, last);
        turn.game.push({}, "league.seasonStart", SeasonJson(turn.now));
    }

    const int league = LeagueOf(turn.game.data, turn.player.pvpScore);
    if (const int last = std::exchange(turn.player.league, league); last >= 0 && last != league)
        Post(turn, turn.player, "pvpLeagueSeasonChange", Object({{"fromTypeId", last}, {"currentTypeId", league}}));
}

} // namespace server
