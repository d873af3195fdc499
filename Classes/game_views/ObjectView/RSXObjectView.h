#pragma once

#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/RSXViewBase.h"

/// An object drawn by the clips of a flat model.
class RSXObjectView : public GameObjectView, public RSXViewBase
{
public:
    // Null when the design data has no animations for it.
    static RSXObjectView* Create(const GameObject& object) { return CreateIfAnimated<RSXObjectView>(object); }
    // Pictures for windows, which play their default animation at once. Null when the design data has no animations.
    static RSXObjectView* CreateBuildingForGui(int typeId, int level, int viewLevel);
    static RSXObjectView* CreateUnitForGui(int typeId);

    RSXObjectView(GameObject::Type type, int typeId, int level);
    explicit RSXObjectView(const GameObject& object)
        : RSXObjectView(object.GetType(), object.GetTypeId(), object.GetLevel())
    {
    }

    /// Whether the design data has animations for it.
    bool IsAnimated() const { return m_isAnimated; }
    void SetSortingOrder(GameObject::Type type, int typeId);
    /// A negative one is ignored.
    void SetSkin(int skin);

    void UpdateState(const GameObject& object) override;
    void AcceptVisitor(GameObjectViewVisitor&) override {}
    engine::Rect GetArea() const override;
    bool IsTouchInView(const engine::Vec2& point) const override;
    engine::Vec2 GetHpBarPosition(int level) const override;
    engine::Vec2 GetTargetOffset(const GameObject* object, const GameObject* other) const override;
    engine::Vec2 GetFireOffset(const GameObject* other) const override;
    std::vector<engine::Node*> GetMarkerNodes(const std::string& name) const override;
    MarkerSignal* GetMarkerSignalPtr() override;
    void ApplyEffects(const ViewEffects& effects) override;
    void SetTransparent(bool transparent) override;
    void PauseAnim() override;
    void ResumeAnim() override;
    void SetPlaybackSpeed(float speed) override;

    void setColor(const engine::Color3B& color) override;
    void setColors(uint8_t opacity, const engine::Color3B& color, const engine::Color4B& added) override;

protected:
    template <class View, class Object>
    static View* CreateIfAnimated(const Object& object)
    {
        View* view = MakeView<View>(object);
        return view->IsAnimated() ? view : nullptr;
    }

    virtual void ApplyGrowEffect(float scale) { GrowTo(scale); }
    /// How much faster than usual the current state's clip plays.
    virtual float GetSpeedFactor() const;
    void ApplySpeedFactor();

    int m_typeId;

private:
    static RSXObjectView* ShowDefault(RSXObjectView* view);

    bool m_isAnimated = false;
    float m_attackSpeedFactor = 1;
    float m_playbackSpeed = 1;
};

class GameBuilding;

class RSXBuildingView : public RSXObjectView
{
public:
    /// Never null: without animations in the design data the view is empty.
    static RSXBuildingView* Create(const GameBuilding& building);
    using RSXObjectView::RSXObjectView;

    void UpdateState(const GameObject& object) override;
    /// A random point near the side of the footprint that faces the attacker.
    engine::Vec2 GetTargetOffset(const GameObject* building, const GameObject* attacker) const override;
};
