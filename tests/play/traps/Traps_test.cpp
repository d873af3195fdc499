/*
 * Plays the arsenal's windows from the outside, and compares what the game believes with what the
 * server has recorded. A tap or a hold changes the game's own queue at once, and the server hears
 * of it afterwards in a combined call, so a test must settle before it reads the record. Most
 * tests start from emptied stores, and many end by checking that both sides have counted the same.
 * Some change the queue through the trap manager directly, to set a scene or to act behind an open
 * window.
 */
#include "dialogs/vorlaith/traps/ChargePages.h"
#include "dialogs/vorlaith/traps/CreateChargesDialog.h"
#include "game_logic/traps/TrapManager.h"
#include "tests/play/shop/Shopping.h"
#include "tests/support/Holdings.h"
#include "utils/TimeFormat.h"

namespace
{
ON_BOTH_SCREENS(Armory);

constexpr int c_arsenal = 140, c_bombTrap = 21;
constexpr const char* c_bomb1Price = "200"; // names its card
constexpr int c_bomb1 = 201, c_bomb2 = 202, c_net1 = 211;

/// No charge in store or in the making, and all traps charged, so that new ones go into store.
void Empty(server::Turn& turn)
{
    // The whole map is replaced, so the player has nothing of a resource that isn't listed here.
    turn.player.resources = {{c_rubies, 200}, {c_gold, 20000}, {c_food, 20000}, {320, 3}};
    turn.player.charges.clear();
    turn.player.armory = {};
    // The trap type after the bomb trap takes nets. Both get the simplest charge of their kind,
    // and traps of other types are left alone.
    for (server::Building& building : turn.player.buildings)
        if (building.typeId == c_bombTrap || building.typeId == c_bombTrap + 1)
            building.boosts = {building.typeId == c_bombTrap ? c_bomb1 : c_net1};
}

void Open(Driver& game)
{
    game.TapBuilding(c_arsenal);
    game.Tap("T_MENU_CREATE_CHARGES");
    game.See("CreateChargesDialog");
}

TEST_P(Armory, MakesCancelsAndHurriesCharges)
{
    Driver game({.player = "grown", .prepare = Empty, .screen = GetParam()});
    Open(game);
    game.See("T_EMPTY_CHARGES_QUEUE");
    game.Picture("empty");

    game.Tap(c_bomb1Price, "m_nodeForImage");
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 1);
    // The hold adds one charge for the press and two more while it lasts. With the tap before it
    // that makes four.
    game.Hold(c_bomb1Price, "m_nodeForImage", 0.65s);
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 1 + 1 + 2);
    game.Settle();
    // One call for the tap and one for the hold are allowed, but not one for each charge.
    EXPECT_LE(game.Sent("boost_craftTrapCharge").size(), 2u) << "a hold is told in one call";
    game.Picture("queue");

    // Pressing an item of the queue shows its hint, and lifting the finger then still counts as a
    // tap, which cancels one charge: four become three.
    game.stage.down(screen::BoxOf(game.See("ChargeQueueItem", "m_nodeForImage")).center());
    game.See("ChargeQueueItem", "m_tooltip");
    game.stage.shot("hint");
    game.stage.up();
    game.Step();
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 3);
    EXPECT_EQ(game.Text("ChargeQueueItem", "m_labelAmount"), "3");
    game.Settle();
    EXPECT_EQ(game.Record().armory.queue.at(0).amount, 3) << "told at once";
    // This slightly shorter hold cancels two of the three, so that one is left to hurry.
    game.Hold("ChargeQueueItem", "m_nodeForImage", 0.55s);
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    // Speeding up empties the queue and puts the last charge into store, since all traps are
    // already charged.
    game.Tap("m_button_OnAccelerate");
    game.See("T_EMPTY_CHARGES_QUEUE");
    EXPECT_EQ(Traps().GetChargeAmount(c_bomb1), 1);
    game.Picture("done");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Armory, KeepsAStockThatCanBeDestroyed)
{
    Driver game({.player = "grown",
                 .prepare =
                     [](server::Turn& turn) {
                         Empty(turn);
                         turn.player.charges = {{c_bomb1, 3}, {c_bomb2, 1}, {c_net1, 2}};
                     },
                 .screen = GetParam()});
    game.TapBuilding(c_arsenal);
    game.Tap("T_MENU_MANAGE_CHARGES");
    game.See("ChargesInventoryDialog", "x3");
    game.Picture("stock");
    // Marks charges without destroying them yet. The cancel button must clear the marks on both
    // cards, or more than one charge would be gone in the end.
    game.Tap("x3", "m_nodeDelete");
    game.Hold("x1", "m_nodeDelete", 1s);
    game.Picture("marked");
    game.Tap("m_button_onCancel");
    game.Tap("x3", "m_nodeDelete");
    game.Tap("m_button_onDelete");
    game.Picture("question");
    game.Tap("ConfirmDialog", "m_okButton");
    game.SeeNo("ConfirmDialog");
    // Only the single mark made after the cancelling counts, so three become two, in the game and
    // on the server.
    EXPECT_EQ(Traps().GetChargeAmount(c_bomb1), 2);
    EXPECT_EQ(game.Record().charges[c_bomb1], 2);
    // Destroys the rest behind the window's back; the open window has to notice and show its empty
    // state.
    Traps().RequestDeleteCharges(Traps().GetCharges());
    game.See("ChargesInventoryDialog", "T_ARSENAL_NO_CHARGES");
    game.Picture("nothing left");
    game.Tap("EmptyList", "m_button");
    game.See("CreateChargesDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmoryNotice, LeadsToWhatIsMissing)
{
    {
        // The block ends the first game before the second one starts with a different village.
        Driver game("grown", Empty);
        game.TapBuilding(c_arsenal);
        game.Tap("T_MENU_MANAGE_CHARGES");
        game.See("ChargesStubDialog", "T_ARSENAL_NO_CHARGES");
        game.Picture("no charges");
        game.Tap("m_button_onAction");
        game.See("CreateChargesDialog");
        game.SeeNo("ChargesStubDialog");
    }
    Driver game("grown", [](server::Turn& turn) {
        Empty(turn);
        // Both kinds of trap go. The notice then speaks of traps instead of charges, and its
        // button leads to the shop.
        std::erase_if(turn.player.buildings, [](const server::Building& building) {
            return building.typeId == c_bombTrap || building.typeId == c_bombTrap + 1;
        });
    });
    game.TapBuilding(c_arsenal);
    game.Tap("T_MENU_MANAGE_CHARGES");
    game.See("ChargesStubDialog", "T_ARSENAL_NO_TRAPS");
    game.Tap("m_button_onAction");
    game.See("ShopDialogTab");
}

TEST(ArmoryRoom, EndsAPress)
{
    Driver game("grown", [](server::Turn& turn) {
        Empty(turn);
        // A thousand nets fill the store, so not even the first charge of the hold may enter the
        // queue.
        turn.player.charges[c_net1] = 1000;
    });
    Open(game);
    game.Hold(c_bomb1Price, "m_nodeForImage", 1s);
    game.See("T_ARMORY_FULL");
    EXPECT_TRUE(Traps().IsQueueEmpty());
}

TEST(ArmoryShortage, IsOfferedOnce)
{
    Driver game("grown", [](server::Turn& turn) {
        Empty(turn);
        // Too little for even one charge at 200, so the press runs into the shortage at once.
        turn.player.resources[c_gold] = 10;
    });
    Open(game);
    // The hold goes on long after the offer has opened. It must not repeat behind it, as only one
    // charge may be queued once the gold is bought.
    game.Hold(c_bomb1Price, "m_nodeForImage", 2s);
    game.See("BuyResourceDialog");
    game.Picture("shortage");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.Settle();
    game.Wait(1s);
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

/// A hold ends with the item under the finger when it has cancelled the last charge of its kind.
TEST(ArmoryQueue, TellsOfAKindThatIsHeldAway)
{
    Driver game("grown", Empty);
    Open(game);
    // One charge of the first kind and two of the second make two entries in the queue, with the
    // amounts 1 and 2.
    for (const int id : {c_bomb1, c_bomb2, c_bomb2})
        Traps().AddCharge(id);
    // Adding changes only the game's own queue; this tells the server, so that the test starts
    // with both sides agreeing.
    Traps().SendDiff();
    game.Settle();
    ASSERT_EQ(game.Record().armory.queue.size(), 2u);
    // The entry is found by its amount. A second is more than enough to cancel both charges, and
    // the item vanishes under the finger. The server must hear of it all the same, though no item
    // is left to see the finger lift.
    game.Hold("m_scrollViewQueue", "2", 1s);
    game.Settle();
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb2), 0);
    EXPECT_EQ(game.Record().armory.queue.size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ArmoryQueue, FollowsTheFingerAndStaysThere)
{
    Driver game("largest", [](server::Turn& turn) {
        Empty(turn);
        // Eight dear charges are queued below, so every resource is raised far beyond their
        // prices.
        for (auto& [id, amount] : turn.player.resources)
            amount = 1'000'000;
    });
    Open(game);
    // Four kinds each of bombs and nets, with ids 201 to 204 and 211 to 214, make eight entries,
    // enough for the strip to scroll.
    for (int kind = 0; kind < 4; ++kind)
        for (const int simplest : {c_bomb1, c_net1})
            Traps().AddCharge(simplest + kind);
    auto& strip = dynamic_cast<engine::ScrollView&>(game.See("m_scrollViewQueue"));
    // Measured from the strip's lowest offset, so 0 means that its head is in view, however long
    // the strip has become.
    const auto fromHead = [&] { return strip.contentOffset().x - strip.minOffset().x; };
    EXPECT_EQ(fromHead(), 0);
    game.Drag("ChargeQueueItem", {60, 0});
    const float dragged = fromHead();
    EXPECT_GT(dragged, 0);
    Traps().AddCharge(c_net1 + 4);
    // A ninth entry lengthens the strip while the player is looking elsewhere in it. It must
    // neither jump back to the head nor shift.
    EXPECT_EQ(fromHead(), dragged);
}

TEST(ArmoryQueue, ADoubleTapCancelsOneKindOnly)
{
    Driver game("grown", Empty);
    Open(game);
    for (const int id : {c_bomb1, c_bomb2, c_bomb2})
        Traps().AddCharge(id);
    // The first tap removes the only charge of its kind, and the next entry may move under the
    // finger. The second tap must not cancel one of those.
    game.DoubleTap("m_scrollViewQueue", "1");
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb1), 0);
    EXPECT_EQ(Traps().GetInQueueAmount(c_bomb2), 2);
}

/// The first one is done sooner than the game thought.
TEST(ArmoryQueue, ShowsTheServersTime)
{
    Driver game("grown", Empty);
    Open(game);
    Traps().AddCharge(c_bomb1);
    game.Wait(2s);
    // Moves the end of the charge 40 seconds forward on the server only, so the game's own
    // countdown is now wrong.
    game.OnServer([](server::Turn& turn) { turn.player.armory.iterationEndTime -= 40; });
    Traps().RequestArmoryQueue();
    game.Settle();
    const int64_t left = gc()->GetTimeLeft(Traps().GetIterationEndTimestamp());
    EXPECT_LT(left, 20);
    // The label must follow the corrected time, not just the manager behind it.
    EXPECT_EQ(game.Text("ChargeQueueItem", "m_labelProgressValue"), utils::timeFormat::formatTimeHMS(left, true));
}

/// The game has paid in advance, with gold that the server doesn't know.
TEST(ArmoryQueue, DropsWhatTheServerRefuses)
{
    Driver game("grown", Empty);
    Open(game);
    // The game still counts 20,000 gold and queues the charge, while the server has too little and
    // refuses it.
    game.OnServer([](server::Turn& turn) { turn.player.resources[c_gold] = 10; });
    game.Tap(c_bomb1Price, "m_nodeForImage");
    game.See("T_EMPTY_CHARGES_QUEUE");
    // Exactly one imbalance is expected here, the refusal itself; the queue is empty again.
    EXPECT_THAT(Imbalances(game), testing::ElementsAre(testing::HasSubstr("refused")));
}

/// Charges that are destroyed leave no empty page behind.
TEST(ArmoryPages, EndWithWhatIsLeft)
{
    // Nothing is played with it, but the table needs a running game around it.
    const Driver game("grown", Empty);
    const engine::RefPtr<engine::TableView> table(engine::TableView::create(nullptr, {880, 412}));
    ChargePages pages;
    pages.SetUp(table.get(), nullptr, nullptr, [](ChargeItem& card, int) { card.SetEmpty(); });
    // One column more than a page holds makes a second page.
    const std::vector<ChargePages::Column> twoPages(ChargePages::c_columnsInPage + 1);
    pages.SetColumns(twoPages);
    pages.Turn(1);
    // Setting as many columns again must keep the second page in view, hence the offset below
    // zero.
    pages.SetColumns(twoPages);
    EXPECT_LT(table->contentOffset().x, 0);
    // A single column leaves one page only, so the table has to return to its start.
    pages.SetColumns({1, ChargePages::Column{}});
    EXPECT_EQ(table->contentOffset().x, 0);
}

TEST(SprungTrap, IsChargedAgain)
{
    Driver game("grown", [](server::Turn& turn) {
        Empty(turn);
        // Empties the first bomb trap of the village. There has to be one, as the result of the
        // search is used unchecked.
        std::ranges::find(turn.player.buildings, c_bombTrap, &server::Building::typeId)->boosts.clear();
    });
    const int charged = Traps().GetChargedTrapsAmount();
    game.TapBuilding(c_bombTrap);
    game.Tap("T_MENU_RECHARGE_TRAP");
    game.See("CreateChargesDialog");
    game.Tap(c_bomb1Price, "m_nodeForImage");
    // Long enough for the charge to be finished. With a trap waiting it goes there instead of into
    // store.
    game.Skip(70s);
    EXPECT_EQ(Traps().GetChargedTrapsAmount(), charged + 1);
    EXPECT_EQ(game.Text("m_labelTrapsValue"),
              std::to_string(charged + 1) + "/" + std::to_string(Traps().GetChargedTraps().size()));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}
} // namespace
