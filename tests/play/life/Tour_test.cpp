// Every window that a button at home or a building's menu opens, in German, whose words are the longest.

#include "dialogs/vorlaith/home/GuiLayer.h"
#include "tests/play/menus/Menus.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/driver/Monkey.h"
#include "utils/Settings.h"

const std::set<int> c_outOfReach = {8, 13, 14, 15, 16, 201, 202, 203, 210, 211};

TEST(German, FitsEveryWindow)
{
    Monkey visitor({.player = "largest"}, 1, false);
    Driver& game = visitor.Game();
    game.Tap("m_buttonSettings");
    game.Tap("m_buttonLanguage");
    game.See("Settings2Dialog", "Einstellungen");
    visitor.GoHome();

    for (const char* button : {"m_menuBattleControl", "m_button_OnArmy", "m_buttonShop", "m_menuMessageControl", "m_buttonClan", "m_openButton"})
    {
        game.Tap(button);
        game.Wait(1s);
        game.Picture(button);
        visitor.GoHome();
    }
    std::set<int> types;
    for (const server::Building& building : game.Record().buildings)
        types.insert(building.typeId);
    for (const int type : types)
    {
        if (type == c_wall)
            continue;
        home_screen::Layer().SelectBuilding(nullptr);
        if (c_outOfReach.contains(type))
            continue;
        game.TapBuilding(type);
        game.Wait(1s);
        if (&game.TopWindow() != GuiLayer::GetActive()) // what waits over it was tapped
        {
            game.Picture(std::to_string(type));
            visitor.GoHome();
            continue;
        }
        const Lines buttons = Buttons();
        for (const std::string& button : buttons)
        {
            home_screen::Layer().SelectBuilding(nullptr);
            game.TapBuilding(type);
            game.Wait(0.5s);
            if (!game.Sees(button)) // it was used up
                continue;
            game.Tap(button);
            game.Wait(1s);
            game.Picture(std::to_string(type) + " " + button);
            visitor.GoHome();
        }
    }
}
