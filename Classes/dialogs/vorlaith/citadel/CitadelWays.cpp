// What leads to the citadel: news, perk tasks, and the end of a battle against it.
#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

void CitadelAction::DoAction()
{
    gui_action::Report("citadel");
    CitadelDialog::ShowDialog();
}
