/*
 * Answers look-ups about building types, their levels and costs, the resources they make or store,
 * what they unlock and where the shop lists them. The records stay in a flat file that the first
 * look-up reads; LoadFromJson adds a single setting from JSON. Most look-ups take a list through
 * ListOf, then search it by key with FindSorted or pick a level with AtLevel. Without the file the
 * list is null, and that null is passed on into these helpers, so they have to accept it. The
 * unlock search also asks the unit and spell tables how many levels a thing has.
 */
#include "game_logic/gamelib/BuildingLib.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"

#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

namespace Lib
{
using Buildings::ShopGroup;
using Buildings::UnlockType;

namespace
{
/// One of the file's lists; null without a file.
template <class List>
const List* ListOf(const Buildings::Buildings* file, const List* (Buildings::Buildings::*getter)() const)
{
    // The list is named by a pointer to its getter, so this one null check covers the lists read
    // through here.
    return file ? (file->*getter)() : nullptr;
}

// Searches by halves, so the file must keep its class lists in ascending order; a class out of
// order may not be found. A null list holds no class.
bool Has(const BuildingLib::Classes* classes, BuildingLib::Class buildingClass)
{
    return classes && std::binary_search(classes->begin(), classes->end(), buildingClass);
}

// Counts a null list as empty, so loops and range checks on a missing list simply find nothing.
template <class List>
int SizeOf(const List* list)
{
    return list ? int(list->size()) : 0;
}

// Looks up by resource, so the list must be sorted by it. The result is -1 when the resource isn't
// listed.
int BuildingTypeFor(const flatbuffers::Vector<const Buildings::ResourceBuilding*>* buildings, int resourceId)
{
    const auto* building = FindSorted(buildings, resourceId, &Buildings::ResourceBuilding::resource);
    return building ? building->buildingType() : -1;
}

// The opposite direction of BuildingTypeFor. The list is sorted by resource and not by building
// type, so it is walked from the start, and the first entry with the type wins.
int ResourceOf(const flatbuffers::Vector<const Buildings::ResourceBuilding*>* buildings, int typeId)
{
    for (int i = 0; i < SizeOf(buildings); ++i)
    {
        if (buildings->Get(unsigned(i))->buildingType() == typeId)
            return buildings->Get(unsigned(i))->resource();
    }
    return -1;
}

/// Whether a list unlocks a thing up to this level. The members name its id and that level.
template <class Unlock, class Id, class Level>
bool Allows(const flatbuffers::Vector<const Unlock*>* unlocks, int wantedId, int wantedLevel, Id id, Level level)
{
    return unlocks && std::any_of(unlocks->begin(), unlocks->end(), [&](const Unlock* unlock) {
               // The unlock's level is an upper bound: an entry with level 5 allows levels 3 and 5
               // of its thing but not 6.
               return (unlock->*id)() == wantedId && (unlock->*level)() >= wantedLevel;
           });
}

bool Unlocks(const Buildings::Level& building, UnlockType type, int id, int level)
{
    using Buildings::BuildingUnlock;
    using Buildings::Unlock;
    switch (type)
    {
    case UnlockType::Unit:
        return Allows(building.unitUnlocks(), id, level, &Unlock::id, &Unlock::level);
    case UnlockType::Spell:
        return Allows(building.spellUnlocks(), id, level, &Unlock::id, &Unlock::level);
    // Any type other than a unit or a spell is treated as a building, here and in CountLevels.
    default:
        return Allows(building.buildingUnlocks(), id, level, &BuildingUnlock::buildingType, &BuildingUnlock::maxLevel);
    }
}

// How many levels the thing itself has; 0 for an unknown spell or building. GetLocker uses it to
// turn down levels that don't exist.
int CountLevels(const BuildingLib& buildings, UnlockType type, int id)
{
    switch (type)
    {
    case UnlockType::Unit:
        return SizeOf(UnitTable().GetUnitLevels(id));
    case UnlockType::Spell: {
        const Spell::Info* spell = SpellTable().GetSpellInfo(id);
        return spell ? SizeOf(spell->levels()) : 0;
    }
    default:
        return SizeOf(buildings.GetBuildingLevels(id));
    }
}
} // namespace

// Only names the file and its subject for reports; nothing is read until the first look-up. It
// stands in this source because FlatRoot needs VerifyFlat, which FlatRecords.h defines.
BuildingLib::BuildingLib() : m_file("flat/buildings.fl", "building") {}

void BuildingLib::LoadFromJson(const JsonValue& root)
{
    JsonHelper::ReadInt(JsonHelper::GetValue(root, "rule"), "tavernUnlockTH", m_tavernUnlockTH);
}

const FlatList<Buildings::Info>* BuildingLib::GetAllBuildings() const
{
    return ListOf(m_file.Get(), &Buildings::Buildings::infos);
}

const Buildings::Info* BuildingLib::GetBuildingInfo(int typeId) const
{
    const auto* infos = GetAllBuildings();
    // Leaves before the warning, so a file that can't be read isn't also reported as an unknown
    // type.
    if (!infos)
        return nullptr;
    // The records must be sorted by type id for this search.
    const Buildings::Info* info = FindSorted(infos, typeId, &IdOfType<Buildings::Info>);
    if (!info)
        LoggerDoLog(ILogger::Warning, "BuildingLib", "No such building type id %d", typeId);
    return info;
}

const Buildings::Type* BuildingLib::GetBuildingType(int typeId) const
{
    const Buildings::Info* info = GetBuildingInfo(typeId);
    return info ? info->type() : nullptr;
}

const FlatList<Buildings::Level>* BuildingLib::GetBuildingLevels(int typeId) const
{
    const Buildings::Info* info = GetBuildingInfo(typeId);
    return info ? info->levels() : nullptr;
}

const Buildings::Level* BuildingLib::GetBuildingLevel(int typeId, int level) const
{
    return AtLevel(GetBuildingLevels(typeId), level);
}

const Buildings::Level* BuildingLib::GetNearestBuildingLevel(int typeId, int level) const
{
    const auto* levels = GetBuildingLevels(typeId);
    // Level 0 becomes 1, and level 99 of a type with 10 levels becomes 10. For a type without
    // levels the upper bound wins and gives 0, which is no level; std::clamp wouldn't allow bounds
    // that cross like this.
    return AtLevel(levels, std::min(std::max(level, 1), SizeOf(levels)));
}

const FlatList<Resources>* BuildingLib::GetBuildingCosts(int typeId, int level) const
{
    const Buildings::Level* record = GetBuildingLevel(typeId, level);
    return record ? record->costs() : nullptr;
}

const Resources* BuildingLib::GetBuildingSelectableCost(int typeId, int level, int index) const
{
    const auto* costs = GetBuildingCosts(typeId, level);
    // The index counts from 0, unlike levels. The check for a negative one has to come before the
    // conversion to unsigned.
    return index >= 0 && index < SizeOf(costs) ? costs->Get(unsigned(index)) : nullptr;
}

bool BuildingLib::HaveSelectableCost(int typeId) const
{
    // Judged by level 1 alone: the player has a choice when it lists at least two costs.
    return SizeOf(GetBuildingCosts(typeId, 1)) > 1;
}

std::vector<uint16_t> BuildingLib::BuildingTypeIdsFromClass(Class buildingClass) const
{
    std::vector<uint16_t> ids;
    if (const auto* infos = GetAllBuildings())
    {
        for (const Buildings::Info* info : *infos)
        {
            // A record may lack its type and is then skipped. The ids come in the order of the
            // file.
            if (info->type() && info->type()->buildingClass() == buildingClass)
                ids.push_back(info->type()->id());
        }
    }
    return ids;
}

float BuildingLib::GetStunDurtion(int typeId, int level) const
{
    const auto* list = ListOf(m_file.Get(), &Buildings::Buildings::stunDurations);
    const auto* stuns = FindSorted(list, typeId, &Buildings::StunDurations::buildingType);
    // Durations are stored from level 1 on, so level 3 reads index 2. A type without an entry or a
    // level outside the list gives -1.
    const bool exists = stuns && level >= 1 && level <= SizeOf(stuns->durations());
    return exists ? stuns->durations()->Get(unsigned(level - 1)) : -1;
}

int BuildingLib::GetProductionBuildingType(int resourceId) const
{
    return BuildingTypeFor(ListOf(m_file.Get(), &Buildings::Buildings::productionBuildings), resourceId);
}

int BuildingLib::GetStorageBuildingType(int resourceId) const
{
    return BuildingTypeFor(ListOf(m_file.Get(), &Buildings::Buildings::storageBuildings), resourceId);
}

int BuildingLib::GetResourceProduction(int typeId) const
{
    const int produced = ResourceOf(ListOf(m_file.Get(), &Buildings::Buildings::productionBuildings), typeId);
    // Production goes first: a type that stands in both lists answers with what it produces, and
    // storage is asked only when production has no entry.
    return produced >= 0 ? produced : ResourceOf(ListOf(m_file.Get(), &Buildings::Buildings::storageBuildings), typeId);
}

const Buildings::ProductionUnlock* BuildingLib::GetUnitProductionUnlock(int unitId) const
{
    return FindSorted(ListOf(m_file.Get(), &Buildings::Buildings::unitProductionUnlocks), unitId,
                      &Buildings::ProductionUnlock::id);
}

const Buildings::ProductionUnlock* BuildingLib::GetSpellProductionUnlock(int spellId) const
{
    return FindSorted(ListOf(m_file.Get(), &Buildings::Buildings::spellProductionUnlocks), spellId,
                      &Buildings::ProductionUnlock::id);
}

const BuildingLib::Ids* BuildingLib::GetUnlockBuildingTypes(UnlockType type) const
{
    if (const auto* kinds = ListOf(m_file.Get(), &Buildings::Buildings::unlocksByType))
    {
        // Walked in file order; the first entry of the kind wins.
        for (const Buildings::UnlockByType* kind : *kinds)
        {
            if (kind->unlockType() == type)
                return kind->buildingTypes();
        }
    }
    return nullptr;
}

// Tries the building types in the order of their list, and the levels of each from 1 up. So the
// result is the lowest fitting level of the first type that fits, not the lowest among all types.
// If level 2 of a building allows a unit up to level 2, and its level 4 up to level 3, then unit
// level 3 gives that building and 4. The locker is written only on success.
bool BuildingLib::GetLocker(UnlockType type, int id, int level, std::pair<int, int>& locker) const
{
    const Ids* buildings = GetUnlockBuildingTypes(type);
    // A level above the last one of the thing ends the search before any building is looked at.
    if (!buildings || CountLevels(*this, type, id) < level)
        return false;
    for (const uint16_t building : *buildings)
    {
        const auto* levels = GetBuildingLevels(building);
        for (int step = 1; step <= SizeOf(levels); ++step)
        {
            // AtLevel can be dereferenced because the step stays between 1 and the number of
            // levels.
            if (Unlocks(*AtLevel(levels, step), type, id, level))
            {
                locker = {building, step};
                return true;
            }
        }
    }
    return false;
}

const FlatList<Buildings::ShopGroupTypes>* BuildingLib::GetShopGroupTypes() const
{
    return ListOf(m_file.Get(), &Buildings::Buildings::shopGroups);
}

const BuildingLib::Classes* BuildingLib::GetTypesForGroup(ShopGroup group) const
{
    // Needs the groups sorted by their group value.
    const auto* found = FindSorted(GetShopGroupTypes(), group, &Buildings::ShopGroupTypes::group);
    return found ? found->classes() : nullptr;
}

ShopGroup BuildingLib::GetShopGroupByClass(Class buildingClass) const
{
    if (const auto* groups = GetShopGroupTypes())
    {
        for (const Buildings::ShopGroupTypes* group : *groups)
        {
            // A class listed in several groups belongs to the first of them in the file.
            if (Has(group->classes(), buildingClass))
                return group->group();
        }
    }
    return ShopGroup::None;
}

const BuildingLib::Classes* BuildingLib::GetBuildingSelectorClasses() const
{
    return ListOf(m_file.Get(), &Buildings::Buildings::selectorClasses);
}

bool BuildingLib::IsSelectorBuildingClass(Class buildingClass) const
{
    return Has(GetBuildingSelectorClasses(), buildingClass);
}

const BuildingLib::Ids* BuildingLib::GetBuilderIds() const
{
    return ListOf(m_file.Get(), &Buildings::Buildings::builderIds);
}

int BuildingLib::GetBuildersMaxAmount() const
{
    // Each builder id stands for one possible builder, so the length of the list is the limit; 0
    // without a file.
    return SizeOf(GetBuilderIds());
}
} // namespace Lib
