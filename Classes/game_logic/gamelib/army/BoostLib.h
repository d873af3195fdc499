#pragma once

#include "common/utils/Json.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <unordered_map>

namespace Lib
{
/// The bits by which the battle simulation tells kinds of objects. These hold until it has named its own.
struct BoostKinds
{
    uint32_t building = 1u << 31;
    uint32_t health = 1u << 30;
    uint32_t attack = 1u << 29;
    uint32_t defender = 1u << 28;
    uint32_t custom = 1u << 27;
    uint32_t buildingNoTrap = 1u << 20;
    uint32_t buildingTrap = 1u << 19;
    uint32_t buildingStorage = 1u << 18;
    uint32_t buildingDefense = 1u << 17;
    uint32_t buildingWall = 1u << 16;
    uint32_t bonusResources = 1u << 16;
    uint32_t unitHero = 1u << 8;
    uint32_t unitMelee = 1u << 7;
    uint32_t unitRanged = 1u << 6;
    uint32_t unitGround = 1u << 5;
    uint32_t unitAir = 1u << 4;
    uint32_t factionSand = 1u << 3;
    uint32_t factionChaos = 1u << 2;
    uint32_t factionLife = 1u << 1;
    uint32_t spell = 1u << 0;
    uint32_t customValueMask = 4095;
};

/// The simulation's own bits. Templates take them over at the next load of the design data.
void SetBoostKinds(const BoostKinds& kinds);
const BoostKinds& GetBoostKinds();

/// What a boost acts on.
enum class BoostScope : int32_t
{
    UnitHireTime,
    Unnamed, // no text of the design data means it
    BuildCost,
    ResearchCost,
    BuildTime,
    ArmyResearchTime,
    ResourceCapacity,
    ResourceProduction,
    Battle,
    None
};

struct BoostTemplate
{
    uint32_t kindMask = 0; // see BoostKinds
    BoostScope scope{};
    std::string asset;

    void FromJson(const JsonValue& value);
};

struct Boost
{
    int32_t id = 0;
    int32_t templateId = 0;
    int32_t perkType = 0;
    float modifierValue = 1;
    bool limitCounter = false; // it ends after so many uses
    int32_t duration = 0;      // seconds
    int32_t cost = 0;          // premium currency

    void FromJson(const JsonValue& value);
};

/// What makes things quicker, cheaper or stronger for a while.
class BoostLib
{
public:
    void LoadFromJson(const JsonValue& root);

    // Null when there is none.

    const BoostTemplate* GetBoostTemplate(int templateId) const;
    const BoostTemplate* GetBoostTemplateByBoost(int boostId) const;
    const Boost* GetBoost(int boostId) const;
    const std::unordered_map<int32_t, Boost>& GetBoosts() const { return m_boosts; }
    /// A boost with this scope, always the same one.
    const Boost* GetAnyBoostByScope(BoostScope scope) const;

    /// The number that a custom template of this scope carries, or -1.
    int32_t GetScopeBoostData(const Boost* boost, BoostScope scope) const;
    bool IsResourceBoostable(int resourceId) const { return m_boostableResources.contains(resourceId); }
    /// Keeps what a boost makes of times and costs in the village within limits.
    float ClampHomeMuliplier(float multiplier) const;

private:
    std::unordered_map<int32_t, Boost> m_boosts;
    std::unordered_map<int32_t, BoostTemplate> m_templates;
    mutable std::map<BoostScope, int32_t> m_boostByScope; // those asked for; 0: there is none
    std::set<int32_t> m_boostableResources;
    float m_minVillageBoostModifier = 0.1f;
};
} // namespace Lib

inline const Lib::BoostLib& BoostTable()
{
    return *Lib::Loc::Get<Lib::BoostLib>();
}
