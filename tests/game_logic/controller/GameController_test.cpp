/*
 * Runs the game controller through start, failure, recovery and leaving, and compares the signals
 * it sends with an expected sequence. Told turns those signals into one string, so that a missing,
 * doubled or misplaced signal shows up in a single comparison. The server's list of received calls
 * gives the other side of the picture. Where the first signals matter, the game is created without
 * starting, so that Told can connect before anything is sent.
 */
#include "game_logic/controller/GameController.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/MasterSLocator.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "game_logic/controller/InfoWindowsManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "tests/support/driver/Driver.h"
#include "utils/EventBus.h"
#include "utils/SystemEvents.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

#include <algorithm>

namespace
{
/// How often a call reached the server, by its ident without the number.
long CountCalls(const server::GameServer& server, const std::string& name, const std::string& ident)
{
    // The ident is matched as a part of the call's ident, so a number added to it does no harm,
    // and an empty ident counts all calls of that name.
    const std::vector<server::ReceivedCall> calls = server.Calls();
    return std::count_if(calls.begin(), calls.end(), [&](const server::ReceivedCall& call) {
        return call.name == name && call.ident.find(ident) != std::string::npos;
    });
}

/// What the controller tells, as words.
struct Told
{
    // The handlers hold this, so their connections are kept in the object itself and a Told
    // belongs to one place for its whole life. Each word ends in a space, which lets the tests
    // compare whole sequences.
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
    ConnectionContainer connections;
};
} // namespace

TEST(GameController, BringsTheSamePlayerHomeAgain)
{
    // The folder outlives both games, so the second run finds what the first one left on the
    // device and must come up as the same player.
    TemporaryFolder device;
    std::string player;
    for (const char* run : {"first", "second"})
    {
        Driver game({.player = "new", .start = false, .device = device.path()});
        Told told;
        game.ComeHome();
        game.Wait(1s);
        game.Picture(run);
        EXPECT_EQ(told.words, "ready Home Home ");
        EXPECT_TRUE(gc()->IsSynced());
        EXPECT_EQ(CountCalls(game.server, "ping", "serverSyncDone"), 1);
        EXPECT_TRUE(Sl::Get<InfoWindowsManager>()->AreAllReady()) << "info windows still wait for the GUI";
        EXPECT_GT(UserSettings().GetIntSetting("PrevSessionStartTime", 0), 0);
        EXPECT_FALSE(gc()->GetGameInfo().GetId().empty());
        // In the first run there is no earlier player to compare with.
        EXPECT_TRUE(player.empty() || player == gc()->GetGameInfo().GetId());
        player = gc()->GetGameInfo().GetId();
    }
}

TEST(GameController, TellsWhatBefellTheLineAndFindsTheWayBack)
{
    AllowComplaints("banned for a test");
    const struct
    {
        server::Fault fault;
        const char* told;
    } cases[] = {
        {server::Fault::Maintenance, "disconnected0 "},
        {server::Fault::SessionTaken, "disconnected2 "},
        {server::Fault::OldVersion, "version "},
        {server::Fault::Banned, "banned:banned for a test "},
    };
    Driver game;
    for (const auto& trouble : cases)
    {
        // A new listener for each trouble begins with an empty string, so one case can't colour
        // the next.
        Told told;
        game.server.FailNext(trouble.fault);
        // Any request would do here; it only gives the prepared fault a call to strike.
        gc()->RequestBoosts();
        game.Until([] { return !gc()->IsConnected(); });
        EXPECT_EQ(told.words, trouble.told);
        game.Wait(2s);
        game.Picture("trouble" + std::to_string(int(trouble.fault)));

        gc()->Recover(true);
        gc()->Recover(false); // the first has left nothing that a light one could mend
        // Two steps are enough to show that a full recovery leaves the home screen. Waiting for it
        // to come back before checking this could miss a recovery that never began.
        game.stage.step(2);
        EXPECT_FALSE(game.IsHome());
        game.Until([] { return gc()->IsSynced(); });
        game.Until([&] { return game.IsHome(); });
        EXPECT_EQ(told.words, trouble.told + std::string("Splash ready Home Home "));
    }
}

TEST(GameController, TellsOfABanOnTheWayUp)
{
    AllowComplaints("banned for a test");
    Driver game({.start = false});
    Told told;
    // The fault waits for getSelfInfo, so the earlier calls of the start go through and the ban
    // arrives in the middle of loading.
    game.server.FailNext(server::Fault::Banned, 1, "getSelfInfo");
    game.Start();
    game.Until([&] { return told.words.find("banned") != std::string::npos; });
    // Time for a late "ready" or a second message, neither of which may follow the ban.
    game.Wait(3s);
    game.Picture("ban");
    EXPECT_EQ(told.words, "banned:banned for a test ");
}

TEST(GameController, IsReadyAlsoWhenItWasAskingForLess)
{
    Driver game;
    Told told;
    EXPECT_FALSE(gc()->RequestServerDataSync(true, false));
    EXPECT_FALSE(gc()->IsSynced());
    // The smaller sync is still open when the full one is asked for twice. All of it together may
    // bring only one "ready" and one more serverSyncDone.
    gc()->ServerSync();
    gc()->ServerSync();
    game.Until([&] { return !told.words.empty(); });
    EXPECT_EQ(told.words, "ready Home ");
    EXPECT_EQ(CountCalls(game.server, "ping", "serverSyncDone"), 2); // with the first one

    // A light recovery syncs again without leaving the screen, so no further word is told.
    gc()->Recover(false);
    game.Until([] { return !gc()->IsSynced(); });
    game.Until([] { return gc()->IsSynced(); });
    EXPECT_EQ(told.words, "ready Home ");
}

TEST(GameController, TellsTheServerWhatItHears)
{
    Driver game;
    game.Until([&] { return game.server.PushConnections() == 1; });

    EventBus::Instance()->m_userFeedback.Call("Nice", 5);
    // The time away is in milliseconds and is cut to whole seconds: 1999 becomes a difference of 1
    // between start and end.
    Sl::Get<SystemEvents>()->SignalAppGoesToForeground().Call(1999);
    gc()->SetLanguage("en");
    game.Until([&] { return CountCalls(game.server, "userReviewCount", "") == 2; });

    std::map<std::string, std::string> calls;
    // A later call overwrites an earlier one of the same name, so the map holds the last
    // arguments.
    for (const server::ReceivedCall& call : game.server.Calls())
        calls[call.name] = call.args;
    EXPECT_EQ(calls["userReviewText"], R"({"message":"Nice","rate":5})");
    EXPECT_EQ(calls["setLanguage"], R"({"language":"en"})");
    const JsonDocument away = JsonHelper::FromString(calls["sessionBackgroundTime"]);
    EXPECT_EQ(JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(away, "end")) -
                  JsonHelper::ReadInt<int64_t>(JsonHelper::GetValue(away, "start")),
              1);
}

TEST(GameController, CallsBackOnceForEachAcceleration)
{
    Driver game({.start = false});
    std::string done;
    // The callback asks for another acceleration while it is itself being called. The stored one
    // must therefore be taken out before it runs, or the new one would be lost or the old one run
    // again. The third report finds nothing waiting and adds no word.
    gc()->Accelerate(
        1,
        [&] {
            done += "first ";
            gc()->Accelerate(
                2, [&] { done += "second "; }, [] {});
        },
        [] {});
    gc()->OnAccelerateBuilding();
    EXPECT_EQ(done, "first ");
    gc()->OnAccelerateBuilding();
    gc()->OnAccelerateBuilding();
    EXPECT_EQ(done, "first second ");
}

TEST(GameController, AsksForStarsOnce)
{
    const auto withFourthCastle = [](server::Turn& turn) {
        turn.player.reviews = 0;
        std::ranges::find(turn.player.buildings, 1, &server::Building::typeId)->level = 4;
    };
    const TemporaryFolder device;
    {
        Driver game({.player = "grown", .prepare = withFourthCastle, .start = false, .device = device.path()});
        game.Start();
        game.Until([] { return gc()->IsSynced(); });
        // The sync is done but home isn't shown yet; this is the gap in which the recovery must
        // not use up the question.
        ASSERT_FALSE(game.IsHome());
        gc()->Recover(true); // he hasn't seen it yet
        game.ComeHome();
        game.See("FiveStarsDialog");
        game.Picture("stars");
        game.Back();
        game.SeeNo("FiveStarsDialog");
    }
    Driver game({.device = device.path()});
    game.Wait(2s);
    EXPECT_FALSE(game.Sees("FiveStarsDialog"));
    // The dialog was left with Back, which must not be recorded as a review.
    EXPECT_EQ(game.Record().reviews, 0);
}

TEST(GameController, AsksBeforeItLeaves)
{
    Driver game;
    game.Back();
    game.Wait(1s);
    game.Picture("exit");
    ASSERT_TRUE(Dialogs().GetCurrentDialog());
    EXPECT_EQ(Dialogs().GetCurrentDialog()->name(), "ConfirmDialog");
}
