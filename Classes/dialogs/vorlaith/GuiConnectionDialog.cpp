/*
 * Sets its text once on loading and starts out hidden; after that SetShown switches it on and off.
 */
#include "dialogs/vorlaith/GuiConnectionDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/LabelUtils.h"
#include "utils/Localization.h"

CCB_CLASS(GuiConnectionDialog);

void GuiConnectionDialog::OnLoaded()
{
    UpdateLabel(m_connectionLabel, tr("T_CONNECTION_BAD"));
    setVisible(false);
}

void GuiConnectionDialog::SetShown(bool shown)
{
    setVisible(shown);
}
