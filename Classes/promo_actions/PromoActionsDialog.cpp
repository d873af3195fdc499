/*
 * Shows the running sales as rows of a table and passes the chosen one to PromoActionsController.
 * SetData sorts the list, loads the table and then listens to the controller's signal; on each
 * signal Refresh takes the controller's list afresh, and an empty list closes the window. The
 * table asks for cells by index into m_actions, so that list has to be in its new order before the
 * table reloads.
 */
#include "promo_actions/PromoActionsDialog.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/Screen.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/ListPlace.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "engine/action/Actions.h"
#include "game_logic/controller/GameController.h"
#include "promo_actions/PromoActionLook.h"
#include "promo_actions/PromoActionsController.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;

namespace
{
using Cell = ScrollItemCell<PromoActionsItem>;

// Null for a plain cell, which tableCellAtIndex returns when it gets no row, so the touch handlers
// test the result.
PromoActionsItem* ItemOf(TableCell* cell)
{
    const auto* row = dynamic_cast<Cell*>(cell);
    return row ? row->GetItem() : nullptr;
}
} // namespace

CCB_CLASS(PromoActionsItem);
CCB_CLASS(PromoActionsDialog);

void PromoActionsItem::OnLoaded()
{
    m_labelTimeTitle->setString(tr("T_PROMO_ACTION_TIME"));
    UpdateLabel(m_labelMore, tr("T_DETAILS"));
}

void PromoActionsItem::SetData(const PromoAction& action)
{
    m_action = action;
    setVisible(action.type != PromoAction::Type::Undefined);
    // A row can be filled more than once, so the last sale's picture has to go before a new one is
    // added.
    m_nodeForIcon->removeAllChildren();
    if (Sprite* picture = CreatePicture(action))
        m_nodeForIcon->addChild(picture);
    SetSaleText();
    const promo::Texts texts = promo::GetTexts(action);
    m_labelTitle->setString(texts.title);
    m_labelDescription->setString(texts.description);

    Countdown{.end = action.timestampEnd, .format = Countdown::ClockUpToADay}.Run(m_labelTimeAmount);
}

void PromoActionsItem::Open(const char* from) const
{
    const PromoAction action = m_action; // opening it may refill this row
    gc()->GetStatManager()->Event("promoActions",
                                  {{"action", toString(action)}, {"whatHappens", "click"}, {"from", from}});
    Sl::Get<PromoActionsController>()->OnPromoItemTouch(action);
}

void PromoActionsItem::OnMore()
{
    Open("button");
}

void PromoActionsDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_SALES_HEADER"), LabelConfig(c_labelOutlineColorBrown));
    m_tableView->setFillOrder(TableView::FillOrder::TopDown);
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
}

void PromoActionsDialog::SetData(std::vector<PromoAction> actions, const PromoAction& shown)
{
    QX_ASSERT(std::ranges::count(actions, shown) > 0, "The shown sale isn't listed");
    // SetActions compares with m_shown, so this is set first.
    m_shown = shown;
    SetActions(std::move(actions));
    m_tableView->reload();
    m_listChanged = Sl::Get<PromoActionsController>()->GetNewActionSignal().Connect([this] { Refresh(); });
}

/// The one that the button has shown comes first, then those that end first.
void PromoActionsDialog::SetActions(std::vector<PromoAction> actions)
{
    m_actions = std::move(actions);
    // False sorts before true, so the shown sale leads whatever its end. With A shown and ending
    // at 900, B at 500 and C at 700, the order is A, B, C. Once the shown sale is gone, all keys
    // begin with true and the end alone decides; equal ends keep the order they came in.
    std::ranges::stable_sort(
        m_actions, {}, [this](const PromoAction& action) { return std::pair(action != m_shown, action.timestampEnd); });
}

void PromoActionsDialog::Refresh()
{
    // The callback below gets a row's old index, so the old order is kept until the reload is
    // done. If B leaves A, B, C, then 0 stays 0, 1 gives -1 as gone, and 2 becomes 1.
    const std::vector<PromoAction> old = m_actions;
    SetActions(Sl::Get<PromoActionsController>()->GetActions());
    ReloadInPlace(*m_tableView, [&](int index) {
        const auto found = std::ranges::find(m_actions, old[size_t(index)]);
        return found != m_actions.end() ? int(found - m_actions.begin()) : -1;
    });
    if (m_actions.empty())
        CloseBecause("noActions");
}

void PromoActionsDialog::OnClose()
{
    CloseBecause("user");
}

void PromoActionsDialog::CloseBecause(const char* why)
{
    gc()->GetStatManager()->Event("promoActions", {{"whatHappens", "close"}, {"why", why}});
    Close();
}

Size PromoActionsDialog::cellSizeForTable(TableView*)
{
    const float scale = utils::GetResolutionScale();
    return {950 * scale, 180 * scale};
}

TableCell* PromoActionsDialog::tableCellAtIndex(TableView* table, int index)
{
    Cell* cell = Cell::Take(table, "promo_actions_item.ccbi");
    if (!cell)
        return TableCell::create();
    cell->GetItem()->SetData(m_actions[size_t(index)]);
    return cell;
}

void PromoActionsDialog::tableCellTouched(TableView*, TableCell* cell, Touch*)
{
    // A touch on the row opens the sale just as its button does; only the source reported to
    // analytics differs.
    if (const PromoActionsItem* item = ItemOf(cell))
        item->Open("window");
}

void PromoActionsDialog::tableCellHighlighted(TableView*, TableCell* cell)
{
    if (PromoActionsItem* item = ItemOf(cell))
        item->runAction(ScaleTo::create(0.05f, 1.015f));
}

void PromoActionsDialog::tableCellUnhighlighted(TableView*, TableCell* cell)
{
    if (PromoActionsItem* item = ItemOf(cell))
        item->runAction(ScaleTo::create(0.1f, 1));
}
