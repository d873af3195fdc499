#include "server/players/Prepared.h"

namespace server
{

namespace
{

/// A prepared player has seen today's login windows.
void AddGreetings(Turn& turn, Growth)
{
    Set(turn.player.settings, "PrevSessionStartTime", Json(turn.now));
    for (const char* list : {"issue", "cycle"})
        for (const Json& window : Items(turn.game.data.Rule("LoginWindow_Config"), list))
            Set(turn.player.settings, "LoginWindow_" + Text(window, "name") + "_Shown", Json(true));
    Set(turn.player.settings, "crusade", Object({{"CrusadeStartShown", true}})); // that greets him once in each
    const Json& news = Get(turn.game.data.library, "globalNews");
    if (!news.IsObject())
        return;
    for (const auto& item : news.GetObject())
        Set(turn.player.settings, "LoginWindow_UpdateWindow_" + Text(item.value, "ident") + "_Shown", Json(true));
}

const Preparation c_greetings("greetings", AddGreetings);

} // namespace

} // namespace server
