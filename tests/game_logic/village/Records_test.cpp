/*
 * Checks the data around a village and its battles: cell coordinates, components of an entity,
 * building records read from JSON, battle events handed on to a map listener, the timed dropping
 * of clan units and the choice of decoration presets. The tests share no state of their own and
 * mostly drive one object through a short sequence, comparing what it returns or what callbacks
 * have collected. Where a complaint is expected, it is announced before the call that causes it.
 */
#include "battle_logic/ClanUnitsDeployer.h"
#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/gamelib/LibLocator.h"
#include "game_logic/gamelib/TrapLib.h"
#include "game_logic/village/map/MapEnviromentManager.h"
#include "haxe/hxinternal/BattleEvents.h"
#include "map_layers/MapEventsAdapter.h"
#include "tests/game_logic/village/Village.h"

TEST(Isometry, TurnsCellsIntoPointsAndBack)
{
    // Each step along x adds (32, -16) and each along y adds (-32, -16), starting from (1984,
    // 1984). Cell (30, 30) is thus at 1984 - 60 * 16 = 1024 in height.
    for (const auto& [cell, point] : {std::pair<Vec2, Vec2>{{0, 0}, {1984, 1984}},
                                      {{61, 0}, {3936, 1008}},
                                      {{0, 61}, {32, 1008}},
                                      {{61, 61}, {1984, 32}},
                                      {{30, 30}, {1984, 1024}}})
    {
        EXPECT_EQ(Isometry::PositionForIsoAt(cell), point);
        // The point of a cell is the corner of its diamond with the greatest y. The diamond
        // reaches 32 down and, at half that depth, 32 to either side, so these offsets stay just
        // inside it.
        for (const Vec2& within : {Vec2(), {0, -16}, {-30, -16}, {30, -16}, {0, -31}})
            EXPECT_EQ(Isometry::IsoPositionFor(point + within), cell);
    }
    EXPECT_EQ(Isometry::IsoPositionFor({1994, 1985}), Vec2());

    for (const auto& [direction, name] : {std::pair<Vec2, std::string>{{0, 0}, "LB"},
                                          {{1, 1}, "LB"},
                                          {{-1, 1}, "LB"},
                                          {{1, -1}, "RB"},
                                          {{-1, -1}, "LT"},
                                          {{0, -1}, "RT"}})
        EXPECT_EQ(Isometry::GetDirectionString(direction), name);
}

TEST(Entity, KeepsOneComponentForEachAspect)
{
    struct Owner;
    struct Look : ce::Component<Owner>
    {
    };
    struct Sound : ce::Component<Owner>
    {
    };
    struct Owner : ce::Entity<Owner, Look, Sound>
    {
    } owner;

    // Weak, so that it doesn't keep the first component alive and can show that adding a second
    // one of the same type frees it.
    std::weak_ptr<Look> first;
    owner.AddComponent(ce::make_component<Sound>());
    owner.AddComponent(ce::make_component<Look>());
    first = owner.ShareComponent<Look>();
    owner.AddComponent(ce::make_component<Look>());
    EXPECT_TRUE(first.expired());
    EXPECT_EQ(owner.GetComponent<Look>()->GetParent(), &owner);
    owner.EraseComponent<Look>();
    EXPECT_FALSE(owner.GetComponent<Look>());
    EXPECT_TRUE(owner.GetComponent<Sound>());

    ExpectComplaint("Use ce::make_component()");
    // Going round make_component() brings a complaint, but the component is still added.
    owner.AddComponent(std::make_shared<Look>());
    EXPECT_TRUE(owner.GetComponent<Look>());
}

TEST(BuildingInfo, IsReadWithItsRuinsAndCharges)
{
    Driver game;
    const auto& charges = *Lib::Loc::Get<Lib::TrapLib>()->GetChargesForBuilding(c_trap);
    const int charge = charges.front()->boostId;
    // The first record has both ids and is expected under 7, so "id" goes before "serverObjectId",
    // which serves when it is alone, as in the second.
    const JsonDocument answer = JsonHelper::FromString(R"({"list":[
        {"id":7,"serverObjectId":9,"typeId":21,"hitpoints":1,"inConstruction":false,"boosts":[9999,)" +
                                                       std::to_string(charge) + R"(]},
        {"serverObjectId":2,"typeId":21,"hitpoints":0,"completed":true,"inConstruction":true,"processingType":"Build"},
        {"id":5,"typeId":2,"processingType":"destroy","boosts":[)" +
                                                       std::to_string(charge) + "]}]}");
    std::vector<BuildingInfo> records;
    std::vector<int> destroyed;
    std::map<int, int> charged;
    ReadJsonProperty(records, answer, "list", &destroyed, &charged);

    ASSERT_EQ(records.size(), 3u);
    // Record 2 has no hitpoints left and so counts as destroyed, even though its processing type
    // says "Build".
    EXPECT_EQ(destroyed, (std::vector{2, 5}));
    // Traps alone are listed: 7 with the charge that the library knows, the unknown 9999 being
    // passed over, and 2 with 0 for having none. Record 5 names a charge too but is no trap.
    EXPECT_EQ(charged, (std::map<int, int>{{2, 0}, {7, charge}}));
    EXPECT_TRUE(records[0].IsCompleted());
    EXPECT_EQ(records[0].GetProcessType(), BuildingInfo::NoProcess);
    EXPECT_EQ(records[1].GetProcessType(), BuildingInfo::Destroy);
    EXPECT_FALSE(records[2].IsCompleted());
}

TEST(MapEventsAdapter, PassesABattleOnUntilItLetsGo)
{
    struct Events : Battle::IEvents
    {
        void Play(const GameObject& unit)
        {
            objectAdded.Call(unit);
            objectPositionChanged.Call(unit, {1, 1});
            startAttack.Call(unit);
            objectHpChanged.Call(unit, false);
            objectDied.Call(unit);
        }
    } events;
    Watcher watcher(std::make_shared<Map>());
    const GameUnit unit(1, 1);
    MapEventsAdapter adapter;
    adapter.Adopt(events, &watcher);
    events.Play(unit);
    EXPECT_EQ(watcher.Heard(), (Lines{"added 0", "moved 0", "attacks 0", "hurt 0", "died 0"}));

    adapter.Unadopt();
    ExpectComplaint("No mapEvents!");
    // Without a listener the adapter complains, and firing the events again must reach nobody.
    // Heard() was emptied above, so the last check covers just this part.
    adapter.Adopt(events, nullptr);
    events.Play(unit);
    EXPECT_EQ(watcher.Heard(), Lines());
}

TEST(ClanUnitsDeployer, DropsItsKindsInTurn)
{
    std::pair selected(DeployMode::Hero, 7);
    std::string dropped;
    bool room = true;
    ClanUnitsDeployer deployer(
        [&](const Vec2&, const Vec2&) {
            dropped += room ? std::to_string(selected.second) : "-";
            return room;
        },
        [&](DeployMode mode, int item) {
            // Hands back the former selection, which lets the deployer restore the player's
            // choice; the last check wants Hero 7 again.
            return std::exchange(selected, {mode, item});
        },
        {5, 5});

    deployer.Update(0.5f);
    EXPECT_EQ(dropped, "");
    deployer.Update(0.1f);
    room = false;
    deployer.Update(0.5f);
    room = true;
    deployer.Update(0.5f);
    deployer.Update(60);
    // Nothing falls at 0.5, the first unit at 0.6. The "-" is a try without room, which uses
    // nothing up: the next one drops 2. The long update then empties the rest in turn, 3 running
    // out first and 2 next, until 1 is left alone.
    EXPECT_EQ(dropped, "1-23123123123123121212121211");
    EXPECT_EQ(selected, std::pair(DeployMode::Hero, 7));
}

TEST(MapPresets, ComeFromTheDownloadsBeforeThePackage)
{
    using Source = MapEnviromentManager::ConfigSource;
    Driver game;
    MapEnviromentManager& decor = *Sl::Get<MapEnviromentManager>();
    const auto download = [](const std::string& key, const char* text) {
        engine::files::createFolder(engine::files::writablePath() + "_dl/lib");
        // ASSERT_TRUE needs a function without a return value, and a failure leaves just this
        // lambda, not the test.
        ASSERT_TRUE(engine::files::write(MapEnviromentManager::GetMapPresetFileName(Source::Downloaded, key), text));
    };
    download("user", R"({"key":"user","decor":[{"x":1,"y":2,"typeId":1},{"x":3,"typeId":99},{"x":4,"typeId":4}]})");
    download("lost", R"({"key":"other","decor":[{"typeId":1}]})");
    download("npc", "");

    std::vector<Vec2> placed;
    decor.EnumerateDecorsForMap(
        MapEnviromentManager::GetPvpMapId(), 5, [&](float x, float y, const auto&) { placed.emplace_back(x, y); },
        [](float, float, int width, int) { return width == 1; });
    EXPECT_EQ(placed, std::vector{Vec2(1, 2)});

    // The file is named "lost" but its content says "other". Asking for the file's name gives
    // nothing, also the second time, while the decorations turn up under the key inside. No file
    // is written for "other", so that check has to follow these.
    EXPECT_TRUE(decor.GetEnviromentData("lost").empty());
    EXPECT_TRUE(decor.GetEnviromentData("lost").empty());
    EXPECT_EQ(decor.GetEnviromentData("other").size(), 1u);
    EXPECT_FALSE(decor.GetEnviromentData(MapEnviromentManager::GetMissionMapId(), 1).empty());
    EXPECT_FALSE(decor.GetEnviromentData(MapEnviromentManager::GetBastionMapId(), 9999).empty());
    // Keys with path separators or ".." give no file name, so a key can't lead into another
    // folder.
    for (const char* key : {"a/b", "..", "a\\b"})
        EXPECT_EQ(MapEnviromentManager::GetMapPresetFileName(Source::Preloaded, key), "");
}
