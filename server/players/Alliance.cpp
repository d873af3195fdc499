#include "server/players/Prepared.h"

#include <algorithm>

#include "server/rules/Alliances.h"
#include "server/rules/Neighbours.h"

namespace server
{

namespace
{

/// The grown player is a member of the neighbours' first alliance that has room; the largest leads their last.
void JoinAlliance(Turn& turn, Growth growth)
{
    auto& alliances = turn.game.world.alliances;
    if (growth == Growth::Beginner || alliances.empty())
        return;
    const GameData& data = turn.game.data;
    if (growth == Growth::Grown)
    {
        const auto found = std::ranges::find_if(alliances, [&](auto& entry) { return HasRoom(data, entry.second); });
        if (found != alliances.end())
            Join(turn, turn.player, found->second, FirstRole(data));
        return;
    }

    Alliance& alliance = alliances.rbegin()->second;
    if (!HasRoom(data, alliance))
        return;
    for (auto& [userId, member] : alliance.members)
        if (member.role == OwnerRole(data))
            member.role = FirstRole(data);
    Join(turn, turn.player, alliance, OwnerRole(data));
}

/// A neighbour greets the player and asks for units.
void Welcome(Turn& turn, Alliance& alliance)
{
    Player* neighbour = turn.game.world.Find(alliance.members.rbegin()->first);
    if (!neighbour || neighbour == &turn.player || !alliance.help.empty())
        return;
    AddLine(turn, alliance, 0, ToJson("Welcome! Ask for soldiers whenever you need some."), neighbour);
    AskAsNeighbour(turn, alliance, *neighbour);
}

const Preparation c_alliance("alliance", [](Turn& turn, Growth growth) {
    JoinAlliance(turn, growth);
    if (Alliance* alliance = turn.game.world.AllianceOf(turn.player))
        Welcome(turn, *alliance);
});

} // namespace

} // namespace server
