#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Signals.h"

#include <vector>

class DailyMissionRewardTooltip;
class DailyProgress;

/// The page of the clans' window with the daily quest: the stars that all members win together open one chest after
/// another. Stars that have come since the player last looked fill the bars before his eyes.
class DailyMissionsDialog final : public CCBLayer
{
public:
    /// Null when there is no layout for it.
    static DailyMissionsDialog* CreateDialog();

private:
    CCB_BUTTON(OnRules);
    CCB_BUTTON(OnRatings);
    CCB_BUTTON(OnBattle);

    void OnLoaded() override;
    void OnAdded() override;
    void FillContent();
    void AskAgain();
    void CreateChests();
    static void AnimateStars(int seen, int added, const std::vector<DailyProgress*>& bars,
                             const std::vector<int>& widths);
    void UpdateTimer();

    CCB_MEMBER(engine::Label, m_labelLoading);
    CCB_MEMBER(engine::Node, m_nodeScroll);
    CCB_MEMBER(engine::Node, m_nodeRush);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Node, m_nodeStub);
    CCB_MEMBER(engine::Label, m_labelRules);
    CCB_MEMBER(engine::Label, m_labelRatings);
    CCB_MEMBER(engine::Label, m_labelBattle);
    CCB_MEMBER(engine::Label, m_labelTimer);
    CCB_MEMBER(engine::Label, m_labelTimeCaption);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelRush);
    CCB_MEMBER(engine::Node, m_nodeScrollContainer);
    CCB_MEMBER(engine::Node, m_nodeLootbox);

    DailyMissionRewardTooltip* m_rewardTooltip = nullptr; // a child
    bool m_waits = false;                                 // for a status with time left
    float m_retryDelay = 0;                               // seconds
    ScopedConnection m_newStatus;
};
