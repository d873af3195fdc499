/*
 * Picks the tabs of the clan window by two facts: whether the player counts as a member, and
 * whether he may answer requests to join. UpdateTabs notes the first and CreateTabs the second, as
 * they stand when the tabs are made. OnClanChanged compares these notes with the present and
 * closes the window or makes the tabs anew. The badge is a child of a tab, so its pointer is
 * cleared wherever the tabs are removed.
 */
#include "dialogs/vorlaith/alliance/ClanDialog.h"

#include "dialogs/vorlaith/alliance/ClanInfoDialog.h"
#include "dialogs/vorlaith/alliance/ClanRequestsTab.h"
#include "dialogs/vorlaith/alliance/ClanSearch.h"
#include "dialogs/vorlaith/alliance/ClanSettingsDialog.h"
#include "dialogs/vorlaith/alliance/DailyMissionsDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/GameController.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

CCB_CLASS(ClanDialog);

namespace
{
/// Founding one, or coming into one, counts too.
bool IsMember()
{
    return gc()->GetGameInfo().IsInClan() || Alliance().IsClanLocked();
}

bool AnswersRequests()
{
    return Alliance().DoesMemberHasAccess(AllianceManager::RoleAction::InviteMember);
}
} // namespace

ClanDialog* ClanDialog::ShowDialog(Tabs tab)
{
    auto* dialog = Dialogs().CreateUnlessCurrent<ClanDialog>("tabs_dialog.ccbi");
    if (!dialog)
        return nullptr;
    // No more than a wish: GetActiveTab swaps it for another tab when it does not suit the player.
    dialog->m_tab = tab;
    dialog->SetTabFileName("tab_item_clan.ccbi", true);
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void ClanDialog::ReportTab(const std::string& name)
{
    gc()->GetStatManager()->Event("ClanDialog", {{"action", "select_tab"}, {"tab_name", name}});
}

void ClanDialog::OnLoaded()
{
    AllianceManager& alliance = Alliance();
    m_clanChanged = alliance.GetClanChangedConnection().Connect([this] { OnClanChanged(); });
    // The signal's arguments are not needed, as OnClanChanged asks for the player's present rights
    // itself.
    m_roleChanged = alliance.GetMemberRoleChangedSignal().Connect([this](const std::string&, int) { OnClanChanged(); });
}

/// Closes the window, or makes its tabs anew, when they no longer suit the player.
void ClanDialog::OnClanChanged()
{
    // The signals may come before there are tabs, and then there is nothing to compare.
    if (!GetTabControl())
        return;
    if (IsMember() != m_isMember)
        return Close();
    if (!m_isMember || AnswersRequests() == m_answersRequests)
        return;
    RemoveTabs();
    m_badge = nullptr;
    // Members always have this tab, whereas the requests' tab goes when the right to answer is
    // lost.
    m_tab = Own;
    UpdateTabs();
}

void ClanDialog::UpdateTabs()
{
    if (GetTabControl() && m_isMember != IsMember())
    {
        RemoveTabs();
        m_badge = nullptr;
    }
    // Must be set before the base makes the tabs, because CreateTabs and GetActiveTab read it.
    m_isMember = IsMember();
    TabsDialog::UpdateTabs();
}

// An outsider gets the search and, outside the tutorial, the founding of a clan. A member gets the
// search and his own clan, the quests if there is a home GUI, and the requests if he may answer
// them.
void ClanDialog::CreateTabs(std::vector<TabItemInfo>& tabs)
{
    AddTab(tabs, tr("T_SEARCH_ALLIANCE"), Search);
    if (!m_isMember)
    {
        if (!tutor::Enabled())
            AddTab(tabs, tr("T_MAKE_ALLIANCE"), Create);
        return;
    }
    AddTab(tabs, tr("T_SELF_ALLIANCE"), Own);
    if (HomeGuiInterface::GetInterface())
        AddTab(tabs, tr("T_CLAN_QUEST_TAB"), Quests);
    m_answersRequests = AnswersRequests();
    if (!m_answersRequests)
        return;
    AddTab(tabs, tr("T_ALLIANCE_INVITATION_REQUESTS"), Requests);
    // Connected before the sync, so that even an answer that comes at once is counted.
    m_requestsChanged = Alliance().GetRequestsSignal().Connect([this] { ShowRequestsCount(); });
    Alliance().SyncAllianceRequests();
}

// Maps the wished tab to one that fits. A member who asks for Create gets Own; an outsider who
// asks for Quests gets Create, and with Auto the search.
int ClanDialog::GetActiveTab() const
{
    if (m_isMember)
        return m_tab == Auto || m_tab == Create ? Own : m_tab;
    if (m_tab == Auto)
        return Search;
    return m_tab == Own || m_tab == Quests ? Create : m_tab;
}

engine::Node* ClanDialog::GetTab(int tab)
{
    switch (tab)
    {
    case Search:
        return Dialogs().Create<ClanSearch>("clan_search.ccbi");
    case Create:
        return Dialogs().Create<ClanSettingsDialog>("clan_settings_dialog.ccbi");
    case Own:
        return Dialogs().Create<ClanInfoDialog>("clan_info_dialog.ccbi");
    case Requests:
        return Dialogs().Create<ClanRequestsTab>("clan_requests_tab.ccbi");
    case Quests:
        return DailyMissionsDialog::CreateDialog();
    default:
        return nullptr;
    }
}

// The badge is made at the first count above 0 and then kept: with counts of 0, 3 and 0 it appears
// at 3 and is handed the last 0 too.
void ClanDialog::ShowRequestsCount()
{
    TabItem* tab = AnswersRequests() ? GetTabControl()->GetTabItemByTag(Requests) : nullptr;
    if (!tab)
        return;
    const auto count = int(Alliance().GetAllianceRequestMap().size());
    if (!m_badge && count > 0)
    {
        m_badge = NewItemsPopup::Create();
        if (m_badge)
            Layout::AddAndPositionInParent(tab, m_badge, {0.94f, 0.82f}, {0.5f, 0.5f});
    }
    if (m_badge)
        m_badge->SetNumber(count);
}
