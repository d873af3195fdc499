#pragma once

#include "game_logic/economy/Gift.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/Requirements.h"

#include <cstdint>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Lib
{
/// How many stones a portal gives to a hero of one tier, and to his skills.
struct HeroPortalTierReward
{
    int32_t tier = 1;
    int32_t hero = 0;
    int32_t skill1 = 0;
    int32_t skill2 = 0;

    void FromJson(const JsonValue& value);
};

/// A portal of the tavern: opened with scrolls, or bought with a store lot.
struct HeroPortalInfo
{
    std::vector<HeroPortalTierReward> tierRewards; // by tier
    int32_t slot = 1;
    int32_t scrollReward = 0;
    int32_t openCost = 0; // scrolls; 0 when a store lot sells it
    int32_t billingId = 0;
    JsonRequirements requirements;

    HeroPortalInfo(const JsonValue& value, int32_t scrollId);
    /// 0 without rewards.
    int32_t GetMaxRewardTier() const { return tierRewards.empty() ? 0 : tierRewards.back().tier; }
};

/// What the tavern sells. The more of it the player has bought, the more it costs.
class HeroShopItem
{
public:
    explicit HeroShopItem(const JsonValue& value);

    const CostPair& GetReward() const { return m_reward; }
    /// The cost after so many purchases. No cost, after a report, when the design data names none.
    const CostPair& GetCost(int boughtCount) const;

private:
    std::vector<std::pair<int32_t, CostPair>> m_progressiveCost; // from how many bought on; the most first
    CostPair m_reward;
};

/// The tavern's portals and shop.
class HeroPortalLib
{
public:
    void LoadFromJson(const JsonValue& root);

    const std::map<int32_t, HeroPortalInfo>& GetHeroPortals() const { return m_portals; }
    /// Null when there is none, like the next.
    const HeroPortalInfo* GetHeroPortalInfo(int id) const;
    const HeroShopItem* GetShopItem(int id) const;
    /// The resource that opens portals, or -1.
    int32_t GetScrollId() const { return m_scrollId; }
    /// The portal that a store lot sells, or -1.
    int32_t GetHeroPortalIdForBilling(int billingId) const;

private:
    std::map<int32_t, HeroPortalInfo> m_portals;
    std::unordered_map<int32_t, HeroShopItem> m_shopItems;
    int32_t m_scrollId = -1;
};
} // namespace Lib

inline const Lib::HeroPortalLib& HeroPortalTable()
{
    return *Lib::Loc::Get<Lib::HeroPortalLib>();
}
