#pragma once

#include "dialogs/vorlaith/battle/BattlePanes.h"
#include "dialogs/vorlaith/widgets/touch/TapArea.h"

class GameObject;

/// Stars, destruction and the counts of units; before an attack on a player also the button that finds another one.
class BattleGuiBottomRight final : public GuiBottomRightBase
{
public:
    /// Null when there is no layout for it.
    static BattleGuiBottomRight* CreateFromCCB();

    void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) override;
    void SetReplayMode() override;
    void Update(float dt) override;

protected:
    void OnLoaded() override;
    void OnStarted() override;

private:
    std::array<engine::Node*, 3> GetStars() const;
    void OnStar(int stars);
    void OnProgress(int percent);
    void CountUnit(const GameObject& object, int& counter);
    void ShowUnitCounts();
    bool OffersNextTarget() const;
    void AllowNext(bool allow);

    CCB_BUTTON(OnNextButton);
    CCB_MEMBER(engine::Node, m_panel);
    CCB_MEMBER(engine::Node, m_nodeStarsCounts);
    CCB_MEMBER(engine::Node, m_nodeStar1);
    CCB_MEMBER(engine::Node, m_nodeStar2);
    CCB_MEMBER(engine::Node, m_nodeStar3);
    CCB_MEMBER(engine::Label, m_damageLabel);
    CCB_MEMBER(engine::Label, m_labelInBattleAmount);
    CCB_MEMBER(engine::Label, m_labelDeadAmount);
    CCB_MEMBER(engine::Label, m_battleModeLabel);
    CCB_MEMBER(engine::Node, m_nextNode);
    CCB_MEMBER(engine::Sprite, m_spriteNext);
    CCB_MEMBER(engine::Label, m_nextCost);

    std::shared_ptr<IBattleWrapper> m_battle;
    bool m_isReplay = false;
    int m_unitsAdded = 0;
    int m_unitsDied = 0;
    bool m_nextEnabled = true;
    bool m_nextAllowedForMission = false; // for one of the fools' event, which poses as a player
    TapArea m_nextTap;
};
