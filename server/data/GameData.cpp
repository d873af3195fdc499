#include "server/data/GameData.h"

#include "server/Files.h"
#include "server/data/FlatTable.h"

namespace server
{

namespace
{

// The records of the design files as they lie in memory.
struct ProductionRecord
{
    uint16_t resource;
    uint16_t unused;
    uint32_t capacity;
    uint32_t fillTime;
};

struct AreaBoostRecord
{
    uint16_t id;
    float range;
};

struct PerkRecord
{
    uint8_t type;
    uint8_t unused[3];
    uint32_t value;
    uint16_t unused2;
    uint16_t parameter;
};

struct UnlockRecord
{
    uint16_t id;
    uint8_t level;
    uint8_t unused;
};

struct BuildingUnlockRecord
{
    uint16_t type;
    uint8_t maxLevel;
    uint8_t unused;
    uint16_t count;
};

struct FirstLevelRecord
{
    uint16_t id;
    uint8_t level;
    uint8_t unused[5];
};

struct UnitStatsRecord
{
    float speed;
    uint8_t range;
    uint8_t unused;
    uint16_t bullet;
    uint8_t flies;
    uint8_t favourite;
    uint8_t unused2[12];
    uint8_t faction;
    uint8_t unused3;
};

struct HeroRecord
{
    uint32_t recoverTime;
    uint8_t tier;
    uint8_t unused[3];
};

struct SkillTypeRecord
{
    uint8_t animated;
    uint8_t unitVisual;
    uint8_t unused[2];
    uint16_t hero;
    uint8_t unused2[2];
};

struct SkillLevelRecord
{
    uint8_t kind;
    uint8_t unused;
    uint16_t resource;
    uint32_t amount;
};

struct DiamondRecord
{
    int32_t id;
    uint8_t effect;
    uint8_t isUnit;
    uint8_t unused[2];
    int32_t target;
    int32_t upgradeResource;
    int32_t unlockResource;
    int32_t unlockAmount;
};

struct DiamondAbilityRecord
{
    int32_t id;
    int32_t level;
};

struct ConsumableRecord
{
    int32_t unused;
    int8_t effect;
    uint8_t unused2[3];
    int32_t sellPrice;
    float factor;
    int32_t duration;
    int32_t lifetime;
};

// The perks that count here.
enum PerkType
{
    ResourceCapacity = 0,
    UnitSlots = 1,
    Builders = 2,
    SpellSlots = 3,
    ChargeSlots = 4,
};

void AddPerk(BuildingLevel& level, const PerkRecord& perk)
{
    const int value = static_cast<int>(perk.value);
    if (perk.type == ResourceCapacity)
        level.capacity[perk.parameter] += value;
    else if (perk.type == Builders)
        level.builders += value;
    else if (perk.type == UnitSlots)
        level.unitSlots += value;
    else if (perk.type == ChargeSlots)
        level.chargeSlots += value;
    else if (perk.type == SpellSlots)
        level.spellSlots += value;
}

BuildingLevel ReadBuildingLevel(const FlatTable& table)
{
    BuildingLevel level;
    table.ForEachTable(3, [&](const FlatTable& cost) { level.costs.push_back(ReadFlatAmounts(cost)); });
    level.splash = table.Value<float>(2);
    level.damage = table.Value<uint16_t>(4);
    level.hitpoints = table.Value<uint16_t>(5);
    level.buildTime = table.Value<int32_t>(6);
    level.lifetime = table.Value<int32_t>(7);
    if (const auto* production = table.Struct<ProductionRecord>(8))
        level.production = {production->resource, production->capacity, production->fillTime};
    table.ForEach<uint16_t>(9, [&](int unit) { level.trainableUnits.push_back(unit); });
    table.ForEach<uint16_t>(10, [&](int spell) { level.producibleSpells.push_back(spell); });
    table.ForEach<UnlockRecord>(11, [&](const UnlockRecord& unit) { level.unitUnlocks[unit.id] = unit.level; });
    table.ForEach<UnlockRecord>(12, [&](const UnlockRecord& spell) { level.spellUnlocks[spell.id] = spell.level; });
    table.ForEach<BuildingUnlockRecord>(13, [&](const BuildingUnlockRecord& unlock) {
        level.allows[unlock.type] = {unlock.count, unlock.maxLevel};
    });
    table.ForEach<PerkRecord>(14, [&](const PerkRecord& perk) { AddPerk(level, perk); });
    return level;
}

BuildingType ReadBuilding(const FlatTable& info)
{
    const FlatTable type = info.Table(0);
    BuildingType building;
    building.id = type.Value<uint16_t>(0);
    building.width = type.Value<uint8_t>(1);
    building.height = type.Value<uint8_t>(2);
    building.hiddenInShop = type.Value<uint8_t>(3);
    building.castleLevelToClean = type.Value<uint8_t>(7);
    building.editable = type.Value<uint8_t>(4);
    building.buildingClass = type.Value<uint8_t>(6);
    building.range = type.Table(11).Value<float>(0);
    type.Table(11).ForEach<AreaBoostRecord>(
        7, [&](const AreaBoostRecord& boost) { building.areaBoosts[boost.id] = boost.range; });
    building.reaches = type.Table(11).Value<uint8_t>(4);
    info.ForEachTable(1, [&](const FlatTable& level) { building.levels.push_back(ReadBuildingLevel(level)); });
    return building;
}

UnitType ReadUnit(const FlatTable& info)
{
    const FlatTable type = info.Table(0);
    UnitType unit;
    unit.id = type.Value<uint16_t>(0);
    unit.slots = type.Value<uint8_t>(4);
    if (const auto* stats = type.Struct<UnitStatsRecord>(5))
    {
        unit.speed = stats->speed;
        unit.range = stats->range;
        unit.flies = stats->flies;
        unit.favourite = stats->favourite;
        unit.faction = stats->faction;
    }
    if (const auto* hero = type.Struct<HeroRecord>(6))
    {
        unit.isHero = true;
        unit.recoverTime = hero->recoverTime;
        unit.tier = hero->tier;
    }
    type.ForEach<uint32_t>(8, [&](uint32_t time) { unit.hireTimes.push_back(time); });
    info.ForEachTable(1, [&](const FlatTable& table) {
        UnitLevel level;
        level.attack = table.Value<uint16_t>(1);
        level.hitpoints = table.Value<uint16_t>(2);
        level.researchTime = table.Value<uint32_t>(3);
        level.splash = table.Value<float>(4);
        table.ForEach<UnlockRecord>(9, [&](const UnlockRecord& skill) { level.abilities[skill.id] = skill.level; });
        level.hireCost = ReadFlatAmounts(table.Table(5));
        level.researchCost = ReadFlatAmounts(table.Table(6));
        if (const auto amount = table.Value<uint32_t>(8))
            level.heroCost = {{table.Value<uint16_t>(7), amount}};
        unit.levels.push_back(std::move(level));
    });
    return unit;
}

std::vector<BattleEffect> ReadEffects(const FlatTable& table, int field)
{
    std::vector<BattleEffect> effects;
    table.ForEachTable(field, [&](const FlatTable& effect) {
        effects.push_back({effect.Value<uint8_t>(0), effect.Value<float>(1), effect.Value<float>(2)});
    });
    return effects;
}

SpellType ReadSpell(const FlatTable& info)
{
    const FlatTable type = info.Table(0);
    SpellType spell;
    spell.id = type.Value<int32_t>(0);
    spell.capacity = static_cast<int>(type.Value<uint32_t>(2));
    info.ForEachTable(1, [&](const FlatTable& table) {
        SpellLevel level;
        level.cost = ReadFlatAmounts(table.Table(1));
        level.researchCost = ReadFlatAmounts(table.Table(2));
        level.damage = table.Value<int32_t>(3);
        level.radius = table.Value<int32_t>(4);
        level.duration = table.Value<float>(5);
        level.repeatInterval = table.Value<float>(6);
        level.effects = ReadEffects(table, 9);
        level.researchTime = table.Value<int32_t>(7);
        level.craftingTime = table.Value<int32_t>(8);
        spell.levels.push_back(std::move(level));
    });
    return spell;
}

SkillType ReadSkill(const FlatTable& info)
{
    SkillType skill;
    skill.id = info.Value<uint16_t>(0);
    if (const auto* type = info.Struct<SkillTypeRecord>(1))
    {
        skill.heroId = type->hero;
        skill.unitVisual = type->unitVisual;
    }
    info.ForEachTable(2, [&](const FlatTable& level) {
        const auto* upgrade = level.Struct<SkillLevelRecord>(0);
        skill.levels.push_back(upgrade ? Amounts{{upgrade->resource, upgrade->amount}} : Amounts());
        skill.powers.push_back({upgrade ? upgrade->kind : 0, level.Value<float>(1), level.Value<float>(2),
                                level.Value<int32_t>(3), level.Value<float>(4), level.Value<int32_t>(5),
                                level.Value<float>(7), ReadEffects(level, 10)});
    });
    return skill;
}

DiamondType ReadDiamond(const FlatTable& info)
{
    DiamondType diamond;
    if (const auto* type = info.Struct<DiamondRecord>(0))
    {
        diamond.effect = type->effect;
        diamond.target = type->target;
        diamond.isUnit = type->isUnit;
        diamond.upgradeResource = type->upgradeResource;
        diamond.unlockResource = type->unlockResource;
        diamond.unlockAmount = type->unlockAmount;
    }
    info.ForEachTable(1, [&](const FlatTable& table) {
        DiamondLevel level{table.Value<int32_t>(1), table.Value<float>(2), {}};
        table.ForEach<DiamondAbilityRecord>(3, [&](const auto& skill) { level.abilities[skill.id] = skill.level; });
        diamond.levels.push_back(std::move(level));
    });
    return diamond;
}

void ReadStunTimes(const FlatTable& stuns, std::map<int, BuildingType>& buildings)
{
    const auto type = buildings.find(stuns.Value<uint16_t>(0));
    size_t level = 0;
    stuns.ForEach<float>(1, [&](float seconds) {
        if (type != buildings.end() && level < type->second.levels.size())
            type->second.levels[level++].stunTime = seconds;
    });
}

template <class Type>
std::map<int, Type> ReadTypes(const std::filesystem::path& path, Type (*read)(const FlatTable&))
{
    const std::string file = ReadFile(path);
    std::map<int, Type> types;
    FlatTable(file).ForEachTable(0, [&](const FlatTable& info) {
        Type type = read(info);
        types[type.id] = std::move(type);
    });
    return types;
}

} // namespace

GameData GameData::Load(const std::filesystem::path& content)
{
    GameData data;
    if (content.empty())
        return data;
    const std::filesystem::path flat = content / "downloads/assets/flat";
    data.library = Parse(ReadPackedFile(flat / "lib.json.gz"));
    data.buildings = ReadTypes(flat / "buildings.fl", ReadBuilding);
    data.units = ReadTypes(flat / "units.fl", ReadUnit);
    data.spells = ReadTypes(flat / "spells.fl", ReadSpell);
    data.skills = ReadTypes(flat / "skills.fl", ReadSkill);
    const std::string buildings = ReadFile(flat / "buildings.fl");
    FlatTable(buildings).ForEach<FirstLevelRecord>(
        1, [&](const FirstLevelRecord& unit) { data.firstUnitLevels[unit.id] = unit.level; });
    FlatTable(buildings).ForEach<FirstLevelRecord>(
        2, [&](const FirstLevelRecord& spell) { data.firstSpellLevels[spell.id] = spell.level; });
    FlatTable(buildings).ForEachTable(6, [&](const FlatTable& stuns) { ReadStunTimes(stuns, data.buildings); });
    const std::string diamonds = ReadFile(flat / "diamonds.fl");
    FlatTable(diamonds).ForEachTable(0, [&](const FlatTable& info) { data.diamonds.push_back(ReadDiamond(info)); });
    data.relicChests = ReadFile(flat / "relicChests.fl");
    data.dailyQuest = ReadFile(flat / "dailyQuest.fl");
    data.battlePass = ReadFile(flat / "battlePass.fl");
    data.shopLots = ReadFile(flat / "shopLots.fl");
    data.topEvent = ReadFile(flat / "topEvent.fl");
    for (const Json& event : Items(data.library, "promoEvent"))
        if (Text(event, "promoType") == "crusade" && data.crusadeMaps.empty())
            data.crusadeMaps =
                ReadFile(flat / "crusade" / ("crusade" + std::to_string(Int(event, "id"))) / "crusadeMaps.fl");
    const std::string consumables = ReadFile(flat / "consumables.fl");
    FlatTable(consumables).ForEach<ConsumableRecord>(0, [&](const ConsumableRecord& type) {
        data.consumables.push_back({type.effect, type.sellPrice, type.factor, type.duration, type.lifetime});
    });
    return data;
}

const Json& GameData::Entry(std::string_view list, int64_t id) const
{
    static const Json null;
    for (const Json& entry : Items(library, list))
        if (Int(entry, "id") == id)
            return entry;
    return null;
}

const Json& GameData::ArtefactLevel(int64_t id, int64_t level) const
{
    static const Json null;
    for (const Json& step : Items(library, "artefactLevel"))
        if (Int(step, "artefactId") == id && Int(step, "level", 1) == level)
            return step;
    return null;
}

} // namespace server
