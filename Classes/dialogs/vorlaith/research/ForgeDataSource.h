#pragma once

#include "dialogs/vorlaith/army/ArmyCard.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "game_logic/army/ResearchSubject.h"

/// All that a building's type researches at any of its levels: units, then spells, in columns of two.
class ForgeDataSource final : public engine::TableSource
{
public:
    struct Data
    {
        ResearchSubject subject;       // id 0: a blank place
        int requiredBuildingLevel = 0; // for the subject's next level
        int producerType = 0;          // the building that trains or makes the subject
        int producerRequiredLevel = 0;
    };

    void Update(const GameBuilding& building);
    const std::vector<Data>& GetData() const { return m_data; }

    int numberOfCellsInTableView(engine::TableView*) override;
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

private:
    void Append(ResearchType type, const std::set<int>& ids, int buildingType);

    std::vector<Data> m_data;
    int m_buildingId = 0;
    int m_dividerColumn = 0; // the last one of units; 0: no gap
    engine::Size m_cellSize;
};

/// One unit or spell in the forge: its level, and the price of the next or what that waits for. A tap opens its window.
class ForgeDialogItem final : public ArmyCard
{
public:
    void SetData(const ForgeDataSource::Data& data, const GameBuilding& building);
    void SetEmpty() { setVisible(false); }

private:
    void OnStarted() override;

    CCB_BUTTON(OnInfo);

    ResearchSubject m_subject;
    int m_buildingId = 0;
    bool m_locked = false; // the player can't train or make it yet
    TapArea m_tap;
};
