/*
 * Turns an attack into up to three nodes: launch at the start, flight in between and hit at the
 * target. CreateBulletViews finds the bullet and hands it to a short-lived Shot, which works out
 * the flight time and both ends once for all three views. A view comes from the bullet's design
 * data if they cover that stage, else from pictures chosen by the bullet, and a stage that has
 * neither is left out. AddMovement gives the flying node the actions for its trajectory. The nodes
 * outlive the Shot, so their callbacks hold copies.
 */
#include "battle_logic/AttackRenderCreator.h"

#include "battle_logic/Aspects.h"
#include "battle_logic/Attack.h"
#include "battle_logic/ComplexAnimation.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/engine_extras/actions/TrajectoryActions.h"
#include "common/utils/Find.h"
#include "common/utils/scene/ImageUtils.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "game_views/effects/LayeredRSXAnimationPlayer.h"
#include "map_layers/MapLayerBase.h"

#include <numbers>

using namespace engine;
using Trajectory = Lib::Bullet::Trajectory;

namespace Battle
{
namespace
{
constexpr float c_degrees = 180 / std::numbers::pi_v<float>;
// Passed in place of a range where a clip has none to be stretched to.
constexpr float c_unscaled = -1;

// The bullets that are drawn by hand where the design data don't describe them.
constexpr std::string_view c_crystal = "Crystal";
constexpr std::string_view c_darkTower = "DarkTowerBullet";
constexpr std::string_view c_poisonBall = "PoisonBall";

// Flights. Bullets are drawn pointing to the right.

/// Flips a picture that flies to the left, or it would be upside down.
void FlipToward(Node& node, const Vec2& offset)
{
    if (offset.x < 0)
        node.setScaleY(-1);
}

void PointAlong(Node& node, const Vec2& offset)
{
    FlipToward(node, offset);
    // The node's rotation is in degrees and counts against the angle, so a way up to the right at
    // 45 degrees gives -45.
    node.setRotation(-offset.angle() * c_degrees);
}

/// Lets a beam grow to its target. It stays where it starts.
void AddVectorScaling(Node& node, float time, const Vec2& offset)
{
    // Only the part in front of the anchor reaches forward: a picture 100 wide with its anchor at
    // 20 has 80, and a way of 240 scales it to 3. The floor of 1 below prevents a division by
    // zero.
    const float length = node.contentSize().width - node.anchorInPoints().x;
    PointAlong(node, offset);
    node.setScaleX(0);
    // The present scaleY is passed on, or the flip of a beam to the left would be lost.
    node.runAction(ScaleTo::create(time, offset.length() / std::max(length, 1.0f), node.scaleY()));
}

/// The arc is as high as the curve's share of the way.
void AddParabolaMovement(Node& node, float time, const Vec2& offset, float curve)
{
    node.runAction(MoveBy::create(time, offset));
    // Without a curve the flight is straight and the picture isn't turned.
    if (curve <= 0)
        return;
    // The climb runs beside the straight move, and the two add up. With a way of 200 and a curve
    // of 0.25 the bullet rises 50 in the first half and falls 50 in the second.
    const float height = offset.length() * curve;
    node.runAction(Sequence::create(easeCircleOut(MoveBy::create(time / 2, {0, height})),
                                    easeCircleIn(MoveBy::create(time / 2, {0, -height}))));

    // The slope to the top of the arc, about 27 degrees for 50 up on 100 along. The picture starts
    // tilted up by it and turns by twice as much, so it ends tilted down. To the left the sign is
    // reversed.
    const float rise = std::atan2(height, offset.length() / 2) * (offset.x < 0 ? -c_degrees : c_degrees);
    PointAlong(node, offset);
    node.setRotation(node.rotation() - rise);
    node.runAction(RotateBy::create(time, 2 * rise));
}

template <class Path>
void AddCurvedMovement(Node& node, float time, const Vec2& offset, float curve)
{
    if (curve > 0)
    {
        FlipToward(node, offset);
        node.runAction(Path::Create(time, offset, curve));
        return;
    }
    // A straight rise keeps the picture's rotation; on the other paths it points at the target.
    if (!std::is_same_v<Path, RiseTrajectoryAction>)
        PointAlong(node, offset);
    node.runAction(MoveBy::create(time, offset));
}

void AddMovement(Node& node, Trajectory trajectory, float time, const Vec2& offset, float curve)
{
    switch (trajectory)
    {
    case Trajectory::Vector:
        return AddVectorScaling(node, time, offset);
    case Trajectory::Gravity:
        return AddCurvedMovement<GravityCurveAction>(node, time, offset, curve);
    case Trajectory::Jet:
        return AddCurvedMovement<JetThrustTrajectoryAction>(node, time, offset, curve);
    case Trajectory::Rise:
        return AddCurvedMovement<RiseTrajectoryAction>(node, time, offset, curve);
    case Trajectory::Zigzag:
        node.runAction(RandomCurveTrajectoryAction::Create(time, offset, curve));
        return;
    case Trajectory::None:
        return AddParabolaMovement(node, time, offset, curve);
    }
}

// Null is let through, since a shot at a place has no target.
const GameObject* ObjectOf(const Attack::ActorPtr& actor)
{
    return actor ? actor->GetObject() : nullptr;
}

template <class Aspect>
const Aspect* AspectOf(const Attack::ActorPtr& actor)
{
    return actor ? actor->GetComponent<Aspect>() : nullptr;
}

/// What the three views of one attack share.
class Shot
{
public:
    Shot(const MapLayerBase& layer, const Attack& attack, const Lib::Bullet& bullet)
        : m_layer(layer),
          m_attack(attack),
          m_bullet(bullet),
          m_time(attack.GetDuration()),
          m_from(GetAttackFromPos()),
          m_to(GetAttackTargetPos())
    {
    }

    Node* CreateLaunchView() const
    {
        // Without launch data only the crystal bullet has something to show here.
        if (m_bullet.assetData.launch.empty())
            return At(m_from, m_bullet.key == c_crystal ? CrystalTowerBulletAnimation::create(false) : nullptr);
        return At(m_from, Play(EntryOf(m_bullet.assetData.launch), Reach(), Reach(), ""));
    }

    Node* CreateFlyView() const
    {
        if (m_time <= 0)
            return nullptr;
        const Lib::BulletTrajectoryParam* entry = EntryOf(m_bullet.assetData.flight);
        Node* node = At(m_from, m_bullet.assetData.flight.empty() ? CreateFlySprite() : CreateFlyAnimation(entry));
        if (node)
            AddMovement(*node, m_bullet.trajectory, m_time, m_to - m_from, entry ? entry->curve : 0);
        return node;
    }

    Node* CreateArriveView() const
    {
        if (!m_bullet.assetData.hit.empty())
            return At(m_to, CreateArriveAnimation());
        if (m_bullet.key == c_darkTower)
        {
            const auto* aspect = AspectOf<AttackAspect>(m_attack.GetAttacker());
            // Only whole cells are passed on: a range of 2.5 gives 2.
            return At(m_to, DeathTowerBulletAnimation::create(aspect ? int(aspect->GetRange()) : 0));
        }
        if (m_bullet.key == c_crystal)
            return At(m_to, CrystalTowerBulletAnimation::create(true));

        // The poison ball borrows the animation with number 8 and tints it green.
        const bool isPoison = m_bullet.key == c_poisonBall;
        Sprite* sprite = CreateArriveSprite(isPoison ? 8 : m_bullet.id);
        if (sprite && isPoison)
            sprite->setColor({0, 255, 0});
        return At(m_to, sprite);
    }

private:
    static Node* At(const Vec2& place, Node* node)
    {
        if (node)
            node->setPosition(place);
        return node;
    }

    /// Views stand right on the map's layers, which lie on one another.
    Vec2 GetAttackFromPos() const
    {
        // A shot from a cell ignores the attacker's view, even if there is one, and starts at the
        // attack's own source.
        const GameObject* attacker = m_attack.IsFromCellAttack() ? nullptr : ObjectOf(m_attack.GetAttacker());
        const GameObjectView* view = m_layer.GetObjectView(attacker);
        return view ? view->position() + view->GetFireOffset(attacker)
                    : Isometry::PositionForIsoAt(m_attack.GetSourceIsoPos());
    }

    Vec2 GetAttackTargetPos() const
    {
        const GameObject* target = ObjectOf(m_attack.GetTarget());
        const GameObjectView* view = m_layer.GetObjectView(target);
        // Without a view to aim at, the bullet goes to the cell, at a height taken from its design
        // data.
        if (!view)
            return Isometry::PositionForIsoAt(m_attack.GetTargetIsoPos()) +
                   Vec2(0, float(m_bullet.defaultHeight) - Isometry::c_tileHeight / 2);
        const bool isBuilding = target->GetType() == GameObject::Type::Building;
        return view->position() +
               view->GetTargetOffset(target, isBuilding ? ObjectOf(m_attack.GetAttacker()) : nullptr);
    }

    /// The attacker's range in points, to which clips are stretched.
    float Reach() const
    {
        const auto* aspect = AspectOf<AttackAspect>(m_attack.GetAttacker());
        return aspect ? aspect->GetRange() * Isometry::tileDiagonal : c_unscaled;
    }

    /// The bullet's look for the effect that lies on the attacker, else its plain look, else null.
    const Lib::BulletTrajectoryParam* EntryOf(const Lib::BulletAssetData::States& table) const
    {
        const auto* effects = AspectOf<EffectAspect>(m_attack.GetAttacker());
        const auto* entry = effects ? utils::Find(table, effects->GetBulletEffectId()) : nullptr;
        // An effect for which the bullet has no look of its own falls back to entry 0.
        return entry ? entry : utils::Find(table, 0);
    }

    SelfRemovingPlayerNode* Play(const Lib::BulletTrajectoryParam* entry, float rangeX, float rangeY,
                                 const char* direction) const
    {
        if (!entry)
            return nullptr;
        Node* effects = m_layer.GetLayer(MapZOrder::Effects);
        auto* node = SelfRemovingPlayerNode::create();
        const bool plays = node->Play(entry->anim, rangeX, rangeY, direction, 1, effects, effects, effects);
        // The check gives back its condition, so a clip that can't play is reported and left out.
        return QX_ASSERT(plays, "Incorrect configuration of bullet %d", m_bullet.id) ? node : nullptr;
    }

    Node* CreateFlyAnimation(const Lib::BulletTrajectoryParam* entry) const
    {
        const bool isBeam = m_bullet.trajectory == Trajectory::Vector;
        // A beam is played at a range of 1 and gets a size of 1 by 1 below, so that
        // AddVectorScaling can scale it by the bare distance in points.
        auto* node = Play(entry, isBeam ? 1 : c_unscaled, c_unscaled, m_from.y >= m_to.y ? "B" : "T");
        if (!node)
            return nullptr;
        // The closure holds only node and isBeam: the Shot is gone by the time it runs.
        node->runAction(Sequence::create(Delay::create(m_time), Call::create([=] { node->Stop(!isBeam); })));
        if (isBeam)
            node->setContentSize({1, 1});
        return node;
    }

    Node* CreateFlySprite() const
    {
        if (m_bullet.key == c_crystal || m_bullet.key == c_darkTower)
            return nullptr;
        const bool isPoison = m_bullet.key == c_poisonBall;
        Sprite* sprite = utils::image::CreateSpriteWithId(isPoison ? "bullets/Bullets/CannonBullet_idx_1.png"
                                                                   : "Bullet" + m_bullet.key + ".png");
        if (!sprite)
            return nullptr;
        sprite->setScale(isPoison ? 0.5f : 1);
        // Unlike the player nodes, a plain sprite doesn't end by itself, so a timer takes it away
        // on arrival.
        sprite->scheduleOnce([sprite](float) { sprite->removeFromParent(); }, m_time, "CreateFlyEffect:remove_delayed");
        return sprite;
    }

    Node* CreateArriveAnimation() const
    {
        const Lib::BulletTrajectoryParam* entry = EntryOf(m_bullet.assetData.hit);
        if (!entry)
            return nullptr;
        auto* node = SelfRemovingPlayerNode::create();
        Node* effects = m_layer.GetLayer(MapZOrder::Effects);
        // With a copy of the steps: the design data may be loaded anew during the flight.
        const auto play = [node, effects, steps = entry->anim, reach = Reach()] {
            // Removal goes through an action because without flight time this runs before the
            // caller has given the node a parent.
            if (!node->Play(steps, reach, reach, "", 1, effects, effects, effects))
                node->runAction(RemoveSelf::create());
        };
        if (m_time > 0)
            node->runAction(Sequence::create(Delay::create(m_time), Call::create(play)));
        else
            play();
        return node;
    }

    Sprite* CreateArriveSprite(int number) const
    {
        Animation* animation = AnimationCache::instance().get("bullet_bang" + std::to_string(number));
        if (!animation || !QX_ASSERT(!animation->frames.empty(), "Animation for bullet arrive effect is empty!"))
            return nullptr;
        Sprite* sprite = SpriteWithAnimation(animation, m_time);
        if (sprite && m_time > 0)
        {
            // Hidden until the bullet lands, or the hit would be seen at the target during the
            // flight.
            sprite->setVisible(false);
            sprite->runAction(Sequence::create(Delay::create(m_time), Show::create()));
        }
        return sprite;
    }

    // The order matters: both ends are worked out in the constructor from the three references,
    // which must be set before them.
    const MapLayerBase& m_layer;
    const Attack& m_attack;
    const Lib::Bullet& m_bullet;
    float m_time; // seconds of flight
    Vec2 m_from;
    Vec2 m_to;
};
} // namespace

std::vector<Node*> AttackRenderCreator::CreateBulletViews(const Attack& attack) const
{
    const int32_t bulletId = attack.GetBulletId();
    const Lib::Bullet* bullet = bulletId ? Lib::Loc::Get<Lib::BulletLib>()->GetBullet(bulletId) : nullptr;
    if (!bullet)
        return {};
    const Shot shot(m_layer, attack, *bullet);
    std::vector<Node*> views{shot.CreateLaunchView(), shot.CreateFlyView(), shot.CreateArriveView()};
    // Stages without a picture gave null, which mustn't reach the caller.
    std::erase(views, nullptr);
    return views;
}
} // namespace Battle
