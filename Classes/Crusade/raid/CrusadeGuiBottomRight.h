#pragma once

#include "common/utils/label/BLLabel.h"
#include "dialogs/vorlaith/battle/BattlePanes.h"

class GameObject;

/// How many units fight in a crusade's battle, and how many have fallen.
class CrusadeGuiBottomRight final : public GuiBottomRightBase
{
public:
    /// Null when there is no model for it.
    static CrusadeGuiBottomRight* CreateFromRSA();

    void InitWithBattle(const std::shared_ptr<IBattleWrapper>& battle) override;
    void PrepareOrientationAdapter(GuiOrientationAdapter* adapter) override;
    void SetReplayMode() override {}
    void Update(float) override {}

private:
    void OnLoaded() override { ShowCounts(); }
    void OnStarted() override;
    void Count(const GameObject& object, int& counter);
    void ShowCounts();

    CCB_MEMBER(label::BLLabel, m_labelUnitsInBattle);
    CCB_MEMBER(label::BLLabel, m_labelUnitsLost);

    int m_unitsAdded = 0;
    int m_unitsLost = 0;
};
