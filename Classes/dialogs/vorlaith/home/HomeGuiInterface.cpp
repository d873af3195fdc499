/*
 * Finds the home screen's interface by asking the active GUI layer for it, and tells the player
 * what he still lacks. Without a layer, or on one that returns none, GetInterface gives null, so
 * callers have to check the result first.
 */
#include "dialogs/vorlaith/home/HomeGuiInterface.h"

#include "common/utils/Logger.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/system/Question.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"

HomeGuiInterface* HomeGuiInterface::GetInterface()
{
    GuiLayerBase* gui = gc()->GetDialogManager()->GetActiveGui();
    return gui ? gui->GetHomeGui() : nullptr;
}

void HomeGuiInterface::ShowRequireDialog(const std::string& message)
{
    LoggerDoLog(ILogger::Info, "Dialogs", "HomeGuiInterface::ShowRequireDialog");
    Tell(message);
}

void HomeGuiInterface::ShowRequireTrapCatalystDialog()
{
    Tell(tr("T_NOT_ENOUGH_CAT_TITLE"), tr("T_NOT_ENOUGH_CAT_WAIT"));
}
