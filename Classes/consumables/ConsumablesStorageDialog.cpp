#include "consumables/ConsumablesStorageDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/scene/NodeUtils.h"
#include "consumables/ConsumableDialogs.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "shop/LotsLib.h"
#include "utils/StatManager.h"

#include "schemas/consumables_generated.h"
#include "schemas/rewards_generated.h"

#include <algorithm>

using namespace engine;

namespace
{
constexpr Size c_rowSize{960, 190};
constexpr size_t c_places = ConsumablesStorageRow::c_places;

struct Cell final : TableCell
{
    ConsumablesStorageRow* row = nullptr;
};

/// Types that the rules don't list come last.
int RankOf(int typeId)
{
    int rank = 0;
    for (const int listed : Lib::Each(Lib::Loc::Get<Lib::Consumables>()->GetSortOrder()))
    {
        if (listed == typeId)
            break;
        ++rank;
    }
    return rank;
}
} // namespace

CCB_CLASS(ConsumablesStorageItem);
CCB_CLASS(ConsumablesStorageRow);
CCB_CLASS(ConsumablesStorageDialog);

void ConsumablesStorageItem::SetConsumable(const StorageItemInfo& item)
{
    setVisible(true);
    m_consumableId = item.id;
    const Lib::Consumable::Type* type = Consumable::ShowPicture(m_nodeForIcon.GetNode(), item.typeId);
    const float lifetime = type ? float(type->lifetime()) : 0;
    if (lifetime < 1)
        return m_stateNodePie->Play(0, 0, false, 1);
    const float passed = std::clamp(1 - float(gc()->GetTimeLeft(item.expire)) / lifetime, 0.f, 1.f);
    const auto states = float(m_stateNodePie->GetStateCount());
    m_stateNodePie->Play(int(std::lround(passed * (states - 1))), RSX::StateNode::c_lastState, false,
                         states / lifetime);
}

void ConsumablesStorageItem::SetEmpty()
{
    setVisible(false);
    m_consumableId = 0;
}

std::array<ConsumablesStorageItem*, c_places> ConsumablesStorageRow::GetItems() const
{
    return {m_item1.GetNode(), m_item2.GetNode(), m_item3.GetNode(), m_item4.GetNode(), m_item5.GetNode()};
}

void ConsumablesStorageRow::SetRowConsumables(std::span<const StorageItemInfo> items)
{
    for (size_t i = 0; ConsumablesStorageItem * place : GetItems())
    {
        if (i < items.size())
            place->SetConsumable(items[i++]);
        else
            place->SetEmpty();
    }
}

ConsumablesStorageDialog* ConsumablesStorageDialog::Show()
{
    auto* dialog =
        Dialogs().CreateFromModel<ConsumablesStorageDialog>(Consumable::c_dialogsModel, "ConsumablesStorageDialog");
    return Dialogs().PushDialog(dialog, DialogAction::CloseAll);
}

void ConsumablesStorageDialog::OnLoaded()
{
    m_labelTitle->SetText(tr("T_CONSUMABLES_STORAGE_TITLE"));
    m_labelButtonEmpty->SetText(tr("T_CONSUMABLES_EMPTY_BUTTON"));
    ListItems();
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    m_updateConnection = Consumables().GetUpdateConnectable().Connect([this](int) { UpdateConsumables(); });
}

void ConsumablesStorageDialog::OnAdded()
{
    m_tableView->reload();
    scrollViewDidScroll(m_tableView.GetNode());
    gc()->GetStatManager()->SendStat("openDialog", "buttonClick", "ConsumableDialog", "", "", 0, "", 0, "", 0, "");
}

void ConsumablesStorageDialog::ListItems()
{
    m_items.clear();
    for (const auto& [id, item] : Consumables().GetAllConsumables())
        m_items.push_back({id, item.typeId, item.expire});
    std::ranges::sort(m_items, {}, [](const StorageItemInfo& item) {
        return std::tuple(RankOf(item.typeId), item.typeId, item.expire, item.id);
    });
    UpdateEmptyState();
}

void ConsumablesStorageDialog::UpdateConsumables()
{
    ListItems();
    const float offset = m_tableView->contentOffset().y;
    m_tableView->reload();
    const bool scrolls = m_tableView->contentSize().height > m_tableView->viewSize().height;
    if (scrolls)
        m_tableView->setContentOffset({0, std::clamp(offset, m_tableView->minOffset().y, 0.f)});
    m_tableView->setScrollingEnabled(scrolls);
}

void ConsumablesStorageDialog::UpdateEmptyState()
{
    const bool empty = m_items.empty();
    const bool leadsToShop = empty && LotsTable().IsPearlShopUnlocked();
    m_labelDesc->setVisible(!leadsToShop);
    m_labelDesc->SetText(tr(empty ? "T_CONSUMABLES_STORAGE_LOCKED_HINT" : "T_CONSUMABLES_STORAGE_DESC"));
    m_labelEmpty->setVisible(empty);
    m_labelEmpty->SetText(tr(leadsToShop ? "T_CONSUMABLES_STORAGE_EMPTY" : "T_CONSUMABLES_STORAGE_LOCKED"));
    m_button_OnEmpty->setVisible(leadsToShop);
}

void ConsumablesStorageDialog::OnEmpty()
{
    Shop2Dialog::ShowPerlShopDialog("ConsumablesStorageDialog", Lib::RewardSubtype::Consumable);
    Close();
}

int ConsumablesStorageDialog::numberOfCellsInTableView(TableView*)
{
    return int((m_items.size() + c_places - 1) / c_places);
}

Size ConsumablesStorageDialog::cellSizeForTable(TableView*)
{
    return c_rowSize;
}

TableCell* ConsumablesStorageDialog::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = dynamic_cast<Cell*>(table->dequeueCell());
    if (!cell)
    {
        auto* row = Dialogs().CreatePart<ConsumablesStorageRow>(Consumable::c_dialogsModel, "ConsumablesStorageRow");
        if (!row)
            return nullptr;
        cell = make<Cell>();
        cell->setContentSize(c_rowSize);
        cell->addChild(cell->row = row);
    }
    cell->row->SetRowConsumables(std::span(m_items).subspan(size_t(index) * c_places));
    return cell;
}

void ConsumablesStorageDialog::tableCellTouched(TableView*, TableCell* cell, Touch* touch)
{
    for (const ConsumablesStorageItem* place : static_cast<Cell*>(cell)->row->GetItems())
    {
        if (place->GetConsumableId() > 0 && IsTouchInBB(touch, place))
            ConsumableInfoDialog::Show(place->GetConsumableId());
    }
}

/// A shade tells of what is hidden on its side.
void ConsumablesStorageDialog::scrollViewDidScroll(ScrollView* view)
{
    const auto shade = [](float hidden) {
        return uint8_t(255 * std::clamp(hidden / (c_rowSize.height / 2), 0.f, 1.f));
    };
    m_spriteScrollShadeBot->setOpacity(shade(-view->contentOffset().y));
    m_spriteScrollShadeTop->setOpacity(shade(view->contentOffset().y - view->minOffset().y));
}
