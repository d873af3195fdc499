#include "server/rules/OldVillages.h"

#include <set>

namespace server
{

namespace
{

constexpr int64_t c_remembered = 8 * 24 * 3600;

/// The players who can't be dropped: those whom a clan's chat names, also in battles shared there, last season's
/// winners, and whoever is in a battle.
std::set<std::string> Needed(const World& world)
{
    std::set<std::string> ids, shared;
    for (const auto& [id, alliance] : world.alliances)
        for (const ChatLine& line : alliance.dialog)
        {
            ids.insert(line.userId);
            shared.insert(Text(line.message, "battleId"));
        }
    for (const Battle& battle : world.battles)
        if (!battle.finished || shared.contains(battle.id))
            ids.insert({battle.attackerId, battle.defenderId});
    for (const Json& winner : Items(world.lastWinners))
        ids.insert(Text(winner, "userId"));
    return ids;
}

} // namespace

void ForgetOldVillages(World& world, int64_t now)
{
    const std::set<std::string> needed = Needed(world);
    std::set<std::string> gone;
    for (const auto& [id, player] : world.players)
        if (player.unplayed && player.allianceId.empty() && player.lastLogin + c_remembered < now &&
            !needed.contains(id))
            gone.insert(id);
    for (const std::string& id : gone)
        world.players.erase(id);
    // Their own raids can't be avenged any more.
    std::erase_if(world.battles, [&](const Battle& battle) { return gone.contains(battle.attackerId); });
}

} // namespace server
