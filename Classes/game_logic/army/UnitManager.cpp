/*
 * Answers each question about a unit by id in two steps: it settles which level counts, then reads
 * the table's record for that level. The level comes from the hero manager for heroes, and
 * otherwise from m_levels, which fills as UpdateUnitLevel is called, with the unlocking building's
 * record as the fallback. Getters that need only the type skip the first step. A second map,
 * m_prototypes, remembers whose look a unit borrows and fills itself as the prototype getters are
 * asked.
 */
#include "game_logic/army/UnitManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/village/BuildingManager.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

namespace
{
const Lib::Units::Type* TypeOf(int unitId)
{
    return UnitTable().GetUnitType(unitId);
}

const Lib::Units::Level* LevelOf(int unitId, int level)
{
    return UnitTable().GetUnitLevel(unitId, level);
}

const Lib::Buildings::ProductionUnlock* UnlockOf(int unitId)
{
    return BuildingTable().GetUnitProductionUnlock(unitId);
}

const Lib::Resources* HireCostAt(int unitId, int level)
{
    const Lib::Units::Level* record = LevelOf(unitId, level);
    return record ? record->hireCost() : nullptr;
}
} // namespace

void UnitManager::OnGotLibData(const JsonValue& root)
{
    JsonHelper::ReadInt(JsonHelper::GetValue(root, "rule"), "unitPosVisualDelta", m_visualDelta);
}

// Both maps can be emptied at any time. Until levels are reported again, GetNonHeroUnitLevel falls
// back to the unlock level, and the prototypes are worked out anew on the next question.
void UnitManager::Reset()
{
    m_levels.clear();
    m_prototypes.clear();
}

void UnitManager::UpdateUnitLevel(int unitId, int level)
{
    // The old level has to be compared before it is overwritten below. With 3 stored, a report of
    // 4 reaches the perks; a second 4, or a fall to 2, is only stored.
    if (const int* known = utils::Find(m_levels, unitId); known && *known < level)
        Perks().OnUnitUpgrade(unitId, level);
    m_levels[unitId] = level;
}

int UnitManager::GetLevel(int unitId) const
{
    return IsHero(unitId) ? std::max(Heroes().GetLevel(unitId), 1) : GetNonHeroUnitLevel(unitId);
}

// A reported level wins, then the level at which the building unlocks the unit, then 1 for a unit
// that no building unlocks.
int UnitManager::GetNonHeroUnitLevel(int unitId) const
{
    if (const int* researched = utils::Find(m_levels, unitId))
        return *researched;
    const auto* unlock = UnlockOf(unitId);
    return unlock ? unlock->level() : 1;
}

int UnitManager::GetMaxLevel(int unitId) const
{
    const auto* levels = UnitTable().GetUnitLevels(unitId);
    // The number of records is taken as the highest level, so the table must number levels from 1
    // without gaps. GetHeroLevelRequiredResource relies on the 0 to turn away unknown ids.
    return levels ? int(levels->size()) : 0;
}

int UnitManager::GetMaxAvailableLevel(int unitId) const
{
    return Buildings().GetMaxAvailableUnitLevel(unitId);
}

bool UnitManager::IsHero(int unitId) const
{
    // Id 0 means no unit and is answered quietly; any other id without a type is reported, and
    // counts as no hero.
    if (unitId == 0)
        return false;
    const Lib::Units::Type* type = TypeOf(unitId);
    return QX_ASSERT(type, "UnitManager::IsHero: No such unit %d", unitId) && type->hero();
}

int UnitManager::GetSlots(int unitId) const
{
    const Lib::Units::Type* type = TypeOf(unitId);
    return QX_ASSERT(type, "UnitManager::GetSlots: Unknown unit type(%d)", unitId) ? type->slots() : 0;
}

float UnitManager::GetSpeed(int unitId) const
{
    const Lib::Units::Type* type = TypeOf(unitId);
    if (!QX_ASSERT(type && type->stats(), "UnitManager::GetSpeed: Unknown unit type(%d)", unitId))
        return 0;
    return type->stats()->speed();
}

std::string UnitManager::FactionToString(Lib::Faction faction)
{
    return Lib::EnumNameFaction(faction);
}

float UnitManager::GetDPS(int unitId) const
{
    // The hero's level is taken here without the floor of 1 that GetLevel applies, so at level 0
    // the record looked up is that of level 0.
    return GetDPS(unitId, IsHero(unitId) ? Heroes().GetLevel(unitId) : GetNonHeroUnitLevel(unitId));
}

float UnitManager::GetDPS(int unitId, int level) const
{
    const Lib::Units::Level* record = LevelOf(unitId, level);
    return record ? record->attack() : 0;
}

int UnitManager::GetHitPoints(int unitId) const
{
    const int level = IsHero(unitId) ? Heroes().GetLevel(unitId) : std::max(GetNonHeroUnitLevel(unitId), 1);
    return GetHitPoints(unitId, level);
}

int UnitManager::GetHitPoints(int unitId, int level) const
{
    const Lib::Units::Level* record = LevelOf(unitId, level);
    return record ? record->hitPoints() : 0;
}

const Lib::Resources* UnitManager::GetHireCost(int unitId) const
{
    return HireCostAt(unitId, std::max(GetLevel(unitId), 1));
}

const Lib::Resources* UnitManager::GetNextHireCost(int unitId) const
{
    // At the highest level there is no record one above, so the result is null and callers must
    // check it.
    return HireCostAt(unitId, GetLevel(unitId) + 1);
}

int UnitManager::GetHireTime(int unitId, bool useCache) const
{
    const Lib::Units::Type* type = TypeOf(unitId);
    const auto* times = type ? type->hireTimes() : nullptr;
    const auto* unlock = UnlockOf(unitId);
    // An empty list has to leave here: the clamp below needs an upper bound of at least 1, and
    // there would be no entry to read.
    if (!times || times->size() == 0 || !unlock)
        return 0;

    BuildingManager* buildings = Sl::Get<BuildingManager>();
    const int barracks =
        useCache ? buildings->GetBuildingsCountOfTypeCache(unlock->buildingType(), unlock->buildingLevel())
                 : buildings->GetBuildingsCountOfType(unlock->buildingType(), unlock->buildingLevel(), true);
    // Entry n-1 is the time with n barracks, and the last entry serves for more. With three
    // entries, 0 or 1 barracks read index 0, 2 read index 1, and 5 read index 2.
    return int(times->Get(unsigned(std::clamp(barracks, 1, int(times->size())) - 1)));
}

int UnitManager::GetResearchTime(int unitId) const
{
    // The time stands in the record of the level to be reached: at level 3 it is read from record
    // 4. At the top there is no such record, and the time is 0.
    const Lib::Units::Level* next = LevelOf(unitId, std::max(GetLevel(unitId) + 1, 1));
    return next ? int(Boosts().GetBoostedResearchTime(next->researchTime())) : 0;
}

ResourceMap UnitManager::GetResearchCost(int unitId) const
{
    // The lowest level whose cost is asked for is 2, since level 1 is where a unit starts. Without
    // a next level the map is empty.
    const Lib::Units::Level* next = LevelOf(unitId, std::max(GetLevel(unitId) + 1, 2));
    return next ? Boosts().GetBoostedResearchCost(next->researchCost()) : ResourceMap();
}

CostPair UnitManager::GetHeroLevelRequiredResource(int unitId, int level) const
{
    const int maxLevel = GetMaxLevel(unitId);
    // The order matters: the second check dereferences the type, so an id without levels must be
    // stopped by the first.
    if (!QX_ASSERT(maxLevel > 0, "No such unit (%d)", unitId) ||
        !QX_ASSERT(TypeOf(unitId)->hero(), "Not a hero (%d)", unitId))
        return {};
    // A wrong level is reported but doesn't end the call. Level 12 of a hero with 10 gets the cost
    // of level 10; a level below 1 is looked up as it is.
    QX_ASSERT(level >= 1 && level <= maxLevel, "Hero (%d), has no level (%d)", unitId, level);
    const Lib::Units::Level* record = LevelOf(unitId, std::min(level, maxLevel));
    return record ? CostPair{record->heroLevelResource(), record->heroLevelAmount()} : CostPair();
}

int UnitManager::GetPrototypeIdIfNeeded(int unitId) const
{
    // The unit is first entered as its own prototype. Only a new entry goes on to the file check,
    // so the disk is asked once for each unit until Reset.
    const auto [entry, isNew] = m_prototypes.try_emplace(unitId, unitId);
    const Lib::Units::Type* type = isNew ? TypeOf(unitId) : nullptr;
    // The prototype steps in only when the unit names one, has an asset name, and its picture file
    // is missing. Unit 7 with prototype 3 and no file becomes 3; whether 3 has a picture isn't
    // checked.
    if (type && type->prototypeId() && type->asset() && !engine::files::exists(type->asset()->str() + "_128x128.png"))
        entry->second = type->prototypeId();
    return entry->second;
}

std::string UnitManager::GetPrototypeAssetIfNeeded(int unitId) const
{
    const Lib::Units::Type* type = TypeOf(GetPrototypeIdIfNeeded(unitId));
    return type ? flatbuffers::GetString(type->asset()) : std::string();
}

int UnitManager::GetPrototypeBulletIfNeeded(int unitId) const
{
    // The bullet follows the same choice as the picture, so a unit that looks like its prototype
    // also shoots like it.
    const Lib::Units::Type* type = TypeOf(GetPrototypeIdIfNeeded(unitId));
    return type && type->stats() ? type->stats()->bulletId() : 0;
}

GAME_MANAGER(UnitManager);
