/*
 * Answers the calls that show players and alliances to each other: rankings, league tables and a
 * visit to another village. The paged rankings choose and order their entries first, then hand
 * them to Page, which cuts out the window asked for and gives each row its place. MyLeague instead
 * lists one whole league, with places counted inside it. VisitVillage builds a picture of another
 * player, after settling that player.
 */
#include "server/calls/Calls.h"

#include <algorithm>

#include "server/Calendar.h"
#include "server/calls/BattleShapes.h"
#include "server/calls/Shapes.h"
#include "server/rules/Leagues.h"
#include "server/rules/Prices.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

/// The rows from "offset" on, at most "limit": after the last place comes an empty page.
template <class Item, class Row>
Json Page(const Json& args, const std::vector<Item>& items, Row row)
{
    // Signed, so that it can be compared with offsets and limits from the client, which may be
    // negative.
    const auto count = static_cast<int64_t>(items.size());
    // A negative offset starts at the first row, and one past the end is pulled back to count,
    // which leaves the loop nothing to do.
    const int64_t begin = std::clamp<int64_t>(Int(args, "offset"), 0, count);
    // With 250 items, offset 200 and the default limit of 100, the page runs from 200 up to 250. A
    // negative limit counts as 0.
    const int64_t end = std::min(count, begin + std::max<int64_t>(Int(args, "limit", 100), 0));
    Json rows = Array();
    // The row gets its place in the whole ranking, not on the page: index 200 is place 201.
    for (int64_t i = begin; i < end; ++i)
        Append(rows, row(items[static_cast<size_t>(i)], static_cast<int>(i) + 1));
    return rows;
}

/// Those who have won medals in the legendary league, the most first.
Json MedalTop(Turn& turn)
{
    const int medals = static_cast<int>(Int(turn.game.data.Rule("userPvpLeague"), "legendaryResourceId"));
    // Pointers into the world's players, so that sorting doesn't copy whole players.
    std::vector<const Player*> players;
    for (const auto& [id, player] : turn.game.world.players)
        if (Held(player, medals) > 0)
            players.push_back(&player);
    // Players with equally many medals keep the order of the world's list, so ties don't change
    // places between one page and the next.
    std::ranges::stable_sort(players, std::greater(), [&](const Player* player) { return Held(*player, medals); });
    return Object({{"result", Page(turn.args, players, [&](const Player* player, int place) {
                        Json row = TopRow(turn, *player, place);
                        Set(row, "value", ToJson(Held(*player, medals)));
                        return row;
                    })}});
}

Json GetTop(Turn& turn)
{
    // Just this one name ranks by medals; any other "top" gets the general ranking.
    if (Text(turn.args, "top") == "userLeagueScore")
        return MedalTop(turn);
    return Object({{"result", Page(turn.args, BestPlayers(turn.game.world),
                                   [&](const Player* player, int place) { return TopRow(turn, *player, place); })}});
}

/// A page of the alliances' ranking, of now or of the week before.
Json AlliancePage(const Turn& turn, const Json& ranking)
{
    // Pointers into the ranking, so that only the rows on the page are copied. A temporary passed
    // as ranking still lives until this function has returned.
    std::vector<const Json*> rows;
    for (const Json& row : Items(ranking))
        rows.push_back(&row);
    return Object({{"result", Page(turn.args, rows, [](const Json* row, int) { return Copy(*row); })}});
}

// The table of the league that the player's score falls into.
Json MyLeague(Turn& turn)
{
    const int league = LeagueOf(turn.game.data, turn.player.pvpScore);
    Json top = Array();
    int place = 0;
    int myPlace = 0;
    for (const Player* player : BestPlayers(turn.game.world))
    {
        // Skipped players don't raise the place: someone seventh in the world with only two league
        // mates ahead is third here.
        if (LeagueOf(turn.game.data, player->pvpScore) != league)
            continue;
        Append(top, LeagueRow(turn, *player, ++place));
        if (player == &turn.player)
            myPlace = place;
    }
    return Object({{"leagueTypeId", league},
                   {"myPlace", myPlace},
                   {"seasonCalculationIsActive", turn.now >= CurrentEventInterval(turn.now).end},
                   {"seasonInfo", SeasonJson(turn.now)},
                   {"top", std::move(top)}});
}

// Writes each amount as a record of its own with "id" and "amount".
Json ResourceList(const Amounts& amounts)
{
    return Array(amounts, [](const auto& part) { return Object({{"id", part.first}, {"amount", part.second}}); });
}

/// How full a building looks to other players, from 0 to 1; 0 for one that holds nothing.
double FillOf(const GameData& data, const Player& owner, const Building& building, int64_t now)
{
    // Null when the data has no such level; the building then counts as holding nothing.
    const BuildingLevel* level = data.BuildingStep(building.typeId, building.level);
    double fill = 0;
    if (level && level->production && level->production->capacity > 0)
        fill = static_cast<double>(VolumeNow(data, building, now)) / static_cast<double>(level->production->capacity);
    // A store is judged by the owner's whole stock against the owner's whole capacity: 300 held
    // with room for 1200 gives 0.25 in every store of that resource. When a building stores
    // several resources, the fullest counts.
    for (const auto& [resource, capacity] : level ? level->capacity : Amounts())
        if (const int64_t room = Capacity(data, owner, resource); room > 0)
            fill = std::max(fill, static_cast<double>(Held(owner, resource)) / static_cast<double>(room));
    // The stock may exceed the capacity, so the result is cut to 1.
    return std::min(fill, 1.0);
}

Json VisitVillage(Turn& turn)
{
    // An unknown id is answered with an error code the client can read, not with a refusal.
    Player* other = turn.game.world.Find(Text(turn.args, "userId"));
    if (!other)
        return Object({{"error", "USER_NOT_FOUND"}});
    // Comes before anything is read from the other player, so the answer shows the state that
    // settling leaves.
    SettleOther(turn, *other);
    Json user = SideJson(turn, *other);
    Add(user, "experience", ToJson(other->experience));
    Add(user, "protectionExpireTime", ToJson(other->protectedUntil));
    Add(user, "resource", ResourceList(other->resources));
    Json tasks = Array();
    // The id is the key of the map, so it is added to each record before the tasks become a plain
    // list.
    for (const auto& [id, task] : other->tasks)
    {
        Json record = ToJson(task);
        Add(record, "id", ToJson(id));
        Append(tasks, std::move(record));
    }
    return Object({{"userId", other->id},
                   {"user", std::move(user)},
                   {"building", Array(other->buildings,
                                      [&](const Building& building) {
                                          Json record = BuildingJson(turn.game.data, building, turn.now);
                                          Add(record, "storageFill",
                                              ToJson(FillOf(turn.game.data, *other, building, turn.now)));
                                          return record;
                                      })},
                   {"perkTasks", std::move(tasks)}});
}

} // namespace

// This week's and last week's alliance tables share AlliancePage and differ only in their source.
// The tourney's end is the start of the week plus 604800 seconds, which is seven days.
void AddTopCalls(CallTable& table)
{
    table.calls.insert({
        {"getTop", GetTop},
        {"getAllianceTop", [](Turn& turn) { return AlliancePage(turn, AllianceRanking(turn)); }},
        {"getLastWeekAllianceTop", [](Turn& turn) { return AlliancePage(turn, turn.game.world.lastWeek); }},
        {"getAllianceTourneyEndDate", [](Turn& turn) { return ToJson(WeekStart(turn.now) + 7 * 24 * 3600); }},
        {"league_myTop", MyLeague},
        {"league_legendaryTop", [](Turn& turn) { return BestOfAll(turn, 100, LegendaryLeague(turn.game.data)); }},
        {"league_previousWinners", LastWinners},
        {"getUserVillage", VisitVillage},
    });
}

} // namespace server
