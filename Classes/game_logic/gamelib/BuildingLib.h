#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <utility>
#include <vector>

namespace Lib
{
struct Resources;

namespace Buildings
{
// schemas/buildings_generated.h
struct Buildings;
struct Info;
struct Level;
struct ProductionUnlock;
struct ShopGroupTypes;
struct Type;
enum class Class : uint8_t;
enum class ShopGroup : uint8_t;
enum class UnlockType : uint8_t;
} // namespace Buildings

/// The building types with their levels, and what ties the game together by them.
class BuildingLib
{
public:
    using Class = Buildings::Class;
    using Classes = flatbuffers::Vector<Class>;
    using Ids = flatbuffers::Vector<uint16_t>;

    BuildingLib();
    void LoadFromJson(const JsonValue& root);

    // Types and their levels, which count from 1. Null when there is no such thing; an unknown type is reported, too.

    const FlatList<Buildings::Info>* GetAllBuildings() const;
    const Buildings::Info* GetBuildingInfo(int typeId) const;
    const Buildings::Type* GetBuildingType(int typeId) const;
    const FlatList<Buildings::Level>* GetBuildingLevels(int typeId) const;
    const Buildings::Level* GetBuildingLevel(int typeId, int level) const;
    /// The given level or, when it doesn't exist, the nearest one that does.
    const Buildings::Level* GetNearestBuildingLevel(int typeId, int level) const;
    /// The costs of building the type, or of upgrading it to this level. The player chooses one of them.
    const FlatList<Resources>* GetBuildingCosts(int typeId, int level) const;
    const Resources* GetBuildingSelectableCost(int typeId, int level, int index) const;
    bool HaveSelectableCost(int typeId) const;
    std::vector<uint16_t> BuildingTypeIdsFromClass(Class buildingClass) const;
    /// Seconds that a trap holds its victims, or -1.
    float GetStunDurtion(int typeId, int level) const;

    // Resources. -1 when nothing produces or stores it.

    int GetProductionBuildingType(int resourceId) const;
    int GetStorageBuildingType(int resourceId) const;
    /// What a building type produces or stores.
    int GetResourceProduction(int typeId) const;

    // What unlocks what.

    /// From which building, and which level of it, a unit or spell can be trained; null when none trains it.
    const Buildings::ProductionUnlock* GetUnitProductionUnlock(int unitId) const;
    const Buildings::ProductionUnlock* GetSpellProductionUnlock(int spellId) const;
    const Ids* GetUnlockBuildingTypes(Buildings::UnlockType type) const;
    /// The building type and its first level that allow a thing of this level. False when none does.
    bool GetLocker(Buildings::UnlockType type, int id, int level, std::pair<int, int>& locker) const;
    int32_t GetTavernUnlockTHLevel() const { return m_tavernUnlockTH; }

    // The shop.

    const FlatList<Buildings::ShopGroupTypes>* GetShopGroupTypes() const;
    const Classes* GetTypesForGroup(Buildings::ShopGroup group) const;
    /// None when no group lists the class.
    Buildings::ShopGroup GetShopGroupByClass(Class buildingClass) const;
    /// The classes of which the upgrade selector also offers new buildings.
    const Classes* GetBuildingSelectorClasses() const;
    bool IsSelectorBuildingClass(Class buildingClass) const;
    const Ids* GetBuilderIds() const;
    int GetBuildersMaxAmount() const;

private:
    FlatRoot<Buildings::Buildings> m_file;
    int32_t m_tavernUnlockTH = 0;
};
} // namespace Lib

inline const Lib::BuildingLib& BuildingTable()
{
    return *Lib::Loc::Get<Lib::BuildingLib>();
}
