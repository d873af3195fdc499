/*
 * Builds the list of what a building can research and feeds it to a horizontal table whose columns
 * hold several cards. Update lays out units first and spells after them, padding the units so that
 * no column mixes the two. The table then asks for column sizes and columns, and each card works
 * out from its entry whether it is locked, what stands in its way and what it costs. Buildings are
 * kept by id and looked up again when needed.
 */
#include "dialogs/vorlaith/research/ForgeDataSource.h"

#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/research/ResearchDialog.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "schemas/buildings_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

#include <algorithm>

using namespace engine;

namespace
{
using Column = CardColumn<ForgeDialogItem>;

/// The last level of a building type that lists it; 0 when none does.
int LevelThatProduces(int buildingType, const ResearchSubject& subject)
{
    // A building type of 0 has no levels to search, so the result is 0.
    const auto* levels = buildingType ? BuildingTable().GetBuildingLevels(buildingType) : nullptr;
    int found = 0;
    for (const Lib::Buildings::Level* level : Lib::Each(levels))
        for (const int id : Lib::Each(subject.IsSpell() ? level->producibleSpells() : level->trainableUnits()))
            if (id == subject.id)
                found = level->level();
    return found;
}
} // namespace

void ForgeDataSource::Update(const GameBuilding& building)
{
    const int type = building.GetTypeId();
    m_buildingId = building.GetServerId();
    m_data.clear();
    Append(ResearchType::Unit, ResearchManager::GetUnitsForBuildingType(type), type);
    // Taken after the units and before the blank place, so it is the column of the last unit. With
    // two rows, 5 units give (5 - 1) / 2 = 2, the third column. No units give 0, which means no
    // gap.
    m_dividerColumn = std::max(int(m_data.size()) - 1, 0) / Column::c_rows;
    // An odd count gets a blank place with id 0, so the spells start at the top of a new column.
    if (m_data.size() % Column::c_rows != 0)
        m_data.emplace_back();
    Append(ResearchType::Spell, ResearchManager::GetSpellsForBuildingType(type), type);
}

/// In the order in which the player gets them.
void ForgeDataSource::Append(ResearchType type, const std::set<int>& ids, int buildingType)
{
    // An index rather than an iterator, since push_back may move the storage. It also keeps the
    // sort to the entries added by this call, so units and spells stay apart.
    const auto first = std::ssize(m_data);
    for (const int id : ids)
    {
        const ResearchSubject subject{type, id};
        const int producer =
            subject.IsSpell() ? BuildingTypes::c_spellHouse : ResearchManager::GetBarracksTypeByUnitId(id);
        m_data.push_back(
            {subject, subject.GetRequiredLevelOf(buildingType), producer, LevelThatProduces(producer, subject)});
    }
    // Sorted by producing building, then by the level needed there. The set hands out ids in
    // rising order and the sort is stable, so ties stay in order of id.
    std::stable_sort(m_data.begin() + first, m_data.end(), [](const Data& a, const Data& b) {
        return std::tie(a.producerType, a.producerRequiredLevel) < std::tie(b.producerType, b.producerRequiredLevel);
    });
}

int ForgeDataSource::numberOfCellsInTableView(TableView*)
{
    // Rounds up: with two rows, 7 entries need (7 + 1) / 2 = 4 columns.
    return (int(m_data.size()) + Column::c_rows - 1) / Column::c_rows;
}

Size ForgeDataSource::cellSizeForTable(TableView*)
{
    if (m_cellSize == Size::Zero)
        m_cellSize = Column::Measure();
    return m_cellSize;
}

Size ForgeDataSource::tableCellSizeForIndex(TableView* table, int index)
{
    Size size = cellSizeForTable(table);
    size.width = Column::SpreadWidth(*table, numberOfCellsInTableView(table), size.width);
    // The gap belongs to the cell of the last unit column. tableCellAtIndex spreads the cards over
    // the width without it, so the extra stays empty.
    size.width += index == m_dividerColumn && index != 0 ? Column::c_gapAfterUnits : 0;
    return size;
}

TableCell* ForgeDataSource::tableCellAtIndex(TableView* table, int index)
{
    const GameBuilding* building = FindHomeBuilding(m_buildingId);
    Column* column = building ? Column::Take(*table) : nullptr;
    if (!column)
        return nullptr;
    column->Spread(Column::SpreadWidth(*table, numberOfCellsInTableView(table), cellSizeForTable(table).width));
    // With two rows, column 3 starts at place 6. Places past the end and blank ones get a hidden
    // card.
    size_t place = size_t(index) * Column::c_rows;
    for (ForgeDialogItem* card : column->GetItems())
    {
        if (place < m_data.size() && m_data[place].subject.id > 0)
            card->SetData(m_data[place], *building);
        else
            card->SetEmpty();
        ++place;
    }
    return column;
}

void ForgeDialogItem::OnStarted()
{
    ArmyCard::OnStarted();
    ShowButton(m_button_OnInfo, false);
    m_tap.drop = TapArea::Drop::OnDrag;
    // A locked card gives no sign of being pressed, in line with OnInfo, which ignores it.
    m_tap.onPress = [this](bool pressed) {
        if (!m_locked)
            ShowPressed(pressed);
    };
    m_tap.onTap = [this] { OnInfo(); };
    m_tap.Listen(m_nodeForIcon.GetNode());
}

void ForgeDialogItem::OnInfo()
{
    if (!m_locked)
        ResearchDialog::ShowDialog(FindHomeBuilding(m_buildingId), m_subject.id, m_subject.type);
}

void ForgeDialogItem::SetData(const ForgeDataSource::Data& data, const GameBuilding& building)
{
    // A card that was hidden by SetEmpty may be filled again.
    setVisible(true);
    m_subject = data.subject;
    setName((m_subject.IsSpell() ? "Spell" : "Unit") + std::to_string(m_subject.id));
    m_buildingId = building.GetServerId();
    // Compares the best building of the producing type with the level at which it offers the
    // subject; the level of the research building is a separate obstacle below.
    m_locked = Buildings().GetBuildingMaxLevel(data.producerType) < data.producerRequiredLevel;

    // The first obstacle that holds is the one shown: top level, then the producing building, then
    // the level of this one. Empty means that the next level can be priced.
    std::string obstacle;
    if (m_subject.IsAtMaxLevel())
        obstacle = tr("T_MAX_LEVEL");
    else if (m_locked)
        obstacle = DescribeNeed("T_NEED_BUILDING_SHORT", data.producerType, data.producerRequiredLevel);
    else if (building.GetLevel() < data.requiredBuildingLevel)
        obstacle = DescribeNeed("T_NEED_BUILDING_SHORT", building.GetTypeId(), data.requiredBuildingLevel);
    m_labelLocked->SetTextColor(c_labelColorLight); // on a picture that is not always pale
    m_labelLocked->SetLabelConfig(defaultLabelConfig);
    m_labelLocked->SetText(obstacle);
    m_labelLavel->SetText(FormatLevel(m_subject.GetLevel()));

    const ResearchInfo* running = FindRunningResearch(m_buildingId);
    // True when this building is busy with some other subject. Such a card still shows its price,
    // as only an obstacle replaces that with an empty cost.
    const bool waits = running && ResearchSubject{running->type, running->id} != m_subject;
    ShowPicture(m_subject.id, m_subject.IsSpell(), m_locked, waits || !obstacle.empty());
    ShowCost(obstacle.empty() ? m_subject.GetCost() : ResourceMap());
}
