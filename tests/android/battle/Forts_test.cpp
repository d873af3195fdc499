// The forts of the crusade, attacked with what can be hired there.

#include "engine/files/Files.h"
#include "server/Calendar.h"
#include "server/GameServer.h"
#include "server/calls/Calls.h"
#include "tests/android/battle/Arena.h"

namespace
{
using namespace arena;

constexpr const char* c_twoPacks = R"("units":[1,1])";
constexpr const char* c_afterThreeForts = R"("units":[1,1,1,2],"spells":[1],"heroes":[11])";
constexpr const char* c_afterFourForts = R"("units":[1,1,1,2,2],"spells":[1],"heroes":[11])";

/// From the best side.
int Stars(server::GameServer& host, const std::string& playerId, int fort, const std::string& packs)
{
    const server::Json args = server::Parse(R"({"missionId":)" + std::to_string(fort) + R"(,"slots":{)" + packs + "}}");
    std::string config;
    host.WithPlayer(playerId, [&](server::Turn& turn) {
        turn.player.crusade.slots = {{"unit", 5}, {"spell", 2}, {"hero", 3}};
        server::Turn atSea{turn.game, turn.player, args, server::CurrentEventInterval(turn.now).start};
        config = server::Text(server::AllCalls().calls.at("battle_startCrusade")(atSea), "config");
    });
    const Arena arena;
    const Sight sight(config);
    int most = 0;
    for (const Cell side : sight.Sides())
        most = std::max(most, arena.Fight(config, Storm(sight, side)));
    return most;
}
} // namespace

TEST(Forts, TheLastThreeAskForMoreThanTwoPacks)
{
    server::GameServer host({.content = engine::files::packagePath()});
    const std::string playerId = host.AddPlayer("grown").userId;
    for (const auto& [fort, packs] : {std::pair(4, c_afterThreeForts), {5, c_afterFourForts}, {6, c_afterFourForts}})
    {
        EXPECT_EQ(Stars(host, playerId, fort, c_twoPacks), 0) << fort;
        EXPECT_EQ(Stars(host, playerId, fort, packs), 3) << fort;
    }
}
