/*
 * Turns the tavern's design data into portals and shop items that are looked up by id afterwards.
 * A load reads the scroll's resource id first, because each portal needs it to work out its price
 * and scroll reward. Steps and tiers are sorted while loading, so that later queries can take the
 * first match or the last entry.
 */
#include "game_logic/gamelib/army/HeroPortalLib.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"

#include "schemas/rewards_generated.h"

#include <algorithm>

using JsonHelper::EnumerateArr;
using JsonHelper::ReadInt;

namespace Lib
{
void HeroPortalTierReward::FromJson(const JsonValue& value)
{
    ReadInt(value, "tier", tier);
    ReadInt(value, "hero", hero);
    ReadInt(value, "skill1", skill1);
    ReadInt(value, "skill2", skill2);
}

HeroPortalInfo::HeroPortalInfo(const JsonValue& value, int32_t scrollId)
{
    ReadInt(value, "slot", slot);
    requirements.FromJson(value, "requirements");
    ReadInt(value, "billingId", billingId);
    // A portal with a billing id above 0 is sold for that lot, so openCost isn't read and stays 0.
    if (billingId <= 0)
    {
        ResourceMap cost;
        utils::gift::ReadResourceMap(value, "openCost", cost);
        openCost = int32_t(utils::gift::GetResourceValue(cost, scrollId));
    }

    std::vector<Gift> gifts;
    ReadRewardData(value, "reward", gifts, false);
    // If several gifts hold scrolls, the last amount counts, not the sum.
    for (const Gift& gift : gifts)
    {
        if (gift.type == RewardType::Resource && gift.id == scrollId)
            scrollReward = int32_t(gift.amount);
    }
    EnumerateArr(value, "clientData",
                 [this](uint64_t, const JsonValue& reward) { tierRewards.emplace_back().FromJson(reward); });
    // GetMaxRewardTier takes the last entry, so the highest tier must end up there.
    std::stable_sort(tierRewards.begin(), tierRewards.end(),
                     [](const auto& left, const auto& right) { return left.tier < right.tier; });
}

HeroShopItem::HeroShopItem(const JsonValue& value)
{
    m_reward.FromJson(value, "reward");
    EnumerateArr(value, "progressiveCost", [this](uint64_t, const JsonValue& step) {
        std::pair<int32_t, CostPair> cost;
        if (!ReadInt(step, "minBoughtAmount", cost.first))
            return;
        cost.second.FromJson(step, "cost");
        m_progressiveCost.push_back(cost);
    });
    // The highest threshold goes first because GetCost stops at the first one reached.
    std::stable_sort(m_progressiveCost.begin(), m_progressiveCost.end(),
                     [](const auto& left, const auto& right) { return left.first > right.first; });
}

const CostPair& HeroShopItem::GetCost(int boughtCount) const
{
    static const CostPair c_none;
    // Steps from 0, 5 and 10 are stored as 10, 5, 0. After 7 purchases 10 is too high, so the cost
    // from 5 on applies.
    const auto found = std::find_if(m_progressiveCost.begin(), m_progressiveCost.end(),
                                    [=](const auto& cost) { return cost.first <= boughtCount; });
    return QX_ASSERT(found != m_progressiveCost.end(), "no cost for hero shop item") ? found->second : c_none;
}

void HeroPortalLib::LoadFromJson(const JsonValue& root)
{
    m_scrollId = -1;
    ReadInt(JsonHelper::GetValue(root, "rule"), "tavernScroll", m_scrollId);

    // try_emplace keeps what is already under an id, so old portals must go before a reload.
    // Within one load the first entry of an id wins.
    m_portals.clear();
    EnumerateArr(root, "tavernShopPortal", [this](uint64_t, const JsonValue& value) {
        if (int32_t id = 0; ReadInt(value, "id", id))
            m_portals.try_emplace(id, value, m_scrollId);
    });
    m_shopItems.clear();
    EnumerateArr(root, "tavernShopItems", [this](uint64_t, const JsonValue& value) {
        if (int32_t id = 0; ReadInt(value, "id", id))
            m_shopItems.try_emplace(id, value);
    });
}

const HeroPortalInfo* HeroPortalLib::GetHeroPortalInfo(int id) const
{
    return utils::Find(m_portals, id);
}

const HeroShopItem* HeroPortalLib::GetShopItem(int id) const
{
    return utils::Find(m_shopItems, id);
}

int32_t HeroPortalLib::GetHeroPortalIdForBilling(int billingId) const
{
    // The map is walked in id order, so if two portals share a lot, the lower id is returned.
    const auto found = std::find_if(m_portals.begin(), m_portals.end(),
                                    [=](const auto& portal) { return portal.second.billingId == billingId; });
    return found != m_portals.end() ? found->first : -1;
}
} // namespace Lib
