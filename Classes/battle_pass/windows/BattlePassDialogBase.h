#pragma once

#include "battle_pass/windows/BattlePassPopup.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/ui/ScrollView.h"

class BattlePassBankContent;
class BattlePassRewardScroll;
class BattlePassTasksScroll;

/// The badge of a tab with something new.
class BattlePassNewMark final : public CCBNode
{
public:
    void SetText(const std::string& text) { m_labelMark->SetText(text); }

private:
    CCB_MEMBER(label::BLLabel, m_labelMark);
};

/// The window of the battle pass. One strip shows the tasks, the rewards or the bank; a tap on what it shows is
/// answered by a popup.
class BattlePassDialogBase : public CCBDialog, private engine::ScrollDelegate
{
public:
    /// The states of the tabs.
    enum TabType : int
    {
        TasksTab,
        RewardsTab,
        BankTab
    };

    /// The window that suits the player, in place of all others. Null away from home, and when one is on top already.
    static BattlePassDialogBase* Show();
    ~BattlePassDialogBase() override;

    virtual void OpenTab(TabType tab);
    TabType GetCurrentTabType() const { return TabType(m_stateNodeTabs->GetTargetState()); }

protected:
    BattlePassDialogBase();

    void OnLoaded() override;
    void OnStarted() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_spriteBgBrown.GetNode()); }
    virtual void OnDateUpdate();

    CCB_MEMBER(engine::Node, m_nodeTopLeft);
    CCB_MEMBER(engine::Node, m_nodeTopRight);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab1);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab2);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab3);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::Sprite, m_spriteBPIcon);
    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(engine::NineSlice, m_spriteBgBrown);
    CCB_MEMBER(engine::ScrollView, m_scrollView);

    TabType m_defaultTab = TasksTab;

private:
    CCB_BUTTON(OnTab1);
    CCB_BUTTON(OnTab2);
    CCB_BUTTON(OnTab3);

    void FitToScreen();
    void GuardSides();
    void UpdateTimer();
    void UpdateResource(int resourceId);
    void UpdateTabsMarker();
    void SetScore(int64_t score);

    // The tabs. What they show is made when it is first needed, and kept.
    engine::Node* GetContent(TabType tab);
    BattlePassTasksScroll* CreateTasksScroll();
    BattlePassRewardScroll* CreateRewardsScroll();
    BattlePassBankContent* CreateBankNode();
    /// Where the strip must stand to show a place in its middle.
    engine::Vec2 CentringOffset(float place) const;
    void scrollViewDidScroll(engine::ScrollView*) override;

    // Taps on what the strip shows
    void OnTableTouchStarted(engine::Touch* touch);
    void CheckTouch(const engine::Touch& touch);
    bool FillPopup(const engine::Touch& touch);
    void PlacePopup(const engine::Touch& touch);

    // What a past season has left is shown first, then the new points fly into the score.
    void FarmPreviousBank();
    void OnChildClosed();
    int64_t PrepareScoreToAnimateFarmTaskResources();
    void FarmTaskResources();

    CCB_MEMBER(LinearLayoutNode, m_layoutGpassScore);
    CCB_MEMBER(engine::Label, m_labelGpassScore);
    CCB_MEMBER(engine::Node, m_nodeForBPScoreAnim);
    CCB_MEMBER(BattlePassNewMark, m_newMark1);
    CCB_MEMBER(BattlePassNewMark, m_newMark2);
    CCB_MEMBER(RSX::StateNode, m_stateNodeTabs);
    CCB_MEMBER(engine::Label, m_labelTitleTab1);
    CCB_MEMBER(engine::Label, m_labelTitleTab2);
    CCB_MEMBER(engine::Label, m_labelTitleTab3);
    CCB_MEMBER(engine::NineSlice, m_spriteBgOhra);
    CCB_MEMBER(engine::NineSlice, m_spriteTasksBorder);
    CCB_MEMBER(engine::NineSlice, m_spriteStrip);
    CCB_MEMBER(engine::Label, m_labelTimeLeftTitle);
    CCB_MEMBER(engine::Label, m_labelTimeLeftTimer);
    CCB_MEMBER(engine::Sprite, m_spriteTime);
    CCB_MEMBER(engine::Node, m_nodeForRewardAnim);

    const battle_pass::Pictures m_pictures;
    engine::RefPtr<BattlePassTasksScroll> m_tasks;
    engine::RefPtr<BattlePassRewardScroll> m_rewards;
    engine::RefPtr<BattlePassBankContent> m_bank;
    engine::RefPtr<BattlePassPopup> m_popup;
    engine::RefPtr<engine::Touch> m_touch; // that may become a tap
    int64_t m_eventEnd = 0;                // tells the seasons apart, which share an id
    bool m_tasksSeen = false;              // the player looks at new tasks
    bool m_bankPending = false;            // the last season's bank is still to be shown
    NodeTouches m_touches;
    ConnectionContainer m_connections;
    ScopedConnection m_seasonEnd;
};
