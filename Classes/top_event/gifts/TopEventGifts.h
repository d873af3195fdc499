#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/widgets/CarouselHelper.h"

class TopEventRSXSmallItem;

/// What the event's building may bring, and the buttons that open its gifts. One a day is free.
class TopEventGifts final : public CCBDialog
{
public:
    /// Null, and nothing shown, outside the village and while it is open.
    static TopEventGifts* Show(bool closeCurrent);

private:
    CCB_BUTTON(OnOne);
    CCB_BUTTON(OnMany);
    CCB_BUTTON(OnFree);
    void OnLoaded() override;

    void Update();
    void ShowGifts();
    void AddGift(engine::Node& row, const Gift& gift, int requiredLevel);
    void ShowButtons();
    void ShowPremium();
    void OnResourceChanged();
    void OpenGifts(int count);

    CCB_MEMBER(engine::Node, m_nodeForShards);
    CCB_MEMBER(engine::Node, m_nodeForGifts);
    CCB_MEMBER(engine::Node, m_nodeLootbox1);
    CCB_MEMBER(engine::Node, m_nodeLootbox2);
    CCB_MEMBER(RSX::StateNode, m_stateNodeButtons); // to be paid for, free
    CCB_MEMBER(engine::ControlButton, m_button_OnOne);
    CCB_MEMBER(engine::ControlButton, m_button_OnMany);
    CCB_MEMBER(engine::ControlButton, m_button_OnFree);
    CCB_MEMBER(LinearLayoutNode, m_layoutOne);
    CCB_MEMBER(LinearLayoutNode, m_layoutMany);
    CCB_MEMBER(engine::Label, m_labelCostOne);
    CCB_MEMBER(engine::Label, m_labelMany);
    CCB_MEMBER(engine::Label, m_labelCostMany);
    CCB_MEMBER(engine::Label, m_labelFree);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Label, m_labelRubies);

    CarouselHelper m_carousel;
    ConnectionContainer m_connections;
};
