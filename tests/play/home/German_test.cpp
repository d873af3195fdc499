// In German, whose words are the longest: every window that a button at home or a building's menu opens.

#include "dialogs/vorlaith/home/GuiLayer.h"
#include "tests/play/menus/Menus.h"
#include "tests/play/upgrade/ObjectWindows.h"
#include "tests/support/driver/Monkey.h"

namespace
{
/// Huts without a menu, walls, and what stands at the map's edge.
const std::set<int> c_passedBy = {8, 11, 13, 14, 15, 16, 201, 202, 203, 210, 211};
} // namespace

TEST(German, FitsEveryWindow)
{
    Monkey visitor({.player = "largest"}, 1, false);
    Driver& game = visitor.Game();
    game.Tap("m_buttonSettings");
    game.Tap("m_buttonLanguage");
    game.See("Settings2Dialog", "Einstellungen");
    visitor.GoHome();
    game.Picture("home");
    for (const char* button :
         {"m_menuBattleControl", "m_buttonShop", "m_menuMessageControl", "m_buttonClan", "m_openButton"})
    {
        game.Tap(button);
        game.Wait(1s);
        game.Picture(button);
        visitor.GoHome();
    }

    std::set<int> types;
    for (const server::Building& building : game.Record().buildings)
        if (!c_passedBy.contains(building.typeId))
            types.insert(building.typeId);
    for (const int type : types)
    {
        const auto select = [&] {
            home_screen::Layer().SelectBuilding(nullptr);
            game.TapBuilding(type);
            game.Wait(0.5s);
            return &game.TopWindow() == GuiLayer::GetActive();
        };
        if (!select()) // what waits over it opens at once
        {
            game.Picture(std::to_string(type));
            visitor.GoHome();
            continue;
        }
        for (const std::string& button : Buttons())
        {
            if (!select() || !game.Sees(button)) // some serve once
                continue;
            game.Tap(button);
            game.Wait(1s);
            game.Picture(std::to_string(type) + " " + button);
            visitor.GoHome();
        }
    }
}
