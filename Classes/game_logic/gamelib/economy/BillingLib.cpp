/*
 * Keeps the table of store lots, loads it from the "billing" array and searches it by id or by
 * store name. The lots are shared objects: loading refills those that exist instead of replacing
 * them, so a pointer handed out before shows the new values. The lots themselves answer questions
 * about their extra rewards by scanning a short list.
 */
#include "game_logic/gamelib/economy/BillingLib.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using JsonHelper::GetValue;
using JsonHelper::ReadInt;

namespace Lib
{
void StoreLot::FromJson(const JsonValue& value)
{
    // The config holds hundredths as a whole number: 499 becomes 4.99.
    cost = float(ReadInt<int64_t>(GetValue(value, "cost"))) / 100;
    ReadInt(value, "amount", amount);
    ReadInt(value, "bonus", bonus);
    ReadInt(value, "id", id);
    ReadInt(value, "client", client);
    JsonHelper::ReadString(value, "storeLot", storeLot);
    bestPrice = ReadInt<int>(GetValue(value, "bestPrice")) == 1;
    bestBuy = ReadInt<int>(GetValue(value, "bestBuy")) == 1;

    ReadRewardData(value, "additionalReward", additionalReward, false);
    // Rewards whose type is Wrong are taken out here, so the queries below don't meet them.
    std::erase_if(additionalReward, [](const Gift& gift) { return gift.type == RewardType::Wrong; });
}

bool StoreLot::IsRewardContains(RewardType type) const
{
    return std::any_of(additionalReward.begin(), additionalReward.end(),
                       [type](const Gift& gift) { return gift.type == type; });
}

// Keeps the order of first appearance, which a set would lose; the repeated search costs little
// for a few rewards.
std::vector<RewardType> StoreLot::GetRewardTypes() const
{
    std::vector<RewardType> types;
    for (const Gift& gift : additionalReward)
    {
        if (std::find(types.begin(), types.end(), gift.type) == types.end())
            types.push_back(gift.type);
    }
    return types;
}

// Gives the amount of the first match only; several rewards with the same type and id aren't
// summed.
int64_t StoreLot::GetRewardAmount(RewardType type, int64_t rewardId) const
{
    const auto found = std::find_if(additionalReward.begin(), additionalReward.end(),
                                    [=](const Gift& gift) { return gift.type == type && gift.id == rewardId; });
    return found != additionalReward.end() ? found->amount : 0;
}

// The rewards are compared in one direction: extra ones on this side don't matter, so swapping the
// sides can change the result. Costs can be compared exactly, since equal hundredths give the same
// float when divided.
bool StoreLot::operator==(const StoreLot& other) const
{
    const bool hasRewards =
        std::all_of(other.additionalReward.begin(), other.additionalReward.end(),
                    [this](const Gift& gift) { return GetRewardAmount(gift.type, gift.id) == gift.amount; });
    return hasRewards && id == other.id && amount == other.amount && cost == other.cost && bonus == other.bonus &&
           bestPrice == other.bestPrice && bestBuy == other.bestBuy && client == other.client &&
           storeLot == other.storeLot;
}

void BillingLib::LoadFromJson(const JsonValue& root)
{
    JsonHelper::EnumerateArr(root, "billing", [this](uint64_t, const JsonValue& value) {
        int32_t id = 0;
        // Without an id there is no slot to fill, so the entry is skipped before the table is
        // touched.
        if (!ReadInt(value, "id", id))
            return;
        std::shared_ptr<StoreLot>& lot = m_lots[id];
        if (!lot)
            lot = std::make_shared<StoreLot>();
        lot->FromJson(value);
    });
}

std::shared_ptr<StoreLot> BillingLib::GetLot(int id) const
{
    return utils::FindOrDefault(m_lots, id);
}

// A linear search in id order; the lowest id wins if two lots share a name.
std::shared_ptr<StoreLot> BillingLib::GetLot(const std::string& storeLot) const
{
    const auto found =
        std::find_if(m_lots.begin(), m_lots.end(), [&](const auto& lot) { return lot.second->storeLot == storeLot; });
    return found != m_lots.end() ? found->second : nullptr;
}
} // namespace Lib
