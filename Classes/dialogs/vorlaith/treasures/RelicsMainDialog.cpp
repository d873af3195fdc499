/*
 * Shows one of three pages under a row of tabs, and reports opening, closing and switching to the
 * statistics. ActivateTab is the single way to change the page, whether the call comes from
 * loading, a touch or ShowDialog. A relic that is asked for before the window is on screen waits
 * in m_pendingRelic. OnAdded takes it from there and opens its window after a short delay.
 */
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"

#include "common/ccb/Layout.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/treasures/ArtefactFilterTab.h"
#include "dialogs/vorlaith/treasures/RelicsPageChests.h"
#include "dialogs/vorlaith/treasures/RelicsPageRelics.h"
#include "engine/scene/Director.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>

CCB_CLASS(RelicsMainDialog);

namespace
{
// In the order of Tab, because ShowDialog turns a place in this list into a tab: "chests" is at 1,
// which is Chests.
constexpr const char* c_tabNames[] = {"relics", "chests", "artefacts"};
constexpr float c_openDelay = 0.8f;

void Report(const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event("RelicsDialog", parameters);
}
} // namespace

RelicsMainDialog* RelicsMainDialog::ShowDialog(const std::string& tab, bool keepOpenDialogs)
{
    if (!HomeGuiInterface::GetInterface())
        return nullptr;
    // A window that is already in front is used again, so the player keeps its pages and its place
    // in them.
    auto* open = dynamic_cast<RelicsMainDialog*>(Dialogs().GetCurrentDialog());
    auto* dialog = open ? open : Dialogs().Create<RelicsMainDialog>("relics_main_dialog.ccbi");
    if (!dialog)
        return nullptr;
    if (const auto* name = std::ranges::find(c_tabNames, tab); name != std::end(c_tabNames))
        dialog->ActivateTab(Tab(name - c_tabNames));
    // The open window is already with the manager and must not be pushed a second time.
    if (open)
        return open;
    return Dialogs().PushDialog(dialog, keepOpenDialogs ? DialogAction::None : DialogAction::CloseCurrent);
}

void RelicsMainDialog::OnLoaded()
{
    ActivateTab(Relics);
    const LabelConfig look(c_labelOutlineColorBrown);
    for (const auto* label : {&m_labelInactiveTab1, &m_labelActiveTab1})
        UpdateLabel(*label, tr("T_RELICS"), look);
    for (const auto* label : {&m_labelInactiveTab2, &m_labelActiveTab2})
        UpdateLabel(*label, tr("T_CHESTS"), look);
    for (const auto* label : {&m_labelInactiveTab3, &m_labelActiveTab3})
        UpdateLabel(*label, tr("T_ARTIFACTS"), look);
    // The colons are needed: inside this class the plain name means the tab, not the function.
    m_nodeNewArtMark->setVisible(::Artefacts().IsArtefactMarker());
}

void RelicsMainDialog::OnAdded()
{
    Report({{"action", "open"}});
    // Leaves c_nothingPending behind, which from now on tells ScrollToItem that the window is on
    // screen.
    if (const int relic = std::exchange(m_pendingRelic, c_nothingPending); relic > 0)
        OpenInfo(relic);
}

void RelicsMainDialog::OnCloseInternal()
{
    Report({{"action", "close"}});
}

/// While a relic is being raised its page stays, so that the player sees what comes of it.
void RelicsMainDialog::ActivateTab(Tab tab)
{
    // The first tab passes even during an upgrade, or else the window would come up without a
    // page.
    if (tab == m_activeTab || (m_activeTab != NoTab && ::Artefacts().IsUpgradeInProgress()))
        return;
    m_nodeForCreateDialog->removeAllChildren();
    // Without cleanup, so that the old page keeps its actions and timers. It stays alive because
    // m_pages holds a reference to it.
    m_nodeForPages->removeAllChildren(false);
    m_activeTab = tab;
    ShowTab(tab);
    // A page that couldn't be made stays null here, and is tried again the next time its tab is
    // opened.
    if (!m_pages[size_t(tab)])
        m_pages[size_t(tab)] = CreatePage(tab);
    if (engine::Node* page = m_pages[size_t(tab)].get())
        m_nodeForPages->addChild(page);

    static constexpr const char* c_pageNames[] = {"Relics", "Chests", "Artefacts"};
    if (tab == Relics)
        ::Artefacts().SetRelicPageShown();
    else if (tab == Artefacts)
    {
        ::Artefacts().SetArtefactPageShown();
        // The mark is read from the manager once, in OnLoaded, so it has to be put out by hand.
        m_nodeNewArtMark->setVisible(false);
    }
    Report({{"action", "switch"}, {"page", c_pageNames[tab]}});
}

// Gives null when the page can't be loaded; ActivateTab then leaves the area empty.
engine::Node* RelicsMainDialog::CreatePage(Tab tab)
{
    if (tab == Artefacts)
    {
        // A model is laid out for the whole screen, and loaded to its place there.
        const engine::Size visible = engine::Director::instance().visibleSize();
        ArtefactFilterTab* page = ArtefactFilterTab::CreateTab();
        // Turns the top middle of the screen into the coordinates of the page area: for a visible
        // size of 1000 by 600 that is the point (500, 600).
        if (page)
            page->setPosition(m_nodeForPages->toNode({visible.width / 2, visible.height}));
        return page;
    }
    engine::Node* page = tab == Relics
                             ? static_cast<engine::Node*>(Dialogs().Create<RelicsPageRelics>("relics_page_relics.ccbi"))
                             : Dialogs().Create<RelicsPageChests>("relics_page_chests.ccbi");
    if (page)
        Layout::CenterInArea(page, m_nodeForPages->contentSize());
    return page;
}

void RelicsMainDialog::ShowTab(Tab tab)
{
    m_nodeActiveTab1->setVisible(tab == Relics);
    m_nodeInactiveTab1->setVisible(tab != Relics);
    m_nodeActiveTab2->setVisible(tab == Chests);
    m_nodeInactiveTab2->setVisible(tab != Chests);
    m_nodeActiveTab3->setVisible(tab == Artefacts);
    m_nodeInactiveTab3->setVisible(tab != Artefacts);
}

bool RelicsMainDialog::onTouchBegan(engine::Touch* touch, engine::Event*)
{
    // The active nodes mark the places of the tabs, even of those whose active node ShowTab has
    // hidden.
    const engine::Node* tabs[] = {m_nodeActiveTab1.GetNode(), m_nodeActiveTab2.GetNode(), m_nodeActiveTab3.GetNode()};
    const auto touched = std::ranges::find_if(tabs, [=](const engine::Node* tab) { return IsTouched(tab, touch); });
    if (touched != std::end(tabs))
        ActivateTab(Tab(touched - tabs));
    return true;
}

void RelicsMainDialog::ScrollToItem(int relicId, bool open)
{
    // Before OnAdded the field is 0 or the id of a relic, and afterwards -1, so it also tells
    // whether the window has been shown.
    const bool isOnScreen = m_pendingRelic == c_nothingPending;
    // The cast holds because CreatePage puts nothing but a RelicsPageRelics in this place. On
    // another tab nothing is scrolled.
    if (m_activeTab == Relics && m_pages[Relics])
        static_cast<RelicsPageRelics&>(*m_pages[Relics]).ScrollToRelic(relicId, open && isOnScreen);
    // A later call before the window appears replaces the earlier relic.
    if (!isOnScreen && open)
        m_pendingRelic = relicId;
}

void RelicsMainDialog::OpenInfo(int relicId)
{
    // The tab is checked when the delay is over, as the player may have left the page meanwhile.
    const auto open = [=, this](float) {
        if (m_activeTab == Relics && m_pages[Relics])
            static_cast<RelicsPageRelics&>(*m_pages[Relics]).ScrollToRelic(relicId, true);
    };
    scheduleOnce(open, c_openDelay, "RelicsMainDialog::OpenInfo");
}
