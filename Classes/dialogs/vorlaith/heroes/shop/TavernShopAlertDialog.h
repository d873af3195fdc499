#pragma once

#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"

/// Tells the player something over the tavern's shop.
class TavernShopAlertDialog final : public CCBDialog
{
public:
    /// The texts are translated already.
    static void Show(const std::string& title, const std::string& text, const std::string& button);

private:
    CCB_BUTTON(OnOk);

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelText);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::ControlButton, m_button_OnOk);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
};
