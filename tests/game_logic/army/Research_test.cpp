#include "engine/files/Files.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/army/ResearchManager.h"
#include "game_logic/army/SpellManager.h"
#include "game_logic/army/UnitManager.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/TemporaryFolder.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

namespace
{
using Type = ActiveBoostInfo::Type;
using Target = ActiveBoostInfo::TargetType;

constexpr int c_cheapResearch = 3; // 0.8
constexpr int c_quickResearch = 5; // 0.75
constexpr Lib::BoostKinds c_kinds;

int IdOf(int typeId)
{
    return Buildings().GetBuildingServerId(typeId);
}

void Rich(server::Turn& turn)
{
    turn.player.resources[c_gold] = 100'000;
}
} // namespace

TEST(Units, AnswerForThePlayersLevelsAndBarracks)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        server::Building second = KeepOne(turn.player, c_barracks, 3);
        second.id = 900;
        second.level = 1;
        second.x = second.y = 3;
        turn.player.buildings.push_back(second);
        turn.player.unitLevels = {{c_fighter, 3}};
        turn.player.heroes = {{.id = c_knight, .level = 2}};
    });
    const UnitManager& units = Units();
    EXPECT_EQ(std::tuple(units.GetDPS(c_fighter), units.GetNextHitPoints(c_fighter)), std::tuple(14.f, 78));
    EXPECT_EQ(units.GetResearchCost(c_fighter), (ResourceMap{{c_gold, 80'000}}));
    EXPECT_EQ(std::pair(units.GetHireTime(c_fighter, true), units.GetHireTime(c_archer, true)), std::pair(10, 25));
    EXPECT_EQ(units.GetHireTime(c_owl, false), 40) << "without a roost as with one";
    EXPECT_EQ(std::pair(units.GetLevel(c_knight), units.GetLevel(c_ranger)), std::pair(2, 1));
    EXPECT_EQ(units.GetDPS(c_ranger), 0) << "not hired";
    EXPECT_FALSE(units.IsHero(0));

    AllowComplaints();
    EXPECT_EQ(units.GetHeroLevelRequiredResource(c_knight, 99), units.GetHeroLevelRequiredResource(c_knight, 15));
    for (const auto& [id, level] : {std::pair{c_knight, 0}, {c_fighter, 1}, {999, 1}})
        EXPECT_FALSE(units.GetHeroLevelRequiredResource(id, level).HasCost()) << id;
}

TEST(Research, RunsWithItsBoostsAndEndsOnBothSides)
{
    Driver game("grown", [](server::Turn& turn) {
        Rich(turn);
        turn.player.boosts = {{1, 0, c_cheapResearch, turn.now + 600}, {2, 0, c_quickResearch, turn.now + 600}};
    });
    ResearchManager& research = *Sl::Get<ResearchManager>();
    const UnitManager& units = Units();
    const int laboratory = ResearchManager::GetForgeByUnitId(c_fighter)->GetServerId();
    EXPECT_EQ(units.GetResearchCost(c_fighter), (ResourceMap{{c_gold, 4000}}));
    EXPECT_EQ(units.GetResearchTime(c_fighter), 2700);

    research.StartUnitResearch(laboratory, c_fighter, 2, 0);
    EXPECT_EQ(game.Sent("startResearch")[0].find("useConsumable"), std::string::npos);
    EXPECT_NEAR(research.GetTimeLeft(laboratory), 2700, 1);
    EXPECT_EQ(Held(c_gold), 96'000);

    research.StartUnitResearch(laboratory, c_archer, 2, 0); // busy
    game.Skip(2690s);
    EXPECT_EQ(research.GetResearchInfo(laboratory)->id, c_fighter);
    EXPECT_EQ(units.GetResearchCost(c_archer), (ResourceMap{{c_gold, 10'000}})) << "the boost is over";
    game.Until([&] { return units.GetLevel(c_fighter) == 2; }, 15s);
    EXPECT_TRUE(research.GetAllResearch().empty());
    EXPECT_EQ(Held(c_gold), 96'000);
}

TEST(Research, ASpellIsSpedUpAndALockedLevelRefused)
{
    Driver game("grown", [](server::Turn& turn) {
        ReadyToTrain(turn);
        turn.player.resources[c_gold] = 200'000;
    });
    ResearchManager& research = *Sl::Get<ResearchManager>();
    const int laboratory = IdOf(c_laboratory);
    research.StartSpellResearch(laboratory, c_lightning, 2, 0);
    game.Settle();
    ASSERT_EQ(research.GetResearchInfo(laboratory)->type, ResearchType::Spell);
    research.AccelerateResearch(laboratory);
    EXPECT_EQ(research.GetTimeLeft(laboratory), 0);
    game.Settle();
    EXPECT_EQ(Spells().GetSpellLevel(c_lightning), 2);

    research.StartSpellResearch(laboratory, c_lightning, 3, 0); // needs a higher laboratory
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(research.GetResearchInfo(laboratory), nullptr);
    EXPECT_EQ(Held(c_gold), 175'000);
}

TEST(Boosts, AreBoughtAddUpAndEnd)
{
    constexpr int cheapBuilding = 2; // 0.8 for a day, 150 rubies
    constexpr int sand = 26;
    Driver game("grown", [](server::Turn& turn) { turn.player.resources[c_premium] = 200; });
    BoostManager& boosts = Boosts();
    EXPECT_EQ(boosts.GetBoostedConstructionPercent(), 100);
    boosts.BoostBuy(cheapBuilding);
    boosts.BoostBuy(c_cheapResearch); // can't be paid
    boosts.BoostBuy(1011);            // a perk's
    game.Settle();
    EXPECT_EQ(Held(c_premium), 50);
    EXPECT_EQ(game.Record().boosts.size(), 1u);
    EXPECT_TRUE(boosts.IsBoosted(cheapBuilding));
    EXPECT_EQ(std::pair(boosts.GetBoostedConstructionPercent(), boosts.GetBoostedResearchPercent()),
              std::pair(80, 100));

    bool boostable = true;
    EXPECT_EQ(boosts.GetBoostedConstructionCost(CostPair{sand, 5}, boostable), (ResourceMap{{sand, 5}}));
    EXPECT_FALSE(boostable);
    EXPECT_EQ(boosts.GetBoostedConstructionCost(CostPair{c_gold, 1000}), (ResourceMap{{c_gold, 800}}));
    EXPECT_EQ(BoostManager::GetBoostAmount({1011, 999, 7}), 51);

    game.Skip(24h);
    EXPECT_FALSE(boosts.IsBoosted(cheapBuilding));
    EXPECT_EQ(boosts.GetBoostedConstructionPercent(), 100);
}

TEST(Boosts, ThoseOfATargetAreAskedForOnceAndSifted)
{
    Driver game("grown");
    BoostManager& boosts = Boosts();
    const auto boost = [](int id, uint32_t flags, const char* value) {
        return '"' + std::to_string(id) + R"(":{"flags":)" + std::to_string(int32_t(flags)) + R"(,"value":)" + value +
               "}";
    };
    game.server.SetAnswer("boost_getBoostsForUnit", R"({"unitTypeId":1,"boosts":{)" + boost(1, c_kinds.attack, "1.5") +
                                                        "," + boost(2, c_kinds.attack | c_kinds.building, "0.8") + "," +
                                                        boost(3, c_kinds.health, "1.0001") + "," +
                                                        boost(4, c_kinds.health, "null") + "}}");
    Heard arrivals(boosts.GetUnitBoostsConnectable());
    EXPECT_EQ(boosts.RequestUnitBoosts(c_fighter), nullptr);
    game.Settle();
    const auto list = boosts.RequestUnitBoosts(c_fighter);
    ASSERT_EQ(list->size(), 2u);
    EXPECT_EQ(BoostManager::GetBoostValue(list->at(0), c_fighter, 1, 0), 4);
    EXPECT_FLOAT_EQ(BoostManager::GetBoostValue(list->at(1), c_fighter, 1, 0), 20);
    EXPECT_EQ(game.Sent("boost_getBoostsForUnit").size(), 1u);
    EXPECT_EQ(arrivals.count, 1);

    // A moved building is asked about anew, the others aren't.
    boosts.RequestBuildingBoosts(IdOf(c_castle));
    boosts.RequestBuildingBoosts(IdOf(c_tavern));
    game.Settle();
    boosts.OnBuildingChanged(Buildings().GetBuildingsOfType(c_castle)[0]);
    EXPECT_EQ(boosts.RequestBuildingBoosts(IdOf(c_castle)), nullptr);
    EXPECT_NE(boosts.RequestBuildingBoosts(IdOf(c_tavern)), nullptr);
}

TEST(Boosts, FlagsSayWhatIsChangedAndForWhichBuildings)
{
    using Lib::Buildings::Class;
    const uint32_t attackOfBuildings = c_kinds.attack | c_kinds.building;
    EXPECT_EQ(BoostManager::ParseBoostFlags(c_kinds.custom | c_kinds.health, Target::Unit), Type::Other);
    EXPECT_EQ(BoostManager::ParseBoostFlags(c_kinds.health | c_kinds.attack, Target::Unit), Type::Health);
    EXPECT_EQ(BoostManager::ParseBoostFlags(attackOfBuildings, Target::Building), Type::Attack);
    EXPECT_EQ(BoostManager::ParseBoostFlags(c_kinds.attack, Target::Building), Type::Resistance);
    EXPECT_EQ(BoostManager::ParseBoostFlags(c_kinds.building, Target::Building), Type::Other);

    const std::tuple<uint32_t, Class, Class> cases[] = {
        {c_kinds.buildingDefense | c_kinds.buildingWall, Class::Turret, Class::Wall},
        {c_kinds.buildingStorage, Class::Townhall, Class::Turret},
        {c_kinds.buildingTrap, Class::Trap, Class::Wall},
        {c_kinds.buildingNoTrap, Class::Wall, Class::Trap}};
    for (const auto& [flags, boosted, other] : cases)
    {
        EXPECT_TRUE(BoostManager::CheckBoostBuilding(flags | c_kinds.building, boosted));
        EXPECT_FALSE(BoostManager::CheckBoostBuilding(flags | c_kinds.building, other));
        EXPECT_FALSE(BoostManager::CheckBoostBuilding(flags, boosted));
    }
}

TEST(Boosts, OnATrapCountWithItsCharge)
{
    Driver game("grown");
    constexpr int bombTrap = 21, bomb3 = 203; // 18 damage at level 2; the charge makes it 1.7 times that
    const ActiveBoostInfo boost{.value = 1.2f, .type = Type::Attack, .targetType = Target::Building};
    EXPECT_NEAR(BoostManager::GetBoostValue(boost, bombTrap, 2, 0), 3.6, 0.01);
    EXPECT_NEAR(BoostManager::GetBoostValue(boost, bombTrap, 2, bomb3), 6.12, 0.01);
    EXPECT_EQ(BoostManager::GetBoostValue(boost, c_tower, 2, bomb3), BoostManager::GetBoostValue(boost, c_tower, 2, 0));
}

TEST(Prototypes, StandInOnlyForAUnitWhosePicturesAreMissing)
{
    using namespace Lib::Units;
    flatbuffers::FlatBufferBuilder builder;
    const auto unit = [&](uint16_t id, const char* asset, uint16_t prototype) {
        return CreateInfo(builder, CreateTypeDirect(builder, id, asset, prototype));
    };
    std::vector units{unit(1, "plain", 0), unit(2, "drawn", 1), unit(3, "undrawn", 1)};
    builder.Finish(CreateUnitsDirect(builder, &units));
    TemporaryFolder folder;
    folder.write("flat/units.fl", {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()});
    folder.write("drawn_128x128.png", "");
    engine::files::setSearchPaths({folder.path()});
    Lib::Loc::Register(std::make_shared<Lib::UnitLib>());

    UnitManager manager;
    EXPECT_EQ(manager.GetPrototypeAssetIfNeeded(1), "plain");
    EXPECT_EQ(manager.GetPrototypeAssetIfNeeded(2), "drawn");
    EXPECT_EQ(manager.GetPrototypeAssetIfNeeded(3), "plain");

    folder.write("undrawn_128x128.png", "");
    engine::files::purgeLookups();
    manager.Reset();
    EXPECT_EQ(manager.GetPrototypeAssetIfNeeded(3), "undrawn");
    Lib::Loc::Register<Lib::UnitLib>(nullptr);
    engine::files::setSearchPaths({});
}
