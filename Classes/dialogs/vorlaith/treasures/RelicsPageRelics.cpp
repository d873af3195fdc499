/*
 * Feeds the table of relics from the list that the artefacts manager keeps. Update has the manager
 * rebuild that list and then reloads the table, which asks back here for the number of rows, their
 * sizes and their cells. A row is a triad of pointers, and the kind of its first entry decides
 * whether it is a title or holds relics.
 */
#include "dialogs/vorlaith/treasures/RelicsPageRelics.h"

#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "utils/Localization.h"

#include <algorithm>

using namespace engine;
using Cell = ScrollItemCell<RelicsRowRelic>;
using Kind = RelicsDataSource::Kind;

CCB_CLASS(RelicsRowRelic);
CCB_CLASS(RelicsPageRelics);

namespace
{
constexpr Size c_titleSize{920, 60}; // layout units
constexpr Size c_relicsSize{920, 355};

const RelicsDataSource& Relics()
{
    return Artefacts().GetRelicsDataSource();
}

/// Null when the list has become shorter since the table was filled.
const RelicsDataSource::Triad* FindRow(int index)
{
    const auto& triads = Relics().GetTriads();
    // The cast turns a negative index into a huge one, so a single comparison covers both ends.
    return size_t(index) < triads.size() ? &triads[size_t(index)] : nullptr;
}
} // namespace

void RelicsRowRelic::SetData(const RelicsDataSource::Triad& triad)
{
    // The first entry must not be null; the other two may be.
    const Kind kind = triad.front()->kind;
    m_nodePlaceholder->setVisible(kind != Kind::Relic);
    m_nodeData->setVisible(kind == Kind::Relic);
    m_labelPlaceholder->setString(tr(kind == Kind::YourRelics ? "T_YOUR_RELICS" : "T_NOT_YOUR_RELICS"));
    // A title row empties its three cards, and so does each missing entry: a row with one relic
    // leaves two cards hidden. Otherwise a reused row would show old relics.
    for (size_t i = 0; const auto* item : {&m_item1, &m_item2, &m_item3})
    {
        const RelicsDataSource::Data* data = triad[i++];
        if (data && kind == Kind::Relic)
            (*item)->SetData(*data);
        else
            (*item)->Reset();
    }
}

RelicsPageRelics::~RelicsPageRelics()
{
    // The table is reference-counted and may outlive the page, so it must not keep a pointer to
    // it.
    if (m_table)
        m_table->setSource(nullptr);
}

void RelicsPageRelics::OnLoaded()
{
    m_table = ItemTable::createIn(*m_nodeForTable, this);
    m_updateConnection = Artefacts().GetUpdateSignal().Connect([this] { Update(); });
}

void RelicsPageRelics::Update()
{
    // The list comes first, because the reload reads its rows from it.
    Artefacts().UpdateRelicsList();
    m_table->ReloadInPlace();
}

void RelicsPageRelics::ScrollToRelic(int relicId, bool open)
{
    const RelicsDataSource::Data* relic = Relics().GetDataById(relicId);
    if (!relic)
        return;
    const auto& triads = Relics().GetTriads();
    // Compares addresses, not ids: the triads point to the same objects that GetDataById returns.
    // A relic in the fifth triad gives row 4.
    const auto holds = [=](const auto& triad) { return std::ranges::find(triad, relic) != triad.end(); };
    m_table->CentreRow(int(std::ranges::find_if(triads, holds) - triads.begin()));
    if (open)
        RelicsItemRelic::ShowSomeDialog(*relic);
}

int RelicsPageRelics::numberOfCellsInTableView(TableView*)
{
    return int(Relics().GetTriads().size());
}

Size RelicsPageRelics::tableCellSizeForIndex(TableView*, int index)
{
    const RelicsDataSource::Triad* row = FindRow(index);
    // A row that is gone counts as a row of relics. At a scale of 2 a title is 120 high.
    return (row && row->front()->kind != Kind::Relic ? c_titleSize : c_relicsSize) * Reader::resolutionScale;
}

TableCell* RelicsPageRelics::tableCellAtIndex(TableView* table, int index)
{
    const RelicsDataSource::Triad* row = FindRow(index);
    Cell* cell = row ? Cell::Take(table, "relics_row_relic.ccbi") : nullptr;
    if (!cell)
        return nullptr;
    // The size must be set before the item is centred in the cell.
    cell->setContentSize(tableCellSizeForIndex(table, index));
    Layout::CenterInParent(cell->GetItem());
    cell->GetItem()->SetData(*row);
    return cell;
}
