#include "dialogs/vorlaith/diamonds/DiamondDialog.h"

#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/diamonds/DiamondWidgets.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/treasures/DiamondManager.h"
#include "game_logic/treasures/DiamondUpdatesController.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/BuildingTypes.h"
#include "schemas/buildings_generated.h"

#include <algorithm>
#include <tuple>

using namespace engine;

namespace
{
constexpr Size c_cellSize{168, 152};

class DiamondsDialogCell final : public TableCell
{
public:
    DiamondItem* item = nullptr; // a child
};
} // namespace

/// In the order in which buildings unlock them; what none does comes first.
DiamondDialog::Rows DiamondDialog::MakeRows(bool units)
{
    std::map<int, EntityData> unlocked;
    const auto add = [&](int id, int buildingType, const Lib::Buildings::Level& level) {
        const bool isLocked = Buildings().GetBuildingMaxLevel(buildingType) < level.level();
        unlocked.emplace(id, EntityData{id, buildingType, level.level(), isLocked});
    };
    const auto levelsOf = [](int buildingType) { return Lib::Each(BuildingTable().GetBuildingLevels(buildingType)); };
    if (units)
    {
        for (const int barracks : {BuildingTypes::c_barracks, BuildingTypes::c_secondBarracks})
            for (const Lib::Buildings::Level* level : levelsOf(barracks))
                for (const int id : Lib::Each(level->trainableUnits()))
                    add(id, barracks, *level);
    }
    else
    {
        for (const Lib::Buildings::Level* level : levelsOf(BuildingTypes::c_castle))
            for (const auto* unlock : Lib::Each(level->buildingUnlocks()))
                if (unlock->count() > 0)
                    add(unlock->buildingType(), BuildingTypes::c_castle, *level);
    }

    Rows rows;
    for (const auto& [id, diamonds] : Diamonds().GetDiamondsInfo(units))
    {
        const EntityData* row = utils::Find(unlocked, id);
        rows.push_back(row ? *row : EntityData{.id = id});
    }
    std::ranges::stable_sort(rows, {},
                             [](const EntityData& row) { return std::tuple(row.unlockBuildingType, row.unlockLevel); });
    return rows;
}

void DiamondDialog::OnTab1()
{
    if (m_isUnits)
        return;
    utils::sound::PlayClickSound();
    SelectTab(true);
}

void DiamondDialog::OnTab2()
{
    if (!m_isUnits)
        return;
    utils::sound::PlayClickSound();
    SelectTab(false);
}

void DiamondDialog::SelectTab(bool units)
{
    Rows rows = MakeRows(units);
    if (!QX_ASSERT(!rows.empty(), "Empty data source"))
        return;
    m_isUnits = units;
    m_rows = std::move(rows);
    m_button_OnTab1->setVisible(!units);
    m_labelTitleTab1->setVisible(!units);
    m_spriteActiveTab1->setVisible(units);
    m_labelTitleTabActive1->setVisible(units);
    m_button_OnTab2->setVisible(units);
    m_labelTitleTab2->setVisible(units);
    m_spriteActiveTab2->setVisible(!units);
    m_labelTitleTabActive2->setVisible(!units);

    m_selected = m_rows.front();
    ShowTarget();
    m_tableView->reload();
    m_tableView->setContentOffset({0, m_tableView->minOffset().y});
    UpdateMarkers();
}

void DiamondDialog::Select(int typeId)
{
    const auto row = std::ranges::find(m_rows, typeId, &EntityData::id);
    if (row == m_rows.end() || typeId == m_selected.id)
        return;
    utils::sound::PlayClickSound();
    m_selected = *row;
    ShowTarget();
    UpdateMarkers();
}

Size DiamondDialog::cellSizeForTable(TableView*)
{
    return c_cellSize;
}

TableCell* DiamondDialog::tableCellAtIndex(TableView* table, int index)
{
    auto* cell = dynamic_cast<DiamondsDialogCell*>(table->dequeueCell());
    if (!cell)
    {
        cell = make<DiamondsDialogCell>();
        cell->setContentSize(c_cellSize);
        cell->item = DiamondItem::CreateItem([this](int typeId) { Select(typeId); });
        if (!cell->item)
            return nullptr;
        cell->item->setPosition(c_cellSize.width / 2, c_cellSize.height / 2);
        cell->addChild(cell->item);
    }
    const EntityData& row = m_rows.at(size_t(index));
    cell->item->SetInfo(m_isUnits, row.id, row.isLocked);
    cell->item->SetSelected(row.id == m_selected.id);
    cell->item->ShowNewMarker(!row.isLocked &&
                              Diamonds().GetDiamondUpdatesController()->HasNewMarker(m_isUnits, row.id));
    return cell;
}

/// Of the tabs and of the rows in sight, together with what is selected.
void DiamondDialog::UpdateMarkers()
{
    const auto controller = Diamonds().GetDiamondUpdatesController();
    m_nodeMark1->setVisible(controller->HasNewMarker(true));
    m_nodeMark2->setVisible(controller->HasNewMarker(false));
    for (const auto& [index, shown] : m_tableView->shownCells())
    {
        DiamondItem& item = *static_cast<DiamondsDialogCell&>(*shown).item;
        item.SetSelected(item.GetTypeId() == m_selected.id);
        item.ShowNewMarker(!m_rows.at(size_t(index)).isLocked && controller->HasNewMarker(m_isUnits, item.GetTypeId()));
    }
}
