#pragma once

#include "dialogs/vorlaith/traps/ChargeItem.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/TableView.h"

#include <array>
#include <vector>

/// Cards of charges in two rows of five. They don't scroll: two arrows turn the pages.
class ChargePages final : private engine::TableSource
{
public:
    static constexpr size_t c_columnsInPage = 5;
    /// Charge ids, from the top; 0 where there is none.
    using Column = std::array<int, 2>;
    /// Shows a charge, or nothing, on a card.
    using Fill = std::function<void(ChargeItem&, int chargeId)>;

    ~ChargePages() override;
    void SetUp(engine::TableView* table, engine::ControlButton* left, engine::ControlButton* right, Fill fill);
    /// Shows other charges. Stays on the same page, if there still is one.
    void SetColumns(std::vector<Column> columns);
    /// 1: the next page, -1: the one before.
    void Turn(int by);

private:
    int LastPage() const;
    void ShowPage(bool animate);

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_columns.size()); }
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

    engine::RefPtr<engine::TableView> m_table;
    engine::RefPtr<engine::ControlButton> m_left;
    engine::RefPtr<engine::ControlButton> m_right;
    Fill m_fill;
    std::vector<Column> m_columns;
    int m_page = 0;
};
