#include "game_logic/gamelib/LibUtils.h"
#include "game_logic/gamelib/RulesLib.h"
#include "game_logic/gamelib/ScriptLib.h"
#include "game_logic/gamelib/TutorialLib.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "game_logic/gamelib/battle/BattleSettingsLib.h"
#include "game_logic/gamelib/battle/DemoReplayLib.h"
#include "game_logic/gamelib/battle/ReplaySettingsLib.h"
#include "game_logic/gamelib/economy/BillingLib.h"
#include "game_logic/gamelib/economy/ResourceLib.h"
#include "game_logic/perks/GuiAction.h"
#include "tests/game_logic/gamelib/LibFixture.h"
#include "tests/support/Complaints.h"

#include "schemas/rewards_generated.h"

using Lib::RewardSubtype;
using Lib::RewardType;

namespace
{
using TablesTest = LibTest;
} // namespace

TEST_F(TablesTest, ALibOfNothingLeavesTheDefaults)
{
    ASSERT_TRUE(Load("", "'mission': [{}], 'chest': [{'reward': {'starmoney': 1}}]"));
    EXPECT_EQ(lib.GetTimeCostBaseFactor(), 0);
    EXPECT_EQ(lib.GetTimeCostPowFactor(), 0);
    EXPECT_EQ(lib.GetMission("")->battleTime, 0);
    ASSERT_TRUE(lib.GetChestInfo(0));
    EXPECT_EQ(lib.GetChestInfo(0)->rechargeTime, 0);
    EXPECT_EQ(lib.GetMaxBuildersAmount(), 2);
    EXPECT_EQ(lib.GetEventSendChest(), -1);
    EXPECT_FLOAT_EQ(lib.GetRuinesRecoveryFactor(), 0.1f);
    EXPECT_TRUE(lib.GetTournamentOptions().enabled);
    EXPECT_EQ(Table<Lib::ReplaySettingsLib>().GetReplayExpireTime(), 2505600);
    EXPECT_EQ(Table<Lib::BattleSettingsLib>().GetSendCommandsIntervalSec(), 10u);
    EXPECT_EQ(Table<Lib::ArmyLib>().GetUnitsCountLimit(), 6);
    EXPECT_FALSE(Table<Lib::ArmyLib>().GetClanHelpAction());
    EXPECT_EQ(Table<Lib::RulesLib>().GetMaxSpecialOffersPages(), 10);
    EXPECT_EQ(Table<Lib::RulesLib>().GetRenameResource(), -1);
    EXPECT_TRUE(Table<Lib::RulesLib>().AreCitizensUnlocked());
    EXPECT_EQ(Table<Lib::ResourceLib>().GetResourceType(0).group, RewardSubtype::Starmoney);
}

TEST_F(TablesTest, UnknownIdsAnswerWithNothingAndOneLine)
{
    ASSERT_TRUE(
        Load("", "'level': [{'experience': 10}, {}, {'experience': 30}], 'protection': [{'id': 3, 'cost': 50}]"));
    EXPECT_EQ(lib.GetLevelExperience(1), 0);
    EXPECT_EQ(lib.GetLevelExperience(2), 30);
    EXPECT_EQ(lib.GetProtection(3).cost, (CostPair{0, 50}));
    EXPECT_EQ(lib.GetGoogleId("x"), nullptr);
    EXPECT_EQ(log.Count("ASSERT"), 0);

    EXPECT_EQ(lib.GetLevelExperience(-1), 0);
    EXPECT_EQ(lib.GetLevelExperience(3), 0);
    EXPECT_EQ(log.Count("No such level"), 2);
    EXPECT_EQ(lib.GetProtection(4).time, 0);
    EXPECT_EQ(log.Count("Protection id 4 not found"), 1);
    EXPECT_EQ(Table<Lib::ResourceLib>().GetResourceType(77).cap, 0);
    EXPECT_EQ(log.Count("No such resource id 77"), 1);
    EXPECT_EQ(Table<Lib::ResourceLib>().GetResourcePack(9).resourceId, -1);
    EXPECT_EQ(log.Count("Resource pack id 9 not found"), 1);
}

TEST_F(TablesTest, OfMissionsTheFirstOfAnIdCountsOfChestsTheLast)
{
    ASSERT_TRUE(Load("", "'mission': [{'id': 'a', 'mapKey': 'one'}, {'id': 'a', 'mapKey': 'two'},"
                         "{'id': 'a', 'special': {'isHidden': true}}, {'id': 'b', 'special': {'isHidden': true}}],"
                         "'chest': [{'id': 1, 'reward': {'starmoney': 1}}, {'id': 1, 'reward': {'starmoney': 2},"
                         "'conditions': {'castleLevel': 3}}]"));
    EXPECT_EQ(lib.GetMission("a")->mapKey, "one");
    EXPECT_TRUE(lib.IsHiddenMission("a"));
    EXPECT_NE(lib.GetMission("b"), nullptr);
    EXPECT_EQ(lib.GetMission("c"), nullptr);
    EXPECT_EQ(lib.GetMissions().size(), 1u);
    EXPECT_EQ(lib.GetChestInfo(1)->reward.amount, 2);
    EXPECT_FALSE(lib.GetChestInfo(1)->conditionsEnabled);
    EXPECT_EQ(lib.GetChestInfo(2), nullptr);
}

TEST_F(TablesTest, SettingsOfTheLibItself)
{
    ASSERT_TRUE(Load("'StaffSettings': {'fireRect': {'width': 2}, 'maxCountByType': [{'typeId': 7}, {'amount': 3}],"
                     "'barracksExitOffset': [{'typeId': 6, 'offset': {'y': 1.5}}, {'typeId': 8}]},"
                     "'tournament': {}, 'guiFreeGemsButton': {'enabled': 0, 'minTownhallLevel': 4},"
                     "'googleIds': {'top': 'x1'}, 'onlineAssaultTimers': {'max': 90}",
                     "'posting': {'sendGift': {'attachment': 'g1'}}"));
    const StaffSettings& staff = lib.GetStaffSettings();
    EXPECT_EQ(staff.fireRect, engine::Rect(0, 0, 1.9999f, -1));
    EXPECT_EQ(staff.maxCountByType, (std::unordered_map<int32_t, int32_t>{{7, 0}}));
    ASSERT_EQ(staff.barracksExitOffset.size(), 1u);
    EXPECT_FLOAT_EQ(staff.barracksExitOffset.at(6).y, 1.5f);
    EXPECT_FALSE(lib.GetTournamentOptions().enabled);
    EXPECT_EQ(log.Count("Tournament disabled"), 1);
    EXPECT_EQ(lib.GetFreeGemsButtonInfo().minTownhallLevel, 0);
    EXPECT_EQ(*lib.GetGoogleId("top"), "x1");
    EXPECT_EQ(lib.GetOnlineAssaultMinTime(), 20);
    EXPECT_EQ(lib.GetOnlineAssaultMaxTime(), 90);
    EXPECT_EQ(lib.GetSendGiftId(), "g1");
}

TEST_F(TablesTest, Resources)
{
    ASSERT_TRUE(
        Load("", "'resource': [{'id': 0, 'group': 4}, {'id': 3, 'group': 30}, {'id': 4, 'group': 10, 'usage': 55}]"));
    const auto& resources = Table<Lib::ResourceLib>();
    EXPECT_EQ(resources.GetResourceType(0).group, RewardSubtype::Starmoney);
    EXPECT_EQ(resources.GetResourceType(3).group, RewardSubtype::Resource);
    EXPECT_EQ(resources.GetDecorIdByResourceId(4), 55);
    EXPECT_EQ(resources.GetDecorIdByResourceId(3), -1);
    EXPECT_EQ(resources.GetDecorIdByResourceId(9), -1);
    std::string names;
    for (const Lib::ResourcePack& pack : resources.GetResourcePacks())
        names += pack.name + " ";
    EXPECT_EQ(names, "coins_1 coins_2 coins_3 bread_1 bread_2 bread_3 sand_1 sand_2 sand_3 ");
    EXPECT_EQ(resources.GetResourcePack(7).resourceId, 26);
}

TEST_F(TablesTest, BattleCostsAndShields)
{
    ASSERT_TRUE(
        Load("'battleCostByCastle': [{'level': 1, 'rewardCost': {'resource': {'id': 1, 'amount': 10}}},"
             "{'level': 3, 'rewardCost': {'resource': {'id': 1, 'amount': 30}}},"
             "{'level': 2147483647, 'rewardCost': {'resource': {'id': 1, 'amount': 7}}},"
             "{'level': 2, 'rewardCost': {'starmoney': 5}}, {'rewardCost': {'resource': {'id': 1, 'amount': 9}}}],"
             "'battleAttackProtection': {'subtract': [30, 0, 10, -5, 20]}, 'dontParseMail': true"));
    const auto& battle = Table<Lib::BattleSettingsLib>();
    EXPECT_EQ(battle.BattleCostsByCastle(), (std::vector<int32_t>{10, 0, 30, 0, 0, 0}));
    EXPECT_EQ(battle.GetBattleCostsByCastle(3), 30);
    EXPECT_EQ(battle.GetBattleCostsByCastle(7), 0);
    EXPECT_EQ(log.Count("Wrong level (7) in BattleSettingsLib::m_battleCostByCastle, must be >0 && < 6"), 1);
    for (const auto& [attacks, reduction] : std::map<int, int>{{-1, 0}, {0, 10}, {2, 30}, {9, 30}})
        EXPECT_EQ(battle.GetShieldReduce(attacks), reduction) << attacks;
    EXPECT_FALSE(battle.IsMailParsable());
}

TEST_F(TablesTest, StoreLots)
{
    ExpectComplaint("Could not read reward type");
    ASSERT_TRUE(Load("", "'billing': [{'id': 9, 'cost': 499, 'storeLot': 'x', 'bestPrice': 2}, {'storeLot': 'no id'},"
                         "{'id': 4, 'storeLot': 'x', 'additionalReward': {'unit': [{'id': 5, 'amount': 1},"
                         "{'id': 6, 'amount': 2}], 'gold': 3, 'resource': {'id': 1, 'amount': 100}}}, {'id': 9}]"));
    const auto& billing = Table<Lib::BillingLib>();
    EXPECT_EQ(billing.GetLotMap().size(), 2u);
    EXPECT_EQ(billing.GetLot("x")->id, 4);
    EXPECT_FALSE(billing.GetLot(5));
    EXPECT_EQ(billing.GetLot(9)->cost, 0) << "the second element has none";
    const Lib::StoreLot lot = *billing.GetLot(4);
    EXPECT_EQ(lot.GetRewardTypes(), (std::vector{RewardType::Unit, RewardType::Resource}));
    EXPECT_EQ(lot.GetRewardAmount(RewardType::Unit, 6), 2);

    Lib::StoreLot less = lot;
    less.additionalReward.pop_back();
    EXPECT_TRUE(lot == less);
    EXPECT_FALSE(less == lot);
}

TEST_F(TablesTest, Rules)
{
    ASSERT_TRUE(
        Load("'logPush': 2, 'playerRename': {'starmoneyCost': 50}, 'presentationUILock': {'buildingId': 3},"
             "'rewardAssetByPromoId': [{'promoId': 7, 'asset': 'a'}, {'promoId': 7, 'asset': 'b'}, {'asset': 'c'}],"
             "'giftEventContent': [{'id': 3, 'text': ['x']}, {'id': 3, 'text': ['y', 'z']}],"
             "'devUserAlias': [{'name': 'n', 'id': '1'}, {'name': 'm'}]"));
    const auto& rules = Table<Lib::RulesLib>();
    EXPECT_TRUE(rules.IsLogPush());
    EXPECT_EQ(rules.GetRenameCost(), 50);
    EXPECT_EQ(rules.GetPresentationUILockBuildingId(), 0) << "the data spell it another way";
    EXPECT_EQ(rules.RewardAssetByPromoId(7), "a");
    EXPECT_EQ(rules.RewardAssetByPromoId(8), "");
    EXPECT_EQ(rules.GetGiftEventContent(3), (std::vector<std::string>{"x", "y", "z"}));
    EXPECT_TRUE(rules.GetGiftEventContent(4).empty());
    EXPECT_EQ(rules.GetCopyVillages().size(), 1u);
}

TEST_F(TablesTest, TutorialStepsFollowOneAnother)
{
    AllowComplaints("injections lib not found");
    const std::string steps = "'tutorial': [{'key': 's1', 'next': 's2', 'progress': 3, 'params': {'a': [1]},"
                              "'conditions': 5}, {'key': 's1', 'next': 'other'}, {'key': 's2'}]";
    ASSERT_TRUE(Load("", steps));
    auto& tutorial = Table<Lib::TutorialLib>();
    const Lib::TutorialStep& first = tutorial.GetStep("");
    EXPECT_EQ(first.next, "s2");
    EXPECT_EQ(first.progress, 3);
    EXPECT_EQ(first.params["a"][0].GetInt(), 1);
    EXPECT_TRUE(first.conditions.MeetsRequirements()) << "conditions are off";
    EXPECT_EQ(tutorial.GetStep("s3").key, "");

    tutorial.SetTutorialIsFinished();
    EXPECT_EQ(tutorial.GetStep("").key, "");
    ASSERT_TRUE(Load("'tutorialConditions': 1", steps));
    EXPECT_FALSE(Table<Lib::TutorialLib>().GetStep("").conditions.MeetsRequirements());
}

TEST_F(TablesTest, Demos)
{
    ASSERT_TRUE(Load("", "'demoReplay': [{'id': 10, 'config': 'c1'}, {'id': 10, 'config': 'c2'}]"));
    EXPECT_EQ(Table<Lib::DemoReplayLib>().GetDemoForBuilding(10)->config, "c1");
    EXPECT_FALSE(Table<Lib::DemoReplayLib>().GetDemo(11));
}

TEST_F(TablesTest, ScriptsAreFunctionsWithPlainNames)
{
    ASSERT_TRUE(Load("", "'script': [{'name': 'f', 'code': 'return 1'}, {'name': 'g', 'params': 'a, b'}, 5,"
                         "{'name': 'f() end os.exit() function x'}, {'name': 'h', 'params': 'a) os.exit('}]"));
    std::string heads;
    for (const Lib::Script& script : Table<Lib::ScriptLib>().GetScripts())
        heads += script.name + "(" + script.params + ") ";
    EXPECT_EQ(heads, "f() g(a, b) ");
    EXPECT_EQ(log.Count("is no function"), 3);
}

TEST_F(TablesTest, GlobalIdsTellUnitsFromBuildings)
{
    EXPECT_EQ(Lib::UnitIdToGlobalId(5), 0x10000005u);
    EXPECT_EQ(Lib::BuildingIdToGlobalId(5), 0x20000005u);
    EXPECT_EQ(Lib::UnitIdFromGlobalId(0x10000005), 5u);
    EXPECT_EQ(Lib::GlobalIdToAnyId(0x20000005, 2), 5u);
    EXPECT_TRUE(Lib::IsUnit(0x10000005));
    EXPECT_FALSE(Lib::IsBuilding(5));
    EXPECT_EQ(Lib::UnitIdToGlobalId(0x0FFFFFFE), 0x1FFFFFFEu);
    EXPECT_EQ(log.Count("ASSERT"), 0);
    EXPECT_EQ(Lib::UnitIdToGlobalId(0x0FFFFFFF), 0x1FFFFFFFu);
    EXPECT_EQ(log.Count("Too big for type id!"), 1);
    EXPECT_EQ(Lib::UnitIdFromGlobalId(0x20000005), 0x30000005u);
    EXPECT_EQ(log.Count("Is not unit!"), 1);
}
