/*
 * Shows a reminder that counts down to the end of the event and closes itself at that moment. Show
 * gives no second dialog while one is current. OnLoaded fills the text before it fits the paper,
 * because the fit measures the label.
 */
#include "battle_pass/windows/BattlePassRewardNotifyDialog.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "utils/Localization.h"

static const CCBClass<BattlePassRewardNotifyDialog> s_dialog("NotifyDialog");

BattlePassRewardNotifyDialog* BattlePassRewardNotifyDialog::Show()
{
    if (Dialogs().IsCurrent<BattlePassRewardNotifyDialog>())
        return nullptr;
    return Dialogs().PushDialog(
        Dialogs().CreateFromModel<BattlePassRewardNotifyDialog>("Dialogs/NotifyDialog.rsa", "NotifyDialog"));
}

void BattlePassRewardNotifyDialog::OnLoaded()
{
    m_labelButton->SetText(tr("T_OK"));
    Countdown{.end = BattlePass().GetEventEnd(), .onEnd = [this] { Close(); }, .text = tr("T_BATTLEPASS_REWARD_NOTIFY")}
        .Run(m_labelText);
    FitPaper();
}

void BattlePassRewardNotifyDialog::FitPaper()
{
    constexpr float c_roomForText = 90;
    const float extra = m_labelText->contentSize().height * m_labelText->scaleY() - c_roomForText;
    if (extra <= 0)
        return;
    const engine::Size paper = m_spritePaperBg->contentSize();
    m_spritePaperBg->setPreferredSize({paper.width, paper.height + extra});
    // The paper grows by half of the extra height on either side of its middle, so the button
    // follows its lower edge: a text of 120 adds 30 and moves the button down by 15.
    m_button_OnOk->setPositionY(m_button_OnOk->positionY() - extra / 2);
}

void BattlePassRewardNotifyDialog::OnOk()
{
    Close();
}
