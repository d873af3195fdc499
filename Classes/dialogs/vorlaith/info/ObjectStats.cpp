/*
 * Turns library records of buildings, units and spells into the list of figures that the bars
 * show. Compare picks the last, the current and the next level, and Comparison::Of reads the same
 * figure from all three as maximum, current and next. BuildingStats chooses its figures by the
 * building's class, while UnitStats and SpellStats can add prices. An unknown object or level
 * gives an empty list.
 */
#include "dialogs/vorlaith/info/ObjectStats.h"

#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "schemas/buildings_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <optional>

namespace
{
using Type = InfoProgressbar::Type;
using Stat = InfoProgressbar::Stat;
using BuildingLevel = Lib::Buildings::Level;
using Lib::Buildings::PerkParameterType;

/// The three levels that are compared. Where no next one is wanted or exists, it is the current one again.
template <class Level>
struct Comparison
{
    const Level *last, *current, *next;

    Stat Of(Type type, const auto& figure, int resourceId = -1) const
    {
        // The figure may be a member function of the level or a lambda, as std::invoke takes both.
        // The cast cuts fractions off, so a figure that should be rounded has to do that itself.
        const auto read = [&](const Level* level) { return int64_t(std::invoke(figure, *level)); };
        return {type, read(last), read(current), read(next), resourceId};
    }
};

template <class Level>
std::optional<Comparison<Level>> Compare(const flatbuffers::Vector<flatbuffers::Offset<Level>>* levels, int level,
                                         bool withNext)
{
    // Once a current level is found, the list is known not to be empty, and the access to its last
    // entry below is valid.
    const Level* current = Lib::AtLevel(levels, level);
    if (!current)
        return std::nullopt;
    // At the top level next falls back to current, so the gain comes out as 0. The maximum is
    // taken from the last entry by position, so the table has to end with its highest level.
    const Level* next = withNext ? Lib::AtLevel(levels, level + 1) : nullptr;
    return Comparison<Level>{levels->Get(levels->size() - 1), current, next ? next : current};
}

auto Places(PerkParameterType kind)
{
    // The first perk of the kind decides and later ones are not added to it. A level without such
    // a perk counts as 0.
    return [kind](const BuildingLevel& level) -> int64_t {
        for (const Lib::Buildings::Perk* perk : Lib::Each(level.perks()))
            if (perk->type() == kind)
                return perk->value();
        return 0;
    };
}

ResourceMap Capacities(const BuildingLevel& level)
{
    ResourceMap capacities;
    // If a resource is listed twice, the later perk replaces the earlier one.
    for (const Lib::Buildings::Perk* perk : Lib::Each(level.perks()))
        if (perk->type() == PerkParameterType::ResourceCapacity)
            capacities[perk->param()] = perk->value();
    return capacities;
}

void AddStorage(Stats& stats, const Comparison<BuildingLevel>& levels)
{
    // Goes through the next level's resources, so one that can first be stored there gets a bar
    // too: a current of 0 and the whole capacity as gain.
    for (const auto& entry : Capacities(*levels.next))
    {
        const int id = entry.first;
        // Looking up a resource that a level lacks yields 0 in the temporary map, so all three
        // levels can be read in the same way.
        const Stat stat = levels.Of(
            Type::Capacity, [id](const BuildingLevel& level) { return Capacities(level)[id]; }, id);
        if (stat.maximum > 0 && stat.next > 0)
            stats.push_back(stat);
    }
}

void AddProduction(Stats& stats, const Comparison<BuildingLevel>& levels)
{
    const auto amount = [](const BuildingLevel& level) -> int64_t {
        return level.production() ? level.production()->capacity() : 0;
    };
    const auto hourly = [&](const BuildingLevel& level) -> int64_t {
        // The hourly rate is the full amount scaled by the time to fill it: 500 in 7200 seconds
        // gives 500 * 3600 / 7200 = 250. Multiplying first keeps the digits that an early integer
        // division would lose. A level without production, or with a fill time of 0, yields 0.
        const int64_t period = level.production() ? level.production()->fillTime() : 0;
        return period > 0 ? amount(level) * 3600 / period : 0;
    };
    // Both bars use the current level's resource, and gold if it produces nothing.
    const int id = levels.current->production() ? levels.current->production()->resource() : c_resourceGold;
    stats.push_back(levels.Of(Type::Production, hourly, id));
    stats.push_back(levels.Of(Type::Capacity, amount, id));
}

Stat ClanPlaces(const Comparison<BuildingLevel>& levels)
{
    const ClanHelpManager& help = ClanHelp();
    Stat stat =
        levels.Of(Type::ArmySize, [&](const BuildingLevel& level) { return help.GetCapacityForLevel(level.level()); });
    // The maximum comes from the clan help's own limit and replaces the figure read from the last
    // level.
    stat.maximum = int64_t(help.GetMaxCapacity());
    return stat;
}

/// A bar for each resource of one of the levels' prices.
template <class Level, class Getter>
void AddPrices(Stats& stats, const Comparison<Level>& levels, Getter price, const Level& listed)
{
    // The listed level decides which resources get a bar; each bar then compares that resource's
    // price over all three levels. A resource that is priced in other levels alone is not shown.
    for (const auto& entry : utils::gift::ResourceMapFromFlat((listed.*price)()))
    {
        const int id = entry.first;
        const auto amount = [&](const Level& level) { return utils::gift::GetResourceValue((level.*price)(), id); };
        stats.push_back(levels.Of(Type::HireCost, amount, id));
    }
}
} // namespace

Stats BuildingStats(int typeId, int level, bool withNext)
{
    const Lib::Buildings::Info* info = BuildingTable().GetBuildingInfo(typeId);
    // A record without its type is treated as unknown, because the type is dereferenced below.
    const auto levels = Compare(info && info->type() ? info->levels() : nullptr, level, withNext);
    if (!levels)
        return {};

    using enum Lib::Buildings::Class;
    const Lib::Buildings::Type& type = *info->type();
    // The first bar is the splash radius for traps and the hitpoints for all others; the class
    // then adds its own.
    Stats stats{type.buildingClass() == Trap ? levels->Of(Type::Range, &BuildingLevel::splashRadius)
                                             : levels->Of(Type::Health, &BuildingLevel::hitpoints)};
    switch (type.buildingClass())
    {
    case Townhall:
    case Warehouse:
        AddStorage(stats, *levels);
        break;
    case Farm:
        AddProduction(stats, *levels);
        break;
    case Clanhouse:
        stats.push_back(ClanPlaces(*levels));
        break;
    case Staff:
        stats.push_back(levels->Of(Type::ArmySize, Places(PerkParameterType::UnitSlots)));
        break;
    case Alchemist:
        stats.push_back(levels->Of(Type::SpellsSize, Places(PerkParameterType::SpellSlots)));
        break;
    case Arsenal:
        stats.push_back(levels->Of(Type::ArsenalCapacity, Places(PerkParameterType::TrapChargeSlots)));
        break;
    case Turret:
        stats.push_back(levels->Of(Type::Attack, &BuildingLevel::damage));
        break;
    case Trap:
        // Without attack data a trap shows its range alone.
        if (type.attack())
            stats.push_back(levels->Of(Type::Attack, [&](const BuildingLevel& each) {
                // Comparison::Of cuts the fraction off, so the half rounds to the nearest: a
                // factor of 1.5 on 25 damage is 37.5, becomes 38.0 and shows as 38.
                return type.attack()->damageFactor() * float(each.damage()) + 0.5f;
            }));
        break;
    default:
        break;
    }
    // The last level's figure decides, so a bar that is 0 now but grows later stays. The list may
    // end up empty, which SetPlainBuilding takes as a sign to add its own line.
    std::erase_if(stats, [](const Stat& stat) { // nets hurt nobody, and nobody attacks a port
        return stat.maximum == 0 && (stat.type == Type::Health || stat.type == Type::Attack);
    });
    return stats;
}

Stats UnitStats(int unitId, int level, bool withNext)
{
    using Level = Lib::Units::Level;
    const Lib::Units::Info* info = UnitTable().GetUnitInfo(unitId);
    const auto levels = Compare(info && info->type() ? info->levels() : nullptr, level, withNext);
    if (!levels)
        return {};

    // A healer's attack figure is the amount it heals, so the same field is shown under another
    // type. Without a stats record the unit counts as a fighter.
    const bool heals = info->type()->stats() && info->type()->stats()->healer();
    Stats stats{levels->Of(Type::Health, &Level::hitPoints),
                levels->Of(heals ? Type::Heal : Type::Attack, &Level::attack)};
    // Prices are those of the next level, which is the current one again at the top, so the price
    // bars remain there without a gain.
    if (withNext)
        AddPrices(stats, *levels, &Level::hireCost, *levels->next);
    return stats;
}

Stats SpellStats(int spellId, int level, bool withNext)
{
    using Level = Lib::Spell::Level;
    const Lib::Spell::Info* info = SpellTable().GetSpellInfo(spellId);
    const auto levels = Compare(info ? info->levels() : nullptr, level, withNext);
    if (!levels)
        return {};

    Stats stats;
    const Stat damage = levels->Of(Type::Attack, [](const Level& each) { return Lib::GetOverallSpellDamage(&each); });
    // A spell that does no damage at this level or at the last gets no damage bar.
    if (damage.current > 0 || damage.maximum > 0)
        stats.push_back(damage);
    // The resources are taken from the current level's cost here, while UnitStats goes by the next
    // level's.
    if (withNext)
        AddPrices(stats, *levels, &Level::cost, *levels->current);
    return stats;
}
