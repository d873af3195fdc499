/*
 * Checks the calendar of promo events and what the game makes of it: announcements, the list of
 * actions, the button that shows them in turn, and a builder's sale with a clock of its own. The
 * calendar signals that an event has begun, and the controller lists what can be offered at that
 * moment. Tests move time to the edges of events and look at both sides of the edge. Entries for
 * the calendar usually come from the server, but one test feeds a damaged list through the event
 * bus.
 */
#include "common/utils/JsonHelper.h"
#include "consumables/SaleDayManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/economy/ShopController.h"
#include "promo_actions/PromoActionsController.h"
#include "promo_actions/PromoActionsManager.h"
#include "tests/support/Holdings.h"
#include "tests/support/SignalLog.h"
#include "utils/EventBus.h"

namespace
{
using enum PromoAction::Type;

// Gives null when nothing of this type is listed. The result points at an element of the list, so
// tests ask again after time has passed instead of keeping it.
const PromoAction* Listed(PromoAction::Type type)
{
    const auto& actions = Sl::Get<PromoActionsController>()->GetActions();
    const auto found = std::ranges::find(actions, type, &PromoAction::type);
    return found != actions.end() ? &*found : nullptr;
}

TEST(Calendar, EveryKindRunsOnAnyDate)
{
    using namespace PromoTypes;
    // Dates far apart show that the server's calendar repeats and isn't tied to one season.
    for (const int64_t time : {Driver::Options().time, int64_t(1'814'400'000), int64_t(2'100'000'000)})
    {
        Driver game({.player = "grown", .time = time});
        for (const char* type :
             {BuilderDiscount, Citadel, PromoTypes::ElixirSale, PromoTypes::Offer, PromoTypes::Roulette, TopEvent,
              PatrickGem, HeroShard, Crusade, BattlePass, Fools, GiftBuilding})
        {
            const EventScheduleInfo* run = PromoCalendar().GetNearestEvent(type, true, true);
            ASSERT_TRUE(run) << type;
            EXPECT_LT(run->start - time, 4 * 24 * 3600) << type; // presents open from Friday on
        }
    }
}

TEST(Calendar, AnnouncesWhatHappensWhileTheGameRunsAndWhileItSleeps)
{
    Driver game("grown");
    SignalLog notified(PromoCalendar().GetNotifySignal());
    const EventScheduleInfo run = *PromoCalendar().GetNearestEvent("elixirSale", true, false);
    // Stops three seconds before the start, where nothing may be announced yet; the wait of four
    // seconds then crosses it.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(run.start) - 3));
    EXPECT_EQ(notified.TakeCount(), 0u);
    game.Wait(4s);
    EXPECT_EQ(notified.Take<1>(), Texts{"elixirSale"});
    EXPECT_TRUE(run.IsActive());

    game.LeaveFor(3h + 30min);
    game.Until([] { return Listed(PvpEvent) != nullptr; });
    // Both began while the game was away, and each is announced once on the return.
    EXPECT_EQ(notified.Take<1>(), (Texts{"heroShard", "builderDiscount"}));
    EXPECT_EQ(Listed(PvpEvent)->ident, "heroShard");

    game.Skip(9h);
    EXPECT_FALSE(PromoCalendar().GetCurrentEvent("elixirSale"));
    // The event is over, some twelve and a half hours after its start, yet it can still be found
    // when ended ones are asked for.
    EXPECT_EQ(PromoCalendar().GetNearestEvent("elixirSale", false, false)->end, run.end);
    EXPECT_FALSE(Listed(PvpEvent));
}

TEST(Calendar, KeepsOnlySoundEntries)
{
    Driver game;
    ExpectComplaint("promo event with no type");
    ExpectComplaint("wrong builder promo data type");
    // Each entry lacks something: id 0 isn't a usable id, 2 has no type, 3 an unknown type, 4 no
    // data, and 7 isn't an object. Id 5 comes twice, and the first one holds.
    EventBus::Instance()->m_libLoaded.Call(JsonHelper::FromString(R"({"promoEvent":[
        {"id":0,"promoType":"fools","data":{}}, {"id":2,"data":{}}, {"id":3,"promoType":"starsRush","data":{}},
        {"id":4,"promoType":"fools"}, 7, {"id":5,"ident":5,"promoType":"roulette","data":"x"},
        {"id":5,"promoType":"fools","data":{}}]})"));
    for (const int id : {0, 2, 3, 4})
        EXPECT_FALSE(PromoCalendar().GetEvent(id)) << id;
    // The second entry with id 5 would have been a sound one of this type, so its absence shows
    // that a duplicate replaces nothing.
    EXPECT_FALSE(PromoCalendar().GetCurrentEvents("fools"));
    EXPECT_EQ(PromoCalendar().GetEvent(5)->GetIdent(), "5");
    // The data is a text instead of an object, so the default is given.
    EXPECT_EQ(PromoCalendar().GetEvent(5)->Get<RoulettePromoEventData>().GetFreeSpinCooldown(), -1);
    // Asking a roulette event for a builder's data gives a default of one day, 86,400 seconds, and
    // a complaint instead of a crash.
    EXPECT_EQ(PromoCalendar().GetEvent(5)->Get<BuilderSalePromoEventData>().duration, 86400);
}

TEST(PromoActions, TakeTurnsOnTheButton)
{
    Driver game("grown");
    auto& promo = *Sl::Get<PromoActionsController>();
    const std::vector<PromoAction> actions = promo.GetActions();
    ASSERT_GE(actions.size(), 2u);
    SignalLog shown(promo.GetActionSignal());
    // Closing the presentation puts its action on the button and starts the round.
    promo.OnPresentationClosed(actions.front());
    for (size_t i = 0; i < actions.size(); ++i)
        game.Skip(13s);
    std::vector<PromoAction> round = actions;
    // One action is shown on closing and one after each 13 seconds. With three actions that makes
    // four signals, the last being the first action again.
    round.push_back(actions.front());
    EXPECT_EQ(shown.Take(), round);
}

TEST(PromoActions, NoneStaysOnTheButtonBeyondItsEnd)
{
    Driver game("grown");
    const auto before = Sl::Get<PromoActionsController>()->GetActions();
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(PromoCalendar().GetCurrentEvent(PromoTypes::Crusade)->end) + 5));
    game.Skip(13s);
    // Uses the list from before the end, as a row that is still on the screen would. Touching an
    // ended action must open no dialog.
    for (const PromoAction& action : before) // a row of the list may be older
        if (action.timestampEnd > 0 && gc()->GetTimeLeft(action.timestampEnd) <= 0)
            Sl::Get<PromoActionsController>()->OnPromoItemTouch(action);
    EXPECT_EQ(Dialogs().GetCurrentDialog(), nullptr);
    for (const PromoAction& action : Sl::Get<PromoActionsController>()->GetActions())
        EXPECT_GT(gc()->GetTimeLeft(action.timestampEnd), 0) << toString(action);
}

TEST(SaleDay, ABuilderIsCheaperFromWhenThePlayerSeesTheEvent)
{
    constexpr int c_lastHut = 16;
    Driver game("largest", [](server::Turn& turn) {
        // Without this hut there is a builder left to buy, and so a price to ask for.
        std::erase_if(turn.player.buildings, [](const server::Building& one) { return one.typeId == c_lastHut; });
    });
    const auto price = [] { return Shop().GetBuyBuildingCost(c_lastHut).at(0); };
    const int64_t fullPrice = price();
    EXPECT_FALSE(Listed(BuilderSale));

    game.Skip(6h);
    ASSERT_TRUE(Listed(BuilderSale));
    EXPECT_EQ(Listed(BuilderSale)->price, 200);
    EXPECT_EQ(price(), 200);
    // The player's six hours start when his game sees the event, not when the event itself began;
    // two seconds are allowed for the run of the test.
    EXPECT_NEAR(double(Sl::Get<SaleDayManager>()->GetBuilderSaleTime()), 6 * 3600, 2);
    // The server keeps which sale the player has seen, so his clock isn't tied to this one
    // session.
    EXPECT_EQ(server::Text(game.Record().settings, "promo_builder_ident"), "buildersDay");

    game.Skip(6h + 1min);
    EXPECT_EQ(price(), fullPrice) << "the event still runs, the player's time is over";
}
} // namespace
