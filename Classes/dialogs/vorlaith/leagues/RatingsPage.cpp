/*
 * Shared groundwork for the pages of the ratings window. A page acts through its owner, the
 * dialog: button handlers report to the dialog's statistics first and then ask it for the next
 * page, while leaving a page is reported as well. A tap on another player's row opens a popup
 * whose choices go through the same dialog.
 */
#include "dialogs/vorlaith/leagues/RatingsPage.h"

#include "common/utils/Assert.h"
#include "dialogs/vorlaith/attack/PvpPveDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/leagues/LeagueInfoPages.h"
#include "dialogs/vorlaith/leagues/RatingsDialog.h"
#include "dialogs/vorlaith/perks/PerksDialog.h"
#include "dialogs/vorlaith/system/Question.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/BattleDialogShowModeManager.h"

using engine::Vec2;

void RatingsPage::OnRemoved()
{
    // The popup's buttons hold a pointer to this page, so the popup must not outlast it.
    ButtonPopup::Remove();
    if (QX_ASSERT(m_owner != nullptr, "owner not set"))
        m_owner->SetStatAction("removed", name());
}

bool RatingsPage::Pressed(const char* button)
{
    if (m_owner)
        m_owner->SetStatAction("pressed", button);
    return m_owner != nullptr;
}

void RatingsPage::ShowLadder()
{
    if (Pressed("buttonInfo"))
        m_owner->SetPage(Dialogs().Create<RatingsPageLeaguesLadder>("ratings_page_leagues_ladder.ccbi"));
}

void RatingsPage::ShowLegendaryRules()
{
    if (Pressed("buttonInfo"))
        m_owner->SetPage(Dialogs().Create<RatingsPageLegendaryInfo>("ratings_page_legendary_info.ccbi"));
}

void RatingsPage::GoToArena()
{
    if (!Pressed("buttonToArena"))
        return;
    // It holds its own copy of the page's name and no pointer to the page, because it may run
    // later, from the question's button.
    const auto choose = [source = name()] { PvpPveDialog::ShowDialog(source); };
    if (BattleDialogMode().IsPvpUnlocked())
        return choose();
    Question{.title = tr("T_UNLOCK_REVENGE_TITLE"),
             .message = tr("T_UNLOCK_TEXT_PVP"),
             .yes = tr("T_TO_BATTLE"),
             .onYes = choose}
        .Ask();
}

void RatingsPage::ShowPlayerPopup(const engine::Node& row, const std::string& userId, const std::string& playerName)
{
    const auto visit = [this, userId] {
        m_owner->OnPopupButton("popupButtonVisit");
        m_owner->VisitPlayer(userId);
        ButtonPopup::Remove();
    };
    const auto compare = [this, userId, playerName] {
        m_owner->OnPopupButton("popupButtonPerks");
        PerksDialog::ShowCompareDialog(name(), playerName, userId, nullptr);
        ButtonPopup::Remove();
    };
    ButtonPopup* popup = ButtonPopup::Create(
        {{ButtonPopup::GlamBrown, tr("M_VISIT"), visit}, {ButtonPopup::GlamBrown, tr("T_PERK_BONUS"), compare}});
    if (!popup)
        return;
    // The row's middle goes through world coordinates into those of the page, because the popup
    // becomes a child of the page and not of the row.
    popup->setPosition(toNode(row.toWorld(Vec2(row.contentSize()) / 2)));
    addChild(popup);
}
