#pragma once

#include "common/ccb/CCBDialog.h"

/// Tells what waits in the cart for room in the stores.
class SaleBundleRewardCartDialog final : public CCBDialog
{
public:
    /// Only at home, and not on top of another one; else null.
    static SaleBundleRewardCartDialog* ShowDialog();

private:
    void OnAdded() override;

    CCB_MEMBER(engine::Node, m_nodeForDialogObject);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);
};
