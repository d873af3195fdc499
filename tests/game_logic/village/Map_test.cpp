#include "game_logic/village/BuildingStateAspects.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "tests/game_logic/village/Village.h"

#include <random>

using testing::UnorderedElementsAre;

namespace
{
int Joints(const Map& map, int id)
{
    return map.GetBuildingByServerId(id)->GetStateId();
}

std::vector<Vec2> CellsOf(const GameBuildingGroup& group)
{
    std::vector<Vec2> cells;
    for (const auto& member : group.GetBuildings())
        cells.push_back(member->GetIsoPos());
    return cells;
}

/// With the ids from 1 on.
std::vector<BuildingInfo> Walls(const std::vector<Vec2>& cells)
{
    std::vector<BuildingInfo> records;
    for (const Vec2& cell : cells)
        records.push_back(Record(int(records.size()) + 1, c_wall, cell));
    return records;
}

class Maps : public testing::Test
{
    Driver m_game; // for its design data
};
} // namespace

TEST_F(Maps, EachKindOfBuildingTakesItsCells)
{
    const struct
    {
        int type;
        Vec2 cell;
        size_t occupied, forUnits, forBuildings;
    } cases[] = {
        {c_mine, {10, 10}, 9, 25, 25},  {c_mine, {0, 0}, 9, 16, 16},   {c_mine, {60, 5}, 6, 15, 15},
        {c_mine, {-1, 5}, 6, 15, 15},   {c_wall, {10, 10}, 1, 9, 1},   {c_trap, {10, 10}, 1, 0, 1},
        {c_grove, {10, 10}, 64, 0, 64}, {c_grove, {-1, 10}, 0, 0, 0},  {c_cart, {10, 10}, 4, 0, 0},
        {c_oak, {10, 10}, 0, 0, 0},     {c_mine, {1e30f, 5}, 0, 0, 0},
    };
    for (const auto& one : cases)
    {
        SCOPED_TRACE(testing::Message() << one.type << " at " << one.cell.x);
        const auto map = MakeMap({Record(1, one.type, one.cell)});
        EXPECT_EQ(map->GetOccupiedCells().size(), one.occupied);
        EXPECT_EQ(map->GetOccupiedForUnitsCells().size(), one.forUnits);
        EXPECT_EQ(map->GetOccupiedForBuildingsCells().size(), one.forBuildings);
    }

    const auto map = MakeMap({Record(1, c_wall, {0, 6}), Record(2, c_wall, {61, 4})});
    EXPECT_TRUE(map->IsCellEmpty(62, 5)) << "the next row is no neighbour";
    EXPECT_TRUE(map->IsCellEmpty(-1, 5));
}

TEST_F(Maps, PlacesAreRightByWhatTouchesThem)
{
    const auto map = MakeMap({Record(1, c_mine, {10, 10}), Record(2, c_wall, {20, 10}), Record(3, c_trap, {30, 10}),
                              Record(4, c_grove, {40, 10})});
    map->AddRemains({{10, 30}});
    const Map::Limits halves{{{20, 40, 2, 3}, {}}, {{22, 40, 2, 3}, {}}};
    const struct
    {
        const char* name;
        int type;
        Vec2 cell;
        bool correct, wellPlaced;
        Map::Limits limits = {};
    } cases[] = {
        {"a free cell between", c_mine, {14, 10}, true, true},
        {"side by side", c_mine, {13, 10}, false, false},
        {"corner to corner", c_mine, {13, 13}, false, false},
        {"beside a wall", c_mine, {21, 10}, true, true},
        {"on a wall", c_mine, {18, 8}, false, false},
        {"beside a trap", c_mine, {27, 10}, true, true},
        {"on a trap", c_mine, {30, 10}, false, false},
        {"beside a region", c_mine, {37, 10}, true, true},
        {"a wall beside a building", c_wall, {13, 10}, true, true},
        {"a trap beside a building", c_trap, {9, 9}, true, true},
        {"a wall on a wall", c_wall, {20, 10}, false, false},
        {"on remains", c_mine, {9, 29}, true, false},
        {"within a limit", c_tower, {20, 41}, true, true, halves},
        {"across two limits", c_tower, {21, 40}, false, true, halves},
        {"beyond the limits", c_tower, {23, 40}, false, false, halves},
    };
    for (const auto& one : cases)
    {
        EXPECT_EQ(map->IsCorrectPosition(Loose(one.type, one.cell).get(), nullptr, one.limits), one.correct)
            << one.name;
        EXPECT_EQ(map->IsWellPlaced(GameBuildingHelpers::GetBuildingType(one.type), int(one.cell.x), int(one.cell.y),
                                    one.limits),
                  one.wellPlaced)
            << one.name;
    }

    const GameBuilding* mine = map->GetBuildingByServerId(1);
    const GameBuilding* wall = map->GetBuildingByServerId(2);
    EXPECT_TRUE(map->IsCorrectPosition(Loose(c_mine, {11, 10}).get(), mine, {})) << "its own place is no obstacle";
    EXPECT_TRUE(map->CanSwapBuilding(Loose(c_store, {10, 10}).get(), wall, {}));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_store, {10, 10}).get(), mine, {}));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_store, {10, 10}).get(), wall, halves));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_store, {11, 10}).get(), wall, {}));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_tower, {10, 10}).get(), wall, {}));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_banner, {20, 10}).get(), mine, {}));
    EXPECT_FALSE(map->CanSwapBuilding(Loose(c_wall, {30, 10}).get(), mine, {}));
}

TEST_F(Maps, NewBuildingsGoNearTheCastle)
{
    const auto map = MakeMap({Record(1, c_castle, {28, 28})});
    const struct
    {
        int type;
        Map::Limits limits;
        Vec2 place;
    } cases[] = {
        {c_tower, {}, {29, 25}}, // the first in row order of four that are as near
        {c_wall, {}, {32, 30}},
        {c_tower, {{{5, 5, 4, 4}, {6, 5}}}, {6, 5}},
        {c_tower, {{{0, 0, 6, 6}, {0, 0}}}, {4, 4}},
        {c_tower, {{{5, 5, 4, 4}, {8, 8}}}, {7, 7}},
        {c_mine, {{{55, 55, 7, 7}, {}}}, {55, 55}},
        {c_mine, {{{56, 56, 6, 6}, {}}}, Map::c_nowhere},
        {9999, {}, Map::c_nowhere},
    };
    for (const auto& one : cases)
        EXPECT_EQ(map->GetBuildPlace(one.type, one.limits), one.place) << &one - cases;
    EXPECT_EQ(MakeMap({})->GetBuildPlace(c_tower), Map::c_nowhere);
}

TEST_F(Maps, FindsWhatIsNear)
{
    const auto map = MakeMap({Record(1, c_mine, {10, 10}), Record(2, c_wall, {13, 13}), Record(3, c_tower, {14, 10})});
    const auto inRange = [&](float radius, bool byCenter) {
        std::set<int> ids;
        for (const auto& building : map->GetBuildingsInRange({10.9f, 10.9f}, radius, byCenter))
            EXPECT_TRUE(ids.insert(building->GetServerId()).second);
        return ids;
    };
    EXPECT_EQ(inRange(3.9f, false), std::set{1});
    EXPECT_EQ(inRange(4, false), (std::set{1, 3}));
    EXPECT_EQ(inRange(4.2f, true), (std::set{1, 3}));
    map->GetBuildingByServerId(3)->SetHealth(0);
    EXPECT_EQ(inRange(5, true), (std::set{1, 2}));

    std::vector<int> neighbours;
    map->EachNeighbor({13, 10}, {1, 3}, [&](const GameBuilding* one) { neighbours.push_back(one->GetServerId()); });
    EXPECT_EQ(neighbours, (std::vector{1, 2, 3}));
    EXPECT_EQ(map->GetEmptyCell({10, 10}), Vec2(9, 9));
    EXPECT_EQ(map->GetEmptyCell({11.5f, 11.5f}), Vec2(11, 11));
    EXPECT_EQ(Map::GetTilesInRadius({5.5f, 5.5f}, 1), (std::vector<Vec2>{{4, 5}, {5, 5}, {5, 6}, {6, 5}}));
}

TEST_F(Maps, WallsJoinAndLetGo)
{
    const auto map = MakeMap({Record(1, c_wall, {9, 10}), Record(2, c_wall, {10, 11}), Record(3, c_tower, {11, 9})});
    Watcher watcher(map);
    map->AddObject(Loose(c_wall, {10, 10}, 4));
    EXPECT_THAT(watcher.Heard(), UnorderedElementsAre("added 4", "state 4", "state 1", "state 2"));
    EXPECT_EQ((std::array{Joints(*map, 4), Joints(*map, 1), Joints(*map, 2)}), (std::array{3, 8, 4}));

    map->ModifyBuilding(4).SetIsoPos({10.004f, 10});
    EXPECT_EQ(watcher.Heard(), Lines());
    map->ModifyBuilding(4).SetIsoPos({10, 12});
    EXPECT_THAT(watcher.Heard(), UnorderedElementsAre("moved 4", "state 4", "state 1", "state 2"));
    EXPECT_EQ((std::array{Joints(*map, 4), Joints(*map, 1), Joints(*map, 2)}), (std::array{4, 0, 1}));

    map->RemoveObject(Loose(c_wall, {}, 4).get());
    EXPECT_EQ(watcher.Heard(), (Lines{"state 2", "removing 4"}));
    EXPECT_EQ(Joints(*map, 2), 0);
    map->ModifyBuilding(2).SetIsoPos({15, 15});
    EXPECT_EQ(watcher.Heard(), (Lines{"moved 2", "state 2"})) << "also with the same joints";

    map->AddObjects({Loose(c_wall, {20, 20}, 5), Loose(c_wall, {21, 20}, 6)});
    EXPECT_EQ(watcher.Heard(), (Lines{"added 5", "state 5", "added 6", "state 6"}));
    EXPECT_EQ((std::array{Joints(*map, 5), Joints(*map, 6)}), (std::array{8, 2}));
    map->RemoveBuildings({map->GetBuildingByServerId(5)});
    EXPECT_EQ(Joints(*map, 6), 0);
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
}

TEST_F(Maps, WallsJoinWhereOthersStoodUntilNow)
{
    const auto map = MakeMap({Record(1, c_mine, {30, 30}), Record(2, c_wall, {20, 30}), Record(3, c_wall, {21, 30}),
                              Record(4, c_wall, {22, 30})});
    const auto joints = [&] { return std::array{Joints(*map, 2), Joints(*map, 3), Joints(*map, 4)}; };
    const auto row = GameBuildingGroup::SelectGroup(map->GetBuildingByServerId(4), map, true);
    row->SetIsoPos({18, 30}); // the last wall comes where the first still stands
    row->Move();
    EXPECT_EQ(joints(), (std::array{8, 10, 2}));

    for (const int id : {2, 3, 4, 1}) // the mine makes way last
        map->ModifyBuilding(id).SetIsoPos({id > 1 ? float(28 + id) : 40.0f, 30});
    EXPECT_EQ(joints(), (std::array{8, 10, 2}));

    // And the same when it doesn't move, but goes.
    map->ModifyBuilding(1).SetIsoPos({20, 20});
    for (const int id : {2, 3, 4})
        map->ModifyBuilding(id).SetIsoPos({float(18 + id), 20});
    map->UpdateBuildings({Record(2, c_wall, {20, 20}), Record(3, c_wall, {21, 20}), Record(4, c_wall, {22, 20})},
                         false);
    EXPECT_EQ(joints(), (std::array{8, 10, 2}));
}

TEST_F(Maps, FollowsAListOfRecords)
{
    const auto map = MakeMap({Record(1, c_mine, {10, 10}), Record(2, c_tower, {20, 10}), Record(3, c_grove, {3, 30})});
    Watcher watcher(map);
    map->UpdateBuildings({Record(4, c_hut, {30, 10}), Record(1, c_mine, {10, 15}), Record(3, c_grove, {3, 30})}, false);
    EXPECT_EQ(watcher.Heard(),
              (Lines{"moved 1", "state 1", "removing 2", "removed", "state 3", "grid", "added 4", "state 4"}));
    EXPECT_TRUE(map->IsCellEmpty(10, 10));
    EXPECT_TRUE(map->GetBuildingAtPos(12, 17)->IsBuilt());

    map->UpdateBuildings({Record(4, c_tower, {40, 40}), Record(5, 9999), Record(6, c_hut), Record(6, c_mine)}, true);
    EXPECT_EQ(map->GetBuildings().size(), 4u);
    EXPECT_EQ(map->GetBuildingByServerId(4)->GetTypeId(), c_tower) << "another building has taken the id";
    EXPECT_EQ(map->GetBuildingByServerId(6)->GetTypeId(), c_hut);
    map->AddObjects({nullptr, Loose(c_hut, {50, 50}, 6)});
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
}

TEST_F(Maps, TemporaryIdsGiveWayToTheServers)
{
    EXPECT_EQ(MakeMap({Record(1000, c_hut), Record(2000, c_hut)})->GetNextIdForRealBuilding(), 1);
    const auto map = MakeMap({Record(3, c_hut, {5, 5}), Record(17, c_hut, {10, 5}), Record(1500, c_hut, {15, 5})});
    EXPECT_EQ(map->GetNextIdForRealBuilding(), 18);

    Watcher watcher(map);
    map->ReplaceBuildingServerId(3, 42);
    EXPECT_EQ(watcher.Heard(), Lines());
    EXPECT_EQ(map->GetBuildingAtPos(6, 6)->GetBuildingInfo().GetId(), 42);
    EXPECT_FALSE(map->GetBuildingByServerId(3));

    ExpectComplaint("Not inserted building!");
    map->ReplaceBuildingServerId(42, 17);
    EXPECT_EQ(watcher.Heard(), Lines{"removing 42"});
    EXPECT_EQ(map->GetOccupiedCells().size(), 8u);
    EXPECT_EQ(map->GetBuildingByServerId(17)->GetIsoPos(), Vec2(10, 5));
}

TEST_F(Maps, CopiesAndUnitsLiveOnTheirOwn)
{
    const auto map = MakeMap(Walls({{5, 5}, {6, 5}}));
    Watcher watcher(map);
    for (const int id : {2000, 2001, 2002})
    {
        auto unit = std::make_shared<GameUnit>(id == 2002 ? 501 : 500, 1);
        unit->SetServerId(id);
        map->AddObject(unit);
    }
    const auto count = [&](bool buildingsOnly) {
        int objects = 1;
        for (const auto walk = map->GetObjectIterator(buildingsOnly); walk->Next();)
            objects += walk->GetElement() != nullptr;
        return objects;
    };
    EXPECT_EQ(count(true), 2);
    EXPECT_EQ(count(false), 5);

    Map copy(*map);
    copy.SetMapState(Map::State::Home);
    watcher.Heard();
    copy.ModifyBuilding(2).SetIsoPos({5, 6});
    copy.ClearUnits();
    EXPECT_EQ(watcher.Heard(), Lines());
    EXPECT_EQ((std::array{Joints(copy, 1), Joints(*map, 1)}), (std::array{1, 8}));

    map->ModifyUnit(map->GetUnitByType(501)).SetIsoPos({9, 9});
    EXPECT_EQ(watcher.Heard(), Lines{"moved 2002"});
    map->RemoveUnitsByType(500);
    EXPECT_EQ(map->GetGameUnits().size(), 1u);
    map->Clear();
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
    EXPECT_TRUE(map->GetOccupiedCells().empty());
    ExpectComplaint("Building not found");
    ExpectComplaint("No object in editor!");
    map->ModifyBuilding(1).BeginUpgrade();
}

TEST_F(Maps, GiftsLieWhereNoBuildingStands)
{
    constexpr auto gift = Map::Remains::Type::DailyGift;
    std::vector<Vec2> cells;
    for (int y = 3; y < 59; ++y)
        for (int x = 3; x < 59; ++x)
            if (x != 20 || y != 30)
                cells.emplace_back(float(x), float(y));
    const auto map = MakeMap(Walls(cells));
    map->AddRemains({{62.5f, 10}});
    EXPECT_EQ(map->GetRemainsAtPos(61, 10, 2), &map->GetRemains()[0]);

    Watcher watcher(map);
    map->AddObjectsRandom(3, gift);
    EXPECT_EQ(watcher.Heard(), Lines{"remains"});
    ASSERT_EQ(map->GetRemains().size(), 4u);
    EXPECT_EQ(Vec2(map->GetRemains()[3].x, map->GetRemains()[3].y), Vec2(20, 30));
    EXPECT_EQ(map->GetRemains()[3].amount, 3);

    map->ModifyBuilding(1).SetIsoPos({20, 30});
    map->AddObjectsRandom(1, gift);
    ASSERT_EQ(map->GetRemains().size(), 2u);
    EXPECT_EQ(Vec2(map->GetRemains()[1].x, map->GetRemains()[1].y), Vec2(3, 3));

    map->AddObject(Loose(c_wall, {3, 3}, 9000));
    map->AddObjectsRandom(5, gift);
    EXPECT_EQ(map->GetRemains().size(), 2u) << "a full village takes no more";
    map->AddObjectsRandom(0, gift);
    EXPECT_EQ(map->GetRemains().size(), 1u);
}

TEST_F(Maps, MovesLeaveTheCellsAsAWholeRecalculationWould)
{
    std::mt19937 chance(12);
    const auto anywhere = [&] { return Vec2(float(chance() % 68) - 4, float(chance() % 68) - 4); };
    std::vector<BuildingInfo> records;
    for (int id = 1; id <= 120; ++id)
        records.push_back(Record(id, std::array{c_mine, c_wall, c_trap, c_castle, c_hut, c_cart}[id % 6], anywhere()));
    const auto map = MakeMap(records);
    map->AddRemains({{0, 0}, {30, 30}, {31, 35}, {61, 61}});

    for (int move = 0; move < 100; ++move)
    {
        map->ModifyBuilding(int(chance() % 120) + 1).SetIsoPos(anywhere());
        const auto cells = [&] {
            return std::array{map->GetOccupiedCells(), map->GetOccupiedForUnitsCells(),
                              map->GetOccupiedForBuildingsCells()};
        };
        const auto afterMove = cells();
        map->RecalculateCells();
        ASSERT_TRUE(afterMove == cells()) << move;
    }
}

TEST_F(Maps, ALineOfWallsMovesAsOne)
{
    const auto map = MakeMap(Walls({{9, 5}, {10, 5}, {11, 5}, {12, 5}, {12, 6}, {30, 30}}));
    const auto select = [&](int id, bool preferX) {
        return GameBuildingGroup::SelectGroup(map->GetBuildingByServerId(id), map, preferX);
    };
    EXPECT_FALSE(select(6, true));
    EXPECT_FALSE(GameBuildingGroup::SelectGroup(Loose(c_tower, {9, 6}).get(), map, true));
    EXPECT_EQ(select(4, true)->GetFootprint(), engine::Rect(9, 5, 4, 1));
    EXPECT_EQ(select(4, false)->GetFootprint(), engine::Rect(12, 5, 1, 2));

    const auto group = select(2, false);
    EXPECT_EQ(CellsOf(*group), (std::vector<Vec2>{{10, 5}, {11, 5}, {12, 5}, {9, 5}}));
    EXPECT_EQ(group->GetMiddle(), Vec2(0.375f, 0.5f));
    EXPECT_FALSE(group->IsMovable());

    group->Rotate();
    EXPECT_EQ(CellsOf(*group), (std::vector<Vec2>{{10, 5}, {10, 6}, {10, 7}, {10, 4}}));
    EXPECT_EQ(group->GetFootprint(), engine::Rect(10, 4, 1, 4));
    EXPECT_EQ(group->GetBaseBuilding()->GetStateId(), 5);
    EXPECT_FALSE(group->IsXDirection());

    group->SetIsoPos({3, 20});
    group->Rotate();
    EXPECT_EQ(group->GetFootprint(), engine::Rect(3, 21, 4, 1)) << "back inside the border";
    group->SetIsoPos({40, 58});
    group->Rotate();
    EXPECT_EQ(group->GetFootprint(), engine::Rect(42, 55, 1, 4));
    EXPECT_EQ(map->GetBuildingByServerId(2)->GetIsoPos(), Vec2(10, 5));

    ASSERT_TRUE(group->IsMovable());
    map->RemoveObject(map->GetBuildingByServerId(1)); // while the finger drags
    group->Move();
    EXPECT_EQ((std::array{Joints(*map, 4), Joints(*map, 3), Joints(*map, 2), Joints(*map, 5)}),
              (std::array{1, 5, 4, 0}));
    EXPECT_FALSE(group->GetBuildingOriginal(group->GetBuildings().back().get()));
}

TEST_F(Maps, FootprintsAreClampedInsideTheBorder)
{
    Vec2 cell(60.7f, -4);
    Isometry::ClampIsoPos(cell, 3, 3);
    EXPECT_EQ(cell, Vec2(56, 3));
    Isometry::ClampIsoPos(cell, 58, 1);
    EXPECT_EQ(cell, Vec2(1, 3));
}
