#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/shop/ShopTabs.h"

namespace Lib
{
enum class RewardSubtype : int8_t;
namespace Buildings
{
enum class ShopGroup : uint8_t;
}
} // namespace Lib

class ShopDialogTab;

/// The shop's window: the page of categories, each of which opens a tab, and beside it the pearl shop once that is
/// unlocked.
class Shop2Dialog final : public CCBDialog
{
public:
    enum Page : int
    {
        MainPage = 1,
        PearlPage
    };

    // Each takes the place of the current window; null when that is the shop. The source is for analytics.

    /// Opens the shop at a category. `typeId` brings the card of that building type into view.
    static Shop2Dialog* ShowShopDialog(const std::string& source, ShopTab tab, int typeId = -1);
    static Shop2Dialog* ShowShopFind(const std::string& source, int typeId);
    static Shop2Dialog* ShowShopAny(const std::string& source) { return ShowShopDialog(source, ShopTab::Main); }
    static Shop2Dialog* ShowArsenal(const std::string& source) { return ShowShopDialog(source, ShopTab::Defence, 140); }
    /// Opens the pearl shop at the first lot with a reward of that subtype. While it is locked, the main page opens.
    static Shop2Dialog* ShowPerlShopDialog(const std::string& source, Lib::RewardSubtype subtype = {});

    /// Main for what the shop doesn't sell.
    static ShopTab GetTabByBuildingId(int typeId);
    /// None for tabs without buildings.
    static Lib::Buildings::ShopGroup GetGroupByTab(ShopTab tab);
    static std::string GetCaption(ShopTab tab);
    /// Whether the tutorial keeps a button from being pressed. The back key mustn't do its work then.
    static bool IsLockedByTutorial(const std::string& window, const std::string& button);

    void ActivateTab(Page page);
    /// Opens a category. Does nothing while one is open.
    void OpenTab(const std::string& source, ShopTab tab, int typeId);
    /// Closes the open category or, without one, the window.
    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void OnCloseInternal() override;

private:
    static Shop2Dialog* Push(const std::string& source);
    void SetTab(ShopDialogTab* tab);
    void Report(const char* action) const;

    CCB_BUTTON(OnClose);
    CCB_BUTTON(OnMainPage);
    CCB_BUTTON(OnPearlPage);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Node, m_nodeHeaders); // of both pages
    CCB_MEMBER(engine::Node, m_nodeInactiveTab1);
    CCB_MEMBER(engine::Node, m_nodeInactiveTab2);
    CCB_MEMBER(engine::Node, m_nodeActiveTab1);
    CCB_MEMBER(engine::Node, m_nodeActiveTab2);
    CCB_MEMBER(engine::Node, m_nodeForPages);
    CCB_MEMBER(engine::Node, m_nodeTabHolder);
    CCB_MEMBER(engine::ControlButton, m_closeButton);

    std::string m_source;
    std::map<Page, engine::RefPtr<engine::Node>> m_pages; // those made so far
    Page m_currentPage{};
    Lib::RewardSubtype m_defaultSubtype{}; // for the pearl page
    bool m_pearlShopLocked = true;
    ShopDialogTab* m_tab = nullptr; // the open one, a descendant
    Signal<> m_closing;
    ScopedConnection m_tabBackConnection;
};

/// A button for each category; those of buildings tell how many there is room for, and whether any is new.
class Shop2PageMain final : public CCBLayer
{
public:
    /// `dialog`: the window in which the page's buttons open the categories.
    static Shop2PageMain* Create(Shop2Dialog& dialog);

protected:
    void OnLoaded() override;
    void OnAdded() override;
    std::function<void()> FindHandler(const std::string& selector) override;

private:
    void UpdateNewMarkers();

    Shop2Dialog* m_dialog = nullptr;
    ScopedConnection m_markerConnection;
};
