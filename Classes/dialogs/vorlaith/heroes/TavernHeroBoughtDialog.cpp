#include "dialogs/vorlaith/heroes/TavernHeroBoughtDialog.h"

#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "game_logic/heroes/HeroManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

CCB_CLASS(TavernHeroBoughtDialog);

TavernHeroBoughtDialog* TavernHeroBoughtDialog::Show(int heroId)
{
    if (auto* shown = dynamic_cast<TavernHeroBoughtDialog*>(Dialogs().GetCurrentDialog()))
        return shown;
    return Dialogs().PushDialog(Create(heroId));
}

TavernHeroBoughtDialog* TavernHeroBoughtDialog::Create(int heroId)
{
    auto* dialog = tavern::CreateWindow<TavernHeroBoughtDialog>();
    if (dialog)
        dialog->SetHero(heroId);
    return dialog;
}

void TavernHeroBoughtDialog::ShowSoon(int heroId)
{
    class Popup final : public DialogPopup
    {
    public:
        explicit Popup(int hero) : m_heroId(hero) {}
        CCBLayer* CreatePopup() const override { return Create(m_heroId); }
        int GetPriority() const override { return DialogManager::Normal; }

    private:
        int m_heroId;
    };
    Dialogs().PushPopup(std::make_shared<Popup>(heroId));
}

void TavernHeroBoughtDialog::OnLoaded()
{
    m_labelHeader->setString(tr("T_HERO_HIRED_TITLE"));
    m_labelButton->setString(tr("T_OK"));
}

void TavernHeroBoughtDialog::SetHero(int heroId)
{
    const int level = std::max(Heroes().GetLevel(heroId), 1);
    m_labelLevel->setString(FormatLevel(level));
    m_labelHeroName->setString(TextFor("T_UNIT_", heroId));
    tavern::ShowHero(m_nodeForHeroPicture.GetNode(), heroId);
    m_stateNodeFrame->SetState(std::max(tavern::GetTier(heroId) - 1, 0));
}

void TavernHeroBoughtDialog::OnStarted()
{
    tavern::Play(*m_stateNodeDialogOpen);
}

void TavernHeroBoughtDialog::OnOk()
{
    Close();
}
