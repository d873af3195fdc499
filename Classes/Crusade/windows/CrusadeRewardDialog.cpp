#include "Crusade/windows/CrusadeRewardDialog.h"

#include "Crusade/CrusadeConstants.h"
#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/mail/MessageData.h"
#include "game_logic/mail/MessageManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

CCB_CLASS(CrusadeRewardDialog);

CrusadeRewardDialog* CrusadeRewardDialog::Show(const CrusadeRewardMessageData& message)
{
    if (Dialogs().IsCurrent<CrusadeRewardDialog>())
        return nullptr;
    auto* dialog = Dialogs().CreateFromModel<CrusadeRewardDialog>("Dialogs/Crusade/CrusadeRewardDialog.rsa",
                                                                  "CrusadeRewardDialog");
    if (dialog)
        dialog->SetData(message);
    return Dialogs().PushDialog(dialog);
}

CrusadeRewardDialog::CrusadeRewardDialog()
{
    DialogAtlasLoader::LoadLists("CrusadeGui");
}

void CrusadeRewardDialog::OnLoaded()
{
    m_labelTitle->SetText(tr("T_CRUSADE_TOURNEY_ENDED"));
    m_labelMyReward->SetText(tr("T_CRUSADE_MULTIPLIED_REWARD"));
    m_labelRewardHint->SetText(tr("T_CRUSADE_REWARD_MUL_HINT"));
    m_labelButton->SetText(tr("T_CRUSADE_GET_REWARD"));
    m_labelDetails->SetText(tr("T_CRUSADE_RESULT_DETAILS"));
}

void CrusadeRewardDialog::SetData(const CrusadeRewardMessageData& message)
{
    m_messageId = message.id;
    m_rewardAmount = message.rewardAmount;
    m_labelMyRewardAmount->SetText(FormatGrouped(m_rewardAmount));
    m_labelPlace->SetText(tr("T_CRUSADE_CLAN_PLACE") + " " + std::to_string(message.place));
    ShowCrusadeRank(*m_stateNodeRank, message.rewardIcon);
}

void CrusadeRewardDialog::OnButton()
{
    if (m_rewardAmount > 0)
        Resources().AddResource(Crusade::c_pearls, m_rewardAmount);
    Mail().FarmCrusadeReward(m_messageId);
    Close();
    Shop2Dialog::ShowPerlShopDialog("CrusadeRewardDialog");
}

void CrusadeRewardDialog::OnDetails()
{
    CrusadeTourneyDialog::ShowResult();
}
