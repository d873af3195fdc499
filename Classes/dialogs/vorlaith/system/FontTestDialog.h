#pragma once

#include "common/ccb/CCBDialog.h"
#include "engine/ui/TableView.h"

#include <string>

/// For developers: a sample text in every face, size and outline of the game.
class FontTestDialog final : public CCBDialog, private engine::TableSource
{
public:
    static void Show();

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override { AddTargetedDelegate(this); }

private:
    CCB_BUTTON(OnChangeFont);
    CCB_BUTTON(OnChangeOutline);

    void ReloadData();

    engine::Size cellSizeForTable(engine::TableView*) override;
    int numberOfCellsInTableView(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

    CCB_MEMBER(engine::Label, m_labelFont);
    CCB_MEMBER(engine::Label, m_labelOutline);
    CCB_MEMBER(engine::Node, m_nodeList);

    engine::TableView* m_table = nullptr; // a child
    size_t m_font = 0;
    size_t m_outline = 1; // black
};
