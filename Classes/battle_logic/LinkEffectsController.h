#pragma once

#include "engine/base/Geometry.h"

#include <map>
#include <memory>

class GameObject;
class GameObjectView;
class LayeredRSXAnimationPlayer;
class MapLayers;

namespace Battle
{
/// Draws beams between the objects that share an effect: from the first that ever got it, its source, to each later
/// one. An object's view may be null; the key names one occurrence of an effect on it.
class LinkEffectsController
{
public:
    LinkEffectsController();
    ~LinkEffectsController();

    void OnEffectAdded(int key, int effectId, const GameObject& object, const GameObjectView* view,
                       const MapLayers& layers);
    /// Lets the object's beam play out, or all beams of the effect when the object is their source.
    void OnEffectRemoved(const GameObject& object, int key);
    void OnObjectDied(const GameObject& object);
    /// Has the object's beams follow it in the next frame.
    void OnObjectMoved(const GameObject& object, const GameObjectView* view);

private:
    /// One object's end of an effect.
    struct LinkEffectItem
    {
        void Follow(int effectId, const GameObject& object, const GameObjectView* view);

        int key = -1;
        engine::Vec2 centre;                               // in cells
        engine::Vec2 marker;                               // in points
        std::unique_ptr<LayeredRSXAnimationPlayer> player; // the source has none
    };

    struct Effect
    {
        int source;                          // its server id
        std::map<int, LinkEffectItem> items; // by server id; the source's stays for good
    };

    static void UpdateLink(const LinkEffectItem& link, const LinkEffectItem& source);
    static void Stop(Effect& effect, int serverId);
    void UpdateLinks() const;
    void RemoveLink(int serverId, int effectId);

    std::map<int, Effect> m_effects; // by their ids
};
} // namespace Battle
