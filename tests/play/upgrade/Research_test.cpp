/*
 * Plays through the laboratory's research windows against a prepared player record. Taps lead from
 * ForgeDialog to ResearchDialog and on to SpendDialog or BuyResourceDialog, and the outcome is
 * read both from the screen and from what the server has recorded or been sent. FromTheStart lays
 * the common ground, so a lambda that wants other stores or items calls it before setting its own.
 * Skip moves the clock past the end of a research or a boost, which the open windows have to
 * notice.
 */
#include "dialogs/vorlaith/research/ResearchDialog.h"
#include "engine/ui/TableView.h"
#include "tests/play/upgrade/ObjectWindows.h"

using namespace home_screen;
using testing::IsEmpty;

namespace
{
ON_BOTH_SCREENS(Research);

// Both are 1 without a clash, for one is a key of unitLevels and the other of spellLevels.
constexpr int c_fighter = 1;
constexpr int c_lightning = 1;

/// Nothing is researched yet, and the stores are as full as they get.
void FromTheStart(server::Turn& turn)
{
    // A unit without an entry counts as level 1, which is why the fighter is offered level 2
    // below.
    turn.player.unitLevels.clear();
    turn.player.consumables.clear();
    turn.player.resources[1] = turn.player.resources[2] = 28'000;
    for (auto& [id, level] : turn.player.spellLevels)
        level = 1;
}

TEST_P(Research, AUnitFromTheForgeToItsNextLevel)
{
    Driver game({.player = "grown", .prepare = FromTheStart, .screen = GetParam()});
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.See("ForgeDialog", "T_SELECT_TO_UPGRADE");
    game.Picture("forge");
    const ResearchSubject fighter{ResearchType::Unit, c_fighter};
    // The checks below add up resources 1 and 2, 56'000 at the start, so they hold whichever of
    // the two the price is in.
    const int64_t price = fighter.GetCost().begin()->second;
    game.Tap("ForgeDialog", "Unit3");
    game.Wait(0.5s);
    EXPECT_FALSE(game.Sees("ResearchDialog")) << "the barracks doesn't train owls yet";
    game.Tap("ForgeDialog", "Unit1");
    game.See("ResearchDialog", "Upgrade to level 2");
    game.Picture("offer");

    // The second tap follows without a pause, and still only a single request may go out.
    game.DoubleTap("ResearchDialog", "m_buttonResearch", 0);
    EXPECT_EQ(game.Sent("startResearch").size(), 1u);
    EXPECT_EQ(Held(1) + Held(2), 56'000 - price);
    const std::string left = game.Text("ResearchDialog", "m_labelProgressTime");
    game.Skip(10min);
    game.Wait(1s);
    EXPECT_NE(game.Text("ResearchDialog", "m_labelProgressTime"), left);
    game.Picture("running");
    game.Back();
    game.See("ForgeDialog", "on the way to level 2");
    game.Picture("forge-busy");

    game.Tap("m_buttonFinish");
    game.See("SpendDialog");
    game.Back();
    game.Tap("m_buttonFinish");
    game.Tap("SpendDialog", "m_button");
    game.See("ForgeDialog", "T_SELECT_TO_UPGRADE");
    game.See("ForgeDialog", "Level 2");
    game.Tap("ForgeDialog", "Unit1");
    game.See("ResearchDialog", "Needs Laboratory level 2");
    game.Picture("locked");
    EXPECT_EQ(game.Record().unitLevels[c_fighter], 2);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ResearchOfSpells, EndsByItselfInTheOpenWindow)
{
    // Only lightning is set back; the other spells stay as the record has them, so Spell2 shows
    // its top level while Spell1 can still be researched.
    Driver game("largest", [](server::Turn& turn) { turn.player.spellLevels[c_lightning] = 1; });
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.Picture("spells");
    game.Tap("ForgeDialog", "Spell2");
    game.See("ResearchDialog", "T_SPELL_MAX_LEVEL_ACHIEVED");
    EXPECT_FALSE(game.Sees("m_buttonResearch"));
    game.Picture("top");
    game.Back();

    game.Tap("ForgeDialog", "Spell1");
    game.Picture("offer");
    game.Tap("m_buttonResearch");
    game.Tap("ResearchDialog", "m_buttonFinish");
    game.See("SpendDialog");
    // The research runs out while the question about finishing it is open. The question must
    // close, but the window below stays and offers the next level.
    game.Skip(72h);
    game.SeeNo("SpendDialog");
    game.See("ResearchDialog", "Upgrade to level 3");
    EXPECT_EQ(game.Record().spellLevels[c_lightning], 2);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(FinishedForge, SaysThatNothingIsLeft)
{
    Driver game("largest");
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.See("ForgeDialog", "T_RESEARCH_NOTHING_LEFT");
}

TEST(ResearchByItems, OnePaysAndAnotherFinishes)
{
    Driver game("grown", [](server::Turn& turn) {
        FromTheStart(turn);
        // Set after FromTheStart, which empties the consumables. Each entry holds an id, a type
        // and the second at which it spoils, here two and a half hours ahead.
        turn.player.consumables = {{1, c_soldiersScroll, turn.now + 9000}, {2, c_skipUnitResearch, turn.now + 9000}};
    });
    ResearchDialog::ShowDialog(&OnMap(c_laboratory), c_fighter, ResearchType::Unit);
    game.Picture("two-ways");
    game.Tap("m_buttonConsumable");
    game.Tap("SpendDialog", "m_button");
    game.See("ResearchDialog", "Upgrade to level 3");
    EXPECT_FALSE(game.Sees("m_buttonConsumable"));
    // The scroll has paid, so both stores still hold their 28'000.
    EXPECT_EQ(Held(1) + Held(2), 56'000);
    game.Back();
    game.SeeNo("ResearchDialog");

    ResearchDialog::ShowDialog(&OnMap(c_laboratory), 2, ResearchType::Unit);
    game.Tap("m_buttonResearch");
    game.See("m_buttonFinish");
    game.Picture("two-ends");
    game.Tap("ResearchProgressNode", "m_buttonConsumable");
    game.Tap("SpendDialog", "m_button");
    game.See("ResearchDialog", "Upgrade to level 3");
    EXPECT_THAT(game.Record().consumables, IsEmpty());
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ResearchTroubles, ARefusalLeavesTheButtonAliveAndALostForgeTakesItsWindows)
{
    Driver game("grown", FromTheStart);
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.Tap("ForgeDialog", "Unit1");
    // The stores are emptied on the server alone. The game still counts on 28'000, so the request
    // goes out and it is the server that refuses.
    game.OnServer([](server::Turn& turn) { turn.player.resources[1] = turn.player.resources[2] = 0; });
    game.Tap("m_buttonResearch");
    EXPECT_EQ(game.Sent("startResearch").size(), 1u);
    game.Give({{1, 28'000}, {2, 28'000}});
    game.Tap("m_buttonResearch");
    game.Tap("ResearchDialog", "m_buttonFinish");
    game.See("SpendDialog");

    Demolish(game, c_laboratory);
    for (const char* window : {"SpendDialog", "ResearchDialog", "ForgeDialog"})
        game.SeeNo(window);
}

TEST(ResearchTroubles, ADiscountThatHasEndedBringsTheNewPriceAndNoCharge)
{
    Driver game("grown", [](server::Turn& turn) {
        FromTheStart(turn);
        // The boost lasts 600 seconds and the skip of 11 minutes makes 660, so it ends between the
        // showing of the price and the tap.
        turn.player.boosts.push_back({.id = 1, .typeId = c_cheapResearch, .endTimestamp = turn.now + 600});
    });
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.Tap("ForgeDialog", "Unit1");
    game.See("m_buttonResearch", "4 000");
    game.Skip(11min);
    game.Tap("m_buttonResearch");
    game.See("T_NOTIFY_BOOST_ENDED");
    game.SeeNo("ForgeDialog");
    game.See("m_buttonResearch", "5 000");
    // The tap on the outdated 4 000 only brought the new price. It takes another to agree to 5
    // 000, which leaves 28'000 - 5'000 = 23'000.
    EXPECT_THAT(game.Sent("startResearch"), IsEmpty());

    game.Tap("m_buttonResearch");
    EXPECT_EQ(game.Record().resources[1], 23'000);
    game.Back();
    game.SeeNo("ResearchDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(ResearchTroubles, MissingGoldIsBoughtAndTheResearchGoesOn)
{
    Driver game("grown", [](server::Turn& turn) {
        FromTheStart(turn);
        // The fighter costs 5'000 without a boost, so 1'000 is missing. Once that is bought the
        // research starts without another tap, and no gold is left.
        turn.player.resources[1] = 4000;
    });
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    game.Picture("forge");
    game.Tap("ForgeDialog", "Unit1");
    game.Picture("too-dear");
    game.Tap("m_buttonResearch");
    game.Tap("BuyResourceDialog", "m_buttonBuy");
    game.See("ResearchDialog", "on the way to level 2");
    EXPECT_EQ(game.Record().resources[1], 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(LongForge, ScrollsKeepsItsPlaceAndTakesNoTapBesideItsTable)
{
    Driver game("grown", FromTheStart);
    OpenFromMenu(game, c_laboratory, "T_RESEARCH");
    auto& table = dynamic_cast<engine::TableView&>(game.See("ForgeDialog", "m_tableView"));
    table.setViewSize({250, table.viewSize().height}); // the sample game has too few kinds to fill it
    game.Give({{1, 1}});
    game.See("m_spriteArrowRight");
    EXPECT_FALSE(game.Sees("m_spriteArrowLeft"));

    // The table is now 250 wide, so x = 280 lies 30 beyond its edge.
    game.stage.tap(table.toWorld({280, 300})); // on what is cut off of the guard's card
    game.Wait(0.5s);
    // A drag that starts on a card must not count as a tap on it.
    game.Drag("Unit1", {-100, 0});
    game.Wait(0.5s);
    EXPECT_FALSE(game.Sees("ResearchDialog"));

    game.ScrollTo("m_tableView", "Spell3");
    game.See("m_spriteArrowLeft");
    game.SeeNo("m_spriteArrowRight");
    // Lets the scrolling come to rest, since the offset is compared exactly after the next change
    // of the stores.
    game.Wait(1s);
    const engine::Vec2 place = table.contentOffset();
    game.Give({{1, 1}});
    EXPECT_EQ(table.contentOffset(), place);
}
} // namespace
