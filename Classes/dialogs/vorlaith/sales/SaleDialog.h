#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/IStoreController.h"

#include <optional>

/// Sells the lot of the newbie's clover: what it brings now, above what it brings otherwise.
class SaleDialog final : public CCBDialog
{
public:
    /// Opens the window. Null anywhere but at home, while the store hasn't told its prices, and when it is the current
    /// window already.
    static SaleDialog* ShowDialog();

private:
    void OnLoaded() override;
    void OnStarted() override;

    void OfferLot();
    void AnimateEntrance();
    void ShowAmounts();
    void Report(const char* action) const;

    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::Node, m_nodeCloseBlock);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Node, m_nodeMain);
    CCB_MEMBER(engine::Sprite, m_spriteShine);
    CCB_MEMBER(engine::Sprite, m_spriteRubyBig);
    CCB_MEMBER(engine::Label, m_labelRubies);
    CCB_MEMBER(engine::Node, m_nodePrices);
    CCB_MEMBER(engine::Label, m_labelOldRubies);
    CCB_MEMBER(engine::Sprite, m_spriteStroke);
    CCB_MEMBER(engine::Label, m_labelTimerTitle);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Node, m_nodeBuy);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);
    CCB_MEMBER(engine::Label, m_labelBuy);

    int m_cloverId = 0;
    int64_t m_endTime = 0;  // server time
    std::string m_storeLot; // empty while there is nothing to buy
    std::optional<LotAmountData> m_amounts;
    bool m_hasEntered = false; // the entrance is over, for which the amounts wait
    engine::Vec2 m_rubyHome;
    float m_rubyScale = 1;
    ScopedConnection m_lotAmountConnection;
};
