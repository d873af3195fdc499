#pragma once

#include "common/ccb/CCBDialog.h"

#include <functional>
#include <string>

enum class ButtonColor : int32_t;

/// The question window with two buttons. Every way to leave it but the OK button counts as a no.
class ConfirmDialog final : public CCBDialog
{
public:
    /// Null when there is no layout for it.
    static ConfirmDialog* Create();

    /// The window grows with it.
    void SetMessage(const std::string& text);
    /// Shows a title. The window has none at first, nor with an empty text.
    void SetTitle(const std::string& text);
    void SetButtonsCaption(const std::string& ok, const std::string& cancel);
    void SetButtonsColor(ButtonColor ok, ButtonColor cancel);
    void SetCallback(std::function<void()> callback) { m_okCallback = std::move(callback); }
    void SetCancelCallback(std::function<void()> callback) { m_cancelCallback = std::move(callback); }

    /// Leaves only the OK button. Every way to leave the window then counts as pressing it.
    void SetSingleButton();
    void ShowBackground(bool show);
    void HideBorders();
    void HideCloseButton();
    /// Hides all buttons. While they are hidden, closing calls no callback.
    void HideControlls();
    void ShowControlls();
    /// Shows the buttons only after that many seconds.
    void SetCooldown(float seconds);

    /// Fired when the window closes, after its callbacks. The base class's signal comes later, when the window has
    /// gone.
    Connectable<>& GetCloseSignal() { return m_closeSignal; }

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteFrame.GetNode()); } // its paper has no buttons
    void OnCloseInternal() override;

private:
    CCB_BUTTON(OnOk);

    CCB_MEMBER(engine::ControlButton, m_closeButton); // says no
    CCB_MEMBER(engine::ControlButton, m_okButton);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::Label, m_messageLabel);
    CCB_MEMBER(engine::Label, m_okLabel);
    CCB_MEMBER(engine::Label, m_closeLabel);
    CCB_MEMBER(engine::Node, m_nodeHead); // holds the title
    CCB_MEMBER(engine::Label, m_titleLabel);
    CCB_MEMBER(engine::Node, m_nodeButtons);
    CCB_MEMBER(engine::Node, m_nodeOk);
    CCB_MEMBER(engine::Node, m_nodeCancel);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame);
    CCB_MEMBER(engine::ColorLayer, m_layerBackground);

    std::function<void()> m_okCallback;
    std::function<void()> m_cancelCallback;
    // As the layout has them.
    float m_paperHeight = 0;
    float m_frameHeight = 0;
    float m_headY = 0;
    float m_buttonsY = 0;
    bool m_isOkChosen = false;
    SafeSignal<> m_closeSignal;
};
