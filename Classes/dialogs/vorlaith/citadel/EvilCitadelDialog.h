#pragma once

#include "common/ccb/CCBDialog.h"
#include "common/utils/Signals.h"
#include "engine/ui/TableView.h"

namespace Lib
{
struct CitadelMission;
}

/// Those who go into the next battle: the soldiers that it lends, then the player's heroes. Empty places fill the row.
class EvilCitadelDialogDataSource final : public engine::TableSource
{
public:
    /// Whether more people come than there is room for.
    bool IsScrollEnabled(engine::TableView* table) const;

    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    int numberOfCellsInTableView(engine::TableView* table) override;

private:
    float GetPeopleWidth() const;
};

/// Starts the next battle against the citadel: for free, or early for premium currency.
class EvilCitadelDialog final : public CCBDialog
{
public:
    /// Opens the window, or gives the one that is open already.
    static EvilCitadelDialog* ShowDialog();

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_bgSprite.GetNode()); }

private:
    void TimerUpdate();

    CCB_BUTTON(OnStart);
    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelToBattle);
    CCB_MEMBER(engine::Label, m_labelToBattlePay);
    CCB_MEMBER(engine::Label, m_labelArmy);
    CCB_MEMBER(engine::Label, m_labelReward);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Label, m_labelNotAvailable);
    CCB_MEMBER(engine::Label, m_labelInfo);
    CCB_MEMBER(engine::Node, m_nodeTopTexture);
    CCB_MEMBER(engine::Node, m_nodeBotTexture);
    CCB_MEMBER(engine::Node, m_nodeForTable);
    CCB_MEMBER(engine::Node, m_nodeClosed);
    CCB_MEMBER(engine::Node, m_nodeToBattle);
    CCB_MEMBER(engine::Node, m_nodeReward);
    CCB_MEMBER(engine::Node, m_nodeTableRoot);
    CCB_MEMBER(engine::Node, m_nodeForPrice);
    CCB_MEMBER(engine::Node, m_nodeLabelCenter);
    CCB_MEMBER(engine::Node, m_nodePayButton);
    CCB_MEMBER(engine::NineSlice, m_bgSprite);
    CCB_MEMBER(engine::ControlButton, m_buttonPay);
    CCB_MEMBER(engine::ControlButton, m_buttonToBattle);

    EvilCitadelDialogDataSource m_dataSource;
    engine::TableView* m_tableView = nullptr; // a child
    ScopedConnection m_heroConnection;
    int m_cost = 0; // as shown; 0 while a battle is free
};
