/*
 * Runs the tab that lists artefacts by section, with a menu of categories, checkboxes for size and
 * ownership, and a title pinned over the scrolling rows. A new choice goes into m_filters, then
 * ApplyFilters has the data source rebuild its rows and the table reload from them through the
 * table callbacks. A signal of changed artefacts ends in the same rebuild, while one of changed
 * resources updates the runes and what is offered beside them. When a listed artefact is gained,
 * its picture flies to its place after the rebuild.
 */
#include "dialogs/vorlaith/treasures/ArtefactFilterTab.h"

#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/treasures/ArtefactDialogs.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "engine/input/Listener.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;
using Row = ArtefactFilterDataSource::Row;
using std::to_string;

CCB_CLASS(ArtefactFilterTab);

namespace
{
// Of the list's rows, in layout units.
constexpr float c_titleHeight = 54;
constexpr float c_ownedHeight = 176;
// A single artefact with a price makes its whole row this high.
constexpr float c_pricedHeight = 218;
constexpr float c_lockTime = 0.25f; // seconds
constexpr float c_menuSpeed = 30;

/// A row of the list. It makes its title and its artefacts when it first needs them.
class ArtefactCell final : public TableCell
{
public:
    // Cells are reused, so this one may have shown artefacts before: the empty list at the end
    // hides them and leaves the title alone.
    void ShowTitle(const Row& row, ArtefactFilterDataSource::Amounts amounts, bool withTotal)
    {
        if (!m_title && (m_title = ArtefactCategoryTitle::create()))
            addChild(m_title);
        if (m_title)
        {
            m_title->setVisible(true);
            m_title->setPosition(m_title->anchorInPoints());
            m_title->SetData(row.boostTemplateId, amounts, withTotal);
        }
        ShowItems({}, {});
    }

    /// Side by side in the middle.
    void ShowItems(const std::vector<const ArtefactData*>& artefacts, const ArtefactFilterItem::Opener& onTap)
    {
        if (m_title && !artefacts.empty())
            m_title->setVisible(false);
        // Runs to the longer of both lists: missing items are made, and spare ones from an earlier
        // row are hidden.
        for (size_t i = 0; i < std::max(artefacts.size(), m_items.size()); ++i)
        {
            if (i == m_items.size())
            {
                // The item keeps the opener it was made with; later calls change its artefact but
                // not its opener.
                ArtefactFilterItem* item = ArtefactFilterItem::CreateItem(onTap);
                if (!item)
                    return;
                m_items.push_back(item);
                addChild(item);
            }
            m_items[i]->setVisible(i < artefacts.size());
            if (i >= artefacts.size())
                continue;
            const Size size = m_items[i]->contentSize();
            // For three items 120 wide in a cell of 700, left is (700 - 360) / 2 = 170, and they
            // stand at 230, 350 and 470.
            const float left = (contentSize().width - size.width * float(artefacts.size())) / 2;
            m_items[i]->setPosition(left + size.width * (float(i) + 0.5f), contentSize().height - size.height / 2);
            m_items[i]->SetArtefact(*artefacts[i]);
        }
    }

    ArtefactFilterItem* FindItem(int artefactId) const
    {
        // A hidden item can still hold the id from an earlier row, so it doesn't count.
        const auto found = std::ranges::find_if(
            m_items, [=](const auto* item) { return item->isVisible() && item->GetArtefactId() == artefactId; });
        return found != m_items.end() ? *found : nullptr;
    }

private:
    ArtefactCategoryTitle* m_title = nullptr; // children
    std::vector<ArtefactFilterItem*> m_items;
};
} // namespace

ArtefactFilterTab* ArtefactFilterTab::CreateTab()
{
    return Dialogs().CreateFromModel<ArtefactFilterTab>("Dialogs/ArtefactFilterDialog/ArtefactFilterTab.rsa",
                                                        "ArtefactFilterTab");
}

ArtefactFilterTab::~ArtefactFilterTab()
{
    // The table was given this tab as source and delegate by plain pointer. Both are cleared so
    // that it can't call a tab that is being destroyed.
    if (m_tableViewArtefacts.IsInit())
    {
        m_tableViewArtefacts->setSource(nullptr);
        m_tableViewArtefacts->setTableDelegate(nullptr);
    }
}

void ArtefactFilterTab::OnLoaded()
{
    // The full size is taken before ShowAmounts first sets the bar to a share of it.
    m_fullBar = m_spriteProgress->contentSize();
    m_labelNothingFound->setString(tr("T_ARTEFACTS_NONE_FOUND"));
    m_labelSell->setString(tr("T_SELL"));
    // Comes before the menu and the table, which need its counts and its artefacts.
    m_dataSource.Init();
    SetUpFilters();
    SetUpMenu();
    SetUpTable();
    UpdateResources();
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { UpdateResources(); }));
    m_connections.AddConnection(
        Artefacts().GetArtefactCreatedSignal().Connect([this](int id) { OnArtefactCreated(id); }));
    m_connections.AddConnection(Artefacts().GetUpdateSignal().Connect([this] { OnArtefactsChanged(); }));
}

// What is listed

void ArtefactFilterTab::SetUpFilters()
{
    using enum ArtefactTabSavedFilters::ArtefactFilter;
    const auto setUp = [this](const auto& item, const std::string& text, Filter filter) {
        item->SetData(text, m_filters.IsChecked(filter),
                      [=, this](bool checked) { return OnFilterItemTouched(filter, checked); });
    };
    m_labelPercentFilterTitle->setString(tr("T_ARTEFACTS_PERCENT_FILTER"));
    setUp(m_checkItem5, "5%", Percent5);
    setUp(m_checkItem10, "10%", Percent10);
    setUp(m_checkItem17, "17%", Percent17);
    setUp(m_checkItemActive, tr("T_ACTIVE_ARTEFACTS"), OnlyActive);
}

bool ArtefactFilterTab::OnFilterItemTouched(Filter filter, bool checked)
{
    // The test itself sets the flag, so another tap within the lock time changes nothing and
    // returns false.
    if (std::exchange(m_filtersLocked, true))
        return false;
    scheduleOnce([this](float) { m_filtersLocked = false; }, c_lockTime, "UNLOCK");
    m_filters.SetChecked(filter, checked);
    ApplyFilters(true);
    return true;
}

void ArtefactFilterTab::SetUpMenu()
{
    // In the order of the enum, since the loops over it take the category from the position.
    m_categoryItems = {
        m_artefactMenuItemAll.GetNode(),   m_artefactMenuItemAttack.GetNode(), m_artefactMenuItemDefence.GetNode(),
        m_artefactMenuItemEco.GetNode(),   m_artefactMenuItemRob.GetNode(),    m_artefactMenuItemResDef.GetNode(),
        m_artefactMenuItemOrder.GetNode(), m_artefactMenuItemChaos.GetNode(),  m_artefactMenuItemSand.GetNode()};
    // The counter moves on for a missing item too, so that the following ones keep their
    // categories.
    for (int i = 0; ArtefactMenuItem * item : m_categoryItems)
        if (const auto category = Category(i++); item)
            item->InitCategory(category, [this](Category chosen) { OnCategorySelected(chosen); });
    SpreadCategories();
    ShowAmounts();

    m_stateNodeCategories->SetState(0);
    // While it is open, a tap anywhere else closes it and does nothing more.
    OneByOneListener& listener = m_touches.Add(*m_stateNodeCategories, true);
    listener.began = [this](Touch*, Event*) { return IsMenuOpened(); };
    listener.ended = [this](Touch*, Event*) { OpenMenu(false); };
}

/// One without artefacts is no choice: the others share its room.
void ArtefactFilterTab::SpreadCategories()
{
    // The first filled item keeps its place and the last one goes to the bottom place, even if the
    // item there is hidden. With places from 320 down to 0, five filled items stand at 320, 240,
    // 160, 80 and 0. A single one skips the loop below, so nothing is divided by zero.
    std::vector<Node*> filled;
    float top = 0, bottom = 0;
    for (int i = 0; ArtefactMenuItem * item : m_categoryItems)
    {
        const auto category = Category(i++);
        if (!item)
            continue;
        top = filled.empty() ? item->positionY() : top;
        bottom = item->positionY();
        item->setVisible(m_dataSource.GetCategoryInfo(category).total > 0);
        if (item->isVisible())
            filled.push_back(item);
    }
    for (size_t i = 1; i < filled.size(); ++i)
        filled[i]->setPositionY(top + (bottom - top) * float(i) / float(filled.size() - 1));
}

bool ArtefactFilterTab::IsMenuOpened() const
{
    // The target counts, not the current state, so a menu that is still moving is already taken as
    // open or closed.
    return m_stateNodeCategories->GetTargetState() + 1 == m_stateNodeCategories->GetStateCount();
}

void ArtefactFilterTab::OpenMenu(bool open)
{
    if (open != IsMenuOpened())
        m_stateNodeCategories->Play(m_stateNodeCategories->GetState(), open ? RSX::StateNode::c_lastState : 0, false,
                                    c_menuSpeed);
}

void ArtefactFilterTab::OnCategorySelected(Category category)
{
    OpenMenu(false);
    if (category == m_filters.GetCategory())
        return;
    m_filters.SetCategory(category);
    ShowAmounts();
    ApplyFilters(false);
}

void ArtefactFilterTab::ShowAmounts()
{
    const Category chosen = m_filters.GetCategory();
    // Set up again on each call because it takes on the chosen category; a tap on it opens or
    // closes the menu.
    m_artefactMenuItemSelected->InitCategory(chosen, [this](Category) { OpenMenu(!IsMenuOpened()); });
    for (int i = 0; ArtefactMenuItem * item : m_categoryItems)
    {
        const auto category = Category(i++);
        if (!item)
            continue;
        item->SetAmount(m_dataSource.GetCategoryInfo(category));
        item->SetSelected(category == chosen);
    }
    const auto [active, total] = m_dataSource.GetCategoryInfo(chosen);
    m_labelProgress->setString(to_string(active) + "/" + to_string(total));
    // Owning 3 of 12 fills a quarter of the bar; an empty category leaves it empty instead of
    // dividing by zero.
    ShowShare(*m_spriteProgress, m_fullBar, total > 0 ? float(active) / float(total) : 0);
}

void ArtefactFilterTab::UpdateResources()
{
    const int64_t runes = Resources().GetResource(c_resourceRuneArtefact);
    m_labelRunesAmount->setString(FormatGrouped(runes));
    // The sale is offered only when no listed artefact is left to make. As that depends on
    // ownership too, this method also runs after artefacts change, not just after runes do.
    ShowButton(m_button_OnSell, !m_dataSource.HasInactive() && runes > 0);
    m_checkItemActive->setVisible(m_dataSource.HasInactive());
}

void ArtefactFilterTab::OnSell()
{
    ArtefactRunesSaleDialog::Show();
}

// The list

void ArtefactFilterTab::SetUpTable()
{
    m_tableViewArtefacts->setDirection(ScrollView::Direction::Vertical);
    m_tableViewArtefacts->setFillOrder(TableView::FillOrder::TopDown);
    // Source and delegate have to be set before ApplyFilters below, which makes the table load
    // from them.
    m_tableViewArtefacts->setSource(this);
    m_tableViewArtefacts->setTableDelegate(this);
    m_tableViewArtefacts->SetCover(m_clippingNode.GetNode());
    m_clippingNode->setClippingRegion({Vec2::Zero, m_clippingNode->contentSize()});
    ApplyFilters(false);
}

void ArtefactFilterTab::ApplyFilters(bool keepPosition)
{
    m_dataSource.ApplyFilters(m_filters);
    // Filled in ascending order, which the binary search in UpdateCategoryPinnedTitle relies on.
    m_titleRows.clear();
    const auto& rows = m_dataSource.GetRows();
    for (int i = 0; i < int(rows.size()); ++i)
        if (rows[size_t(i)].isTitle)
            m_titleRows.push_back(i);
    // The old row number may now stand for another section or other amounts; -1 matches no row, so
    // the pinned title is filled again.
    m_pinnedRow = -1;
    m_nodeNothingFound->setVisible(rows.empty());
    m_tableViewArtefacts->ReloadInPlace();
    if (!keepPosition)
        m_tableViewArtefacts->setContentOffset({0, m_tableViewArtefacts->minOffset().y});
}

int ArtefactFilterTab::numberOfCellsInTableView(TableView*)
{
    return int(m_dataSource.GetRows().size());
}

Size ArtefactFilterTab::tableCellSizeForIndex(TableView* table, int index)
{
    const auto& rows = m_dataSource.GetRows();
    if (size_t(index) >= rows.size()) // a table asks for the first one even when there is none
        return Size::Zero;
    const Row& row = rows[size_t(index)];
    return {table->viewSize().width, row.isTitle ? c_titleHeight : row.hasInactive ? c_pricedHeight : c_ownedHeight};
}

TableCell* ArtefactFilterTab::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = dynamic_cast<ArtefactCell*>(table->dequeueCell());
    if (!cell)
        cell = make<ArtefactCell>();
    // The size has to be set first, as ShowItems centres the artefacts by it.
    cell->setContentSize(tableCellSizeForIndex(table, index));
    const Row& row = m_dataSource.GetRows().at(size_t(index));
    // While only owned artefacts are listed, the total equals the active ones, so the title is
    // told to go without it.
    if (row.isTitle)
        cell->ShowTitle(row, m_dataSource.GetBoostAmount(row.boostTemplateId),
                        !m_filters.IsChecked(ArtefactTabSavedFilters::OnlyActive));
    else
        cell->ShowItems(row.items, [this](const ArtefactData& artefact) { ShowArtefact(artefact); });
    return cell;
}

/// Names the section at the top of the view; the next one pushes it out.
void ArtefactFilterTab::UpdateCategoryPinnedTitle()
{
    // What is scrolled counts from the top of the list. Say titles stand at 0 and 406 and the list
    // is scrolled by 380: next is the one at 406, room is 26, and the pinned title is moved up by
    // 54 - 26 = 28. With 54 or more of room it stays at 0.
    const std::vector<float>& places = m_tableViewArtefacts->cellPositions();
    const float scrolled = m_tableViewArtefacts->contentOffset().y - m_tableViewArtefacts->minOffset().y;
    const auto placeOf = [&](int row) { return size_t(row) < places.size() ? places[size_t(row)] : 0; };
    const auto next = std::ranges::upper_bound(m_titleRows, scrolled, {}, placeOf);
    // At the top, or pulled beyond it, the list's own first title is in view, so the pinned one is
    // hidden.
    m_clippingNode->setVisible(next != m_titleRows.begin() && scrolled > 0);
    if (!m_clippingNode->isVisible())
        return;
    const float room = next != m_titleRows.end() ? placeOf(*next) - scrolled : c_titleHeight;
    m_nodePinnedTitle->setPositionY(std::max(c_titleHeight - room, 0.0f));
    // The title is filled only when the section changes, not for each step of scrolling.
    if (const int row = *std::prev(next); std::exchange(m_pinnedRow, row) != row)
    {
        const int boost = m_dataSource.GetRows().at(size_t(row)).boostTemplateId;
        m_categoryTitleLine->SetData(boost, m_dataSource.GetBoostAmount(boost),
                                     !m_filters.IsChecked(ArtefactTabSavedFilters::OnlyActive));
    }
}

// One artefact

void ArtefactFilterTab::ShowArtefact(const ArtefactData& artefact)
{
    if (artefact.active)
        ArtefactInfoDialog::ShowForArtefact(artefact);
    else
        ArtefactCreateDialog::ShowForArtefact(artefact);
}

void ArtefactFilterTab::OnArtefactCreated(int artefactId)
{
    if (!m_dataSource.SetArtefactActive(artefactId))
        return;
    ShowAmounts();
    UpdateResources();
    // Has to come before the flight, which looks for the artefact among the cells that are shown
    // now.
    ApplyFilters(true);
    FlyToItsPlace(artefactId);
}

void ArtefactFilterTab::OnArtefactsChanged()
{
    // Init replaces the artefacts that the rows point to. The two calls after it read counts
    // alone, and ApplyFilters then renews the rows.
    m_dataSource.Init();
    ShowAmounts();
    UpdateResources();
    ApplyFilters(true);
}

/// From the middle of the screen, where its window stands, to its place, if that is in view.
void ArtefactFilterTab::FlyToItsPlace(int artefactId)
{
    ArtefactFilterItem* item = nullptr;
    // The static cast holds because tableCellAtIndex hands out no other kind of cell. An artefact
    // that is filtered out or scrolled away is not found, and nothing flies.
    for (const auto& [index, cell] : m_tableViewArtefacts->shownCells())
        if (auto* found = static_cast<ArtefactCell&>(*cell).FindItem(artefactId))
            item = found;
    Sprite* picture = utils::image::CreateSpriteWithId(utils::ArtefactFilter::GetArtefactIconName(artefactId));
    if (!item || !picture)
        return;
    const Size layer = m_nodeForCreateDialog->contentSize();
    picture->setPosition(layer.width / 2, layer.height / 2);
    picture->setScale(1.3f);
    m_nodeForCreateDialog->addChild(picture);
    // Keeps the item alive until the picture arrives, even if the table drops its cell during the
    // flight.
    const RefPtr<ArtefactFilterItem> target(item);
    const auto arrive = [=] {
        // The cell may have been reused meanwhile for another artefact, which must not play the
        // animation.
        if (target->GetArtefactId() == artefactId)
            target->PlayCreateAnim();
    };
    const Vec2 place = m_nodeForCreateDialog->toNode(item->GetPicturePlace());
    picture->runAction(motion::After(
        0.2f, Sequence::create(Spawn::create(easeInOut(MoveTo::create(0.5f, place), 5), ScaleTo::create(0.5f, 0.7f)),
                               Call::create(arrive), RemoveSelf::create())));
}
