/*
 * Sells the gold pass and shows how the purchase is going. OnBuy hands the purchase to the
 * manager, and whether one is running is always read back from there, so the buttons follow the
 * manager's state and not a flag of the dialog. SetLocked brings the close button and the progress
 * row in line with it, first at load, then after a purchase starts, after its answer or after a
 * wait. The dialog closes by itself once the pass is owned or the event's end changes.
 */
#include "battle_pass/windows/BattlePassBuyDialog.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "common/engine_extras/RepeatScale3Sprite.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/economy/IStoreController.h"
#include "utils/Localization.h"

using namespace battle_pass;
using engine::ScaleTo;
using engine::Sequence;

CCB_CLASS(BattlePassBuyItem);
CCB_CLASS(BattlePassBuyDialog);

// The index, 0 to 2 here, picks the picture and also completes the keys of both texts.
void BattlePassBuyItem::SetItemIdx(int index)
{
    m_stateNodeItemImg->SetState(index);
    m_labelItemTitle->SetText(tr("T_BATTLEPASS_BOOST_TITLE_" + std::to_string(index)));
    m_labelItemDesc->SetText(tr("T_BATTLEPASS_BOOST_DESC_" + std::to_string(index)));
    m_button_OnItem->setZoomOnTouchDown(false);
}

void BattlePassBuyItem::OnItem()
{
    // A tap during the flip is dropped, so the state read below is that of a card at rest: 0 flips
    // it forward, anything else flips it back.
    if (m_stateNodeFlip->IsPlaying())
        return;
    utils::sound::PlayClickSound();
    if (m_stateNodeFlip->GetState() == 0)
        m_stateNodeFlip->Play(0, RSX::StateNode::c_lastState, false, c_frameRate);
    else
        m_stateNodeFlip->PlayReverse();
}

BattlePassBuyDialog* BattlePassBuyDialog::Show()
{
    return Dialogs().PushDialog(CreateAtHome<BattlePassBuyDialog>("BattlePassBuyDialog"));
}

void BattlePassBuyDialog::OnLoaded()
{
    int index = 0;
    for (const auto* item : {&m_item1, &m_item2, &m_item3})
        (*item)->SetItemIdx(index++);
    m_labelTitle->setString(tr("T_BATTLEPASS_BUY_TITLE"));
    m_labelDescription->SetText(tr("T_BATTLEPASS_BUY_DESC"));
    ShowPrice();
    schedule([this](float) { ShowPrice(); }, "price", 1); // the store may answer late

    auto* strip =
        RepeatScale3Sprite::CreateWithName("BattlePass/BattlePassBuyDialog/stripSprite.png", 140, 4, true, false);
    if (strip)
    {
        strip->SetPreferredSize(int(m_nodeForLineSprite->contentSize().width));
        strip->setAnchor({0, 0});
        m_nodeForLineSprite->addChild(strip);
    }
    // Also covers a purchase that was already running when the dialog opened: the progress row
    // then takes the place of the buy button.
    SetLocked(false);
    m_lotBoughtConnection =
        Store().GetLotBoughtSignal().Connect([this](const std::string&, bool, const GiftReward&) { OnLotBought(); });
    // Date updates that leave the end as it was keep the dialog open. When the event is over the
    // end becomes 0, which differs and closes it.
    m_eventEnd = BattlePass().GetEventEnd();
    m_dateConnection = BattlePass().GetDateUpdateConnection().Connect([this] {
        if (BattlePass().GetEventEnd() != m_eventEnd)
            Close();
    });
}

void BattlePassBuyDialog::ShowPrice()
{
    const LotViewData* lot = Store().GetStoreLot(BattlePassTable().GetGoldPassBilling());
    m_labelBuy->setString(lot ? tr("T_BATTLEPASS_BUY_FOR") + " " + lot->price : tr("T_BATTLEPASS_BUY_UNAVAILABLE"));
    // Runs every second, so the button and its shader are touched only when the lot appears or
    // disappears.
    if (m_button_OnBuy->isEnabled() == bool(lot))
        return;
    m_button_OnBuy->setEnabled(lot);
    (lot ? renderNormal : renderGrey)(m_button_OnBuy.GetNode(), true);
}

void BattlePassBuyDialog::OnStarted()
{
    motion::Spin(m_glowSprite, 40);
    m_stateNodeOpen->Play(0, RSX::StateNode::c_lastState, false, c_frameRate);
}

void BattlePassBuyDialog::onKeyBackPressed()
{
    if (m_button_OnClose->isEnabled())
        Close();
}

void BattlePassBuyDialog::OnBuy()
{
    constexpr float c_patience = 30; // seconds
    if (BattlePass().IsEventEventActionsLockedByTimer(false) || BattlePass().IsTransactionInProgress())
        return;
    utils::sound::PlayClickSound();
    BattlePass().BuyGoldPass();
    // The manager may not have started a purchase, and then nothing is locked.
    if (!BattlePass().IsTransactionInProgress())
        return;
    SetLocked(true);
    // If no answer comes in time, the player can close the dialog again. The buy button stays
    // hidden as long as the manager still has the purchase in progress.
    scheduleOnce([this](float) { SetLocked(false); }, c_patience, "Unlock");
}

/// The manager has heard of it before.
void BattlePassBuyDialog::OnLotBought()
{
    // The signal fires for other lots too, so the manager's state decides, not the arguments.
    // After a failed purchase the buy button comes back.
    if (BattlePass().IsTransactionInProgress())
        return;
    if (BattlePass().OwnsGoldPass())
        Close();
    else
        SetLocked(false);
}

void BattlePassBuyDialog::SetLocked(bool locked)
{
    constexpr float c_time = 0.5f;
    // True only when the close button has to change, so a repeated call does not restart its
    // animation. It is disabled at once, before it has shrunk, and this also blocks the back key.
    if (m_button_OnClose->isEnabled() == locked)
    {
        m_button_OnClose->setEnabled(!locked);
        motion::Restart(m_button_OnClose, locked
                                              ? Sequence::create(ScaleTo::create(c_time, 0.1f), engine::Hide::create())
                                              : Sequence::create(engine::Show::create(), ScaleTo::create(c_time, 1)));
    }
    const bool inProgress = BattlePass().IsTransactionInProgress();
    m_button_OnBuy->setVisible(!inProgress);
    m_nodeInProgress->setVisible(inProgress);
    if (inProgress)
        ShowProgress();
}

void BattlePassBuyDialog::ShowProgress()
{
    constexpr float c_gap = 4;
    m_labelInProgress->setString(tr("T_WAIT_FOR_PURCHASE"));
    if (m_spriteInProgress->runningActionCount() == 0)
        motion::Spin(m_spriteInProgress, 1);
    // Centres the spinner and the text as one row. The spinner is placed by its middle, the label
    // by its left edge. With a spinner of 40 and a text of 100 the row is 144 wide: it starts 72
    // left of the anchor, the spinner's middle is at -52 and the text begins at -28.
    const float spinner = m_spriteInProgress->contentSize().width * m_spriteInProgress->scaleX() + c_gap;
    const float left = m_nodeInProgress->anchorInPoints().x - (spinner + WidthOf(*m_labelInProgress)) / 2;
    m_spriteInProgress->setPositionX(left + (spinner - c_gap) / 2);
    m_labelInProgress->setPositionX(left + spinner);
}
