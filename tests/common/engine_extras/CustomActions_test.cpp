/*
 * Drives actions in two ways: directly, by startWithTarget and update with a chosen progress, or
 * on a node in the scene while the stage steps through time. For the containers, Noted actions
 * write to a shared journal, where "a+" is a start, "a" a step and "a-" a stop, so one string
 * shows the whole order of calls.
 */
#include "common/engine_extras/actions/ActionContainers.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "engine/render/ClippingRectNode.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using namespace engine;

namespace
{
/// Notes what happens to it; lasts a given number of steps.
struct Noted : Action
{
    Noted(std::string n, int steps, std::string& j) : name(std::move(n)), left(steps), journal(j) {}
    bool isDone() const override { return left <= 0; }
    void startWithTarget(Node* target) override
    {
        Action::startWithTarget(target);
        journal += name + "+ ";
    }
    void stop() override
    {
        journal += name + "- ";
        Action::stop();
    }
    void step(float) override
    {
        --left;
        journal += name + " ";
    }

    std::string name;
    int left;
    std::string& journal;
};

struct CustomActions : testing::Test
{
    template <class T>
    T* show(T* node)
    {
        stage.show(node);
        return node;
    }
    // The caller owns the reference that comes with new. The tests adopt it into a temporary
    // RefPtr, so a container has to hold its own reference once AddAction returns.
    Action* Note(const char* name, int steps) { return new Noted(name, steps, journal); }

    LogCapture log;
    // Declared before the stage and so destroyed after it: Noted actions still running there keep
    // a reference to this string.
    std::string journal;
    Stage stage{{1280, 720}, Stage::Undrawn};
};
} // namespace

TEST_F(CustomActions, NumbersCountOnLabels)
{
    auto* label = show(Label::createWithTTF("", Label::defaultFont(), 20));
    const RefPtr<NumberUp> count = NumberUp::create(1, 1000, -12300);
    count->startWithTarget(label);
    // Halfway is 1000 + 0.5 * (-12300 - 1000) = -5650. Thousands are set apart by a space, with a
    // minus sign too.
    for (const auto& [progress, text] : std::map<float, std::string>{{0, "1 000"}, {0.5f, "-5 650"}, {1, "-12 300"}})
    {
        count->update(progress);
        EXPECT_EQ(label->string(), text);
    }

    label->setString("as it was");
    NumberUp* same = NumberUp::create(1, 5, 5);
    EXPECT_EQ(log.Count("NumberUp action created with no range!"), 1);
    label->runAction(same);
    stage.run(1.1);
    EXPECT_EQ(label->string(), "as it was");

    show(Node::create())->runAction(NumberUp::create(0.1f, 0, 5));
    stage.run(0.2);
    EXPECT_EQ(log.Count("You can only number up Labels!"), 1);
}

TEST_F(CustomActions, ProgressEndsExactly)
{
    const int64_t end = (int64_t(1) << 53) + 1; // beyond what floats and doubles hold
    // Starts at 0, not at 7, so that the first step proves the callback was given the start value.
    int64_t last = 0;
    show(Node::create())->runAction(ProgressAnimation::create([&](int64_t value) { last = value; }, 7, end, 0.5f));
    stage.step();
    EXPECT_EQ(last, 7);
    stage.run(0.6);
    EXPECT_EQ(last, end);
}

TEST_F(CustomActions, ShapesAndColours)
{
    auto* parent = show(Node::create());
    auto* child = Node::create();
    parent->addChild(child);
    parent->runAction(RecursiveFadeTo::create(0.1f, 50));
    parent->runAction(Unwrap::create(0.1f, 300, 90, 40, 40));
    stage.run(0.2);
    EXPECT_EQ(child->opacity(), 50);
    EXPECT_EQ(parent->contentSize(), Size(40, 300));

    const RefPtr<Action> tint = ColorTo::create(1, {0, 0, 255});
    parent->setColor({255, 0, 0});
    tint->startWithTarget(parent);
    tint->update(0.5f);
    // Half of 255 is 127.5 and is cut to 127, for the falling red as for the rising blue.
    EXPECT_EQ(parent->color(), Color3B(127, 0, 127));

    auto* clip = show(ClippingRectNode::create({0, 0, 10, 20}));
    const RefPtr<Action> slide = ClippingRegionAction::Create(1, {100, 0, 30, 20});
    slide->startWithTarget(clip);
    slide->update(0.5f);
    EXPECT_EQ(clip->clippingRegion(), Rect(50, 0, 20, 20));
    parent->runAction(ClippingRegionAction::Create(0.1f, {}));
    stage.run(0.2);
    EXPECT_EQ(log.Count("ClippingRegionAction only for actions"), 1);
}

TEST_F(CustomActions, BackEaseOvershootsByItsParameter)
{
    ExpectComplaint("An ease needs an action");
    std::vector<float> values;
    for (const float parameter : {0.0f, 1.5f})
    {
        // Each round adds two values, so 0 and 1 belong to parameter 0, 2 and 3 to 1.5. With u =
        // 0.7 - 1 = -0.3 the curve is 1 + u * u * ((p + 1) * u + p): 1 - 0.027 for p = 0, and 1 +
        // 0.09 * 0.75 = 1.0675 for p = 1.5.
        const RefPtr<EaseAction> ease =
            EaseBackOutWithParam::create(FuncAnimation::create([&](float t) { values.push_back(t); }, 1), parameter);
        ease->update(0.7f);
        ease->update(1);
    }
    EXPECT_NEAR(values[0], 1 - 0.027f, 1e-4f);
    EXPECT_NEAR(values[2], 1.0675f, 1e-4f);
    EXPECT_EQ(values[1], 1);
    EXPECT_EQ(values[3], 1);
    EXPECT_EQ(EaseBackOutWithParam::create(nullptr, 1), nullptr);
}

TEST_F(CustomActions, SequenceStartsTheNextOneAStepLater)
{
    auto* sequence = ActionSequence::create();
    sequence->AddAction(nullptr);
    for (const auto& [name, steps] : {std::pair("a", 2), std::pair("b", 1)})
        sequence->AddAction(RefPtr<Action>::adopt(Note(name, steps)).get());
    auto* node = show(Node::create());
    node->runAction(sequence);
    // a uses up its two steps, and b starts only in the third. The sequence is still on the node
    // then, although b is done, and leaves it with the fourth step. The null action added first
    // counts for nothing.
    stage.step(3);
    EXPECT_EQ(journal, "a+ a a b+ b ");
    EXPECT_EQ(node->runningActionCount(), 1u);
    stage.step();
    EXPECT_EQ(node->runningActionCount(), 0u);
}

TEST_F(CustomActions, ForceNextJumpsToTheLast)
{
    auto* sequence = ActionSequence::create();
    sequence->ForceNext(); // nothing to jump to
    for (const char* name : {"a", "b", "c"})
        sequence->AddAction(RefPtr<Action>::adopt(Note(name, 5)).get());
    show(Node::create())->runAction(sequence);
    stage.step();
    // Stops a, skips b, and starts c with a first step at once, without waiting for the stage. The
    // second call finds the last action running and changes nothing.
    sequence->ForceNext();
    sequence->ForceNext();
    EXPECT_EQ(journal, "a+ a a- c+ c ");
}

TEST_F(CustomActions, SpawnWaitsForAll)
{
    EXPECT_TRUE(ActionSpawn::create()->isDone());
    auto* spawn = ActionSpawn::create();
    spawn->AddAction(RefPtr<Action>::adopt(Note("a", 1)).get());
    spawn->AddAction(RefPtr<Action>::adopt(Note("b", 2)).get());
    show(Node::create())->runAction(spawn);
    // a is done after one step and gets no second one, but its stop waits until b is done as well.
    stage.step(3);
    EXPECT_EQ(journal, "a+ b+ a b b a- b- ");
}

TEST_F(CustomActions, FamilyMovesAndStopsTogether)
{
    auto* parent = show(Sprite::create());
    auto* child = Sprite::create();
    auto* other = Node::create();
    parent->addChild(child);
    parent->addChild(other);
    ApplyActionToFamily(CreateZoomAction(1, 2), parent);
    stage.run(0.5);
    EXPECT_NEAR(parent->scale(), 2, 0.1f);
    EXPECT_NEAR(child->scale(), 2, 0.1f);
    // A plain Node in the family is passed over; the zoom goes to the sprites.
    EXPECT_EQ(other->scale(), 1);
    StopActionsInFamily(parent);
    EXPECT_EQ(parent->runningActionCount() + child->runningActionCount(), 0u);
}

TEST_F(CustomActions, AnimatedSpriteWaitsPlaysAndGoes)
{
    EXPECT_EQ(SpriteWithAnimation(Animation::create(), 0), nullptr);
    loadFrames("buildings_rsx1_pkm");
    Animation* animation = Animation::create({}, 0.1f);
    for (const char* name : {"wall1_0.png", "wall1_1.png"})
        animation->addFrame(Sprite::createWithFrameName(name)->frame());
    // The sprite takes itself out of the scene at the end, so this reference keeps it alive for
    // the last check. The wait lasts to 0.2 s, the frames to 0.3 and 0.4 s; the checks fall at
    // 0.15, 0.35 and 0.45 s.
    const RefPtr<Sprite> sprite = SpriteWithAnimation(animation, 0.2f);
    stage.scene().addChild(sprite.get());
    stage.run(0.15);
    EXPECT_EQ(sprite->frame(), animation->frames[0].frame.get());
    stage.run(0.2);
    EXPECT_EQ(sprite->frame(), animation->frames[1].frame.get());
    stage.run(0.1);
    EXPECT_FALSE(sprite->parent());
}
