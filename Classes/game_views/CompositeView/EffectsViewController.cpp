/*
 * Shows the effects that a battle lays on one object, in up to three forms: layered animations,
 * motions of the main picture, and emitters on its markers. The effect table tells which forms an
 * effect id has. Animations and emitters are kept by instance id, so that one occurrence can end
 * while another goes on, whereas motions are tagged on the picture by effect id. New animations
 * take the level and direction that the last UpdateState stored.
 */
#include "game_views/CompositeView/EffectsViewController.h"

#include "common/RSX/RSXAction.h"
#include "common/engine_extras/actions/ActionContainers.h"
#include "common/utils/Schedule.h"
#include "engine/action/Actions.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/ObjectView/RSXUnderlayView.h"
#include "game_views/effects/LayeredRSXAnimationPlayer.h"
#include "game_views/effects/ViewEffects.h"
#include "map_layers/MapLayers.h"

using engine::Node;
using Position = LayeredRSXAnimationData::Position;

namespace
{
constexpr const char* c_emitterMarker = "marker_emitter";

void AddEmitter(Node& marker, int instanceId, int effectId)
{
    // The instance id serves as the node's tag, by which OnEffectsEnded finds the emitter again.
    if (Node* emitter = CreateEmitter(BattleEffectTable().GetEmitterEffect(effectId)))
        marker.addChild(emitter, 1, instanceId);
}

/// Adds the group's clips to the spawn. True when one of them loops.
bool AddGroup(ActionSpawn& spawn, const std::vector<RSX::Animation>& group)
{
    bool looped = false;
    for (const auto& [link, loop] : group)
    {
        engine::Action* action = RSX::Action::create(link);
        // A missing clip is reported and left out, and the rest of the group still plays.
        if (!QX_ASSERT(action, "Action not found %s @ %s", link.model.c_str(), link.clip.c_str()))
            continue;
        spawn.AddAction(loop ? engine::RepeatForever::create(action) : action);
        looped |= loop;
    }
    return looped;
}
} // namespace

EffectsViewController::EffectsViewController(CompositeGameObjectView& view) : m_view(view) {}

EffectsViewController::~EffectsViewController()
{
    // Erasures still scheduled hold a pointer to this controller and must not run after it has
    // gone.
    engine::Scheduler::instance().unscheduleAll(this);
}

void EffectsViewController::UpdateState(const GameObject& object)
{
    m_level = object.GetLevel();
    m_direction = Isometry::GetDirectionString(object.GetDirection());
}

void EffectsViewController::OnEffectsStarted(int instanceId, int effectId, const MapLayers& layers)
{
    if (BattleEffectTable().HasRsxEffect(effectId))
        StartAnimation(instanceId, effectId, layers);
    // Animations can do without a main picture, but motions run on it and emitters hang on its
    // markers.
    if (!m_view.GetObjectView())
        return;
    if (BattleEffectTable().HasRsxActons(effectId))
        StartActions(instanceId, effectId);
    if (BattleEffectTable().HasEmitterEffect(effectId))
        StartEmitter(instanceId, effectId);
}

void EffectsViewController::OnEffectsEnded(int instanceId)
{
    // The entry stays in the map for now; it is erased after the player signals its finish.
    if (const auto player = m_players.find(instanceId); player != m_players.end())
        player->second.animation->Stop(false);
    if (const auto actions = m_actions.extract(instanceId))
        EndActions(actions.mapped());
    // Only looping emitters are recorded, and only when there is a main picture, which the loop
    // below relies on.
    if (!m_loopingEmitters.erase(instanceId))
        return;
    for (Node* marker : m_view.GetObjectView()->GetMarkerNodes(c_emitterMarker))
    {
        if (Node* emitter = marker->childByTag(instanceId))
            emitter->removeFromParent();
    }
}

void EffectsViewController::OnObjectDied()
{
    // Should a player signal its finish during Stop, the map still doesn't change under this loop,
    // because OnEffectAnimEnded puts the erasure off.
    for (const auto& [instanceId, player] : m_players)
        player.animation->Stop(false);

    GameObjectView* view = m_view.GetObjectView();
    if (!view)
        return;
    // The map is emptied first and its old contents are walked. Motions are cut short here,
    // without the ending that EndActions plays.
    for (const auto& [instanceId, actions] : std::exchange(m_actions, {}))
        view->stopActionsByTag(actions.effectId);
    // Clears the markers altogether, which also takes emitters that don't loop and so were never
    // recorded.
    for (Node* marker : view->GetMarkerNodes(c_emitterMarker))
        marker->removeAllChildren();
    m_loopingEmitters.clear();
}

void EffectsViewController::OnObjectMoved()
{
    for (const auto& [instanceId, player] : m_players)
        PlaceAtMarker(*player.animation, player.effectId);
}

// Layered animations

void EffectsViewController::StartAnimation(int instanceId, int effectId, const MapLayers& layers)
{
    EffectPlayer& player = m_players[instanceId];
    // A new id has just got an empty entry. A repeated one keeps its player, so the finish signal
    // isn't connected twice.
    if (!player.animation)
    {
        player = {std::make_unique<LayeredRSXAnimationPlayer>(), effectId};
        player.animation->GetFinishAnimationSignal().Connect([this, instanceId] { OnEffectAnimEnded(instanceId); });
    }
    player.animation->Play(BattleEffectTable().GetRsxEffect(effectId).steps, -1, -1, m_direction, m_level,
                           layers.GetLayer(MapZOrder::Background), layers.GetLayer(MapZOrder::Objects),
                           layers.GetLayer(MapZOrder::Overlays));

    for (const auto& [position, nodes] : player.animation->GetLayers())
    {
        // The host may be null, as when a ground effect meets an object without an underlay; its
        // nodes then keep the parent they have.
        ViewNode* host = position == Position::Ground   ? m_view.GetUnderlayView()
                         : position == Position::Object ? m_view.GetObjectView()
                                                        : m_view.GetOverlayView();
        for (const auto& [z, node] : nodes)
        {
            node->SetOrder(ViewNode::MapLayerOrder::Effects);
            if (host && !node->parent())
                host->addChild(node.get(), z);
        }
    }
    PlaceAtMarker(*player.animation, effectId);
}

// The instance id is part of the schedule's key, so animations 7 and 8 ending together get
// separate erasures.
void EffectsViewController::OnEffectAnimEnded(int instanceId)
{
    // Not now: the player is calling.
    ScheduleOnce([this, instanceId](float) { m_players.erase(instanceId); }, this, 0,
                 "EffectsViewController::OnEffectAnimEnded" + std::to_string(instanceId));
}

void EffectsViewController::PlaceAtMarker(const LayeredRSXAnimationPlayer& animation, int effectId) const
{
    const GameObjectView* view = m_view.GetObjectView();
    if (!view)
        return;
    // The marker is always looked up on the main picture, even for nodes that hang on the underlay
    // or overlay.
    const engine::Vec2 point =
        view->GetMarkerPosition(BattleEffectTable().GetRsxEffect(effectId).markerPosition, nullptr, nullptr);
    for (const auto& [position, nodes] : animation.GetLayers())
    {
        for (const auto& [z, node] : nodes)
            node->setPosition(point);
    }
}

// Motions

void EffectsViewController::StartActions(int instanceId, int effectId)
{
    ActionSequence* sequence = ActionSequence::create();
    bool looped = false;
    // Groups play in turn, the clips of one group together. With groups A, B and C where B loops,
    // A plays once and B goes on for ever. Nothing after an endless group would get its turn, so
    // the loop breaks there and C is left for EndActions.
    for (const std::vector<RSX::Animation>& group : BattleEffectTable().GetRsxActons(effectId))
    {
        ActionSpawn* spawn = ActionSpawn::create();
        looped = AddGroup(*spawn, group);
        sequence->AddAction(spawn);
        if (looped)
            break;
    }
    sequence->tag = effectId;
    // Motions of the same effect don't add up: a second occurrence replaces the first one's
    // motion.
    m_view.GetObjectView()->stopActionsByTag(effectId);
    m_view.GetObjectView()->runAction(sequence);
    m_actions.insert_or_assign(instanceId, RunningActions{effectId, looped});
}

void EffectsViewController::EndActions(const RunningActions& actions)
{
    // A sequence without a loop already includes the last group and finishes by itself.
    if (!actions.looped)
        return;
    ActionSpawn* ending = ActionSpawn::create();
    // Plays the last group once, ignoring its loop flags. If the looping group is itself the last,
    // it gets one final round. There is a last group, since looped can't be true without one.
    for (const RSX::Animation& clip : BattleEffectTable().GetRsxActons(actions.effectId).back())
        ending->AddAction(RSX::Action::create(clip.link));
    m_view.GetObjectView()->stopActionsByTag(actions.effectId);
    m_view.GetObjectView()->runAction(ending);
}

// Emitters

void EffectsViewController::StartEmitter(int instanceId, int effectId)
{
    GameObjectView* view = m_view.GetObjectView();
    if (BattleEffectTable().GetEmitterEffect(effectId).looped)
    {
        m_loopingEmitters[instanceId] = effectId;
        // One connection is enough for all looping emitters, as its handler goes through the whole
        // list.
        if (GameObjectView::MarkerSignal* signal = view->GetMarkerSignalPtr())
            m_markerConnection = signal->Connect([this](const std::string& name, Node* marker) {
                if (name == c_emitterMarker && marker)
                    OnMarkerAppear(*marker);
            });
    }
    // Markers present now get the emitter whether it loops or not; later ones get just the looping
    // ones.
    for (Node* marker : view->GetMarkerNodes(c_emitterMarker))
        AddEmitter(*marker, instanceId, effectId);
}

void EffectsViewController::OnMarkerAppear(Node& marker) const
{
    // With instances 3 and 4 looping, a new marker gets two emitters, tagged 3 and 4, so each can
    // still be ended alone.
    for (const auto& [instanceId, effectId] : m_loopingEmitters)
        AddEmitter(marker, instanceId, effectId);
}
