#include "server/rules/BattleText.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "schemas/buildings_generated.h"
#include "server/rules/Settle.h"
#include "server/rules/Training.h"

namespace server
{

namespace
{

constexpr int c_spellFallMilliseconds = 600;

// The battle knows these by their numbers, see Building.java.
using BuildingClass = Lib::Buildings::Class;
static_assert(BuildingClass::Townhall == BuildingClass{0});
static_assert(BuildingClass::Warehouse == BuildingClass{2});
static_assert(BuildingClass::Turret == BuildingClass{7});
static_assert(BuildingClass::Wall == BuildingClass{8});
static_assert(BuildingClass::Trap == BuildingClass{20});

int64_t Milliseconds(double seconds)
{
    return std::llround(seconds * 1000);
}

int64_t Percent(double factor)
{
    return std::llround(factor * 100);
}

/// How long a shot flies. Blows, which have range 1, don't fly.
int64_t FlightMilliseconds(int64_t range)
{
    return range > 1 ? 200 + 30 * range : 0;
}

/// What nobody attacks: decor, nature and regions, and the places of features that have nothing to do with fighting.
bool IsScenery(const BuildingType& type)
{
    using enum Lib::Buildings::Class;
    constexpr Lib::Buildings::Class c_classes[] = {Decor,  Market,       CrusadePort, Nature, Background, Region,
                                                   Portal, CrusadeDecor, TopEvent,    Gift,   RubyChest,  RewardCart};
    return std::ranges::count(c_classes, type.buildingClass) > 0;
}

/// Whether soldiers have to break it before they can pass.
bool BarsTheWay(const BuildingType& type, int level)
{
    const BuildingLevel* step = type.Level(std::max(level, 1));
    return step && step->hitpoints > 0 && !IsScenery(type) && !IsTrap(type);
}

/// The free cells that nobody reaches from the map's edge in straight steps. Between two corners nobody squeezes.
std::vector<Cell> ClosedGround(const GameData& data, const std::vector<Building>& buildings)
{
    constexpr int c_side = c_mapSize + 2; // with a border, from which everybody comes
    std::vector<char> isTaken(c_side * c_side);
    const auto take = [&](int x, int y) {
        return std::min(x, y) >= -1 && std::max(x, y) <= c_mapSize &&
               !std::exchange(isTaken[static_cast<size_t>(x + 1 + (y + 1) * c_side)], true);
    };
    for (const Building& building : buildings)
        if (const BuildingType* type = data.Building(building.typeId); type && BarsTheWay(*type, building.level))
            for (int y = building.y; y < building.y + type->height; ++y)
                for (int x = building.x; x < building.x + type->width; ++x)
                    take(x, y);

    std::vector<Cell> edge{{-1, -1}};
    while (!edge.empty())
    {
        const auto [x, y] = edge.back();
        edge.pop_back();
        for (const Cell& next : {Cell{x + 1, y}, {x - 1, y}, {x, y + 1}, {x, y - 1}})
            if (take(next.x, next.y))
                edge.push_back(next);
    }

    std::vector<Cell> closed;
    for (int y = 0; y < c_mapSize; ++y)
        for (int x = 0; x < c_mapSize; ++x)
            if (take(x, y))
                closed.push_back({x, y});
    return closed;
}

} // namespace

bool IsTrap(const BuildingType& type)
{
    return type.buildingClass == Lib::Buildings::Class::Trap;
}

bool CountsInBattle(const BuildingType& type)
{
    return !IsScenery(type) && type.buildingClass != Lib::Buildings::Class::Wall && !IsTrap(type);
}

BattleText::BattleText(const GameData& data, std::string_view type, int seconds)
    : m_data(data),
      m_attacker(data),
      m_defender(data)
{
    Line("battle", {1});
    m_text += "type " + std::string(type) + "\n";
    Line("time", {seconds * 1000});
    Line("rules", {c_minorRules});
    Line("region", {0, 0, c_mapSize, c_mapSize});
}

void BattleText::Line(std::string_view word, std::initializer_list<int64_t> numbers)
{
    m_text += word;
    for (const int64_t number : numbers)
        m_text += " " + std::to_string(number);
    m_text += '\n';
}

void BattleText::Village(const std::vector<Building>& buildings, const Amounts& loot)
{
    const auto capacityOf = [&](const Building& building, int resource) -> int64_t {
        const BuildingLevel* level = m_data.BuildingStep(building.typeId, building.level);
        return level && level->capacity.contains(resource) ? level->capacity.at(resource) : 0;
    };
    Amounts total;
    for (const auto& [resource, amount] : loot)
        for (const Building& building : buildings)
            total[resource] += capacityOf(building, resource);

    for (const Building& building : buildings)
    {
        const BuildingType* type = m_data.Building(building.typeId);
        const BuildingLevel* level = type ? type->Level(std::max(building.level, 1)) : nullptr;
        if (!level || level->hitpoints <= 0) // the village's surroundings take no part
            continue;
        const int64_t hitpoints = std::llround(level->hitpoints * m_defender.Factor(*type, Stat::Health));
        Line("building",
             {building.typeId, std::max(building.level, 1), building.x, building.y, type->width, type->height,
              static_cast<int>(type->buildingClass), IsScenery(*type) ? 0 : hitpoints, building.completed});
        for (const auto& [resource, amount] : loot)
            if (const int64_t capacity = capacityOf(building, resource); capacity > 0 && amount > 0)
                Line("store", {resource, amount * capacity / total[resource],
                               std::clamp<int64_t>(amount * 5000 / total[resource], 300, 1000)}); // loot is a fifth
        if (building.completed)
            Defence(building, *type, *level);
    }
    for (const Cell& cell : ClosedGround(m_data, buildings))
        Line("block", {cell.x, cell.y});
}

void BattleText::VillageOf(const Player& player, const Amounts& loot, int64_t now)
{
    m_defender = Strengths(m_data, player, now);
    Village(player.buildings, loot);
}

void BattleText::Attack(int64_t range, double damage, double loadingTime, double splash, int reaches)
{
    range = std::max<int64_t>(range, 1);
    const int64_t thousandths = std::llround(damage * 1000);
    Line("attack", {range, thousandths / 1000, Milliseconds(loadingTime), FlightMilliseconds(range),
                    static_cast<int64_t>(splash), reaches, thousandths % 1000});
}

void BattleText::Defence(const Building& building, const BuildingType& type, const BuildingLevel& level)
{
    constexpr int c_reachesNobody = 3;
    if ((level.damage <= 0 && level.stunTime <= 0) || type.reaches == c_reachesNobody)
        return;
    double charge = 1; // of a trap
    double splash = level.splash;
    for (const int boost : building.boosts)
    {
        charge *= Number(m_data.Entry("boost", boost), "modifierValue", 1);
        splash += Number(Charge(m_data, boost), "range");
    }
    const double shot = level.damage * charge * m_defender.Factor(type, Stat::Attack);
    Attack(static_cast<int64_t>(type.range), shot / type.loadingTime, type.loadingTime, splash, type.reaches);
    if (level.stunTime > 0)
        Effects({{BattleEffect::Stun, level.stunTime * charge}});
}

void BattleText::Unit(std::string_view kind, int typeId, int level, int count, int army, std::map<int, int> skills)
{
    const UnitType* type = m_data.Unit(typeId);
    const UnitLevel* step = type ? type->Level(std::max(level, 1)) : nullptr;
    if (!step || count <= 0)
        return;
    skills.merge(m_attacker.Skills(*type));
    skills.insert(step->abilities.begin(), step->abilities.end());

    // A skill that is neither cast nor comes by chance is always at work, on the unit's attack.
    double attack = step->attack;
    std::vector<std::pair<int, const SkillPower*>> active;
    for (const auto& [id, skillLevel] : skills)
    {
        const SkillPower* power =
            m_data.skills.contains(id) ? Numbered(m_data.skills.at(id).powers, skillLevel) : nullptr;
        if (power && (power->interval > 0 || power->chance > 0))
            active.emplace_back(id, power);
        else if (power)
            attack = attack * std::max(power->factor, 1.0) + power->value;
    }

    Line(kind, {typeId, std::max(level, 1), count, army,
                std::llround(step->hitpoints * m_attacker.Factor(*type, Stat::Health)),
                Milliseconds(1 / std::clamp(type->speed, 0.5, 6.0)), type->flies, type->favourite});
    Attack(type->range, attack * m_attacker.Factor(*type, Stat::Attack), 1, step->splash);
    std::ranges::stable_sort(active, {}, [](const auto& skill) { return skill.second->kind; }); // the first is shown
    for (const auto& [id, power] : active)
        Skill(id, *power);
}

void BattleText::Skill(int id, const SkillPower& power)
{
    Line("skill", {id, std::max(power.kind, 1), Milliseconds(power.interval), Percent(power.chance), power.range,
                   power.chance > 0 ? Percent(power.factor) : power.value, Milliseconds(power.castTime)});
    Effects(power.effects);
}

void BattleText::Spell(int typeId, int level, int count, int army, int price)
{
    const SpellType* type = m_data.Spell(typeId);
    const SpellLevel* step = type ? type->Level(std::max(level, 1)) : nullptr;
    if (!step || (count <= 0 && price <= 0))
        return;
    const int64_t interval = Milliseconds(step->repeatInterval);
    const int64_t hits = interval > 0 ? std::max<int64_t>(Milliseconds(step->duration) / interval, 1) : 1;
    const int64_t damage = std::llround(step->damage * m_attacker.Factor(*type, Stat::Attack));
    const int64_t reach = int64_t{step->radius} * step->radius; // as far as the player sees when he aims
    Line("spell", {typeId, count, army, price, step->radius, damage, c_spellFallMilliseconds, hits, interval, reach});
    Effects(step->effects);
}

void BattleText::Effects(const std::vector<BattleEffect>& effects)
{
    for (const BattleEffect& effect : effects)
    {
        const bool isSpeed = effect.type <= BattleEffect::AttackSpeed;
        const char* look = effect.type == BattleEffect::Stun ? "stunned"
                           : !isSpeed                        ? "invisible"
                           : effect.factor < 1               ? "slowed"
                                                             : "hurried";
        Line("effect",
             {Int(m_data.Rule("battleEffectViews"), look), effect.type,
              isSpeed ? std::clamp<int64_t>(Percent(effect.factor), 1, 1000) : 100, Milliseconds(effect.duration)});
    }
}

void BattleText::Cost(const Amounts& cost)
{
    for (const auto& [resource, amount] : cost)
        Line("cost", {resource, amount});
}

void BattleText::Star(int star, const Amounts& brings)
{
    for (const auto& [resource, amount] : brings)
        Line("star", {star, resource, amount});
}

void BattleText::HeroesOf(const Player& player, int64_t now)
{
    m_attacker = Strengths(m_data, player, now);
    for (const Hero& hero : player.heroes)
        if (hero.availableTimestamp <= now)
            Unit("hero", hero.id, hero.level, 1, 0, hero.abilities);
}

void BattleText::ArmiesOf(const Player& player, int64_t now)
{
    m_attacker = Strengths(m_data, player, now);
    Line("boost", {Percent(m_attacker.Power(false)), 0, Percent(m_defender.Power(true)), 0});

    const int price = static_cast<int>(AsInt(m_data.Rule("battleSpellPrice")));
    for (int number = 1; number <= 2; ++number)
    {
        const Army& army = player.armies[static_cast<size_t>(number) - 1];
        for (const ArmyItem& item : army.units.items)
            Unit("unit", item.id, UnitLevelOf(m_data, player, item.id), item.ready, number);
        const bool fights = std::ranges::any_of(army.units.items, [](const ArmyItem& item) { return item.ready > 0; });
        for (const ArmyItem& item : army.spells.items)
            if (fights || item.ready > 0) // one more can be bought in the battle
                Spell(item.id, SpellLevelOf(m_data, player, item.id), item.ready, number, price);
    }
    for (const auto& [unit, count] : player.units)
        Unit("unit", unit, UnitLevelOf(m_data, player, unit), count, 0);
    for (const auto& [spell, count] : player.spells)
        Spell(spell, SpellLevelOf(m_data, player, spell), count, 0, 0);
    HeroesOf(player, now);
    for (const HelpUnit& help : player.helpUnits)
        Unit("clan", help.typeId, help.level, help.amount, 0);
}

} // namespace server
