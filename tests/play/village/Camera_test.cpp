/*
 * Plays the home village through a Driver and checks where its camera stands: at the start, under
 * fingers and wheel, on the game's own glides and while the tutorial locks it. The tests send
 * touches, let frames pass with Step or Wait, then read position and scale from Layer(). A point
 * from PlaceOf holds until the camera moves, so it is taken before a gesture and compared with
 * where the same cell is afterwards.
 */
#include "HomeScreen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "engine/input/TouchDispatcher.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "game_logic/Tutor/ScenarioWords.h"

using namespace home_screen;

namespace
{
bool LandCoversScreen()
{
    const engine::Rect land = Layer().nodeToWorld().apply(Layer().boundsRect());
    const engine::Size screen = engine::Director::instance().winSize();
    return land.x < 0.1f && land.y < 0.1f && land.maxX() > screen.width - 0.1f && land.maxY() > screen.height - 0.1f;
}
} // namespace

TEST(Village, IsSeenWholeOnBothScreens)
{
    for (const char* player : {"beginner", "largest"})
        for (const engine::Size screen : {Driver::c_wide, Driver::c_narrow})
        {
            Driver game({.player = player, .screen = screen});
            const std::string name = player + std::to_string(int(screen.width));
            const Map& map = *gc()->GetHomeMap();
            EXPECT_LT(Layer()
                          .toWorld(Isometry::PositionForIsoAt(map.GetBuilding(c_castle)->GetIsoPos()))
                          .distance(Vec2(screen) / 2),
                      1);
            game.Wait(2s);
            game.Picture(name);

            // Who stands wholly behind another is drawn before it, where their pictures can meet.
            for (const auto& [farId, far] : map.GetBuildings())
                for (const auto& [nearId, near] : map.GetBuildings())
                {
                    const engine::Rect a = far->GetFootprint(), b = near->GetFootprint();
                    const GameObjectView* farView = Layer().GetObjectView(far.get());
                    const GameObjectView* nearView = Layer().GetObjectView(near.get());
                    // Lower x or lower y is farther away. A 2x2 footprint at (0, 0) lies behind
                    // one at (2, 0): it ends at x = 2, where the other begins, and 0 < 2 in y. A
                    // building is not behind itself, so pairing the map with itself does no harm.
                    const bool behind = (a.maxX() <= b.x && a.y < b.maxY()) || (a.maxY() <= b.y && a.x < b.maxX());
                    // Across the screen a footprint spans x - maxY to maxX - y. For the same two
                    // that is -2 to 2 and 0 to 4, so they overlap.
                    const bool inLine = a.x - a.maxY() < b.maxX() - b.y && b.x - b.maxY() < a.maxX() - a.y;
                    if (behind && inLine && farView && nearView && farView->GetOrder() == nearView->GetOrder() &&
                        std::max(a.width, b.width) < 8)
                        ASSERT_LT(farView->z(), nearView->z()) << farId << " behind " << nearId;
                }

            // Asks for less than the smallest scale, so the limit must stop it exactly at
            // minScale, where the land still has to fill the screen.
            game.Pinch(0.2f);
            EXPECT_EQ(Layer().scale(), Layer().minScale());
            EXPECT_TRUE(LandCoversScreen());
            game.Picture(name + "-whole");
            EXPECT_LT(engine::Director::instance().renderer().statistics().drawCalls, 60u);
        }
}

TEST(Village, NewcomerSeesHisCastle)
{
    for (const engine::Size screen : {Driver::c_wide, Driver::c_narrow})
    {
        Driver game({.player = "new", .screen = screen});
        game.Wait(2s);
        const Vec2 castle =
            Layer().toWorld(Layer().GetObjectView(gc()->GetHomeMap()->GetBuilding(c_castle))->position());
        EXPECT_TRUE(engine::Rect({}, screen).contains(castle));
        game.Picture("new");
    }
}

TEST(Village, CameraFollowsFingersAndWheel)
{
    Driver game("beginner", LayOut);
    const Vec2 onCastle = game.PlaceOf({30, 30});
    const Vec2 start = Layer().position();

    game.stage.drag(onCastle, onCastle + Vec2(10, 0));
    EXPECT_EQ(Layer().position(), start) << "a trembling finger taps";
    EXPECT_EQ(SelectedId(), c_theCastle);
    // Nothing may be selected before the next drag, or the building would be carried instead of
    // the view.
    game.TapCell({35, 26});
    EXPECT_EQ(SelectedId(), 0);

    Carry(game, {30, 30}, {36, 30});
    // Six cells along x are 192 to the right and 96 down, so 32 and 16 a cell.
    EXPECT_EQ(game.PlaceOf({30, 30}), onCastle + Vec2(192, -96));
    game.stage.move(onCastle);
    // The finger rests before it lifts, so that no speed is left to fling the view.
    game.Wait(0.2s);
    LetGo(game);
    game.Wait(0.5s);
    EXPECT_EQ(Layer().position(), start) << "it follows all the way back, and doesn't glide from rest";
    EXPECT_EQ(SelectedId(), 0) << "a drag selects nothing";

    game.stage.drag(onCastle, onCastle + Vec2(200, 0));
    const float released = Layer().positionX();
    game.Wait(1.2s);
    EXPECT_GT(Layer().positionX(), released + 200) << "flung";
    for (int i = 0; i < 8; ++i)
        game.stage.drag({500, 300}, {900, 500});
    game.Wait(1.2s);
    EXPECT_TRUE(LandCoversScreen());

    // A pinch with one finger at rest on a building.
    Layer().LookAtIso({29, 29});
    game.stage.down(onCastle, 0);
    game.Step();
    game.stage.down(onCastle + Vec2(100, 0), 1);
    game.Step();
    // The fingers go from 100 to 125 apart, which gives the 1.25 below. The first one rests, so
    // its cell must stay under it.
    game.stage.move(onCastle + Vec2(125, 0), 1);
    game.Step();
    game.stage.up(1);
    LetGo(game);
    EXPECT_FLOAT_EQ(Layer().scale(), 1.25f);
    EXPECT_LT(game.PlaceOf({30, 30}).distance(onCastle), 0.1f);
    EXPECT_EQ(SelectedId(), 0);

    // Turns the wheel over cell (25, 31), wherever that is now, and returns the scale once the
    // zoom has run out.
    const auto wheel = [&](float notches) {
        engine::TouchDispatcher::instance().wheelTurned(game.PlaceOf({25, 31}), notches);
        game.Wait(0.6s);
        return Layer().scale();
    };
    const Vec2 underMouse = game.PlaceOf({25, 31});
    const float nearer = wheel(1);
    EXPECT_GT(nearer, 1.4f);
    EXPECT_NEAR(wheel(-1), 1.25f, 0.001f);
    EXPECT_LT(game.PlaceOf({25, 31}).distance(underMouse), 0.5f);
    Dialogs().OpenDialog(Dialogs().Create<SmallDialog>("small_dialog.ccbi"));
    EXPECT_NEAR(wheel(-3), 1.25f, 0.001f) << "not behind a window";
}

TEST(Village, CameraGlidesToWhatTheGameShows)
{
    Driver game("beginner", LayOut);
    const Vec2 middle = Vec2(Driver::c_wide) / 2;
    game.Pinch(0.2f); // so far out that the way begins against the land's edge
    // The next call overtakes this one: after 0.6 s the view must be at the second target, though
    // this way would take 3 s.
    Layer().LookAtIsoAction({5, 5}, 3);
    Layer().LookAtIsoAndZoomAction({50.5f, 12.5f}, 9, 0.5f);
    game.Wait(0.6s);
    EXPECT_EQ(Layer().scale(), Layer().maxScale());
    EXPECT_LT(game.PlaceOf({50, 12}).distance(middle), 0.1f);

    const engine::RefPtr<engine::Image> town(Layer().GetTownTexture({256, 256})->image());
    ASSERT_TRUE(town);
    // The second of the four bytes of pixel (10, 10): (2560 + 10) * 4 + 1 = 10281.
    EXPECT_GT(town->pixels()[(10 * 256 + 10) * 4 + 1], 60) << "land, not the black below it";
}

TEST(Village, TutorialLocksCameraAndBuildings)
{
    Driver game("beginner", LayOut);
    auto& registry = *Sl::Get<GuiAccessibilityManager>();
    registry.SetElementState("HomeMap", "MapScroll", GuiElementState::Disabled);
    const Vec2 start = Layer().position();
    game.DragCell({36, 37}, {32, 39});
    game.Pinch(0.5f);
    EXPECT_EQ(Layer().position(), start);

    // Marks cells 22 to 26 in x and 24 to 32 in y. Four cells to the left put the mine at (20,
    // 30), outside; the second drag picks it up there and takes it by (4, -4) to (24, 26), inside.
    Layer().HighliteSquare({22, 24, 5, 9}, {});
    game.TapBuilding(c_mine);
    game.DragCell({25, 31}, {21, 31});
    EXPECT_FALSE(State().placementValid) << "outside of the marked cells";
    game.DragCell({21, 31}, {25, 27});
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(24, 26));

    registry.SetElementState("HomeMap", "BuildingArrows", GuiElementState::Invisible);
    game.DragCell({25, 27}, {25, 31});
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(24, 26));
}
