#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

#include <string>

/// Tells why the player is banned and until when. It is the last window: the game ends with it.
class BannedDialog final : public CCBDialog
{
public:
    /// The time is server time. Null when there is no model for it.
    static BannedDialog* CreateForReason(const std::string& reason, int64_t endTime);

protected:
    void OnLoaded() override;
    void OnCloseInternal() override;
    void AddTouchDelegate() override { AddTargetedDelegate(this); }

private:
    CCB_BUTTON(OnRTFM);
    CCB_BUTTON(OnSupport);

    void SetData(const std::string& reason, int64_t endTime);
    float GetTextHeight() const;

    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelText);
    CCB_MEMBER(label::BLLabel, m_labelTime);
    CCB_MEMBER(label::BLLabel, m_labelRTFM);
    CCB_MEMBER(label::BLLabel, m_labelSupport);
    CCB_MEMBER(engine::ControlButton, m_button_OnRTFM);
    CCB_MEMBER(engine::ControlButton, m_button_OnSupport);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::Sprite, m_spriteBG);
    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Node, m_nodeBot);
};
