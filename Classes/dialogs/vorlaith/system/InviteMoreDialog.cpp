/*
 * Builds the invitation panel and sets its title, but only while UniqueLinkDialog is enabled;
 * otherwise, or when the layout gives no panel, create returns null.
 */
#include "dialogs/vorlaith/system/InviteMoreDialog.h"

#include "common/ccb/CCBClass.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/UniqueLinkDialog.h"

CCB_CLASS(InviteMoreDialog);

InviteMoreDialog* InviteMoreDialog::create(const std::string& title)
{
    auto* dialog =
        UniqueLinkDialog::IsEnabled() ? Dialogs().Create<InviteMoreDialog>("invite_more_dialog.ccbi") : nullptr;
    if (dialog)
        dialog->m_labelTitle->setString(title);
    return dialog;
}
