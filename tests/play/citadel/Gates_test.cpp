#include "dialogs/vorlaith/citadel/CitadelDialog.h"
#include "dialogs/vorlaith/citadel/CitadelGates.h"
#include "dialogs/vorlaith/citadel/CitadelGatesOpen.h"
#include "game_logic/citadel/CitadelManager.h"
#include "tests/play/citadel/Citadel.h"
#include "tests/support/driver/JavaSide.h"

namespace
{
ON_BOTH_SCREENS(Gates);

TEST_P(Gates, OpenOnceAndAsOftenAsTheRunesLast)
{
    Driver game({.player = "grown", .prepare = Runes(310), .screen = GetParam()});
    game.TapBuilding(c_gate);
    game.Picture("gates");

    game.Tap("m_nodeGiftsList", "m_nodeForIcon");
    game.Picture("carousel");
    game.Back();

    game.DoubleTap("CitadelGates", "m_buttonOpen");
    game.See<CitadelGatesOpen>();
    game.Wait(0.6s);
    game.stage.shot("flight");
    game.Picture("one-gift");
    game.DoubleTap("CitadelGatesOpen", "m_buttonBuy");
    game.Until([&] { return game.Sent("citadel_openGate").size() == 2; });
    game.Tap("CitadelGatesOpen", "T_OK");
    game.SeeNo("CitadelGatesOpen");

    game.Tap("CitadelGates", "m_buttonOpen10");
    game.Until([&] { return game.Sees("CitadelGatesOpen", "T_OK"); });
    game.Picture("many-gifts");
    EXPECT_EQ(game.Sent("citadel_openGate"),
              (std::vector<std::string>{R"({"count":1})", R"({"count":1})", R"({"count":10})"}));
    game.Back();
    game.SeeNo("CitadelGatesOpen");
    game.Picture("poor");

    game.Tap("CitadelGates", "m_buttonOpen");
    game.Picture("no-runes");
    game.Back();
    game.SeeNo("CitadelMessage");
    EXPECT_FALSE(game.See<CitadelGates>().GatesOpening());
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST_P(Gates, RunesAreSoldInTheLastDays)
{
    Driver game({.player = "grown", .prepare = Runes(0), .java = true, .screen = GetParam()});
    const CitadelBillingInfo& offer = Citadel().GetBillingInfo();
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(offer.availableFrom) + 1));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Picture("no-runes");
    game.Tap("T_BUY");
    game.Picture("sale");

    JavaSide::Set("answer.purchase", "cancel");
    game.Tap("CitadelRunesSaleDialog", "m_buttonLooser");
    game.Until([&] { return dynamic_cast<engine::ControlButton&>(game.See("m_buttonLooser")).isEnabled(); });
    JavaSide::Set("answer.purchase", "buy");
    game.DoubleTap("CitadelRunesSaleDialog", "m_buttonWinner");
    game.See("ThanksDialog", "+300");
    game.Back();
    game.SeeNo("CitadelRunesSaleDialog");
    EXPECT_EQ(game.Record().payments, 1);
    EXPECT_EQ(game.Record().resources[c_citadelRunes], 300);
    game.See("CitadelGates", "300");
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(GateGifts, ArePiecesOfAPuzzleOnlyUntilItIsWhole)
{
    constexpr int c_puzzle = 74;
    Driver game("largest");
    game.TapBuilding(c_gate);
    const auto count = [&] { return game.See("CitadelGates", "m_nodeGiftsList").children().size(); };
    const size_t whole = count();
    game.Back();
    game.Give({{c_puzzle, -1}});
    game.TapBuilding(c_gate);
    EXPECT_EQ(count(), whole + 1);
}

TEST(GatesTroubles, TheEventEndsWhileRunesAreBought)
{
    Driver game({.player = "grown", .prepare = Runes(0), .java = true});
    CitadelManager& citadel = Citadel();
    game.Skip(Driver::Seconds(citadel.GetTimeLeft() - 60));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Tap("T_BUY");
    game.See("CitadelRunesSaleDialog");
    game.Skip(Driver::Seconds(citadel.GetTimeLeft() - 1));
    JavaSide::Set("answer.purchase", "buy");
    game.Tap("CitadelRunesSaleDialog", "m_buttonLooser");
    game.Until([&] { return gc()->GetGameInfo().GetResource(c_citadelRunes) == 100; });
    game.SeeNo("CitadelDialog");
    game.SeeNo("CitadelRunesSaleDialog");
    EXPECT_EQ(game.Record().payments, 1);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(GatesTroubles, ARefusalOrABrokenLineKeepsNobodyLocked)
{
    Driver game("grown", Runes(110));
    game.TapBuilding(c_gate);
    game.OnServer(Runes(0)); // the game doesn't know yet
    game.Tap("CitadelGates", "m_buttonOpen");
    game.See("T_CITADEL_STAYS_SHUT");
    game.Picture("refused");
    EXPECT_THAT(Imbalances(game), testing::ElementsAre(HasSubstr("refused")));
    game.Give({{c_citadelRunes, 110}});

    game.server.FailNext(server::Fault::ConnectionRefused);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Wait(2s);
    game.Picture("waiting");
    game.Back();
    EXPECT_TRUE(game.Sees("CitadelGates")) << "it opens";
    game.Wait(45s);
    game.See("DisconnectedDialog");
    EXPECT_TRUE(game.See("CitadelGates", "m_buttonOpen").isRunning());
    game.Picture("given-up");
}

TEST(GatesTroubles, TheEventEndsWhileTheyOpen)
{
    Driver game("grown", Runes(110));
    game.Skip(Driver::Seconds(Citadel().GetTimeLeft() - 90));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.See<CitadelGatesOpen>();
    game.Skip(100s);
    game.SeeNo("CitadelDialog");
    game.Picture("ended");
    game.Tap("CitadelGatesOpen", "T_OK");
    game.SeeNo("CitadelGatesOpen");
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.TapBuilding(c_gate);
    game.Wait(3s);
    game.Picture("closed");
    game.Tap("T_OK");
    game.SeeNo("CitadelGatesClosed");
}

TEST(GatesTroubles, TheWindowClosesWhileTheyAreOpenedAgain)
{
    Driver game("grown", Runes(110));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Tap("CitadelGatesOpen", "m_buttonBuy");
    game.See<CitadelDialog>().Close(); // as at the end of the event
    game.SeeNo("CitadelGatesOpen");
    EXPECT_THAT(game.Sent("citadel_openGate"), SizeIs(1));
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(GatesTroubles, TheRunesOnlyLastForOne)
{
    Driver game("grown", Runes(25));
    game.TapBuilding(c_gate);
    game.Tap("CitadelGates", "m_buttonOpen");
    game.Tap("CitadelGatesOpen", "m_buttonBuy");
    game.See("CitadelMessage", "T_ERROR_NOT_ENOUGH_RUNE");
    game.SeeNo("CitadelGatesOpen");
    game.Back();
    game.SeeNo("CitadelMessage");
    EXPECT_FALSE(game.See<CitadelGates>().GatesOpening());
    game.Picture("at-rest");
}

TEST(GatesTroubles, AFrameHoldsThemTogetherOnAVeryWideScreen)
{
    Driver game({.player = "largest", .screen = {1706, 768}});
    game.TapBuilding(c_gate);
    game.Picture("gates");
    const engine::Rect frame = screen::BoxOf(game.See("m_spriteFrame"));
    for (const char* part : {"m_nodeTokensGroup", "m_nodeBattle", "m_nodeTimer", "m_closeButton"})
    {
        const engine::Rect box = screen::BoxOf(game.See(part));
        EXPECT_TRUE(frame.minX() <= box.minX() && box.maxX() <= frame.maxX()) << part;
    }
    game.stage.down({60, 400}); // beside it
    game.stage.up();
    game.SeeNo("CitadelDialog");
}
} // namespace
