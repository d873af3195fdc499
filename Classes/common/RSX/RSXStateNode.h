#pragma once

#include "common/RSX/RSXModel.h"
#include "common/utils/Signals.h"
#include "engine/scene/Node.h"

namespace RSX
{
/// Shows its children in recorded states, and plays from one to another. Children that a state doesn't list are hidden.
class StateNode : public engine::Node
{
public:
    /// What stands for the last state in `Play`.
    static constexpr int c_lastState = -1;

    static StateNode* create();
    explicit StateNode(bool multi = false) : m_multi(multi) {}

    void SetState(int state) { SetState(state, true); }
    /// Shows a state, and ends a transition. Silent: without firing the labels on the way.
    virtual void SetState(int state, bool silent);
    /// Speed in states a second. A node that plays already goes on from the new start.
    void Play(int from, int to, bool loop, float speed);
    void PlayReverse() { Play(c_lastState, 0, false, 30); }
    void Stop();

    bool IsPlaying() const { return m_playing; }
    /// -1 before any was shown.
    int GetState() const { return m_currentState; }
    int GetCurrentState() const { return m_currentState; }
    int GetTargetState() const { return m_playing ? m_to : m_currentState; }
    int GetStateCount() const;
    /// Seconds from the first state to the end.
    float GetDuration(float speed) const { return float(GetStateCount()) / speed; }
    bool IsMulti() const { return m_multi; }
    int GetMultiCount() const { return int(m_stateSets.size()); }
    /// Off: children may change their size instead of their scale.
    void SetAnimation(bool animation) { m_animation = animation; }

    /// A transition has ended, by itself or not.
    Connectable<>& GetAnimationEndedConnection() { return m_animationEndedSignal; }
    Connectable<const std::string&>& GetLabledFrameConnection() { return m_labledFrameSignal; }

    // Recording.
    void AddEmptyState(int set, int state);
    void AddNodeState(int set, int state, engine::Node* child, const Transform& transform, int z,
                      const engine::Size& size, bool scaleCs);
    void SetLabledFrames(int set, std::map<int32_t, std::vector<std::string>> frames);

    void cleanup() override;

protected:
    int m_multiIndex = 0;
    int m_currentState = -1;
    bool m_playing = false;
    bool m_stopAtEnd = false; // or loops

private:
    /// How one child looks in one state.
    struct NodeState
    {
        Transform transform;
        engine::Size size;
        bool scaleCs = false; // the scale may go into the content size
        int z = 0;
        engine::Blendable* blendTarget = nullptr;
    };
    using State = std::unordered_map<const engine::Node*, NodeState>;
    struct StateSet
    {
        std::vector<State> states;
        std::map<int32_t, std::vector<std::string>> labledFrames; // by state
    };

    const StateSet* GetStateSet() const;
    void SetStateInternal(int state, bool silent);
    void UpdateStateNode(float elapsed);
    void SetupNode(engine::Node* child, const NodeState& look);
    void SetupNodeBlending(engine::Node* child, const NodeState& look);
    void CallLabels(int before, int now);

    std::vector<StateSet> m_stateSets;
    std::unordered_map<const engine::Node*, engine::BlendFunc> m_nodeBlend; // as last given
    int m_from = 0;
    int m_to = 0;
    float m_speed = 1;
    float m_elapsed = 0;
    bool m_multi;
    bool m_animation = true;
    SafeSignal<> m_animationEndedSignal;
    Signal<const std::string&> m_labledFrameSignal;
};

/// Has several sets of states to choose from.
class MultiStateNode final : public StateNode
{
public:
    static MultiStateNode* create();
    MultiStateNode() : StateNode(true) {}

    /// Shows the first state of a set.
    void SetMulti(int set);
    int GetMulti() const { return m_multiIndex; }
};
} // namespace RSX
