/*
 * Plays the event building's window against the sample server: raising the chance with elixir,
 * attempting an upgrade with tokens, and getting what is lacking through battles or the store. A
 * Festival prepares the village, Attempt settles an outcome beforehand, and Purchase scripts the
 * store's answer. Since the labels show what is held before what is asked, as in 984/18, the tests
 * follow each payment through them. Tests that buy wait for the store before they open the window.
 */
#include "game_logic/citadel/CitadelManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/player/PromoEvents.h"
#include "tests/play/top_event/Festival.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/JavaSide.h"
#include "top_event/TopEventBillingDialog.h"
#include "top_event/TopEventManager.h"
#include "top_event/gifts/TopEventChance.h"

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
// Given to the Driver as its preparation. A test names just the fields that matter to it:
// Festival{.successes = 3} still has level 4, 1000 tokens and 100 elixir.
struct Festival
{
    int level = 4;
    int64_t tokens = 1000;
    int64_t elixir = 100;
    int successes = 0; // so far; the fifth and the tenth are leaps

    void operator()(server::Turn& turn) const
    {
        // The tent comes first, so that the values set after it have the last word.
        PitchTent(turn, level);
        turn.player.topEvent.successes = successes;
        turn.player.resources[c_tokens] = tokens;
        turn.player.resources[c_elixir] = elixir;
    }
};

/// An attempt whose outcome is settled.
void Attempt(Driver& game, bool succeeds)
{
    // Set on the server before the tap, because the attempt that the tap sends is decided there.
    game.OnServer([=](server::Turn& turn) { turn.player.topEvent.extraChance = succeeds ? 1 : -1; });
    game.Tap("m_button_OnUpgrade");
    game.Settle();
}

bool IsEnabled(Driver& game, const char* button)
{
    // The cast is to a reference, so a node that is no button throws instead of passing for a
    // disabled one.
    return dynamic_cast<engine::ControlButton&>(game.See(button)).isEnabled();
}

void AwaitStore(Driver& game)
{
    game.Until([] { return Store().IsPopulated(); });
}

/// Taps a button that leads to the store, where the player does that.
void Purchase(Driver& game, const char* button, const char* answer)
{
    // The answer and the listener must both be in place before the tap, or the purchase could end
    // unprepared or unheard.
    JavaSide::Set("answer.purchase", answer);
    Heard ended(Store().GetLotBoughtSignal());
    game.DoubleTap("", button, 0);
    game.Until([&] { return ended.count > 0; });
    // Time for a second signal: the double tap must have started one purchase, not two.
    game.Wait(1s);
    EXPECT_EQ(ended.count, 1);
    EXPECT_FALSE(game.Sees("SmallDialog")) << "who has cancelled knows it";
}

ON_BOTH_SCREENS(EventBuilding);

TEST_P(EventBuilding, RisesByChanceAndUnlocksItsHero)
{
    // With three successes behind it, the first success below is the fourth and gains one level.
    // The failure gains none, and the next success is the fifth, a leap of five: 4 + 1 + 5 = 10.
    Driver game({.player = "largest", .prepare = Festival{.successes = 3}, .screen = GetParam()});
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    EXPECT_EQ(game.Text("m_labelUpgradeCost"), utils::string::toStringGrouped(1000) + "/16");
    game.See("m_labelNextUnlock", "level 5");
    EXPECT_FALSE(game.Sees("m_labelNextUnlockLevel")) << "the hero himself comes first";
    game.Picture("start");

    game.Tap("m_button_OnInfo");
    game.Picture("explanation");
    game.stage.tap(game.See("m_button_OnUpgrade"));
    game.SeeNo("T_EVENT_ELIXIR_INFO_1");
    EXPECT_THAT(game.Sent("topEventUpgrade"), IsEmpty()) << "that touch only ended the explanation";

    // Two touches with no gap must count as one: the chance goes to 75% and not to 100%, and the
    // elixir from 100 to 80.
    game.DoubleTap("UpgradeDialog", "m_button_OnUpgradeChance", 0);
    EXPECT_NE(game.Text("m_labelChanceValue"), "75%") << "it is counted up";
    game.See("m_labelChanceValue", "75%");
    EXPECT_EQ(game.Text("m_labelChanceCost"), "80/20");
    game.Tap("m_button_OnUpgradeChance");
    game.See("T_EVENT_MAX_CHANCE");
    game.See("m_labelChanceValue", "100%");
    game.Picture("certain");
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("eventChanceWindow")));

    game.DoubleTap("UpgradeDialog", "m_button_OnUpgrade", 8); // the second when the first is long answered
    EXPECT_EQ(game.Text("m_labelAddLevel"), "+1");
    EXPECT_EQ(game.Text("m_labelCurLevel"), "5");
    EXPECT_EQ(game.Text("m_labelChanceValue"), "50%");
    // One payment of 16 has left 984 of 1000, so the second touch has not paid for another
    // attempt.
    EXPECT_EQ(game.Text("m_labelUpgradeCost"), "984/18");
    game.See("m_labelNextUnlockLevel", "Level 2");

    Attempt(game, false);
    game.See("m_labelAddLevel", "T_EVENT_UPGRADE_FAILED");
    game.Wait(0.4s);
    game.stage.shot("no-luck");
    Attempt(game, true);
    EXPECT_EQ(game.Text("m_labelAddLevel"), "+5");
    game.Wait(0.4s);
    game.stage.shot("leap");
    game.See("m_labelNextUnlock", "level 20");
    EXPECT_EQ(OnMap(c_pavilion).GetLevel(), 10);
    EXPECT_FALSE(game.Sees("TopEventUpsale"));
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Tap("m_button_OnInfo");
    game.Tap("UpgradeDialog", "m_closeButton");
    game.SeeNo("UpgradeDialog");
}

TEST(EventBuildingTroubles, WhatIsMissingLeadsToWhereItIsWon)
{
    Driver game("largest", Festival{.level = 25, .tokens = 8, .elixir = 5});
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    game.See("T_EVENT_ALL_UNLOCKED");
    game.Picture("too-dear");
    game.Tap("m_button_OnUpgradeChance");
    game.See("EventNeedResources", "T_BUILDING_147");
    // For elixir there is no button to buy it, unlike for tokens in
    // MissingTokensAreBoughtInTheStore.
    EXPECT_FALSE(game.Sees("EventNeedResources", "m_buttonBuy"));
    game.Picture("elixir");
    game.Back();

    game.Tap("m_button_OnUpgrade");
    // The window names what is lacking: 58 asked less 8 held.
    game.See("EventNeedResources", "50");
    game.Picture("tokens");
    game.Back();
    // Brings the tokens to 100,000 and the elixir to 1000, each one more than its label spells
    // out.
    game.Give({{c_tokens, 99'992}, {c_elixir, 995}});
    EXPECT_EQ(game.Text("m_labelUpgradeCost"), ">" + utils::string::toStringGrouped(99'999) + "/58");
    EXPECT_EQ(game.Text("m_labelChanceCost"), ">999/20");
    game.Picture("rich");
    EXPECT_TRUE(IsEnabled(game, "m_button_OnUpgradeChance"));

    // Takes the tokens back to exactly 0.
    game.Give({{c_tokens, -100'000}});
    game.Tap("m_button_OnUpgrade");
    game.Tap("EventNeedResources", "T_FREE_STUDENTS");
    game.See("PvpPveDialog");
}

TEST(EventBuildingTroubles, StarsBringTokensAndInTheCitadelElixir)
{
    // Both start at 0, so whatever is held later was won in the battles.
    Driver game({.player = "largest", .prepare = Festival{.tokens = 0, .elixir = 0}, .java = true});
    const auto win = [](Battlefield field) {
        field.Storm();
        field.FightToTheEnd();
        field.GoHome();
    };
    win(Battlefield::Pvp(game));
    EXPECT_GE(Held(c_tokens), 5);
    EXPECT_EQ(Held(c_elixir), 0);
    // Must succeed, as the Battlefield below takes over the battle started here.
    ASSERT_TRUE(Citadel().StartNextBattle(true));
    win(Battlefield(game));
    EXPECT_GE(Held(c_elixir), 5);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(EventBuildingTroubles, ARefusalLeavesNoButtonDeadAndTheEventsEndClosesTheWindow)
{
    Driver game("largest", Festival{});
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    // The offer of more levels stands, and no window with it follows an attempt that gains nothing.
    game.OnServer([](server::Turn& turn) {
        turn.player.topEvent.offersUpgrade = true;
        turn.player.resources[c_tokens] = 0;
    });
    // The window was opened with 1000 tokens and the server now holds none, so it is the server's
    // refusal that corrects the label and must give the button back.
    game.Tap("m_button_OnUpgrade");
    game.See("m_labelUpgradeCost", "0/16");
    game.Until([&] { return IsEnabled(game, "m_button_OnUpgrade"); });
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_elixir] = 0; });
    game.Tap("m_button_OnUpgradeChance");
    game.See("m_labelChanceCost", "0/20");
    game.Until([&] { return IsEnabled(game, "m_button_OnUpgradeChance"); });
    // Neither refusal has changed the level.
    EXPECT_EQ(game.Text("m_labelCurLevel"), "4");

    // Two seconds past the end of the event.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetPromoInfo(true)->end) + 2));
    game.SeeNo("UpgradeDialog");
}

TEST_P(EventBuilding, AGreatLeapBringsAnOfferOfAnother)
{
    // Nine successes make the next one the tenth, a leap of ten: 4 + 10 = 14, and the ten levels
    // bought make it 24.
    Driver game({.player = "largest", .prepare = Festival{.successes = 9}, .java = true, .screen = GetParam()});
    AwaitStore(game);
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    Attempt(game, true);
    EXPECT_FALSE(IsEnabled(game, "m_button_OnUpgrade")) << "until the offer is there";
    game.See("TopEventUpsale", "10 levels for");
    game.Picture("offer");
    // Going back from the offer brings a question first; T_I_WANT returns to the offer, where the
    // purchases follow.
    game.Back();
    game.Picture("question");
    game.Tap("T_I_WANT");

    // The cancelled purchase must leave the offer open, or the second one would find no button.
    Purchase(game, "m_buttonBuy_OnBuy", "cancel");
    Purchase(game, "m_buttonBuy_OnBuy", "buy");
    game.SeeNo("TopEventUpsale");
    EXPECT_EQ(game.Text("m_labelCurLevel"), "24");
    game.See("T_EVENT_ALL_UNLOCKED");
    game.Picture("bought");

    // The twentieth success leaps by ten again, and this time the offer is declined. The plain
    // success after it gains one and must bring no offer: 24 + 10 + 1 = 35.
    game.OnServer([](server::Turn& turn) { turn.player.topEvent.successes = 19; });
    Attempt(game, true);
    game.Tap("TopEventUpsale", "m_button_OnClose");
    game.Tap("T_UPSALE_DECLINE_BTN");
    game.SeeNo("TopEventUpsaleAlert");
    EXPECT_FALSE(game.Sees("TopEventUpsale"));
    Attempt(game, true);
    game.Wait(1s);
    EXPECT_FALSE(game.Sees("TopEventUpsale"));
    EXPECT_EQ(OnMap(c_pavilion).GetLevel(), 35);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(EventBuilding, MissingTokensAreBoughtInTheStore)
{
    Driver game({.player = "largest", .prepare = Festival{.tokens = 0}, .java = true, .screen = GetParam()});
    AwaitStore(game);
    OpenFromMenu(game, c_pavilion, "T_UPGRADE");
    game.Tap("m_button_OnUpgrade");
    game.Tap("EventNeedResources", "m_buttonBuy");
    game.See("m_labelAmountLeft", "100");
    game.Picture("packs");
    // While the window is open, asking for it again hands back the same one.
    EXPECT_EQ(TopEventBillingDialog::ShowDialog(true), &game.TopWindow());

    Purchase(game, "m_buttonLeft_OnLeft", "cancel");
    Purchase(game, "m_buttonRight_OnRight", "buy");
    game.See("ThanksDialog", "+300");
    game.Picture("thanks");
    game.Back();
    game.SeeNo("TopEventBillingDialog");
    // The 300 tokens of the right pack alone; the cancelled left one has added nothing.
    game.See("m_labelUpgradeCost", "300/16");
    EXPECT_FALSE(TopEventBillingDialog::ShowDialog(true)) << "one pack is all";
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(EventBuildingTroubles, PacksWaitForTheStoreAndGoWithTheirTime)
{
    Driver game("largest", Festival{});
    game.Tap("m_promoActionsButton");
    game.ScrollTo("m_tableView", "T_EVENT_RES_SALE_HEADER");
    game.Tap("T_EVENT_RES_SALE_HEADER", "m_buttonMore");
    // A store that answers at once leaves no moment without a store to look at.
    if (!JavaSide::IsAlwaysThere()) // whose store answers at once
    {
        game.See("m_labelCostLeft", "USD1.99");
        game.Tap("m_buttonLeft_OnLeft");
        EXPECT_TRUE(IsEnabled(game, "m_buttonLeft_OnLeft")) << "without a store nothing is bought";
    }

    // Stops 59 seconds before the packs' time is up. The label may have run on a little, so only
    // the tens of seconds are compared; the minute skipped below passes the end.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(TopEvent().GetTopEventInfo().billingTo) - 59));
    EXPECT_THAT(game.Text("m_labelTimeAmount"), testing::StartsWith("00:00:5"));
    game.Picture("last-minute");
    game.Skip(1min);
    game.SeeNo("TopEventBillingDialog");
}

TEST(EventBuildingTroubles, LevelsForATentThatHasGoneBecomeRubies)
{
    Driver game("largest");
    // A purchase that was left unfinished, for a village in which no tent was pitched.
    game.OnServer([](server::Turn& turn) { turn.player.transactions = {{"late", {"festival_upgrade"}}}; });
    Store().RequestUnfinishedTransactions();
    game.See("ThanksDialog", "+" + utils::string::toStringGrouped(1200));
    game.Picture("thanks");
}

TEST(ChanceColors, ChangeWithEachTenthFromTheSecondOn)
{
    // A bound belongs to the colour above it: 0.19 still has the first one, 0.2 the next. Below 0
    // and above 1 the colours at the ends hold.
    const std::pair<float, int> reds[] = {{-1, 219}, {0.19f, 219}, {0.2f, 234}, {0.95f, 183}, {1, 134}, {1.5f, 134}};
    for (const auto& [chance, red] : reds)
        EXPECT_EQ(GetChanceColor(chance).r, red) << chance;
}
} // namespace
