#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"

/// The battle pass's button at home. It is there while an event runs, or what the last one has left waits.
class BattlePassGUI final : public CCBLayer
{
public:
    /// Null without its model. It begins hidden.
    static BattlePassGUI* Create();
    /// Whether there is anything to show.
    static bool IsNeeded();

    void Update();
    /// Until the next update.
    void Hide();

private:
    void OnStarted() override;
    void UpdateMarker();
    void UpdateCaption();

    CCB_BUTTON(OnButton);
    CCB_MEMBER(RSX::MultiStateNode, m_stateContainer);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Node, m_nodeMarker);
    CCB_MEMBER(engine::Sprite, m_spriteIcon);
    CCB_MEMBER(engine::Sprite, m_spriteIconGold);

    bool m_isShown = false;
    ConnectionContainer m_connections;
};
