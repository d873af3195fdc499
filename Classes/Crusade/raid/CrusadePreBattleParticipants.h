#pragma once

#include "Crusade/raid/CrusadeGuiParticipants.h"
#include "Crusade/widgets/CrusadeHints.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

/// One resource that a star brings, and its amount.
class CrusadeRewardPopupRes final : public CCBNode
{
public:
    void SetReward(const Gift& gift);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(label::BLLabel, m_labelAmount);
};

/// A row of the popup: what the first, second or third star brings.
class CrusadeRewardPopupRow final : public CCBNode
{
public:
    /// Pale when the player has had it.
    void SetReward(int stars, const std::vector<Gift>& gifts, bool isReached);

private:
    CCB_MEMBER(RSX::StateNode, m_stateNodeStars);
    CCB_MEMBER(CrusadeRewardPopupRes, m_resourceItem1);
    CCB_MEMBER(CrusadeRewardPopupRes, m_resourceItem2);
    CCB_MEMBER(CrusadeRewardPopupRes, m_resourceItem3);
};

/// The rewards for an island's three stars. The next touch anywhere hides it.
class CrusadeRewardPopup final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static CrusadeRewardPopup* CreateFromRSA();
    void SetIslandId(int islandId);

private:
    void OnStarted() override;

    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(CrusadeRewardPopupRow, m_row1);
    CCB_MEMBER(CrusadeRewardPopupRow, m_row2);
    CCB_MEMBER(CrusadeRewardPopupRow, m_row3);

    NodeTouches m_touches;
};

/// The bar at the top before a battle: what the player has for it, what the island still offers, and how he did there.
/// It explains a resource as long as a finger rests on it.
class CrusadePreBattleParticipants final : public CrusadeGuiParticipants
{
public:
    void SetIslandId(int islandId);
    /// False when they weren't shown.
    bool HideRewards();

private:
    void OnLoaded() override;
    void OnStarted() override;
    void AddPlayersBars();
    void ShowBestResult();
    void AddRewards(int stars);
    void Explain(CrusadeGuiProgressBase& bar, std::function<std::string()> text);

    CCB_BUTTON(OnShowReward);
    CCB_BUTTON(OnMessage);
    CCB_MEMBER(engine::Label, m_labelShowRewardButton);
    CCB_MEMBER(engine::Label, m_labelMessage);
    CCB_MEMBER(engine::ControlButton, m_button_OnMessage);
    CCB_MEMBER(RSX::StateNode, m_stateRewardFlash); // a result waits to be accepted
    CCB_MEMBER(engine::Node, m_nodeForPopup);

    int m_islandId = -1;
    CrusadeRewardPopup* m_rewardPopup = nullptr;       // a child; null until it is needed
    std::vector<CrusadeGuiProgressBase*> m_playerBars; // but that of the energy
    CrusadeHints m_hints;
};
