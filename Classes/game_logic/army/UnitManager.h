#pragma once

#include "common/utils/MasterSLocator.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/GameLibListener.h"

#include <map>
#include <string>
#include <unordered_map>

namespace Lib
{
enum class Faction : uint8_t;
}

/// Answers what a unit type or hero is like for this player: the unit table joined with his research, heroes,
/// barracks and boosts. Levels count from 1; what a missing level would have reads as 0 or null.
class UnitManager final : public GameLibListener
{
public:
    void OnGotLibData(const JsonValue& root) override;
    /// Forgets the researched levels and whose pictures stand in for whom.
    void Reset();

    // Levels

    /// Takes a level that the server reports. A rise counts for the perk tasks, the first report doesn't.
    void UpdateUnitLevel(int unitId, int level);
    /// 1 for a hero that the player lacks.
    int GetLevel(int unitId) const;
    int GetNonHeroUnitLevel(int unitId) const;
    int GetMaxLevel(int unitId) const;
    /// The highest level that the player's buildings allow; 0 while they don't allow the unit.
    int GetMaxAvailableLevel(int unitId) const;

    // The type

    bool IsHero(int unitId) const;
    /// The room that one takes in an army.
    int GetSlots(int unitId) const;
    float GetSpeed(int unitId) const;
    /// How far from its place a unit may stand, in cells.
    float GetVisualDelta() const { return m_visualDelta; }
    static std::string FactionToString(Lib::Faction faction);

    // Strength. Without a level the player's counts.

    float GetDPS(int unitId) const;
    float GetDPS(int unitId, int level) const;
    float GetNextDPS(int unitId) const { return GetNextDPS(unitId, GetLevel(unitId)); }
    float GetNextDPS(int unitId, int level) const { return GetDPS(unitId, level + 1); }
    float GetMaxDPS(int unitId) const { return GetDPS(unitId, GetMaxLevel(unitId)); }
    int GetHitPoints(int unitId) const;
    int GetHitPoints(int unitId, int level) const;
    int GetNextHitPoints(int unitId) const { return GetNextHitPoints(unitId, GetLevel(unitId)); }
    int GetNextHitPoints(int unitId, int level) const { return GetHitPoints(unitId, level + 1); }
    int GetMaxHitPoints(int unitId) const { return GetHitPoints(unitId, GetMaxLevel(unitId)); }

    // Prices, and times in seconds

    const Lib::Resources* GetHireCost(int unitId) const;
    const Lib::Resources* GetNextHireCost(int unitId) const;
    /// The training time: the more barracks train the unit, the shorter. The cache is the building manager's count of
    /// them.
    int GetHireTime(int unitId, bool useCache) const;
    /// The time for the next level, with the running boosts.
    int GetResearchTime(int unitId) const;
    ResourceMap GetResearchCost(int unitId) const;
    /// What a hero needs to reach a level; level 1 hires him. No cost, and a report, for anything but a hero.
    CostPair GetHeroLevelRequiredResource(int unitId, int level) const;

    // A type without pictures of its own looks like its prototype.

    int GetPrototypeIdIfNeeded(int unitId) const;
    std::string GetPrototypeAssetIfNeeded(int unitId) const;
    int GetPrototypeBulletIfNeeded(int unitId) const;

private:
    float m_visualDelta = 0.3f;
    std::map<int, int> m_levels; // researched, by unit type
    mutable std::unordered_map<int, int> m_prototypes;
};

inline UnitManager& Units()
{
    return *Sl::Get<UnitManager>();
}
