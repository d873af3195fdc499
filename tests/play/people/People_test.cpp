#include "flat/RSXFlatPlayer.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/HomeMapController.h"
#include "game_views/ObjectView/UnitViews.h"
#include "map_layers/home/HomeMapLayer.h"
#include "tests/game_logic/army/Sample.h"
#include "tests/support/driver/JavaSide.h"
#include "tests/support/driver/Screen.h"

#include "schemas/buildings_generated.h"

using engine::Vec2;
using Lib::Buildings::Class;

namespace
{
constexpr int c_peasant = 500;
constexpr int c_sheep = 509;

GameCore::Map& Village()
{
    return *Home().GetHomeMap();
}

std::vector<const GameUnit*> All(int typeId)
{
    std::vector<const GameUnit*> units;
    for (const auto& [id, unit] : Village().GetGameUnits())
        if (unit->GetTypeId() == typeId)
            units.push_back(unit.get());
    return units;
}

bool AreInCamp(int typeId)
{
    const engine::Rect camp = Village().GetBuilding(c_camp)->GetFootprint();
    return std::ranges::all_of(All(typeId), [&](const GameUnit* unit) { return camp.contains(unit->GetIsoPos()); });
}

/// Soldiers may be in wild land, on a wall, and in a camp beside its fire.
bool Trespasses(const GameUnit& unit)
{
    const Vec2& at = unit.GetIsoPos();
    const GameBuilding* building = Village().GetBuildingAtPos(int(at.x), int(at.y));
    if (!building || unit.GetTypeId() == c_owl)
        return false;
    if (unit.GetTypeId() >= c_peasant)
        return true;
    if (building->GetTypeId() == c_camp)
        return engine::Rect(building->GetIsoPos() + Vec2(1.001f, 1.001f), {1.998f, 1.998f}).contains(at);
    return !GameBuildingHelpers::BuildingHasOneOfClasses(*building, {Class::Region, Class::Wall});
}

void Watch(Driver& game, int seconds)
{
    for (int frame = 0; frame < 15 * seconds; ++frame)
    {
        Home().UpdateCitizens(1.0f / 15);
        for (const auto& [id, unit] : Village().GetGameUnits())
            if (Trespasses(*unit))
                game.Fail("unit of type " + std::to_string(unit->GetTypeId()) + " is inside a building at " +
                          std::to_string(unit->GetIsoPos().x) + ", " + std::to_string(unit->GetIsoPos().y));
    }
    game.Step();
}

/// The player gets them, as from a reward.
void Receive(UnitBreeder::Kind kind, int typeId, int count, float delay = 0)
{
    const engine::Rect portal = SaleBundleTable().GetPortalRect();
    gc()->AddUnits({kind, typeId, count, Village().GetBuilding(c_barracks)->GetServerId(), portal.x, portal.y, delay});
}
} // namespace

TEST(People, StrollAndKeepOutOfTheBuildings)
{
    Driver game("grown");
    ASSERT_EQ(All(c_sheep).size(), 1u);
    EXPECT_EQ(All(c_sheep)[0]->GetServerId(), JavaSide::IsAlwaysThere() ? 2011 : 2010); // with ads, one more came first
    EXPECT_EQ(All(508).size(), 1u);
    while (Village().GetGameUnits().size() < 100)
        Home().CreateCitizen(Village().GetGameUnits().size() % 5 ? c_peasant : c_sheep);

    std::map<int, Vec2> before;
    for (const auto& [id, unit] : Village().GetGameUnits())
    {
        EXPECT_TRUE(gc()->GetHomeMapLayer()->GetObjectView(unit.get())) << unit->GetTypeId();
        before[id] = unit->GetIsoPos();
    }
    game.Wait(3s);
    EXPECT_GT(std::ranges::count_if(Village().GetGameUnits(),
                                    [&](const auto& unit) { return unit.second->GetIsoPos() != before[unit.first]; }),
              20);
    Watch(game, 120);
    gc()->GetHomeMapLayer()->LookAtIso(Village().GetBuilding(c_camp)->GetIsoPos());
    game.Picture("crowd");

    const std::clock_t start = std::clock();
    for (int frame = 0; frame < 300; ++frame)
        Home().UpdateCitizens(1.0f / 30);
    RecordProperty("microseconds_a_frame", int((std::clock() - start) / 300));

    // Whoever gets a building put on him steps aside.
    const Vec2 place = All(c_sheep)[0]->GetIsoPos();
    Village().ModifyBuilding(Village().GetBuilding(c_castle)).SetIsoPos({std::floor(place.x), std::floor(place.y)});
    game.Step();
    for (const GameUnit* sheep : All(c_sheep))
        EXPECT_FALSE(Trespasses(*sheep));
}

TEST(People, ASheepThatIsTappedTooOftenBurstsOnce)
{
    Driver game("grown");
    const GameUnit& sheep = *All(c_sheep)[0];
    const auto isGone = [&] { return sheep.GetState() == Lib::ObjectState::Destroyed; };
    game.Uncover({int(sheep.GetIsoPos().x), int(sheep.GetIsoPos().y)});
    auto& view = game.See<SheepUnitView>();
    for (int tap = 0; tap < 40 && !isGone(); ++tap)
        game.stage.tap(view.toWorld(view.GetArea().center()));
    ASSERT_TRUE(isGone());
    const auto& player = *screen::FirstOf<RSX::FlatPlayer>(&view);
    game.Wait(1.1s);
    const float end = player.GetCurrentTime();
    game.Wait(0.2s);
    EXPECT_EQ(player.GetCurrentTime(), end);
}

TEST(People, SoldiersAgreeWithTheArmies)
{
    Driver game("grown", ReadyToTrain); // one camp, with room for 15 slots and five of a type
    ArmyManager& armies = Armies();
    const auto campState = [] { return Village().GetBuilding(c_camp)->GetState(); };
    EXPECT_EQ(campState(), Lib::ObjectState::Normal);

    // Trained ones come out of the barracks; the server's word meanwhile doesn't double them.
    for (int i = 0; i < 4; ++i)
        armies.Enqueue(1, c_fighter, false, false);
    armies.Flush();
    game.Until([] { return !All(c_fighter).empty(); });
    EXPECT_LT(All(c_fighter)[0]->GetIsoPos().distance(Village().GetBuilding(c_barracks)->GetIsoPos()), 5);
    Watch(game, 5);
    game.Skip(70s);
    armies.RequestCake();
    game.Settle();
    Watch(game, 60);
    EXPECT_EQ(All(c_fighter).size(), 4u);
    EXPECT_TRUE(AreInCamp(c_fighter));
    EXPECT_EQ(campState(), Lib::ObjectState::Working);

    // They follow their camp.
    const Vec2 place = Village().GetBuildPlace(c_camp);
    const int campId = Village().GetBuilding(c_camp)->GetServerId();
    Village().ModifyBuilding(campId).SetIsoPos(place);
    Home().MoveBuilding(campId, int(place.x), int(place.y));
    game.Settle();
    Watch(game, 60);
    EXPECT_TRUE(AreInCamp(c_fighter));

    for (int left = 3; left >= 0; --left)
    {
        armies.Remove(1, c_fighter, false);
        armies.Flush();
        game.Settle();
        EXPECT_EQ(std::ssize(All(c_fighter)), left);
    }
    EXPECT_EQ(campState(), Lib::ObjectState::Normal);
}

TEST(People, NewcomersStayOnlyWhereThereIsRoom)
{
    Driver game("grown", ReadyToTrain);
    Receive(UnitBreeder::AtPosition, c_archer, 7, 0.2f);
    // Waiting, queued or behind the portal, they are counted.
    for (int frame = 0; frame < 75; ++frame)
    {
        gc()->UnitCountChanged({});
        game.Step();
        ASSERT_TRUE(frame > 18 || All(c_archer).empty());
    }
    EXPECT_EQ(All(c_archer).size(), 7u);
    gc()->GetHomeMapLayer()->LookAtIso(All(c_archer)[0]->GetIsoPos());
    game.Picture("arrival");
    Watch(game, 100);
    EXPECT_EQ(All(c_archer).size(), 5u);
    EXPECT_TRUE(AreInCamp(c_archer));

    Receive(UnitBreeder::Added, c_guard, 3); // five slots each
    EXPECT_EQ(All(c_guard).size(), 2u);

    const Vec2 tavern = Village().GetBuilding(c_tavern)->GetFootprint().center();
    gc()->AddHero({.kind = UnitBreeder::AtPosition, .unitId = c_ranger, .count = 1, .x = 33, .y = -2});
    game.Until([] { return All(c_ranger).size() == 1; });
    Vec2 last;
    for (int second = 0; second < 100 && !All(c_ranger).empty(); ++second)
    {
        last = All(c_ranger)[0]->GetIsoPos();
        Watch(game, 1);
    }
    EXPECT_TRUE(All(c_ranger).empty());
    EXPECT_LT(last.distance(tavern), 7);
}

TEST(People, SoldiersStandBesideEachOther)
{
    Driver game("grown", ReadyToTrain);
    Receive(UnitBreeder::Added, c_archer, 5);
    Receive(UnitBreeder::Added, c_fighter, 5);
    std::set<int> cells;
    for (const int type : {c_archer, c_fighter})
        for (const GameUnit* unit : All(type))
            cells.insert(GameCore::Map::Index(unit->GetIsoPos()));
    EXPECT_EQ(cells.size(), 10u);
}

TEST(People, AreBackAfterARecovery)
{
    Driver game("grown");
    const size_t people = Village().GetGameUnits().size();
    EXPECT_GT(people, 12u);
    gc()->Recover(true);
    game.Step(2);
    game.ComeHome();
    EXPECT_EQ(Village().GetGameUnits().size(), people);
}

TEST(Traps, AreLookedAtWithTheirOverlay)
{
    Driver game("grown");
    HomeMapLayer& layer = *gc()->GetHomeMapLayer();
    layer.LookAtIso({0, 61});
    Home().SetTrapsOverlayActive(true);
    game.Wait(3s);
    int traps = 0;
    for (const auto& [id, building] : Village().GetBuildings())
    {
        if (!GameBuildingHelpers::BuildingHasClass(*building, Class::Trap))
            continue;
        ++traps;
        const Vec2 point = layer.toWorld(Isometry::PositionForIsoAt(building->GetIsoPos()));
        EXPECT_TRUE(engine::Rect({}, Driver::c_wide).contains(point));
    }
    EXPECT_GT(traps, 0);
    layer.CleanTempObjects();
    EXPECT_FALSE(Home().IsTrapsOverlayActive());
}
