#pragma once

#include "common/ccb/CCBElement.h"

/// Greets the player in the clan that he has founded or joined. Until it has gone, he can't join or found another.
class ClanSplash final : public CCBLayer
{
public:
    /// Makes the greeting, and shows it if `push` is set; else the caller shows it and tells the alliance manager.
    /// Null when there is nothing to greet for, or it is on show.
    static ClanSplash* ShowDialog(bool push);
    ~ClanSplash() override;

private:
    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnBrag);

    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void Fill(bool founded);

    void ShowContent();
    void ShowButtons();
    void ShowClose();

    CCB_MEMBER(engine::ColorLayer, m_layerBg);
    CCB_MEMBER(engine::Label, m_labelButtonBrag);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Node, m_nodeForImage);
    CCB_MEMBER(engine::Node, m_spriteTop);
    CCB_MEMBER(engine::Node, m_spriteBottom);

    bool m_greets = false;     // else another window was on its way, and the greeting is still to come
    bool m_isClosable = false; // once it has come in
    float m_titleScale = 1;    // as laid out, like the next
    float m_buttonsY = 0;
    uint8_t m_darkness = 255;
};
