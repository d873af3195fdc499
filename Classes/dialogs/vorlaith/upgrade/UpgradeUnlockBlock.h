#pragma once

#include "dialogs/vorlaith/widgets/HintStrip.h"

namespace Lib::Buildings
{
struct Level;
}

/// One thing that a level brings: its picture and a short caption. It keeps the texts of its hint.
class UpgradeUnlockItem final : public CCBNode
{
public:
    void SetBuilding(int typeId, int count, int level);
    /// The first level has no caption.
    void SetUnitLevel(int unitId, int level);
    void SetSpell(int spellId, int level);
    /// Shows a unit with the time of its training. 0: without a time.
    void SetUnit(int unitId, int seconds);

    const std::string& GetTitle() const { return m_title; }
    const std::string& GetDesc() const { return m_desc; }

private:
    void Begin(bool isBuilding, const std::string& caption);
    void ShowUnit(int unitId, const std::string& caption);

    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeText);
    CCB_MEMBER(engine::NineSlice, m_spriteSquare);
    CCB_MEMBER(engine::NineSlice, m_spriteCircle);

    std::string m_title;
    std::string m_desc;
};

/// A bubble with a title above a text, as high as they need. Its owner shows and places it.
class UpgradeUnlockTooltip final : public CCBNode
{
public:
    /// Either may be empty.
    void ShowLabelHint(const std::string& title, const std::string& text);

private:
    CCB_MEMBER(engine::NineSlice, m_spriteBg);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDesc);
};

/// The row of what a building's next level brings.
class UpgradeUnlockBlock final : public HintStrip
{
public:
    UpgradeUnlockBlock() : HintStrip("upgrade_unlock_item.ccbi") {}

    /// False when there is nothing to show.
    bool SetLibBuildingLevel(const Lib::Buildings::Level* level);

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_cells.size()); }
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;

private:
    void AddBuildings(const Lib::Buildings::Level& level);
    bool AddTrainingTimes(const Lib::Buildings::Level& level);
    void ShowHint(const engine::TableCell& cell, float x) override;
    void HideHint() override { m_labelTooltip->setVisible(false); }

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(UpgradeUnlockTooltip, m_labelTooltip);

    std::vector<std::function<void(UpgradeUnlockItem&)>> m_cells; // what fills each
};
