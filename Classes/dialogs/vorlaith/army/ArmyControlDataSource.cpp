/*
 * Lists what the player can train or may unlock, and feeds it to a table whose cells hold two
 * cards each. Update rebuilds the list from the levels of the buildings and tells whether it
 * differs, so that the table is reloaded only when needed. The table then asks for the number, the
 * sizes and the content of its cells, all derived from that one list.
 */
#include "dialogs/vorlaith/army/ArmyControlDataSource.h"

#include "common/utils/Assert.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/army/ArmyTrainItem.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "schemas/buildings_generated.h"

#include <array>
#include <utility>

namespace
{
using TrainItemsCell = CardColumn<ArmyTrainItem>;
constexpr int c_rowsCount = TrainItemsCell::c_rows;
constexpr std::array c_barracksTypes{6, 33};
constexpr engine::Size c_fallbackCellSize{162, 384};
} // namespace

bool ArmyControlDataSource::Update()
{
    const std::vector<EntityData> before = std::exchange(m_entries, {});
    for (const int buildingType : c_barracksTypes)
        AddEntries(buildingType, false);
    // With 5 units the last unit column is (5 - 1) / 2 = 2. A blank sixth place then fills it up,
    // so that the spells begin in a column of their own.
    m_lastUnitCell = std::max(0, int(m_entries.size()) - 1) / c_rowsCount;
    if (m_entries.size() % c_rowsCount != 0)
        m_entries.emplace_back();
    AddEntries(BuildingTypes::c_spellHouse, true);
    return m_entries != before;
}

/// In the order of the levels that unlock them.
void ArmyControlDataSource::AddEntries(int buildingType, bool spells)
{
    const auto* levels = BuildingTable().GetBuildingLevels(buildingType);
    if (!levels)
        return;
    const int reached = Buildings().GetBuildingMaxLevel(buildingType);
    for (const Lib::Buildings::Level* level : *levels)
    {
        const auto* ids = spells ? level->producibleSpells() : level->trainableUnits();
        if (!ids)
            continue;
        for (const int id : *ids)
        {
            const auto isSame = [&](const EntityData& entry) { return entry.typeId == id && entry.isSpell == spells; };
            // The search covers the whole list, so something that several levels or both barracks
            // name appears once, with the building and level that came first. It is locked while
            // the best building is below that level.
            if (std::ranges::none_of(m_entries, isSame))
                m_entries.push_back({id, spells, buildingType, level->level(), reached < level->level(),
                                     ArmyManager::GetCost(id, spells)});
        }
    }
}

int ArmyControlDataSource::numberOfCellsInTableView(engine::TableView*)
{
    // Rounds up: 5 units, a blank and 3 spells make 9 places and 5 columns. The place after the
    // last spell has no entry and is drawn empty.
    return (int(m_entries.size()) + 1) / c_rowsCount;
}

engine::Size ArmyControlDataSource::cellSizeForTable(engine::TableView*)
{
    // Measuring builds a whole card, so the size is kept. The fallback is kept too, which leaves
    // the widths above zero without a model.
    if (m_cellSize.width > 0)
        return m_cellSize;
    m_cellSize = TrainItemsCell::Measure();
    if (!QX_ASSERT(m_cellSize.width > 0, "No model for an army item"))
        m_cellSize = c_fallbackCellSize;
    return m_cellSize;
}

engine::Size ArmyControlDataSource::tableCellSizeForIndex(engine::TableView* table, int index)
{
    engine::Size size = cellSizeForTable(table);
    size.width = TrainItemsCell::SpreadWidth(*table, numberOfCellsInTableView(table), size.width);
    // The gap sets units apart from spells. In a table 1000 wide, 5 columns get (1000 - 20) / 5 =
    // 196 each and the last unit column 216, which fills it exactly. Column 0 gets no gap.
    size.width += index == m_lastUnitCell && index != 0 ? TrainItemsCell::c_gapAfterUnits : 0;
    return size;
}

engine::TableCell* ArmyControlDataSource::tableCellAtIndex(engine::TableView* table, int index)
{
    TrainItemsCell* cell = TrainItemsCell::Take(*table);
    if (!cell)
        return nullptr;
    // Done for reused cells too, as the number of columns may have changed since they were laid
    // out.
    cell->Spread(TrainItemsCell::SpreadWidth(*table, numberOfCellsInTableView(table), cellSizeForTable(table).width));
    size_t place = size_t(index) * c_rowsCount;
    for (ArmyTrainItem* item : cell->GetItems())
    {
        const EntityData entry = place < m_entries.size() ? m_entries[place++] : EntityData();
        if (entry.typeId <= 0)
            item->SetEmpty();
        else if (entry.locked)
            item->SetLockedInfo(entry.typeId, entry.isSpell, entry.buildingType, entry.buildingLevel);
        else
            item->SetInfo(entry.typeId, entry.isSpell, entry.cost, m_army);
    }
    return cell;
}

ArmyTrainItem* ArmyControlDataSource::GetItemFromTouch(const engine::TableView& table, const engine::Touch* touch) const
{
    for (const auto& [index, cell] : table.shownCells())
    {
        // The cast holds because tableCellAtIndex gives the table no other kind of cell.
        for (ArmyTrainItem* item : static_cast<TrainItemsCell&>(*cell).GetItems())
        {
            if (IsTouchInBB(touch, item))
                return item;
        }
    }
    return nullptr;
}
