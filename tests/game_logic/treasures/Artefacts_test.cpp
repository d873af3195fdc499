#include "common/utils/JsonHelper.h"
#include "engine/files/Files.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "tests/support/Holdings.h"

#include "schemas/relicChests_generated.h"
#include "schemas/requirements_generated.h"

#include <algorithm>

namespace
{
constexpr int c_whetstone = 1, c_feather = 2, c_level = 3; // for 300, 300 and 700 runes
constexpr int c_shield = 101, c_oakShard = 401;
constexpr int c_runes = c_resourceRuneArtefact;

void ExpectServersArtefacts(Driver& game)
{
    const auto kept = game.Record().artefacts;
    std::map<int, int> known;
    for (const int id : Artefacts().GetArtefacts())
        known[id] = 1;
    for (const auto& [id, relic] : Artefacts().GetRelics())
        known[id] = relic.level;
    EXPECT_EQ(WithoutZeros(known), kept);
    EXPECT_SAME_RESOURCES(game);
}

TEST(Artefacts, AreBoughtOnceAndRunesSold)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.resources[c_runes] = 725; });
    Heard created(Artefacts().GetArtefactCreatedSignal());
    EXPECT_EQ(Artefacts().GetArtefactMarkerAmount(), 3);

    EXPECT_TRUE(Artefacts().CreateArtefact(c_whetstone));
    EXPECT_FALSE(Artefacts().CreateArtefact(c_whetstone)) << "owned";
    EXPECT_FALSE(Artefacts().CreateArtefact(c_level)) << "too dear by now";
    EXPECT_FALSE(Artefacts().CreateArtefact(c_shield)) << "a relic";
    ExpectServersArtefacts(game);
    EXPECT_EQ(Held(c_runes), 425);
    EXPECT_EQ(created.count, 1);

    const int64_t expected = Held(0) + Artefacts().GetRunesSellCost(425);
    EXPECT_EQ(Artefacts().GetRunesSellCost(425), 43);
    Artefacts().SellAllRunesRpc();
    EXPECT_EQ(game.Record().resources[0], expected);

    EXPECT_FALSE(Artefacts().CreateArtefact(c_feather)) << "no runes are left";
    ExpectServersArtefacts(game);
}

TEST(Artefacts, ChestsBringShardsThatMakeARelic)
{
    Driver game("beginner", [](server::Turn& turn) { turn.player.resources = {{0, 120}, {c_resourceGold, 600}}; });
    Heard opened(Artefacts().GetChestSignal());
    Heard upgraded(Artefacts().GetUpgradeSignal());
    ASSERT_EQ(Artefacts().GetChestsLib().size(), 3u);
    const int chest = Artefacts().GetChestsLib().begin()->second.chestId;

    for (const bool canPay : {true, true, false})
    {
        Artefacts().BuyChest(chest);
        EXPECT_SAME_RESOURCES(game);
        std::vector<Gift> content = opened.Value();
        std::vector<Gift> expected;
        if (canPay)
            expected = utils::gift::GiftsFromFlat(Artefacts().GetChestAssortment(chest));
        std::ranges::sort(content, {}, &Gift::id);
        std::ranges::sort(expected, {}, &Gift::id);
        EXPECT_EQ(content, expected);
    }
    EXPECT_EQ(Held(c_oakShard), 16);
    EXPECT_EQ(Artefacts().GetShardRarity(c_oakShard), 1);
    EXPECT_EQ(Artefacts().GetShardRarity(c_resourceGold), 0);
    EXPECT_TRUE(Artefacts().IsRelicOverlay(true));
    EXPECT_FALSE(Artefacts().IsRelicOverlay(false));

    Artefacts().UpgradeRelic(c_shield);
    game.Settle();
    EXPECT_TRUE(Artefacts().IsUpgradeInProgress());
    game.Wait(2.6s);
    EXPECT_FALSE(Artefacts().IsUpgradeInProgress());

    Artefacts().UpgradeRelic(c_shield); // too few shards are left
    ExpectServersArtefacts(game);
    EXPECT_FALSE(Artefacts().IsUpgradeInProgress());
    EXPECT_EQ(Artefacts().GetRelicById(c_shield)->level, 1);
    EXPECT_EQ(std::pair(upgraded.count, upgraded.Value()), std::pair(1, c_shield)) << "a refusal is no upgrade";
    EXPECT_EQ(Held(c_oakShard), 16) << "shards stay with the player";

    game.Give({{c_oakShard, 25}, {1, 4000}});
    Artefacts().UpgradeRelic(c_shield); // the game ends while its timer runs
    game.Settle();
}

TEST(Artefacts, AChestOfTheAlliancesQuestOpensOnce)
{
    Driver game("beginner", [](server::Turn& turn) {
        server::Notice& notice = turn.player.notices.emplace_back();
        notice.id = "won";
        notice.type = "allianceDailyQuestReward";
        notice.details = server::Parse(R"({"body": {"chestId": 1}})");
    });
    Heard farmed(Artefacts().GetDailyFarmConnection());
    Heard bought(Artefacts().GetChestSignal());
    Artefacts().FarmClanQuestReward("won");
    Artefacts().FarmClanQuestReward("won");
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(Held(c_oakShard), 8);
    EXPECT_EQ(farmed.count, 2);
    EXPECT_EQ(bought.count, 0);
}

TEST(Artefacts, MeetRequirements)
{
    using namespace Lib::Requirements;
    Driver game("beginner", [](server::Turn& turn) { turn.player.artefacts = {{c_feather, 1}, {c_shield, 2}}; });
    for (const auto& [id, isMet] : {std::pair(c_feather, true), {c_shield, true}, {c_whetstone, false}, {102, false}})
    {
        flatbuffers::FlatBufferBuilder builder;
        const std::vector<RequirementArgument> arguments{{0, RequirementCondition::Value, id}};
        const std::vector<RequirementNode> nodes{{RequirementType::Artefact, 1, 0, 0}};
        builder.Finish(CreateRequirementsDirect(builder, &arguments, &nodes));
        const auto* needs = flatbuffers::GetRoot<Requirements>(builder.GetBufferPointer());
        EXPECT_EQ(utils::requirements::MeetsRequirements(needs), isMet) << id;
    }
}

TEST(Artefacts, ChestsHoldWhatFitsTheCastle)
{
    const auto shards = [](int chest) { return utils::gift::GiftsFromFlat(Artefacts().GetChestAssortment(chest)); };
    {
        Driver game("largest");
        ExpectServersArtefacts(game);
        EXPECT_EQ(shards(1).at(0).amount, 12);
        EXPECT_EQ(shards(1).at(0).subtype, Lib::RewardSubtype::RelicShard);
        EXPECT_FALSE(Artefacts().IsRelicMarker()) << "all at their top";
        EXPECT_FALSE(Artefacts().IsArtefactMarker());
    }
    Driver game("beginner", [](server::Turn& turn) { turn.player.buildings.front().level = 1; });
    EXPECT_EQ(shards(1).at(0).amount, 8);
    ExpectComplaint("RelicChest 4 no assortment for th 1");
    EXPECT_TRUE(shards(4).empty());
    ExpectComplaint("RelicChest 77 not found");
    EXPECT_FALSE(Artefacts().GetChestInfo(77));
    ExpectComplaint("mulitple assortments");
    EXPECT_EQ(Artefacts().GetChestSingleAssortment(1), Artefacts().GetChestAssortment(1));
}

TEST(Artefacts, WhatWasSeenOutlastsARestart)
{
    const TemporaryFolder device;
    const auto rich = [](server::Turn& turn) {
        turn.player.resources = {{c_runes, 300}, {c_resourceGold, (1ll << 32) + 1}, {c_oakShard, 10}};
    };
    {
        Driver game({.prepare = rich, .device = device.path()});
        Heard changed(Artefacts().GetMarkersUpdateConnection());
        EXPECT_TRUE(Artefacts().IsArtefactMarker());
        EXPECT_TRUE(Artefacts().IsRelicMarker());
        for (int i = 0; i < 2; ++i)
        {
            Artefacts().SetArtefactPageShown();
            Artefacts().SetRelicPageShown();
        }
        EXPECT_EQ(changed.count, 2);
        EXPECT_TRUE(engine::files::exists(engine::files::writablePath() + "/QXMarkers/Artefact" + game.PlayerId()));
    }
    Driver game({.device = device.path()});
    EXPECT_EQ(Artefacts().GetArtefactMarkerAmount(), 2);
    EXPECT_FALSE(Artefacts().IsArtefactMarker());
    EXPECT_FALSE(Artefacts().IsRelicMarker());

    // One is won: the count that was seen falls with it, so the next that comes in reach is new.
    EXPECT_TRUE(Artefacts().AddArtefact(c_whetstone));
    EXPECT_FALSE(Artefacts().AddArtefact(c_whetstone));
    Resources().AddResource(c_runes, 400);
    EXPECT_TRUE(Artefacts().IsArtefactMarker());
}

TEST(Artefacts, OtherRulesAndOddAnswers)
{
    Driver game("beginner", [](server::Turn& turn) {
        turn.player.resources[c_runes] = 500;
        turn.player.artefacts = {{c_whetstone, 1}};
    });
    ExpectComplaint("relics 7 level 2 should have shardCost > 0");
    ExpectComplaint("rule must contain starmoneyCost");
    Artefacts().OnGotLibData(JsonHelper::FromString(R"({
        "artefact": [{"id": 1}, {"id": 2, "relicType": 5}, {"id": 7, "relicType": 4}],
        "artefactLevel": [
            {"artefactId": 1, "researchCost": {"resource": [{"id": 199, "amount": 10}]}},
            {"artefactId": 2, "researchCost": {"resource": [{"id": 199, "amount": 20}]}},
            {"artefactId": 7, "level": 3, "shardCost": 1, "researchCost": {"resource": [{"id": 1, "amount": 5}]}},
            {"artefactId": 7, "level": 2, "researchCost": {"resource": [{"id": 1, "amount": 5}]}},
            {"artefactId": 99}],
        "rule": {"paidRelicChests": {"chestForSale": [{"position": 1, "chestId": 1}, {"position": 1, "chestId": 2}]},
                 "runesToStarmoneyConversion": {"resourceId": 199, "starmoneyCost": 0}}})"));
    EXPECT_EQ(Artefacts().GetArtefactMarkerAmount(), 1) << "no old prices, and none that is owned";
    EXPECT_EQ(Artefacts().GetRelicInfoById(7)->maxLevel, 3);
    EXPECT_EQ(Artefacts().GetChestsLib().at(1).chestId, 2);
    EXPECT_EQ(Artefacts().GetRunesSellCost(25), 3);

    game.server.SetAnswer("artefactGetList", R"({"artefact": [{"typeId": 2}, {"typeId": 7}, {"typeId": 55}, {}, 4]})");
    game.server.SetAnswer("artifact_relic_combineShards", "null");
    Artefacts().UpgradeRelic(7);
    game.Settle();
    EXPECT_FALSE(Artefacts().IsUpgradeInProgress());
    EXPECT_EQ(Artefacts().GetArtefacts(), std::set{2});
    EXPECT_EQ(Artefacts().GetRelics().size(), 1u);
}
} // namespace
