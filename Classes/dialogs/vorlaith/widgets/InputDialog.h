#pragma once

#include "common/ccb/CCBElement.h"
#include "common/ccb/IEditBoxHolder.h"

#include <functional>
#include <string>

/// A line of text to type, above the keyboard.
class InputDialog final : public CCBLayer, public IEditBoxHolder
{
public:
    /// Gets the text, and whether the player confirmed it, however the bar closes. False keeps it open.
    using Callback = std::function<bool(const std::string& text, bool confirmed)>;

    /// Null while a window is open.
    static InputDialog* ShowDialog();
    /// Makes a bar to stand in another window. Null when there is no layout for it.
    static InputDialog* GetDialogNode();

    void SetText(const std::string& text);
    void SetCallback(Callback callback) { m_callback = std::move(callback); }
    /// Sets how long the text may be. To be called before the bar is on screen.
    void SetMaxLength(int length) { m_maxLength = length; }

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onKeyBackPressed() override { OnClose(false); }

private:
    CCB_BUTTON(OnDone);
    CCB_BUTTON(OnClear);

    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void OnClose(bool confirmed);
    std::string GetText() const;
    void editBoxReturn(engine::EditBox* box) override;

    CCB_MEMBER(engine::Node, m_nodeBase);
    CCB_MEMBER(engine::ControlButton, m_buttonDone);
    CCB_MEMBER(engine::ControlButton, m_buttonClear);
    CCB_MEMBER(engine::Label, m_labelMessage);
    CCB_MEMBER(engine::NineSlice, m_spriteMessageBg);
    CCB_MEMBER(engine::Node, m_nodeTextSize);

    engine::EditBox* m_editBox = nullptr; // a child
    bool m_isDialog = false;
    std::string m_pendingText; // until there is an edit box
    Callback m_callback;
    int m_maxLength = 100;
};
