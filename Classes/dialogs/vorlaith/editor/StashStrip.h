#pragma once

#include "engine/ui/TableView.h"

/// The stashed buildings side by side, with empty places to the end of the strip. A tap selects one.
class StashStrip final : private engine::TableSource, private engine::TableDelegate
{
public:
    /// Adds a strip that fills the node.
    explicit StashStrip(engine::Node& holder);
    ~StashStrip() override;

    /// Lists the buildings anew in the next frame, once for all the changes until then.
    void Refresh();

private:
    void Reload();
    int CountPlaceholders() const;

    int numberOfCellsInTableView(engine::TableView*) override;
    engine::Size tableCellSizeForIndex(engine::TableView*, int) override { return m_cellSize; }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void tableCellTouched(engine::TableView* table, engine::TableCell* cell, engine::Touch*) override;

    engine::RefPtr<engine::TableView> m_table;
    engine::Size m_cellSize; // no width without the items' layout
};
