/*
 * Sends the calls of a whole login to a GameServer as one posted JSON batch and checks the reply.
 * One list of call names serves both directions: it gives the request its elements and then, by
 * position, tells which ident the next answer must carry and under which name its result is kept.
 * So the reply has to hold one answer for each call, in the order asked. After the loop has paired
 * them, a few results are looked up by name and compared as text.
 */
#include <gtest/gtest.h>

#include "tests/support/RawClient.h"

using server::GameServer;
using server::Json;

namespace
{

/// What the game asks for when it comes in, in this order.
const std::vector<const char*> c_loginCalls = {"getTime",
                                               "getSettings",
                                               "getSelfInfo",
                                               "boostGetAll",
                                               "allianceAvailableTimestamp",
                                               "cemeteryGet",
                                               "getBuildings",
                                               "boost_getArmoryQueue",
                                               "boost_getTrapCharges",
                                               "perkTask_list",
                                               "getProtections",
                                               "getResearchQueue",
                                               "getMissions",
                                               "getTop",
                                               "getAllianceTop",
                                               "getLastWeekAllianceTop",
                                               "allianceGetDialog",
                                               "globalChat_join",
                                               "alliance_sharing_getRequests",
                                               "alliance_sharing_requestCooldownEnd",
                                               "alliance_sharing_getUnits",
                                               "getAllianceTourneyEndDate",
                                               "allyRequestFromUserGetAll",
                                               "allyRequestFromAllyGetAll",
                                               "getPushdCredentials",
                                               "heroesGetList",
                                               "hero_tavern_getSlots",
                                               "spellList",
                                               "artefactGetList",
                                               "cloverGetAll",
                                               "chestGetAll",
                                               "userReviewIsAvailable",
                                               "userReviewCount",
                                               "paymentsCount",
                                               "battle_getActiveDefence",
                                               "league_myTop",
                                               "league_previousWinners",
                                               "alliance_dailyQuest_getStatus",
                                               "bundle_getActive",
                                               "getBigBundle",
                                               "bundle_rewardGet",
                                               "citadel_billings",
                                               "fairNextBattleInfo",
                                               "getCake",
                                               "diamond_getAll",
                                               "topEventGet",
                                               "crusade_getInfo",
                                               "crusade_getNotices",
                                               "getNotices",
                                               "getOpenTransactions",
                                               "consumables_list",
                                               "consumables_effects",
                                               "shop_purchases",
                                               "battle_version",
                                               "ping",
                                               "state"};

} // namespace

// The list ends with state, whose result must be an empty object: what the calls before it have
// told must not be told again. With state further up the list this would prove less.
TEST(Login, AnswersTheWholeBatchAndHasNothingLeftToTell)
{
    // Declared before the player, who is made from it, so that it is also destroyed after him.
    GameServer game;
    RawPlayer player(game);
    std::string calls;
    // The name ping becomes {"name":"ping","ident":"ping000","args":{}}. The comma goes before an
    // element, and calls is empty for the first one alone, so no comma leads or trails.
    for (const char* name : c_loginCalls)
        calls += std::string(calls.empty() ? "" : ",") + R"({"name":")" + name + R"(","ident":")" + name +
                 R"(000","args":{}})";
    const Json answer = server::Parse(player.Post(R"({"calls":[)" + calls + "]}").body);

    size_t i = 0;
    std::map<std::string, std::string> results;
    for (const Json& element : server::Items(answer, "results"))
    {
        // ASSERT and not EXPECT: with one answer too many, the lines below would read past the end
        // of the list, so the test has to stop here.
        ASSERT_LT(i, c_loginCalls.size());
        EXPECT_EQ(server::Text(element, "ident"), std::string(c_loginCalls[i]) + "000");
        // The index moves on only after it has chosen the key. No name stands twice in the list,
        // so no result overwrites another.
        results[c_loginCalls[i++]] = server::ToText(server::Get(element, "result"));
    }
    // The loop passes on too few answers, even on none; this count catches that.
    EXPECT_EQ(i, c_loginCalls.size());
    // A name without an answer gives an empty string from the map, so the comparison fails instead
    // of throwing.
    EXPECT_EQ(results["state"], "{}");
    EXPECT_EQ(results["paymentsCount"], R"({"result":0})");
    EXPECT_NE(results["getSelfInfo"].find(R"("id":")" + player.id + "\""), std::string::npos);
    // A fragment of the text, so it depends on these three fields being written next to each other
    // in this order.
    EXPECT_NE(results["getBuildings"].find(R"("id":1,"typeId":1,"level":1)"), std::string::npos);
}
