/*
 * Plays effects made of steps, each a group of clips with particles. Play builds the layers up
 * front, hangs their clips under nodes shared by position and z, and starts the first new step.
 * The finish signal of a step's first clip then leads through PlayNext to the following step, and
 * past the last one to End. Stopped layers hand their emitters to a target node, so that particles
 * already out can live on without the clip.
 */
#include "game_views/effects/LayeredRSXAnimationPlayer.h"

#include "common/engine_extras/particles/ParticleSystemWithTarget.h"
#include "common/utils/Assert.h"
#include "common/utils/StringUtils.h"
#include "engine/action/Actions.h"
#include "flat/RSXFlatPlayer.h"

using namespace engine;

namespace
{
constexpr float c_tiny = 0.001f;
constexpr float c_noFade = -1;
constexpr int c_fadeTag = 1;

/// The z of the node and of all above it, from the root down.
std::vector<int> ZChain(const Node* node)
{
    std::vector<int> chain;
    for (; node; node = node->parent())
        chain.insert(chain.begin(), node->z());
    return chain;
}

float Stretch(float wanted, float drawnFor)
{
    // A clip drawn for a range of 4 and wanted for 6 is scaled by 1.5. If either range is almost
    // zero or negative the clip keeps its size, which also avoids a division by zero.
    return drawnFor > c_tiny && wanted > c_tiny ? wanted / drawnFor : 1;
}
} // namespace

// One layer

LayeredRsxAnimation::LayeredRsxAnimation(const LayeredRSXAnimationData& data, const std::string& direction, int level,
                                         Node* target)
    : m_loop(data.animation.loop),
      m_particles(data.particles),
      m_targetNode(target)
{
    using utils::string::replace;
    // With direction "n" and level 3, a clip named "fire_{dir}_{lvl}" becomes "fire_n_3".
    const std::string clip =
        replace(replace(data.animation.link.clip, "{dir}", direction), "{lvl}", std::to_string(level));
    m_rsx = RSX::FlatPlayer::Create(data.animation.link.model, clip);
    if (m_rsx && !m_particles.empty())
        m_markerConnection = m_rsx->GetMarkerSignal().Connect(
            [this](const std::string& name, Node* marker) { OnMarkerAppear(name, marker); });
}

LayeredRsxAnimation::~LayeredRsxAnimation()
{
    if (m_rsx)
        m_rsx->stopActionsByTag(c_fadeTag); // it ends with a call of this layer
}

void LayeredRsxAnimation::Play(float fade)
{
    m_rsx->PlayCurrentAnimation(m_loop ? RSX::Player::Looped : RSX::Player::Once, 0);
    if (fade <= c_tiny)
        return;
    // Starts invisible, or the clip would flash at full opacity before the fade begins.
    m_rsx->setOpacity(0);
    m_rsx->runAction(FadeIn::create(fade));
}

void LayeredRsxAnimation::Stop(float fade)
{
    if (fade > c_tiny)
    {
        // When the fade is over, the layer calls Stop again with a negative time, which takes the
        // immediate path below.
        Action* fading = Sequence::create(FadeOut::create(fade), Call::create([this] { Stop(c_noFade); }));
        fading->tag = c_fadeTag;
        m_rsx->runAction(fading);
        return;
    }
    ReparentAndStopEmitters();
    m_rsx->StopAnimation();
}

void LayeredRsxAnimation::OnMarkerAppear(const std::string& name, Node* marker)
{
    if (!name.starts_with("marker_emitter"))
        return;
    // A null marker means that the emitters lose their place in the clip, so they are handed over
    // now.
    if (!marker)
        return ReparentAndStopEmitters();

    for (const ParticleConfig& config : m_particles)
    {
        auto* particleSystem = ParticleSystemWithTarget::create(config.plist, m_targetNode.get());
        if (!particleSystem)
            continue;
        QX_ASSERT(particleSystem->texture(), "No texture!");
        // Grouped particles move along with their emitter. Free ones need a target whose space
        // they can stay in, so without one they are grouped too.
        if (!config.isFree || !m_targetNode)
            particleSystem->positionType = ParticleSystem::PositionType::Grouped;
        marker->addChild(particleSystem);
        m_emitters.emplace_back(particleSystem);
    }
}

void LayeredRsxAnimation::ReparentAndStopEmitters()
{
    // The list is emptied before the loop, so a second call finds nothing and no emitter is handed
    // over twice.
    for (const RefPtr<ParticleSystemWithTarget>& emitter : std::exchange(m_emitters, {}))
    {
        Node* target = emitter->GetTarget();
        if (!target)
            continue;
        // Place and z both depend on the emitter's present ancestors, so they must be read before
        // it leaves its parent.
        const AffineTransform place = emitter->GetEmmiterToParticleTransform();
        const int z = GetRalativeZorder(emitter.get(), target);
        emitter->removeFromParent(false);
        emitter->stop();
        if (emitter->liveCount() == 0)
            continue; // no last particle would ever take it away
        target->addChild(emitter.get(), z);
        emitter->setNodeToParent(place);
        emitter->removeWhenFinished = true;
    }
}

int LayeredRsxAnimation::GetRalativeZorder(const Node* node, const Node* target)
{
    // If the target is an ancestor, the z of its child on the way to the node keeps the place
    // among the siblings.
    for (const Node* step = node; step; step = step->parent())
    {
        if (step->parent() == target)
            return step->z();
    }

    constexpr int c_beyondAll = 999999;
    const std::vector<int> own = ZChain(node);
    const std::vector<int> targets = ZChain(target);
    // The first difference from the root down decides. Chains 0, 2, 5 and 0, 3, 1 differ at 2
    // against 3, so the node goes behind everything in the target. If one chain is the beginning
    // of the other, the result is 0.
    const auto [ownZ, targetZ] = std::ranges::mismatch(own, targets);
    if (ownZ == own.end() || targetZ == targets.end())
        return 0;
    return *ownZ > *targetZ ? c_beyondAll : -c_beyondAll;
}

// The steps

LayeredRSXAnimationPlayer::LayeredRSXAnimationPlayer() = default;

LayeredRSXAnimationPlayer::~LayeredRSXAnimationPlayer()
{
    // The nodes hang in a parent chosen by the owner, so they would stay on the map if they
    // weren't removed here.
    for (const auto& [position, nodes] : m_layers)
    {
        for (const auto& [z, node] : nodes)
            node->removeFromParent();
    }
}

bool LayeredRSXAnimationPlayer::Play(const LayeredRSXAnimationSteps& steps, float rangeX, float rangeY,
                                     const std::string& direction, int level, Node* ground, Node* object, Node* overlay)
{
    m_finished = false;
    const size_t first = m_steps.size();
    for (const std::vector<LayeredRSXAnimationData>& records : steps)
    {
        Step step;
        for (const LayeredRSXAnimationData& record : records)
        {
            Node* target = record.position == Position::Ground   ? ground
                           : record.position == Position::Object ? object
                                                                 : overlay;
            auto layer = std::make_unique<LayeredRsxAnimation>(record, direction, level, target);
            if (!layer->GetRsx())
                continue;
            layer->GetRsx()->setScale(Stretch(rangeX, record.rangeFrom), Stretch(rangeY, record.rangeFrom));
            GetLayerNode(record.position, record.zOffset)->addChild(layer->GetRsx());
            step.push_back(std::move(layer));
        }
        // A step without a readable clip is dropped, which keeps the call of front() below valid
        // and the indices without gaps.
        if (step.empty())
            continue;
        // This step gets the index m_steps.size() when it is pushed below, so its successor is one
        // more: the end of step 0 asks for step 1.
        m_stepEnds.AddConnection(step.front()->GetRsx()->GetFinishAnimationSignal().Connect(
            [this, next = m_steps.size() + 1] { PlayNext(next, c_noFade); }));
        m_steps.push_back(std::move(step));
    }
    if (m_steps.size() == first)
        return false;

    for (const auto& layer : m_steps[first])
        layer->Play(c_noFade);
    return true;
}

void LayeredRSXAnimationPlayer::PlayNext(size_t step, float fade)
{
    // After a jump from step 0 to step 2, a late finish signal of step 0 still asks for step 1; it
    // must not turn the effect back.
    if (m_finished || step <= m_currentStep)
        return;
    if (step >= m_steps.size())
        return End();

    for (size_t other = 0; other < m_steps.size(); ++other)
    {
        for (const auto& layer : m_steps[other])
        {
            if (other != step)
                layer->Stop(fade);
        }
    }
    for (const auto& layer : m_steps[step])
        layer->Play(fade);
    m_currentStep = step;
}

void LayeredRSXAnimationPlayer::Stop(bool atOnce)
{
    if (m_steps.empty())
        return;
    // Steps in between are skipped, and the last one is faded in over 0.2 seconds.
    if (!atOnce && m_currentStep + 1 < m_steps.size())
        return PlayNext(m_steps.size() - 1, 0.2f);

    for (const auto& layer : m_steps[m_currentStep])
    {
        // Without the loop the clip runs out, and its finish signal then leads to End.
        layer->GetRsx()->SetLooped(false);
        if (atOnce)
            layer->Stop(c_noFade);
        else
            layer->ReparentAndStopEmitters();
    }
    if (atOnce)
        End();
}

ViewNode* LayeredRSXAnimationPlayer::GetLayerNode(Position position, int zOffset)
{
    // Layers with the same position and offset share one node, made on first use.
    RefPtr<ViewNode>& node = m_layers[position][zOffset];
    if (!node)
        node = ViewNode::create(ViewNode::MapLayerOrder::Objects);
    return node.get();
}

void LayeredRSXAnimationPlayer::End()
{
    // Set before the listeners are told, so that a PlayNext from one of them does nothing.
    m_finished = true;
    OnAnimationEnded();
}

// As a node

bool SelfRemovingPlayerNode::Play(const LayeredRSXAnimationSteps& steps, float rangeX, float rangeY,
                                  const std::string& direction, int level, Node* ground, Node* object, Node* overlay)
{
    if (!LayeredRSXAnimationPlayer::Play(steps, rangeX, rangeY, direction, level, ground, object, overlay))
        return false;
    for (const auto& [position, nodes] : GetLayers())
    {
        // A position numbered 2 with an offset of 5 gives 2005, so offsets must stay well below
        // 1000 to keep positions apart.
        for (const auto& [z, node] : nodes)
            addChild(node.get(), z + int(position) * 1000);
    }
    return true;
}

void SelfRemovingPlayerNode::OnAnimationEnded()
{
    LayeredRSXAnimationPlayer::OnAnimationEnded();
    runAction(RemoveSelf::create());
}
