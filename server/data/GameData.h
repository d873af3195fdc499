#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "server/Json.h"
#include "server/data/FlatFile.h"

// The roots of design files, and what several of them hold. Looking into them takes their schemas' headers.
namespace Lib
{
struct Resources;
struct Rewards;
namespace Buildings
{
enum class Class : uint8_t;
}
namespace BattlePass
{
struct BattlePass;
}
namespace CrusadeMap
{
struct Maps;
}
namespace DailyQuest
{
struct DailyQuest;
}
namespace RelicChest
{
struct RelicChests;
}
namespace ShopLot
{
struct ShopLots;
}
namespace TopEvent
{
struct TopEvent;
}
} // namespace Lib

namespace server
{

constexpr int c_mapSize = 62; // cells

/// Amounts by resource id. Id 0 is the premium currency.
using Amounts = std::map<int, int64_t>;

namespace Resource
{
constexpr int c_premium = 0;
constexpr int c_gold = 1;
constexpr int c_food = 2;
constexpr int c_sand = 26;
constexpr int c_runes = 199;
constexpr int c_pearls = 333;
} // namespace Resource

namespace BuildingKind
{
constexpr int c_castle = 1;
constexpr int c_barracks = 6;
constexpr int c_wall = 11;
} // namespace BuildingKind

/// How many buildings of a type a castle allows, and up to which level.
struct Allowance
{
    int count = 0;
    int maxLevel = 0;
};

/// The element with this number, counted from 1; null when there is none.
template <class T>
const T* Numbered(const std::vector<T>& list, int number)
{
    return number < 1 || number > static_cast<int>(list.size()) ? nullptr : &list[static_cast<size_t>(number) - 1];
}

struct Production
{
    int resource = 0;
    int64_t capacity = 0;
    int64_t fillTime = 0;
};

/// What the step to this level costs and brings.
struct BuildingLevel
{
    std::vector<Amounts> costs; // one of them is paid
    int64_t buildTime = 0;      // 0 = no builder needed, done at once
    int64_t lifetime = 0;       // 0 = for ever
    int hitpoints = 1000;
    int damage = 0;
    std::optional<Production> production;
    std::vector<int> trainableUnits;
    Amounts capacity; // of the village's stock
    int builders = 0;
    int unitSlots = 0;
    int spellSlots = 0;
    int chargeSlots = 0;
    std::vector<int> producibleSpells;
    std::map<int, int> unitUnlocks; // up to which level research goes, by id
    std::map<int, int> spellUnlocks;
    std::map<int, Allowance> allows; // by building type
    double splash = 0;               // cells around a hit
    double stunTime = 0;             // seconds for which a trap holds
};

struct BuildingType
{
    int id = 0;
    int width = 1;
    int height = 1;
    Lib::Buildings::Class buildingClass{};
    double range = 0;
    std::vector<BuildingLevel> levels; // level 1 first
    bool editable = false;             // the player places it
    bool hiddenInShop = false;
    int castleLevelToClean = 0;            // of a region
    std::map<int, double> areaBoosts = {}; // their ranges in cells, by boost id
    int reaches = 2;                       // 0 those who walk, 1 those who fly, 2 both, 3 nobody
    double loadingTime = 1;                // seconds from one shot to the next

    bool IsRegion() const;
    bool IsPresent() const;
    /// The top event's building, or a present.
    bool IsOfEvent() const;

    const BuildingLevel* Level(int level) const { return Numbered(levels, level); }
};

struct UnitLevel
{
    int attack = 0;
    int hitpoints = 0;
    int64_t researchTime = 0;
    Amounts hireCost;
    Amounts researchCost;
    Amounts heroCost; // of raising a hero to this level
    double splash = 0;
    std::map<int, int> abilities; // level by skill
};

struct UnitType
{
    int id = 0;
    int slots = 1;
    double speed = 1;
    int range = 1;
    bool flies = false;
    int favourite = 3;
    std::vector<int64_t> hireTimes; // by the number of buildings that train it
    bool isHero = false;
    int64_t recoverTime = 0;
    int tier = 0; // of a hero
    std::vector<UnitLevel> levels;
    int faction = 0;

    const UnitLevel* Level(int level) const { return Numbered(levels, level); }
};

/// What a spell or skill lays on those whom it touches. Times are in seconds.
struct BattleEffect
{
    enum Type
    {
        MovementSpeed,
        AttackSpeed,
        Invisibility,
        Stun
    };

    int type = MovementSpeed;
    double duration = 0;
    double factor = 1;
};

/// What one level of a skill does. Times are in seconds.
struct SkillPower
{
    int kind = 0;
    double chance = 0; // of coming with a blow
    double factor = 0;
    int value = 0;
    double interval = 0; // between two casts
    int range = 0;
    double castTime = 0;
    std::vector<BattleEffect> effects;
};

struct SpellLevel
{
    Amounts cost;
    Amounts researchCost;
    int damage = 0;
    int radius = 0;
    int64_t researchTime = 0;
    int64_t craftingTime = 0;
    double duration = 0;
    double repeatInterval = 0;
    std::vector<BattleEffect> effects;
};

struct SpellType
{
    int id = 0;
    int capacity = 1;
    std::vector<SpellLevel> levels;

    const SpellLevel* Level(int level) const { return Numbered(levels, level); }
};

struct SkillType
{
    int id = 0;
    int heroId = 0;
    bool unitVisual = false;        // belongs to a unit's looks, no skill of a hero
    std::vector<Amounts> levels;    // what each level costs
    std::vector<SkillPower> powers; // what each level does
};

struct ConsumableType
{
    int effect = 14; // 14 = none
    int sellPrice = 0;
    double factor = 1;
    int64_t duration = 0;
    int64_t lifetime = 0;
};

struct DiamondLevel
{
    int64_t cost = 0;
    double gain = 0;              // 0.05 is five percent
    std::map<int, int> abilities; // level by skill
};

/// A permanent upgrade of a unit or building type; its levels tie up a resource.
struct DiamondType
{
    enum Effect
    {
        Health,
        Attack,
        Ability
    };

    int effect = Health;
    int target = 0;
    bool isUnit = false;
    int upgradeResource = 0;
    int unlockResource = 0;
    int unlockAmount = 0;
    std::vector<DiamondLevel> levels;

    bool IsFor(bool unit, int64_t typeId) const { return isUnit == unit && target == typeId; }
};

/// A price of the design files.
Amounts ReadAmounts(const Lib::Resources* resources);

/// The design data that the game gets too, so that both sides count with the same numbers.
struct GameData
{
    /// Reads the built files below the content's folder; what is missing stays empty.
    static GameData Load(const std::filesystem::path& content);

    const BuildingType* Building(int typeId) const { return Find(buildings, typeId); }
    const BuildingLevel* BuildingStep(int typeId, int level) const
    {
        const BuildingType* type = Building(typeId);
        return type ? type->Level(level) : nullptr;
    }
    const UnitType* Unit(int id) const { return Find(units, id); }
    const SpellType* Spell(int id) const { return Find(spells, id); }
    const ConsumableType* Consumable(int typeId) const { return Numbered(consumables, typeId); }
    const DiamondType* Diamond(int id) const { return Numbered(diamonds, id); }
    const Json& Rule(std::string_view name) const { return Get(Get(library, "rule"), name); }

    /// The element of one of the library's lists that has this id; null when there is none.
    const Json& Entry(std::string_view list, int64_t id) const;
    /// The rules of one step of an artefact or relic; null when there is none.
    const Json& ArtefactLevel(int64_t id, int64_t level) const;

    std::map<int, BuildingType> buildings;
    std::map<int, UnitType> units;
    std::map<int, SpellType> spells;
    std::map<int, SkillType> skills;
    std::map<int, int> firstUnitLevels; // before any research
    std::map<int, int> firstSpellLevels;
    std::vector<ConsumableType> consumables; // type 1 first
    std::vector<DiamondType> diamonds;       // id 1 first

    // Kept as the files hold them, and read by whoever needs them.
    FlatFile<Lib::RelicChest::RelicChests> relicChests;
    FlatFile<Lib::DailyQuest::DailyQuest> dailyQuest;
    FlatFile<Lib::BattlePass::BattlePass> battlePass;
    FlatFile<Lib::ShopLot::ShopLots> shopLots;
    FlatFile<Lib::TopEvent::TopEvent> topEvent;
    FlatFile<Lib::CrusadeMap::Maps> crusadeMaps;

    Json library;

private:
    template <class T>
    static const T* Find(const std::map<int, T>& table, int id)
    {
        const auto found = table.find(id);
        return found == table.end() ? nullptr : &found->second;
    }
};

} // namespace server
