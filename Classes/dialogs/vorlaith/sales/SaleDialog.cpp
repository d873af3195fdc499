/*
 * Offers the first lot of the active newbie clover and plays the window's entrance. OnStarted
 * finds the clover, OfferLot looks up its lot and asks the store for the amounts, and
 * AnimateEntrance starts the motions. The store's answer and the end of the entrance may come in
 * either order, so both lead to ShowAmounts, which acts when it has both. An empty m_storeLot
 * means that nothing can be bought, and the buy button follows it.
 */
#include "dialogs/vorlaith/sales/SaleDialog.h"

#include "common/utils/Find.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <numbers>

using namespace engine;
using motion::After;

CCB_CLASS(SaleDialog);

namespace
{
constexpr float c_quick = std::numbers::pi_v<float> / 5; // periods of springs
constexpr float c_slow = std::numbers::pi_v<float> / 3;

/// Lets a node appear, and spring to its size from `factor` times that.
void Spring(motion::Target node, float factor, float delay, float duration)
{
    motion::FadeIn(node, delay, duration);
    node->runAction(After(delay, easeElasticOut(motion::ScaleBack(node, factor, duration), c_quick)));
}
} // namespace

SaleDialog* SaleDialog::ShowDialog()
{
    if (!HomeGuiInterface::GetInterface() || !StarmoneyShop2::CheckStoreReady())
        return nullptr;
    auto* dialog = Dialogs().CreateUnlessCurrent<SaleDialog>("sale_dialog.ccbi");
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void SaleDialog::OnLoaded()
{
    // Kept before AnimateEntrance moves the rubies to the middle and makes them beat; ShowAmounts
    // brings them back to this place and scale.
    m_rubyHome = m_spriteRubyBig->position();
    m_rubyScale = m_spriteRubyBig->scaleX();
    UpdateLabel(m_labelBuy, tr("T_CLAIM_REWARD"));
}

void SaleDialog::OnStarted()
{
    // Without a clover the window still opens, with the id and end time at 0 and the buy button
    // off.
    if (const CloverData* clover = Clovers().GetActiveClover(CloverKind::NewbieBilling))
    {
        m_cloverId = clover->typeId;
        m_endTime = clover->endTime;
        OfferLot();
        const auto end = [this] { m_buttonBuy->setEnabled(false); };
        Countdown{.end = m_endTime, .onEnd = end, .format = Countdown::Clock}.Run(m_labelTimer);
    }
    m_buttonBuy->setEnabled(!m_storeLot.empty());
    Report("open");
    AnimateEntrance();
}

// Each early return leaves m_storeLot empty, so OnStarted disables the button and the label keeps
// the text set in OnLoaded.
void SaleDialog::OfferLot()
{
    const CloverInfo* rules = Clovers().GetCloverInfo(m_cloverId);
    if (!rules || rules->billingIds.empty())
        return;
    IStoreController& store = Store();
    const auto lot = BillingTable().GetLot(rules->billingIds.front());
    const LotViewData* view = lot ? store.GetStoreLot(lot->storeLot) : nullptr;
    if (!view)
        return;

    m_storeLot = lot->storeLot;
    UpdateLabel(m_labelBuy, view->price);
    // Connected before the request below, so that an answer given at once isn't missed. The
    // handler looks up m_storeLot, which therefore has to be set by now.
    m_lotAmountConnection = store.GotLotAmountSignal().Connect([this](const IStoreController::LotAmounts& lots) {
        if (const LotAmountData* amounts = utils::Find(lots, m_storeLot))
        {
            m_amounts = *amounts;
            ShowAmounts();
        }
    });
    store.RequestLotAmount({m_storeLot});
}

void SaleDialog::AnimateEntrance()
{
    motion::FadeIn(m_layerBg, 0, 0.5f, m_layerBg->opacity());
    Spring(m_labelCaption, 3, 0.4f, 0.6f);
    Spring(m_spriteShine, 0, 0.6f, 0.6f);
    motion::Spin(m_spriteShine, 15);
    m_nodeMain->runAction(After(0.7f, easeElasticOut(motion::ScaleBack(m_nodeMain, 0, 0.6f), c_slow)));
    Spring(m_labelTimerTitle, 0, 1.4f, 0.4f);
    Spring(m_labelTimer, 0, 1.5f, 0.4f);

    const float screenBottom = m_nodeBuy->parent()->toNode(Vec2::Zero).y;
    // A full height below the screen's edge hides the node whatever its vertical anchor. With the
    // edge at -300 in the parent's space and a height of 120, it starts at -420.
    const Vec2 below(m_nodeBuy->positionX(), screenBottom - m_nodeBuy->contentSize().height);
    m_nodeBuy->runAction(After(2, easeElasticOut(motion::MoveBack(m_nodeBuy, below, 0.6f), c_slow)));
    m_buttonClose->setVisible(false);
    m_buttonClose->runAction(After(2, Show::create()));
    motion::FadeIn(m_buttonClose, 2, 0.6f);

    // The rubies beat in the middle until their amount joins them.
    const auto scaleTo = [](float scale) { return easeInOut(ScaleTo::create(0.3f, scale), 3); };
    m_spriteRubyBig->setPositionX(m_spriteRubyBig->parent()->contentSize().width / 2);
    // One round is three beats of 0.6 s and a pause of 1.5 s, 3.3 s in all. It goes on for as long
    // as the store gives no amounts.
    m_spriteRubyBig->runAction(RepeatForever::create(Sequence::create(
        Repeat::create(Sequence::create(scaleTo(1.2f * m_rubyScale), scaleTo(m_rubyScale)), 3), Delay::create(1.5f))));
    runAction(After(2.5f, [this] {
        m_hasEntered = true;
        ShowAmounts();
    }));
}

void SaleDialog::ShowAmounts()
{
    if (!m_hasEntered || !m_amounts)
        return;
    UpdateLabel(m_labelRubies, FormatGrouped(m_amounts->amount));
    UpdateLabel(m_labelOldRubies, FormatGrouped(m_amounts->amountWithPerk));
    // Measured after the new text is set, as the stroke has to span it with some room. A label 170
    // wide at resolution scale 1 needs 200, so a stroke sprite 100 wide is scaled by 2.
    const float strokeWidth = m_labelOldRubies->boundingBox().width + 30 * utils::GetResolutionScale();
    m_spriteStroke->setScaleX(strokeWidth / m_spriteStroke->contentSize().width);
    // Visible prices mean that the reveal has played, and a later answer changes only the numbers.
    // The layout must keep this node hidden at first, or the reveal would never run.
    if (m_nodePrices->isVisible())
        return;

    // Replaces the endless beat, which may be cut off at any size; hence the scale is brought back
    // along with the position.
    motion::Restart(m_spriteRubyBig, Spawn::create(easeInOut(MoveTo::create(0.3f, m_rubyHome), 2),
                                                   easeElasticOut(ScaleTo::create(0.3f, m_rubyScale), c_quick)));
    Spring(m_labelRubies, 0, 0.1f, 0.6f);
    m_nodePrices->setVisible(true);
    const Vec2 raised = m_nodePrices->position() + Vec2(0, m_nodePrices->contentSize().height / 2);
    m_nodePrices->runAction(After(0.4f, easeOut(Spawn::create(motion::ScaleBack(m_nodePrices, 0, 0.4f),
                                                              motion::MoveBack(m_nodePrices, raised, 0.4f)),
                                                3)));
}

void SaleDialog::Report(const char* action) const
{
    gc()->GetStatManager()->Event("promoBillingWindow", {{"action", action}, {"cloverId", std::to_string(m_cloverId)}});
}

void SaleDialog::OnBuy()
{
    if (m_storeLot.empty() || gc()->GetTimeLeft(m_endTime) <= 0) // the lot would bring less than promised
        return;
    utils::sound::PlayClickSound();
    Report("hit");
    // The exchange empties m_storeLot, so another tap before the window is gone finds nothing to
    // buy.
    Store().BuyLot(std::exchange(m_storeLot, {}));
    Close();
}
