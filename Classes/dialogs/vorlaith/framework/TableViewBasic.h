#pragma once

#include "dialogs/vorlaith/framework/ScrollItemCell.h"

#include <cstdint>
#include <memory>
#include <string>

// A list of equal rows: a container has the data and names the rows' layout, a row shows one entry of it, and
// TableViewDataSourceBasic brings the two together for a table view.

class TableViewContainerBasic
{
public:
    virtual ~TableViewContainerBasic() = default;

    /// The number of rows.
    virtual int64_t GetSize() const = 0;
    /// In points; by default that of the rows' layout.
    virtual engine::Size GetCellSize() const
    {
        const engine::Node* row = Dialogs().CreateDialog(GetCCBI(), "T");
        return row ? row->contentSize() : engine::Size::Zero;
    }
    /// The layout file of a row.
    virtual std::string GetCCBI() const = 0;
};

/// What a row's class derives from, beside its kind of node.
template <class Container>
class TableViewItemBasic
{
public:
    virtual ~TableViewItemBasic() = default;

    /// Called again whenever its cell is used for another row.
    virtual void SetData(std::shared_ptr<Container> container, int64_t index) = 0;
    virtual void Touched() {}
};

template <class Item>
using TableViewCellBasic = ScrollItemCell<Item>;

/// A table's source and delegate. The owner reloads the table after it has changed the container.
template <class Item, class Container>
class TableViewDataSourceBasic : public engine::TableDelegate, public engine::TableSource
{
public:
    explicit TableViewDataSourceBasic(std::shared_ptr<Container> container = nullptr)
        : m_container(std::move(container))
    {
    }

    void SetContainer(std::shared_ptr<Container> container) { m_container = std::move(container); }
    virtual std::shared_ptr<Container> GetContainer() const { return m_container; }

    /// Serves a table from now on; the table must not outlive this.
    void Attach(engine::TableView* table)
    {
        table->setSource(this);
        table->setTableDelegate(this);
        table->reload();
    }

    /// Makes a table that fills a node, from the top down, and serves it.
    engine::TableView* AddTable(engine::Node* holder)
    {
        engine::TableView* table = engine::TableView::create(nullptr, holder->contentSize());
        table->setDirection(engine::ScrollView::Direction::Vertical);
        table->setFillOrder(engine::TableView::FillOrder::TopDown);
        holder->addChild(table);
        Attach(table);
        return table;
    }

    int numberOfCellsInTableView(engine::TableView*) override { return m_container ? int(m_container->GetSize()) : 0; }

    engine::Size tableCellSizeForIndex(engine::TableView*, int) override
    {
        if (m_container && (m_cellSize.width < 1 || m_cellSize.height < 1))
            m_cellSize = m_container->GetCellSize();
        return m_cellSize;
    }

    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override
    {
        Cell* cell = m_container ? Cell::Take(table, m_container->GetCCBI()) : nullptr;
        if (cell)
            Row(*cell).SetData(m_container, index);
        return cell;
    }

    void tableCellTouched(engine::TableView*, engine::TableCell* touched, engine::Touch*) override
    {
        if (auto* cell = dynamic_cast<Cell*>(touched))
            Row(*cell).Touched();
    }

private:
    using Cell = TableViewCellBasic<Item>;

    static TableViewItemBasic<Container>& Row(const Cell& cell) { return *cell.GetItem(); }

    std::shared_ptr<Container> m_container;
    engine::Size m_cellSize; // asked for until there is one
};
