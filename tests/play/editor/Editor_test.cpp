#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/editor/GuiEditLayer.h"
#include "engine/base/RefCensus.h"
#include "engine/scene/Director.h"
#include "engine/ui/TableView.h"
#include "game_logic/alliance/AllianceManager.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/village/editor/TownEditManager.h"
#include "map_layers/editor/TownEditMapLayer.h"
#include "map_layers/home/HomeMapLayer.h"
#include "map_layers/visit/VisitMapLayer.h"
#include "network/GameProtocol.h"
#include "server/rules/Rewards.h"
#include "tests/game_logic/village/Village.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Loner.h"

#include <gmock/gmock.h>

#include <SDL.h>

namespace
{
Map& Plan()
{
    return *Editor().GetEditVillageInfo().map;
}

Vec2 PlaceAtHome(int typeId)
{
    return Home().GetHomeMap()->GetBuilding(typeId)->GetIsoPos();
}

/// A castle, a store and three walls in a row.
void SmallVillage(server::Turn& turn)
{
    turn.player.buildings = {{1, c_castle, 2, 28, 28},
                             {2, c_store, 1, 22, 28},
                             {3, c_wall, 1, 28, 36},
                             {4, c_wall, 1, 29, 36},
                             {5, c_wall, 1, 30, 36}};
}

void PickLayout(Driver& game, int number)
{
    game.Tap("m_buttonEditTown");
    game.Tap("VillageSelectDialog", "m_button" + std::to_string(number));
}

void Edit(Driver& game, int number)
{
    PickLayout(game, number);
    game.Tap("VillageSelectDialog", "m_buttonEdit");
    game.See("GuiEditLayer");
    game.Wait(0.6s);
}

void Confirm(Driver& game, const char* button)
{
    game.Tap(button);
    game.Tap("ConfirmDialog", "m_okButton");
}

/// From (22, 28) to (35, 28).
void MoveStore(Driver& game)
{
    game.TapCell({23, 29});
    game.DragCell({23, 29}, {36, 29});
}

void TapStash(Driver& game, int place)
{
    game.Step(2);
    game.stage.tap(game.See("m_nodeTable").toWorld({65 + 130 * float(place), 60}));
    game.Step();
}

void Visit(Driver& game, const std::string& userId)
{
    Scenes().VisitVillage(userId);
    game.See("VisitGuiLayer");
    game.Wait(1.2s);
}

void GoHome(Driver& game, const char* button)
{
    game.Tap(button);
    game.ComeHome();
}

class OnScreen : public testing::TestWithParam<int>
{
protected:
    static engine::Size Screen() { return GetParam() ? Driver::c_narrow : Driver::c_wide; }
};

INSTANTIATE_TEST_SUITE_P(Both, OnScreen, testing::Values(0, 1));
} // namespace

TEST_P(OnScreen, AnotherLayoutIsDrawnSavedAndChosen)
{
    Driver game({.prepare = SmallVillage, .screen = Screen()});
    PickLayout(game, 2);
    game.Picture("layouts");
    game.Tap("m_buttonSelect");
    game.See("T_VILLAGE_INVALID");
    game.Tap("VillageSelectDialog", "m_buttonEdit");
    game.See("GuiEditLayer");
    ASSERT_EQ(Editor().GetStash().size(), 3u);
    EXPECT_TRUE(Editor().IsMapEmpty());
    game.Tap("m_buttonSave");
    game.See("T_HAVE_STASH");

    TapStash(game, 0);
    game.TapCell({20, 20});
    game.Picture("castle");
    game.Tap("m_buttonYes");
    ASSERT_EQ(Plan().GetBuilding(c_castle)->GetIsoPos(), Vec2(20, 20));

    // The store is next, and doesn't fit where it would cut into the castle.
    game.TapCell({26, 20});
    game.DragCell({26, 20}, {23, 20});
    game.Tap("m_buttonYes");
    game.See("T_CANT_PLACE_BUILDING_THERE");
    game.Tap("m_buttonNo");
    game.TapCell({26, 20});
    game.Tap("m_buttonYes");

    // Walls go on in a line.
    game.TapCell({20, 27});
    for (int wall = 0; wall < 3; ++wall)
        game.Tap("m_buttonYes");
    EXPECT_TRUE(Plan().GetBuildingAtPos(20, 29));
    Confirm(game, "m_buttonSave");
    game.ComeHome();
    EXPECT_EQ(PlaceAtHome(c_castle), Vec2(28, 28));

    PickLayout(game, 2);
    game.Tap("m_buttonSelect");
    game.Settle();
    EXPECT_EQ(PlaceAtHome(c_castle), Vec2(20, 20));
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(26, 20));
    EXPECT_EQ(game.Record().activeLayout, 2);
    EXPECT_EQ(game.Sent("village_applyPreset").size(), 1u);

    // The first is kept as it was, until there is a building that it has no place for.
    EXPECT_TRUE(Editor().GetVillages()[0].isValid);
    EXPECT_EQ(Editor().GetVillages()[0].positions.at(1), Vec2(28, 28));
    Loose(c_tower, {40, 40})->BeginUpgrade();
    EXPECT_FALSE(Editor().GetVillages()[0].isValid);
    EXPECT_TRUE(Editor().GetVillages()[1].isValid);
}

TEST_P(OnScreen, TheNextWallStaysInSight)
{
    Driver game({.prepare =
                     [](server::Turn& turn) {
                         SmallVillage(turn);
                         for (int id = 6; id < 26; ++id)
                             turn.player.buildings.push_back({id, c_wall, 1, id, 40});
                     },
                 .screen = Screen()});
    Edit(game, 2);
    game.Uncover({30, 24});
    TapStash(game, 2);
    game.TapCell({30, 24});
    for (int wall = 0; wall < 20; ++wall)
    {
        game.Tap("m_buttonYes");
        game.Wait(0.5s);
        const Vec2 place = game.PlaceOf({30, 25 + wall}) - Vec2(Screen()) / 2;
        ASSERT_LT(std::abs(place.x), Screen().width * 0.4f) << wall;
        ASSERT_LT(std::abs(place.y), Screen().height * 0.3f) << wall;
    }
    game.Picture("line");
    EXPECT_TRUE(Plan().GetBuildingAtPos(30, 43));
}

TEST(Editor, ASavedLayoutOutlastsOlderAnswers)
{
    Driver game("beginner", SmallVillage);
    Editor().RequestVillages();
    game.Settle();
    for (const int number : {1, 2})
    {
        Editor().StartEditVillage(number);
        game.Settle();
        for (const auto& [id, record] : Editor().GetEditVillageInfo().buildings)
            if (number == 2)
                Plan().AddObject(Loose(record.GetTypeId(), record.GetPos(), id));
        while (!Editor().GetStash().empty())
            Editor().PopObject(Editor().GetEditVillageInfo().buildings.at(Editor().GetStash().front().ids.back()));
        Plan().ModifyBuilding(2).SetIsoPos({10, 40});
        Editor().RequestVillages();
        Home().RpcRequestBuildings();
        game.Step(); // the questions have left
        ASSERT_TRUE(Editor().SaveVillage());
        bool isSaved = false;
        const ScopedConnection saved = Editor().VillageSavedSignal().Connect([&](bool isTaken) { isSaved = isTaken; });
        game.Until([&] { return isSaved && Editor().AreVillagesLoaded(); });
        for (int frame = 0; frame < 6; ++frame, game.Step())
        {
            Editor().StartEditVillage(number);
            EXPECT_EQ(Plan().GetBuildingByServerId(2)->GetIsoPos(), Vec2(10, 40)) << number << " " << frame;
        }
        Editor().EndEditVillage();
    }
}

TEST(Editor, WhatIsStoredStaysInReach)
{
    Driver game("grown");
    Edit(game, 1);
    Editor().StashAll();
    game.Step(2);
    auto& strip = dynamic_cast<engine::TableView&>(*game.See("m_nodeTable").children().front());
    strip.setContentOffset(strip.minOffset());
    while (Editor().GetStash().size() > 3)
        Editor().PopObject(Editor().GetEditVillageInfo().buildings.at(Editor().GetStash().front().ids.back()));
    game.Step(2);
    EXPECT_EQ(strip.contentOffset(), Vec2());
    game.Picture("strip");
}

TEST(Editor, TheLayoutInUseIsRearranged)
{
    Driver game("beginner", SmallVillage);
    Edit(game, 1);
    game.TapCell({23, 29});
    game.Picture("selected");
    game.Tap("m_buttonStash");
    EXPECT_FALSE(Plan().GetBuilding(c_store));
    EXPECT_FALSE(Editor().SaveVillage());
    TapStash(game, 0);
    game.TapCell({35, 28});
    game.Tap("m_buttonYes");

    game.TapCell({29, 36});
    EXPECT_FALSE(game.Sees("m_buttonRotateRow"));
    game.Tap("m_buttonSelectRow");
    game.Tap("m_buttonRotateRow");
    game.Picture("row");
    EXPECT_TRUE(game.Sent("villageLayoutSave").empty());
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(22, 28));

    Confirm(game, "m_buttonSave");
    game.ComeHome();
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(35, 28));
    const auto wall = [](int id) { return Home().GetHomeMap()->GetBuildingByServerId(id)->GetIsoPos(); };
    EXPECT_EQ(wall(3).x, wall(5).x);
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

TEST_P(OnScreen, WhatIsNotSavedIsForgotten)
{
    Driver game({.player = "largest", .screen = Screen()});
    const Vec2 castle = PlaceAtHome(c_castle);
    PickLayout(game, 1);
    game.Picture("plans");
    game.Back();
    Edit(game, 1);
    game.Picture("all");
    Confirm(game, "m_buttonRemoveAll");
    game.Step(2);
    EXPECT_TRUE(Editor().IsMapEmpty());
    TapStash(game, 1);
    game.Picture("stashed");
    game.Drag("m_nodeTable", {-300, 0});
    TapStash(game, 1);
    EXPECT_EQ(Editor().GetSelectedStashItem(), 3);

    game.Back();
    game.Tap("ConfirmDialog", "T_EDIT_CANCEL");
    game.ComeHome();
    EXPECT_TRUE(Editor().CanCommit());
    EXPECT_EQ(PlaceAtHome(c_castle), castle);
    Edit(game, 1);
    GoHome(game, "m_buttonSave"); // nothing has changed
    EXPECT_TRUE(game.Sent("village_updatePreset").empty());
}

TEST(Editor, NoMapTakesTouchesOnTheWayInOrOut)
{
    Driver game("beginner", SmallVillage);
    PickLayout(game, 1);
    game.Tap("VillageSelectDialog", "m_buttonEdit");
    game.stage.tap(game.PlaceOf({29, 29}));
    EXPECT_FALSE(gc()->GetHomeMapLayer()->GetMapState().selected) << "the layout has been copied already";

    const auto& editor = game.See<TownEditMapLayer>();
    game.Tap("m_buttonCancel");
    game.stage.tap(game.PlaceOf({29, 29}));
    EXPECT_FALSE(editor.GetMapState().selected);
}

TEST(Editor, TheWindowsCrossAsksBeforeALayoutIsLost)
{
    Driver game("beginner", SmallVillage);
    const auto ends = [&] {
        SDL_Event event{.type = SDL_QUIT};
        SDL_PushEvent(&event);
        game.Step(2);
        return engine::Director::instance().isEnding();
    };
    Edit(game, 1);
    MoveStore(game);
    game.Tap("m_buttonRemoveAll"); // asks something else
    game.See("T_STASH_ALL_CONFIRM");
    EXPECT_FALSE(ends());
    game.See("T_EDIT_CANCEL_CONFIRM");
    game.Picture("question");
    game.Tap("ConfirmDialog", "T_CANCEL");
    game.SeeNo("ConfirmDialog");
    game.stage.tap(game.See("m_buttonRemoveAll"));
    EXPECT_FALSE(ends()) << "the other question is only on its way";
    EXPECT_FALSE(ends());
    EXPECT_FALSE(ends()) << "a double click";
    game.Tap("ConfirmDialog", "T_EDIT_CANCEL");
    EXPECT_TRUE(engine::Director::instance().isEnding());
}

TEST(Editor, BuildingsSwapPlacesInTheLayout)
{
    Driver game("beginner", [](server::Turn& turn) {
        SmallVillage(turn);
        turn.player.buildings.push_back({6, c_mine, 1, 35, 28});
    });
    Edit(game, 1);
    game.TapCell({23, 29});
    game.DragCell({23, 29}, {36, 29});
    Confirm(game, "m_buttonSave");
    game.ComeHome();
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(35, 28));
    EXPECT_EQ(PlaceAtHome(c_mine), Vec2(22, 28));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

TEST(Editor, ABrokenLineTakesNothingFromTheLayout)
{
    Driver game("beginner", [](server::Turn& turn) {
        SmallVillage(turn);
        server::AddConsumable(turn, 4);
    });
    const int item = game.Record().consumables.front().id;
    Edit(game, 1);
    MoveStore(game);
    for (int time = 0; time < 2; ++time)
    {
        game.server.FailNext(server::Fault::ConnectionRefused);
        Consumables().SellConsumable(item);
        gc()->GetProtocol()->BreakProtocol();
        game.Tap("DisconnectedDialog", "T_OK");
        game.SeeNo("DisconnectedDialog");
        game.See("DisconnectedDialog", "M_NETWORK_ERROR"); // still
        game.server.Heal();
        game.Tap("DisconnectedDialog", "T_OK");
        game.Until([] { return gc()->IsConnected(); });
        game.Wait(2s);
        EXPECT_FALSE(game.Sees("DisconnectedDialog"));
    }

    game.TapCell({29, 36});
    game.Tap("m_buttonStash");
    game.Tap("m_buttonSave");
    game.See("T_HAVE_STASH");
    TapStash(game, 0);
    game.TapCell({28, 40});
    game.Tap("m_buttonYes");
    Confirm(game, "m_buttonSave");
    game.ComeHome();
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(35, 28));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());

    // Who may not play on here leaves the editor, too.
    Edit(game, 1);
    game.server.FailNext(server::Fault::SessionTaken);
    game.LeaveFor(5s);
    game.Tap("DisconnectedDialog", "T_OK");
    game.See("SplashScene");
    game.ComeHome();
}

TEST(Editor, ALayoutIsSavedWhenTheServerSaysSo)
{
    const struct
    {
        server::Fault fault;
        int layout;
    } cases[] = {{server::Fault::Silence, 1}, {server::Fault::CutAnswer, 2}, {server::Fault::ConnectionRefused, 1}};
    for (const auto& [fault, layout] : cases)
    {
        SCOPED_TRACE(int(fault));
        Driver game("beginner", [](server::Turn& turn) {
            SmallVillage(turn);
            turn.player.layouts = {
                {1, 0, {}}, {2, 0, {{1, 28, 28}, {2, 22, 28}, {3, 28, 36}, {4, 29, 36}, {5, 30, 36}}}, {3, 0, {}}};
        });
        Edit(game, layout);
        MoveStore(game);
        game.server.FailNext(fault, 1000, fault == server::Fault::ConnectionRefused ? "" : "village_updatePreset");
        Confirm(game, "m_buttonSave");
        game.See("T_CONNECTION_BAD");
        game.Picture("slow");
        game.Tap("m_buttonSave");
        game.See("T_WAIT");
        game.SeeNo("T_WAIT");
        game.Back();
        game.See("T_WAIT");
        EXPECT_FALSE(game.Sees("ConfirmDialog"));
        game.Until([&] { return game.Sees("DisconnectedDialog"); }, 120s);

        game.server.Heal();
        game.Tap("DisconnectedDialog", "T_OK");
        game.SeeNo("DisconnectedDialog");
        game.SeeNo("T_CONNECTION_BAD");
        game.See("GuiEditLayer");
        Confirm(game, "m_buttonSave");
        game.ComeHome();
        const server::Player record = game.Record();
        EXPECT_EQ(layout == 1 ? record.buildings[1].x : record.layouts[1].positions[1].x, 35);
        EXPECT_THAT(Imbalances(game), testing::IsEmpty());
    }
}

TEST(Editor, ARefusedLayoutStaysInTheEditor)
{
    Driver game("beginner", SmallVillage);
    Edit(game, 1);
    MoveStore(game);
    game.OnServer([](server::Turn& turn) { turn.player.buildings.push_back({6, c_mine, 1, 35, 28}); });
    Confirm(game, "m_buttonSave");
    game.See("T_SAVE_EDIT_REFUSED");
    game.Picture("refused");
    game.TapCell({36, 29});
    game.DragCell({36, 29}, {41, 29});
    Confirm(game, "m_buttonSave");
    game.ComeHome();
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(40, 28));
    EXPECT_EQ(PlaceAtHome(c_mine), Vec2(35, 28));
}

TEST(Editor, WorksAfterARecoveryAndAfterARefusal)
{
    Driver game("beginner", SmallVillage);
    Edit(game, 2);
    gc()->Recover(true);
    game.Step(2);
    game.ComeHome();
    EXPECT_TRUE(Editor().GetStash().empty());
    Editor().RequestVillages();
    game.Settle();
    ASSERT_TRUE(Editor().AreVillagesLoaded());

    Editor().ActivateVillage(3);
    Editor().ActivateVillage(2);
    EXPECT_EQ(game.Sent("village_applyPreset").size(), 1u);
    EXPECT_TRUE(Editor().GetVillages()[0].isActive);

    bool answered = false;
    Editor().InsertBuilding(2, {10, 10});
    Editor().InsertBuilding(2, {35, 28});
    Editor().Commit([&] { answered = true; });
    game.Settle();
    EXPECT_TRUE(answered);
    EXPECT_EQ(PlaceAtHome(c_store), Vec2(35, 28));

    Editor().StartEditVillage(9);
    EXPECT_FALSE(TownEditMapLayer::create());
}

TEST_P(OnScreen, ANeighbourIsVisited)
{
    Driver game({.player = "largest", .screen = Screen()});
    Scenes().VisitVillage("nobody");
    game.See("T_ERROR_NOT_FOUND");

    const RawPlayer neighbour = game.AddPlayer("beginner");
    const server::Building castle = game.Record(neighbour.id).buildings[0];
    game.OnServer([&](server::Turn& turn) { turn.game.world.Find(neighbour.id)->pvpScore = 5000; });
    Visit(game, neighbour.id);
    game.Picture("beginner");
    game.TapCell({castle.x + 1, castle.y + 1});
    game.See("T_INFORMATION");
    EXPECT_FALSE(game.Sees("T_UPGRADE"));
    EXPECT_FALSE(game.Sees("T_VISITING_USER"));
    game.Picture("menu");
    game.DragCell({castle.x + 1, castle.y + 1}, {castle.x + 3, castle.y + 1});
    EXPECT_EQ(game.See<VisitMapLayer>().GetMapState().selected->GetIsoPos().x, castle.x);
    game.Back();
    game.SeeNo("T_INFORMATION");
    EXPECT_FALSE(game.Sees("ConfirmDialog"));
    game.Tap("m_buttonInvite");
    EXPECT_EQ(game.Sent("allyRequestFromAllySend").size(), 1u);
    EXPECT_FALSE(game.Sees("m_buttonInvite"));

    // From there straight on, to one who has an alliance.
    Visit(game, game.AddPlayer("largest").id);
    EXPECT_FALSE(game.Sees("m_buttonInvite"));
    game.Picture("largest");
    GoHome(game, "m_homeControl");
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());
}

TEST(Visit, WhoAsksToJoinIsLetInOrNot)
{
    Driver game("largest");
    const std::string alliance = game.Record().allianceId;
    game.OnServer([&](server::Turn& turn) {
        turn.game.world.alliances.at(alliance).isOpen = false;
        turn.game.world.alliances.at(alliance).minPvpScore = 0;
    });
    for (const bool welcome : {false, true})
    {
        RawPlayer other = AddLoner(game);
        other.Call("allyRequestFromUserSend", R"({"allianceId":")" + alliance + "\"}");
        Alliance().SyncAllianceRequests();
        game.Settle();
        game.OnServer([&](server::Turn& turn) { turn.game.world.Find(other.id)->pvpScore = welcome ? 5000 : 0; });
        Visit(game, other.id);
        EXPECT_FALSE(game.Sees("m_buttonInvite"));
        game.Picture("asks");
        game.Tap("m_buttonAccept");
        if (!welcome)
        {
            game.See("T_NOT_MUCH_CONDITION");
            game.Tap("m_buttonReject");
        }
        EXPECT_EQ(game.Record(other.id).allianceId == alliance, welcome);
        EXPECT_FALSE(game.Sees("m_buttonAccept"));
    }
}

TEST(Scenes, TheWayHomeNeedsNoWindowThatNeverShows)
{
    Driver game("beginner", SmallVillage);
    Visit(game, game.AddPlayer("beginner").id);
    Scenes().StartMission("1", false); // has the player wait in a window, from the next frame on
    EXPECT_TRUE(Scenes().TransitToHome(false, false, false));
    game.Until([&] { return game.IsHome(); });
}

TEST(Scenes, ARecoveryEndsAtHome)
{
    Driver game("beginner", SmallVillage);
    const std::string neighbour = game.AddPlayer("beginner").id;
    for (const int frames : {0, 1, 2, 10}) // between the wish to visit and the recovery
    {
        Scenes().VisitVillage(neighbour);
        game.Step(frames);
        gc()->Recover(true);
        game.Step(2);
        game.ComeHome();
        game.Wait(2s);
        EXPECT_TRUE(game.IsHome()) << frames;
        EXPECT_FALSE(game.Sees("VisitGuiLayer")) << frames;
    }
}

TEST(Scenes, NoVillageIsMadeWhileItsDesignDataComesAnew)
{
    Driver game("beginner", SmallVillage);
    gc()->Recover(true);
    while (!gc()->IsConnected())
    {
        EXPECT_TRUE(Scenes().TransitToHome(false, false, false));
        ASSERT_FALSE(Scenes().IsTransitionInProgress());
        game.Step();
    }
    game.ComeHome();
}

TEST(Scenes, AQuestionLeavesWithItsScene)
{
    Driver game("beginner", SmallVillage);
    const engine::RefCensus census;
    Edit(game, 1);
    game.TapCell({23, 29});
    game.Tap("m_buttonStash");
    game.Tap("m_buttonCancel");
    game.See("ConfirmDialog");
    gc()->Recover(true);
    game.Step(2);
    game.ComeHome();
    EXPECT_FALSE(census.alive().contains(typeid(GuiEditLayer).name()));
}

TEST(Scenes, LeaveNothingBehind)
{
    Driver game("beginner", SmallVillage);
    const std::string neighbour = game.AddPlayer("beginner").id;
    const engine::RefCensus census;
    const auto pass = [&](const std::function<bool()>& arrived) {
        for (int i = 0; i < 20 && !arrived(); ++i)
            game.Skip(1s);
        game.Skip(2s);
        ASSERT_TRUE(arrived());
    };
    const auto round = [&] {
        Edit(game, 1);
        game.TapCell({23, 29});
        game.Tap("m_buttonCancel");
        pass([&] { return game.IsHome(); });
        Scenes().VisitVillage(neighbour);
        pass([&] { return game.Sees("VisitGuiLayer"); });
        game.Tap("m_homeControl");
        pass([&] { return game.IsHome(); });
        Home().ClearUnits(); // who strolls is left to chance
        game.Step(2);
        return census.alive();
    };
    const auto afterOne = round();
    EXPECT_FALSE(afterOne.empty());
    for (int i = 2; i < 50; ++i)
        round();
    EXPECT_EQ(round(), afterOne);
}
