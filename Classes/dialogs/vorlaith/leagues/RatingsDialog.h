#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/leagues/RatingsPage.h"

#include <array>

class RatingsTab final : public CCBNode
{
public:
    void SetText(const std::string& caption);
    void SetActive(bool active);
    bool IsTouchInside(const engine::Touch* touch) const;

private:
    CCB_MEMBER(engine::NineSlice, m_spriteActive);
    CCB_MEMBER(engine::NineSlice, m_spriteInactive);
    CCB_MEMBER(engine::Label, m_labelActive);
    CCB_MEMBER(engine::Label, m_labelInactive);
};

/// The player's league, the legendary one, and the tournament of the alliances. News of the league come first.
class RatingsDialog final : public CCBDialog
{
public:
    enum Tab : int
    {
        MyLeague,
        LegendaryLeague, // as long as it isn't the player's own
        Brotherhood
    };

    /// Opens the window. `source` tells analytics where the player came from. Null when it is the current window
    /// already.
    static RatingsDialog* ShowDialog(const std::string& source, int tab = MyLeague);

    /// Draws tabs and page by what the player's league is now.
    void Activate();
    /// Opens a tab and its page. A number beyond the last tab stands for that one.
    void ActivateTab(int tab);
    /// Shows a page in place of the tabs, until the player goes back. Null changes nothing.
    void SetPage(RatingsPage* page);
    /// Leaves for another player's village. The way home leads back to this place in the list.
    void VisitPlayer(const std::string& userId);

    // What the next event of the statistics says. An empty value takes it back.

    void SetStatAction(const std::string& key, const std::string& value);
    void OnPopupButton(const std::string& name);

    void onKeyBackPressed() override;

private:
    void OnLoaded() override;
    void OnCloseInternal() override;
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;

    RatingsPage* CreateTabPage();
    RatingsPage* CreateNewsPage();
    void OnNews();
    void Place(RatingsPage* page);
    void ShowTabs(bool show);
    void SendStats();
    /// How far the page's list is scrolled down from its top.
    float GetScroll() const;
    void ScrollTo(float scroll);

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnBack);
    CCB_MEMBER(engine::ControlButton, m_buttonBack);
    CCB_MEMBER(engine::Node, m_nodeForTabs);
    CCB_MEMBER(RatingsTab, m_tab0);
    CCB_MEMBER(RatingsTab, m_tab1);
    CCB_MEMBER(RatingsTab, m_tab2);
    CCB_MEMBER(engine::Node, m_nodeForPage);
    CCB_MEMBER(engine::ColorLayer, m_background2);

    std::array<RatingsTab*, 3> m_tabs{};
    std::array<float, 3> m_tabPlaces{};
    RatingsPage* m_page = nullptr; // in m_nodeForPage
    int m_tab = MyLeague;
    bool m_isNews = false; // they stay until the player has seen them
    std::map<std::string, std::string> m_stats;
    ScopedConnection m_newsConnection;
    ScopedConnection m_infoConnection;
};
