/*
 * Joins a list of artefacts with the controls that narrow it down: boxes to tick and a menu of
 * categories. The layer is both delegate and source of its table, so the table asks it for the
 * number, size and content of the rows and tells it about scrolling. The saved filters and the
 * data source are members, so they live as long as the page. A title pinned over the list is
 * brought up to date with each scroll event.
 */
#pragma once

#include "common/RSX/RSXStateNode.h"
#include "dialogs/vorlaith/treasures/ArtefactWidgets.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "engine/render/ClippingRectNode.h"

/// The page of artefacts: those that the player has and those that he can make from runes, by what they give.
class ArtefactFilterTab final : public CCBLayer, private engine::TableDelegate, private engine::TableSource
{
public:
    /// Null without its model.
    static ArtefactFilterTab* CreateTab();
    ~ArtefactFilterTab() override;

private:
    using Category = ArtefactFilterCategory;
    using Filter = ArtefactTabSavedFilters::ArtefactFilter;

    void OnLoaded() override;
    void SetUpFilters();
    void SetUpMenu();
    void SetUpTable();

    // Has the result that ArtefactCheckItem expects from its `onChange`: with false the tick stays
    // as it was.
    bool OnFilterItemTouched(Filter filter, bool checked);
    void OnCategorySelected(Category category);
    void ShowAmounts();
    void SpreadCategories();
    void ApplyFilters(bool keepPosition);
    void UpdateResources();

    bool IsMenuOpened() const;
    void OpenMenu(bool open);

    void OnArtefactCreated(int artefactId);
    /// Lists everything anew. Called when the server has sent the player's artefacts again.
    void OnArtefactsChanged();
    void ShowArtefact(const ArtefactData& artefact);
    void FlyToItsPlace(int artefactId);

    // The table interfaces are inherited privately, so only the page itself can hand itself to a
    // table as delegate or source.
    int numberOfCellsInTableView(engine::TableView*) override;
    engine::Size tableCellSizeForIndex(engine::TableView*, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void scrollViewDidScroll(engine::ScrollView*) override { UpdateCategoryPinnedTitle(); }
    void UpdateCategoryPinnedTitle();

    CCB_BUTTON(OnSell);

    CCB_MEMBER(engine::Label, m_labelPercentFilterTitle);
    CCB_MEMBER(ArtefactCheckItem, m_checkItem5);
    CCB_MEMBER(ArtefactCheckItem, m_checkItem10);
    CCB_MEMBER(ArtefactCheckItem, m_checkItem17);
    CCB_MEMBER(ArtefactCheckItem, m_checkItemActive);
    CCB_MEMBER(RSX::StateNode, m_stateNodeCategories);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemSelected);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemAll);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemAttack);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemDefence);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemEco);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemRob);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemResDef);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemOrder);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemChaos);
    CCB_MEMBER(ArtefactMenuItem, m_artefactMenuItemSand);
    CCB_MEMBER(engine::Label, m_labelRunesAmount);
    CCB_MEMBER(engine::ControlButton, m_button_OnSell);
    CCB_MEMBER(engine::Label, m_labelSell);
    CCB_MEMBER(ItemTable, m_tableViewArtefacts);
    CCB_MEMBER(engine::Node, m_nodeNothingFound);
    CCB_MEMBER(engine::Label, m_labelNothingFound);
    CCB_MEMBER(engine::ClippingRectNode, m_clippingNode);
    CCB_MEMBER(engine::Node, m_nodePinnedTitle);
    CCB_MEMBER(ArtefactCategoryTitle, m_categoryTitleLine);
    CCB_MEMBER(engine::Node, m_nodeForCreateDialog);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);

    // The braces fill it with nulls, so an entry is null until an item is put there. A category
    // used as index must be below c_artefactCategoryCount.
    std::array<ArtefactMenuItem*, c_artefactCategoryCount> m_categoryItems{}; // by category
    ArtefactTabSavedFilters m_filters;
    ArtefactFilterDataSource m_dataSource;
    engine::Size m_fullBar;
    std::vector<int> m_titleRows;
    // Rows count from 0, so -1 can't be mistaken for one.
    int m_pinnedRow = -1;
    bool m_filtersLocked = false; // for a moment after each change
    NodeTouches m_touches;
    // Declared last and therefore destroyed first, while the filters, the data source and the
    // touches above still exist.
    ConnectionContainer m_connections;
};
