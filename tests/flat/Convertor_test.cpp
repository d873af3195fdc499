/*
 * Builds small models in memory, converts them to flat files and checks what can be read back. A
 * clip's frames name nodes by id or pictures by index, and a node places a clip by index; the clip
 * called Anim leads to the others. A test hands its ModelBytes to files.Convert, then loads clips
 * by name through the shared cache or counts reports in the log. That cache outlives a conversion,
 * so a test that converts a key again and reads it back has to clear it in between.
 */
#include "FlatFiles.h"
#include "flat/RSXCachedFlatAnimation.h"
#include "flat/RSXFlatLog.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"

#include <gtest/gtest.h>
#include <schemas/rsx_flat_generated.h>

using RSX::CachedFlatAnimation;

namespace
{
struct Convertor : testing::Test
{
    CachedFlatAnimation Clip(const std::string& name) const
    {
        // The ASSERT macros need a function that returns void, hence EXPECT. The model has to be
        // chosen before the clip, whose name is looked up in it.
        CachedFlatAnimation animation;
        EXPECT_TRUE(animation.ChangeModel("test.rsaf"));
        EXPECT_TRUE(animation.ChangeClip(name));
        return animation;
    }

    FlatFiles files;
    LogCapture log;
};

Bytes Pictures(int count)
{
    Bytes items;
    for (int i = 0; i < count; ++i)
        items.Append(ModelBytes::Picture(i));
    return items;
}

ModelBytes ModelWithFrames(int count)
{
    ModelBytes model;
    for (int i = 0; i < count; ++i)
        model.Frame(i, 10 + i, 20, "picture" + std::to_string(i));
    return model;
}

const RSX::Flat::Particle& ParticleOf(const CachedFlatAnimation& clip, uint32_t frame, uint32_t particle = 0)
{
    return *clip.GetFlatAnimation()->timeline()->Get(frame)->particles()->Get(particle);
}
} // namespace

TEST_F(Convertor, KeepsEveryFrameThatTheRateDivides)
{
    const std::pair<uint8_t, std::vector<int>> cases[] = {
        {0, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}}, {1, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}}, {3, {0, 3, 6, 9}}};
    for (const auto& [rate, expected] : cases)
    {
        RSX::FlatDataCache::Instance().ClearCache();
        ModelBytes model = ModelWithFrames(10);
        model.Clip(0, "walk", 10, Pictures(10)).Clip(1, "Anim", 1, ModelBytes::Nodes({1})).Node(1, 0, 1);
        ASSERT_TRUE(files.Convert("test.rsaf", model, rate));
        const CachedFlatAnimation clip = Clip("walk");
        std::vector<int> frames;
        for (const RSX::Flat::Frame* frame : *clip.GetFlatAnimation()->timeline())
            frames.push_back(frame->particles()->Get(0)->particleId());
        EXPECT_EQ(frames, expected);
        EXPECT_EQ(clip.GetFlatAnimation()->maxQuads(), 1);
        // Names go by picture index, not by place in the timeline, so picture 3 is found at any of
        // these rates, and 10, one past the last, gives an empty name.
        EXPECT_EQ(clip.GetFrameName(3), "picture3.png");
        EXPECT_EQ(clip.GetFrameName(10), "");
        // At rate 3 the four frames left last 3 ticks each, 12/30 = 0.4 s in all. Rate 0 keeps all
        // ten frames but gives a duration of 0.
        EXPECT_FLOAT_EQ(clip.GetAnimationDuration(30), float(expected.size() * rate) / 30);
    }
}

TEST_F(Convertor, TurnsClipsIntoWhatTheirNamesSay)
{
    ModelBytes model = ModelWithFrames(3);
    model.Clip(0, "marker_blood", 0, {}, true)
        .Clip(1, "marker_crystal", 0, {}, true)
        .Clip(2, "smoke", 0, {}, true)
        .Clip(3, "subclip_flag", 2, Pictures(2))
        .Clip(4, "skinned_hat", 3, Pictures(2).Append(ModelBytes::Nodes({})))
        .Clip(5, "body", 3, Pictures(3))
        .Clip(6, "a link", 0, {})
        .Clip(7, "idle", 1, ModelBytes::Nodes({1, 2, 3, 4, 5, 6, 7, 8, 9, 99}))
        .Clip(8, "Anim", 1, ModelBytes::Nodes({20}));
    model
        .Node(1, 0, 1)           // at (0, 0): doesn't count
        .Node(2, 0, 2, "", 5, 7) // the blood
        .Node(3, 1, 3)           // nothing
        .Node(4, 2, 4, "", 1, 2) // markers
        .Node(5, 2, 5, "", 3, 4)
        .Node(6, 3, 6)             // a clip of its own
        .Node(7, 4, 7)             // a picture by choice
        .Node(8, 5, 8, "", 100, 0) // flattened
        .Node(9, 6, 9)             // reported
        .Node(20, 7, 1);
    ASSERT_TRUE(files.Convert("test.rsaf", model));
    // Neither the link nor the undefined node 99 makes the conversion fail; each costs one report
    // and its particle.
    EXPECT_EQ(log.Count("Links are unsupported"), 1);
    EXPECT_EQ(log.Count("Cant find rsx node"), 1);

    const CachedFlatAnimation clip = Clip("idle");
    EXPECT_EQ(clip.GetAimOffset(), engine::Vec2(5, 7));
    EXPECT_EQ(clip.GetFireOffset(), engine::Vec2());
    EXPECT_EQ(clip.GetFlatAnimation()->maxQuads(), 2);
    std::string kinds;
    for (const RSX::Flat::Particle* particle : *clip.GetFlatAnimation()->timeline()->Get(0)->particles())
        kinds += std::to_string(int(particle->type())) + ":" + std::to_string(particle->particleId()) + " ";
    // Nodes 4 and 5 give the 2s, node 6 the 3, node 7 the 4 and node 8 the 1. The blood and
    // crystal nodes leave no particle.
    EXPECT_EQ(kinds, "2:0 2:0 3:0 4:0 1:0 ");
    // The node's x of 100 less 5, half the width of picture 0.
    EXPECT_EQ(ParticleOf(clip, 0, 4).affineTransform()->tx(), 95);
    // A particle that isn't moved stores no transform, so readers must allow for null.
    EXPECT_FALSE(ParticleOf(clip, 0, 2).affineTransform());

    RSX::LogFlatAnimation(*clip.GetFlatAnimation());
    EXPECT_EQ(log.Count("\"aimOffset\" : { \"x\" : 5, \"y\" : 7 }"), 1);

    // Ids count within their kind: smoke is clip 2 of the model but marker 0.
    EXPECT_EQ(clip.GetMarkerName(0), "smoke");
    EXPECT_FALSE(clip.HasMarker("marker_blood"));
    EXPECT_EQ(clip.GetSubclipId("subclip_flag"), 0);
    EXPECT_EQ(clip.GetSubclipId("body"), CachedFlatAnimation::NoId);
    EXPECT_EQ(clip.GetSkinnedFrameId(0, 1), 1);
    EXPECT_EQ(clip.GetSkinnedFrameId(0, 2), CachedFlatAnimation::NoId); // chosen to be empty
    EXPECT_EQ(clip.GetSkinnedFrameId(0, 7), 0);
    EXPECT_EQ(clip.GetSkinnedFrameId(1, 0), CachedFlatAnimation::NoId);
    EXPECT_EQ(Clip("subclip_flag").GetFlatAnimation()->timeline()->size(), 2u);
}

TEST_F(Convertor, StopsAtClipsThatContainThemselves)
{
    // Clip a places b through node 1, and b places a again through node 2. The loop is cut with
    // one report, and a keeps the single picture from node 3.
    ModelBytes model = ModelWithFrames(1);
    model.Clip(0, "a", 1, ModelBytes::Nodes({1, 3}))
        .Clip(1, "b", 1, ModelBytes::Nodes({2}))
        .Clip(2, "picture", 1, ModelBytes::Picture(0))
        .Clip(3, "Anim", 1, ModelBytes::Nodes({2}))
        .Node(1, 1, 1)
        .Node(2, 0, 1)
        .Node(3, 2, 1);
    ASSERT_TRUE(files.Convert("test.rsaf", model));
    EXPECT_EQ(log.Count("Clip contains itself"), 1);
    EXPECT_EQ(Clip("a").GetFlatAnimation()->timeline()->Get(0)->particles()->size(), 1u);
}

TEST_F(Convertor, FailsWhereNothingCanBeShown)
{
    AllowComplaints();
    // Reports from all the cases add up in one log, so each text has to be caused by one case
    // alone. A clip's name becomes a file name, which is why "../a" is refused.
    const std::pair<const char*, ModelBytes> cases[] = {
        {"prime clip(Anim) not found", ModelBytes().Clip(0, "a", 1, Pictures(1))},
        {"node (7) not found", ModelBytes().Clip(0, "Anim", 1, ModelBytes::Nodes({7}))},
        {"clip (5) not found", ModelBytes().Clip(0, "Anim", 1, ModelBytes::Nodes({1})).Node(1, 5, 1)},
        {"Clip is empty", ModelBytes().Clip(0, "Anim", 1, ModelBytes::Nodes({1})).Clip(1, "a", 0, {}).Node(1, 1, 1)},
        {"bad clip name",
         ModelBytes().Clip(0, "Anim", 1, ModelBytes::Nodes({1})).Clip(1, "../a", 1, Pictures(1)).Node(1, 1, 1)},
    };
    for (const auto& [report, model] : cases)
    {
        EXPECT_FALSE(files.Convert("test.rsaf", model)) << report;
        EXPECT_EQ(log.Count(report), 1) << report;
    }
}
