#include "server/rules/Village.h"

#include <algorithm>

namespace server
{

namespace
{

constexpr int c_experienceForLevel = 5;
constexpr int c_largestOwnId = 999; // greater ids belong to the game itself

int Hitpoints(const GameData& data, int typeId, int level)
{
    const BuildingLevel* step = data.BuildingStep(typeId, std::max(level, 1));
    return step && step->hitpoints > 0 ? step->hitpoints : 1000; // 0 would show a ruin
}

bool NeedsBuilder(const GameData& data, const Building& building)
{
    const BuildingLevel* next = data.BuildingStep(building.typeId, building.level + 1);
    return !building.completed && (!next || next->buildTime > 0);
}

/// An empty trap gets the best charge in store; a new one the simplest for free, when there is none.
void ChargeTrap(const GameData& data, Player& player, Building& trap)
{
    std::map<int64_t, int> kinds; // charge ids by tier
    for (const Json& charge : Items(data.library, "boostTrapCharge"))
        if (Int(charge, "buildingId") == trap.typeId)
            kinds[Int(charge, "tier")] = static_cast<int>(Int(charge, "boostId"));
    if (kinds.empty() || !trap.boosts.empty())
        return;
    for (auto kind = kinds.rbegin(); kind != kinds.rend(); ++kind)
        if (const auto stored = player.charges.find(kind->second); stored != player.charges.end())
        {
            trap.boosts = {stored->first};
            if (--stored->second <= 0)
                player.charges.erase(stored);
            return;
        }
    if (trap.level <= 1)
        trap.boosts = {kinds.begin()->second};
}

} // namespace

Building FinishedBuilding(const GameData& data, int id, int typeId, int level, Cell cell, int64_t now)
{
    Building building;
    building.id = id;
    building.typeId = typeId;
    building.level = level;
    building.x = cell.x;
    building.y = cell.y;
    building.hitpoints = Hitpoints(data, typeId, level);
    building.stateTimestamp = building.completeConstructionTime = now;
    return building;
}

std::vector<Building> FirstVillage(const GameData& data, int64_t now)
{
    struct Plan
    {
        int typeId;
        int x;
        int y;
    };
    constexpr Plan c_plans[] = {{BuildingKind::c_castle, 28, 28},   {2, 22, 28}, {3, 22, 34}, {4, 34, 28}, {5, 34, 34},
                                {BuildingKind::c_barracks, 28, 22}, {7, 28, 35}, {8, 23, 23}};
    std::vector<Building> village;
    const auto add = [&](int typeId, int x, int y) {
        if (data.buildings.empty() || data.Building(typeId))
            village.push_back(FinishedBuilding(data, static_cast<int>(village.size()) + 1, typeId, 1, {x, y}, now));
    };
    for (const Plan& plan : c_plans)
        add(plan.typeId, plan.x, plan.y);
    for (int x = 26; x <= 34; ++x)
        add(BuildingKind::c_wall, x, 41);
    return village;
}

Building* FindBuilding(Player& player, int id)
{
    const auto found =
        std::find_if(player.buildings.begin(), player.buildings.end(), [&](const Building& b) { return b.id == id; });
    return found == player.buildings.end() ? nullptr : &*found;
}

int CountOf(const Player& player, int typeId, int leastLevel)
{
    return static_cast<int>(
        std::count_if(player.buildings.begin(), player.buildings.end(), [&](const Building& building) {
            return building.typeId == typeId && building.level >= leastLevel;
        }));
}

int CastleLevel(const Player& player)
{
    for (const Building& building : player.buildings)
        if (building.typeId == BuildingKind::c_castle)
            return building.level;
    return 1;
}

int NextBuildingId(const Player& player)
{
    int largest = 0;
    for (const Building& building : player.buildings)
        if (building.id <= c_largestOwnId)
            largest = std::max(largest, building.id);
    return largest + 1;
}

int Builders(const GameData& data, const Player& player)
{
    int builders = 0;
    for (const Building& building : player.buildings)
        if (const BuildingLevel* level = data.BuildingStep(building.typeId, building.level))
            builders += level->builders;
    return std::max(builders, 1);
}

int BusyBuilders(const GameData& data, const Player& player)
{
    return static_cast<int>(std::count_if(player.buildings.begin(), player.buildings.end(),
                                          [&](const Building& building) { return NeedsBuilder(data, building); }));
}

int64_t VolumeNow(const GameData& data, const Building& building, int64_t now)
{
    const BuildingLevel* level = data.BuildingStep(building.typeId, building.level);
    if (!level || !level->production || level->production->fillTime <= 0)
        return building.volume;
    const Production& production = *level->production;
    const int64_t fastUntil =
        std::clamp(building.speedUntil, building.stateTimestamp, std::max(now, building.stateTimestamp));
    const double work = static_cast<double>(fastUntil - building.stateTimestamp) * building.speedMultiplier +
                        static_cast<double>(now - fastUntil);
    const auto produced = static_cast<int64_t>(static_cast<double>(production.capacity) * work /
                                               static_cast<double>(production.fillTime));
    return std::min(production.capacity, building.volume + produced);
}

Json BuildingJson(const GameData& data, const Building& building, int64_t now)
{
    Building record = building;
    record.volume = VolumeNow(data, building, now);
    record.speedMultiplier = now < building.speedUntil ? building.speedMultiplier : 1;
    return ToJson(record);
}

void StartJob(const GameData& data, Player& player, Building& building, int64_t seconds, int64_t now)
{
    building.completed = false;
    building.processingType = "build";
    building.startTime = now;
    building.completeTime = now + seconds;
    if (seconds <= 0)
        FinishJob(data, player, building, now);
}

void FinishJob(const GameData& data, Player& player, Building& building, int64_t now)
{
    building.volume = VolumeNow(data, building, now);
    building.stateTimestamp = now;
    building.level += 1;
    player.experience += c_experienceForLevel * building.level;
    building.completed = true;
    building.processingType.clear();
    building.startTime = building.completeTime = 0;
    building.completeConstructionTime = now;
    building.hitpoints = Hitpoints(data, building.typeId, building.level);
    ChargeTrap(data, player, building);
}

void SettleVillage(const GameData& data, Player& player, int64_t now)
{
    for (Building& building : player.buildings)
        if (!building.completed && building.completeTime <= now && building.processingType == "build")
            FinishJob(data, player, building, building.completeTime);

    std::erase_if(player.buildings, [&](const Building& building) {
        const BuildingLevel* level = data.BuildingStep(building.typeId, building.level);
        const bool cleared = building.processingType == "destroy" && building.completeTime <= now;
        const bool expired = building.completed && level && level->lifetime > 0 &&
                             building.completeConstructionTime + level->lifetime <= now;
        return cleared || expired;
    });
}

} // namespace server
