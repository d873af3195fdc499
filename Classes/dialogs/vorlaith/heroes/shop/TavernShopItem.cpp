/*
 * Shows one slot of the tavern's shop: the first portal that belongs to the slot, meets its
 * requirements and has a price to show. SetSlot makes the first search and then listens to the
 * hero shop; a change starts a new search only when the shown portal no longer qualifies. Until
 * the store is populated, a timer waits for it and then searches again. A tap opens the scroll
 * window or the portal window, by what the last search found.
 */
#include "dialogs/vorlaith/heroes/shop/TavernShopItem.h"

#include "common/utils/Assert.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/Time.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopPortalInfo.h"
#include "dialogs/vorlaith/heroes/shop/TavernShopScrollInfo.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"

#include <algorithm>

using std::to_string;

CCB_CLASS(TavernShopItem);

namespace
{
constexpr int64_t c_changeTime = 1200; // ms
constexpr const char* c_priceTimer = "TavernShopItem::LookForPrices";
} // namespace

void TavernShopItem::SetSlot(int slot)
{
    m_slot = slot;
    FindSlot();
    m_shopConnection = Heroes().GetHeroShopChangedConnection().Connect([this] { UpdateSlot(); });
    if (!Store().IsPopulated())
        schedule([this](float) { LookForPrices(); }, c_priceTimer);
}

/// What is sold for money can be shown once the store has told its prices.
void TavernShopItem::LookForPrices()
{
    if (!Store().IsPopulated())
        return;
    unschedule(c_priceTimer);
    FindSlot();
}

void TavernShopItem::UpdateSlot()
{
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(m_portalId);
    if (!portal || !portal->requirements.MeetsRequirements())
        FindSlot();
}

void TavernShopItem::FindSlot()
{
    // The old id only tells ShowScrolls whether something was shown before. On a first search it
    // is -1, and a scroll pack appears at once in its last state.
    const int before = std::exchange(m_portalId, -1);
    // Stops a change that is still running, or update would go on setting the state of whatever is
    // found now.
    unscheduleUpdate();
    const auto& portals = HeroPortalTable().GetHeroPortals();
    // ShowPrice is tested last because it writes to the button and the labels. The search ends at
    // its first success, so the price left standing is that of the portal found.
    const auto found = std::ranges::find_if(portals, [this](const auto& entry) {
        const auto& [id, portal] = entry;
        return portal.slot == m_slot && portal.requirements.MeetsRequirements() && ShowPrice(id);
    });
    setVisible(found != portals.end());
    if (found == portals.end())
        return;

    m_portalId = found->first;
    m_isScrollPack = found->second.scrollReward > 0;
    if (m_isScrollPack)
        return ShowScrolls(found->second.scrollReward, before >= 0);
    m_statePortalItem->SetState(0);
    m_rsxLinkPortal->SetPortalColorId(m_slot - 1);
    m_stateSale->SetState(m_slot - 1);
    m_labelTitle->setString(TextFor("T_TAVERN_PORTAL_", m_slot));
}

bool TavernShopItem::ShowPrice(int portalId)
{
    const Lib::HeroPortalInfo& portal = *HeroPortalTable().GetHeroPortalInfo(portalId);
    const bool isForMoney = portal.billingId > 0;
    m_stateButton->SetState(isForMoney ? 0 : 1);
    if (!isForMoney)
    {
        m_labelCost->setString(to_string(portal.openCost));
        return true;
    }
    const auto* store = Sl::Get<IStoreController>();
    const LotViewData* lot = store->GetStoreLot(portal.billingId);
    if (!lot)
    {
        QX_ASSERT(!store->IsPopulated(), "hero shop lot not found %d", portal.billingId);
        return false;
    }
    m_labelBilling->setString(lot->price);
    return true;
}

void TavernShopItem::ShowScrolls(int amount, bool animated)
{
    m_stateScroll->SetState(m_slot - 1);
    m_stateSale->SetState(m_slot - 1);
    m_labelScrolls->setString(tr("T_HERO_SCROLL_COST"));
    m_labelScrollsCount->setString(to_string(amount));
    if (!animated)
        return m_statePortalItem->SetState(m_statePortalItem->GetStateCount() - 1);
    m_changeStart = utils::time::TimeMilliseconds();
    scheduleUpdate();
    update(0);
}

void TavernShopItem::update(float)
{
    const int64_t elapsed = std::clamp<int64_t>(utils::time::TimeMilliseconds() - m_changeStart, 0, c_changeTime);
    // Multiplies before dividing, since these are integers: with 31 states, 600 ms give 600 * 30 /
    // 1200 = 15, and the full 1200 ms give 30, the last state.
    m_statePortalItem->SetState(int(elapsed * (m_statePortalItem->GetStateCount() - 1) / c_changeTime));
    if (elapsed == c_changeTime)
        unscheduleUpdate();
}

void TavernShopItem::OnOpen()
{
    utils::sound::PlayClickSound();
    if (m_isScrollPack)
        TavernShopScrollInfo::ShowForPortal(m_portalId);
    else
        TavernShopPortalInfo::Show(m_portalId);
}
