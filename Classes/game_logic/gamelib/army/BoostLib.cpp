/*
 * Turns the design data's boosts and templates into records found by id. A boost names its
 * template, and the template holds the scope and a bit mask of kinds; questions about scope
 * therefore go from boost to template. The bits come from a shared set that must be in place
 * before loading, since masks are worked out while reading. The search for a boost by scope
 * remembers its result until the next load.
 */
#include "game_logic/gamelib/army/BoostLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/economy/Gift.h"

#include <algorithm>
#include <iterator>
#include <string_view>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
namespace
{
// Shared by all readers here; a later change doesn't touch masks already read.
BoostKinds s_kinds;

uint32_t KindFromString(const std::string& name)
{
    static constexpr std::pair<std::string_view, uint32_t BoostKinds::*> c_kinds[] = {
        {"BOOST_BUILDING", &BoostKinds::building},
        {"BOOST_HEALTH", &BoostKinds::health},
        {"BOOST_ATTACK", &BoostKinds::attack},
        {"BOOST_DEFENDER", &BoostKinds::defender},
        {"BUILDING_STORAGE", &BoostKinds::buildingStorage},
        {"BUILDING_DEFENSE", &BoostKinds::buildingDefense},
        {"BUILDING_WALL", &BoostKinds::buildingWall},
        {"BONUS_RESOURCES", &BoostKinds::bonusResources},
        {"UNIT_HERO", &BoostKinds::unitHero},
        {"UNIT_MELEE", &BoostKinds::unitMelee},
        {"UNIT_RANGED", &BoostKinds::unitRanged},
        {"UNIT_MOVEMENT_GROUND", &BoostKinds::unitGround},
        {"UNIT_MOVEMENT_AIR", &BoostKinds::unitAir},
        {"UNIT_FACTION_SAND", &BoostKinds::factionSand},
        {"UNIT_FACTION_CHAOS", &BoostKinds::factionChaos},
        {"UNIT_FACTION_LIFE", &BoostKinds::factionLife},
        {"SPELL", &BoostKinds::spell},
    };
    const auto found =
        std::find_if(std::begin(c_kinds), std::end(c_kinds), [&](const auto& kind) { return kind.first == name; });
    // An unknown kind gives 0, which changes nothing in a mask.
    return found != std::end(c_kinds) ? s_kinds.*found->second : 0;
}

uint32_t ReadKinds(const JsonValue& value, const char* name)
{
    uint32_t mask = 0;
    JsonHelper::EnumerateArr(
        value, name, [&](uint64_t, const JsonValue& kind) { mask |= KindFromString(JsonHelper::ValueAsString(kind)); });
    return mask;
}

BoostScope ScopeFromString(const std::string& name)
{
    // The place in this list is the scope's number, so "buildCost" gives 2 and the order must not
    // change. The null keeps place 1, which no name reaches; an unknown name gives 9, one past the
    // end.
    static constexpr const char* c_names[] = {
        "unitHireTime",       nullptr, "buildCost", "researchCost", "buildTime", "armyResearchTime", "resourceCapacity",
        "resourceProduction", "battle"};
    const auto found =
        std::find_if(std::begin(c_names), std::end(c_names), [&](const char* scope) { return scope && name == scope; });
    return BoostScope(found - std::begin(c_names));
}

/// Reads the elements of a list; a repeated id changes the entry that is there.
template <class Map>
void ReadEntries(const JsonValue& root, const char* name, Map& entries)
{
    JsonHelper::EnumerateArr(root, name, [&](uint64_t, const JsonValue& value) {
        if (int32_t id = 0; ReadInt(value, "id", id))
            entries[id].FromJson(value);
    });
}
} // namespace

void SetBoostKinds(const BoostKinds& kinds)
{
    s_kinds = kinds;
}

const BoostKinds& GetBoostKinds()
{
    return s_kinds;
}

void BoostTemplate::FromJson(const JsonValue& value)
{
    std::string text;
    JsonHelper::ReadString(value, "scope", text);
    scope = ScopeFromString(text);
    JsonHelper::ReadString(value, "asset", asset);

    if (ReadInt<int>(GetValue(value, "custom")) != 1)
    {
        // Here the three lists merge into one mask, and customValue isn't read.
        kindMask = ReadKinds(value, "kindBuilding") | ReadKinds(value, "kindUnit") | ReadKinds(value, "kindTarget");
        return;
    }
    uint32_t number = 0;
    ReadInt(value, "customValue", number);
    // The value takes the bits of customValueMask and loses what doesn't fit: if the mask were
    // 0xFF, 300 would be stored as 44. GetScopeBoostData reads it back with the same mask, which
    // works only while custom and the listed kinds leave those bits free.
    kindMask = (s_kinds.custom | ReadKinds(value, "kindCustom")) + (number & s_kinds.customValueMask);
}

void Boost::FromJson(const JsonValue& value)
{
    ReadInt(value, "id", id);
    ReadInt(value, "modifierValue", modifierValue);
    ReadInt(value, "templateId", templateId);
    ReadInt(value, "perkType", perkType);
    ReadInt(value, "duration", duration);
    std::string usage;
    JsonHelper::ReadString(value, "usageType", usage);
    limitCounter = usage == "limitCounter";

    CostPair price;
    price.FromJson(value, "cost");
    // No cost at all is accepted too; only another resource is reported, and the boost then costs
    // 0.
    const bool isPremium = !price.HasCost() || price.resourceId == c_resourceStarMoney;
    QX_ASSERT(isPremium, "boost %i should have starmoney in cost", id);
    cost = price.HasCost() && isPremium ? int32_t(price.amount) : 0;
}

void BoostLib::LoadFromJson(const JsonValue& root)
{
    m_boosts.clear();
    m_templates.clear();
    // Remembered ids belong to the old boosts and could name the wrong one after loading.
    m_boostByScope.clear();
    ReadEntries(root, "boostTemplate", m_templates);
    ReadEntries(root, "boost", m_boosts);

    m_boostableResources.clear();
    const JsonValue& rule = GetValue(root, "rule");
    ReadInt(rule, "minVillageBoostModifier", m_minVillageBoostModifier);
    JsonHelper::EnumerateArr(rule, "costBoostResources", [this](uint64_t, const JsonValue& value) {
        if (const auto resource = ReadInt<int32_t>(value); resource >= 1)
            m_boostableResources.insert(resource);
    });
}

const BoostTemplate* BoostLib::GetBoostTemplate(int templateId) const
{
    return utils::Find(m_templates, templateId);
}

const BoostTemplate* BoostLib::GetBoostTemplateByBoost(int boostId) const
{
    const Boost* boost = GetBoost(boostId);
    return boost ? GetBoostTemplate(boost->templateId) : nullptr;
}

const Boost* BoostLib::GetBoost(int boostId) const
{
    return utils::Find(m_boosts, boostId);
}

const Boost* BoostLib::GetAnyBoostByScope(BoostScope scope) const
{
    if (scope == BoostScope::None)
        return nullptr;
    // Adds a 0 only when the scope is new. A search that finds nothing leaves that 0, so it isn't
    // repeated at the next question.
    const auto [known, isNew] = m_boostByScope.emplace(scope, 0);
    if (isNew)
    {
        const auto found = std::find_if(m_boosts.begin(), m_boosts.end(), [&](const auto& boost) {
            const BoostTemplate* kind = GetBoostTemplate(boost.second.templateId);
            return kind && kind->scope == scope;
        });
        known->second = found != m_boosts.end() ? found->first : 0;
    }
    // 0 stands for no boost, so only ids above 0 can lead to a result.
    return known->second > 0 ? GetBoost(known->second) : nullptr;
}

int32_t BoostLib::GetScopeBoostData(const Boost* boost, BoostScope scope) const
{
    const BoostTemplate* kind = boost ? GetBoostTemplate(boost->templateId) : nullptr;
    const bool fits = kind && scope != BoostScope::None && kind->scope == scope;
    // -1 covers a missing boost or template and another scope; 0 is a real value.
    return fits ? int32_t(kind->kindMask & s_kinds.customValueMask) : -1;
}

float BoostLib::ClampHomeMuliplier(float multiplier) const
{
    // With a minimum of 0.5, 0.7 passes unchanged, 0.3 is reported and raised to 0.5, and 1.2 is
    // reported and becomes 1.
    if (!QX_ASSERT(multiplier <= 1, "Home boost has multiplier > 1"))
        return 1;
    const bool isSound = multiplier >= m_minVillageBoostModifier;
    return QX_ASSERT(isSound, "Too low boost multiplier, should be bad gamedesign") ? multiplier
                                                                                    : m_minVillageBoostModifier;
}
} // namespace Lib
