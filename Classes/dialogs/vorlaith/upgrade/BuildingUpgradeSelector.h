#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/upgrade/BuildingUpgradeData.h"
#include "engine/ui/TableView.h"

/// One row of the builders' list: the building, and its price or the time left.
class BuildingUpgradeItem final : public CCBNode
{
public:
    void SetData(const BuildingUpgradeData& row);
    /// Shows the next of the row's buildings on the map, or a new one in the shop.
    void OnTouch();

protected:
    void OnLoaded() override;
    void OnAdded() override { m_spriteBackground->setOpacity(0); }

private:
    void ShowCost();

    CCB_MEMBER(engine::NineSlice, m_spriteBackground);
    CCB_MEMBER(engine::Sprite, m_spriteHammer);
    CCB_MEMBER(engine::Label, m_labelNew);
    CCB_MEMBER(engine::Label, m_labelBuilding);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Node, m_nodeForCost1);
    CCB_MEMBER(engine::Node, m_nodeForCost2);
    CCB_MEMBER(engine::Sprite, m_spriteDivider);

    BuildingUpgradeData m_row;
    size_t m_nextBuildingIndex = 0;
    float m_nameX = 0; // beside the hammer
};

/// The list that drops from the builders' counter: what they do, and what they could do now. Its owner shows and hides
/// it by the node that it stands in.
class BuildingUpgradeSelector final : public CCBLayer, public engine::TableSource, public engine::TableDelegate
{
public:
    /// A touch beside the list calls the function. Null without its model.
    static BuildingUpgradeSelector* Create(std::function<void()> toHide);

    /// Adds a node on which a touch beside the list goes no further. The node has to outlive the list.
    void AddExceptNode(engine::Node* node) { m_exceptNodes.push_back(node); }
    void UpdateUI();

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_rows.size()); }
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch*) override;
    void scrollViewDidScroll(engine::ScrollView*) override;

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    void Reload();
    void Resize(int rows);

    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::NineSlice, m_spriteBackground);
    CCB_MEMBER(engine::Sprite, m_spriteArrowUp);
    CCB_MEMBER(engine::Sprite, m_spriteArrowDown);
    CCB_MEMBER(engine::Label, m_labelNoData);

    std::vector<BuildingUpgradeData> m_rows; // from the lowest up
    std::vector<engine::Node*> m_exceptNodes;
    std::function<void()> m_toHide = [] {};
    ConnectionContainer m_connections;
};
