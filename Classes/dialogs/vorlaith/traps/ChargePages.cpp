#include "dialogs/vorlaith/traps/ChargePages.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr Size c_cellSize{176, 412};
constexpr float c_turnTime = 0.3f;

struct ChargeCell final : TableCell
{
    std::array<ChargeItem*, 2> cards{}; // children, from the top
};
} // namespace

ChargePages::~ChargePages()
{
    if (m_table)
        m_table->setSource(nullptr);
}

void ChargePages::SetUp(TableView* table, ControlButton* left, ControlButton* right, Fill fill)
{
    m_table = table;
    m_left = left;
    m_right = right;
    m_fill = std::move(fill);
    if (!m_table)
        return;
    m_table->setDirection(ScrollView::Direction::Horizontal);
    m_table->setScrollingEnabled(false);
    m_table->setSource(this);
}

void ChargePages::SetColumns(std::vector<Column> columns)
{
    m_columns = std::move(columns);
    if (!m_table)
        return;
    m_table->reload();
    ShowPage(false);
}

int ChargePages::LastPage() const
{
    return std::max(int((m_columns.size() + c_columnsInPage - 1) / c_columnsInPage) - 1, 0);
}

void ChargePages::Turn(int by)
{
    m_page += by;
    ShowPage(true);
}

void ChargePages::ShowPage(bool animate)
{
    m_page = std::clamp(m_page, 0, LastPage());
    const Vec2 offset(-float(m_page) * c_cellSize.width * float(c_columnsInPage), 0);
    if (animate)
        m_table->setContentOffsetInDuration(offset, c_turnTime);
    else
        m_table->setContentOffset(offset);
    if (m_left)
        m_left->setVisible(m_page > 0);
    if (m_right)
        m_right->setVisible(m_page < LastPage());
}

Size ChargePages::cellSizeForTable(TableView*)
{
    return c_cellSize;
}

TableCell* ChargePages::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = dynamic_cast<ChargeCell*>(table->dequeueCell());
    if (!cell)
    {
        cell = make<ChargeCell>();
        cell->setContentSize(c_cellSize);
        for (size_t row = 0; row < cell->cards.size(); ++row)
        {
            ChargeItem* card = cell->cards[row] = ChargeItem::CreateItem();
            if (!card)
                return nullptr;
            const float height = c_cellSize.height / float(cell->cards.size());
            card->setPosition(c_cellSize.width / 2, c_cellSize.height - height * (float(row) + 0.5f));
            cell->addChild(card);
        }
    }
    for (size_t row = 0; row < cell->cards.size(); ++row)
        m_fill(*cell->cards[row], m_columns.at(size_t(index))[row]);
    return cell;
}
