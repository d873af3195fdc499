/*
 * Folds the server's building records into running totals: builders, slots, capacities, unlocks
 * and the castle's level. ApplyBuildingsEffects passes each record to ApplyBuildingEffects, where
 * StoreRecord files it and tells the level it replaces, so that the perks of the old level can be
 * taken off and those of the new one added. Unlocks only rise until Clean resets the object.
 * Capacities need a second step: ApplyBuildingsBoosts copies the perk sums and adds what buildings
 * on the home map give to storages near them, so it has to run after the records.
 */
#include "game_logic/village/BuildingManager.h"

#include "common/utils/Logger.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "top_event/TopEventManager.h"

#include "schemas/buildings_generated.h"

#include <algorithm>

using Lib::Each;
using Lib::Buildings::PerkParameterType;

namespace
{
constexpr const char* c_category = "BuildingManager";

// Lives outside the manager, so connections outlast Clean(), which replaces the whole object.
Signal<int>& CastleUpgradedSignal()
{
    static Signal<int> signal;
    return signal;
}

void Raise(int& value, int to)
{
    value = std::max(value, to);
}
} // namespace

Connectable<int>& BuildingManager::GetCastleUpgradedSignal()
{
    return CastleUpgradedSignal();
}

Signal<>& BuildingManager::GetUpdateSignal()
{
    static Signal<> signal;
    return signal;
}

// A level below 1 counts as being built whatever the other fields say; from level 1 on the record
// must be incomplete and in the Build process. Then the next level decides: a building at level 3
// under upgrade holds a builder only if level 4 has a build time other than 0.
bool BuildingManager::OccupiesBuilder(const BuildingInfo& record)
{
    const bool building =
        record.GetLevel() < 1 || (!record.IsCompleted() && record.GetProcessType() == BuildingInfo::Build);
    if (!building)
        return false;
    const Lib::Buildings::Level* next =
        BuildingTable().GetNearestBuildingLevel(record.GetTypeId(), record.GetLevel() + 1);
    return next && next->buildTime() != 0;
}

void BuildingManager::ApplyBuildingsEffects(const std::vector<BuildingInfo>& records, bool fresh)
{
    // Kept before Clean() sets it to -1, so that a full reload also notices growth: 5 before and 6
    // in the new list fires the signal with 6. On the first load it is -1 and nothing fires.
    const int castleLevel = m_castleLevel;
    if (fresh)
        Clean();
    for (const BuildingInfo& record : records)
        ApplyBuildingEffects(record, fresh);
    LoggerDoLog(ILogger::Debug, c_category, "%lld builders used", static_cast<long long>(m_buildersInUse));

    if (castleLevel == -1 || castleLevel >= m_castleLevel)
        return;
    LoggerDoLog(ILogger::Debug, c_category, "Castle upgraded to level %d", m_castleLevel);
    // Fired after the loop, so listeners find the totals of all the records, not just those up to
    // the castle.
    CastleUpgradedSignal().Call(m_castleLevel);
}

void BuildingManager::ApplyBuildingEffects(const BuildingInfo& record, bool fresh)
{
    const int typeId = record.GetTypeId();
    const auto levels = Each(BuildingTable().GetBuildingLevels(typeId));
    if (levels.empty())
        return;

    const int oldLevel = StoreRecord(record, fresh);
    if (TopEventManager& event = TopEvent();
        typeId == event.GetEventBuildingId() && !event.IsEnabled() && !event.GetTopEventInfo().IsInited())
        event.GetTopEvent(true);
    // Capped at the number of levels in the design data: a record of level 12 counts as 10 when
    // the table has 10.
    const int level = std::min(record.GetLevel(), levels.size());
    if (level < 1)
        return;

    // The difference is what remains: a storage going from 1000 to 1500 adds 500, and a record
    // that comes again at the same level adds nothing.
    AddPerks(typeId, level, +1);
    AddPerks(typeId, oldLevel, -1);
    // Each level of a type is applied once, however many buildings of it there are. With 2
    // applied, a building of level 4 brings levels 3 and 4, and a second one of level 3 brings
    // nothing.
    for (int& applied = m_appliedLevel[typeId]; applied < level; ++applied)
        ApplyUnlocks(*BuildingTable().GetBuildingLevel(typeId, applied + 1));

    if (typeId == BuildingTypes::c_castle)
        m_castleLevel = level;
    else if (typeId == BuildingTypes::c_clanHouse)
        m_clanAvailable = true;
    else
        ApplyProduction(record);
}

/// Files the record and counts its builder. Gives the level of the record that it replaces, 0 without one.
int BuildingManager::StoreRecord(const BuildingInfo& record, bool fresh)
{
    const int typeId = record.GetTypeId();
    std::vector<BuildingInfo>& records = m_buildings[typeId];
    m_buildersInUse += OccupiesBuilder(record);
    // A fresh record is appended without a search, so the caller must not send the same id twice.
    if (fresh)
    {
        records.push_back(record);
        return 0;
    }

    m_countCache.erase({typeId, record.GetLevel()});
    if (const auto old = std::ranges::find(records, record.GetId(), &BuildingInfo::GetId); old != records.end())
    {
        // The new record's builder was counted above, so the old one's comes off. When an upgrade
        // ends, that is 0 added and 1 taken away.
        m_buildersInUse -= OccupiesBuilder(*old);
        return std::exchange(*old, record).GetLevel();
    }

    records.push_back(record);
    if (int& pending = m_pendingConstructions[typeId]; pending > 0)
    {
        --pending; // the record now speaks for the builder that its start has counted
        m_buildersInUse -= GameBuildingHelpers::BuildingLevelUsesBuilder(typeId, 1);
    }
    return 0;
}

void BuildingManager::AddPerks(int typeId, int level, int sign)
{
    if (level < 1)
        return;
    for (const Lib::Buildings::Perk* perk : Each(BuildingTable().GetNearestBuildingLevel(typeId, level)->perks()))
        if (int64_t* sum = PerkParam(perk->type(), perk->param()))
            *sum += sign * int64_t(perk->value());
}

int64_t* BuildingManager::PerkParam(PerkParameterType type, int id)
{
    switch (type)
    {
    case PerkParameterType::ResourceCapacity:
        return &m_perkResourceCapacity[id];
    case PerkParameterType::UnitSlots:
        return &m_unitSlots;
    case PerkParameterType::Builders:
        return &m_builders;
    case PerkParameterType::SpellSlots:
        return &m_spellSlots;
    case PerkParameterType::TrapChargeSlots:
        return &m_trapChargesSlots;
    }
    QX_ASSERT(false, "Unsupported perk parameter type");
    return nullptr;
}

// Keeps the maximum instead of summing: a count of 2 from one level and 3 from another allows 3
// buildings, not 5. The order in which buildings arrive therefore does not matter here.
void BuildingManager::ApplyUnlocks(const Lib::Buildings::Level& level)
{
    for (const Lib::Buildings::BuildingUnlock* unlock : Each(level.buildingUnlocks()))
    {
        Raise(m_maxBuildingLevel[unlock->buildingType()], unlock->maxLevel());
        Raise(m_maxBuildingCount[unlock->buildingType()], unlock->count());
    }
    for (const Lib::Buildings::Unlock* unlock : Each(level.unitUnlocks()))
        Raise(m_maxUnitLevel[unlock->id()], unlock->level());
    for (const Lib::Buildings::Unlock* unlock : Each(level.spellUnlocks()))
        Raise(m_maxSpellLevel[unlock->id()], unlock->level());
}

/// What barracks train and the spell house brews.
void BuildingManager::ApplyProduction(const BuildingInfo& record)
{
    const int typeId = record.GetTypeId();
    const bool barracks = typeId == BuildingTypes::c_barracks || typeId == BuildingTypes::c_secondBarracks;
    if (!barracks && typeId != BuildingTypes::c_spellHouse)
        return;
    // A barracks being upgraded leaves the active ones, yet what it has unlocked stays in the
    // sets.
    if (!record.IsCompleted())
    {
        m_activeBarracks.erase(record.GetId());
        return;
    }

    if (barracks)
        m_activeBarracks.insert(record.GetId());
    for (const Lib::Buildings::Level* level : Each(BuildingTable().GetBuildingLevels(typeId), record.GetLevel()))
        for (const int id : Each(barracks ? level->trainableUnits() : level->producibleSpells()))
            (barracks ? m_unlockedUnits : m_unlockedSpells).insert(id);
}

void BuildingManager::ApplyConstructingBuildingEffects(int typeId)
{
    // Counted by type, as there is no record to file yet. StoreRecord takes one off for each later
    // record with an unknown id: after two starts the first such record leaves 1.
    ++m_pendingConstructions[typeId];
    m_buildersInUse += GameBuildingHelpers::BuildingLevelUsesBuilder(typeId, 1);
    NotifyBuildingsChanged();
}

void BuildingManager::ApplyBuildingsBoosts()
{
    // Starts from the plain sums each time, so repeated calls do not stack the boosts.
    m_resourceCapacity = m_perkResourceCapacity;
    const GameCore::Map& map = *Home().GetHomeMap();
    const Lib::BoostLib& boosts = BoostTable();
    for (const auto& [id, source] : map.GetBuildings())
    {
        const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(*source);
        if (!type || !type->attack())
            continue;
        for (const Lib::Buildings::AttackEffect* effect : Each(type->attack()->effects()))
        {
            const Lib::Boost* boost = boosts.GetBoost(effect->boostId());
            const int resourceFilter = boosts.GetScopeBoostData(boost, Lib::BoostScope::ResourceCapacity);
            if (resourceFilter < 0)
                continue;
            for (const auto& storage : map.GetBuildingsInRange(source->GetIsoPos(), effect->range(), false))
                BoostStorage(*storage, resourceFilter, boost->modifierValue);
        }
    }
}

/// The filter is a resource's id, or 0 for all.
void BuildingManager::BoostStorage(const GameBuilding& storage, int resourceFilter, float multiplier)
{
    const Lib::Buildings::Level* level =
        BuildingTable().GetNearestBuildingLevel(storage.GetTypeId(), storage.GetLevel());
    if (!level || storage.GetLevel() == 0)
        return;
    for (const Lib::Buildings::Perk* perk : Each(level->perks()))
    {
        if (perk->type() != PerkParameterType::ResourceCapacity || (resourceFilter && perk->param() != resourceFilter))
            continue;
        int64_t& capacity = m_resourceCapacity[perk->param()];
        // Each boost is worked out from the perk's own value, so several add up instead of
        // multiplying: 1000 with two boosts of 1.5 becomes 1500, then 2000, not 2250.
        capacity = int64_t((multiplier - 1) * float(perk->value()) + float(capacity));
    }
}

void BuildingManager::ReplaceInfoId(int oldId, int newId)
{
    // Ends at the first match, so an id has to be unique across all types.
    for (auto& [typeId, records] : m_buildings)
        if (const auto found = std::ranges::find(records, oldId, &BuildingInfo::GetId); found != records.end())
            return found->SetId(newId);
}

void BuildingManager::RemoveBuilding(int typeId, int serverId)
{
    std::erase_if(m_buildings[typeId], [serverId](const BuildingInfo& record) { return record.GetId() == serverId; });
}

GAME_MANAGER(BuildingManager);
