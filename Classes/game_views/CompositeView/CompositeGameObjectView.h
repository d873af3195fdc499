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
    /// The overlay keeps its place in the drawing order.
    void UpdatePosition(const GameObject& object);
    void UpdateState(const GameObject& object);
    /// For a point of the world.
    bool IsTouchInView(const engine::Vec2& point) const;
    /// The same for the text that floats over the object, if there is one.
    bool IsTouchOnCaption(const engine::Vec2& point) const;

    // Looks; the overlay only follows the visibility.

    void SetVisible(bool visible);
    /// For good: battle effects end too.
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
    /// The instance names this one occurrence of the effect.
    void ObjectEffectsStarted(int instanceId, int effectId, const MapLayers& layers);
    void ObjectEffectsEnded(int instanceId);
    /// Effects follow the marker that they stand at.
    void ObjectViewPositionMoved();

private:
    /// The main view, then the underlay.
    template <class Function>
    void ForPictures(Function function) const;

    std::unique_ptr<EffectsViewController> m_effects;
};
