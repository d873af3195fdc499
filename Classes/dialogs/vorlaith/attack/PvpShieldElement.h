#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

/// While the player has a shield: the hours of it that the next attack costs, with a button that explains them.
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
