#pragma once

#include "common/ccb/CCBDialog.h"

#include <functional>
#include <string>

namespace GameControllerType
{
enum class DisconnectedReason : int;
}

/// Blocks the game while it has no server. Its one button, and the back key, start the recovery.
class DisconnectedDialog final : public CCBDialog
{
public:
    /// Null when there is no layout for it.
    static DisconnectedDialog* CreateForReason(GameControllerType::DisconnectedReason reason);
    /// Makes the window with a text of the caller, and "OK" on its button.
    static DisconnectedDialog* CreateForMessage(const std::string& message);

    void SetData(const std::string& message, const std::string& caption);
    void SetMessage(const std::string& text);
    /// Sets the picture. At first it is that of a lost connection.
    void SetPicture(const std::string& frame) { m_spriteSign->setFrame(frame); }
    void SetCallback(const std::function<void()>& callback) { m_callback = callback; }
    /// Lets a tap beside the window count as the button, on wide screens. To be called before the window is pushed.
    void SetCloseOnTap() { m_closesOnTap = true; }

    void onKeyBackPressed() override { OnOk(); }

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override;

private:
    void OnOk();

    CCB_MEMBER(engine::ControlButton, m_closeButton);
    CCB_MEMBER(engine::Sprite, m_spriteSign);
    CCB_MEMBER(engine::Label, m_messageLabel);
    CCB_MEMBER(engine::Label, m_closeLabel);

    std::function<void()> m_callback;
    bool m_closesOnTap = false;
};
