#pragma once

#include "engine/files/Data.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/FlatFile.h"
#include "game_logic/gamelib/LibLocator.h"

#include <array>

namespace Lib
{
namespace CrusadeMap
{
// schemas/crusadeMaps_generated.h
struct Map;
struct Maps;
struct Pack;
} // namespace CrusadeMap

/// The islands of each crusade, read from its file when first asked for. A file that fails is reported once.
class CrusadeMapCache
{
public:
    // Null when there is none.
    const CrusadeMap::Maps* GetMaps(int eventId);
    const CrusadeMap::Map* GetMap(int eventId, int mapId);

private:
    std::unordered_map<int32_t, engine::Data> m_files; // empty: it has failed
};

/// The rules of the crusade. What isn't there is reported, and a record of defaults stands in.
class CrusadeLib
{
public:
    enum class SlotType : int32_t
    {
        Spell,
        Unit,
        Hero
    };

    struct RewardChest
    {
        int32_t id = 0;
        int32_t stars = 0; // that open it
        int32_t relicChest = 0;
    };

    /// A totem.
    struct EnergyPoint
    {
        int32_t id = 0;
        int32_t unlockAfterMap = 0;
        int32_t energyCap = 0;
        std::vector<Gift> rewards;
    };

    struct SlotUnlock
    {
        int32_t slot = 0;          // how many are open with it
        int32_t basePackLimit = 0; // how many equal packs an army may have then
        CostPair cost;
    };

    struct ShopLot
    {
        int32_t id = 0;
        int32_t dailyLimit = 0;
        std::vector<int32_t> sublot; // of LotsLib: one for each purchase of a day, the last for all further ones
    };

    struct Event
    {
        int32_t id = 0; // of the promo event
        std::vector<int32_t> missionMaps;
        std::vector<RewardChest> rewardChests;
        int32_t energyResource = -1;
        int32_t energyCooldown = 68400;
        int32_t basicEnergyCap = 0;
        std::vector<EnergyPoint> energyPoints;
        int32_t tournamentResource = -1;
        int32_t tournamentUnlockResources = 0;
        bool unlockPortal = true;
        std::vector<SlotUnlock> unitSlots;
        std::vector<SlotUnlock> spellSlots;
        std::vector<SlotUnlock> heroSlots;
        std::vector<ShopLot> shop;
        CostPair battleCost;
        int32_t minTHLevel = 0;
        int32_t check4thUnitSlotAtMapIndex = 0; // for the tutorial, like the next
        int32_t checkHeroOrSpellSlotAtMapIndex = 0;
    };

    /// An island.
    struct CrusadeMap
    {
        int32_t id = 0;
        int32_t townhallLevel = 0;
        std::string name;          // see GetCaption
        std::vector<Gift> reward1; // for the first star
        std::vector<Gift> reward2;
        std::vector<Gift> reward3;

        /// The name as players read it: some data hold it as it is, others a text's key.
        std::string GetCaption() const;
    };

    struct ContestReward
    {
        int32_t toPlace = 0;
        int32_t icon = 0;
        int32_t amount = 0; // pearls
    };

    void LoadFromJson(const JsonValue& root);

    const Event& GetEvent(int eventId) const;
    int GetMinTHLevel(int eventId) const { return GetEvent(eventId).minTHLevel; }
    const EnergyPoint& GetEnergyPoint(int eventId, int pointId) const;
    const RewardChest& GetRewardChest(int eventId, int chestId) const;

    bool MapExist(int mapId) const { return m_maps.contains(mapId); }
    const CrusadeMap& GetMap(int mapId) const;
    // An island's fort and packs; null when there are none.
    const Lib::CrusadeMap::Map* GetFlatMap(int eventId, int mapId) const { return m_mapCache.GetMap(eventId, mapId); }
    const FlatList<Lib::CrusadeMap::Pack>* GetPacks(int eventId, int mapId, SlotType type) const;
    const Lib::CrusadeMap::Pack* GetPack(int eventId, int mapId, SlotType type, int packId) const;

    /// In pearls.
    int GetDailyQuestReward() const { return m_dailyQuestReward; }
    int GetDailyMaxStars() const { return m_dailyMaxStars; }
    int GetFirstEventTS() const { return m_firstEventTS; }
    static const std::string& GetMusicFilename();

    float GetMaxTournamentMultiplier() const { return m_multipliers.empty() ? 1 : m_multipliers.rbegin()->second; }
    /// The factor for a member's reward that an amount of the tournament's resource earns. 0 below the first step.
    float GetTournamentMultiplier(int amount) const;
    /// All 0 for a place without one.
    const ContestReward& GetTournamentReward(int place) const;
    /// Reads the reward in a JSON member and gives its pearls; 0 for any other resource.
    static int ReadRewardAmount(const JsonValue& value, std::string_view name);

private:
    void ReadRule(const JsonValue& rule);

    std::map<int32_t, Event> m_events;
    std::map<int32_t, CrusadeMap> m_maps;
    mutable CrusadeMapCache m_mapCache;
    std::map<int32_t, float> m_multipliers;      // by the least amount
    std::vector<ContestReward> m_contestRewards; // by place
    int32_t m_firstEventTS = 0;
    int32_t m_dailyQuestReward = 20;
    int32_t m_dailyMaxStars = 5;
};
} // namespace Lib

inline const Lib::CrusadeLib& CrusadeTable()
{
    return *Lib::Loc::Get<Lib::CrusadeLib>();
}

namespace CrusadePack
{
/// The army of a battle: a pack's id for each slot, 0 for an empty one.
using Slots = std::array<int32_t, 10>;

constexpr Lib::CrusadeLib::SlotType GetSlotType(size_t slot)
{
    using enum Lib::CrusadeLib::SlotType;
    return slot < 2 ? Spell : slot < 7 ? Unit : Hero;
}

/// How often each pack stands in the army.
std::map<Lib::CrusadeLib::SlotType, std::map<int, int>> GetSortedPacks(const Slots& slots);
} // namespace CrusadePack
