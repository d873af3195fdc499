#pragma once

#include "game_views/ObjectView/RSXObjectView.h"

/// The chest that a rewarded video opens. Its ruby flies to the player's purse.
class RubyChestView final : public RSXObjectView
{
public:
    /// Null without animations.
    static RubyChestView* Create(const GameBuilding& building);
    explicit RubyChestView(const GameObject& building);

    void UpdateState(const GameObject&) override { ChangeToDefaultAnimation(); }

private:
    void UpdateVisibility();
    void RunFarmSequence();
    void FlyRuby(engine::Node& ruby, engine::Node& window, engine::Node& button);
    void FinishFarmSequence();

    bool m_farming = false;
    ConnectionContainer m_connections;
};
