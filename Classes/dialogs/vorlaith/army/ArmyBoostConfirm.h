#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"

/// Offers the boost that makes training faster, for premium currency or for a consumable.
class ArmyBoostConfirm final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, when it is the current window already, or without a boost for sale.
    static ArmyBoostConfirm* Show();

private:
    bool Init();
    void OnStarted() override { FillBackgound(m_spriteBg.GetNode()); }
    void OnCloseInternal() override;
    void Buy(int consumableId);

    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnConsumable);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(label::BLLabel, m_bllabelTitle);
    CCB_MEMBER(label::BLLabel, m_bllabelMessage);
    CCB_MEMBER(LinearLayoutNode, m_layoutCost);
    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::ControlButton, m_button_OnConsumable);

    int m_consumableId = -1;
};
