#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/economy/Gift.h"

/// What the bank has kept of one resource.
class BattlePassEndRewardItem final : public CCBNode
{
public:
    void SetRes(int resourceId, int64_t amount);

private:
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelAmount);
};

/// The season is over, and the bank pays out.
class BattlePassEndDialog final : public CCBDialog
{
public:
    /// Null away from home, when one is on top already, and when no bank waits.
    static BattlePassEndDialog* Show();
    /// Makes the window without showing it, also away from home. All banks that wait are collected at once.
    static BattlePassEndDialog* Create();

    void onKeyBackPressed() override { OnOk(); }

private:
    void OnLoaded() override;
    void OnStarted() override;
    void SetReward(const std::vector<Gift>& gifts);

    const battle_pass::Pictures m_pictures;
    CCB_BUTTON(OnOk);
    CCB_MEMBER(BattlePassEndRewardItem, m_item1);
    CCB_MEMBER(BattlePassEndRewardItem, m_item2);
    CCB_MEMBER(BattlePassEndRewardItem, m_item3);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(engine::ControlButton, m_button_OnOk);
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Label, m_labelButton);
    CCB_MEMBER(engine::Node, m_nodeForFlag);
    CCB_MEMBER(RSX::StateNode, m_stateNode);
    CCB_MEMBER(engine::NineSlice, m_spriteContentSize);
};
