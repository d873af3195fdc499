/*
 * Loads the game's resources from a test server onto a folder that plays the device, and checks
 * the files that arrive, the requests that were made and the result the game hears. A Device
 * outlives the games started on it, so several Start objects in a row act as restarts of one
 * installation. Between them the tests damage files, change what the host offers or let requests
 * fail. The later tests use the Driver directly and look at scenes, dialogs and restart requests
 * instead of files.
 */
#include "common/utils/Time.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"
#include "engine/text/Label.h"
#include "flat/RSXFlatDataCache.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/loading/StoredIndex.h"
#include "map_layers/splash/SplashScene.h"
#include "tests/game_logic/loading/Start.h"
#include "tests/support/Complaints.h"
#include "tests/support/SmallDisk.h"
#include "utils/EventBus.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using server::Fault;

namespace
{
// This path and the next are those of the host, below its downloads folder. On the device the same
// paths lie below _dl.
constexpr const char* c_pack = "assets/packs/music.zip";
constexpr const char* c_tables = "assets/flat/units.fl";
// Made on the device: the model is converted from a file below assets/rsx, and the music comes out
// of c_pack.
constexpr const char* c_model = "flat/rsx/BattlePass/BattlePassBuyRSXAnim.frsl";
constexpr const char* c_music = "unpack/music/home.mp3";

void ExpectAllThere(const Device& device)
{
    for (const char* file : {c_music, c_model, "_dl/assets/flat/units.fl", "_dl/assets/flat/lib.json.gz"})
        EXPECT_TRUE(device.Has(file)) << file;
    // A download that isn't finished has the extension .dl_, and none may be left over. The
    // iterator throws if there is no _dl folder at all.
    for (const auto& file : std::filesystem::recursive_directory_iterator(device.folder.path() + "_dl"))
        EXPECT_NE(file.path().extension(), ".dl_") << file.path();
}

/// Whether a label below the node holds the text.
bool Shows(const engine::Node& node, const std::string& text)
{
    const auto* label = dynamic_cast<const engine::Label*>(&node);
    // Other nodes cast to null, and then only their children count. A part of the text is enough:
    // "MB" finds "1.50/4.00 MB".
    return (label && label->string().find(text) != std::string::npos) ||
           std::any_of(node.children().begin(), node.children().end(),
                       [&](const auto& child) { return Shows(*child, text); });
}
} // namespace

TEST(Resources, ComeOnceAndStay)
{
    Device device;
    const auto conversionTime = [&] { return std::filesystem::last_write_time(device.folder.path() + c_model); };
    std::filesystem::file_time_type converted;
    {
        Start first(device);
        EXPECT_EQ(first.Load(), "good");
        ExpectAllThere(device);
        // An archive is deleted once it is unpacked, so its files stand for it from then on.
        EXPECT_FALSE(device.Has(std::string("_dl/") + c_pack));
        EXPECT_FALSE(gc()->GetGameLib()->GetVersion().empty());
        EXPECT_GT(first.progress.filesTotal, 5);
        EXPECT_EQ(first.progress.filesFinished, first.progress.filesTotal);
        EXPECT_EQ(first.progress.bytesFinished, first.progress.bytesTotal);
        for (const char* name : {"music/home.mp3", "flat/units.fl"})
            EXPECT_TRUE(engine::files::exists(name)) << name;
        converted = conversionTime();
    }
    Start second(device);
    EXPECT_EQ(second.Load(), "good");
    // Not even the index is fetched again when nothing has changed, and the old time of the model
    // shows that it wasn't converted twice.
    EXPECT_THAT(second.game.server.Resources(), testing::IsEmpty());
    EXPECT_EQ(conversionTime(), converted);
    ExpectAllThere(device);
}

TEST(Resources, ThatAPowerFailureHasEmptiedComeAgain)
{
    Device device;
    // The temporary Start ends with this statement, so the files below change while no game is
    // running.
    EXPECT_EQ(Start(device).Load(), "good");
    // An empty file counts as a missing one. For the music this means fetching the whole pack
    // again, as its archive is gone.
    for (const char* file : {c_music, c_model})
        std::filesystem::resize_file(device.folder.path() + file, 0);
    EXPECT_EQ(Start(device).Load(), "good");
    for (const char* file : {c_music, c_model})
        EXPECT_GT(std::filesystem::file_size(device.folder.path() + file), 0u) << file;
}

TEST(Resources, ThatAPowerFailureHasCutComeAgainOnceTheyWereNeeded)
{
    Device device;
    EXPECT_EQ(Start(device).Load(), "good");
    const std::string file = device.folder.path() + c_model;
    const auto size = std::filesystem::file_size(file);
    std::filesystem::resize_file(file, size / 2);
    {
        // This start doesn't notice the half file. It shows only when the model is asked for,
        // which gives empty data and a complaint, and the next start then converts the model anew.
        Start cut(device);
        EXPECT_EQ(cut.Load(), "good");
        ExpectComplaint("Failed to verify names list");
        EXPECT_TRUE(
            RSX::FlatDataCache::Instance().GetFlatModelData("rsx/BattlePass/BattlePassBuyRSXAnim.rsaf").empty());
    }
    EXPECT_EQ(Start(device).Load(), "good");
    EXPECT_EQ(std::filesystem::file_size(file), size);
}

TEST(Resources, MayStillBeOnTheirWayWhenThePlayerQuits)
{
    const Device device;
    Start start(device);
    LoadingManager& loading = *gc()->GetLoadingManager();
    loading.Reset();
    loading.DoLoading({});
    // Stops as soon as the number of files is known and leaves without a reset, so the game is
    // torn down with downloads still under way. The device is declared first and therefore
    // outlives it.
    start.game.Until([&] {
        gc()->GetProtocol()->Process();
        return start.progress.filesTotal > 0;
    });
}

TEST(Resources, FollowTheIndex)
{
    Device device;
    EXPECT_EQ(Start(device).Load(), "good");

    // The host changes while no game runs: one file gets new content, and the pack and the models
    // disappear. The device gets a file that no index names.
    device.host.write("downloads/assets/flat/injections.fl", "other");
    std::filesystem::remove(device.host.path() + "downloads/" + c_pack);
    std::filesystem::remove_all(device.host.path() + "downloads/assets/rsx");
    device.folder.write("_dl/assets/old/picture.png", "from an older index");
    Start later(device);
    EXPECT_EQ(later.Load(), "good");
    EXPECT_EQ(device.Read("_dl/assets/flat/injections.fl"), "other");
    EXPECT_THAT(later.game.server.Resources(), testing::SizeIs(2)) << "the index and the one file that is new";
    // What came from a lost source goes too, not just the download itself: the unpacked music and
    // the converted model. An old folder vanishes along with its file.
    for (const char* gone : {c_music, c_model, "_dl/assets/old"})
        EXPECT_FALSE(device.Has(gone)) << gone;
}

TEST(Resources, LostOrDamagedOnTheWayComeWithTheNextTry)
{
    // One fault is made good by the other mirror, so the load succeeds. Two faults use up both,
    // and the load ends with "connection".
    const struct
    {
        const char* file;
        Fault fault;
        int times; // there are two mirrors
        const char* error;
    } cases[] = {
        {c_tables, Fault::CutAnswer, 1, "good"},
        {c_tables, Fault::CutAnswer, 2, "connection"},
        {c_tables, Fault::ServerError, 2, "connection"},
        {c_pack, Fault::CutBody, 2, "connection"},
        {"assets/flat/lib.json.gz", Fault::EmptyBody, 2, "connection"},
    };
    for (const auto& [file, fault, times, error] : cases)
    {
        SCOPED_TRACE(std::string(file) + " fault " + std::to_string(int(fault)) + " times " + std::to_string(times));
        // A new device for each case, so that the file must really be downloaded.
        Device device;
        Start start(device);
        start.game.server.FailNext(fault, times, file);
        EXPECT_EQ(start.Load(), error);
        // The same game tries again without a restart. The faults are used up by now.
        EXPECT_EQ(start.Load(), "good");
        ExpectAllThere(device);
    }
}

TEST(Resources, AnIndexThatCannotBeHadIsAnError)
{
    // An index that can't be reached is a matter of the connection, while an answer that names no
    // index is a failure of its own.
    const struct
    {
        const char* answer;
        const char* error;
    } cases[] = {
        {R"({"currentVersionIndex":"index/a.json","indexVersionUrls":["https://localhost:1/a.json"]})", "connection"},
        {R"({})", "failed"},
    };
    Device device;
    Start start(device);
    for (const auto& [answer, error] : cases)
    {
        start.game.server.SetAnswer("getIndexer", answer);
        EXPECT_EQ(start.Load(), error) << answer;
    }
    start.game.server.SetAnswer("getIndexer", "");
    EXPECT_EQ(start.Load(), "good");
}

TEST(Resources, AFullDiskIsAnErrorUntilThereIsRoom)
{
    ExpectComplaint("Chunk not written");
    Device device;
    Start start(device);
    {
        // The limit holds for the size of a single file and ends with this block, while the game
        // goes on. A failed write is told like a lost connection.
        const SmallDisk disk(100'000);
        EXPECT_EQ(start.Load(), "connection");
    }
    EXPECT_EQ(start.Load(), "good");
    ExpectAllThere(device);
}

TEST(Resources, AStartThatWasKilledIsTakenUpAgain)
{
    Device device;
    {
        Start start(device);
        // Ends in the middle of a download. The result is ignored, because Load says "good"
        // whenever no failure was told, even if it stopped early. The missing music shows that it
        // did.
        start.Load([&] { return start.progress.bytesInProgress > 0; });
        EXPECT_FALSE(device.Has(c_music));
    }
    EXPECT_EQ(Start(device).Load(), "good");
    ExpectAllThere(device);
}

TEST(Resources, DamageOnTheDeviceMends)
{
    AllowComplaints("index/index.json");
    const struct
    {
        const char* file;
        const char* content; // null: the file is gone
        const char* error;   // of the first start; the second one is good
    } cases[] = {
        {"index/index.json", R"({"assets/fl)", "failed"},
        {"index/index.json", nullptr, "failed"},
        {"_dl/assets/flat/lib.json.gz", "half", "good"},
        {"unpack/unpackCheckList", "upck\0\x16", "good"},
        {"unpack/music", nullptr, "failed"},
        {"_dl/assets/flat/units.fl.dl_", "half", "good"},
    };
    // One device serves all cases: each ends with a good start and all files there, which is the
    // state that the next case needs.
    Device device;
    EXPECT_EQ(Start(device).Load(), "good");
    for (const auto& [file, content, error] : cases)
    {
        SCOPED_TRACE(file);
        if (content)
            device.folder.write(file, content);
        else
            std::filesystem::remove_all(device.folder.path() + file);
        EXPECT_EQ(Start(device).Load(), error);
        EXPECT_EQ(Start(device).Load(), "good");
        ExpectAllThere(device);
    }
}

TEST(Resources, StayBelowTheDownloadFolder)
{
    Device device;
    EXPECT_EQ(Start(device).Load(), "good");
    std::string index = device.Read(Loading::c_indexFile);
    // Goes in right after the opening brace, hence the comma at the end. The key says where a file
    // goes below _dl, so the first would land in the index folder and the second outside the
    // device.
    index.insert(
        1, R"("../index/evil.txt":{"path":"assets/root_marker","md5":"63a9f0ea7bb98050796b649e85481845","size":4},)"
           R"("/tmp/evil.txt":{"path":"assets/root_marker","md5":"63a9f0ea7bb98050796b649e85481845","size":4},)");
    device.folder.write(Loading::c_indexFile, index);
    Start start(device);
    EXPECT_EQ(start.Load(), "good");
    // Such entries are passed over without a request, and they don't make the load fail.
    EXPECT_THAT(start.game.server.Resources(), testing::IsEmpty());
    EXPECT_FALSE(device.Has("index/evil.txt"));
}

TEST(Loading, ShowsHowFarTheDownloadsAre)
{
    Driver game({.start = false});
    SplashScene* splash = SplashScene::create(false);
    engine::Director::instance().replaceScene(splash);
    game.Wait(1s);
    // Three files, one of them finished. The bytes of finished files and of those in progress are
    // added: 1 MB + 0.5 MB of 4 MB gives "1.50/4.00 MB", with 1 MB as 1 << 20.
    gc()->GetLoadingManager()->OnDLInfo({3, 1, 4 << 20, 1 << 20, 1 << 19, TimeMilliseconds()});
    game.Wait(1s);
    game.Picture("progress");
    EXPECT_TRUE(Shows(*splash, "1.50/4.00 MB"));

    // With everything finished the text has to go away.
    gc()->GetLoadingManager()->OnDLInfo({3, 3, 4 << 20, 4 << 20, 0, TimeMilliseconds()});
    game.Wait(1s);
    EXPECT_FALSE(Shows(*splash, "MB"));
}

TEST(Loading, AsksThePlayerWhenItFailsAndTriesAgain)
{
    ExpectComplaint("Chunk not written");
    // In the last case no request fails (0 times), and only the limit on file size stops the
    // loading. The other two have no such limit.
    const struct
    {
        const char* name;
        Fault fault;
        int times;
        const char* file;
        rlim_t disk; // bytes that a file may have
    } cases[] = {
        {"file", Fault::CutAnswer, 2, c_tables, RLIM_INFINITY},
        {"server", Fault::ConnectionRefused, 1, "", RLIM_INFINITY},
        {"disk", Fault::CutAnswer, 0, "none", 100'000},
    };
    for (const auto& [name, fault, times, file, bytes] : cases)
    {
        SCOPED_TRACE(name);
        Driver game({.start = false});
        game.Start();
        {
            // Ends before the dialog is closed, so that the second try has room to write.
            const SmallDisk disk(bytes);
            game.server.FailNext(fault, times, file);
            game.Until([&] { return game.Sees("DisconnectedDialog"); }, 120s);
        }
        game.Picture(name);

        game.server.Heal();
        // Closing the dialog is what starts the next try, so the server must be healed before.
        game.Tap("DisconnectedDialog", "m_closeButton");
        game.ComeHome();
    }
}

TEST(Loading, DataThatChangedDuringAPauseAreLoadedAtHome)
{
    Driver game;
    const std::string tables = Loading::DownloadPath(c_tables);
    // Stands for data that are out of date after the pause. The game is at home and may therefore
    // go back to the splash screen at once.
    ASSERT_TRUE(engine::files::removeFile(tables));
    game.LeaveFor(5s);
    game.See("SplashScene");
    game.ComeHome();
    EXPECT_TRUE(engine::files::exists(tables));
}

TEST(Loading, ATextThatTheHostLacksIsAskedForOnceByEachLoading)
{
    constexpr const char* text = "locale/en/late.txt";
    Device device;
    device.host.write(std::string("downloads/") + text, "T_LATE late");
    Driver game({.start = false, .content = device.host.path()});
    // The index names the text, but its answers are cut more often than the game asks. Unlike a
    // lost table, this doesn't keep the player from coming home.
    game.server.FailNext(Fault::CutAnswer, 99, text);
    game.ComeHome();
    const engine::Scene* home = engine::Director::instance().runningScene();
    game.LeaveFor(5s);
    game.Wait(3s);
    // The same scene object, so the pause hasn't led to another loading because of the text that
    // is still missing.
    EXPECT_EQ(engine::Director::instance().runningScene(), home);
}

TEST(Loading, AwaitsTheWayHome)
{
    Driver game("grown");
    bool needsRestart = false;
    const ScopedConnection restart = EventBus::Instance()->m_restartRequired.Connect([&] { needsRestart = true; });
    Scenes().VisitVillage(game.AddPlayer().id);
    game.See("VisitGuiLayer");
    game.Wait(3s);
    // At home such a jump of the clock asks for a restart, as the last test shows. During a visit
    // it must disturb nothing until the player goes home.
    game.server.MoveClock(300);
    game.LeaveFor(5s);
    game.Wait(5s);
    EXPECT_FALSE(needsRestart);
    EXPECT_FALSE(game.Sees("SplashScene"));
    game.LeaveFor(5s);
    game.Wait(5s);
    EXPECT_FALSE(gc()->GetLoadingManager()->IsRunning()) << "the next check waits for no time";

    // Only now is the loading that was put off carried out.
    Scenes().TransitToHome(false, false, true);
    game.See("SplashScene");
    game.ComeHome();
}

TEST(Loading, NeedsARestartAfterAPauseThatChangedTooMuch)
{
    // In order: no change, a time for the next temporary update that has already passed, and a
    // server clock that has moved by 300.
    const std::function<void(Driver&)> changes[] = {
        [](Driver&) {}, // nothing did
        [](Driver&) { gc()->GetLoadingManager()->SetNextTempUpdateTs(gc()->GetTime(-1)); },
        [](Driver& game) { game.server.MoveClock(300); },
    };
    std::string told;
    for (const auto& change : changes)
    {
        Driver game;
        bool needsRestart = false;
        const ScopedConnection restart = EventBus::Instance()->m_restartRequired.Connect([&] { needsRestart = true; });
        change(game);
        gc()->Recover(false);
        // Waits for the old sync to end first. Otherwise the next wait would be over at once,
        // before the recovery has done anything.
        game.Until([] { return !gc()->IsSynced(); });
        game.Until([&] { return needsRestart || gc()->IsSynced(); });
        // Leaves time for a restart request that comes only after the sync.
        game.Wait(5s);
        told += needsRestart ? "restart " : "on ";
    }
    EXPECT_EQ(told, "on restart restart ");
}
