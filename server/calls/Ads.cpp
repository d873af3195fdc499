#include "server/calls/Calls.h"

#include <algorithm>

#include "server/rules/Settle.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"

namespace server
{

namespace
{

constexpr int c_accelerationsADay = 5;

int Id(const Json& args, const char* name)
{
    return static_cast<int>(Int(args, name));
}

int AccelerationsLeft(const Player& player)
{
    return std::max(c_accelerationsADay - player.accelerations, 0);
}

/// The end of the job that a command means, in seconds; null when there is no such job.
int64_t* FindJobEnd(Player& player, const DeferredCall& call)
{
    const int buildingId = Id(call.args, "buildingId");
    if (Building* building = FindBuilding(player, buildingId);
        call.name == "building" && building && !building->completed)
        return &building->completeTime;
    for (Research& research : player.researches)
        if (call.name == "research" && research.buildingId == buildingId)
            return &research.endTime;
    for (Hero& hero : player.heroes)
        if (call.name == "hero" && hero.id == Id(call.args, "heroId"))
            return &hero.availableTimestamp;
    return nullptr;
}

bool CanBeRewarded(Turn& turn, const DeferredCall& call)
{
    if (call.name == "chest")
        return Id(call.args, "chestId") == 1 && turn.player.chestsAvailable[1] <= turn.now;
    if (AccelerationsLeft(turn.player) == 0)
        return false;
    if (call.name == "units")
        return FindBuilding(turn.player, Id(call.args, "buildingId")) != nullptr;
    const int64_t* end = FindJobEnd(turn.player, call);
    return end && *end > turn.now;
}

Json DeferredActionInfo(Turn& turn)
{
    return Object({{"acceleratesAvailable", AccelerationsLeft(turn.player)}});
}

/// Keeps a command until its video was seen. Null refuses it.
Json Defer(Turn& turn, const char* name)
{
    constexpr size_t c_longestKey = 32;
    constexpr size_t c_mostKept = 20; // those whose video was never seen to its end
    const std::string key = Text(turn.args, "deferredKey");
    DeferredCall call{name, Object({{"buildingId", Id(turn.args, "buildingId")},
                                    {"heroId", Id(turn.args, "heroId")},
                                    {"chestId", Id(turn.args, "chestId")}})};
    if (key.empty() || key.size() > c_longestKey || !CanBeRewarded(turn, call))
        return {};
    while (turn.player.deferred.size() >= c_mostKept)
        turn.player.deferred.erase(turn.player.deferred.begin()); // the oldest: keys are times
    turn.player.deferred[key] = std::move(call);
    return Json(true);
}

void SpeedUpTraining(Turn& turn, const DeferredCall& call, int64_t seconds)
{
    constexpr int c_spellHouse = 20;
    const Building* building = FindBuilding(turn.player, Id(call.args, "buildingId"));
    for (Army& army : turn.player.armies)
    {
        // What follows in the queue starts at this end, so a moment in the past speeds that up too.
        ArmyList& list = building && building->typeId == c_spellHouse ? army.spells : army.units;
        if (list.activeEnd > 0)
            list.activeEnd -= seconds * 1000;
    }
}

/// Runs the kept command, once.
Json EarnAction(Turn& turn)
{
    const auto kept = turn.player.deferred.extract(Text(turn.args, "key"));
    if (!kept)
        return {}; // it may have been run already, and the answer lost
    const DeferredCall& call = kept.mapped();
    if (call.name != "chest" && turn.player.accelerations++ >= c_accelerationsADay)
        return {}; // a changed game may have kept many

    const int64_t seconds = Int(turn.game.data.Rule("adDeferredAction"), "accelerationTime");
    if (call.name == "chest")
    {
        Turn farm{turn.game, turn.player, call.args, turn.now};
        AllCalls().calls.at("chestFarm")(farm);
    }
    else if (call.name == "units")
        SpeedUpTraining(turn, call, seconds);
    else if (int64_t* end = FindJobEnd(turn.player, call); end && *end > turn.now)
        *end = std::max(*end - seconds, turn.now);
    Settle(turn);
    return Json(true);
}

} // namespace

void AddAdCalls(CallTable& table)
{
    table.calls.insert({
        {"deferredActionInfo", DeferredActionInfo},
        {"accelerateBuildingDeferred", [](Turn& turn) { return Defer(turn, "building"); }},
        {"accelerateUnitDeferred", [](Turn& turn) { return Defer(turn, "units"); }},
        {"accelerateResearchDeferred", [](Turn& turn) { return Defer(turn, "research"); }},
        {"heroesAccelerateDeferred", [](Turn& turn) { return Defer(turn, "hero"); }},
        {"chestFarmDeferred", [](Turn& turn) { return Defer(turn, "chest"); }},
        {"gatelessDeferred_earnAction", EarnAction},
    });
}

} // namespace server
