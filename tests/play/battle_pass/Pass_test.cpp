/*
 * Plays the battle pass through the game's own windows and checks what comes of it, on the screen
 * and in the server's record. A test starts a Driver with a named player and often a change to his
 * state, goes in by OpenPass or OpenRewards, and reads the result with See, Text and Record.
 * OnServer changes the server behind the game's back: the game goes on with what it knew until
 * Give({}) tells it, and the tests of refusals live on that gap. Many tests end with Imbalances,
 * which is empty when no call was refused and the books agree.
 */
#include "battle_pass/BattlePassManager.h"
#include "battle_pass/windows/BattlePassBuyScoreDialog.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/perks/PerksManager.h"
#include "network/GameProtocol.h"
#include "server/rules/Mail.h"
#include "server/rules/Rewards.h"
#include "server/rules/events/BattlePass.h"
#include "server/rules/events/Tasks.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/driver/JavaSide.h"
#include "utils/NumberFormat.h"

namespace
{
// The TEST_P tests take their screen from GetParam(). The fixture has the same name as the
// function that returns the pass manager, so the tests have to write ::BattlePass() to reach the
// latter.
ON_BOTH_SCREENS(BattlePass);

// Both are keys into a player's resources, so the gold pass is held like a currency: an amount of
// 1 is what makes the game open the gold window.
constexpr int c_points = 340, c_goldPass = 341;
constexpr int c_soldiers = 101, c_archers = 111; // tasks of 20 and 100 points
constexpr const char* c_window = "BattlePassDialog";
constexpr const char* c_goldWindow = "BattlePassDialogGold";
constexpr const char* c_score = "m_labelGpassScore";
constexpr const char* c_close = "m_button_OnClose";

// The default for here is evaluated at the place of the call, and it is handed on to each step, so
// a step is tied to the test that called and not to this helper. A player with the gold pass must
// give c_goldWindow, or the wait for the window fails.
void OpenPass(Driver& game, const char* window = c_window, Driver::Here here = Driver::Here::current())
{
    game.Tap({"BattlePassGUI", here}, {"m_button_OnButton", here});
    game.See({window, here});
    game.Settle();
}

void OpenRewards(Driver& game, const char* window = c_window, Driver::Here here = Driver::Here::current())
{
    OpenPass(game, window, here);
    game.Tap({"T_BATTLEPASS_TAB_2", here});
    game.See({"RewardsScroll", here});
}

/// To the beginning of a strip.
void ScrollBack(Driver& game)
{
    // Six drags of 400 go back by 2400 at most, with no check that the beginning was reached. A
    // longer strip would need more turns.
    for (int i = 0; i < 6; ++i)
        game.Drag("m_scrollView", {400, 0});
    game.Wait(0.5s);
}

// Captures by value, because the change runs after this function has returned, as the preparation
// of a Driver or later through OnServer. It sets the rubies as well: a second With(120) in the
// middle of a test puts them back to 2000, whatever was spent.
Driver::Change With(int64_t points, int64_t rubies = 2000)
{
    return [=](server::Turn& turn) {
        turn.player.resources[c_points] = points;
        turn.player.resources[c_rubies] = rubies;
    };
}

// The two tasks are worth 20 and 100 points, so the score has to rise by 120. It is read before
// anything is done, and the window must open with that old score again and count up from it, not
// start with the sum.
TEST_P(BattlePass, ATaskThatWasDoneTurnsOverAndItsPointsFlyIntoTheScore)
{
    Driver game({.player = "grown", .screen = GetParam()});
    OpenPass(game);
    game.Picture("new");
    const std::string before = game.Text(c_score);
    game.Tap(c_window, "0 / 40");
    game.See("BattlePassPopup", "Train 40 soldiers.");
    game.Picture("task");
    game.Tap(c_window, c_close);

    game.OnServer([](server::Turn& turn) {
        server::SetTaskProgress(turn, c_soldiers, 40);
        server::SetTaskProgress(turn, c_archers, 300);
    });
    game.Give({}); // as the next login tells
    game.See("BattlePassGUI", "m_nodeMarker");
    OpenPass(game);
    EXPECT_EQ(game.Text(c_score), before);
    // The old score goes through std::stoi, which stops at the first character that is no digit:
    // \"1 600\" would give 1. The sum is therefore right only for a player who starts with fewer
    // than 1000 points.
    game.Until([&] { return game.Text(c_score) == FormatGrouped(std::stoi(before) + 120); });
    game.Wait(2s);
    game.Picture("done");
    game.Tap(c_window, c_close);

    Perks().Reset(); // as a new start does
    game.Settle();
    // The marker was on before the window was opened. It must stay off after the reset too, or a
    // restart would announce the same tasks again.
    EXPECT_FALSE(::BattlePass().HasTaskMarker()) << "it has been seen";
    OpenPass(game);
    game.ScrollTo("m_scrollView", "T_BATTLEPASS_COMPLETED_TASKS");
    game.Picture("seen");
}

// The food is read before the training and again after Flush(), and the task must have moved by
// exactly the difference: if 5000 food became 4800, its progress is 200. This holds only for a
// player whose task stands at 0 when the test begins.
TEST(BattlePassTasks, AskAFinishedVillageForFoodAndNotForGold)
{
    constexpr int c_guard = 4, c_spendFood = 117;
    Driver game("largest", [](server::Turn& turn) { turn.player.armies = {}; });
    const int64_t food = game.Record().resources[c_food];
    Armies().Enqueue(1, c_guard, false, true);
    Armies().Flush();
    const server::Player record = game.Record();
    EXPECT_EQ(record.tasks.at(c_spendFood).progress, food - record.resources.at(c_food));
    OpenPass(game);
    EXPECT_FALSE(game.Sees(c_window, "from your mines")) << "his stores are full";
    game.Picture("finished village");
}

TEST_P(BattlePass, WhatWasReachedIsCollectedOnceAndShownAsItCame)
{
    Driver game({.player = "grown", .prepare = With(1600), .screen = GetParam()});
    OpenRewards(game);
    EXPECT_TRUE(game.Sees("RewardsScroll", "1 600")) << "the track stands where the player is";
    game.Wait(12s); // until the bar has caught up
    game.Picture("reached");

    // The second tap comes while the first request may still be under way. One entry in
    // passRewards afterwards shows that it collected nothing more.
    game.DoubleTap("1 600", "m_button_OnCollect"); // an item drawn by chance
    game.See("BattlePassFarmRewardAnimConvert");
    game.Wait(1.5s);
    game.stage.shot("random");
    game.SeeNo("BattlePassFarmRewardAnimConvert");
    EXPECT_EQ(game.Record().passRewards.size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // The track opened where 1600 points stand, and the next reward lies nearer to the beginning:
    // OneThatIsRefusedGoesBackAndWaits collects the same one with 120 points.
    ScrollBack(game);
    game.Tap("5 000", "m_button_OnCollect");
    game.See("BattlePassFarmRewardAnimBase");
    game.SeeNo("BattlePassFarmRewardAnimBase");
    EXPECT_THAT(Imbalances(game), IsEmpty());
    game.Picture("collected");
}

TEST_P(BattlePass, EachFormOfARewardHasItsAnimation)
{
    // One kind of answer to a purchase: the lot to ask for, the reply put into the server's mouth,
    // the animation that must follow from it, and how long to wait before that animation is worth
    // a picture.
    struct Form
    {
        const char* name;
        int lot;
        const char* answer;
        const char* animation;
        Driver::Seconds moment;
    };
    // The animation depends on what the answer holds. In the first two, \"converted\" names the
    // same amount as \"resource\", such as 1000 for 10 pieces of 333; in the third there are
    // several kinds of goods, and 200 converted stand beside a resource of 500.
    const Form forms[] = {
        {"converted", 202, R"({"resource": [{"id": 2, "amount": 1000}],
             "converted": [{"id": 2, "amount": 1000, "fromId": 333, "fromAmount": 10}]})",
         "BattlePassFarmRewardAnimConvert", 1.2s},
        {"random-converted", 231, R"({"resource": [{"id": 1, "amount": 700}],
             "converted": [{"id": 1, "amount": 700, "fromId": 333, "fromAmount": 7}]})",
         "BattlePassFarmRewardAnimRndConvert", 1.2s},
        {"several", 209, R"({"resource": [{"id": 1, "amount": 500}, {"id": 2, "amount": 900}, {"id": 26, "amount": 5}],
             "unit": [{"id": 1, "amount": 3}, {"id": 2, "amount": 2}], "spell": [{"id": 1, "amount": 3}],
             "converted": [{"id": 1, "amount": 200, "fromId": 333, "fromAmount": 7}]})",
         "BattlePassFarmRewardAnimMultiple", 1.2s},
    };
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.resources[c_points] = 1600;
                         turn.player.resources[c_goldPass] = 1;
                     },
                 .screen = GetParam()});
    OpenRewards(game, c_goldWindow);
    ScrollBack(game);
    for (const Form& form : forms)
    {
        // The answer has to be in place before CollectReward, which sends the request it is meant
        // for. Waiting for the animation to go at the end of the turn keeps it from being taken
        // for the next one.
        game.server.SetAnswer("shop_buy", form.answer);
        ASSERT_TRUE(::BattlePass().CollectReward(form.lot));
        game.See(form.animation);
        game.Wait(form.moment);
        game.stage.shot(form.name);
        game.SeeNo(form.animation);
    }
    game.server.SetAnswer("shop_buy", "");
    game.OnServer(With(0)); // which refuses
    // True means that the game has taken up the request, not that the reward was granted: the game
    // still believes in 1600 points while the server has 0. After the refusal the points are
    // restored and told to the game, and the same lot must be free to collect again.
    ASSERT_TRUE(::BattlePass().CollectReward(214));
    game.Settle();
    game.OnServer(With(1600));
    game.Give({});
    EXPECT_TRUE(::BattlePass().CollectReward(214)) << "the refusal has changed nothing";
    game.See("BattlePassFarmRewardAnimBase");
}

/// In the layout editor, where a line that works again loads nothing anew.
TEST(PassReward, AnAnswerThatIsLostBarsNoOther)
{
    Driver game("grown", [](server::Turn& turn) {
        turn.player.resources[c_points] = 1600;
        turn.player.resources[c_goldPass] = 1;
    });
    game.Tap("m_buttonEditTown");
    game.Tap("VillageSelectDialog", "m_buttonEdit");
    game.See("GuiEditLayer");
    game.server.FailNext(server::Fault::ConnectionRefused);
    ASSERT_TRUE(::BattlePass().CollectReward(214));
    // While the first request has no answer, the manager turns the same lot away by itself. The
    // danger is that this bar stays when the answer never comes, which the end of the test rules
    // out by collecting 214 after all.
    ASSERT_FALSE(::BattlePass().CollectReward(214)) << "it waits";
    game.Step();
    gc()->GetProtocol()->BreakProtocol();
    // The server has to work again before the dialog is answered, because the test then waits
    // until the game is connected.
    game.server.Heal();
    game.Tap("DisconnectedDialog", "T_OK");
    game.Until([] { return gc()->IsConnected(); });
    game.Settle();
    EXPECT_TRUE(::BattlePass().CollectReward(214));
    EXPECT_TRUE(game.Record().passRewards.contains(214));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(PassReward, OneThatIsRefusedGoesBackAndWaits)
{
    Driver game({.player = "grown", .prepare = With(120)});
    OpenRewards(game);
    // The game is not told, so it still shows 120 points and offers the reward. The server, which
    // knows of 0, refuses, and ElementsAre with one matcher asks for exactly one complaint about
    // it.
    game.OnServer(With(0));
    game.Tap("5 000", "m_button_OnCollect"); // which the game gives at once
    game.Settle();
    EXPECT_TRUE(game.Record().passRewards.empty());
    EXPECT_THAT(Imbalances(game), testing::ElementsAre(testing::HasSubstr("refused 1 calls")));

    game.OnServer(With(120));
    game.Give({});
    game.Tap("5 000", "m_button_OnCollect"); // in the same window
    EXPECT_EQ(game.Record().passRewards.size(), 1u);
    // The refusal reported above is not reported again, so an empty list here speaks for the
    // second attempt alone.
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(BattlePass, TheGoldPassComesFromTheStoreAndChangesTheWindow)
{
    Driver game({.player = "grown", .prepare = With(120), .java = true, .screen = GetParam()});
    OpenRewards(game);
    game.Tap("RewardsScroll", "+10%");
    game.See("BattlePassPopup", "T_BATTLEPASS_REWARD_LOCKED_G");
    game.Picture("locked");

    game.Tap("T_BATTLEPASS_BUY");
    game.Picture("offer");
    game.Tap("T_BATTLEPASS_BOOST_TITLE_1", "m_button_OnItem");
    game.See("T_BATTLEPASS_BOOST_DESC_1");
    // The store's answer is chosen before the button is tapped. Cancelling must leave the dialog
    // open with its button, since the second attempt starts from there without opening anything
    // anew.
    JavaSide::Set("answer.purchase", "cancel");
    game.Tap("BattlePassBuyDialog", "m_button_OnBuy");
    game.Wait(2s);
    game.Picture("cancelled");
    EXPECT_TRUE(game.Sees("BattlePassBuyDialog", "m_button_OnBuy"));

    JavaSide::Set("answer.purchase", "buy");
    // Two quick taps on a purchase for money: the single payment in the record further down is the
    // proof that they did not pay twice.
    game.DoubleTap("BattlePassBuyDialog", "m_button_OnBuy");
    game.See(c_goldWindow);
    game.SeeNo("BattlePassBuyDialog");
    game.Wait(0.7s);
    game.stage.shot("celebrated");
    // The plain window goes after the celebration. Its name is the beginning of the gold one's, so
    // this line and the next can both hold only because window names are compared whole.
    game.SeeNo(c_window);
    game.See(c_goldWindow, "RewardsScroll");
    game.Picture("golden");
    EXPECT_EQ(game.Record().payments, 1);

    game.Tap("+10%", "m_button_OnCollect");
    game.See("BattlePassFarmRewardAnimBase");
    game.SeeNo("BattlePassFarmRewardAnimBase");
    // Asserted and not merely expected, because back() on an empty list is undefined. The boost
    // just collected is the last one, and it must run until the season ends.
    ASSERT_FALSE(game.Record().boosts.empty());
    EXPECT_EQ(game.Record().boosts.back().endTimestamp, ::BattlePass().GetEventEnd());
    game.Tap("+1 Level", "m_button_OnCollect");
    game.See("BattlePassFarmRewardAnimBase");
    game.SeeNo("BattlePassFarmRewardAnimBase");
    EXPECT_THAT(Imbalances(game), IsEmpty());
    game.Tap(c_goldWindow, "T_BATTLEPASS_TAB_3");
    game.Picture("bank");
    game.Tap(c_goldWindow, c_close);
    OpenPass(game, c_goldWindow);
}

// Each purchase fills the points up to the next station: from 120 to 200, then to 300, 450, 600
// and 800. The first two go through a dialog that closes each time, and from the third on the fast
// dialog stays open. The 400 rubies last for these five, so the sixth leads to the shop or a
// message and the points stay at 800.
TEST_P(BattlePass, MissingPointsAreBoughtStationByStation)
{
    Driver game({.player = "grown", .prepare = With(120, 400), .screen = GetParam()});
    OpenRewards(game);
    for (const int points : {200, 300})
    {
        game.ScrollTo("m_scrollView", "m_button_OnPlus");
        game.Tap("m_button_OnPlus");
        game.See("BattlePassBuyScoreDialog", FormatGrouped(points));
        game.Picture("to-" + std::to_string(points));
        game.DoubleTap("BattlePassBuyScoreDialog", "m_button_OnBuy");
        game.SeeNo("BattlePassBuyScoreDialog");
        EXPECT_EQ(game.Record().resources[c_points], points);
    }

    game.ScrollTo("m_scrollView", "m_button_OnPlus");
    game.Tap("m_button_OnPlus"); // now several in a row
    game.Picture("fast");
    for (const int points : {450, 600, 800})
    {
        game.Tap("BattlePassBuyScoreFastDialog", "m_button_OnBuy");
        EXPECT_EQ(game.Record().resources[c_points], points);
        game.See("BattlePassBuyScoreFastDialog", FormatGrouped(points));
    }
    game.Wait(2s);
    game.Picture("poor");
    game.Tap("BattlePassBuyScoreFastDialog", "m_button_OnBuy");
    game.See(JavaSide::IsAlwaysThere() ? "StarmoneyShop2" : "SmallDialog"); // without a store there is only a message
    game.Back();
    EXPECT_EQ(game.Record().resources[c_points], 800);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // A second player calls the server directly and names 2400 as his goal, which no dialog
    // offered him. His points must stay as they were; they are read first because the test does
    // not set them.
    RawPlayer cheat = game.AddPlayer("grown");
    const int64_t before = game.Record(cheat.id).resources[c_points];
    cheat.Call("battlePass_buyResource", R"({"nextAmount":2400})");
    EXPECT_EQ(game.Record(cheat.id).resources[c_points], before);
}

TEST(PassPoints, ComeAsShownOrNotAtAll)
{
    constexpr const char* c_fast = "BattlePassBuyScoreFastDialog";
    Driver game({.player = "grown", .prepare = With(120)});
    OpenRewards(game);
    // Shown directly, because the plus button brings this dialog only after two single purchases,
    // as the test above goes through.
    BattlePassBuyScoreFastDialog::Show();
    game.OnServer(With(20)); // while the game shows 120
    game.Tap(c_fast, "m_button_OnBuy");
    EXPECT_EQ(game.Record().resources[c_points], 20);
    // A refusal costs nothing. With(20) had put the rubies at 2000, and they must still be there.
    // The game has also learned of the 20 points by now, so the next tap goes to the station at
    // 50.
    EXPECT_EQ(game.Record().resources[c_rubies], 2000);
    EXPECT_THAT(Imbalances(game), testing::ElementsAre(testing::HasSubstr("refused 1 calls")));
    game.Tap(c_fast, "m_button_OnBuy"); // up to 50
    game.Wait(0.5s);
    game.OnServer(With(120));
    game.Give({}); // while the bar fills
    game.See(c_fast, "200");
    game.Back();

    constexpr const char* c_single = "BattlePassBuyScoreDialog";
    BattlePassBuyScoreDialog::Show();
    game.See(c_single, "200");
    // The open dialog offers 200, but 320 points are already beyond that. It has to renew its
    // offer when the game is told, and the purchase then ends at 450, the first station above 320.
    game.OnServer(With(320));
    game.Give({});
    game.Picture("anew");
    game.Tap(c_single, "m_button_OnBuy");
    EXPECT_EQ(game.Record().resources[c_points], 450);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(BattlePass, TheBankFillsAndTellsWhatItHolds)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.passBank = {{c_gold, 12000}, {c_food, 20000}};
                         server::AddBoost(turn, 403, 0); // the second for builders, before the first
                     },
                 .screen = GetParam()});
    OpenPass(game);
    game.Tap("T_BATTLEPASS_TAB_3");
    // The amount appears grouped, so 12000 is looked for as \"12 000\". The one boost added in the
    // preparation is the 1 in \"Running 1/3\".
    game.See("BankContent", "12 000");
    game.See("BankContent", "Running 1/3");
    game.Picture("bank");
    game.Tap("m_button_OnBankInfo");
    game.See("m_nodePopup", "10%");
    game.Picture("share");
    game.Tap("m_button_OnBonusInfo");
    game.Picture("bonus");
    game.Tap("m_progressBuild", "m_nodeForIcon");
    game.See("BattlePassPopup", "T_BATTLEPASS_BOOST_BUILD");
}

TEST_P(BattlePass, TheLastDaysRemindAndTheEndPaysOut)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.passBank = {{c_gold, 12000}, {c_food, 300}};
                     },
                 .screen = GetParam()});
    OpenPass(game);
    game.Tap(c_window, c_close);
    // Leaves exactly one hour of the season: with 90000 seconds left it skips 86400. That is late
    // enough for the marker and the reminder, and the skip of an hour and five seconds below then
    // lands just past the end.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(::BattlePass().GetEventEnd()) - 3600));
    game.See("BattlePassGUI", "m_nodeMarker");
    OpenRewards(game);
    game.See("BattlePassRewardNotifyDialog");
    game.Picture("reminder");
    game.Tap("BattlePassRewardNotifyDialog", "T_OK");

    game.Tap("m_button_OnPlus");
    game.Skip(1h + 5s); // the season ends beneath all of it
    game.SeeNo(c_window);
    game.SeeNo("BattlePassBuyScoreDialog");
    // Read after the season has ended and before the dialog is confirmed, so that the difference
    // checked below is the payment made on confirming.
    const int64_t gold = game.Record().resources[c_gold];
    game.Tap("BattlePassGUI", "m_button_OnButton");
    game.See("BattlePassEndDialog", "12 000");
    game.Picture("end");
    game.Tap("BattlePassEndDialog", "m_button_OnOk");
    game.SeeNo("BattlePassEndDialog");
    EXPECT_EQ(game.Record().resources[c_gold], gold + 12000);
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_FALSE(game.Sees("BattlePassGUI", "m_button_OnButton"));
}

TEST_P(BattlePass, ASeasonThatEndedMeanwhileIsToldBeforeTheNew)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         turn.player.passBank = {{c_gold, 700}};
                     },
                 .screen = GetParam()});
    OpenPass(game);
    game.OnServer([](server::Turn& turn) { // from a season before
        // A letter with 300 gold already waits when the current season ends with 700 in the bank.
        // The dialog must add the two, which is why it shows \"1 000\", and must come before the
        // new season's window with its score of 0.
        server::Post(turn, turn.player, "battlePassBank",
                     server::Parse(R"({"reward":{"resource":[{"id":1,"amount":300}]}})"));
    });
    game.LeaveFor(Driver::Seconds(gc()->GetTimeLeft(::BattlePass().GetEventEnd()) + 2 * 3600));
    game.Until([&] { return game.IsHome(); });
    game.Settle();
    game.SeeNo(c_window);
    OpenPass(game);
    game.See("BattlePassEndDialog", "1 000");
    game.Picture("letter");
    game.Back();
    game.SeeNo("BattlePassEndDialog");
    game.See(c_window, c_score);
    EXPECT_EQ(game.Text(c_score), "0");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(GoldPass, ALateAnswerOfTheStoreLeavesAWayOutAndPaysOnce)
{
    Driver game({.player = "grown", .java = true});
    OpenPass(game);
    game.Tap("T_BATTLEPASS_BUY");
    JavaSide::Set("answer.purchase", "buy");
    // Set before the purchase, so the store has been paid while the delivery gets no answer. The
    // high count keeps the silence up until Heal(), through all the waiting below.
    game.server.FailNext(server::Fault::Silence, 1000, "deliverPurchasedProducts");
    game.Tap("BattlePassBuyDialog", "m_button_OnBuy");
    game.See("BattlePassBuyDialog", "T_WAIT_FOR_PURCHASE");
    game.Back();
    game.Wait(1s);
    EXPECT_TRUE(game.Sees("BattlePassBuyDialog")) << "it waits for the store";
    game.Picture("waiting");
    game.Wait(30s);
    // Back did nothing after a second, but after half a minute the close button has to work.
    // Opening the dialog again must still show the wait and not offer a second purchase; once the
    // server answers, the pass arrives with one payment.
    game.Tap("BattlePassBuyDialog", c_close);
    game.Tap("T_BATTLEPASS_BUY");
    game.See("BattlePassBuyDialog", "T_WAIT_FOR_PURCHASE");
    game.Back();

    game.server.Heal();
    game.See(c_goldWindow);
    EXPECT_EQ(game.Record().payments, 1);
}
} // namespace
