#pragma once

#include "game_views/ViewNode.h"

class GameObject;
class GameObjectView;
class RegionView;
class RSXBuildingView;
struct ViewEffects;
enum class MarkerPosition; // game_logic/gamelib/battle/LayeredRSXAnimation.h

template <class... Args>
class Connectable;

/// Tells kinds of views apart.
class GameObjectViewVisitor
{
public:
    virtual void Visit(GameObjectView&) {}
    virtual void Visit(RSXBuildingView&) {}
    virtual void Visit(RegionView&) {}

protected:
    ~GameObjectViewVisitor() = default;
};

/// The main picture of an object on a map. Points are in the view's own space.
class GameObjectView : public ViewNode
{
public:
    using MarkerPosition = ::MarkerPosition;
    using MarkerSignal = Connectable<std::string, engine::Node*>;

    /// Brings the picture in line with the object's state, direction and level.
    virtual void UpdateState(const GameObject& object) = 0;
    virtual void AcceptVisitor(GameObjectViewVisitor& visitor) = 0;

    virtual engine::Rect GetArea() const = 0;
    virtual engine::Size GetSize() const { return GetArea().size(); }
    /// Whether a point of the world is on the picture.
    virtual bool IsTouchInView(const engine::Vec2& point) const = 0;

    // Points on the picture. The object is the one shown, the other its attacker or target; both may be null.

    /// Where bubbles and timers stand.
    virtual engine::Vec2 GetOverlayPosition(int level) const { return GetHpBarPosition(level); }
    virtual engine::Vec2 GetHpBarPosition(int) const { return {0, GetSize().height}; }
    /// The point at which an attacker aims.
    virtual engine::Vec2 GetTargetOffset(const GameObject*, const GameObject*) const { return {}; }
    virtual engine::Vec2 GetPositionOffset(const GameObject* object, const GameObject* other) const
    {
        return GetTargetOffset(object, other);
    }
    /// The point from which the object shoots.
    virtual engine::Vec2 GetFireOffset(const GameObject*) const { return {}; }
    virtual engine::Vec2 GetZeroOffset() const { return {}; }
    engine::Vec2 GetMarkerPosition(MarkerPosition kind, const GameObject* object, const GameObject* other) const;

    /// How far the picture is drawn from the node.
    virtual engine::Vec2 GetVisualOffset() const { return {}; }
    virtual void SetVisualOffset(const engine::Vec2&) {}

    // Markers of the animation.

    /// Lets GetPositionOffset follow the animation's marker; false when it has none.
    virtual bool InitPositionMarker() { return false; }
    virtual std::vector<engine::Node*> GetMarkerNodes(const std::string&) const { return {}; }
    virtual MarkerSignal* GetMarkerSignalPtr() { return nullptr; }

    // Looks.

    virtual void ApplyEffects(const ViewEffects& effects);
    virtual void ClearEffects();
    virtual void SetHighlightColors(uint8_t opacity, const engine::Color3B& tint, const engine::Color4B& added);
    virtual void SetTransparent(bool transparent) = 0;
    virtual void PauseAnim() = 0;
    virtual void ResumeAnim() = 0;
    virtual void SetPlaybackSpeed(float speed) = 0;

protected:
    /// Scales the picture smoothly.
    void GrowTo(float scale);
};
