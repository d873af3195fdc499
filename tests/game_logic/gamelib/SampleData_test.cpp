/*
 * Checks the sample game's own design data rather than texts written for a test: that records find
 * each other, that levels can be reached and paid for, and that unknown ids give an empty answer.
 * The fixture loads the whole file anew for each of its tests and demands a log without ASSERT
 * lines, so tests can count later lines from zero. Costs are compared with the room in the stores,
 * worked out from the buildings a castle level allows. The spell damage test stands apart and
 * builds its own records in memory.
 */
#include "engine/files/Files.h"
#include "game_logic/gamelib/BuildingLib.h"
#include "game_logic/gamelib/FlatRecords.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/army/HeroSkillLib.h"
#include "game_logic/gamelib/army/SpellLib.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/gamelib/treasures/DiamondLib.h"
#include "game_logic/village/GameObjectView.h"
#include "tests/game_logic/gamelib/LibFixture.h"

#include "schemas/buildings_generated.h"
#include "schemas/diamonds_generated.h"
#include "schemas/skills_generated.h"
#include "schemas/spells_generated.h"
#include "schemas/units_generated.h"

#include <functional>

namespace
{
/// The design data of the sample game, as it is downloaded.
class SampleDataTest : public LibTest
{
protected:
    // A fatal failure in here keeps the test body from running, so the tests may rely on loaded
    // tables. The digest is taken from the file itself and therefore fits whatever the sample
    // holds.
    void SetUp() override
    {
        const std::string path = engine::files::packagePath() + "downloads/" + GameLib::c_key;
        engine::files::setSearchPaths({engine::files::packagePath() + "downloads/assets/"});
        ASSERT_TRUE(lib.Load(path, utils::md5::GetMd5(engine::files::readData(path).text())));
        // Later checks for zero ASSERT lines depend on this, as the log also holds what was
        // written while loading.
        ASSERT_EQ(log.Count("ASSERT"), 0);
    }
    // The search paths are not held by the fixture and would otherwise stay set for tests that
    // follow. GoogleTest calls this even when SetUp has failed.
    void TearDown() override { engine::files::setSearchPaths({}); }
};

/// What the village can hold of each resource when a castle of this level allows all it can.
std::map<int, int64_t> MostResources(const Lib::BuildingLib& buildings, int castle)
{
    // Adds up the capacity perks per resource id. Three stores with room for 1000 each add 3000.
    std::map<int, int64_t> most;
    // A level that does not exist or has no perks adds nothing. The value is widened before it is
    // multiplied, so that large stores do not overflow an int.
    const auto add = [&](const Lib::Buildings::Level* level, int count) {
        if (level && level->perks())
            for (const Lib::Buildings::Perk* perk : *level->perks())
                if (perk->type() == Lib::Buildings::PerkParameterType::ResourceCapacity)
                    most[perk->param()] += int64_t(perk->value()) * count;
    };
    // Building type 1 is the castle, which stands once and may have room of its own.
    add(buildings.GetBuildingLevel(1, castle), 1);
    // The castle must have this level and a list of unlocks, as both are used without a check. The
    // castle itself is passed over because it has been added above.
    for (const Lib::Buildings::BuildingUnlock* allowed : *buildings.GetBuildingLevel(1, castle)->buildingUnlocks())
        if (allowed->buildingType() != 1)
            add(buildings.GetBuildingLevel(allowed->buildingType(), allowed->maxLevel()), allowed->count());
    return most;
}

/// Whether stores can hold an amount; other things than gold and food are kept elsewhere.
bool Fits(const Lib::Resources* cost, const std::map<int, int64_t>& most)
{
    // With room for 5000 of resource 1, a cost of 5000 fits and 5001 does not. A resource without
    // an entry in the map passes at any amount, and so does a cost with no amounts.
    const ResourceMap amounts = utils::gift::ResourceMapFromFlat(cost);
    return std::all_of(amounts.begin(), amounts.end(), [&](const auto& amount) {
        const auto room = most.find(amount.first);
        return room == most.end() || amount.second <= room->second;
    });
}
} // namespace

TEST_F(SampleDataTest, SettingsAndSmallTablesAnswer)
{
    EXPECT_GT(lib.GetTimeCostBaseFactor(), 0);
    EXPECT_GT(lib.GetNameLimit(), 0);
    EXPECT_GT(lib.GetLevelExperience(5), lib.GetLevelExperience(4));
    EXPECT_FALSE(lib.GetProtectionTypes().empty());
    // Parents are given by mission id as text, so a misspelt one would show up here as a missing
    // mission.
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
    // Both lists must have the same length for an index into one to be valid in the other.
    EXPECT_EQ(resources.GetResourcesAmountCoefficient().size(), resources.GetResourcesCrystalCoefficient().size());
}

TEST_F(SampleDataTest, UnitsGrowStronger)
{
    const auto& units = Table<Lib::UnitLib>();
    ASSERT_TRUE(units.GetAllUnits());
    for (const Lib::Units::Info* info : *units.GetAllUnits())
    {
        const int id = info->type()->id();
        SCOPED_TRACE(id);
        // Comparing the pointers also finds duplicate ids: if two records shared one, the lookup
        // could return only one of them.
        ASSERT_EQ(units.GetUnitInfo(id), info);
        // Holds the attack of the level before, so each level must be at least as strong. After
        // the loop it is the attack of the highest level.
        int attack = 0;
        for (int level = 1; level <= int(info->levels()->size()); ++level)
        {
            // The level number must equal the place in the list, counted from 1 without gaps.
            EXPECT_EQ(units.GetUnitLevel(id, level)->level(), level);
            EXPECT_GE(units.GetUnitLevel(id, level)->attack(), attack);
            attack = units.GetUnitLevel(id, level)->attack();
        }
        // Units that do not attack even at their last level need no portrait.
        if (attack > 0)
        {
            const std::string folder = info->type()->hero() ? "nonatlas/HeroesPortraits/" : "nonatlas/";
            EXPECT_TRUE(engine::files::exists(engine::files::packagePath() + folder + info->type()->asset()->str() +
                                              "_128x128.png"));
        }
    }
    EXPECT_EQ(units.GetSkullScatter().x.size(), 2u);
}

TEST_F(SampleDataTest, BuildingsCanBePaid)
{
    const auto& buildings = Table<Lib::BuildingLib>();
    ASSERT_TRUE(buildings.GetAllBuildings());
    // The number of castle levels, which is also the highest castle level the lookups below may
    // use.
    const int castles = int(buildings.GetBuildingLevels(1)->size());
    for (const Lib::Buildings::Info* info : *buildings.GetAllBuildings())
    {
        const int id = info->type()->id();
        SCOPED_TRACE(id);
        ASSERT_EQ(buildings.GetBuildingInfo(id), info);
        if (!info->type()->editable())
            continue; // nobody builds it
        // A building offered in the shop needs a group to appear in; a hidden one does not.
        EXPECT_TRUE(info->type()->hiddenInShop() ||
                    buildings.GetShopGroupByClass(info->type()->buildingClass()) != Lib::Buildings::ShopGroup::None);
        // Each level must be reachable, and payable before the castle grows again.
        for (int level = 1; level <= int(info->levels()->size()); ++level)
        {
            std::pair<int, int> locker;
            if (!buildings.GetLocker(Lib::Buildings::UnlockType::Building, id, level, locker))
            {
                // Without a locker no castle level is known to compare the cost with, so the loop
                // goes on to the next level.
                ADD_FAILURE() << "nothing allows level " << level;
                continue;
            }
            // The castle is paid from the stores of its previous level: level 5 must fit what
            // castle 4 allows, and level 1 is measured against castle 1. Other buildings use the
            // castle level that unlocks them, capped at the last one because MostResources needs a
            // level that exists.
            const int castle = id == 1 ? std::max(level - 1, 1) : std::min(locker.second, castles);
            EXPECT_TRUE(Fits(buildings.GetBuildingSelectableCost(id, level, 0), MostResources(buildings, castle)))
                << level;
        }
    }
    // The limit is kept in the building data and in the general settings, and the two must agree.
    EXPECT_EQ(buildings.GetBuildersMaxAmount(), lib.GetMaxBuildersAmount());
    // Goes from a resource to its building and back, which must end at the same resource.
    EXPECT_EQ(buildings.GetResourceProduction(buildings.GetProductionBuildingType(1)), 1);
    EXPECT_EQ(buildings.GetResourceProduction(buildings.GetStorageBuildingType(2)), 2);
    EXPECT_FALSE(buildings.HaveSelectableCost(2));
    // Levels outside the range are drawn to the nearest end: -5 gives level 1 and 99 the last
    // level.
    EXPECT_EQ(buildings.GetNearestBuildingLevel(1, -5)->level(), 1);
    EXPECT_EQ(buildings.GetNearestBuildingLevel(1, 99)->level(), castles);
    EXPECT_TRUE(buildings.IsSelectorBuildingClass(Lib::Buildings::Class::Farm));
    EXPECT_FALSE(buildings.IsSelectorBuildingClass(Lib::Buildings::Class::Wall));
}

TEST_F(SampleDataTest, EveryUnitAndSpellCanBeMadeAndResearched)
{
    using Lib::Buildings::UnlockType;
    const auto& buildings = Table<Lib::BuildingLib>();
    // Research is measured against the stores of the highest castle, a looser test than the one
    // for buildings, which uses the castle of each level.
    const std::map<int, int64_t> most = MostResources(buildings, int(buildings.GetBuildingLevels(1)->size()));
    // Only whether something unlocks the level matters here; what the locker holds is not used.
    const auto check = [&](UnlockType type, int id, int level, const Lib::Resources* research) {
        std::pair<int, int> locker;
        EXPECT_TRUE(buildings.GetLocker(type, id, level, locker)) << id << " level " << level;
        EXPECT_TRUE(Fits(research, most)) << id << " level " << level;
    };
    for (const Lib::Units::Info* unit : *Table<Lib::UnitLib>().GetAllUnits())
    {
        // A unit with no hire times, whether the list is missing or empty, is not trained and so
        // needs no unlock or research.
        if (!unit->type()->hireTimes() || unit->type()->hireTimes()->size() == 0)
            continue;
        ASSERT_TRUE(buildings.GetUnitProductionUnlock(unit->type()->id()));
        for (const Lib::Units::Level* level : *unit->levels())
            check(UnlockType::Unit, unit->type()->id(), level->level(), level->researchCost());
    }
    for (const Lib::Spell::Info* spell : *Table<Lib::SpellLib>().GetAllSpells())
    {
        ASSERT_EQ(Table<Lib::SpellLib>().GetSpellInfo(spell->type()->id()), spell);
        ASSERT_TRUE(buildings.GetSpellProductionUnlock(spell->type()->id()));
        for (const Lib::Spell::Level* level : *spell->levels())
            check(UnlockType::Spell, spell->type()->id(), level->level(), level->researchCost());
    }
}

TEST_F(SampleDataTest, RecordsFindEachOther)
{
    const auto& skills = Table<Lib::HeroSkillLib>();
    const auto& buildings = Table<Lib::BuildingLib>();
    const auto& units = Table<Lib::UnitLib>();
    for (const auto& [id, portal] : Table<Lib::HeroPortalLib>().GetHeroPortals())
    {
        // A billingId of 0 or less means the portal is not sold through billing, so no lot has to
        // exist.
        EXPECT_TRUE(portal.billingId <= 0 || Table<Lib::BillingLib>().GetLot(portal.billingId)) << id;
        // The smallest of the three is above 0 only if all of them are.
        for (const Lib::HeroPortalTierReward& reward : portal.tierRewards)
            EXPECT_GT(std::min({reward.hero, reward.skill1, reward.skill2}), 0) << id;
    }
    for (const Lib::Units::Info* unit : Lib::Each(units.GetAllUnits()))
        if (unit->type()->hero())
            EXPECT_EQ(skills.GetSkillListForHero(unit->type()->id()).size(), 2u) << unit->type()->id();
    const auto& diamonds = Table<Lib::DiamondLib>();
    for (const Lib::Diamond::Info* diamond : *diamonds.GetDiamonds())
    {
        const Lib::Diamond::Type& type = *diamond->type();
        ASSERT_EQ(diamonds.GetDiamondInfo(type.id()), diamond);
        // Only diamonds that give an ability must have an unlock level.
        if (type.effect() == Lib::Diamond::Effect::Ability)
        {
            EXPECT_GT(diamonds.GetUnlock(type.id()).second, 0);
        }
        // The target is a unit id or a building type depending on isUnit, so the same number is
        // looked up in different tables.
        EXPECT_TRUE(type.isUnit() ? units.GetUnitType(type.targetId()) != nullptr
                                  : buildings.GetBuildingType(type.targetId()) != nullptr);
    }
    // The key of a charge is a boost id, while its buildingId names a building type.
    for (const auto& [id, charge] : Table<Lib::TrapLib>().GetCharges())
    {
        EXPECT_TRUE(Table<Lib::BoostLib>().GetBoostTemplateByBoost(id)) << id;
        EXPECT_TRUE(buildings.GetBuildingType(charge->buildingId)) << id;
    }
    for (const Lib::Units::Info* unit : *units.GetAllUnits())
    {
        const int bullet = unit->type()->stats()->bulletId();
        // A bullet id of 0 means the unit has none, so only other ids must be found.
        EXPECT_TRUE(bullet == 0 || Table<Lib::BulletLib>().GetBullet(unsigned(bullet))) << unit->type()->id();
    }
    // Lookups that miss can leave a line in the log, so a clear log shows more than the answers
    // alone: nothing above was reported as unknown.
    EXPECT_EQ(log.Count("ASSERT"), 0);
    EXPECT_EQ(log.Count("No such"), 0);
}

TEST_F(SampleDataTest, UnknownIdsAnswerWithNothingAndOneLine)
{
    const auto& units = Table<Lib::UnitLib>();
    const auto& buildings = Table<Lib::BuildingLib>();
    const auto& skills = Table<Lib::HeroSkillLib>();
    const auto& spells = Table<Lib::SpellLib>();
    const auto& diamonds = Table<Lib::DiamondLib>();
    // Rows cover ids that do not exist and levels just outside the range, such as 0. Unit 65537 is
    // 65536 + 1, so an id cut to 16 bits would wrongly find unit 1.
    const struct
    {
        const char* name;
        // Runs in the loop below and not while the table is built, so its log lines can be counted
        // for its own row.
        std::function<bool()> isNothing;
        const char* report; // null: none
    } cases[] = {
        {"unit", [&] { return !units.GetUnitLevel(65537, 1); }, "No such unit type id 65537"},
        {"unit level 0", [&] { return !units.GetUnitLevel(1, 0); }, nullptr},
        {"unit level", [&] { return !units.GetUnitLevel(1, 99); }, nullptr},
        {"building", [&] { return !buildings.GetNearestBuildingLevel(999, 1); }, "No such building type id 999"},
        {"building level 0", [&] { return !buildings.GetBuildingLevel(1, 0); }, nullptr},
        {"building level", [&] { return !buildings.GetBuildingCosts(1, 99); }, nullptr},
        {"cost", [&] { return !buildings.GetBuildingSelectableCost(2, 1, 1); }, nullptr},
        {"resource", [&] { return buildings.GetStorageBuildingType(99) == -1; }, nullptr},
        {"stun level 0", [&] { return buildings.GetStunDurtion(22, 0) == -1; }, nullptr},
        {"stun level", [&] { return buildings.GetStunDurtion(22, 4) == -1; }, nullptr},
        {"stun", [&] { return buildings.GetStunDurtion(1, 1) == -1; }, nullptr},
        {"skill", [&] { return skills.GetMaxSkillLevel(999) == 0; }, "no flat data for skill 999"},
        {"skill level 0", [&] { return !skills.GetSkillLevel(1, 0); }, "no flat data levels for skill 1 level 0"},
        {"skill level", [&] { return !skills.GetSkillLevel(1, 4); }, "no flat data levels for skill 1 level 4"},
        {"hero", [&] { return skills.GetSkillListForHero(999).empty(); }, nullptr},
        {"spell 0", [&] { return !spells.GetSpellInfo(0); }, "SpellId(0) should be > 0"},
        {"spell", [&] { return !spells.GetSpellLevel(99, 1); }, nullptr},
        {"spell level 0", [&] { return !spells.GetSpellLevel(1, 0); }, "Level(0) should be > 0"},
        {"diamond 0", [&] { return !diamonds.GetDiamondInfo(0); }, "typeId(0) should be > 0"},
        {"diamond", [&] { return diamonds.GetUnlock(99).first == -1; }, "GetUnlock 99: bad type"},
        {"ability", [&] { return diamonds.GetAbilityId(1) == -1; }, nullptr},
    };
    for (const auto& one : cases)
    {
        const auto countLines = [this] { return log.Count("ASSERT") + log.Count("No such"); };
        // The log grows from row to row, so the lines are compared with the count before the call.
        const int lines = countLines();
        EXPECT_TRUE(one.isNothing()) << one.name;
        EXPECT_EQ(countLines(), lines + (one.report ? 1 : 0)) << one.name;
        // This counts over the whole log, so a report text may be caused by one row only. A new
        // row needs a text of its own.
        EXPECT_TRUE(!one.report || log.Count(one.report) == 1) << one.name;
    }
}

TEST_F(SampleDataTest, AbilitiesShowOnUnits)
{
    // Unit 2 carries diamond 3 and other units none. The view is registered while this object
    // lives and cleared when it goes.
    struct Player final : Lib::PlayerView
    {
        Player() { Lib::SetPlayerView(this); }
        ~Player() override { Lib::SetPlayerView(nullptr); }
        int GetUnitLevel(int) const override { return 4; }
        int GetAbilityDiamond(int unitId) const override { return unitId == 2 ? 3 : -1; }
        int GetDiamondLevel(int) const override { return diamondLevel; }
        int diamondLevel = 0;
    } player;
    const auto& skills = Table<Lib::HeroSkillLib>();
    // Without a level the player's unit level counts, here 4; the next call passes 3 and gets no
    // icon.
    EXPECT_TRUE(skills.HasSkillIcon(4)) << "a guard of level 4";
    EXPECT_FALSE(skills.HasSkillIcon(4, 3));
    // Compares addresses: for a unit without a diamond both calls must return the very same
    // visual, the one with diamondId -1.
    EXPECT_EQ(&skills.GetAbilityVisualForUnit(1, 0), &skills.GetAbilityVisualForUnit(1, 1));
    EXPECT_EQ(skills.GetAbilityVisualForUnit(1, 1).diamondId, -1);
    EXPECT_EQ(skills.GetUnitSkin(2), 0);
    // The diamond level is asked for at each call, so the skin changes from 0 to 1 without a new
    // load.
    player.diamondLevel = 1;
    EXPECT_EQ(skills.GetUnitSkin(2), 1);
}

TEST_F(SampleDataTest, RequirementsAreThere)
{
    // No player view is installed by this test, and the requirement must then be unmet without an
    // ASSERT line.
    EXPECT_FALSE(Table<Lib::ArmyLib>().GetSecondArmyRequirement().MeetsRequirements());
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST(SpellDamage, IsThatOfAllHits)
{
    // Damage is 30 times the hits: 5 / 1 gives 5 hits and 150, while 1 / 0.3 is cut down to 3 hits
    // and 90. A duration of 0 still hits once. An interval of 0.01 is reported but used, for 100
    // hits; an interval of 0 is reported and gives 20 hits, or 600.
    const struct
    {
        float duration;
        float interval;
        int damage;
        int reports;
    } cases[] = {{5, 1, 150, 0}, {1, 0.3f, 90, 0}, {0, 1, 30, 0}, {1, 0.01f, 3000, 1}, {1, 0, 600, 1}};
    for (const auto& one : cases)
    {
        // A new capture for each row lets the reports be counted from zero.
        LogCapture log;
        // The level read below points into this builder's buffer, so the builder has to outlive
        // the call.
        flatbuffers::FlatBufferBuilder builder;
        Lib::Spell::LevelBuilder level(builder);
        level.add_damage(30);
        level.add_duration(one.duration);
        level.add_repeatInterval(one.interval);
        builder.Finish(level.Finish());
        EXPECT_EQ(Lib::GetOverallSpellDamage(flatbuffers::GetRoot<Lib::Spell::Level>(builder.GetBufferPointer())),
                  one.damage);
        EXPECT_EQ(log.Count("repeatInterval < 0.02"), one.reports) << one.interval;
    }
    // A missing level counts as no damage.
    EXPECT_EQ(Lib::GetOverallSpellDamage(nullptr), 0);
}

TEST_F(SampleDataTest, ViewsExistForWhatTheDataShow)
{
    // Id 1 is in the sample data and 60000 is not, so each pair shows both answers.
    EXPECT_TRUE(utils::GameObjectView::UnitViewCanBeCreated(1));
    EXPECT_FALSE(utils::GameObjectView::UnitViewCanBeCreated(60000));
    EXPECT_TRUE(utils::GameObjectView::BuildingViewCanBeCreated(1));
    EXPECT_FALSE(utils::GameObjectView::BuildingViewCanBeCreated(60000));
}
