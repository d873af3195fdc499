/*
 * Plays short scenarios, written as JSON, beside a running game and counts what the player
 * reports. An event starts when one of its parents has completed, and the fixture tallies
 * completions by id as well as ends of scenarios. Stepping or waiting on the driver moves time on,
 * so the counts at a given moment show order, timing and replacement.
 */
#include "game_logic/Tutor/Scenario.h"

#include "common/utils/JsonHelper.h"
#include "engine/ui/Control.h"
#include "tests/support/driver/Driver.h"

namespace
{
using tutor::Scenario;

/// A player of scenarios beside a running game, and what it has reported.
struct Scenarios : testing::Test
{
    Scenarios()
    {
        player.GetFinishedSignal().Connect([this] { ++ends; });
        player.GetEventCompletedSignal().Connect([this](const tutor::EventBase& event) { ++done[event.GetId()]; });
    }

    /// The events that follow the start event, which is -1.
    std::weak_ptr<Scenario> Play(const std::string& events)
    {
        const auto scenario =
            Scenario::FromJson(JsonHelper::FromString(R"({"events": [{"type": "start"}, )" + events + "]}"));
        player.PlayScenario(scenario);
        // The caller gets a weak pointer, so the test does not keep the scenario alive and
        // expired() tells that the player has let go of it.
        return scenario;
    }

    Driver game;
    tutor::SMHPlayer player;
    std::map<int, int> done; // how often, by id
    int ends = 0;
};
} // namespace

TEST_F(Scenarios, ACircleThatNeverWaitsGoesOnInTheNextFrame)
{
    // Events 1 and 2 start each other and take no time, so the circle has to be broken off in each
    // frame, or the game would hang in it. Event 3 shows that others still get their turn and can
    // bring the end.
    Play(R"({"id": 1, "parents": [-1, 2], "type": "wait"}, {"id": 2, "parents": [1], "type": "wait"},
            {"id": 3, "parents": [-1], "type": "wait", "time": 0.1}, {"id": 4, "parents": [3], "type": "finish"})");
    const int rounds = done[2];
    game.Step();
    EXPECT_GT(done[2], rounds);
    game.Wait(0.5s);
    EXPECT_EQ(ends, 1);
}

TEST_F(Scenarios, TheEndOfAReplacedOneIsNotTakenForThatOfItsSuccessor)
{
    Play(R"({"id": 1, "parents": [-1], "type": "finish"})");
    EXPECT_EQ(ends, 0); // it would come with the next frame
    // Played before the next frame, while the end of the first is still due. So ends stays 0 at
    // 0.5 s and becomes 1 only after the new wait of 1 s.
    Play(R"({"id": 2, "parents": [-1], "type": "wait", "time": 1}, {"id": 3, "parents": [2], "type": "finish"})");
    game.Wait(0.5s);
    EXPECT_EQ(ends, 0);
    game.Wait(1s);
    EXPECT_EQ(ends, 1);
}

TEST_F(Scenarios, OneIsStoppedByWhatItsOwnClickDoes)
{
    auto& button = dynamic_cast<engine::Control&>(game.See("m_buttonSettings"));
    button.addTarget(
        this, "stop", [this](engine::Control*, uint32_t) { player.StopPlayer(); }, engine::ControlEvent::TouchUpInside);
    const std::weak_ptr<Scenario> scenario = Play(R"(
        {"id": 1, "parents": [-1], "type": "wait", "time": 0.1},
        {"id": 2, "parents": [1], "type": "click", "window": "GuiLayer", "control": "m_buttonSettings", "auto": true},
        {"id": 3, "parents": [2], "type": "wnd_close_force", "name": "Settings2Dialog"},
        {"id": 4, "parents": [3], "type": "finish"})");
    game.Wait(1s);
    // The dialog opened by the click is still there, so event 3, which would close it, did not
    // run.
    EXPECT_TRUE(game.Sees("Settings2Dialog"));
    EXPECT_TRUE(scenario.expired());
    EXPECT_EQ(ends, 0);
}

TEST_F(Scenarios, EachAdviserNeedsAnAnswerOfHisOwn)
{
    Play(R"({"id": 1, "parents": [-1], "type": "show_adviser", "av": "CENTER", "text": "T_TUTOR_WELCOME", "lock": true},
            {"id": 2, "parents": [1], "type": "show_adviser", "av": "CENTER", "text": "T_TUTOR_FAREWELL",
             "button": "T_TUTOR_THANKS", "lock": true},
            {"id": 3, "parents": [2], "type": "finish"})");
    for (int tap = 0; tap < 2; ++tap) // any touch answers the first, only his button the second
        game.stage.tap({20, 20});
    game.Wait(1s);
    EXPECT_EQ(done[1], 1);
    EXPECT_EQ(done[2], 0);

    game.Tap("T_TUTOR_THANKS");
    game.SeeNo("AdviserDialog");
    EXPECT_EQ(done[1], 1);
    EXPECT_EQ(ends, 1);
}

TEST_F(Scenarios, TimedEventsThatTheirOwnReportStartsAgainTakeTheirWholeTime)
{
    Play(R"({"id": 1, "parents": [-1, 1], "type": "wait", "time": 1},
            {"id": 2, "parents": [-1, 2], "type": "spawn", "x": 1, "y": 1, "count": 2, "interval": 0.5},
            {"id": 3, "parents": [1], "type": "wait", "time": 1.5})");
    // Events 1 and 2 take 1 s a round, the second as 2 x 0.5 s, and so complete at 1, 2 and 3 s.
    // Event 3 starts at 1 s and completes at 2.5 s; its start at 2 s is ignored, and the one at 3
    // s would end at 4.5 s.
    game.Wait(3.7s);
    EXPECT_EQ(done[1], 3);
    EXPECT_EQ(done[2], 3);
    EXPECT_EQ(done[3], 1); // started while it runs, a wait neither begins anew nor doubles
}
