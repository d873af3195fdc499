#pragma once

#include "dialogs/vorlaith/battle/BattlePanes.h"
#include "dialogs/vorlaith/battle/DeployItemViews.h"
#include "engine/ui/TableView.h"

#include <set>

/// The chosen army's units in a row, its spells in a column, and all else in a list behind the row. Until the battle
/// starts the player may change the army.
class BattleGuiDeployItemsPane final : public DeployItemsPaneBase,
                                       public engine::TableSource,
                                       public engine::TableDelegate
{
public:
    /// Null when there is no model for it.
    static BattleGuiDeployItemsPane* CreatePane();

    void SetBattle(const std::shared_ptr<IBattleWrapper>& battle) override;
    void SetItems(const DeployItems& items) override;
    void OnUnitDeployed(int army, int typeId) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter, SpellAimGui* spellAim) override;
    void SetSpellAimMode(bool aiming) override;

protected:
    void OnLoaded() override;
    void OnStarted() override;

private:
    using Views = std::vector<DeployItemRSX*>; // children, used again for the other army

    void KeepTouchesFromMap();
    void AvoidScreenInsets();

    bool CanSwitchArmy() const;
    void OfferArmySwitch(bool offer);
    int GetStrongestArmy() const;
    void SelectArmy(int army, bool animated);

    void UpdateItems(bool animated);
    DeployItems GetArmyItems(DeployMode mode) const;
    void ShowItems(const DeployItems& items, Views& views, engine::Node* parent, const engine::Vec2& direction,
                   bool animated);
    void FitSpellColumn(size_t count);
    void ResizeCommonArmy();

    void BuySpell(const DeployItemInfo& spell);
    void OnSpellBought(int spellId);
    void UpdateStarmoney();

    int numberOfCellsInTableView(engine::TableView*) override { return int(m_otherItems.size()); }
    engine::Size tableCellSizeForIndex(engine::TableView* table, int index) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void scrollViewDidScroll(engine::ScrollView* view) override;

    CCB_BUTTON(OnSwitchArmy);
    CCB_MEMBER(engine::TableView, m_tableViewOtherDeloys);
    CCB_MEMBER(engine::Sprite, m_spriteShadeLeft);
    CCB_MEMBER(engine::Sprite, m_spriteShadeRight);
    CCB_MEMBER(engine::Sprite, m_spriteArrowLeft);
    CCB_MEMBER(engine::Sprite, m_spriteArrowRight);
    CCB_MEMBER(engine::Sprite, m_spriteArmyArrows);
    CCB_MEMBER(engine::ControlButton, m_button_OnSwitchArmy);
    CCB_MEMBER(label::BLLabel, m_labelSwitchArmy);
    CCB_MEMBER(engine::NineSlice, m_spriteSpellsBg);
    CCB_MEMBER(engine::NineSlice, m_spriteArmyBg);
    CCB_MEMBER(engine::Node, m_nodeForArmySpellsDeployItems); // at the middle of the first tile, like the next
    CCB_MEMBER(engine::Node, m_nodeForArmyUnitsDeployItems);
    CCB_MEMBER(engine::Node, m_nodeArmyEdge); // holds the list
    CCB_MEMBER(engine::Node, m_nodeScrollRight);
    CCB_MEMBER(engine::Node, m_nodeTouchBlocker);
    CCB_MEMBER(engine::Node, m_nodeSpells);

    DeployItems m_items;      // of both armies
    DeployItems m_otherItems; // the list's
    std::set<int> m_armies;
    int m_currentArmy = 0;
    bool m_bastionBattle = false;

    Views m_armyUnitItems;
    Views m_armySpellItems;
    engine::Size m_tileSize;
    float m_unitsBaseX = 0;
    float m_armyRowEnd = 0;
    engine::Vec2 m_shift; // out of the screen's insets: x in the pane's units, y in points
    NodeTouches m_touches;
};
