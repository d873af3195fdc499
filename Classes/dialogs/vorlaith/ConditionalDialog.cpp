#include "dialogs/vorlaith/ConditionalDialog.h"

#include "utils/Localization.h"

bool ConditionalDialog::Execute()
{
    if (!Localization::Current())
        return false;
    m_dialog = m_make();
    if (!m_dialog || Dialogs().PushDialog(m_dialog.get(), m_dialogAction, m_dialogPriority))
        return true;
    m_dialog.reset(); // another window waits to be shown: try again
    return false;
}
