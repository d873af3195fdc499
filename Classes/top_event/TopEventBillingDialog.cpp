#include "top_event/TopEventBillingDialog.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "network/CredentialsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TimeFormat.h"

#include <algorithm>

CCB_CLASS(TopEventBillingDialog);

namespace
{
constexpr const char* c_timer = "top_event_billing_dialog_update_time";
constexpr const char* c_statistics = "eventBillingWindow";
constexpr int64_t c_day = 24 * 3600;

/// Null when the server offers fewer.
const Lib::StoreLot* GetOffer(size_t index)
{
    const std::vector<Lib::StoreLot>& offers = Sl::Get<TopEventManager>()->GetTopEventInfo().billings;
    return index < offers.size() ? &offers[index] : nullptr;
}

void ShowOffer(size_t index, engine::Label& amount, engine::Label& price)
{
    const Lib::StoreLot* offer = GetOffer(index);
    const int resourceId = Sl::Get<TopEventManager>()->GetEventResourceId();
    amount.setString(offer ? std::to_string(offer->GetRewardAmount(Lib::RewardType::Resource, resourceId)) : "");
    price.setString(offer ? StoreUtils::DescribePrice(*offer) + " " : "");
}
} // namespace

TopEventBillingDialog* TopEventBillingDialog::ShowDialog(bool closeCurrent)
{
    if (!HomeGuiInterface::GetInterface() || !Sl::Get<TopEventManager>()->IsEventBillingAvailable())
        return nullptr;
    if (auto* current = dynamic_cast<TopEventBillingDialog*>(Dialogs().GetCurrentDialog()))
        return current;
    auto* dialog = CreateTopEventWindow<TopEventBillingDialog>("TopEventBillingDialog");
    return Dialogs().PushDialog(dialog, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

void TopEventBillingDialog::OnLoaded()
{
    m_labelTitleUpper->SetVerticalAlignment(engine::VAlign::Bottom);
    m_labelTitleUpper->SetText(tr("T_TOP_EVENT_RESOURCE_BUY_WND_TITLE"));
    m_labelTimeTitle->setString(tr("T_TOP_EVENT_RESOURCE_BUY_TIMER"));
    ShowOffer(0, *m_labelAmountLeft, *m_labelCostLeft);
    ShowOffer(1, *m_labelAmountRight, *m_labelCostRight);
    EnableButtons(true);
    schedule([this](float) { UpdateTime(); }, c_timer, 1);
    UpdateTime();
}

void TopEventBillingDialog::OnAdded()
{
    FillBackgound(m_background.GetNode());
    engine::store::set("TopEventBillingDialogShown" + CredentialsManager::Instance()->GetUserId(),
                       std::to_string(gc()->GetTime(0)));
}

void TopEventBillingDialog::UpdateTime()
{
    using namespace utils::timeFormat;
    const int64_t left =
        std::max<int64_t>(gc()->GetTimeLeft(Sl::Get<TopEventManager>()->GetTopEventInfo().billingTo), 0);
    m_labelTimeAmount->setString(left >= c_day ? formatTime(left) : formatTimeHMS(left));
    m_timeContainer->UpdateLayout();
    if (left > 0)
        return;
    unschedule(c_timer);
    Close();
}

void TopEventBillingDialog::EnableButtons(bool enable)
{
    m_buttonLeft_OnLeft->setEnabled(enable && GetOffer(0));
    m_buttonRight_OnRight->setEnabled(enable && GetOffer(1));
}

void TopEventBillingDialog::OnClose()
{
    gc()->GetStatManager()->Event(c_statistics, {{"action", "close"}});
    Close();
}

void TopEventBillingDialog::OnLeft()
{
    Buy(0);
}

void TopEventBillingDialog::OnRight()
{
    Buy(1);
}

void TopEventBillingDialog::Buy(size_t index)
{
    if (!Sl::Get<TopEventManager>()->IsEventBillingAvailable())
        return EnableButtons(false);
    IStoreController& store = *Sl::Get<IStoreController>();
    const Lib::StoreLot* offer = GetOffer(index);
    if (!offer || !store.GetStoreLot(offer->storeLot)) // no answer would ever come
        return;

    gc()->GetStatManager()->Event(
        c_statistics, {{"action", "buy"}, {"storeLot", offer->storeLot}, {"billingId", std::to_string(offer->id)}});
    EnableButtons(false);
    m_purchaseConnection =
        store.GetLotBoughtSignal().Connect([this](const std::string&, bool bought, const GiftReward&) {
            m_purchaseConnection.Disconnect();
            if (bought)
                Close();
            else
                EnableButtons(true);
        });
    store.BuyLot(offer->storeLot);
}
