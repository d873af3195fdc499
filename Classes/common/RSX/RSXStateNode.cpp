/*
 * Records how children look in numbered states and shows these states, singly or as a timed
 * transition. SetState and the timer of Play both end in SetStateInternal, which hides children
 * that the state doesn't list, sets up the others and fires the labels passed on the way. The
 * states come from the set that m_multiIndex selects; without a valid set the state count is 0 and
 * nothing can be shown. Signals may run code that drops the node or starts it again, so methods
 * that fire them hold a reference and settle their fields first.
 */
#include "common/RSX/RSXStateNode.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/RSX/TintHelper.h"
#include "common/utils/Assert.h"

#include <algorithm>
#include <utility>

using engine::RefPtr;

namespace
{
constexpr const char* c_timerKey = "UpdateStateNode";
// Updates come twice as often as states change: at a speed of 30 the timer fires every 1/60
// second.
constexpr float c_stepsPerState = 2;

void SetBlendingBelow(const engine::Node& node, const engine::BlendFunc& blend)
{
    for (const auto& child : node.children())
    {
        if (auto* target = dynamic_cast<engine::Blendable*>(child.get()))
            target->setBlendFunc(blend);
        SetBlendingBelow(*child, blend);
    }
}
} // namespace

namespace RSX
{
StateNode* StateNode::create()
{
    return engine::make<StateNode>();
}

// Recording

void StateNode::AddEmptyState(int set, int state)
{
    // Sets and states grow as needed and start empty: set 2 and state 4 on a new node make three
    // sets, the last with five states. Neither number may be negative.
    if (int(m_stateSets.size()) <= set)
        m_stateSets.resize(size_t(set) + 1);
    std::vector<State>& states = m_stateSets[size_t(set)].states;
    if (int(states.size()) <= state)
        states.resize(size_t(state) + 1);
}

void StateNode::AddNodeState(int set, int state, engine::Node* child, const Transform& transform, int z,
                             const engine::Size& size, bool scaleCs)
{
    AddEmptyState(set, state);
    // The child is only a key here and isn't kept alive. Recording it again for the same state
    // replaces the earlier look.
    m_stateSets[size_t(set)].states[size_t(state)][child] = {transform, size, scaleCs, z,
                                                             dynamic_cast<engine::Blendable*>(child)};
}

void StateNode::SetLabledFrames(int set, std::map<int32_t, std::vector<std::string>> frames)
{
    if (set >= 0 && set < GetMultiCount())
        m_stateSets[size_t(set)].labledFrames = std::move(frames);
}

// States

const StateNode::StateSet* StateNode::GetStateSet() const
{
    return m_multiIndex >= 0 && m_multiIndex < GetMultiCount() ? &m_stateSets[size_t(m_multiIndex)] : nullptr;
}

int StateNode::GetStateCount() const
{
    const StateSet* set = GetStateSet();
    return set ? int(set->states.size()) : 0;
}

void StateNode::SetState(int state, bool silent)
{
    const RefPtr<StateNode> kept(this);
    // A running transition ends even when the wanted state turns out to be out of range.
    Stop();
    if (QX_ASSERT(state >= 0 && state < GetStateCount(), "RSX::StateNode::SetState: SteteId(%d) is out of range(%d)",
                  state, GetMultiCount()))
        SetStateInternal(state, silent);
}

void StateNode::SetStateInternal(int state, bool silent)
{
    // Without children the state isn't stored, so the same call works once they have been added.
    if (state == m_currentState || childCount() == 0)
        return;

    const State& looks = GetStateSet()->states[size_t(state)];
    const std::vector<RefPtr<engine::Node>> shown = children(); // a copy: their order changes
    for (const RefPtr<engine::Node>& child : shown)
    {
        const auto look = looks.find(child.get());
        child->setVisible(look != looks.end());
        if (look != looks.end())
            SetupNode(child.get(), look->second);
    }

    // Stored before the labels fire, so that listeners already get the new state from GetState.
    const int before = std::exchange(m_currentState, state);
    if (!silent)
        CallLabels(before, state);
}

void StateNode::CallLabels(int before, int now)
{
    const auto frames = GetStateSet()->labledFrames; // a copy: listeners may record anew
    // Fires the labels after the old state up to and including the new one: from 2 to 5 those of
    // 3, 4 and 5. Going back from 5 to 2 starts the search above 5 and fires none.
    for (auto frame = frames.upper_bound(before); frame != frames.end() && frame->first <= now; ++frame)
    {
        for (const std::string& label : frame->second)
            m_labledFrameSignal.Call(label);
    }
}

void StateNode::SetupNode(engine::Node* child, const NodeState& look)
{
    DialogLoader::ApplyTransform(this, child, look.size, look.transform, !m_animation && look.scaleCs);
    child->setZ(look.z);
    TintHelper::ApplyTint(look.transform.colorTransform.get(), child);
    SetupNodeBlending(child, look);
}

void StateNode::SetupNodeBlending(engine::Node* child, const NodeState& look)
{
    engine::BlendFunc& blend = m_nodeBlend[child];
    // Saves a walk through everything below the child while the blending stays the same. A blend
    // function changed elsewhere, or a node added below later, goes unnoticed until a state brings
    // a different one.
    if (blend == look.transform.blendFunc)
        return;
    blend = look.transform.blendFunc;
    if (look.blendTarget)
        look.blendTarget->setBlendFunc(blend);
    SetBlendingBelow(*child, blend);
}

// Transitions

void StateNode::Play(int from, int to, bool loop, float speed)
{
    const RefPtr<StateNode> kept(this);
    const int count = GetStateCount();
    if (count <= 1)
    {
        m_animationEndedSignal.Call();
        return;
    }

    const auto inRange = [count](int state, const char* end) {
        // Tested first, because c_lastState is itself out of range. Other bad numbers are reported
        // and moved to the nearest end: with 5 states, 7 becomes 4.
        if (state == c_lastState)
            return count - 1;
        QX_ASSERT(state >= 0 && state < count, "%s frame (%d) is out of range", end, state);
        return std::clamp(state, 0, count - 1);
    };
    m_to = inRange(to, "to");
    m_from = inRange(from, "from");
    m_speed = speed;
    m_stopAtEnd = !loop;
    m_elapsed = 0;
    // The timer goes on at its old interval, which is harmless to the pace, as the steps are
    // counted from the elapsed time and the new speed.
    if (m_playing)
        return;

    m_playing = true;
    schedule([this](float elapsed) { UpdateStateNode(elapsed); }, c_timerKey, 1.0f / c_stepsPerState / speed);
    // Shows the start at once instead of after the first interval. It needs m_playing to be set
    // already.
    UpdateStateNode(0);
}

void StateNode::UpdateStateNode(float elapsed)
{
    const RefPtr<StateNode> kept(this); // whoever hears of a label or the end may drop the node
    if (!m_playing)
        return;
    m_elapsed += elapsed;
    const int direction = m_to < m_from ? -1 : 1;
    const int distance = direction * (m_to - m_from);
    const int steps = int(m_elapsed * m_speed);
    // The target is held for its own share of time, since only a step beyond it ends the
    // transition. It is set here again in case a long update has jumped over it.
    if (steps > distance && m_stopAtEnd)
    {
        SetStateInternal(m_to, false);
        Stop();
        return;
    }

    // When looping from 4 to 1, the distance is 3, so 5 steps give 5 % 4 = 1 and state 3.
    const int state = m_from + direction * (steps % (distance + 1));
    // A hidden node keeps counting time but doesn't change its state until the transition ends.
    if (QX_ASSERT(state >= 0 && state < GetStateCount(), "Can't be!") && isVisible())
        SetStateInternal(state, false);
}

void StateNode::Stop()
{
    if (!m_playing)
        return;
    const RefPtr<StateNode> kept(this);
    unschedule(c_timerKey);
    // Cleared before the signal, so that a listener can call Play and get a new timer.
    m_playing = false;
    m_animationEndedSignal.Call();
}

void StateNode::cleanup()
{
    Node::cleanup();
    // Ends a transition without firing its signal. With the flag left on, a later Play would
    // return without starting a timer.
    m_playing = false;
}

// Sets of states

MultiStateNode* MultiStateNode::create()
{
    return engine::make<MultiStateNode>();
}

void MultiStateNode::SetMulti(int set)
{
    const RefPtr<MultiStateNode> kept(this);
    Stop();
    m_multiIndex = set;
    // Otherwise SetState would do nothing when the old set was showing state 0 as well.
    m_currentState = -1;
    SetState(0, true);
}
} // namespace RSX
