#pragma once

#include "common/ccb/CCBDialog.h"

struct CostPair;

/// A resource of the top event is short: leads to the event's offers, and to where it can be won.
class EventNeedResources final : public CCBDialog
{
public:
    /// Null when one is on top already.
    static EventNeedResources* Show(const CostPair& missing);

    void SetCost(const CostPair& missing);
    void HideBuyButton();

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnBuy);
    CCB_BUTTON(OnBattle);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Label, m_labelBattle);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::Node, m_spriteCostHolder);
    CCB_MEMBER(engine::ControlButton, m_buttonBuy);
    CCB_MEMBER(engine::ControlButton, m_buttonBattle);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);

    std::function<void()> m_battleCallback;
};
