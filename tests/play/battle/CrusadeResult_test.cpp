// What the HUD and the result's window do in a crusade.

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Fight.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "game_logic/mail/BattleMessage.h"
#include "network/GameProtocol.h"
#include "promo_actions/PromoActionsManager.h"
#include "tests/support/Holdings.h"
#include "utils/JsonHelperWrite.h"

#include <ranges>

using namespace fight;

namespace
{
constexpr int c_rations = 328;
constexpr int c_doubloons = 330;
constexpr CrusadeManager::Slots c_army = {0, 0, c_fighter, c_archer};

Driver::Options Crusader()
{
    const auto prepare = [](server::Turn& turn) {
        turn.player.resources[c_rations] = 100;
        turn.player.resources[c_doubloons] = 0;
    };
    return {.player = "grown", .prepare = prepare, .java = true};
}

Battlefield Attack(Driver& game, int island)
{
    Voyage().StoreCrusadePacks(island, c_army);
    EXPECT_TRUE(Voyage().StartBattle(island, c_army));
    game.Settle();
    game.Wait(1s);
    return Battlefield(game);
}

/// So many of each kind.
void SendIn(Battlefield& field, server::Cell near, int count)
{
    const server::Cell cell = field.OpenCell(near);
    for (; count > 0; --count)
        for (const int typeId : {c_fighter, c_archer})
            field.Layer().DoDeployUnit({float(cell.x), float(cell.y)}, typeId, 0);
}

/// Sends in the army, and ends the battle with its first star.
void WinAStar(Driver& game, Battlefield& field)
{
    SendIn(field, field.Centre(), 8);
    const auto isHalfDone = [&] {
        return std::ranges::any_of(std::views::iota(50, 100),
                                   [&](int percent) { return game.Sees(std::to_string(percent) + "%"); });
    };
    game.Until(isHalfDone, 120s);
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra1");
    game.Until([&] { return game.Sees("T_UNDERSTAND") || game.Sees("T_ACCEPT_BATTLE"); });
    if (!game.Sees("T_UNDERSTAND")) // told once for each island
        return;
    game.Picture("hint");
    game.Tap("T_UNDERSTAND");
}

int64_t Setting(const char* key)
{
    int64_t value = -1;
    Crusade::GetIntUserSetting(key, value);
    return value;
}
} // namespace

TEST(CrusadeResult, CountsOnlyWhenAccepted)
{
    Driver game(Crusader());
    for (const bool accepts : {false, true})
    {
        Battlefield field = Attack(game, 1);
        WinAStar(game, field);
        game.See("FinishBattleDialog", "T_ACCEPT_BATTLE");
        game.Picture("choice");
        game.Tap(accepts ? "T_ACCEPT_BATTLE" : "T_REJECT_BATTLE");
        EXPECT_EQ(game.Sent("crusade_battleCommit").size(), size_t(accepts));
        EXPECT_EQ(game.Record().resources.at(c_doubloons) > 0, accepts);
        game.SeeNo("BattleGuiLayer");
        game.Wait(3s);
    }
    EXPECT_EQ(JsonHelperWrite::GetArraySize(Crusade::GetJsonUserSetting("tutor_FoodWastedOnWin_mapIds")), 1u);

    Battlefield field = Attack(game, 1);
    SendIn(field, field.Centre(), 8);
    field.FightToTheEnd();
    game.See("FinishBattleDialog", "T_OK_GOOD");
    game.Picture("all-stars");
    EXPECT_FALSE(game.Sees("T_ACCEPT_BATTLE"));
    EXPECT_EQ(game.Sent("crusade_battleCommit").size(), 2u);
}

TEST(CrusadeResult, ThatWasNotHeardIsToldOnceAtTheNextStart)
{
    for (const server::Fault fault :
         {server::Fault::ConnectionRefused, server::Fault::Silence, server::Fault::CutAnswer})
    {
        const TemporaryFolder device;
        Driver::Options options = Crusader();
        options.device = device.path();
        {
            Driver game(options);
            Battlefield field = Attack(game, 1);
            WinAStar(game, field);
            game.server.FailNext(fault);
            game.Tap("T_ACCEPT_BATTLE");
        }
        options.prepare = nullptr;
        options.start = false;
        Driver game(options);
        game.Start();
        const Heard refused(gc()->GetProtocol()->GetRefusedSignal());
        game.ComeHome();
        EXPECT_EQ(refused.count, 0);
        EXPECT_THAT(Imbalances(game), IsEmpty());
        const server::Player player = game.Record();
        EXPECT_EQ(player.crusade.missions.at("1").stars, 2);
        EXPECT_EQ(Voyage().GetAllStars(), 2);
        EXPECT_EQ(player.resources.at(c_doubloons), 25);
        EXPECT_EQ(gc()->GetGameInfo().GetResource(c_doubloons), 25);
    }
}

TEST(CrusadeResult, ALineCutAtTheEndLeadsHomeAndLosesNothing)
{
    using enum server::Fault;
    for (const auto& [fault, goesOn] :
         {std::pair(ConnectionRefused, true), std::pair(ConnectionRefused, false), std::pair(CutAnswer, false)})
    {
        const TemporaryFolder device;
        Driver::Options options = Crusader();
        options.device = device.path();
        const auto check = [](Driver& game) {
            EXPECT_EQ(game.Record().crusade.missions.at("1").stars, 3);
            EXPECT_EQ(Voyage().GetAllStars(), 3);
            EXPECT_TRUE(Voyage().GetBestBattle("1"));
            EXPECT_THAT(Imbalances(game), IsEmpty());
        };
        {
            Driver game(options);
            Battlefield field = Attack(game, 1);
            SendIn(field, field.Centre(), 8);
            game.Wait(1s);
            game.server.FailNext(fault, 1000);
            field.FightToTheEnd();
            game.See("FinishBattleDialog", "T_OK_GOOD");
            if (goesOn)
            {
                game.Tap("T_OK_GOOD");
                game.See("DisconnectedDialog", "M_NETWORK_ERROR");
                game.Picture("cut");
                game.server.Heal();
                game.Tap("DisconnectedDialog", "T_OK");
                game.ComeHome();
                check(game);
            }
        }
        options.prepare = nullptr;
        Driver game(options);
        check(game);
    }
}

TEST(CrusadeResult, ALineCutAtTheEndIsMendedWhileThePlayerIsAway)
{
    Driver game(Crusader());
    const Heard refused(gc()->GetProtocol()->GetRefusedSignal());
    Battlefield field = Attack(game, 1);
    SendIn(field, field.Centre(), 8);
    game.Wait(1s);
    game.server.FailNext(server::Fault::ConnectionRefused);
    field.FightToTheEnd();
    game.Until([&] { return game.Sees("DisconnectedDialog"); });
    game.server.Heal();
    game.LeaveFor(10min);
    game.SeeNo("DisconnectedDialog");
    game.Settle();
    EXPECT_TRUE(Voyage().GetBestBattle("1"));
    game.Tap("T_OK_GOOD");
    game.SeeNo("BattleGuiLayer");
    game.Wait(3s);
    game.SeeNo("DisconnectedDialog");
    EXPECT_EQ(game.Record().crusade.missions.at("1").stars, 3);
    EXPECT_EQ(Voyage().GetAllStars(), 3);
    EXPECT_EQ(refused.count, 0);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeResult, OfAnAttemptThatWasNotHeardOutlastsTheNextOne)
{
    Driver game(Crusader());
    Battlefield first = Attack(game, 5);
    SendIn(first, {2, 2}, 2);
    game.Wait(2s);
    game.server.FailNext(server::Fault::CutAnswer, 1000, "battle_finish");
    game.Tap("m_stopControl");
    game.Tap("T_CRUSADE_TRY_AGAIN");
    game.Wait(1s);
    Battlefield second(game);
    SendIn(second, {2, 2}, 2);
    game.Wait(45s); // the game gives it up
    game.server.Heal();
    game.Tap("m_stopControl");
    game.Tap("m_buttonExtra1");
    game.SeeNo("BattleGuiLayer");
    game.Wait(3s);
    ASSERT_TRUE(Scenes().CrusadeToHome(nullptr));
    game.ComeHome();
    EXPECT_EQ(game.Sent("battle_finish").size(), 3u);
    EXPECT_EQ(Voyage().GetMessages().size(), 2u);
    EXPECT_THAT(Imbalances(game), IsEmpty());
}

TEST(CrusadeResult, ARefusedWayCanBeTakenAgain)
{
    Driver game(Crusader());
    Battlefield field = Attack(game, 5);
    SendIn(field, {2, 2}, 1);
    game.Tap("m_stopControl");
    Scenes().StartTransition(); // the player is on his way elsewhere
    game.Tap("m_buttonExtra1");
    game.See("FinishBattleDialog", "T_OK");
    game.Tap("FinishBattleDialog", "m_button");
    game.See("FinishBattleDialog", "T_OK");
    Scenes().EndTransition();
    game.Tap("FinishBattleDialog", "m_button");
    game.SeeNo("BattleGuiLayer");
    game.Wait(3s);

    Attack(game, 5);
    game.Tap("m_stopControl");
    Scenes().StartTransition();
    game.Tap("m_buttonExtra1");
    game.Wait(1s);
    Scenes().EndTransition();
    game.SeeNo("BattleGuiLayer");
}

TEST(CrusadeResult, IsAcceptedForThePlayerWhenTheEventEnds)
{
    Driver game(Crusader());
    game.Skip(Driver::Seconds(gc()->GetTimeLeft(PromoCalendar().GetCurrentEvent("crusade")->end) - 200));
    Battlefield field = Attack(game, 1);
    WinAStar(game, field);
    game.See("FinishBattleDialog", "T_ACCEPT_BATTLE");
    EXPECT_FALSE(game.Sees("T_SHARE_REPLAY"));
    game.Skip(200s);
    game.See("T_CRUSADE_LAST_COMMIT");
    game.Picture("over");
    EXPECT_EQ(game.Sent("crusade_battleCommit").size(), 1u);
    EXPECT_FALSE(game.Sees("T_ACCEPT_BATTLE"));
    game.Back();
    game.See("DisconnectedDialog", "T_CRUSADE_IS_ENDED");
}

TEST(CrusadeResult, ARefusedRetryEndsAsUsualAndLossesAreCounted)
{
    Driver game(Crusader());
    const auto loseAndRetry = [&](Battlefield& field) {
        SendIn(field, {2, 2}, 1);
        game.Tap("m_stopControl");
        game.Tap("T_CRUSADE_TRY_AGAIN");
    };
    Battlefield first = Attack(game, 5);
    game.Tap("m_stopControl");
    game.See("T_CRUSADE_TRY_AGAIN");
    game.Wait(1s);
    game.Picture("extra-buttons");
    game.stage.tap({900, 50});
    game.SeeNo("T_CRUSADE_TRY_AGAIN");

    loseAndRetry(first);
    game.Wait(1s);
    Battlefield second(game);
    EXPECT_NE(second.Battle().GetInfo().battleId, first.Battle().GetInfo().battleId);
    EXPECT_EQ(Setting("tutor_lose_streak_amount"), -1) << "no result was shown";

    for (int losses = 1; losses <= 3; ++losses)
    {
        Battlefield field = losses == 1 ? second : Attack(game, 5);
        game.OnServer([](server::Turn& turn) { turn.player.resources[c_rations] = 0; });
        loseAndRetry(field);
        game.See("FinishBattleDialog", "T_OK");
        EXPECT_EQ(Setting("tutor_lose_streak_amount"), losses);
        bool hint = false;
        Crusade::GetBoolUserSetting("tutor_silver_slot", hint);
        EXPECT_EQ(hint, losses == 3);
        game.Give({{c_rations, 30}});
    }
    game.Picture("lost");
}

TEST(CrusadeResult, AReportCanBeAcceptedLater)
{
    Driver game(Crusader());
    Battlefield field = Attack(game, 1);
    WinAStar(game, field);
    game.See("FinishBattleDialog", "T_ACCEPT_BATTLE");
    Scenes().TransitToHome(false, false, true);
    game.ComeHome();

    for (const bool accepts : {false, true})
    {
        FinishBattleDialog* dialog = FinishBattleDialog::Show();
        ASSERT_TRUE(dialog);
        dialog->SetMessage(*Voyage().GetMessages().at(0));
        EXPECT_FALSE(FinishBattleDialog::Show());
        game.See("FinishBattleDialog", "Gull Rock");
        game.Picture("report");
        game.Tap("FinishBattleDialog", accepts ? "T_ACCEPT_BATTLE" : "T_REJECT_BATTLE");
        game.SeeNo("FinishBattleDialog");
        EXPECT_EQ(game.IsHome(), !accepts);
        EXPECT_EQ(game.Sent("crusade_battleCommit").size(), size_t(accepts));
    }
    game.Wait(3s);
    EXPECT_EQ(game.Record().crusade.missions.at("1").stars, 2);
    EXPECT_THAT(Imbalances(game), IsEmpty());

    FinishBattleDialog::Show()->SetMessage(*Voyage().GetMessages().at(0));
    game.Tap("FinishBattleDialog", "T_OK");
    game.SeeNo("FinishBattleDialog");
    EXPECT_EQ(game.Sent("crusade_battleCommit").size(), 1u);
}
