/*
 * Draws flat players on a test stage and compares pixels: with plain RSX objects that play the
 * same clips, and with colours worked out by hand for a masked texture. The fixture loads the
 * sprite sheets and converts the sample models before any player is made. Time moves with the
 * steps of the stage, and a step of zero seconds redraws without advancing, so two pictures can
 * show the same moment.
 */
#include "FlatFiles.h"
#include "common/RSX/RSXModelCache.h"
#include "common/RSX/RSXObject.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/render/Image.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

using engine::RefPtr;
using RSX::FlatPlayer;
using RSX::Player;

namespace
{
/// The sample models, converted into a folder of the test's own.
struct FlatPlayers : testing::Test
{
    FlatPlayers()
    {
        for (const char* sheet :
             {"units_rsx_pkm", "buildings_rsx1_pkm", "buildings_rsx2_pkm", "buildings_rsx3_pkm", "battlebatch_pkm"})
            loadFrames(sheet);
        RSX::FlatWriter::InitFlatFilesMap();
        EXPECT_TRUE(RSX::FlatWriter::CreateFlatFiles());
    }
    ~FlatPlayers() override { RSX::ModelCache::Instance().ClearCache(); }

    FlatFiles files;
    LogCapture log;
    Stage stage{{640, 400}};
};

/// The largest difference of a colour part between two pictures.
int Difference(const engine::Image& a, const engine::Image& b)
{
    // Both pictures must have the same size, since b is read with the bounds of a.
    int largest = 0;
    for (int i = 0; i < a.width() * a.height() * 4; ++i)
        largest = std::max(largest, std::abs(a.pixels()[i] - b.pixels()[i]));
    return largest;
}
} // namespace

TEST_F(FlatPlayers, LookLikePlainOnes)
{
    const std::pair<const char*, const char*> clips[] = {
        {"rsx/units/soldier", "Move_LB"},  {"rsx/units/soldier", "Attack_RT"}, {"rsx/buildings/mill", "Idle"},
        {"rsx/buildings/wall", "Wall2_5"}, {"rsx/anims/Explosion", "Explode"},
    };
    RefPtr<engine::Node> plain = engine::Node::create();
    RefPtr<engine::Node> flat = engine::Node::create();
    stage.scene().addChild(plain.get());
    stage.scene().addChild(flat.get());
    float x = 60;
    for (const auto& [model, clip] : clips)
    {
        RSX::Object* object = RSX::Object::create(model);
        FlatPlayer* player = FlatPlayer::Create(std::string(model) + ".rsaf", clip);
        ASSERT_TRUE(player) << model;
        plain->addChild(object);
        flat->addChild(player);
        object->PlayAnimation(clip, Player::Looped);
        player->PlayCurrentAnimation(Player::Looped, 0);
        // A tint and an opacity below 255 bring colour and blending into the comparison too.
        for (engine::Node* node : {static_cast<engine::Node*>(object), static_cast<engine::Node*>(player)})
        {
            node->setPosition(x, 150);
            node->setColor({255, 220, 255});
            node->setOpacity(230);
        }
        x += 125;
    }

    for (int i = 0; i < 5; ++i)
    {
        // Both sides advance together here, hidden or not. The two zero steps below then draw
        // first one and then the other at that same moment.
        stage.step(1, 0.13);
        plain->setVisible(true);
        flat->setVisible(false);
        stage.step(1, 0);
        const RefPtr<engine::Image> expected = stage.picture();
        stage.shot("plain");
        plain->setVisible(false);
        flat->setVisible(true);
        stage.step(1, 0);
        stage.shot("flat");
        // Colour parts run from 0 to 255, so 3 leaves room for rounding but not for a picture out
        // of place.
        EXPECT_LE(Difference(*expected, *stage.picture()), 3) << i;
    }
    EXPECT_EQ(log.Count("ASSERT"), 0);
    EXPECT_EQ(log.Count("Frame not found"), 0);
}

TEST_F(FlatPlayers, TakeAlphaFromMasks)
{
    const std::vector<uint8_t> green{0, 200, 0, 255, 0, 200, 0, 255};
    // Alpha is 255 in both pixels of the mask and red alone differs, so the right half vanishes
    // only if the mask's red serves as alpha.
    const std::vector<uint8_t> leftHalf{255, 0, 0, 255, 0, 0, 0, 255};
    engine::Texture* texture = engine::Texture::fromPixels(2, 1, green.data());
    texture->setSampling({.linear = false});
    texture->setAlphaTexture(engine::Texture::fromPixels(2, 1, leftHalf.data()));
    texture->alphaTexture()->setSampling({.linear = false});
    engine::SpriteFrameCache::instance().add("masked.png", engine::SpriteFrame::create(texture, {0, 0, 2, 1}));

    ModelBytes model;
    model.Frame(0, 2, 1, "masked").Clip(0, "clip", 1, ModelBytes::Picture(0));
    model.Clip(1, "Anim", 1, ModelBytes::Nodes({1})).Node(1, 0, 1);
    ASSERT_TRUE(files.Convert("masked.rsaf", model));
    FlatPlayer* player = FlatPlayer::Create("masked.rsaf", "clip");
    stage.scene().addChild(player);
    // At scale 100 the 2x1 picture covers x from 220 to 420, so 270 and 370 are the middles of its
    // two pixels.
    player->setPosition(320, 200);
    player->setScale(100);
    player->PlayCurrentAnimation(Player::Looped, 0);
    stage.step();
    EXPECT_EQ(stage.pixel(270, 200), engine::Color4B(0, 200, 0, 255));
    EXPECT_EQ(stage.pixel(370, 200), engine::Color4B(0, 0, 0, 255));

    renderGrey(player);
    stage.step();
    // Grey means equal parts, and the masked half has to stay empty in this mode as well.
    EXPECT_GT(stage.pixel(270, 200).r, 0);
    EXPECT_EQ(stage.pixel(270, 200).r, stage.pixel(270, 200).g);
    EXPECT_EQ(stage.pixel(370, 200).g, 0);
    renderNormal(player);
    stage.step();
    EXPECT_EQ(stage.pixel(270, 200), engine::Color4B(0, 200, 0, 255));
}
