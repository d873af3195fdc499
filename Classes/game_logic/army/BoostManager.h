#pragma once

#include "common/utils/MasterSLocator.h"
#include "common/utils/Signals.h"
#include "game_logic/controller/ScheduleContainer.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "network/Subscriptions.h"

#include <array>
#include <map>
#include <memory>
#include <vector>

class BuildingInfo;
class GameProtocol;

namespace Lib::Buildings
{
enum class Class : uint8_t;
}

/// One boost as it acts on one target.
struct ActiveBoostInfo
{
    enum class Type : int32_t
    {
        Attack,
        Health,
        Resistance, // weakens the attack of the other side
        Other
    };

    enum class TargetType : int32_t
    {
        Building,
        Unit,
        Spell
    };

    int32_t id = 0;
    float value = 0;    // 1.2 raises by a fifth
    uint32_t flags = 0; // see Lib::BoostKinds
    Type type = Type::Other;
    TargetType targetType = TargetType::Building;
};

/// The player's running boosts and what they make of times and costs, and the boosts that act on single spells, unit
/// types and buildings.
class BoostManager
{
public:
    /// Refilled in place by a later answer about the same target.
    using BoostList = std::shared_ptr<const std::vector<ActiveBoostInfo>>;
    using BoostsConnectable = Connectable<int, BoostList>;

    explicit BoostManager(GameProtocol* protocol);

    // What acts on a target. Null until the server has answered; the signal then brings the target's id and its list.

    BoostList RequestSpellBoosts(int spellId) { return Request(TargetType::Spell, spellId); }
    BoostList RequestUnitBoosts(int unitId) { return Request(TargetType::Unit, unitId); }
    BoostList RequestBuildingBoosts(int serverId) { return Request(TargetType::Building, serverId); }
    BoostsConnectable& GetSpellBoostsConnectable() { return Of(TargetType::Spell).arrived; }
    BoostsConnectable& GetUnitBoostsConnectable() { return Of(TargetType::Unit).arrived; }
    BoostsConnectable& GetBuildingBoostsConnectable() { return Of(TargetType::Building).arrived; }
    /// Forgets all answers.
    void ClearCache();
    /// Forgets the boosts that a moved building may have changed: it may have left or entered another one's reach.
    void OnBuildingChanged(const BuildingInfo& building);

    // The player's own boosts

    void BoostBuy(int boostId);
    void BoostBuyForBuilding(int boostId, int serverId);
    bool IsBoosted(int boostId) const;
    bool IsBoosted(int boostId, int serverId) const;
    /// Server time; 0 without such a boost.
    int64_t GetBoostFinish(int boostId) const;
    int64_t GetBoostFinish(int boostId, int serverId) const;
    /// Uses left.
    int GetBoostAvailableAmount(int boostId) const;

    // What the player's boosts make of times and costs in the village

    float GetHomeBoostMultiplier(Lib::BoostScope scope) const;
    int64_t GetBoostedConstructionTime(int64_t seconds) const;
    int64_t GetBoostedResearchTime(int64_t seconds) const;
    /// What construction costs with the running boosts, in percent of the full price.
    int GetBoostedConstructionPercent() const;
    int GetBoostedResearchPercent() const;
    /// The flag tells whether boosts can act on any part of the cost.
    ResourceMap GetBoostedConstructionCost(const Lib::Resources* cost, bool& boostable) const;
    ResourceMap GetBoostedConstructionCost(const CostPair& cost, bool& boostable) const;
    ResourceMap GetBoostedConstructionCost(const Lib::Resources* cost) const;
    ResourceMap GetBoostedConstructionCost(const CostPair& cost) const;
    ResourceMap GetBoostedResearchCost(const Lib::Resources* cost) const;
    /// Forgets what earlier boosts amounted to. Asks for the boosts again when the first one ends.
    void ClearHomeCache();

    // What a boost means

    /// The percent that these boosts add together.
    static int GetBoostAmount(const std::vector<int>& boostIds);
    static ActiveBoostInfo::Type ParseBoostFlags(uint32_t flags, ActiveBoostInfo::TargetType target);
    /// What it adds to a unit type, building type or spell: damage, hit points, or else percent.
    static float GetBoostValue(const ActiveBoostInfo& boost, int targetId, int level, int chargeType);
    static float GetBoostAttackValue(float factor, bool isUnit, int typeId, int level, int chargeType);
    static float GetBoostHealthValue(float factor, bool isUnit, int typeId, int level);
    /// Whether a boost of buildings acts on this class. Doesn't check that it is one of buildings.
    static bool CheckBoostBuildingClass(uint32_t flags, Lib::Buildings::Class buildingClass);
    /// Whether a boost acts on buildings, and on this class of them.
    static bool CheckBoostBuilding(uint32_t flags, Lib::Buildings::Class buildingClass);

private:
    using TargetType = ActiveBoostInfo::TargetType;

    struct Targets
    {
        std::map<int, std::shared_ptr<std::vector<ActiveBoostInfo>>> answers;
        Signal<int, BoostList> arrived;
    };

    Targets& Of(TargetType type) { return m_targets[size_t(type)]; }
    BoostList Request(TargetType type, int id);
    void OnBoosts(TargetType type, const JsonValue& answer);
    int64_t BoostTime(Lib::BoostScope scope, int64_t seconds) const;
    ResourceMap BoostCost(Lib::BoostScope scope, ResourceMap cost, bool& boostable) const;

    GameProtocol* m_protocol;
    std::array<Targets, 3> m_targets;
    mutable std::map<Lib::BoostScope, float> m_homeMultipliers;
    ScheduleContainer m_refresh;
    ConnectionContainer m_connections;
    Subscriptions m_subscriptions;
};

inline BoostManager& Boosts()
{
    return *Sl::Get<BoostManager>();
}
