#pragma once

#include "common/utils/Signals.h"
#include "dialogs/vorlaith/framework/TabsDialog.h"

class NewItemsPopup;

/// All about clans: finding or founding one, and the player's own with its members, its daily quest and those who ask
/// to join. Which tabs there are depends on whether he is in one, and on what his role allows.
class ClanDialog final : public TabsDialog
{
public:
    enum Tabs : int
    {
        Search,
        Create,
        Own,
        Quests,
        Requests,
        Auto // the own clan, or the search for one
    };

    /// Null when it is the current window already.
    static ClanDialog* ShowDialog(Tabs tab);
    /// Sets the tab that is open at first. To be called before the window is on screen.
    void SetDefaultTab(Tabs tab) { m_tab = tab; }

    /// Tells analytics which page is on show.
    static void ReportTab(const std::string& name);

private:
    void OnLoaded() override;
    void OnClanChanged();
    void CreateTabs(std::vector<TabItemInfo>& tabs) override;
    engine::Node* GetTab(int tab) override;
    int GetActiveTab() const override;
    void UpdateTabs() override;
    void ShowRequestsCount();

    bool m_isMember = false; // when the tabs were made, like the next
    bool m_answersRequests = false;
    Tabs m_tab = Auto;
    NewItemsPopup* m_badge = nullptr; // a child of the requests' tab
    ScopedConnection m_requestsChanged;
    ScopedConnection m_clanChanged;
    ScopedConnection m_roleChanged;
};
