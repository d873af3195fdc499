/*
 * Keeps a player's buildings by the design data: where they may stand, how many and how high the
 * castle lets them be, and how jobs, stores and traps go on with time. StartJob opens a job and
 * FinishJob raises the level, at once when the job takes no time and otherwise from SettleVillage.
 * What a building has produced is kept as a volume at stateTimestamp and VolumeNow works out the
 * rest, so code that moves that time forward must first write the volume in.
 */
#include "server/rules/Village.h"

#include <algorithm>
#include <cmath>

#include "schemas/buildings_generated.h"

namespace server
{

namespace
{

constexpr int c_experienceForLevel = 5;
// The ids between these belong to the game itself.
constexpr int c_largestLowId = 999;
constexpr int c_firstHighId = 10'000;

// Level 0, before the first job is finished, takes the value of level 1.
int Hitpoints(const GameData& data, int typeId, int level)
{
    const BuildingLevel* step = data.BuildingStep(typeId, std::max(level, 1));
    return step && step->hitpoints > 0 ? step->hitpoints : 1000; // 0 would show a ruin
}

// The step being built is level + 1. A step that takes no time needs nobody, nor does a job other
// than "build"; a step that the data lacks counts as work.
bool NeedsBuilder(const GameData& data, const Building& building)
{
    const BuildingLevel* next = data.BuildingStep(building.typeId, building.level + 1);
    return building.processingType == "build" && (!next || next->buildTime > 0);
}

/// The charges that a trap takes, by tier.
std::map<int64_t, int> ChargesFor(const GameData& data, const Building& trap)
{
    // Sorted by tier, which the callers rely on: begin is the simplest charge, rbegin the highest.
    std::map<int64_t, int> kinds;
    for (const Json& charge : Items(data.library, "boostTrapCharge"))
        if (Int(charge, "buildingId") == trap.typeId)
            kinds[Int(charge, "tier")] = static_cast<int>(Int(charge, "boostId"));
    return kinds;
}

/// A new trap for which none is in store gets the simplest charge for free.
void ChargeNewTrap(const GameData& data, Player& player, Building& trap)
{
    // Stored charges go first. FinishJob has already raised the level, so level 1 means just
    // built, and a later upgrade gives no free charge.
    TakeCharge(data, player, trap);
    if (const auto kinds = ChargesFor(data, trap); trap.boosts.empty() && trap.level <= 1 && !kinds.empty())
        trap.boosts = {kinds.begin()->second};
}

// Edges may touch: a building at x 28 with width 3 covers 28 to 30, so another may start at 31.
bool Overlap(const Building& one, const BuildingType& oneType, const Building& other, const BuildingType& otherType)
{
    return one.x < other.x + otherType.width && other.x < one.x + oneType.width && one.y < other.y + otherType.height &&
           other.y < one.y + oneType.height;
}

/// What the player's castle allows of a type; nothing when the design data sets no limits at all.
std::optional<Allowance> AllowanceOf(const GameData& data, const Player& player, int typeId)
{
    const BuildingLevel* castle = data.BuildingStep(BuildingKind::c_castle, CastleLevel(player));
    if (!castle || castle->allows.empty())
        return {};
    // A type that the castle's list leaves out gets a default Allowance instead of nothing, so the
    // callers still compare against a limit.
    const auto found = castle->allows.find(typeId);
    return found != castle->allows.end() ? found->second : Allowance();
}

} // namespace

// Doesn't go through FinishJob, so it brings neither experience nor a trap charge.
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
        // Unknown types are skipped, unless there is no design data for buildings at all. Ids come
        // from the size, so they run from 1 without gaps.
        if (data.buildings.empty() || data.Building(typeId))
            village.push_back(FinishedBuilding(data, static_cast<int>(village.size()) + 1, typeId, 1, {x, y}, now));
    };
    for (const Plan& plan : c_plans)
        add(plan.typeId, plan.x, plan.y);
    for (int x = 26; x <= 34; ++x)
        add(BuildingKind::c_wall, x, 41);
    return village;
}

std::vector<Building> Surroundings(const GameData& data, int firstId, int64_t now)
{
    std::vector<Building> buildings;
    for (const Json& place : Items(data.library, "surroundings"))
    {
        const auto number = [&](const char* name) { return static_cast<int>(Int(place, name)); };
        if (data.Building(number("typeId")))
            buildings.push_back(
                FinishedBuilding(data, firstId++, number("typeId"), 1, {number("x"), number("y")}, now));
    }
    return buildings;
}

bool HasRoom(const GameData& data, const std::vector<Building>& village, const Building& building)
{
    const BuildingType* type = data.Building(building.typeId);
    if (!type || building.x < 0 || building.y < 0 || building.x > c_mapSize - type->width ||
        building.y > c_mapSize - type->height)
        return false;
    // The building itself is passed over by id, so it may move onto cells that it covers now.
    // Nature, background and unknown types don't block.
    return std::ranges::none_of(village, [&](const Building& other) {
        const BuildingType* otherType = other.id != building.id ? data.Building(other.typeId) : nullptr;
        return otherType && otherType->buildingClass != Lib::Buildings::Class::Nature &&
               otherType->buildingClass != Lib::Buildings::Class::Background &&
               Overlap(building, *type, other, *otherType);
    });
}

Cell FreeCellNear(const GameData& data, const std::vector<Building>& village, Cell wanted)
{
    // Without a free cell the wanted one comes back, taken or not. Room is tested for a wall, and
    // of equally near cells the first by y, then by x, is kept.
    Cell found = wanted;
    int nearest = c_mapSize * c_mapSize;
    for (int y = 0; y < c_mapSize; ++y)
        for (int x = 0; x < c_mapSize; ++x)
        {
            const int distance = std::abs(x - wanted.x) + std::abs(y - wanted.y);
            const Building wall{.typeId = BuildingKind::c_wall, .x = x, .y = y};
            if (distance >= nearest || !HasRoom(data, village, wall))
                continue;
            nearest = distance;
            found = {x, y};
        }
    return found;
}

bool AllowsAnother(const GameData& data, const Player& player, int typeId)
{
    const std::optional<Allowance> allowed = AllowanceOf(data, player, typeId);
    // Counts from level 0, so buildings in their first construction use up the allowance too. With
    // 3 allowed, a third may join two, but a fourth may not follow.
    return !allowed || CountOf(player, typeId, 0) < allowed->count;
}

bool AllowsLevel(const GameData& data, const Player& player, int typeId, int level)
{
    const std::optional<Allowance> allowed = AllowanceOf(data, player, typeId);
    return !allowed || level <= allowed->maxLevel;
}

std::map<int, double> AreaBoosts(const GameData& data, const Player& player, const Building& store, int resource)
{
    const BuildingType* storeType = data.Building(store.typeId);
    std::map<int, double> gains;
    for (const Building& source : player.buildings)
    {
        const BuildingType* type = data.Building(source.typeId);
        if (!type || !storeType)
            continue;
        // The distance runs from the source's own cell to the nearest cell of the store. With the
        // store at x 10, width 3, and the source at 15, dx is 15 - 12 = 3; with a dy of 4 that
        // makes 5, which a range of 5 still reaches.
        const int dx = source.x - std::clamp(source.x, store.x, store.x + storeType->width - 1);
        const int dy = source.y - std::clamp(source.y, store.y, store.y + storeType->height - 1);
        for (const auto& [boostId, range] : type->areaBoosts)
        {
            const Json& boost = data.Entry("boost", boostId);
            const Json& kind = data.Entry("boostTemplate", Int(boost, "templateId"));
            // A customValue of 0 lets the boost act on any resource. A modifier of 1.05 adds 0.05,
            // and sources of the same template add up.
            const int64_t only = Int(kind, "customValue");
            if (Text(kind, "scope") == "resourceCapacity" && (!only || only == resource) && std::hypot(dx, dy) <= range)
                gains[static_cast<int>(Int(boost, "templateId"))] += Number(boost, "modifierValue") - 1;
        }
    }
    return gains;
}

// SettleVillage removes buildings, so don't keep the pointer across it.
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
    // Ids leap over the game's own range: after 998 comes 999, then 10000 and 10001.
    const int largest = player.buildings.empty() ? 0 : std::ranges::max(player.buildings, {}, &Building::id).id;
    return largest < c_largestLowId ? largest + 1 : std::max(largest + 1, c_firstHighId);
}

int Builders(const GameData& data, const Player& player)
{
    int builders = 0;
    for (const Building& building : player.buildings)
        if (const BuildingLevel* level = data.BuildingStep(building.typeId, building.level))
            builders += level->builders;
    return std::max(builders, 1);
}

int ChargeSlots(const GameData& data, const Player& player)
{
    int slots = 0;
    for (const Building& building : player.buildings)
        if (const BuildingLevel* level = data.BuildingStep(building.typeId, building.level))
            slots += level->chargeSlots;
    return slots;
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
    // The fast part is cut to the time between stateTimestamp and now. The max keeps the upper
    // bound from falling below the lower one, for which std::clamp is undefined.
    const int64_t fastUntil =
        std::clamp(building.speedUntil, building.stateTimestamp, std::max(now, building.stateTimestamp));
    // Fast seconds count speedMultiplier times. With 300 seconds gone, 100 of them at double
    // speed, work is 400; a capacity of 7200 that fills in 3600 seconds then gains 800.
    const double work = static_cast<double>(fastUntil - building.stateTimestamp) * building.speedMultiplier +
                        static_cast<double>(now - fastUntil);
    const auto produced = static_cast<int64_t>(static_cast<double>(production.capacity) * work /
                                               static_cast<double>(production.fillTime));
    return std::min(production.capacity, building.volume + produced);
}

void Rebuild(const GameData& data, Building& building)
{
    if (building.hitpoints <= 0)
        building.hitpoints = Hitpoints(data, building.typeId, building.level);
}

Json BuildingJson(const GameData& data, const Building& building, int64_t now)
{
    // Changes a copy, so the stored volume and its time stay as they are.
    Building record = building;
    record.volume = VolumeNow(data, building, now);
    record.speedMultiplier = now < building.speedUntil ? building.speedMultiplier : 1;
    return ToJson(record);
}

// Checks neither price, builders nor allowance. The level stays as it is until the job is
// finished, so production goes on at the old one.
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
    // Has to come before the level rises, or the time gone by would be counted with the production
    // of the new level. Moving stateTimestamp afterwards keeps it from being counted twice.
    building.volume = VolumeNow(data, building, now);
    building.stateTimestamp = now;
    building.level += 1;
    // Goes by the level just reached: from 2 to 3 brings 5 * 3 = 15.
    player.experience += c_experienceForLevel * building.level;
    building.completed = true;
    building.processingType.clear();
    building.startTime = building.completeTime = 0;
    building.completeConstructionTime = now;
    building.hitpoints = Hitpoints(data, building.typeId, building.level);
    ChargeNewTrap(data, player, building);
}

void TakeCharge(const GameData& data, Player& player, Building& trap)
{
    const auto kinds = ChargesFor(data, trap);
    // Goes from the highest tier down and stops at the first one in store. A trap that still has a
    // charge takes none.
    for (auto kind = kinds.rbegin(); kind != kinds.rend() && trap.boosts.empty(); ++kind)
        if (const auto stored = player.charges.find(kind->second); stored != player.charges.end())
        {
            trap.boosts = {stored->first};
            if (--stored->second <= 0)
                player.charges.erase(stored);
        }
}

void SettleVillage(const GameData& data, Player& player, int64_t now)
{
    // A stateTimestamp later than now would make VolumeNow count negative work.
    for (Building& building : player.buildings) // the clock may have been ahead, and corrected
        building.stateTimestamp = std::min(building.stateTimestamp, now);
    // A job ends at its completeTime and not at now, so production of the new level counts from
    // then, however late this call comes.
    for (Building& building : player.buildings)
        if (!building.completed && building.completeTime <= now && building.processingType == "build")
            FinishJob(data, player, building, building.completeTime);

    // Comes after the jobs, because a lifetime starts when the building is completed: one finished
    // at 100 with a lifetime of 50 is gone in the same call at 200.
    std::erase_if(player.buildings, [&](const Building& building) {
        const BuildingLevel* level = data.BuildingStep(building.typeId, building.level);
        const bool cleared = building.processingType == "destroy" && building.completeTime <= now;
        const bool expired = building.completed && level && level->lifetime > 0 &&
                             building.completeConstructionTime + level->lifetime <= now;
        return cleared || expired;
    });
}

} // namespace server
