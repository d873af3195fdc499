/*
 * Turns rewards and costs from JSON and from flat design data into one form, the Gift. In JSON the
 * name of each member gives the reward type, and its value holds one gift or an array of them;
 * ReadRewardData walks the members and AddGifts builds the gifts, merging equal ones on request.
 * CostPair and ResourceMap are read through the same path and then take resources only. The
 * subtype of a resource is looked up in ResourceLib, so gifts read before that library is there
 * get the general one.
 */
#include "game_logic/economy/Gift.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/economy/ResourceLib.h"

#include "schemas/rewards_generated.h"

#include <algorithm>
#include <iterator>
#include <rapidjson/document.h>

using Lib::RewardSubtype;
using Lib::RewardType;

namespace
{
constexpr std::string_view c_converted = "converted";

void Merge(std::vector<Gift>& gifts, const Gift& gift)
{
    // Equality leaves out the amount, so unit 5 x2 and unit 5 x3 become one gift x5, in the place
    // of the first.
    const auto same = std::find(gifts.begin(), gifts.end(), gift);
    if (same != gifts.end())
        same->amount += gift.amount;
    else
        gifts.push_back(gift);
}

RewardSubtype GetResourceSubtype(int32_t id)
{
    const Lib::ResourceLib* lib = Lib::Loc::Get<Lib::ResourceLib>();
    const auto* kind = lib ? utils::Find(lib->GetResourceTypes(), id) : nullptr;
    // Without the library, or for an id that it doesn't know, the general subtype has to do.
    return kind ? kind->group : RewardSubtype::Resource;
}

// For a random gift the member "type" names the subtype; the type itself is already known to be
// Random.
void ReadRandom(Gift& gift, const JsonValue& value)
{
    std::string name;
    JsonHelper::ReadString(value, "type", name);
    gift.subtype = utils::gift::RewardSubtypeFromStr(name);
    if (gift.subtype == RewardSubtype::Wrong)
    {
        QX_ASSERT(false, "Unknown random type '%s'", name.c_str());
        return;
    }

    // This relies on the order of the schema: the subtypes from Random_HeroShard on are the ones
    // with a tier. The tier is kept in the id, so gifts of tier 1 and tier 2 are not equal and
    // don't merge.
    if (gift.subtype >= RewardSubtype::Random_HeroShard)
    {
        const bool hasTier = JsonHelper::ReadInt(value, "tier", gift.id);
        QX_ASSERT(hasTier && gift.id >= 1 && gift.id <= 3, "Unknown random hero reward must have tier = [1-3]");
    }
    JsonHelper::ReadInt(value, "amount", gift.amount);
}
} // namespace

Gift::Gift(RewardType giftType, RewardSubtype giftSubtype, int32_t giftId, int64_t giftAmount)
    : type(giftType),
      subtype(giftSubtype),
      id(giftId),
      amount(giftAmount)
{
}

Gift::Gift(RewardType giftType, const JsonValue& value, bool isStarmoney)
{
    FromJson(giftType, value, isStarmoney);
}

void Gift::FromJson(RewardType giftType, const JsonValue& value, bool isStarmoney)
{
    type = giftType;
    switch (type)
    {
    // Returns at once, because ReadRandom has set the subtype and GetRewardSubtype can't work it
    // out for random gifts.
    case RewardType::Random:
        ReadRandom(*this, value);
        return;
    // The value is a bare number, the amount. With the id fixed at 0 all gifts of this type are
    // equal and can merge.
    case RewardType::EventBuildingUpgrade:
        id = 0;
        amount = JsonHelper::ReadInt<int64_t>(value);
        break;
    case RewardType::Boost:
        // A boost is given either as an object with an id or as the bare id.
        if (!JsonHelper::ReadInt(value, "id", id))
            id = JsonHelper::ReadInt<int32_t>(value);
        amount = 0;
        break;
    case RewardType::Resource:
        // Starmoney comes as a bare number: "starmoney": 50 gives the id c_resourceStarMoney and
        // the amount 50. Other resources are objects with id and amount, and fall through to the
        // shared reading below.
        if (isStarmoney)
        {
            id = c_resourceStarMoney;
            amount = JsonHelper::ReadInt<int64_t>(value);
            subtype = RewardSubtype::Starmoney;
            return;
        }
        [[fallthrough]];
    case RewardType::Unit:
    case RewardType::Artefact:
    case RewardType::Spell:
    case RewardType::ResourcePercent:
    case RewardType::Consumable:
        JsonHelper::ReadInt(value, "id", id);
        JsonHelper::ReadInt(value, "amount", amount);
        break;
    case RewardType::Wrong:
        return;
    }
    // Has to come after the id is read, since the subtype of a resource depends on it.
    subtype = utils::gift::GetRewardSubtype(type, id);
}

bool Gift::operator==(const Gift& other) const
{
    // The amount is left out on purpose of merging: two gifts are equal when their amounts may be
    // added up.
    return type == other.type && id == other.id && subtype == other.subtype;
}

// The starmoney names give the same type as "resource", so a caller that goes on to read the value
// needs IsStarmoney for the same name as well.
RewardType Gift::GetTypeFromString(std::string_view name)
{
    static constexpr std::pair<std::string_view, RewardType> c_names[] = {
        {"resource", RewardType::Resource},
        {"starmoney", RewardType::Resource},
        {"starmoneyPayed", RewardType::Resource},
        {"unit", RewardType::Unit},
        {"artefact", RewardType::Artefact},
        {"spell", RewardType::Spell},
        {"eventBuildingUpgrade", RewardType::EventBuildingUpgrade},
        {"resourcePercent", RewardType::ResourcePercent},
        {"consumables", RewardType::Consumable},
        {"boost", RewardType::Boost},
        {"random", RewardType::Random},
        {"hero", RewardType::Wrong}, // known, but heroes aren't given
    };
    const auto found =
        std::find_if(std::begin(c_names), std::end(c_names), [name](const auto& known) { return known.first == name; });
    if (found != std::end(c_names))
        return found->second;
    // A string_view needn't end in a zero, hence the length in the format. An unknown name and
    // "hero" both give Wrong, but only the unknown one is reported.
    QX_ASSERT(false, "Could not read reward type %.*s", int(name.size()), name.data());
    return RewardType::Wrong;
}

bool Gift::IsStarmoney(std::string_view name)
{
    // Both names must map to Resource in the table above, as FromJson looks at the flag for that
    // type alone.
    return name == "starmoney" || name == "starmoneyPayed";
}

void Converted::FromJson(const JsonValue& value)
{
    JsonHelper::ReadInt(value, "amount", amount);
    JsonHelper::ReadInt(value, "fromId", fromId);
    JsonHelper::ReadInt(value, "fromAmount", fromAmount);
}

// Reads the cost as if it were a reward: for the name "price", {"price": {"starmoney": 50}} gives
// c_resourceStarMoney and 50. The pair should be empty before, because the result is taken from
// its fields and an old cost would pass for a new one.
bool CostPair::FromJson(const JsonValue& value, std::string_view name)
{
    QX_ASSERT(!HasCost(), "Read non empty CostPair from json");
    std::vector<Gift> gifts;
    ReadRewardData(value, name, gifts, false);
    QX_ASSERT(gifts.size() <= 1, "Read CostPair from json with multiple gifts");
    for (const Gift& gift : gifts)
    {
        // Gifts of other types are skipped. Of several resources the last one stays.
        if (!QX_ASSERT(gift.type == RewardType::Resource, "Read CostPair from json with not resource gifts"))
            continue;
        resourceId = gift.id;
        amount = gift.amount;
    }
    return HasCost();
}

void AddGifts(const JsonValue& value, std::string_view name, std::vector<Gift>& gifts, bool merge)
{
    // The type holds for the whole member, so every element of an array shares it. Two elements
    // for unit 1, x2 and x3, give one gift x5 with merge and two gifts without.
    const RewardType type = Gift::GetTypeFromString(name);
    const bool isStarmoney = Gift::IsStarmoney(name);
    const auto add = [&](const JsonValue& one) {
        const Gift gift(type, one, isStarmoney);
        if (merge)
            Merge(gifts, gift);
        else
            gifts.push_back(gift);
    };

    if (value.IsArray())
        JsonHelper::EnumerateArr(value, [&](uint64_t, const JsonValue& element) { add(element); });
    else
        add(value);
}

// Always merges, so duplicates within the added gifts are joined too.
void AddGifts(std::vector<Gift>& gifts, const std::vector<Gift>& added)
{
    for (const Gift& gift : added)
        Merge(gifts, gift);
}

void ReadRewardData(const JsonValue& value, std::vector<Gift>& gifts, bool merge)
{
    gifts.clear();
    JsonHelper::EnumerateObj(value, [&](const char* name, const JsonValue& member) {
        // The member "converted" describes conversions and is no reward; as a type name it would
        // be reported as unknown. One side is a string_view, so the texts are compared and not the
        // pointers.
        if (name != c_converted)
            AddGifts(member, name, gifts, merge);
    });
}

void ReadRewardData(const JsonValue& value, std::string_view name, std::vector<Gift>& gifts, bool merge)
{
    ReadRewardData(JsonHelper::GetValue(value, name), gifts, merge);
}

void ReadRewardData(const JsonValue& value, GiftReward& reward, bool merge)
{
    reward.converted.clear();
    ReadRewardData(value, reward.gifts, merge);

    const auto addConverted = [&](const JsonValue& conversion) {
        int32_t id = 0;
        // A conversion without an id has no key to be filed under and is dropped. Several with the
        // same id are collected in one list.
        if (JsonHelper::ReadInt(conversion, "id", id))
            reward.converted[id].emplace_back(conversion);
    };
    const JsonValue& converted = JsonHelper::GetValue(value, c_converted);
    // A single conversion may come as a bare object instead of an array.
    if (converted.IsObject())
        addConverted(converted);
    JsonHelper::EnumerateArr(converted, [&](uint64_t, const JsonValue& element) { addConverted(element); });
}

void ReadRewardData(const JsonValue& value, std::string_view name, GiftReward& reward, bool merge)
{
    // When there is no such object the reward isn't even cleared, so one that is used again keeps
    // its old content.
    if (const JsonValue* member = JsonHelper::TryGetObject(value, name))
        ReadRewardData(*member, reward, merge);
}

std::string ToString(const ResourceMap& resources)
{
    std::string text;
    for (const auto& [id, amount] : resources)
    {
        // Puts the comma before every entry but the first, as in "3 x10, 5 x20".
        if (!text.empty())
            text += ", ";
        text += std::to_string(id) + " x" + std::to_string(amount);
    }
    return text;
}

namespace utils::gift
{
RewardSubtype RewardSubtypeFromStr(std::string_view name)
{
    // The text has to match the name in the schema exactly, upper and lower case included.
    for (const RewardSubtype subtype : Lib::EnumValuesRewardSubtype())
    {
        if (name == Lib::EnumNameRewardSubtype(subtype))
            return subtype;
    }
    return RewardSubtype::Wrong;
}

RewardSubtype GetRewardSubtype(RewardType type, int32_t id)
{
    switch (type)
    {
    case RewardType::Unit:
        return RewardSubtype::Unit;
    case RewardType::Artefact:
        return RewardSubtype::Artefact;
    case RewardType::Spell:
        return RewardSubtype::Spell;
    case RewardType::Resource:
        // The only case that needs the id: resources are divided into groups by the library.
        return GetResourceSubtype(id);
    case RewardType::EventBuildingUpgrade:
        return RewardSubtype::EventBuildingUpgrade;
    case RewardType::ResourcePercent:
        return RewardSubtype::ResourcePercent;
    case RewardType::Consumable:
        return RewardSubtype::Consumable;
    case RewardType::Boost:
        return RewardSubtype::Boost;
    case RewardType::Random:
        QX_ASSERT(false, "Dont call GetRewardSubtype for rundom reward");
        return RewardSubtype::Wrong;
    case RewardType::Wrong:
        break;
    }
    return RewardSubtype::Wrong;
}

void ReadResourceMap(const JsonValue& reward, ResourceMap& resources)
{
    QX_ASSERT(resources.empty(), "Read ResourceMap from json twice");
    resources.clear();
    std::vector<Gift> gifts;
    ReadRewardData(reward, gifts, false);
    for (const Gift& gift : gifts)
    {
        // Gifts of other types are reported and left out, and the rest is still read.
        if (QX_ASSERT(gift.type == RewardType::Resource, "Read ResourceMap from json with not resource gifts"))
            resources.emplace(gift.id, gift.amount);
    }
}

void ReadResourceMap(const JsonValue& value, std::string_view name, ResourceMap& resources)
{
    ReadResourceMap(JsonHelper::GetObject(value, name), resources);
}

ResourceMap ResourceMapFromPair(const CostPair& cost)
{
    // No cost gives an empty map, not an entry with the amount 0.
    return cost.HasCost() ? ResourceMap{{cost.resourceId, cost.amount}} : ResourceMap{};
}

ResourceMap ResourceMapFromFlat(const Lib::Resources* resources)
{
    ResourceMap map;
    // Null, or a record without entries, gives an empty map.
    if (resources && resources->entries())
    {
        for (const Lib::ResourceEntry* entry : *resources->entries())
            map.emplace(entry->id(), entry->amount());
    }
    return map;
}

std::vector<Gift> GiftsFromFlat(const Lib::Rewards* rewards)
{
    std::vector<Gift> gifts;
    if (!rewards || !rewards->entries())
        return gifts;
    gifts.reserve(rewards->entries()->size());
    // The subtype is taken from the record as it is, without the lookup that gifts from JSON go
    // through.
    for (const Lib::RewardEntry* entry : *rewards->entries())
        gifts.emplace_back(entry->type(), entry->subtype(), entry->id(), entry->amount());
    return gifts;
}

int64_t GetResourceValue(const ResourceMap& resources, int32_t id, bool shouldBe)
{
    const auto found = resources.find(id);
    if (found != resources.end())
        return found->second;
    // The flag only decides whether a missing resource is reported; the result is 0 either way.
    QX_ASSERT(!shouldBe, "Resource %i not found in ResourceMap", id);
    return 0;
}

int64_t GetResourceValue(const Lib::Resources* resources, int32_t id, bool shouldBe)
{
    // Null resources count as having no entries.
    const auto* entry = resources ? Lib::FindSorted(resources->entries(), id, &Lib::ResourceEntry::id) : nullptr;
    QX_ASSERT(entry || !shouldBe, "Resource %i not found in Resources", id);
    return entry ? entry->amount() : 0;
}

int GetBuildingType(const Gift& gift)
{
    if (gift.type != RewardType::Resource)
        return 0;
    // Zero stands for "no building", and max brings negative answers of the library down to that
    // one value.
    return std::max(Lib::Loc::Get<Lib::ResourceLib>()->GetDecorIdByResourceId(gift.id), 0);
}

bool IsResourceOnly(const std::vector<Gift>* gifts)
{
    // Null and an empty list both count as resources only, so a caller that needs something to be
    // there must check for that itself.
    return !gifts || std::all_of(gifts->begin(), gifts->end(),
                                 [](const Gift& gift) { return gift.type == RewardType::Resource; });
}
} // namespace utils::gift
