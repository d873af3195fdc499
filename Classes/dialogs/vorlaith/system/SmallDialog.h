#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

#include <functional>
#include <string>

/// The message window with one button. Make it, fill it in, push it. Texts are shown as they come.
class SmallDialog : public CCBDialog
{
public:
    /// Null when there is no layout for it.
    static SmallDialog* Create();
    static SmallDialog* CreateForMessage(const std::string& title, const std::string& message);

    void SetTitle(const std::string& text);
    /// The window grows with it.
    void SetMessage(const std::string& text);
    void SetTitleAndMessage(const std::string& title, const std::string& message);
    /// Shows a text with markup in place of the message. The window keeps its height.
    void SetColoredMessage(const std::string& text);
    void SetButtonCaption(const std::string& text);
    /// Puts a price on the button.
    void SetResource(int resourceId, int amount);
    void SetRuby(int amount) { SetResource(0, amount); }

    void SetCallback(std::function<void()> callback) { m_okCallback = std::move(callback); }
    /// Sets what is called when the player leaves the window in any way but with the button.
    void SetCancelCallback(std::function<void()> callback) { m_cancelCallback = std::move(callback); }
    /// Sets what is called last, in whatever way the window closes.
    void SetClosedCallback(std::function<void()> callback) { m_closedCallback = std::move(callback); }

    /// Lets the button look disabled. It still calls back at each press, but no longer closes the window.
    void FakeButtonDisable();
    // Without the close button only the other one closes the window.
    void DisableClose();
    void HideCloseButton();
    void HideControlls();
    void ShowBackground(bool fade);
    void Animate();

    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnCloseInternal() override;
    void AddTouchDelegate() override;

private:
    CCB_BUTTON(OnOk);

    CCB_MEMBER(engine::ColorLayer, m_layerBack);
    CCB_MEMBER(engine::ControlButton, m_closeButton);
    CCB_MEMBER(engine::ControlButton, m_okButton);
    CCB_MEMBER(engine::Label, m_titleLabel);
    CCB_MEMBER(engine::Label, m_messageLabel);
    CCB_MEMBER(engine::Label, m_okLabel);
    CCB_MEMBER(engine::Node, m_nodeWindowParent);
    CCB_MEMBER(engine::Node, m_nodeHeadParent);
    CCB_MEMBER(engine::Node, m_nodeCloseParent);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);

    std::function<void()> m_okCallback;
    std::function<void()> m_cancelCallback;
    std::function<void()> m_closedCallback;
    engine::RefPtr<label::BLLabel> m_richMessage;
    float m_minHeight = 0;
    float m_maxHeight = 768;
};
