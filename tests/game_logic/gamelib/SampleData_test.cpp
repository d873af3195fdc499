#include "engine/files/Files.h"
#include "game_logic/gamelib/ArmyLib.h"
#include "game_logic/gamelib/BattleSettingsLib.h"
#include "game_logic/gamelib/BillingLib.h"
#include "game_logic/gamelib/ResourceLib.h"
#include "game_logic/gamelib/UnitLib.h"
#include "tests/game_logic/gamelib/LibFixture.h"

#include "schemas/units_generated.h"

namespace
{
/// The design data of the sample game, as it is downloaded.
class SampleDataTest : public LibTest
{
protected:
    void SetUp() override
    {
        const std::string path = engine::files::packagePath() + GameLib::c_path;
        engine::files::setSearchPaths({engine::files::packagePath() + "downloads/assets/"});
        ASSERT_TRUE(lib.Load(path, utils::md5::GetDataMd5(engine::files::readData(path).text())));
        ASSERT_EQ(log.Count("ASSERT"), 0);
    }
    void TearDown() override { engine::files::setSearchPaths({}); }
};
} // namespace

TEST_F(SampleDataTest, SettingsAndSmallTablesAnswer)
{
    EXPECT_GT(lib.GetTimeCostBaseFactor(), 0);
    EXPECT_GT(lib.GetNameLimit(), 0);
    EXPECT_GT(lib.GetLevelExperience(5), lib.GetLevelExperience(4));
    EXPECT_FALSE(lib.GetProtectionTypes().empty());
    for (const auto& [id, mission] : lib.GetMissions())
    {
        EXPECT_FALSE(mission.reward.empty()) << id;
        for (const std::string& parent : mission.parents)
            EXPECT_NE(lib.GetMission(parent), nullptr) << id;
    }
    EXPECT_GT(Table<Lib::BattleSettingsLib>().GetBattleCostsByCastle(1), 0);
    EXPECT_FALSE(Table<Lib::BillingLib>().GetLotMap().empty());

    const auto& resources = Table<Lib::ResourceLib>();
    EXPECT_GE(resources.GetResourcesAmountCoefficient().size(), 2u);
    EXPECT_EQ(resources.GetResourcesAmountCoefficient().size(), resources.GetResourcesCrystalCoefficient().size());
}

TEST_F(SampleDataTest, Units)
{
    const auto& units = Table<Lib::UnitLib>();
    ASSERT_TRUE(units.GetAllUnits());
    for (const Lib::Units::Info* info : *units.GetAllUnits())
    {
        const int id = info->type()->id();
        SCOPED_TRACE(id);
        ASSERT_EQ(units.GetUnitInfo(id), info);
        EXPECT_TRUE(info->type()->assetData()->animationSet());
        int attack = 0;
        for (int level = 1; level <= int(info->levels()->size()); ++level)
        {
            EXPECT_EQ(units.GetUnitLevel(id, level)->level(), level);
            EXPECT_GE(units.GetUnitLevel(id, level)->attack(), attack);
            attack = units.GetUnitLevel(id, level)->attack();
        }
        EXPECT_EQ(units.GetUnitLevel(id, int(info->levels()->size()) + 1), nullptr);
        EXPECT_EQ(units.GetUnitLevel(id, 0), nullptr);
    }
    EXPECT_EQ(log.Count("No such unit type id"), 0);
    EXPECT_EQ(units.GetUnitLevel(65537, 1), nullptr);
    EXPECT_EQ(log.Count("No such unit type id 65537"), 1);
    EXPECT_EQ(units.GetSkullScatter().x.size(), 2u);
}

TEST_F(SampleDataTest, RequirementsAreThere)
{
    EXPECT_FALSE(Table<Lib::ArmyLib>().GetSecondArmyRequirement().MeetsRequirements());
    EXPECT_EQ(log.Count("ASSERT"), 0);
}
