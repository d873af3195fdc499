#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"

/// Presents a hero who has just been hired.
class TavernHeroBoughtDialog final : public CCBDialog
{
public:
    /// Opens the window, or gives the one that is open already.
    static TavernHeroBoughtDialog* Show(int heroId);
    /// Opens the window once no other is open.
    static void ShowSoon(int heroId);

private:
    static TavernHeroBoughtDialog* Create(int heroId);
    void SetHero(int heroId);
    void OnLoaded() override;
    void OnStarted() override;
    CCB_BUTTON(OnOk);

    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Label, m_labelHeader);
    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Label, m_labelHeroName);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFrame);
    CCB_MEMBER(RSX::StateNode, m_stateNodeDialogOpen);
    CCB_MEMBER(engine::Node, m_nodeForHeroPicture);
    CCB_MEMBER(engine::ControlButton, m_button_OnOk);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(RSX::StateNodeRSXLoopedAnim, m_rsxRays);
};
