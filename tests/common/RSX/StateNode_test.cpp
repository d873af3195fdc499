/*
 * Checks nodes that switch between recorded states of their children, either set directly or
 * played like frames. The fixture records positions for one shared child and puts the owner on an
 * undrawn stage. Tests then set or play states, step the time, and compare the states passed, the
 * signals heard and the reports logged.
 */
#include "common/RSX/RSXStateNode.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using RSX::MultiStateNode;
using RSX::StateNode;

namespace
{
/// A node with one child that stands at x = 10 n in state n, and is missing from the last state.
struct StateNodes : testing::Test
{
    StateNodes() { Record(*node, 0, 6); }

    // A child can have one parent, so it is added just when it has none. To record it for another
    // owner, a test must first detach it.
    void Record(StateNode& owner, int set, int count)
    {
        for (int i = 0; i < count - 1; ++i)
        {
            RSX::Transform transform;
            transform.matrix.tx = 10.0f * float(i);
            owner.AddNodeState(set, i, child, transform, i, {}, false);
        }
        owner.AddEmptyState(set, count - 1);
        if (!child->parent())
            owner.addChild(child);
        if (!owner.parent())
            stage.scene().addChild(&owner);
    }

    /// The states shown in the frames of a run, without repetitions.
    std::vector<int> Run(double seconds)
    {
        std::vector<int> states{node->GetState()};
        for (int i = 0; i < int(seconds * 120); ++i)
        {
            stage.step(1, 1.0 / 120);
            if (node->GetState() != states.back())
                states.push_back(node->GetState());
        }
        return states;
    }

    LogCapture log;
    Stage stage{{100, 100}, Stage::Undrawn};
    engine::Node* child = engine::Node::create();
    engine::RefPtr<StateNode> node = StateNode::create();
};
} // namespace

TEST_F(StateNodes, ShowWhatAStateRecords)
{
    node->SetState(3);
    EXPECT_EQ(child->positionX(), 30);
    EXPECT_EQ(child->z(), 3);
    node->SetState(5);
    EXPECT_FALSE(child->isVisible());
    // Past the end, the last state is taken and the attempt is reported.
    node->SetState(6);
    EXPECT_EQ(node->GetState(), 5);
    EXPECT_EQ(log.Count("SteteId(6) is out of range(1)"), 1);
}

TEST_F(StateNodes, PlayForwardsBackwardsAndRound)
{
    int ended = 0;
    const ScopedConnection connection = node->GetAnimationEndedConnection().Connect([&] { ++ended; });
    node->Play(0, StateNode::c_lastState, false, 30);
    EXPECT_EQ(node->GetTargetState(), 5);
    EXPECT_EQ(Run(0.3), (std::vector{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(ended, 1);

    node->PlayReverse();
    EXPECT_EQ(Run(0.3), (std::vector{5, 4, 3, 2, 1, 0}));
    EXPECT_EQ(ended, 2);

    node->Play(4, 2, true, 30);
    // 22 steps make five changes: down from 4 to 2, back to 4, and down again.
    EXPECT_EQ(Run(0.19), (std::vector{4, 3, 2, 4, 3, 2}));
    EXPECT_TRUE(node->IsPlaying());
    node->SetState(1);
    // Setting a state by hand breaks off the loop, which counts as an end.
    EXPECT_EQ(ended, 3);

    node->Play(9, 20, false, 30);
    EXPECT_EQ(node->GetState(), 5);
    // Both 9 and 20 lie beyond state 5.
    EXPECT_EQ(log.Count("is out of range"), 2);
}

TEST_F(StateNodes, AnnounceLabelsOnTheWayForwards)
{
    std::string heard;
    const ScopedConnection connection =
        node->GetLabledFrameConnection().Connect([&](const std::string& label) { heard += label; });
    node->SetLabledFrames(0, {{0, {"a"}}, {2, {"b", "c"}}, {4, {"d"}}});
    node->Play(0, 4, false, 30);
    // A step of 0.1 seconds spans three states, so some are passed without being shown; their
    // labels must still be heard in order.
    stage.step(3, 0.1);
    EXPECT_EQ(heard, "abcd");
    node->SetState(0);
    node->SetState(4);
    node->PlayReverse();
    Run(0.3);
    // Neither jumping to a state nor playing in reverse announces labels.
    EXPECT_EQ(heard, "abcd");
}

TEST_F(StateNodes, MayGoWhenTheirEndIsHeard)
{
    // Gives up the scene's hold and the fixture's own, so the node may be destroyed while its
    // signal is still running.
    node->GetAnimationEndedConnection().Connect([this] {
        node->removeFromParent();
        node.reset();
    });
    StateNode* playing = node.get();
    playing->Play(0, 1, false, 30);
    // Two short steps, less than one state, so the end comes in the longer steps after them.
    Run(0.02);
    stage.step(5, 0.1);
    EXPECT_FALSE(node);
}

TEST_F(StateNodes, ChooseAmongSets)
{
    ExpectComplaint("out of range");
    const engine::RefPtr<MultiStateNode> multi = MultiStateNode::create();
    child->removeFromParent();
    Record(*multi, 0, 2);
    Record(*multi, 1, 4);
    multi->SetMulti(1);
    EXPECT_EQ(multi->GetStateCount(), 4);
    EXPECT_EQ(multi->GetState(), 0);
    multi->SetMulti(2);
    // A set that was never recorded has no state to show, which is given as -1.
    EXPECT_EQ(multi->GetState(), -1);
}
