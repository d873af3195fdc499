#pragma once

#include "dialogs/vorlaith/framework/ScrollItemCell.h"

#include <algorithm>

/// A list of the ratings. Each row fills itself from the entry with its index.
template <class Row>
class RatingsTable final : public engine::TableSource, public engine::TableDelegate
{
public:
    using Count = std::function<int()>;
    using Touched = std::function<void(const Row& row, int index)>;

    /// Fills a node with the list. Rows may be pressed when there is a function for it.
    void Create(engine::Node* place, const std::string& layout, Count count, Touched touched = {})
    {
        m_layout = layout;
        m_count = std::move(count);
        m_touched = std::move(touched);
        const engine::Node* row = Dialogs().CreateDialog(layout, CCBClass<Row>::Name());
        m_rowHeight = row ? row->contentSize().height : 0;
        m_table = engine::TableView::create(this, place->contentSize());
        m_table->setDirection(engine::ScrollView::Direction::Vertical);
        m_table->setFillOrder(engine::TableView::FillOrder::TopDown);
        m_table->setTableDelegate(this);
        place->addChild(m_table);
        m_table->reload();
    }

    engine::TableView* GetTable() const { return m_table; }

    /// Brings a row into the middle, as far as the list allows.
    void Centre(int index)
    {
        const auto& places = m_table->cellPositions();
        if (index < 0 || size_t(index) + 1 >= places.size() || m_table->minOffset().y > 0)
            return;
        const float middle = (places[size_t(index)] + places[size_t(index) + 1] - m_table->viewSize().height) / 2;
        const float least = m_table->minOffset().y;
        m_table->setContentOffset({m_table->contentOffset().x, std::clamp(least + middle, least, 0.0f)});
    }

    int numberOfCellsInTableView(engine::TableView*) override { return m_count(); }
    engine::Size cellSizeForTable(engine::TableView* table) override { return {table->viewSize().width, m_rowHeight}; }

    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override
    {
        auto* cell = ScrollItemCell<Row>::Take(table, m_layout, cellSizeForTable(table));
        if (cell)
            cell->GetItem()->SetIdx(index);
        return cell;
    }

    void tableCellTouched(engine::TableView*, engine::TableCell* cell, engine::Touch*) override
    {
        if (m_touched)
            m_touched(*static_cast<ScrollItemCell<Row>*>(cell)->GetItem(), cell->index());
    }

private:
    std::string m_layout;
    Count m_count;
    Touched m_touched;
    float m_rowHeight = 0;
    engine::TableView* m_table = nullptr; // in its place
};
