#pragma once

#include "common/ccb/CCBDialog.h"
#include "consumables/Consumable.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/upgrade/UpgradeDialogObject.h"
#include "dialogs/vorlaith/upgrade/UpgradeUnlockBlock.h"

class GameBuilding;

/// Shows what the next level of one of the player's buildings brings and costs, and starts the upgrade.
class UpgradeDialog final : public CCBDialog
{
public:
    /// A consumable above 0 pays in place of the resources. Null, and nothing shown, away from home, when one is on top
    /// already, or when that item is gone and there is no other like it.
    static UpgradeDialog* ShowUpgradeDialog(const GameBuilding* building, DialogAction action, int consumableId = -1,
                                            bool withStatistics = true);

    /// Shows the level that the top event's building has reached while the window is open.
    void UpdateEventBuilding(int level);
    bool IsTouchInCloseButtonRect(const engine::Touch* touch) const;

    void onKeyBackPressed() override;

protected:
    void OnLoaded() override;
    void AddTouchDelegate() override;
    void OnCloseInternal() override;

private:
    void SetBuilding(const GameBuilding* building, int consumableId);
    void SetTopEventBuilding(const GameBuilding& building);
    bool ShowTerms(int64_t buildTime);
    void ShowResourcePrice();
    bool CheckSelectableCost();
    void ShowConsumablePrice();
    void UpdateConsumableButton(int changedId);
    void StartUpgrade(int consumableId);
    void OnBoostMismatch();
    std::string DescribeState(bool affordable) const;
    void ReportTrap(const char* action, bool withState) const;

    CCB_BUTTON(OnUpgrade);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelUpgradeTime);
    CCB_MEMBER(engine::Node, m_nodeDescription); // where nothing is unlocked
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Node, m_nodeUpgradeCost);
    CCB_MEMBER(engine::Node, m_nodeUpgrade);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::ControlButton, m_buttonUpgrade);
    CCB_MEMBER(engine::ControlButton, m_closeButton);
    CCB_MEMBER(UpgradeDialogObject, m_upgradeDialogObject);
    CCB_MEMBER(UpgradeUnlockBlock, m_upgradeUnlockBlock);

    int m_buildingServerId = -1;
    int m_buildingTypeId = -1;
    int m_buildingLevel = -1;
    int m_consumableId = -1;
    Consumable::Effect m_consumableEffect{};
    int m_boostPercent = -1; // of the full price, as shown; -1 where no boost acts on it
    bool m_nextLevelLocked = false;
    bool m_upgradeStarted = false;
    std::string m_trapState; // for the statistics
    ScopedConnection m_buildingConnection;
    ScopedConnection m_consumablesConnection;
    ScopedConnection m_boostMismatchConnection;
};
