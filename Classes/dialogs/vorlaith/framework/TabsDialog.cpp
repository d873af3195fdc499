/*
 * Runs a window's row of tabs and swaps its pages. BeforeAdded leads to UpdateTabs, which builds
 * the row and enables the active tab; that tab's callback, set by AddTab, calls SetTab, which puts
 * the page in place.
 */
#include "dialogs/vorlaith/framework/TabsDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/ccb/Layout.h"
#include "dialogs/vorlaith/widgets/touch/ButtonPopup.h"

// The class is abstract: a layout's node of its name is a plain layer.
static const CCBClass<engine::Layer> s_classTabsDialog("TabsDialog");

void TabsDialog::SetTabFileName(const std::string& layout, bool brownOutline)
{
    m_tabFileName = layout;
    m_brownLabelOutline = brownOutline;
}

void TabsDialog::BeforeAdded()
{
    CCBDialog::BeforeAdded();
    UpdateTabs();
}

void TabsDialog::UpdateTabs()
{
    if (!m_tabControl)
    {
        m_tabControl = TabControl::create();
        if (!m_tabFileName.empty())
            m_tabControl->SetTabFileName(m_tabFileName, m_brownLabelOutline);
        std::vector<TabItemInfo> tabs;
        CreateTabs(tabs);
        m_tabControl->SetItems(tabs);
        Layout::AddAndAlignInParent(m_nodeTabs.GetNode(), m_tabControl, {Layout::HAlign::Left, Layout::VAlign::Top});
    }
    m_tabControl->EnableItem(GetActiveTab());
}

void TabsDialog::RemoveTabs()
{
    m_nodeTabs->removeAllChildren();
    m_tabControl = nullptr;
}

void TabsDialog::AddTab(std::vector<TabItemInfo>& tabs, const std::string& caption, int tab)
{
    tabs.push_back({caption, tab, [this, tab] { SetTab(tab); }, {}});
}

void TabsDialog::SetTab(int tab)
{
    ButtonPopup::Remove();
    m_nodeContent->removeAllChildren(false); // pages go on with what they do when they come back
    // A tab seen for the first time gets a null entry here. As page is a reference, the new page
    // lands in the map, which keeps it alive while another one is shown.
    engine::RefPtr<engine::Node>& page = m_tabs[tab];
    if (!page)
        page = GetTab(tab);
    if (page)
        m_nodeContent->addChild(page.get());
}
