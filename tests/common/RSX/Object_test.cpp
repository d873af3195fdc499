/*
 * Runs animated objects on a small stage and checks their frames, signals, markers, tint and
 * lifetime. Tests put an object on the scene, start a clip and step the stage by a number of
 * frames with a chosen length in seconds, then read the state that results. Clips run at 30 frames
 * a second unless an object is told not to depend on time, in which case each step is one frame.
 * The last tests cover the users of models: actions that move other nodes, objects named by links,
 * and containers.
 */
#include "ModelBytes.h"
#include "common/RSX/RSXAction.h"
#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXLinkObject.h"
#include "common/RSX/RSXModelCache.h"
#include "common/RSX/RSXModelLoaderRSA.h"
#include "common/RSX/RSXObject.h"
#include "engine/scene/Scene.h"
#include "support/Complaints.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Pump.h"
#include "support/Stage.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using engine::RefPtr;
using RSX::Object;
using RSX::Player;

namespace
{
struct Objects : testing::Test
{
    Objects()
    {
        for (const char* sheet :
             {"units_rsx_pkm", "buildings_rsx1_pkm", "buildings_rsx2_pkm", "buildings_rsx3_pkm", "battlebatch_pkm"})
            loadFrames(sheet);
    }
    // Runs before the members are destroyed, so the stage and its objects still exist when the
    // cache is emptied. Without it, models would stay cached for the next test.
    ~Objects() override { RSX::ModelCache::Instance().ClearCache(); }

    // The object joins the scene before it plays, because a clip that is missing may remove it
    // from its parent at once.
    Object* Show(const std::string& model, const std::string& clip, engine::Vec2 position,
                 Player::PlayMode mode = Player::Looped)
    {
        Object* object = Object::create(model);
        object->setPosition(position);
        stage.scene().addChild(object);
        object->PlayAnimation(clip, mode);
        return object;
    }

    // Declared before the stage, so it is destroyed after it.
    LogCapture log;
    Stage stage{{960, 640}};
};
} // namespace

TEST_F(Objects, PlayTheSampleModels)
{
    float x = 80;
    for (const char* side : {"LB", "LT", "RT", "RB"})
    {
        Show("rsx/units/soldier", std::string("Move_") + side, {x, 520});
        Show("rsx/units/soldier", std::string("Attack_") + side, {x, 400});
        x += 100;
    }
    Show("rsx/buildings/mill", "Idle", {620, 420});
    Show("rsx/anims/Explosion", "Explode", {820, 420});
    // Two rows of eight: piece 9 stands at x = 80 + 1 * 100 = 180 and y = 200 - 1 * 120 = 80.
    for (int i = 0; i < 16; ++i)
        Show("rsx/buildings/wall", "Wall2_" + std::to_string(i),
             {80.0f + float(i % 8) * 100, 200.0f - float(i / 8) * 120});

    for (int i = 0; i < 5; ++i)
    {
        stage.step(8);
        stage.shot("models");
    }
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(Objects, GoOnAfterYearsInTheBackground)
{
    const Object* looped = Show("rsx/buildings/mill", "Idle", {});
    // At 30 frames a second this is 3e10 frames, beyond the range of a 32-bit integer, where a
    // careless conversion could give a negative index.
    stage.step(1, 1e9);
    stage.step(2);
    EXPECT_GE(looped->GetCurrentFrameIndex(), 0);
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(Objects, EndOnce)
{
    Object* object = Show("rsx/anims/Explosion", "Explode", {}, Player::Once);
    int ended = 0;
    object->GetFinishAnimationSignal().Connect([&] { ++ended; });
    EXPECT_EQ(object->GetCurrentFrameIndex(), 0);
    // 24 frames at 30 a second.
    EXPECT_FLOAT_EQ(object->GetClipLength("Explode"), 0.8f);

    stage.step(1, 0.51);
    stage.step(1, 0.01);
    // 0.52 seconds are 15.6 frames, so frame 15 is showing.
    EXPECT_EQ(object->GetCurrentFrameIndex(), 15);
    stage.step(1, 5);
    stage.step();
    EXPECT_EQ(object->GetCurrentFrameIndex(), 23);
    // The last frame, 23, is held although the time is long over; the end is announced in a later
    // step.
    EXPECT_EQ(ended, 0);
    stage.step(5);
    EXPECT_EQ(object->GetCurrentFrameIndex(), 23);
    EXPECT_FALSE(object->IsPlayingAnimation());
    EXPECT_EQ(ended, 1);

    // Connected after the counter, so it sees the count already raised. It restarts the clip at
    // the second end and does nothing at the third.
    object->GetFinishAnimationSignal().Connect([&] {
        if (ended == 2)
            object->PlayAnimation("Explode", Player::OnceThenRemove);
    });
    object->PlayAnimation("Explode", Player::Once);
    stage.step(3, 5);
    // The end of one clip must not remove an object that has just begun another in its listener.
    EXPECT_TRUE(object->parent()); // for the clip that its end began
    stage.step(3, 5);
    EXPECT_EQ(stage.scene().childCount(), 0u);
}

TEST_F(Objects, StandStillWhilePausedOrOffStage)
{
    // The reference keeps the object alive while it has no parent.
    const RefPtr<Object> object = Show("rsx/buildings/mill", "Idle", {});
    // The second step adds no seconds, but it still counts as a frame once the object stops
    // depending on time.
    const auto frameAfter = [&](float seconds) {
        stage.step(1, seconds);
        stage.step(1, 0);
        return object->GetCurrentFrameIndex();
    };
    EXPECT_EQ(frameAfter(0.51f), 15);
    object->PauseAnimation();
    EXPECT_EQ(frameAfter(0.5f), 15);
    object->ResumeAnimation();
    object->removeFromParent(false);
    // The half second spent off the stage isn't made up for, although the animation was resumed
    // before.
    EXPECT_EQ(frameAfter(0.5f), 15);
    stage.scene().addChild(object.get());
    EXPECT_EQ(frameAfter(1.6f), 3); // a new round
    object->SetDtDepemdenceMode(false);
    // One frame for each of the two steps, whatever their length: 3 + 2 = 5.
    EXPECT_EQ(frameAfter(0.5f), 5);
}

// The listener removes the object from within its own signal, and the object must get through the
// rest of its update. In the second mode it would also remove itself.
TEST_F(Objects, MayGoWhenTheirEndIsHeard)
{
    ExpectComplaint("no such clip");
    for (const Player::PlayMode mode : {Player::Once, Player::OnceThenRemove})
    {
        Object* object = Show("rsx/buildings/wall", "Wall2_1", {}, mode);
        bool heard = false;
        object->GetFinishAnimationSignal().Connect([&, object] {
            object->removeFromParent();
            heard = true;
        });
        stage.step(10);
        EXPECT_TRUE(heard);
        EXPECT_EQ(stage.scene().childCount(), 0u);
    }

    Object* missing = Show("rsx/buildings/wall", "no such clip", {}, Player::OnceThenRemove);
    // No step has passed: playing a missing clip in this mode removes the object straight away.
    EXPECT_FALSE(missing->parent());
    // The clip is looped, but leaves the stage all the same once told to go when finished.
    Show("rsx/buildings/wall", "Wall2_1", {})->RemoveOnFinish();
    stage.step(10);
    EXPECT_EQ(stage.scene().childCount(), 0u);
}

// A marker signal carries a node when the marker appears and null when it goes.
TEST_F(Objects, ReportMarkersWhileTheyAreShown)
{
    auto model = std::make_shared<RSX::AnimationCache>();
    ASSERT_TRUE(RSX::ModelLoaderRSA::FromRSAData(
        ModelBytes()
            .Clip(0, "smoke", 0, {}, true)
            .Clip(1, "main", 3, ModelBytes::Nodes({}).Append(ModelBytes::Nodes({1, 2})).Append(ModelBytes::Nodes({2})))
            .Node(1, 0, 1, "", 5, 6)
            .Node(2, 0, 2)
            .File(),
        model.get()));
    const RefPtr<Object> object = RefPtr<Object>::adopt(new Object(model));
    stage.scene().addChild(object.get());
    // One step is now one frame, so the signals can be counted step by step.
    object->SetDtDepemdenceMode(false);

    std::string heard;
    object->GetMarkerSignal().Connect([&](const std::string& name, engine::Node* node) {
        heard += node ? "+" : "-";
        EXPECT_EQ(name, "smoke");
    });
    object->PlayAnimation("main", Player::Looped);
    stage.step();
    // Frame 0 is empty and was shown when playing began; the step leads to frame 1, where both
    // markers appear.
    EXPECT_EQ(heard, "++");
    ASSERT_EQ(object->GetMarkerNodes("smoke").size(), 2u);
    EXPECT_EQ(object->GetMarkerNodes("smoke")[0]->position(), engine::Vec2(5, 6));
    EXPECT_TRUE(object->GetMarkerNodes("smoke")[0]->isRunning());
    stage.step();
    // The first marker goes in frame 2. The second stays and isn't announced again; it goes when
    // the loop returns to the empty frame 0.
    EXPECT_EQ(heard, "++-");
    stage.step();
    EXPECT_EQ(heard, "++--");

    // A listener may stop the clip while its frame is built.
    object->GetMarkerSignal().Connect([&](const std::string&, engine::Node* node) {
        if (node)
            object->StopAnimation();
    });
    stage.step(3);
    EXPECT_EQ(object->GetState(), Player::Stopped);
    // Stopping halfway through a frame must leave none of its markers behind.
    EXPECT_TRUE(object->GetMarkerNodes("smoke").empty());
}

TEST_F(Objects, TellWhenTheirModelHasCome)
{
    Object* object = Object::create();
    stage.scene().addChild(object);
    bool isReady = false;
    object->LoadAsync("rsx/buildings/mill", [&](Object*) { isReady = true; });
    // Asked for before the model has arrived, so the request has to be kept until then.
    object->PlayAnimation("Idle", Player::Looped);
    EXPECT_TRUE(PumpUntil([&] { stage.step(1, 0.5); }, [&] { return isReady; }));
    // Half a second passes with each step of the wait, yet none of it counts towards the clip.
    EXPECT_EQ(object->GetCurrentFrameIndex(), 0); // however long it took
    EXPECT_TRUE(object->IsPlayingAnimation());
    EXPECT_EQ(object->GetHpBarRect(), engine::Rect(0, 170, 60, 8));
}

TEST_F(Objects, AreTintedAsAWhole)
{
    Object* object = Show("rsx/buildings/wall", "Wall2_0", {480, 320});
    stage.step();
    const engine::Color4B before = stage.pixel(480, 330);
    object->setColor(engine::Color3B::Red);
    stage.step();
    // The tint multiplies: red keeps its value, while green and blue become 0.
    EXPECT_EQ(stage.pixel(480, 330), engine::Color4B(before.r, 0, 0, 255));
    object->setColor(engine::Color3B::White);
    renderGrey(object);
    stage.step();
    // In grey, the channels are equal.
    EXPECT_EQ(stage.pixel(480, 330).r, stage.pixel(480, 330).b);
}

// An action carries the path of a clip over to a node, as changes added to where the node is.
TEST_F(Objects, LendTheirMovesToActions)
{
    ExpectComplaint("no such clip");
    auto model = std::make_shared<RSX::AnimationCache>();
    Bytes timeline;
    // The nodes place the same instance at x = 0, 10 and 20, so the clip is one point that moves.
    for (const int node : {1, 2, 3})
        timeline.Append(ModelBytes::Nodes({node}));
    ASSERT_TRUE(RSX::ModelLoaderRSA::FromRSAData(ModelBytes()
                                                     .Clip(0, "point", 0, {}, true)
                                                     .Clip(1, "move", 3, timeline)
                                                     .Node(1, 0, 1, "")
                                                     .Node(2, 0, 1, "", 10, 0)
                                                     .Node(3, 0, 1, "", 20, 0)
                                                     .File(),
                                                 model.get()));
    const RefPtr<RSX::Action> action = RefPtr<RSX::Action>::adopt(new RSX::Action());
    ASSERT_TRUE(action->Init(model->GetAnimation("move")));
    // Three frames at 30 a second.
    EXPECT_FLOAT_EQ(action->duration(), 0.1f);
    engine::Node* node = engine::Node::create();
    node->setPosition({100, 100});
    node->setScale(1.5f);
    action->startWithTarget(node);
    action->update(0.5f);
    // Half the time leads to the middle frame, 10 to the right of the first.
    EXPECT_EQ(node->position(), engine::Vec2(110, 100));
    node->setPosition(node->position() + engine::Vec2(5, 5));
    action->update(1);
    // The shift made from outside survives, because the action adds just the 10 since its last
    // update: 115 + 10 = 125, with y left at 105.
    EXPECT_EQ(node->position(), engine::Vec2(125, 105));
    // The point is unscaled, and the node keeps its own scale instead of taking that over.
    EXPECT_EQ(node->scaleX(), 1.5f);
    EXPECT_FALSE(RSX::Action::create(RSX::AnimationLink("rsx/buildings/mill", "no such clip")));
}

// A clip can serve as a list of animations: each of its frames places one node, whose clip is the
// entry.
TEST_F(Objects, AreNamedByLinks)
{
    ExpectComplaint("LinkObject::");
    const TemporaryFolder folder;
    // The entries are idle, walk and idle; a repeated clip counts again.
    const Bytes list = ModelBytes::Nodes({1}).Append(ModelBytes::Nodes({2})).Append(ModelBytes::Nodes({1}));
    const engine::Data file = ModelBytes()
                                  .Frame(0, 40, 20, "wall_0")
                                  .Clip(1, "idle", 1, ModelBytes::Picture(0))
                                  .Clip(2, "walk", 1, ModelBytes::Picture(0))
                                  .Clip(3, "list", 3, list)
                                  .Clip(4, "broken", 1, ModelBytes::Nodes({1, 2}))
                                  .Node(1, 1, 1)
                                  .Node(2, 2, 1)
                                  .File();
    const std::string model = folder.write("hero.rsa", file.text());
    auto* linked = RSX::LinkObject::create();
    stage.scene().addChild(linked);
    // Two nodes in one frame don't name a single animation, so the link is refused. The same
    // object can then be given another.
    EXPECT_FALSE(linked->InitWithLink({model, "broken"}));
    ASSERT_TRUE(linked->InitWithLink({model, "list"}));
    EXPECT_EQ(linked->GetAnimationsAmount(), 3u);
    linked->PlayAnimationLooped(1);
    EXPECT_EQ(linked->GetAnimationName(), "walk");
    // The entries are 0 to 2, so index 3 stops the object instead of leaving the previous clip
    // running.
    linked->PlayAnimation(3, Player::Once);
    EXPECT_EQ(linked->GetState(), Player::Stopped);

    auto* container = RSX::Container::create();
    stage.scene().addChild(container);
    // The base path goes in front of the model's name, which gives rsx/buildings/mill.
    container->SetBasePath("rsx/buildings");
    container->SetPath({"mill", "Idle"});
    // Playing may be asked for before anything is loaded.
    container->Play(Player::Looped);
    container->Load();
    container->Play(Player::Looped);
    EXPECT_TRUE(container->Get()->IsPlayingAnimation());
}
