#pragma once

#include "engine/ui/TableView.h"

/// A list with several cells side by side.
class CCMultiColumnTableView : public engine::TableView
{
public:
    /// Where the cells stand across the view.
    enum class ContentAnchor
    {
        Start = 0,
        Middle = 1,
        End = 2,
        Spread = 3, // with equal gaps before, between and after them
    };

    /// All cells have one size. The columns of a horizontal list lie below each other, the first one at the top.
    static CCMultiColumnTableView* create(engine::TableSource* source, const engine::Size& viewSize, int columns,
                                          Direction direction = Direction::Vertical,
                                          ContentAnchor anchor = ContentAnchor::Spread);

    /// Shows with the next reload.
    void SetContentAnchor(ContentAnchor anchor) { m_anchor = anchor; }

protected:
    void updateCellPositions() override;
    void updateTableContentSize() override;
    engine::Vec2 offsetFromIndex(int index) const override;
    int indexFromOffset(const engine::Vec2& offset) const override;
    bool isFilledDownwards() const override { return fillOrder() == FillOrder::TopDown; }

private:
    bool IsHorizontal() const { return direction() == Direction::Horizontal; }

    int m_columns = 1;
    ContentAnchor m_anchor = ContentAnchor::Spread;
    // Along the list and across it.
    float m_cellLength = 0;
    float m_cellWidth = 0;
    float m_firstColumn = 0;
    float m_gap = 0;
};
