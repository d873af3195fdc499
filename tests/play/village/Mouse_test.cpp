/*
 * Drives the village by desktop events and by the back key. Mouse builds SDL events and puts them
 * into SDL's queue, so they take the way of real ones, and the tests then read the same selection,
 * cells and scale as the touch tests do. Mouse remembers its place and the held button between
 * calls, so a Press or Turn happens where the last MoveTo went.
 */
#include "HomeScreen.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

#include <SDL.h>

using namespace home_screen;

namespace
{
/// Sends what the desktop sends, whose y points down.
struct Mouse
{
    // Turns y over against the height of the wide screen, so a point at the very top is sent as y
    // = 0. It fits a Driver of that size only.
    void MoveTo(const Vec2& place)
    {
        x = int(place.x);
        y = int(Driver::c_wide.height - place.y);
        Send({.motion = {.type = SDL_MOUSEMOTION, .state = held, .x = x, .y = y}});
    }
    void Press(uint8_t button, bool down)
    {
        // Motion events carry this mask, which makes a move with the button down a drag.
        // SDL_BUTTON sets bit button - 1, so the right button, 3, gives 4.
        held = down ? SDL_BUTTON(button) : 0;
        Send({.button = {.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP, .button = button, .x = x, .y = y}});
    }
    void Drag(const Vec2& from, const Vec2& to, uint8_t button = SDL_BUTTON_LEFT)
    {
        MoveTo(from);
        Press(button, true);
        MoveTo(to);
        Press(button, false);
    }
    void Turn(float notches)
    {
        // The whole notches are cut from the precise ones: 0.5 would go out as y = 0 with preciseY
        // = 0.5.
        Send({.wheel = {.type = SDL_MOUSEWHEEL, .y = int(notches), .preciseY = notches, .mouseX = x, .mouseY = y}});
        game.Wait(0.6s);
    }
    void Send(SDL_Event event)
    {
        // SDL copies the event into its queue, so a local one will do; the step lets the game take
        // it out.
        SDL_PushEvent(&event);
        game.Step();
    }

    Driver& game;
    int x = 0;
    int y = 0;
    uint32_t held = 0;
};
} // namespace

TEST(Village, MouseDoesWhatFingersDo)
{
    Driver game("beginner", LayOut);
    Mouse mouse{game};
    const Vec2 mine = game.PlaceOf({25, 31});
    mouse.Drag(mine, mine, SDL_BUTTON_RIGHT);
    EXPECT_EQ(SelectedId(), 0);
    mouse.Drag(mine, mine);
    EXPECT_EQ(SelectedId(), c_theMine);
    // The click before has selected the mine, so this drag carries it three cells along y, from
    // (24, 30) to (24, 33).
    mouse.Drag(mine, game.PlaceOf({25, 34}));
    EXPECT_EQ(CellOf(game, c_theMine), Vec2(24, 33));

    const float scale = Layer().scale();
    const Vec2 tower = game.PlaceOf({30, 24});
    mouse.MoveTo(tower);
    mouse.Turn(1);
    EXPECT_GT(Layer().scale(), scale);
    EXPECT_LT(game.PlaceOf({30, 24}).distance(tower), 2) << "what is under the pointer stays there";
    mouse.Turn(-2);
    EXPECT_LT(Layer().scale(), scale);

    const float smaller = Layer().scale();
    game.Tap("m_openButton");
    mouse.Turn(1);
    EXPECT_EQ(Layer().scale(), smaller) << "the chat lies over the village";
}

TEST(Village, TheSecondHalfOfADoubleClickClosesNothing)
{
    Driver game("grown");
    for (const char* button : {"m_buttonShop", "m_menuBattleControl"})
        for (const int frames : {4, 8}) // an eighth to a quarter of a second
        {
            // The second tap comes when the window may already be open, and must not count as a
            // tap beside it.
            game.DoubleTap("GuiLayer", button, frames);
            game.Wait(1s);
            EXPECT_TRUE(Dialogs().GetCurrentDialog()) << button;
            game.stage.tap({10, 400});
            game.Wait(0.5s);
            EXPECT_FALSE(Dialogs().GetCurrentDialog()) << "a tap beside it does";
        }
}

TEST(Village, TheBackKeyTakesAwayWhatLiesOverTheVillage)
{
    Driver game("grown");
    game.TapBuilding(c_castle);
    EXPECT_NE(SelectedId(), 0);
    game.Back();
    game.Step(2);
    EXPECT_EQ(SelectedId(), 0);

    game.Tap("m_buttonHammer");
    game.See("BuildingUpgradeSelector");
    game.Back();
    game.SeeNo("BuildingUpgradeSelector");

    // Puts a wall on trial into the village; it becomes the temporary object that the back key has
    // to drop.
    Layer().AddBuildingGizmo(c_wall, {});
    EXPECT_TRUE(HomeMapController::GetTempObject());
    game.Back();
    game.Step(2);
    EXPECT_FALSE(HomeMapController::GetTempObject());
    EXPECT_FALSE(Dialogs().GetCurrentDialog());

    game.Back();
    game.Wait(0.5s);
    EXPECT_TRUE(Dialogs().GetCurrentDialog()) << "then it asks whether to leave";
}
