/*
 * Follows gifts from JSON to the player: ReadRewardData turns the forms of the file into a list of
 * Gift, merging can sum equal ones, and CollectGifts passes them on to whoever is registered as
 * the receiver. Costs and resource maps are read from the same forms but keep resources alone. The
 * tests write gifts and received calls as short texts, so that kind, id, amount and order are
 * compared at once.
 */
#include "common/utils/JsonHelper.h"
#include "game_logic/army/UnitBreeder.h"
#include "game_logic/economy/CollectGifts.h"
#include "tests/game_logic/gamelib/LibFixture.h"
#include "tests/support/Complaints.h"

#include "schemas/rewards_generated.h"

#include <rapidjson/document.h>

using Lib::RewardSubtype;
using Lib::RewardType;

namespace
{
class GiftTest : public LibTest
{
protected:
    // 5 is a resource of hero shards; 7 stands for the decor 1007.
    void SetUp() override
    {
        ASSERT_TRUE(Load("", "'resource': [{'id': 1}, {'id': 5, 'group': 11}, {'id': 7, 'group': 10, 'usage': 1007}]"));
    }

    static JsonDocument Parse(const std::string& text) { return JsonHelper::FromString(Json(text)); }

    static std::vector<Gift> Read(const std::string& text, bool merge = false)
    {
        std::vector<Gift> gifts;
        ReadRewardData(Parse(text), gifts, merge);
        return gifts;
    }

    static std::string Describe(const std::vector<Gift>& gifts)
    {
        std::string text;
        for (const Gift& gift : gifts)
            text += std::string(text.empty() ? "" : ", ") + EnumNameRewardSubtype(gift.subtype) + " " +
                    std::to_string(gift.id) + " x" + std::to_string(gift.amount);
        return text;
    }
};

// Notes the calls in the order in which they come. CollectGifts finds it through a global pointer,
// which the destructor clears, so one receiver may live at a time.
struct Receiver final : RewardReceiver
{
    Receiver() { SetRewardReceiver(this); }
    ~Receiver() override { SetRewardReceiver(nullptr); }

    void AddUnits(const UnitBreeder& units) override
    {
        Note(units.kind == UnitBreeder::AtPosition ? "portal" : "units", units.unitId, units.count);
    }
    void AddArtefact(int32_t id) override { Note("artefact", id, 1); }
    void AddSpell(int32_t id, int64_t amount) override { Note("spell", id, amount); }
    void AddResource(int32_t id, int64_t amount) override { Note("resource", id, amount); }
    void BuildingUnlocked(int32_t typeId) override { Note("unlocked", typeId, 1); }
    void RequestBoosts() override { calls += "boosts;"; }
    void RequestConsumablesList() override { calls += "consumables;"; }
    void Recover() override { calls += "recover;"; }

    void Note(const char* what, int32_t id, int64_t amount)
    {
        calls += std::string(what) + " " + std::to_string(id) + " x" + std::to_string(amount) + ";";
    }
    std::string calls;
};
} // namespace

TEST_F(GiftTest, EveryKindReadsFromItsOwnForm)
{
    // Resource 5 turns into a hero shard by its group, while 99 isn't in the table and stays a
    // plain resource. The number after 'boost' is an id, but the one after 'eventBuildingUpgrade'
    // is an amount. A random shard keeps its tier in the id, even 4, which is reported; a random
    // rune loses its id. The unknown kinds still give a gift, with subtype Wrong and no amount.
    const struct
    {
        const char* json;
        const char* gifts;
    } cases[] = {
        {"{'unit': {'id': 3, 'amount': 2}, 'spell': {'id': 4, 'amount': 1}}", "Unit 3 x2, Spell 4 x1"},
        {"{'resource': [{'id': 5, 'amount': 9}, {'id': 99, 'amount': 1}]}", "HeroShard 5 x9, Resource 99 x1"},
        {"{'starmoney': 10, 'starmoneyPayed': '5'}", "Starmoney 0 x10, Starmoney 0 x5"},
        {"{'boost': 4}", "Boost 4 x0"},
        {"{'boost': {'id': 4}, 'converted': []}", "Boost 4 x0"},
        {"{'eventBuildingUpgrade': 3}", "EventBuildingUpgrade 0 x3"},
        {"{'random': {'type': 'Random_HeroShard', 'tier': 2, 'amount': 6}}", "Random_HeroShard 2 x6"},
        {"{'random': {'type': 'Random_HeroShard', 'tier': 4}}", "Random_HeroShard 4 x0"},
        {"{'random': {'type': 'Random_Rune', 'id': 8, 'amount': 3}}", "Random_Rune 0 x3"},
        {"{'random': {'type': 'Wrong', 'amount': 3}}", "Wrong 0 x0"},
        {"{'hero': {'id': 3}}", "Wrong 0 x0"},
        {"[]", ""},
    };
    for (const auto& one : cases)
        EXPECT_EQ(Describe(Read(one.json)), one.gifts) << one.json;
    EXPECT_EQ(log.Count("must have tier = [1-3]"), 1);
    EXPECT_EQ(log.Count("Unknown random type 'Wrong'"), 1);
}

TEST_F(GiftTest, MergingSumsWhatIsTheSame)
{
    const char* text =
        "{'starmoney': 10, 'starmoneyPayed': 5, 'unit': [{'id': 3, 'amount': 1}, {'id': 3, 'amount': 4}]}";
    // Both forms of starmoney have the same subtype and id, so 10 + 5 = 15, and the units sum to 1
    // + 4 = 5.
    EXPECT_EQ(Describe(Read(text, true)), "Starmoney 0 x15, Unit 3 x5");
    std::vector<Gift> gifts = Read(text, true);
    AddGifts(gifts, Read("{'unit': [{'id': 3, 'amount': 1}, {'id': 4, 'amount': 1}]}"));
    EXPECT_EQ(Describe(gifts), "Starmoney 0 x15, Unit 3 x6, Unit 4 x1");
}

TEST_F(GiftTest, AnswersTellWhatWasConverted)
{
    GiftReward reward;
    ReadRewardData(Parse("{'reward': {'starmoney': 7, 'converted': [{'id': 0, 'amount': 7, 'fromId': 12,"
                         "'fromAmount': 1}, {'amount': 3}]}}"),
                   "reward", reward, false);
    EXPECT_EQ(Describe(reward.gifts), "Starmoney 0 x7");
    ASSERT_EQ(reward.converted.size(), 1u);
    EXPECT_EQ(reward.converted[0][0].fromId, 12);

    // The key is missing, so the gift from the call before is still in the list.
    ReadRewardData(Parse("{}"), "reward", reward, false);
    EXPECT_EQ(reward.gifts.size(), 1u) << "a missing reward changes nothing";
}

TEST_F(GiftTest, CostsAreOneResource)
{
    CostPair none;
    EXPECT_FALSE(none.FromJson(Parse("{}"), "cost"));
    EXPECT_EQ(none, (CostPair{-1, -1}));
    EXPECT_FALSE(none.FromJson(Parse("{'cost': {'unit': {'id': 1, 'amount': 1}}}"), "cost"));
    // A missing cost is silent and leaves -1 in both fields, but one that isn't a resource is
    // reported.
    EXPECT_EQ(log.Count("CostPair from json with not resource gifts"), 1);

    CostPair cost;
    EXPECT_TRUE(cost.FromJson(Parse("{'cost': {'resource': {'id': 5, 'amount': 70}}}"), "cost"));
    EXPECT_EQ(cost, (CostPair{5, 70}));
    EXPECT_EQ(utils::gift::ResourceMapFromPair(cost), (ResourceMap{{5, 70}}));
}

TEST_F(GiftTest, ResourceMapsKeepTheFirstAmount)
{
    ResourceMap map;
    utils::gift::ReadResourceMap(Parse("{'resource': {'id': 7, 'amount': 2}, 'starmoney': 10, 'starmoneyPayed': 5}"),
                                 map);
    // Starmoney is kept under id 0. The 10 that came first stays and the 5 isn't added, unlike the
    // 15 that merging gifts gives.
    EXPECT_EQ(ToString(map), "0 x10, 7 x2");
    EXPECT_EQ(utils::gift::GetResourceValue(map, 7), 2);
    // The last argument asks for a report when the id is missing; the value is 0.
    EXPECT_EQ(utils::gift::GetResourceValue(map, 8, true), 0);
    EXPECT_EQ(log.Count("Resource 8 not found in ResourceMap"), 1);
}

TEST_F(GiftTest, FlatRecordsAnswerLikeTheOthers)
{
    flatbuffers::FlatBufferBuilder builder;
    // The amount comes first and the id second. The lookups below also try ids before, between and
    // after 2, 5 and 9, so that the search misses in each of these places.
    std::vector<Lib::ResourceEntry> amounts{{20, 2}, {50, 5}, {90, 9}};
    builder.Finish(Lib::CreateResourcesDirect(builder, &amounts));
    const auto* resources = flatbuffers::GetRoot<Lib::Resources>(builder.GetBufferPointer());
    for (const auto& [id, amount] : ResourceMap{{1, 0}, {2, 20}, {5, 50}, {6, 0}, {9, 90}, {10, 0}})
        EXPECT_EQ(utils::gift::GetResourceValue(resources, id), amount) << id;
    EXPECT_EQ(ToString(utils::gift::ResourceMapFromFlat(resources)), "2 x20, 5 x50, 9 x90");
    // The cast picks the overload for flat records; null acts like a record without entries.
    EXPECT_EQ(utils::gift::GetResourceValue(static_cast<const Lib::Resources*>(nullptr), 1, true), 0);
    EXPECT_EQ(log.Count("Resource 1 not found in Resources"), 1);
}

TEST_F(GiftTest, CollectedGiftsReachTheirKeepers)
{
    ExpectComplaint("Uncollectable gift");
    // Several consumables lead to one request for the list, sent after the resource. Resources are
    // left out unless addResources is set, as in the second case, where an artefact with amount 0
    // still counts as one. Resource 7 also unlocks the building 1007 it stands for, and a resource
    // amount of 0 is skipped. Two random gifts ask for one recovery.
    const struct
    {
        const char* json;
        CollectOptions options;
        const char* calls;
    } cases[] = {
        {"{'consumables': [{'id': 1, 'amount': 1}, {'id': 2, 'amount': 1}], 'resource': {'id': 1, 'amount': 5}}",
         {.addResources = true},
         "resource 1 x5;consumables;"},
        {"{'resource': [{'id': 1, 'amount': 5}], 'artefact': {'id': 2, 'amount': 0}}", {}, "artefact 2 x1;"},
        {"{'resource': [{'id': 7, 'amount': 1}, {'id': 1, 'amount': 0}]}",
         {.addResources = true},
         "resource 7 x1;unlocked 1007 x1;"},
        {"{'unit': {'id': 3, 'amount': 5}}", {.throughPortal = true, .delay = 1}, "portal 3 x5;"},
        {"{'resourcePercent': {'id': 1, 'amount': 5}, 'unit': {'id': 3, 'amount': 1}}", {}, "recover;units 3 x1;"},
        {"{'random': [{'type': 'Random_ConsumableSkip'}, {'type': 'Random_Rune'}]}", {}, "recover;consumables;"},
        {"{'boost': 3, 'spell': {'id': 4, 'amount': 2}}", {}, "boosts;spell 4 x2;"},
        {"{}", {}, ""},
    };
    for (const auto& one : cases)
    {
        Receiver receiver;
        CollectGifts(Read(one.json), one.options);
        EXPECT_EQ(receiver.calls, one.calls) << one.json;
    }
    EXPECT_EQ(log.Count("Uncollectable gift 1"), 1);
}

TEST_F(GiftTest, OnlyWhatTheClientKeepsIsCollectedAtOnce)
{
    // The records are read while the builder is alive, since GetRoot points into its buffer.
    const auto canCollect = [](std::vector<RewardType> types) {
        flatbuffers::FlatBufferBuilder builder;
        std::vector<Lib::RewardEntry> entries;
        for (const RewardType type : types)
            entries.emplace_back(1, 1, type, RewardSubtype::Wrong);
        builder.Finish(Lib::CreateRewardsDirect(builder, &entries));
        return CanInstantCollectGifts(flatbuffers::GetRoot<Lib::Rewards>(builder.GetBufferPointer()));
    };
    EXPECT_TRUE(canCollect({RewardType::Unit, RewardType::Resource}));
    // One boost is enough to refuse the whole list.
    EXPECT_FALSE(canCollect({RewardType::Unit, RewardType::Boost}));
    // With nothing to collect the answer is no, for an empty list as for null.
    EXPECT_FALSE(canCollect({}));
    EXPECT_FALSE(CanInstantCollectGifts(nullptr));
}
