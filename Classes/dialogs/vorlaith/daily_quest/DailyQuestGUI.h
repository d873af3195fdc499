#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"

/// The button of the day's quest at home, with a sword for each victory in a row. It goes when the reward is taken, and
/// comes back with the next day.
class DailyQuestGUI final : public CCBLayer
{
public:
    /// Null without its model.
    static DailyQuestGUI* Create();

private:
    void OnStarted() override;
    void Update();

    CCB_BUTTON(OnButton);
    CCB_MEMBER(RSX::MultiStateNode, m_stateContainer);
    CCB_MEMBER(RSX::MultiStateNode, m_stateSwords);
    CCB_MEMBER(engine::Label, m_labelCaption);

    int m_shownStreak = -1; // none while it is hidden
    ConnectionContainer m_connections;
};
