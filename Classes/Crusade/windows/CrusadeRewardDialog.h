#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "common/utils/label/BLLabel.h"

struct CrusadeRewardMessageData;

/// The end of a crusade's tournament: the player's place, and the pearls that he collects here.
class CrusadeRewardDialog final : public CCBDialog
{
public:
    /// Null when one is on top already.
    static CrusadeRewardDialog* Show(const CrusadeRewardMessageData& message);
    CrusadeRewardDialog();

private:
    void OnLoaded() override;
    void SetData(const CrusadeRewardMessageData& message);

    CCB_BUTTON(OnButton);
    CCB_BUTTON(OnDetails);
    CCB_MEMBER(label::BLLabel, m_labelTitle);
    CCB_MEMBER(label::BLLabel, m_labelMyRewardAmount);
    CCB_MEMBER(label::BLLabel, m_labelMyReward);
    CCB_MEMBER(label::BLLabel, m_labelRewardHint);
    CCB_MEMBER(label::BLLabel, m_labelPlace);
    CCB_MEMBER(label::BLLabel, m_labelButton);
    CCB_MEMBER(label::BLLabel, m_labelDetails);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRank);

    std::string m_messageId;
    int m_rewardAmount = 0; // pearls
};
