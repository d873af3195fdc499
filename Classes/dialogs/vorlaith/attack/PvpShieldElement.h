#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

/// Tells how many hours of the player's shield his next attack costs, with a button that explains it. Hidden while he
/// has no shield.
class PvpShieldElement final : public CCBLayer
{
public:
    void ShowFrame() { m_spriteFrame->setVisible(true); }

private:
    void OnLoaded() override;
    void OnAdded() override;
    void UpdateShield();

    CCB_BUTTON(OnShield);
    CCB_MEMBER(engine::Node, m_nodeShield);
    CCB_MEMBER(engine::Node, m_nodeButtonWrapper);
    CCB_MEMBER(engine::Label, m_labelShield);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame);
    CCB_MEMBER(engine::Node, m_nodePopup);

    NodeTouches m_touches;
    ScopedConnection m_shieldChanged;
};
