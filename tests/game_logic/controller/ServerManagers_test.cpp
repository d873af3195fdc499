#include "common/utils/JsonHelper.h"
#include "engine/base/Scheduler.h"
#include "game_logic/controller/TimeManager.h"
#include "game_logic/player/UserSettingsManager.h"
#include "tests/support/GameLine.h"
#include "utils/JsonHelperWrite.h"

#include <gtest/gtest.h>
#include <optional>

namespace
{
std::string ArgsOfLast(const GameLine& line, const std::string& name)
{
    std::string args;
    for (const server::ReceivedCall& call : line.server.Calls())
        args = call.name == name ? call.args : args;
    return args;
}

bool Sync(GameLine& line, UserSettingsManager& settings)
{
    settings.SyncSettings();
    return line.Pump([&] { return settings.IsUserSettingsReady(); });
}
} // namespace

TEST(TimeManager, KeepsTheServersTime)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    TimeManager time(line.protocol.get());
    // Frames without time, for exact seconds.
    const auto pump = [&](auto done) { return PumpUntil([&] { line.protocol->Process(); }, done); };
    const int64_t device = engine::clock::microseconds() / 1'000'000;
    EXPECT_EQ(time.GetTime(0), device);
    EXPECT_EQ(line.log.Count("Server time diff not inited"), 1);

    bool updated = false;
    const ScopedConnection update = time.GetTimeUpdateSignal().Connect([&] { updated = true; });
    line.server.SetAnswer("getTime", "100"); // no time yet: asked again a second later
    time.RequestTime();
    ASSERT_TRUE(pump([&] { return line.log.Count("Failed to get server time") == 1; }));
    EXPECT_EQ(time.GetTimeStatus(), TimeStatus::NONE);
    line.server.SetAnswer("getTime", std::to_string(device - 1000));
    engine::Scheduler::instance().tick(0.5f);
    engine::Scheduler::instance().tick(0.6f);
    ASSERT_TRUE(pump([&] { return updated; }));

    engine::clock::advance(10);
    const int64_t expected = device - 990;
    EXPECT_EQ(time.GetTime(0), expected);
    EXPECT_EQ(time.GetTime(5), expected + 5);
    EXPECT_EQ(time.GetTimeLeft(expected + 100), 100);

    std::optional<bool> passed;
    const ScopedConnection check = time.GetCheckTimeSignal().Connect([&](bool ok) { passed = ok; });
    for (const int shift : {-120, -119, 119, 120})
    {
        SCOPED_TRACE(shift);
        passed.reset();
        line.server.SetAnswer("getTime", std::to_string(expected + shift));
        time.CheckTime();
        EXPECT_NE(time.GetTimeStatus(), TimeStatus::NONE);
        ASSERT_TRUE(pump([&] { return passed.has_value(); }));
        EXPECT_EQ(passed, std::abs(shift) == 119);
    }
    EXPECT_EQ(time.GetTime(0), expected);
}

TEST(UserSettings, SurviveARestartOfBothSides)
{
    const TemporaryFolder disk;
    const server::GameServer::Options options{
        .port = 0, .state = disk.path() + "state", .content = {}, .certs = disk.path() + "certs"};
    const std::string device = disk.path() + "device/";
    engine::files::createFolder(device);
    {
        GameLine line(options, device);
        ASSERT_TRUE(line.Connect());
        UserSettingsManager settings(line.protocol.get());
        ASSERT_TRUE(Sync(line, settings));
        settings.SetSetting("seen", true);
        settings.SetSubSetting({"chat", "last"}, 17L);
        settings.SetSubSetting({"chat", "gone"}, "x");
        settings.DeleteSubSetting({"chat", "gone"});
        ASSERT_TRUE(
            line.Pump([&] { return ArgsOfLast(line, "editSettings") == R"({"path":"chat.gone","value":null})"; }));
    }
    GameLine line(options, device);
    ASSERT_TRUE(line.Connect());
    EXPECT_EQ(line.logins, 1);
    UserSettingsManager settings(line.protocol.get());
    EXPECT_FALSE(settings.GetBoolSetting("seen", false));
    ASSERT_TRUE(Sync(line, settings));
    EXPECT_TRUE(settings.GetBoolSetting("seen", false));
    EXPECT_EQ(settings.GetIntSubSetting({"chat", "last"}, 0), 17);
    EXPECT_EQ(JsonHelperWrite::AsString(settings.GetJsonSetting("chat")), R"({"last":17})");
}

TEST(UserSettings, AreWrittenOnlyWhenTheyAreTheCurrentUsers)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    UserSettingsManager settings(line.protocol.get());
    settings.SetSetting("early", 1);
    settings.SetSubSetting({"early", "too"}, 1);
    settings.DeleteSetting("early");
    EXPECT_EQ(line.log.Count("User settings not ready. SetSetting INT key(early)"), 1);
    EXPECT_EQ(line.log.Count("User settings not ready. SetSubSetting path (early.too)"), 1);
    EXPECT_EQ(line.log.Count("User settings not ready. Delete key(early)"), 1);

    line.server.SetAnswer("getSettings", R"({"settings":{}})");
    ASSERT_TRUE(Sync(line, settings));
    settings.SetSetting("a", 5);
    settings.SetSubSetting({"a", "b"}, 1); // a number is in the way here; the server hears of it all the same
    EXPECT_EQ(settings.GetIntSetting("a", 0), 5);
    ASSERT_TRUE(line.Pump([&] { return ArgsOfLast(line, "editSettings") == R"({"path":"a.b","value":1})"; }));
    EXPECT_EQ(ArgsOfLast(line, "setSettings"), R"({"settings":{"a":5}})");

    CredentialsManager::Instance()->SetCredentials("other", "t", "p");
    EXPECT_FALSE(settings.IsUserSettingsReady());
    EXPECT_EQ(settings.GetIntSetting("a", 0), 5);
    settings.SyncSettings();
    EXPECT_EQ(settings.GetIntSetting("a", 0), 0);
}

TEST(UserSettings, ConvertWhatIsStored)
{
    GameLine line;
    ASSERT_TRUE(line.Connect());
    UserSettingsManager settings(line.protocol.get());
    line.server.SetAnswer("getSettings", R"({"settings":{"yes":"Yeah","no":"nope","none":"","text":"2.5x","word":"w",)"
                                         R"("double":2.9,"zero":0.0,"flag":true,"object":{}}})");
    ASSERT_TRUE(Sync(line, settings));
    EXPECT_TRUE(settings.GetBoolSetting("yes", false));
    EXPECT_FALSE(settings.GetBoolSetting("no", true));
    EXPECT_TRUE(settings.GetBoolSetting("none", true));
    EXPECT_FALSE(settings.GetBoolSetting("zero", true));
    EXPECT_EQ(settings.GetIntSetting("text", 9), 2);
    EXPECT_EQ(settings.GetDoubleSetting("text", 9), 2.5);
    EXPECT_EQ(settings.GetIntSetting("word", 9), 0);
    EXPECT_EQ(settings.GetIntSetting("double", 9), 2);
    EXPECT_EQ(settings.GetDoubleSetting("flag", 9), 9);
    EXPECT_EQ(settings.GetStringSetting("object", "d"), "d");
    EXPECT_EQ(settings.GetStringSetting("missing", "d"), "d");

    // An answer without settings keeps the copy and lets the waiting go on.
    line.server.SetAnswer("getSettings", "null");
    ASSERT_TRUE(Sync(line, settings));
    EXPECT_EQ(settings.GetIntSetting("double", 9), 2);
}
