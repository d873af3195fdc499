#pragma once

#include "game_views/ObjectView/RSXObjectView.h"

class GameUnit;

namespace engine
{
class OneByOneListener;
}

class RSXUnitView : public RSXObjectView
{
public:
    /// Never null: without animations in the design data the view is empty.
    static RSXUnitView* Create(const GameUnit& unit);
    explicit RSXUnitView(const GameUnit& unit);

    /// Draws it a little beside its place, so that a crowd doesn't stand in one spot.
    void EnableRandomOffset(const GameUnit& unit);

    void UpdateState(const GameObject& object) override;
    void ApplyEffects(const ViewEffects& effects) override;
    engine::Vec2 GetVisualOffset() const override;
    void SetVisualOffset(const engine::Vec2& offset) override;
    engine::Vec2 GetZeroOffset() const override { return GetVisualOffset(); }
    engine::Vec2 GetPositionOffset(const GameObject* object, const GameObject* other) const override;
    bool InitPositionMarker() override;

protected:
    void ApplyGrowEffect(float scale) override;
    float GetSpeedFactor() const override;

private:
    void OnUnitDeath(const GameObject& object);

    bool m_isDied = false;
    bool m_noGrow = false;
    float m_movementFactor = 1;
    engine::RefPtr<engine::Node> m_positionMarker;
    ScopedConnection m_markerConnection;
};

class RSXHeroView final : public RSXUnitView
{
public:
    static RSXHeroView* Create(const GameUnit& unit);
    using RSXUnitView::RSXUnitView;

    /// A hero doesn't freeze in the middle of his skill.
    void PauseAnim() override;
};

/// A sheep of the home village. It bleats when tapped, and bursts when tapped too often.
class SheepUnitView final : public RSXUnitView
{
public:
    /// Null without animations.
    static SheepUnitView* Create(const GameUnit& unit);
    explicit SheepUnitView(const GameUnit& unit);

    void UpdateState(const GameObject& object) override;

private:
    void TakeHit();
    void StopListening();

    const GameUnit& m_unit;
    int m_baseHitPoints = 10;
    int m_hitPoints;
    engine::OneByOneListener* m_listener;
};
