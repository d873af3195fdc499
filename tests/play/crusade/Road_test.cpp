// The whole crusade by touches, from the port to the prize.

#include "Raid.h"
#include "game_logic/economy/IStoreController.h"
#include "promo_actions/PromoActionsManager.h"

using namespace raid;
using Crusade::IslandType;

class CrusadeRoad : public testing::TestWithParam<engine::Size>
{
};

// Runs the road once on the wide screen and once on the narrow one; the lambda gives the runs
// readable names.
INSTANTIATE_TEST_SUITE_P(Each, CrusadeRoad, testing::Values(Driver::c_wide, Driver::c_narrow), [](const auto& screen) {
    return std::string(screen.param == Driver::c_wide ? "wide" : "narrow");
});

namespace
{
void Arrive(Driver& game)
{
    ReachShore(game);
    game.Wait(2s);
}

/// Fights with the chosen army until all is won, and returns to the sea.
void Conquer(Driver& game)
{
    // Expects the army to be chosen already and the island still open. The Battlefield is made
    // after the tap, because it works on the battle that the tap starts.
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    SendAll(field, game);
    game.Wait(3s);
    game.Picture("battle");
    field.FightToTheEnd();
    game.Until([&] { return game.Sees("T_OK_GOOD"); });
    game.Wait(1s);
    game.Picture("won");
    game.Tap("T_OK_GOOD");
    ReachSea(game);
    game.Wait(8s);
    game.Picture("stars");
}

/// Until the crusade has so long left; once it has ended the time is negative.
void SkipToTheEnd(Driver& game, Driver::Seconds left)
{
    // Time left minus the wish gives the jump: with 1000 seconds to go, 60 skips 940 and stops
    // before the end, while -5 skips 1005 and lands 5 seconds after it.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(PromoCalendar().GetCurrentEvent("crusade")->end)) - left);
}
} // namespace

// One crusade in the order a player meets it: two battles with a totem between them, chest,
// journal, shop, tournament, and the letter with the prize. Later steps build on earlier ones, so
// moving one can break those that follow.
TEST_P(CrusadeRoad, LeadsFromThePortToThePrize)
{
    const auto prepare = [](server::Turn& turn) {
        Sailor()(turn);
        turn.player.resources[c_doubloons] = 20;
    };
    Driver::Options options = Voyager(prepare, "grown", GetParam());
    options.java = true;
    Driver game(options);
    SetSail(game);
    game.Picture("sea");
    game.Tap("m_button_OnAttack");
    Arrive(game);
    ChooseTwoPacks(game);
    // Two places are open at first. The third is bought here and stays open, which is why the
    // second army below takes a third pack without paying.
    game.Tap("m_itemUnit3");
    game.Tap("T_OPEN");
    game.Tap("m_packSelector", "12x");
    game.Picture("army");
    Conquer(game);
    TapIsland(game, Find(IslandType::Totem));
    game.Tap("T_COLLECT_TOTEM");
    game.Wait(6s);
    game.Picture("way");

    game.Tap("m_button_OnAttack");
    Arrive(game);
    ChooseTwoPacks(game);
    game.Tap("m_packSelector", "12x");
    Conquer(game);
    OpenChest(game, 0);
    SeePrizes(game);
    game.Picture("chest");
    game.Tap("PearlShopRewardDialog", "T_COLLECT");

    game.Tap("m_button_OnJournal");
    game.Picture("journal");
    game.Tap("CrusadeLogDialog", "T_SHARE_REPLAY");
    game.Tap("T_SEND");
    game.See("CrusadeLogDialog", "T_REPLAY_SHARED");
    EXPECT_EQ(game.Sent("allianceShareCrusadeBattle").size(), 1u);
    game.Tap("CrusadeLogDialog", "T_REPLAY");
    // A replay plays back a battle already fought, so no army is sent here as in Conquer.
    Battlefield(game).FightToTheEnd();
    game.Picture("replay");
    ReachSea(game);
    game.Wait(2s);

    game.Tap("m_button_OnPlus");
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    game.Wait(3s);
    game.Picture("shop");
    game.Tap("CrusadeShopDialog", "m_button_OnClose");

    game.Tap("m_button_OnRank");
    game.Picture("tournament");
    game.Tap("CrusadeTourneyDialog", "Owls");
    game.Wait(1s);
    game.Picture("clan");
    game.Tap("CrusadeTourneyDialog", "Oakhill");
    game.Picture("member");
    game.Tap("M_VISIT");
    game.See("VisitGuiLayer");
    game.Wait(1s);
    game.Picture("visit");
    game.Tap("T_HOME");
    game.ComeHome();

    // Thirty days carry the game past the end of the crusade, and the result then waits in the
    // mail.
    game.Skip(30 * 24h);
    game.Tap("m_menuMessageControl");
    game.Picture("mail");
    game.Tap("MessageDialog", "T_CRUSADE_TOURNAMENT_RESULT");
    game.See("CrusadeRewardDialog");
    game.Picture("letter");
    game.Tap("CrusadeRewardDialog", "T_CRUSADE_RESULT_DETAILS");
    game.Wait(1s);
    game.Picture("results");
    // Closes the details; the letter beneath must still be open, since the reward is taken from
    // it.
    game.Back();
    game.SeeNo("CrusadeTourneyDialog");
    game.Tap("CrusadeRewardDialog", "T_CRUSADE_GET_REWARD");
    game.SeeNo("CrusadeRewardDialog");
    game.Picture("paid");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeTroubles, ABattleWithoutRationsIsRefused)
{
    Driver game(Voyager(Sailor({3})));
    // Give adds, so the difference brings the stock to exactly 3: from 50 rations it would give
    // -47.
    game.Give({{c_rations, 3 - game.Record().resources.at(c_rations)}});
    SetSail(game); // the shop opens there
    Land(game, 2);
    ChooseTwoPacks(game);
    game.Tap("T_TO_BATTLE");
    game.See("T_CRUSADE_BATTLE_RESOURCES");
    game.Picture("refused");
    // The refusal comes from the client: no request for a battle may have gone out.
    EXPECT_THAT(game.Sent("battle_startCrusade"), IsEmpty());
    game.Tap("T_CRUSADE_SHOP");
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    game.Wait(3s);
    game.Tap("CrusadeShopDialog", "m_button_OnClose");
    game.Tap("m_button_ToHome");
    ReachSea(game);
}

TEST(CrusadeTroubles, ALineCutAtTheStartOfABattleCostsNothing)
{
    Driver::Options options = Voyager();
    options.java = true;
    Driver game(options);
    Land(game, 1);
    ChooseTwoPacks(game);
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("T_TO_BATTLE");
    game.Until([&] { return game.Sees("DisconnectedDialog", "M_NETWORK_ERROR"); }); // after some attempts
    game.Picture("cut");
    game.server.Heal();
    game.Tap("DisconnectedDialog", "T_OK");
    game.ComeHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // A second start shows that the failed one left nothing behind that blocks a battle.
    Land(game, 1);
    ChooseTwoPacks(game);
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    SendAll(field, game);
}

TEST(CrusadeTroubles, ALineCutAtASecondAttemptLeadsBackToTheIsland)
{
    Driver::Options options = Voyager();
    options.java = true;
    Driver game(options);
    Land(game, 1);
    ChooseTwoPacks(game);
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    game.Wait(1s);
    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra2");
    game.Until([&] { return game.Sees("DisconnectedDialog", "M_NETWORK_ERROR"); });
    game.server.Heal();
    game.LeaveFor(5s); // the line works again, and the message goes
    ReachShore(game);
    game.Wait(1s);
    game.SeeNo("DisconnectedDialog");
    // No packs are chosen anew: the army of the first attempt must still stand in its places.
    game.Tap("T_TO_BATTLE");
    Battlefield(game).Battle();
}

TEST(CrusadeTroubles, WhatWasPaidOnADeadLineArrivesOnTheIsland)
{
    Driver::Options options = Voyager();
    options.java = true;
    Driver game(options);
    Land(game, 1);
    game.server.FailNext(server::Fault::ConnectionRefused);
    Store().BuyLot("ruby_1");
    game.Until([&] { return game.Sees("DisconnectedDialog"); });
    // The purchase is remembered as under way while the line is dead. After the return it is
    // delivered and recorded as one payment, and the player is not thrown off the island.
    EXPECT_TRUE(Store().IsOnItsWay("ruby_1"));
    game.server.Heal();
    game.LeaveFor(5s);
    game.See("ThanksDialog");
    EXPECT_FALSE(Store().IsOnItsWay("ruby_1"));
    EXPECT_TRUE(IsAshore());
    EXPECT_EQ(game.Record().payments, 1);
}

TEST(CrusadeTroubles, TheEndOfTheCrusadeFindsThePlayerBeforeHisArmy)
{
    Driver game(Voyager());
    Land(game, 1);
    SkipToTheEnd(game, -5s);
    game.See("T_CRUSADE_IS_ENDED");
    game.Picture("army");
    game.Tap("DisconnectedDialog", "T_HOME");
    game.ComeHome();
}

TEST(CrusadeTroubles, TheEndOfTheCrusadeFindsThePlayerInBattle)
{
    Driver::Options options = Voyager();
    options.java = true;
    Driver game(options);
    // The end is put 60 seconds ahead before the landing, so the crusade still runs when the
    // battle starts. The second skip of 60 seconds then passes it in mid-battle, and the battle
    // can still be fought out before the message sends the player home.
    SkipToTheEnd(game, 60s);
    Land(game, 1);
    ChooseTwoPacks(game);
    game.Tap("T_TO_BATTLE");
    Battlefield field(game);
    SendAll(field, game);
    game.Skip(60s);
    field.FightToTheEnd();
    game.Wait(5s);
    game.Picture("battle");
    game.Back();
    game.Tap("DisconnectedDialog", "T_OK");
    game.ComeHome();
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeTroubles, WithoutACrusadeThePortTellsOfTheLastOrTheNext)
{
    {
        // The block destroys the first Driver before the second is built, so two games do not run
        // at once.
        Driver game(Voyager());
        SkipToTheEnd(game, -5s);
        TapPort(game);
        game.See("CrusadeTourneyDialog", "T_CRUSADE_TOURNEY_RESULT");
        game.SeeNo("CrusadeTourneyItem"); // no clan has won a skull
        game.Picture("last");
    }
    Driver game("beginner");
    TapPort(game);
    game.See("CrusadeStub");
    game.Picture("chart");
    game.Back();
    game.SeeNo("CrusadeStub");
}
