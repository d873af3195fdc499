#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// Reminds the player that the event ends soon while rewards wait.
class BattlePassRewardNotifyDialog final : public CCBDialog
{
public:
    /// Null when one is on top already.
    static BattlePassRewardNotifyDialog* Show();

private:
    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spritePaperBg.GetNode(), false, 20); }
    /// Makes the paper higher when the text needs more room.
    void FitPaper();

    CCB_BUTTON(OnOk);
    CCB_MEMBER(engine::ControlButton, m_button_OnOk);
    CCB_MEMBER(engine::NineSlice, m_spritePaperBg);
    CCB_MEMBER(label::BLLabel, m_labelButton);
    CCB_MEMBER(label::BLLabel, m_labelText);
    CCB_MEMBER(engine::Sprite, m_spriteBlackBg);
};
