#pragma once

#include "game_views/ObjectView/GameObjectView.h"

#include <memory>

class CompositeGameObjectView;
class GameBuilding;

/// Stands for buildings that the player moves as one, and passes everything on to their views.
class GameGroupView final : public GameObjectView
{
public:
    static GameGroupView* create() { return MakeView<GameGroupView>(); }

    /// The offset is in cells, from the group's middle to the member's.
    void AddObject(const std::shared_ptr<CompositeGameObjectView>& view, const engine::Vec2& offset,
                   const GameBuilding* building);
    void Clear() { m_members.clear(); }
    /// Has each member show the present state of its building.
    void NotifyObjects();

    using GameObjectView::PlaceView;
    void PlaceView(const engine::Vec2& pos, const engine::Size& size, int zOffset, const engine::Vec2& offset) override;
    void UpdateState(const GameObject& object) override;
    void AcceptVisitor(GameObjectViewVisitor& visitor) override { visitor.Visit(static_cast<GameObjectView&>(*this)); }
    engine::Rect GetArea() const override { return {}; }
    bool IsTouchInView(const engine::Vec2& point) const override;
    void SetTransparent(bool transparent) override;
    void PauseAnim() override;
    void ResumeAnim() override;
    void SetPlaybackSpeed(float speed) override;
    void setColor(const engine::Color3B& color) override;

private:
    struct Member
    {
        std::shared_ptr<CompositeGameObjectView> view;
        engine::Vec2 offset;
        const GameBuilding* building;
    };

    std::vector<Member> m_members;
};
