/*
 * Plays the roulette event through its windows against the test server. Most tests prepare a
 * player, Open the window, Rig the dice for a certain prize, tap a spin and wait for the reward
 * windows; then they compare the amounts shown, the calls sent and the Imbalances. Rig has to come
 * right before the spin it is meant for, as further draws would move the dice on. Other tests
 * cover refused, late and unanswered spins, what other players win, and, without a game, the
 * strategy that turns the wheel.
 */
#include "dialogs/vorlaith/treasures/RouletteDialog.h"
#include "dialogs/vorlaith/treasures/RouletteRewardDialogs.h"
#include "engine/audio/Audio.h"
#include "server/Calendar.h"
#include "server/rules/Rewards.h"
#include "server/rules/events/Roulette.h"
#include "tests/play/shop/Shopping.h"

#include <ranges>

using server::Reward;
using testing::Contains;
using testing::ElementsAre;

namespace
{
// The TEST_P cases take their screen from GetParam. In this namespace Roulette names their
// fixture, so the tests reach the game's function of that name as ::Roulette().
ON_BOTH_SCREENS(Roulette);

constexpr int c_ticket = 14, c_scroll = 60, c_catalyst = 320;
constexpr const char* c_free = "m_freeSpinAnimated";
constexpr const char* c_paid = "m_paidSpinAnimated";
constexpr const char* c_ten = "m_paidSpinX10Animated";
constexpr const char* c_close = "m_closeButton_OnClose";

/// Has used the day's free spin.
Driver::Change Paying(int64_t rubies)
{
    return [rubies](server::Turn& turn) {
        turn.player.resources[c_rubies] = rubies;
        turn.player.roulette.usedFreeSpins = 1;
        // Two hours ahead, longer than the tests that start from here let pass, so the free spin
        // doesn't come back and get in the way of the paid one.
        turn.player.roulette.nextFreeSpin = turn.now + 7200;
    };
}

// Takes the player's way, through the list of promotions, which has to be scrolled to the entry
// first. It settles at the end so that the next tap meets a window at rest.
void Open(Driver& game)
{
    game.Tap("m_promoActionsButton");
    game.ScrollTo("m_tableView", "T_PROMO_ROULETTE_TITLE_HARVEST");
    game.Tap("T_PROMO_ROULETTE_TITLE_HARVEST", "m_buttonMore");
    game.See("RouletteDialog", "T_ROULETTE_HARVEST");
    game.Settle();
}

/// Winds the server's dice on to where the next call wins what is wanted, and no jackpot by luck.
Reward Rig(Driver& game, int spins, const std::function<bool(const Reward&)>& isWanted)
{
    Reward won;
    // Lets the game come to rest first, so that calls still under way don't use up the dice once
    // they are set.
    game.Settle();
    game.OnServer([&](server::Turn& turn) {
        for (int tries = 0; tries < 100'000; ++tries)
        {
            // Copied before the draw, because drawing moves the dice on. A try that fails leaves
            // them moved, so the next one begins elsewhere; a try that wins puts this copy back,
            // and the real call draws the same prize again.
            const auto dice = turn.game.random;
            won = server::DrawSpins(turn, spins);
            bool isLucky = false;
            // One draw of the jackpot for each spin, after the prizes. All of them are drawn, even
            // after a lucky one. A jackpot that is due because it has reached its limit isn't
            // ruled out here, and some tests make use of that.
            for (int i = 0; i < spins; ++i)
                isLucky |= server::DrawJackpot(turn.game);
            // Without a reset of the dice here, each try sees other draws.
            if (isLucky || !isWanted(won))
                continue;
            turn.game.random = dice;
            return;
        }
        // Reached after 100,000 tries without a match. The test is marked as failed but goes on,
        // with the last prize drawn.
        ADD_FAILURE() << "It can't be won";
    });
    return won;
}

std::function<bool(const Reward&)> Resource(int id, int64_t amount)
{
    // The resources must be equal as a whole: 5000 gold together with a scroll doesn't match
    // Resource(c_gold, 5000). Units, spells and artefacts aren't looked at. The values are copied,
    // since the function outlives this call.
    return [=](const Reward& won) { return won.resources == server::Amounts{{id, amount}}; };
}

/// Which of the nine prizes of the picture is under the mark, from 0; it must stand in the middle.
int SectorOnTop(Driver& game)
{
    // Nine sectors take 40 degrees each, and the middle of the first is at 20, hence the half. The
    // wheel turns to negative angles: -340 gives 8.5 - 0.5 = 8. The tolerance of 0.05 sectors
    // below is 2 degrees.
    const float sectors = -game.See("m_wheelPlaceholder", "wheel").rotation() / 40 - 0.5f;
    EXPECT_NEAR(sectors, std::round(sectors), 0.05f);
    // The remainder of a negative number is negative in C++, so 9 is added before the second one:
    // a rotation of 20 gives -1, which becomes 8.
    return (int(std::round(sectors)) % 9 + 9) % 9;
}

std::vector<std::string> SoundsSinceTheWheelStopped()
{
    std::vector<std::string> sounds;
    for (const std::string& sound : engine::audio::recentlyPlayed())
    {
        // The wheel clicks as it turns, so each click throws away what was heard before. What is
        // left follows the last click; sounds from outside the roulette's folder are passed over.
        if (sound.find("1click") != std::string::npos)
            sounds.clear();
        else if (sound.find("Roulette/") != std::string::npos)
            sounds.push_back(sound);
    }
    return sounds;
}

void AwaitWindow(Driver& game, const char* window)
{
    game.Until([&] { return game.Sees(window); }, 15s);
}

void AwaitEndOfSpin(Driver& game)
{
    // Both conditions are needed: the close button is hidden while the wheel turns, and the window
    // of a prize may still lie above it.
    game.Until([&] { return game.Sees("RouletteDialog", c_close) && !game.Sees("RouletteRewardDialog"); }, 15s);
}

TEST_P(Roulette, SpinsForFreeThenForRubies)
{
    Driver game({.player = "grown", .prepare = Holding({{c_rubies, 100}}), .screen = GetParam()});
    Open(game);
    game.Picture("free");
    EXPECT_FALSE(game.Sees(c_paid));

    Rig(game, 1, Resource(c_rubies, 100));
    // The second tap must not start another spin. The list of sent calls further down proves it,
    // as it allows one free and one paid call and no more.
    game.DoubleTap("RouletteDialog", c_free);
    game.Wait(1s);
    // Going back while the wheel turns must not close the window; the steps after this one still
    // need it.
    game.Back();
    game.Picture("turning");
    EXPECT_FALSE(game.Sees("RouletteDialog", c_close));
    EXPECT_EQ(game.Text("m_mineRubiesAmount"), "100") << "not before the wheel has told it";
    AwaitWindow(game, "RouletteRewardDialog");
    game.Wait(0.4s);
    game.Back();
    EXPECT_EQ(game.Text("m_resorceAmount"), "100");
    game.Picture("rubies");
    AwaitEndOfSpin(game);
    EXPECT_EQ(game.Text("m_mineRubiesAmount"), "200");
    game.See("T_ROULETTE_FREE_SPIN_TIME_LEFT");
    game.Picture("paid");

    Rig(game, 1, [](const Reward& won) { return !won.units.empty(); });
    game.DoubleTap("RouletteDialog", c_paid, 0);
    AwaitWindow(game, "RouletteRewardDialog");
    game.Wait(0.4s);
    EXPECT_EQ(game.Text("m_unitAmount"), "x3");
    game.Picture("troops");
    AwaitEndOfSpin(game);
    // The free spin brought 100 to the first 100. The paid one costs 30 and wins troops, so 200 -
    // 30 = 170.
    EXPECT_EQ(game.Text("m_mineRubiesAmount"), "170");
    EXPECT_THAT(game.Sent("event_roulette_spin"),
                ElementsAre(R"({"count":1,"isPayed":false})", R"({"count":1,"isPayed":true})"));

    game.Tap("m_infoButton_OnInfo");
    game.See("RouletteInfoDialog", "A free spin every 24 hours");
    game.Picture("info");
    game.Tap("RouletteInfoDialog", c_close);
    // After a day the free button has to come back while the window stays open.
    game.Skip(24h);
    game.See(c_free);
    game.Tap("RouletteDialog", c_close);
    game.SeeNo("RouletteDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
    EXPECT_THAT(game.Sent("clientStat"), Contains(HasSubstr("spin_free_button_pressed")));
}

TEST(Wheel, StopsOnThePrizeThatIsGiven)
{
    Driver game("largest", Paying(1000));
    Open(game);
    game.See("T_ROULETTE_ARTEFACTS_ALL_WON");
    // The place in this list is the number of the sector, so prizes[sector] is what the wheel must
    // stop on. This player has all artefacts, and the last sector holds 50 rubies instead.
    const std::function<bool(const Reward&)> prizes[] = {Resource(c_rubies, 10),
                                                         Resource(c_gold, 5000),
                                                         [](const Reward& won) { return !won.units.empty(); },
                                                         Resource(c_rubies, 100),
                                                         Resource(c_food, 5000),
                                                         Resource(c_scroll, 1),
                                                         [](const Reward& won) { return !won.spells.empty(); },
                                                         Resource(c_catalyst, 5),
                                                         Resource(c_rubies, 50)};
    // The first 4 comes twice: the wheel must also turn when the prize is already under the mark.
    // The others follow out of order, so that long and short ways between sectors occur.
    for (const int sector : {4, 4, 0, 8, 2, 7, 1, 6, 3, 5})
    {
        Rig(game, 1, prizes[sector]);
        game.Tap(c_paid);
        AwaitWindow(game, "RouletteRewardDialog");
        EXPECT_EQ(SectorOnTop(game), sector);
        AwaitEndOfSpin(game);
    }
    game.Picture("no artefacts");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Roulette, TenSpinsTellTheJackpotEachArtefactAndThenAll)
{
    // Gives the player all missing artefacts but the first three. Ten spins then win two of them,
    // and the single spin later wins the last.
    const auto lackingThree = [](server::Turn& turn) {
        Paying(700)(turn);
        for (const int artefact : server::MissingArtefacts(turn) | std::views::drop(3))
            turn.player.artefacts[artefact] = 1;
    };
    Driver game({.player = "grown", .prepare = lackingThree, .screen = GetParam()});
    // One short of the limit, so the first of the ten spins brings the jackpot to it, whatever the
    // dice say.
    game.OnServer([](server::Turn& turn) { turn.game.world.jackpot = server::c_highestJackpot - 1; });
    Open(game);
    // Two artefacts give two windows to go through and leave one to win. Spells are kept out here;
    // the second round of ten shows them.
    const Reward won = Rig(game, 10, [](const Reward& all) {
        return all.artefacts.size() == 2 && all.resources.size() > 3 && !all.units.empty() && all.spells.empty();
    });
    game.Tap(c_ten);
    game.Wait(2s);
    game.Picture("turning");
    // Falls between the stop of the wheel and the jackpot's window: SectorOnTop needs a wheel at
    // rest, and no window has covered it yet.
    game.Wait(2.6s);
    EXPECT_EQ(SectorOnTop(game), 8);
    game.Picture("ruby");

    AwaitWindow(game, "RouletteRewardJackpotDialog");
    game.Back(); // too early
    EXPECT_EQ(game.Text("m_labelRewardAmount"), "5 000");
    game.Wait(0.5s);
    game.Picture("jackpot");
    game.Back();
    // The windows tell the artefacts in reverse order, the last of the reward first.
    for (auto artefact = won.artefacts.rbegin(); artefact != won.artefacts.rend(); ++artefact)
    {
        game.Wait(0.9s);
        game.Picture("chest");
        game.See("RouletteRewardArtefactDialog", "T_ARTEFACT_NAME_" + std::to_string(artefact->first));
        game.Wait(0.5s);
        game.Picture("artefact");
        game.Tap("m_buttonOk_OnOk");
    }
    game.See("RouletteRewardX10Dialog", "T_ROULETTE_JACKPOT_LINE");
    game.Wait(0.5s);
    game.Picture("all");
    game.Tap("m_okButton_OnOk");
    game.Wait(8s);
    EXPECT_EQ(game.Text("m_previousWinnerName"), game.Record().caption);
    // The first spin takes the jackpot, which starts again at 1000; the other nine add one each,
    // which makes 1009.
    EXPECT_EQ(game.See<JackpotSummItem>().GetValue(), 1009);
    game.Picture("after");

    // The last artefact changes the wheel.
    Rig(game, 1, [](const Reward& one) { return !one.artefacts.empty(); });
    game.Tap(c_paid);
    AwaitWindow(game, "RouletteRewardArtefactDialog");
    game.Tap("m_buttonOk_OnOk");
    game.See("T_ROULETTE_ARTEFACTS_ALL_WON");
    // The wheel still stands where the artefact was won, although its text has changed.
    EXPECT_EQ(SectorOnTop(game), 8);

    Rig(game, 10, [](const Reward& all) { return all.resources.size() == 5 && all.spells.size() == 2; });
    game.Tap(c_ten);
    AwaitWindow(game, "RouletteRewardX10Dialog");
    game.Wait(0.5s);
    game.Picture("spells");
    game.stage.tap({20, 400}); // beside the window, where the screen has room for that
    // On the narrow screen this point belongs to the window, which stays open. On the other it
    // lies outside, and the tap closes the window.
    EXPECT_EQ(game.Sees("RouletteRewardX10Dialog"), GetParam() == Driver::c_narrow);
    game.See("RouletteDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Roulette, ATicketPaysUntilItExpiresAndTooFewRubiesLeadToTheShop)
{
    const auto prepare = [](server::Turn& turn) {
        Paying(29)(turn);
        // The tickets run out after 600 and 900 seconds. One is spent below, and the skip of 901
        // seconds outlasts the other, whichever that is.
        turn.player.consumables = {{1, c_ticket, turn.now + 600}, {2, c_ticket, turn.now + 900}};
    };
    Driver game({.player = "grown", .prepare = prepare, .java = true, .screen = GetParam()});
    Open(game);
    EXPECT_EQ(game.Text("m_mineConsumablesAmount"), "2");
    game.Picture("tickets");
    Rig(game, 1, Resource(c_scroll, 1));
    game.Tap(c_paid);
    AwaitWindow(game, "RouletteRewardDialog");
    game.Wait(0.4s);
    game.Picture("scroll");
    AwaitEndOfSpin(game);
    EXPECT_EQ(game.Text("m_mineConsumablesAmount"), "1");

    game.Skip(901s);
    // Without a ticket the price is in rubies again. The player has 29, one too few, and winning a
    // scroll hasn't changed that.
    EXPECT_EQ(game.Text("m_spinPrice"), "30");
    game.Picture("too dear");
    game.Tap(c_paid);
    game.See("StarmoneyShop2");
    EXPECT_FALSE(game.Sees("RouletteDialog"));
    // A single call in the list: the tap that led to the shop sent nothing to the server.
    EXPECT_THAT(game.Sent("event_roulette_spin"), ElementsAre(HasSubstr(R"("useConsumable":1)")));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Roulette, ARefusedSpinCostsNothingAndLocksNothing)
{
    Driver game({.player = "grown", .prepare = Paying(320), .screen = GetParam()});
    Open(game);
    // Takes rubies away on the server after the window has opened with 320. The game still lets
    // the player tap ten spins, and it is the server that refuses them.
    game.OnServer(Holding({{c_rubies, 100}}));
    game.Tap(c_ten);
    AwaitEndOfSpin(game);
    game.See("T_ROULETTE_SPIN_FAILED");
    EXPECT_FALSE(game.Sees("RouletteRewardX10Dialog"));
    // Multiples of 40 degrees are the borders between sectors, while prizes stand 20 degrees
    // further on. At -320, for example, the mark is between sectors 7 and 8.
    EXPECT_NEAR(std::remainder(game.See("m_wheelPlaceholder", "wheel").rotation(), 40), 0, 2) << "on no prize";
    EXPECT_EQ(game.Text("m_mineRubiesAmount"), "100");
    game.Picture("refused");
    EXPECT_THAT(Imbalances(game), ElementsAre(HasSubstr("refused")));

    // A good spin afterwards shows that the refusal has left neither the buttons nor the wheel
    // locked.
    Rig(game, 1, Resource(c_gold, 5000));
    game.Tap(c_paid);
    AwaitWindow(game, "RouletteRewardDialog");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Wheel, StopsWhenTheAnswerIsLost)
{
    Driver game("grown", Paying(100));
    Open(game);
    Rig(game, 1, Resource(c_gold, 5000));
    // One call of this name goes unanswered. The wheel has nothing to stop on and keeps the window
    // locked, as the missing close button shows five seconds later.
    game.server.FailNext(server::Fault::Silence, 1, "event_roulette_spin");
    game.Tap(c_paid);
    game.Wait(5s);
    EXPECT_FALSE(game.Sees("RouletteDialog", c_close));
    game.server.Heal();
    game.LeaveFor(10min); // ends the session
    AwaitEndOfSpin(game);
    // Paid once: 100 - 30 = 70. The prize is gold, so it doesn't blur the count of rubies.
    EXPECT_EQ(game.Text("m_mineRubiesAmount"), "70");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Roulette, TellsTheTimeLeftInHoursAlsoBeyondADay)
{
    // Starts 30 hours before the end. Opening the window takes some seconds, so the timer has just
    // gone below 30:00:00; it must not split off a day.
    Driver game({.player = "grown",
                 .screen = GetParam(),
                 .time = server::CurrentEventInterval(Driver::Options().time).end - 30 * 3600});
    Open(game);
    EXPECT_THAT(game.Text("m_expireTimer"), testing::MatchesRegex("29:59:.."));
    game.Picture("hours");
}

TEST_P(Roulette, ClosesWithItsEventButNotBeforeThePrizeIsTold)
{
    const int64_t end = server::CurrentEventInterval(Driver::Options().time).end;
    // The first round has the info window open when the event ends, the second a turning wheel.
    for (const bool spins : {false, true})
    {
        const auto prepare = [](server::Turn& turn) {
            turn.player.resources.erase(340);
        }; // the season's points end too
        Driver game({.player = "grown", .prepare = prepare, .screen = GetParam(), .time = end - 600});
        Open(game);
        Rig(game, 1, Resource(c_food, 5000));
        // Opening and rigging have used up some of the 600 seconds, so the rest is measured here
        // and skipped but for two. The wait of three seconds after the tap then crosses the end.
        game.Skip(std::chrono::seconds(gc()->GetTimeLeft(end) - 2));
        game.Tap(spins ? c_free : "m_infoButton_OnInfo");
        game.Wait(3s);
        if (spins)
        {
            // The event is over, yet the prize is still told. The windows may close only after
            // that, within the next three seconds.
            EXPECT_EQ(game.Text("m_expireTimer"), "00:00:00");
            game.See("RouletteRewardDialog");
            game.Wait(3s);
        }
        // No window at all may be left, neither the roulette nor the one above it.
        EXPECT_FALSE(Dialogs().GetCurrentDialog());
        EXPECT_THAT(Imbalances(game), IsEmpty());
    }
}

TEST(Wheel, ASpinThatArrivesAfterTheEventIsPaidBack)
{
    const int64_t end = server::CurrentEventInterval(Driver::Options().time).end;
    Driver game({.player = "grown", .prepare = Paying(320), .time = end - 600});
    Open(game);
    // Moves the server alone past the end. The game's own clock still has minutes left, so it
    // offers the spin, and the server turns it down.
    game.server.MoveClock(600); // the game doesn't know yet
    game.Tap(c_ten);
    game.Skip(600s);
    game.Tap("m_infoButton_OnInfo"); // it has nothing to tell any more
    game.See("T_ROULETTE_SPIN_FAILED");
    game.SeeNo("RouletteDialog");
    EXPECT_FALSE(Dialogs().GetCurrentDialog());
    // Read from the player's record and not from the window, which is closed by now.
    EXPECT_EQ(game.Record().resources[c_rubies], 320);
    EXPECT_THAT(Imbalances(game), ElementsAre(HasSubstr("refused")));
}

TEST(Wheel, ATicketIsOneSpinAndComesBackWhenThatIsRefused)
{
    // A single ticket, still valid for ten minutes. The call below asks for ten spins with it,
    // past the window's buttons, and must be refused without using it up.
    Driver game("grown", [](server::Turn& turn) {
        Paying(1000)(turn);
        turn.player.consumables = {{1, c_ticket, turn.now + 600}};
    });
    Open(game);
    ::Roulette().SpinNTimes(10, rpc::RouletteManager::SpinType::ConsumableSpin);
    game.See("T_ROULETTE_SPIN_FAILED");
    EXPECT_EQ(game.Text("m_mineConsumablesAmount"), "1");

    game.OnServer([](server::Turn& turn) { CastleOf(turn).level = 1; }); // too low for the wheel
    // The message of the first refusal has to go first; otherwise the check after the tap would
    // find the old one.
    game.SeeNo("T_ROULETTE_SPIN_FAILED");
    game.Tap(c_paid);
    game.See("T_ROULETTE_SPIN_FAILED");
    EXPECT_EQ(game.Text("m_mineConsumablesAmount"), "1");
}

TEST(Wheel, ShowsUpToSixPrizesOfOneSpin)
{
    Driver game({.player = "grown", .prepare = Paying(1000), .screen = Driver::c_narrow});
    Open(game);
    // Each reward comes with the texts its tiles must show: 5000 is shortened to 5k and 1500 to
    // 1.5k. The second one fills six tiles, with three resources, two kinds of units and a spell.
    const std::pair<Reward, std::vector<std::string>> prizes[] = {
        {{.resources = {{c_gold, 5000}}, .units = {{1, 3}}}, {"5k", "x3"}},
        {{.resources = {{c_gold, 5000}, {c_food, 1500}, {c_scroll, 1}},
          .units = {{1, 3}, {2, 120}},
          .spells = {{1, 2}}},
         {"5k", "1.5k", "1", "x3", "x120", "x2"}}};
    for (const auto& [reward, amounts] : prizes)
    {
        // Puts a ready answer in place of the server's draw, since these mixtures are meant for
        // one spin. That is why the dice aren't rigged here.
        game.server.SetAnswer("event_roulette_spin", server::ToText(server::Object({{"reward", ToReward(reward)}})));
        game.Tap(c_paid);
        AwaitWindow(game, "RouletteRewardDialog");
        game.Wait(0.4s);
        std::vector<std::string> shown;
        for (size_t tile = 1; tile <= amounts.size(); ++tile)
            shown.push_back(game.Text("m_rewardItem" + std::to_string(tile)));
        // The tiles are numbered from 1, but their order is left open: what counts is that each
        // amount appears once.
        EXPECT_THAT(shown, testing::UnorderedElementsAreArray(amounts));
        game.Picture("tiles");
        AwaitEndOfSpin(game);
    }
}

TEST_P(Roulette, FiveKindsOfPrizesLeaveOutTheJackpotAndADoubleTapSpinsNoMore)
{
    Driver game({.player = "grown", .prepare = Paying(700), .screen = GetParam()});
    game.OnServer([](server::Turn& turn) { turn.game.world.jackpot = server::c_highestJackpot - 1; });
    Open(game);
    // With the jackpot, which is due on the first spin, this makes five kinds of prizes. The
    // summary leaves out the jackpot's line, as its own window has told it already.
    Rig(game, 10, [](const Reward& all) {
        return all.artefacts.size() == 1 && !all.resources.empty() && !all.units.empty() && !all.spells.empty();
    });
    game.Tap(c_ten);
    for (const char* window : {"RouletteRewardJackpotDialog", "RouletteRewardArtefactDialog"})
    {
        AwaitWindow(game, window);
        // The second tap may reach whatever comes up after the window has closed, so it must not
        // skip the next window or start a spin.
        game.DoubleTap(window, "m_buttonOk_OnOk");
    }
    game.See("RouletteRewardX10Dialog", "T_ROULETTE_ARTEFACT_LINE");
    game.Wait(0.5s);
    EXPECT_FALSE(game.Sees("T_ROULETTE_JACKPOT_LINE"));
    game.Picture("four of five");
    // The exact list also shows that the double taps haven't made a window's sound play again.
    EXPECT_THAT(SoundsSinceTheWheelStopped(),
                ElementsAre(HasSubstr("jackpot_loop"), HasSubstr("jackpot_loop"), HasSubstr("big_win"),
                            HasSubstr("ice_rock_win"), HasSubstr("x10_win")));
    game.DoubleTap("RouletteRewardX10Dialog", "m_okButton_OnOk");
    EXPECT_THAT(game.Sent("event_roulette_spin"), SizeIs(1));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(Wheel, ItsTypeCannotLeadToAnotherFile)
{
    Driver game("grown");
    Open(game);
    // The type becomes part of a file name. Its slashes and dots must arrive there as %2F and %2E,
    // so that "/../" stays a piece of the name and doesn't climb out of the folder.
    const_cast<RouletteEventTerms*>(::Roulette().GetTerms())->rouletteType = "/../RouletteInfoDialog_harvest";
    // Both complaints are announced before the tap that causes them.
    ExpectComplaint("RouletteInfoDialog_%2F%2E%2E%2F");
    ExpectComplaint("bad rsa data");
    game.Tap("m_infoButton_OnInfo");
    game.Step(2);
    // The info window couldn't be made, and the roulette stays the current one.
    EXPECT_TRUE(Dialogs().IsCurrent<RouletteDialog>());
}

TEST(Wheel, CountsSeveralFreeSpins)
{
    Driver game("grown", Paying(100));
    // The terms are changed in the game before the window opens and reads them. One spin is used
    // already, so 3 - 1 = 2 are left.
    const_cast<RouletteEventTerms*>(::Roulette().GetTerms())->freeSpinCount = 3;
    Open(game);
    EXPECT_EQ(game.Text("m_freeSpinTimerCounter"), "2");
    game.Picture("two left");
    game.Back();
    // Now all three are used. The window is opened anew and has to show the time until the next
    // ones instead of a count.
    game.OnServer([](server::Turn& turn) { turn.player.roulette.usedFreeSpins = 3; });
    Open(game);
    game.See("3 free spins in");
    game.Picture("none left");
}

TEST(Wheel, ShowsWhatOthersWin)
{
    Driver game("grown");
    RawPlayer other = game.AddPlayer("largest");
    // Sets the jackpot one short of its limit, so that a single paid spin by the other player
    // takes it.
    const auto win = [&] {
        game.OnServer([](server::Turn& turn) { turn.game.world.jackpot = server::c_highestJackpot - 1; });
        other.Call("event_roulette_spin", R"({"count":1,"isPayed":true})");
        game.Settle();
    };
    Open(game);
    game.See("T_ROULETTE_NO_WINNER");
    // Valid only as long as this window lives. After it has been reopened below, the counter is
    // looked up again.
    auto& counter = game.See<JackpotSummItem>();
    EXPECT_EQ(counter.GetValue(), 1000);
    win();
    // The counter first drops to 0 and then climbs to the new jackpot, which it has reached 8
    // seconds later.
    EXPECT_EQ(counter.GetValue(), 0);
    game.Wait(8s);
    EXPECT_EQ(counter.GetValue(), 1000);
    EXPECT_EQ(game.Text("m_labelLastWinnerPot"), "5 000");
    game.Picture("winner");

    // Of this one the window learns only by asking.
    game.Back();
    game.OnServer([](server::Turn& turn) {
        // Written straight into the server's world, without a spin by anyone, so no news of a win
        // goes out to the window.
        server::Set(turn.game.world.jackpotWinner, "jackpot", server::Json(2500));
        turn.game.world.jackpot = 1200;
    });
    Open(game);
    game.Wait(15s);
    EXPECT_EQ(game.Text("m_labelLastWinnerPot"), "2 500");
    EXPECT_EQ(game.See<JackpotSummItem>().GetValue(), 1200);
}

TEST(Wheel, GoesOnWhenTheWindowOfAPrizeIsDropped)
{
    Driver game("grown", Paying(100));
    Open(game);
    Rig(game, 1, [](const Reward& won) { return !won.artefacts.empty(); });
    auto& chest = dynamic_cast<RSX::LinkObject&>(*game.See<RouletteDialog>().GetElement("m_rsxArtifactChest"));
    game.Tap(c_paid);
    // The chest first has to leave its animation 0 for 1. Otherwise the loop below, which ends at
    // 0, would be over before it began.
    game.Until([&] { return chest.GetAnimationName() == chest.GetAnimationNameAt(1); });
    // A window is pushed and closed again in every step until the chest is back at its first
    // animation, so one is in the way at whatever step the prize's window is due. The spin must
    // end even though that window never shows.
    while (chest.GetAnimationName() != chest.GetAnimationNameAt(0) && !game.Sees("RouletteRewardArtefactDialog"))
    {
        auto* other = engine::make<CCBLayer>(); // it waits for its turn when the chest has opened
        Dialogs().PushDialog(other);
        game.Step();
        other->Close();
    }
    EXPECT_FALSE(game.Sees("RouletteRewardArtefactDialog"));
    AwaitEndOfSpin(game);
}

TEST(SpinStrategy, RunsUntilItIsToldAndEndsInTheSectorAtAnyFrameRate)
{
    // From 120 frames a second to one step of a whole minute, which is longer than any stop and
    // must still end in the sector.
    for (const float step : {1 / 120.0f, 1 / 30.0f, 0.6f, 60.0f})
    {
        SingleSpinStrategy wheel({});
        // The first and last angle of a sector, one of them at the end of the circle. The same
        // wheel serves all three, so Start must also work after a stop.
        for (const auto& sector : {std::pair(30, 42), {348, 360}, {0, 180}})
        {
            wheel.Start();
            // Until Stop is called the wheel has to keep its full speed, however long that takes.
            for (float time = 0; time < 8; time += step)
                wheel.Advance(step);
            EXPECT_EQ(wheel.GetPhase(), SingleSpinStrategy::FullSpeed);
            wheel.Stop(sector);
            // exchange hands back the progress of the step before and stores the present one, so
            // each step checks that the progress never falls.
            for (float progress = 0; wheel.GetPhase() != SingleSpinStrategy::Stopped; wheel.Advance(step))
                EXPECT_GE(wheel.GetSpinProgress(), std::exchange(progress, wheel.GetSpinProgress()));
            // The wheel must end at minus the middle of the sector, give or take a degree: -36 for
            // 30 to 42. The remainder drops the full turns.
            EXPECT_NEAR(std::remainder(wheel.GetAngle() + float(sector.first + sector.second) / 2, 360), 0, 1) << step;
            EXPECT_EQ(wheel.GetSpinProgress(), 1);
        }
    }
}
} // namespace
