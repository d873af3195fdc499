#include "server/rules/Rewards.h"

#include <algorithm>
#include <limits>
#include <set>

#include "schemas/consumables_generated.h"
#include "schemas/relicChests_generated.h"
#include "schemas/topEvent_generated.h"
#include "server/rules/Boosts.h"
#include "server/rules/Stock.h"
#include "server/rules/Training.h"
#include "server/rules/Village.h"
#include "server/rules/events/BattlePass.h"
#include "server/rules/events/Events.h"

namespace server
{

namespace
{

using Kind = Lib::RewardSubtype;

template <class List>
int Draw(Game& game, const List& choices)
{
    if (choices.empty())
        return 0;
    return choices[std::uniform_int_distribution<size_t>(0, choices.size() - 1)(game.random)];
}

/// Resources are grouped by the kinds of rewards.
Kind GroupOf(const Json& resource)
{
    return static_cast<Kind>(Int(resource, "group"));
}

/// The tier of the hero whom a stone belongs to; 0 for any other resource.
int TierOf(const GameData& data, const Json& resource)
{
    const Kind group = GroupOf(resource);
    int hero = group == Kind::HeroShard ? static_cast<int>(Int(resource, "usage")) : 0;
    if (group == Kind::HeroFirstSkillShard || group == Kind::HeroSecondSkillShard)
    {
        const auto skill = data.skills.find(static_cast<int>(Int(resource, "usage")));
        hero = skill == data.skills.end() ? 0 : skill->second.heroId;
    }
    const UnitType* type = data.Unit(hero);
    return type ? type->tier : 0;
}

/// Tier 0 stands for all. Those come first of which the player can still use the most, up to what is wanted.
int DrawResource(Turn& turn, const std::set<Kind>& groups, int tier, int64_t wanted = 1)
{
    std::map<int64_t, std::vector<int>> choices;
    for (const Json& resource : Items(turn.game.data.library, "resource"))
        if (const int id = static_cast<int>(Int(resource, "id"));
            groups.contains(GroupOf(resource)) && (tier == 0 || TierOf(turn.game.data, resource) == tier))
            choices[std::min(Room(turn, id), wanted)].push_back(id);
    return choices.empty() ? 0 : Draw(turn.game, choices.rbegin()->second);
}

/// One that finishes a job, pays for an upgrade, or speeds something up.
int DrawConsumable(Game& game, Kind kind)
{
    using enum Lib::Consumable::Effect;
    // The first and the last of their effects.
    static const std::map<Kind, std::pair<Lib::Consumable::Effect, Lib::Consumable::Effect>> c_effects = {
        {Kind::Random_ConsumableSkip, {SkipBuilding, SkipAnything}},
        {Kind::Random_ConsumableUpgrade, {FreeBuilding, FreeAnything}},
        {Kind::Random_ConsumableBoost, {ArmyBoost, MinesBoost}}};
    const auto& [first, last] = c_effects.at(kind);
    std::vector<int> choices;
    for (size_t i = 0; i < game.data.consumables.size(); ++i)
        if (const auto effect = static_cast<Lib::Consumable::Effect>(game.data.consumables[i].effect);
            effect >= first && effect <= last)
            choices.push_back(static_cast<int>(i) + 1);
    return Draw(game, choices);
}

Reward DrawArtefact(Turn& turn, int64_t amount)
{
    Reward reward;
    if (const int id = Draw(turn.game, MissingArtefacts(turn)))
        reward.artefacts[id] = amount;
    else
        reward.resources[Resource::c_runes] = amount * RunesForArtefact(turn.game.data);
    return reward;
}

Reward DrawReward(Turn& turn, Kind kind, int64_t amount, int tier = 0);

/// Ornaments or pieces of a puzzle, as many as the player can still use. Pearls or tomes come for the rest.
Reward DrawLimited(Turn& turn, Kind group, int64_t amount)
{
    constexpr int64_t c_pearlsForOrnament = 50;
    Reward reward;
    int64_t rest = amount;
    if (const int id = DrawResource(turn, {group}, 0, amount))
        if (const int64_t useful = std::min(Room(turn, id), amount); useful > 0)
        {
            reward.resources[id] = useful;
            rest -= useful;
        }
    if (rest > 0 && group == Kind::BuildingResource)
        reward.resources[Resource::c_pearls] = rest * c_pearlsForOrnament;
    else if (rest > 0)
        reward.Add(DrawReward(turn, Kind::Random_DiamondTome, rest));
    return reward;
}

/// Something of this kind that the player can still use, or what he gets in its place. Stones are the exception: they
/// may come for finished heroes, see ConvertStones. Runes stand in for whatever the game data has no example of.
Reward DrawReward(Turn& turn, Kind kind, int64_t amount, int tier)
{
    if (kind == Kind::Random_Artefact)
        return DrawArtefact(turn, amount);
    if (kind == Kind::Random_Decor)
        return DrawLimited(turn, Kind::BuildingResource, amount);
    if (kind == Kind::Random_DiamondPuzzle)
        return DrawLimited(turn, Kind::DiamondPuzzle, amount);

    Reward reward;
    if (kind >= Kind::Random_ConsumableSkip && kind <= Kind::Random_ConsumableBoost)
    {
        if (const int type = DrawConsumable(turn.game, kind))
        {
            reward.consumables[type] = amount;
            return reward;
        }
    }

    static const std::map<Kind, std::set<Kind>> c_groups = {
        {Kind::Random_DiamondTome, {Kind::DiamondUnit, Kind::DiamondBuilding}},
        {Kind::Random_HeroShard, {Kind::HeroShard}},
        {Kind::Random_HeroFirstSkillShard, {Kind::HeroFirstSkillShard}},
        {Kind::Random_HeroSecondSkillShard, {Kind::HeroSecondSkillShard}}};
    const auto group = c_groups.find(kind);
    int resource = group == c_groups.end() ? 0 : DrawResource(turn, group->second, tier);
    if (kind == Kind::Random_Scroll)
        resource = static_cast<int>(AsInt(turn.game.data.Rule("tavernScroll")));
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

/// How many of the surplus stones go, and the scrolls that come for them.
using Rate = std::pair<int64_t, int64_t> (*)(int64_t surplus);

void Convert(const Turn& turn, Reward& reward, Rate rate)
{
    const int scroll = static_cast<int>(AsInt(turn.game.data.Rule("tavernScroll")));
    Amounts scrolls;
    for (auto& [id, amount] : reward.resources)
    {
        const Json& type = turn.game.data.Entry("resource", id);
        if (TierOf(turn.game.data, type) == 0)
            continue;
        const int64_t surplus = std::min(amount, Held(turn.player, id) + amount - Int(type, "cap"));
        const auto [stones, given] = rate(std::max<int64_t>(surplus, 0));
        if (given == 0)
            continue;
        reward.converted.push_back({id, stones, scroll, given});
        scrolls[scroll] += given;
        amount -= stones;
    }
    std::erase_if(reward.resources, [](const auto& part) { return part.second == 0; });
    AddPart(reward.resources, scrolls);
}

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

Reward ReadReward(Turn& turn, const Json& json)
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
        const std::string name = Text(item, "type");
        for (const Kind kind : Lib::EnumValuesRewardSubtype())
            if (kind >= Kind::Random_Artefact && name == Lib::EnumNameRewardSubtype(kind))
                reward.Add(DrawReward(turn, kind, Int(item, "amount"), static_cast<int>(Int(item, "tier"))));
    };
    const Json& random = Get(json, "random");
    if (random.IsObject())
        draw(random);
    for (const Json& item : Items(random))
        draw(item);
    return reward;
}

Reward ReadReward(Turn& turn, const Lib::Rewards* rewards)
{
    using enum Lib::RewardType;
    Reward reward;
    const std::map<Lib::RewardType, std::map<int, int64_t>*> parts = {
        {Unit, &reward.units},
        {Artefact, &reward.artefacts},
        {Spell, &reward.spells},
        {Lib::RewardType::Resource, &reward.resources},
        {Lib::RewardType::Consumable, &reward.consumables}};
    for (const auto* item : OrEmpty(OrEmpty(rewards).entries()))
    {
        if (const auto part = parts.find(item->type()); part != parts.end())
            (*part->second)[item->id()] += item->amount();
        else if (item->type() == ResourcePercent) // of what the stores hold
            reward.resources[item->id()] += Capacity(turn.game.data, turn.player, item->id()) * item->amount() / 100;
        else if (item->type() == Lib::RewardType::Boost)
            reward.boosts.push_back(item->id());
        else if (item->type() == Random)
            reward.Add(DrawReward(turn, item->subtype(), item->amount(), item->id())); // the id is its tier
    }
    return reward;
}

int64_t Room(const Turn& turn, int resource)
{
    const Json& type = turn.game.data.Entry("resource", resource);
    const int64_t cap = Int(type, "cap");
    if (cap <= 0)
        return std::numeric_limits<int64_t>::max();
    int64_t used = Held(turn.player, resource);
    if (GroupOf(type) == Kind::BuildingResource)
    {
        const int ornament = static_cast<int>(Int(type, "usage"));
        if (ornament == turn.game.data.topEvent->eventBuildingTypeId()) // nothing but the event gives it
            return 0;
        used += CountOf(turn.player, ornament, 0);
    }
    return std::max<int64_t>(cap - used, 0);
}

std::vector<int> MissingArtefacts(const Turn& turn)
{
    std::vector<int> artefacts;
    for (const Json& artefact : Items(turn.game.data.library, "artefact"))
        if (const int id = static_cast<int>(Int(artefact, "id"));
            !Has(artefact, "relicType") && !turn.player.artefacts.contains(id))
            artefacts.push_back(id);
    return artefacts;
}

int64_t RunesForArtefact(const GameData& data)
{
    return Int(Get(EventOfType(data, "bastion"), "data"), "artefactRunesCount", 1400);
}

void ConvertStones(const Turn& turn, Reward& reward)
{
    constexpr int64_t c_stonesForScroll = 5;
    Convert(turn, reward,
            [](int64_t surplus) { return std::pair(surplus, (surplus + c_stonesForScroll - 1) / c_stonesForScroll); });
}

void ConvertPortalStones(const Turn& turn, Reward& reward)
{
    constexpr int64_t c_stonesForScroll = 10;
    Convert(turn, reward, [](int64_t surplus) {
        return std::pair(surplus - surplus % c_stonesForScroll, surplus / c_stonesForScroll);
    });
}

void ConvertShards(const Turn& turn, Reward& reward)
{
    int64_t runes = 0;
    for (auto& [id, amount] : reward.resources)
        if (GroupOf(turn.game.data.Entry("resource", id)) == Kind::RelicShard)
        {
            const int64_t useful = std::min(Room(turn, id), amount);
            runes += std::exchange(amount, useful) - useful;
        }
    std::erase_if(reward.resources, [](const auto& part) { return part.second == 0; });
    if (runes > 0)
        reward.resources[Resource::c_runes] += runes;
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
    const auto* chest = OrEmpty(turn.game.data.relicChests->chests()).LookupByKey(chestId);
    const Lib::RelicChest::RelicChestTh* best = nullptr;
    for (const auto* content : OrEmpty(OrEmpty(chest).content()))
        if (!best || content->th() <= castle) // in ascending order of the castle level
            best = content;
    return ReadReward(turn, OrEmpty(best).rewards());
}

int64_t ChestPrice(const GameData& data, int chestId)
{
    const auto* chest = OrEmpty(data.relicChests->chests()).LookupByKey(chestId);
    return chest ? chest->price() : -1;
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
