#pragma once

#include "common/utils/Json.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Lib
{
// Their values stand in schemas/rewards_generated.h.
enum class RewardType : int8_t;
enum class RewardSubtype : int8_t;
struct Resources;
struct Rewards;
} // namespace Lib

/// Amounts by resource id; 0 is the premium currency.
using ResourceMap = std::map<int32_t, int64_t>;

constexpr int32_t c_resourceStarMoney = 0;
constexpr int32_t c_resourceGold = 1;
constexpr int32_t c_resourceFood = 2;
constexpr int32_t c_resourceSand = 26;
constexpr int32_t c_resourceRuneArtefact = 199;
constexpr int32_t c_resourceCatalyst = 320;

/// One reward.
struct Gift
{
    Lib::RewardType type{};
    Lib::RewardSubtype subtype{};
    int32_t id = 0; // by type: of a unit, a spell, a resource…; the tier of a random hero reward
    int64_t amount = 0;

    Gift() = default;
    Gift(Lib::RewardType giftType, Lib::RewardSubtype giftSubtype, int32_t giftId, int64_t giftAmount);
    Gift(Lib::RewardType giftType, const JsonValue& value, bool isStarmoney);

    void FromJson(Lib::RewardType giftType, const JsonValue& value, bool isStarmoney);
    /// Whether both are the same reward; their amounts may differ.
    bool operator==(const Gift& other) const;

    /// The type that a member of a reward object names; Wrong for unknown names.
    static Lib::RewardType GetTypeFromString(std::string_view name);
    static bool IsStarmoney(std::string_view name);
};

/// What the server gave in place of something else.
struct Converted
{
    int64_t amount = 0;
    int32_t fromId = 0;
    int64_t fromAmount = 0;

    Converted() = default;
    explicit Converted(const JsonValue& value) { FromJson(value); }
    void FromJson(const JsonValue& value);
};

/// A whole reward: a JSON object with a member for each reward type, which holds one reward or an array of them.
struct GiftReward
{
    std::vector<Gift> gifts;
    std::unordered_map<int32_t, std::vector<Converted>> converted; // by the id that was given
};

/// A cost in at most one resource.
struct CostPair
{
    static constexpr int64_t maxValue = 999999999; // what widgets write out in full

    int32_t resourceId = -1; // negative: no cost
    int64_t amount = -1;

    bool HasCost() const { return resourceId >= 0; }
    /// Reads a reward object of one resource. False without a cost; a missing member changes nothing.
    bool FromJson(const JsonValue& value, std::string_view name);
    bool operator==(const CostPair&) const = default;
};

// Reading. Merged gifts that are the same reward become one with the sum of their amounts.

/// Adds what one member of a reward object holds.
void AddGifts(const JsonValue& value, std::string_view name, std::vector<Gift>& gifts, bool merge);
/// Merges the second list into the first.
void AddGifts(std::vector<Gift>& gifts, const std::vector<Gift>& added);
/// Replaces the list by the gifts of a reward object.
void ReadRewardData(const JsonValue& value, std::vector<Gift>& gifts, bool merge);
void ReadRewardData(const JsonValue& value, std::string_view name, std::vector<Gift>& gifts, bool merge);
void ReadRewardData(const JsonValue& value, GiftReward& reward, bool merge);
/// Reads the reward of a member. When the member is no object, the reward stays as it was.
void ReadRewardData(const JsonValue& value, std::string_view name, GiftReward& reward, bool merge);

/// "3 x500, 7 x2"
std::string ToString(const ResourceMap& resources);

namespace utils::gift
{
Lib::RewardSubtype RewardSubtypeFromStr(std::string_view name);
/// The subtype of a reward. Not for random ones, whose subtype is read from the JSON.
Lib::RewardSubtype GetRewardSubtype(Lib::RewardType type, int32_t id);

/// The resources of a reward object. The map is emptied first; the first amount of an id counts.
void ReadResourceMap(const JsonValue& reward, ResourceMap& resources);
/// Reads the resources of a member's reward object; none when it is missing.
void ReadResourceMap(const JsonValue& value, std::string_view name, ResourceMap& resources);

ResourceMap ResourceMapFromPair(const CostPair& cost);
ResourceMap ResourceMapFromFlat(const Lib::Resources* resources);
std::vector<Gift> GiftsFromFlat(const Lib::Rewards* rewards);

/// The amount of a resource, 0 when it is missing; that is reported when it should be there.
int64_t GetResourceValue(const ResourceMap& resources, int32_t id, bool shouldBe = false);
int64_t GetResourceValue(const Lib::Resources* resources, int32_t id, bool shouldBe = false);

/// The type of the building that a gift lets the player place; 0 for all other gifts.
int GetBuildingType(const Gift& gift);

/// Whether a list holds nothing but resources; true without a list.
bool IsResourceOnly(const std::vector<Gift>* gifts);
} // namespace utils::gift
