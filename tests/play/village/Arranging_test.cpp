/*
 * Moves, swaps, turns and places buildings on the village map, by touches and by direct calls to
 * Layer() and Home(), then compares where they stand with the requests the server got. A tower,
 * mine or store is held by its middle cell while its position is that of its corner, so the two
 * differ by one in x and in y; a wall fills one cell and has no such offset. An invalid place
 * keeps the building in hand and sends nothing.
 */
#include "HomeScreen.h"
#include "game_logic/village/GameBuildingGroup.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"

using namespace home_screen;

TEST(Village, BuildingIsMovedOnlyToAFreePlace)
{
    for (const engine::Size screen : {Driver::c_wide, Driver::c_narrow})
    {
        Driver game({.prepare = LayOut, .screen = screen});
        game.TapBuilding(c_tower);
        ASSERT_EQ(SelectedId(), c_theTower);
        game.Wait(0.9s);
        game.Picture("selected");

        // The finger holds the middle, so the tower itself comes to 30, 29, which is taken. It
        // stays in hand there until a tap on free ground gives the move up and returns it to 30,
        // 24.
        game.DragCell({31, 25}, {31, 30});
        EXPECT_FALSE(State().placementValid);
        game.Picture("taken");
        game.TapCell({31, 30});
        EXPECT_FALSE(State().placementValid) << "a tap doesn't put it down there";
        game.TapCell({36, 37});
        EXPECT_EQ(SelectedId(), 0);
        EXPECT_EQ(CellOf(game, c_theTower), Vec2(30, 24));
        EXPECT_EQ(Layer().GetObjectView(c_theTower)->color(), engine::Color3B::White);
        EXPECT_TRUE(game.Sent("moveBuilding").empty());

        game.TapBuilding(c_tower);
        // The finger moves by 4 and 1, and so does the tower, from 30, 24 to 34, 25. One request
        // goes out and the tower stays selected.
        game.DragCell({31, 25}, {35, 26});
        EXPECT_EQ(CellOf(game, c_theTower), Vec2(34, 25));
        EXPECT_EQ(game.Sent("moveBuilding").size(), 1u);
        EXPECT_EQ(SelectedId(), c_theTower);
        EXPECT_LT(Layer().GetObjectView(c_theTower)->z(), Layer().GetObjectView(c_theStore)->z()) << "put down";
    }
}

TEST(Village, BuildingsOfOneSizeSwapPlaces)
{
    Driver game("beginner", LayOut);
    // Remembered before the mine is lifted, since the store is to slide to this spot while the
    // mine hangs over it.
    const Vec2 minePlace = Layer().GetObjectView(c_theMine)->position();
    game.TapBuilding(c_mine);
    Carry(game, {25, 31}, {36, 31});
    game.Wait(0.8s);
    EXPECT_LT(Layer().GetObjectView(c_theStore)->position().distance(minePlace), 0.1f) << "it makes way";
    game.Picture("making-way");
    // Over its own old cell the mine gives the store its place back, so letting go there is no
    // swap and sends nothing.
    game.stage.move(game.PlaceOf({25, 31}));
    game.Step();
    LetGo(game);
    EXPECT_EQ(CellOf(game, c_theStore), Vec2(35, 30)) << "and goes back";
    EXPECT_TRUE(game.Sent("swapBuilding").empty());

    // Released before the store has had time to slide across: the swap must not depend on that
    // movement, and it goes out as one swapBuilding.
    Carry(game, {25, 31}, {36, 31});
    LetGo(game); // without waiting
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(35, 30));
    EXPECT_EQ(CellOf(game, c_theStore), Vec2(24, 30));
    EXPECT_EQ(game.Sent("swapBuilding").size(), 1u);
    EXPECT_TRUE(game.Sent("moveBuilding").empty());
}

TEST(Village, RowOfWallsIsMovedAndTurned)
{
    Driver game("beginner", LayOut);
    game.TapCell({30, 36});
    Layer().SelectGroup();
    ASSERT_EQ(State().group->GetBuildings().size(), 5u);
    // The five walls go as one: the row moves from y = 36 to 34, and a single layout is saved
    // rather than a request for each wall.
    game.DragCell({30, 36}, {30, 34});
    EXPECT_EQ(CellOf(game, c_firstWall), Vec2(28, 34));
    EXPECT_EQ(game.Sent("villageLayoutSave").size(), 1u);

    game.TapCell({30, 34});
    ASSERT_EQ(SelectedId(), c_middleWall);
    Layer().SelectGroup();
    // The row turns about its middle wall at 30, 34, which takes the first wall from 28, 34 to 30,
    // 32. The place is taken, so the turn is shown but not saved.
    Layer().RotateGroup(); // into the castle
    EXPECT_FALSE(State().placementValid);
    game.Wait(0.9s);
    game.Picture("turned-into-the-castle");
    EXPECT_EQ(game.Sent("villageLayoutSave").size(), 1u);

    // Held by the wall next to the middle one and moved by 3, the row comes free: the middle goes
    // from 30, 34 to 30, 37.
    game.DragCell({30, 35}, {30, 38});
    EXPECT_EQ(CellOf(game, c_middleWall), Vec2(30, 37));
    EXPECT_EQ(CellOf(game, c_firstWall), Vec2(30, 35));
    game.Picture("turned");

    game.TapCell({30, 37});
    Layer().SelectGroup();
    Layer().RotateGroup(); // where there is room it is put down at once
    EXPECT_EQ(CellOf(game, c_firstWall).y, 37);
    EXPECT_EQ(SelectedId(), GameBuildingGroup::c_serverId);
}

TEST(Village, NewBuildingIsPlaced)
{
    Driver game("beginner", LayOut);
    const size_t before = game.Record().buildings.size();
    Layer().LookAtIso({8, 8});
    game.TapBuilding(c_hut);
    const Vec2 offered = Layer().AddBuildingGizmo(c_mine)->GetIsoPos();
    // The offered place is the corner of the mine; one more in x and y is its middle, where it is
    // taken hold of.
    const server::Cell middle{int(offered.x) + 1, int(offered.y) + 1};
    game.Wait(1.5s);
    EXPECT_TRUE(State().placementValid);
    EXPECT_LT(game.PlaceOf(middle).distance(Vec2(Driver::c_wide) / 2), 100) << "the camera has come";
    game.Picture("offered");

    // A standing mine would swap with the store here. A new one has no place to give in return, so
    // the yes is turned down and nothing is sent.
    game.DragCell(middle, {36, 31}); // onto one of its size
    game.Tap("yes.png");
    game.See("T_CANT_PLACE_BUILDING_THERE");
    game.Picture("no-room");
    EXPECT_TRUE(game.Sent("startBuilding").empty());

    game.DragCell({36, 31}, {36, 26});
    game.Tap("yes.png");
    EXPECT_FALSE(Layer().IsInNewBuildingMode());
    ASSERT_EQ(game.Record().buildings.size(), before + 1);
    EXPECT_EQ(CellOf(game, game.Record().buildings.back().id), Vec2(35, 25));
    EXPECT_EQ(gc()->GetHomeMap()->GetBuildingAtPos(35, 25)->GetState(), ObjectState::Appearing);
    game.Picture("begun");

    Layer().AddBuildingGizmo(c_tower);
    game.Tap("no.png");
    game.SeeNo("yes.png");
    EXPECT_EQ(game.Sent("startBuilding").size(), 1u);
}

TEST(Village, AnswersToANewBuildingStayInReach)
{
    for (const engine::Size screen : {Driver::c_wide, Driver::c_narrow})
    {
        Driver game({.player = "largest", .screen = screen});
        // Shares of the screen's width and height at which the building is put, mostly close to an
        // edge or a corner, where its buttons have the least room.
        for (const Vec2 part : {Vec2(0.5f, 0.93f),
                                {0.04f, 0.8f},
                                {0.97f, 0.8f},
                                {0.97f, 0.5f},
                                {0.02f, 0.3f},
                                {0.04f, 0.08f},
                                {0.2f, 0.12f},
                                {0.96f, 0.08f}})
        {
            const Vec2 cell = Layer().AddBuildingGizmo(c_mine)->GetIsoPos();
            const server::Cell middle{int(cell.x) + 1, int(cell.y) + 1};
            game.Wait(1.5s);
            game.DragCell(middle, {middle.x + 4, middle.y});
            ASSERT_FALSE(State().placementValid) << "or the first yes would build it";
            const Vec2 place = Layer().toWorld(State().selectedView->GetObjectView()->position());
            // Shifts the whole map by the gap between the wanted point and the building's present
            // one. On a screen 1000 wide, a share of 0.97 and a building at 500 give a shift of
            // 470.
            Layer().setPosition(Layer().position() + Vec2(part.x * screen.width, part.y * screen.height) - place);
            game.Tap("yes.png");
            game.Picture("held");
            game.Tap("no.png");
            game.SeeNo("no.png");
        }
    }
}

TEST(Village, AnswersToANewBuildingDontLeap)
{
    Driver game("largest");
    Layer().AddBuildingGizmo(c_mine);
    game.Wait(1.5s);
    Layer().setScale(1);
    const auto place = [&](const engine::Node& node) { return node.toWorld({}); };
    const engine::Node& building = *State().selectedView->GetObjectView();
    const engine::Node& yes = game.See("yes.png");
    for (const float x : {60.0f, Driver::c_wide.width - 60}) // behind the corners
    {
        Layer().setPosition(Layer().position() + Vec2(x, 40) - place(building));
        game.Step();
        // Climbs from y = 40 to 700 in steps of 5. In each step the button has to move less than
        // 15, so it may turn aside at an edge but not jump.
        while (place(building).y < 700)
        {
            const Vec2 before = place(yes);
            Layer().setPosition(Layer().position() + Vec2(0, 5));
            game.Step();
            ASSERT_LT(place(yes).distance(before), 15) << "at " << place(building).x << ", " << place(building).y;
        }
    }
}

TEST(Village, NewWallsContinueTheirLine)
{
    Driver game("beginner", LayOut);
    Layer().AddBuildingGizmo(c_wall, {{30, 36}, {34, 36}});
    Home().BuildTempObject(false);
    EXPECT_EQ(State().selected->GetIsoPos(), Vec2(34, 37));
    game.DragCell({34, 37}, {35, 36});
    // Each call builds the offered wall and offers the next: the first builds at 35 and shows 36.
    // After three the walls reach 37 while 38 is only offered, which makes 5 + 1 + 3 = 9.
    for (const float x : {36.0f, 37.0f, 38.0f}) // quicker than the server answers
    {
        Home().BuildTempObject(false);
        ASSERT_EQ(State().selected->GetIsoPos(), Vec2(x, 36));
    }
    const server::Player record = game.Record();
    EXPECT_EQ(std::ranges::count(record.buildings, int(c_wall), &server::Building::typeId), 9);
    EXPECT_EQ(CellOf(game, record.buildings.back().id), Vec2(37, 36));
    game.Picture("line");
}

TEST(Village, NewWallsStayInSight)
{
    const auto rich = [](server::Turn& turn) {
        LayOut(turn);
        turn.player.resources[1] = 5000;
    };
    const std::pair<server::Cell, Vec2> lines[] = {
        {{34, 38}, {0, 1}}, {{18, 40}, {1, 0}}, {{36, 52}, {0, -1}}, {{33, 42}, {-1, 0}}};
    for (const engine::Size screen : {Driver::c_wide, Driver::c_narrow})
    {
        Driver game({.prepare = rich, .screen = screen});
        const auto next = [] { return State().selected->GetIsoPos(); };
        for (const auto& [start, way] : lines)
        {
            game.Uncover(start);
            Layer().AddBuildingGizmo(c_wall, {{float(start.x), float(start.y)}});
            game.Tap("yes.png");
            const Vec2 second = Vec2(float(start.x), float(start.y)) + way;
            // One wall alone doesn't settle the direction, so the second is dragged into line if
            // the game has offered another side.
            if (next() != second)
                game.DragCell({int(next().x), int(next().y)}, {int(second.x), int(second.y)});
            // The first yes built one wall and these build fourteen more. The sixteenth is offered
            // and declined, hence the 4 * 15 below.
            for (int wall = 2; wall < 16; ++wall)
            {
                game.Tap("yes.png");
                game.Wait(0.5s);
                ASSERT_EQ(next(), Vec2(float(start.x), float(start.y)) + way * float(wall));
                // Measured from the centre of the screen: the next wall must keep within 40% of
                // the width and 30% of the height to either side.
                const Vec2 place = game.PlaceOf({int(next().x), int(next().y)}) - Vec2(screen) / 2;
                ASSERT_LT(std::abs(place.x), screen.width * 0.4f) << wall;
                ASSERT_LT(std::abs(place.y), screen.height * 0.3f) << wall;
            }
            game.Picture("line");
            game.Tap("no.png");
            game.SeeNo("yes.png");
        }
        const server::Player record = game.Record();
        EXPECT_EQ(std::ranges::count(record.buildings, int(c_wall), &server::Building::typeId), 5 + 4 * 15);
    }
}

TEST(Village, NewWallsKeepUpWithQuickTaps)
{
    Driver game("beginner", LayOut);
    game.Uncover({34, 38});
    Layer().AddBuildingGizmo(c_wall, {{34, 38}});
    game.Wait(1s);
    for (int wall = 0; wall < 20; ++wall) // until the camera has to follow
    {
        // The button is looked up anew for each tap, because it moves along with the offered wall.
        // A tap that missed it would show in the final count.
        game.stage.down(Stage::middleOf(game.See("yes.png")));
        game.Step(2);
        game.stage.up();
        game.Step(2);
    }
    EXPECT_EQ(std::ranges::count(game.Record().buildings, int(c_wall), &server::Building::typeId), 5 + 20);
}

TEST(Village, BannerShowsWhomItHelps)
{
    Driver game("beginner", [](server::Turn& turn) {
        LayOut(turn);
        turn.player.buildings.push_back(
            {.id = 50, .typeId = c_banner, .level = 1, .x = 36, .y = 34, .completeConstructionTime = turn.now});
    });
    const auto tinted = [](int id) { return Layer().GetObjectView(id)->color() != engine::Color3B::White; };
    game.TapBuilding(c_banner);
    EXPECT_TRUE(tinted(c_theStore));
    EXPECT_FALSE(tinted(c_firstWall + 4));
    game.Wait(0.9s);
    game.Picture("banner");
    // The banner goes 9 cells over towards the mine. The store loses its tint, and the mine gets
    // none although it is near.
    game.DragCell({36, 34}, {27, 34}); // it lends the mine nothing
    EXPECT_FALSE(tinted(c_theStore));
    EXPECT_FALSE(tinted(c_theMine));
    EXPECT_TRUE(tinted(c_theCastle)) << "it stores something, too";
}
