/*
 * Loads small JSON documents written in the tests and checks what the offer tables make of them:
 * what stands in for a missing or odd member, how records with the same id are treated, and how
 * often a problem is logged. Each test loads its document into GameLib through the fixture and
 * then asks the table, found by its type. Where a test loads more than once, it looks the table up
 * again, so no reference from before a load is used after it. The roulette test also installs a
 * player view, since some answers depend on the player.
 */
#include "game_logic/gamelib/ChatLib.h"
#include "game_logic/gamelib/ClanQuestLib.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/HeroPortalLib.h"
#include "game_logic/gamelib/economy/SaleBundleLib.h"
#include "game_logic/gamelib/treasures/RouletteLib.h"
#include "tests/game_logic/gamelib/LibFixture.h"

#include "schemas/rewards_generated.h"

using Lib::RewardSubtype;
using Lib::RewardType;

namespace
{
using OfferTablesTest = LibTest;

// The subtype is Wrong in all gifts made here, so a wheel sector has to be found by type, id and
// amount alone.
Gift MakeGift(RewardType type, int id, int64_t amount = 1)
{
    return Gift(type, RewardSubtype::Wrong, id, amount);
}
} // namespace

TEST_F(OfferTablesTest, ChatLimits)
{
    // The trim is held below the threshold: 50 with a threshold of 20 becomes 19, while a trim
    // left out gives 0. With a threshold of 0, which is also what -5 becomes, the trim is 50 even
    // if the document says 3. The castle level is at least 1. A missing globalChat differs from an
    // empty one: its threshold is 100, not 0.
    const struct
    {
        const char* chat;
        uint64_t threshold;
        uint64_t trim;
        int castle;
    } cases[] = {
        {"", 100, 50, 1},
        {"'globalChat': {}", 0, 50, 1},
        {"'globalChat': {'clientMessagesThreshold': 20, 'clientMessagesTrim': 50, 'thLevelLimit': 7}", 20, 19, 7},
        {"'globalChat': {'clientMessagesThreshold': 20, 'thLevelLimit': -3}", 20, 0, 1},
        {"'globalChat': {'clientMessagesThreshold': -5, 'clientMessagesTrim': 3}", 0, 50, 1},
    };
    for (const auto& one : cases)
    {
        // A failed load ends the test, because the checks below would no longer speak of this
        // row's document.
        ASSERT_TRUE(Load(one.chat));
        EXPECT_EQ(Table<Lib::ChatLib>().GetGlobalMessagesThreshold(), one.threshold) << one.chat;
        EXPECT_EQ(Table<Lib::ChatLib>().GetGlobalMessagesTrim(), one.trim) << one.chat;
        EXPECT_EQ(Table<Lib::ChatLib>().GetGlobalChatTHLimit(), one.castle) << one.chat;
    }
    // The chests keep the order of the document, so chestId 3 is at index 0 although 1 is smaller.
    // Stars left out count as 0.
    ASSERT_TRUE(Load("'allianceDailyQuest': {'dailyQuestPrize': [{'chestId': 3, 'stars': 20}, {'chestId': 1}]}"));
    EXPECT_EQ(Table<Lib::ClanQuestLib>().GetChestStars()[0].stars, 20);
    EXPECT_EQ(Table<Lib::ClanQuestLib>().GetChestStars()[1].stars, 0);
}

TEST_F(OfferTablesTest, BundlesShowTheirRewardsInOrder)
{
    // Id 7 comes twice with different members. Both billingId 12 and duration 60 can be found only
    // if the second record adds to the first instead of replacing it.
    ASSERT_TRUE(
        Load("", "'bundle': [{'id': 7, 'billingId': 12, 'viewOptions': {'first': {'type': 'unit', 'id': 3}}},"
                 "{'id': 7, 'duration': 60}, {'duration': 5}],"
                 "'bigBundle': [{'type': 'b', 'viewOptions': {'title': 't', 'orders': {'starmoney': [{'common': 1}],"
                 "'resource': [{'order': 2, 'id': [3, 4]}]}}}, {'viewOptions': {}}]"));
    const auto& bundles = Table<Lib::SaleBundleLib>();
    EXPECT_EQ(bundles.GetBundle(7)->billingId, 12);
    EXPECT_EQ(bundles.GetBundle(7)->duration, 60);
    EXPECT_EQ(bundles.GetBundle(7)->firstViewGift.subtype, RewardSubtype::Unit);
    EXPECT_FALSE(bundles.GetBundle(8));
    EXPECT_FALSE(bundles.GetBigBundle("c"));

    const auto big = bundles.GetBigBundle("b");
    EXPECT_EQ(big->title, "t");
    EXPECT_EQ(big->profit, -1);
    // An order belongs to a type and an id together: resource 4 has order 2, but unit 4 has none
    // and gets 999, as does resource 5. The common entry under starmoney answers for resource 0.
    const struct
    {
        RewardType type;
        int id;
        int order;
    } orders[] = {{RewardType::Resource, 0, 1},
                  {RewardType::Resource, 4, 2},
                  {RewardType::Resource, 5, 999},
                  {RewardType::Unit, 4, 999}};
    for (const auto& one : orders)
        EXPECT_EQ(big->GetOrder(one.type, one.id), one.order) << one.id;
}

TEST_F(OfferTablesTest, LooksOfOffersHaveDefaults)
{
    const engine::Color3B red(255, 0, 0);
    const auto* bundles = &Table<Lib::SaleBundleLib>();
    // The table can be asked before a document is loaded; it then simply knows no cart resource.
    EXPECT_FALSE(bundles->IsRewardCartResource(RewardType::Resource, 1)) << "before any load";

    // The view options are present but nearly empty, so the getters below show the defaults, such
    // as 315 and a zoom of 0.6.
    ASSERT_TRUE(Load("'bundlesViewOptions': {'portalSettings': {'portalPos': {'y': 9}}},"
                     "'bundlesSummaryMaxRewards': {'resource': [{'id': 1, 'amount': 5}, {'id': 1, 'amount': 2}]}"));
    bundles = &Table<Lib::SaleBundleLib>();
    EXPECT_EQ(bundles->GetBigBeneficium(), 315);
    EXPECT_EQ(bundles->GetBigTitulusId(), 1);
    EXPECT_EQ(bundles->GetBigBundleColorIndex(), 1);
    EXPECT_EQ(bundles->GetBigBundleColor(1).scroll, red);
    EXPECT_EQ(bundles->GetPortalRect(), engine::Rect(33, -2, 8, 4));
    EXPECT_EQ(bundles->GetPortalZoom(), 0.6f);
    EXPECT_TRUE(bundles->IsRewardCartResource(RewardType::Resource, 1));
    EXPECT_FALSE(bundles->IsRewardCartResource(RewardType::Resource, 2));
    // The two entries for resource 1 are joined into one: 5 + 2 = 7.
    EXPECT_EQ(bundles->GetRewardCartCapacityVector()->front().amount, 7);

    // The second colour pair lacks its scroll colour and is the one reported. Index 7 lies past
    // the end of the list; the expected background 3 agrees with counting round the three complete
    // pairs, as 7 modulo 3 is 1.
    ASSERT_TRUE(Load("'bundlesViewOptions': {'beneficium': [200], 'ordino': {'x': 3, 'y': 1, 'z': 2},"
                     "'colorsBig': [{'colorBg': '1', 'colorScroll': '2'}, {'colorBg': '9'},"
                     "{'colorBg': '3', 'colorScroll': '4'}, {'colorBg': '5', 'colorScroll': '6'}],"
                     "'portalSettings': {'zoom': 1.5}}"));
    bundles = &Table<Lib::SaleBundleLib>();
    EXPECT_EQ(log.Count("Incorrect big bundle color value"), 1);
    EXPECT_EQ(bundles->GetBigBundleColor(7).background.b, 3);
    // A negative index gives the same red scroll as a document without colours.
    EXPECT_EQ(bundles->GetBigBundleColor(-1).scroll, red);
    // The letters are sorted by their numbers, y 1, z 2, x 3, not by name.
    EXPECT_EQ(bundles->GetOrdino()[0].first + bundles->GetOrdino()[1].first + bundles->GetOrdino()[2].first, "yzx");
    // The document asks for a zoom of 1.5, but 1 is the answer.
    EXPECT_EQ(bundles->GetPortalZoom(), 1);
    EXPECT_EQ(bundles->GetBigBeneficium(), 200);
}

TEST_F(OfferTablesTest, WheelsStopAtWhatWasWon)
{
    // The first sector has its angles and amounts the wrong way round, which is put right without
    // a report. The second has three of each, which is reported once for the angles and once for
    // the amounts.
    ASSERT_TRUE(Load(
        "'RouletteSpinSettings': {'SpinSpeed': 500, 'WheelSettings': {'r': {'WheelName': 'w', 'WheelSectors': ["
        "{'sector': 1, 'angles': [30, 10], 'rewards': {'type': 'resource', 'amount': [500, 100]}},"
        "{'sector': 2, 'angles': [30, 60, 90], 'rewards': {'type': 'starmoney', 'amount': [1, 2, 3]}},"
        "{'sector': 3, 'angles': [60, 90], 'rewards': {'type': 'artefact', 'ids': [7]}}, {'angles': [90, 99]}]}}}"));
    auto& roulette = Table<Lib::RouletteLib>();
    EXPECT_EQ(log.Count("Incorrect wheel angles"), 1);
    EXPECT_EQ(log.Count("Incorrect reward min max amount"), 1);
    const Gift gold = MakeGift(RewardType::Resource, 1, 200);
    const Gift artefact = MakeGift(RewardType::Artefact, 7);
    // Gold 200 lies within 100 to 500 and finds the first sector, with its angles in rising order.
    // The second sector keeps its first two angles, 30 and 60, and takes an amount of 9. When gold
    // and an artefact are won together, the artefact decides, though it comes second. Gold 50 is
    // below the range and artefact 8 is not in the ids, so both get the angles 0, 0.
    const struct
    {
        std::vector<Gift> won;
        Lib::RouletteLib::Angles angles;
    } cases[] = {
        {{gold}, {10, 30}},
        {{MakeGift(RewardType::Resource, 0, 9)}, {30, 60}},
        {{gold, artefact}, {60, 90}},
        {{MakeGift(RewardType::Resource, 1, 50)}, {0, 0}},
        {{MakeGift(RewardType::Artefact, 8)}, {0, 0}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(roulette.GetSector("r", one.won), one.angles) << one.angles.first;
    // One line for each of the two rows that found no sector.
    EXPECT_EQ(log.Count("Cant find reward sector."), 2);
    EXPECT_EQ(roulette.GetWheelName("r", true, false), "w");
    EXPECT_EQ(roulette.GetSpinSettings()->spinSpeed, 500);

    // No settings exist for "s", so both calls answer with defaults and together leave two lines.
    EXPECT_EQ(roulette.GetSector("s", {gold}), Lib::RouletteLib::Angles());
    EXPECT_EQ(roulette.GetMultiSpinCount("s"), 10);
    EXPECT_EQ(log.Count("event settings."), 2);
}

TEST_F(OfferTablesTest, RouletteDependsOnTheCastle)
{
    // The view registers itself for its own lifetime and clears the pointer on the way out, so
    // that no later test reaches a destroyed local object.
    struct Player final : Lib::PlayerView
    {
        Player() { Lib::SetPlayerView(this); }
        ~Player() override { Lib::SetPlayerView(nullptr); }
        int GetCastleLevel() const override { return castle; }
        Roulette GetRoulette() const override { return {"r", "asset"}; }
        int castle = 3;
    } player;

    // The levels are out of order on purpose of the lookup: the highest one not above the castle
    // counts. Level 7 gets the units of level 5, level 8 its own list only, and level 2 nothing,
    // even though one entry has no level.
    ASSERT_TRUE(Load("'RouletteMinTHLevel': 4, 'RouletteUnitRewardSettings': [{'level': 3, 'units': [1]},"
                     "{'level': 8, 'units': [2, 3]}, {'level': 5, 'units': [4]}, {'units': [5]}]"));
    auto& roulette = Table<Lib::RouletteLib>();
    EXPECT_EQ(roulette.GetUnitUdsForTHLevel(7), std::vector<int32_t>{4});
    EXPECT_EQ(roulette.GetUnitUdsForTHLevel(8), (std::vector<int32_t>{2, 3}));
    EXPECT_TRUE(roulette.GetUnitUdsForTHLevel(2).empty());
    EXPECT_EQ(roulette.GetActiveAsset("r"), "");
    // The castle level is read at the time of the call, so going from 3 to the required 4 needs no
    // new load.
    player.castle = 4;
    EXPECT_EQ(roulette.GetActiveAsset("r"), "asset");
    EXPECT_EQ(roulette.GetActiveAsset("s"), "");
    EXPECT_EQ(roulette.GetSpinSettings()->spinSpeed, 1000);
    EXPECT_EQ(log.Count("m_spinSettings not init."), 1);
}

TEST_F(OfferTablesTest, TavernPricesRise)
{
    // Id 3 comes twice, and slot 8 of the later record does not show: slot 1 is expected with the
    // earlier record's cost. Of the two rewards of scroll 9 the result is 5, not the sum 9.
    ASSERT_TRUE(Load(
        "'tavernScroll': 9",
        "'tavernShopPortal': [{'id': 3, 'openCost': {'resource': {'id': 9, 'amount': 2}}, 'clientData': [{'tier': 3},"
        "{'tier': 1}], 'reward': {'resource': [{'id': 9, 'amount': 4}, {'id': 9, 'amount': 5}]}}, {'id': 3, 'slot': 8},"
        "{'id': 4, 'billingId': 12, 'openCost': {'resource': {'id': 9, 'amount': 2}}}],"
        "'tavernShopItems': [{'id': 1, 'progressiveCost': [{'minBoughtAmount': 5, 'cost': {'starmoney': 50}},"
        "{'cost': {'starmoney': 1}}, {'minBoughtAmount': 10, 'cost': {'starmoney': 100}},"
        "{'minBoughtAmount': 1, 'cost': {'starmoney': 10}}]}]"));
    const auto& tavern = Table<Lib::HeroPortalLib>();
    const Lib::HeroPortalInfo& portal = *tavern.GetHeroPortalInfo(3);
    EXPECT_EQ(portal.openCost, 2);
    EXPECT_EQ(portal.scrollReward, 5);
    EXPECT_EQ(portal.slot, 1);
    EXPECT_EQ(portal.GetMaxRewardTier(), 3);
    // This portal has a billingId, and its open cost is 0 although the record names 2.
    EXPECT_EQ(tavern.GetHeroPortalInfo(4)->openCost, 0);
    EXPECT_EQ(tavern.GetHeroPortalIdForBilling(12), 4);
    EXPECT_EQ(tavern.GetHeroPortalIdForBilling(13), -1);
    EXPECT_FALSE(tavern.GetHeroPortalInfo(5));

    // The steps are unsorted in the document, and the highest minBoughtAmount not above the count
    // sets the price: 7 bought falls under step 5 and costs 50, and 30 still costs the 100 of step
    // 10.
    for (const auto& [bought, price] : std::map<int, int>{{1, 10}, {4, 10}, {7, 50}, {10, 100}, {30, 100}})
        EXPECT_EQ(tavern.GetShopItem(1)->GetCost(bought).amount, price) << bought;
    // The step without a minBoughtAmount, priced at 1, does not serve as the price for 0 bought.
    EXPECT_FALSE(tavern.GetShopItem(1)->GetCost(0).HasCost());
    EXPECT_EQ(log.Count("no cost for hero shop item"), 1);
}
