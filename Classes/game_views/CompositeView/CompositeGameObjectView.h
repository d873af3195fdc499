#pragma once

#include "common/utils/scene/ShaderUtils.h"
#include "component/Entity.h"

class AccelerateAspect;
class BuildingLootViewController;
class EffectsViewController;
class GameObject;
class GameObjectView;
class ISpecialViewAspect;
class MapLayers;
class ObjectOverlayAspect;
class ObjectUnderlayAspect;
class ObjectViewAspect;
class RSXUnderlayView;
class ViewNode;
struct ViewEffects;

/// All that is drawn for one object of a map: its main view, what lies under it, what floats over it, and what drives
/// them. Any part may be missing. Its nodes leave the map with it.
class CompositeGameObjectView
    : public ce::Entity<CompositeGameObjectView, ObjectViewAspect, ObjectUnderlayAspect, ObjectOverlayAspect,
                        ISpecialViewAspect, AccelerateAspect, BuildingLootViewController>
{
public:
    CompositeGameObjectView();
    ~CompositeGameObjectView() override;

    GameObjectView* GetObjectView() const;
    RSXUnderlayView* GetUnderlayView() const;
    ViewNode* GetOverlayView() const;

    // Place and state

    void PlaceView(const engine::Vec2& pos, const engine::Size& size, int zOffset, const engine::Vec2& offset);
    /// Moves the views to the object's place. Only the overlay keeps its place in the drawing order.
    void UpdatePosition(const GameObject& object);
    void UpdateState(const GameObject& object);
    /// Whether a point of the world is on the object's picture or on what lies under it.
    bool IsTouchInView(const engine::Vec2& point) const;
    /// Whether a point of the world is on the text that floats over the object.
    bool IsTouchOnCaption(const engine::Vec2& point) const;

    // Looks. They leave the overlay alone, but it is shown and hidden with the rest.

    void SetVisible(bool visible);
    /// Hides the object for good, and ends its battle effects.
    void Hide();
    void SetTransparent(bool transparent);
    void SetViewColors(uint8_t opacity, const engine::Color3B& tint, const engine::Color4B& added);
    void SetViewColor(const engine::Color3B& tint);
    engine::Color3B GetViewColor() const;
    void ApplyShader(const utils::shader::Picker& picker, bool recursive);
    void PauseView();
    void ResumeView();
    void SetPlaybackSpeed(float speed);

    // Battles

    void SkillCounter(float seconds, int value, bool flash);
    void ApplyEffects(const ViewEffects& effects);
    /// Shows an effect that the battle lays on the object. `instanceId` names this one occurrence of it.
    void ObjectEffectsStarted(int instanceId, int effectId, const MapLayers& layers);
    void ObjectEffectsEnded(int instanceId);
    /// Moves the effects along after the picture has moved: each keeps to its marker.
    void ObjectViewPositionMoved();

private:
    /// Calls the function with the main view, then with the underlay.
    template <class Function>
    void ForPictures(Function function) const;

    std::unique_ptr<EffectsViewController> m_effects;
};
