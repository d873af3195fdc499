/*
 * Merges the rewards of all waiting bank messages into one window of up to three rows, and closes
 * it once its ending has played. Show decides whether the window may open, Create gathers the
 * gifts before the model is loaded, and SetReward fills the rows and then calls FarmBankMessages.
 * The bank is therefore farmed while the window is being made, and OnOk only plays the ending and
 * closes.
 */
#include "battle_pass/windows/BattlePassEndDialog.h"

#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXModel.h"
#include "common/engine_extras/RepeatScale3Sprite.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/mail/MessageManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

using namespace battle_pass;

CCB_CLASS(BattlePassEndRewardItem);
CCB_CLASS(BattlePassEndDialog);

void BattlePassEndRewardItem::SetRes(int resourceId, int64_t amount)
{
    InstallSprite(m_nodeForIcon.GetNode(), GetResourceSpriteBase(resourceId, ResourceSpriteSize::Big));
    m_labelAmount->setString(FormatGrouped(amount));
}

BattlePassEndDialog* BattlePassEndDialog::Show()
{
    // Both conditions are checked before Create runs, because Create also farms the bank. A window
    // that may not be shown must leave the messages alone.
    const bool canShow = HomeGuiInterface::GetInterface() && !Dialogs().IsCurrent<BattlePassEndDialog>();
    return canShow ? Dialogs().PushDialog(Create()) : nullptr;
}

BattlePassEndDialog* BattlePassEndDialog::Create()
{
    const auto& letters = Mail().GetBattlePassBankMessages();
    if (letters.empty())
        return nullptr;
    std::vector<Gift> reward;
    for (const auto& letter : letters)
        AddGifts(reward, letter->rewards);
    auto* dialog = Dialogs().CreateFromModel<BattlePassEndDialog>(Model("BattlePassEndDialog"), "BattlePassEndDialog");
    // Only SetReward farms the messages, so without a model they are not touched here.
    if (dialog)
        dialog->SetReward(reward);
    return dialog;
}

void BattlePassEndDialog::OnLoaded()
{
    m_labelTitle->setString(tr("T_BATTLEPASS_END_TITLE"));
    m_labelDescription->SetText(tr("T_BATTLEPASS_END_DESC"));
    m_labelButton->setString(tr("T_OK"));
}

void BattlePassEndDialog::OnStarted()
{
    auto* flag = RepeatScale3Sprite::CreateWithName("BattlePass/BattlePassEndDialog/flag.png", 140, 4, true, false);
    if (!flag)
        return;
    // The flag takes its width from the layout node, and grows from that node's lower left corner.
    flag->SetPreferredSize(int(m_nodeForFlag->contentSize().width));
    flag->setAnchor({0, 0});
    m_nodeForFlag->addChild(flag);
}

void BattlePassEndDialog::SetReward(const std::vector<Gift>& gifts)
{
    BattlePassEndRewardItem* const rows[] = {m_item1.GetNode(), m_item2.GetNode(), m_item3.GetNode()};
    QX_ASSERT(!gifts.empty() && gifts.size() <= std::size(rows), "Incorrect gifts size");
    // The inner minimum keeps this unsigned subtraction from wrapping if there are more gifts than
    // rows.
    const size_t empty = std::size(rows) - std::min(std::size(rows), gifts.size());
    // Measured before the loop moves a row. With rows 100 apart going down, two gifts leave one
    // row empty and shift by -50; one gift shifts by -100, to where the middle row stood.
    const float shift = (rows[1]->positionY() - rows[0]->positionY()) * float(empty) / 2; // to the middle
    for (size_t i = 0; i < std::size(rows); ++i)
    {
        rows[i]->setVisible(i < gifts.size());
        if (i >= gifts.size())
            continue;
        rows[i]->SetRes(gifts[i].id, gifts[i].amount);
        // The shift is added to the present position, so a second call on the same window would
        // move the rows again.
        rows[i]->setPositionY(rows[i]->positionY() + shift);
    }
    BattlePass().FarmBankMessages();
}

void BattlePassEndDialog::OnOk()
{
    // The back key comes here too, so the disabled button also stops a second run while the ending
    // plays.
    if (!m_button_OnOk->isEnabled())
        return;
    m_button_OnOk->setEnabled(false);
    m_stateNode->Play(0, RSX::StateNode::c_lastState, false, c_frameRate);

    float time = 0;
    if (auto* farm = RSX::Action::create({Model("BattlePassEndDialog"), "FarmAction"}))
    {
        for (const auto* row : {&m_item1, &m_item2, &m_item3})
        {
            // Hidden rows take no time. If the action lasts 1 second, three rows start at 0, 0.3
            // and 0.6.
            if (!(*row)->isVisible())
                continue;
            (*row)->runAction(motion::After(time, farm->clone()));
            time += 0.3f * farm->duration();
        }
        // The last start was already followed by 0.3 of a duration, so 0.7 more reaches its end:
        // 0.9 + 0.7 = 1.6 seconds, which is 0.6 + 1.
        time += 0.7f * farm->duration();
    }
    // The longer of the two animations decides. Without the action the time is 0, and the states
    // alone count.
    scheduleOnce([this](float) { Close(); }, std::max(time, m_stateNode->GetDuration(c_frameRate)), "CLOSE");
}
