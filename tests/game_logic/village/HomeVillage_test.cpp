#include "common/utils/JsonHelper.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "game_logic/economy/ShopController.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/village/BuilderDialogController.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/ResourceCollectinInfo.h"
#include "map_layers/home/HomeMapLayer.h"
#include "network/GameProtocol.h"
#include "server/rules/Stock.h"
#include "server/rules/Village.h"
#include "tests/game_logic/village/Village.h"
#include "tests/support/LogCapture.h"

namespace
{
using Row = std::tuple<int, int, Vec2, bool>; // type, level, cell, completed

Map& HomeMap()
{
    return *Home().GetHomeMap();
}

int64_t Held(int resourceId)
{
    return Resources().GetResource(resourceId);
}

/// The map, the building manager and the stock say what the server says.
void ExpectServersVillage(Driver& game, Driver::Here here = Driver::Here::current())
{
    const testing::ScopedTrace trace(here.file_name(), int(here.line()), "called here");
    server::Player player = game.Record();
    std::map<int, Row> expected;
    std::map<int, int> counts;
    for (const server::Building& one : player.buildings)
    {
        expected[one.id] = {one.typeId, one.level, Vec2(float(one.x), float(one.y)), one.completed};
        ++counts[one.typeId];
    }
    std::map<int, Row> shown;
    for (const auto& [id, one] : HomeMap().GetBuildings())
        shown[id] = {one->GetTypeId(), one->GetLevel(), one->GetIsoPos(), one->GetBuildingInfo().IsCompleted()};
    for (const int id : {Home().c_landmarkId, Home().c_rewardCartId, Home().c_crusadePortId})
        EXPECT_TRUE(shown.erase(id)) << id;
    EXPECT_EQ(shown, expected);

    for (const auto& [typeId, count] : counts)
        EXPECT_EQ(Buildings().GetBuildingsCountOfType(typeId), count) << typeId;
    EXPECT_EQ(Lib::GetPlayerView().GetCastleLevel(), server::CastleLevel(player));
    game.OnServer([&](server::Turn& turn) {
        EXPECT_EQ(Buildings().GetBuilders(), server::Builders(turn.game.data, turn.player));
        EXPECT_EQ(Buildings().GetBuildersInUse(), server::BusyBuilders(turn.game.data, turn.player));
        EXPECT_EQ(Buildings().GetMaxResource(c_resourceGold),
                  server::Capacity(turn.game.data, turn.player, c_resourceGold));
    });
    for (const int resource : {c_resourceStarMoney, c_resourceGold, c_resourceFood})
        EXPECT_EQ(Held(resource), player.resources[resource]) << resource;
}

/// Gives the id that the game has foreseen.
int Start(int typeId, Vec2 cell)
{
    const int id = HomeMap().GetNextIdForRealBuilding();
    gc()->StartBuilding(typeId, id, int(cell.x), int(cell.y), false);
    return id;
}

void AskForState(Driver& game)
{
    gc()->GetProtocol()->AddRequestToBatch("", "ping", false);
    gc()->GetProtocol()->AddStateRequest();
    game.Settle();
}

void Add(server::Turn& turn, int typeId, server::Cell cell)
{
    turn.player.buildings.push_back(
        server::FinishedBuilding(turn.game.data, server::NextBuildingId(turn.player), typeId, 1, cell, turn.now));
}

class Login : public testing::TestWithParam<const char*>
{
};
} // namespace

TEST_P(Login, ShowsTheServersVillageAgainAfterARecovery)
{
    Driver game(GetParam());
    ExpectServersVillage(game);
    for (const auto& [id, building] : HomeMap().GetBuildings())
        if (GameBuildingHelpers::GetBuildingType(*building)->editable())
            EXPECT_TRUE(HomeMap().IsCorrectPosition(building.get(), building.get(), {})) << building->GetTypeId();

    Watcher watcher(Home().GetHomeMap());
    game.OnServer([](server::Turn& turn) {
        turn.player.buildings.erase(std::ranges::find(turn.player.buildings, c_wall, &server::Building::typeId));
        Add(turn, c_lantern, {1, 1});
    });
    gc()->Recover(true);
    game.Until([] { return HomeMap().GetBuildings().empty(); });
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
    EXPECT_EQ(Home().GetHomeSceneState(), HomeMapController::HomeSceneState::Invalid);
    game.ComeHome();
    ExpectServersVillage(game);
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
    EXPECT_EQ(Home().GetHomeSceneState(), HomeMapController::HomeSceneState::Shown);
}

INSTANTIATE_TEST_SUITE_P(Players, Login, testing::Values("new", "grown", "largest"));

TEST(HomeVillage, JobsEndOnTimeWithoutAskingTheServer)
{
    Driver game("grown");
    const int tower = Start(c_tower, HomeMap().GetBuildPlace(c_tower)); // a minute
    EXPECT_EQ(Buildings().GetBuildersInUse(), 1);
    EXPECT_FALSE(Buildings().CanHaveMoreBuildings(c_tower));
    game.Settle();
    const GameBuilding* barracks = HomeMap().GetBuilding(c_barracks);
    const int level = barracks->GetLevel();
    game.Give({{c_resourceGold, 20'000}});
    Home().UpgradeBuilding(barracks, 0, false, 0);
    ExpectServersVillage(game);
    EXPECT_EQ(game.Sent("upgradeBuilding"), Lines{R"({"buildingId":)" + std::to_string(barracks->GetServerId()) + "}"});
    EXPECT_EQ(barracks->GetState(), ObjectState::Appearing);
    EXPECT_FALSE(Buildings().GetActiveBarracks().contains(barracks->GetServerId()));
    EXPECT_EQ(Buildings().GetBuildingInfoToAccelerate()->GetId(), tower);

    const size_t asked = game.Sent("getBuildings").size();
    game.Skip(55s);
    EXPECT_EQ(HomeMap().GetBuildingByServerId(tower)->GetLevel(), 0);
    game.Skip(6s);
    EXPECT_EQ(HomeMap().GetBuildingByServerId(tower)->GetLevel(), 1);
    EXPECT_EQ(HomeMap().GetBuildingByServerId(tower)->GetState(), ObjectState::Normal);
    EXPECT_EQ(Buildings().GetBuildersInUse(), 1);
    EXPECT_EQ(game.Sent("getBuildings").size(), asked);

    int accelerated = 0;
    const ScopedConnection heard = Home().GetOnAccelerateSignal().Connect([&](GameObject*) { ++accelerated; });
    gc()->AccelerateBuilding(barracks->GetServerId(), nullptr);
    ExpectServersVillage(game);
    EXPECT_EQ(barracks->GetLevel(), level + 1);
    EXPECT_EQ(accelerated, 1);
    EXPECT_TRUE(Buildings().GetActiveBarracks().contains(barracks->GetServerId()));
}

TEST(HomeVillage, ANewCastleLevelOpensMore)
{
    Driver game("beginner");
    std::vector<int> levels;
    const ScopedConnection heard =
        BuildingManager::GetCastleUpgradedSignal().Connect([&](int level) { levels.push_back(level); });
    const int64_t capacity = Buildings().GetMaxResource(c_resourceGold);
    EXPECT_EQ(Buildings().GetMaxAvailableBuildings(c_trap), 0);
    EXPECT_EQ(Buildings().GetUnlockedUnits(), std::set{1});
    EXPECT_EQ(Buildings().CanCleanRegion(Record(1, c_grove)), BuildingManager::CleanAtNextLevel);
    EXPECT_EQ(Buildings().CanCleanRegion(Record(1, c_thicket)), BuildingManager::CleanLater);

    Home().UpgradeBuilding(GameBuildingHelpers::GetCastle(), 0, false, 0);
    game.Settle();
    ASSERT_TRUE(Buildings().GetBuildingInfoToAccelerate()) << "though its first level took no time";
    game.Skip(11min);
    Home().RpcRequestBuildings();
    ExpectServersVillage(game);
    EXPECT_EQ(levels, std::vector{2});
    EXPECT_EQ(Buildings().GetMaxResource(c_resourceGold), capacity + 2000);
    EXPECT_EQ(Buildings().GetMaxAvailableBuildings(c_trap), 2);
    EXPECT_EQ(BuildingManager::GetAllBuildingUnlocks(c_castle, 2).at(c_wall).count(), 50);
    EXPECT_EQ(Buildings().CanCleanRegion(Record(1, c_grove)), BuildingManager::CleanNow);

    game.Skip(10s);
    EXPECT_EQ(game.Sent("dailyPvp_state").size(), 1u);
    EXPECT_FALSE(SaleBundles().GetBundles().empty());
    EXPECT_TRUE(Clovers().GetActiveClover());
}

TEST(HomeVillage, ACastleThatGrewInHisAbsenceBringsAsMuch)
{
    Driver game("beginner");
    Home().UpgradeBuilding(GameBuildingHelpers::GetCastle(), 0, false, 0);
    game.Settle();
    game.LeaveFor(11min);
    game.Until([] { return Buildings().GetCastleLevel() == 2; });
    game.Skip(10s);
    EXPECT_EQ(game.Sent("dailyPvp_state").size(), 1u);
    EXPECT_FALSE(SaleBundles().GetBundles().empty());
}

TEST(HomeVillage, ABuilderIsBusyAtOnceAndComesBackFromWhatIsDoneAtOnce)
{
    Driver game("grown");
    const Vec2 cell = HomeMap().GetBuildPlace(c_tower);
    gc()->StartBuilding(c_tower, HomeMap().GetNextIdForRealBuilding(), int(cell.x), int(cell.y), true);
    ExpectServersVillage(game);
    EXPECT_EQ(Buildings().GetBuildersInUse(), 0);

    Shop().UpgradeItem(HomeMap().GetBuilding(c_store)->GetServerId());
    EXPECT_EQ(Buildings().GetBuildersInUse(), 1) << "before the answer";
    ExpectServersVillage(game);
}

TEST(HomeVillage, WallsStandBeforeTheAnswerAndTakeTheServersIds)
{
    Driver game("beginner");
    Watcher watcher(Home().GetHomeMap());
    game.OnServer([](server::Turn& turn) { Add(turn, c_lantern, {15, 15}); }); // takes the id that the game foresees
    const int temporary = Start(c_wall, {35, 41});
    const GameBuilding* wall = HomeMap().GetBuildingAtPos(35, 41);
    ASSERT_TRUE(wall);
    EXPECT_EQ(wall->GetStateId(), 2);
    game.Settle();
    EXPECT_EQ(wall->GetServerId(), temporary + 1);
    AskForState(game);
    ExpectServersVillage(game);
    EXPECT_TRUE(watcher.HoldsExactlyTheMap());
}

TEST(HomeVillage, AWallOutlastsAListThatIsOlderThanItsCall)
{
    Driver game("beginner");
    gc()->RequestBuildings();
    game.Step(); // the question has left
    Start(c_wall, {35, 41});
    for (int frame = 0; frame < 5; ++frame, game.Step())
        ASSERT_TRUE(HomeMap().GetBuildingAtPos(35, 41)) << frame;
    AskForState(game);
    ExpectServersVillage(game);

    gc()->RequestBuildings();
    Start(c_wall, {36, 41}); // in one batch
    ExpectServersVillage(game);
}

TEST(HomeVillage, AnOlderAnswerUndoesNothing)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.remains = {{20, 20}};
        Add(turn, c_mine, {15, 15});
    });
    game.Skip(1h);
    const GameBuilding* mine = HomeMap().GetBuildingAtPos(15, 15);
    const GameBuilding* store = HomeMap().GetBuilding(c_store);
    ASSERT_GT(mine->GetBuildingInfo().GetVolume(), 0);
    Home().RpcRequestBuildings();
    game.Step(); // the questions have left

    const Vec2 place = gc()->GetHomeMapLayer()->AddBuildingGizmo(c_tower)->GetIsoPos();
    Home().BuildTempObject(false);
    Home().CollectResourceFromBuilding(mine->GetServerId());
    HomeMap().ModifyBuilding(mine).SetIsoPos({15, 14});
    Home().MoveBuilding(mine->GetServerId(), 15, 14);
    Shop().UpgradeItem(store->GetServerId());
    HomeMap().ClearRemains(Map::Remains::Type::Cemetery);
    Home().RpcRemainsFarm();
    for (int frame = 0; frame < 5; ++frame, game.Step())
    {
        SCOPED_TRACE(frame);
        ASSERT_TRUE(HomeMap().GetBuildingAtPos(int(place.x), int(place.y)));
        EXPECT_EQ(mine->GetIsoPos(), Vec2(15, 14));
        EXPECT_EQ(mine->GetBuildingInfo().GetVolume(), 0);
        EXPECT_FALSE(store->GetBuildingInfo().IsCompleted());
        EXPECT_TRUE(HomeMap().GetRemains().empty());
    }
    ExpectServersVillage(game);
}

TEST(HomeVillage, RefusalsAreTakenBack)
{
    Driver game("beginner");
    Watcher watcher(Home().GetHomeMap());
    const server::Player before = game.Record();
    const GameBuilding* mine = HomeMap().GetBuilding(c_mine);
    const std::function<void()> refused[] = {
        [] {
            Start(c_wall, {29, 29});
        }, // in the castle
        [] {
            Start(c_mine, {15, 15});
        }, // one too many
        [] {
            Start(c_lantern, {70, 5});
        },
        [] { Home().UpgradeBuilding(HomeMap().GetBuilding(c_wall), 0, false, 0); },
        [&] {
            HomeMap().ModifyBuilding(mine).SetIsoPos({5, 5}); // into the grove
            Home().MoveBuilding(mine->GetServerId(), 5, 5);
        },
        [] { Home().AccelerateBuildingDestroy(HomeMap().GetBuilding(c_grove)); },
    };
    for (const auto& attempt : refused)
    {
        SCOPED_TRACE(&attempt - refused);
        attempt();
        ExpectServersVillage(game);
        EXPECT_EQ(server::ToText(server::ToJson(game.Record().buildings)),
                  server::ToText(server::ToJson(before.buildings)));
        EXPECT_EQ(game.Record().resources, before.resources);
        EXPECT_TRUE(watcher.HoldsExactlyTheMap());
    }
}

TEST(HomeVillage, MovesReachTheServerAndBannersTheStores)
{
    Driver game("grown", [](server::Turn& turn) { Add(turn, c_banner, {1, 14}); });
    const int64_t capacity = Buildings().GetMaxResource(c_resourceGold);
    const GameBuilding* store = HomeMap().GetBuilding(c_store);
    const GameBuilding* mine = HomeMap().GetBuilding(c_mine);
    HomeMap().ModifyBuilding(store).SetIsoPos({3, 13});
    Home().MoveBuilding(store->GetServerId(), 3, 13);
    EXPECT_EQ(Buildings().GetMaxResource(c_resourceGold), capacity + 20'000 / 4);
    ExpectServersVillage(game);

    Home().SwapBuildings(store->GetServerId(), mine->GetServerId());
    ExpectServersVillage(game);
    EXPECT_EQ(mine->GetIsoPos(), Vec2(3, 13));
    EXPECT_EQ(Buildings().GetMaxResource(c_resourceGold), capacity);

    Home().MoveBuildings({nullptr});
    HomeMap().ModifyBuilding(mine).SetIsoPos({3, 14});
    Home().MoveBuildings({nullptr, mine});
    ExpectServersVillage(game);
    EXPECT_EQ(game.Sent("villageLayoutSave").size(), 1u);
}

TEST(HomeVillage, MinesFillAndGiveWhatTheStoresTake)
{
    const struct
    {
        int room;
        std::vector<int64_t> taken;
        bool hint;
    } cases[] = {
        {2000, {500, 500}, false}, {700, {500, 200}, true}, {500, {500}, false}, {100, {100}, true}, {-5, {}, true}};

    Driver game("beginner", [](server::Turn& turn) { Add(turn, c_mine, {15, 15}); });
    const GameBuilding* mine = HomeMap().GetBuildingAtPos(15, 15);
    game.Skip(30min);
    EXPECT_NEAR(mine->GetBuildingInfo().GetVolume(), 100, 1);

    std::vector<int64_t> taken;
    Lines hints;
    const ScopedConnection collected = gc()->GetResourceCollectedSignal().Connect(
        [&](const ResourceCollectinInfo& info) { taken.push_back(info.amount); });
    const ScopedConnection told =
        gc()->GetNotificationSignal().Connect([&](const std::string& text) { hints.push_back(text); });
    int64_t most = 0;
    const ScopedConnection shown =
        gc()->GetGuiUpdateSignal().Connect([&] { most = std::max(most, Held(c_resourceGold)); });
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.room);
        const int64_t stock = Buildings().GetMaxResource(c_resourceGold) - one.room;
        game.OnServer([&](server::Turn& turn) { turn.player.resources[c_resourceGold] = stock; });
        AskForState(game);
        game.Skip(3h);
        const size_t sent = game.Sent("collectResource").size();
        taken.clear();
        hints.clear();
        most = 0;

        gc()->CollectResourceFromBuilding(mine->GetServerId());
        const int64_t foreseen = Held(c_resourceGold);
        EXPECT_EQ(taken, one.taken);
        EXPECT_EQ(hints, one.hint ? Lines{tr("T_HINT_TREASURY_FULL_SHORT")} : Lines());
        EXPECT_EQ(game.Sent("collectResource").size(), sent + one.taken.size());
        EXPECT_EQ(game.Record().resources[c_resourceGold], foreseen);
        EXPECT_LE(most, foreseen) << "never shown twice";
    }
    EXPECT_FALSE(Home().CollectResourceFromBuilding(GameBuildingHelpers::GetCastle()->GetServerId()));
}

TEST(HomeVillage, RegionsAreClearedOneAtATime)
{
    Driver game("grown");
    const GameBuilding* first = HomeMap().GetBuildingAtPos(3, 3);
    const GameBuilding* second = HomeMap().GetBuildingAtPos(51, 51);
    Buildings().CleanRegion(HomeMap().GetBuilding(c_thicket), true);
    EXPECT_EQ(game.Sent("destructBuilding"), Lines()) << "the castle is too low";

    const int64_t food = Held(c_resourceFood);
    Buildings().CleanRegion(first, false);
    const int64_t left = Held(c_resourceFood);
    EXPECT_LT(left, food) << "paid at once";
    ExpectServersVillage(game);
    EXPECT_EQ(game.Record().resources[c_resourceFood], left);
    Lines told;
    const ScopedConnection heard =
        gc()->GetNotificationSignal().Connect([&](const std::string& text) { told.push_back(text); });
    Buildings().CleanRegion(second, false);
    EXPECT_EQ(told, Lines{tr("T_REGION_DESTROYER_DISABLED")});
    EXPECT_EQ(game.Sent("destructBuilding").size(), 1u);

    Buildings().CleanRegion(first, true);
    ExpectServersVillage(game);
    EXPECT_TRUE(HomeMap().IsCellEmpty(3, 3));
    ASSERT_TRUE(Buildings().HaveAvailableCleaners());

    Buildings().CleanRegion(second, false);
    game.Skip(31min);
    ExpectServersVillage(game);
    EXPECT_FALSE(HomeMap().GetBuilding(c_grove));
}

TEST(HomeVillage, AClearingThatWaitsForAPurchaseFindsItsRegionAgain)
{
    struct Offers : ShopWindows
    {
        explicit Offers(std::vector<std::function<void()>>& into) : purchases(into) {}
        void OfferResources(std::function<void()> purchase, const ResourceMap&,
                            const WantedContentPacker::Ptr&) override
        {
            purchases.push_back(std::move(purchase));
        }
        std::vector<std::function<void()>>& purchases;
    };
    std::vector<std::function<void()>> purchases;
    Driver game("grown", [](server::Turn& turn) { turn.player.resources[c_resourceFood] = 0; });
    Shop().SetWindows(std::make_unique<Offers>(purchases));
    Buildings().CleanRegion(HomeMap().GetBuildingAtPos(3, 3), false);
    Buildings().CleanRegion(HomeMap().GetBuildingAtPos(51, 51), false);
    ASSERT_EQ(purchases.size(), 2u);

    ResourceMap cost;
    int price = 0;
    int64_t time = 0;
    Shop().GetCleanRegionResources(HomeMap().GetBuildingAtPos(3, 3), cost, price, time);
    const int64_t premium = Held(c_resourceStarMoney);
    Buildings().CleanRegion(HomeMap().GetBuildingAtPos(3, 3), true);
    EXPECT_EQ(game.Record().resources[c_resourceStarMoney], premium - price);

    Home().ClearMap();
    Home().RpcRequestBuildings();
    game.Settle();
    purchases[0]();
    EXPECT_EQ(game.Sent("destructBuilding").size(), 1u) << "that one is gone";
    purchases[1]();
    ExpectServersVillage(game);
    EXPECT_EQ(Buildings().GetCleaningRegionsCount(), 1);
}

TEST(HomeVillage, RuinsMendRemainsAreFarmedAndLanternsBurnOut)
{
    Driver game("beginner", [](server::Turn& turn) {
        Add(turn, c_lantern, {15, 15});
        turn.player.remains = {{20, 20}, {21, 20}};
    });
    EXPECT_EQ(HomeMap().GetRemains().size(), 2u);
    Home().RpcRemainsFarm();
    EXPECT_TRUE(game.Record().remains.empty());

    game.OnServer([](server::Turn& turn) {
        for (server::Building& building : turn.player.buildings)
            if (building.typeId == c_barracks || building.typeId == c_mine)
                building.hitpoints = 0;
    });
    AskForState(game);
    for (const ObjectState state : {ObjectState::Destroyed, ObjectState::Normal})
    {
        EXPECT_EQ(HomeMap().GetBuilding(c_barracks)->GetState(), state);
        EXPECT_EQ(HomeMap().GetBuilding(c_mine)->GetState(), state);
        EXPECT_EQ(HomeMap().GetBuilding(c_store)->GetState(), ObjectState::Normal);
        game.Skip(11s);
    }

    game.Skip(7 * 24h);
    EXPECT_FALSE(HomeMap().GetBuilding(c_lantern));
    EXPECT_TRUE(HomeMap().GetRemains().empty());
}

TEST(HomeVillage, BadRecordsLeaveTheRestIntact)
{
    AllowComplaints("Wall99"); // no such look
    Driver game("beginner");
    Watcher watcher(Home().GetHomeMap());
    LogCapture log;
    ExpectComplaint("Server id not found.");
    const char* records = R"([
        {"id":1,"typeId":1,"level":1,"x":28,"y":28,"hitpoints":9},
        {"id":70,"typeId":8,"level":1,"x":10,"y":20,"hitpoints":9},
        {"id":70,"typeId":8,"level":1,"x":10,"y":20,"hitpoints":9},
        {"id":71,"typeId":9999,"level":1,"x":15,"y":20,"hitpoints":9},
        {"id":72,"typeId":11,"level":99,"x":-5e9,"y":300,"hitpoints":9},
        {"id":73},
        {"typeId":8,"level":1},
        7])";
    for (const std::string list : {"building", "buildingChanged"})
    {
        gc()->GotBuildingsInfo("", JsonHelper::FromString("{\"" + list + "\":" + records + "}"));
        game.Wait(2s);
        EXPECT_EQ(HomeMap().GetBuildings().size(), 3u + 3u);
        EXPECT_EQ(Buildings().GetBuilders(), 1);
        EXPECT_EQ(HomeMap().GetOccupiedCells().size(), 16u + 4u);
        EXPECT_TRUE(watcher.HoldsExactlyTheMap());
    }
    for (const char* line :
         {"id 70 is left out", "Building 71 is of the unknown type", "Building 72 stands off the map"})
        EXPECT_EQ(log.Count(line), 2) << line;
}

TEST(HomeVillage, AStartWhoseAnswerIsLostIsPaidOnce)
{
    Driver game("grown");
    const int64_t gold = Held(c_resourceGold);
    game.server.FailNext(server::Fault::CutAnswer, 1, "startBuilding");
    Start(c_tower, HomeMap().GetBuildPlace(c_tower));
    game.Wait(20s);
    ExpectServersVillage(game);
    EXPECT_EQ(Held(c_resourceGold), gold - 300);
}

TEST(HomeVillage, OffersToFreeABusyBuilder)
{
    Driver game("beginner");
    BuilderDialogController& builders = *Sl::Get<BuilderDialogController>();
    builders.OnGotLibData(JsonHelper::FromString(R"({"rule":{"NewBuilderDialogs":0}})")); // the plain window
    EXPECT_EQ(builders.GetAccelerateCost(), -1);
    Home().UpgradeBuilding(GameBuildingHelpers::GetCastle(), 0, false, 0);
    game.Settle();
    EXPECT_GT(builders.GetAccelerateCost(), 0);

    int accepted = 0;
    const auto offer = [&] {
        builders.ShowReassign([&] { ++accepted; }, nullptr, builders.GetAccelerateCost(), tr("T_ALL_BUILDERS_BUSY"),
                              tr("T_TRY_UNLOCK_BUILDER"), nullptr);
    };
    offer();
    offer();
    game.See("T_ALL_BUILDERS_BUSY");
    game.Picture("busy");
    game.Back();
    game.SeeNo("SmallDialog");
    offer();
    game.Tap("SmallDialog", "m_okButton");
    game.SeeNo("SmallDialog");
    EXPECT_EQ(accepted, 1);

    Lines actions;
    for (const std::string& event : game.Sent("clientStat"))
        if (event.find("NoBuilderMobileDialog") != std::string::npos)
            actions.emplace_back(server::Text(server::Get(server::Parse(event), "info"), "info_action"));
    EXPECT_EQ(actions, (Lines{"open", "close", "open", "finish"}));

    Lines ran;
    builders.ScheduleActionOnFreeBuilder([&] {
        builders.ScheduleActionOnFreeBuilder([&] { ran.push_back("second"); });
        ran.push_back("first");
    });
    EXPECT_EQ(ran, Lines());
    game.Settle();
    builders.ProcessDelayedActions();
    EXPECT_EQ(ran, (Lines{"first", "second"}));
}

TEST(HomeVillage, NothingIsCollectedWhileTheVillageIsAttacked)
{
    Driver game("beginner");
    game.Skip(1h);
    int locked = 0;
    const ScopedConnection heard = gc()->GetSignalReourceCollectionLocked().Connect([&] { ++locked; });
    game.server.Attack(game.PlayerId(), 120);
    gc()->RequestServerDataSync(false, false);
    game.Settle();
    gc()->CollectResourceFromBuilding(HomeMap().GetBuilding(c_mine)->GetServerId());
    EXPECT_EQ(locked, 1);
    EXPECT_EQ(game.Sent("collectResource"), Lines());
}
