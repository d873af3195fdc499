/*
 * Tests the layer between the game's requests and the protocol in both directions. Requests made
 * through NetworkGame are compared with the calls the server received; prepared answers are sent
 * back under a chosen ident, and the listener writes down what it is told. Exchange drives both:
 * it flushes the queue and pumps the line until a closing ping is answered. The tests run it once
 * before their first check, so that the traffic of the connection itself doesn't mix with theirs.
 */
#include "game_logic/controller/NetworkGame.h"

#include "common/utils/JsonHelper.h"
#include "game_logic/alliance/ClanInfo.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/controller/NetworkGameListener.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/player/GameInfo.h"
#include "game_logic/player/MissionInfo.h"
#include "game_logic/player/UserInfo.h"
#include "game_logic/village/BuildingInfo.h"
#include "tests/support/Complaints.h"
#include "tests/support/GameLine.h"

#include <gtest/gtest.h>

namespace
{
/// Writes down what it is told.
struct Listener final : NetworkGameListener
{
    void ConnectionFailed() override {}
    void ProtocolError() override {}
    void OnServerMaintenance() override {}
    // Handed out by reference and replaced in GotGameInfo, so a later state change builds on what
    // the earlier ones left.
    GameInfo& GetGameInfo() override { return info; }
    std::string GetBattleVersion() override { return "v1"; }

    void GotGameInfo(const GameInfo& got) override
    {
        info = got;
        Tell("info");
    }
    void UnitCountChanged(const UnitBreeder& units) override { Tell("units", units.kind, units.unitId); }
    void GotBuildingsInfo(const std::string& ident, const JsonValue&) override { Tell("buildings:" + ident); }
    void BuildStarted(int serverId, int clientId) override { Tell("build", serverId, clientId); }
    void UpgradeStarted() override { Tell("upgrade"); }
    void UpgradeCanceled() override { Tell("upgradeCanceled"); }
    void ResourceCollected(int buildingId, const ResourceMap& resources) override
    {
        Tell("collect", buildingId);
        // An empty name leaves just the numbers: 10 of resource 3 is written as "/3/10 ".
        for (const auto& [id, amount] : resources)
            Tell("", id, amount);
    }
    void OnAccelerateBuilding() override { Tell("done"); }
    void OnStartBattle(BattleInfo battle) override { Tell("battle", battle); }
    void OnStartMission(BattleInfo battle) override { Tell("mission", battle); }
    void OnStartReplay(BattleInfo battle) override { Tell("replay", battle); }
    void OnStartDefense(BattleInfo battle) override { Tell("defense", battle); }
    void OnMissions(Missions& missions) override
    {
        Tell("missions");
        for (const auto& [id, mission] : missions)
            Tell(id, mission.GetStars());
    }
    void OnTopData(const char* kind, std::vector<TopEntry>& entries) override
    {
        Tell(kind);
        for (const TopEntry& entry : entries)
            Tell(entry.name, entry.place);
    }
    void OnVisitVillage(std::shared_ptr<UserInfo> user, std::vector<BuildingInfo>& buildings,
                        const JsonValue& perkTasks) override
    {
        Tell("visit:" + user->id, buildings.size(), JsonHelper::GetArraySize(perkTasks));
    }
    void OnBoost() override { Tell("boost", info.GetBoostInfos().size()); }
    void OnArtefact() override { Tell("artefact"); }
    void OnGotUserReviewAvailability(bool available) override { Tell("review", available); }
    void OnGotReviewsCount(int count) override { Tell("reviews", count); }
    void OnStatePart(const std::string& part, const std::string&, const JsonValue&) override { Tell(part); }

    template <class... Numbers>
    void Tell(const std::string& what, Numbers... numbers)
    {
        // Numbers are joined with slashes and a space ends the entry, so Tell("build", 812, 0)
        // gives "build/812/0 ". A bool is written as 1 or 0.
        told += what;
        ((told += "/" + std::to_string(numbers)), ...);
        told += " ";
    }
    void Tell(const std::string& what, const BattleInfo& battle)
    {
        // The error code, the marks and the config run together before the slash, and "-" stands
        // for no config at all. An empty config adds nothing, so "battle:revenge/5 " has one,
        // while "replay:LOCKED-/0 " has none.
        Tell(what + ":" + battle.errorCode + (battle.isRevenge ? "revenge" : "") +
                 (battle.isTutorial ? "tutorial" : "") + (battle.config ? *battle.config : "-"),
             battle.targetId);
    }

    GameInfo info;
    std::string told;
};

class NetworkGameTest : public testing::Test
{
protected:
    NetworkGameTest()
    {
        AllowComplaints("battlepass lib not found"); // the design data may not be loaded
        line.StartClient();
        // The game and its listener are in place before the line connects, so no answer can arrive
        // unheard.
        game = std::make_unique<NetworkGame>(line.protocol.get());
        game->SetListener(&listener);
        EXPECT_TRUE(line.Connect());
    }

    /// Sends what is queued and waits until everything is answered.
    void Exchange()
    {
        bool answered = false;
        line.protocol->SubscribeToIdent("end", [&](const std::string&, const JsonValue&) { answered = true; });
        // The ping is queued behind everything else, so its answer shows that the earlier requests
        // have been dealt with.
        line.protocol->AddRequestToBatch("end", "ping", false);
        ASSERT_TRUE(line.Pump([&] { return answered; }));
        for (int i = 0; i < 3; ++i)
            line.Step(); // the state stands behind the end
    }

    // Declared before the game, so that the protocol the game points to outlives it.
    GameLine line;
    std::unique_ptr<NetworkGame> game;
    Listener listener;
};
} // namespace

TEST_F(NetworkGameTest, RequestsSayWhatTheyShould)
{
    // Expected calls are written as name, colon, ident and arguments. Two GetSelfInfo calls in a
    // row send only one request for each part, and changes that touch the player's state ask for
    // it afterwards.
    const struct
    {
        std::function<void(NetworkGame&)> request;
        const char* sent;
    } cases[] = {
        {[](NetworkGame& g) { g.GetSelfInfo(), g.GetSelfInfo(); }, "getSelfInfo:info{} boostGetAll:boostGetAll{} "},
        {[](NetworkGame& g) { g.AccelerateBuilding(5, true); },
         R"(accelerateBuilding:accelerateBuilding{"buildingId":5} getBuildings:getBuildings{} state:state{} )"},
        {[](NetworkGame& g) { g.ChangePlayerName("a\"b", true); },
         R"(playerRename:playerRename{"name":"a\"b","free":true} state:state{} )"},
        {[](NetworkGame& g) { g.SetLaguage("de"); }, R"(setLanguage:{"language":"de"} )"},
        {[](NetworkGame& g) { g.StartBattle(2); },
         R"(battle_startPvp:battle_startPvp{"version":"v1","attemptsCount":2} )"},
        {[](NetworkGame& g) { g.StartMission("m", true), g.StartMission("m", false); },
         R"(battle_startMission:battleStartMission_tutor{"id":"m","version":"v1"} )"
         R"(battle_startMission:battleStartMission{"id":"m","version":"v1"} )"},
        {[](NetworkGame& g) {
             // A duration of 0 is left out of the arguments, while 30 is sent; an empty list of
             // units is sent as an empty array.
             g.StartDefenseBattle({{1, 2, 3}}, 0), g.StartDefenseBattle({}, 30);
         },
         R"(battle_defenseConfig:battleStartDefense{"units":[{"id":1,"level":2,"amount":3}]} )"
         R"(battle_defenseConfig:battleStartDefense{"units":[],"duration":30} )"},
        {[](NetworkGame& g) { g.PlayReplay("r"); }, R"(battle_replay:battle_replay{"battleId":"r"} state:state{} )"},
        {[](NetworkGame& g) { g.RpcStartRevengeOld("n"), g.RpcStartRevenge("b"); },
         R"(battle_startRevenge:battle_startRevenge{"noticeId":"n","version":"v1"} )"
         R"(battle_startRevengeFromBattleLog:battle_startRevenge{"battleId":"b","version":"v1"} )"},
        {[](NetworkGame& g) { g.RpcStartBastion(4, true); },
         R"(battle_startBastion:battleStartMission{"fairId":4,"forStarmoney":true,"version":"v1"} )"},
        {[](NetworkGame& g) { g.VisitVillage("u"); }, R"(getUserVillage:visitVillage{"userId":"u"} )"},
        {[](NetworkGame& g) { g.GetTop(); },
         R"(getTop:userLeagueScore{"offset":0,"limit":100,"withNames":1,"top":"userLeagueScore"} )"},
    };
    Exchange();
    for (const auto& item : cases)
    {
        // The server's list keeps growing, so only the calls from this place on belong to the
        // case.
        const size_t before = line.server.Calls().size();
        item.request(*game);
        Exchange();
        const auto calls = line.server.Calls();
        std::string sent;
        for (size_t i = before; i < calls.size(); ++i)
        {
            // An ident arrives with three more characters at its end, which are cut off here; a
            // call sent without an ident, such as setLanguage, has nothing to cut.
            const std::string ident =
                calls[i].ident.substr(0, calls[i].ident.size() - (calls[i].ident.empty() ? 0 : 3));
            // The ping that Exchange adds is no part of the request under test.
            if (ident != "end")
                sent += calls[i].name + ":" + ident + calls[i].args + " ";
        }
        EXPECT_EQ(sent, item.sent);
    }
}

TEST_F(NetworkGameTest, AnswersReachTheListener)
{
    // The ident alone decides who handles an answer. Wrong types are met in two ways: a 1 where
    // rateUs expects true tells nothing, while perkTasks as a number counts as 0 entries. Of two
    // missions with id 9 the later wins, with 3 stars. Top entries are sorted by place, and
    // villageCaption goes before title. A revenge takes defenderId 5 as its target even with a
    // missionId of 9, a mission takes the 9. A replay with an error code keeps neither config nor
    // map.
    const struct
    {
        const char* ident;
        const char* answer;
        const char* told;
    } cases[] = {
        {"info", R"({"user":{"id":"7"}})", "info units/0/-1 "},
        {"getBuildings", "{}", "buildings:getBuildings "},
        {"build", R"({"result":812,"clientId":null})", "build/812/0 "},
        {"upgrade", "null", "upgrade "},
        {"upgradeCnsl", "null", "upgradeCanceled "},
        {"collect", R"({"buildingId":5,"reward":{"resource":[{"id":3,"amount":10}],"starmoney":2}})",
         "collect/5 /0/2 /3/10 "},
        {"collect", R"({"buildingId":5})", ""},
        {"getMissions", R"({"mission":[{"id":"m10","stars":1},{"id":9,"stars":2},{"id":9,"stars":3}]})",
         "missions m10/1 9/3 "},
        {"getMissions", "{}", "missions "},
        {"userLeagueScore", R"({"result":[{"title":"c","place":3},{"villageCaption":"a","title":"x","place":1}]})",
         "userLeagueScore a/1 c/3 "},
        {"boostGetAll", R"({"boost":[{"id":1},{"id":2}]})", "boost/2 "},
        {"rateUs", "true", "review/1 "},
        {"rateUs", "1", ""},
        {"reviews", "12", "reviews/12 "},
        {"visitVillage", R"({"user":{"id":"9"},"building":[{"id":1}],"perkTasks":{"perkTasks":[1,2]}})",
         "visit:9/1/2 "},
        {"visitVillage", R"({"perkTasks":5})", "visit:/0/0 "},
        {"battle_startPvp", R"({"config":"c","mapId":3})", "battle:c/3 "},
        {"battle_startRevenge", R"({"type":"bastion","defenderId":5,"missionId":9})", "battle:revenge/5 "},
        {"battleStartMission", R"({"defenderId":5,"missionId":9})", "mission:/9 "},
        {"battleStartMission_tutor", "{}", "mission:tutorial/0 "},
        {"battleStartDefense", "{}", "defense:/0 "},
        {"battle_replay", R"({"errorCode":"LOCKED","battleId":"b","config":"c","mapId":3})", "replay:LOCKED-/0 "},
    };
    Exchange();
    for (const auto& item : cases)
    {
        SCOPED_TRACE(std::string(item.ident) + item.answer);
        listener.told.clear();
        // The call's name is free to choose, since the answer finds its way back by the ident.
        line.server.SetAnswer("anything", item.answer);
        line.protocol->AddRequestToBatch(item.ident, "anything", false);
        Exchange();
        EXPECT_EQ(listener.told, item.told);
    }
}

TEST_F(NetworkGameTest, TheStateIsAChange)
{
    // A field that is absent changes nothing. An object ends with "done", even an empty one, but
    // an array isn't a state and tells nothing. A null attackIndex is no change either, while an
    // empty boost list is one and takes the count from 1 back to 0. The parts are told in a fixed
    // order: the last answer begins with heroes, yet perkTask is told first.
    const struct
    {
        const char* answer;
        const char* told;
    } cases[] = {
        {"{}", "done "},
        {"[1]", ""},
        {R"({"experience":1500})", "info boost/0 done "},
        {R"({"attackIndex":null})", "done "},
        {R"({"starmoney":5})", "info boost/0 done "},
        {R"({"boost":[{"id":1}]})", "info boost/1 done "},
        {R"({"boost":[]})", "info boost/0 done "},
        {R"({"buildingChanged":[],"building":[]})", "buildings:state done "},
        {R"({"researchQueue":[],"artefact":[]})", "artefact researchQueue done "},
        {R"({"heroes":[],"notices":[],"mission":[],"research":[],"perkTask":[],"villageCaption":"home"})",
         "perkTask research missions notices heroes info boost/0 done "},
    };
    Exchange();
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.answer);
        listener.told.clear();
        line.server.SetAnswer("anything", item.answer);
        line.protocol->AddRequestToBatch("state", "anything", false);
        Exchange();
        EXPECT_EQ(listener.told, item.told);
    }
    // These values came from separate answers, so none of the later ones may have reset what it
    // didn't mention.
    EXPECT_EQ(listener.info.GetExperience(), 1500);
    EXPECT_EQ(listener.info.GetResource(0), 5);
    EXPECT_EQ(listener.info.GetVillageCaption(), "home");
}

TEST_F(NetworkGameTest, LookUpsAreAnsweredInTheirOrder)
{
    std::string seen;
    const auto look = [&](const char* name) {
        // The callback keeps the bare pointer name, which holds because look is given string
        // literals only.
        game->GetVillageInfo(name, [&seen, name](std::vector<BuildingInfo>&, UserInfo&) { seen += name; });
    };
    // An empty error text counts as success, so both callbacks run, the first asked being the
    // first served.
    line.server.SetAnswer("getUserVillage", R"({"error":"","user":{}})");
    Exchange();
    look("a");
    look("b");
    Exchange();
    EXPECT_EQ(seen, "ab");

    // With a real error the callback of c isn't run, but it must leave the queue, or the next
    // answer would go to c.
    line.server.SetAnswer("getUserVillage", R"({"error":"gone"})");
    look("c");
    Exchange();

    // Lost with its session; the one that still waits is answered in the next.
    line.server.SetAnswer("getUserVillage", "{}");
    look("d");
    // This sends d, whereas e below stays in the queue. The new connection drops d together with
    // its callback; had that callback stayed, the answer meant for e would have gone to d.
    line.protocol->ExecuteRequestBatch();
    look("e");
    ASSERT_TRUE(line.Connect());
    Exchange();
    EXPECT_EQ(seen, "abe");
    // Nor may an answer have arrived for which no callback was left.
    EXPECT_EQ(line.log.Count("Empty callback"), 0);
}
