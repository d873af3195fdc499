#include <cstdlib>

#include <gtest/gtest.h>

#include "server/SmallGame.h"
#include "server/rules/Neighbours.h"

using server::Json;

namespace
{

/// Every name that a call may read, each with the same value, alone and inside lists.
std::string Everything(const std::string& value)
{
    std::string members;
    for (const char* name :
         {"id",         "typeId",          "buildingId",    "buildingId1", "buildingId2", "userId",     "amount",
          "level",      "armyId",          "count",         "boostId",     "unitId",      "spellId",    "heroId",
          "abilityId",  "chestId",         "lot",           "sublot",      "pointId",     "perkTaskId", "progress",
          "clientData", "presetId",        "protectionId",  "relicId",     "artefactId",  "diamondId",  "portalId",
          "number",     "libId",           "offset",        "limit",       "paid",        "nextAmount", "missionId",
          "fairId",     "battleId",        "noticeId",      "roleId",      "allianceId",  "newOwnerId", "x",
          "y",          "alternativeCost", "duration",      "starmoney",   "minPvpScore", "path",       "value",
          "title",      "message",         "transactionId", "targetId",    "deferredKey", "key",        "commands"})
        members += "\"" + std::string(name) + "\":" + value + ",";
    std::string all = "{" + members;
    for (const char* name : {"units", "spells", "resource", "positions", "users", "ids", "storeLots"})
        all += "\"" + std::string(name) + "\":[" + value + ",{" + members + "\"last\":0}],";
    return all + R"("slots":{"units":[)" + value + "]}}";
}

} // namespace

TEST(Calls, BearWhateverComesAndNobodyGetsRichByIt)
{
    std::vector<std::string> arguments = {
        "null", "[]", "{}",
        R"({"id":"1","buildingId":1,"buildingId1":1,"buildingId2":2,"presetId":99,"units":[{"typeId":1,"amount":-2},{"id":1,"amount":2147483647}],
            "spells":7,"positions":[{"id":1},null,3],"resource":[{"id":1,"amount":-1000}],"path":"..","value":1,"userId":"2","title":"Owls",
            "allianceId":"2","roleId":"9","offset":-5,"limit":99999,"battleId":"1","commands":"end\nused\ngot 1\nend x y","progress":"-1",
            "slots":{"units":[1]},"ids":[null],"users":["1","2"],"deferredKey":"k","key":"k","paid":-1,"message":"<&"})"};
    for (const char* value : {"null", "-1", "-7", "1", "4294967297", "9223372036854775807", "-9223372036854775808",
                              "1e300", "\"nan\"", "\"a\\u0000b.c\"", "[]", "{}", "true"})
        arguments.push_back(Everything(value));

    SmallGame small;
    const char* const content = std::getenv("QZK_CONTENT");
    server::GameData whole = server::GameData::Load(content ? content : "");
    if (!whole.buildings.empty())
        small.game.data = std::move(whole);
    server::AddNeighbours(small.game.world, small.game.data, small.now);
    server::Player& player = small.AddPlayer("100");
    player.charges = {{1, 1}};
    for (const std::string& args : arguments)
        for (const auto& [name, call] : server::AllCalls().calls)
        {
            SCOPED_TRACE(std::string(name) + args.substr(0, 40));
            ASSERT_NE(server::ToText(small.Call(std::string(name), args, "100")), "");
            small.now += 1000;
            for (auto& [resource, amount] : player.resources)
            {
                EXPECT_GE(amount, 0) << resource;
                EXPECT_LT(amount, 100'000) << resource;
                amount = std::clamp<int64_t>(amount, 0, 1000);
            }
            for (const auto& [charge, amount] : player.charges)
                EXPECT_LT(amount, 100) << charge;
        }
    const Json file = server::Parse(server::ToText(server::ToJson(small.game.world)));
    EXPECT_TRUE(server::Has(server::Get(file, "players"), "100"));
}

TEST(Calls, TellOthersOnceAndInFewWords)
{
    SmallGame small;
    small.AddPlayer("2");
    small.Call("allianceCreate", R"({"title":"Owls"})");
    small.Call("allyRequestFromAllySend", R"({"users":["2","2"]})");
    EXPECT_EQ(small.pushes, "2:alliance.invite ");
    small.Call("allianceSendMessage", R"({"message":"a)" + std::string(10'000, '\x80') + "\"}");
    const size_t length = small.Text("allianceGetDialog").size();
    EXPECT_GT(length, 100u);
    EXPECT_LT(length, 2000u);
}

TEST(Calls, TellThePriceOfEachLotThatIsSoldOnce)
{
    SmallGame small;
    server::Add(small.game.data.library, "billing", server::Parse(R"([{"id":1,"storeLot":"a","amount":80}])"));
    EXPECT_EQ(small.Text("getUserBillings", R"({"storeLots":["a","b","a"]})"),
              R"([{"storeLot":"a","baseAmount":80,"amountWithPerk":80,"amount":80}])");
}

TEST(Calls, RefuseTextsThatAreNestedWithoutEnd)
{
    EXPECT_TRUE(server::Parse(std::string(200'000, '[') + std::string(200'000, ']')).IsNull());
    EXPECT_FALSE(server::Parse(R"(["[[\"{{"])").IsNull());
}
