#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/perks/PerkWidgets.h"

#include <array>
#include <memory>

class PageTurn;
class PerksPage;

namespace engine
{
class ClippingRectNode;
} // namespace engine

/// The perk book. Its cover shows what the player has, and behind each bookmark lies a page of tasks; a page that is
/// turned swings or curls over to the left, and comes back the same way.
class PerksDialog final : public CCBDialog
{
public:
    /// Opens the book at a page from 1 to 3, with `taskId` in view. 0: the first page with something to collect, or
    /// else where the player was last. Null when a book is open already.
    static PerksDialog* ShowDialog(const std::string& source, int tab = 0, int taskId = 0);
    /// Makes the window that introduces the book. The caller shows it.
    static PerksDialog* GetWelcomeDialog();
    /// Opens the book on the player's perks beside somebody else's. Asks the server for those when `perks` is null.
    static PerksDialog* ShowCompareDialog(const std::string& source, const std::string& userName,
                                          const std::string& userId, std::shared_ptr<PerksInfo> perks);

    /// Turns to a page. Waits for a turn that is under way.
    void ShowTab(int tab, int taskId = 0);

private:
    static constexpr int c_closed = -1;
    static constexpr int c_cover = 0;
    static constexpr int c_pageCount = 4; // with the cover

    /// A page, and the frame that cuts it off where the paper curls.
    struct Page
    {
        void ShowLeft(float share);

        engine::RefPtr<engine::ClippingRectNode> frame;
        PerksPage* page = nullptr; // stands in the frame
    };

    void OnLoaded() override;
    void OnCloseInternal() override;
    void onKeyBackPressed() override;
    void AddTouchDelegate() override { AddDelegateWithCloseWide(); } // its paper is only a page
    void ShowSinglePage(engine::Node* page);
    Page& GetPage(int tab);
    PerksPage* CreatePage(int tab);
    /// Turns from one page to another. Shows the page at once when none was open before.
    void TurnTo(int tab, int from);
    void EndTurn();
    void SetOpenness(float openness);

    CCB_BUTTON(OnBack);

    CCB_MEMBER(engine::Node, m_nodeSide);
    CCB_MEMBER(PerksTab, m_perksTab1);
    CCB_MEMBER(PerksTab, m_perksTab2);
    CCB_MEMBER(PerksTab, m_perksTab3);
    CCB_MEMBER(engine::NineSlice, m_spritePaper);
    CCB_MEMBER(engine::Node, m_nodePages);
    CCB_MEMBER(engine::Node, m_nodeCover);
    CCB_MEMBER(engine::Node, m_nodeBack);

    std::array<Page, c_pageCount> m_pages;
    int m_tab = c_closed;
    int m_wantedTab = c_closed; // differs while a page is being turned
    engine::RefPtr<PageTurn> m_turn;
    engine::Vec2 m_sidePlace;
};

/// Tells a player about the book, once.
class PerksDialogWelcome final : public CCBNode
{
private:
    void OnLoaded() override;
    CCB_BUTTON(OnFollow);
};
