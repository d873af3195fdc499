/*
 * Shows the windows that follow a payment or an offer. ShowDialog reports the purchase and then
 * replaces the shop or sale window, taking over the action for which the player had come there;
 * ShowGoods presents an event's goods and carries no such action. Both fill the window after
 * creating it and before pushing it. The player's answers end in GoOn, which closes the window and
 * then runs the stored action.
 */
#include "dialogs/vorlaith/shop/ThanksDialog.h"

#include "ads/NativeOffers.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/sales/SaleBundleDialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "platform/FBEvents.h"
#include "platform/PlatformUtils.h"
#include "top_event/TopEventManager.h"
#include "utils/EventBus.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

#include "schemas/rewards_generated.h"

CCB_CLASS(ThanksDialog);
CCB_CLASS(WaitRubiesDialog);

namespace
{
constexpr int c_bestRating = 5;

// Sends the purchase to both statistics, with an empty billingId when the table has no such lot.
// The first event leaves before the clover entries are added, so only the second has them:
// haveCloverId names the active clover, and cloverId repeats it only if that clover applies to
// this lot.
void ReportTransaction(const std::string& storeLot)
{
    const auto lot = BillingTable().GetLot(storeLot);
    StatManager::Parameters parameters{{"storeLot", storeLot}, {"billingId", lot ? std::to_string(lot->id) : ""}};
    IFBEvents::Instance()->SendEvent("transactionFinished", parameters);

    const CloverManager& clovers = Clovers();
    if (const CloverData* clover = clovers.GetActiveClover())
    {
        parameters["haveCloverId"] = std::to_string(clover->typeId);
        if (clovers.IsCloverForLot(clover->typeId, storeLot))
            parameters["cloverId"] = std::to_string(clover->typeId);
    }
    gc()->GetStatManager()->Event("transaction.finished", parameters);
}

bool CanThank()
{
    GuiLayerBase* gui = Dialogs().GetActiveGui();
    return gui && (gui->GetHomeGui() || gui->GetCrusadeGui());
}

// Ids are compared only among resources, as another reward type may use the same number for
// something else.
bool IsSoldByEvent(const Gift& gift)
{
    const TopEventManager& event = TopEvent();
    return gift.type == Lib::RewardType::Resource &&
           (gift.id == c_resourceRuneCitadel || gift.id == event.GetEventResourceId() ||
            gift.id == event.GetElixirResourceId());
}
} // namespace

ThanksDialog* ThanksDialog::ShowDialog(const std::string& storeLot, int64_t amount)
{
    ReportTransaction(storeLot);
    const LotViewData* lot = Store().GetStoreLot(storeLot);
    if (!CanThank() || !lot || lot->amount == 0 || amount <= 0)
        return nullptr;
    auto* dialog = Dialogs().CreateUnlessCurrent<ThanksDialog>("thanks_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetLot(lot->storeLot, amount);
    // The action has to be taken while the shop is still the current window, since the push below
    // closes it. With any other window m_wantedAction stays empty, and GoOn only closes.
    if (auto* shop = dynamic_cast<StarmoneyShop2*>(Dialogs().GetCurrentDialog()))
        dialog->m_wantedAction = shop->TakeWantedAction();
    else if (auto* bundle = dynamic_cast<SaleBundleDialog*>(Dialogs().GetCurrentDialog()))
        dialog->m_wantedAction = bundle->TakeNextStep();
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void ThanksDialog::ShowGoods(const std::string& storeLot, const GiftReward& reward)
{
    // Levels of the event's building are no gifts; what comes in their place is news.
    const auto lot = BillingTable().GetLot(storeLot);
    const bool isInPlace = lot && lot->IsRewardContains(Lib::RewardType::EventBuildingUpgrade);
    // Only the first match is shown. In a lot with a building upgrade every gift matches, so that
    // is the first of the list; otherwise those that IsSoldByEvent rejects are passed over. An
    // empty list has no match and opens nothing.
    const auto goods =
        std::ranges::find_if(reward.gifts, [&](const Gift& gift) { return isInPlace || IsSoldByEvent(gift); });
    if (goods == reward.gifts.end() || !CanThank())
        return;
    auto* dialog = Dialogs().CreateUnlessCurrent<ThanksDialog>("thanks_dialog.ccbi");
    if (!dialog)
        return;
    dialog->m_lot = storeLot;
    dialog->m_spriteRubies->setVisible(false);
    utils::image::StretchIntoNode(dialog->m_nodeGoods.GetNode(), getResourceSprite(goods->id, ResourceSpriteSize::Big));
    dialog->m_labelDescription->setString(
        tr("T_YOU_GOT_THE_GOODS", tr("T_RESOURCE_" + std::to_string(goods->id)), goods->amount));
    // Unlike ShowDialog, this doesn't ask for the current window to be closed.
    Dialogs().PushDialog(dialog);
}

void ThanksDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_THANKS"));
    UpdateLabel(m_labelRate, tr("T_RATE"));
    // Both sets of buttons get their captions, as SetButtonsCount only switches which one is
    // visible.
    UpdateLabel(m_labelOk, tr("T_EXCELLENT"));
    UpdateLabel(m_labelOkOnly, tr("T_EXCELLENT"));
    SetButtonsCount(gc()->GetReviewsCount());
}

void ThanksDialog::SetLot(const std::string& storeLot, int64_t amount)
{
    m_lot = storeLot;
    m_labelDescription->setString(tr("T_YOU_GOT_THE_RUBIES", FormatGrouped(amount)));
}

void ThanksDialog::SetButtonsCount(int reviews)
{
    // Kept for Report too. 0 reviews give two buttons, 1 or more give one.
    m_alreadyRated = reviews > 0;
    m_spriteOneHole->setVisible(m_alreadyRated);
    m_nodeOneButton->setVisible(m_alreadyRated);
    m_spriteTwoHoles->setVisible(!m_alreadyRated);
    m_nodeTwoButtons->setVisible(!m_alreadyRated);
}

// Silent once there is a review, so the events tell only of windows that offered the choice to
// rate.
void ThanksDialog::Report(const char* event) const
{
    if (!m_alreadyRated)
        gc()->GetStatManager()->Event(event, {{"lot", m_lot}});
}

/// Closes the window and goes on with what the player wanted. Only his own taps call this: a window that the game
/// closes spends nothing.
void ThanksDialog::GoOn()
{
    // Moved into a local first: it stays valid even if closing frees the window, and a second call
    // finds nothing left to run.
    const std::function<void()> action = std::exchange(m_wantedAction, nullptr);
    Close();
    if (action)
        action();
}

void ThanksDialog::OnClose()
{
    Report("thanks.close");
    GoOn();
}

void ThanksDialog::OnRate()
{
    // The tap itself counts as the best rating: 5 goes out before the store page opens, whatever
    // the player does there.
    EventBus::Instance()->m_userFeedback.Call("ThanksDialog::OnRate()", c_bestRating);
    Report("thanks.rate");
    PlatformUtils::Platform::Instance()->OpenStorePage();
    GoOn();
}

WaitRubiesDialog* WaitRubiesDialog::ShowDialog()
{
    return Dialogs().PushDialog(Dialogs().CreateAtHome<WaitRubiesDialog>("wait_rubies_dialog.ccbi"));
}

void WaitRubiesDialog::OnLoaded()
{
    m_labelMessage->setString(tr("T_RUBIES_WILL_BE_SENT_SHORTLY_2"));
    UpdateLabel(m_labelOk, tr("T_I_WILL_WAIT"));
    UpdateLabel(m_labelSupport, tr("T_FYBER_SUPPORT"));
}

void WaitRubiesDialog::OnSupport()
{
    const std::string& url = OfferNetwork().GetSupportUrl();
    LoggerDoLog(ILogger::Debug, "open url", "\"%s\"", url.c_str());
    PlatformUtils::Platform::OpenForeignUrl(url);
}
