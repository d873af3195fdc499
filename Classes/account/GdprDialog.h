#pragma once

#include "common/ccb/CCBDialog.h"

#include <functional>

/// Asks the player to agree to the privacy policy. Who closes the window instead refuses, and the game ends.
class GdprDialog final : public CCBDialog
{
public:
    /// Shows the window; null when it can't be shown now. Calls back only when the player himself closes it.
    static GdprDialog* Show(std::function<void(bool agreed)> callback);

    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void AddTouchDelegate() override { AddTargetedDelegate(this); }

private:
    CCB_BUTTON(OnOpenUrl);
    CCB_BUTTON(OnAccept);

    CCB_MEMBER(engine::ColorLayer, m_layerBackground);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::ControlButton, m_buttonAccept);
    CCB_MEMBER(engine::Label, m_labelAccept);
    CCB_MEMBER(engine::ControlButton, m_buttonRead);
    CCB_MEMBER(engine::Label, m_labelRead);

    std::function<void(bool)> m_callback;
};
