#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"
#include "top_event/gifts/TopEventChance.h"

class GameBuilding;
class UpgradeDialog;

/// What the upgrade window shows for the top event's building: its level, what that unlocks next, and the attempt to
/// raise it, which succeeds by a chance that elixir makes better.
class UpgradeEventBuildingBlock final : public CCBLayer
{
public:
    /// Null when the event lacks its model.
    static UpgradeEventBuildingBlock* create();

    /// False when the server has named no price.
    bool InitWithBuilding(const GameBuilding& building);
    /// The window that holds the block.
    void SetParent(UpgradeDialog* dialog) { m_dialog = dialog; }

private:
    void OnLoaded() override;
    void ListenToTouches();

    bool UpdateResources();
    void UpdateChance();
    void ShowChance(float chance);
    void ReleaseChanceButton();
    int NameNextUnlock();
    void UpdateBuilding(int level);
    void ShowGain(int levels);

    void EnableUpgradeAfter(float seconds);
    void OnEventBuildingUpgraded(int oldLevel, int newLevel);
    void OnEnlarged();

    CCB_BUTTON(OnUpgrade);
    CCB_BUTTON(OnUpgradeChance);
    CCB_BUTTON(OnInfo);

    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Label, m_labelCurLevel);
    CCB_MEMBER(engine::Label, m_labelAddLevel);
    CCB_MEMBER(RSX::StateNode, m_stateNodeLvlUp);
    CCB_MEMBER(RSX::StateNode, m_stateNodeAddLvl); // by the size of the gain

    CCB_MEMBER(engine::Label, m_labelNextUnlock);
    CCB_MEMBER(engine::Label, m_labelNextUnlockLevel);
    CCB_MEMBER(engine::Node, m_nodeForNextUnlockImage);
    CCB_MEMBER(RSX::StateNode, m_stateNodeNextUnlockItem); // from the hero himself to a level of his
    CCB_MEMBER(RSX::StateNode, m_stateNodeProenix);        // ends with nothing left to unlock

    CCB_MEMBER(engine::Label, m_labelUpgrade);
    CCB_MEMBER(engine::Label, m_labelUpgradeCost);
    CCB_MEMBER(engine::Node, m_nodeForUpgradeRes);
    CCB_MEMBER(LinearLayoutNode, m_layoutUpgradeCost);
    CCB_MEMBER(engine::ControlButton, m_button_OnUpgrade);
    CCB_MEMBER(RSX::StateNode, m_stateNodeUpgrade);

    CCB_MEMBER(engine::Label, m_labelChanceTitle);
    CCB_MEMBER(engine::Label, m_labelChanceValue);
    CCB_MEMBER(engine::Label, m_labelChanceDes);
    CCB_MEMBER(engine::Label, m_labelChanceCost);
    CCB_MEMBER(engine::Label, m_labelMaxChance);
    CCB_MEMBER(engine::Node, m_nodeForChanceRes);
    CCB_MEMBER(LinearLayoutNode, m_layoutChanceCost);
    CCB_MEMBER(engine::ControlButton, m_button_OnUpgradeChance);
    CCB_MEMBER(RSX::StateNode, m_stateNodeChance); // a better one is for sale, or not
    CCB_MEMBER(RSX::StateNode, m_stateNodeChanceBtn);
    CCB_MEMBER(TopEventChanceInfoPopup, m_infoPopup);

    UpgradeDialog* m_dialog = nullptr;
    float m_shownChance = -1;
    float m_chanceScale = 1;  // of its label at rest
    int m_shownHeroLevel = 0; // that is unlocked next
    TapArea m_heroTap;
    NodeTouches m_touches;
    ConnectionContainer m_connections;
    ScopedConnection m_enlargeConnection;      // while a better chance is asked for
    ScopedConnection m_dialogPushedConnection; // while the upgrade button waits for the offer of more levels
};
