#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"

#include <array>

/// What a portal holds, and what it costs to open it. The window that deals its cards closes this one.
class TavernShopPortalInfo final : public CCBDialog
{
public:
    static void Show(int portalId);

private:
    enum ButtonSet
    {
        Buy,
        Waiting
    };

    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spritePaper.GetNode(), true); }
    void OnCloseInternal() override;
    CCB_BUTTON(OnBuy);

    /// False, after a report, when it can't be opened.
    bool SetInfo(int portalId);
    void Await();
    /// Explains the reward under the finger; false when there is none.
    bool ShowHint(const engine::Touch* touch);

    CCB_MEMBER(TavernPortaRewardlItem, m_item_1_1);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_1_2);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_1_3);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_2_1);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_2_2);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_2_3);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_3_1);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_3_2);
    CCB_MEMBER(TavernPortaRewardlItem, m_item_3_3);
    CCB_MEMBER(RSX::StateNode, m_stateNodePortal);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelWatsInside);
    CCB_MEMBER(LinearLayoutNode, m_layoutWhatsInside);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(engine::Label, m_labelButtonOpen);
    CCB_MEMBER(engine::Label, m_labelButtonValue);
    CCB_MEMBER(engine::Label, m_labelBillingCost);
    CCB_MEMBER(RSX::StateNode, m_stateNodeOpenCost);
    CCB_MEMBER(RSX::MultiStateNode, m_stateNodeButton);
    CCB_MEMBER(engine::Label, m_labelWaitForResponce);
    CCB_MEMBER(RSX::StateNodeRSXLoopedAnim, m_rsxWaitAnim);
    CCB_MEMBER(LinearLayoutNode, m_layoutButtonText);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(HeroPortalAnim, m_rsxLinkPortal);
    CCB_MEMBER(LabelTooltip, m_labelTooltip);
    CCB_MEMBER(engine::Sprite, m_spriteBlackBack);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);

    using Row = std::array<TavernPortaRewardlItem*, 3>; // for a hero, and for his two skills

    int m_portalId = 0;
    std::array<Row, 3> m_rows{};
    NodeTouches m_touches;
    ScopedConnection m_endConnection;
};
