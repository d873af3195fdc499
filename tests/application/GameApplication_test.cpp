#include "GameApplication.h"

#include "common/utils/SoundHelper.h"
#include "engine/base/Clock.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/LoginErrorManager.h"
#include "map_layers/splash/SplashScene.h"
#include "platform/PlatformUtils.h"
#include "support/LogCapture.h"
#include "support/Stage.h"
#include "utils/SystemEvents.h"

#include <gtest/gtest.h>

namespace
{
/// Keeps what the support dialog would go on with.
struct Platform final : PlatformUtils::PlatformUtilsBase
{
    void OpenUrl(const std::string&) override {}
    void OpenUrlInDialog(const std::string&) override {}
    void OpenStorePage() override {}
    void ShowSupportDialog(std::function<void()> callback) override { goOn = std::move(callback); }

    // Static, because the installed object is handed over and the tests keep no pointer to it.
    static inline std::function<void()> goOn;
};

class Start : public testing::Test
{
protected:
    Start()
    {
        PlatformUtils::Platform::Install(std::make_unique<Platform>());
        // The callback outlives a single test, so one left from before would look like a new
        // offer.
        Platform::goOn = nullptr;
        GameController::init();
    }
    ~Start() override
    {
        stage.step(); // the scenes let go of the controller
        GameController::destroy();
    }

    static bool ShowsSplash()
    {
        return dynamic_cast<SplashScene*>(engine::Director::instance().runningScene()) != nullptr;
    }

    // Declared before the stage, so it is built first and destroyed last.
    LogCapture log;
    Stage stage;
};
} // namespace

// Three crashes are enough, two are not, and with the switch off even nine change nothing.
TEST_F(Start, OffersSupportWhenTheGameKeepsDying)
{
    const struct
    {
        bool enabled;
        int crashes;
        bool offersSupport;
    } cases[] = {{true, 2, false}, {true, 3, true}, {false, 9, false}};
    for (const auto& one : cases)
    {
        SCOPED_TRACE(one.crashes);
        engine::store::set("LoginErrorEnabled", one.enabled);
        LoginErrorManager::SetCrashCount(unsigned(one.crashes));
        GameApplication app;
        // The question or the splash scene is there after this step, and never both.
        stage.step();
        EXPECT_EQ(bool(Platform::goOn), one.offersSupport);
        EXPECT_EQ(ShowsSplash(), !one.offersSupport);
        if (!one.offersSupport)
            continue;

        // The game goes on after the question, also when the player left in between.
        engine::Director::instance().enterBackground();
        engine::Director::instance().enterForeground();
        EXPECT_GT(SoundHelper::GetDension()->PlaySoundForce("sound/ClickMetall.mp3"), 0) << "silent for ever";
        Platform::goOn();
        stage.step();
        EXPECT_TRUE(ShowsSplash());
        stage.run(1);
        EXPECT_EQ(log.Count("StartDelayed"), 1);
        // Cleared for the next case, which expects no offer and would otherwise see this one.
        Platform::goOn = nullptr;
    }
}

TEST_F(Start, ListenersHearHowLongTheAppWasAway)
{
    GameApplication app;
    engine::Director& director = engine::Director::instance();
    engine::store::set("system:bgtime", "");
    // Not zero, so that the departure below can be seen to clear it: whoever leaves in good order
    // hasn't crashed.
    LoginErrorManager::SetCrashCount(2);

    std::vector<long> away;
    int departures = 0;
    SystemEvents* events = SystemEvents::Provide();
    // The connections are declared after the variables they write to, and so end before those do.
    const ScopedConnection back = events->OnAppGoesToForeground().Connect([&](long time) { away.push_back(time); });
    const ScopedConnection gone = events->OnAppGoesToBackground().Connect([&] { ++departures; });

    director.enterForeground(); // the first start
    director.enterBackground();
    EXPECT_EQ(LoginErrorManager::GetCrashCount(), 0u);
    EXPECT_FALSE(director.isAnimating());
    engine::clock::advance(12.5);
    director.enterForeground();
    EXPECT_TRUE(director.isAnimating());
    // No new departure lies in between, so the time still counts from the first one: 12.5 - 20 =
    // -7.5 seconds, told to the listeners as -7500 milliseconds.
    engine::clock::advance(-20); // the player set the clock back
    director.enterForeground();

    EXPECT_EQ(away, (std::vector<long>{0, 12500, -7500}));
    EXPECT_EQ(departures, 1);
}
