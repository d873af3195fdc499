/*
 * Plays curved movements step by step without a clock and compares the places and rotations on the
 * way with worked values. A helper runs an action on a node of its own from start to stop and
 * keeps what it saw, so the tests only read the record. All kinds must end at the given distance,
 * forwards and reversed; the other tests look at the shape of single kinds. One picture shows the
 * paths below each other.
 */
#include "common/engine_extras/actions/TrajectoryActions.h"
#include "common/utils/MathUtils.h"
#include "engine/render/DrawNode.h"
#include "engine/scene/Scene.h"
#include "support/Stage.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>

using namespace engine;

namespace
{
/// Steps an action by hand and notes the places.
struct Flight
{
    // The node starts away from the origin, so an action that sets places instead of moving by
    // distances would be noticed. Places are noted relative to the start, but rotations also
    // include the one before the first step. So headings[i + 1] belongs to way[i], and with 20
    // steps way[9] is the place at half time.
    Flight(Action* a, int steps = 20, float rotation = 0) : action(a)
    {
        node->setPosition(100, 100);
        node->setRotation(rotation);
        action->startWithTarget(node.get());
        headings.push_back(node->rotation());
        for (int i = 1; i <= steps; ++i)
        {
            action->update(float(i) / float(steps));
            way.push_back(node->position() - Vec2(100, 100));
            headings.push_back(node->rotation());
        }
        action->stop();
    }

    RefPtr<Node> node = Node::create();
    RefPtr<Action> action;
    std::vector<Vec2> way;
    std::vector<float> headings;
};
} // namespace

TEST(Trajectories, AllEndWhereTheyShould)
{
    const std::vector<std::pair<const char*, std::function<Action*(float, const Vec2&, float)>>> kinds = {
        {"gravity", GravityCurveAction::Create},    {"jet", JetThrustTrajectoryAction::Create},
        {"rise", RiseTrajectoryAction::Create},     {"random", RandomCurveTrajectoryAction::Create},
        {"zigzag", ZigzagTrajectoryAction::Create},
    };
    Stage stage;
    auto* canvas = DrawNode::create();
    stage.scene().addChild(canvas);
    float row = 660;
    for (const auto& [name, create] : kinds)
    {
        // The values include the awkward ones: very short times, no curve, no distance at all, and
        // straight up or down, where a slope would divide by zero.
        for (const float duration : {0.01f, 0.15f, 1.5f})
            for (const float shape : {0.0f, 120.0f, -120.0f})
                for (const Vec2 delta : {Vec2(300, 50), Vec2(0, 0), Vec2(0, 120), Vec2(0, -120)})
                {
                    const Flight there(create(duration, delta, shape));
                    EXPECT_LT(there.way.back().distance(delta), 0.1f) << name << duration << shape;
                    // A reversed action still ends at the same distance and doesn't lead back to
                    // the start. The temporary pointer keeps the original alive while it is being
                    // reversed.
                    const Flight back(RefPtr<Action>(create(duration, delta, shape))->reverse());
                    EXPECT_LT(back.way.back().distance(delta), 0.1f) << name << duration << shape;
                }
        const Flight drawn(create(1.5f, {800, 20}, 160), 200);
        for (const Vec2& place : drawn.way)
            canvas->drawSolidCircle(place + Vec2(240, row), 3, 8, {1, 1, 0.5f, 1});
        row -= 140;
    }
    stage.step();
    stage.shot("paths");
}

TEST(Trajectories, ThrowTurnsAlongItsWay)
{
    const Flight flight(GravityCurveAction::Create(1, {200, 0}, 800), 20, 30);
    // Under a pull of 800 a level throw of 1 s rises to 800 / 8 = 100 at half time.
    EXPECT_NEAR(flight.way[9].y, 100, 0.01f);
    // The throw starts with 800 / 2 = 400 upwards and 200 across. The angle is taken off the
    // node's own 30 degrees because rotation runs clockwise.
    EXPECT_NEAR(flight.headings[0], 30 - FastArctg(400, 200), 0.01f);
    for (size_t i = 1; i < flight.way.size(); ++i)
    {
        const Vec2 step = flight.way[i] - flight.way[i - 1];
        EXPECT_NEAR(flight.headings[i + 1], 30 - FastArctg(step.y, step.x), 0.1f);
    }
    const RefPtr<Action> turned = flight.action->reverse();
    // Reversing turns the arc over: it sags by 100 where it rose before.
    EXPECT_NEAR(Flight(turned.get()).way[9].y, -100, 0.01f);
}

TEST(Trajectories, JetOnlySteersAtFirst)
{
    const Flight flight(JetThrustTrajectoryAction::Create(1, {200, 0}, 800));
    // The change of rotation within one step; turn(7) is the step that ends at 8 / 20 = 0.4.
    const auto turn = [&](size_t i) { return flight.headings[i + 1] - flight.headings[i]; };
    EXPECT_GT(turn(6), 2);
    EXPECT_NEAR(turn(7), 2 * 0.95f, 0.01f); // progress 0.4
    // From progress 0.4 on each turn is 0.95 of the one before: 1.9 and then 1.805 degrees.
    EXPECT_NEAR(turn(8), 2 * 0.95f * 0.95f, 0.01f);
}

TEST(Trajectories, RiseGoesUpFirst)
{
    const Flight flight(RiseTrajectoryAction::Create(1, {0, 0}, 100));
    // These are a quarter, half and three quarters of the time: up to 100 and down again, with no
    // distance to cover.
    EXPECT_NEAR(flight.way[4].y, 50, 0.01f);
    EXPECT_NEAR(flight.way[9].y, 100, 0.01f);
    EXPECT_NEAR(flight.way[14].y, 50, 0.01f);
}

TEST(Trajectories, RandomCurveBulgesToBothSides)
{
    const Flight flight(RandomCurveTrajectoryAction::Create(1, {0, 0}, 100));
    // The side is left to chance, so only the size of the bulge is checked here, and below that
    // the second half mirrors it.
    EXPECT_GE(std::abs(flight.way[4].y), 25);
    EXPECT_LT(flight.way[9].length(), 0.01f);
    EXPECT_NEAR(flight.way[4].y, -flight.way[14].y, 0.01f);
}

TEST(Trajectories, AddUpWithOtherMoves)
{
    const RefPtr<Node> node = Node::create();
    const RefPtr<Action> flight = ZigzagTrajectoryAction::Create(1, {100, 0}, 30);
    flight->startWithTarget(node.get());
    for (int i = 1; i <= 10; ++i)
    {
        // Something else lifts the node by 5 before each step. The action has to add its own
        // change to the place it finds, so ten steps end at 100 across and 50 up.
        node->setPositionY(node->positionY() + 5);
        flight->update(float(i) / 10);
    }
    EXPECT_LT(node->position().distance({100, 50}), 0.01f);
}
