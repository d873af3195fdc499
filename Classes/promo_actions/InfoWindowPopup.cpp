#include "promo_actions/InfoWindowPopup.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/InfoWindowsManager.h"

CCBLayer* InfoWindowPopup::CreatePopup() const
{
    if (CCBLayer* window = Sl::Get<InfoWindowsManager>()->RunNextAction())
        Dialogs().PushDialog(window, DialogAction::CloseAll, DialogManager::Normal);
    return nullptr; // it is an ordinary window from here on
}
