#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"

/// The store's two packs of the top event's resource, side by side, for as long as they are on offer.
class TopEventBillingDialog final : public CCBDialog
{
public:
    /// Null away from home, and while nothing is on offer. One that is on top already stays, and is returned.
    static TopEventBillingDialog* ShowDialog(bool closeCurrent);

private:
    void OnLoaded() override;
    void OnAdded() override;
    void Buy(size_t index);
    void EnableButtons(bool enable);

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnLeft);
    CCB_BUTTON(OnRight);
    CCB_MEMBER(engine::Sprite, m_background);
    CCB_MEMBER(label::BLLabel, m_labelTitleUpper);
    CCB_MEMBER(LinearLayoutNode, m_timeContainer);
    CCB_MEMBER(engine::Label, m_labelTimeTitle);
    CCB_MEMBER(engine::Label, m_labelTimeAmount);
    CCB_MEMBER(engine::Label, m_labelAmountLeft);
    CCB_MEMBER(engine::Label, m_labelCostLeft);
    CCB_MEMBER(engine::Label, m_labelAmountRight);
    CCB_MEMBER(engine::Label, m_labelCostRight);
    CCB_MEMBER(engine::ControlButton, m_buttonLeft_OnLeft);
    CCB_MEMBER(engine::ControlButton, m_buttonRight_OnRight);

    ScopedConnection m_purchaseConnection; // while one runs
};
