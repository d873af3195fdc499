#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// Tells of the event after the login. Its only button brings the newcomer's reward; before the event's building
/// stands, it leads to that in the shop.
class TopEventPromoDialog final : public CCBDialog
{
public:
    /// Makes the window without showing it. Null without a layout.
    static TopEventPromoDialog* Create();
    void onKeyBackPressed() override { OnButton(); }

private:
    CCB_BUTTON(OnButton);
    void OnLoaded() override;

    CCB_MEMBER(label::BLLabel, m_labelDesc2);
    CCB_MEMBER(engine::Node, m_nodeBuilding);
    CCB_MEMBER(label::BLLabel, m_labelButtonText);

    bool m_isDone = false; // the button has been pressed
};
