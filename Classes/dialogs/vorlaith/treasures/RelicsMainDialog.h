#pragma once

#include "common/ccb/CCBDialog.h"

#include <array>
#include <string>

/// The player's treasures: relics, the chests that hold their shards, and artefacts. Each page is made when its tab is
/// first opened, and kept.
class RelicsMainDialog final : public CCBDialog
{
public:
    /// Opens the window on the tab "relics", "chests" or "artefacts". Any other name keeps the open tab, or means the
    /// first one. Null anywhere but at home.
    static RelicsMainDialog* ShowDialog(const std::string& tab, bool keepOpenDialogs);

    /// Brings a relic into view and, on demand, opens its window.
    void ScrollToItem(int relicId, bool open);

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;

private:
    enum Tab : int
    {
        NoTab = -1,
        Relics,
        Chests,
        Artefacts,
        TabCount
    };

    static constexpr int c_nothingPending = -1;

    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void ActivateTab(Tab tab);
    engine::Node* CreatePage(Tab tab);
    void ShowTab(Tab tab);
    void OpenInfo(int relicId);

    CCB_MEMBER(engine::Node, m_nodeInactiveTab1);
    CCB_MEMBER(engine::Label, m_labelInactiveTab1);
    CCB_MEMBER(engine::Node, m_nodeInactiveTab2);
    CCB_MEMBER(engine::Label, m_labelInactiveTab2);
    CCB_MEMBER(engine::Node, m_nodeInactiveTab3);
    CCB_MEMBER(engine::Label, m_labelInactiveTab3);
    CCB_MEMBER(engine::Node, m_nodeActiveTab1);
    CCB_MEMBER(engine::Label, m_labelActiveTab1);
    CCB_MEMBER(engine::Node, m_nodeActiveTab2);
    CCB_MEMBER(engine::Label, m_labelActiveTab2);
    CCB_MEMBER(engine::Node, m_nodeActiveTab3);
    CCB_MEMBER(engine::Label, m_labelActiveTab3);
    CCB_MEMBER(engine::Node, m_nodeForPages);
    CCB_MEMBER(engine::Node, m_nodeNewArtMark);
    CCB_MEMBER(engine::Node, m_nodeForCreateDialog);

    Tab m_activeTab = NoTab;
    int m_pendingRelic = 0; // to be opened once the window is on screen; 0: none
    std::array<engine::RefPtr<engine::Node>, TabCount> m_pages;
};
