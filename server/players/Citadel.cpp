#include "server/players/Prepared.h"

namespace server
{

namespace
{

constexpr int c_citadelRunes = 50;

/// The clans have fought the citadel for a while, and each member has won other stars than the next.
void FightCitadel(World& world)
{
    int stars = 5;
    for (auto& [id, alliance] : world.alliances)
        for (auto& [userId, member] : alliance.members)
            member.citadelStars = stars = (stars * 5 + 3) % 9;
}

void AddCitadel(Turn& turn, Growth growth)
{
    if (growth == Growth::Beginner)
        return;
    turn.player.resources[c_citadelRunes] = growth == Growth::Largest ? 2500 : 110;
    FightCitadel(turn.game.world);
}

const Preparation c_citadel("citadel", AddCitadel);

} // namespace

} // namespace server
