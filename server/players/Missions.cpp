#include "server/players/Prepared.h"

namespace server
{

namespace
{

/// The tutorial wins the first mission; a grown player has won half of them, the largest all.
void WinMissions(Turn& turn, Growth growth)
{
    const Items missions(turn.game.data.library, "mission");
    const auto all = missions.end() - missions.begin();
    auto left = growth == Growth::Largest ? all : growth == Growth::Grown ? all / 2 : 1;
    for (const Json& mission : missions)
        if (left-- > 0 && !Bool(Get(mission, "special"), "isHidden"))
            turn.player.missions[Text(mission, "id")] = {3, 100, turn.player.registered};
    if (growth == Growth::Grown || growth == Growth::Largest)
        Set(turn.player.settings, "IsPvpUnlocked", Json(true));
}

const Preparation c_missions("missions", WinMissions);

} // namespace

} // namespace server
