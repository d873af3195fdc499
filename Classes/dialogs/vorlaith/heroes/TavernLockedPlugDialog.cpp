/*
 * Runs the window that names the castle level the tavern needs and shows a few heroes as a
 * foretaste. Opening, the press of the button and closing are reported as actions of one
 * statistics event. The button leads on to the castle's upgrade window and closes this one.
 */
#include "dialogs/vorlaith/heroes/TavernLockedPlugDialog.h"

#include "dialogs/vorlaith/upgrade/UpgradeDialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"
#include "utils/TextValues.h"

CCB_CLASS(TavernLockedPlugDialog);

namespace
{
void Report(const char* action)
{
    gc()->GetStatManager()->Event("TavernLock", {{"action", action}});
}
} // namespace

void TavernLockedPlugDialog::Show()
{
    // Reported only when the window has really been pushed, so a refused one leaves no "open".
    if (Dialogs().PushDialog(tavern::CreateWindow<TavernLockedPlugDialog>()))
        Report("open");
}

void TavernLockedPlugDialog::OnLoaded()
{
    tavern::ShowHero(m_nodeForHero71.GetNode(), 71);
    tavern::ShowHero(m_nodeForHero14.GetNode(), 14);
    tavern::ShowHero(m_nodeForHero16.GetNode(), 16);
    tavern::ShowHero(m_nodeForHero11.GetNode(), 11);
    tavern::ShowHero(m_nodeForHero92.GetNode(), 92);

    // Comes from the building table, so the title follows the game's data.
    const int level = BuildingTable().GetTavernUnlockTHLevel();
    m_labelTitle->setString(tr("T_HEROES_LOCKED_TITLE", level));
    m_labelDescription->setString(tr("T_HEROES_LOCKED_DESCRIPTION"));
    m_labelUpgrade->setString(tr("T_UPGRADE_HQ"));
}

void TavernLockedPlugDialog::OnStarted()
{
    FillBackgound(m_spriteBg.GetNode());
    tavern::Play(*m_stateNodeOpen);
}

void TavernLockedPlugDialog::OnUpgrade()
{
    const GameBuilding* castle = GameBuildingHelpers::GetCastle();
    // Without a castle the press does nothing: no report, and the window stays.
    if (!castle)
        return;
    Report("upgrade");
    UpgradeDialog::ShowUpgradeDialog(castle, DialogAction::None);
    Close();
}

void TavernLockedPlugDialog::OnCloseInternal()
{
    Report("close");
}
