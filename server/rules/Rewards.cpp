#include "server/rules/Rewards.h"

#include <algorithm>

#include "server/rules/Boosts.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"

namespace server
{

namespace
{

// The kinds of rewards and of resources, as the game data numbers them.
enum Kind
{
    Unit = 1,
    Artefact = 2,
    Spell = 3,
    ResourceKind = 4,
    ResourcePercent = 6, // of what the stores hold
    ConsumableKind = 7,
    BoostKind = 8,
    Random = 9,
};

enum Group
{
    BuildingResource = 10,
    HeroShard = 11,
    HeroFirstSkillShard = 12,
    HeroSecondSkillShard = 13,
    DiamondUnit = 14,
    DiamondPuzzle = 16,
    RandomArtefact = 18,
    RandomDiamondTome,
    RandomDiamondPuzzle,
    RandomScroll,
    RandomRune,
    RandomDecor,
    RandomConsumableSkip,
    RandomConsumableUpgrade,
    RandomConsumableBoost,
    RandomHeroShard,
    RandomHeroFirstSkillShard,
    RandomHeroSecondSkillShard,
};

constexpr std::string_view c_randomNames[] = {"Random_Artefact",
                                              "Random_DiamondTome",
                                              "Random_DiamondPuzzle",
                                              "Random_Scroll",
                                              "Random_Rune",
                                              "Random_Decor",
                                              "Random_ConsumableSkip",
                                              "Random_ConsumableUpgrade",
                                              "Random_ConsumableBoost",
                                              "Random_HeroShard",
                                              "Random_HeroFirstSkillShard",
                                              "Random_HeroSecondSkillShard"};

template <class List>
int Draw(Game& game, const List& choices)
{
    if (choices.empty())
        return 0;
    return choices[std::uniform_int_distribution<size_t>(0, choices.size() - 1)(game.random)];
}

/// The tier of the hero whom a stone belongs to; 0 for any other resource.
int TierOf(const GameData& data, const Json& resource)
{
    const int group = static_cast<int>(Int(resource, "group"));
    int hero = group == HeroShard ? static_cast<int>(Int(resource, "usage")) : 0;
    if (group == HeroFirstSkillShard || group == HeroSecondSkillShard)
    {
        const auto skill = data.skills.find(static_cast<int>(Int(resource, "usage")));
        hero = skill == data.skills.end() ? 0 : skill->second.heroId;
    }
    const UnitType* type = data.Unit(hero);
    return type ? type->tier : 0;
}

/// Tier 0 stands for all.
int DrawResource(Game& game, int group, int tier)
{
    std::vector<int> choices;
    for (const Json& resource : Items(game.data.library, "resource"))
        if (Int(resource, "group") == group && (tier == 0 || TierOf(game.data, resource) == tier))
            choices.push_back(static_cast<int>(Int(resource, "id")));
    return Draw(game, choices);
}

/// An ornament of which one may have that many, and which isn't the top event's own building.
int DrawDecor(Game& game, int64_t amount)
{
    const int eventBuilding = game.data.topEvent.empty() ? 0 : FlatTable(game.data.topEvent).Value<int16_t>(0);
    std::vector<int> choices;
    for (const Json& resource : Items(game.data.library, "resource"))
        if (Int(resource, "group") == BuildingResource && Int(resource, "usage") != eventBuilding &&
            Int(resource, "cap") >= amount)
            choices.push_back(static_cast<int>(Int(resource, "id")));
    return Draw(game, choices);
}

/// One that finishes a job, pays for an upgrade, or speeds something up.
int DrawConsumable(Game& game, int kind)
{
    // The first and the last of their effects.
    static const std::map<int, std::pair<int, int>> c_effects = {
        {RandomConsumableSkip, {5, 8}}, {RandomConsumableUpgrade, {9, 12}}, {RandomConsumableBoost, {3, 4}}};
    const auto& [first, last] = c_effects.at(kind);
    std::vector<int> choices;
    for (size_t i = 0; i < game.data.consumables.size(); ++i)
        if (const int effect = game.data.consumables[i].effect; effect >= first && effect <= last)
            choices.push_back(static_cast<int>(i) + 1);
    return Draw(game, choices);
}

/// Runes stand in for whatever the game data has no example of.
Reward DrawReward(Game& game, int kind, int64_t amount, int tier = 0)
{
    Reward reward;
    if (kind == RandomArtefact)
    {
        std::vector<int> artefacts;
        for (const Json& artefact : Items(game.data.library, "artefact"))
            if (!Has(artefact, "relicType"))
                artefacts.push_back(static_cast<int>(Int(artefact, "id")));
        if (const int id = Draw(game, artefacts))
        {
            reward.artefacts[id] = amount;
            return reward;
        }
    }
    if (kind >= RandomConsumableSkip && kind <= RandomConsumableBoost)
    {
        if (const int type = DrawConsumable(game, kind))
        {
            reward.consumables[type] = amount;
            return reward;
        }
    }

    static const std::map<int, int> c_groups = {{RandomDiamondTome, DiamondUnit},
                                                {RandomDiamondPuzzle, DiamondPuzzle},
                                                {RandomHeroShard, HeroShard},
                                                {RandomHeroFirstSkillShard, HeroFirstSkillShard},
                                                {RandomHeroSecondSkillShard, HeroSecondSkillShard}};
    const auto group = c_groups.find(kind);
    int resource = group == c_groups.end() ? 0 : DrawResource(game, group->second, tier);
    if (kind == RandomDecor)
        resource = DrawDecor(game, amount);
    if (kind == RandomScroll)
        resource = static_cast<int>(AsInt(game.data.Rule("tavernScroll")));
    reward.resources[resource ? resource : Resource::c_runes] = amount;
    return reward;
}

void ReadPart(std::map<int, int64_t>& part, const Json& value)
{
    const auto add = [&](const Json& item) { part[static_cast<int>(Int(item, "id"))] += Int(item, "amount"); };
    if (value.IsObject())
        add(value);
    for (const Json& item : Items(value))
        add(item);
}

Json PartJson(const std::map<int, int64_t>& part)
{
    Json list = Array();
    for (const auto& [id, amount] : part)
        Append(list, Object({{"id", id}, {"amount", amount}}));
    return list;
}

void AddPart(std::map<int, int64_t>& part, const std::map<int, int64_t>& other)
{
    for (const auto& [id, amount] : other)
        part[id] += amount;
}

struct RewardRecord
{
    int64_t amount;
    int32_t id;
    int8_t type;
    int8_t subtype;
    uint8_t unused[2];
};

} // namespace

void Reward::Add(const Reward& other)
{
    AddPart(resources, other.resources);
    AddPart(units, other.units);
    AddPart(spells, other.spells);
    AddPart(artefacts, other.artefacts);
    AddPart(consumables, other.consumables);
    boosts.insert(boosts.end(), other.boosts.begin(), other.boosts.end());
    converted.insert(converted.end(), other.converted.begin(), other.converted.end());
}

bool Reward::IsEmpty() const
{
    return resources.empty() && units.empty() && spells.empty() && artefacts.empty() && consumables.empty() &&
           boosts.empty();
}

Json ToReward(const Reward& reward)
{
    Json json = AmountsJson(reward.resources);
    const std::pair<const char*, const std::map<int, int64_t>*> parts[] = {{"unit", &reward.units},
                                                                           {"spell", &reward.spells},
                                                                           {"artefact", &reward.artefacts},
                                                                           {"consumables", &reward.consumables}};
    for (const auto& [name, part] : parts)
        if (!part->empty())
            Add(json, name, PartJson(*part));
    if (!reward.boosts.empty())
        Add(json, "boost", ToJson(reward.boosts));
    if (!reward.converted.empty())
        Add(json, "converted", Array(reward.converted, [](const Conversion& one) {
                return Object(
                    {{"id", one.id}, {"amount", one.amount}, {"fromId", one.fromId}, {"fromAmount", one.fromAmount}});
            }));
    return json;
}

Reward ReadReward(Game& game, const Json& json)
{
    Reward reward;
    reward.resources = ReadAmounts(json);
    ReadPart(reward.units, Get(json, "unit"));
    ReadPart(reward.spells, Get(json, "spell"));
    ReadPart(reward.artefacts, Get(json, "artefact"));
    ReadPart(reward.consumables, Get(json, "consumables"));
    const Json& boost = Get(json, "boost");
    if (boost.IsNumber())
        reward.boosts.push_back(static_cast<int>(AsInt(boost)));
    for (const Json& item : Items(boost))
        reward.boosts.push_back(static_cast<int>(item.IsObject() ? Int(item, "id") : AsInt(item)));

    const auto draw = [&](const Json& item) {
        const auto name = std::find(std::begin(c_randomNames), std::end(c_randomNames), Text(item, "type"));
        if (name != std::end(c_randomNames))
            reward.Add(DrawReward(game, RandomArtefact + static_cast<int>(name - std::begin(c_randomNames)),
                                  Int(item, "amount"), static_cast<int>(Int(item, "tier"))));
    };
    const Json& random = Get(json, "random");
    if (random.IsObject())
        draw(random);
    for (const Json& item : Items(random))
        draw(item);
    return reward;
}

Reward ReadReward(Turn& turn, const FlatTable& rewards)
{
    Reward reward;
    rewards.ForEach<RewardRecord>(0, [&](const RewardRecord& item) {
        const std::map<int, std::map<int, int64_t>*> parts = {{Unit, &reward.units},
                                                              {Artefact, &reward.artefacts},
                                                              {Spell, &reward.spells},
                                                              {ResourceKind, &reward.resources},
                                                              {ConsumableKind, &reward.consumables}};
        if (const auto part = parts.find(item.type); part != parts.end())
            (*part->second)[item.id] += item.amount;
        else if (item.type == ResourcePercent)
            reward.resources[item.id] += Capacity(turn.game.data, turn.player, item.id) * item.amount / 100;
        else if (item.type == BoostKind)
            reward.boosts.push_back(item.id);
        else if (item.type == Random)
            reward.Add(DrawReward(turn.game, item.subtype, item.amount));
    });
    return reward;
}

void ConvertStones(const Turn& turn, Reward& reward)
{
    constexpr int64_t c_stonesForScroll = 5;
    const int scroll = static_cast<int>(AsInt(turn.game.data.Rule("tavernScroll")));
    Amounts scrolls;
    for (auto& [id, amount] : reward.resources)
    {
        const Json& type = turn.game.data.Entry("resource", id);
        if (TierOf(turn.game.data, type) == 0)
            continue;
        const int64_t surplus = std::min(amount, Held(turn.player, id) + amount - Int(type, "cap"));
        if (surplus <= 0)
            continue;
        const int64_t given = (surplus + c_stonesForScroll - 1) / c_stonesForScroll;
        reward.converted.push_back({id, surplus, scroll, given});
        scrolls[scroll] += given;
        amount -= surplus;
    }
    std::erase_if(reward.resources, [](const auto& part) { return part.second == 0; });
    AddPart(reward.resources, scrolls);
}

void Grant(Turn& turn, const Reward& reward)
{
    Player& player = turn.player;
    Give(player, reward.resources);
    for (const auto& [unit, amount] : reward.units)
        player.units[unit] += static_cast<int>(amount);
    for (const auto& [spell, amount] : reward.spells)
        player.spells[spell] += static_cast<int>(amount);
    for (const auto& [artefact, amount] : reward.artefacts)
        player.artefacts.emplace(artefact, 1);
    for (const auto& [typeId, amount] : reward.consumables)
        for (int64_t i = 0; i < amount; ++i)
            AddConsumable(turn, typeId);
    for (const int boost : reward.boosts)
        AddBoost(turn, boost, 0);
}

void AddConsumable(Turn& turn, int typeId)
{
    constexpr int64_t c_week = 7 * 24 * 3600;
    const ConsumableType* type = turn.game.data.Consumable(typeId);
    std::vector<Consumable>& held = turn.player.consumables;
    const int id = held.empty() ? 1 : held.back().id + 1;
    held.push_back({id, typeId, turn.now + (type && type->lifetime > 0 ? type->lifetime : c_week)});
}

void AddBoost(Turn& turn, int typeId, int buildingId)
{
    const Json& boost = turn.game.data.Entry("boost", typeId);
    std::vector<Boost>& boosts = turn.player.boosts;
    const int id = boosts.empty() ? 1 : boosts.back().id + 1;
    const int uses = Text(boost, "usageType") == "limitCounter" ? 1 : 0;
    const auto running =
        std::ranges::find_if(boosts, [&](const Boost& b) { return b.typeId == typeId && b.buildingId == buildingId; });
    const int64_t start = running != boosts.end() ? std::max(running->endTimestamp, turn.now) : turn.now;
    const int64_t end = PassBoostEnd(turn, typeId).value_or(start + Int(boost, "duration"));
    if (running != boosts.end()) // the game looks at one record of a type only
    {
        running->endTimestamp = end;
        running->availableAmount += uses;
        return;
    }
    boosts.push_back({id, buildingId, typeId, end, uses});
    if (typeId == Int(ArmyBoost(turn.game.data), "id"))
        Training(turn.game.data, turn.player, turn.now).OnBoostStarted();
}

Reward OpenChest(Turn& turn, int chestId)
{
    const int castle = CastleLevel(turn.player);
    FlatTable best(nullptr);
    FlatTable(turn.game.data.relicChests).Find(chestId).ForEachTable(3, [&](const FlatTable& content) {
        if (!best || content.Value<int32_t>(0) <= castle) // in ascending order of the castle level
            best = content;
    });
    return ReadReward(turn, best.Table(1));
}

int64_t ChestPrice(const GameData& data, int chestId)
{
    const FlatTable chest = FlatTable(data.relicChests).Find(chestId);
    return chest ? chest.Value<int32_t>(2) : -1;
}

bool PayByItem(Turn& turn, int itemId, Pays purpose)
{
    for (const Consumable& held : turn.player.consumables)
    {
        if (held.id != itemId)
            continue;
        const ConsumableType* type = turn.game.data.Consumable(held.typeId);
        const bool fits = type && (type->effect == static_cast<int>(purpose) ||
                                   (type->effect == static_cast<int>(Pays::Anything) && purpose != Pays::RouletteSpin));
        return fits && TakeConsumable(turn.player, itemId) != 0;
    }
    return false;
}

int TakeConsumable(Player& player, int itemId)
{
    const auto item = std::find_if(player.consumables.begin(), player.consumables.end(),
                                   [&](const Consumable& held) { return held.id == itemId; });
    if (item == player.consumables.end())
        return 0;
    const int typeId = item->typeId;
    player.consumables.erase(item);
    return typeId;
}

} // namespace server
