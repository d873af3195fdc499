/*
 * Checks the server's rules in small games: a test sets up players and data, sends named calls
 * with JSON arguments, and compares the reply or the state behind it. Time passes when a test
 * moves small.now, and what has fallen due is mostly seen after the next call. Many tests call
 * Restart halfway, so that jobs, queues and purchases must outlast it. Battles run through
 * battle_startPvp or a sibling, which gives an id, and battle_finish, which takes a written report
 * that must fit what was offered. Some tests work on a bare World or Turn and call the rule
 * directly.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "server/Calendar.h"
#include "server/Secrets.h"
#include "server/SmallGame.h"
#include "server/calls/BattleShapes.h"
#include "server/players/Prepared.h"
#include "server/rules/AbsenceRaid.h"
#include "server/rules/Alliances.h"
#include "server/rules/BattleReport.h"
#include "server/rules/BattleText.h"
#include "server/rules/Neighbours.h"
#include "server/rules/OldVillages.h"
#include "server/rules/Prices.h"
#include "server/rules/Stock.h"
#include "server/state/Store.h"
#include "tests/support/TemporaryFolder.h"

using server::Json;

TEST(Prices, FollowTheGamesFormulas)
{
    const SmallGame small;
    // Begun steps are charged in full: 240 seconds cost 2 and 241 cost 3. Time below zero costs
    // nothing. The first pair is spelled out so that the type of the list can be deduced.
    for (const auto& [seconds, price] : {std::pair(0, 0), {1, 1}, {60, 1}, {240, 2}, {241, 3}, {-5, 0}})
        EXPECT_EQ(server::TimePrice(small.game.data, seconds), price) << seconds;
    // 550 lies halfway between 100, which costs 1, and 1000, which costs 5, and so costs 3. One
    // more is already rounded up to 4.
    for (const auto& [amount, price] :
         {std::pair(50, 1), {100, 1}, {550, 3}, {551, 4}, {1000, 5}, {10000, 20}, {20000, 40}})
        EXPECT_EQ(server::ResourcePrice(small.game.data, amount), price) << amount;
}

TEST(Village, BuildsFromTheOldLevelToTheNew)
{
    SmallGame small;
    small.Me().buildings[0].speedMultiplier = 2; // as everywhere while the miners have their brew
    small.Me().buildings[0].speedUntil = small.now + 3600;
    // The village is asked for in full first. The state below is then expected to list the new
    // mine as a change, under buildingChanged.
    small.Call("getSelfInfo");
    small.Call("getBuildings");
    // The client sends its own provisional id, -7, and the result is the id that counts from then
    // on.
    const int id = static_cast<int>(
        server::Int(small.Call("startBuilding", R"({"typeId":2,"x":5,"y":6,"clientId":-7})"), "result"));
    EXPECT_EQ(id, server::NextBuildingId(small.Me()) - 1);

    const Json started = small.Call("state");
    const Json& record = *server::Items(started, "buildingChanged").begin();
    // While it is being built a new building has level 0, and it gets level 1 at the finish.
    // Whoever reads the level must expect 0.
    EXPECT_EQ(server::Int(record, "level"), 0);
    EXPECT_FALSE(server::Bool(record, "completed", true));
    EXPECT_EQ(server::Text(record, "processingType"), "build");
    EXPECT_EQ(server::Int(record, "completeTime"), small.now + 60);
    // The cost of 100 is taken from the 1000 at the start, not at the finish.
    EXPECT_EQ(server::Held(small.Me(), 1), 900);

    small.Restart();
    // The finish falls on this very second, so the end time itself counts as done. The ping does
    // nothing but give the server a turn to settle it.
    small.now += 60;
    small.Call("ping");
    EXPECT_EQ(server::FindBuilding(small.Me(), id)->level, 1);
    const server::Building& mine = *server::FindBuilding(small.Me(), id);
    EXPECT_TRUE(mine.completed);
    // 900 seconds give 300, for which the mine in MinesFillAndGiveWhatTheStoreTakes needs 1800.
    // The new mine shares the doubled speed set above, which runs for an hour.
    EXPECT_EQ(server::VolumeNow(small.game.data, mine, small.now + 900), 300);
}

TEST(Village, TellsEverythingAfterARefusal)
{
    SmallGame small;
    small.Call("state");
    // Nothing has changed since the call before, so there is nothing to tell.
    EXPECT_EQ(small.Text("state"), "{}");
    small.Me().resources[1] = 5;
    // Tells the 5 gold now, so that a resource entry after the refusal can't come from this
    // change.
    small.Call("state");
    // A mine costs 100 and he has 5. The result 0 comes back with the client's provisional id.
    EXPECT_EQ(small.Text("startBuilding", R"({"typeId":2,"clientId":-7})"), R"({"result":0,"clientId":-7})");
    // Though the refusal has changed nothing on the server, state must now send stock and
    // buildings again, because the client may already show a building that doesn't exist.
    const Json state = small.Call("state");
    EXPECT_TRUE(server::Has(state, "resource"));
    EXPECT_TRUE(server::Has(state, "building"));
}

// A sale lasts six hours from the moment the player saw it, but no longer than the event's own
// day. The moment comes from settings that the client sends, so a start in the future must not
// bring the lower price.
TEST(Village, ABuildersSaleCountsToItsLastSecond)
{
    constexpr int64_t c_hour = 3600;
    constexpr int c_hut = 3;
    SmallGame small;
    server::BuildingLevel hut;
    hut.costs = {server::Amounts{{1, 100}}};
    hut.builders = 1;
    // A hut costs 100 by the table and 40 in the sale, so the gold that is gone tells which price
    // was used.
    small.game.data.buildings[c_hut] = {c_hut, 1, 1, Class::Builder, 0, {hut}};
    server::Add(small.game.data.library, "promoEvent", server::Parse(R"([{"id":1, "ident":"day",
        "promoType":"builderDiscount", "dailyHours":[15,24],
        "data":{"duration":21600, "upgradeCost":{"resource":{"id":1,"amount":40}}}}])"));

    // Rounds down to a whole day, so that the cases can be written as hours of that day.
    const int64_t midnight = small.now - small.now % (24 * c_hour);
    // Seen at 15:00, the sale runs to 21:00 inclusive, and one second later the price is 100. Seen
    // at 20:00 it would run to 26:00, but the event closes it at 24:00. Hour 39 is 15:00 of the
    // next day.
    const struct
    {
        int64_t seen;
        int64_t bought;
        int64_t price;
    } cases[] = {
        {15 * c_hour, 15 * c_hour, 40},      {15 * c_hour, 21 * c_hour, 40},
        {15 * c_hour, 21 * c_hour + 1, 100}, {20 * c_hour, 24 * c_hour, 40},  // it ends with its event
        {20 * c_hour, 24 * c_hour + 1, 100}, {20 * c_hour, 39 * c_hour, 100}, // the next day's, which he hasn't seen
        {39 * c_hour, 20 * c_hour, 100},                                      // a changed game
    };
    int x = 0;
    for (const auto& one : cases)
    {
        // All the cases share one game and the clock even goes back for the last, so gold and
        // settings are written anew each time.
        small.now = midnight + one.bought;
        small.Me().resources[1] = 1000;
        small.Me().settings =
            server::Object({{"promo_builder_ident", "day"}, {"promo_builder_sale_start", midnight + one.seen}});
        // The huts of earlier cases remain, so each new one needs a tile of its own.
        small.Call("startBuilding", R"({"typeId":3,"y":1,"clientId":-7,"x":)" + std::to_string(++x) + "}");
        EXPECT_EQ(1000 - server::Held(small.Me(), 1), one.price) << one.seen << " " << one.bought;
    }
}

TEST(Village, MinesFillAndGiveWhatTheStoreTakes)
{
    SmallGame small;
    // The pointer stays good only while no building is added, and the game must own a mine, as it
    // is used without a check.
    server::Building* mine = nullptr;
    for (server::Building& building : small.Me().buildings)
        if (building.typeId == 2)
            mine = &building;
    const std::string args = R"({"buildingId":)" + std::to_string(mine->id) + "}";
    // Half an hour gives 300, so the mine makes 600 an hour.
    small.now += 1800;
    EXPECT_EQ(server::VolumeNow(small.game.data, *mine, small.now), 300);
    // The store holds 5000, so there is room for 100. The other 200 must stay in the mine and not
    // be lost.
    small.Me().resources[1] = 4900;
    EXPECT_EQ(server::ToText(server::Get(small.Call("collectResource", args), "reward")),
              R"({"resource":[{"id":1,"amount":100}]})");
    EXPECT_EQ(server::VolumeNow(small.game.data, *mine, small.now), 200);
    // However long he stays away, the mine stops at 600.
    EXPECT_EQ(server::VolumeNow(small.game.data, *mine, small.now + 100000), 600);

    small.now -= 100000; // the clock was ahead, and is corrected
    // This call shows the server the earlier clock. The 200 in the mine must survive that, and the
    // 1200 seconds after it add 200 more, which makes 400.
    small.Call("state");
    small.now += 1200;
    EXPECT_EQ(server::VolumeNow(small.game.data, *mine, small.now), 400);
}

// A unit of type 1 takes 20 seconds and one of type 2 takes 30. Army 1 is therefore done at 20, 40
// and 70, and army 2 starts only then and is done at 100. The spell trains beside the units and
// delays none of them.
TEST(Army, TrainsOneUnitAndOneSpellSideBySideAndOneArmyAtATime)
{
    SmallGame small;
    small.Call(
        "enqueueArmyItem",
        R"({"armyId":1,"units":[{"typeId":1,"amount":2},{"typeId":2,"amount":1}],"spells":[{"typeId":1,"amount":1}]})");
    small.Call("enqueueArmyItem", R"({"armyId":2,"units":[{"typeId":2,"amount":1}]})");
    // Both armies are paid for when they are queued, even the one that has to wait.
    EXPECT_EQ(server::Held(small.Me(), 2), 1000 - 30 - 30 - 10);

    // All times count from the start of the queue. An end of 0 means that no unit of that army is
    // in training.
    struct Moment
    {
        int64_t seconds;
        const char* ready1;
        int64_t end1;
        int64_t end2;
    };
    const int64_t start = small.now;
    // The moments must stay in rising order, as one game runs through them all. The first stands
    // one second before a unit is done.
    for (const Moment& moment : {Moment{19, "[]", 20, 0},
                                 {20, R"([{"id":1,"amount":1}])", 40, 0},
                                 {40, R"([{"id":1,"amount":2}])", 70, 0},
                                 {70, R"([{"id":1,"amount":2},{"id":2,"amount":1}])", 0, 100}})
    {
        SCOPED_TRACE(moment.seconds);
        // The restart comes while the clock still shows the moment before, so the queue has to
        // catch up afterwards from what was kept.
        small.Restart();
        small.now = start + moment.seconds;
        const Json armies = small.Call("getCake");
        const Json& first = server::Get(armies, "army1");
        const auto end = [&](const Json& army) {
            // Leaves 0 as it is; otherwise an idle queue would show as a large negative time.
            const int64_t time = server::Int(server::Get(army, "queue"), "tsUnitEnd");
            return time ? time - start : 0;
        };
        EXPECT_EQ(server::ToText(server::Get(server::Get(first, "ready"), "units")), moment.ready1);
        EXPECT_EQ(end(first), moment.end1);
        EXPECT_EQ(end(server::Get(armies, "army2")), moment.end2);
    }
    small.now = start + 100;
    // The text breaks off after the unit's id, so whatever follows there is not compared.
    EXPECT_NE(small.Text("getCake").find(
                  R"("armyId":2,"preset":{"units":[{"id":2,"amount":1}],"spells":[]},"ready":{"units":[{"id":2,)"),
              std::string::npos);
}

// Two soldiers at 10 each leave 980. After 20 seconds one is ready and one still queued. The first
// removal takes the queued one and gives all 10 back, the second takes the ready one and gives 8.
TEST(Army, GivesBackWhatIsTakenOutOfTheQueue)
{
    SmallGame small;
    small.Call("enqueueArmyItem", R"({"armyId":1,"units":[{"typeId":1,"amount":2}]})");
    small.now += 20;
    small.Call("removeArmyItems", R"({"armyId":1,"units":[{"typeId":1,"amount":1}]})");
    EXPECT_EQ(server::Held(small.Me(), 2), 990); // the queued one, whole
    small.Call("removeArmyItems", R"({"armyId":1,"units":[{"typeId":1,"amount":1}]})");
    EXPECT_EQ(server::Held(small.Me(), 2), 998); // the ready one, a share
}

/// Records were once made with the refill chosen already.
TEST(Army, RefillsByItselfOnceThatCanHaveBeenChosen)
{
    // The flag is written straight into the record, as such a record would have it. With a castle
    // of level 1 it must be dropped, with level 2 kept.
    for (const int castle : {1, 2})
    {
        SmallGame small;
        EXPECT_FALSE(small.Me().autoReplenish);
        small.Me().autoReplenish = true;
        small.Me().buildings[0].level = castle;
        small.Restart();
        small.Call("ping");
        // Both castles stand at level 2 when the army is read, so a difference can only come from
        // what happened to the flag before.
        small.Me().buildings[0].level = 2;
        EXPECT_EQ(server::Bool(server::Get(small.Call("getCake"), "army1"), "autoReplenish"), castle == 2);
    }
}

TEST(Research, RaisesALevelInItsTime)
{
    SmallGame small;
    small.Call("startResearch", R"({"buildingId":6,"unitId":1,"level":2})");
    // Names the same building as the call above, which is still busy, so no second research may
    // start, though it is for another unit.
    small.Call("startResearch", R"({"buildingId":6,"unitId":2,"level":2})"); // one a building
    EXPECT_EQ(small.Me().researches.size(), 1u);
    small.Restart();
    small.now += 300;
    // The closing bracket is part of the text searched for, so the list must end with this one
    // entry.
    EXPECT_NE(small.Text("getSelfInfo").find(R"("research":[{"unitId":1,"level":2}])"), std::string::npos);
}

// Follows one raid from start to replay. The raider may finish it once. The owner can't do it for
// him, and a repeated finish must not pay twice.
TEST(Battle, BooksTheReportOnce)
{
    SmallGame small;
    server::Player& other = small.AddPlayer("2");
    other.pvpScore = 50;
    small.Me().armies[0].units.items = {{1, 3, 3}};
    const Json started = small.Call("battle_startPvp");
    const std::string id = server::Text(started, "battleId");
    EXPECT_NE(server::Text(started, "config").find("unit 1 1 3 1 100"), std::string::npos);

    // In a raw string the \n stays two characters, which the JSON parser turns into the line
    // breaks of the report.
    const std::string finish =
        R"({"battleId":")" + id +
        R"(","commands":"log 1\n0 3 1 20 30 1\nend 2400 1 3 100 20\ngot 1 200\nused unit 1 1 2 1\n"})";
    // Sent by the owner of the raided village, and refused. The raider's own report must still be
    // taken afterwards.
    EXPECT_EQ(small.Text("battle_finish", finish, "2"), "false");
    EXPECT_EQ(small.Text("battle_finish", finish), "true");
    EXPECT_EQ(small.Text("battle_finish", finish), "false");
    // 200 gold go from one to the other: 1000 becomes 1200 here and 800 there. The 20 trophies
    // move in the same way, 0 to 20 and 50 to 30.
    EXPECT_EQ(server::Held(small.Me(), 1), 1200);
    EXPECT_EQ(server::Held(other, 1), 800);
    EXPECT_EQ(small.Me().pvpScore, 20);
    EXPECT_EQ(other.pvpScore, 30);
    EXPECT_EQ(small.Me().dailyPvp.winStreak, 1);
    // Two of the three ready soldiers were used.
    EXPECT_EQ(small.Me().armies[0].units.items[0].ready, 1);
    EXPECT_GT(other.protectedUntil, small.now);
    EXPECT_EQ(other.notices.at(0).type, "battle_log_defense");
    EXPECT_EQ(server::Text(small.Call("battle_replay", R"({"battleId":")" + id + "\"}"), "battleId"), id);
}

TEST(Battle, AVillageLosesToTheFirstOfTwoRaidersAndItsOwnerTakesRevengeOnce)
{
    SmallGame small;
    server::Player& owner = small.Me();
    owner.pvpScore = 50;
    small.AddPlayer("2");
    small.AddPlayer("3").pvpScore = 100;
    const auto begin = [&](const char* id) {
        return server::Text(small.Call("battle_startPvp", "{}", id), "battleId");
    };
    // Both raids begin before either ends, so the second is still running when the first brings
    // the shield.
    const std::string first = begin("2"), second = begin("3");
    // A raid is shown to the owner as a defence once commands have come in. The first has sent
    // none, so it is the second that is seen below.
    small.Call("battle_addCommands", R"({"battleId":")" + second + R"(","commands":"log 1\n"})", "3");
    EXPECT_NE(small.Text("battle_getActiveDefence"), "null");
    // Both reports are taken, but the owner pays for the first alone: 1000 - 200 = 800 gold and 50
    // - 13 = 37 trophies. Charging him for both would give 600 and 24.
    for (const auto& [id, battle] : {std::pair("2", first), {"3", second}})
    {
        EXPECT_EQ(small.Text("battle_finish",
                             R"({"battleId":")" + battle + R"(","commands":"end 9 1 2 60 13\ngot 1 200\n"})", id),
                  "true");
        EXPECT_EQ(small.Text("battle_getActiveDefence"), "null") << "behind the shield he isn't held up";
    }
    EXPECT_EQ(server::Held(owner, 1), 800);
    EXPECT_EQ(owner.pvpScore, 37);

    const auto avenge = [&](const char* id) {
        return small.Call("battle_startRevengeFromBattleLog", R"({"battleId":")" + first + "\"}", id);
    };
    // Player 3 had no part in that first battle, so for him it doesn't exist.
    EXPECT_EQ(server::Text(avenge("3"), "errorCode"), "BATTLE_NOT_FOUND");
    // A revenge that was started without any commands isn't used up, so the next call may start it
    // again.
    avenge("1"); // and only looks
    const std::string revenge = server::Text(avenge("1"), "battleId");
    // The first commands make it count. From here on the same request is refused, and once the log
    // entry is removed, the battle isn't found at all.
    small.Call("battle_addCommands", R"({"battleId":")" + revenge + R"(","commands":"log 1\n"})");
    EXPECT_EQ(server::Text(avenge("1"), "errorCode"), "BATTLE_REVENGE_NOT_AVAILABLE2");
    small.Call("removeBattleLog", R"({"battleId":")" + first + "\"}");
    EXPECT_EQ(server::Text(avenge("1"), "errorCode"), "BATTLE_NOT_FOUND");
}

TEST(Battle, ABoughtOneOfTheCitadelThatNeverBeganComesAgainAndARefusedOneEndsNoRaid)
{
    SmallGame small;
    small.AddPlayer("2");
    // A battle ahead of time costs 3 for each interval of 15. The 36 he is given below pay for
    // twelve intervals.
    small.game.data.library = server::Parse(R"({"fairPool":[{"id":11},{"id":12}],
        "rule":{"citadelBattleInstantCost":{"intervalDuration":15,"intervalCost":{"starmoney":3}}}})");
    server::Player& me = small.Me();
    // The waiting time starts now, so without paying there is no battle yet.
    me.citadel.cooldownStart = small.now;
    me.resources[0] = 36;
    const auto begin = [&](const char* args) { return small.Call("battle_startBastion", args); };
    EXPECT_EQ(server::Text(begin(R"({"forStarmoney":true})"), "defenderId"), "11");
    EXPECT_EQ(server::Held(me, 0), 0);
    // The paid battle has had no commands. It counts as available, and the next start needs no
    // payment and must bring the same opponent, 11 and not 12.
    EXPECT_EQ(server::Int(small.Call("fairNextBattleInfo"), "freeBattlesAvailable"), 1);
    EXPECT_EQ(server::Text(begin("{}"), "defenderId"), "11");
    EXPECT_EQ(server::Held(me, 0), 0);

    const std::string raid = server::Text(small.Call("battle_startPvp"), "battleId");
    // Starting a raid gives up the battle that never began, and its price comes back in full.
    EXPECT_EQ(server::Held(me, 0), 36);
    // With the price returned the waiting time holds again, so this start is refused. The refusal
    // must leave the raid alone, which the accepted finish below proves.
    EXPECT_EQ(server::Text(begin("{}"), "errorCode"), "BATTLE_NOT_FOUND");
    EXPECT_EQ(small.Text("battle_finish", R"({"battleId":")" + raid + R"(","commands":"end 9 1 2 60 13\n"})"), "true");
}

TEST(Battle, ItsLootPaysForTheNextArmyOfWhoHasChosenThat)
{
    for (const bool isChosen : {false, true})
    {
        SmallGame small;
        small.AddPlayer("2");
        // A castle of level 2, since the refill isn't kept below that (see
        // RefillsByItselfOnceThatCanHaveBeenChosen).
        small.Me().buildings[0].level = 2;
        small.Me().armies[0].units.items = {{1, 3, 3}};
        // With nothing in stock, the new soldiers can be paid from the loot alone.
        small.Me().resources[2] = 0;
        if (isChosen)
            small.Call("setAutoreplenish", R"({"value":true})");
        const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
        small.Call("battle_finish",
                   R"({"battleId":")" + id + R"(","commands":"end 9 1 2 60 13\ngot 2 100\nused unit 1 1 2 1\n"})");
        // Two soldiers were lost and cost 10 each, so the loot of 100 falls to 80. The loot must
        // therefore be booked before the refill is tried.
        EXPECT_EQ(small.Me().armies[0].units.items[0].queued, isChosen ? 2 : 0);
        EXPECT_EQ(server::Held(small.Me(), 2), isChosen ? 80 : 100);
    }
}

// A pack offers 12 soldiers for 7. Two packs are on offer and 3 soldiers are used, so one pack has
// to be paid. With 3 and 12 used, 15 don't fit into one pack, and a payment of 7 is too little.
TEST(Battle, AsksTheCostOfAPackOnlyOnceItIsUsed)
{
    const std::string pack = "unit 1 1 12 0 100\ncost 328 7\n", end = "end 9 0 0 10 0\nused unit 1 1 3 0\n";
    EXPECT_TRUE(server::ReadBattleReport(pack + pack, end + "spent 328 7\n"));
    EXPECT_FALSE(server::ReadBattleReport(pack + pack, end));
    EXPECT_FALSE(server::ReadBattleReport(pack + pack, end + "used unit 1 1 12 0\nspent 328 7\n"));
}

// Every ending is tried in a new game against the same offer: 200 gold, three soldiers and one
// spell in the first army, one soldier in the second. The client writes the report itself, so each
// number in it has to be checked against the offer, and a refusal must change nothing.
TEST(Battle, TakesNoFinishBeyondWhatWasOffered)
{
    // A semicolon stands for a line break. Two stars need 50 percent and bring 13, three need 100
    // and bring 20, and a defeat costs 12. Amounts of one resource are added up, so 150 twice is
    // refused like 300.
    const std::pair<const char*, bool> endings[] = {
        {"end 9 1 2 60 13;got 1 200;used unit 1 1 3 1;used spell 1 0 2 1;spent 0 50", true},
        {"end 9 0 0 10 -12", true},
        {"end 9 1 2 60 13;got 1 201", false},
        {"end 9 1 2 60 13;got 1 150;got 1 150", false},
        {"end 9 1 2 60 13;got 0 1", false},
        {"end 9 1 2 60 13;got 1 -5", false},
        {"end 9 1 2 60 13;got 1 99999999999999999999", false},
        {"end 9 1 4 100 26", false},
        {"end 9 1 3 99 20", false},
        {"end 9 1 2 49 13", false},
        {"end 9 1 2 60 20", false},
        {"end 9 0 0 10 0", false},
        {"end 9 1 0 10 0", false},
        {"end 9 0 0 10 -12;end 9 1 3 100 20", false},
        {"end 9 1 2 60 13;used unit 1 1 4 1", false},
        {"end 9 1 2 60 13;used unit 1 1 2 1;used unit 1 1 2 1", false},
        {"end 9 1 2 60 13;used unit 1 2 1 1", false},
        {"end 9 1 2 60 13;used hero 11 1 1 0", false},
        {"end 9 1 2 60 13;used unit 1 1 1 1;used unit 2 1 1 2", false}, // both armies
        {"end 9 1 2 60 13;used spell 1 0 2 1", false},                  // one bought and not paid
        {"end 9 1 2 60 13;used spell 1 0 4 1;spent 0 150", false},      // more than he has
        {"end 9 1 2 60 13;spent 1 -500", false},
        {"0 3 1 20 30 1", false},
    };
    for (const auto& [ending, taken] : endings)
    {
        SCOPED_TRACE(ending);
        SmallGame small;
        // A spell beyond the ready ones costs 50. Two used with one ready cost 50, four would cost
        // 150, and he has 100.
        server::Add(small.game.data.library["rule"], "battleSpellPrice", Json(50));
        small.AddPlayer("2");
        // Enough trophies to lose the full 12; with fewer the expected loss would be smaller.
        small.Me().pvpScore = 30;
        small.Me().armies[0] = {{{{1, 3, 3}}}, {{{1, 1, 1}}}};
        small.Me().armies[1].units.items = {{2, 1, 1}};
        const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
        // Copied after the start, so that a price for starting isn't taken for a change by the
        // report.
        const server::Amounts before = small.Me().resources;
        std::string log = ending;
        std::ranges::replace(log, ';', '\n');

        const std::string finish = server::ToText(server::Object({{"battleId", id}, {"commands", log}}));
        EXPECT_EQ(small.Text("battle_finish", finish), taken ? "true" : "false");
        // A refused battle leaves no replay. The arguments can be reused, since they hold the
        // battleId.
        EXPECT_EQ(server::Has(small.Call("battle_replay", finish), "config"), taken);
        if (!taken)
        {
            EXPECT_EQ(small.Me().resources, before);
            EXPECT_EQ(small.Me().pvpScore, 30);
        }
    }
}

// All four raids are lost, without a star. The shield depends on whether the owner has lost
// something: gold, or the charge of a trap that went off. A trap without a charge and amounts of 0
// don't count.
TEST(Battle, ARaidWithoutAStarThatTakesSomethingBringsAShield)
{
    constexpr int c_trap = 22;
    const struct
    {
        const char* ending;
        int charge;
        bool isRobbed;
    } raids[] = {
        {"end 9 0 0 10 -12;got 1 200", 0, true},
        {"end 9 0 0 10 -12;sprung 5 6", 7, true},
        {"end 9 0 0 10 -12;sprung 5 6", 0, false},
        {"end 9 0 0 10 -12;got 1 0;spent 7 0;got 8 0", 7, false},
    };
    for (const auto& [ending, charge, isRobbed] : raids)
    {
        SCOPED_TRACE(ending);
        SmallGame small;
        small.Me().pvpScore = 30;
        server::Player& owner = small.AddPlayer("2");
        owner.attackIndex = 3;
        // Stands at 5, 6, the tile named in the sprung lines.
        owner.buildings.push_back({.id = 50, .typeId = c_trap, .level = 1, .x = 5, .y = 6});
        if (charge)
            owner.buildings.back().boosts = {charge};
        const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
        std::string log = ending;
        std::ranges::replace(log, ';', '\n');
        EXPECT_EQ(small.Text("battle_finish", server::ToText(server::Object({{"battleId", id}, {"commands", log}}))),
                  "true");
        // A robbed owner gets four hours and his attackIndex starts over at 0. One who lost
        // nothing keeps the 3.
        EXPECT_EQ(owner.protectedUntil, isRobbed ? small.now + 4 * 3600 : 0);
        EXPECT_EQ(owner.attackIndex, isRobbed ? 0 : 3);
        // He has won the defence in every case, also when he was robbed.
        EXPECT_EQ(owner.defencesWon, 1);
        const std::string report = server::ToText(owner.notices.at(0).details);
        // Lines with an amount of 0 are accepted but must not reach the report that the owner
        // reads.
        EXPECT_NE(report.find(R"("attackerSpentResources":[])"), std::string::npos) << report;
        EXPECT_EQ(report.find(R"("amount":0)"), std::string::npos) << report;
    }
}

TEST(Battle, AtSeaPaysOnlyInItsOwnSeason)
{
    for (const bool isLate : {false, true})
    {
        SmallGame small;
        // The battle is put into the world by hand, so no call has to start it. The attacker is
        // the player who finishes it below.
        server::KeepBattle(small.game.world, {.id = "7",
                                              .type = "crusade",
                                              .attackerId = "1",
                                              .target = "3",
                                              .startTime = small.now,
                                              .config = "star 1 1 50\n"});
        EXPECT_EQ(small.Text("battle_finish", R"({"battleId":"7","commands":"end 9 1 1 60 0\ngot 1 50\n"})"), "true");
        // Moves the clock between finish and commit to a day after the event's end. The finish is
        // taken in both cases, so it is the commit that must look at the season.
        if (isLate)
            small.now = server::CurrentEventInterval(small.now).end + 24 * 3600;
        small.Call("crusade_battleCommit", R"({"battleId":"7"})");
        // The 50 are booked by the commit: 1050 in season, and out of season neither gold nor a
        // mission.
        EXPECT_EQ(server::Held(small.Me(), 1), isLate ? 1000 : 1050);
        EXPECT_EQ(small.Me().crusade.missions.size(), isLate ? 0u : 1u);
    }
}

TEST(Battle, AMissionPaysItsRewardForTheFirstStar)
{
    SmallGame small;
    // The second mission neither shows nor starts until the first has a star, which the last line
    // of the test checks.
    EXPECT_EQ(small.Text("getMissions").find(R"("id":"2")"), std::string::npos);
    EXPECT_EQ(small.Text("battle_startMission", R"({"id":"2"})"), R"({"errorCode":"BATTLE_NOT_FOUND"})");
    // Starts the first mission anew each time. The endings hold a backslash and an n, which the
    // JSON parser turns into a line break.
    const auto fight = [&](const std::string& ending) {
        const std::string id = server::Text(small.Call("battle_startMission", R"({"id":"1"})"), "battleId");
        return small.Text("battle_finish", R"({"battleId":")" + id + R"(","commands":")" + ending + "\"}");
    };
    // Without a star the stores hold what is left.
    for (const auto& [ending, taken, gold] : {std::tuple("end 9 0 0 40 0\\ngot 1 401\\n", "false", 1000),
                                              {"end 9 0 0 40 0\\ngot 1 300\\n", "true", 1300},
                                              {"end 9 0 0 40 0\\ngot 1 101\\n", "false", 1300},
                                              {"end 9 0 0 40 0\\ngot 1 99\\n", "true", 1399},
                                              {"end 9 0 0 40 0\\ngot 1 1\\n", "false", 1399}})
    {
        // Together the attempts may take 399. 401 is refused; 300 leaves 99, so 101 is refused and
        // 99 taken, and after that not even 1. A refused one leaves the gold as it was.
        EXPECT_EQ(fight(ending), taken) << ending;
        EXPECT_EQ(server::Held(small.Me(), 1), gold) << ending;
    }

    // Started before the first star and finished after it, so its offer still dates from the time
    // when the reward was due.
    const std::string left = server::Text(small.Call("battle_startMission", R"({"id":"1"})"), "battleId");
    // The 300 are paid once: 1399 + 300 = 1699. The older battle and the second round bring
    // nothing more, so the reward has to be checked at the finish and not at the start.
    for (int round = 0; round < 2; ++round)
    {
        fight("end 10 1 1 60 0\\ngot 1 300\\n");
        small.Call("battle_finish", R"({"battleId":")" + left + R"(","commands":"end 10 1 1 60 0\ngot 1 300\n"})");
        EXPECT_EQ(server::Held(small.Me(), 1), 1699);
    }
    EXPECT_NE(small.Text("getMissions").find(R"("id":"2","status":1)"), std::string::npos);
}

TEST(Battle, SoldiersGivenDuringItStay)
{
    SmallGame small;
    small.AddPlayer("2");
    // The fields are id, type, amount and level.
    small.Me().helpUnits = {{1, 1, 3, 1}, {2, 2, 1, 1}};
    const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
    // Friends send more while the battle runs: the first gift grows from 3 to 5 and a third
    // arrives.
    small.Me().helpUnits = {{1, 1, 5, 1}, {2, 2, 1, 1}, {3, 1, 4, 2}};
    small.Call("battle_finish",
               R"({"battleId":")" + id + R"(","commands":"end 9 0 0 10 0\nused clan 1 1 3 0\nused clan 2 1 1 0\n"})");
    // What was used is subtracted from the stock of now: 5 - 3 = 2. The second gift is used up and
    // vanishes. The third has the same type as the first but level 2, so it stays whole. Writing
    // back the stock of the start would lose the new soldiers.
    EXPECT_EQ(server::ToText(server::ToJson(small.Me().helpUnits)),
              R"([{"id":1,"typeId":1,"amount":2,"level":1},{"id":3,"typeId":1,"amount":4,"level":2}])");
}

TEST(Battle, ARaidBringsWhatTheEventPromises)
{
    SmallGame small;
    // The event gives 2 of resource 349 for each star, so a raid with two stars may report 4.
    server::Add(small.game.data.library, "promoEvent", server::Parse(R"([{"id": 1, "promoType": "patrickGem", "data": {
        "patrick": {"pseudoStarmoneyId": 349}, "raidStar": {"resource": [{"id": 349, "amount": 2}]}}}])"));
    server::Player& other = small.AddPlayer("2");
    // He owns some of the same resource, so that taking the prize from him would show.
    other.resources[349] = 10;
    const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
    small.Call("battle_finish", R"({"battleId":")" + id + R"(","commands":"end 9 1 2 60 13\ngot 1 50\ngot 349 4\n"})");
    // The 4 are booked as resource 0, on top of the 100 he had, and none remain under their own
    // id.
    EXPECT_EQ(server::Held(small.Me(), 0), 104) << "lucky gems are rubies";
    EXPECT_EQ(server::Held(small.Me(), 349), 0);

    EXPECT_EQ(server::Held(other, 349), 10) << "the loser doesn't pay the prizes";
    EXPECT_EQ(server::Held(other, 1), 950);
    // The owner's report names the gold he lost and not the prize.
    EXPECT_NE(server::ToText(other.notices.at(0).details).find(R"("attackerResources":[{"id":1,"amount":50}])"),
              std::string::npos);
}

TEST(Battle, ASlowShotHasItsWholeDamage)
{
    SmallGame small;
    server::BuildingLevel level;
    level.damage = 9;
    small.game.data.buildings[100] = {100, 3, 3, Class::Turret, 10, {level}};
    server::BattleText text(small.game.data, "pvp", 60);
    // Changed after the text was begun and before Village writes the line, so it is the building's
    // data at that moment that counts.
    small.game.data.buildings[100].loadingTime = 4;
    text.Village({{.id = 5, .typeId = 100, .level = 1}}, {});
    // The tower with the same damage in WhoeverIsRaidedHearsOfItAndHasWhatWasFinishedMeanwhile has
    // 9 as its second number. With a loading time of 4 it is 2 here, followed by 4000.
    EXPECT_NE(text.Text().find("attack 10 2 4000 500 0 2 250\n"), std::string::npos) << text.Text();
}

// Two rules of the battle's text in one table: a tile closed in by walls gets a block line, and
// spells are for sale only to an army that has a soldier.
TEST(Battle, SaysWhereNobodyEntersAndWhatCanBeBought)
{
    constexpr int c_bomb = 21;
    const struct
    {
        const char* plan;
        int soldiers;
        std::string blocked;
        bool sellsSpells;
    } cases[] = {
        {R"(["###","# #","###"])", 1, "block 31 31\n", true},
        {R"([" # ","# #"," # "])", 0, "block 31 31\n", false}, // nobody squeezes between corners
        {R"(["###","#  ","###"])", 1, "", true},
        {R"(["###","# b","###"])", 0, "", false},
    };
    for (const auto& [plan, soldiers, blocked, sellsSpells] : cases)
    {
        SCOPED_TRACE(plan);
        SmallGame small;
        Json& rules = small.game.data.library["rule"];
        server::Add(rules, "battleSpellPrice", Json(50));
        server::Set(rules, "campLetters", server::Parse(R"({"#":11,"b":21})"));
        // One tile for a wall, so that a letter of the plan covers one square and the ring closes
        // exactly.
        small.game.data.buildings[server::BuildingKind::c_wall].width = 1;
        small.game.data.buildings[server::BuildingKind::c_wall].height = 1;
        small.game.data.buildings[c_bomb] = {c_bomb, 1, 1, Class::Trap, 1, {{}}};
        // The spell is known but none is ready, so a spell line can only be an offer to buy.
        small.Me().armies[0] = {{{{1, 3, soldiers}}}, {{{1, 1, 0}}}};

        server::BattleText text(small.game.data, "pvp", 60);
        text.Village(server::Camp(small.game.data, server::Parse(std::string(R"({"plan":)") + plan + "}")), {});
        text.ArmiesOf(small.Me(), small.now);
        std::string blocks;
        // Picks out the block lines alone, so the comparison also fails on a block too many.
        std::istringstream lines(text.Text());
        for (std::string line; std::getline(lines, line);)
            if (line.starts_with("block"))
                blocks += line + "\n";
        EXPECT_EQ(blocks, blocked);
        EXPECT_EQ(text.Text().find("\nspell 1 0 1 50 ") != std::string::npos, sellsSpells);
    }
}

TEST(Battle, NobodyLosesTrophiesThatHeHasNot)
{
    const std::string won = "end 9 1 2 60 13\n", lost = "end 9 0 0 10 ";
    // Reads the change from the newest notice, which must agree with the score itself. The
    // raider's is stored as attackerScore, the owner's as defenderScore.
    const auto changeOf = [](const server::Player& player, const char* side) {
        return server::Int(server::Get(server::Get(player.notices.back().details, "battleInfo"), "share"), side);
    };
    struct Case
    {
        int64_t mine, his;
        std::string log;
        int64_t myChange, hisChange;
    };
    // A raider with 6 trophies who would lose 12 loses 6, and the owner gains no more than these
    // 6. It isn't so the other way round: an owner with 4 loses 4, yet the raider gets his full
    // 13.
    for (const Case& each : {Case{50, 50, lost + "-12\n", -12, 12},
                             {6, 50, lost + "-6\n", -6, 6},
                             {0, 50, lost + "0\n", 0, 0},
                             {50, 50, won, 13, -13},
                             {0, 4, won, 13, -4}})
    {
        SCOPED_TRACE(std::to_string(each.mine) + " against " + std::to_string(each.his) + ", " + each.log);
        SmallGame small;
        server::Player& rival = small.AddPlayer("2");
        small.Me().pvpScore = each.mine;
        rival.pvpScore = each.his;
        const std::string id = server::Text(small.Call("battle_startPvp"), "battleId");
        EXPECT_EQ(
            small.Text("battle_finish", server::ToText(server::Object({{"battleId", id}, {"commands", each.log}}))),
            "true");
        EXPECT_EQ(small.Me().pvpScore, each.mine + each.myChange);
        EXPECT_EQ(rival.pvpScore, each.his + each.hisChange);
        EXPECT_EQ(changeOf(small.Me(), "attackerScore"), each.myChange);
        EXPECT_EQ(changeOf(rival, "defenderScore"), each.hisChange);
    }
}

TEST(Battle, AnAttackEndsInAReport)
{
    SmallGame small;
    const Json nothing;
    server::Turn turn{small.game, small.Me(), nothing, small.now};
    server::Player& raider = small.AddPlayer("2");
    raider.buildings.push_back({.id = 50, .typeId = 6});
    raider.unitLevels[2] = 2;
    small.game.data.units[2].slots = 3;
    // Begins with 60 seconds already gone, which the next line reads back. 60 seconds later it is
    // over.
    server::StartAttack(turn, raider, 60);
    EXPECT_EQ(server::Int(small.Call("battle_getActiveDefence"), "elapsedTime"), 60);
    small.now += 60;
    // The attack is settled when the owner next calls. The loss of 100 gold, the notice and the
    // second push all stem from this.
    EXPECT_EQ(small.Text("battle_getActiveDefence"), "null");
    EXPECT_EQ(server::Held(small.Me(), 1), 900);
    // ASSERT, because the next line reads the first notice.
    ASSERT_EQ(small.Me().notices.size(), 1u);
    const Json& details = server::Get(server::Get(small.Me().notices[0].details, "battleInfo"), "details");
    // The second unit takes 3 places, so 16 of them fit into 50, with two places left. It appears
    // at the raider's own level, 2.
    EXPECT_EQ(server::ToText(server::Get(details, "usedUnits")),
              R"([{"typeId":1,"level":1,"amountSpawned":50},{"typeId":2,"level":2,"amountSpawned":16}])");
    EXPECT_EQ(small.pushes, "1:battle.start 1:battle.end ");
}

TEST(Battle, WhoeverIsRaidedHearsOfItAndHasWhatWasFinishedMeanwhile)
{
    constexpr int c_tower = 10;
    SmallGame small;
    server::BuildingLevel level;
    level.damage = 9;
    small.game.data.buildings[c_tower] = {c_tower, 2, 2, Class::Turret, 5, {level}};
    server::Player& owner = small.AddPlayer("2");
    owner.buildings.push_back({.id = 50, .typeId = c_tower, .x = 40, .y = 40});
    // The tower is due when the raid starts, but its owner has made no call since. The raid must
    // settle his village first, or the raider would see a building site.
    server::StartJob(small.game.data, owner, owner.buildings.back(), 60, small.now);
    small.now += 60;

    std::string id;
    // Starts a raid and leaves its id for tell, so tell speaks of the latest search.
    const auto search = [&] {
        const server::Json battle = small.Call("battle_startPvp");
        EXPECT_EQ(server::Text(server::Get(battle, "defender"), "id"), "2");
        id = server::Text(battle, "battleId");
        return server::Text(battle, "config");
    };
    // Takes the pushes and empties them in one step, so that every check sees those of its own
    // call alone.
    const auto tell = [&](const char* call, const char* log) {
        const std::string args = server::ToText(server::Object({{"battleId", id}, {"commands", log}}));
        return std::pair(small.Text(call, args), std::exchange(small.pushes, ""));
    };
    const auto defence = [&] { return small.Call("battle_getActiveDefence", "{}", "2"); };

    EXPECT_NE(search().find("attack 5 9 "), std::string::npos) << "the tower is ready";
    small.now += 30;
    // A raid without commands isn't shown to the owner and sends him nothing. The first commands
    // send one push, later ones none.
    EXPECT_TRUE(defence().IsNull()) << "he only looks";
    EXPECT_EQ(tell("battle_addCommands", "log 1\n").second, "2:battle.start ");
    small.now += 10;
    EXPECT_EQ(tell("battle_addCommands", "0 3 1 20 30 1\n").second, "");
    EXPECT_EQ(server::Text(server::Get(defence(), "attacker"), "id"), "1");
    EXPECT_EQ(server::Int(defence(), "elapsedTime"), 170);
    small.AddPlayer("3");
    // Player 2 is under attack at this moment, so the third player must be sent to someone else.
    EXPECT_EQ(server::Text(server::Get(small.Call("battle_startPvp", "{}", "3"), "defender"), "id"), "1");
    // 99 trophies were never offered. The report is refused, but the raid is over all the same,
    // and the owner has to hear that.
    EXPECT_EQ(tell("battle_finish", "end 9 1 2 60 99\n"),
              std::pair(std::string("false"), std::string("2:battle.end ")));
    EXPECT_TRUE(defence().IsNull());

    // Emptied so that the same village can be found again; the same is done before the next
    // search.
    owner.opponents = small.Me().opponents = {};
    search();
    tell("battle_addCommands", "log 1\n");
    // After 180 seconds without a word the raid no longer counts as running. Its end hasn't been
    // pushed yet, so the next raid sends that first and then its own start.
    small.now += 180; // the raider's game has died
    EXPECT_TRUE(defence().IsNull());
    small.Me().opponents = {};
    search();
    EXPECT_EQ(tell("battle_addCommands", "log 1\n").second, "2:battle.end 2:battle.start ");
    EXPECT_EQ(tell("battle_finish", "end 9 1 2 60 13\n"), std::pair(std::string("true"), std::string("2:battle.end ")));

    // Player 2 reads his notices, and the flag tells whether the one who raided him is under a
    // shield.
    const auto isProtected = [&] {
        return small.Text("getNotices", "{}", "2").find(R"("underProtection":true)") != std::string::npos;
    };
    EXPECT_FALSE(isProtected());
    small.Me().protectedUntil = small.now + 60;
    EXPECT_TRUE(isProtected());
    // The second at which the shield ends is no longer protected.
    small.now += 60;
    EXPECT_FALSE(isProtected());
    // Of the three raids only the last had its report accepted.
    EXPECT_EQ(small.Me().attacksWon, 1);
    EXPECT_EQ(owner.defencesWon, 0);
}

// A neighbour raids a village whose owner has been away for long enough, and the result is
// computed when he returns. The cases vary how long he was away, his shield, his castle and his
// towers. Afterwards score, gold, damage and charges must all tell the same story.
TEST(Battle, WhoeverWasAwayIsRaidedByANeighbour)
{
    constexpr int c_tower = 10, c_trap = 22;
    struct Case
    {
        const char* name;
        int castle, towers, hours, shield; // hours since he left
        int stars, reports;
        int castleDone = 0; // hours since he left
    };
    // Nine hours bring a raid and seven don't. A shield of ten hours holds it off after nine, but
    // not after twelve. A castle finished two hours after he left is seven hours old, too new.
    // Even a week brings one report.
    for (const Case& each : {Case{"without a tower", 3, 0, 9, 0, 1, 1},
                             {"with many towers", 3, 20, 9, 0, 0, 1},
                             {"away for a week", 3, 0, 168, 0, 1, 1},
                             {"soon back", 3, 0, 7, 0, 0, 0},
                             {"with a shield", 3, 0, 9, 10, 0, 0},
                             {"after his shield", 3, 0, 12, 10, 1, 1},
                             {"with a small castle", 2, 0, 9, 0, 0, 0},
                             {"with a castle of that night", 3, 0, 9, 0, 0, 0, 2}})
    {
        SCOPED_TRACE(each.name);
        SmallGame small;
        std::vector<server::BuildingLevel>& castles = small.game.data.buildings[1].levels;
        // Adds a castle level as a copy of the highest, and gives towers to this copy alone.
        castles.push_back(castles.back());
        castles.back().allows = {{c_tower, {4, 1}}};
        server::BuildingLevel level;
        level.damage = 9;
        small.game.data.buildings[c_tower] = {c_tower, 2, 2, Class::Turret, 5, {level}, true};
        level.damage = 1;
        small.game.data.buildings[c_trap] = {c_trap, 1, 1, Class::Trap, 1, {level}, true};
        server::Set(small.game.data.library, "boostTrapCharge",
                    server::Parse(R"([{"boostId": 7, "buildingId": 22, "tier": 1}])"));
        server::Player& owner = small.Me();
        owner.pvpScore = 50;
        owner.buildings[0].level = each.castle;
        for (int i = 0; i < each.towers; ++i)
            owner.buildings.push_back({.id = 50 + i, .typeId = c_tower, .level = 1, .x = 2 * i, .y = 2});
        // Two charged traps and a single charge in stock, so after a raid the stock must be empty.
        for (int i = 0; i < 2; ++i)
            owner.buildings.push_back({.id = 80 + i, .typeId = c_trap, .level = 1, .x = 1 + i, .boosts = {7}});
        owner.charges[7] = 1;

        // Jobs are settled before the raid is worked out, so that it meets the village as it is by
        // then.
        const auto visit = [&] {
            const server::Json nothing;
            server::Turn turn{small.game, owner, nothing, small.now};
            server::Settle(turn);
            server::LetNeighbourRaid(turn);
        };
        // Marks when he was last here. Shield and castle time are set after it, as they count from
        // this moment.
        visit();
        owner.protectedUntil = each.shield ? small.now + each.shield * 3600 : 0;
        owner.buildings[0].completeConstructionTime += each.castleDone * 3600;
        small.now += each.hours * 3600;
        visit();
        // A second visit at the same moment must not bring a second raid.
        visit();
        EXPECT_EQ(owner.notices.size(), size_t(each.reports));
        // From 50 he falls to 44 when the neighbour wins a star and rises to 56 when he is beaten
        // off. Without a raid nothing moves.
        EXPECT_EQ(owner.pvpScore, 50 + (each.stars ? -6 : 6 * each.reports));
        EXPECT_EQ(owner.defencesWon, each.reports - each.stars);
        // A lost defence costs 150 gold; a won one costs nothing.
        EXPECT_EQ(server::Held(owner, 1), each.stars ? 850 : 1000);
        EXPECT_EQ(std::ranges::count(owner.buildings, 0, &server::Building::hitpoints) > 0, each.stars > 0);
        EXPECT_EQ(owner.charges.empty(), each.stars > 0) << "a trap has gone off, and taken the next charge";
        if (each.reports == 0)
            continue;
        // Nine hours would be enough for a raid, but less than a day has passed since the last.
        small.now += 9 * 3600;
        visit();
        EXPECT_EQ(owner.notices.size(), 1u) << "once a day";
    }
}

// A village that nobody plays is dropped after more than a week, unless something still points to
// it: a clan, a running battle, a line in a chat, or a replay that was shared there. Played ones
// stay however long they are away.
TEST(Rivals, AreForgottenOnceNobodyCanLookAtThem)
{
    constexpr int64_t c_now = 1'800'000'000, c_day = 24 * 3600;
    server::World world;
    // Nine days are too long and seven are not. The reference stays good while others are added,
    // so the caller can still change the village.
    const auto add = [&](const char* id, int days) -> server::Player& {
        server::Player& village = world.players[id];
        village.id = id;
        village.unplayed = true;
        village.lastLogin = c_now - days * c_day;
        return village;
    };
    const auto fight = [&](const char* id, const char* attacker, const char* defender, bool finished) {
        server::Battle& battle = world.battles.emplace_back();
        battle.id = id;
        battle.attackerId = attacker;
        battle.defenderId = defender;
        battle.finished = finished;
    };
    add("forgotten", 9);
    add("raider", 9);
    add("met lately", 7);
    add("in a clan", 9).allianceId = "1";
    add("in a battle", 9);
    add("in a shared replay", 9);
    add("in a chat", 9);
    add("played", 90).unplayed = false;
    // A finished battle alone protects neither its attacker nor its defender: raider and forgotten
    // both go.
    fight("1", "raider", "played", true);
    fight("2", "played", "in a battle", false);
    fight("3", "played", "in a shared replay", true);
    fight("4", "played", "forgotten", true);
    fight("5", "0", "played", true);
    const auto say = [&](const char* who, const char* message) {
        server::ChatLine& line = world.alliances["1"].dialog.emplace_back();
        line.userId = who;
        line.message = server::Parse(message);
    };
    say("in a chat", R"("Hello")");
    // The message names battle 3, and this is what keeps the village in it. Battle 4 is finished
    // as well, but nobody shared it.
    say("played", R"({"battleId":"3"})");

    server::ForgetOldVillages(world, c_now);
    std::string left;
    for (const auto& [id, player] : world.players)
        left += id + ", ";
    // The names come in the map's sorted order, so the text also shows that nobody else is left.
    EXPECT_EQ(left, "in a battle, in a chat, in a clan, in a shared replay, met lately, played, ");
    EXPECT_EQ(world.battles.size(), 4u);
}

TEST(Rivals, EachThirdIsWeakWhoeverElsePlays)
{
    SmallGame small;
    // Uses the full data, so QZK_CONTENT has to name it when the tests run.
    small.game.data = server::GameData::Load(std::getenv("QZK_CONTENT"));
    const auto add = [&]() -> server::Player& {
        server::Player& player = server::AddPlayer(small.game, server::Growth::Grown, small.now);
        player.allianceId.clear();
        return player;
    };
    // Keeps the id and not the player, as six more are added after him.
    const std::string id = add().id;
    for (int i = 0; i < 6; ++i)
        add();
    std::string found;
    for (int i = 0; i < 6; ++i)
    {
        // The raids are started and never finished, so it is the searches that are counted: the
        // third and the sixth must meet a village nobody plays, although enough played ones are at
        // hand.
        const Json started = small.Call("battle_startPvp", "{}", id);
        const server::Player* owner = small.game.world.Find(server::Text(server::Get(started, "defender"), "id"));
        ASSERT_TRUE(owner);
        found += owner->unplayed ? "weak " : "played ";
    }
    EXPECT_EQ(found, "played played weak played played weak ");
}

TEST(Battle, IsKnownHoweverManyOthersFight)
{
    const auto of = [](const char* attacker) {
        server::Battle battle;
        battle.id = battle.attackerId = attacker;
        return battle;
    };
    server::World world;
    server::KeepBattle(world, of("1"));
    // The world keeps fewer than 500 battles, so most of these are dropped. The one of player 1 is
    // the oldest of all and must stay, so it can't simply be the oldest that goes.
    for (int i = 0; i < 1000; ++i)
        server::KeepBattle(world, of("2"));
    EXPECT_TRUE(server::FindBattle(world, "1"));
    EXPECT_LT(world.battles.size(), 500u);
}

TEST(Battle, ItsReportsFillNobodysMail)
{
    SmallGame small;
    small.AddPlayer("2");
    std::string id;
    for (int i = 0; i < 300; ++i)
    {
        // Without this, the same village might not be offered 300 times in a row.
        small.Me().opponents.clear();
        id = server::Text(small.Call("battle_startPvp"), "battleId");
        EXPECT_EQ(small.Text("battle_finish", R"({"battleId":")" + id + R"(","commands":"end 9 0 0 10 0\n"})"), "true");
    }
    for (const auto& [name, player] : small.game.world.players)
    {
        // Both raider and owner get reports, so both lists must stay bounded. The old ones are
        // dropped at the front, as the last raid's is still at the back.
        EXPECT_LT(player.notices.size(), 250u) << name;
        EXPECT_EQ(server::Text(player.notices.back().details, "battleId"), id);
    }
}

TEST(Alliance, OnlyThoseWithTheRightRuleIt)
{
    SmallGame small;
    small.AddPlayer("2");
    small.AddPlayer("3");
    small.game.world.players.at("2").buildings.push_back({.typeId = server::c_clanHall, .level = 1});
    // Angle brackets in a title are refused, while in a chat message, further down, they are
    // escaped.
    EXPECT_EQ(small.Text("allianceCreate", R"({"title":"A<b>","isOpen":true})"), R"({"result":false})");
    EXPECT_EQ(small.Text("allianceCreate", R"({"title":"Owls","icon":"clan1","isOpen":true})"), R"({"result":true})");
    const std::string ask = R"({"allianceId":")" + small.Me().allianceId + "\"}";
    EXPECT_EQ(small.Text("allyRequestFromUserSend", ask, "3"), R"({"result":false})") << "without a clan hall";
    // The alliance is open, so asking is enough to be a member at once.
    EXPECT_EQ(small.Text("allyRequestFromUserSend", ask, "2"), R"({"result":true})");
    EXPECT_EQ(small.game.world.players.at("2").allianceId, small.Me().allianceId);

    // Player 3 isn't a member. Neither call may have any effect, on the founder or on the
    // alliance.
    small.Call("allianceDismissMember", R"({"userId":"1"})", "3");
    small.Call("allianceDrop", "{}", "3");
    EXPECT_FALSE(small.Me().allianceId.empty());
    small.Call("allianceSendMessage", R"({"message":"<b>hi & bye"})", "2");
    EXPECT_NE(small.Text("allianceGetDialog").find("&lt;b&gt;hi &amp; bye"), std::string::npos);
    // The alliance outlives its founder because player 2 is still in it. Whoever leaves has to
    // wait a day, 86400 seconds, before joining again.
    small.Call("allianceLeave");
    EXPECT_EQ(small.game.world.alliances.size(), 1u);
    EXPECT_EQ(small.Text("allianceAvailableTimestamp"), R"({"result":)" + std::to_string(small.now + 86400) + "}");
}

TEST(Alliance, NeighboursFightAndAskForSoldiersWhereTheyMay)
{
    SmallGame small;
    small.game.world.players.clear();
    server::AddNeighbours(small.game.world, small.game.data, small.now);
    server::Alliance& alliance = small.game.world.alliances.begin()->second;
    // Membership is kept on both sides, in the player and in the alliance, and both have to be set
    // when it is done by hand.
    small.AddPlayer("100").allianceId = alliance.id;
    alliance.members["100"] = {};
    // Moves the clock, gives the server a turn through player 100, and returns the day's stars and
    // the number of open requests for help.
    const auto pass = [&](int64_t hours) {
        small.now += hours * 3600;
        const Json quest = small.Call("alliance_dailyQuest_getStatus", "{}", "100");
        return std::pair(server::Int(server::Get(quest, "status"), "stars"), alliance.help.size());
    };

    // Without matesAct four hours bring nothing. Switched on afterwards, they aren't made up for;
    // only the next three hours count. Asking again at the same moment adds nothing.
    EXPECT_EQ(pass(4), std::pair(int64_t(0), size_t(0)));
    small.game.matesAct = true;
    EXPECT_EQ(pass(0), std::pair(int64_t(0), size_t(0)));
    EXPECT_EQ(pass(3), std::pair(int64_t(12), size_t(4)));
    EXPECT_EQ(pass(0), std::pair(int64_t(12), size_t(4)));

    const int64_t today = pass(7 * 24).first;
    int64_t weekly = 0;
    for (const auto& [userId, member] : alliance.members)
        weekly += member.starsWeekly;
    EXPECT_EQ(weekly, today) << "last week's don't count any more";
    small.Call("allianceLeave", "{}", "100");
    small.now += 7 * 3600;
    server::Turn back{small.game, small.game.world.players.at("100"), {}, small.now};
    // Joins directly, because through the calls he would have to wait a day after leaving.
    server::Join(back, back.player, alliance, 1);
    EXPECT_EQ(pass(0).first, today) << "what they did without him brings him no chests";

    // Two give as much as each may, and that fills the request, though he comes back long after its end.
    pass(12);
    // The turn was made before the clock moved on, so its time has to be brought up to date.
    back.now = small.now;
    server::AskForHelp(back, alliance, {.limitSlots = 8, .donateLimit = 5});
    EXPECT_EQ(pass(24).second, 4u);
    std::map<int, int> given;
    for (const server::HelpUnit& unit : back.player.helpUnits)
        given[unit.typeId] += unit.amount;
    // The request is for 8 and nobody may give more than 5, so one neighbour gives 5 of one type
    // and the other 3 of another.
    EXPECT_EQ(given[1] + given[2], 8);
    EXPECT_EQ(std::max(given[1], given[2]), 5);

    // A month backwards must not stop the neighbours until the old time is reached again: three
    // hours later there are stars.
    pass(-30 * 24); // the clock was ahead, and corrected
    EXPECT_GT(pass(3).first, 0);
}

TEST(Alliance, IsHandedToWhoeverPlays)
{
    SmallGame small;
    small.Call("allianceCreate", R"({"title":"Herons"})");
    server::Alliance& herons = *small.game.world.AllianceOf(small.Me());
    server::Turn turn{small.game, small.Me(), {}, small.now};
    for (const char* id : {"10", "2", "3"})
        server::Join(turn, small.AddPlayer(id), herons, 0);
    // Player 10 joined first and also sorts first as text, but nobody plays him, so the alliance
    // must pass to player 2.
    small.game.world.players.at("10").unplayed = true;
    small.Call("allianceLeave");
    EXPECT_EQ(herons.members.at("2").role, server::OwnerRole(small.game.data));
}

TEST(Alliance, NeighboursJoinWhoeverFoundsOne)
{
    SmallGame small;
    small.game.data.buildings.at(1).levels[0].allows = {{2, {1, 1}}};
    small.game.matesAct = true;
    for (const char* id : {"invited", "late"})
        small.AddPlayer(id).unplayed = true;
    small.AddPlayer("2").buildings.push_back(server::Building{.id = 99, .typeId = 17, .level = 1});
    small.Call("allianceCreate", R"({"title":"Herons","isOpen":false})");
    server::Alliance& herons = *small.game.world.AllianceOf(small.Me());
    // Nobody plays the invited one, so he accepts at once, even though the alliance is closed.
    small.Call("allyRequestFromAllySend", R"({"users":["invited"]})");
    EXPECT_EQ(herons.members.size(), 2u);
    // The call itself doesn't matter; any turn lets the neighbours act on the hours gone by.
    const auto pass = [&](int hours) {
        small.now += hours * 3600;
        small.Call("getAllianceTop");
        return herons.members.size();
    };
    EXPECT_EQ(pass(5), 2u) << "it is closed";
    small.Call("allianceModify", R"({"isOpen":true})");
    EXPECT_EQ(pass(1), 4u);
    small.Call("allianceDismissMember", R"({"userId":"invited"})");
    EXPECT_EQ(pass(5), 4u) << "four with the one who was dismissed";

    // A closed one takes whoever asks, once nobody is left who could answer.
    small.Call("allianceModify", R"({"isOpen":false})");
    const std::string ask = R"({"allianceId":")" + herons.id + "\"}";
    // While the founder is there, the request waits for his answer. After he has left, the same
    // request is granted at once.
    small.Call("allyRequestFromUserSend", ask, "2");
    EXPECT_EQ(small.game.world.players.at("2").allianceId, "");
    small.Call("allianceLeave");
    small.Call("allyRequestFromUserSend", ask, "2");
    EXPECT_EQ(small.game.world.players.at("2").allianceId, herons.id);

    // Who founds one later finds others.
    const server::Player& later = small.AddPlayer("3");
    small.Call("allianceCreate", R"({"title":"Cranes","isOpen":true})", "3");
    small.Call("getTop", "{}", "3");
    small.now += 3600;
    small.Call("getTop", "{}", "3");
    EXPECT_EQ(small.game.world.AllianceOf(later)->members.size(), 3u);
}

TEST(Alliance, EachNewInvitationIsHeard)
{
    SmallGame small;
    small.AddPlayer("2");
    small.Call("allianceCreate", R"({"title":"Herons","isOpen":false})");
    const std::string herons = R"({"allianceId":")" + small.Me().allianceId + "\"}";
    // Clears the pushes first, so it tells whether this very call has sent player 2 an invitation.
    const auto heard = [&](const char* call, const std::string& args, const char* id) {
        small.pushes.clear();
        small.Call(call, args, id);
        return small.pushes.find("2:alliance.invite") != std::string::npos;
    };
    const std::string invitation = R"({"users":["2"]})";
    EXPECT_TRUE(heard("allyRequestFromAllySend", invitation, "1"));
    EXPECT_TRUE(heard("allyRequestFromAllyAccept", herons, "2")) << "refused without a clan hall, it still holds";
    small.game.world.players.at("2").buildings.push_back(server::Building{.id = 99, .typeId = 17, .level = 1});
    // His own request sends him no invitation, and after it the same invitation is heard anew.
    EXPECT_FALSE(heard("allyRequestFromUserSend", herons, "2"));
    EXPECT_TRUE(heard("allyRequestFromAllySend", invitation, "1"));

    server::Turn turn{small.game, small.Me(), {}, small.now};
    server::Join(turn, small.AddPlayer("3"), *small.game.world.AllianceOf(small.Me()),
                 server::OwnerRole(small.game.data));
    // A second member's invitation is news even while the first one's stands, but the same member
    // can't repeat his.
    EXPECT_TRUE(heard("allyRequestFromAllySend", invitation, "3")) << "he may let in who the other may not";
    EXPECT_FALSE(heard("allyRequestFromAllySend", invitation, "3"));
}

TEST(Alliance, AnOlderFileKeepsTheWeekWithEach)
{
    const TemporaryFolder folder;
    const std::string file =
        folder.write("state.json", R"({"version":1,"world":{"alliances":{"1":{"week":500},"2":{"week":700}}}})");
    EXPECT_EQ(server::Store(file).Load().week, 700);
}

TEST(Alliance, TheBestOfAWeekAreRewarded)
{
    SmallGame small;
    // 500 for the best alliance and 300 for the second; a member needs at least 5 stars of his
    // own.
    server::Set(small.game.data.library["rule"], "allianceTopWeeklyRewards", server::Parse("[500,300]"));
    server::Set(small.game.data.library["rule"], "allianceTopUserMinPvpStars", server::Json(5));
    const auto found = [&](const std::string& id, int64_t score) -> server::Alliance& {
        small.AddPlayer(id).pvpScore = score;
        small.Call("allianceCreate", R"({"title":"Clan )" + id + "\"}", id);
        return *small.game.world.AllianceOf(small.game.world.players.at(id));
    };
    server::Alliance& second = found("2", 100);
    // By trophies this one is first, but its member has no stars, so nobody gets the 500. The next
    // one has 9 stars, but is third.
    found("3", 200);
    found("4", 50).members["4"].starsWeekly = 9;
    small.AddPlayer("5").allianceId = small.AddPlayer("6").allianceId = second.id;
    small.game.world.players.at("6").unplayed = true;
    // Of the second alliance, player 2 just reaches 5 stars and player 5 stays at 4. Player 6 has
    // 7, but nobody plays him.
    second.members["2"] = {.role = 1, .helpWeekly = 3, .starsWeekly = 5};
    second.members["5"].starsWeekly = 4;
    second.members["6"].starsWeekly = 7;
    EXPECT_EQ(small.Text("getLastWeekAllianceTop"), R"({"result":[]})");

    const int64_t end = server::AsInt(small.Call("getAllianceTourneyEndDate"));
    // Day 0 of the clock was a Thursday, so the first Monday was day 4, and 4 + 3 is divisible by
    // 7.
    EXPECT_EQ((end / 86400 + 3) % 7, 0) << "a Monday";
    // One second before the end nothing may be paid.
    small.now = end - 1;
    small.Restart();
    small.Call("getTop");
    EXPECT_EQ(small.game.world.players.at("2").notices.size(), 0u);
    // Further weeks have ended unseen, but the prize is paid once, and by a call from someone who
    // wins nothing.
    small.now = end + 15 * 86400; // nobody came for two weeks
    small.Call("getTop", "{}", "3");

    // Texts are joined per player, so a second prize for the same one would show, and comparing
    // the whole map shows that nobody else got any.
    std::map<std::string, std::string> prizes;
    for (const auto& [id, player] : small.game.world.players)
        for (const server::Notice& notice : player.notices)
            prizes[id] += server::ToText(server::Get(notice.details, "body"));
    EXPECT_EQ(
        prizes,
        (std::map<std::string, std::string>{
            {"2", R"({"needFarm":true,"userInfo":{"villageCaption":"The clans' week"},"reward":{"starmoney":300}})"}}));
    for (const auto& [id, alliance] : small.game.world.alliances)
        for (const auto& [userId, member] : alliance.members)
            EXPECT_EQ(member.starsWeekly + member.helpWeekly, 0) << userId;
    // The order of the closed week is kept although the counters are back at 0. Index 1 is the
    // second place.
    const Json last = small.Call("getLastWeekAllianceTop", R"({"limit":2})");
    EXPECT_EQ(server::Text(server::Get(last, "result")[1], "title"), "Clan 2");
}

TEST(Store, DeliversAPurchaseOnce)
{
    SmallGame small;
    server::Set(small.game.data.library, "billing", server::Parse(R"([{"id":1,"storeLot":"gems_1","amount":80}])"));
    // The signature covers the transaction and the lot together, so a receipt for t1 doesn't fit
    // another purchase.
    const std::string signature = server::Proof(small.game.proofKey, "purchase t1 gems_1");
    // The receipt travels as text inside the JSON and is therefore written as JSON twice.
    const std::string receipt = server::ToText(server::Object({{"productId", "gems_1"}, {"signature", signature}}));
    small.Call("startTransaction", server::ToText(server::Object({{"transactionId", "t1"}, {"receipt", receipt}})));
    EXPECT_EQ(small.Text("getOpenTransactions"), R"({"transactions":["t1"]})");
    const std::string first = small.Text("deliverPurchasedProducts", R"({"transactionId":"t1"})");
    EXPECT_EQ(first, R"({"storeLot":"gems_1","transactionId":"t1","reward":{"starmoney":80}})");
    small.Restart();
    // Delivering again answers in the same shape with an empty reward, also after a restart, so a
    // client that missed the first answer can ask once more. The balance is 100 + 80.
    EXPECT_EQ(small.Text("deliverPurchasedProducts", R"({"transactionId":"t1"})"),
              R"({"storeLot":"gems_1","transactionId":"t1","reward":{}})");
    EXPECT_EQ(server::Held(small.Me(), 0), 180);
}
