#include "server/calls/Calls.h"

#include "server/Secrets.h"

namespace server
{

namespace
{

Json GetTime(GuestTurn& turn)
{
    return ToJson(turn.now);
}

Json GetIndexer(GuestTurn& turn)
{
    return turn.game.indexer();
}

Json Registration(GuestTurn& turn)
{
    Player player;
    player.id = std::to_string(++turn.game.world.lastPlayerId);
    player.authKey = RandomText(32);
    player.password = RandomText(16);
    player.registered = player.lastLogin = turn.now;
    player.language = Text(turn.args, "locale");
    FromJson(turn.args, player.device);
    player.protectedUntil = turn.now + 3 * 24 * 3600;
    player.resources = {{0, 500}, {1, 1000}, {2, 1000}};
    Json answer = Object({{"userId", player.id}, {"authKey", player.authKey}, {"password", player.password}});
    turn.game.world.players.emplace(player.id, std::move(player));
    return answer;
}

Json Login(Turn& turn)
{
    turn.player.lastLogin = turn.now;
    FromJson(turn.args, turn.player.device);
    turn.player.device.erase("password");
    return Json(true);
}

Json SetToken(Turn& turn)
{
    turn.player.pushToken = Text(turn.args, "token");
    return Json(true);
}

Json GetPushdCredentials(Turn& turn)
{
    turn.player.pushSecret = RandomText(32);
    return Object({{"websocket", Object({{"host", "wss://localhost"},
                                         {"port", turn.game.port},
                                         {"token", turn.player.pushSecret},
                                         {"networkIdent", "android"}})}});
}

Json Nothing(Turn&)
{
    return {};
}

} // namespace

void AddAccountCalls(CallTable& table)
{
    table.guestCalls.insert({{"getTime", GetTime}, {"getIndexer", GetIndexer}, {"registration", Registration}});
    table.calls.insert({
        {"login", Login},
        {"setToken", SetToken},
        {"getPushdCredentials", GetPushdCredentials},
        {"ping", Nothing},
    });
}

} // namespace server
