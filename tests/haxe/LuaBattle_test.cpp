/*
 * Runs Lua battle scripts through HxObject and checks the opening data, event batches, command log
 * and result that come back. The script puts the length of a list behind it, and counted() adds
 * the number of all values at the very end, so an answer can be read backwards. A test writes its
 * script into a temporary package and starts it; Play then feeds a batch to the EventsController,
 * where the BattleWatcher turns events into lines to compare. Other tests use scripts that fail,
 * lie outside the package or miscount their answers.
 */
#include "engine/files/Files.h"
#include "haxe/BattleResult.h"
#include "haxe/hxinternal/BattleCallbacks.h"
#include "haxe/hxinternal/EventsController.h"
#include "haxe/lua/HxObject.h"
#include "support/BattleWatcher.h"
#include "support/Complaints.h"
#include "support/LogCapture.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Battle::Amounts;
using Lines = BattleWatcher::Lines;

namespace
{
/// Every unit that is deployed razes half the village in the next tick.
constexpr const char* c_script = R"(
local battle
local function counted(...) local values = table.pack(...) values[values.n + 1] = values.n return table.unpack(values, 1, values.n + 1) end

function _G:createBattle(id, config)
    if config == "broken" then error("no village") end
    battle = {log = config, sent = 0, units = 0, percent = 0, left = 3000}
    hxUnitTypeAdded(id, 1, 2, 3, 1)
    hxSpellAdded(id, 5, 99, 2, 0, 1)
    hxSpellNoPrice(id, 5)
    hxProgress(id) -- too few values
    hxTickTime(battle.left)
    return counted("allianceRevenge",  5, 2, 1,  300,  7, 40, 1,  7, 50, 1,  7, 100, 1,  3, 4, 2, 5, 0, 0, 9, 9, 2,  0.4, 0.3, 0.2, 0.1)
end
function _G:start(id, autoPlay) battle.log = battle.log .. (autoPlay and "|auto" or "|start") end
function _G:autoPlay(id, log) battle.log = log end
function _G:cmd(id, kind, ...)
    battle.log = battle.log .. "|" .. table.concat({kind, ...}, " ")
    battle.units = battle.units + (kind == 3 and 1 or 0)
    battle.over = kind == 4
end
function _G:tick(id)
    battle.left = battle.left - 1001
    hxTickTime(battle.left)
    if battle.units * 50 > battle.percent then
        battle.percent = battle.units * 50
        hxProgress(id, battle.percent)
        hxRewardUnit(id, 1, 2, 3)
    end
    while battle.log == "spin" do end
    if battle.over then hxNewPvpScoreValue(id, 6, -6) end
end
function _G:getResult(id)
    return counted(5, 0, 6, 0, 2,  true, 11, 3, 1,  50, 1.5, 100, 150, 4,  2, 5, 1,  battle.units, 2, 1, 1,  11, 1,
                   0, 1, 9, 1,  1, 6, 1,  25,  4, 2, 1,  0,  0, 8, 1,  70, 1, 1,  true, true, 6, battle.percent, 1)
end
function _G:getFullLog(id) return battle.log end
function _G:getLastLog(id) local part = battle.log:sub(battle.sent + 1) battle.sent = #battle.log return part end
function _G:removeBattle(id) battle = nil end
)";

class LuaBattle : public testing::Test
{
protected:
    LuaBattle() { engine::files::setPackagePath(package.path()); }
    // This body runs before the members are destroyed, so the real path is back before the
    // temporary package goes.
    ~LuaBattle() override { engine::files::setPackagePath(realPackage); }

    // The runner expects scripts with their bytes XORed with 90. The script is taken by value
    // because it is changed in place.
    std::string Write(const TemporaryFolder& folder, std::string script)
    {
        for (char& byte : script)
            byte ^= 90;
        return folder.write("ds/battle.ds", script);
    }

    void Start(const std::string& script)
    {
        Write(package, script);
        lua.Start("ds/battle.ds");
    }

    // Returns only the lines that came since the last Take, so a check sees one batch alone.
    Lines Play(const hx::luathread::HxObject::Batch& batch)
    {
        for (const auto& record : batch->records)
            record->HandleData(events);
        return seen.Take();
    }

    const std::string realPackage = engine::files::packagePath();
    LogCapture log;
    TemporaryFolder package;
    hx::luathread::HxObject lua;
    Battle::EventsController events;
    // Refers to events, so it has to be declared after it.
    BattleWatcher seen{events};
};
} // namespace

TEST_F(LuaBattle, PassesThroughAllOperations)
{
    Start(c_script);
    // Characters that would end or spoil a Lua string literal: the log below shows that they
    // arrive unchanged.
    const std::string config = "\"]]\\\n";
    const auto [data, first] = lua.StartBattleWithConfig(4, config);
    // The hxProgress call without a percentage leaves no line, and the 99 given to hxSpellAdded is
    // dropped.
    EXPECT_EQ(Play(first), (Lines{"UnitTypeAdded 1 2 3 1", "SpellTypeAdded 5 2 0 1", "SpellPrice 5 0"}));
    EXPECT_EQ(data->type, Battle::BattleType::Revenge);
    // A cell is x + y * 62, so the script's 5, 2 become 5 + 2 * 62 = 129.
    EXPECT_EQ(data->blockingCells, std::set{129});
    // For resource 7 the script lists 40, 50 and 100: the initial amount is 50 + 100 = 150, the
    // base amount 40 + 100 = 140.
    EXPECT_EQ(data->initialResources, (Amounts{{0, 300}, {7, 150}}));
    EXPECT_EQ(data->baseResources, (Amounts{{0, 300}, {7, 140}}));
    // The region listed last comes out first. The script gives position and size, the data two
    // corners: 3, 4, 2, 5 ends at 3 + 2 = 5 and 4 + 5 = 9.
    EXPECT_EQ(data->regions, (std::vector<Battle::Region>{{0, 0, 9, 9}, {3, 4, 5, 9}}));
    EXPECT_EQ(data->attackerVisualBoost.power, 0.1f);
    EXPECT_EQ(data->defenderVisualBoost.resource, 0.4f);
    EXPECT_FALSE(lua.StartBattleWithConfig(4, config).data);

    lua.StartBattle(4, false);
    EXPECT_EQ(lua.GetNextCommandLogPart(4), config + "|start");
    lua.Command(4, {hx::CommandType::Spawn, 1, 20, 30, 1});
    lua.Command(5, {hx::CommandType::Spawn, 1, 20, 30, 1}); // another battle's
    EXPECT_FALSE(lua.TickHaxe(5));
    const auto tick = lua.TickHaxe(4);
    // 3000 - 1001 leaves 1999 on the script's clock, which is cut to 1 second, not rounded to 2.
    EXPECT_EQ(tick->battleTime, 1);
    EXPECT_EQ(Play(tick), (Lines{"Progress 50", "RewardUnit 1 2 3"}));
    // Finishing has to tick as well as send its command, since the script reports the score only
    // from a tick.
    EXPECT_EQ(Play(lua.FinishBattle(4)), Lines{"PvpScore 6 -6"});
    EXPECT_EQ(lua.GetNextCommandLogPart(4), "|3 1 20 30 1|4 0 0 0 0");

    const auto result = lua.GetResult(4);
    EXPECT_EQ(std::tuple(result->stars, result->progress, result->myScore, result->victory),
              std::tuple(1, 50, 6, true));
    EXPECT_EQ(result->attackerResources, (Amounts{{0, 25}, {1, 70}}));
    // A resource listed twice is added up: 5 + 6 = 11.
    EXPECT_EQ(result->attackerSpentResources, (Amounts{{0, 11}}));
    EXPECT_EQ(result->spells, (Amounts{{6, 1}}));
    EXPECT_EQ(result->usedArmySpells, (Amounts{{5, 2}}));
    EXPECT_TRUE(result->usedUnits.empty());
    EXPECT_EQ(result->usedArmyUnits, (BattleDefenseResult::Units{{1, {2, 1}}}));
    EXPECT_EQ(result->usedHeroes, std::set{11});
    ASSERT_EQ(result->rewards.value().size(), 1u);
    EXPECT_EQ(result->rewards->front().amount, 4);
    const TopEventBattleReward top = result->topEventReward.value();
    EXPECT_EQ(std::tuple(top.resourceId, top.multiplier, top.initialAmount, top.amount),
              std::tuple(50, 1.5f, 100, 150));
    EXPECT_EQ(result->packs, (std::vector<BattleAttackResult::Pack>{{3, 11, true}}));

    lua.AutoPlay(4, "it's");
    EXPECT_EQ(lua.GetCommandLog(4), "it's");
    lua.RemoveBattle(4);
    EXPECT_FALSE(lua.CheckBattle(4));
    EXPECT_EQ(lua.GetCommandLog(4), "");
    ExpectComplaint("deprecated GetResultFromString");
    EXPECT_TRUE(lua.GetResultFromString("log"));
}

TEST_F(LuaBattle, SurvivesItsScript)
{
    ExpectComplaint("no village");
    ExpectComplaint("runs too long");
    Start(c_script);
    EXPECT_FALSE(lua.StartBattleWithConfig(1, "broken").batch);
    EXPECT_FALSE(lua.CheckBattle(1));
    EXPECT_TRUE(lua.StartBattleWithConfig(2, "spin").data);
    // The script's loop never ends by itself. The tick is broken off, and the battle can still be
    // asked for its log.
    lua.TickHaxe(2);
    EXPECT_EQ(lua.GetCommandLog(2), "spin");
}

TEST_F(LuaBattle, TakesNoScriptFromOutsideThePackage)
{
    const TemporaryFolder downloads;
    const std::string path = Write(downloads, c_script);
    const auto searched = engine::files::searchPaths();
    engine::files::addSearchPath(downloads.path(), true);
    AllowComplaints();
    // A name that only the added search path could resolve, an absolute path, and a way up out of
    // the package.
    for (const std::string& name : {std::string("ds/battle.ds"), path, "../.." + path})
    {
        hx::luathread::HxObject runner;
        runner.Start(name);
        EXPECT_EQ(TakeComplaints("Bad source for haxe").size(), 1u) << name;
    }
    // Search paths are global, so later tests need the old ones back.
    engine::files::setSearchPaths(searched);
}

TEST_F(LuaBattle, TrustsNoCountOfAnAnswer)
{
    // The shortest full answer has 11 values: type, cell count, one amount, three empty lists,
    // region count and four boosts. A surplus value is reported, but the rest is still read. The
    // region count 0x40000000 is chosen for its size: times four values it would wrap to 0 in 32
    // bits.
    const std::pair<std::string, const char*> answers[] = {
        {"'pvp', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 11", nullptr},
        {"1, 'pvp', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 12", "more data"},
        {"", "not enough"},
        {"'pvp', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 11.0", "not enough"},
        {"0, 0, 0, 0, 500", "not enough"},
        {"'pvp', 0, 0, 0, 0, 0, -1, 0, 0, 0, 0, 11", "not enough"},
        {"'pvp', 0, 0, 0, 0, 0, 0x40000000, 0, 0, 0, 0, 11", "not enough"},
        {"'pvp', 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 11", "not enough"},
    };
    for (const auto& [values, complaint] : answers)
    {
        SCOPED_TRACE(values);
        Write(package, "function _G:createBattle() return " + values + " end");
        hx::luathread::HxObject runner;
        runner.Start("ds/battle.ds");
        const auto data = runner.StartBattleWithConfig(1, "").data;
        EXPECT_EQ(data->type == Battle::BattleType::Pvp, !complaint || complaint == std::string("more data"));
        EXPECT_EQ(TakeComplaints(complaint ? complaint : "").size(), complaint ? 1u : 0u);
    }
}
