#include "server/calls/Calls.h"

#include "server/calls/Changes.h"
#include "server/rules/Prices.h"

namespace server
{

namespace
{

Json GetSelfInfo(Turn& turn)
{
    const Player& player = turn.player;
    Json user = Object({{"id", player.id},
                        {"level", LevelOf(turn.game.data, player.experience)},
                        {"unit", Array(player.units,
                                       [](const auto& unit) {
                                           return Object({{"id", unit.first}, {"amount", unit.second}});
                                       })},
                        {"pvpScore", player.pvpScore},
                        {"tutorProgress", player.tutorProgress},
                        {"registrationTime", player.registered}});
    if (player.lastPayment)
        Add(user, "timeFromLastPayment", ToJson(turn.now - player.lastPayment));
    for (const char* member : {"villageCaption", "experience", "resource", "starmoney", "battlePassResource",
                               "research", "protectionExpireTime", "attackIndex", "allianceId", "alliance"})
    {
        Json value = StateMember(turn, member);
        if (!value.IsNull())
            Add(user, member, std::move(value));
    }
    return Object({{"user", std::move(user)}});
}

Json BoostGetAll(Turn& turn)
{
    return Object({{"boost", StateMember(turn, "boost")}});
}

} // namespace

void AddStateCalls(CallTable& table)
{
    table.calls.insert({
        {"getSelfInfo", GetSelfInfo},
        {"state", Changes},
        {"boostGetAll", BoostGetAll},
    });
}

} // namespace server
