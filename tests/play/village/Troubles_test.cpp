/*
 * Disturbs the village at awkward moments: the server changes it while a building is held, the
 * game recovers, models can't be read, or one home scene replaces another. The tests mostly pick
 * something up with Carry, let the trouble happen and only then call LetGo. CellOf afterwards
 * demands that game, screen and server agree, and Sent shows which requests went out.
 */
#include "HomeScreen.h"
#include "engine/files/Files.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatDataCache.h"
#include "game_logic/controller/ChangeSceneManager.h"

using namespace home_screen;

TEST(Village, ChangesOnTheServerUnderTheFinger)
{
    Driver game("beginner", LayOut);
    // Moves a building in the server's record and has the game fetch the village again. The id
    // must still be there.
    const auto move = [&](int id, int x, int y) {
        ChangeOnServer(game, [=](auto& buildings) {
            const auto building = std::ranges::find(buildings, id, &server::Building::id);
            building->x = x;
            building->y = y;
        });
    };
    const auto remove = [&](int id) {
        ChangeOnServer(game, [=](auto& buildings) { std::erase_if(buildings, [=](auto& b) { return b.id == id; }); });
    };

    // The place is taken meanwhile.
    game.TapBuilding(c_mine);
    // Carries the mine by five cells to (24, 25), just where the tower is then put. The place is
    // no longer valid, and a tap on empty ground sends the mine back to (24, 30).
    Carry(game, {25, 31}, {25, 26});
    move(c_theTower, 24, 25);
    LetGo(game);
    EXPECT_FALSE(State().placementValid);
    game.TapCell({36, 37});
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(24, 30));

    // The selected one is moved: a tap doesn't take it back.
    game.TapBuilding(c_mine);
    move(c_theMine, 35, 25);
    game.TapBuilding(c_mine);
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(35, 25));

    // The one that has made way goes, and so leaves a free place.
    game.TapCell({36, 37});
    game.TapBuilding(c_mine);
    EXPECT_TRUE(game.Sent("moveBuilding").empty());
    // Brings the mine from (35, 25) to (35, 30), the store's place. With the store gone before the
    // finger lifts, a plain move must go out and no swap.
    Carry(game, {36, 26}, {36, 31});
    game.Wait(0.3s);
    remove(c_theStore);
    LetGo(game);
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(35, 30));
    EXPECT_TRUE(game.Sent("swapBuilding").empty());

    // The one in the hand goes; and a wall of a row in the hand.
    Carry(game, {36, 31}, {36, 26});
    remove(c_theMine);
    game.stage.move(game.PlaceOf({37, 26}));
    LetGo(game);
    EXPECT_EQ(SelectedId(), 0);

    game.TapCell({30, 36});
    // Takes the whole row into the hand. When one wall of it goes, the others have to stay where
    // they were.
    Layer().SelectGroup();
    Carry(game, {30, 36}, {30, 39});
    remove(c_firstWall);
    LetGo(game);
    EXPECT_EQ(CellOf(game, c_middleWall), Vec2(30, 36));
    // The one message is the mine's move to (35, 30); the broken row has sent nothing.
    EXPECT_EQ(game.Sent("moveBuilding").size(), 1u);
    EXPECT_TRUE(game.Sent("villageLayoutSave").empty());
}

TEST(Village, RecoveryDropsWhatIsInTheHand)
{
    Driver game("beginner", LayOut);
    for (const bool full : {false, true})
    {
        game.TapBuilding(c_tower);
        Carry(game, {31, 25}, {31, 30});
        // The finger is still down here, so the LetGo below reaches a game that has dropped the
        // tower and must not place it.
        gc()->Recover(full);
        game.Step(3);
        LetGo(game);
        game.ComeHome();
        EXPECT_EQ(SelectedId(), 0);
        EXPECT_EQ(CellOf(game, c_theTower), Vec2(30, 24));
    }
    EXPECT_TRUE(game.Sent("moveBuilding").empty());
}

TEST(Village, GoesOnWithBuildingsThatCannotBeShown)
{
    Driver game("beginner", LayOut);
    AllowComplaints();
    ExpectComplaint("landmarks");
    // Empties the stored landmark files; the cache is cleared after that, as data already read
    // would hide the damage.
    for (const auto& file : std::filesystem::recursive_directory_iterator(engine::files::writablePath()))
        if (file.is_regular_file() && file.path().string().find("landmarks") != std::string::npos)
            std::filesystem::resize_file(file, 0);
    RSX::FlatDataCache::Instance().ClearCache();
    ChangeOnServer(game, [](auto& buildings) {
        buildings.push_back({.id = 50, .typeId = 100, .level = 1, .x = 35, .y = 25}); // a mortar
        buildings.push_back({.id = 51, .typeId = 777, .level = 1, .x = 20, .y = 20});
        buildings.push_back({.id = 52, .typeId = c_grove, .level = 1, .x = 59, .y = 59});
        buildings.push_back({.id = 53, .typeId = c_grove, .level = 1, .x = -5, .y = 90});
    });
    game.TapCell({36, 26});
    game.DragCell({36, 26}, {36, 22});
    game.Wait(0.9s);
    game.Picture("without-model");
    game.TapBuilding(c_tower);
    EXPECT_EQ(SelectedId(), c_theTower);
    // Drops what was read from the emptied files, so that the next test doesn't get it.
    RSX::FlatDataCache::Instance().ClearCache();
}

TEST(Village, NewHomeTakesOverFromTheOld)
{
    Driver game("beginner", LayOut);
    auto& scenes = Scenes();
    game.TapBuilding(c_tower);
    // Kept for comparison only; the old layer may be gone after the transition.
    const HomeMapLayer* first = &Layer();
    ASSERT_TRUE(scenes.TransitToHome(false, false, false));
    // The new home is registered at once, while the old one is still on its way out.
    const HomeMapLayer* second = &Layer();
    EXPECT_NE(second, first);
    EXPECT_TRUE(scenes.TransitToHome(false, false, false)) << "on the way already";
    game.Wait(1.3s);
    // The old layer dies during this wait and must not clear the pointer, which belongs to the new
    // one by now.
    ASSERT_EQ(gc()->GetHomeMapLayer(), second) << "the old one's end leaves it alone";
    game.TapBuilding(c_mine);
    EXPECT_EQ(SelectedId(), c_theMine);

    // On the way elsewhere no home is even built.
    ASSERT_TRUE(scenes.TransitToScene(engine::Scene::create(), false));
    EXPECT_FALSE(scenes.TransitToHome(true, false, false));
    EXPECT_EQ(gc()->GetHomeMapLayer(), second);
    game.Wait(1.3s);
    // With the home scene gone, its layer must have taken itself out of the controller.
    EXPECT_EQ(gc()->GetHomeMapLayer(), nullptr);
}
