/*
 * Checks both model loaders and the animations, markers and colours that the cache derives from
 * what they read. Most models are built in memory, loaded through a helper that insists on
 * success, and then queried by clip name or id. The tests of damaged input also ask for the clips
 * after loading and search the captured log for the expected report. A damaged body may cost parts
 * of a model but still leaves it ready, whereas a wrong signature or an absent file makes loading
 * fail.
 */
#include "ModelBytes.h"
#include "common/RSX/RSXAnimationCache.h"
#include "common/RSX/RSXModelLoaderJson.h"
#include "common/RSX/RSXModelLoaderRSA.h"
#include "engine/files/Files.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using RSX::AnimationCache;
using RSX::ColorTransform;
using RSX::ModelLoaderRSA;

namespace
{
// The four dots leave trailing bytes after the last chunk, fewer than the six that a chunk header
// takes.
void Load(AnimationCache& model, const Bytes& bytes)
{
    ASSERT_TRUE(ModelLoaderRSA::FromRSAData(engine::Data::copy(bytes.data + "...."), &model));
    EXPECT_TRUE(model.IsReady());
}

/// Everything that a player could ask for.
void UseAll(AnimationCache& model)
{
    for (const std::string& name : model.GetClipNames())
    {
        model.GetAnimation(name);
        model.GetSubmodel(name);
    }
}
} // namespace

// The same model is written as successive versions would hold it, and fields that a version lacks
// must get their fallback value.
TEST(Model, ReadsWhatEachVersionHolds)
{
    struct Case
    {
        uint32_t version;
        const char* picture;
        float anchor, width, labels;
    };
    // A frame without a name is called by its id, 7. A clip without a size takes the width 30 of
    // the bounds in chunk 7, not the picture's 20. The newest version no longer puts the model's
    // name before the picture's.
    for (const Case& c : {Case{0x20160906, "hero/7.png", 0, 30, 0},
                          {0x20160907, "hero/arm.png", 5, 30, 0},
                          {0x20170208, "hero/arm.png", 5, 60, 0},
                          {0x20170310, "hero/arm.png", 5, 60, 2},
                          {0x20180515, "hero/arm.png", 5, 60, 2},
                          {c_newestModel, "arm.png", 5, 60, 2}})
    {
        Bytes frame;
        frame.Shorts({7, 0, 0, 0, 0, 20, 10, 0, 0});
        Bytes clip;
        clip.Shorts({0}).Text("idle").Byte(0).Byte(0).Shorts({1}).Append(ModelBytes::Picture(7));
        if (c.version > 0x20160906)
        {
            // The byte 1 announces four further shorts before the name; the builder's own frames
            // write 0 there and leave them out.
            frame.Byte(1).Shorts({1, 2, 3, 4}).Text("arm");
            clip.Floats({5, 5});
        }
        if (c.version > 0x20170207)
            clip.Floats({60, 40});
        // Two labels, each a text followed by its frame index. Both sit on frame 0, so that frame
        // lists two.
        if (c.version > 0x2017030F)
            clip.Shorts({2}).Text("hit").Shorts({0}).Text("loud").Shorts({0});

        AnimationCache model;
        // The unknown chunk 16 must be skipped by its length without disturbing those behind it.
        // The model's name comes last, in chunk 261, yet it has to reach the picture names of
        // frames written before it.
        Load(model, ModelBytes(c.version)
                        .Chunk(2, frame)
                        .Chunk(3, clip)
                        .Chunk(16, Bytes().Text("unknown"))
                        .Chunk(6, Bytes().Shorts({2000}))
                        .Chunk(7, Bytes().Byte(1).Shorts({10, 20, 30, 40}))
                        .Chunk(261, Bytes().Text("hero").Text("and more")));
        const RSX::Clip* idle = model.GetClip("idle");
        ASSERT_TRUE(idle);
        EXPECT_EQ(idle->timeline.front().frameName, c.picture);
        EXPECT_EQ(idle->anchor.x, c.anchor);
        EXPECT_EQ(idle->size.width, c.width);
        EXPECT_EQ(idle->frameLabels.empty() ? 0 : idle->frameLabels.at(0).size(), c.labels);
        // The vertical axis is flipped, so the lower edge becomes -(20 + 40) = -60.
        EXPECT_EQ(idle->area, engine::Rect(10, -60, 30, 40));
        // 2000 in chunk 6 stands for a resolution of 2.
        EXPECT_EQ(idle->resolution, 2);
    }
}

TEST(Model, ReadsColoursAndPlaces)
{
    // The colour's length depends on the mode: nothing for 0, one float for 1, four bytes for 2. A
    // wrong length would shift the marker byte and the matrix that follow.
    const auto node = [](int id, int colorMode, const Bytes& colour) {
        return Bytes()
            .Shorts({id, 0, 0})
            .Text("")
            .Byte(14)
            .Byte(colorMode)
            .Shorts({3})
            .Append(colour)
            .Byte('!')
            .Floats({1, 0.5f, 0, 1, 10, 20});
    };
    AnimationCache model;
    Load(model, ModelBytes()
                    .Chunk(4, node(0, 0, {}))
                    .Chunk(4, node(1, 1, Bytes().Floats({0.25f})))
                    .Chunk(4, node(2, 2, Bytes().Byte(255).Byte(0).Byte(51).Byte(255))));
    // Flipping the vertical axis negates b and ty, so 0.5 and 20 are read as -0.5 and -20.
    EXPECT_EQ(model.GetNode(0)->transform.matrix, engine::AffineTransform(1, -0.5f, 0, 1, 10, -20));
    EXPECT_EQ(model.GetNode(0)->transform.blendFunc, engine::BlendFunc::Additive);
    EXPECT_FALSE(model.GetNode(0)->transform.colorTransform);
    EXPECT_EQ(model.GetNode(1)->transform.colorTransform->alpha, 0.25);
    const auto& matrix = model.GetNode(2)->transform.colorTransform->colorMatrix;
    // The diagonal holds the factors for red, green, blue and alpha. The second and third bytes
    // give red and green: 0 and 51 / 255 = 0.2.
    EXPECT_EQ((std::array{matrix[0], matrix[5], matrix[10], matrix[15]}), (std::array{0.0f, 0.2f, 1.0f, 1.0f}));
    EXPECT_EQ(model.GetNode(2)->childIndex, 3);
}

// A placed clip advances by one of its own frames while the same instance stays in view, even when
// another node places it, and it starts afresh after an absence.
TEST(Model, PlaysPlacedClipsOnWhileTheyAreShown)
{
    Bytes timeline;
    for (const int node : {1, 2, 1, 3, 1}) // 2 is the same instance elsewhere, 3 another one
        timeline.Append(ModelBytes::Nodes({node}));
    AnimationCache model;
    Load(model, ModelBytes()
                    .Frame(0, 100, 40, "a")
                    .Frame(1, 100, 40, "b")
                    .Clip(0, "flicker", 2, ModelBytes::Picture(0).Append(ModelBytes::Picture(1)))
                    .Clip(1, "main", 5, timeline)
                    .Node(1, 0, 7)
                    .Node(2, 0, 7, "", 5, 9)
                    .Node(3, 0, 8));

    std::string shown;
    const auto animation = model.GetAnimation("main");
    for (const auto& particles : animation->frames)
        shown += particles.at(0).name.substr(0, 1);
    // Instance 7 shows a, b and, wrapping round, a. Instance 8 then begins with a. When instance 7
    // returns it begins again too; had it gone on from where it left, the last letter would be b.
    EXPECT_EQ(shown, "abaaa");
    // The picture is placed by its corner, half its size away from the node: 5 - 100 / 2 = -45 and
    // 9 - 40 / 2 = -11.
    EXPECT_EQ(animation->frames[1][0].transform.matrix, engine::AffineTransform(1, 0, 0, 1, -45, -11));
    EXPECT_EQ(model.GetSpritesCount(), 2u);
    // A second request yields the animation already made.
    EXPECT_EQ(animation, model.GetAnimation("main"));
}

TEST(Model, FindsTheGamesMarkers)
{
    ModelBytes bytes;
    int id = 0;
    for (const char* name : {"marker_blood", "marker_firePoint", "marker_hpBar", "marker_crystal", "smoke"})
    {
        // One number serves as clip, node, instance and x position, so each result below shows
        // which marker it came from.
        ++id;
        bytes.Clip(id, name, 0, {}, true).Node(id, id, id, "", float(id), 20);
    }
    AnimationCache model;
    Load(model, bytes.Clip(9, "main", 1, ModelBytes::Nodes({1, 2, 3, 4, 5})));
    const auto animation = model.GetAnimation("main");
    EXPECT_EQ(animation->aimOffset, engine::Vec2(1, 20));
    EXPECT_EQ(animation->fireOffset, engine::Vec2(2, 20));
    EXPECT_EQ(animation->hpBarRect, engine::Rect(3, 20, 1, 1));
    // The four markers with names known to the game are taken out of the frame; the smoke marker
    // stays in it for listeners.
    ASSERT_EQ(animation->frames[0].size(), 1u);
    EXPECT_EQ(animation->frames[0][0].markerId, 5);
}

// Applying a transform multiplies colours. Alpha and matrix kinds can be mixed, and the result is
// then a matrix.
TEST(Model, CombinesColours)
{
    const auto transform = [](int type, double alpha) {
        auto color = std::make_shared<ColorTransform>();
        color->type = type;
        color->alpha = alpha;
        // Set for the alpha kind too, where it must have no effect; otherwise the product checked
        // at the end would be 0.125 instead of 0.25.
        color->colorMatrix[0] = 0.5f;
        color->offset = {0.2f, 0, 0, 0.4f};
        RSX::Transform result;
        result.colorTransform = color;
        return result;
    };
    RSX::Transform plain;
    const RSX::Transform half = transform(ColorTransform::Alpha, 0.5);
    plain.ApplyTransform(half);
    // With no colour of its own, the transform shares the other's object instead of copying it.
    EXPECT_EQ(plain.colorTransform, half.colorTransform);
    plain.ApplyTransform(half);
    EXPECT_EQ(plain.colorTransform->alpha, 0.25);
    // The second application must therefore write to a new object, or it would change the shared
    // one.
    EXPECT_EQ(half.colorTransform->alpha, 0.5);

    plain.ApplyTransform(transform(ColorTransform::Matrix, 1));
    EXPECT_EQ(plain.colorTransform->type, ColorTransform::Matrix);
    // The alpha of 0.25 gathered so far moves into the matrix and scales the alpha offset as well:
    // 0.4 * 0.25 = 0.1.
    EXPECT_EQ(plain.colorTransform->colorMatrix[15], 0.25f);
    EXPECT_EQ(plain.colorTransform->offset, (std::array{0.2f, 0.0f, 0.0f, 0.1f}));
    plain.ApplyTransform(transform(ColorTransform::Matrix, 1));
    EXPECT_EQ(plain.colorTransform->colorMatrix[0], 0.25f);
    // The old offset passes through the matrix before the new one is added: 0.2 * 0.5 + 0.2 = 0.3.
    EXPECT_FLOAT_EQ(plain.colorTransform->offset[0], 0.3f);
}

// Damaged files: reports, and a model that can be used.

TEST(Model, StandsFilesCutAnywhere)
{
    AllowComplaints();
    const LogCapture log;
    for (const char* file : {"Dialogs/BoostDescription.rsa", "rsx/buildings/mill.rsa"})
    {
        const engine::Data whole = engine::files::readData(file);
        ASSERT_FALSE(whole.empty());
        // Tries each length short of the whole file, so the cut falls inside headers, numbers and
        // texts alike.
        for (size_t size = 0; size < whole.size(); ++size)
        {
            AnimationCache model;
            const bool isModel = ModelLoaderRSA::FromRSAData(engine::Data::copy(whole.bytes(), size), &model);
            // Six bytes are the length and the four letters of the signature. With these the data
            // counts as a model, even if the version is cut off.
            EXPECT_EQ(isModel, size >= 6) << size;
            EXPECT_EQ(model.IsReady(), isModel);
            UseAll(model);
        }
    }
    EXPECT_GT(log.Count("end of stream"), 0);
}

// The cases cover wrong chunk lengths, an unknown chunk, references to things that don't exist,
// and clips that contain themselves directly or through another clip.
TEST(Model, ReportsWhatIsWrongInAFile)
{
    AllowComplaints();
    struct Case
    {
        Bytes bytes;
        const char* report;
    };
    const Bytes good = ModelBytes().Frame(0, 10, 10, "a");
    // The first case claims a payload of 0x7fffffff bytes with four behind it. The third claims
    // one byte, though its text takes 11. The last closes a ring: clip 0, node 5, clip 1, node 6,
    // clip 0.
    for (const Case& c : {Case{Bytes(good).Byte(2).Byte(0).Long(0x7fffffff).Shorts({1, 2}), "end of stream"},
                          {Bytes(good).Chunk(9, Bytes().Text("?")), "Unknown chunk in file"},
                          {Bytes(good).Byte(5).Byte(0).Long(1).Text("too short"), "too much bytes have been read"},
                          {ModelBytes().Clip(0, "a", 1, ModelBytes::Picture(5)), "Can't be in file!"},
                          {ModelBytes().Clip(0, "a", 1, ModelBytes::Nodes({5})), "Cant find rsx node"},
                          {ModelBytes().Clip(0, "a", 1, ModelBytes::Nodes({5})).Node(5, 6, 0), "Cant find rsx clip"},
                          {ModelBytes().Clip(0, "a", 1, ModelBytes::Nodes({5})).Node(5, 0, 0), "Clip contains itself"},
                          {ModelBytes()
                               .Clip(0, "a", 1, ModelBytes::Nodes({5}))
                               .Clip(1, "b", 1, ModelBytes::Nodes({6}))
                               .Node(5, 1, 0)
                               .Node(6, 0, 0),
                           "Clip contains itself"}})
    {
        // A new capture for each case keeps the reports of earlier cases out of the count.
        const LogCapture log;
        AnimationCache model;
        Load(model, c.bytes);
        UseAll(model);
        EXPECT_GT(log.Count(c.report), 0) << c.report;
    }

    AnimationCache model;
    // The header is long enough, but its last letter is wrong.
    EXPECT_FALSE(ModelLoaderRSA::FromRSAData(engine::Data::copy(Bytes().Text("RE$Y").Long(0).Long(0).data), &model));
    EXPECT_FALSE(ModelLoaderRSA::FromRSA("no such file.rsa", &model));
    EXPECT_FALSE(model.IsReady());
}

// Documents

TEST(Model, ReadsDocuments)
{
    ExpectComplaint("Incorrect rsx json");
    const TemporaryFolder folder;
    const auto load = [&](AnimationCache& model, const std::string& text) {
        return RSX::ModelLoaderJson::FromJson(folder.write("model.json", text), &model);
    };
    AnimationCache model;
    // Well-formed JSON is not enough: a document with just frames and clips is refused.
    EXPECT_FALSE(load(model, R"({"frames": {}, "clips": {}})"));
    // The version is 0x20160907 in decimal, old enough for picture names to get the model's name
    // in front. The fields left out below are part of the test, since defaults must fill them.
    ASSERT_TRUE(load(model, R"({
        "name": "hero", "version": 538315015,
        "frames": {"3": {"width": 20, "height": 10, "offsetX": 3, "doubleOffsetY": 3, "name": "arm"}},
        "texts": {"5": {"size": 20, "align": "right", "fore": 16711680, "ocolor": 255}},
        "nodes": {"1": {"clip": 2, "state": {"matrix": {"b": 0.5, "ty": 20}, "blendMode": "add", "colorMode": "alpha",
                                             "alpha": 0.5, "name": "m_arm"}}},
        "clips": {"2": {"name": "arm", "timeline": [{"frame": 3}, {"frame": 3, "text": 5}],
                        "bounds": {"x": 0, "y": 10, "width": 100, "height": 50}, "link": "a@b@c",
                        "frameLabels": [{"id": 1, "name": "x"}, {"id": 1}, {"id": 1, "name": "y"}]},
                  "4": {"name": "arm", "timeline": [{"nodes": [1]}], "marker": true, "size": {"width": 7}}}})"));

    // A plain offset is doubled on reading, 3 to 6, while one given as doubled is taken as it is.
    EXPECT_EQ(model.GetFrame(3)->offsetX, 6);
    EXPECT_EQ(model.GetFrame(3)->offsetY, 3);
    EXPECT_EQ(model.GetText(5)->align, 2);
    // 16711680 is 0xff0000, with red in the highest of the three bytes.
    EXPECT_EQ(model.GetText(5)->fore, engine::Color3B::Red);
    const RSX::Node* node = model.GetNode(1);
    EXPECT_EQ(node->childIndex, 2);
    // Matrix entries that are left out are those of the identity; b and ty change sign as in the
    // binary format.
    EXPECT_EQ(node->transform.matrix, engine::AffineTransform(1, -0.5f, 0, 1, 0, -20));
    EXPECT_EQ(node->transform.blendFunc, engine::BlendFunc::Additive);
    EXPECT_EQ(node->transform.colorTransform->alpha, 0.5);
    // Clips 2 and 4 share this name, and the values below are those of clip 2. Clip 4 is asked for
    // by its id.
    const RSX::Clip* clip = model.GetClip("arm");
    EXPECT_EQ(clip->timeline[0].frameName, "hero/arm.png");
    EXPECT_TRUE(clip->timeline[1].isText);
    EXPECT_EQ(clip->area, engine::Rect(0, -60, 100, 50));
    // Without a size of its own, the clip takes that of its bounds.
    EXPECT_EQ(clip->size, engine::Size(100, 50));
    // The link is split at its first @, so the clip's part may contain another.
    EXPECT_EQ(clip->link.clip, "b@c");
    // The label without a name is left out, and the others keep their order.
    EXPECT_EQ(clip->frameLabels.at(1), (std::vector<std::string>{"x", "y"}));
    EXPECT_TRUE(model.GetClip(4)->marker);
}

TEST(Model, GivesUpOnClipsNestedWithoutMeasure)
{
    // The first pair is wide: 16 copies on each of 7 levels would give 16^7, or 268,435,456
    // pictures. The second is deep, with one copy on each of 32,000 levels, which would strain a
    // recursive walk. Neither contains a ring, so the check for clips within themselves does not
    // stop them. The ids still fit into 16 bits.
    for (const auto& [levels, copies] : {std::pair(7, 16), {32'000, 1}})
    {
        ModelBytes bytes;
        bytes.Frame(0, 10, 10, "a").Clip(levels, "picture", 1, ModelBytes::Picture(0));
        for (int level = 0; level < levels; ++level)
        {
            const int next = level + 1;
            // Round brackets make a list of as many equal entries as there are copies. The clip
            // refers to a node and a clip that are written after it.
            bytes.Clip(level, "level" + std::to_string(level), 1, ModelBytes::Nodes(std::vector<int>(copies, next)))
                .Node(next, next, 0);
        }
        const LogCapture log;
        AnimationCache model;
        Load(model, bytes);
        EXPECT_LT(model.GetAnimation("level0")->frames[0].size(), 10'000u); // what is drawn each frame
        // Reported once, not for each branch that is given up.
        EXPECT_EQ(log.Count("Too many nested clips"), 1);
    }
}
