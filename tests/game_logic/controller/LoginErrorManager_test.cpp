/*
 * Checks the texts of the login error screen, its limits and the moment at which counted crashes
 * are forgotten. The manager takes its limits from the loaded game data and is read through static
 * functions, so an instance must exist before Load for the data to reach it. A fresh writable
 * folder for each test keeps stored texts, limits and counts apart.
 */
#include "game_logic/controller/LoginErrorManager.h"

#include "common/utils/JsonHelper.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "network/GameProtocol.h"
#include "tests/support/LogCapture.h"
#include "tests/support/TemporaryFolder.h"
#include "utils/EventBus.h"
#include "utils/Settings.h"

#include <gtest/gtest.h>
#include <rapidjson/document.h>

namespace
{
class LoginErrors : public testing::Test
{
protected:
    LoginErrors() { engine::files::setWritablePath(folder.path()); }

    static void Load(const char* lib)
    {
        const JsonDocument root = JsonHelper::FromString(lib);
        EventBus::Instance()->m_libLoaded.Call(root);
    }

    LogCapture log;
    TemporaryFolder folder;
};
} // namespace

TEST_F(LoginErrors, SpeakThePlayersLanguageFromTheStart)
{
    Settings::SetLanguage("es");
    EXPECT_STREQ(LoginErrorManager::GetHeaderText(), "Error en la carga");
    EXPECT_STREQ(LoginErrorManager::GetSupportButtonText(), "Soporte");
    Settings::SetLanguage("ja"); // the files say "jp"
    EXPECT_STREQ(LoginErrorManager::GetTryButtonText(), "続行");
    Settings::SetLanguage("xx");
    EXPECT_STREQ(LoginErrorManager::GetTryButtonText(), "Continue");
    // A stored text goes before the built-in ones, whatever the language.
    engine::store::set("T_LOGIN_ERROR_TRY", "Los!");
    EXPECT_STREQ(LoginErrorManager::GetTryButtonText(), "Los!");
}

TEST_F(LoginErrors, TakeTheirLimitsFromTheGameData)
{
    LoginErrorManager manager(nullptr);
    // The cases build on each other. Data without the section keeps the previous values, so
    // {"rule":{}} still gives 5, 7 and false. A section that is present starts from the defaults
    // 3, 15 and true and changes only what it names; a null one gives the defaults alone. The
    // limit may also come as a string.
    const struct
    {
        const char* lib;
        unsigned limit;
        int timeout;
        bool enabled;
    } cases[] = {
        {"{}", 3, 15, true},
        {R"({"rule":{"LoginErrorSettings":{"CrashCountLimit":"5","LoginErrorTimeout":7,"LoginErrorEnabled":0}}})", 5, 7,
         false},
        {R"({"rule":{}})", 5, 7, false},
        {R"({"rule":{"LoginErrorSettings":{"LoginErrorEnabled":true}}})", 3, 15, false}, // a flag is no number
        {R"({"rule":{"LoginErrorSettings":null}})", 3, 15, true},
    };
    for (const auto& item : cases)
    {
        SCOPED_TRACE(item.lib);
        Load(item.lib);
        EXPECT_EQ(LoginErrorManager::GetCrashCountLimit(), item.limit);
        EXPECT_EQ(LoginErrorManager::GetResetTimeout(), item.timeout);
        EXPECT_EQ(LoginErrorManager::GetEnabled(), item.enabled);
    }
}

TEST_F(LoginErrors, ForgetCrashesOnceTheGameIsUpOrSaysWhatIsWrong)
{
    GameProtocol protocol;
    LoginErrorManager manager(&protocol);
    LoginErrorManager::SetCrashCount(LoginErrorManager::GetCrashCount() + 1);
    protocol.SetStatus(GameProtocol::StatusCode::InProgress, GameProtocol::Error::Ok);
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 1u);
    // Even a failure ends the count, because the player is then told what is wrong.
    protocol.SetStatus(GameProtocol::StatusCode::Failed, GameProtocol::Error::Http);
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 0u);

    engine::Scheduler& scheduler = engine::Scheduler::instance();
    LoginErrorManager::SetCrashCount(2);
    Load("{}");
    // With a timeout of 15, a wait running on from the first load would reach 10 + 0.1 + 14 = 24.1
    // and clear the count. Begun anew it stands at 14.1, and the last second takes it to 15.1.
    scheduler.tick(10);
    Load("{}"); // the wait begins anew
    scheduler.tick(0.1f);
    scheduler.tick(14);
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 2u);
    scheduler.tick(1);
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 0u);
}
