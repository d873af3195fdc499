#pragma once

#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Lib
{
/// Something that the app store sells.
struct StoreLot
{
    int32_t id = 0;
    int64_t amount = 0;
    float cost = 0;
    int64_t bonus = 0;
    bool bestPrice = false;
    bool bestBuy = false;
    int32_t client = 0;
    std::string storeLot; // the store's name for it
    std::vector<Gift> additionalReward;

    StoreLot() = default;
    explicit StoreLot(const JsonValue& value) { FromJson(value); }
    /// Reads the members that the value has. Cost, flags and rewards are reset when it lacks them.
    void FromJson(const JsonValue& value);

    bool IsRewardContains(RewardType type) const;
    /// Without repeats, in order.
    std::vector<RewardType> GetRewardTypes() const;
    int64_t GetRewardAmount(RewardType type, int64_t id) const;
    /// Whether both are the same lot, and this one has all rewards of the other.
    bool operator==(const StoreLot& other) const;
};

/// The lots of the app store.
class BillingLib
{
public:
    using Lots = std::map<int32_t, std::shared_ptr<StoreLot>>;

    void LoadFromJson(const JsonValue& root);

    const Lots& GetLotMap() const { return m_lots; }
    /// By id, or by the store's name. Empty when there is none.
    std::shared_ptr<StoreLot> GetLot(int id) const;
    std::shared_ptr<StoreLot> GetLot(const std::string& storeLot) const;

private:
    Lots m_lots;
};
} // namespace Lib

inline const Lib::BillingLib& BillingTable()
{
    return *Lib::Loc::Get<Lib::BillingLib>();
}
