#pragma once

#include "battle_pass/windows/BattlePassParts.h"
#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

/// A card that tells of one advantage. It turns over when it is tapped.
class BattlePassBuyItem final : public CCBNode
{
public:
    void SetItemIdx(int index);

private:
    CCB_BUTTON(OnItem);
    CCB_MEMBER(engine::ControlButton, m_button_OnItem);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFlip);
    CCB_MEMBER(label::BLLabel, m_labelItemTitle);
    CCB_MEMBER(label::BLLabel, m_labelItemDesc);
    CCB_MEMBER(RSX::StateNode, m_stateNodeItemImg);
};

/// Sells the gold pass. While the store is asked the player can't close the window, unless the answer is late.
class BattlePassBuyDialog final : public CCBDialog
{
public:
    /// Null away from home, and when one is on top already.
    static BattlePassBuyDialog* Show();
    void onKeyBackPressed() override;

private:
    void OnLoaded() override;
    void OnStarted() override;
    /// Keeps the player from closing the window, or lets him again. Also shows whether the store is being asked.
    void SetLocked(bool locked);
    void ShowPrice();
    void ShowProgress();
    void OnLotBought();

    CCB_BUTTON(OnBuy);
    CCB_MEMBER(RSX::StateNode, m_stateNodeOpen);
    CCB_MEMBER(engine::ControlButton, m_button_OnClose);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelDescription);
    CCB_MEMBER(BattlePassBuyItem, m_item1);
    CCB_MEMBER(BattlePassBuyItem, m_item2);
    CCB_MEMBER(BattlePassBuyItem, m_item3);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::ControlButton, m_button_OnBuy);
    CCB_MEMBER(engine::Sprite, m_spriteBackground);
    CCB_MEMBER(engine::Node, m_nodeForLineSprite);
    CCB_MEMBER(engine::Sprite, m_glowSprite);
    CCB_MEMBER(engine::Node, m_nodeInProgress);
    CCB_MEMBER(engine::Sprite, m_spriteInProgress);
    CCB_MEMBER(engine::Label, m_labelInProgress);
    CCB_MEMBER(engine::Node, m_nodeContentSize);

    const battle_pass::Pictures m_pictures;
    int64_t m_eventEnd = 0;
    ScopedConnection m_lotBoughtConnection;
    ScopedConnection m_dateConnection;
};
