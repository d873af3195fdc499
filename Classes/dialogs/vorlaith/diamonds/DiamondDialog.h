/*
 * Declares the window that shows one selected type at a time, next to a list of types for which it
 * is itself the table's source. The model's controls are bound as members; those of the three
 * effects are also reachable through m_sections, so that health, attack and ability share the code
 * for levels, prices and buttons. The methods work on m_isUnits and m_selected, so these two have
 * to be right before anything is redrawn. The amount held is compared with the stored prices
 * separately, which lets a resource change refresh the buttons without looking up the diamonds
 * again.
 */
#pragma once

#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/diamonds/DiamondWidgets.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

#include <array>

class ScriptContext;

namespace Lib::Diamond
{
// Naming the underlying type makes the enum usable here without the generated header. It has to
// match the type given in the schema.
enum class Effect : uint8_t;
struct Info;
} // namespace Lib::Diamond

/// The jeweler's window: diamonds are set into types of soldiers and buildings, raised, and taken out again.
class DiamondDialog final : public CCBDialog, private engine::TableSource
{
public:
    /// Opens the window on the soldiers' tab or on that of buildings. Null anywhere but at home, and when it is the
    /// current window already.
    static DiamondDialog* Show(bool units);
    ~DiamondDialog() override;

private:
    using Effect = Lib::Diamond::Effect;

    /// A row of the list, with what opens it. -1: nothing.
    struct EntityData
    {
        int id = -1;
        int unlockBuildingType = -1;
        int unlockLevel = -1;
        bool isLocked = false;
    };
    using Rows = std::vector<EntityData>;

    /// What a diamond's part of the window consists of.
    struct Section
    {
        // Hidden when the type has no diamond for the effect. Like the other pointers here it
        // refers to a bound member, is filled in by OnLoaded, and is not owned.
        engine::Node* card;
        engine::Label* level;
        DiamondStatLine* stats; // null for an ability
        engine::ControlButton* button;
        engine::Label* cost;
        engine::Node* resource;
        engine::Sprite* check;
        // In the resource m_resourceId. 0 means free, or that there is no further level.
        int price = 0;
    };

    // Fills m_sections, on which the drawing methods and button handlers depend.
    void OnLoaded() override;
    void OnStarted() override;
    void OnAdded() override;
    void SetUpTexts();
    void SetUpTooltip();

    // DiamondDialogRows.cpp: the tabs and their lists
    static Rows MakeRows(bool units);
    void SelectTab(bool units);
    int numberOfCellsInTableView(engine::TableView*) override { return int(m_rows.size()); }
    engine::Size cellSizeForTable(engine::TableView*) override;
    engine::TableCell* tableCellAtIndex(engine::TableView* table, int index) override;
    void Select(int typeId);
    void UpdateMarkers();

    // The selected type
    void ShowLocked(const EntityData& row);
    // Redraws everything for m_selected without animation, whether it is open or locked.
    void ShowTarget();
    // Does nothing while no type is selected or the selected one is locked, so signals may call it
    // at any time.
    void ShowEffects(bool animate);
    // Stores the price but does not judge whether it can be paid; that is left to UpdateResources.
    void UpdateEffect(Effect effect, bool animate);
    void UpdateResources();

    // DiamondDialogAbility.cpp
    void ShowAbility(bool animate);
    // The diamond must have a type, which is read without a check.
    void ShowPuzzle(const Lib::Diamond::Info& diamond);
    // Without a next level only the current figures are shown.
    void ShowAbilityStats(int level, bool hasNext, bool animate);
    // Null when there is no script manager; callers then leave out the texts that need it.
    std::shared_ptr<ScriptContext> GetScripts() const;

    // Disables the effect's raise button for a moment after a success.
    void Rest(Effect effect);
    void Upgrade(Effect effect);
    // Runs from the confirming question, not directly from the button.
    void DoRecycle();

    CCB_BUTTON(OnHealth);
    CCB_BUTTON(OnAttack);
    CCB_BUTTON(OnAbility);
    CCB_BUTTON(OnUnlock);
    CCB_BUTTON(OnReset);
    CCB_BUTTON(OnInfo);
    CCB_BUTTON(OnTab1);
    CCB_BUTTON(OnTab2);

    CCB_MEMBER(engine::Sprite, m_spriteBgBlack);
    CCB_MEMBER(ItemTable, m_tableView);

    // Tabs
    CCB_MEMBER(engine::ControlButton, m_button_OnTab1);
    CCB_MEMBER(engine::ControlButton, m_button_OnTab2);
    CCB_MEMBER(engine::NineSlice, m_spriteActiveTab1);
    CCB_MEMBER(engine::NineSlice, m_spriteActiveTab2);
    CCB_MEMBER(engine::Label, m_labelTitleTab1);
    CCB_MEMBER(engine::Label, m_labelTitleTab2);
    CCB_MEMBER(engine::Label, m_labelTitleTabActive1);
    CCB_MEMBER(engine::Label, m_labelTitleTabActive2);
    CCB_MEMBER(engine::Node, m_nodeMark1);
    CCB_MEMBER(engine::Node, m_nodeMark2);

    // The selected type
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::ControlButton, m_button_OnInfo);
    CCB_MEMBER(engine::Node, m_nodeResItem);
    CCB_MEMBER(engine::Label, m_labelResAmount);
    CCB_MEMBER(engine::ControlButton, m_button_OnReset);
    CCB_MEMBER(engine::Label, m_labelReset);
    CCB_MEMBER(engine::Node, m_nodeOpen);
    CCB_MEMBER(engine::Node, m_nodeCards);
    CCB_MEMBER(engine::Node, m_nodeCardHealth);
    CCB_MEMBER(engine::Label, m_labelHealthTitle);
    CCB_MEMBER(engine::Label, m_labelHealthLvl);
    CCB_MEMBER(DiamondStatLine, m_statLineHealth);
    CCB_MEMBER(engine::ControlButton, m_button_OnHealth);
    CCB_MEMBER(engine::Label, m_labelRaiseHealth);
    CCB_MEMBER(engine::Label, m_labelCostHealth);
    CCB_MEMBER(engine::Node, m_nodeResHealth);
    CCB_MEMBER(engine::Sprite, m_spriteCheckHealth);
    CCB_MEMBER(engine::Node, m_nodeCardAttack);
    CCB_MEMBER(engine::Label, m_labelAttackTitle);
    CCB_MEMBER(engine::Label, m_labelAttackLvl);
    CCB_MEMBER(DiamondStatLine, m_statLineAttack);
    CCB_MEMBER(engine::ControlButton, m_button_OnAttack);
    CCB_MEMBER(engine::Label, m_labelRaiseAttack);
    CCB_MEMBER(engine::Label, m_labelCostAttack);
    CCB_MEMBER(engine::Node, m_nodeResAttack);
    CCB_MEMBER(engine::Sprite, m_spriteCheckAttack);

    // Its ability
    CCB_MEMBER(engine::Node, m_nodeAbility);
    // Takes the place of m_nodeAbilityContent when the unit has no ability diamond.
    CCB_MEMBER(engine::Label, m_labelNotReady);
    CCB_MEMBER(engine::Node, m_nodeAbilityContent);
    CCB_MEMBER(engine::Node, m_nodeForSkillImage);
    CCB_MEMBER(engine::Label, m_labelAbilityName);
    CCB_MEMBER(engine::Label, m_labelAbilityLvl);
    CCB_MEMBER(engine::Label, m_labelAbilityDesc);
    // Its visibility also tells the resource handler whether the puzzle has to be redrawn.
    CCB_MEMBER(engine::Node, m_nodeAbilityLocked);
    CCB_MEMBER(engine::Node, m_nodePuzzleIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteProgressFull);
    CCB_MEMBER(engine::Label, m_labelSkillBookAmount);
    CCB_MEMBER(engine::ControlButton, m_button_OnUnlock);
    CCB_MEMBER(engine::Label, m_labelUnlock);
    CCB_MEMBER(engine::Node, m_nodeAbilityUnlocked);
    CCB_MEMBER(DiamondAbilityStatLine, m_abilityStatLine1);
    CCB_MEMBER(DiamondAbilityStatLine, m_abilityStatLine2);
    CCB_MEMBER(DiamondAbilityStatLine, m_abilityStatLine3);
    CCB_MEMBER(engine::ControlButton, m_button_OnAbility);
    CCB_MEMBER(engine::Label, m_labelRaiseAbility);
    CCB_MEMBER(engine::Label, m_labelCostAbility);
    CCB_MEMBER(engine::Node, m_nodeResAbility);
    CCB_MEMBER(engine::Sprite, m_spriteCheckAbility);

    // What a locked type needs
    CCB_MEMBER(engine::Node, m_nodeLocked);
    CCB_MEMBER(engine::Node, m_nodeLockedItemIcon);
    CCB_MEMBER(engine::Node, m_nodeForLocker);
    CCB_MEMBER(engine::Node, m_nodeLockerRes);
    CCB_MEMBER(engine::Node, m_nodeForLockerRes);
    CCB_MEMBER(engine::Label, m_labelLokerResAmount);
    CCB_MEMBER(engine::Label, m_labelLockReason);

    // This node is moved to the finger, and the bubble is shown from there.
    CCB_MEMBER(engine::Node, m_nodeTooltipPos);
    CCB_MEMBER(LabelTooltip, m_tooltip);

    // Picks the tab, the text keys and the kind of target passed to the diamond manager.
    bool m_isUnits = true;
    Rows m_rows;
    // Its id stays below 0 until the first tab is selected, which is how OnAdded knows the first
    // time.
    EntityData m_selected;
    // -1 when the type has no diamonds; then no amount is shown.
    int m_resourceId = -1;               // pays for the selected type's diamonds
    std::array<Section, 3> m_sections{}; // by effect
    // The size of a full bar, noted before the first resize, from which each share is worked out.
    engine::Size m_fullPuzzleBar;
    engine::Vec2 m_cardsPlace;           // above an ability
    std::array<float, 2> m_cardPlaces{}; // of both, side by side
    NodeTouches m_touches;
    // The handlers connected here use this dialog, so the connections must not outlive it.
    ConnectionContainer m_connections;
};
