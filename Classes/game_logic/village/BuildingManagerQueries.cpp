/*
 * Answers questions from the totals and records that BuildingManager has gathered, and starts the
 * clearing of regions. Lookups by a key that is not there read as 0 or as an empty list, so the
 * counting methods need no checks. The static methods read the design data and do not depend on
 * the player's totals. CleanRegion acts: it checks for a free cleaner, lets the shop check the
 * payment and ends in ClearPaidRegion, either at once or through a callback after a purchase.
 */
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"

#include "schemas/buildings_generated.h"

#include <algorithm>
#include <limits>

using Lib::Each;
using Lib::Buildings::Class;
using utils::FindOrDefault;

namespace
{
constexpr const char* c_category = "BuildingManager";
constexpr int c_lastLevelWithoutSand = 11; // of the castle
constexpr int c_day = 86'400;              // seconds

bool Lists(const Lib::BuildingLib::Ids* ids, int id)
{
    return ids && std::find(ids->begin(), ids->end(), id) != ids->end();
}

/// Clears a region that can be paid for. After a purchase the village may have been loaded anew.
void ClearPaidRegion(int serverId, bool instant)
{
    HomeMapController& home = Home();
    const GameBuilding* region = home.GetHomeMap()->GetBuildingByServerId(serverId);
    if (!region)
        return;
    LoggerDoLog(ILogger::Info, c_category, "Have resources for region");
    // A region not yet being cleared starts, with instant passed on. One already being cleared is
    // sped up when instant is set and otherwise left to run.
    if (region->GetBuildingInfo().GetProcessType() != BuildingInfo::Destroy)
        home.DestroyBuilding(region, instant);
    else if (instant) // only that is worth premium currency
        home.AccelerateBuildingDestroy(region);
}
} // namespace

int64_t BuildingManager::GetMaxResource(int resourceId) const
{
    // Reads the capacities with the boosts, which ApplyBuildingsBoosts works out; a new record
    // alone does not change them.
    return FindOrDefault(m_resourceCapacity, resourceId);
}

bool BuildingManager::IsSandAvailable() const
{
    // Either is enough: a castle of level 12 has sand without any capacity for it, one of level 11
    // needs the capacity.
    return GetMaxResource(c_resourceSand) > 0 || m_castleLevel > c_lastLevelWithoutSand;
}

int BuildingManager::GetMaxAvailableBuildings(int typeId) const
{
    return FindOrDefault(m_maxBuildingCount, typeId);
}

int BuildingManager::GetMaxAvailableBuildingLevel(int typeId) const
{
    return FindOrDefault(m_maxBuildingLevel, typeId);
}

int BuildingManager::GetMaxAvailableUnitLevel(int unitId) const
{
    return FindOrDefault(m_maxUnitLevel, unitId);
}

int BuildingManager::GetMaxAvailableSpellLevel(int spellId) const
{
    return FindOrDefault(m_maxSpellLevel, spellId);
}

// The first level of the spell house that lists the spell decides. If that is level 3, a house of
// level 2 gives 0; from level 3 on the answer is the recorded limit, or 1 when no building has set
// one. Without a spell house the level compared is -1, which also ends in 0.
int BuildingManager::GetMaxProductableSpellLevel(int spellId) const
{
    for (const Lib::Buildings::Level* level : Each(BuildingTable().GetBuildingLevels(BuildingTypes::c_spellHouse)))
    {
        if (!Lists(level->producibleSpells(), spellId))
            continue;
        if (GetBuildingMaxLevel(BuildingTypes::c_spellHouse) < level->level())
            return 0;
        const int* researchable = utils::Find(m_maxSpellLevel, spellId);
        return researchable ? *researchable : 1;
    }
    return 0;
}

bool BuildingManager::CanHaveMoreBuildings(int typeId) const
{
    // A start without a record already takes a place: with a limit of 2, one record and one
    // pending construction, the answer is false.
    return GetBuildingsCountOfType(typeId) < GetMaxAvailableBuildings(typeId);
}

bool BuildingManager::IsUnitsUpgradeAvailable() const
{
    const UnitManager& units = Units();
    return std::ranges::any_of(m_maxUnitLevel, [&](const auto& limit) {
        return !units.IsHero(limit.first) && units.GetNonHeroUnitLevel(limit.first) < limit.second;
    });
}

bool BuildingManager::IsSpellsUpgradeAvailable() const
{
    return std::ranges::any_of(m_maxSpellLevel,
                               [](const auto& limit) { return Spells().GetSpellLevel(limit.first) < limit.second; });
}

const std::vector<BuildingInfo>& BuildingManager::GetBuildingsOfType(int typeId) const
{
    return FindOrDefault(m_buildings, typeId);
}

std::vector<BuildingInfo> BuildingManager::GetBuildingsOfClass(Class buildingClass) const
{
    std::vector<BuildingInfo> found;
    for (const auto& [typeId, records] : m_buildings)
        if (GameBuildingHelpers::BuildingTypeHasClass(typeId, buildingClass))
            found.insert(found.end(), records.begin(), records.end());
    return found;
}

int BuildingManager::GetBuildingsCountOfClass(Class buildingClass) const
{
    size_t count = 0;
    for (const auto& [typeId, records] : m_buildings)
        if (GameBuildingHelpers::BuildingTypeHasClass(typeId, buildingClass))
            count += records.size();
    return int(count);
}

int BuildingManager::GetBuildingsCountOfType(int typeId) const
{
    return int(GetBuildingsOfType(typeId).size()) + FindOrDefault(m_pendingConstructions, typeId);
}

int BuildingManager::GetBuildingsCountOfType(int typeId, int level, bool useCache) const
{
    // Looks into the cache but does not fill it; GetBuildingsCountOfTypeCache does that. Without a
    // hit the records are counted: levels 1, 3 and 3 asked for level 2 give 2.
    if (const int* count = useCache ? utils::Find(m_countCache, std::pair(typeId, level)) : nullptr)
        return *count;
    return int(std::ranges::count_if(GetBuildingsOfType(typeId),
                                     [level](const BuildingInfo& record) { return record.GetLevel() >= level; }));
}

int BuildingManager::GetBuildingsCountOfTypeCache(int typeId, int level)
{
    const int count = GetBuildingsCountOfType(typeId, level, true);
    m_countCache[{typeId, level}] = count;
    return count;
}

int BuildingManager::GetBuildingsCountOfTypeWithLevel(int typeId, int level) const
{
    return int(std::ranges::count(GetBuildingsOfType(typeId), level, &BuildingInfo::GetLevel));
}

int BuildingManager::GetBuildingsCountOfTypeInConstruction(int typeId, int level) const
{
    const auto recorded = std::ranges::count_if(GetBuildingsOfType(typeId), [level](const BuildingInfo& record) {
        return record.GetLevel() == level && !record.IsCompleted();
    });
    // Pending constructions have no level yet, so they count for a question about level 0 as well
    // as level 1, and for no higher one.
    return int(recorded) + (level <= 1 ? FindOrDefault(m_pendingConstructions, typeId) : 0);
}

int BuildingManager::GetBuildingServerId(int typeId) const
{
    const std::vector<BuildingInfo>& records = GetBuildingsOfType(typeId);
    return records.empty() ? -1 : records.front().GetId();
}

int BuildingManager::GetBuildingMaxLevel(int typeId) const
{
    int level = -1;
    for (const BuildingInfo& record : GetBuildingsOfType(typeId))
        level = std::max(level, record.GetLevel());
    return level;
}

// The pointer leads into the manager's own lists and holds only until they change, so it should be
// used at once and not kept.
const BuildingInfo* BuildingManager::GetBuildingInfoToAccelerate() const
{
    const BuildingInfo* soonest = nullptr;
    for (const auto& [typeId, records] : m_buildings)
    {
        if (GameBuildingHelpers::BuildingTypeHasOneOfClasses(typeId, {Class::Region, Class::Nature, Class::Background}))
            continue;
        for (const BuildingInfo& record : records)
        {
            // The first builder test asks about the record's own level, OccupiesBuilder about the
            // next; either will do. A construction whose time is up is passed over even if its
            // record is still incomplete.
            const bool running =
                !record.IsCompleted() && gc()->GetTimeLeft(record.GetCompleteTime()) > 0 &&
                (GameBuildingHelpers::BuildingLevelUsesBuilder(typeId, record.GetLevel()) || OccupiesBuilder(record));
            if (running && (!soonest || record.GetCompleteTime() < soonest->GetCompleteTime()))
                soonest = &record;
        }
    }
    return soonest;
}

int BuildingManager::GetFavoriteBarrack()
{
    if (m_favoriteBarrack >= 0)
        return m_favoriteBarrack;
    // This fallback is not remembered, so the choice by day is made on the first call after a
    // barracks becomes active.
    if (m_activeBarracks.empty())
    {
        const int first = GetBuildingServerId(BuildingTypes::c_barracks);
        return first >= 0 ? first : std::max(GetBuildingServerId(BuildingTypes::c_secondBarracks), 0);
    }
    // The number of whole days modulo the number of barracks: at 259,200 seconds, day 3, two
    // active barracks give index 1, the one with the higher id, as the set is ordered.
    const size_t index = size_t(gc()->GetTime(0) / c_day) % m_activeBarracks.size();
    return m_favoriteBarrack = *std::next(m_activeBarracks.begin(), long(index));
}

const Lib::Buildings::ResourceProduction* BuildingManager::GetResourceProduction(int typeId, int level)
{
    const Lib::Buildings::Level* record = BuildingTable().GetNearestBuildingLevel(typeId, level);
    return record ? record->production() : nullptr;
}

uint16_t BuildingManager::GetBuildingBulletType(int typeId)
{
    const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(typeId);
    return type && type->attack() ? type->attack()->bulletType() : 0;
}

bool BuildingManager::CanBuildUnit(int typeId, int level, int unitId)
{
    for (const Lib::Buildings::Level* record : Each(BuildingTable().GetBuildingLevels(typeId), level))
        if (Lists(record->trainableUnits(), unitId))
            return true;
    return false;
}

std::map<int, Lib::Buildings::BuildingUnlock> BuildingManager::GetAllBuildingUnlocks(int typeId, int level)
{
    std::map<int, Lib::Buildings::BuildingUnlock> unlocks;
    for (const Lib::Buildings::Level* record : Each(BuildingTable().GetBuildingLevels(typeId), level))
    {
        for (const Lib::Buildings::BuildingUnlock* unlock : Each(record->buildingUnlocks()))
        {
            // Skipped before the map is touched, so that a type that stays locked gets no key.
            if (unlock->maxLevel() == 0 || unlock->count() == 0)
                continue;
            // The two limits are merged apart: level 3 with count 1 and level 2 with count 2 give
            // level 3 and count 2.
            Lib::Buildings::BuildingUnlock& most = unlocks[unlock->buildingType()];
            most = {unlock->buildingType(), std::max(most.maxLevel(), unlock->maxLevel()),
                    std::max(most.count(), unlock->count())};
        }
    }
    return unlocks;
}

int BuildingManager::GetCastleLevelToCleanRegion(const BuildingInfo& region)
{
    const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(region.GetTypeId());
    const bool isRegion = GameBuildingHelpers::BuildingTypeHasClass(type, Class::Region);
    // The largest int lies above any castle level, so CanCleanRegion gives CleanLater for what is
    // no region.
    return isRegion ? type->castleLevelToClean() : std::numeric_limits<int>::max();
}

BuildingManager::RegionVerdict BuildingManager::CanCleanRegion(const BuildingInfo& region) const
{
    const int required = GetCastleLevelToCleanRegion(region);
    if (required <= m_castleLevel)
        return CleanNow;
    // With a castle of level 4, a region that needs 5 gives CleanAtNextLevel and one that needs 6
    // gives CleanLater.
    return required == m_castleLevel + 1 ? CleanAtNextLevel : CleanLater;
}

int BuildingManager::GetCleaningRegionsCount() const
{
    return int(std::ranges::count(GetBuildingsOfClass(Class::Region), false, &BuildingInfo::IsCompleted));
}

void BuildingManager::CleanRegion(const GameBuilding* region, bool instant)
{
    const bool destroying = region->GetBuildingInfo().GetProcessType() == BuildingInfo::Destroy;
    // A region already being cleared holds the only place itself, so asking for a free cleaner
    // would block its acceleration.
    const bool cleanerFree = destroying || HaveAvailableCleaners();
    LoggerDoLog(ILogger::Info, c_category,
                "CleanRegion sid=%d typeid=%d instant=%d isDestroying=%d haveAvailableCleaners=%d",
                region->GetServerId(), region->GetTypeId(), instant, destroying, cleanerFree);
    if (!cleanerFree)
        return gc()->AddNotification(tr("T_REGION_DESTROYER_DISABLED"));

    ShopController& shop = Shop();
    ResourceMap cost;
    int price = 0;
    int64_t time = 0;
    shop.GetCleanRegionResources(region, cost, price, time);

    const auto packer = WantedContentPacker::Create(WantedActionType::DestroyBuilding, region->GetTypeId());
    // Keeps the server id instead of the pointer, because the region object may be gone when the
    // shop calls back.
    const auto clear = [serverId = region->GetServerId(), instant] { ClearPaidRegion(serverId, instant); };
    // Goes through the whole method again, so price and cleaner are judged anew. It asks for the
    // instant way because only the instant branch below uses it.
    const auto again = [this, serverId = region->GetServerId()] { // its clearing may have ended meanwhile
        if (const GameBuilding* still = Home().GetHomeMap()->GetBuildingByServerId(serverId))
            CleanRegion(still, true);
    };
    if (instant ? shop.CheckStarmoney(price, again, packer)
                : shop.CheckResources(cost, WantedContentConsumer::CreatePermanentCallback(clear), packer))
        clear();
}
