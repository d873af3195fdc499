/*
 * Stretches animated beams from an effect's source to the other objects that have the effect.
 * OnEffectAdded records an object's end and, unless it is the source, starts a player whose nodes
 * go onto the map layers. Moves update the stored ends and request one redraw of the beams for the
 * next frame. Removal and death only stop players; the finish signal of a player then schedules
 * the erasure of its item.
 */
#include "battle_logic/LinkEffectsController.h"

#include "common/utils/Find.h"
#include "common/utils/Schedule.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/GameObject.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/effects/LayeredRSXAnimationPlayer.h"
#include "map_layers/MapLayers.h"

#include <numbers>

using Order = ViewNode::MapLayerOrder;
using Position = LayeredRSXAnimationData::Position;

namespace Battle
{
namespace
{
const ViewAnimationSequenceData& LookOf(int effectId)
{
    return BattleEffectTable().GetLinkEffect(effectId);
}

std::string RemovalKey(int serverId, int effectId)
{
    return "LinkEffectsController::RemoveLink" + std::to_string(serverId) + "_" + std::to_string(effectId);
}

// Only nodes at the object's own position take the order of its view, and without a view they keep
// the one they have. Top nodes go to the effects layer, all others among the objects.
void PutOnMap(const LayeredRSXAnimationPlayer& player, const GameObjectView* view, const MapLayers& layers)
{
    for (const auto& [position, nodes] : player.GetLayers())
        for (const auto& [z, node] : nodes)
        {
            if (position != Position::Object)
                node->SetOrder(position == Position::Ground ? Order::Effects : Order::Background);
            else if (view)
                node->SetOrder(view->GetOrder());
            layers.GetLayer(position == Position::Top ? MapZOrder::Effects : MapZOrder::Objects)->addChild(node.get());
        }
}
} // namespace

LinkEffectsController::LinkEffectsController() = default;

LinkEffectsController::~LinkEffectsController()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

void LinkEffectsController::LinkEffectItem::Follow(int effectId, const GameObject& object, const GameObjectView* view)
{
    centre = object.GetFootprint().center();
    // Without a view the last known marker stays, while the centre is still brought up to date.
    if (view)
        marker = view->position() + view->GetMarkerPosition(LookOf(effectId).markerPosition, nullptr, nullptr);
}

void LinkEffectsController::OnEffectAdded(int key, int effectId, const GameObject& object, const GameObjectView* view,
                                          const MapLayers& layers)
{
    const int serverId = object.GetServerId();
    // try_emplace leaves an existing effect alone, so the first object remains the source however
    // many follow.
    Effect& effect = m_effects.try_emplace(effectId, Effect{serverId, {}}).first->second;
    LinkEffectItem& item = effect.items[serverId];
    // A repeated effect overwrites the key: after keys 5 and 6 on one object, removing 5 finds
    // nothing and removing 6 stops the beam.
    item.key = key;
    item.Follow(effectId, object, view);
    if (serverId == effect.source)
        return;

    Unschedule(RemovalKey(serverId, effectId), this); // that was meant for the beam before
    item.player = std::make_unique<LayeredRSXAnimationPlayer>();
    item.player->GetFinishAnimationSignal().Connect([=, this] { RemoveLink(serverId, effectId); });
    engine::Node* objects = layers.GetLayer(MapZOrder::Objects);
    // One point long, so that its scale is its length.
    item.player->Play(LookOf(effectId).steps, 1, -1, Isometry::GetDirectionString(object.GetDirection()),
                      object.GetLevel(), objects, objects, layers.GetLayer(MapZOrder::Effects));
    PutOnMap(*item.player, view, layers);
    // The source's item is always there: it is stored when the effect is first seen, and only
    // items with a player are ever erased.
    UpdateLink(item, effect.items.at(effect.source));
}

void LinkEffectsController::OnObjectMoved(const GameObject& object, const GameObjectView* view)
{
    for (auto& [effectId, effect] : m_effects)
    {
        const auto item = effect.items.find(object.GetServerId());
        if (item == effect.items.end())
            continue;
        item->second.Follow(effectId, object, view);
        // Many moves in one frame share a single update. It covers all links, because a source
        // that moves drags the beams of other objects along.
        if (view)
            ScheduleOnceUnlessWaiting([this] { UpdateLinks(); }, this, 0, "LinkEffectsController::UpdateLinks");
    }
}

void LinkEffectsController::UpdateLinks() const
{
    for (const auto& [effectId, effect] : m_effects)
        for (const auto& [serverId, item] : effect.items)
            UpdateLink(item, effect.items.at(effect.source));
}

void LinkEffectsController::UpdateLink(const LinkEffectItem& link, const LinkEffectItem& source)
{
    if (!link.player)
        return;
    const engine::Vec2 beam = link.marker - source.marker;
    for (const auto& [position, nodes] : link.player->GetLayers())
        for (const auto& [z, node] : nodes)
        {
            // Sorted by the source's cell, not the target's, with z keeping the order among the
            // beam's own nodes.
            node->UpdateZOrder(source.centre, {}, z);
            node->setPosition(source.marker);
            // With the source at (100, 100) and the target at (100, 400), the beam is (0, 300):
            // scale 300, angle pi/2, rotation -90 degrees.
            node->setScaleX(beam.length());
            node->setRotation(-beam.angle() * 180 / std::numbers::pi_v<float>);
        }
}

void LinkEffectsController::OnEffectRemoved(const GameObject& object, int key)
{
    // The key belongs to one occurrence, so the search ends at the first match.
    for (auto& [effectId, effect] : m_effects)
        if (const auto* item = utils::Find(effect.items, object.GetServerId()); item && item->key == key)
            return Stop(effect, object.GetServerId());
}

void LinkEffectsController::OnObjectDied(const GameObject& object)
{
    // An object can take part in several effects; those it has no share in are left untouched by
    // Stop.
    for (auto& [effectId, effect] : m_effects)
        Stop(effect, object.GetServerId());
}

void LinkEffectsController::Stop(Effect& effect, int serverId)
{
    // Nothing is erased here, so the loop stays valid even if a player signals its end from within
    // Stop. If the source is the one that stops, every beam of the effect matches.
    for (const auto& [id, item] : effect.items)
        if (item.player && (id == serverId || effect.source == serverId))
            item.player->Stop(false);
}

/// Not now: the beam's player is calling.
void LinkEffectsController::RemoveLink(int serverId, int effectId)
{
    // The lookup by effect holds a frame later, as effects themselves are never erased. The key
    // lets OnEffectAdded cancel this when the object gets the effect again first.
    ScheduleOnce([=, this](float) { m_effects.at(effectId).items.erase(serverId); }, this, 0,
                 RemovalKey(serverId, effectId));
}
} // namespace Battle
