#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"
#include "game_logic/economy/Gift.h"

class DailyQuestMilestone;
class DailyQuestPrize;
class LabelTooltip;

/// The quest of the day: how many victories in a row there are, what they earn today, and what the days of this round
/// bring.
class DailyQuestDialog final : public CCBDialog
{
public:
    /// Null away from home, and when it is on top already.
    static DailyQuestDialog* Show();

private:
    void OnLoaded() override;
    void FillPrizes();
    void FillMilestones();
    void Update();
    void EnableCollecting(bool enable);
    /// Where the round's bar has to end for so many days.
    float GetHeight(int days) const;
    void ShowProgress();
    void GrowProgress();
    bool ShowHint(const engine::Touch* touch);

    CCB_BUTTON(OnCollect);
    CCB_MEMBER(engine::ControlButton, m_button_OnCollect);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelCollect);
    CCB_MEMBER(RSX::MultiStateNode, m_stateStars);
    CCB_MEMBER(engine::NineSlice, m_spriteBar);
    CCB_MEMBER(engine::NineSlice, m_spriteBlink);
    CCB_MEMBER(engine::Node, m_nodeDay);
    CCB_MEMBER(engine::Label, m_labelProgress);
    CCB_MEMBER(engine::Node, m_nodeMilestones);
    CCB_MEMBER(engine::Node, m_nodePrizes);
    CCB_MEMBER(engine::Node, m_nodeLootbox);
    CCB_MEMBER(LabelTooltip, m_hint);

    std::vector<DailyQuestMilestone*> m_milestones; // children, by day
    std::vector<DailyQuestPrize*> m_prizes;         // children; the first is the day itself
    int m_shownStreak = -1;
    bool m_isCollecting = false;
    ConnectionContainer m_connections;
    NodeTouches m_touches;
};
