#pragma once

#include "common/utils/Signals.h"
#include "engine/base/Geometry.h"

#include <map>
#include <string>

class CompositeGameObjectView;
class GameObject;
class LayeredRSXAnimationPlayer;
class MapLayers;

namespace engine
{
class Node;
}

/// Plays the effects that a battle lays on one object: layered animations around it, motions of its picture, and
/// emitters at its markers. An instance id names one occurrence of an effect.
class EffectsViewController
{
public:
    explicit EffectsViewController(CompositeGameObjectView& view);
    ~EffectsViewController();

    /// Notes the object's direction and level, for animations that start later.
    void UpdateState(const GameObject& object);

    void OnEffectsStarted(int instanceId, int effectId, const MapLayers& layers);
    /// Ends an effect. Its animation still plays its last step.
    void OnEffectsEnded(int instanceId);
    void OnObjectDied();
    void OnObjectMoved();

private:
    struct EffectPlayer
    {
        std::unique_ptr<LayeredRSXAnimationPlayer> animation;
        int effectId = 0;
    };

    struct RunningActions
    {
        int effectId;
        bool looped;
    };

    void StartAnimation(int instanceId, int effectId, const MapLayers& layers);
    void OnEffectAnimEnded(int instanceId);
    void PlaceAtMarker(const LayeredRSXAnimationPlayer& animation, int effectId) const;
    void StartActions(int instanceId, int effectId);
    void EndActions(const RunningActions& actions);
    void StartEmitter(int instanceId, int effectId);
    void OnMarkerAppear(engine::Node& marker) const;

    CompositeGameObjectView& m_view;
    // By instance id.
    std::map<int, EffectPlayer> m_players;
    std::map<int, RunningActions> m_actions;
    std::map<int, int> m_loopingEmitters; // their effects
    ScopedConnection m_markerConnection;
    std::string m_direction = "LT";
    int m_level = 1;
};
