/*
 * Turns the design files into the plain structs of GameData. GameData::Load is the way in: it
 * parses the packed JSON library, has each flat file verified as it is read, and hands the root's
 * lists to readers that go down from type to level to price or effect and copy the values out. Six
 * files stay as bytes for others to look into. Absent tables and lists pass through OrEmpty and
 * come out as empty results. Order matters twice: stun times go into buildings already read, and
 * the crusade's path is found through the library.
 */
#include "server/data/GameData.h"

#include "schemas/battlePass_generated.h"
#include "schemas/buildings_generated.h"
#include "schemas/consumables_generated.h"
#include "schemas/crusadeMaps_generated.h"
#include "schemas/dailyQuest_generated.h"
#include "schemas/diamonds_generated.h"
#include "schemas/relicChests_generated.h"
#include "schemas/shopLots_generated.h"
#include "schemas/skills_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/topEvent_generated.h"
#include "schemas/units_generated.h"
#include "server/Files.h"

namespace server
{

namespace
{

/// A damaged file counts as a missing one.
template <class Root>
FlatFile<Root> ReadFlat(const std::filesystem::path& path)
{
    FlatFile<Root> file{ReadFile(path)};
    // The generated accessors follow offsets without checking bounds, so the whole buffer is
    // verified once before anybody reads from it. The null identifier means that no file
    // identifier is asked for. Empty bytes fail the check as well, so an absent file takes the
    // same way as a damaged one.
    flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(file.bytes.data()), file.bytes.size());
    return verifier.VerifyBuffer<Root>(nullptr) ? file : FlatFile<Root>();
}

template <class Number, class T>
std::vector<Number> ReadNumbers(const flatbuffers::Vector<T>* list)
{
    // OrEmpty gives the same object both times, so begin and end belong to one range even for a
    // null list. The iterators don't convert to Number, so the braces pick the vector's range
    // constructor and not a list of two elements.
    return {OrEmpty(list).begin(), OrEmpty(list).end()};
}

// Adds one perk to the totals of its level. Perks of the same type sum up: two of ResourceCapacity
// for resource 1 with 500 and 300 give capacity[1] = 800. The parameter counts for capacity alone,
// where it is the resource id; types not named here change nothing.
void AddPerk(BuildingLevel& level, const Lib::Buildings::Perk& perk)
{
    using enum Lib::Buildings::PerkParameterType;
    const int value = static_cast<int>(perk.value());
    if (perk.type() == ResourceCapacity)
        level.capacity[perk.param()] += value;
    else if (perk.type() == Builders)
        level.builders += value;
    else if (perk.type() == UnitSlots)
        level.unitSlots += value;
    else if (perk.type() == TrapChargeSlots)
        level.chargeSlots += value;
    else if (perk.type() == SpellSlots)
        level.spellSlots += value;
}

// Makes a map from id to level out of a list of unlocks. When an id comes twice, the later entry
// wins, even with a lower level.
template <class Unlock>
std::map<int, int> ReadLevels(const flatbuffers::Vector<const Unlock*>* unlocks)
{
    std::map<int, int> levels;
    for (const Unlock* unlock : OrEmpty(unlocks))
        levels[unlock->id()] = unlock->level();
    return levels;
}

// Copies one level's record. Its stunTime is not set here, since the durations stand in a list of
// their own that ReadStunTimes applies later.
BuildingLevel ReadBuildingLevel(const Lib::Buildings::Level& record)
{
    BuildingLevel level;
    for (const auto* cost : OrEmpty(record.costs()))
        level.costs.push_back(ReadAmounts(cost));
    level.splash = record.splashRadius();
    level.damage = record.damage();
    level.hitpoints = record.hitpoints();
    level.buildTime = record.buildTime();
    level.lifetime = record.lifetime();
    // Without a production table the optional stays unset, which tells a building that produces
    // nothing from one with zeros.
    if (const auto* production = record.production())
        level.production = {production->resource(), production->capacity(), production->fillTime()};
    level.trainableUnits = ReadNumbers<int>(record.trainableUnits());
    level.producibleSpells = ReadNumbers<int>(record.producibleSpells());
    level.unitUnlocks = ReadLevels(record.unitUnlocks());
    level.spellUnlocks = ReadLevels(record.spellUnlocks());
    for (const auto* unlock : OrEmpty(record.buildingUnlocks()))
        level.allows[unlock->buildingType()] = {unlock->count(), unlock->maxLevel()};
    for (const auto* perk : OrEmpty(record.perks()))
        AddPerk(level, *perk);
    return level;
}

// Joins a building's type, attack and levels. A building without an attack table is read through
// an empty one, so its range and reach are the schema's defaults, not those of BuildingType.
BuildingType ReadBuilding(const Lib::Buildings::Info& info)
{
    const auto& type = OrEmpty(info.type());
    const auto& attack = OrEmpty(type.attack());
    BuildingType building;
    building.id = type.id();
    building.width = type.width();
    building.height = type.height();
    building.hiddenInShop = type.hiddenInShop();
    building.castleLevelToClean = type.castleLevelToClean();
    building.editable = type.editable();
    building.buildingClass = type.buildingClass();
    building.range = attack.range();
    for (const auto* boost : OrEmpty(attack.effects()))
        building.areaBoosts[boost->boostId()] = boost->range();
    building.reaches = static_cast<int>(attack.targetType());
    // A time of zero or less leaves the struct's default of one second, so the interval between
    // shots is always positive.
    if (attack.loadingTime() > 0)
        building.loadingTime = attack.loadingTime();
    // The order of the file is kept, because Level(n) finds a level by its position alone.
    for (const auto* level : OrEmpty(info.levels()))
        building.levels.push_back(ReadBuildingLevel(*level));
    return building;
}

UnitLevel ReadUnitLevel(const Lib::Units::Level& record)
{
    UnitLevel level;
    level.attack = record.attack();
    level.hitpoints = record.hitPoints();
    level.researchTime = record.researchTime();
    level.splash = record.splash();
    level.abilities = ReadLevels(record.abilities());
    level.hireCost = ReadAmounts(record.hireCost());
    level.researchCost = ReadAmounts(record.researchCost());
    // An amount of 0 leaves the map empty; otherwise there would be an entry for a resource that
    // costs nothing.
    if (record.heroLevelAmount() > 0)
        level.heroCost = {{record.heroLevelResource(), record.heroLevelAmount()}};
    return level;
}

UnitType ReadUnit(const Lib::Units::Info& info)
{
    const auto& type = OrEmpty(info.type());
    UnitType unit;
    unit.id = type.id();
    unit.slots = type.slots();
    // Here the defaults of UnitType stay when the table is absent, such as speed 1 and favourite
    // 3.
    if (const auto* stats = type.stats())
    {
        unit.speed = stats->speed();
        unit.range = stats->range();
        unit.flies = stats->airUnit();
        unit.favourite = static_cast<int>(stats->priority());
        unit.faction = static_cast<int>(stats->faction());
    }
    // The mere presence of this table makes the unit a hero.
    if (const auto* hero = type.hero())
    {
        unit.isHero = true;
        unit.recoverTime = hero->recoverTime();
        unit.tier = hero->tier();
    }
    unit.hireTimes = ReadNumbers<int64_t>(type.hireTimes());
    for (const auto* level : OrEmpty(info.levels()))
        unit.levels.push_back(ReadUnitLevel(*level));
    return unit;
}

std::vector<BattleEffect> ReadEffects(const flatbuffers::Vector<flatbuffers::Offset<Lib::EffectParam>>* records)
{
    std::vector<BattleEffect> effects;
    for (const auto* effect : OrEmpty(records))
        effects.push_back({static_cast<int>(effect->type()), effect->duration(), effect->factor()});
    return effects;
}

SpellLevel ReadSpellLevel(const Lib::Spell::Level& record)
{
    SpellLevel level;
    level.cost = ReadAmounts(record.cost());
    level.researchCost = ReadAmounts(record.researchCost());
    level.damage = record.damage();
    level.radius = record.radius();
    level.duration = record.duration();
    level.repeatInterval = record.repeatInterval();
    level.effects = ReadEffects(record.effects());
    level.researchTime = record.researchTime();
    level.craftingTime = record.craftingTime();
    return level;
}

SpellType ReadSpell(const Lib::Spell::Info& info)
{
    const auto& type = OrEmpty(info.type());
    SpellType spell;
    spell.id = type.id();
    spell.capacity = static_cast<int>(type.capacity());
    for (const auto* level : OrEmpty(info.levels()))
        spell.levels.push_back(ReadSpellLevel(*level));
    return spell;
}

SkillType ReadSkill(const Lib::Skill::Info& info)
{
    SkillType skill;
    skill.id = info.id();
    if (const auto* type = info.type())
    {
        skill.heroId = type->heroId();
        skill.unitVisual = type->unitVisual();
    }
    // Both lists grow by one element per level, so the same index in levels and powers means the
    // same level. A level without an upgrade still adds an empty price and kind 0, which keeps
    // them in step.
    for (const auto* level : OrEmpty(info.levels()))
    {
        const auto* upgrade = level->upgrade();
        skill.levels.push_back(upgrade ? Amounts{{upgrade->upgradeResourceId(), upgrade->upgradeAmount()}} : Amounts());
        skill.powers.push_back({upgrade ? upgrade->kind() : 0, level->chance(), level->factor(), level->value(),
                                level->interval(), level->range(), level->castTime(), ReadEffects(level->effects())});
    }
    return skill;
}

// Copies one diamond. It stores no id: GameData::Diamond finds it by its place in the list.
DiamondType ReadDiamond(const Lib::Diamond::Info& info)
{
    DiamondType diamond;
    if (const auto* type = info.type())
    {
        diamond.effect = static_cast<int>(type->effect());
        diamond.target = type->targetId();
        diamond.isUnit = type->isUnit();
        diamond.upgradeResource = type->upgradeResId();
        diamond.unlockResource = type->unlockResId();
        diamond.unlockAmount = type->unlockAmount();
    }
    for (const auto* record : OrEmpty(info.levels()))
    {
        DiamondLevel level{record->upgradeCost(), record->effectValue(), {}};
        for (const auto* skill : OrEmpty(record->abilities()))
            level.abilities[skill->abilityId()] = skill->abilityLevel();
        diamond.levels.push_back(std::move(level));
    }
    return diamond;
}

// Spreads a building type's durations over its levels, the first going to level 1. With durations
// 2, 3 and 4 and a building of two levels, the levels get 2 and 3, and the 4 is dropped. An
// unknown building type is passed over. The levels must have been read before.
void ReadStunTimes(const Lib::Buildings::StunDurations& stuns, std::map<int, BuildingType>& buildings)
{
    const auto type = buildings.find(stuns.buildingType());
    size_t level = 0;
    for (const float seconds : OrEmpty(stuns.durations()))
        if (type != buildings.end() && level < type->second.levels.size())
            type->second.levels[level++].stunTime = seconds;
}

// Reads a list of records into a map by id, with the reader deciding both the record and the
// result type. A later record with the same id replaces the earlier one as a whole.
template <class Type, class Info>
std::map<int, Type> ReadTypes(const flatbuffers::Vector<flatbuffers::Offset<Info>>* infos, Type (*read)(const Info&))
{
    std::map<int, Type> types;
    for (const Info* info : OrEmpty(infos))
    {
        Type type = read(*info);
        types[type.id] = std::move(type);
    }
    return types;
}

void ReadBuildings(const FlatFile<Lib::Buildings::Buildings>& file, GameData& data)
{
    data.buildings = ReadTypes(file->infos(), ReadBuilding);
    data.firstUnitLevels = ReadLevels(file->unitProductionUnlocks());
    data.firstSpellLevels = ReadLevels(file->spellProductionUnlocks());
    // This has to follow the assignment of data.buildings, which would otherwise wipe the stun
    // times or leave them without levels to go to.
    for (const auto* stuns : OrEmpty(file->stunDurations()))
        ReadStunTimes(*stuns, data.buildings);
}

} // namespace

// Defined here and not in the header, which declares the enum Class without its values; these come
// with the schema's header.
bool BuildingType::IsRegion() const
{
    return buildingClass == Lib::Buildings::Class::Region;
}

bool BuildingType::IsPresent() const
{
    return buildingClass == Lib::Buildings::Class::Gift;
}

bool BuildingType::IsOfEvent() const
{
    return buildingClass == Lib::Buildings::Class::TopEvent || IsPresent();
}

// The inner OrEmpty stands in for a null price, the outer one for a price without entries; both
// give an empty map. A resource listed twice keeps its last amount, they are not added up.
Amounts ReadAmounts(const Lib::Resources* resources)
{
    Amounts amounts;
    for (const auto* entry : OrEmpty(OrEmpty(resources).entries()))
        amounts[entry->id()] = entry->amount();
    return amounts;
}

GameData GameData::Load(const std::filesystem::path& content)
{
    GameData data;
    if (content.empty())
        return data;
    const std::filesystem::path flat = content / "downloads/assets/flat";
    data.library = Parse(ReadPackedFile(flat / "lib.json.gz"));
    ReadBuildings(ReadFlat<Lib::Buildings::Buildings>(flat / "buildings.fl"), data);
    // The file is held in a variable because the lists point into its bytes. The readers copy what
    // they need, so it may go when Load returns.
    const auto units = ReadFlat<Lib::Units::Units>(flat / "units.fl");
    data.units = ReadTypes(units->units(), ReadUnit);
    const auto spells = ReadFlat<Lib::Spell::Spells>(flat / "spells.fl");
    data.spells = ReadTypes(spells->infos(), ReadSpell);
    const auto skills = ReadFlat<Lib::Skill::Skills>(flat / "skills.fl");
    data.skills = ReadTypes(skills->skills(), ReadSkill);
    const auto diamonds = ReadFlat<Lib::Diamond::Diamonds>(flat / "diamonds.fl");
    // Every record is added in the file's order, since the place in the vector is the id. Skipping
    // one would shift all that follow; the same holds for the consumables below.
    for (const auto* info : OrEmpty(diamonds->diamonds()))
        data.diamonds.push_back(ReadDiamond(*info));
    const auto consumables = ReadFlat<Lib::Consumable::Consumables>(flat / "consumables.fl");
    for (const auto* type : OrEmpty(consumables->types()))
        data.consumables.push_back(
            {static_cast<int>(type->effect()), type->sellPrice(), type->factor(), type->duration(), type->lifetime()});
    // These move around as bytes without harm, as FlatFile looks up the root anew at each access
    // and keeps no pointer to it.
    data.relicChests = ReadFlat<Lib::RelicChest::RelicChests>(flat / "relicChests.fl");
    data.dailyQuest = ReadFlat<Lib::DailyQuest::DailyQuest>(flat / "dailyQuest.fl");
    data.battlePass = ReadFlat<Lib::BattlePass::BattlePass>(flat / "battlePass.fl");
    data.shopLots = ReadFlat<Lib::ShopLot::ShopLots>(flat / "shopLots.fl");
    data.topEvent = ReadFlat<Lib::TopEvent::TopEvent>(flat / "topEvent.fl");
    // Takes the first crusade event whose maps could be read: a missing or damaged file leaves
    // crusadeMaps false, and the search goes on. An event with id 7 leads to
    // "crusade/crusade7/crusadeMaps.fl".
    for (const Json& event : Items(data.library, "promoEvent"))
        if (Text(event, "promoType") == "crusade" && !data.crusadeMaps)
            data.crusadeMaps = ReadFlat<Lib::CrusadeMap::Maps>(
                flat / "crusade" / ("crusade" + std::to_string(Int(event, "id"))) / "crusadeMaps.fl");
    return data;
}

const Json& GameData::Entry(std::string_view list, int64_t id) const
{
    // Static, because the caller gets a reference that must outlive this call.
    static const Json null;
    for (const Json& entry : Items(library, list))
        if (Int(entry, "id") == id)
            return entry;
    return null;
}

// Searches the steps in order for the first that fits both artefact and level. The level is read
// with 1 as its fallback, so a step that names none answers for level 1.
const Json& GameData::ArtefactLevel(int64_t id, int64_t level) const
{
    static const Json null;
    for (const Json& step : Items(library, "artefactLevel"))
        if (Int(step, "artefactId") == id && Int(step, "level", 1) == level)
            return step;
    return null;
}

} // namespace server
