#include "engine/files/Files.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatDataCache.h"
#include "flat/RSXFlatPlayer.h"
#include "flat/RSXFlatWriter.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "tests/support/Frames.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <gtest/gtest.h>

namespace
{
/// The design data's buildings and units, and their pictures.
struct Village : testing::Test
{
    Village()
    {
        engine::files::setSearchPaths({engine::files::packagePath() + "downloads/assets/"});
        engine::files::setWritablePath(folder.path());
        RSX::FlatDataCache::Instance().ClearCache();
        for (const char* sheet :
             {"units_rsx_pkm", "UnitsAir_pkm", "buildings_rsx1_pkm", "buildings_rsx2_pkm", "buildings_rsx3_pkm"})
            loadFrames(sheet);
        RSX::FlatWriter::InitFlatFilesMap();
        EXPECT_TRUE(RSX::FlatWriter::CreateFlatFiles());
    }
    ~Village() override
    {
        RSX::FlatDataCache::Instance().ClearCache();
        engine::files::setSearchPaths({});
        engine::files::setWritablePath(oldPath);
    }

    /// Null when the model lacks the clip.
    static RSX::FlatPlayer* Play(const Lib::ObjectAnimationData& animation, const std::string& direction, int look)
    {
        std::string clip = animation.clip()->str();
        if (const size_t place = std::max(animation.firstNumberAt(), animation.secondNumberAt()))
            clip.insert(place, std::to_string(look));
        if (animation.directionAt())
            clip.insert(animation.directionAt(), direction);
        RSX::FlatPlayer* player = RSX::FlatPlayer::Create(animation.model()->str(), clip);
        if (player)
            player->PlayCurrentAnimation(RSX::Player::Looped, 0);
        EXPECT_TRUE(player) << animation.model()->str() << "@" << clip;
        return player;
    }

    void Check(const Lib::ObjectAssetData* assets, int looks)
    {
        ASSERT_TRUE(assets && assets->animationSet() && assets->animations());
        for (const Lib::ObjectAnimationData* animation : *assets->animations())
            for (const char* direction : {"LB", "RB", "RT", "LT"})
                for (int look = 1; look <= looks; ++look)
                    Play(*animation, direction, look);
    }

    /// Puts a building's first look, or another of its animations, on its cells.
    void Build(int typeId, float x, float y, unsigned animation = 0, int look = 1)
    {
        const Lib::Buildings::Type& type = *buildings.GetBuildingType(typeId);
        Put(Play(*type.assets()->animations()->Get(animation), "", look), x + type.width() * 0.5f,
            y + type.height() * 0.5f);
    }

    void Put(engine::Node* node, float x, float y)
    {
        ASSERT_TRUE(node);
        node->setPosition(640 + (x - y) * 32, 850 - (x + y) * 16);
        stage.scene().addChild(node, int((x + y) * 10));
    }

    std::string oldPath = engine::files::writablePath();
    TemporaryFolder folder;
    LogCapture log;
    Stage stage{{1280, 720}};
    Lib::BuildingLib buildings;
    Lib::UnitLib units;
};
} // namespace

TEST_F(Village, EveryLookCanBePlayed)
{
    for (const Lib::Buildings::Info* info : *buildings.GetAllBuildings())
        Check(info->type()->assets(), int(info->levels()->size()));
    for (const Lib::Units::Info* info : *units.GetAllUnits())
        Check(info->type()->assetData(), 1);
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(Village, StandsTogether)
{
    stage.scene().addChild(engine::ColorLayer::create({168, 196, 108, 255}));
    const struct
    {
        int type;
        float x;
        float y;
        unsigned animation = 0;
        int look = 1;
    } plan[] = {{1, 14, 12},        {2, 8, 12, 3},   {3, 8, 17, 2}, {4, 20, 10, 3}, {5, 20, 15, 1},
                {6, 14, 6},         {7, 14, 18},     {8, 11, 8},    {9, 20, 5},     {10, 11, 11},
                {10, 19, 19, 0, 2}, {17, 25, 10, 1}, {19, 25, 15},  {20, 8, 22},    {21, 19, 13},
                {22, 19, 14},       {136, 6, 9},     {140, 2, 12},  {1, 20, 22, 1}};
    for (const auto& one : plan)
        Build(one.type, one.x, one.y, one.animation, one.look);
    for (int i = 0; i < 8; ++i)
        Build(11, 11.0f + float(i), 25, i == 0 ? 4 : i == 7 ? 8 : 12);
    float x = 11.5f;
    for (const Lib::Units::Info* info : *units.GetAllUnits())
    {
        Put(Play(*info->type()->assetData()->animations()->Get(0), "LB", 1), x, 23.5f);
        x += 0.7f;
    }
    stage.run(0.5);
    stage.shot("village");
    EXPECT_EQ(log.Count("ASSERT"), 0);
}
