/*
 * Shows why the connection is gone and runs the caller's callback when the player confirms. Both
 * factories build the same layout, but only CreateForReason sets a priority of its own. The button
 * caption starts as "retry" and becomes "OK" once SetData supplies a message. OnOk, which the back
 * key calls too, runs the callback, disables the button and closes.
 */
#include "dialogs/vorlaith/system/DisconnectedDialog.h"

#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/controller/DisconnectedReason.h"
#include "utils/Localization.h"

CCB_CLASS(DisconnectedDialog);

using GameControllerType::DisconnectedReason;

namespace
{
constexpr int c_priority = -80000; // before everything else

const char* MessageKey(DisconnectedReason reason)
{
    switch (reason)
    {
    case DisconnectedReason::ServerMaintenance:
        return "M_SERVER_MAINTENANCE";
    case DisconnectedReason::ConnectionFailed:
        return "M_NETWORK_ERROR";
    case DisconnectedReason::WrongSession:
        return "T_ERROR_OTHER_ACTIVE_SESSION_EXISTS";
    }
    // Reached by reasons without a text here. CreateForReason then skips SetData and keeps the
    // layout's message and the "retry" caption.
    return nullptr;
}
} // namespace

DisconnectedDialog* DisconnectedDialog::CreateForReason(DisconnectedReason reason)
{
    auto* dialog = Dialogs().Create<DisconnectedDialog>("disconnected_dialog.ccbi");
    if (!dialog)
        return nullptr;
    if (const char* key = MessageKey(reason))
        dialog->SetData(tr(key), tr("T_OK"));
    dialog->SetManualPriority(c_priority);
    return dialog;
}

DisconnectedDialog* DisconnectedDialog::CreateForMessage(const std::string& message)
{
    auto* dialog = Dialogs().Create<DisconnectedDialog>("disconnected_dialog.ccbi");
    if (dialog)
        dialog->SetData(message, tr("T_OK"));
    return dialog;
}

void DisconnectedDialog::SetData(const std::string& message, const std::string& caption)
{
    SetMessage(message);
    UpdateLabel(m_closeLabel, caption);
}

void DisconnectedDialog::SetMessage(const std::string& text)
{
    UpdateLabel(m_messageLabel, text);
}

void DisconnectedDialog::OnLoaded()
{
    UpdateLabel(m_closeLabel, tr("M_RETRY"));
}

void DisconnectedDialog::AddTouchDelegate()
{
    // Read only when the delegate is added, so a later SetCloseOnTap has no effect on it.
    if (m_closesOnTap)
        AddDelegateWithCloseWide();
    else
        AddTargetedDelegate(this);
}

void DisconnectedDialog::OnOk()
{
    LoggerDoLog(ILogger::Info, "Dialogs", "DisconnectedDialog::OnOk");
    // The back key doesn't go through the button, so its state is checked here. Once it is
    // disabled below, further calls do nothing.
    if (!m_closeButton->isEnabled())
        return;
    // The callback runs before Close and must leave the window alive, as the button is used
    // afterwards. Without one the window still closes.
    if (m_callback)
        m_callback();
    else
        LoggerDoLog(ILogger::Warning, "Dialogs", "DisconnectedDialog::OnOk, no callback!");
    renderGrey(m_closeButton.GetNode());
    m_closeButton->setEnabled(false);
    Close();
}
