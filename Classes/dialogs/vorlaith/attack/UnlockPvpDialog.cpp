/*
 * Sets up an adviser with a text and one button; a click on it closes this window and opens the
 * choice of battles, with a source of its own for analytics.
 */
#include "dialogs/vorlaith/attack/UnlockPvpDialog.h"

#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "utils/Localization.h"

CCB_CLASS(UnlockPvpDialog);

UnlockPvpDialog* UnlockPvpDialog::Create()
{
    return Dialogs().Create<UnlockPvpDialog>("unlock_pvp_dialog.ccbi");
}

void UnlockPvpDialog::OnLoaded()
{
    m_adviser->SetLockScreen(true);
    m_adviser->SetAdviser(tutor::AdviserDialog::Image::WizardSmile);
    m_adviser->SetButtonLabel(tr("T_SHOW"));
    m_adviser->SetText(tr("T_UNLOCK_PVP_ADVISE"));
    // The connection is held as a member, so it ends with this window.
    m_clicked = m_adviser->GetAdviserButtonClickedSignal().Connect([this] { OnButton(); });
}

void UnlockPvpDialog::OnAdded()
{
    SetIsDialog();
    m_adviser->RefreshBackground();
}

void UnlockPvpDialog::OnButton()
{
    Close();
    PvpPveDialog::ShowDialog("Pvp adviser");
}
