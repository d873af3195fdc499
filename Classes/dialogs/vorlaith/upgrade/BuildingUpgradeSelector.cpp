/*
 * Shows the builders' list over the home map and leads from a row to its building or to the shop.
 * Reload fetches the rows, fits the window to their number and lets the table ask for its cells,
 * which are reused and filled from the rows by index. It runs on loading and whenever the home map
 * reports new buildings, and keeps the scroll position where it can. A touch on a cell is passed
 * to its item, while one outside the window calls the function given to Create, which is to hide
 * the list.
 */
#include "dialogs/vorlaith/upgrade/BuildingUpgradeSelector.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/widgets/CostGuiHelper.h"
#include "dialogs/vorlaith/widgets/Countdown.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "map_layers/home/HomeMapLayer.h"
#include "utils/EventBus.h"
#include "utils/Localization.h"

#include <algorithm>

using namespace engine;
using State = BuildingUpgradeData::State;

CCB_CLASS(BuildingUpgradeItem);
CCB_CLASS(BuildingUpgradeSelector);

namespace
{
constexpr const char* c_model = "Dialogs/BuildingUpgradeSelector.rsa";
constexpr const char* c_itemName = "BuildingUpgradeItem";
constexpr Size c_cellSize{615, 50};
// Nine rows of 50 make the list 450 high at most; further rows have to be scrolled to.
constexpr int c_mostRows = 9;

BuildingUpgradeItem* ItemOf(const TableCell* cell)
{
    // Finds the item by the name under which tableCellAtIndex creates it, so both have to use the
    // same constant.
    return cell ? dynamic_cast<BuildingUpgradeItem*>(cell->childByName(c_itemName)) : nullptr;
}
} // namespace

void BuildingUpgradeItem::OnLoaded()
{
    m_labelNew->setString("NEW");
    // SetData shifts the label from this place. Starting from the label's current position would
    // move it further each time the cell is reused.
    m_nameX = m_labelBuilding->positionX();
}

void BuildingUpgradeItem::SetData(const BuildingUpgradeData& row)
{
    // A copy, since Reload replaces the rows while the item still needs its own for the cost and
    // for touches.
    m_row = row;
    const bool isWork = row.state == State::InConstruction;
    const size_t count = row.buildings.size();
    m_labelBuilding->setString(TextFor("T_BUILDING_", row.typeId) + (count > 1 ? " x" + std::to_string(count) : ""));
    // Without a hammer the name moves left into the free space.
    m_labelBuilding->setPositionX(m_nameX - (isWork ? 0 : m_spriteHammer->boundingBox().width));
    m_labelNew->setVisible(row.state == State::New);
    // Follows the end of the name: a label at 20 that is 200 wide at a scale of 0.5 puts the tag
    // at 130.
    m_labelNew->setPositionX(m_labelBuilding->positionX() +
                             m_labelBuilding->lastLineWidth() * m_labelBuilding->scaleX() + 10);
    m_spriteDivider->setVisible(row.showDivider);
    m_spriteHammer->setVisible(isWork);
    m_labelTimer->setVisible(isWork);
    ShowCost();

    // A reused cell may still carry the countdown of its former row, so an offer has to stop it.
    if (isWork)
        Countdown{.end = row.completeTime, .format = Countdown::Words}.Run(m_labelTimer);
    else
        Countdown::Stop(m_labelTimer.GetNode());
}

void BuildingUpgradeItem::ShowCost()
{
    const CostGuiHelper::Pairs pairs = CostGuiHelper{.m_spriteKind = CostGuiHelper::New,
                                                     .m_cost = &m_row.cost,
                                                     .m_textColor = Color3B::White,
                                                     .m_available = PlayerResources(),
                                                     .m_fontSize = 24,
                                                     .m_parentScale = utils::GetResolutionScale()}
                                           .CreatePairs();
    // There is room for two resources; a third one would not be shown. Both holders are emptied
    // even if the cost has a single entry, as they may hold the previous row's.
    size_t place = 0;
    for (const auto* holder : {&m_nodeForCost1, &m_nodeForCost2})
    {
        (*holder)->removeAllChildren();
        if (place < pairs.size())
            Layout::AddAndAlignInParent(holder->GetNode(), pairs[place++], Layout::HAlign::Left);
    }
}

void BuildingUpgradeItem::OnTouch()
{
    // A second touch during the flash starts it from the beginning again.
    m_spriteBackground->setOpacity(0);
    motion::Restart(m_spriteBackground, Sequence::create({FadeTo::create(0.1f, 80), FadeTo::create(0.2f, 0)}));
    // No buildings means a row for a new one, which is bought in the shop.
    if (m_row.buildings.empty())
    {
        Shop2Dialog::ShowShopFind("BuildingUpgradeSelector", m_row.typeId);
        return;
    }
    // Repeated touches go through the group in turn: 0, 1, 2 and 0 again for three buildings. The
    // index outlives a change of the row, so it is first limited to the present group.
    const size_t index = std::min(m_nextBuildingIndex, m_row.buildings.size() - 1);
    m_nextBuildingIndex = (index + 1) % m_row.buildings.size();
    GameBuilding* building = FindHomeBuilding(m_row.buildings[index]);
    // The row may be older than the map, so the building is looked up by its id on each touch and
    // may no longer be found.
    if (!building || !gc()->GetHomeMapLayer())
        return;
    gc()->GetHomeMapLayer()->LookAtIsoAction(building->GetIsoPos(), 0);
    EventBus::Instance()->m_selectBuilding.Call(building);
}

// `toHide` must not be empty, because onTouchBegan calls it without a test.
BuildingUpgradeSelector* BuildingUpgradeSelector::Create(std::function<void()> toHide)
{
    auto* list = Dialogs().CreateFromModel<BuildingUpgradeSelector>(c_model, "BuildingUpgradeSelector");
    if (!list)
        return nullptr;
    list->m_toHide = std::move(toHide);
    list->setPosition(0, 0);
    return list;
}

void BuildingUpgradeSelector::OnLoaded()
{
    m_tableView->setDirection(ScrollView::Direction::Vertical);
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    // Puts row 0 at the bottom, which is the order that ListBuildingUpgrades delivers.
    m_tableView->setFillOrder(TableView::FillOrder::BottomUp);
    UpdateUI();
    // The smallest offset shows the upper end of the list, so it opens with the constructions in
    // view, if there are any.
    m_tableView->setContentOffset(m_tableView->minOffset());

    m_connections.AddConnection(Home().GetGotBuildingsSignal().Connect([this] { Reload(); }));
    m_connections.AddConnection(Dialogs().GetDialogPushedSignal().Connect([this](CCBLayer* dialog) {
        // Another window hides the list together with its parent. The shop is left out, as the
        // rows of new buildings open it themselves.
        if (parent() && !dynamic_cast<Shop2Dialog*>(dialog))
            parent()->setVisible(false);
    }));
}

void BuildingUpgradeSelector::OnAdded()
{
    AddTargetedDelegate(this);
    utils::sound::PlayOpenSound();
}

void BuildingUpgradeSelector::UpdateUI()
{
    m_labelNoData->setString(tr("T_NO_BUILDINGS_TO_SHOW"));
    Reload();
}

/// Who is at the top, where the work stands that is done next, stays there.
void BuildingUpgradeSelector::Reload()
{
    const Vec2 offset = m_tableView->contentOffset();
    // Has to be found out before the rows and the size change, as both move the smallest offset.
    // The 1 allows for rounding.
    const bool isAtTop = offset.y < m_tableView->minOffset().y + 1;
    m_rows = ListBuildingUpgrades();
    m_labelNoData->setVisible(m_rows.empty());
    // An empty list keeps the height of one row, beside the text that says so.
    Resize(std::clamp(int(m_rows.size()), 1, c_mostRows));
    m_tableView->reload();
    // Rows that fit into the view could give an offset above 0, and clamp needs a lower bound that
    // isn't larger than the upper one. With 12 rows the top is at 450 - 600 = -150; if 10 are left
    // it is at -50, and a list scrolled to -120 moves to -50, while one at -30 stays.
    const float top = std::min(m_tableView->minOffset().y, 0.f);
    m_tableView->setContentOffset({offset.x, isAtTop ? top : std::clamp(offset.y, top, 0.f)});
}

/// Makes the list as high as so many rows. It hangs from its upper edge.
void BuildingUpgradeSelector::Resize(int rows)
{
    // Taken from the present height, so a call with the same number of rows changes nothing. From
    // 3 rows to 5 it is 100: the frame gets that much higher, and the table and the lower arrow
    // move down by as much.
    const float growth = c_cellSize.height * float(rows) - m_tableView->viewSize().height;
    const Size frame = m_spriteBackground->preferredSize();
    m_spriteBackground->setPreferredSize({frame.width, frame.height + growth});
    m_spriteArrowDown->setPositionY(m_spriteArrowDown->positionY() - growth);
    m_tableView->setPositionY(m_tableView->positionY() - growth);
    m_tableView->setViewSize({c_cellSize.width, c_cellSize.height * float(rows)});
}

Size BuildingUpgradeSelector::cellSizeForTable(TableView*)
{
    return c_cellSize;
}

TableCell* BuildingUpgradeSelector::tableCellAtIndex(TableView* table, int index)
{
    TableCell* cell = table->dequeueCell();
    // The item is created once for a cell and later just gets other data, so SetData has to set
    // everything that differs between rows.
    if (!cell)
    {
        cell = TableCell::create();
        cell->setContentSize(c_cellSize);
        Layout::AddAndCenterInParent(cell, Dialogs().CreatePart<BuildingUpgradeItem>(c_model, c_itemName));
    }
    if (BuildingUpgradeItem* item = ItemOf(cell); item && size_t(index) < m_rows.size())
        item->SetData(m_rows[size_t(index)]);
    return cell;
}

void BuildingUpgradeSelector::tableCellTouched(TableView*, TableCell* cell, Touch*)
{
    if (BuildingUpgradeItem* item = ItemOf(cell))
        item->OnTouch();
}

void BuildingUpgradeSelector::scrollViewDidScroll(ScrollView*)
{
    const float y = m_tableView->contentOffset().y;
    // An arrow appears once more than half a row is hidden on its side: with the top at -150, the
    // upper one shows above -125.
    m_spriteArrowUp->setVisible(y > m_tableView->minOffset().y + c_cellSize.height / 2);
    m_spriteArrowDown->setVisible(y < m_tableView->maxOffset().y - c_cellSize.height / 2);
}

bool BuildingUpgradeSelector::onTouchBegan(Touch* touch, Event*)
{
    // The parent may have been hidden by another window; the list must not react to touches then.
    if (!IsVisibleRecursive(this))
        return false;
    if (IsTouched(m_spriteBackground.GetNode(), touch))
        return true;
    m_toHide();
    // Runs after the list has been told to hide, so `toHide` must not destroy it at once. A touch
    // on one of these nodes is claimed, while others outside are left to whatever lies below.
    return std::ranges::any_of(m_exceptNodes, [=](const Node* node) { return IsTouched(node, touch); });
}
