#include "top_event/TopEventUpsaleDialog.h"

#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

CCB_CLASS(TopEventUpsaleDialog);
CCB_CLASS(TopEventUpsaleEnsureDialog);

namespace
{
constexpr const char* c_levels = "10"; // won, and on offer

std::string WithLevels(const char* key)
{
    return tr(key, c_levels);
}

/// Both windows hang from the middle of the screen's upper edge.
template <class T>
T* Open(const char* model)
{
    T* dialog = CreateTopEventWindow<T>(model);
    if (!Dialogs().PushDialog(dialog))
        return nullptr;
    dialog->setPositionX(engine::Director::instance().visibleSize().width / 2);
    return dialog;
}
} // namespace

TopEventUpsaleDialog* TopEventUpsaleDialog::Show()
{
    return Open<TopEventUpsaleDialog>("TopEventUpsale");
}

void TopEventUpsaleDialog::OnLoaded()
{
    const TopEventManager& event = TopEvent();
    m_labelTitle->setString(tr("T_AMAZING_LUCK"));
    m_labelCongrat->SetText(WithLevels("T_YOU_UPGRADED_CRYPT"));
    m_labelProposal->SetVerticalAlignment(engine::VAlign::Center);
    m_labelProposal->SetText(WithLevels("T_EVENT_UPSALE_DESCR_BTM"));
    ShowPrice(int(event.GetTopEventInfo().upSaleBillingId));
    if (const GameBuilding* building = event.GetEventBuilding())
        CompositeViewFactory::CreateForGUI(building->GetTypeId(), building->GetLevel(), m_nodeBuilding.GetNode())
            ->PauseAnimation();
}

void TopEventUpsaleDialog::ShowPrice(int billingId)
{
    const LotViewData* lot = Store().GetStoreLot(billingId);
    if (!lot)
        return m_labelPrice->setString(tr("T_OK")); // the button only closes
    m_storeLot = lot->storeLot;
    m_labelPrice->setString(tr("T_EVENT_UPSALE_BTN", c_levels, StoreUtils::FormatPrice(lot->cost, lot->currencyCode)));
}

void TopEventUpsaleDialog::OnStarted()
{
    m_stateNodeParent->Play(1, RSX::StateNode::c_lastState, false, 30);
}

void TopEventUpsaleDialog::OnBuy()
{
    TopEventManager& event = TopEvent();
    if (!event.IsEnabled() || m_storeLot.empty())
        return Close();

    IStoreController& store = Store();
    m_buttonBuy_OnBuy->setEnabled(false);
    m_upgradedConnection = event.GetBuildingUpgradedConnection().Connect([this](int, int, bool) { Close(); });
    m_lotBoughtConnection = store.GetLotBoughtSignal().Connect(
        [this](const std::string& storeLot, bool bought, const GiftReward&) { OnLotBought(storeLot, bought); });
    store.BuyLot(m_storeLot);
}

void TopEventUpsaleDialog::OnLotBought(const std::string& storeLot, bool bought)
{
    if (storeLot != m_storeLot && !storeLot.empty())
        return;
    m_buttonBuy_OnBuy->setEnabled(!bought);
    m_lotBoughtConnection.Disconnect();
}

void TopEventUpsaleDialog::onKeyBackPressed()
{
    gc()->GetStatManager()->Event("TopEventUpsaleDialog", {{"action", "close"}});
    if (TopEvent().IsEnabled())
        TopEventUpsaleEnsureDialog::Show(*this);
    else
        Close();
}

void TopEventUpsaleEnsureDialog::Show(CCBLayer& offer)
{
    if (auto* question = Open<TopEventUpsaleEnsureDialog>("TopEventUpsaleAlert"))
        question->m_offer = &offer;
}

void TopEventUpsaleEnsureDialog::OnLoaded()
{
    m_labelCaption->setString(tr("T_EVENT_UPSALE_DECLINE"));
    m_labelDescription->SetText(WithLevels("T_EVENT_UPSALE_DECLINE_DESC"));
    m_labelButtonAccept->SetText(tr("T_I_WANT"));
    m_labelButtonRefuse->SetText(tr("T_UPSALE_DECLINE_BTN"));
}

void TopEventUpsaleEnsureDialog::OnAdded()
{
    SetIsDialog();
    AddTargetedDelegate(this);
    FillBackgound(m_background.GetNode());
}

void TopEventUpsaleEnsureDialog::OnAccept()
{
    Close();
}

void TopEventUpsaleEnsureDialog::OnRefuse()
{
    if (m_offer)
        m_offer->Close();
    Close();
}
