#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/widgets/touch/SwipeTrail.h"
#include "engine/ui/TableView.h"

#include <memory>
#include <optional>

class GuiOrientationAdapter;
class LootboxButton;
struct TopEventRewardsAssortmentInfo;

/// Shows rewards large, one to a page. It always comes to rest on a whole page, and a gesture turns one at most. Its
/// owner, usually a CarouselHelper, may push it again and again.
class TopEventGiftsCarousel final : public CCBLayer, private engine::TableDelegate, private engine::TableSource
{
public:
    using Rewards = std::vector<TopEventRewardsAssortmentInfo>;

    TopEventGiftsCarousel();
    ~TopEventGiftsCarousel() override;
    /// Makes the carousel as a window, without showing it. Null without its layout.
    static TopEventGiftsCarousel* CreateDialog();

    /// The list isn't copied: tell of every change, and give null before it goes.
    void SetData(const Rewards* rewards);
    /// Whether pages filled from now on name the level of a unit or spell.
    void ShowLevel(bool show) { m_showLevel = show; }
    void ShowItem(int index);
    void ScrollToItem(int index);

    /// Adds the button that leads to this page of chances, unless it has one.
    void UseLootbox(const std::string& page);
    /// What stands below a reward when nothing keeps the player from having it.
    void SetBottomTooltip(const std::string& text) { m_bottomTooltip = text; }
    /// Writes the line below the reward at once. An empty text hides it.
    void SetTooltipText(const std::string& text);
    /// Brings the arrows and the line below the reward up to the page in view.
    void UpdateButtons();
    void HideUI();

    /// Whether it is a window of its own, or a part of one.
    void SetDialog(bool isDialog) { m_isDialog = isDialog; }
    void SetCloseCallback(std::function<void()> callback) { m_closeCallback = std::move(callback); }
    void onKeyBackPressed() override;

private:
    CCB_BUTTON(OnButtonLeft);
    CCB_BUTTON(OnButtonRight);

    void OnLoaded() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void PrepareOrientationAdapter();

    int PageCount() const;
    float PageWidth() const { return m_nodeForScroll->contentSize().width; }
    int ClampPage(int index) const;
    int CurrentPage() const;
    engine::Vec2 OffsetOf(int page) const { return {-PageWidth() * float(page), 0}; }
    void ListenToWheel();
    void HideArrows();
    void GlideTo(int page, float seconds);
    void FollowDrag();
    void CheckKinetic();

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    void onTouchMoved(engine::Touch* touch, engine::Event*) override;
    void onTouchEnded(engine::Touch* touch, engine::Event*) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event*) override;

    void scrollViewDidScroll(engine::ScrollView*) override;
    int numberOfCellsInTableView(engine::TableView*) override { return PageCount(); }
    engine::Size cellSizeForTable(engine::TableView*) override { return m_nodeForScroll->contentSize(); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

    CCB_MEMBER(engine::Node, m_nodeForScroll);
    CCB_MEMBER(engine::ControlButton, m_buttonLeft);
    CCB_MEMBER(engine::ControlButton, m_buttonRight);
    CCB_MEMBER(engine::Label, m_labelRequiredLevel);
    CCB_MEMBER(engine::NineSlice, m_spriteFrame); // for wide screens
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(engine::Node, m_nodeLootboxBase); // at the end of the line

    engine::TableView* m_table = nullptr; // a child, like the next
    LootboxButton* m_lootbox = nullptr;
    const Rewards* m_rewards = nullptr;
    bool m_showLevel = false;
    bool m_isDialog = false;
    std::string m_bottomTooltip;
    std::function<void()> m_closeCallback;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;

    const engine::Touch* m_touch = nullptr; // only compared
    SwipeTrail m_trail;
    std::optional<int> m_dragStart; // the page
    int m_step = 0;                 // from there, as the drag stands: -1, 0 or 1
};
