#include "dialogs/vorlaith/heroes/TavernHeroBoughtDialog.h"

#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"

#include <algorithm>

CCB_CLASS(TavernHeroBoughtDialog);

TavernHeroBoughtDialog* TavernHeroBoughtDialog::Show(int heroId)
{
    if (auto* shown = dynamic_cast<TavernHeroBoughtDialog*>(Dialogs().GetCurrentDialog()))
        return shown;
    auto* dialog = tavern::CreateWindow<TavernHeroBoughtDialog>();
    if (dialog)
        dialog->SetHero(heroId);
    return Dialogs().PushDialog(dialog);
}

void TavernHeroBoughtDialog::OnLoaded()
{
    m_labelHeader->setString(tr("T_HERO_HIRED_TITLE"));
    m_labelButton->setString(tr("T_OK"));
}

void TavernHeroBoughtDialog::SetHero(int heroId)
{
    const int level = std::max(Sl::Get<HeroManager>()->GetLevel(heroId), 1);
    m_labelLevel->setString(tr("T_LVL") + " " + std::to_string(level));
    m_labelHeroName->setString(TextFor("T_UNIT_", heroId));
    tavern::ShowHero(m_nodeForHeroPicture.GetNode(), heroId);
    m_stateNodeFrame->SetState(std::max(tavern::GetTier(heroId) - 1, 0));
}

void TavernHeroBoughtDialog::OnStarted()
{
    FillBackgound(m_spriteBackground.GetNode());
    tavern::Play(*m_stateNodeDialogOpen);
}

void TavernHeroBoughtDialog::OnOk()
{
    Close();
}
