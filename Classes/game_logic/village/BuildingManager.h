#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/village/BuildingInfo.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

class GameBuilding;

namespace Lib::Buildings
{
// schemas/buildings_generated.h
struct BuildingUnlock;
struct Level;
struct ResourceProduction;
enum class Class : uint8_t;
enum class PerkParameterType : uint8_t;
} // namespace Lib::Buildings

/// What the player's buildings amount to: capacities, builders, the castle's level, what is unlocked. The home map
/// controller feeds it the server's records; everybody else asks.
class BuildingManager
{
public:
    /// Whether the castle is high enough to clear a region.
    enum RegionVerdict : int
    {
        CleanNow,
        CleanAtNextLevel,
        CleanLater
    };

    /// Fired with the castle's new level; never for the first load.
    static Connectable<int>& GetCastleUpgradedSignal();
    /// Fired when anything that this manager tells may have changed.
    static Signal<>& GetUpdateSignal();
    static void NotifyBuildingsChanged() { GetUpdateSignal().Call(); }

    // What the buildings give

    /// -1 until the castle is known.
    int GetCastleLevel() const { return m_castleLevel; }
    int GetBuilders() const { return int(m_builders); }
    int GetBuildersInUse() const { return int(m_buildersInUse); }
    int GetUnitSlots() const { return int(m_unitSlots); }
    int GetSpellSlots() const { return int(m_spellSlots); }
    int GetTrapChargesSlots() const { return int(m_trapChargesSlots); }
    /// What the storages hold at most.
    int64_t GetMaxResource(int resourceId) const;
    bool IsClanAvailable() const { return m_clanAvailable; }
    bool IsSandAvailable() const;

    // What the buildings unlock; 0 for what is locked

    int GetMaxAvailableBuildings(int typeId) const;
    int GetMaxAvailableBuildingLevel(int typeId) const;
    int GetMaxAvailableUnitLevel(int unitId) const;
    int GetMaxAvailableSpellLevel(int spellId) const;
    int GetMaxProductableSpellLevel(int spellId) const;
    bool CanHaveMoreBuildings(int typeId) const;
    const std::set<int>& GetUnlockedUnits() const { return m_unlockedUnits; }
    const std::set<int>& GetUnlockedSpells() const { return m_unlockedSpells; }
    bool IsUnitProductionAvailable(int unitId) const { return m_unlockedUnits.contains(unitId); }
    bool IsSpellProductionAvailable(int spellId) const { return m_unlockedSpells.contains(spellId); }
    /// Some unit, or spell, is below the level to which it may be researched.
    bool IsUnitsUpgradeAvailable() const;
    bool IsSpellsUpgradeAvailable() const;

    // The records

    /// In the order of their arrival.
    const std::vector<BuildingInfo>& GetBuildingsOfType(int typeId) const;
    std::vector<BuildingInfo> GetBuildingsOfClass(Lib::Buildings::Class buildingClass) const;
    int GetBuildingsCountOfClass(Lib::Buildings::Class buildingClass) const;
    /// Also counts buildings just started, of which there is no record yet.
    int GetBuildingsCountOfType(int typeId) const;
    /// Counts the buildings at a level or above. A remembered count may be old: only a record of exactly this level or
    /// a full load drops it.
    int GetBuildingsCountOfType(int typeId, int level, bool useCache) const;
    /// The remembered count of buildings at a level or above. Counts and remembers it when there is none.
    int GetBuildingsCountOfTypeCache(int typeId, int level);
    int GetBuildingsCountOfTypeWithLevel(int typeId, int level) const;
    int GetBuildingsCountOfTypeInConstruction(int typeId, int level) const;
    /// The server id of the first building of a type; -1 when there is none.
    int GetBuildingServerId(int typeId) const;
    /// The highest level among the player's buildings of a type; -1 when there is none.
    int GetBuildingMaxLevel(int typeId) const;
    /// The construction that frees a builder soonest; or null.
    const BuildingInfo* GetBuildingInfoToAccelerate() const;
    /// The server ids of the completed ones.
    const std::set<int>& GetActiveBarracks() const { return m_activeBarracks; }
    /// The server id of the barracks that new soldiers come out of; 0 without any. The choice depends on the day and
    /// stays until the next full load.
    int GetFavoriteBarrack();

    // The design data

    /// Null when that level produces nothing.
    static const Lib::Buildings::ResourceProduction* GetResourceProduction(int typeId, int level);
    static uint16_t GetBuildingBulletType(int typeId);
    static bool CanBuildUnit(int typeId, int level, int unitId);
    /// What a building's levels up to the given one unlock together, by the type of the unlocked buildings.
    static std::map<int, Lib::Buildings::BuildingUnlock> GetAllBuildingUnlocks(int typeId, int level);

    // Clearing regions

    /// The largest int for what is no region.
    static int GetCastleLevelToCleanRegion(const BuildingInfo& region);
    RegionVerdict CanCleanRegion(const BuildingInfo& region) const;
    int GetCleaningRegionsCount() const;
    int GetMaxCleaningRegionsCount() const { return 1; }
    bool HaveAvailableCleaners() const { return GetCleaningRegionsCount() < GetMaxCleaningRegionsCount(); }
    /// Starts the clearing, or does it at once for premium currency; finishes one that runs. What the player lacks
    /// for it the shop offers.
    void CleanRegion(const GameBuilding* region, bool instant);

    // Changes

    /// Takes in the server's records; a fresh list replaces all others. The caller fires the update signal.
    void ApplyBuildingsEffects(const std::vector<BuildingInfo>& records, bool fresh);
    /// Takes in one record. `fresh` means that it replaces none.
    void ApplyBuildingEffects(const BuildingInfo& record, bool fresh);
    /// Counts a construction, and its builder, until the server's record comes.
    void ApplyConstructingBuildingEffects(int typeId);
    /// Works out anew what the storages gain from the buildings near them on the home map.
    void ApplyBuildingsBoosts();
    void ReplaceInfoId(int oldId, int newId);
    /// Removes a building's record. What the building gave stays counted.
    void RemoveBuilding(int typeId, int serverId);
    void AddBuilder(int count) { m_builders += count; }
    void Clean() { *this = BuildingManager(); }

private:
    static bool OccupiesBuilder(const BuildingInfo& record);
    int StoreRecord(const BuildingInfo& record, bool fresh);
    void AddPerks(int typeId, int level, int sign);
    int64_t* PerkParam(Lib::Buildings::PerkParameterType type, int id);
    void ApplyUnlocks(const Lib::Buildings::Level& level);
    void ApplyProduction(const BuildingInfo& record);
    void BoostStorage(const GameBuilding& storage, int resourceFilter, float multiplier);

    std::map<int, std::vector<BuildingInfo>> m_buildings; // by type
    std::map<int, int> m_pendingConstructions;            // by type
    std::map<int, int64_t> m_perkResourceCapacity;
    std::map<int, int64_t> m_resourceCapacity; // with the boosts
    std::map<int, int> m_appliedLevel;         // by type: up to which its unlocks are counted
    std::map<int, int> m_maxBuildingCount;
    std::map<int, int> m_maxBuildingLevel;
    std::map<int, int> m_maxUnitLevel;
    std::map<int, int> m_maxSpellLevel;
    int64_t m_builders = 0;
    int64_t m_buildersInUse = 0;
    int64_t m_unitSlots = 0;
    int64_t m_spellSlots = 0;
    int64_t m_trapChargesSlots = 0;
    int m_castleLevel = -1;
    bool m_clanAvailable = false;
    std::set<int> m_unlockedSpells;
    std::set<int> m_unlockedUnits;
    std::set<int> m_activeBarracks;
    int m_favoriteBarrack = -1;
    std::map<std::pair<int, int>, int> m_countCache; // by type and level
};

inline BuildingManager& Buildings()
{
    return *Sl::Get<BuildingManager>();
}
