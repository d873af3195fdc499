/*
 * Loads small documents through the fixture and checks how the battle tables read them, from
 * animation layers and bullets to the prices of citadel battles. Much of it is about entries that
 * are incomplete, misspelt or repeated: some fall away, some take defaults, and some leave a
 * report in the log, which the tests count.
 */
#include "common/utils/JsonHelper.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "game_logic/gamelib/battle/BattleEffectLib.h"
#include "game_logic/gamelib/battle/BulletLib.h"
#include "tests/game_logic/gamelib/LibFixture.h"

#include "schemas/buildings_generated.h"

#include <rapidjson/document.h>

using BattleTablesTest = LibTest;
using Lib::BoostScope;

TEST_F(BattleTablesTest, LayersAreReadInOrder)
{
    LayeredRSXAnimationSteps steps;
    ReadLayeredRSXAnimationFromJson(
        JsonHelper::FromString(Json("{'count': 3, 'first': {'a': {'rsx': 'm@c', 'loop': 1, 'position': 'ground'},"
                                    "'b': {'rsx': 'same', 'position': 'Ground', 'zOffset': 2}},"
                                    "'second': {'a': {'particle': [{'plist': 'p', 'isFree': 0}, 'q']}}}")),
        steps);
    // 'count' is no object and makes no step, which leaves 'first' and 'second'.
    ASSERT_EQ(steps.size(), 2u);
    ASSERT_EQ(steps[0].size(), 2u);
    EXPECT_EQ(steps[0][0].animation.link.ToString(), "m@c");
    EXPECT_TRUE(steps[0][0].animation.loop);
    EXPECT_EQ(steps[0][0].position, LayeredRSXAnimationData::Position::Ground);
    // A link without '@' names both of its halves, so 'same' becomes same@same.
    EXPECT_EQ(steps[0][1].animation.link.ToString(), "same@same");
    EXPECT_FALSE(steps[0][1].animation.loop);
    EXPECT_EQ(steps[0][1].position, LayeredRSXAnimationData::Position::Top) << "names are spelled as they are";
    const auto& particles = steps[1][0].particles;
    ASSERT_EQ(particles.size(), 2u);
    EXPECT_FALSE(particles[0].isFree);
    EXPECT_EQ(particles[1].plist, "q");
    EXPECT_TRUE(particles[1].isFree);
}

TEST_F(BattleTablesTest, BulletsAreKeptByTheLowBitsOfTheirId)
{
    // Ids are cut to 16 bits. 65541 is 65536 + 5, so 'b' falls on the place of 'a', and the first
    // one keeps it. The last entry has an id but no key and is left out, so two bullets remain.
    ASSERT_TRUE(Load("", "'bullet': [{'id': 5, 'key': 'a', 'trajectory': 'Vector', 'assetData': {"
                         "'Launch': {'id': 0, 'anim': {'s': {'l': {'rsx': 'm@c'}}}},"
                         "'Bang': [{'id': 1}, {'id': 1, 'curve': 2.5, 'anim': {'s': {}}}, {'curve': 1}]}},"
                         "{'id': 65541, 'key': 'b'}, {'id': 4464, 'key': 'c', 'trajectory': 'jet'}, {'id': 7}]"));
    const auto& bullets = Table<Lib::BulletLib>();
    EXPECT_EQ(bullets.GetBullets().size(), 2u);
    const Lib::Bullet& first = *bullets.GetBullet(5);
    EXPECT_EQ(first.key, "a");
    EXPECT_EQ(first.trajectory, Lib::Bullet::Trajectory::None);
    EXPECT_EQ(first.assetData.launch.at(0).anim.size(), 1u);
    // Of the two entries with id 1 the later one stands, with its curve of 2.5, and the entry
    // without an id is dropped.
    EXPECT_EQ(first.assetData.hit.size(), 1u);
    EXPECT_EQ(first.assetData.hit.at(1).curve, 2.5f);
    // 70000 is 65536 + 4464, so the lookup cuts its id in the same way and finds 'c'.
    EXPECT_EQ(bullets.GetBullet(70000)->trajectory, Lib::Bullet::Trajectory::Jet);
    EXPECT_EQ(bullets.GetBulletByAsset("c")->id, 4464);
    EXPECT_FALSE(bullets.GetBulletByAsset("b"));
}

TEST_F(BattleTablesTest, EffectsChangeLooks)
{
    ASSERT_TRUE(Load("", "'effectView': [{'id': 7, 'scale': 0},"
                         "{'id': 8, 'color': '#ff8000', 'targetType': 'Wall', 'animation': {}, 'position': 'position',"
                         "'link': {'s': {'l': {'rsx': 'm@c'}}}, 'rsxAction': {'g': {'x': {'link': 'm@c', 'loop': 1}}}},"
                         "{'id': 8, 'targetType': 'unit', 'skin': 2, 'emitter': {'particle': 'p', 'loop': 0}},"
                         "{'scale': 3}]"));
    const auto& effects = Table<Lib::BattleEffectLib>();
    // An unknown id gets a white default effect, while an effect that was read without a colour is
    // black.
    EXPECT_EQ(effects.GetEffect(1).color, engine::Color3B::White);
    EXPECT_FALSE(effects.HasEffect(1));
    EXPECT_EQ(effects.GetEffect(7).color, engine::Color3B::Black);
    EXPECT_EQ(effects.GetEffect(7).scale, 1);
    EXPECT_EQ(effects.GetEffect(7).targetClass, Lib::Buildings::Class::Other);

    // The second element with id 8 replaces the view data of the first as a whole. The link, the
    // rsx actions and the position marker of the first stay, even though the second names none.
    const ViewEffects& twice = effects.GetEffect(8);
    EXPECT_EQ(twice.color, engine::Color3B::Black) << "the second element names none";
    EXPECT_TRUE(twice.targetsUnits);
    EXPECT_EQ(twice.skin, 2);
    EXPECT_FALSE(effects.HasRsxEffect(8));
    EXPECT_TRUE(effects.HasLinkEffect(8));
    EXPECT_TRUE(effects.NeedPositionMarkerForEffect(8));
    ASSERT_EQ(effects.GetRsxActons(8).size(), 1u);
    EXPECT_TRUE(effects.GetRsxActons(8)[0][0].loop);
    EXPECT_TRUE(effects.GetEmitterEffect(8).isParticle);
    EXPECT_FALSE(effects.GetEmitterEffect(8).looped);
    EXPECT_FALSE(effects.HasEmitterEffect(7));
}

TEST_F(BattleTablesTest, BoostTemplatesNameKinds)
{
    constexpr uint32_t c_custom = 1u << 27;
    // The two named unit kinds give 320, which is 256 + 64. Wall and moat together give bit 16
    // alone, which the battle data doesn't carry, and neither does it carry the custom bit. A
    // customValue of 5000 loses its 4096 and leaves 904. With 'custom' at 2 nothing is set.
    const struct
    {
        const char* json;
        uint32_t mask;
        int32_t data;
    } cases[] = {
        {"'kindUnit': ['UNIT_RANGED', 'UNIT_HERO']", 320, 320},
        {"'kindBuilding': ['BUILDING_WALL', 'BUILDING_MOAT']", 1u << 16, 0},
        {"'custom': 1, 'kindCustom': ['UNIT_MELEE'], 'customValue': 128", c_custom + 256, 256},
        {"'custom': 1, 'customValue': 5000", c_custom + 904, 904},
        {"'custom': 2, 'customValue': 5000", 0, 0},
    };
    for (const auto& one : cases)
    {
        ASSERT_TRUE(Load("", std::string("'boostTemplate': [{'id': 3, 'scope': 'battle', ") + one.json +
                                 "}], 'boost': [{'id': 9, 'templateId': 3}]"));
        const auto& boosts = Table<Lib::BoostLib>();
        EXPECT_EQ(boosts.GetBoostTemplateByBoost(9)->kindMask, one.mask) << one.json;
        EXPECT_EQ(boosts.GetScopeBoostData(boosts.GetBoost(9), BoostScope::Battle), one.data) << one.json;
        // -1 says that the boost has no such scope, unlike the 0 of a battle boost without data.
        EXPECT_EQ(boosts.GetScopeBoostData(boosts.GetBoost(9), BoostScope::BuildCost), -1);
    }
}

TEST_F(BattleTablesTest, Boosts)
{
    // The last boost has no id and isn't kept. Boost 5 costs a plain resource where starmoney is
    // expected, so it is kept with a cost of 0 and a report.
    ASSERT_TRUE(Load("'costBoostResources': [0, -1, 3, 3]",
                     "'boostTemplate': [{'id': 1, 'scope': 'buildTime'}, {'id': 2, 'scope': 'buildtime'}],"
                     "'boost': [{'id': 4, 'templateId': 1, 'cost': {'starmoney': 30}, 'usageType': 'limitCounter'},"
                     "{'id': 5, 'templateId': 2, 'cost': {'resource': {'id': 1, 'amount': 5}}}, {'templateId': 1}]"));
    auto& boosts = Table<Lib::BoostLib>();
    EXPECT_EQ(boosts.GetBoosts().size(), 2u);
    EXPECT_EQ(boosts.GetBoost(4)->cost, 30);
    EXPECT_TRUE(boosts.GetBoost(4)->limitCounter);
    EXPECT_EQ(boosts.GetBoost(4)->modifierValue, 1);
    EXPECT_EQ(boosts.GetBoost(5)->cost, 0);
    EXPECT_EQ(log.Count("boost 5 should have starmoney in cost"), 1);
    EXPECT_EQ(boosts.GetAnyBoostByScope(BoostScope::BuildTime), boosts.GetBoost(4));
    EXPECT_FALSE(boosts.GetAnyBoostByScope(BoostScope::None));
    EXPECT_FALSE(boosts.GetAnyBoostByScope(BoostScope::BuildCost));
    EXPECT_FALSE(boosts.GetBoostTemplateByBoost(6));
    EXPECT_TRUE(boosts.IsResourceBoostable(3));
    EXPECT_FALSE(boosts.IsResourceBoostable(0));

    // Both bounds, 0.1 and 1, are allowed and pass without a report; 0.05 and 1.5 are moved to the
    // nearer bound and reported once each.
    const int reports = log.Count("ASSERT");
    for (const auto& [given, kept] : std::map<float, float>{{0.1f, 0.1f}, {0.5f, 0.5f}, {1.0f, 1.0f}})
        EXPECT_EQ(boosts.ClampHomeMuliplier(given), kept);
    EXPECT_EQ(log.Count("ASSERT"), reports);
    EXPECT_EQ(boosts.ClampHomeMuliplier(0.05f), 0.1f);
    EXPECT_EQ(boosts.ClampHomeMuliplier(1.5f), 1);
    EXPECT_EQ(log.Count("ASSERT"), reports + 2);
}

TEST_F(BattleTablesTest, ChargesCostByCastle)
{
    // The last charge repeats boostId 1. It is listed for the building but doesn't take the place
    // of the first under that id.
    ASSERT_TRUE(Load("", "'boostTrapCharge': [{'boostId': 1, 'buildingId': 9, 'tier': 3, 'cost': {'TownHallLevel': {"
                         "'default': {'resource': {'id': 1, 'amount': 10}}, '5': {'resource': {'id': 1, 'amount': 50}},"
                         "'8': {'resource': {'id': 1, 'amount': 80}}}}},"
                         "{'boostId': 2, 'buildingId': 9, 'tier': 1, 'cost': {'resource': {'id': 1, 'amount': 7}}},"
                         "{'boostId': 3, 'buildingId': 9, 'tier': 2, 'cost': {'TownHallLevel': {'5': {'resource': "
                         "{'id': 1, 'amount': 5}}}}},"
                         "{'boostId': 1, 'buildingId': 9, 'tier': 4}]"));
    const auto& traps = Table<Lib::TrapLib>();
    // The cost is that of the highest level not above the castle's: 7 takes the 50 of level 5,
    // while -1 and 3 lie below 5 and take the default.
    for (const auto& [castle, amount] : std::map<int, int>{{-1, 10}, {3, 10}, {5, 50}, {7, 50}, {8, 80}, {20, 80}})
        EXPECT_EQ(traps.GetChargeType(1)->GetCostForTHLevel(castle).at(1), amount) << castle;
    EXPECT_EQ(traps.GetChargeType(2)->GetCostForTHLevel(4).at(1), 7);
    // Charge 3 has no default, which is reported while loading; below level 5 it falls back on the
    // cost of level 5.
    EXPECT_EQ(log.Count("Charge(3) cost is empty"), 1);
    EXPECT_EQ(traps.GetChargeType(3)->GetCostForTHLevel(3).at(1), 5);

    std::string tiers;
    for (const auto& charge : *traps.GetChargesForBuilding(9))
        tiers += std::to_string(charge->tier);
    // The file has them in the order 3, 1, 2, 4; the list is sorted by tier.
    EXPECT_EQ(tiers, "1234");
    EXPECT_TRUE(traps.GetChargesForBuilding(9)->back()->GetCostForTHLevel(1).empty());
    EXPECT_EQ(log.Count("empty trap charge(1) cost"), 1);
    EXPECT_FALSE(traps.GetChargeType(4));
    EXPECT_FALSE(traps.GetChargesForBuilding(1));
}

TEST_F(BattleTablesTest, CitadelBattlesCostBySavedTime)
{
    // The interval is in minutes and the time in seconds, and a begun interval costs in full. With
    // 10 minutes, 600 seconds are one interval and 601 are two. With 2.5 minutes, or 150 seconds,
    // 360 seconds are 2.4 intervals, which cost 3 * 3 = 9.
    const struct
    {
        float interval;
        int cost;
        int seconds;
        int price;
    } cases[] = {{10, 5, 0, 0}, {10, 5, 1, 5}, {10, 5, 600, 5}, {10, 5, 601, 10}, {2.5f, 3, 300, 6}, {2.5f, 3, 360, 9}};
    for (const auto& one : cases)
    {
        ASSERT_TRUE(Load("'citadelBattleInstantCost': {'intervalDuration': " + std::to_string(one.interval) +
                         ", 'intervalCost': {'starmoney': " + std::to_string(one.cost) + "}}"));
        EXPECT_EQ(Table<Lib::CitadelLib>().GetCitadelBattleCost(one.seconds), one.price) << one.seconds;
    }
    ASSERT_TRUE(Load("'citadelBattleInstantCost': {'intervalCost': {'starmoney': 5}}",
                     "'fairPool': [{'id': 7, 'map': 'a'}, {'id': 7, 'units': [{'id': 3}]}]"));
    const auto& citadel = Table<Lib::CitadelLib>();
    // Without a duration there is no interval to count, so the price is 0 and that is reported.
    EXPECT_EQ(citadel.GetCitadelBattleCost(600), 0);
    EXPECT_EQ(log.Count("Citadel skip timer cost = 0"), 1);
    EXPECT_EQ(citadel.GetBattleInterval(), 10800);
    ASSERT_EQ(citadel.GetCitadelMissions().size(), 1u);
    // The second mission with id 7 replaces the first together with its map; a unit without an
    // amount gets -1.
    EXPECT_EQ(citadel.GetCitadelMissions().at(7).map, "");
    EXPECT_EQ(citadel.GetCitadelMissions().at(7).army[0].amount, -1);
}
