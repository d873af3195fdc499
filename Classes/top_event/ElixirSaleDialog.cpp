/*
 * Shows the elixir offer that is running, with the store's price and the amount from the billing
 * table, and starts its purchase. The window closes through whichever comes first: a successful
 * purchase, the end of the countdown, a calendar notice after which no sale is active, or the back
 * key. Each purchase goes through the store, and its end comes back through ElixirSaleManager's
 * signal.
 */
#include "top_event/ElixirSaleDialog.h"

#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "promo_actions/PromoActionsManager.h"
#include "schemas/rewards_generated.h"
#include "top_event/ElixirSaleManager.h"
#include "top_event/TopEventManager.h"
#include "top_event/TopEventWindows.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

CCB_CLASS(ElixirSaleDialog);

namespace
{
const EventScheduleInfo* GetSale()
{
    return Sl::Get<ElixirSaleManager>()->GetActiveSale();
}

/// As the store sells it; null without a sale.
const LotViewData* GetLot()
{
    const EventScheduleInfo* sale = GetSale();
    return sale ? Store().GetStoreLot(int(PromoCalendar().FindData<ElixirSalePromoEventData>(sale->eventId)->billingId))
                : nullptr;
}
} // namespace

ElixirSaleDialog* ElixirSaleDialog::Show(bool closeCurrent)
{
    if (!GetLot())
        return nullptr;
    auto* window = Dialogs().CreateFromModelAtHome<ElixirSaleDialog>(TopEventModel("ElixirSaleDialog"));
    return Dialogs().PushDialog(window, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

void ElixirSaleDialog::OnLoaded()
{
    // The offer is looked up again here, and without one the window closes before any label or
    // connection is set up.
    const LotViewData* lot = GetLot();
    if (!lot)
        return Close();
    // Kept so that OnBuy buys the very lot whose price is shown, even if the calendar has changed
    // since.
    m_storeLot = lot->storeLot;
    m_labelBuy->setString(tr("T_ELIXIR_SALE_BTN", lot->price));
    const auto offer = BillingTable().GetLot(m_storeLot);
    const int elixir = TopEvent().GetElixirResourceId();
    m_labelElixirAmount->setString("x " + FormatGrouped(offer->GetRewardAmount(Lib::RewardType::Resource, elixir)));
    Countdown{.end = GetSale()->end, .onEnd = [this] { Close(); }, .text = tr("T_ELIXIRSALE_TIMER")}.Run(
        m_labelTimeAmount);

    m_connections.AddConnection(Sl::Get<ElixirSaleManager>()->GetTransactionSignal().Connect([this](bool bought) {
        // After a failure the window stays open, and the player can try again.
        m_button_OnBuy->setEnabled(true);
        if (bought)
            Close();
    }));
    // A sale may end ahead of the countdown, so every notice of the calendar checks it again.
    m_connections.AddConnection(PromoCalendar().GetNotifySignal().Connect([this](int, const std::string&) {
        if (!GetSale())
            Close();
    }));
    gc()->GetStatManager()->Event("elixirSaleOpen", {});
}

void ElixirSaleDialog::OnBuy()
{
    gc()->GetStatManager()->Event("elixirSaleBuy", {});
    // Disabled before the purchase starts: if its end were signalled within BuyLot, the button
    // must finish enabled.
    m_button_OnBuy->setEnabled(false);
    Store().BuyLot(m_storeLot);
}

void ElixirSaleDialog::onKeyBackPressed()
{
    gc()->GetStatManager()->Event("elixirSaleClose", {});
    Close();
}
