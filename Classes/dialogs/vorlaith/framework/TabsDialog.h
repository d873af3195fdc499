#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/framework/TabControl.h"

#include <map>

/// The base of windows with a row of tabs and a page for each. Pages are made when they are first shown, and kept.
class TabsDialog : public CCBDialog
{
public:
    /// Shows a tab's page. `TabControl` calls it; other code enables the tab.
    virtual void SetTab(int tab);
    /// Sets the tabs' layout, and whether their captions have a brown outline. To be called before the window is shown.
    void SetTabFileName(const std::string& layout, bool brownOutline);

protected:
    /// Lists the tabs, with AddTab.
    virtual void CreateTabs(std::vector<TabItemInfo>& tabs) = 0;
    /// Makes the page of a tab; null leaves it empty, and is asked again next time.
    virtual engine::Node* GetTab(int tab) = 0;
    /// The tab that is active when the window is shown.
    virtual int GetActiveTab() const { return 0; }

    void AddTab(std::vector<TabItemInfo>& tabs, const std::string& caption, int tab);
    /// Makes the row when there is none, and enables the active tab.
    virtual void UpdateTabs();
    /// Removes the row of tabs; the next UpdateTabs makes it anew. The pages stay.
    void RemoveTabs();
    TabControl* GetTabControl() const { return m_tabControl; }

    void BeforeAdded() override;

private:
    CCB_MEMBER(engine::Node, m_nodeTabs);
    CCB_MEMBER(engine::Node, m_nodeContent);

    TabControl* m_tabControl = nullptr; // stands in m_nodeTabs
    std::map<int, engine::RefPtr<engine::Node>> m_tabs;
    std::string m_tabFileName;
    bool m_brownLabelOutline = false;
};
