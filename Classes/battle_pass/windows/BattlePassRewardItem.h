#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXStateNode.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/economy/Gift.h"

class BattlePassFarmRewardAnimBase;

/// A reward of the track: what a shop lot gives, for all or for owners of the gold pass.
class BattlePassRewardItem final : public IBPPopupHighlight
{
public:
    /// How it looks.
    enum class State : int
    {
        Unavailable, // its station isn't reached
        Available,
        Collected,
        GoldLocked
    };

    // Null without their model.
    static BattlePassRewardItem* CreateBlueItem(int lotId, const Lib::Rewards* rewards);
    static BattlePassRewardItem* CreateGoldItem(int lotId, const Lib::Rewards* rewards);

    int GetLotId() const { return m_lotId; }
    void SetState(State state);
    /// Marks the reward as collected. From now on it tells what it has given.
    void SetFarmedReward(const std::vector<Gift>& gifts);
    /// Lets the player try again after the server has refused the reward.
    void AllowCollecting() { m_button_OnCollect->setEnabled(true); }
    /// Shows what was collected; null when it can't be made.
    BattlePassFarmRewardAnimBase* CreateFarmAnim(const GiftReward& reward) const;

    void FillPopup(BattlePassPopup& popup) override;
    bool IsTouchInside(const engine::Touch* touch) const override;
    engine::Vec2 GetIconScreenPosition() const;

private:
    static BattlePassRewardItem* Create(const char* clip, bool isGold, int lotId, const Lib::Rewards* rewards);
    void SetReward(int lotId, const Lib::Rewards* rewards);
    BattlePassFarmRewardAnimBase* CreateSingleReward(const GiftReward& reward) const;
    BattlePassFarmRewardAnimBase* CreateMultipleReward(const GiftReward& reward) const;

    CCB_BUTTON(OnCollect);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRewardState);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::ControlButton, m_button_OnCollect);
    CCB_MEMBER(label::BLLabel, m_labelRewardAmount);
    CCB_MEMBER(engine::Label, m_labelCollect);
    CCB_MEMBER(engine::Sprite, m_spriteFrame);

    bool m_isGold = false;
    int m_lotId = 0;
    std::vector<Gift> m_filteredReward; // what the player is told of
    Gift m_face;                        // the first of them, with the amount of all
};
