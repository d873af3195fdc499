#pragma once

#include "dialogs/vorlaith/army/ArmyParts.h"
#include "engine/ui/TableView.h"

class ArmyTrainItem;

/// All that the player's buildings train, or will: units, then spells, in columns of two.
class ArmyControlDataSource final : public engine::TableSource
{
public:
    struct EntityData
    {
        int typeId = -1; // -1: a blank place
        bool isSpell = false;
        int buildingType = -1; // which unlocks it, at that level
        int buildingLevel = -1;
        bool locked = false;
        ResourceMap cost;

        bool operator==(const EntityData&) const = default;
    };

    void SetCurrentArmy(army_gui::CurrentArmy army) { m_army = std::move(army); }
    /// Lists the units and spells as they are now. False when nothing has changed.
    bool Update();
    /// Null when there is none.
    ArmyTrainItem* GetItemFromTouch(const engine::TableView& table, const engine::Touch* touch) const;

    int numberOfCellsInTableView(engine::TableView*) override;
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

private:
    void AddEntries(int buildingType, bool spells);

    int m_lastUnitCell = 0;
    std::vector<EntityData> m_entries;
    army_gui::CurrentArmy m_army;
    engine::Size m_cellSize;
};
