/*
 * Works out how much a player's boosts, farmed tasks, artefacts and diamonds strengthen units,
 * spells and buildings. The constructor sums the boosts that matter in battle by template, each
 * with a bit mask of what it touches. On picks those that fit a target, and Factor makes a
 * multiplier of them for one stat. Diamonds stay apart and are looked up when asked for. Boosts
 * are judged at the moment of construction, and the game data must outlive the object.
 */
#include "server/rules/Strengths.h"

#include <algorithm>
#include <string_view>

#include "schemas/buildings_generated.h"

namespace server
{

namespace
{

// Bits for what a boost can name. The values of Stat go into the same mask, so a new bit must not
// collide with them either. The highest bit is in use, which needs the unsigned type.
enum Kind : uint32_t
{
    Spells = 1u << 0,
    Life = 1u << 1, // the other two factions follow
    Chaos = 1u << 2,
    Sand = 1u << 3,
    Air = 1u << 4,
    Ground = 1u << 5,
    Ranged = 1u << 6,
    Melee = 1u << 7,
    Heroes = 1u << 8,
    Walls = 1u << 16,
    Defences = 1u << 17,
    Stores = 1u << 18,
    Defender = 1u << 28,
    Buildings = 1u << 31,
};

// Names that are missing here are passed over when a template is read.
const std::map<std::string_view, uint32_t> c_kinds = {
    {"SPELL", Spells},
    {"UNIT_FACTION_LIFE", Life},
    {"UNIT_FACTION_CHAOS", Chaos},
    {"UNIT_FACTION_SAND", Sand},
    {"UNIT_MOVEMENT_AIR", Air},
    {"UNIT_MOVEMENT_GROUND", Ground},
    {"UNIT_RANGED", Ranged},
    {"UNIT_MELEE", Melee},
    {"UNIT_HERO", Heroes},
    {"BUILDING_WALL", Walls},
    {"BUILDING_DEFENSE", Defences},
    {"BUILDING_STORAGE", Stores},
    {"BOOST_DEFENDER", Defender},
    {"BOOST_ATTACK", static_cast<uint32_t>(Stat::Attack)},
    {"BOOST_HEALTH", static_cast<uint32_t>(Stat::Health)},
    {"BOOST_BUILDING", Buildings},
};

/// 0 for a boost that has no part in battles.
uint32_t KindsOf(const GameData& data, const Json& boost)
{
    const Json& boostTemplate = data.Entry("boostTemplate", Int(boost, "templateId"));
    if (Text(boostTemplate, "scope") != "battle")
        return 0;
    // All three lists end up in one mask; which list a name came from is lost. A battle boost
    // without a known name yields 0 as well, and is ignored.
    uint32_t kinds = 0;
    for (const char* list : {"kindBuilding", "kindUnit", "kindTarget"})
        for (const Json& name : Items(boostTemplate, list))
            if (const auto kind = c_kinds.find(AsText(name)); kind != c_kinds.end())
                kinds |= kind->second;
    return kinds;
}

// A unit of faction 2 with range 1 that walks gets Chaos, Melee and Ground: 4 + 128 + 32 = 164. A
// faction outside 1 to 3 sets no bit.
uint32_t KindsOf(const UnitType& unit)
{
    const uint32_t faction = unit.faction >= 1 && unit.faction <= 3 ? Life << (unit.faction - 1) : 0;
    return faction | (unit.range > 1 ? Ranged : Melee) | (unit.flies ? Air : Ground) | (unit.isHero ? Heroes : 0u);
}

// Buildings that yield 0 can still profit from boosts that name no kind of building.
uint32_t KindsOf(const BuildingType& building)
{
    using enum Lib::Buildings::Class;
    switch (building.buildingClass)
    {
    case Townhall:
    case Farm:
    case Warehouse:
        return Stores;
    case Turret:
        return Defences;
    case Wall:
        return Walls;
    default:
        return 0;
    }
}

bool IsOfVillage(uint32_t kinds)
{
    return kinds & (Buildings | Defender);
}

// The part above 1: a modifier of 1.2 gives 0.2, a missing one 0, and one below 1 a loss.
double GainOf(const Json& boost)
{
    return Number(boost, "modifierValue", 1) - 1;
}

/// Visits the library's record of each boost that the player's farmed tasks have earned.
template <class Visit>
void ForEachPerkBoost(const GameData& data, const Player& player, Visit visit)
{
    for (const auto& [id, task] : player.tasks)
        if (task.farmed)
            for (const Json& boost : Items(data.Entry("perkTask", id), "boosts"))
                visit(data.Entry("boost", AsInt(boost)));
}

// Works on its own copy of the boosts, so the full set stays as it was.
template <class Holds>
HeldBoosts Those(HeldBoosts boosts, Holds holds)
{
    std::erase_if(boosts, [&](const auto& boost) { return !holds(boost.second.kinds); });
    return boosts;
}

// The exact opposite of the condition by which Settle drops boosts; the two must change together.
bool IsRunning(const Boost& boost, int64_t now)
{
    return boost.endTimestamp > now || boost.availableAmount > 0;
}

} // namespace

Strengths::Strengths(const GameData& data, const Player& player, int64_t now)
    : m_data(&data),
      m_diamonds(player.diamonds)
{
    const auto add = [&](const Json& boost) {
        if (const uint32_t kinds = KindsOf(data, boost))
        {
            HeldBoost& held = m_boosts[static_cast<int>(Int(boost, "templateId"))];
            // Boosts of the same template share an entry and their gains add up; the kinds are the
            // same each time, as they come from the template.
            held = {kinds, held.gain + GainOf(boost)};
        }
    };
    for (const Boost& boost : player.boosts)
        if (IsRunning(boost, now))
            add(data.Entry("boost", boost.typeId));
    // Perks and artefacts have no end time, so unlike the boosts above they count at any moment.
    ForEachPerkBoost(data, player, add);
    for (const auto& [id, level] : player.artefacts)
        for (const Json& boost : Items(data.ArtefactLevel(id, level), "boosts"))
            add(data.Entry("boost", AsInt(boost)));
}

// One common bit is enough: a boost that names Chaos and Ranged also reaches a Chaos unit that
// fights in melee.
HeldBoosts Strengths::On(const UnitType& unit) const
{
    return Those(m_boosts, [&](uint32_t kinds) { return !IsOfVillage(kinds) && (kinds & KindsOf(unit)); });
}

// No spell is told from another; a boost for spells helps them all.
HeldBoosts Strengths::On(const SpellType&) const
{
    return Those(m_boosts, [](uint32_t kinds) { return !IsOfVillage(kinds) && (kinds & Spells); });
}

// The Buildings bit is required. Alone it covers every building; together with Walls it covers
// walls but no turret.
HeldBoosts Strengths::On(const BuildingType& building) const
{
    return Those(m_boosts, [&](uint32_t kinds) {
        const uint32_t named = kinds & (Walls | Defences | Stores);
        return (kinds & Buildings) && (!named || (named & KindsOf(building)));
    });
}

// Gains are added, not multiplied: 0.1 and 0.2 give 1.3, not 1.32. Without a fitting boost the
// factor is 1.
double Strengths::Factor(const HeldBoosts& boosts, Stat stat)
{
    double factor = 1;
    for (const auto& [id, boost] : boosts)
        if (boost.kinds & static_cast<uint32_t>(stat))
            factor += boost.gain;
    return factor;
}

// Returns the bare gain, 0 for none, and not a factor. Any stat other than Attack is taken as
// health.
double Strengths::Diamonds(bool isUnit, int target, Stat stat) const
{
    const auto effect = stat == Stat::Attack ? DiamondType::Attack : DiamondType::Health;
    double gain = 0;
    for (const auto& [id, level] : m_diamonds)
        if (const DiamondType* type = m_data->Diamond(id);
            type && type->IsFor(isUnit, target) && type->effect == effect)
            if (const DiamondLevel* step = Numbered(type->levels, level))
                gain += step->gain;
    return gain;
}

std::map<int, int> Strengths::Skills(const UnitType& unit) const
{
    std::map<int, int> skills;
    for (const auto& [id, level] : m_diamonds)
        if (const DiamondType* type = m_data->Diamond(id); type && type->IsFor(true, unit.id))
            if (const DiamondLevel* step = Numbered(type->levels, level))
                skills.insert(step->abilities.begin(), step->abilities.end());
    return skills;
}

// A rough total over all stats and targets: a boost for both attack and health counts once.
// Diamonds are left out.
double Strengths::Power(bool ofVillage) const
{
    double power = 0;
    for (const auto& [id, boost] : m_boosts)
        if (IsOfVillage(boost.kinds) == ofVillage)
            power += boost.gain;
    return power;
}

// False for boosts of buildings and defenders, even while they run.
bool ActsInBattle(const GameData& data, const Boost& boost, int64_t now)
{
    const uint32_t kinds = KindsOf(data, data.Entry("boost", boost.typeId));
    return IsRunning(boost, now) && kinds && !IsOfVillage(kinds);
}

// Goes by the perk's type and not by KindsOf, so boosts without a part in battles count here too.
double PremiumPerk(const GameData& data, const Player& player)
{
    double gain = 0;
    ForEachPerkBoost(data, player, [&](const Json& boost) {
        if (Text(data.Entry("perk", Int(boost, "perkType")), "perkType") == "starmoney")
            gain += GainOf(boost);
    });
    return gain;
}

} // namespace server
