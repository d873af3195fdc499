/*
 * Starts a whole game against a test server and checks that it reaches the home screen and is in
 * sync. Told turns the signals of the controller and the event bus into one string of words in the
 * order they come, so a single comparison proves both what was told and what was not.
 */
#include "game_logic/GameController.h"

#include "dialogs/vorlaith/DialogManager.h"
#include "game_logic/ChangeSceneManager.h"
#include "game_logic/LoadingManager.h"
#include "game_logic/NetworkGame.h"
#include "game_logic/PushDManager.h"
#include "tests/support/WholeGame.h"
#include "utils/EventBus.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
/// How often a call reached the server, by its ident without the number.
long CountCalls(const server::GameServer& server, const std::string& name, const std::string& ident)
{
    const std::vector<server::ReceivedCall> calls = server.Calls();
    // The ident is matched as a part, since a number goes with it; the name must match in full.
    return std::count_if(calls.begin(), calls.end(), [&](const server::ReceivedCall& call) {
        return call.name == name && call.ident.find(ident) != std::string::npos;
    });
}

/// What the controller tells, as words.
struct Told
{
    Told()
    {
        EventBus* bus = EventBus::Instance();
        Keep(bus->m_gameReady.Connect([this] { words += "ready "; }));
        Keep(bus->m_screenChanged.Connect([this](const char* name) { words += name + std::string(" "); }));
        Keep(gc()->GetDisconnectSignal().Connect(
            [this](GameControllerType::DisconnectedReason reason, const GameController::Action& retry) {
                words += "disconnected" + std::to_string(int(reason)) + " ";
                this->retry = retry;
            }));
        Keep(gc()->GetErrorSignal().Connect([this] { words += "error "; }));
        Keep(gc()->GetVersionMissmatchSignal().Connect([this] { words += "version "; }));
        Keep(gc()->GetBannedConnection().Connect(
            [this](const std::string& reason, long) { words += "banned:" + reason + " "; }));
    }
    void Keep(SignalConnection connection) { connections.AddConnection(std::move(connection)); }

    std::string words;
    GameController::Action retry;
    // Declared last and so destroyed first, before the string and the action that the handlers
    // write to through the captured this.
    ConnectionContainer connections;
};
} // namespace

TEST(GameController, BringsThePlayerHome)
{
    WholeGame game;
    Told told;
    ASSERT_TRUE(game.ComeHome()) << told.words;
    game.stage.run(1);
    game.stage.shot("home");
    // Order and number count: an error, a ban or a disconnection on the way would add its word and
    // fail here.
    EXPECT_EQ(told.words, "ready Home Home ");
    EXPECT_TRUE(gc()->IsSynced());
    EXPECT_FALSE(gc()->GetGameInfo().GetId().empty());
    EXPECT_EQ(CountCalls(game.line.server, "ping", "serverSyncDone"), 1);
}
