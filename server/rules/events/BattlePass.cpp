/*
 * Keeps a player's battle pass in step with the season: points, tasks, the rewards they unlock and
 * a bank that saves part of the loot. The turn comes first, as it ends an old season, drops
 * yesterday's tasks and notes the castle level that the task, track and bank lookups then go by.
 * Points, the bank's level and the gold pass are ordinary resources in the player's stock, so the
 * queries read them from there.
 */
#include "server/rules/events/BattlePass.h"

#include <algorithm>
#include <utility>

#include "schemas/battlePass_generated.h"
#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/rules/Mail.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

/// Null for a castle level that takes no part.
const Lib::BattlePass::Tasks* TasksAt(const GameData& data, int castle)
{
    // LookupByKey wants an exact castle level, and when several events have tasks for it the last
    // one listed counts.
    const Lib::BattlePass::Tasks* found = nullptr;
    for (const auto* event : OrEmpty(data.battlePass->events()))
        if (const auto* tasks = OrEmpty(event->tasks()).LookupByKey(castle))
            found = tasks;
    return found;
}

const Lib::BattlePass::Tasks& TasksOf(const Turn& turn)
{
    // Goes by the castle level noted for the season, not by today's, so the tasks stay the same
    // when the castle grows.
    return OrEmpty(TasksAt(turn.game.data, turn.player.passCastle));
}

void Forget(Turn& turn, const flatbuffers::Vector<int32_t>* tasks)
{
    for (const int id : OrEmpty(tasks))
        turn.player.tasks.erase(id);
}

void EndPass(Turn& turn)
{
    Player& player = turn.player;
    // The bank is posted before it is cleared below, and an empty one sends no mail.
    if (!player.passBank.empty())
        Post(turn, player, "battlePassBank", Object({{"reward", AmountsJson(player.passBank)}}));
    // Tasks are looked up by `passCastle`, so they must be forgotten before it is set to 0.
    Forget(turn, TasksOf(turn).daily());
    Forget(turn, TasksOf(turn).common());
    player.passCastle = 0;
    player.passBank.clear();
    player.passRewards.clear();
    // Points, bank level and gold pass leave the stock here only if this list names their
    // resources.
    for (const int id : OrEmpty(turn.game.data.battlePass->cleanResources()))
        player.resources.erase(id);
}

} // namespace

int64_t PassPoints(const Turn& turn)
{
    const int id = turn.game.data.battlePass->eventResource();
    return id > 0 ? Held(turn.player, id) : 0;
}

void AddPassPoints(Turn& turn, int64_t points)
{
    if (const int id = turn.game.data.battlePass->eventResource(); id > 0 && points > 0)
        Give(turn.player, {{id, points}});
}

int64_t NextPassStation(const Turn& turn)
{
    // The last track that starts at or below his level wins, so the data must list them in rising
    // order: of tracks from 3, 6 and 9, level 7 gets that from 6.
    const Lib::BattlePass::Rewards* track = nullptr; // the one from his castle level on
    for (const auto* event : OrEmpty(turn.game.data.battlePass->events()))
        for (const auto* candidate : OrEmpty(event->rewards()))
            if (candidate->th() <= turn.player.passCastle)
                track = candidate;
    for (const auto* station : OrEmpty(OrEmpty(track).rewards()))
        if (station->points() > PassPoints(turn))
            return station->points();
    return 0;
}

std::optional<bool> HasEarnedPassLot(const Turn& turn, int lot)
{
    // Stays empty when no station has the lot. A free lot needs only the points, a gold one the
    // gold pass too, and none is earned before a castle level is noted.
    std::optional<bool> earned;
    const bool hasGold = Held(turn.player, turn.game.data.battlePass->goldPassResource()) > 0;
    for (const auto* event : OrEmpty(turn.game.data.battlePass->events()))
        for (const auto* track : OrEmpty(event->rewards()))
            for (const auto* station : OrEmpty(track->rewards()))
                if (station->goldLotId() == lot || station->freeLotId() == lot)
                    earned = turn.player.passCastle > 0 && PassPoints(turn) >= station->points() &&
                             (station->freeLotId() == lot || hasGold);
    return earned;
}

std::optional<int64_t> PassBoostEnd(const Turn& turn, int boost)
{
    for (const auto* step : OrEmpty(turn.game.data.battlePass->rewardBoosts()))
        for (const int id : OrEmpty(step->boosts()))
            if (id == boost)
                return CurrentEventInterval(turn.now).end;
    return std::nullopt;
}

int64_t PassWeek(const Turn& turn)
{
    constexpr int64_t week = 7 * 24 * 3600;
    // Whole weeks since the start, plus one: after 6 days it is week 1, after exactly 7 days week
    // 2.
    return (turn.now - CurrentEventInterval(turn.now).start) / week + 1;
}

bool HasTask(const Turn& turn, const Json& task)
{
    if (Int(task, "value") <= 0)
        return true;
    if (Int(task, "week") > PassWeek(turn))
        return false;
    const auto lists = [&](const flatbuffers::Vector<int32_t>* tasks) {
        return std::ranges::count(OrEmpty(tasks), Int(task, "id")) > 0;
    };
    return lists(TasksOf(turn).daily()) || lists(TasksOf(turn).common());
}

void PutIntoPassBank(Turn& turn, const Amounts& loot)
{
    const auto& pass = turn.game.data.battlePass;
    const int64_t held = Held(turn.player, pass->bankResource());
    for (const auto* level : OrEmpty(pass->bankLevels()))
    {
        // The bank's level is the amount held of its resource, and it must match exactly, together
        // with the castle level.
        if (level->th() != turn.player.passCastle || level->level() != held)
            continue;
        for (const auto& [resource, most] : {std::pair(Resource::c_gold, level->maxGold()),
                                             {Resource::c_food, level->maxFood()},
                                             {Resource::c_sand, level->maxSand()}})
            if (const auto won = loot.find(resource); won != loot.end() && most > 0)
            {
                int64_t& kept = turn.player.passBank[resource];
                // With a share of 0.25, a cap of 10000 and 9500 kept, loot of 4000 would add 1000,
                // but the bank stops at 10000.
                kept = std::min(kept + static_cast<int64_t>(static_cast<float>(won->second) * level->percent()), most);
            }
    }
}

void TurnBattlePass(Turn& turn)
{
    Player& player = turn.player;
    const Interval season = CurrentEventInterval(turn.now);
    // The start time tells one season from another, and 0 stands for no season.
    const int64_t running = IsRunning(season, turn.now) ? season.start : 0;
    const int64_t last = std::exchange(player.passStart, running);
    if (last != 0 && last != running) // what he buys between two seasons is for the next one
        EndPass(turn);
    // The exchange hands back the day of the last turn, so daily tasks are dropped once, at the
    // first turn of a new day.
    if (std::exchange(player.passDay, DayStart(turn.now)) != DayStart(turn.now))
        Forget(turn, TasksOf(turn).daily());
    // Set once a season. It comes after the end of the old pass, which resets the level to 0, so
    // one turn can close a season and join the next.
    if (running && player.passCastle == 0 && TasksAt(turn.game.data, CastleLevel(player)))
        player.passCastle = CastleLevel(player);
    if (player.passCastle > 0)
        MarkUnsure(turn,
                   {"battlePassResource"}); // the game counts tasks by itself, and its day may turn at another one
}

} // namespace server
