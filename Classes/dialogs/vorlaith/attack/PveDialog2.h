#pragma once

#include "dialogs/vorlaith/attack/MissionElement.h"

#include <array>

/// One chapter of the campaign: its five missions, and below them the reward of the selected one.
class PveDialog2 final : public CCBLayer
{
public:
    /// Given to SetPage in place of a mission's id when all stars are won.
    static constexpr const char* c_noFocus = "-1";

    /// Shows a chapter, counted from 0, and selects the mission with that id if it is there. To be called once.
    void SetPage(int page, const std::string& focusId);
    /// While it is locked no other mission can be selected.
    void SetLock(bool locked) { m_locked = locked; }

    int GetPage() const { return m_page; }
    int GetStarsEarned() const { return m_starsEarned; }
    int GetStarsTotal() const { return m_starsTotal; }
    std::string GetWindowName() const override { return "PveDialog2"; }

private:
    void OnLoaded() override;
    void Select(MissionElement& tile);
    void ShowReward(const MissionElement& tile);

    CCB_MEMBER(MissionElement, m_ccbMission1);
    CCB_MEMBER(MissionElement, m_ccbMission2);
    CCB_MEMBER(MissionElement, m_ccbMission3);
    CCB_MEMBER(MissionElement, m_ccbMission4);
    CCB_MEMBER(MissionElement, m_ccbMission5);
    CCB_MEMBER(engine::Label, m_labelReward);
    CCB_MEMBER(engine::Label, m_labelFightMoar); // in place of a reward
    CCB_MEMBER(engine::Node, m_nodeReward);
    CCB_MEMBER(engine::Node, m_nodeRewardCost);

    std::array<MissionElement*, 5> m_missions{};
    int m_page = 0;
    int m_starsEarned = 0;
    int m_starsTotal = 0;
    bool m_locked = false;
    ConnectionContainer m_connections;
};
