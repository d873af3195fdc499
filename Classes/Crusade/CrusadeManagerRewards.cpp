#include "Crusade/CrusadeManager.h"

#include "Crusade/CrusadeConstants.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CollectGifts.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/economy/ShopController.h"
#include "network/GameProtocol.h"
#include "shop/LotsLib.h"
#include "utils/JsonArgs.h"

#include "schemas/shopLots_generated.h"

#include <algorithm>

using namespace JsonHelper;

namespace
{
constexpr int c_topThrottle = 60; // seconds

/// What the next purchase of a lot would be; 0 when it offers nothing.
int GetNextSublot(const Lib::CrusadeLib::ShopLot& lot, int bought)
{
    return lot.sublot.empty() ? 0 : lot.sublot[std::min(size_t(bought), lot.sublot.size() - 1)];
}

void OfferStarmoney(int lotId, int sublotId, const ResourceMap& cost)
{
    LoggerDoLog(ILogger::Debug, "CrusadeManager", "not enough resources to buy lot id %d", lotId);
    if (!QX_ASSERT(cost.size() == 1 && cost.contains(c_resourceStarMoney),
                   "sublot %d for lot id %d should have starmoney cost", sublotId, lotId))
        return;
    const int64_t price = cost.at(c_resourceStarMoney);
    const WantedContentPacker::Params wanted{
        {WantedParamType::Id, sublotId}, {WantedParamType::RequiredRubies, int(price - Resources().GetStarMoney())}};
    Shop().CheckStarmoney(price, WantedContentPacker::Create(WantedActionType::BuyCrusadeLot, wanted));
}
} // namespace

// The shop

int CrusadeManager::GetShopBoughtAmount(int lotId) const
{
    return utils::FindOrDefault(m_state.purchases, lotId);
}

bool CrusadeManager::HaveFreeLotInShop() const
{
    return !m_hasShopped && std::ranges::any_of(Rules().shop, [this](const Lib::CrusadeLib::ShopLot& lot) {
        const int bought = GetShopBoughtAmount(lot.id);
        if (lot.sublot.empty() || bought >= lot.dailyLimit)
            return false;
        const Lib::ShopLot::ShopLot* sublot = LotsTable().GetLot(GetNextSublot(lot, bought));
        return sublot && !sublot->cost();
    });
}

bool CrusadeManager::ShopBuy(int lotId, int sublotId)
{
    const auto& shop = Rules().shop;
    const auto lot = std::ranges::find(shop, lotId, &Lib::CrusadeLib::ShopLot::id);
    if (!QX_ASSERT(IsActive(), "CrusadeManager::ShopBuy after wo active event") ||
        !QX_ASSERT(lot != shop.end(), "lot id %d not found", lotId) ||
        !QX_ASSERT(sublotId == GetNextSublot(*lot, GetShopBoughtAmount(lotId)), "inconsistent sublot %d", sublotId))
        return false;
    const Lib::ShopLot::ShopLot* sublot = LotsTable().GetLot(sublotId);
    if (!QX_ASSERT(sublot, "sublot %d for lot id %d not found", sublotId, lotId))
        return false;
    const ResourceMap cost = utils::gift::ResourceMapFromFlat(sublot->cost());
    if (!Resources().CheckResources(cost))
    {
        OfferStarmoney(lotId, sublotId, cost);
        return false;
    }

    ++m_state.purchases[lotId];
    m_hasShopped = true;
    m_protocol->AddRequestToBatch(Args{{"lot", lotId}, {"sublot", sublotId}}, c_shop, "crusade_buy", false);
    Resources().RemoveResources(cost);
    CollectGifts(sublot->rewards(), {.addResources = true});
    return true;
}

void CrusadeManager::OnPurchaseDone(const JsonValue& answer)
{
    if (!HasValue(answer, "error"))
        return m_shopSignal.Call();
    m_protocol->ReportRefusal();
    CatchUp();
}

// Totems, chests and the daily quest

void CrusadeManager::FarmEnergy(int pointId)
{
    if (!IsActive() || !m_state.energy.insert(pointId).second)
        return;
    for (const Gift& reward : CrusadeTable().GetEnergyPoint(GetCurrentEventId(), pointId).rewards)
        Resources().AddResource(reward.id, reward.amount);
    UpdateEnergy();
    m_energyFarmSignal.Call(0);
    SendBooked(Args{{"pointId", pointId}}, "crusade_energyFarm");
}

void CrusadeManager::FarmReward(int chestId)
{
    if (!QX_ASSERT(!IsRewardCollected(chestId), "Allready farmed") || !IsActive() ||
        !QX_ASSERT(m_state.stars >= CrusadeTable().GetRewardChest(GetCurrentEventId(), chestId).stars,
                   "Not enough stars"))
        return;
    m_state.rewards.insert(chestId);
    m_isOpeningChest = true;
    m_protocol->AddRequestToBatch(Args{{"chestId", chestId}}, c_chest, "crusade_chestFarm", false);
    m_protocol->AddStateRequest();
}

void CrusadeManager::OnRewardFarmed(const JsonValue& answer)
{
    m_isOpeningChest = false;
    std::vector<Gift> gifts;
    ReadRewardData(answer, gifts, true);
    if (gifts.empty())
    {
        m_protocol->ReportRefusal();
        RequestCrusadeInfo();
    }
    CollectGifts(gifts, {});
    m_rewardSignal.Call(gifts);
    SaleBundles().RequestRewardCartResources();
}

void CrusadeManager::FarmDailyQuest()
{
    if (!QX_ASSERT(m_state.todayStars >= CrusadeTable().GetDailyMaxStars(),
                   "Crusade Daily quest framed before max stars"))
        return;
    m_state.todayStars = -1;
    Resources().AddResource(Crusade::c_pearls, CrusadeTable().GetDailyQuestReward());
    SendBooked(JVal(), "crusade_dailyQuestFarm");
    m_questStarsSignal.Call();
}

// The tournament

bool CrusadeManager::RequestTop(bool previous)
{
    const auto alliance = gc()->GetGameInfo().GetClanInfo();
    const bool sameAlliance = !alliance || alliance->id == m_myPlace.allianceId;
    const int64_t now = gc()->GetTime(0);
    const bool isDue = now > m_nextTopRequestTime || (m_topRefreshTime >= 1 && m_topRefreshTime < now);
    if (sameAlliance && previous == m_topIsPrevious && !isDue)
        return false;

    m_topIsPrevious = previous;
    m_nextTopRequestTime = now + c_topThrottle;
    ++m_openTopRequests;
    m_protocol->AddRequestToBatch(Args{{"offset", 0}, {"limit", GetTopLimit()}}, c_top,
                                  previous ? "crusade_getTopPrevious" : c_top, false);
    return true;
}

/// While the server is still counting, the answer is the time at which to ask again.
void CrusadeManager::OnGotTop(const JsonValue& answer)
{
    if (m_openTopRequests > 0 && --m_openTopRequests > 0)
        return;
    m_top.clear();
    m_myPlace = {};
    m_topRefreshTime = IsObject(answer) ? -1 : ReadInt<int64_t>(answer);
    EnumerateArr(answer, "places", [this](uint64_t, const JsonValue& place) { m_top.emplace_back().FromJson(place); });
    std::ranges::sort(m_top, {}, &CrusadeTopData::place);
    m_myPlace.FromJson(GetValue(answer, "myPlace"));
    if (!m_topIsPrevious)
        m_place = m_myPlace.place;
    m_topSignal.Call();
}

void CrusadeManager::RequestAllianceTop(int allianceId, bool previous)
{
    ++m_openAllianceTopRequests;
    m_protocol->AddRequestToBatch(Args{{"allianceId", allianceId}}, c_allianceTop,
                                  previous ? "crusade_getAllianceTopPrevious" : c_allianceTop, false);
}

/// An answer doesn't name its alliance, so all but that to the last request are dropped.
void CrusadeManager::OnGotAllianceTop(const JsonValue& answer)
{
    if (m_openAllianceTopRequests > 0 && --m_openAllianceTopRequests > 0)
        return;
    CrusadeTopAllianceData top;
    top.FromJson(answer);
    m_allianceTopSignal.Call(top);
}

int CrusadeManager::GetCrusadeIcon() const
{
    return CrusadeTable().GetTournamentReward(m_place).icon;
}

float CrusadeManager::GetMyTournamentMultiplier() const
{
    if (!gc()->GetGameInfo().IsInClan() || !IsActive())
        return 0;
    return CrusadeTable().GetTournamentMultiplier(int(Resources().GetResource(GetTournamentResourceId())));
}
