#pragma once

#include "map_layers/battle/BattleMapLayerBase.h"

/// The map of a battle that plays by itself. At its end the player returns to where he came from.
class ReplayLayer final : public BattleMapLayerBase
{
public:
    /// Null without a battle.
    static ReplayLayer* createWithMap(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle);
    bool init(BattleGuiLayer* gui, const std::shared_ptr<IBattleWrapper>& battle);

    void update(float elapsed) override;

private:
    void OnBattleInfoReady() override;
    void OnBattleResultReady() override;
    std::string GetClanFlagIcon() const override;
    const std::set<int>& GetOccupiedForUnitCells() const override;
    void Leave();
    void LookAtFirstUnit(const GameObject& object);

    ScopedConnection m_firstUnitConnection;
};
