#pragma once

#include "common/utils/Signals.h"
#include "game_logic/gamelib/battle/LayeredRSXAnimation.h"
#include "game_views/ViewNode.h"

#include <map>

class ParticleSystemWithTarget;

namespace RSX
{
class FlatPlayer;
}

/// One clip of an effect, with the particles that its emitter markers let out.
class LayeredRsxAnimation
{
public:
    /// Free particles stay in the space of the target, which may be null.
    LayeredRsxAnimation(const LayeredRSXAnimationData& data, const std::string& direction, int level,
                        engine::Node* target);
    ~LayeredRsxAnimation();

    /// Null when the clip can't be read; then nothing else may be called.
    RSX::FlatPlayer* GetRsx() const { return m_rsx.get(); }

    // Fades in seconds; none for 0 and less.
    void Play(float fade);
    void Stop(float fade);
    /// Hands the emitters to the target, where their particles live out their time.
    void ReparentAndStopEmitters();

    /// The z with which a node can move to the target and keep its place in the drawing order.
    static int GetRalativeZorder(const engine::Node* node, const engine::Node* target);

private:
    void OnMarkerAppear(const std::string& name, engine::Node* marker);

    bool m_loop;
    std::vector<ParticleConfig> m_particles;
    engine::RefPtr<RSX::FlatPlayer> m_rsx;
    engine::RefPtr<engine::Node> m_targetNode;
    std::vector<engine::RefPtr<ParticleSystemWithTarget>> m_emitters;
    ScopedConnection m_markerConnection;
};

/// Plays the steps of an effect one after another, each with layers that play together. A step lasts as long as its
/// first clip. Its owner adds the layers' nodes to the map.
class LayeredRSXAnimationPlayer
{
public:
    using Position = LayeredRSXAnimationData::Position;
    using Layers = std::map<Position, std::map<int, engine::RefPtr<ViewNode>>>; // by position, then by z

    LayeredRSXAnimationPlayer();
    virtual ~LayeredRSXAnimationPlayer();

    /// Plays the steps; false when there is nothing to show. Clips drawn for a range are stretched to the given ranges,
    /// if these are positive. The three nodes take the particles of their positions.
    virtual bool Play(const LayeredRSXAnimationSteps& steps, float rangeX, float rangeY, const std::string& direction,
                      int level, engine::Node* ground, engine::Node* object, engine::Node* overlay);
    /// Goes on to a later step, fading for so many seconds. An earlier step is ignored.
    void PlayNext(size_t step, float fade);
    /// Ends the effect: at once, or when its last step has been played to the end.
    void Stop(bool atOnce);

    const Layers& GetLayers() const { return m_layers; }
    Connectable<>& GetFinishAnimationSignal() { return m_finishSignal; }

protected:
    virtual void OnAnimationEnded() { m_finishSignal.Call(); }

private:
    using Step = std::vector<std::unique_ptr<LayeredRsxAnimation>>;

    ViewNode* GetLayerNode(Position position, int zOffset);
    void End();

    std::vector<Step> m_steps; // none is empty
    size_t m_currentStep = 0;
    bool m_finished = false;
    Layers m_layers;
    ConnectionContainer m_stepEnds;
    Signal<> m_finishSignal;
};

/// An effect as one node, which leaves its parent when it is over.
class SelfRemovingPlayerNode final : public engine::Node, public LayeredRSXAnimationPlayer
{
public:
    static SelfRemovingPlayerNode* create() { return engine::make<SelfRemovingPlayerNode>(); }

    bool Play(const LayeredRSXAnimationSteps& steps, float rangeX, float rangeY, const std::string& direction,
              int level, engine::Node* ground, engine::Node* object, engine::Node* overlay) override;

private:
    void OnAnimationEnded() override;
};
