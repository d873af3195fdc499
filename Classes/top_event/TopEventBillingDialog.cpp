/*
 * Sells up to two packs of the top event's resource, side by side, as the server lists them.
 * Labels, buttons and purchases all go by the index into that list, 0 for the left and 1 for the
 * right. While a purchase runs both buttons are off, and a connection to the store that lasts just
 * as long either closes the window or turns them on again.
 */
#include "top_event/TopEventBillingDialog.h"

#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "network/CredentialsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"

CCB_CLASS(TopEventBillingDialog);

namespace
{
constexpr const char* c_statistics = "eventBillingWindow";

/// Null when the server offers fewer.
const Lib::StoreLot* GetOffer(size_t index)
{
    // The pointer leads into the event's own list, so it is fetched anew for each use and not
    // kept.
    const std::vector<Lib::StoreLot>& offers = TopEvent().GetTopEventInfo().billings;
    return index < offers.size() ? &offers[index] : nullptr;
}

void ShowOffer(size_t index, engine::Label& amount, engine::Label& price)
{
    const Lib::StoreLot* offer = GetOffer(index);
    const int resourceId = TopEvent().GetEventResourceId();
    // A missing offer clears its labels. With a single offer the right side stays empty, and
    // EnableButtons keeps its button off.
    amount.setString(offer ? FormatGrouped(offer->GetRewardAmount(Lib::RewardType::Resource, resourceId)) : "");
    price.setString(offer ? StoreUtils::DescribePrice(*offer) + " " : "");
}
} // namespace

TopEventBillingDialog* TopEventBillingDialog::ShowDialog(bool closeCurrent)
{
    if (!HomeGuiInterface::GetInterface() || !TopEvent().IsEventBillingAvailable())
        return nullptr;
    // A second request gives the window that is already on top, so no copy is stacked over it.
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
    // The window closes when the sale of packs ends, which has a time of its own, billingTo.
    Countdown{.end = TopEvent().GetTopEventInfo().billingTo,
              .onEnd = [this] { Close(); },
              .onShow = [this] { m_timeContainer->UpdateLayout(); }}
        .Run(m_labelTimeAmount);
}

void TopEventBillingDialog::OnAdded()
{
    // The user's id is part of the key, so accounts that share a device each keep their own time
    // of the last showing.
    engine::store::set("TopEventBillingDialogShown" + CredentialsManager::Instance()->GetUserId(),
                       std::to_string(gc()->GetTime(0)));
}

void TopEventBillingDialog::EnableButtons(bool enable)
{
    // Even when enabling, a button without an offer stays off.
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
    // The sale can end while the window is open; both buttons then go off and nothing is sent.
    if (!TopEvent().IsEventBillingAvailable())
        return EnableButtons(false);
    IStoreController& store = Store();
    const Lib::StoreLot* offer = GetOffer(index);
    // This check comes before the buttons are locked, since only an answer from the store unlocks
    // them.
    if (!offer || !store.GetStoreLot(offer->storeLot)) // no answer would ever come
        return;

    gc()->GetStatManager()->Event(
        c_statistics, {{"action", "buy"}, {"storeLot", offer->storeLot}, {"billingId", std::to_string(offer->id)}});
    EnableButtons(false);
    // Connected before BuyLot, so that an answer given within that call isn't missed.
    m_purchaseConnection =
        store.GetLotBoughtSignal().Connect([this](const std::string&, bool bought, const GiftReward&) {
            // The handler doesn't look at which lot was bought. Cutting the connection at the
            // first answer keeps later purchases elsewhere from closing this window.
            m_purchaseConnection.Disconnect();
            if (bought)
                Close();
            else
                EnableButtons(true);
        });
    store.BuyLot(offer->storeLot);
}
