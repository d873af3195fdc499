// The windows around the crusade's sea.

#include "Crusade/windows/CrusadeLogDialog.h"
#include "Crusade/windows/CrusadeRewardDialog.h"
#include "Crusade/windows/CrusadeShopDialog.h"
#include "Crusade/windows/CrusadeStub.h"
#include "Crusade/windows/CrusadeTourneyDialog.h"
#include "Raid.h"
#include "game_logic/mail/MessageData.h"
#include "promo_actions/PromoActionsManager.h"
#include "script/ScriptDialog.h"

using namespace raid;

TEST(CrusadeWindows, TheShopSellsOneBarrelAfterAnother)
{
    Driver game("grown", Sailor());
    const int64_t rations = game.Record().resources.at(c_rations);
    ASSERT_TRUE(CrusadeShopDialog::Show());
    game.Picture("free");
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    game.Wait(500ms);
    game.Picture("opening");
    game.Wait(2s);
    game.Picture("paid");
    EXPECT_EQ(game.Record().resources.at(c_rations), rations + 10);
    // The free barrel held 10 and this one holds 25, hence 35 in sum. The second tap of the pair
    // must not buy again, so the free barrel and two double taps make 3 requests.
    game.DoubleTap("CrusadeShopDialog", "m_button_Left");
    game.Wait(3s);
    EXPECT_EQ(game.Record().resources.at(c_rations), rations + 35);
    game.DoubleTap("CrusadeShopDialog", "m_button_Left"); // the second tap has hurried the barrel, so none opens now
    game.Wait(3s);
    EXPECT_EQ(game.Sent("crusade_buy").size(), 3u);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    game.Skip(24h);
    game.See("T_CRUSADE_FREE");
    game.Tap("CrusadeShopDialog", "m_button_OnClose");
    game.SeeNo("CrusadeShopDialog");
}

TEST(CrusadeWindows, WhoGoesOnTappingAfterTheFreeBarrelPaysNothing)
{
    // Ten taps with these pauses span one to four and a half seconds. The button must not buy
    // until the tapping has rested, as the barrel after the free one costs money.
    for (const auto pause : {100ms, 250ms, 450ms})
    {
        Driver game("grown", Sailor());
        ASSERT_TRUE(CrusadeShopDialog::Show());
        game.See("T_CRUSADE_FREE");
        game.Wait(1s);
        // Kept as a point, so the taps hit the same spot whatever the button shows meanwhile.
        const engine::Vec2 button = Stage::middleOf(game.See("CrusadeShopDialog", "m_button_Left"));
        for (int tap = 0; tap < 10; ++tap)
        {
            game.stage.tap(button);
            game.Wait(pause);
        }
        game.Picture("resting");
        EXPECT_EQ(game.Sent("crusade_buy").size(), 1u);
        game.Wait(1s);
        game.Tap("CrusadeShopDialog", "m_button_Left");
        EXPECT_EQ(game.Sent("crusade_buy").size(), 2u);
    }
}

TEST(CrusadeWindows, TheShopTellsOfTheFreeBarrelAndTakesARefusedOneBack)
{
    Driver game("grown", [](server::Turn& turn) {
        Sailor()(turn);
        server::Set(turn.player.settings, "crusadeTutor", server::ToJson(0xFFFFF & ~Crusade::FreeResource));
        // A known stock, to be found again on the screen once the refused barrel is taken back.
        turn.player.resources[c_rations] = 77;
    });
    ASSERT_TRUE(CrusadeShopDialog::Show());
    game.See("CrusadeAdviserDialog", "T_CRUSADE_TUTOR_FREE_RESOURCE");
    game.Picture("hint");
    game.Back();
    game.SeeNo("CrusadeAdviserDialog");
    EXPECT_TRUE(Crusade::IsTutorStepCompleted(Crusade::FreeResource));

    // The server now holds the free barrel as taken, while the window still offers it. The tap is
    // refused, the stock must return to 77 and the next barrel, x25, must be on offer.
    game.OnServer([](server::Turn& turn) { turn.player.crusade.purchases[1] = 1; }); // on another device
    game.Tap("CrusadeShopDialog", "T_CRUSADE_FREE");
    game.Wait(3s);
    game.See("CrusadeShopDialog", "77");
    game.See("CrusadeShopDialog", "x25");
}

TEST(CrusadeWindows, TheTournamentHasAPageForEachClan)
{
    Driver game("grown", [](server::Turn& turn) {
        Sailor()(turn);
        turn.game.world.AllianceOf(turn.player)->members[turn.player.id].skulls = 100;
    });
    ASSERT_TRUE(CrusadeTourneyDialog::Show());
    game.Settle();
    game.Picture("ranking");
    game.Tap("CrusadeTourneyDialog", "Owls");
    game.Wait(1s);
    // The explanation is shown as long as the finger is down, so touch and release are sent apart.
    game.stage.down(Stage::middleOf(game.See("CrusadeTourneyDialog", "+50%")));
    game.See("CrusadeTextPopup");
    game.Picture("bonus");
    game.stage.up();
    game.SeeNo("CrusadeTextPopup");
    game.Tap("m_button_OnBack");
    game.Back();

    // Builds one row of the server's answer; clan(2) has place 2, allianceId 2 and the title Clan
    // 2.
    const auto clan = [](int place) {
        const std::string number = std::to_string(place);
        return R"({"place":)" + number + R"(,"allianceId":)" + number + R"(,"title":"Clan )" + number +
               R"(","skulls":9,"members":20})";
    };
    // The first row stands without a comma, and rows 2 to 60 each bring their own in front, which
    // keeps the JSON array valid. The player's clan is put at 40, far from the top.
    std::string places = clan(1);
    for (int place = 2; place <= 60; ++place)
        places += "," + clan(place);
    game.server.SetAnswer("crusade_getTop", R"({"places":[)" + places + R"(],"myPlace":)" + clan(40) + "}");
    game.Skip(61s); // only then it is asked for again
    ASSERT_TRUE(CrusadeTourneyDialog::Show());
    // Search brings the player's place, 40, into view, so its neighbour 39 can be tapped. Coming
    // back from a clan's page must keep the list there, not at its top.
    game.Tap("m_button_OnSearch");
    game.Tap("CrusadeTourneyDialog", "Clan 39");
    game.Wait(1s);
    game.Tap("m_button_OnBack");
    game.Wait(1s);
    game.Picture("back");
    game.Tap("CrusadeTourneyDialog", "Clan 39");
    game.Wait(1s);
    game.Back(); // does the same
    game.Wait(1s);
    EXPECT_TRUE(game.Sees("Clan 39") && game.Sees("Clan 40"));
    game.Tap("CrusadeTourneyDialog", "Clan 39");
    game.Wait(1s);
    game.Tap("CrusadeTourneyDialog", "m_button_OnClose");
    game.SeeNo("CrusadeTourneyDialog");
}

TEST(CrusadeWindows, WhoBringsNoSkullsIsPromisedNoPrize)
{
    Driver game(Voyager([](server::Turn& turn) {
        Sailor()(turn);
        // The others bring 40 skulls and the player none, so the clan has earned something while
        // his own prize must read 0, both during the crusade and in the result.
        for (auto& [userId, member] : turn.game.world.AllianceOf(turn.player)->members)
            member.skulls = userId == turn.player.id ? 0 : 40;
    }));
    const auto seeOwnPrize = [&](const char* picture) {
        game.Tap("CrusadeTourneyDialog", "Owls");
        game.Wait(1s);
        game.ScrollTo("CrusadeTourneyDialog", game.Record().caption);
        game.Picture(picture);
        EXPECT_EQ(game.Text(game.Record().caption, "m_labelRewardAmount"), "0");
    };
    ASSERT_TRUE(CrusadeTourneyDialog::Show());
    seeOwnPrize("running");
    game.Tap("CrusadeTourneyDialog", "m_button_OnClose");

    // Five seconds past the end the port opens the result instead of the sea.
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(PromoCalendar().GetCurrentEvent("crusade")->end) + 5));
    TapPort(game);
    game.See("CrusadeTourneyDialog", "T_CRUSADE_TOURNEY_RESULT");
    seeOwnPrize("result");
}

TEST(CrusadeWindows, TheDaysTaskIsCollectedOnce)
{
    Driver game("grown", [](server::Turn& turn) { Sailor()(turn); });
    ScriptDialog::ShowDialog("Dialogs/Crusade/CrusadeDailyQuestDialog.rsa", "CrusadeDailyQuestDialog");
    game.Picture("open");
    // Six stars finish the task on the server; the client must ask for the info before it can
    // offer the reward.
    game.OnServer([](server::Turn& turn) { turn.player.crusade.todayStars = 6; });
    Voyage().RequestCrusadeInfo();
    game.Tap("T_COLLECT");
    game.See("T_CRUSADE_QUEST_DONE");
    game.Picture("collected");
    EXPECT_EQ(game.Sent("crusade_dailyQuestFarm").size(), 1u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeWindows, AStubAndALetterStandAtTheEnds)
{
    Driver game("grown", Sailor());
    // Filled in by hand, as the server has not sent this letter. It is closed with Back, so its
    // reward is not collected.
    CrusadeRewardMessageData message;
    message.id = "none";
    message.place = 2;
    message.rewardIcon = 2;
    message.rewardAmount = 180;
    ASSERT_TRUE(CrusadeRewardDialog::Show(message));
    game.Picture("letter");
    game.Back();
    ASSERT_TRUE(CrusadeLogDialog::ShowDialog(""));
    game.Picture("empty-journal");
}
