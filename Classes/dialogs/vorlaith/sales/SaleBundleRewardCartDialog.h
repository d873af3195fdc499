#pragma once

#include "common/ccb/CCBDialog.h"

/// Tells what waits in the cart for room in the stores.
class SaleBundleRewardCartDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already.
    static SaleBundleRewardCartDialog* ShowDialog();

private:
    void OnAdded() override;

    CCB_MEMBER(engine::Node, m_nodeForDialogObject);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);
};
