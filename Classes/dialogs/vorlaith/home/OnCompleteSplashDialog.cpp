/*
 * Decides whether a completed building has something to announce, gathers it as a list of
 * novelties and shows them as a row of cards with tooltips. Show filters by building, gets the
 * list from Novelty::OfLevel and passes it to Fill, which sets up the table view with the dialog
 * as its source and delegate. For completions that the player missed, ShowUnseen queues one popup
 * each, and a popup takes its building from Home() only when its turn comes. The button then leads
 * on to another window, chosen by the building's class.
 */
#include "dialogs/vorlaith/home/OnCompleteSplashDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/army/ArmyControlDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/research/ForgeDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/HomeMapController.h"
#include "game_logic/village/map/Map.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "schemas/buildings_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/NumberFormat.h"
#include "utils/StatManager.h"

#include <algorithm>

using namespace engine;
using Lib::Buildings::Class;

namespace
{
constexpr const char* c_tooltipTimer = "OnCompleteSplashDialog::tableCellHighlight";
constexpr int c_itemTag = 1;

// A type that the table doesn't know counts as Other, which announces nothing.
Class ClassOf(int typeId)
{
    const Lib::Buildings::Type* type = BuildingTable().GetBuildingType(typeId);
    return type ? type->buildingClass() : Class::Other;
}

/// How many buildings of a type the last level below this one that names it allows.
int AllowedBefore(int typeId, int level, int unlockedType)
{
    // Goes down level by level and stops at the first that names the type. If level 3 allows 2,
    // level 4 doesn't name it and level 5 allows 3, the answer for level 5 is 2. A type that no
    // earlier level names gives 0, so its whole count is new.
    for (int earlier = level - 1; earlier > 0; --earlier)
        if (const Lib::Buildings::Level* record = BuildingTable().GetBuildingLevel(typeId, earlier))
            for (const auto* unlock : Lib::Each(record->buildingUnlocks()))
                if (unlock->buildingType() == unlockedType)
                    return unlock->count();
    return 0;
}

// Two conditions: the village must have a building of the type and level that the rules name, if
// they name both, and the completed building must be of a class that unlocks things.
bool WillShowUnlocks(const GameBuilding& building)
{
    const Lib::RulesLib& rules = *Lib::Loc::Get<Lib::RulesLib>();
    const int lockType = rules.GetPresentationUILockBuildingId();
    const int lockLevel = rules.GetPesentationUILockBuildingLevel();
    const auto levelOf = [&](const BuildingInfo& info) { // the map hears of a completion before the manager does
        return info.GetId() == building.GetBuildingInfo().GetId() ? building.GetLevel() : info.GetLevel();
    };
    const auto countFrom = [&](int typeId, int level) {
        return std::ranges::count_if(Buildings().GetBuildingsOfType(typeId),
                                     [&](const BuildingInfo& info) { return levelOf(info) >= level; });
    };
    if (lockType > 0 && lockLevel > 0 && countFrom(lockType, lockLevel) == 0)
        return false;

    const Class kind = ClassOf(building.GetTypeId());
    // The count includes this building itself, so 1 means that no other has come this far. A
    // second barracks that reaches level 5 while the first stands at 6 makes it 2, and nothing is
    // shown.
    if (kind == Class::Barracks) // only the first to get there
        return countFrom(building.GetTypeId(), building.GetLevel()) < 2;
    return kind == Class::Townhall || kind == Class::Lab || kind == Class::Alchemist;
}

std::string PictureOf(const Novelty& novelty)
{
    if (novelty.kind == Novelty::Spell)
        return Spells().GetPrototypeAssetIfNeeded(novelty.id) + "_278x350";
    const UnitManager& units = Units();
    const std::string asset = units.GetPrototypeAssetIfNeeded(novelty.id);
    return units.IsHero(novelty.id) ? "HeroesPortraits/" + asset : asset + "_278x350";
}

/// Tells of what was completed while the player was away from his village.
class LatePopup final : public DialogPopup
{
    CCBLayer* CreatePopup() const override
    {
        // What comes out of the queue may be null or have nothing to tell; Show copes with both,
        // and then no window opens.
        OnCompleteSplashDialog::Show(Home().TakeUnseenCompletion());
        return nullptr; // it is an ordinary window from here on
    }
    int GetPriority() const override { return DialogManager::Normal; }
};

void SendStat(const char* action)
{
    gc()->GetStatManager()->Event("CompleteSplashDialog", {{"action", action}});
}
} // namespace

CCB_CLASS(OnCompleteSplashItem);
CCB_CLASS(OnCompleteSplashDialog);

std::vector<Novelty> Novelty::OfLevel(int typeId, int level)
{
    std::vector<Novelty> found;
    // The nearest record may be of another level than the one asked for, which is why the
    // comparison further down uses record->level().
    const Lib::Buildings::Level* record = BuildingTable().GetNearestBuildingLevel(typeId, level);
    if (!QX_ASSERT(record, "OnCompleteSplashDialog::InitWithBuilding: building(%d) with level(%d) does not exist",
                   typeId, level))
        return found;

    for (const auto* unlock : Lib::Each(record->unitUnlocks()))
        found.push_back({Unit, unlock->id(), unlock->level()});
    for (const auto* unlock : Lib::Each(record->spellUnlocks()))
        found.push_back({Spell, unlock->id(), unlock->level()});
    // Trainable units and producible spells are listed by id alone, so they keep the default level
    // 1, for which the card hides its level line.
    for (const int unitId : Lib::Each(record->trainableUnits()))
        found.push_back({Unit, unitId});
    for (const int spellId : Lib::Each(record->producibleSpells()))
        found.push_back({Spell, spellId});
    // Buildings are looked at only if there are neither units nor spells, so a list never mixes
    // the two sorts. Fill relies on this.
    if (!found.empty())
        return found;

    for (const auto* unlock : Lib::Each(record->buildingUnlocks()))
    {
        const int type = unlock->buildingType();
        // The record gives the total allowed, while the card shows the gain: 3 now after 2 before
        // is shown as x1. Left out are the building's own type, types without a gain and those
        // that TopEvent ties to a resource.
        const int more = unlock->count() - AllowedBefore(typeId, record->level(), type);
        if (type != typeId && more > 0 && TopEvent().GetResourceIdByBuildingTypeId(type) == 0)
            found.push_back({Building, type, unlock->maxLevel(), more});
    }
    return found;
}

std::string Novelty::GetTitle() const
{
    // The kind picks the prefix and the id ends the key, so unit 12 is named by T_UNIT_12.
    return tr((kind == Building ? "T_BUILDING_" : kind == Unit ? "T_UNIT_" : "T_SPELL_") + std::to_string(id));
}

std::string Novelty::GetDescription() const
{
    const std::string number = std::to_string(id);
    // All decorations share one text; other buildings each have their own by number.
    if (kind == Building)
        return tr(ClassOf(id) == Class::Decor ? "T_DECOR_SHORT_DESC" : "T_BUILDING_SHORT_DESCRIPTION_" + number);
    if (kind == Spell)
        return tr("T_SPELL_SHORT_DESC_" + number);
    return tr((Units().IsHero(id) ? "T_HERO_DESCRIPTION_" : "T_UNIT_SHORT_DESC_") + number);
}

OnCompleteSplashItem* OnCompleteSplashItem::Create()
{
    return Dialogs().CreateFromModel<OnCompleteSplashItem>("Dialogs/OnCompleteSplash/OnCompleteSplashItem.rsa",
                                                           "OnCompleteSplashItem");
}

void OnCompleteSplashItem::SetNovelty(const Novelty& novelty)
{
    const bool isBuilding = novelty.kind == Novelty::Building;
    // Cards are reused as the table scrolls, so the picture of the previous novelty has to go,
    // from both nodes, since the kind may have changed too.
    m_nodeForIcon->removeAllChildren();
    m_nodeForBuilding->removeAllChildren();
    if (isBuilding)
        CompositeViewFactory::CreateForGUI(novelty.id, novelty.level, m_nodeForBuilding.GetNode());
    else
        utils::image::ClipImageIntoNode(m_nodeForIcon.GetNode(), PictureOf(novelty));

    m_labelName->setString(novelty.GetTitle());
    // Buildings always show the line, with their number; units and spells only above level 1.
    m_nodeLine->setVisible(isBuilding || novelty.level > 1);
    m_spriteArrow->setVisible(!isBuilding);
    UpdateLabel(m_labelItem, isBuilding ? "x" + std::to_string(novelty.count) : FormatLevel(novelty.level));
}

OnCompleteSplashDialog* OnCompleteSplashDialog::Show(const GameBuilding* building)
{
    // Null is allowed, as LatePopup passes on whatever it took. Each way out before the dialog is
    // pushed returns null and sends no statistics.
    if (!building || !WillShowUnlocks(*building))
        return nullptr;
    std::vector<Novelty> novelties = Novelty::OfLevel(building->GetTypeId(), building->GetLevel());
    if (novelties.empty())
        return nullptr;
    auto* dialog =
        Dialogs().CreateFromModelAtHome<OnCompleteSplashDialog>("Dialogs/OnCompleteSplash/OnCompleteSplashDialog.rsa");
    if (!dialog)
        return nullptr;
    // Filled before it is pushed, so the window never appears without its cards.
    dialog->Fill(*building, std::move(novelties));
    SendStat("open");
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void OnCompleteSplashDialog::ShowUnseen()
{
    for (size_t i = 0; i < Home().CountUnseenCompletions(); ++i)
        Dialogs().PushPopup(std::make_shared<LatePopup>());
}

void OnCompleteSplashDialog::OnLoaded()
{
    m_tooltip->setVisible(false);
    m_labelNewItems->setString(tr("T_NOW_AVAILABLE"));
}

void OnCompleteSplashDialog::Fill(const GameBuilding& building, std::vector<Novelty> novelties)
{
    // Ids are kept instead of a pointer, because the building may be gone from the map by the time
    // the button is pressed.
    m_buildingServerId = building.GetBuildingInfo().GetId();
    m_buildingTypeId = building.GetTypeId();
    m_novelties = std::move(novelties);
    UpdateLabel(m_labelTitle, tr("T_COMPLETE_SPLASH_BUILDING_" + std::to_string(m_buildingTypeId)));
    UpdateLabel(m_labelButton, tr("T_COMPLETE_SPLASH_BUTTON_" + std::to_string(m_buildingTypeId)));
    // The first novelty speaks for all, as buildings never share a list with units or spells. The
    // list must not be empty here; Show sees to that.
    m_stateNodeParent->SetState(m_novelties.front().kind == Novelty::Building ? 0 : 1);
    // This card is only measured and never added to the window. Its size must be known before the
    // table asks for it in cellSizeForTable.
    if (const OnCompleteSplashItem* sample = OnCompleteSplashItem::Create())
        m_cellSize = sample->contentSize();

    // Cards that all fit stand still in the middle.
    const Size room = m_nodeScroll->contentSize();
    // With cards 200 wide in a room of 700, three need 600: the table is 600 wide, starts at 50
    // and doesn't scroll. Five need 1000, so the table fills the 700 from 0 and scrolls.
    const float needed = m_cellSize.width * float(m_novelties.size());
    const float width = std::min(needed, room.width);
    m_tableView = TableView::create(nullptr, {width, m_cellSize.height});
    m_tableView->setDirection(ScrollView::Direction::Horizontal);
    m_tableView->setScrollingEnabled(needed > room.width);
    m_tableView->setPosition((room.width - width) / 2, (room.height - m_cellSize.height) / 2);
    m_tableView->setSource(this);
    m_tableView->setTableDelegate(this);
    m_nodeScroll->addChild(m_tableView);
    // Comes last, since loading calls back into this dialog for the number, size and content of
    // the cells.
    m_tableView->reload();
}

TableCell* OnCompleteSplashDialog::tableCellAtIndex(TableView* table, int index)
{
    // A cell that has scrolled out is used again with its card; a new one is built only if none is
    // free. Either way the card is filled anew below.
    TableCell* cell = table->dequeueCell();
    if (!cell)
    {
        OnCompleteSplashItem* item = OnCompleteSplashItem::Create();
        if (!item)
            return nullptr;
        item->setScale(1);
        // Placed at its own anchor point, the card has its lower left corner at the cell's origin.
        item->setPosition(item->anchorInPoints());
        cell = TableCell::create();
        cell->setContentSize(m_cellSize);
        cell->addChild(item, 0, c_itemTag);
    }
    static_cast<OnCompleteSplashItem*>(cell->childByTag(c_itemTag))->SetNovelty(m_novelties[size_t(index)]);
    return cell;
}

void OnCompleteSplashDialog::tableCellHighlighted(TableView*, TableCell* cell)
{
    HideTooltip();
    // The short wait lets a scroll or a release cancel the tooltip through HideTooltip, so that it
    // doesn't flash up when the player only swipes. The index is kept, not the cell, as a cell can
    // be reused for another novelty meanwhile.
    scheduleOnce([this, index = cell->index()](float) { ShowTooltip(index); }, 0.1f, c_tooltipTimer);
}

void OnCompleteSplashDialog::ShowTooltip(int index)
{
    // There is no cell if the card has scrolled out of view by now.
    const TableCell* cell = m_tableView->cellAtIndex(index);
    if (!cell || !m_tooltip->parent())
        return;
    m_tooltip->setVisible(true);
    m_tooltip->SetTitle(m_novelties[size_t(index)].GetTitle());
    m_tooltip->SetString(m_novelties[size_t(index)].GetDescription());
    m_tooltip->UpdateLayout();
    // Only x follows the card: its middle, taken through world coordinates into those of the
    // tooltip's parent. The height stays as laid out.
    m_tooltip->setPositionX(m_tooltip->parent()->toNode(cell->toWorld(Vec2(m_cellSize) / 2)).x);
}

void OnCompleteSplashDialog::HideTooltip()
{
    // Also drops a tooltip that is still waiting, which would otherwise appear after the touch has
    // ended.
    unschedule(c_tooltipTimer);
    m_tooltip->setVisible(false);
}

void OnCompleteSplashDialog::OnClose()
{
    SendStat("close");
    Close();
}

void OnCompleteSplashDialog::OnButton()
{
    SendStat("ButtonPress");
    utils::sound::PlayClickSound();
    Close();
    const Class kind = ClassOf(m_buildingTypeId);
    const GameBuilding* building = gc()->GetHomeMap()->GetBuildingByServerId(m_buildingServerId);
    // The shop needs no building, so it opens even if this one can't be found. A laboratory leads
    // to the forge, and whatever else gets a window, barracks and alchemists, to army control. If
    // their building is gone, the window just closes.
    if (kind == Class::Townhall)
    {
        Shop2Dialog::ShowShopAny("CompleteSplashDialog");
    }
    else if (building && kind == Class::Lab)
    {
        ForgeDialog::ShowDialog(building);
    }
    else if (building)
    {
        ArmyControlDialog::Show("complete_splash");
    }
}
