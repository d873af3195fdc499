/*
 * Sells scrolls in one of two ways, told apart by m_portalId. At 0 it follows an offer of the
 * shop, buys through BuySlot and learns of a purchase in ShowPrice, from the offer's bought
 * amount. Otherwise it sells the store's pack for that portal, and AwaitStore handles the end of
 * the transaction. Both ways lead to TellOfPurchase, which puts the new total into the
 * description. ShowForSlot and ShowForPortal push the window only if its setup succeeded.
 */
#include "dialogs/vorlaith/heroes/shop/TavernShopScrollInfo.h"

#include "common/utils/Assert.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

using std::to_string;

CCB_CLASS(TavernShopScrollInfo);

TavernShopScrollInfo* TavernShopScrollInfo::ShowForSlot(size_t slot)
{
    auto* window = tavern::CreateWindow<TavernShopScrollInfo>();
    return window && window->SetSlot(slot) ? Dialogs().PushDialog(window) : nullptr;
}

TavernShopScrollInfo* TavernShopScrollInfo::ShowForPortal(int portalId)
{
    auto* window = tavern::CreateWindow<TavernShopScrollInfo>();
    return window && window->SetPortal(portalId) ? Dialogs().PushDialog(window) : nullptr;
}

void TavernShopScrollInfo::OnLoaded()
{
    m_labelTitle->setString(tr("T_BUY_SCROLL"));
    m_labelStoneDesc->SetText(tr("T_BUY_SCROLL_DESC"));
}

bool TavernShopScrollInfo::SetSlot(size_t slot)
{
    m_stateNodeBuyCost->SetState(0);
    m_stateNodeScrolls->SetState(0);
    // Has to come before the lines below, since they and Report read the offer through GetSlot.
    if (!FollowSlot(slot))
        return false;
    const CostPair& reward = HeroPortalTable().GetShopItem(GetSlot().libId)->GetReward();
    QX_ASSERT(reward.resourceId == tavern::GetScrollId(), "Not scroll in slot (%d)", int(slot));
    m_labelScrollRewardAmount->setString("x" + to_string(reward.amount));
    Report("open");
    return true;
}

bool TavernShopScrollInfo::SetPortal(int portalId)
{
    // Set before the report, which picks its source and id by this field.
    m_portalId = portalId;
    Report("open");
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(portalId);
    if (!QX_ASSERT(portal, "Wrong portal (%d) cant find in lib ", portalId) ||
        !QX_ASSERT(portal->billingId > 0, "Wrong portal (%d) should have billing > 0 ", portalId))
        return false;
    m_billingId = portal->billingId;
    const LotViewData* lot = Store().GetStoreLot(m_billingId);
    if (!QX_ASSERT(lot, "Wrong portal (%d) cant find storelot for billing (%d) ", portalId, m_billingId))
        return false;

    m_stateNodeBuyCost->SetState(1);
    m_stateNodeScrolls->SetState(portal->slot == 1 ? 1 : 2);
    m_labelBilling->setString(lot->price);
    m_labelScrollsPortal->setString(tr("T_HERO_SCROLL_COST"));
    m_labelScrollRewardAmountPortal->setString(to_string(portal->scrollReward));
    // The store may still be busy with a purchase begun before this window opened; its end is
    // awaited here like that of a new one.
    if (Heroes().IsTransactionInProgress())
        AwaitStore();
    return true;
}

void TavernShopScrollInfo::ShowPrice()
{
    if (m_portalId != 0)
        return;
    ShowSlotPrice();
    // The initial -1 marks the first showing, which is no purchase. After that, going from 2 to 3
    // bought tells of one, while a drop from 3 to 0 does not.
    const int before = std::exchange(m_boughtAmount, GetSlot().boughtAmount);
    if (before >= 0 && m_boughtAmount > before)
        TellOfPurchase();
}

void TavernShopScrollInfo::TellOfPurchase()
{
    m_labelStoneDesc->SetText(tr("T_SCROLLS_BOUGHT", FormatGrouped(tavern::Held(tavern::GetScrollId()))));
}

void TavernShopScrollInfo::OnBuy()
{
    if (IsBusy())
        return;
    if (m_portalId == 0)
    {
        BuySlot();
        return m_labelScrollsAmount->setString(FormatGrouped(tavern::Held(tavern::GetScrollId())));
    }
    tavern::PlaySound("sound/perks_collect.mp3");
    // Waits only when the request was accepted; otherwise no answer is awaited and the player can
    // try again.
    if (Heroes().BuyHeroPortalBilling(m_billingId))
        AwaitStore();
}

void TavernShopScrollInfo::AwaitStore()
{
    Await();
    m_storeConnection = Heroes().GetTransactionCompleteConnection().Connect([this](bool success) {
        m_storeConnection.Disconnect();
        // Only a success updates the amount and plays the purchase. OnAnswered follows in both
        // cases, so a failed purchase is answered as well.
        if (success)
        {
            m_labelScrollsAmount->setString(FormatGrouped(tavern::Held(tavern::GetScrollId())));
            TellOfPurchase();
            PlayPurchase();
        }
        OnAnswered();
    });
}

void TavernShopScrollInfo::Report(const char* action) const
{
    StatManager::Parameters parameters{{"action", action}};
    if (m_portalId == 0)
        parameters.insert({{"source", "shop"}, {"shopId", to_string(GetSlot().libId)}});
    else
        parameters.insert({{"source", "portal"}, {"portalId", to_string(m_portalId)}});
    gc()->GetStatManager()->Event("HeroScrollInfo", parameters);
}

void TavernShopScrollInfo::OnCloseInternal()
{
    Report("close");
}
