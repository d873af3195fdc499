#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// The store's offer of elixir. It closes when that is bought or over.
class ElixirSaleDialog final : public CCBDialog
{
public:
    /// Null, and nothing shown, outside the village, without an offer, and while it is open.
    static ElixirSaleDialog* Show(bool closeCurrent);
    void onKeyBackPressed() override;

private:
    CCB_BUTTON(OnBuy);
    void OnLoaded() override;

    CCB_MEMBER(engine::Label, m_labelElixirAmount);
    CCB_MEMBER(engine::Label, m_labelTimeAmount);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);

    std::string m_storeLot;
    ConnectionContainer m_connections;
};
