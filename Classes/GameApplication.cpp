/*
 * Takes the application from launch to the splash scene and handles its trips to the background.
 * onLaunched starts the game at once or, after too many crashes, leaves the start to the support
 * dialog's callback; both ways lead through RunLogic. Start prepares network, settings and window,
 * and schedules the game controller. m_started keeps a repeated launch from showing the splash
 * scene again, and tells the return to the foreground whether there is a game to recover. The two
 * background handlers share a time in the store.
 */
#include "GameApplication.h"

#include "account/GdprManager.h"
#include "account/SyncServiceManager.h"
#include "common/network/Http.h"
#include "common/utils/Config.h"
#include "common/utils/Logger.h"
#include "common/utils/MasterSLocator.h"
#include "common/utils/Schedule.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/Time.h"
#include "common/utils/scene/Screen.h"
#include "engine/files/Files.h"
#include "engine/files/Store.h"
#include "engine/scene/Scene.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "map_layers/splash/SplashScene.h"
#include "network/CredentialsManager.h"
#include "platform/PlatformUtils.h"
#include "utils/QXLoggerIniter.h"
#include "utils/Settings.h"
#include "utils/SystemEvents.h"

using engine::Director;

namespace
{
constexpr const char* c_category = "GameApplication";
constexpr float c_designHeight = 768;             // of the interface, in points
constexpr const char* c_leftAt = "system:bgtime"; // milliseconds since 1970, in the store
constexpr float c_startDelay = 0.75f;             // seconds of the splash scene before loading begins
} // namespace

GameApplication::GameApplication()
{
    QXLoggerIniter settings;
    // Comes before the first message, since the logging here and in the handlers below goes
    // through this logger.
    LoggerCreate(settings);
    LoggerDoLog(ILogger::Critical, c_category, "GameApplication::GameApplication");
}

void GameApplication::SetSearchPaths()
{
    for (const char* folder : {"particles", "nonatlas", "rsx", "Dialogs"})
        engine::files::addSearchPath(folder);
}

bool GameApplication::onLaunched()
{
    LoggerDoLog(ILogger::Info, c_category, "Launching finished");
    if (!PlatformUtils::Platform::Instance()->IsInMainThread()) // a process may launch one application after another
        PlatformUtils::Platform::Instance()->SetMainThreadId();
    SystemEvents::Provide();
    std::srand(unsigned(TimeMilliseconds()));

    // With a limit of 3, counts 0 to 2 start the game directly and 3 brings up the support dialog.
    // If the manager is disabled, the count doesn't matter.
    if (!LoginErrorManager::GetEnabled() ||
        LoginErrorManager::GetCrashCount() < LoginErrorManager::GetCrashCountLimit())
    {
        RunLogic();
        return true;
    }

    // Start, which normally opens the window, hasn't run yet, so the window and an empty scene are
    // set up here. After an earlier start the running scene is left in place.
    if (!m_started)
    {
        InitDirector();
        Director::instance().replaceScene(engine::Scene::create());
    }
    PlatformUtils::Platform::Instance()->ShowSupportDialog([this] { RunLogic(); });
    return true;
}

void GameApplication::RunLogic()
{
    // Runs on every launch, even a repeated one; only the splash scene below is limited to the
    // first.
    Start();
    if (m_started)
        return;
    m_started = true;
    Director::instance().replaceScene(SplashScene::create(true));
}

void GameApplication::Start()
{
    Http::Init();
    Http::SetDefaultTimeout(90);
    Http::SetLowSpeedLimitAndTime(1024, 30);
    Http::SetConnectionTimeout(40);

    CredentialsManager::Instance();
    Settings::Init();
    InitDirector();

    // The delay also lets RunLogic put up the splash scene, which happens after Start returns,
    // before the controller begins.
    ScheduleOnce([](float) { gc()->Start(); }, this, c_startDelay, "game_controller_start");

    if (Sl::Get<GdprManager>()->GetConsent())
        Sl::Get<SyncServiceManager>()->FetchAccounts();
}

void InitDirector()
{
    engine::View& view = Director::instance().view();
    // This can run twice, from onLaunched and again from Start. The window is opened once, but the
    // scale is set each time.
    if (!view.isOpen())
    {
        engine::View::Options options;
        options.name = "Vorlaith";
        options.width = int(config::Number("window.width", options.width));
        options.height = int(config::Number("window.height", options.height));
        view.open(options);
    }

    // A frame 1536 high gives a scale of 2. The width plays no part.
    const float scale = view.frameSize().height / c_designHeight;
    utils::SetResolutionScale(scale);
    LoggerDoLog(ILogger::Info, c_category, "Scale factor: %f", double(view.contentScaleFactor()));
}

void GameApplication::onEnteredBackground()
{
    // Clears the count that onLaunched compares with the limit, so reaching the background wipes
    // out earlier crashes.
    LoginErrorManager::SetCrashCount(0);
    LoggerDoLog(ILogger::Info, c_category, "To the background");
    Director::instance().stopAnimation();
    SoundHelper::GetDension()->PauseAll();
    engine::store::set(c_leftAt, std::to_string(TimeMilliseconds()));
    // Written out at once, because the system may end a process in the background without further
    // notice.
    engine::store::flush();
    SystemEvents::Provide()->SignalAppGoesToBackground().Call();
}

void GameApplication::onWillEnterForeground()
{
    LoggerDoLog(ILogger::Info, c_category, "To the foreground");
    // The application can come back while the support dialog still waits for its answer, before
    // the game controller was ever scheduled.
    if (m_started)
    {
        gc()->Recover(false);
        Settings::Load();
    }
    SoundHelper::GetDension()->ResumeAll();
    const std::string leftAt = engine::store::get(c_leftAt, "");
    // Milliseconds spent away, or 0 if no time was stored: left at 1000000 and back at 1060000
    // gives 60000.
    const long away = leftAt.empty() ? 0 : TimeMilliseconds() - utils::string::toNumber<long>(leftAt);
    SystemEvents::Provide()->SignalAppGoesToForeground().Call(away);
}
