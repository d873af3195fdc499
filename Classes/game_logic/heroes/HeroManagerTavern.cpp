#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "dialogs/vorlaith/heroes/shop/TavernOpenPortalDialog.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopAlertDialog.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "game_logic/heroes/HeroRules.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "network/GameProtocol.h"
#include "top_event/TopEventManager.h"
#include "utils/JsonArgs.h"
#include "utils/Localization.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

using JsonHelper::GetValue;

namespace
{
constexpr const char* c_shardEvent = "heroShard";

bool IsEventBuilding(const GameBuilding& building)
{
    return GameBuildingHelpers::BuildingHasClass(building, Lib::Buildings::Class::TopEvent);
}

/// Up to which the player's buildings let a hero rise; 0 while he can't be hired.
int LevelCap(int heroId)
{
    if (HeroRules::IsOfKind(heroId, true))
        return TopEvent().GetUnlockedHeroLevel(heroId);
    return Buildings().GetMaxAvailableUnitLevel(heroId);
}

/// The running "patrickGem" event, if the player takes part in it.
const EventScheduleInfo* GetGemEvent()
{
    const EventScheduleInfo* event = IPromoEvents::Get().GetCurrentEvent("patrickGem");
    const GemEventTerms* terms = event ? IPromoEvents::Get().GetGemTerms(event->eventId) : nullptr;
    return terms && terms->requirements.MeetsRequirements() ? event : nullptr;
}
} // namespace

void HeroManager::GetHeroesShop(bool onlyDuringShardEvent)
{
    constexpr int c_grace = 600; // seconds after the event in which its offers are still replaced
    if (onlyDuringShardEvent)
    {
        const EventScheduleInfo* event = IPromoEvents::Get().GetNearestEvent(c_shardEvent, false, true);
        if (!event || gc()->GetTimeLeft(event->end + c_grace) < 0)
            return;
    }
    m_protocol->AddRequestToBatch("hero_tavern_getSlots", "hero_tavern_getSlots", false); // behind each purchase
}

void HeroManager::OnTavernSlots(const JsonValue& answer)
{
    if (!m_orders.AreKnown())
        return GetHeroesShop(false);
    const JsonValue& shop = GetValue(answer, "result");
    m_shopEndTime = JsonHelper::ReadInt<int64_t>(GetValue(shop, "refreshTimestamp"));
    m_shopSlots.clear();
    JsonHelper::EnumerateObj(shop, "slots",
                             [this](const char*, const JsonValue& slot) { m_shopSlots.emplace_back().FromJson(slot); });
    std::ranges::sort(m_shopSlots, {}, &HeroShopSlot::id);

    const auto refreshWhenDue = [this](float) {
        const bool due = gc()->GetTimeLeft(m_shopEndTime) < 0;
        if (due)
            GetHeroesShop(false);
        return due;
    };
    ScheduleUntil(refreshWhenDue, this, 1, 0, "HeroManager::UpdateShop");
    m_shopChanged.Call();
}

bool HeroManager::CheckAndBuyHeroSlot(size_t index, int libId)
{
    const bool isOver = gc()->GetTimeLeft(m_shopEndTime) < 0; // the next offers are on their way
    if (isOver || index >= m_shopSlots.size() || m_shopSlots[index].libId != libId || m_shopSlots[index].isSoldOut)
        return false;
    HeroShopSlot& slot = m_shopSlots[index];
    const Lib::HeroShopItem* item = HeroPortalTable().GetShopItem(libId);
    const CostPair cost = item ? item->GetCost(slot.boughtAmount) : CostPair();
    const ResourceMap price = utils::gift::ResourceMapFromPair(cost);
    const auto wanted = WantedContentPacker::Create(WantedActionType::BuyHeroSlot, libId);
    if (!cost.HasCost() || !Shop().CheckResources(price, nullptr, wanted))
        return false;

    ++slot.boughtAmount;
    slot.isPurchasePending = true;
    Send("hero_tavern_buyFromSlot", Args{{"number", slot.id}, {"libId", slot.libId}});
    GetHeroesShop(false);
    Resources().RemoveResources(price);
    Resources().AddResource(item->GetReward().resourceId, item->GetReward().amount);
    return true;
}

bool HeroManager::CheckAndOpenHeroPortal(int portalId)
{
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(portalId);
    if (!QX_ASSERT(portal, "TavernShopItem::CheckAndOpenHeroPortal. HeroPortal(%d) is nullptr", portalId))
        return false;
    if (portal->billingId > 0)
        return BuyHeroPortalBilling(portal->billingId);

    ResourceManager* resources = Sl::Get<ResourceManager>();
    if (resources->GetResource(HeroPortalTable().GetScrollId()) < portal->openCost)
    {
        TavernShopAlertDialog::Show(tr("T_HERO_SHOP_ALERT_TITLE"), tr("T_HERO_SHOP_ALERT_DESCRIPTION"), tr("T_OK"));
        return false;
    }
    Send("hero_portalOpen", Args{{"portalId", portalId}});
    resources->AddResource(HeroPortalTable().GetScrollId(), -portal->openCost);
    gc()->UpdateGui();
    return true;
}

void HeroManager::OnHeroPortalOpened(const JsonValue& answer)
{
    int portalId = 1;
    JsonHelper::ReadInt(answer, "portalId", portalId);
    GiftReward reward;
    ReadRewardData(answer, "result", reward, false);
    if (reward.gifts.empty() && reward.converted.empty())
    {
        m_protocol->ReportRefusal();
        return m_transactionComplete.Call(false);
    }
    RecivePortalReward(portalId, reward);
}

bool HeroManager::BuyHeroPortalBilling(int lotId)
{
    if (IsTransactionInProgress())
        return false;
    IStoreController* store = Sl::Get<IStoreController>();
    const LotViewData* lot = store->GetStoreLot(lotId);
    if (!QX_ASSERT(lot, "hero shop lot not found %d", lotId))
        return false;

    // The store may fail before BuyLot returns.
    m_pendingStoreLot = lot->storeLot;
    m_lotBoughtConnection = store->GetLotBoughtSignal().Connect(std::bind_front(&HeroManager::OnLotBought, this));
    store->BuyLot(lot->storeLot);
    return IsTransactionInProgress();
}

void HeroManager::OnLotBought(const std::string& productId, bool success, const GiftReward& reward)
{
    if (!IsTransactionInProgress() || (productId != m_pendingStoreLot && !productId.empty()))
        return;
    const auto lot = BillingTable().GetLot(productId);
    m_pendingStoreLot.clear();
    if (success && lot)
        RecivePortalReward(HeroPortalTable().GetHeroPortalIdForBilling(lot->id), reward);
    m_transactionComplete.Call(success);
}

void HeroManager::RecivePortalReward(int portalId, const GiftReward& reward)
{
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(portalId);
    if (!portal)
        return;
    ResourceManager* resources = Sl::Get<ResourceManager>();
    if (portal->scrollReward > 0)
    {
        resources->AddResource(HeroPortalTable().GetScrollId(), portal->scrollReward);
        return gc()->UpdateGui();
    }

    TavernOpenPortalDialog::Show(portalId, reward);
    bool capReached = false;
    for (const Gift& gift : reward.gifts)
    {
        if (gift.type != Lib::RewardType::Resource)
            continue;
        resources->AddResource(gift.id, gift.amount);
        const int64_t cap = Lib::Loc::Get<Lib::ResourceLib>()->GetResourceType(gift.id).cap;
        capReached |= cap > 0 && resources->GetResource(gift.id) >= cap;
    }
    gc()->UpdateGui();
    if (capReached)
        GetHeroesShop(false); // what sells that resource is sold out now
}

/// Those of the tavern, or the one of the top event.
std::set<int> HeroManager::GetHeroIds(bool eventBuilding) const
{
    if (eventBuilding)
    {
        const int heroId = TopEvent().GetTopEventInfo().heroId;
        return heroId > 0 ? std::set{heroId} : std::set<int>();
    }
    if (m_heroIds.empty())
    {
        for (const Lib::Units::Info* unit : Lib::Each(UnitTable().GetAllUnits()))
        {
            if (unit->type() && HeroRules::IsOfKind(unit->type()->id(), false))
                m_heroIds.insert(unit->type()->id());
        }
    }
    return m_heroIds;
}

/// Whether the player can raise a hero, or hire one that he lacks.
bool HeroManager::CanReachNextLevel(int heroId) const
{
    const UnitManager& units = Units();
    const int level = GetLevel(heroId);
    return level < std::min(units.GetMaxLevel(heroId), LevelCap(heroId)) &&
           Resources().CheckResources(units.GetHeroLevelRequiredResource(heroId, level + 1));
}

int HeroManager::CountUpgrades(int heroId) const
{
    const HeroInfo& hero = utils::FindOrDefault(m_heroes, heroId);
    int count = CanReachNextLevel(heroId);
    for (const auto& [skillId, level] : hero.abilities)
    {
        const auto price = HeroRules::GetSkillPrice(skillId, level + 1);
        count += price && price->heroLevel <= hero.level && Resources().CheckResources(price->cost);
    }
    return count;
}

int HeroManager::GetUpgradableHeroIdForBuilding(const GameBuilding& building) const
{
    for (const auto& [id, hero] : m_heroes)
    {
        if (HeroRules::IsOfKind(id, IsEventBuilding(building)) && CountUpgrades(id) > 0)
            return id;
    }
    return -1;
}

int HeroManager::GetHireableHeroIdForBuilding(const GameBuilding& building) const
{
    for (const int id : GetHeroIds(IsEventBuilding(building)))
    {
        if (!IsUnlocked(id) && CanReachNextLevel(id))
            return id;
    }
    return -1;
}

int HeroManager::GetUpgradableItemsCount(bool eventBuilding) const
{
    int count = 0;
    for (const int id : GetHeroIds(eventBuilding))
        count += CountUpgrades(id);
    return count;
}

int HeroManager::GetResourcePreviousAmount(int resourceId)
{
    UserSettingsManager* settings = Sl::Get<UserSettingsManager>();
    const std::string key = UserSettingKeys::PreviousHeroResource + std::to_string(resourceId);
    const int previous = settings->GetIntSetting(key, 0);
    settings->SetSetting(key, long(Resources().GetResource(resourceId)));
    return previous;
}

const EventScheduleInfo* HeroManager::GetHeroShardPromoInfo() const
{
    const bool isTavernOpen = Buildings().GetCastleLevel() >= BuildingTable().GetTavernUnlockTHLevel();
    return isTavernOpen ? IPromoEvents::Get().GetCurrentEvent(c_shardEvent) : nullptr;
}

const EventScheduleInfo* HeroManager::GetPvpEventInfo() const
{
    const EventScheduleInfo* shards = GetHeroShardPromoInfo();
    return shards ? shards : GetGemEvent();
}

int HeroManager::GetPseudoStarmoneyId() const
{
    const EventScheduleInfo* event = GetGemEvent();
    return event ? IPromoEvents::Get().GetGemTerms(event->eventId)->pseudoStarmoneyId : -1;
}
