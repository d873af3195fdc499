#pragma once

#include "common/ccb/CCBElement.h"
#include "engine/ui/TableView.h"

/// The base of rows of equal cells that scroll sideways, come to rest on whole cells, and explain the cell on which a
/// finger rests. Cells that all fit stand in the middle.
class HintStrip : public CCBLayer, public engine::TableSource, public engine::TableDelegate
{
public:
    engine::Size cellSizeForTable(engine::TableView*) override;
    void scrollViewDidScroll(engine::ScrollView*) override;
    void tableCellHighlighted(engine::TableView*, engine::TableCell* cell) override;
    void tableCellUnhighlighted(engine::TableView*, engine::TableCell*) override { EndHint(); }

protected:
    /// The layout of a cell's item.
    explicit HintStrip(std::string itemLayout) : m_itemLayout(std::move(itemLayout)) {}

    /// Overrides call it first.
    void OnLoaded() override;
    /// Fills the strip anew. To be called after the cells have changed.
    void Reload();

    /// The second argument is the cell's middle, in the strip's own space.
    virtual void ShowHint(const engine::TableCell& cell, float x) = 0;
    virtual void HideHint() = 0;
    virtual void ShowArrows(bool left, bool right);

    const std::string m_itemLayout;

private:
    void CheckArrowsVisibility();
    void Snap();
    void EndHint();

    CCB_MEMBER(engine::TableView, m_tableView);
    CCB_MEMBER(engine::Sprite, m_spriteScrollLeft);
    CCB_MEMBER(engine::Sprite, m_spriteScrollRight);

    engine::Size m_cellSize; // measured when first needed
    bool m_isSnapping = false;
};
