#pragma once

#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/EmptyList.h"

#include <algorithm>
#include <memory>
#include <vector>

/// Feeds a table from a manager's list, of any length, and keeps the player's place when the list changes:
///
///     class MemberRow final : public CCBNode // its layout: member_row.ccbi
///     {
///     public:
///         void SetRecord(const std::shared_ptr<const Member>& member, int index);
///         void OnTap();        // or with the touch; may be missing, like the next two
///         void Release();      // the cell waits for another record: let go of connections
///         static float HeightOf(const std::shared_ptr<const Member>& member); // for rows that differ
///         static int64_t KeyOf(const std::shared_ptr<const Member>& member); // who it is; without it the pointer
///     };
///
///     ListSource<MemberRow, std::shared_ptr<const Member>> m_members{"member_row.ccbi"};
///
///     m_members.Attach(*m_tableView, {why, "Invite", [] { ... }}); // in OnLoaded
///     m_members.SetRecords(manager.GetMembers());                                       // now, and at each change
///
/// It holds the records: shared ones stay alive while a row shows them. The table must not outlive it.
template <class Row, class Record>
class ListSource final : public engine::TableSource, public engine::TableDelegate
{
public:
    explicit ListSource(std::string layout) : m_layout(std::move(layout)) {}
    ~ListSource() override
    {
        if (!m_table)
            return;
        m_table->setSource(nullptr);
        m_table->setTableDelegate(nullptr);
    }
    ListSource(const ListSource&) = delete;

    void Attach(engine::TableView& table, EmptyList::Text whenEmpty = {})
    {
        m_table = &table;
        m_whenEmpty = std::move(whenEmpty);
        table.setSource(this);
        table.setTableDelegate(this);
        table.reload();
    }

    void SetRecords(std::vector<Record> records)
    {
        const std::vector<Record> old = std::exchange(m_records, std::move(records));
        if (!m_table)
            return;
        ReloadInPlace(*m_table, [&](int index) {
            const auto found = std::ranges::find(m_records, Key(old[size_t(index)]), Key);
            return found != m_records.end() ? int(found - m_records.begin()) : -1;
        });
        ShowWhetherEmpty();
    }
    const std::vector<Record>& GetRecords() const { return m_records; }

    /// Brings a row into the middle, as far as the ends allow.
    void ScrollTo(int index)
    {
        if (m_table)
            ShowInMiddle(*m_table, index);
    }

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_records.size()); }

    engine::Size tableCellSizeForIndex(engine::TableView*, int index) override
    {
        if (m_rowSize == engine::Size::Zero)
        {
            const engine::Node* row = Dialogs().Create<Row>(m_layout);
            m_rowSize = row ? row->contentSize() : engine::Size(1, 1);
        }
        if constexpr (requires(const Record& record) { Row::HeightOf(record); })
            return {m_rowSize.width, Row::HeightOf(m_records[size_t(index)])};
        return m_rowSize;
    }

    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override
    {
        auto* cell = Cell::Take(table, m_layout);
        if (cell)
            cell->GetItem()->SetRecord(m_records[size_t(index)], index);
        return cell;
    }

    void tableCellTouched(engine::TableView*, engine::TableCell* touched, engine::Touch* touch) override
    {
        auto* cell = dynamic_cast<Cell*>(touched);
        if (!cell)
            return;
        if constexpr (requires(Row & row) { row.OnTap(touch); })
            cell->GetItem()->OnTap(touch);
        else if constexpr (requires(Row & row) { row.OnTap(); })
            cell->GetItem()->OnTap();
    }

    void tableCellWillRecycle(engine::TableView*, engine::TableCell* recycled) override
    {
        if constexpr (requires(Row & row) { row.Release(); })
            if (auto* cell = dynamic_cast<Cell*>(recycled))
                cell->GetItem()->Release();
    }

private:
    using Cell = ScrollItemCell<Row>;

    static auto Key(const Record& record)
    {
        if constexpr (requires { Row::KeyOf(record); })
            return Row::KeyOf(record);
        else
            return record;
    }

    void ShowWhetherEmpty()
    {
        if (m_emptyNote)
            m_emptyNote->removeFromParent();
        m_emptyNote.reset();
        if (!m_records.empty() || m_whenEmpty.why.empty() || !m_table->parent())
            return;
        m_emptyNote = EmptyList::Create(m_whenEmpty);
        if (m_emptyNote)
            PlaceOver(*m_table, *m_emptyNote);
    }

    std::string m_layout;
    engine::Size m_rowSize;
    std::vector<Record> m_records;
    engine::RefPtr<engine::TableView> m_table;
    EmptyList::Text m_whenEmpty;
    engine::RefPtr<EmptyList> m_emptyNote;
};
