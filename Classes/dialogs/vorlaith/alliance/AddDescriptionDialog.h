#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/ccb/IEditBoxHolder.h"

#include <memory>

struct ChatMessageShareReplayInfoBase;

/// Asks for a line of text that goes to the alliance: with a request for soldiers, or with a replay.
class AddDescriptionDialog final : public CCBDialog, private IEditBoxHolder
{
public:
    /// Lets the player ask his clan for soldiers. Null while he must wait, or when such a window is on top already.
    static AddDescriptionDialog* ShowClanHelpRequest();
    /// Lets the player share a replay with his clan. Null without a clan, or when such a window is on top already.
    static AddDescriptionDialog* ShowShareReplayMessage(std::shared_ptr<ChatMessageShareReplayInfoBase> replay);

    /// Fired with true when the player sends the text, and with false when he presses "cancel". Closing the window with
    /// the back key or a tap beside it fires nothing.
    Connectable<bool>& GetActionConnection() { return m_actionSignal; }

    void SetMaxMessageLength(int length) { m_editMessage->setMaxLength(length); }
    void SetLabels(const std::string& caption, const std::string& send, const std::string& cancel);
    /// Sets the text that stands in the box, and is sent, as long as the player writes nothing.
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
