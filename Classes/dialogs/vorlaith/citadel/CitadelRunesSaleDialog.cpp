/*
 * Offers two lots of runes and follows a purchase from the button to the store's answer. OnLoaded
 * takes the lots from the billing info, and ShowDialog opens the window only if both got an id.
 * Buy notes the lot in m_purchase, listens to the store and then orders; OnIap ends the purchase
 * and asks for fresh billings. While m_purchase isn't empty, a purchase is under way and no other
 * can start.
 */
#include "dialogs/vorlaith/citadel/CitadelRunesSaleDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/IStoreController.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

CCB_CLASS(CitadelRunesSaleDialog);

namespace
{
const CitadelBillingInfo& Offer()
{
    return Citadel().GetBillingInfo();
}

void ShowLot(const Lib::StoreLot& lot, engine::Label* runes, engine::Label* price)
{
    UpdateLabel(runes, FormatGrouped(lot.GetRewardAmount(Lib::RewardType::Resource, c_resourceRuneCitadel)));
    UpdateLabel(price, StoreUtils::DescribePrice(lot));
}
} // namespace

void CitadelRunesSaleDialog::ShowDialog(bool closeCurrent)
{
    if (!Offer().CanShow())
        return;
    auto* dialog = Dialogs().CreateUnlessCurrent<CitadelRunesSaleDialog>("citadel_runes_sale.ccbi");
    if (dialog && dialog->IsLoaded())
        Dialogs().PushDialog(dialog, closeCurrent ? DialogAction::CloseCurrent : DialogAction::None);
}

void CitadelRunesSaleDialog::OnLoaded()
{
    const std::vector<Lib::StoreLot>& lots = Offer().lots;
    // Both ids stay empty then, IsLoaded says no, and ShowDialog doesn't push the window.
    if (lots.size() < 2)
        return;
    m_looserLot = lots[0].storeLot;
    m_winnerLot = lots[1].storeLot;
    ShowLot(lots[0], m_labelLooserRune.GetNode(), m_labelLooserButton.GetNode());
    ShowLot(lots[1], m_labelWinnerRune.GetNode(), m_labelWinnerButton.GetNode());
    m_labelTitleBuy->setString(tr("T_BUY_RUNES_DESCR"));
    m_labelTitleLeft->setString(tr("T_BUY_RUNES_TIMELEFT"));
    m_labelSaleText->setString(tr("T_DISCOUNT"));
    UpdateLabel(m_labelTimer, "0");
    const auto align = [this] { Layout::LinearLayoutChildrenInParentArea(m_nodeTimer.GetNode(), 6, true); };
    Countdown{.end = Offer().availableTo, .onShow = align}.Run(m_labelTimer);
    for (engine::Node* row : {m_nodeLooserRune.GetNode(), m_nodeWinnerRune.GetNode()})
        Layout::LinearLayoutChildrenInParentArea(row, 4, true);
}

void CitadelRunesSaleDialog::OnLooserBuy()
{
    Buy(m_looserLot);
}

void CitadelRunesSaleDialog::OnWinnerBuy()
{
    Buy(m_winnerLot);
}

void CitadelRunesSaleDialog::Buy(const std::string& lot)
{
    if (!m_purchase.empty())
        return;
    if (!Store().GetStoreLot(lot)) // no answer would ever come
        return gc()->AddNotification(tr("T_SHOP_LOADING"));
    // The lot is noted and the signal connected before the order goes out, so that even an
    // immediate answer is heard.
    m_purchase = lot;
    Citadel().CollectRune();
    m_purchaseConnection = Store().GetLotBoughtSignal().Connect(
        [this](const std::string& ended, bool bought, const GiftReward&) { OnIap(ended, bought); });
    Store().BuyLot(lot);
}

void CitadelRunesSaleDialog::OnIap(const std::string& lot, bool bought)
{
    // A failure with an empty lot counts as ours. Waiting for "a", the answers ("a", true), ("a",
    // false) and ("", false) pass, while ("b", false) and ("", true) are ignored.
    if (lot != m_purchase && (bought || !lot.empty())) // another purchase has ended
        return;
    m_purchaseConnection.Disconnect();
    // Emptied before Close, so that OnCloseInternal doesn't ask for the billings a second time.
    // After a failure the window stays open for another try.
    m_purchase.clear();
    Citadel().RequestBillings(true);
    if (bought)
        Close();
}

void CitadelRunesSaleDialog::OnCloseInternal()
{
    if (!m_purchase.empty()) // nobody will hear how it ends
        Citadel().RequestBillings(true);
}
