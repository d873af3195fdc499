/*
 * Drives actions frame by frame on a small undrawn stage and checks where nodes end, what was
 * logged and how many actions are left. The fixture owns the stage, a node on it and a string to
 * which note actions add, so that order can be read as text. Tests attach an action and call run,
 * whose opening frame starts it, or step the stage themselves where that first frame matters. The
 * last test needs no stage and compares easing curves with known points.
 */
#include "support/Stage.h"

#include "engine/action/Actions.h"
#include "engine/action/Ease.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{

struct Actions : testing::Test
{
    // Runs after the members below are built in the order they are declared, so the stage exists
    // before the node is made and added.
    Actions() { stage.scene().addChild(node); }

    /// The first frame hands over no time.
    void run(std::initializer_list<double> frames)
    {
        stage.step();
        for (const double seconds : frames)
            stage.step(1, seconds);
    }

    // The action keeps the fixture's address and may only run while the fixture lives.
    Call* note(const std::string& text)
    {
        return Call::create([this, text] { log += text; });
    }

    Stage stage{{100, 100}, Stage::Undrawn};
    Node* node = Node::create();
    std::string log;
};

/// Writes down the progress it is given.
struct Progress : IntervalAction
{
    static Progress* create(float duration) { return make<Progress>(duration); }
    // Keeps each value, so that a missing or doubled update shows as well as a wrong one.
    void update(float progress) override { seen.push_back(progress); }
    std::vector<float> seen;
};

} // namespace

TEST_F(Actions, AddUpWhenTheyMoveOneNode)
{
    struct Case
    {
        const char* name;
        std::vector<RefPtr<Action>> actions;
        Vec2 end;
    };
    // Moves that share a node must add their steps to its position; if each set it outright, the
    // last to run would wipe out the others. In the two drifts both count in full, giving (10, 5),
    // while the jumps come back to the ground.
    const Case cases[] = {
        {"alone, exact", {MoveTo::create(0.7f, {12.3f, 45.6f})}, {12.3f, 45.6f}},
        {"beside an up and down",
         {MoveTo::create(1, {50, 0}), Sequence::create(MoveBy::create(0.3f, {0, 20}), MoveBy::create(0.3f, {0, -20}))},
         {50, 0}},
        {"two drifts", {MoveBy::create(1, {10, 0}), JumpBy::create(1, {0, 5}, 30, 2)}, {10, 5}},
    };
    for (const Case& c : cases)
    {
        node->setPosition(0, 0);
        for (const RefPtr<Action>& action : c.actions)
            node->runAction(action.get());
        // The frames add up to 1.2 seconds and pass 0.33, 0.5 and 0.8 on the way, so the ends at
        // 0.3, 0.6, 0.7 and 1 all fall inside a frame.
        run({0.13, 0.2, 0.17, 0.3, 0.4});
        EXPECT_NEAR(node->position().x, c.end.x, 1e-4) << c.name;
        EXPECT_NEAR(node->position().y, c.end.y, 1e-4) << c.name;
        EXPECT_EQ(node->runningActionCount(), 0u) << c.name;
    }
    node->setPosition(0, 0);
    // Alone on its node, a move has to land on the target itself and not just within 1e-4. The
    // frames make 0.73 seconds, a little past its end.
    node->runAction(MoveTo::create(0.7f, {12.3f, 45.6f}));
    run({0.13, 0.6});
    EXPECT_EQ(node->position(), Vec2(12.3f, 45.6f));
}

TEST_F(Actions, KeepTheEndOfAMoveOnANodeThatClampsItsPosition)
{
    struct Clamped : Node
    {
        using Node::setPosition;
        void setPosition(float x, float y) override { Node::setPosition(std::min(x, 30.0f), y); }
    };
    auto* clamped = make<Clamped>();
    stage.scene().addChild(clamped);
    clamped->runAction(Sequence::create(MoveTo::create(1, {60, 0}), MoveTo::create(1, {10, 0})));
    run({0.5, 0.4});
    EXPECT_EQ(clamped->position().x, 30.0f);
    // The second move must reach 10 although the first never got to 60. Adding the planned way of
    // -50 to the clamped 30 would end at -20.
    stage.step(4, 0.5);
    EXPECT_EQ(clamped->position().x, 10.0f);
}

TEST_F(Actions, RunAWholeEasedSequenceInOneLongFrame)
{
    const RefPtr<Progress> first = Progress::create(1);
    const RefPtr<Progress> second = Progress::create(0.5f);
    // The null in the list is skipped and doesn't end the sequence, so d is still written.
    node->runAction(easeSineOut(
        Sequence::create({note("a"), first.get(), note("b"), note("c"), second.get(), nullptr, note("d")})));
    run({5.0});

    EXPECT_EQ(log, "abcd");
    // The 0 comes from run's opening frame, the 1 from the long one. The second action begins and
    // ends within that long frame and is given its end only.
    EXPECT_EQ(first->seen, (std::vector<float>{0.0f, 1.0f}));
    EXPECT_EQ(second->seen, (std::vector<float>{1.0f}));
    EXPECT_EQ(node->runningActionCount(), 0u);
}

TEST_F(Actions, GiveEveryLengthItsOneLastUpdate)
{
    struct Case
    {
        float duration;
        std::vector<double> frames;
        std::vector<float> progress;
    };
    // A length of 0 or less is over in the opening frame, and the 0.1 after it adds nothing. In
    // the last case the third 0.1 must already count as the end: summed as doubles, the frames
    // fall just short of 0.3f, about 0.300000012, and an exact comparison would bring a fifth
    // value.
    const Case cases[] = {
        {0.0f, {0.1}, {1.0f}},
        {-1.0f, {0.1}, {1.0f}},
        {1.0f, {0.5, 0.5, 0.5}, {0.0f, 0.5f, 1.0f}},
        {1.0f, {0.25, 3.0}, {0.0f, 0.25f, 1.0f}},
        {0.3f, {0.1, 0.1, 0.1, 0.1}, {0.0f, 0.1f / 0.3f, 0.2f / 0.3f, 1.0f}},
    };
    for (const Case& c : cases)
    {
        Progress* action = Progress::create(c.duration);
        const RefPtr<Action> keep(action);
        node->runAction(action);
        stage.step();
        for (const double seconds : c.frames)
            stage.step(1, seconds);
        ASSERT_EQ(action->seen.size(), c.progress.size()) << c.duration;
        for (size_t i = 0; i < c.progress.size(); ++i)
            EXPECT_FLOAT_EQ(action->seen[i], c.progress[i]) << c.duration;
    }
}

TEST_F(Actions, CountNegativeLengthsAsNothing)
{
    // The negative delay counts as 0, so the sum is 0 + 2 + 0 = 2 and not 1.
    EXPECT_EQ(Sequence::create(Delay::create(-1), Delay::create(2), note("x"))->duration(), 2.0f);
    EXPECT_EQ(Spawn::create(Delay::create(-1), note("x"))->duration(), 0.0f);
    node->runAction(Sequence::create(Delay::create(-1), note("x")));
    stage.step();
    EXPECT_EQ(log, "x");
}

// The first frame only marks the start, however long it is. The 0.25 seconds after it then give a
// quarter of the 100.
TEST_F(Actions, SwallowNothingOfTheirBeginning)
{
    node->runAction(MoveBy::create(1, {100, 0}));
    stage.step(1, 30.0); // the frame that built the scene
    EXPECT_EQ(node->position().x, 0.0f);
    stage.step(1, 0.25);
    EXPECT_EQ(node->position().x, 25.0f);
}

TEST_F(Actions, SurviveWhatTheirCallsDo)
{
    struct Case
    {
        const char* name;
        std::function<void(Node&)> inside;
        std::string log;
        size_t left;
    };
    // Stopping or removing cuts off the 2. An action started from inside waits until the running
    // sequence has had its turn, hence 123. In the third case the new sequence outlives the stop,
    // and its long delay is the one action left.
    const Case cases[] = {
        {"stops itself", [](Node& n) { n.stopAllActions(); }, "1", 0},
        {"starts another", [this](Node& n) { n.runAction(note("3")); }, "123", 0},
        {"stops and starts",
         [this](Node& n) {
             n.stopAllActions();
             n.runAction(Sequence::create(note("3"), Delay::create(100)));
         },
         "13", 1},
        {"removes its node", [](Node& n) { n.removeFromParent(); }, "1", 0},
    };
    for (const Case& c : cases)
    {
        log.clear();
        // Held by the test, because one case takes the node off the scene and its action count is
        // read afterwards.
        const RefPtr<Node> own = Node::create();
        stage.scene().addChild(own.get());
        own->runAction(Sequence::create(note("1"), Call::createWithNode([&](Node* n) { c.inside(*n); }), note("2")));
        run({0.1, 0.1, 0.1});
        EXPECT_EQ(log, c.log) << c.name;
        EXPECT_EQ(own->runningActionCount(), c.left) << c.name;
    }

    // Nobody but the stage holds this one.
    Node* last = Node::create();
    stage.scene().addChild(last);
    last->runAction(Sequence::create(RemoveSelf::create(), note("x")));
    log.clear();
    run({0.1});
    EXPECT_EQ(log, "") << "Clean-up ends what the removed node was doing.";
}

TEST_F(Actions, CanRestartTheSequenceTheyStandIn)
{
    RefPtr<Action> sequence;
    int rounds = 0;
    // The lambda refers to the variable itself, which is still null at this point; a copy would
    // stay null. It also keeps the sequence from holding a reference to itself. Rounds 1 and 2
    // restart before they reach the note, so only round 3 writes the end.
    sequence = Sequence::create(Call::createWithNode([&](Node* n) {
                                    if (++rounds < 3)
                                        n->runAction(sequence.get());
                                }),
                                note("end"));
    node->runAction(sequence.get());
    run({0.1, 0.1, 0.1});
    EXPECT_EQ(rounds, 3);
    EXPECT_EQ(log, "end");
}

TEST_F(Actions, WaitForTheStage)
{
    const RefPtr<Node> waiting = Node::create();
    waiting->runAction(MoveBy::create(1, {100, 0}));
    run({0.5});
    EXPECT_EQ(waiting->position().x, 0.0f);
    // The time spent off the scene isn't made up for: the move starts with the next frame and
    // stands at 50 after its own 0.5 seconds.
    stage.scene().addChild(waiting.get());
    run({0.5});
    EXPECT_EQ(waiting->position().x, 50.0f);
    waiting->setVisible(false); // hidden nodes go on
    stage.step(1, 0.25);
    EXPECT_EQ(waiting->position().x, 75.0f);

    // With false the action stays on the node and pauses, so the count is still 1. Back on the
    // scene it goes on from 75 with no new starting frame, and 0.25 seconds complete the 100.
    waiting->removeFromParent(false);
    stage.step(1, 0.25);
    EXPECT_EQ(waiting->runningActionCount(), 1u);
    stage.scene().addChild(waiting.get());
    stage.step(1, 0.25);
    EXPECT_EQ(waiting->position().x, 100.0f);
}

TEST_F(Actions, RepeatWithTheSurplusOfEachRound)
{
    node->runAction(RepeatForever::create(Sequence::create(MoveBy::create(1, {10, 0}), note("."))));
    // 3.5 seconds make three rounds and half of a fourth: 30 + 5 = 35. The first round ends inside
    // the second frame and hands its surplus of 0.5 to the next.
    run({0.75, 0.75, 2.0});
    EXPECT_EQ(log, "...");
    EXPECT_NEAR(node->position().x, 35.0f, 1e-4);

    log.clear();
    node->stopAllActions();
    node->runAction(RepeatForever::create(note("i")));
    run({100.0});
    EXPECT_EQ(log, "ii") << "A round without length takes a frame.";

    log.clear();
    node->stopAllActions();
    node->runAction(RepeatForever::create(Sequence::create(Delay::create(0.5f), note("."), Delay::create(0.5f))));
    // This is 2592022.5 seconds in one frame, with rounds of one second. The two dots match the
    // round under way and the half round at the end.
    run({30 * 86'400.75});
    EXPECT_EQ(log, "..") << "A month away doesn't play a month's rounds.";

    log.clear();
    node->stopAllActions();
    node->runAction(Repeat::create(Sequence::create(Delay::create(0.1f), note("r")), 4));
    // The first 0.25 seconds hold two rounds of 0.1. The next second has room for ten more, but
    // the count of 4 stops after two.
    run({0.25, 1.0});
    EXPECT_EQ(log, "rrrr");
}

TEST_F(Actions, GoBeyondTheEndOnlyWhereValuesAllow)
{
    node->setOpacity(100);
    node->runAction(easeBackOut(Spawn::create(ScaleTo::create(1, 2), FadeIn::create(1))));
    node->runAction(easeBackOut(Sequence::create(MoveTo::create(1, {100, 0}), note("end"))));
    // At 0.6 the curve stands near 1.099, so the scale is about 2.1 and x about 110. The opacity
    // would be 100 + 155 * 1.099, about 270, and has to stop at 255. The note waits for the real
    // end, even though the progress is already beyond 1.
    run({0.6});
    EXPECT_GT(node->scale(), 2.0f);
    EXPECT_GT(node->position().x, 100.0f);
    EXPECT_EQ(node->opacity(), 255);
    EXPECT_EQ(log, "");
    stage.step(1, 0.5);
    EXPECT_EQ(node->scale(), 2.0f);
    EXPECT_EQ(node->position().x, 100.0f);
    EXPECT_EQ(log, "end");
}

TEST_F(Actions, TurnTheShorterWay)
{
    node->setRotation(350);
    // From 350 to 10 is 20 degrees forwards and not 340 back. Halfway the angle reads 0, not 360.
    node->runAction(RotateTo::create(1, 10));
    run({0.5});
    EXPECT_FLOAT_EQ(node->rotation(), 0.0f);
    stage.step(1, 0.5);
    EXPECT_EQ(node->rotation(), 10.0f);
    // RotateBy keeps whole turns: 10 + 720 stays 730.
    node->runAction(RotateBy::create(1, 720));
    run({1.0});
    EXPECT_EQ(node->rotation(), 730.0f);
}

TEST_F(Actions, SayWhatCannotBeCopied)
{
    struct Own : IntervalAction
    {
    };
    const RefPtr<Action> own(make<Own>(1.0f));
    // Hides the fixture's log; this one holds what was printed while the lambda ran. A sequence
    // with a part that can't be cloned gives null as a whole, not a shorter copy.
    const std::string log = logOf([&] {
        EXPECT_FALSE(own->clone());
        EXPECT_FALSE(MoveTo::create(1, {})->reverse());
        EXPECT_FALSE(Sequence::create(Delay::create(1), own.get())->clone());
        EXPECT_FALSE(easeIn(nullptr, 2));
    });
    EXPECT_NE(log.find("Assert failed: NOT IMPLEMENTED!"), std::string::npos);

    Action* tagged = MoveBy::create(2, {3, 4});
    tagged->tag = 77;
    EXPECT_EQ(tagged->clone()->tag, 77);
}

TEST_F(Actions, ShowAnAnimationsFrames)
{
    const RefPtr<Texture> texture = Texture::fromName(0, 10, 1, false);
    // The x of the rectangle serves as the frame's name, one digit each.
    const auto frameOf = [&](float x) { return SpriteFrame::create(texture.get(), {x, 0, 1, 1}); };
    Animation* animation = Animation::create({}, 0.1f, 2);
    for (const float x : {1.0f, 2.0f, 3.0f})
        animation->addFrame(frameOf(x));
    animation->frames[1].delayUnits = 2;
    animation->restoreOriginalFrame = true;

    Sprite* sprite = Sprite::createWithFrame(frameOf(9));
    stage.scene().addChild(sprite);
    sprite->runAction(Animate::create(animation));
    std::string shown;
    // One loop shows 1, 2, 2, 3, as the second frame lasts two units of 0.1 seconds. The first
    // step takes no time, so two loops fill eight steps, and the last two show the sprite's own
    // frame, 9, again.
    for (int i = 0; i < 10; ++i)
    {
        stage.step(1, 0.1);
        shown += std::to_string(int(sprite->textureRect().x));
    }
    EXPECT_EQ(shown, "1223122399");
}

TEST(Ease, FollowsItsCurve)
{
    using namespace ease;
    struct Case
    {
        const char* name;
        float value;
        float expected;
    };
    // The points are chosen where the curves come out simply: 0.5 cubed is 0.125, the sine of 30
    // degrees is 0.5, and 1 - sqrt(1 - 0.36) is 0.2. The first bounce arc is 7.5625 * 0.2 * 0.2 =
    // 0.3025. Elastic curves leave the range from 0 to 1, which is why 1.35 and -0.35 are right.
    const Case cases[] = {
        {"in", in(0.5f, 3), 0.125f},
        {"out", out(0.5f, 2), 0.70710678f},
        {"in out, first half", inOut(0.25f, 2), 0.125f},
        {"in out, second half", inOut(0.75f, 2), 0.875f},
        {"sine", sineOut(1.0f / 3), 0.5f},
        {"circle in", circleIn(0.6f), 0.2f},
        {"circle out", circleOut(0.4f), 0.8f},
        {"exponential", exponentialInOut(0.25f), 0.015625f},
        {"back in", backIn(0.5f), 0.25f * (2.70158f * 0.5f - 1.70158f)},
        {"back out", backOut(0.5f), 1 - 0.25f * (2.70158f * 0.5f - 1.70158f)},
        {"back in out", backInOut(0.5f), 0.5f},
        {"elastic out", elasticOut(0.15f, 0.3f), 1.35355339f},
        {"elastic in", elasticIn(0.85f, 0.3f), -0.35355339f},
        {"bounce, first arc", bounceOut(0.2f), 0.3025f},
        {"bounce, second arc", bounceOut(1.5f / 2.75f), 0.75f},
        {"bounce, last arc", bounceOut(1.0f), 1.0f},
    };
    for (const Case& c : cases)
        EXPECT_NEAR(c.value, c.expected, 1e-5f) << c.name;
}
