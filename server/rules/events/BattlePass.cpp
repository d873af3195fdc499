#include "server/rules/events/BattlePass.h"

#include <algorithm>
#include <utility>

#include "server/Calendar.h"
#include "server/calls/Changes.h"
#include "server/data/FlatTable.h"
#include "server/rules/Mail.h"
#include "server/rules/Settle.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

enum Field
{
    PointsResource = 0,
    GoldPassResource = 1,
    BankResource = 3,
    CleanResources = 6,
    Events = 7,
    BankLevels = 8,
    RewardBoosts = 9,
};

// Of an event, and of its tasks.
constexpr int c_tasks = 1;
constexpr int c_tracks = 3;
constexpr int c_daily = 1;
constexpr int c_common = 2;

struct Station
{
    int32_t points;
    int32_t goldLot;
    int32_t freeLot;
};

struct BankLevel
{
    int32_t castle;
    int32_t level;
    int64_t mostGold;
    int64_t mostFood;
    int64_t mostSand;
    float share;
    int32_t unused;
};

int ResourceId(const Turn& turn, Field field)
{
    return FlatTable(turn.game.data.battlePass).Value<int32_t>(field);
}

/// Absent for a castle level that takes no part.
FlatTable TasksAt(const GameData& data, int castle)
{
    FlatTable found(nullptr);
    FlatTable(data.battlePass).ForEachTable(Events, [&](const FlatTable& event) {
        event.ForEachTable(c_tasks, [&](const FlatTable& tasks) {
            if (tasks.Value<int32_t>(0) == castle)
                found = tasks;
        });
    });
    return found;
}

void ForgetTasks(Turn& turn, int list)
{
    TasksAt(turn.game.data, turn.player.passCastle).ForEach<int32_t>(list, [&](int id) {
        turn.player.tasks.erase(id);
    });
}

void EndPass(Turn& turn)
{
    Player& player = turn.player;
    if (!player.passBank.empty())
        Post(turn, player, "battlePassBank", Object({{"reward", AmountsJson(player.passBank)}}));
    ForgetTasks(turn, c_daily);
    ForgetTasks(turn, c_common);
    player.passCastle = 0;
    player.passBank.clear();
    player.passRewards.clear();
    FlatTable(turn.game.data.battlePass).ForEach<int32_t>(CleanResources, [&](int id) { player.resources.erase(id); });
}

} // namespace

int64_t PassPoints(const Turn& turn)
{
    const int id = ResourceId(turn, PointsResource);
    return id > 0 ? Held(turn.player, id) : 0;
}

void AddPassPoints(Turn& turn, int64_t points)
{
    if (const int id = ResourceId(turn, PointsResource); id > 0 && points > 0)
        Give(turn.player, {{id, points}});
}

std::optional<bool> HasEarnedPassLot(const Turn& turn, int lot)
{
    std::optional<bool> earned;
    const bool hasGold = Held(turn.player, ResourceId(turn, GoldPassResource)) > 0;
    FlatTable(turn.game.data.battlePass).ForEachTable(Events, [&](const FlatTable& event) {
        event.ForEachTable(c_tracks, [&](const FlatTable& track) {
            track.ForEach<Station>(1, [&](const Station& station) {
                if (station.goldLot == lot || station.freeLot == lot)
                    earned = turn.player.passCastle > 0 && PassPoints(turn) >= station.points &&
                             (station.freeLot == lot || hasGold);
            });
        });
    });
    return earned;
}

std::optional<int64_t> PassBoostEnd(const Turn& turn, int boost)
{
    std::optional<int64_t> end;
    FlatTable(turn.game.data.battlePass).ForEachTable(RewardBoosts, [&](const FlatTable& step) {
        step.ForEach<int32_t>(0, [&](int id) {
            if (id == boost)
                end = CurrentEventInterval(turn.now).end;
        });
    });
    return end;
}

int64_t PassWeek(const Turn& turn)
{
    constexpr int64_t week = 7 * 24 * 3600;
    return (turn.now - CurrentEventInterval(turn.now).start) / week + 1;
}

bool HasTask(const Turn& turn, const Json& task)
{
    if (Int(task, "value") <= 0)
        return true;
    if (Int(task, "week") > PassWeek(turn))
        return false;
    bool listed = false;
    const FlatTable tasks = TasksAt(turn.game.data, turn.player.passCastle);
    for (const int list : {c_daily, c_common})
        tasks.ForEach<int32_t>(list, [&](int id) { listed |= id == Int(task, "id"); });
    return listed;
}

void PutIntoPassBank(Turn& turn, const Amounts& loot)
{
    const FlatTable pass(turn.game.data.battlePass);
    const int64_t held = Held(turn.player, pass.Value<int32_t>(BankResource));
    const int castle = turn.player.passCastle;
    pass.ForEach<BankLevel>(BankLevels, [&](const BankLevel& level) {
        if (level.castle != castle || level.level != held)
            return;
        for (const auto& [resource, most] : {std::pair(Resource::c_gold, level.mostGold),
                                             {Resource::c_food, level.mostFood},
                                             {Resource::c_sand, level.mostSand}})
            if (const auto won = loot.find(resource); won != loot.end() && most > 0)
            {
                int64_t& kept = turn.player.passBank[resource];
                kept = std::min(kept + static_cast<int64_t>(static_cast<float>(won->second) * level.share), most);
            }
    });
}

void TurnBattlePass(Turn& turn)
{
    Player& player = turn.player;
    const Interval season = CurrentEventInterval(turn.now);
    const int64_t running = IsRunning(season, turn.now) ? season.start : 0;
    if (std::exchange(player.passStart, running) != running)
        EndPass(turn);
    if (std::exchange(player.passDay, DayStart(turn.now)) != DayStart(turn.now))
        ForgetTasks(turn, c_daily);
    if (running && player.passCastle == 0 && TasksAt(turn.game.data, CastleLevel(player)))
        player.passCastle = CastleLevel(player);
    if (player.passCastle > 0)
        MarkUnsure(turn,
                   {"battlePassResource"}); // the game counts tasks by itself, and its day may turn at another one
}

} // namespace server
