/*
 * Follows purchases from the platform's store to the delivered reward and checks that a payment
 * brings its reward once, whatever breaks in between. JavaSide sets how the store answers, the
 * game reports the payment with startTransaction and deliverPurchasedProducts, and the result
 * comes back through the signal that Outcomes records. The store holds a payment until it is
 * finalized, which lets a later login finish an interrupted purchase. Outcomes hears nothing from
 * before its creation, so it has to exist before the purchases it is to record. Some tests do
 * without the game and call a GameServer through a RawPlayer.
 */
#include "Economy.h"

#include "common/network/Http.h"
#include "engine/files/Files.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/economy/IStoreController.h"
#include "game_logic/economy/PlatformBilling.h"
#include "game_logic/economy/SaleBundleManager.h"
#include "server/Calendar.h"
#include "server/Secrets.h"
#include "server/rules/Stock.h"
#include "server/state/Store.h"
#include "tests/support/LogCapture.h"
#include "tests/support/driver/JavaSide.h"

namespace
{
constexpr int64_t c_handful = 200; // what "ruby_1" brings

/// The ends of purchases, as windows hear of them. Only of those that failed the player is told.
struct Outcomes
{
    // Declared before the connection, so it exists before the first signal and is destroyed after
    // the listener has gone.
    std::vector<std::string> heard;
    // The callback captures this, so an Outcomes must stay where it was made. A lot that was
    // bought but brings no gifts reads "repeated": its payment had been delivered before.
    ScopedConnection connection =
        Store().GetLotBoughtSignal().Connect([this](const std::string& lot, bool bought, const GiftReward& reward) {
            const char* unbought = Store().IsFailureNews() ? " failed" : " released";
            heard.push_back(lot + (!bought ? unbought : reward.gifts.empty() ? " repeated" : " delivered"));
        });
};

/// Plays until the store and the server have said all.
void AwaitStore(Driver& game)
{
    game.Step(3);
    game.Settle();
}

void Buy(Driver& game, const char* lot, const char* answer = "buy")
{
    JavaSide::Set("answer.purchase", answer);
    Store().BuyLot(lot);
    AwaitStore(game);
}

/// What is paid in the store and not finalized.
std::string HeldByStore()
{
    const std::string file = engine::files::writablePath() + "store.purchases";
    // A missing file counts as nothing held, the same as an empty one.
    return engine::files::exists(file) ? engine::files::readText(file) : "";
}

int CountReports(Driver& game, const std::string& text)
{
    return int(
        std::ranges::count_if(game.Sent("clientStat"), [&](auto& args) { return args.find(text) != args.npos; }));
}
} // namespace

TEST(Store, SellsWhatBothSidesListAndEndsEveryPurchase)
{
    Driver game({.java = true});
    const LogCapture log;
    const LotViewData* lot = Store().GetStoreLot("ruby_1");
    ASSERT_TRUE(lot);
    EXPECT_EQ(lot->title + lot->price + lot->currencyCode, "Handful of Rubies €1.99EUR");
    EXPECT_EQ(lot->cost, 1.99f);
    // The lot's number and its name must lead to the same object, so pointers are compared here.
    EXPECT_EQ(Store().GetStoreLot(1), lot);
    EXPECT_FALSE(Store().GetStoreLot(7)) << "the store doesn't list it";
    EXPECT_EQ(StoreUtils::FormatPrice(1200, "JPY"), "¥1,200");

    Outcomes outcomes;
    const int64_t before = Held(c_premium);
    // Neither purchase gets past the store, so the server hears of no transaction. The endings
    // still differ: a failure is news to the player, his own cancelling isn't.
    Buy(game, "ruby_1", "fail");
    Buy(game, "ruby_1", "cancel");
    EXPECT_THAT(game.Sent("startTransaction"), IsEmpty());
    EXPECT_EQ(Held(c_premium), before);
    EXPECT_EQ(log.Count("ruby_1 for 1.99 cancelled"), 1);

    // Three in a row show that a finished purchase doesn't block the next one of the same lot, and
    // that the first and second payment events are logged once each.
    for (int i = 0; i < 3; ++i)
        Buy(game, "ruby_1");
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_1 failed", "ruby_1 released", "ruby_1 delivered", "ruby_1 delivered",
                                            "ruby_1 delivered"));
    EXPECT_EQ(Held(c_premium), before + 3 * c_handful);
    EXPECT_EQ(game.Record().resources[c_premium], Held(c_premium));
    EXPECT_EQ(Store().GetPaymentsCount(), 3u);
    EXPECT_EQ(HeldByStore(), "");
    EXPECT_EQ(CountReports(game, "billingExpectation"), 0);
    EXPECT_EQ(log.Count("App event PAYMENT_1ST"), 1);
    EXPECT_EQ(log.Count("App event PAYMENT_2ND"), 1);
    EXPECT_EQ(log.Count("signature"), 0) << "no receipt in the log";
}

/// The game ends in every frame of a purchase in turn. What it has sent by then arrives, but the answer doesn't.
TEST(Store, DeliversOnceWheneverTheGameIsKilled)
{
    const TemporaryFolder device;
    const Driver::Options again{.java = true, .device = device.path()};
    int64_t expected = 0;
    std::set<std::string> moments;
    // Five purchases are cut short, after 1 to 5 frames, and the next Driver on the same device
    // must have delivered the previous one once it has started. The sixth round only checks the
    // fifth.
    for (int frames = 1; frames <= 6; ++frames)
    {
        Driver game(again);
        if (frames == 1)
            expected = Held(c_premium);
        EXPECT_EQ(Held(c_premium), expected) << "killed after " << frames - 1 << " frames";
        EXPECT_EQ(HeldByStore(), "");
        if (frames == 6)
        {
            EXPECT_EQ(game.Record().payments, 5);
            break;
        }

        Store().BuyLot("ruby_1");
        game.Step(frames);
        expected += c_handful;
        // Lets the transfers finish without stepping the game, so the server gets the requests but
        // the game doesn't handle the answers.
        while (!Http::sharedInstance()->IsIdle() && !Http::sharedInstance()->AwaitTransfers(20))
            continue;
        game.OnServer([&](server::Turn& turn) {
            // Earlier rounds left frames - 1 transactions and as many payments. In round 3 a third
            // transaction means that this purchase is saved, and a third payment that it is
            // delivered.
            const bool isSaved = int(turn.player.transactions.size()) == frames;
            moments.insert(std::string(HeldByStore().empty() ? "finalized" : "held") + (turn.player.payments == frames
                                                                                            ? ", delivered"
                                                                                        : isSaved ? ", saved"
                                                                                                  : ""));
        });
    }
    // Proves that the kills fell into different stages. Without this the test could pass although
    // they had all hit the same one.
    EXPECT_THAT(moments, testing::IsSupersetOf({"held", "held, saved", "finalized, delivered"}));
}

TEST(Store, APaymentThatNeverArrivedIsDeliveredAfterTheNextLogin)
{
    Driver game({.java = true});
    Outcomes outcomes;
    const int64_t before = Held(c_premium);
    // The store has accepted the purchase, but the server can't be told. The payment has to
    // outlast the lost connection and the return to the login.
    game.server.FailNext(server::Fault::ConnectionRefused);
    Store().BuyLot("ruby_1");
    game.Wait(60s);
    EXPECT_EQ(Held(c_premium), before);
    game.server.Heal();
    game.Tap("DisconnectedDialog", "m_closeButton");
    game.Until([&] { return !game.IsHome(); });
    game.ComeHome();
    game.Wait(1s);
    game.Settle();
    EXPECT_EQ(Held(c_premium), before + c_handful);
    EXPECT_EQ(HeldByStore(), "");
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_1 released", "ruby_1 delivered")) << "who reads 'failed' pays twice";
}

/// What the server keeps now and then comes at most once a second; a payment has to be there at once.
TEST(Store, APaymentIsOnDiskBeforeItIsAnswered)
{
    const TemporaryFolder folder;
    const std::string state = folder.path() + "/players.json";
    server::GameServer dying({.state = state, .content = engine::files::packagePath()});
    RawPlayer player(dying, dying.AddPlayer("beginner"));
    std::string proof;
    // The test signs its own receipt with the server's key. The signed text names the transaction
    // and the lot, so both must match the calls below: "paid" and ruby_1.
    dying.WithPlayer(player.id,
                     [&](server::Turn& turn) { proof = server::Proof(turn.game.proofKey, "purchase paid ruby_1"); });
    // The receipt travels as a string inside the JSON arguments, so its own quotes need the
    // backslashes that the raw literal keeps.
    const std::string receipt = R"({\"productId\":\"ruby_1\",\"signature\":\")" + proof + R"(\"})";

    player.Call("ping");
    for (const char* call : {"startTransaction", "deliverPurchasedProducts"})
    {
        player.Call(call, R"({"transactionId":"paid","receipt":")" + receipt + R"("})");
        // A second Store reads the file while the server is still running, so a save made at
        // shutdown can't hide one that came too late.
        const server::World kept = server::Store(state).Load();
        const auto& transactions = kept.players.at(player.id).transactions;
        ASSERT_TRUE(transactions.contains("paid")) << call;
        // On file the payment must be open after the first call and delivered after the second. A
        // crash in between then leaves something to deliver, and a later one doesn't pay again.
        EXPECT_EQ(transactions.at("paid").delivered, call == std::string("deliverPurchasedProducts"));
    }
}

TEST(Store, ALostAnswerPaysOnce)
{
    Driver game({.java = true});
    Outcomes outcomes;
    const int64_t before = Held(c_premium);
    for (const char* call : {"startTransaction", "deliverPurchasedProducts"})
    {
        // The server carries the call out and only its answer is lost, so the repeated request
        // meets a payment it already knows. Each of the two calls is cut once.
        game.server.FailNext(server::Fault::CutAnswer, 1, call);
        Buy(game, "ruby_1");
        game.Wait(1s);
        game.Settle();
    }
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_1 delivered", "ruby_1 delivered"));
    EXPECT_EQ(Held(c_premium), before + 2 * c_handful);
}

TEST(Store, DeliversWhatTheServerHoldsOpen)
{
    int64_t before = 0;
    Driver game({.prepare =
                     [&](server::Turn& turn) {
                         before = turn.player.resources[c_premium];
                         // Two transactions are open and the third is already delivered. That one
                         // is reported too, but with an empty reward, so two payments count and
                         // not three.
                         turn.player.transactions = {{"a", {"ruby_1"}}, {"b", {"ruby_1"}}, {"old", {"ruby_1", true}}};
                     },
                 .start = false});
    // Has to listen before ComeHome, because the open transactions are delivered on the way in.
    // That is why the Driver isn't started at once.
    Outcomes outcomes;
    game.ComeHome();
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_1 delivered", "ruby_1 delivered", "ruby_1 repeated"));
    EXPECT_EQ(Held(c_premium), before + 2 * c_handful);
    EXPECT_EQ(Store().GetPaymentsCount(), 2u);

    gc()->RequestServerDataSync(false, false);
    EXPECT_THAT(game.Sent("deliverPurchasedProducts"), SizeIs(3)) << "nothing is open any more";
}

TEST(Store, AForgedOrRepeatedReceiptPaysNothing)
{
    Driver game({.java = true});
    Buy(game, "ruby_1");
    const std::string honestCall = game.Sent("startTransaction").at(0);
    const server::Json honest = server::Parse(honestCall);
    const std::string id = server::Text(honest, "transactionId");
    const std::string receipt = server::Text(honest, "receipt");
    // Changes the first match in a copy. If the text isn't there, find gives npos and replace
    // throws, so a forgery can't silently equal the honest receipt.
    const auto changed = [&](std::string_view from, std::string_view to) {
        return std::string(receipt).replace(receipt.find(from), from.size(), to);
    };

    const int64_t before = Held(c_premium);
    Outcomes outcomes;
    auto& billing = static_cast<PlatformBillingBase&>(*IPlatformBilling::Instance());
    // Five are refused: the honest receipt under another id, one with its id changed, one with its
    // lot changed, an unsigned one and an empty one. The sixth is the honest pair again, which the
    // server answers with ruby_1 and no gifts, although ruby_6 was claimed.
    for (const auto& [text, transaction] :
         std::vector<std::pair<std::string, std::string>>{{receipt, "another"},
                                                          {changed(id, "another"), "another"},
                                                          {changed("ruby_1", "ruby_6"), id},
                                                          {R"({"productId":"ruby_6"})", "unsigned"},
                                                          {"", ""},
                                                          {receipt, id}})
    {
        billing.FireProductPurchased(text, transaction, "ruby_6");
        game.Settle();
    }
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_6 released", "ruby_6 released", "ruby_6 released", "ruby_6 released",
                                            "ruby_6 released", "ruby_1 repeated"));
    EXPECT_EQ(game.Record().resources[c_premium], before);
    EXPECT_EQ(Held(c_premium), before);
    EXPECT_EQ(CountReports(game, "unexpectedLot"), 6);

    RawPlayer thief = game.AddPlayer();
    const int64_t thiefHad = game.Record(thief.id).resources[c_premium];
    // Here the receipt is genuine and only the sender is wrong: the buyer's own call comes from
    // another player.
    thief.Call("startTransaction", honestCall);
    thief.Call("deliverPurchasedProducts", honestCall);
    EXPECT_EQ(game.Record(thief.id).resources[c_premium], thiefHad);
}

TEST(Store, WhatAnotherPlayerHasPaidOnThisDeviceIsNotOnItsWayForEver)
{
    Driver game({.java = true});
    const RawPlayer other = game.AddPlayer();
    Buy(game, "ruby_1");
    const server::Json paid = server::Parse(game.Sent("startTransaction").at(0));
    game.OnServer([&](server::Turn& turn) {
        // std::exchange hands the transaction over and leaves the buyer with none, so this device
        // now reports a payment that belongs to someone else.
        turn.game.world.players.at(other.id).transactions = std::exchange(turn.player.transactions, {});
    });
    const Outcomes outcomes;
    static_cast<PlatformBillingBase&>(*IPlatformBilling::Instance())
        .FireProductPurchased(server::Text(paid, "receipt"), server::Text(paid, "transactionId"), "ruby_1");
    // The lot is on its way until the server answers. A refusal has to clear this too, or it would
    // stay pending for good.
    EXPECT_TRUE(Store().IsOnItsWay("ruby_1"));
    game.Settle();
    EXPECT_FALSE(Store().IsOnItsWay("ruby_1"));
    EXPECT_THAT(outcomes.heard, ElementsAre("ruby_1 released"));
}

TEST(Store, ACloverMultipliesOnePurchase)
{
    Driver game({.player = "grown", .java = true});
    IStoreController::LotAmounts amounts;
    const ScopedConnection told = Store().GotLotAmountSignal().Connect([&](auto& all) { amounts = all; });
    Store().RequestLotAmount({"ruby_1", "ruby_2"});
    game.Settle();
    EXPECT_EQ(amounts["ruby_1"].amount, c_handful);
    // The clover doubles ruby_2 and leaves ruby_1 at its plain amount. The first purchase uses it
    // up, so two purchases bring 2 + 1 = 3 base amounts.
    EXPECT_EQ(amounts["ruby_2"].amount, 2 * amounts["ruby_2"].baseAmount);
    ASSERT_TRUE(Clovers().GetActiveClover(CloverKind::NewbieBilling));

    const int64_t before = Held(c_premium);
    Buy(game, "ruby_2");
    EXPECT_FALSE(Clovers().GetActiveCloverForShop());
    Buy(game, "ruby_2");
    EXPECT_EQ(Held(c_premium), before + 3 * amounts["ruby_2"].baseAmount);
}

/// A minute after the payment the season, a clover's time and the festival are over; the delivery comes later.
TEST(Store, WhatWasPaidBeforeAnOfferEndsIsWorthItsPriceAfterwards)
{
    constexpr int c_goldPass = 341, c_pavilion = 80;
    constexpr int64_t c_minute = 60, c_hour = 3600;
    struct Late
    {
        const char* lot;
        int64_t wait; // since the end
        int resource;
        int64_t amount;
    };
    // The payment lies a minute before the end, and wait counts from the end. Fifty minutes after
    // it ruby_2 still brings the doubled 1100, two hours after it the plain 550.
    for (const Late& late : {Late{"ruby_2", 50 * c_minute, c_premium, 1100},
                             {"ruby_2", 2 * c_hour, c_premium, 550},
                             {"festival_upgrade", c_minute, c_premium, 1200},
                             {"gold_pass", c_minute, c_goldPass, 1}})
    {
        SCOPED_TRACE(std::string(late.lot) + " after " + std::to_string(late.wait));
        const int64_t end = server::CurrentEventInterval(Driver::Options().time).end;
        std::atomic<int64_t> now = end - c_minute;
        server::GameServer server({.content = engine::files::packagePath(), .clock = [&] { return now.load(); }});
        RawPlayer player(server, server.AddPlayer("grown"));
        const auto held = [&] {
            int64_t amount = 0;
            server.WithPlayer(player.id,
                              [&](server::Turn& turn) { amount = server::Held(turn.player, late.resource); });
            return amount;
        };
        server.WithPlayer(player.id, [&](server::Turn& turn) {
            turn.player.offers["clover 2"] = {.earnTime = end - 3 * 24 * c_hour};
            turn.player.buildings.push_back({.id = 999, .typeId = c_pavilion, .level = 1});
            // Stored as an open transaction, so the delivery call below names just its id and
            // needs no receipt.
            turn.player.transactions = {{"paid", {late.lot}}};
        });
        const int64_t before = held();

        now = end + late.wait;
        const server::Json answer = player.Call("deliverPurchasedProducts", R"({"transactionId":"paid"})");
        EXPECT_EQ(server::ReadAmounts(server::Get(answer, "reward"))[late.resource], late.amount);
        // The amount is read again in the next season, to show that the reward isn't lost together
        // with the old one.
        now = end + 3 * c_hour; // the next season has begun
        EXPECT_EQ(held(), before + late.amount);
    }
}

TEST(Store, TheRubyPerkRaisesEveryPurchase)
{
    const auto farm = [](server::Turn& turn) {
        for (const int task : {1, 18, 20}) // one of another perk, then 1 % and 2 %
            turn.player.tasks[task] = {.progress = 1000, .farmed = 1};
    };
    Driver game({.player = "grown", .prepare = farm, .java = true});
    LotAmountData lot;
    const ScopedConnection told = Store().GotLotAmountSignal().Connect([&](auto& all) { lot = all.at("ruby_1"); });
    Store().RequestLotAmount({"ruby_1"});
    game.Settle();
    // 1 % and 2 % make 3 % of 200, so 6 rubies come on top. No clover multiplies this lot, so the
    // last two amounts are equal.
    EXPECT_THAT((std::array{lot.baseAmount, lot.amountWithPerk, lot.amount}), ElementsAre(c_handful, 206, 206));

    const int64_t before = Held(c_premium);
    Buy(game, "ruby_1");
    EXPECT_EQ(Held(c_premium), before + 206);
}

TEST(Store, ABundleIsSettledEvenWhenItsTimeRunsOutMeanwhile)
{
    Driver game({.player = "largest", .java = true});
    SaleBundleManager& bundles = SaleBundles();
    JavaSide::Set("answer.purchase", "cancel");
    // A running purchase locks out the other bundles. Cancelling must lift both the transaction
    // flag and the bundle's own lock, whose time goes back to 0.
    ASSERT_TRUE(bundles.BuyBundle(1));
    EXPECT_FALSE(bundles.BuyBigBundle("harvest")) << "one at a time";
    bundles.GetBundleDecorElementIndex(1);
    EXPECT_EQ(bundles.GetBundleUnlockTimestamp(1), game.server.Now() + 600) << "drawing its looks keeps the lock";
    AwaitStore(game);
    EXPECT_FALSE(bundles.IsTransactionInProgress());
    EXPECT_EQ(bundles.GetBundleUnlockTimestamp(1), 0);

    // The server's answer to the payment takes its time; meanwhile the offer ends.
    const server::Player before = game.Record();
    JavaSide::Set("answer.purchase", "buy");
    // This answer settles nothing, so the bundle stays paid and in progress while four days pass.
    // The ordinary bundles expire, but harvest has to stay until its transaction ends.
    game.server.SetAnswer("startTransaction", "{}");
    ASSERT_TRUE(bundles.BuyBigBundle("harvest"));
    AwaitStore(game);
    game.Skip(24h * 4);
    EXPECT_THAT(bundles.GetBundles(), IsEmpty());
    EXPECT_TRUE(bundles.GetBigBundle("harvest") && bundles.IsTransactionInProgress());

    // Asking for open transactions delivers the bundle and ends the purchase. Premium and units
    // are credited at once, while the gold goes to the cart and leaves the stock unchanged.
    Store().RequestUnfinishedTransactions();
    server::Player after = game.Record();
    EXPECT_FALSE(bundles.GetBigBundle("harvest") || bundles.IsTransactionInProgress());
    EXPECT_EQ(Held(c_premium), before.resources.at(c_premium) + 2000);
    EXPECT_EQ(gc()->GetGameInfo().GetUnits().at(c_guard), after.units[c_guard]);
    EXPECT_EQ(Held(c_gold), before.resources.at(c_gold)) << "it waits in the cart";
    EXPECT_THAT(*bundles.GetRewardCartResources(), SizeIs(2));
}

TEST(Store, ABundleThatTheServerRefusesOrNeverHearsOfLocksNoOther)
{
    Driver game({.player = "largest", .java = true});
    SaleBundleManager& bundles = SaleBundles();
    // The error ends the purchase with a message to the player. That BuyBigBundle is accepted
    // afterwards shows that the refused bundle has given up its lock.
    game.server.SetAnswer("startTransaction", R"({"error":"made for a test"})");
    ASSERT_TRUE(bundles.BuyBundle(1));
    game.Wait(1s);
    game.Settle();
    game.See("T_PREMIUM_CURRENCY_PURCHASE_ERROR");
    game.server.SetAnswer("startTransaction", "");
    ASSERT_TRUE(bundles.BuyBigBundle("harvest"));
    game.Wait(1s);
    game.Settle();
    EXPECT_FALSE(bundles.GetBigBundle("harvest"));
    EXPECT_FALSE(bundles.IsRewardCartEmpty());
}
