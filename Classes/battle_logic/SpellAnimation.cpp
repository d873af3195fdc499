/*
 * Builds and plays the pictures for one cast of a spell. Create picks a hand-made animation by the
 * type's name, and one assembled from the type's clips when the name has none or its animation
 * can't start. PlayAnimations hangs the pictures on nodes that GetNode makes for each position,
 * PlaceOnMap then adds those nodes to the map's layers, and End reports through the callback that
 * the show is over. The timed actions run on those nodes and call back into the view.
 */
#include "battle_logic/SpellAnimation.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/engine_extras/particles/RadialParticleSystemQuad.h"
#include "common/utils/scene/ImageUtils.h"
#include "engine/action/Actions.h"
#include "engine/render/Sprite.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/village/map/Isometry.h"
#include "game_views/effects/ViewEffects.h"
#include "map_layers/MapLayers.h"
#include "schemas/spells_generated.h"

using namespace engine;
using Lib::RSX::Position;

namespace Battle
{
namespace
{
/// Particles that go along with their parent. Null without their file.
template <class System = ParticleSystem>
System* AddParticles(Node& parent, const char* file, int z = 0)
{
    System* system = System::create(file);
    if (!system)
        return nullptr;
    system->positionType = ParticleSystem::PositionType::Grouped;
    parent.addChild(system, z);
    return system;
}

// May be null. Callers then use a size of their own: EasterAnimation a radius of 4, the clips
// their unscaled size.
const Lib::Spell::Level* PlayersLevel(const Lib::Spell::Type& type)
{
    return Spells().GetSpellLevelInfo(type.id());
}

/// A cloud, and a bolt from it.
class LightningAnimation final : public SpellAnimation
{
    static constexpr float c_cloudHeight = 250;

    bool PlayAnimations(const Lib::Spell::Type&) override
    {
        Node* node = GetNode(Position::Sky);
        ParticleSystem* cloud = AddParticles(*node, "particle_cloud.plist", 2);
        // Without the flashing cloud the view gives up, and Create turns to the type's clips. The
        // dark cloud below is optional.
        if (!cloud)
            return false;
        cloud->setBlendFunc(BlendFunc::Additive);
        cloud->setScaleY(0.8f);
        cloud->setPositionY(c_cloudHeight);
        // What is added to the picture only lights it up: the dark cloud around the flashes is another one.
        if (ParticleSystem* dark = AddParticles(*node, "particle_storm.plist", 1))
            dark->setPositionY(c_cloudHeight);

        const auto strike = [node] {
            Node* bolt = Lightning::create(0.3f, 200, 30, Color3B::White);
            // At 1 the bolt is drawn behind the flashing cloud, which stands at 2.
            node->addChild(bolt, 1);
            bolt->runAction(Sequence::create(Delay::create(1), RemoveSelf::create()));
        };
        // The bolt strikes at 0.3 s and removes itself at 1.3 s; the view ends at 4.3 s.
        node->runAction(Sequence::create(Delay::create(0.3f), Call::create(strike), Delay::create(4),
                                         Call::create([this] { End(); })));
        return true;
    }
};

/// A burning stone that falls and bursts.
class FireballAnimation final : public SpellAnimation
{
    bool PlayAnimations(const Lib::Spell::Type&) override
    {
        constexpr float c_height = 768;
        Sprite* stone = utils::image::CreateSpriteWithId("particle_stone.png");
        if (!stone)
            return false;
        // A turn of 120 degrees each second, so a full one takes 3 s.
        stone->runAction(RepeatForever::create(RotateBy::create(1, 120)));
        // The stone turns inside a node of its own, so that the particles beside it fall without
        // turning along.
        Node* fireball = Node::create();
        fireball->addChild(stone);
        AddParticles(*fireball, "particle_fireball.plist");
        fireball->setPositionY(c_height);

        Node* node = GetNode(Position::Sky);
        node->addChild(fireball);
        const auto explode = [node] {
            for (const char* file :
                 {"particle_explosion_1.plist", "particle_explosion.plist", "particle_explosion_stone.plist"})
                AddParticles(*node, file);
        };
        // MoveBy takes back exactly the height set above, so the stone lands on the node's origin
        // after 0.6 s. It is hidden rather than removed, because this same sequence still has to
        // start the burst and, at 2.1 s, call End. The burst hangs on the outer node, which stays
        // visible.
        fireball->runAction(Sequence::create(MoveBy::create(0.6f, {0, -c_height}), Hide::create(),
                                             Call::create(explode), Delay::create(1.5f),
                                             Call::create([this] { End(); })));
        return true;
    }
};

/// A ring of fire that spreads to the spell's radius, and smoke that closes in again.
class EasterAnimation final : public SpellAnimation
{
    /// Times in seconds; radii in cells, from the ring's start to its end.
    struct Ring
    {
        float duration, radialTime, life;
        Vec2 outer, inner;
        int z;
    };

    bool PlayAnimations(const Lib::Spell::Type& type) override
    {
        const Lib::Spell::Level* level = PlayersLevel(type);
        const float radius = level ? float(level->radius()) : 4;
        // With a radius of 4 the smoke closes from 2.5 cells to 0.5, while the fire's outer edge
        // spreads from 1 to 3 and its inner edge from 0 to 2. The lower bounds keep small spells
        // sensible: with a radius of 1 the smoke still starts at 2, and neither edge of the fire
        // ends below 1.
        const Vec2 closing(std::max(radius - 1.5f, 2.0f), 0.5f);
        const Ring fire{1, 0.7f, 0.5f, {1, std::max(radius - 1, 1.0f)}, {0, std::max(radius - 2, 1.0f)}, 1};
        const Ring smoke{0.7f, 0.4f, 0.7f, closing, closing, 0};

        Node* node = GetNode(Position::Sky);
        // Fire starts at once, smoke after 1 s, and the view ends after 2 s. The lambdas copy the
        // rings, since the locals are gone by the time the smoke starts. A ring without its
        // particle file is skipped, and the view still ends on time.
        node->runAction(Sequence::create(Call::create([=] { AddRing(*node, fire); }), Delay::create(1),
                                         Call::create([=] { AddRing(*node, smoke); }), Delay::create(1),
                                         Call::create([this] { End(); })));
        return true;
    }

    static void AddRing(Node& node, const Ring& ring)
    {
        constexpr float c_scale = 0.6f;
        // The whole system is drawn at c_scale, so a cell is made larger by the same factor
        // beforehand: 3 cells become 3 * c_tileWidth / 0.6 inside the system and 3 * c_tileWidth
        // on the node.
        constexpr float c_cell = Isometry::c_tileWidth / c_scale;
        auto* system = AddParticles<RadialParticleSystemQuad>(node, "particle_fire.plist", ring.z);
        if (!system)
            return;
        system->setScale(c_scale);
        system->emitDuration = ring.duration;
        system->life.value = ring.life;
        system->SetRadialTime(ring.radialTime);
        system->SetRadiusModifiers(1, 0.5f);
        system->SetBoundForLifetimeVariance(0.5f);
        system->SetMinLifetimeMultiplier(0.05f);
        system->SetOuterRadius(ring.outer.x * c_cell, ring.outer.y * c_cell);
        system->SetInnerRadius(ring.inner.x * c_cell, ring.inner.y * c_cell);
    }
};

/// The type's clips, step by step. A step lasts as long as its first clip; the spell's end fades to the last step.
class RsxSpellAnimation final : public SpellAnimation
{
    struct Layer
    {
        RefPtr<RSX::FlatPlayer> player;
        bool loop;
    };
    using Step = std::vector<Layer>;

    bool PlayAnimations(const Lib::Spell::Type& type) override
    {
        if (type.frames() && type.frames()->size() > 0)
            SFLI::FrameLoader::Instance().LoadFile(type.frames()->str() + "_pkm.sfli");
        // Create tries this kind last, so false here means that the cast has no view at all.
        if (!type.animation() || !type.animation()->spawns())
            return false;
        for (const Lib::RSX::LayeredAnimationSpawn* spawn : *type.animation()->spawns())
            if (spawn->layers())
                AddStep(*spawn, PlayersLevel(type));
        // Starts only when all steps are built, because PlayNext takes the size of m_steps as the
        // end of the show.
        if (!m_steps.empty())
            Start(0);
        return !m_steps.empty();
    }

    // Adds one step with its layers hidden. Layers that lack a model or clip, or whose player
    // can't be made, are left out, and a step with no layers left is dropped. That keeps m_steps
    // free of empty steps, so that each one has a first clip to end it.
    void AddStep(const Lib::RSX::LayeredAnimationSpawn& spawn, const Lib::Spell::Level* level)
    {
        Step step;
        for (const Lib::RSX::LayeredAnimation* layer : *spawn.layers())
        {
            const Lib::RSX::AnimationLink* link = layer->animation() ? layer->animation()->link() : nullptr;
            RSX::FlatPlayer* player = link && link->model() && link->clip()
                                          ? RSX::FlatPlayer::Create(link->model()->str(), link->clip()->str())
                                          : nullptr;
            if (!player)
                continue;
            // Fits the clip to the spell's radius plus half a cell: a layer of size 7 for a radius
            // of 3 is drawn at 3.5 / 7 = 0.5. A size of 0 leaves the scale alone and avoids a
            // division by zero.
            if (level && layer->size() > 0)
                player->setScale((float(level->radius()) + 0.5f) / layer->size());
            player->setVisible(false);
            GetNode(layer->position())->addChild(player);
            step.push_back({player, layer->animation()->loop()});
        }
        if (step.empty())
            return;
        // This step isn't in m_steps yet, so the size is its own index and one more is its
        // successor: the first step asks for step 1.
        m_stepEnds.AddConnection(step.front().player->GetFinishAnimationSignal().Connect(
            [this, next = m_steps.size() + 1] { PlayNext(next); }));
        m_steps.push_back(std::move(step));
    }

    void Start(size_t step)
    {
        // Set before the clips play, so that a finish signal is compared with the new step.
        m_current = step;
        for (const auto& [player, loop] : m_steps[step])
        {
            player->setVisible(true);
            player->PlayCurrentAnimation(loop ? RSX::Player::Looped : RSX::Player::Once, 0);
        }
    }

    // Called when a step's first clip finishes, with the index of the step after it.
    void PlayNext(size_t step)
    {
        // Drops signals of steps that were left early. If the spell ends during step 0 of 4,
        // OnSpellEnded jumps to step 3, and step 0's clip, finishing later, asks for step 1 in
        // vain.
        if (m_ended || step <= m_current)
            return;
        // The last step's clip asks for an index past the end. Its layers stay visible until the
        // view is destroyed.
        if (step >= m_steps.size())
            return End();
        for (const Layer& layer : m_steps[m_current])
            layer.player->setVisible(false);
        Start(step);
    }

    // Jumps to the last step, whose first clip then ends the view through PlayNext. With a single
    // step, or when the last one plays already, the view ends at once.
    void OnSpellEnded() override
    {
        constexpr float c_fade = 0.2f; // seconds
        // Doesn't wrap below zero: Create keeps no view of this kind without a step.
        const size_t last = m_steps.size() - 1;
        if (m_ended || m_current == last)
            return End();
        for (const Layer& layer : m_steps[m_current])
            layer.player->runAction(Sequence::create(FadeOut::create(c_fade), Hide::create()));
        for (const Layer& layer : m_steps[last])
        {
            // Start makes the layers visible at once, so they must be transparent before that or
            // they would flash up ahead of the fade.
            layer.player->setOpacity(0);
            layer.player->runAction(FadeIn::create(c_fade));
        }
        Start(last);
    }

    std::vector<Step> m_steps; // none is empty
    size_t m_current = 0;
    // Declared after m_steps, so it is destroyed before the players whose signals it is connected
    // to.
    ConnectionContainer m_stepEnds;
};

// Names are matched exactly. Null for any other name, which leads Create to the type's clips.
std::unique_ptr<SpellAnimation> KindFor(std::string_view name)
{
    if (name == "Lightning")
        return std::make_unique<LightningAnimation>();
    if (name == "Fire")
        return std::make_unique<FireballAnimation>();
    if (name == "Easter")
        return std::make_unique<EasterAnimation>();
    return nullptr;
}
} // namespace

std::unique_ptr<SpellAnimation> SpellAnimation::Create(const Lib::Spell::Type& type, std::function<void()> onOver)
{
    std::unique_ptr<SpellAnimation> view = KindFor(flatbuffers::GetStringView(type.name()));
    if (!view || !view->PlayAnimations(type))
    {
        // The assignment destroys the view that failed, and its destructor takes away the nodes it
        // had made, before the new one starts.
        view = std::make_unique<RsxSpellAnimation>();
        if (!view->PlayAnimations(type))
            return nullptr;
    }
    // Stored only now, so PlayAnimations must not reach End itself: it would call an empty
    // function.
    view->m_onOver = std::move(onOver);
    return view;
}

SpellAnimation::~SpellAnimation()
{
    for (const auto& [position, node] : m_nodes)
    {
        node->cleanup(); // its actions call this view
        node->removeFromParent();
    }
}

ViewNode* SpellAnimation::GetNode(Position position)
{
    using enum ViewNode::MapLayerOrder;
    // A new position gets an empty entry here, filled just below. PlaceOnMap goes through these
    // entries, so a position that nobody asked for puts nothing on the map.
    RefPtr<ViewNode>& node = m_nodes[position];
    if (!node)
        node = ViewNode::create(position == Position::Ground    ? Effects
                                : position == Position::Objects ? Objects
                                                                : Flying);
    return node.get();
}

// Ground and Objects share one map layer and are kept apart by the order that GetNode gave their
// nodes. Sky goes to the effects layer.
void SpellAnimation::PlaceOnMap(const Vec2& cell, const MapLayers& layers)
{
    for (const auto& [position, node] : m_nodes)
    {
        node->PlaceView(cell, {1, 1});
        layers.GetLayer(position == Position::Sky ? MapZOrder::Effects : MapZOrder::Objects)->addChild(node.get());
    }
}

// May be called more than once, by the timeline and by the spell's end; the flag lets the first
// call through. It is set before the callback, so a nested call does nothing.
void SpellAnimation::End()
{
    if (!std::exchange(m_ended, true))
        m_onOver();
}
} // namespace Battle
