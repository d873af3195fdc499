#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"

#include <string>

namespace Lib
{
struct StoreLot;
}

/// Two offers of runes for real money, side by side.
class CitadelRunesSaleDialog final : public CCBDialog
{
public:
    /// Opens the window. Does nothing without offers, and when it is the current window already.
    static void ShowDialog(bool closeCurrent);

protected:
    void OnLoaded() override;
    void OnCloseInternal() override;

private:
    bool IsLoaded() const { return !m_looserLot.empty() && !m_winnerLot.empty(); }
    void Buy(const std::string& lot);
    void OnIap(const std::string& lot, bool bought);

    CCB_BUTTON(OnLooserBuy);
    CCB_BUTTON(OnWinnerBuy);
    CCB_MEMBER(engine::Label, m_labelTitleBuy);
    CCB_MEMBER(engine::Node, m_nodeTimer);
    CCB_MEMBER(engine::Label, m_labelTitleLeft);
    CCB_MEMBER(engine::Sprite, m_spriteTimer);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Node, m_nodeLooserRune);
    CCB_MEMBER(engine::Label, m_labelLooserRune);
    CCB_MEMBER(engine::Sprite, m_spriteLooserRune);
    CCB_MEMBER(engine::Label, m_labelLooserButton);
    CCB_MEMBER(engine::Node, m_nodeWinnerRune);
    CCB_MEMBER(engine::Label, m_labelWinnerRune);
    CCB_MEMBER(engine::Sprite, m_spriteWinnerRune);
    CCB_MEMBER(engine::Label, m_labelWinnerButton);
    CCB_MEMBER(engine::Label, m_labelSaleText);
    CCB_MEMBER(engine::ControlButton, m_buttonLooser);
    CCB_MEMBER(engine::ControlButton, m_buttonWinner);

    // As the store knows them
    std::string m_looserLot;
    std::string m_winnerLot;
    std::string m_purchase; // the lot that is being bought
    ScopedConnection m_purchaseConnection;
};
