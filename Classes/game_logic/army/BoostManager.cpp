#include "game_logic/army/BoostManager.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/StringUtils.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "network/GameProtocol.h"
#include "utils/JsonArgs.h"

#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>
#include <cmath>
#include <optional>

using Lib::BoostScope;
using Lib::Buildings::Class;
using Target = ActiveBoostInfo::TargetType;
using Type = ActiveBoostInfo::Type;

namespace
{
struct TargetCall
{
    const char* name;
    const char* idKey;
};

// By target type.
constexpr TargetCall c_calls[] = {{"boost_getBoostsForBuilding", "buildingId"},
                                  {"boost_getBoostsForUnit", "unitTypeId"},
                                  {"boost_getBoostsForSpell", "spellId"}};

/// The first of the player's boosts of a type, or an empty record.
BoostInfo Owned(int boostId, std::optional<int> serverId = {})
{
    for (const BoostInfo& boost : gc()->GetGameInfo().GetBoostInfos())
    {
        if (boost.typeId == boostId && (!serverId || boost.buildingId == *serverId))
            return boost;
    }
    return {};
}

/// The kinds of boosts that mean nothing to a unit: those of buildings for a healer, who doesn't attack them.
uint32_t KindsThatPassBy(int unitId)
{
    const Lib::Units::Type* type = UnitTable().GetUnitType(unitId);
    if (!type || !type->stats() || !type->stats()->healer())
        return 0;
    const Lib::BoostKinds& kinds = Lib::GetBoostKinds();
    return kinds.buildingWall | kinds.buildingDefense | kinds.buildingStorage | kinds.building;
}

/// Leaves out what makes no difference that a player could see.
void ReadBoosts(const JsonValue& answer, Target target, int typeId, int level, std::vector<ActiveBoostInfo>& list)
{
    constexpr float c_leastValue = 0.05f;
    const uint32_t ignoredKinds = target == Target::Unit ? KindsThatPassBy(typeId) : 0;
    const bool isTrap = target == Target::Building && GameBuildingHelpers::BuildingTypeHasClass(typeId, Class::Trap);
    JsonHelper::EnumerateObj(answer, "boosts", [&](const char* name, const JsonValue& value) {
        ActiveBoostInfo boost{.id = utils::string::toNumber<int>(name), .targetType = target};
        int64_t flags = 0; // the highest bit may come as a sign
        if (!JsonHelper::ReadInt(value, "flags", flags) || !JsonHelper::ReadInt(value, "value", boost.value))
            return;
        boost.flags = uint32_t(flags);
        boost.type = BoostManager::ParseBoostFlags(boost.flags, target);
        const bool protects = boost.type == Type::Health || boost.type == Type::Resistance;
        if (!(boost.flags & ignoredKinds) && !(isTrap && protects) &&
            std::abs(BoostManager::GetBoostValue(boost, typeId, level, 0)) >= c_leastValue)
            list.push_back(boost);
    });
}

std::optional<float> BuildingAttack(int typeId, int level, int chargeType)
{
    const auto* buildings = Lib::Loc::Get<Lib::BuildingLib>();
    const Lib::Buildings::Level* record = buildings->GetNearestBuildingLevel(typeId, std::max(level, 1));
    if (!record)
        return std::nullopt;
    const Lib::Buildings::Type* type = buildings->GetBuildingType(typeId);
    if (!type->attack() || type->buildingClass() != Class::Trap)
        return record->damage();
    const auto* charge = chargeType > 0 ? Lib::Loc::Get<Lib::TrapLib>()->GetChargeType(chargeType) : nullptr;
    return record->damage() * type->attack()->damageFactor() * (charge ? charge->attack : 1);
}

std::optional<float> BuildingHealth(int typeId, int level)
{
    const auto* record = BuildingTable().GetNearestBuildingLevel(typeId, std::max(level, 1));
    return record ? std::optional<float>(record->hitpoints()) : std::nullopt;
}
} // namespace

BoostManager::BoostManager(GameProtocol* protocol) : m_protocol(protocol), m_subscriptions(protocol)
{
    for (const Target type : {Target::Building, Target::Unit, Target::Spell})
        m_subscriptions.Add(c_calls[size_t(type)].name,
                            [this, type](const JsonValue& answer) { OnBoosts(type, answer); });
    m_connections.AddConnection(Home().GetBuildingPosChangedConnection().Connect(
        [this](const BuildingInfo& building) { OnBuildingChanged(building); }));
    m_connections.AddConnection(Perks().GetTaskFarmedConnection().Connect([this] { ClearCache(); }));
    ArtefactsManager* artefacts = Sl::Get<ArtefactsManager>();
    for (Connectable<int>* gained : {&artefacts->GetUpgradeSignal(), &artefacts->GetArtefactCreatedSignal()})
        m_connections.AddConnection(gained->Connect([this](int) { ClearCache(); }));
}

BoostManager::BoostList BoostManager::Request(TargetType type, int id)
{
    if (const auto* known = utils::Find(Of(type).answers, id))
        return *known;
    const TargetCall& call = c_calls[size_t(type)];
    m_protocol->AddRequestToBatch(Args{{call.idKey, id}}, call.name, call.name, false);
    return nullptr;
}

void BoostManager::OnBoosts(TargetType type, const JsonValue& answer)
{
    int id = 0;
    if (!JsonHelper::ReadInt(answer, c_calls[size_t(type)].idKey, id))
        return;
    const auto list = Of(type).answers.try_emplace(id, std::make_shared<std::vector<ActiveBoostInfo>>()).first->second;
    list->clear();

    if (type == Target::Building)
    {
        const auto& map = Home().GetHomeMap();
        const GameBuilding* building = map ? map->GetBuildingByServerId(id) : nullptr;
        if (!building)
            return;
        ReadBoosts(answer, type, building->GetTypeId(), building->GetLevel(), *list);
    }
    else
        ReadBoosts(answer, type, id, 1, *list);
    Of(type).arrived.Call(id, list);
}

void BoostManager::ClearCache()
{
    for (Targets& targets : m_targets)
        targets.answers.clear();
}

void BoostManager::OnBuildingChanged(const BuildingInfo& building)
{
    const Lib::Buildings::Type* type = GameBuildingHelpers::GetBuildingType(building.GetTypeId());
    const bool boostsOthers = type && type->attack() && flatbuffers::VectorLength(type->attack()->effects()) > 0;
    if (boostsOthers)
        Of(Target::Building).answers.clear();
    else
        Of(Target::Building).answers.erase(building.GetId());
}

void BoostManager::BoostBuy(int boostId)
{
    m_protocol->AddRequestToBatch(Args{{"boostId", boostId}}, "boostBuy", "boostBuy", false);
    m_protocol->AddStateRequest();
}

void BoostManager::BoostBuyForBuilding(int boostId, int serverId)
{
    m_protocol->AddRequestToBatch(Args{{"boostId", boostId}, {"buildingId", serverId}}, "boostBuyForBuilding",
                                  "boostBuyForBuilding", false);
    m_protocol->AddStateRequest();
}

bool BoostManager::IsBoosted(int boostId) const
{
    const Lib::Boost* boost = BoostTable().GetBoost(boostId);
    if (!QX_ASSERT(boost, "Bad boost id"))
        return false;
    return boost->limitCounter ? GetBoostAvailableAmount(boostId) > 0 : gc()->GetTimeLeft(GetBoostFinish(boostId)) > 0;
}

bool BoostManager::IsBoosted(int boostId, int serverId) const
{
    return gc()->GetTimeLeft(GetBoostFinish(boostId, serverId)) > 0;
}

int64_t BoostManager::GetBoostFinish(int boostId) const
{
    return Owned(boostId).endTime;
}

int64_t BoostManager::GetBoostFinish(int boostId, int serverId) const
{
    return Owned(boostId, serverId).endTime;
}

int BoostManager::GetBoostAvailableAmount(int boostId) const
{
    return Owned(boostId).availableAmount;
}

float BoostManager::GetHomeBoostMultiplier(BoostScope scope) const
{
    if (const float* known = utils::Find(m_homeMultipliers, scope))
        return *known;
    float multiplier = 1;
    for (const BoostInfo& owned : gc()->GetGameInfo().GetBoostInfos())
    {
        const Lib::Boost* boost = gc()->GetTimeLeft(owned.endTime) > 0 ? BoostTable().GetBoost(owned.typeId) : nullptr;
        const Lib::BoostTemplate* kind = boost ? BoostTable().GetBoostTemplate(boost->templateId) : nullptr;
        if (kind && kind->scope == scope)
            multiplier += boost->modifierValue - 1;
    }
    return m_homeMultipliers[scope] = BoostTable().ClampHomeMuliplier(multiplier);
}

void BoostManager::ClearHomeCache()
{
    m_homeMultipliers.clear();
    std::optional<int64_t> firstEnd;
    for (const BoostInfo& boost : gc()->GetGameInfo().GetBoostInfos())
    {
        if (gc()->GetTimeLeft(boost.endTime) > 0 && (!firstEnd || boost.endTime < *firstEnd))
            firstEnd = boost.endTime;
    }
    if (!firstEnd)
        return m_refresh.Unschedule();
    const auto refresh = [this] {
        m_homeMultipliers.clear(); // until the answer comes, too, nothing is cheaper any more
        m_protocol->AddRequestToBatch("boostGetAll", "boostGetAll", false);
        gc()->RequestBuildings(); // a mine's record holds its speed
    };
    m_refresh.Schedule(refresh, *firstEnd);
}

// Here and below the server counts in single precision too: both sides must come to the same whole number.
int64_t BoostManager::BoostTime(BoostScope scope, int64_t seconds) const
{
    return int64_t(std::floor(GetHomeBoostMultiplier(scope) * float(seconds)));
}

ResourceMap BoostManager::BoostCost(BoostScope scope, ResourceMap cost, bool& boostable) const
{
    boostable = false;
    for (auto& [resourceId, amount] : cost)
    {
        if (!BoostTable().IsResourceBoostable(resourceId))
            continue;
        boostable = true;
        amount = int64_t(float(amount) * GetHomeBoostMultiplier(scope));
    }
    return cost;
}

int64_t BoostManager::GetBoostedConstructionTime(int64_t seconds) const
{
    return BoostTime(BoostScope::BuildTime, seconds);
}

int64_t BoostManager::GetBoostedResearchTime(int64_t seconds) const
{
    return BoostTime(BoostScope::ArmyResearchTime, seconds);
}

int BoostManager::GetBoostedConstructionPercent() const
{
    return int(GetHomeBoostMultiplier(BoostScope::BuildCost) * 100);
}

int BoostManager::GetBoostedResearchPercent() const
{
    return int(GetHomeBoostMultiplier(BoostScope::ResearchCost) * 100);
}

ResourceMap BoostManager::GetBoostedConstructionCost(const Lib::Resources* cost, bool& boostable) const
{
    return BoostCost(BoostScope::BuildCost, utils::gift::ResourceMapFromFlat(cost), boostable);
}

ResourceMap BoostManager::GetBoostedConstructionCost(const CostPair& cost, bool& boostable) const
{
    return BoostCost(BoostScope::BuildCost, utils::gift::ResourceMapFromPair(cost), boostable);
}

ResourceMap BoostManager::GetBoostedConstructionCost(const Lib::Resources* cost) const
{
    bool boostable = false;
    return GetBoostedConstructionCost(cost, boostable);
}

ResourceMap BoostManager::GetBoostedConstructionCost(const CostPair& cost) const
{
    bool boostable = false;
    return GetBoostedConstructionCost(cost, boostable);
}

ResourceMap BoostManager::GetBoostedResearchCost(const Lib::Resources* cost) const
{
    bool boostable = false;
    return BoostCost(BoostScope::ResearchCost, utils::gift::ResourceMapFromFlat(cost), boostable);
}

int BoostManager::GetBoostAmount(const std::vector<int>& boostIds)
{
    int percent = 0;
    for (const int id : boostIds)
    {
        if (const Lib::Boost* boost = BoostTable().GetBoost(id))
            percent += int(std::lround(boost->modifierValue * 100) - 100);
    }
    return percent;
}

Type BoostManager::ParseBoostFlags(uint32_t flags, Target target)
{
    const Lib::BoostKinds& kinds = Lib::GetBoostKinds();
    if (flags & kinds.custom)
        return Type::Other;
    if (flags & kinds.health)
        return Type::Health;
    if (!(flags & kinds.attack))
        return Type::Other;
    return bool(flags & kinds.building) == (target == Target::Building) ? Type::Attack : Type::Resistance;
}

float BoostManager::GetBoostValue(const ActiveBoostInfo& boost, int targetId, int level, int chargeType)
{
    constexpr float c_percent = 100;
    const float gain = boost.value - 1;
    const bool isAttack = boost.type == Type::Attack;
    if (!isAttack && boost.type != Type::Health)
        return gain * (boost.type == Type::Resistance ? -c_percent : c_percent);

    if (boost.targetType == Target::Building)
        return gain *
               (isAttack ? BuildingAttack(targetId, level, chargeType) : BuildingHealth(targetId, level)).value_or(1);
    if (boost.targetType == Target::Unit)
        return isAttack ? GetBoostAttackValue(gain, true, targetId, level, 0)
                        : GetBoostHealthValue(gain, true, targetId, level);
    const Lib::Spell::Level* spell = isAttack ? Spells().GetSpellLevelInfo(targetId) : nullptr;
    return gain * (spell ? float(spell->damage()) : c_percent);
}

float BoostManager::GetBoostAttackValue(float factor, bool isUnit, int typeId, int level, int chargeType)
{
    return factor * (isUnit ? Units().GetDPS(typeId) : BuildingAttack(typeId, level, chargeType).value_or(0));
}

float BoostManager::GetBoostHealthValue(float factor, bool isUnit, int typeId, int level)
{
    return factor * (isUnit ? float(Units().GetHitPoints(typeId)) : BuildingHealth(typeId, level).value_or(0));
}

bool BoostManager::CheckBoostBuildingClass(uint32_t flags, Class buildingClass)
{
    const Lib::BoostKinds& kinds = Lib::GetBoostKinds();
    if (flags & kinds.buildingDefense)
        return buildingClass == Class::Turret;
    if (flags & kinds.buildingStorage)
        return buildingClass == Class::Townhall || buildingClass == Class::Farm || buildingClass == Class::Warehouse;
    if (flags & kinds.buildingWall)
        return buildingClass == Class::Wall;
    if (flags & kinds.buildingTrap)
        return buildingClass == Class::Trap;
    return !(flags & kinds.buildingNoTrap) || buildingClass != Class::Trap;
}

bool BoostManager::CheckBoostBuilding(uint32_t flags, Class buildingClass)
{
    return (flags & Lib::GetBoostKinds().building) && CheckBoostBuildingClass(flags, buildingClass);
}

GAME_MANAGER(BoostManager);
