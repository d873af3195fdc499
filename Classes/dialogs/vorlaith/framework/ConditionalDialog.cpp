#include "dialogs/vorlaith/framework/ConditionalDialog.h"

#include "game_logic/controller/GameController.h"
#include "game_logic/loading/LoadingManager.h"

bool ConditionalDialog::Execute()
{
    if (LoadingManager* loading = gc() ? gc()->GetLoadingManager() : nullptr)
    {
        if (!loading->GetLocalesLoaded())
            return false;
        loading->LoadErrorTextures(); // the window may tell why loading has failed
    }
    m_dialog = m_make();
    if (!m_dialog || Dialogs().PushDialog(m_dialog.get(), m_dialogAction, m_dialogPriority))
        return true;
    m_dialog.reset(); // another window waits to be shown: try again
    return false;
}
