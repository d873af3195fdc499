/*
 * Links the info windows to the popup queue. The manager's callback pushes an InfoWindowPopup, and
 * when its turn comes, CreatePopup takes the next window from the manager and pushes it as a
 * dialog.
 */
#include "promo_actions/InfoWindowPopup.h"

#include "common/ccb/CCBElement.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/controller/Wiring.h"
#include "promo_actions/InfoWindowAction.h"

CCBLayer* InfoWindowPopup::CreatePopup() const
{
    // With no window to show, the open dialogs are left alone.
    if (CCBLayer* window = Sl::Get<InfoWindowsManager>()->RunNextAction())
        Dialogs().PushDialog(window, DialogAction::CloseAll, DialogManager::Normal);
    return nullptr; // it is an ordinary window from here on
}

GAME_MANAGER_MADE_BY(InfoWindowsManager, [] {
    DialogManager* dialogs = gc()->GetDialogManager();
    return std::make_shared<InfoWindowsManager>(InfoWindowAction::FromJson,
                                                [dialogs] { dialogs->PushPopup(std::make_shared<InfoWindowPopup>()); });
});
