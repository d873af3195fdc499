/*
 * Declares the window for the player's two armies, with one view at a time: the army itself, what
 * it misses, or the locked second army. The number in m_currentArmy and the value of m_view steer
 * the rest: prices, times and orders are asked for that army, and touches on the table count only
 * in ArmyView. The rows of queue items, the cost column and the resource bar are kept as members,
 * so a change of resources can lay them out again without rebuilding the window. Touches pass
 * through m_touch and m_pressedItem, which DropTouch clears together.
 */
#pragma once

#include "common/RSX/RSXLinkObject.h"
#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/army/ArmyControlDataSource.h"
#include "dialogs/vorlaith/army/ArmyQueueItem.h"

/// The "!" on the tab of an army that is incomplete.
class NewMark final : public CCBNode
{
public:
    void SetText(const std::string& text) { m_labelMark->SetText(text); }

private:
    CCB_MEMBER(label::BLLabel, m_labelMark);
    CCB_MEMBER(engine::NineSlice, m_spriteMark);
};

/// Where the player composes, trains and refills his two armies.
class ArmyControlDialog final : public CCBDialog, private engine::TableDelegate
{
public:
    /// Opens the window. Null anywhere but at home, and when it is the current window already. `from`: the place that
    /// the player came from, for the statistics.
    static ArmyControlDialog* Show(const std::string& from);

    ArmyControlDialog();
    ~ArmyControlDialog() override;

    // The tutorial checks MayShow and MayUse look elements up under this same name, so the two
    // must stay equal.
    std::string GetWindowName() const override { return army_gui::c_window; }
    void onKeyBackPressed() override;

private:
    using QueueItems = std::vector<ArmyQueueItem*>; // below the window

    // Key of the one-second timer that ShowReplenish starts to keep the shown replenish time
    // current.
    static constexpr const char* c_replenishTimer = "upd_rep";

    // Other code reads the view as a gate: a touch on the table is refused outside ArmyView, and a
    // change of resources recalculates the replenish price only in ReplenishView.
    enum View
    {
        ArmyView,
        ReplenishView,
        LockedView // the second army, before it is allowed
    };

    // ArmyControlDialog.cpp: the frame, the tabs, the army's queue and the boost
    void OnLoaded() override;
    void OnStarted() override;
    void OnCloseInternal() override;
    void FollowTheVillage();
    void FitToScreen();
    void ShowTexts();
    void ShowTab(int army, bool byUser);
    void UpdateCurrentArmyState(bool byUser);
    void SetView(View view);
    void ShowEmpty();
    void UpdateCapacityLabels(bool spells);
    // ShowReplenish passes `missing` as true for both of its rows, with `spells` telling the unit
    // row from the spell row.
    void FillItems(const QueueItems& items, bool spells, bool missing);
    void UpdateQueueItems();
    void UpdateEmptySpells();
    void UpdateQueueButton();
    void UpdateQueueTimers(float elapsed);
    void SetUpBoost();
    void OnBoostUpdate();
    void UpdateBoostTimeLeft(float elapsed);
    void UpdateTabsMarker();
    void OnArmyReset(int army);
    void OnItemChanged(int army, bool spell);

    // ArmyControlDialogReplenish.cpp: what the player holds, and what the army misses
    void CreateResourceBar();
    // Runs on a change of any resource, whatever its id, and once when the bar is made.
    void UpdateResources();
    void ShowReplenish();
    void CreateReplenishItems();
    void UpdateReplenishValues();
    void LayoutReplenishCost();
    void LayoutReplenishPopup();

    // ArmyControlDialogTable.cpp: a finger on the table scrolls it, taps an item or holds it
    void AddTouchDelegate() override {}
    void SetUpTable();
    void ReloadTable();
    // AddTouchDelegate does nothing, so the window's touch delegates are added here, where the
    // choice depends on m_isWide.
    void ListenToTouches();
    bool IsBesideTable(const engine::Touch* touch) const;
    bool OnTableTouchStarted(engine::Touch* touch);
    // Reached in two ways: from the hold timer, or from the end of a touch that was shorter than
    // the delay.
    void CheckTouch();
    void OnTableTouchMoved(const engine::Touch* touch);
    void OnTableTouchEnded(const engine::Touch* touch);
    // May be called with no touch under way; it then finds no pressed item and changes nothing
    // that matters.
    void DropTouch();
    void scrollViewDidScroll(engine::ScrollView*) override;

    CCB_BUTTON(OnTab1);
    CCB_BUTTON(OnTab2);
    CCB_BUTTON(OnOtherArmy);
    CCB_BUTTON(OnBuildHQ);
    CCB_BUTTON(OnEmptySpells);
    CCB_BUTTON(OnSpeedUp);
    CCB_BUTTON(OnAccelerate);
    CCB_BUTTON(OnReplenish);
    CCB_BUTTON(OnReplenishInfo);
    CCB_BUTTON(OnCancelReplenish);
    CCB_BUTTON(OnAutoreplenishCheck);

    // The frame
    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(engine::NineSlice, m_spriteBgBrown);
    CCB_MEMBER(engine::NineSlice, m_spriteBgOhra);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::Node, m_nodeForResources);
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab1);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab2);
    CCB_MEMBER(engine::NineSlice, m_spriteActiveTab1);
    CCB_MEMBER(engine::NineSlice, m_spriteActiveTab2);
    CCB_MEMBER(label::BLLabel, m_labelTitleTab1);
    CCB_MEMBER(label::BLLabel, m_labelTitleTab2);
    CCB_MEMBER(label::BLLabel, m_labelTitleTabActive1);
    CCB_MEMBER(label::BLLabel, m_labelTitleTabActive2);
    CCB_MEMBER(NewMark, m_newMark1);
    CCB_MEMBER(NewMark, m_newMark2);

    // The queue
    CCB_MEMBER(engine::NineSlice, m_spriteUnitQueueBgShape);
    CCB_MEMBER(label::BLLabel, m_labelUnitSlots);
    CCB_MEMBER(label::BLLabel, m_labelUnitsEmpty);
    CCB_MEMBER(ArmyQueueItem, m_armyUnit1);
    CCB_MEMBER(ArmyQueueItem, m_armyUnit2);
    CCB_MEMBER(ArmyQueueItem, m_armyUnit3);
    CCB_MEMBER(ArmyQueueItem, m_armyUnit4);
    CCB_MEMBER(ArmyQueueItem, m_armyUnit5);
    CCB_MEMBER(engine::Node, m_nodeRight);
    CCB_MEMBER(label::BLLabel, m_labelSpellSlots);
    CCB_MEMBER(label::BLLabel, m_labelSpellsEmpty);
    CCB_MEMBER(engine::ControlButton, m_button_OnEmptySpells);
    CCB_MEMBER(ArmyQueueItem, m_armySpell1);
    CCB_MEMBER(ArmyQueueItem, m_armySpell2);
    CCB_MEMBER(ArmyQueueItem, m_armySpell3);

    // Its timers
    CCB_MEMBER(RSX::StateNode, m_stateNodeQueue);
    CCB_MEMBER(label::BLLabel, m_labelTimeLeftTitle);
    CCB_MEMBER(label::BLLabel, m_labelTimeLeftTimer);
    CCB_MEMBER(engine::ControlButton, m_button_OnAccelerate);
    CCB_MEMBER(label::BLLabel, m_labelAccelerate);
    CCB_MEMBER(LinearLayoutNode, m_layoutAccelerateCost);
    CCB_MEMBER(engine::Label, m_labelAccelerateCost);
    CCB_MEMBER(engine::ControlButton, m_button_OnOtherArmy);
    CCB_MEMBER(engine::Label, m_labelOtherArmy);
    CCB_MEMBER(engine::ControlButton, m_button_OnSpeedUp);
    CCB_MEMBER(engine::NineSlice, m_spriteSpeedUpButton);
    CCB_MEMBER(label::BLLabel, m_labelSpeedUp);
    CCB_MEMBER(label::BLLabel, m_labelSpeedUpTimer);
    CCB_MEMBER(RSX::LinkObject, m_rsxAnimBoost);

    // The table
    CCB_MEMBER(engine::NineSlice, m_spriteScrollBg);
    CCB_MEMBER(engine::TableView, m_tableView);
    // Its area decides which touches belong to the table, and its width alone decides what lies
    // beside it.
    CCB_MEMBER(engine::Node, m_nodeTouchBlocker);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeLeft);
    CCB_MEMBER(engine::Sprite, m_spriteScrollShadeRight);
    CCB_MEMBER(engine::Sprite, m_spriteArrowLeft);
    CCB_MEMBER(engine::Sprite, m_spriteArrowRight);

    // What the army misses
    CCB_MEMBER(engine::Node, m_nodeReplenish);
    CCB_MEMBER(label::BLLabel, m_labelReplenishTitle);
    CCB_MEMBER(engine::Node, m_nodeForReplenishItems);
    CCB_MEMBER(engine::ControlButton, m_button_OnReplenish);
    CCB_MEMBER(label::BLLabel, m_labelReplenish1);
    CCB_MEMBER(engine::Label, m_labelReplenish2);
    // CostColumn::Show removes all children of this node each time, so nothing else can be kept in
    // it.
    CCB_MEMBER(engine::Node, m_nodeForReplenishCost);
    CCB_MEMBER(engine::ControlButton, m_button_OnCancelReplenish);
    CCB_MEMBER(label::BLLabel, m_labelReplenishCancel);
    CCB_MEMBER(LinearLayoutNode, m_layoutAutoreplenish);
    CCB_MEMBER(engine::ControlButton, m_button_OnAutoreplenishCheck);
    // Its visibility is the state of the tick box: the price and the replenish order both read it
    // from here.
    CCB_MEMBER(engine::Sprite, m_spriteV);
    CCB_MEMBER(engine::Label, m_labelAutoReplenish);
    CCB_MEMBER(engine::ControlButton, m_button_OnReplenishInfo);
    // Hidden by the next touch that begins, wherever that touch lands.
    CCB_MEMBER(engine::Node, m_nodeReplenishPopup);
    CCB_MEMBER(engine::NineSlice, m_spriteReplenishInfoBg);
    CCB_MEMBER(label::BLLabel, m_labelReplenishInfo);

    // The second army, while it is locked
    CCB_MEMBER(engine::Node, m_nodeNeedHQ);
    CCB_MEMBER(label::BLLabel, m_label2ndArmyDescription);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuildHQ);
    CCB_MEMBER(engine::NineSlice, m_spriteToHQ);
    CCB_MEMBER(label::BLLabel, m_labelBuildHQ);

    // Army numbers are 1 and 2, so the other army is 3 minus this one: 3 - 1 = 2 and 3 - 2 = 1.
    // The pointer itself never changes, only the number behind it, so a holder of a copy sees the
    // switch of tabs.
    const std::shared_ptr<int> m_currentArmy = std::make_shared<int>(1);
    View m_view = ArmyView;
    bool m_isWide = false; // the screen has room beside the window
    // The table is given the address of this object, so it has to live as long as the table uses
    // it.
    ArmyControlDataSource m_dataSource;
    QueueItems m_unitItems;
    QueueItems m_spellItems;
    // Both replenish rows stay empty until the missing items are first shown, and then get as many
    // items as m_unitItems and m_spellItems hold. They are reused from then on.
    QueueItems m_replenishUnitItems;
    QueueItems m_replenishSpellItems;
    army_gui::CostColumn m_replenishCost;
    // Empty until the player touches the tick box; until then the last choice known to the army
    // manager is shown.
    std::optional<bool> m_automatic; // as the player has ticked it in this window
    // The pairs are children of m_nodeForResources; this list keeps their order for the layout.
    CostGuiHelper::Pairs m_resourcePairs;
    float m_boostTimeLeft = 0; // seconds, as shown
    float m_queueTimeLeft = 0;

    // Null while no finger is followed. While it is set, a second finger on the table is refused.
    engine::RefPtr<engine::Touch> m_touch; // on the table
    // Set only after the item has accepted the touch; the table does not scroll while it is set.
    engine::RefPtr<ArmyTrainItem> m_pressedItem;
    NodeTouches m_touches;
    // The resource listener captures this window, so its connection must not outlive it.
    ConnectionContainer m_connections;
};
