/*
 * Declares a window whose only public way in is Show, which makes, pushes and reports it; the
 * callbacks then fill it, start its opening animation and report its closing.
 */
#pragma once

#include "dialogs/vorlaith/heroes/TavernParts.h"

/// Stands in for the tavern until the castle is high enough, and leads there.
class TavernLockedPlugDialog final : public CCBDialog
{
public:
    static void Show();

private:
    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;
    CCB_BUTTON(OnUpgrade);

    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Label, m_labelUpgrade);
    CCB_MEMBER(RSX::StateNode, m_stateNodeOpen);
    // The number in each holder's name is the hero id that OnLoaded passes for it, so change both
    // together.
    CCB_MEMBER(engine::Node, m_nodeForHero71);
    CCB_MEMBER(engine::Node, m_nodeForHero14);
    CCB_MEMBER(engine::Node, m_nodeForHero16);
    CCB_MEMBER(engine::Node, m_nodeForHero11);
    CCB_MEMBER(engine::Node, m_nodeForHero92);
    CCB_MEMBER(engine::ControlButton, m_button_OnUpgrade);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
};
