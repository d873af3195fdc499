#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/controller/ScheduleContainer.h"

/// The home screen's way to the armies. It shows how ready each is, whether one lacks something, and the boost.
class GuiButtonTwoArmies final : public CCBLayer
{
public:
    /// Null when there is no model for it.
    static GuiButtonTwoArmies* CreateButton();

    engine::Node* GetContainerNode() const { return m_button_OnArmy.GetNode(); }
    std::string GetWindowName() const override { return "GuiButtonTwoArmies"; }
    bool onTouchBegan(engine::Touch*, engine::Event*) override { return false; }

private:
    CCB_BUTTON(OnArmy);

    void OnLoaded() override;
    void OnStarted() override;
    void Update();
    void UpdateProgress(int army, const CCBMember<engine::Sprite>& bar);
    void UpdateBoostState(bool animate);

    CCB_MEMBER(engine::ControlButton, m_button_OnArmy);
    CCB_MEMBER(engine::Node, m_nodeNewMark);
    CCB_MEMBER(label::BLLabel, m_labelMark);
    CCB_MEMBER(engine::Sprite, m_spriteGrayFiller1);
    CCB_MEMBER(engine::Node, m_nodeSecondBar);
    CCB_MEMBER(engine::Sprite, m_spriteGrayFiller2);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBoost);
    CCB_MEMBER(RSX::StateNode, m_stateNodeStars);

    engine::Rect m_fullBarRect; // in the bars' texture
    ScheduleContainer m_boostEndCall;
    ConnectionContainer m_connections;
};
