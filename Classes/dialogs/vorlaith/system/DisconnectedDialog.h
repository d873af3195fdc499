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
    /// With "OK" on its button.
    static DisconnectedDialog* CreateForMessage(const std::string& message);

    void SetData(const std::string& message, const std::string& caption);
    void SetMessage(const std::string& text);
    /// In place of that for a lost line.
    void SetPicture(const std::string& frame) { m_spriteSign->setFrame(frame); }
    void SetCallback(const std::function<void()>& callback) { m_callback = callback; }
    /// Before it is pushed: on wide screens a tap beside the window counts as the button.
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
