/*
 * Shows the rewards and the price of one portal and starts its opening. Show pushes the window
 * only when SetInfo could fill it; OnLoaded must have run by then, since it fills the rows that
 * SetInfo writes to. The button is in its Buy or its Waiting set, and OnBuy does nothing in the
 * latter. Await switches to Waiting, and the end of the hero transaction switches back.
 */
#include "dialogs/vorlaith/heroes/shop/TavernShopPortalInfo.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/LootboxButton.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

using engine::Touch;
using std::to_string;

CCB_CLASS(TavernShopPortalInfo);

void TavernShopPortalInfo::Show(int portalId)
{
    auto* window = tavern::CreateWindow<TavernShopPortalInfo>();
    if (window && window->SetInfo(portalId))
        Dialogs().PushDialog(window);
}

void TavernShopPortalInfo::OnLoaded()
{
    m_labelWaitForResponce->setString(tr("T_WAIT_FOR_PURCHASE"));
    m_labelWatsInside->setString(tr("T_WHAT_IS_INSIDE"));
    m_labelButtonOpen->setString(tr("T_OPENT_HERO_PORTAL_FOR"));
    // The callback holds only while the button is in its Buy set, so it turns false during a wait.
    LootboxButton::CreateInside(m_nodeLootbox.GetNode(), "heroPortal",
                                [this] { return m_stateNodeButton->GetMulti() == Buy; });
    m_layoutWhatsInside->UpdateLayout();
    m_rows = {Row{m_item_1_1.GetNode(), m_item_1_2.GetNode(), m_item_1_3.GetNode()},
              Row{m_item_2_1.GetNode(), m_item_2_2.GetNode(), m_item_2_3.GetNode()},
              Row{m_item_3_1.GetNode(), m_item_3_2.GetNode(), m_item_3_3.GetNode()}};
    tavern::ListenForHints(m_touches, *this, m_labelTooltip.GetNode(),
                           [this](const Touch* touch) { return ShowHint(touch); });
}

bool TavernShopPortalInfo::SetInfo(int portalId)
{
    m_portalId = portalId;
    const Lib::HeroPortalInfo* portal = HeroPortalTable().GetHeroPortalInfo(portalId);
    if (!QX_ASSERT(portal, "TavernShopItem::SetPortalId. HeroPortal(%d) is nullptr", portalId))
        return false;
    gc()->GetStatManager()->Event(
        "HeroPortalInfo", {{"action", "open"}, {"portalId", to_string(portalId)}, {"slot", to_string(portal->slot)}});
    m_labelTitle->setString(TextFor("T_TAVERN_PORTAL_", portalId));
    m_rsxLinkPortal->SetPortalColorId(portal->slot - 1);

    // No more tiers are shown than there are rows; further ones are left out.
    const size_t count = std::min(m_rows.size(), portal->tierRewards.size());
    for (size_t i = 0; i < count; ++i)
    {
        const Lib::HeroPortalTierReward& reward = portal->tierRewards[i];
        m_rows[i][0]->SetRewardRandomHero(reward.tier, reward.hero);
        m_rows[i][1]->SetRewardRandomSkill(true, reward.tier, reward.skill1);
        m_rows[i][2]->SetRewardRandomSkill(false, reward.tier, reward.skill2);
    }
    // Three cells to a tier, counted from 0: two tiers give 2 * 3 - 1 = 5. Without tiers this
    // would be -1, so it is raised to 0.
    m_stateNodePortal->SetState(std::max(int(count * 3) - 1, 0));

    if (portal->billingId > 0)
    {
        const LotViewData* lot = Store().GetStoreLot(portal->billingId);
        if (!QX_ASSERT(lot, "hero shop lot not found %d", portal->billingId))
            return false;
        m_stateNodeOpenCost->SetState(1);
        m_labelBillingCost->setString(lot->price);
    }
    else
    {
        m_labelButtonValue->setString(to_string(portal->openCost));
        m_layoutButtonText->UpdateLayout();
    }
    // A transaction may have begun before this window opened; then the button starts out waiting
    // for its end.
    if (Heroes().IsTransactionInProgress())
        Await();
    return true;
}

void TavernShopPortalInfo::OnBuy()
{
    // While waiting, no second request is made. A refused request gives neither the click sound
    // nor a wait.
    if (m_stateNodeButton->GetMulti() == Waiting || !Heroes().CheckAndOpenHeroPortal(m_portalId))
        return;
    utils::sound::PlayClickSound();
    Await();
}

void TavernShopPortalInfo::Await()
{
    m_stateNodeButton->SetMulti(Waiting);
    // The success flag is ignored, because the button has to offer the purchase again after a
    // failure too.
    m_endConnection =
        Heroes().GetTransactionCompleteConnection().Connect([this](bool) { m_stateNodeButton->SetMulti(Buy); });
}

bool TavernShopPortalInfo::ShowHint(const Touch* touch)
{
    for (const Row& row : m_rows)
    {
        for (TavernPortaRewardlItem* item : row)
        {
            if (!item || !item->isVisibleOnStage() || !NodeTouches::IsInside(item, touch))
                continue;
            const engine::Size size = item->contentSize();
            // The hint is placed at the item's full height, a quarter of its width in: for an item
            // 80 wide and 60 high that is (20, 60), turned into world coordinates and then into
            // this window's.
            m_labelTooltip->setPosition(toNode(item->toWorld({size.width / 4, size.height})));
            m_labelTooltip->SetString(
                tr("T_PORTAL_REWARD_" + std::string(item->GetTypeString()) + "_" + to_string(item->GetTier())));
            return true;
        }
    }
    return false;
}

void TavernShopPortalInfo::OnCloseInternal()
{
    gc()->GetStatManager()->Event("HeroPortalInfo", {{"action", "close"}, {"portalId", to_string(m_portalId)}});
}
