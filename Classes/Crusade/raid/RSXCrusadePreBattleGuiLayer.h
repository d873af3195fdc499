#pragma once

#include "Crusade/raid/CrusadePreBattleParticipants.h"
#include "Crusade/raid/CrusadePreBattleSelector.h"

class GuiOrientationAdapter;

/// The army for an island, its price, and the ways into the battle and back to the map.
class RSXCrusadePreBattleGuiLayer final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static RSXCrusadePreBattleGuiLayer* Create(int islandId);

    void PrepareOrientationAdapter(GuiOrientationAdapter& adapter);
    /// Closes what is open on it; false when nothing is.
    bool GoBack();
    void ToHome();

private:
    void OnLoaded() override;
    void OnAdded() override;
    void SetIsland(int islandId);
    void OnDeployCostChange(const ResourceMap& cost, bool isFull);
    void ToBattle();
    /// Whether the battle can start; otherwise the player is told what is missing.
    bool CanStart();
    void OfferShop();

    const CCBButtonHandler m_homeHandler{this, "ToHome", [this] { ToHome(); }};
    const CCBButtonHandler m_battleHandler{this, "ToBattle", [this] { ToBattle(); }};
    CCB_MEMBER(engine::Node, m_nodeUpperMid);
    CCB_MEMBER(engine::Node, m_nodeLowerRight);
    CCB_MEMBER(engine::Node, m_nodeLeftBot);
    CCB_MEMBER(CrusadePreBattleParticipants, m_participants);
    CCB_MEMBER(CrusadeDeployPane, m_deployPane);
    CCB_MEMBER(CrusadePreBattleSelector, m_packSelector);
    CCB_MEMBER(engine::Label, m_labelToHome);
    CCB_MEMBER(engine::Label, m_labelToBattle);
    CCB_MEMBER(engine::Node, m_nodeForBattleCost);
    CCB_MEMBER(engine::ControlButton, m_button_ToBattle);
    CCB_MEMBER(engine::ControlButton, m_button_ToHome);

    int m_islandId = 0;
    ResourceMap m_battleCost;
    bool m_isFull = true; // every open slot has its pack
    bool m_isFullCapReported = false;
    ConnectionContainer m_connections;
};
