#include "dialogs/vorlaith/home/HomeGuiInterface.h"

#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "game_logic/controller/GameController.h"

HomeGuiInterface* HomeGuiInterface::GetInterface()
{
    GuiLayerBase* gui = gc()->GetDialogManager()->GetActiveGui();
    return gui ? gui->GetHomeGui() : nullptr;
}
