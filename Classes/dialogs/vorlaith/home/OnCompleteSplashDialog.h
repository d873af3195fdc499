#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "engine/ui/TableView.h"

#include <vector>

class GameBuilding;

/// One thing that a building's new level brings.
struct Novelty
{
    enum Kind
    {
        Building,
        Unit,
        Spell
    };

    Kind kind = Building;
    int id = 0;
    int level = 1;
    int count = 0; // further buildings

    bool operator==(const Novelty&) const = default;

    /// Units and spells when the level has any, else the buildings of which it allows more.
    static std::vector<Novelty> OfLevel(int typeId, int level);
    std::string GetTitle() const;
    std::string GetDescription() const;
};

/// The card of a novelty.
class OnCompleteSplashItem final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static OnCompleteSplashItem* Create();
    void SetNovelty(const Novelty& novelty);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeForBuilding);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Node, m_nodeLine);
    CCB_MEMBER(engine::Label, m_labelItem);
    CCB_MEMBER(engine::Sprite, m_spriteArrow);
};

/// Shows what a castle, barracks, laboratory or spell tower has just made possible, and leads to where it is used.
class OnCompleteSplashDialog final : public CCBDialog, private engine::TableSource, private engine::TableDelegate
{
public:
    /// Null when the building has nothing to tell, or this is no time for it.
    static OnCompleteSplashDialog* Show(const GameBuilding* building);
    /// Shows one window after the other, for the buildings that were completed while the player was elsewhere.
    static void ShowUnseen();

private:
    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnClose);

    void OnLoaded() override;
    void OnAdded() override { FillBackgound(m_spriteBg.GetNode()); }
    void Fill(const GameBuilding& building, std::vector<Novelty> novelties);
    void ShowTooltip(int index);
    void HideTooltip();

    engine::Size cellSizeForTable(engine::TableView*) override { return m_cellSize; }
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_novelties.size()); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellHighlighted(engine::TableView*, engine::TableCell* cell) override;
    void tableCellUnhighlighted(engine::TableView*, engine::TableCell*) override { HideTooltip(); }
    void scrollViewDidScroll(engine::ScrollView*) override { HideTooltip(); }

    CCB_MEMBER(engine::Sprite, m_spriteBg);
    CCB_MEMBER(engine::Node, m_nodeScroll);
    CCB_MEMBER(engine::Label, m_labelNewItems);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(RSX::StateNode, m_stateNodeParent);
    CCB_MEMBER(LabelTooltipWithTitle, m_tooltip);

    int m_buildingServerId = 0;
    int m_buildingTypeId = 0;
    std::vector<Novelty> m_novelties;
    engine::TableView* m_tableView = nullptr; // a child
    engine::Size m_cellSize;
};
