/*
 * Builds the row of things that a building level brings. SetLibBuildingLevel walks the level's
 * data once and stores one closure per cell in m_cells; the table then asks for the count and,
 * through tableCellAtIndex, runs the closure on the item that sits in the cell. The closures hold
 * copies of what they need, so they can run at any later time and more than once. Filling an item
 * also stores its title and description, which ShowHint reads back from the tapped cell and hands
 * to the one tooltip of the row.
 */
#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"

#include "common/utils/scene/Screen.h"
#include "dialogs/vorlaith/framework/ScrollItemCell.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_views/CompositeView/CompositeViewFactory.h"
#include "game_views/ObjectView/GuiBuildingView.h"
#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"
#include "top_event/TopEventManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/TimeFormat.h"

#include <algorithm>
#include <optional>

using namespace engine;

CCB_CLASS(UpgradeUnlockItem);
CCB_CLASS(UpgradeUnlockTooltip);
CCB_CLASS(UpgradeUnlockBlock);

namespace
{
using Item = UpgradeUnlockItem;
using Cell = ScrollItemCell<Item>;

// An empty result makes Begin hide the caption. Spells from producibleSpells are passed with level
// 1, so they end up without one.
std::string LevelCaption(int level)
{
    return level < 2 ? "" : FormatLevel(level);
}

/// Seconds of a unit's training once one more building trains it; 0 when that is the first. Nothing where the design
/// data doesn't say.
std::optional<int> NextTrainingTime(int unitId)
{
    const auto* unlock = BuildingTable().GetUnitProductionUnlock(unitId);
    if (!unlock)
        return std::nullopt;
    const BuildingManager& buildings = Buildings();
    const int type = unlock->buildingType(), level = unlock->buildingLevel();
    // Buildings in construction are counted at one level below the unlocking one, and added to
    // those that have it.
    const int training = buildings.GetBuildingsCountOfType(type, level, true) +
                         buildings.GetBuildingsCountOfTypeInConstruction(type, level - 1);
    if (training <= 0)
        return 0;
    const Lib::Units::Type* unit = UnitTable().GetUnitType(unitId);
    const auto* times = unit ? unit->hireTimes() : nullptr;
    // An empty list must stop here, because size() - 1 is unsigned and would wrap round.
    if (!times || times->size() == 0)
        return std::nullopt;
    // The count of present trainers is the index of the time with one more. With times {600, 400,
    // 300}, one trainer gives 400; five trainers are cut to the last index, 2, and give 300.
    return times->Get(std::min(unsigned(training), times->size() - 1));
}
} // namespace

// The common first step of the setters. It sets both frames and the caption anew and drops the old
// picture, so an item that is filled a second time shows nothing of its former content.
void UpgradeUnlockItem::Begin(bool isBuilding, const std::string& caption)
{
    m_spriteSquare->setVisible(isBuilding);
    m_spriteCircle->setVisible(!isBuilding);
    m_nodeText->setVisible(!caption.empty());
    m_label->setString(caption);
    m_nodeForIcon->removeAllChildren();
}

void UpgradeUnlockItem::SetBuilding(int typeId, int count, int level)
{
    Begin(true, "x" + std::to_string(count));
    GuiBuildingView* view = CompositeViewFactory::CreateForGUI(typeId, level, nullptr);
    m_nodeForIcon->addChild(view);
    view->InscribeInNode(m_nodeForIcon.GetNode(), level, utils::GetResolutionScale(), 0);

    const bool isDecor = GameBuildingHelpers::BuildingTypeHasClass(typeId, Lib::Buildings::Class::Decor);
    m_title = TextFor("T_BUILDING_", typeId);
    // Decor shares one description, while its title is still that of the type.
    m_desc = isDecor ? tr("T_DECOR_SHORT_DESC") : TextFor("T_BUILDING_SHORT_DESCRIPTION_", typeId);
}

void UpgradeUnlockItem::SetUnitLevel(int unitId, int level)
{
    ShowUnit(unitId, LevelCaption(level));
}

void UpgradeUnlockItem::SetUnit(int unitId, int seconds)
{
    ShowUnit(unitId, seconds > 0 ? utils::timeFormat::formatTime(seconds) : "");
}

// Heroes get a common title and no description, so their hint is a title alone.
void UpgradeUnlockItem::ShowUnit(int unitId, const std::string& caption)
{
    Begin(false, caption);
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), ArmyTile::GetAsset(unitId, false));
    const bool isHero = Units().IsHero(unitId);
    m_title = isHero ? tr("T_HERO") : TextFor("T_UNIT_", unitId);
    m_desc = isHero ? "" : TextFor("T_UNIT_SHORT_DESC_", unitId);
}

void UpgradeUnlockItem::SetSpell(int spellId, int level)
{
    Begin(false, LevelCaption(level));
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), ArmyTile::GetAsset(spellId, true));
    m_title = TextFor("T_SPELL_", spellId);
    m_desc = TextFor("T_SPELL_SHORT_DESC_", spellId);
}

// Lays the bubble out from the bottom up: the text keeps its place, the title goes above it, and
// the background grows to the height reached. With both empty the labels are hidden and the old
// size stays.
void UpgradeUnlockTooltip::ShowLabelHint(const std::string& title, const std::string& text)
{
    m_labelTitle->setVisible(!title.empty());
    m_labelDesc->setVisible(!text.empty());
    if (title.empty() && text.empty())
        return;

    // Both stand on their lower edges.
    const float scale = utils::GetResolutionScale();
    float top = m_labelDesc->positionY();
    if (!text.empty())
    {
        UpdateLabel(m_labelDesc, text);
        // The height is read after UpdateLabel, since the new text decides it. At scale 1, a text
        // at 20 that is 30 high puts the title at 54; a title 12 high then gives a bubble of 66 +
        // 14 = 80.
        top += m_labelDesc->boundingBox().height + (title.empty() ? 0 : 4 * scale);
    }
    if (!title.empty())
    {
        UpdateLabel(m_labelTitle, title);
        m_labelTitle->setPositionY(top);
        top += m_labelTitle->boundingBox().height;
    }
    top += 14 * scale;
    // The preferred size is before scaling. A height of 80 at a scaleY of 0.5 needs 160 here,
    // while the content size takes the 80 as it is.
    m_spriteBg->setPreferredSize({m_spriteBg->preferredSize().width, top / m_spriteBg->scaleY()});
    setContentSize({contentSize().width, top});
}

// The order of the steps is the order of the icons: buildings, units, spells, units with training
// times, then producible spells. A null level returns before anything changes, so the former row
// stays.
bool UpgradeUnlockBlock::SetLibBuildingLevel(const Lib::Buildings::Level* level)
{
    if (!level)
        return false;
    m_cells.clear();
    AddBuildings(*level);
    // The unlock is copied into the closure, which thus keeps no pointer into the design data.
    for (const Lib::Buildings::Unlock* unit : Lib::Each(level->unitUnlocks()))
        m_cells.push_back([unlock = *unit](Item& item) { item.SetUnitLevel(unlock.id(), unlock.level()); });
    for (const Lib::Buildings::Unlock* spell : Lib::Each(level->spellUnlocks()))
        m_cells.push_back([unlock = *spell](Item& item) { item.SetSpell(unlock.id(), unlock.level()); });
    const bool trainsFaster = AddTrainingTimes(*level);
    for (const int spellId : Lib::Each(level->producibleSpells()))
        m_cells.push_back([=](Item& item) { item.SetSpell(spellId, 1); });

    m_labelTitle->setString(tr(trainsFaster ? "T_BARRACKS_UPGRADE_TIME" : "T_UPGRADE_UNLOCKS"));
    // Comes after the last push, as the table takes its count and cells from m_cells.
    Reload();
    return !m_cells.empty();
}

void UpgradeUnlockBlock::AddBuildings(const Lib::Buildings::Level& level)
{
    for (const Lib::Buildings::BuildingUnlock* unlock : Lib::Each(level.buildingUnlocks()))
    {
        const int type = unlock->buildingType(), maxLevel = unlock->maxLevel();
        // Only the gain is shown: a limit of 5 where 3 are available now gives "x2". Types without
        // a gain are left out, and so are those tied to a resource of the top event.
        const int more = unlock->count() - Buildings().GetMaxAvailableBuildings(type);
        if (more > 0 && TopEvent().GetResourceIdByBuildingTypeId(type) <= 0)
            m_cells.push_back([=](Item& item) { item.SetBuilding(type, more, maxLevel); });
    }
}

/// True when a time is shown.
bool UpgradeUnlockBlock::AddTrainingTimes(const Lib::Buildings::Level& level)
{
    bool hasTime = false;
    for (const int unitId : Lib::Each(level.trainableUnits()))
    {
        const std::optional<int> seconds = NextTrainingTime(unitId);
        if (!seconds)
            continue;
        // A time of 0 still adds the unit, without a caption, but doesn't turn the title of the
        // row into the one about training time. A unit without data is skipped altogether.
        hasTime = hasTime || *seconds > 0;
        m_cells.push_back([=](Item& item) { item.SetUnit(unitId, *seconds); });
    }
    return hasTime;
}

TableCell* UpgradeUnlockBlock::tableCellAtIndex(TableView* table, int index)
{
    // Without a cell there is nothing to fill, and the null goes on to the table.
    Cell* cell = Cell::Take(table, m_itemLayout);
    if (cell)
        m_cells.at(size_t(index))(*cell->GetItem());
    return cell;
}

void UpgradeUnlockBlock::ShowHint(const TableCell& cell, float x)
{
    // The cast holds because the cells of this table come from tableCellAtIndex, which takes them
    // as Cell.
    const Item& item = *static_cast<const Cell&>(cell).GetItem();
    m_labelTooltip->ShowLabelHint(item.GetTitle(), item.GetDesc());
    m_labelTooltip->setPositionX(x);
    m_labelTooltip->setVisible(true);
}
