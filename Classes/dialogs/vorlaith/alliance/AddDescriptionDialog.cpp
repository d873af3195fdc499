/*
 * Runs a window with one text box and hands the text to a callback. Each Show method first checks
 * that the player may use it, then gets a window from Create, sets its callbacks and pushes it
 * last. The setters write to the edit box that OnLoaded makes, so they may be called only after
 * loading. GetMessage decides what counts as the text, both for the box and for sending.
 */
#include "dialogs/vorlaith/alliance/AddDescriptionDialog.h"

#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/alliance/ClanHelpManager.h"
#include "game_logic/chat/ChatManager.h"
#include "game_logic/chat/ChatMessageShareReplayInfo.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

CCB_CLASS(AddDescriptionDialog);

namespace
{
constexpr engine::Color4B c_placeholderColor{0, 0, 25, 56};

const char* BattleTypeOf(const ChatMessageShareReplayInfoBase& replay)
{
    switch (replay.GetMessageType())
    {
    // The message type vouches for the cast: a PvpReplay has to be a
    // ChatMessageShareReplayInfoPvp.
    case ChatMessageInfo::PvpReplay:
        return static_cast<const ChatMessageShareReplayInfoPvp&>(replay).isAttack ? "pvpAttack" : "pvpDefence";
    case ChatMessageInfo::BastionReplay:
        return "citadel";
    case ChatMessageInfo::CrusadeReplay:
        return "crusade";
    default:
        return "unknown";
    }
}

void Report(const ChatMessageShareReplayInfoBase& replay, const char* action)
{
    gc()->GetStatManager()->Event(
        "replayShare", {{"battleType", BattleTypeOf(replay)}, {"action", action}, {"replayId", replay.battleId}});
}
} // namespace

// Readies the window but does not show it: the caller still has to push it.
AddDescriptionDialog* AddDescriptionDialog::Create(const std::string& caption, const std::string& placeholder)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<AddDescriptionDialog>("add_description_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetMaxMessageLength(Alliance().GetAllianceMessageLength());
    dialog->SetLabels(caption, tr("T_SEND"), tr("T_CANCEL"));
    dialog->SetPlaceholder(placeholder);
    return dialog;
}

AddDescriptionDialog* AddDescriptionDialog::ShowClanHelpRequest()
{
    if (ClanHelp().IsRequestCdActive())
        return nullptr;
    const std::string plea = tr("T_ALLIANCE_TROOPSREQUEST_DEFAULT_TEXT");
    AddDescriptionDialog* dialog = Create(tr("T_REQUEST_CLAN_HELP"), plea);
    if (!dialog)
        return nullptr;
    // The plea is the default text as well as the placeholder, so pressing "send" at once sends
    // the plea.
    dialog->SetDefaultMessage(plea);
    dialog->SetSendCallback([](const std::string& text) { ClanHelp().RpcSendRequest(text, false); });
    return Dialogs().PushDialog(dialog);
}

AddDescriptionDialog* AddDescriptionDialog::ShowShareReplayMessage(
    std::shared_ptr<ChatMessageShareReplayInfoBase> replay)
{
    if (!gc()->GetGameInfo().IsInClan())
        return nullptr;
    AddDescriptionDialog* dialog = Create(tr("T_SHARE_REPLAY_TITLE"), tr("T_SHARE_REPLAY_PLACEHOLDER"));
    if (!dialog)
        return nullptr;
    Report(*replay, "open");
    // Both callbacks hold the shared pointer, which keeps the replay alive while the window is
    // open.
    dialog->SetSendCallback([replay](const std::string& comment) {
        Report(*replay, "click");
        Sl::Get<ChatManager>()->AddShareReplayMessage(replay, comment);
    });
    // Runs from OnCancel, so closing the window in another way reports no "close".
    dialog->SetCancelCallback([replay] { Report(*replay, "close"); });
    return Dialogs().PushDialog(dialog);
}

void AddDescriptionDialog::OnLoaded()
{
    m_labelMessage->setString("");
    m_editMessage = CreateEditBox(m_spriteMessageBox.GetNode(), m_labelMessage.GetNode(), 0);
    // Starts from the box's own style, so the placeholder differs from it in colour alone.
    engine::EditBox::Style faint = m_editMessage->style();
    faint.color = c_placeholderColor;
    m_editMessage->setPlaceholderStyle(faint);
    m_editMessage->setDelegate(this);
}

void AddDescriptionDialog::SetLabels(const std::string& caption, const std::string& send, const std::string& cancel)
{
    UpdateLabel(m_labelCaption, caption);
    UpdateLabel(m_labelSend, send);
    UpdateLabel(m_labelCancel, cancel);
}

// Text that is in the box already stays; the default fills an empty box.
void AddDescriptionDialog::SetDefaultMessage(const std::string& text)
{
    m_defaultMessage = text;
    m_editMessage->setText(GetMessage());
}

std::string AddDescriptionDialog::GetMessage() const
{
    return m_editMessage->text().empty() ? m_defaultMessage : m_editMessage->text();
}

// Clears the default so that the player need not delete it. Text of his own stays for further
// editing.
void AddDescriptionDialog::editBoxEditingDidBegin(engine::EditBox* box)
{
    if (box->text() == m_defaultMessage)
        box->setText("");
}

// Puts the default back when the box was left empty, so the player sees what would be sent.
void AddDescriptionDialog::editBoxEditingDidEnd(engine::EditBox* box)
{
    box->setText(GetMessage());
}

// Close comes last because the callback and the signal belong to the window, which closing may
// free.
void AddDescriptionDialog::OnSend()
{
    if (m_sendCallback)
        m_sendCallback(GetMessage());
    m_actionSignal.Call(true);
    Close();
}

void AddDescriptionDialog::OnCancel()
{
    if (m_cancelCallback)
        m_cancelCallback();
    m_actionSignal.Call(false);
    Close();
}
