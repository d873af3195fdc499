// What leads to relics and artefacts: news and perk tasks.
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

void ArtefactAction::DoAction()
{
    gui_action::Report("artefacts");
    RelicsMainDialog::ShowDialog(tab, true);
}
