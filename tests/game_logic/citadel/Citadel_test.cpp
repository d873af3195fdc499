/*
 * Plays the citadel through a driven game and a test server that keeps its own record of the
 * player. A test may shape that record or the starting time before the game loads; then it calls
 * the managers and skips the clock to where something should change. The results are checked in
 * the client, in the calls the server got and in its record. Time is the hidden input: free
 * battles, the rune offer, the portal and the castle's level change as the clock is skipped.
 */
#include "game_logic/citadel/CitadelGatesManager.h"
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/citadel/CitadelRatingUpdateHelper.h"
#include "game_logic/gamelib/CitadelLib.h"
#include "game_logic/village/BuildingManager.h"
#include "game_logic/village/GameBuilding.h"
#include "game_logic/village/map/Map.h"
#include "promo_actions/PromoActionsManager.h"
#include "server/Calendar.h"
#include "server/rules/Village.h"
#include "tests/support/Holdings.h"
#include "tests/support/driver/Battlefield.h"

#include "schemas/objects_generated.h"
#include "schemas/rewards_generated.h"

namespace
{
constexpr int c_citadelRunes = 50;

Lib::ObjectState PortalState()
{
    const int id = Buildings().GetBuildingServerId(147);
    return gc()->GetHomeMap()->GetBuildingByServerId(id)->GetState();
}

TEST(Citadel, BattlesComeBackOrAreBought)
{
    const auto prepare = [](server::Turn& turn) {
        turn.player.citadel.freeBattles = 0;
        // The cooldown began 2 * 3600 + 600 = 7800 seconds ago. It isn't over yet, which leaves
        // something to buy, but the hour skipped later completes it.
        turn.player.citadel.cooldownStart = turn.now - 2 * 3600 - 600;
    };
    Driver game({.player = "grown", .prepare = prepare, .java = true});
    ASSERT_TRUE(Citadel().IsCitadelAvailable());
    EXPECT_EQ(Citadel().GetNextBattleMission().id, 1);
    EXPECT_EQ(Citadel().GetBattlesCount(), 0);
    EXPECT_EQ(Citadel().GetNextBattleCost(), 12) << "four quarters of an hour";

    const int64_t premium = Held(0);
    // The first call pays 12 and sends the start. The second comes before the answer, so it must
    // neither pay again nor send another call.
    EXPECT_TRUE(Citadel().StartNextBattle(true));
    EXPECT_FALSE(Citadel().StartNextBattle(true)) << "the first is still awaited";
    EXPECT_EQ(Held(0), premium - 12);
    EXPECT_EQ(game.Sent("battle_startBastion").size(), 1u);
    EXPECT_SAME_RESOURCES(game);
    Battlefield field(game);
    field.FightToTheEnd();
    field.GoHome();

    game.Skip(1h);
    EXPECT_EQ(Citadel().GetNextBattleId(), 2);
    EXPECT_EQ(Citadel().GetBattlesCount(), 1);
    EXPECT_EQ(Citadel().GetNextBattleTime(), 0);
    EXPECT_EQ(Citadel().GetNextBattleCost(), 0);
    game.Skip(24h);
    // The first battle came back within 3 h 10 min, so a day would bring at least seven more; the
    // count stops at three instead.
    EXPECT_EQ(Citadel().GetBattlesCount(), 3);

    EXPECT_TRUE(Citadel().StartNextBattle(true));
    EXPECT_EQ(Held(0), premium - 12) << "nothing is paid, or gained, while one is free";
    // The end is reported twice, but only the one battle that was started may be taken off, so 3
    // becomes 2.
    for (int i = 0; i < 2; ++i)
        Citadel().OnCitadelBattleEnded();
    EXPECT_EQ(Citadel().GetBattlesCount(), 2);
    EXPECT_EQ(game.Record().citadel.freeBattles, 2);
}

TEST(Citadel, OfferAndEventFollowTheClock)
{
    Driver game("grown");
    const CitadelBillingInfo& offer = Citadel().GetBillingInfo();
    Heard updated(Citadel().GetUpdateSignal());
    ASSERT_EQ(offer.lots.size(), 2u);
    ASSERT_GT(gc()->GetTimeLeft(offer.availableFrom), 0);
    EXPECT_FALSE(offer.CanShow());
    EXPECT_EQ(PortalState(), Lib::ObjectState::Working);

    game.Skip(Driver::Seconds(gc()->GetTimeLeft(offer.availableFrom) + 1));
    EXPECT_GT(updated.count, 0);
    EXPECT_TRUE(offer.CanShow());
    Citadel().CollectRune();
    EXPECT_FALSE(offer.CanShow());

    updated.count = 0;
    game.Skip(Driver::Seconds(Citadel().GetTimeLeft() + 1));
    EXPECT_GT(updated.count, 0);
    EXPECT_TRUE(Citadel().IsCitadelClosed());
    EXPECT_EQ(PortalState(), Lib::ObjectState::Normal);
    EXPECT_FALSE(offer.CanShow());

    game.Skip(2s);
    // The promo info is asked only now, after the closing, so that its start lies ahead and the
    // skip leads into the next event.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(Citadel().GetCitadelPromoInfo()->start) + 1));
    EXPECT_TRUE(Citadel().IsCitadelAvailable()) << "the next one needs no new start of the game";
    EXPECT_EQ(PortalState(), Lib::ObjectState::Working);
}

TEST(Citadel, RunesAreOfferedOnceTheCastleIsHighEnoughForItsGates)
{
    const auto prepare = [](server::Turn& turn) {
        server::Building& castle =
            *std::ranges::find(turn.player.buildings, BuildingTypes::c_castle, &server::Building::typeId);
        castle.level = 2;
        // The job takes 600 seconds, so the 11 minutes (660 seconds) skipped below finish it and
        // lift the castle from 2 to 3.
        server::StartJob(turn.game.data, turn.player, castle, 600, turn.now);
    };
    const int64_t aDayBeforeItCloses = server::CurrentEventInterval(Driver::Options().time).end - 24 * 3600;
    Driver game({.player = "grown", .prepare = prepare, .time = aDayBeforeItCloses});
    const CitadelBillingInfo& offer = Citadel().GetBillingInfo();
    EXPECT_FALSE(offer.CanShow());
    game.Skip(11min);
    EXPECT_EQ(Buildings().GetBuildingMaxLevel(BuildingTypes::c_castle), 3);
    game.Skip(10s); // by then the server has been asked
    EXPECT_TRUE(offer.CanShow());
}

TEST(Citadel, GatesOpenForRunes)
{
    // Ten gates cost 300 of the 310 runes, 30 each. Nine are opened first; the request for five
    // then opens the one that can still be paid, with a complaint, and 10 runes remain.
    Driver game("grown", [](server::Turn& turn) { turn.player.resources[c_citadelRunes] = 310; });
    auto& gates = Gates();
    Heard gifts(gates.GetGatesGiftSignal());
    EXPECT_EQ(game.Sent("citadel_state").size(), 1u);
    EXPECT_EQ(gates.AvailableGates(), 10);

    gates.OpenGates(9);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_FALSE(gifts.Value().empty());
    EXPECT_FALSE(gates.IsMainRewardGiven());
    ExpectComplaint("available only");
    gates.OpenGates(5);
    EXPECT_EQ(Held(c_citadelRunes), 10);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_EQ(gc()->GetGameInfo().GetUnits(), game.Record().units);
    EXPECT_TRUE(gates.IsMainRewardGiven());
    gates.OpenGates(1);
    EXPECT_SAME_RESOURCES(game);
    EXPECT_TRUE(gifts.Value().empty()) << "refused";

    // The given type decides here: relicRewardAvailable is false in both answers, yet "unit" makes
    // the relic reward available and "alter" doesn't.
    for (const auto& [type, available] : {std::pair("alter", false), std::pair("unit", true)})
    {
        game.server.SetAnswer("citadel_state",
                              std::string(R"({"relicRewardAvailable":false,"mainRewardGivenType":")") + type + "\"}");
        gates.RequestMainRewardState();
        game.Settle();
        EXPECT_EQ(gates.IsRelicRewardAvailable(), available) << type;
    }

    using enum Lib::RewardType;
    auto& terms = const_cast<CitadelEventTerms&>(*IPromoEvents::Get().GetCitadelTerms(1));
    terms.unmultiplied[Unit] = {7};
    const struct
    {
        // A key is the castle level from which its factor counts, and the highest key not above
        // the castle's level wins. At level 3, {1: 2, 2: 5} gives 10 * 5 = 50 and {3: 2, 6: 3}
        // gives 20, while {4: 2} leaves 10. Unit 7 is listed as unmultiplied, and a factor of 0
        // leaves the amount as it is.
        std::map<int32_t, int32_t> multipliers; // the castle is at level 3
        Lib::RewardType type;
        int id;
        int amount;
    } cases[] = {{{{4, 2}}, Unit, 1, 10}, {{{3, 2}, {6, 3}}, Unit, 1, 20}, {{{1, 2}, {2, 5}}, Spell, 7, 50},
                 {{{3, 2}}, Unit, 7, 10}, {{{3, 2}}, Resource, 1, 10},     {{{3, 0}}, Unit, 1, 10}};
    for (const auto& one : cases)
    {
        terms.multipliers = one.multipliers;
        Gift gift(one.type, {}, one.id, 10);
        gates.Multiply(gift);
        EXPECT_EQ(gift.amount, one.amount) << &one - cases;
    }
}

TEST(Citadel, StaysClosedWithoutAnEventWhileRatingsRefresh)
{
    Driver game({.player = "grown", .time = server::CurrentEventInterval(Driver::Options().time).end + 1});
    EXPECT_TRUE(Citadel().IsCitadelClosed());
    Gates().OpenGates(1);
    EXPECT_EQ(game.Sent("citadel_openGate").size(), 1u) << "runes that are left can still be spent";

    const auto refreshes = [&] {
        return std::ranges::count(game.Sent("citadel_tournament"), R"({"offset":0,"limit":0})");
    };
    const auto before = refreshes();
    {
        // The helper lives for the inner block only. The count covers both waits, so a helper that
        // went on asking after its destruction would exceed two.
        CitadelRatingUpdateHelper refresher;
        refresher.Start(2);
        game.Wait(3s);
    }
    game.Wait(3s);
    EXPECT_EQ(refreshes(), before + 2);
}
} // namespace
