#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/battle/DeployItemInfo.h"

// What the battle's HUD asks of its three panes. Ordinary battles and those of a crusade each have their own.

class BattleManager;
class GameObject;
class GuiOrientationAdapter;
class IBattleWrapper;
class SpellAimGui;

/// Where the player chooses what the next tap on the map deploys.
class DeployItemsPaneBase : public CCBNode, public ConnectionContainer
{
public:
    virtual void SetBattle(const std::shared_ptr<IBattleWrapper>& battle) { m_battle = battle; }
    virtual void SetBattleManager(const std::shared_ptr<BattleManager>& manager) { m_battleManager = manager; }
    /// Takes what can be deployed, ordered by mode and then by type.
    virtual void SetItems(const DeployItems& items) = 0;
    virtual void PrepareOrientationAdapter(GuiOrientationAdapter* adapter, SpellAimGui* spellAim) = 0;
    virtual void SetSpellAimMode(bool) {}

    // Both take away one of what was deployed. They do nothing unless the battle runs.
    virtual void OnSelectedDeployed();
    virtual void OnUnitDeployed(int army, int typeId) = 0;

    /// Null chooses nothing.
    virtual void SelectInfo(const DeployItemPtr& item);
    /// None also when nothing is left of the choice.
    DeployMode GetDeployMode() const;
    int GetDeployId() const { return m_selected ? m_selected->typeId : 0; }
    int GetDeployArmy() const { return m_selected ? m_selected->army : 0; }
    /// Fired when the choice changes, with its mode, type and army.
    Connectable<DeployMode, int, int>& GetItemsSelectedConnection() { return m_itemsSelected; }

protected:
    /// Takes one away from an item, and makes the item the choice unless that was the last one.
    void DecreaseItem(DeployItemPtr item);
    void AnnounceSelection() { m_itemsSelected.Call(GetDeployMode(), GetDeployId(), GetDeployArmy()); }

    std::shared_ptr<IBattleWrapper> m_battle;
    std::shared_ptr<BattleManager> m_battleManager;
    DeployItemPtr m_selected;

private:
    Signal<DeployMode, int, int> m_itemsSelected;
};

/// The pane that shows who fights whom, and for what.
class GuiParticipantsBase : public CCBNode, public ConnectionContainer
{
public:
    /// Sets a battle that is ready. In a replay SetReplayMode has to be called before.
    virtual void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) = 0;
    virtual void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) = 0;
    virtual void SetReplayMode() = 0;
    virtual void OnPvpScore(int /*attacker*/, int /*defender*/) {}
    /// Lets loot fly to its counter from a point of the screen.
    virtual void FlyLoot(int /*resourceId*/, const engine::Vec2& /*from*/) {}

    // Whether the result's window is to wait for the pane, and for how many seconds.
    virtual bool NeedDelayResultDialog() const { return false; }
    virtual float GetResultDialogDelay() const { return 0; }
};

/// The pane that shows how the battle stands.
class GuiBottomRightBase : public CCBNode, public ConnectionContainer
{
public:
    /// Sets a battle that is ready. In a replay SetReplayMode has to be called after.
    virtual void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) = 0;
    virtual void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) = 0;
    virtual void SetReplayMode() = 0;
    virtual void Update(float dt) = 0;

protected:
    /// Whether a unit counts. One that only helps others doesn't.
    static bool IsCountedUnit(const GameObject& object);
};
