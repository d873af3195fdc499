/*
 * Runs flat players, their remapped and sequenced variants and an action made from a clip on an
 * undrawn stage, and checks frame indices, child nodes, signals and reports. Most clips come from
 * TestModel, which the fixture converts to test.rsaf. Clips run at 30 frames a second, so times
 * are worked out in ticks of 1/30 s. A step of no length lets a player bring its children up to
 * date without moving on.
 */
#include "FlatFiles.h"
#include "common/RSX/RSXModel.h"
#include "engine/action/Actions.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatAction.h"
#include "flat/RSXFlatPlayerRemapped.h"
#include "flat/RSXFlatSequencePlayer.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using engine::RefPtr;
using engine::Vec2;
using RSX::FlatPlayer;
using RSX::Player;

namespace
{
Bytes Repeat(const Bytes& item, int count)
{
    Bytes items;
    for (int i = 0; i < count; ++i)
        items.Append(item);
    return items;
}

/// A model with clips for all that a player does.
ModelBytes TestModel()
{
    using M = ModelBytes;
    // Node 1 shows the dot, 2 the smoke marker and 3 the flag. Nodes 4 and 5 make subclip_a and
    // subclip_b show each other, 6 and 7 place the pictures lost and elsewhere, and 8 and 9 take
    // the marker from x 10 to 20. Nodes 11 to 15 serve Anim alone, to bring in clips that the
    // tests show.
    ModelBytes model;
    model.Frame(0, 10, 10, "dot").Frame(1, 10, 10, "elsewhere").Frame(2, 10, 10, "lost");
    model.Clip(0, "three", 3, Repeat(M::Picture(0), 3))
        .Clip(1, "smoke", 0, {}, true)
        .Clip(2, "marked", 4, M::Nodes({1, 2}).Append(M::Nodes({1, 2})).Append(M::Nodes({1})).Append(M::Nodes({1})))
        .Clip(3, "subclip_flag", 2, Repeat(M::Nodes({2}), 2))
        .Clip(4, "castle", 2, M::Nodes({3}).Append(M::Nodes({1})))
        .Clip(5, "subclip_a", 1, M::Nodes({5}))
        .Clip(6, "subclip_b", 1, M::Nodes({4}))
        .Clip(7, "strange", 1, M::Nodes({6, 7, 1}))
        .Clip(8, "lost", 1, M::Picture(2))
        .Clip(9, "elsewhere", 1, M::Picture(1))
        .Clip(10, "move", 3, M::Nodes({8}).Append(M::Nodes({9})).Append(M::Nodes({1})))
        .Clip(11, "Anim", 1, M::Nodes({1, 11, 12, 13, 14, 15}));
    model.Node(1, 0, 1).Node(2, 1, 2, "", 5, 7).Node(3, 3, 3, "", 20, 0).Node(4, 5, 4).Node(5, 6, 5).Node(6, 8, 6);
    model.Node(7, 9, 7).Node(8, 1, 8, "", 10, 0).Node(9, 1, 9, "", 20, 0);
    model.Node(11, 2, 1).Node(12, 4, 2).Node(13, 5, 3).Node(14, 7, 4).Node(15, 10, 5);
    return model;
}

struct FlatPlaying : testing::Test
{
    FlatPlaying()
    {
        EXPECT_TRUE(files.Convert("test.rsaf", TestModel()));
        AddPicture("dot.png");
        AddPicture("elsewhere.png"); // on another texture
    }

    static void AddPicture(const std::string& name)
    {
        engine::Texture* texture = engine::Texture::fromPixels(16, 16, nullptr);
        engine::SpriteFrameCache::instance().add(name, engine::SpriteFrame::create(texture, {0, 0, 10, 10}));
    }

    // The scene holds the player. A test that expects it to leave the scene keeps it in a RefPtr,
    // or it could be gone before the checks.
    FlatPlayer* Show(const std::string& clip, Player::PlayMode mode = Player::Looped, float start = 0)
    {
        FlatPlayer* player = FlatPlayer::Create("test.rsaf", clip);
        stage.scene().addChild(player);
        player->PlayCurrentAnimation(mode, start);
        return player;
    }

    /// The number of the frame that shows after so many thirtieths of a second.
    int FrameAfter(const Player& player, float ticks)
    {
        // The extra hundredth of a tick keeps rounding from leaving the time just short of a
        // frame's start.
        stage.step(1, (ticks + 0.01) / 30);
        stage.step(1, 0);
        return player.GetCurrentFrameIndex();
    }

    LogCapture log;
    FlatFiles files;
    Stage stage{{400, 300}, Stage::Undrawn};
};
} // namespace

TEST_F(FlatPlaying, KeepsTime)
{
    FlatPlayer* player = Show("three", Player::Looped, 2.5f);
    // Time counts in frames: 2.5 shows frame 2, and 5 ticks later 7.5 wraps round the three frames
    // to 1.5, which is frame 1.
    EXPECT_EQ(player->GetCurrentFrameIndex(), 2);
    EXPECT_EQ(FrameAfter(*player, 5), 1);
    EXPECT_NEAR(player->GetCurrentTime(), 1.5f, 0.1f);
    player->SetSpeed(0);
    EXPECT_EQ(FrameAfter(*player, 100), 1);
    player->SetSpeed(0.5f);
    // 3 frames / 30 / 0.5 = 0.2 s. The two ticks that follow move the time by one frame, from 1.5
    // to 2.5.
    EXPECT_FLOAT_EQ(player->GetCurrentAnimDuration(), 0.2f);
    EXPECT_EQ(FrameAfter(*player, 2), 2);
    player->PauseAnimation();
    EXPECT_EQ(FrameAfter(*player, 2), 2);

    FlatPlayer* slow = Show("three");
    // Rate 2 keeps frames 0 and 2 of the three, at two ticks each, hence 4/30 s.
    ASSERT_TRUE(files.Convert("slow.rsaf", TestModel(), 2));
    ASSERT_TRUE(slow->InitWithAnimation("slow.rsaf", "three"));
    EXPECT_FLOAT_EQ(slow->GetCurrentAnimDuration(), 4.0f / 30);
}

TEST_F(FlatPlaying, StandsOnItsOrigin)
{
    // The anchor is (-x / width, 1 + y / height): -10/40 = -0.25 and 1 + 20/80 = 1.25. One player
    // takes the areas in turn, so the second case, which has no height, keeps the y that the first
    // one set, and the order of the cases matters. An area of zeros is expected to give (0, 0).
    const std::pair<std::vector<int>, Vec2> cases[] = {
        {{10, 20, 40, 80}, {-0.25f, 1.25f}}, {{10, 20, 40, 0}, {-0.25f, 1.25f}}, {{0, 0, 0, 0}, {0, 0}}};
    FlatPlayer* player = Show("three");
    for (const auto& [area, anchor] : cases)
    {
        ModelBytes model;
        model.Frame(0, 10, 10, "dot")
            .Clip(0, "a", 1, ModelBytes::Picture(0))
            .Clip(1, "Anim", 1, ModelBytes::Nodes({1}));
        model.Node(1, 0, 1).Chunk(7, Bytes().Byte(1).Shorts({area[0], area[1], area[2], area[3]}).Byte(0));
        const std::string name = "area" + std::to_string(area[3]) + std::to_string(area[2]) + ".rsaf";
        ASSERT_TRUE(files.Convert(name, model));
        ASSERT_TRUE(player->InitWithAnimation(name, "a"));
        EXPECT_EQ(player->anchor(), anchor) << name; // a side of 0 leaves its axis alone
    }
}

TEST_F(FlatPlaying, EndsAsAsked)
{
    for (const Player::PlayMode mode : {Player::Once, Player::OnceThenRemove})
    {
        const RefPtr<FlatPlayer> player = Show("three", mode);
        int ended = 0;
        // The signal has to come before the removal, while the player still has its parent.
        player->GetFinishAnimationSignal().Connect([&] {
            ++ended;
            EXPECT_TRUE(player->parent());
        });
        EXPECT_EQ(FrameAfter(*player, 1), 1);
        // Nine seconds in a single step go far beyond the 0.1 s clip, yet the last frame stays and
        // the signal is sent once.
        stage.step(1, 9);
        stage.step(1, 0);
        EXPECT_EQ(player->GetCurrentFrameIndex(), 2);
        stage.step(3);
        EXPECT_EQ(ended, 1);
        EXPECT_EQ(player->parent() != nullptr, mode == Player::Once);
        // Finished is not stopped: the clip's name is kept until StopAnimation clears it.
        EXPECT_FALSE(player->IsStopped());
        EXPECT_EQ(player->GetAnimationName(), "three");
        player->StopAnimation();
        EXPECT_TRUE(player->IsStopped());
        EXPECT_EQ(player->GetAnimationName(), "");
    }

    const RefPtr<FlatPlayer> looped = Show("three");
    // A looped clip plays its round to the end before it is removed; a stopped player, below,
    // leaves at once.
    looped->RemoveOnFinish();
    stage.step();
    EXPECT_TRUE(looped->parent());
    stage.step(20);
    EXPECT_FALSE(looped->parent());
    const RefPtr<FlatPlayer> stopped = Show("three");
    stopped->StopAnimation();
    stopped->RemoveOnFinish();
    EXPECT_FALSE(stopped->parent());
}

TEST_F(FlatPlaying, LeadsMarkers)
{
    ExpectComplaint("no such clip");
    FlatPlayer* player = Show("marked");
    std::string heard;
    // A listener gets the node when a marker appears and null when it goes. Frames 0 and 1 share
    // the marker, so passing between them sends nothing; frame 2 drops it.
    player->GetMarkerSignal().Connect([&](const std::string& name, engine::Node* node) {
        heard += node ? "+" + name : "-" + name;
        if (node)
            node->addChild(engine::Node::create());
    });
    stage.step(1, 0);
    EXPECT_EQ(heard, "+smoke");
    ASSERT_EQ(player->GetMarkerNodes("smoke").size(), 1u);
    EXPECT_EQ(player->GetMarkerNodes("smoke")[0]->position(), Vec2(5, 7));
    EXPECT_TRUE(player->GetMarkerNodes("smoke")[0]->children()[0]->isRunning());
    FrameAfter(*player, 1);
    EXPECT_EQ(heard, "+smoke");
    FrameAfter(*player, 1);
    EXPECT_EQ(heard, "+smoke-smoke");

    // A listener may turn to something else while the frame is built.
    player->GetMarkerSignal().Connect([&](const std::string&, engine::Node* node) {
        if (node)
            player->PlayAnimation("no such clip", Player::Once, 0);
        if (node)
            player->PlayAnimation("three", Player::Once, 0);
    });
    // Two ticks lead from frame 2 round to frame 0, where the marker appears and the listeners run
    // again. After the switch to three no marker node may be left over.
    FrameAfter(*player, 2);
    EXPECT_EQ(player->GetAnimationName(), "three");
    EXPECT_TRUE(player->children().empty());

    EXPECT_FALSE(player->PlayAnimation("no such clip", Player::Once, 0));
    stage.step();
    player->addChild(engine::Node::create());
    EXPECT_EQ(log.Count("Child free player"), 1);
}

TEST_F(FlatPlaying, PlaysSubClips)
{
    FlatPlayer* player = Show("castle");
    stage.step(1, 0);
    ASSERT_EQ(player->childCount(), 1u);
    const auto* flag = dynamic_cast<FlatPlayer*>(player->children()[0].get());
    EXPECT_EQ(flag->GetAnimationName(), "subclip_flag");
    EXPECT_EQ(flag->position(), Vec2(20, 0));
    EXPECT_EQ(flag->childCount(), 1u);
    player->PauseAnimation();
    EXPECT_TRUE(flag->IsPaused());
    player->ResumeAnimation();
    player->SetSpeed(0.5f);
    // Pause and speed pass down to the flag: 2 frames / 30 / 0.5 = 4/30 s.
    EXPECT_FLOAT_EQ(flag->GetCurrentAnimDuration(), 4.0f / 30);
    player->StopAnimation();
    EXPECT_EQ(player->childCount(), 0u);
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(FlatPlaying, SkipsWhatCantBeShown)
{
    ExpectComplaint("lost.png");
    Show("subclip_a"); // shows b, which shows a
    stage.step(10);
    EXPECT_EQ(log.Count("Clip contains itself"), 1);

    // The file goes after the conversion but before any player asks for it. The castle plays on
    // without the child and reports it once in ten steps.
    std::filesystem::remove(files.folder.path() + "flat/test/subclip_flag.frss");
    FlatPlayer* castle = Show("castle");
    stage.step(10);
    EXPECT_EQ(castle->childCount(), 0u);
    EXPECT_EQ(log.Count("subclip_flag.frss not found"), 1);

    // The picture lost.png is registered nowhere, and elsewhere.png is on another texture than
    // dot.png; both end in the same kind of report.
    Show("strange");
    stage.step();
    EXPECT_EQ(TakeComplaints("Frame not found elsewhere.png").size(), 1u);
    EXPECT_EQ(log.Count("Frame not found lost.png"), 1);
    EXPECT_EQ(log.Count("Frame not found elsewhere.png"), 1);
}

TEST_F(FlatPlaying, ReplacesSubClips)
{
    auto* player = RSX::FlatPlayerRemapped::Create("test.rsaf", "castle");
    stage.scene().addChild(player);
    player->AddMappedSubclip("subclip_flag", "three");
    // The first mapping of a subclip wins over a second. Switching the map later acts on the child
    // that is already playing, so one pointer serves throughout.
    player->AddMappedSubclip("subclip_flag", "marked");
    player->PlayCurrentAnimation(Player::Looped, 0);
    stage.step(1, 0);
    const auto* flag = dynamic_cast<FlatPlayer*>(player->children()[0].get());
    EXPECT_EQ(flag->GetAnimationName(), "three");
    player->SetSubclipsMapEnabled(false);
    EXPECT_EQ(flag->GetAnimationName(), "subclip_flag");
    player->SetSubclipsMapEnabled(true);
    EXPECT_EQ(flag->GetAnimationName(), "three");
}

TEST_F(FlatPlaying, PlaysLists)
{
    ExpectComplaint("no such");
    const RefPtr<RSX::FlatSequencePlayer> sequence = RSX::FlatSequencePlayer::Create("test.rsaf");
    stage.scene().addChild(sequence.get());
    const auto* player = dynamic_cast<FlatPlayer*>(sequence->children()[0].get());
    int called = 0;
    sequence->AddToPlaylist("three", engine::Call::create([&] { ++called; }));
    sequence->AddToPlaylist("no such clip", nullptr);
    sequence->AddToPlaylist("castle", nullptr);

    // The delay comes before the first round too. Rounds start at about 0.5 s and, after 0.1 +
    // 0.07 s of clips and another 0.5 s, at 1.17 s.
    sequence->PlaySequence(Player::Looped, 0.5f);
    stage.run(0.45);
    EXPECT_TRUE(player->IsStopped());
    std::string played;
    for (int i = 0; i < 65; ++i)
    {
        stage.step();
        // While the player is stopped its name is empty, and any string ends with an empty one, so
        // pauses add nothing.
        if (!played.ends_with(player->GetAnimationName()))
            played += " " + player->GetAnimationName();
    }
    EXPECT_EQ(played, " three castle three castle"); // half a second between the rounds
    EXPECT_EQ(called, 2);
    EXPECT_EQ(log.Count("anim failed no such clip"), 2);

    sequence->PlaySequence(Player::OnceThenRemove, 0);
    stage.run(0.4);
    EXPECT_FALSE(sequence->parent());
    EXPECT_FALSE(RSX::FlatSequencePlayer::Create("no such model.rsaf"));
}

TEST_F(FlatPlaying, LendsItsMovesToActions)
{
    ExpectComplaint("no such clip");
    RSX::FlatAction* action = RSX::FlatAction::create({"test.rsaf", "move"});
    ASSERT_TRUE(action);
    EXPECT_FLOAT_EQ(action->duration(), 0.1f);
    engine::Node* node = engine::Node::create();
    node->setPosition(100, 100);
    const RefPtr<engine::Action> copy = action->clone();
    copy->startWithTarget(node);
    EXPECT_EQ(node->position(), Vec2(110, 100));
    node->setPosition(node->position() + Vec2(0, 5));
    // Half of three frames is frame 1, where the marker has gone from x 10 to 20. The node moves
    // by that difference from its present place, so the 5 added to y in between survives.
    copy->update(0.5f);
    EXPECT_EQ(node->position(), Vec2(120, 105));
    EXPECT_FALSE(RSX::FlatAction::create({"test.rsaf", "no such clip"}));
}
