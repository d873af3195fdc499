#pragma once

#include "game_views/ObjectView/GameObjectView.h"

class GameBuilding;

/// The flag over a wild region, which tells whether it can be cleared now or with the next castle.
class RegionView final : public GameObjectView
{
public:
    static RegionView* create(const GameBuilding& building);

    void AnimateClick();

    void UpdateState(const GameObject& object) override;
    void AcceptVisitor(GameObjectViewVisitor& visitor) override { visitor.Visit(*this); }
    engine::Rect GetArea() const override { return m_flag ? m_flag->boundingBox() : engine::Rect(); }
    engine::Size GetSize() const override { return m_flag ? m_flag->contentSize() : engine::Size(); }
    bool IsTouchInView(const engine::Vec2& point) const override { return m_flag && GetArea().contains(toNode(point)); }
    void SetTransparent(bool) override {}
    void PauseAnim() override;
    void ResumeAnim() override;
    void SetPlaybackSpeed(float speed) override;

private:
    engine::Node* m_flag = nullptr;
};
