#include "server/players/Prepared.h"

#include "server/rules/Alliances.h"

namespace server
{

namespace
{

/// The grown player is a member of the neighbours' first alliance; the largest leads their last.
void JoinAlliance(Turn& turn, Growth growth)
{
    auto& alliances = turn.game.world.alliances;
    if (growth == Growth::Beginner || alliances.empty())
        return;
    const GameData& data = turn.game.data;
    if (growth == Growth::Grown)
        return Join(turn, turn.player, alliances.begin()->second, FirstRole(data));

    Alliance& alliance = alliances.rbegin()->second;
    for (auto& [userId, member] : alliance.members)
        if (member.role == OwnerRole(data))
            member.role = FirstRole(data);
    Join(turn, turn.player, alliance, OwnerRole(data));
}

const Preparation c_alliance("alliance", JoinAlliance);

} // namespace

} // namespace server
