/*
 * Ranks alliances by the skulls their members have brought in and pays out prizes when a crusade
 * is over. The same standings serve the running tournament and its end. Settling compares the
 * season in the world's state with the present one; when a crusade has ended it stores the
 * standings, mails prizes from those rows and only then sets the members' skulls to zero.
 */
#include "server/rules/events/Crusade.h"

#include <algorithm>
#include <utility>

#include "server/rules/Mail.h"
#include "server/rules/Stock.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

int Skulls(const Alliance& alliance)
{
    int skulls = 0;
    for (const auto& [userId, member] : alliance.members)
        skulls += member.skulls;
    return skulls;
}

const Json& Prize(const GameData& data, int64_t place)
{
    // The first band that reaches the place wins, so bands must be listed from the top: with bands
    // up to 1, 3 and 10, place 2 gets the second. Places after the last band get null, and so no
    // prize.
    static const Json none;
    for (const Json& band : Items(data.Rule("crusade"), "contestRewards"))
        if (place <= Int(band, "toPlace"))
            return band;
    return none;
}

/// By how much a member's prize is multiplied: it grows with what he has brought in.
double Multiplier(const GameData& data, int skulls)
{
    // The last step reached counts, so steps must rise: with 0.5 from 10 skulls and 1 from 100, a
    // member with 40 gets 0.5, and one with 5 gets 0.
    double multiplier = 0;
    for (const Json& step : Items(data.Rule("crusade"), "multipliers"))
        if (skulls >= Int(step, "minResource"))
            multiplier = Number(step, "multiplier", 1);
    return multiplier;
}

/// The most diligent first.
Json Crew(Turn& turn, const Alliance& alliance)
{
    // Sorted by falling skulls; members with equal skulls keep the alliance's order. Those the
    // world doesn't find are left out.
    std::multimap<int, const Player*, std::greater<>> bySkulls;
    for (const auto& [userId, member] : alliance.members)
        if (const Player* player = turn.game.world.Find(userId))
            bySkulls.emplace(member.skulls, player);
    Json crew = Array();
    for (const auto& [skulls, player] : bySkulls)
        Append(crew, Object({{"id", player->id},
                             {"villageCaption", player->caption},
                             {"skulls", skulls},
                             {"multiplier", Multiplier(turn.game.data, skulls)}}));
    return crew;
}

/// Posts the prizes of an alliance to its members who have brought in anything.
void PostPrizes(Turn& turn, const Json& row)
{
    for (const Json& member : Items(row, "crew"))
    {
        // Read anew for each member, since the amounts are multiplied in place.
        Amounts prize = ReadAmounts(Get(row, "reward"));
        if (prize.empty() || Int(member, "skulls") <= 0)
            continue;
        // Fractions are cut off: 15 times 0.5 gives 7.
        for (auto& [resource, amount] : prize)
            amount = static_cast<int64_t>(static_cast<double>(amount) * Number(member, "multiplier", 1));
        // The result of `Find` is used unchecked: `Crew` lists only players it has found, and the
        // rows must be fresh from it.
        Post(turn, *turn.game.world.Find(Text(member, "id")), "crusadeTournamentResult",
             Object({{"data", Object({{"place", Int(row, "place")}, {"rewardIcon", Int(row, "rewardIcon")}})},
                     {"reward", AmountsJson(prize)}}));
    }
}

} // namespace

int TournamentResource(const GameData& data)
{
    const Json& event = Get(Get(EventOfType(data, "crusade"), "data"), "crusadeEvent");
    return static_cast<int>(Int(Get(event, "tournament"), "tournamentResource", -1));
}

int SkullsOf(const Turn& turn, const Player& player)
{
    // What a player still holds from an earlier crusade doesn't count, so his own start must match
    // the world's.
    const bool isRunning = player.crusade.eventStart == turn.game.world.crusade;
    return isRunning ? static_cast<int>(Held(player, TournamentResource(turn.game.data))) : 0;
}

Json CrusadeStandings(Turn& turn)
{
    std::vector<const Alliance*> ranking; // of those that take part
    for (const auto& [id, alliance] : turn.game.world.alliances)
        if (Skulls(alliance) > 0)
            ranking.push_back(&alliance);
    // Alliances with equal skulls keep the order of the world's map and still get different
    // places.
    std::ranges::stable_sort(ranking, std::greater(), [](const Alliance* alliance) { return Skulls(*alliance); });

    Json rows = Array();
    for (const Alliance* alliance : ranking)
    {
        // The row isn't appended yet, so the size plus one is its place, from 1.
        const Json& prize = Prize(turn.game.data, rows.Size() + 1);
        Append(rows, Object({{"place", rows.Size() + 1},
                             {"allianceId", std::atoll(alliance->id.c_str())},
                             {"title", alliance->title},
                             {"icon", alliance->icon},
                             {"skulls", Skulls(*alliance)},
                             {"members", alliance->members.size()},
                             {"crew", Crew(turn, *alliance)},
                             {"rewardIcon", Int(prize, "icon")},
                             {"reward", Get(prize, "rewards")}}));
    }
    return rows;
}

void SettleCrusade(Turn& turn)
{
    World& world = turn.game.world;
    const Interval season = CurrentEventInterval(turn.now);
    const int64_t running = IsRunning(season, turn.now) ? season.start : 0;
    // The new season is stored even on an early return. A last value of 0 means that no crusade
    // was open, so there is nothing to close.
    if (const int64_t last = std::exchange(world.crusade, running); last == 0 || last == running)
        return;
    // Must come before the skulls are zeroed, as both the ranking and the multipliers are made
    // from them.
    world.lastCrusade = CrusadeStandings(turn);
    for (const Json& row : Items(world.lastCrusade))
        PostPrizes(turn, row);
    for (auto& [id, alliance] : world.alliances)
        for (auto& [userId, member] : alliance.members)
            member.skulls = 0;
}

} // namespace server
