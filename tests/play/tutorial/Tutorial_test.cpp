/*
 * Plays the tutorial through the game's windows, with a Pupil doing what it asks for. Follow takes
 * a condition and stops where that turns true; a condition that stays false lets the lessons run
 * to their end while the callback looks on or interferes. The tests disturb the way: a kill, stray
 * touches, a refused or lost battle, a vanished army. Those that play to the end check the final
 * progress, most of them through ExpectGraduate.
 */
#include "engine/scene/Director.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "haxe/BattleResult.h"
#include "network/GameProtocol.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Pupil.h"

#include <gmock/gmock.h>

#include <set>

namespace
{
void ExpectGraduate(Driver& game)
{
    constexpr int c_tower = 10;
    game.Skip(5s);
    const server::Player player = game.Record();
    EXPECT_EQ(player.tutorProgress, tutor::c_lastStep);
    // The count is exact: a lesson played twice that builds a second tower fails just as one that
    // builds none.
    EXPECT_EQ(std::ranges::count(player.buildings, c_tower, &server::Building::typeId), 1);
    EXPECT_TRUE(player.missions.contains("1"));
    EXPECT_THAT(Imbalances(game), testing::IsEmpty());

    // Nothing stays locked.
    game.TapBuilding(c_tower);
    game.See("T_UPGRADE");
    game.Tap("m_button_OnArmy");
    game.Tap("ArmyControlDialog", "m_button_OnClose");
    game.Tap("m_buttonSettings");
    game.See("Settings2Dialog");
}
} // namespace

TEST(MainRoad, FromTheConsentToTheEndOfTheTutorial)
{
    Driver game({.player = "", .start = false, .java = true});
    game.Start();
    game.Tap("GdprDialog", "m_buttonAccept");
    game.ComeHome();
    // The comma takes the picture and then yields false, so no lesson stops the pupil.
    Pupil(game).Follow([&] { return game.Picture("lesson"), false; });
    ExpectGraduate(game);
}

TEST(Tutorial, GoesOnWhereverTheGameWasKilled)
{
    // Declared outside the loop: each new Driver gets the same folder, so what the game has stored
    // there outlasts the kill.
    const TemporaryFolder device;
    std::set<std::pair<int, int>> killedAt; // the server's progress, and the requests since it changed
    for (;;)
    {
        Driver game({.player = "new", .java = true, .device = device.path()});
        std::pair place(-1, 0);
        Pupil(game).Follow([&] {
            const int progress = game.Record().tutorProgress;
            // If the progress reads 3, 3, 3, 4, the places are (3,0), (3,1), (3,2) and (4,0). The
            // start value of -1 makes the first request of a round count from 0.
            place = {progress, progress == place.first ? place.second + 1 : 0};
            // True only for a place where no earlier round has stopped. The Driver then goes out
            // of scope at the end of the loop body, and that is the kill.
            return killedAt.insert(place).second;
        });
        if (!tutor::Enabled())
        {
            // Without this a tutorial that ended after a stop or two would pass as well.
            EXPECT_GT(killedAt.size(), 15u);
            return ExpectGraduate(game);
        }
    }
}

TEST(Tutorial, TouchesBesideTheArrowChangeNothing)
{
    Driver game({.player = "new", .java = true, .screen = Driver::c_narrow});
    Pupil pupil(game);
    pupil.Follow([&] {
        if (!game.IsHome())
            return false; // in a battle all the ground is meant
        const engine::Vec2 meant = pupil.FindRequest()->place;
        const server::Player before = game.Record();
        // A point is left out only if it is near in both directions: 300 across and 0 down is
        // tapped, 200 across and 300 down is not.
        for (float x = 40; x < Driver::c_narrow.width; x += 118)
            for (float y = 30; y < Driver::c_narrow.height; y += 100)
                if (std::abs(x - meant.x) > 260 || std::abs(y - meant.y) > 380)
                    game.stage.tap({x, y});
        for (const char* noButton : {"PromoActionsButton", "hint_bubble.png"}) // the locks don't reach them
            if (game.Sees(noButton))
                game.stage.tap(game.See(noButton));
        game.Back();
        game.Wait(1s);
        game.Picture("beside");
        const server::Player after = game.Record();
        EXPECT_EQ(after.resources, before.resources);
        EXPECT_EQ(after.buildings.size(), before.buildings.size());
        if (game.Sees("T_TUTOR_THANKS")) // the next adviser's button will stand there
        {
            // The second touch must not answer the next adviser too; his words still have to stand
            // afterwards.
            game.DoubleTap("", "T_TUTOR_THANKS", 4);
            game.See("T_TUTOR_GOODBYE");
        }
        return false;
    });
    ExpectGraduate(game);
}

TEST(Tutorial, TriesARefusedBattleAgainAndTellsOfErrorsMeanwhile)
{
    Driver game("new");
    Pupil(game).Follow([&] { return game.Sees("T_TUTOR_TO_ARMS"); });
    // Set before the tap, since the tap sends the request that this answers.
    game.server.SetAnswer("battle_defenseConfig", R"({"error":"BATTLE_NOT_FOUND"})");
    game.Tap("T_TUTOR_TO_ARMS");
    // The second request is the proof of the new try.
    game.Until([&] { return game.Sent("battle_defenseConfig").size() == 2; });
    gc()->GetProtocol()->BreakProtocol();
    game.See("DisconnectedDialog");
}

TEST(Tutorial, OffersALostMissionAgain)
{
    Driver game({.player = "new", .java = true});
    Pupil pupil(game);
    pupil.Follow([&] { return !game.Sent("battle_startMission").empty(); });
    Battlefield field(game);
    game.stage.tap(pupil.FindRequest()->place); // one fighter, and then he only watches
    field.FightToTheEnd();
    // An assertion that ends the test, as all that follows needs a lost battle.
    ASSERT_FALSE(field.Battle().GetResult().victory);

    pupil.Follow([&] { return game.IsHome(); });
    game.Picture("again");
    EXPECT_TRUE(tutor::Enabled());
    pupil.Follow();
    EXPECT_EQ(game.Sent("battle_startMission").size(), 2u);
    ExpectGraduate(game);
}

TEST(Tutorial, EndsAlthoughTheArmyIsGone)
{
    Driver game({.player = "new", .java = true});
    Pupil pupil(game);
    pupil.Follow([&] { return game.Sees("T_TUTOR_ATTACK"); });
    game.Settle();
    // The army goes on the server alone, hence the reload below.
    game.OnServer([](server::Turn& turn) { turn.player.armies = {}; });
    game.LeaveFor(1s); // it loads anew
    for (int attempt = 0; attempt < 2; ++attempt)
    {
        pupil.Follow([&] { return game.Sees("T_TUTOR_DEPLOY"); });
        Battlefield(game).FightToTheEnd();
        game.See("FinishBattleDialog");
    }
    pupil.Follow();
    EXPECT_EQ(game.Record().tutorProgress, tutor::c_lastStep);
    EXPECT_TRUE(game.IsHome());
}
