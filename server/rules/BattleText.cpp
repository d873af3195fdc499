#include "server/rules/BattleText.h"

#include <algorithm>
#include <sstream>

#include "server/rules/Training.h"

namespace server
{

namespace
{

constexpr int c_mapSize = 62;
constexpr int c_millisecondsBetweenShots = 1000;
constexpr int c_flightMilliseconds = 300;

/// The lines that begin with this word, as the numbers after it.
template <class Use>
void ForEachLine(const std::string& text, std::string_view word, Use use)
{
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
    {
        std::istringstream parts(line);
        std::string first;
        parts >> first;
        if (first == word)
            use(parts);
    }
}

Amounts Offered(const std::string& config)
{
    Amounts offered;
    int resource = 0;
    int64_t amount = 0;
    ForEachLine(config, "store", [&](std::istream& line) {
        if (line >> resource >> amount)
            offered[resource] += amount;
    });
    ForEachLine(config, "star", [&](std::istream& line) {
        int star = 0;
        if (line >> star >> resource >> amount)
            offered[resource] += amount;
    });
    ForEachLine(config, "top", [&](std::istream& line) {
        int64_t percent = 100;
        if (line >> resource >> amount >> percent)
            offered[resource] += amount * percent / 100;
    });
    return offered;
}

} // namespace

BattleText::BattleText(const GameData& data, std::string_view type, int seconds) : m_data(data)
{
    Line("battle", {1});
    m_text += "type " + std::string(type) + "\n";
    Line("time", {seconds * 1000});
    Line("boost", {0, 0, 0, 0});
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
        const auto part = level ? level->capacity.find(resource) : Amounts::const_iterator();
        return level && part != level->capacity.end() ? part->second : 0;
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
        Line("building", {building.typeId, std::max(building.level, 1), building.x, building.y, type->width,
                          type->height, type->buildingClass, level->hitpoints, building.completed});
        for (const auto& [resource, amount] : loot)
            if (const int64_t capacity = capacityOf(building, resource); capacity > 0 && amount > 0)
                Line("store", {resource, amount * capacity / total[resource], 800});
        if (level->damage > 0 && building.completed)
            Line("attack",
                 {static_cast<int64_t>(type->range), level->damage, c_millisecondsBetweenShots, c_flightMilliseconds});
    }
}

void BattleText::Unit(std::string_view kind, int typeId, int level, int count, int army)
{
    const UnitType* type = m_data.Unit(typeId);
    const UnitLevel* step = type ? type->Level(std::max(level, 1)) : nullptr;
    if (!step || count <= 0)
        return;
    const auto millisecondsForCell = static_cast<int64_t>(1000 / std::clamp(type->speed, 0.5, 6.0));
    Line(kind,
         {typeId, std::max(level, 1), count, army, step->hitpoints, millisecondsForCell, type->flies, type->favourite});
    Line("attack", {std::max(type->range, 1), step->attack, c_millisecondsBetweenShots,
                    type->range > 1 ? c_flightMilliseconds : 0});
}

void BattleText::Spell(int typeId, int level, int count, int army, int price)
{
    const SpellType* type = m_data.Spell(typeId);
    const SpellLevel* step = type ? type->Level(std::max(level, 1)) : nullptr;
    if (step && count > 0)
        Line("spell", {typeId, count, army, price, step->radius, step->damage, 1500});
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

void BattleText::ArmiesOf(const Player& player, int64_t now)
{
    constexpr int c_priceOfOneMoreSpell = 50;
    for (int number = 1; number <= 2; ++number)
    {
        const Army& army = player.armies[static_cast<size_t>(number) - 1];
        for (const ArmyItem& item : army.units.items)
            Unit("unit", item.id, UnitLevelOf(m_data, player, item.id), item.ready, number);
        for (const ArmyItem& item : army.spells.items)
            Spell(item.id, SpellLevelOf(m_data, player, item.id), item.ready, number, c_priceOfOneMoreSpell);
    }
    for (const auto& [unit, count] : player.units)
        Unit("unit", unit, UnitLevelOf(m_data, player, unit), count, 0);
    for (const auto& [spell, count] : player.spells)
        Spell(spell, SpellLevelOf(m_data, player, spell), count, 0, 0);
    for (const Hero& hero : player.heroes)
        if (hero.availableTimestamp <= now)
            Unit("hero", hero.id, hero.level, 1, 0);
    for (const HelpUnit& help : player.helpUnits)
        Unit("clan", help.typeId, help.level, help.amount, 0);
}

BattleReport ReadBattleReport(const std::string& config, const std::string& log)
{
    BattleReport report;
    ForEachLine(log, "end", [&](std::istream& line) {
        int64_t tick = 0;
        report.ended =
            static_cast<bool>(line >> tick >> report.victory >> report.stars >> report.progress >> report.score);
    });
    report.stars = std::clamp(report.stars, 0, 3);
    report.progress = std::clamp(report.progress, 0, 100);

    const Amounts offered = Offered(config);
    ForEachLine(log, "got", [&](std::istream& line) {
        int resource = 0;
        int64_t amount = 0;
        const auto most = line >> resource >> amount ? offered.find(resource) : offered.end();
        if (most != offered.end())
            report.got[resource] = std::clamp<int64_t>(amount, 0, most->second);
    });
    ForEachLine(log, "spent", [&](std::istream& line) {
        int resource = 0;
        int64_t amount = 0;
        if (line >> resource >> amount && amount > 0)
            report.spent[resource] = amount;
    });
    ForEachLine(log, "used", [&](std::istream& line) {
        BattleReport::Used used;
        if (line >> used.kind >> used.type >> used.level >> used.amount >> used.army && used.amount > 0)
            report.used.push_back(used);
    });
    return report;
}

} // namespace server
