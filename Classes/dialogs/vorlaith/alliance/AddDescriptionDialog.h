#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/ccb/IEditBoxHolder.h"

#include <memory>

struct ChatMessageShareReplayInfoBase;

/// Asks for a line of text that goes to the alliance: with a request for soldiers, or with a replay.
class AddDescriptionDialog final : public CCBDialog, private IEditBoxHolder
{
public:
    // Both give null when such a window is on top already.

    /// Null while the player must wait to ask again.
    static AddDescriptionDialog* ShowClanHelpRequest();
    /// Null outside an alliance.
    static AddDescriptionDialog* ShowShareReplayMessage(std::shared_ptr<ChatMessageShareReplayInfoBase> replay);

    /// True: sent. False: cancelled by the button. The back key and a tap beside the window tell nothing.
    Connectable<bool>& GetActionConnection() { return m_actionSignal; }

    void SetMaxMessageLength(int length) { m_editMessage->setMaxLength(length); }
    void SetLabels(const std::string& caption, const std::string& send, const std::string& cancel);
    /// It stands in the box, and is sent, as long as the player writes nothing.
    void SetDefaultMessage(const std::string& text);
    void SetPlaceholder(const std::string& text) { m_editMessage->setPlaceholder(text); }
    void SetSendCallback(std::function<void(const std::string&)> callback) { m_sendCallback = std::move(callback); }
    void SetCancelCallback(std::function<void()> callback) { m_cancelCallback = std::move(callback); }

private:
    CCB_BUTTON(OnSend);
    CCB_BUTTON(OnCancel);

    static AddDescriptionDialog* Create(const std::string& caption, const std::string& placeholder);
    void OnLoaded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteBg.GetNode()); }
    std::string GetMessage() const;

    void editBoxEditingDidBegin(engine::EditBox*) override;
    void editBoxEditingDidEnd(engine::EditBox*) override;

    CCB_MEMBER(engine::Label, m_labelCancel);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelMessage); // lends the box its look
    CCB_MEMBER(engine::Label, m_labelSend);
    CCB_MEMBER(engine::NineSlice, m_spriteMessageBox);
    CCB_MEMBER(engine::NineSlice, m_spriteBg);

    engine::EditBox* m_editMessage = nullptr; // a child
    std::string m_defaultMessage;
    std::function<void(const std::string&)> m_sendCallback;
    std::function<void()> m_cancelCallback;
    Signal<bool> m_actionSignal;
};
