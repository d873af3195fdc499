#include "dialogs/vorlaith/editor/StashStrip.h"

#include "common/utils/Assert.h"
#include "common/utils/Schedule.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "game_views/CompositeView/CompositeViewFactory.h"

#include <algorithm>

using namespace engine;

/// One place of the strip.
class GuiEditLayerItem final : public CCBNode
{
public:
    /// Null leaves it empty.
    void SetData(const TownEditManager::StashInfo* entry)
    {
        m_stateEmptyNode->setVisible(!entry);
        m_stateFilledNode->setVisible(entry);
        m_emptyNode->removeAllChildren();
        if (!entry)
            return;
        UpdateLabel(m_label, std::to_string(entry->ids.size()));
        CompositeViewFactory::CreateForGUI(entry->typeId, std::max(entry->level, 1), m_emptyNode.GetNode());
    }

    void SetSelected(bool selected) { m_selectSprite->setVisible(selected); }

private:
    CCB_MEMBER(Node, m_selectSprite);
    CCB_MEMBER(Node, m_emptyNode); // for the picture
    CCB_MEMBER(Label, m_label);
    CCB_MEMBER(Node, m_stateFilledNode);
    CCB_MEMBER(Node, m_stateEmptyNode);
};

CCB_CLASS(GuiEditLayerItem);

namespace
{
using Cell = ScrollItemCell<GuiEditLayerItem>;

constexpr const char* c_itemLayout = "gui_edit_item.ccbi";
constexpr const char* c_reloadTimer = "StashStrip::Reload";

int CountEntries()
{
    return int(Editor().GetStash().size());
}
} // namespace

StashStrip::StashStrip(Node& holder)
{
    if (const Node* item = Dialogs().Create<GuiEditLayerItem>(c_itemLayout);
        QX_ASSERT(item, "Failed to create GuiEditLayerItem!"))
        m_cellSize = {item->contentSize().width, holder.contentSize().height};
    m_table = TableView::create(this, holder.contentSize());
    m_table->setDirection(ScrollView::Direction::Horizontal);
    m_table->setTableDelegate(this);
    holder.addChild(m_table.get());
    Reload();
}

StashStrip::~StashStrip()
{
    Unschedule(c_reloadTimer, this);
}

void StashStrip::Refresh()
{
    ScheduleOnceUnlessWaiting([this] { Reload(); }, this, 0, c_reloadTimer);
}

void StashStrip::Reload()
{
    const bool isFull = CountPlaceholders() == 0;
    m_table->reload();
    m_table->setScrollingEnabled(isFull);
    const float end = isFull ? std::min(m_table->minOffset().x, 0.0f) : 0;
    m_table->setContentOffset({std::clamp(m_table->contentOffset().x, end, 0.0f), 0}); // there are fewer by now
}

int StashStrip::CountPlaceholders() const
{
    if (m_cellSize.width < 1 || !m_table)
        return 0;
    return std::max(int(m_table->viewSize().width / m_cellSize.width) + 1 - CountEntries(), 0);
}

int StashStrip::numberOfCellsInTableView(TableView*)
{
    return m_cellSize.width < 1 ? 0 : CountEntries() + CountPlaceholders();
}

TableCell* StashStrip::tableCellAtIndex(TableView* table, int index)
{
    Cell* cell = Cell::Take(table, c_itemLayout, m_cellSize);
    if (!cell)
        return nullptr;
    cell->GetItem()->SetData(index < CountEntries() ? &Editor().GetStash()[size_t(index)] : nullptr);
    cell->GetItem()->SetSelected(index == Editor().GetSelectedStashItem());
    return cell;
}

void StashStrip::tableCellTouched(TableView* table, TableCell* touched, Touch*)
{
    if (touched->index() >= CountEntries())
        return;
    Editor().StashItemSelected(touched->index());
    for (int i = 0; i < CountEntries(); ++i)
        if (auto* cell = static_cast<Cell*>(table->cellAtIndex(i)))
            cell->GetItem()->SetSelected(cell == touched);
}
