// What leads to relics and artefacts: news and perk tasks.
#include "game_logic/perks/GuiActionKinds.h"
#include "game_logic/perks/GuiActionTools.h"

void ArtefactAction::DoAction()
{
    gui_action::Report("artefacts");
    // TODO(RelicsMainDialog): ShowDialog(tab, true).
}
